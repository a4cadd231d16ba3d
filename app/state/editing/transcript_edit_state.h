#pragma once

#include "app/state/editing/export/export_state.h"
#include "app/state/editing/history/history_state.h"
#include "app/state/editing/playback/playback_state.h"
#include "app/state/editing/project/project_state.h"
#include "app/state/editing/session/busy_state.h"
#include "app/state/editing/sound/sound_state.h"
#include "app/state/editing/text/text_state.h"
#include "bridge/transcript/transcript_snapshot.h"

/// Equal ones are the same one.
inline bool operator==(const TranscriptSnapshot& a, const TranscriptSnapshot& b) { return a.isSame(b); }

/// Everything that the editor shows of the open recording, but for what changes many times a second. A copy
/// costs next to nothing: its lists are shared.
struct TranscriptEditState {
  /// All words and silences as they are now. Readers redo only `transcript.changeSince(older)`.
  TranscriptSnapshot transcript;
  /// They came by themselves: the user has edited nothing since the words before.
  bool hasArrived = false;
  /// What the user has asked for last has brought them, however long that took: it is expected.
  bool isAwaited = false;
  /// One more with every refresh: who asks the engine itself asks again.
  int dataVersion = 0;
  /// One more when speakers were named, linked or assigned.
  int speakerLinksVersion = 0;

  BusyState busy;
  ProjectState project;
  TextState text;
  HistoryState history;
  PlaybackState playback;
  SoundState sound;
  ExportState exports;
  bool operator==(const TranscriptEditState&) const = default;
};
