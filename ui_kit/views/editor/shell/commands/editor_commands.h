#pragma once

#include "ui_kit/views/editor/model/keys/editor_keys.h"
#include "ui_kit/views/editor/model/page/editor_document.h"
#include "ui_kit/views/editor/player/orvo_audio_player_state.h"
#include "ui_kit/views/editor/transcript/editor_transcript_viewer_area.h"

/// What keys, buttons and the window's menu do in the open editor.
class EditorCommands : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the editor's view")

 public:
  EditorCommands(EditorDocument& document, TranscriptViewerDelegate& transcript, TimelineDelegate& timeline,
                 OrvoAudioPlayerState& player);

  void setViewer(EditorTranscriptViewerArea* viewer);

  /// False when there was nothing to do it to.
  Q_INVOKABLE bool run(EditorCommandTypes::Value command);
  /// For the window's menu; `changed()` tells when to ask again.
  bool isEnabled(EditorCommand command) const;
  /// Whether the editor had a use for this key.
  bool useKey(const QKeyEvent& event);

 Q_SIGNALS:
  void changed();
  void searchRequested();
  void shortcutsRequested();
  void leaveRequested();

 private:
  bool runInTranscript(EditorCommand command);
  bool step(UndoRedoEventType event);

  EditorDocument& document_;
  TranscriptViewerDelegate& transcript_;
  TimelineDelegate& timeline_;
  OrvoAudioPlayerState& player_;
  QPointer<EditorTranscriptViewerArea> viewer_;
  Subscription mark_;
};
