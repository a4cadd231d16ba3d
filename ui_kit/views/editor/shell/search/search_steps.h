#pragma once

#include "ui_kit/views/editor/player/orvo_audio_player_state.h"
#include "ui_kit/views/editor/transcript/editor_transcript_viewer_area.h"

/// The search through the transcript: its text, how many places it finds, and the steps from one to another.
/// Each step takes the playhead along. The place that was shown last stays the one from which steps are made,
/// also when it is edited or deleted.
class SearchSteps : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the editor's view")
  /// What is marked in the transcript, exactly as it was typed.
  Q_PROPERTY(QString query READ query NOTIFY changed)
  Q_PROPERTY(int count READ count NOTIFY changed)
  /// Counted from 0.
  Q_PROPERTY(int current READ current NOTIFY changed)

 public:
  explicit SearchSteps(OrvoAudioPlayerState& player) : player_(player) {}

  void setViewer(EditorTranscriptViewerArea* viewer);

  const QString& query() const { return query_; }
  int count() const { return viewer_ ? int(viewer_->searchHits().size()) : 0; }
  int current() const { return current_; }

  /// Blanks alone change nothing.
  Q_INVOKABLE void search(const QString& query);
  Q_INVOKABLE void next() { step(1); }
  Q_INVOKABLE void previous() { step(-1); }

 Q_SIGNALS:
  void changed();

 private:
  void follow();
  void step(int by);
  void show();
  void goToCurrent();
  Task<> goTo(TranscriptWord word);

  OrvoAudioPlayerState& player_;
  QPointer<EditorTranscriptViewerArea> viewer_;
  QString query_;
  int current_ = 0;

  /// What was shown last, and where that is or was in this transcript.
  std::optional<std::pair<UnitId, int>> shown_;
  int shownWord_ = 0;
  ShownTranscript transcript_;
  /// It is gone: the current place is the first one behind it.
  bool isBehind_ = false;
};
