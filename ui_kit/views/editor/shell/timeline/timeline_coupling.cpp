#include "ui_kit/views/editor/shell/timeline/timeline_coupling.h"

#include "core/waiting/finish.h"
#include "ui_kit/views/editor/timeline/menus/tell_of_failure.h"

namespace {

TimeRange inMilliseconds(const TimeRange& range) {
  const auto round = [](Seconds time) { return Seconds(std::round(time.count() * 1000) / 1000); };
  return {round(range.start), round(range.end)};
}

}  // namespace

TimelineCoupling::TimelineCoupling(EditorDocument& document, TranscriptViewerDelegate& transcript,
                                   TimelineDelegate& timeline, OrvoAudioPlayerState& player,
                                   EditorScrollSync& sync)
    : document_(document), transcript_(transcript), timeline_(timeline), player_(player), sync_(sync) {
  connect(&timeline, &TimelineDelegate::seekRequested, this,
          [this](Seconds position) { launch(seek(position), "seeking"); });
  connect(&timeline, &TimelineDelegate::rangeChosen, this, &TimelineCoupling::selectInTimeline);
  connect(&timeline, &TimelineDelegate::playRangeRequested, this, &TimelineCoupling::playRange);
  connect(&transcript, &TranscriptViewerDelegate::seeked, this, &TimelineCoupling::followSeek);
  connect(&player, &OrvoAudioPlayerState::positionChanged, this, &TimelineCoupling::showPosition);
  connect(&player, &OrvoAudioPlayerState::playingChanged, this, &TimelineCoupling::showPlaying);
  connect(&player, &OrvoAudioPlayerState::toggled, &document, &EditorDocument::takePlayback);
  connect(&player, &OrvoAudioPlayerState::topicReached, this, &TimelineCoupling::showTopic);
  player.playRequested = [this] { return playFromBrowsedWord(); };
}

void TimelineCoupling::setViewer(EditorTranscriptViewerArea* viewer) {
  subscriptions_.clear();
  viewer_ = viewer;
  if (!viewer) return;
  connect(viewer, &EditorTranscriptViewerArea::topicsTold, &player_, &OrvoAudioPlayerState::setTopics);
  subscriptions_ = {
      viewer->selectedTime().listen([this](const auto& range) { selectInTranscript(range); }),
      viewer->topics()->browsedTime().listen([this](const std::optional<Seconds>& time) {
        player_.setBrowsedTime(time ? std::optional(std::chrono::round<Milliseconds>(*time)) : std::nullopt);
      })};
}

// What is selected

void TimelineCoupling::selectInTimeline(const std::optional<TimeRange>& range) {
  if (range && viewer_ && viewer_->selectedTime().value()) viewer_->keys().clearSelection();
  rangeIsTimelines_ = range.has_value();
  timeline_.selectedRange().set(range ? std::optional(inMilliseconds(*range)) : std::nullopt);
}

void TimelineCoupling::selectInTranscript(const std::optional<TimeRange>& range) {
  const bool isSome = range && !range->isEmpty();
  // Words that are let go take no range with them that was chosen on the timeline.
  if (!isSome && rangeIsTimelines_) return;
  rangeIsTimelines_ = false;
  timeline_.selectedRange().set(isSome ? std::optional(inMilliseconds(*range)) : std::nullopt);
}

std::optional<TimeRange> TimelineCoupling::timelineRange() const {
  return rangeIsTimelines_ ? timeline_.selectedRange().value() : std::nullopt;
}

void TimelineCoupling::clearTimelineRange() {
  if (timelineRange()) selectInTimeline(std::nullopt);
}

bool TimelineCoupling::deleteTimelineRange() {
  const auto range = timelineRange();
  if (!range) return false;
  clearTimelineRange();
  launch(finish(tellOfFailure(timeline_.cutTimeRange(*range))), "cutting a range out");
  return true;
}

// Playback

Task<> TimelineCoupling::seek(Seconds position, bool reportStateIndex) {
  co_await player_.seekTo(position, reportStateIndex);
}

void TimelineCoupling::playRange() {
  const auto play = [](std::shared_ptr<OrvoAudioPlayerState> player, Seconds from) -> Task<> {
    if (co_await player->seekTo(from) && !player->isActive()) co_await player->togglePlayback();
  };
  if (const auto range = timeline_.selectedRange().value())
    launch(play(std::static_pointer_cast<OrvoAudioPlayerState>(player_.shared_from_this()), range->start),
           "playing a range");
}

bool TimelineCoupling::playFromBrowsedWord() {
  const auto word = viewer_ ? viewer_->playhead().browsedPlayStartStateIndex() : std::nullopt;
  if (word) launch(finish(transcript_.goToStateIndex(*word, true)), "playing from the words in sight");
  return word.has_value();
}

void TimelineCoupling::showPosition(const OrvoAudioPlayerState::Position& position) {
  if (position.isSeek)
    sync_.resumePlaybackFollow();
  else if (lanes_ && !timeline_.playing().value())
    lanes_->carryPlayhead(position.time);
  timeline_.playhead().set(position.time);
  const auto state = position.stateIndex ? std::optional(qint64(*position.stateIndex)) : std::nullopt;
  document_.reportPosition(position.time, state, position.isSeek);
}

void TimelineCoupling::showPlaying(bool playing) {
  if (playing && !timeline_.playing().value()) sync_.resumePlaybackFollow();
  timeline_.playing().set(playing);
  document_.reportPlaying(playing);
}

void TimelineCoupling::showTopic(const TranscriptTopic& topic) {
  sync_.panPeerFromTranscript(topic.start);
  transcript_.scrollToTopicSegment(topic.segment, topic.charOffset);
}

void TimelineCoupling::followSeek(Seconds position) {
  timeline_.playhead().set(position);
  // What the player itself has reported comes back here too.
  if (std::abs(player_.position() - position.count()) < 0.05) return;
  launch(seek(position, false), "following a seek");
}
