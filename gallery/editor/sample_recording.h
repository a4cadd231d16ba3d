#pragma once

#include <QColor>
#include <QSet>

#include "bridge/handles/orvo_editor_handle.h"
#include "bridge/handles/waveform_cache.h"
#include "ui_kit/views/editor/model/transcript_records.h"

/// A conversation of two and a half minutes: the sentences of a real voice, said by three speakers in turn.
/// It is open in the real engine, which is started for the first one.
struct SampleRecording {
  OrvoEditorHandle engine;
  WaveformCache waveforms;
  QString audioPath;  ///< As the engine edits it.

  /// Its files stand in the folder.
  static Task<SampleRecording> open(QString folder);

  /// Who the speakers are; one of them is nobody known.
  static QHash<QString, SpeakerContact> contactsOf(const QSet<QString>& speakerIds);
  static QColor colorOf(const QString& speakerId);
};
