#include "ui_kit/views/editor/shell/timeline/timeline_coupling.h"

#include "core/waiting/finish.h"

TimelineCoupling::TimelineCoupling(EditorDocument& document, TranscriptViewerDelegate& transcript,
                                   TimelineDelegate& timeline, OrvoAudioPlayerState& player,
                                   EditorScrollSync& sync)
    : document_(document),
      transcript_(transcript),
      timeline_(timeline),
      player_(player),
      sync_(sync),
      mark_(timeline.mark().listen([this] { followMark(); })) {
  connect(&timeline, &TimelineDelegate::seekRequested, this,
          [this](Seconds position) { launch(seek(position), "seeking"); });
  connect(&timeline, &TimelineDelegate::playRangeRequested, this, &TimelineCoupling::playRange);
  connect(&timeline, &TimelineDelegate::clipChosen, this, [this] {
    if (viewer_) viewer_->clearSelection();
  });
  connect(&transcript, &TranscriptViewerDelegate::seeked, this, &TimelineCoupling::followSeek);
  connect(&player, &OrvoAudioPlayerState::positionChanged, this, &TimelineCoupling::showPosition);
  connect(&player, &OrvoAudioPlayerState::playingChanged, this, &TimelineCoupling::showPlaying);
  connect(&player, &OrvoAudioPlayerState::toggled, &document, &EditorDocument::takePlayback);
  connect(&player, &OrvoAudioPlayerState::topicReached, this, &TimelineCoupling::showTopic);
  player.playRequested = [this] { return playFromBrowsedWord(); };
}

void TimelineCoupling::setViewer(EditorTranscriptViewerArea* viewer) {
  browsed_.reset();
  viewer_ = viewer;
  if (!viewer) return;
  viewer->keys().markedElsewhere = [this] { return wordsOfMarkedRange(); };
  connect(viewer, &EditorTranscriptViewerArea::markChanged, this, &TimelineCoupling::followTranscriptsMark);
  // Whatever is clicked in the text, keys no longer mean what is marked below it.
  connect(viewer, &EditorTranscriptViewerArea::interactionBegan, this, [this] {
    if (timeline_.mark().range()) timeline_.mark().clear();
  });
  connect(viewer, &EditorTranscriptViewerArea::topicsTold, &player_, &OrvoAudioPlayerState::setTopics);
  browsed_ = viewer->topics()->browsedTime().listen([this](const std::optional<Seconds>& time) {
    player_.setBrowsedTime(time ? std::optional(std::chrono::round<Milliseconds>(*time)) : std::nullopt);
  });
}

// What is marked

void TimelineCoupling::followTranscriptsMark() {
  const EditorMark::Kind kind = viewer_->markKind();
  // Who lets words go takes no range along that was marked on the timeline.
  if (kind != EditorMark::Kind::Nothing || !timeline_.mark().range())
    timeline_.setMark(kind, viewer_->selectedTime().value());
}

void TimelineCoupling::followMark() {
  if (timeline_.mark().range() && viewer_ && viewer_->markKind() != EditorMark::Kind::Nothing)
    viewer_->keys().clearSelection();
}

/// Those in sight of which it holds the longer part.
WordRange TimelineCoupling::wordsOfMarkedRange() const {
  const auto marked = timeline_.mark().range();
  if (!marked || !viewer_) return {};
  const ShownTranscript& shown = viewer_->transcript();
  const auto range = shown.snapshot().timeNow(*marked, timeline_.transcript());
  const auto from = range ? shown.snapshot().indexAt(range->start) : std::nullopt;
  if (!from) return {};
  WordRange words;
  for (const TranscriptUnit& unit : shown.snapshot().units({*from, shown.snapshot().size()})) {
    const TimeRange time = unit.time();
    if (time.start >= range->end) break;
    const Seconds within = std::min(time.end, range->end) - std::max(time.start, range->start);
    const auto word = within * 2 > time.length() ? shown.wordOfState(unit.index()) : std::nullopt;
    if (word) words = words.isEmpty() ? WordRange{*word, *word + 1} : words.united({*word, *word + 1});
  }
  return words;
}

// Playback

void TimelineCoupling::revealPlayhead() {
  sync_.resumePlaybackFollow();
  if (viewer_)
    viewer_->playhead().followSeek(transcript_.currentPosition(), transcript_.effectiveStateIndex());
}

Task<> TimelineCoupling::seek(Seconds position) { co_await player_.seekTo(position); }

void TimelineCoupling::playRange() {
  const auto play = [](std::shared_ptr<OrvoAudioPlayerState> player, Seconds from) -> Task<> {
    if (co_await player->seekTo(from) && !player->isActive()) co_await player->togglePlayback();
  };
  if (const auto range = timeline_.mark().time())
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
  sync_.resumePlaybackFollow();
  player_.showSeek(position);
}
