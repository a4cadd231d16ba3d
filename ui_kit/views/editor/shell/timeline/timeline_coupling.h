#pragma once

#include "ui_kit/views/editor/model/page/editor_document.h"
#include "ui_kit/views/editor/player/orvo_audio_player_state.h"
#include "ui_kit/views/editor/timeline/view/video_timeline_area.h"
#include "ui_kit/views/editor/transcript/editor_transcript_viewer_area.h"

/// Keeps transcript, timeline and player at one place: what is marked, where playback is, and which of them
/// the others follow. None of the three knows another one.
class TimelineCoupling : public QObject {
  Q_OBJECT

 public:
  TimelineCoupling(EditorDocument& document, TranscriptViewerDelegate& transcript, TimelineDelegate& timeline,
                   OrvoAudioPlayerState& player, EditorScrollSync& sync);

  /// The transcript's view is there, or goes when this is null.
  void setViewer(EditorTranscriptViewerArea* viewer);

  void setLanes(VideoTimelineArea* lanes) { lanes_ = lanes; }

  /// The text goes where playback would begin.
  void revealPlayhead();

 private:
  void followTranscriptsMark();
  void followMark();
  WordRange wordsOfMarkedRange() const;
  Task<> seek(Seconds position);
  void playRange();
  bool playFromBrowsedWord();
  void showPosition(const OrvoAudioPlayerState::Position& position);
  void showPlaying(bool playing);
  void showTopic(const TranscriptTopic& topic);
  void followSeek(Seconds position);

  EditorDocument& document_;
  TranscriptViewerDelegate& transcript_;
  TimelineDelegate& timeline_;
  OrvoAudioPlayerState& player_;
  EditorScrollSync& sync_;
  QPointer<EditorTranscriptViewerArea> viewer_;
  QPointer<VideoTimelineArea> lanes_;
  Subscription mark_, browsed_;
};
