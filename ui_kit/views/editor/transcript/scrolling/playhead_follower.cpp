/*
 * Moves the transcript after seeks, playback and the timeline, and tells where the playhead is
 * while following is paused. An event becomes a line's height, topFor decides whether the view
 * must move for it, and ScrollOwnership carries the move out or refuses it. Words are chased over
 * several frames; a place known only by its time is taken at once. The user's own scrolling runs
 * the other way, as a time reported to the shared EditorScrollSync. Whoever wants to move the view
 * after the user did must call endUserScroll first.
 */
#include "ui_kit/views/editor/transcript/scrolling/playhead_follower.h"

#include "ui_kit/views/editor/transcript/scrolling/transcript_times.h"

using namespace std::chrono_literals;

namespace {

constexpr double nearEdge = 24;  // A line is out of sight when this much of it is.

}  // namespace

// It begins with a waiting seek to the current position, so the first transcriptShown() with words
// and a height opens the text at the playhead.
PlayheadFollower::PlayheadFollower(TranscriptViewerDelegate& delegate, TranscriptFlow& flow,
                                   ScrolledView& view, ScrollOwnership& scroll, EditorScrollSync& sync)
    : delegate_(delegate),
      flow_(flow),
      view_(view),
      scroll_(scroll),
      sync_(sync),
      waitingSeek_(Seek{delegate.currentPosition(), delegate.effectiveStateIndex()}) {
  // What scrolled() reports has the transcript as its origin, and followTimeline ignores that, so
  // the view doesn't answer itself.
  connect(&sync, &EditorScrollSync::moved, this, &PlayheadFollower::followTimeline);
}

void PlayheadFollower::setBottomPadding(double padding) {
  bottomPadding_ = padding;
  updateDirection();
}

// Following

double PlayheadFollower::placeOf(int word) const {
  // An imported segment counts as one block: each of its words stands at the segment's top.
  const int segment = transcript().segmentOf(word);
  return transcript().segments()[segment].isImported ? flow_.segment(segment).top : flow_.lineTop(word);
}

std::optional<double> PlayheadFollower::topFor(double line) const {
  const double y = line - view_.top(), height = view_.height();
  // In a view of 600 without padding the limit is min(510, 576): a line at 550 is moved to 270,
  // one at 500 stays. A padding of 100 lowers the limit to 476. Lines above the view come to 90
  // instead.
  if (y > std::min(0.85 * height, height - bottomPadding_ - nearEdge)) return line - 0.45 * height;
  if (y < 0) return line - 0.15 * height;
  return std::nullopt;
}

void PlayheadFollower::followSeek(Seconds position, std::optional<qint64> stateIndex) {
  waitingSeek_.reset();
  if (transcript().wordCount() == 0) {
    waitingSeek_ = {position, stateIndex};
    return;
  }
  // While the user owns the scrolling, chase and place are refused, and a chase would end at its
  // first step as long as following is paused.
  scroll_.endUserScroll();
  const auto word = stateIndex ? transcript().wordOfState(*stateIndex) : std::nullopt;
  if (word)
    chase(*word);
  else if (const auto top = topFor(TranscriptTimes::heightOf(flow_, position)))
    scroll_.place(*top);
  updateDirection();
}

void PlayheadFollower::stayAtSeek() {
  waitingSeek_.reset();
  scroll_.endUserScroll();
  updateDirection();
}

void PlayheadFollower::transcriptShown() {
  if (waitingSeek_ && transcript().wordCount() > 0 && view_.height() > 0) {
    // The seek is taken out before it is used, so later calls don't repeat it. Until there are
    // both words and a height it stays.
    const auto [position, stateIndex] = *std::exchange(waitingSeek_, std::nullopt);
    scroll_.endUserScroll();
    const auto word = stateIndex ? transcript().wordOfState(*stateIndex) : std::nullopt;
    const double line = word ? placeOf(*word) : TranscriptTimes::heightOf(flow_, position);
    // Nobody has seen the text yet: there is no way to show.
    if (const auto top = topFor(line)) scroll_.place(*top);
  }
  updateDirection();
}

void PlayheadFollower::followPlayback(std::optional<qint64> stateIndex) {
  const auto word = stateIndex ? transcript().wordOfState(*stateIndex) : std::nullopt;
  // An edit elsewhere may move the playhead, too: who works there stays there.
  if (word && delegate_.isPlaying() && sync_.followsPlayback() && !view_.isAimedAt() && chase(*word))
    scroll_.giveWay();
  updateDirection();
}

bool PlayheadFollower::chase(int word) {
  const auto top = topFor(placeOf(word));
  if (!top) return false;
  // The word keeps this distance from the upper edge. With a line at 5760 and a top of 5490 it is
  // 270; if text grows above and the line moves to 5800, the view heads for 5530.
  const double above = placeOf(word) - *top;
  // An edit on the way can shift the word's index, so the unit's id is kept and looked up at every
  // step. A unit that is gone ends the way.
  return scroll_.chase([this, above, unit = transcript().word(word).unitId]() -> std::optional<double> {
    const auto now = transcript().wordOfUnit(unit);
    return now ? std::optional(placeOf(*now) - above) : std::nullopt;
  });
}

void PlayheadFollower::followTimeline() {
  if (sync_.origin() == EditorScrollSync::Origin::Transcript || transcript().wordCount() == 0) return;
  if (const auto top = topFor(TranscriptTimes::heightOf(flow_, sync_.time()))) scroll_.place(*top);
}

void PlayheadFollower::scrolled(bool byUser) {
  if (byUser) {
    waitingSeek_.reset();  // The user has chosen another place.
    constexpr double slack = 0.5;
    sync_.takeOver(EditorScrollSync::Origin::Transcript);
    Seconds time = TranscriptTimes::at(flow_, view_.top() + view_.height() / 2);
    // The middle of the view can't reach the first or last half view of the text, so both ends are
    // set by hand. Text that fits into the view counts as at its beginning.
    if (view_.top() <= view_.firstTop() + slack)
      time = Seconds(0);
    else if (view_.top() >= view_.lastTop() - slack)
      time = transcript().snapshot().duration();
    sync_.report(EditorScrollSync::Origin::Transcript, time);
  }
  updateDirection();
}

// The way back

std::optional<int> PlayheadFollower::playheadWord() const {
  if (const auto state = delegate_.effectiveStateIndex())
    if (const auto word = transcript().wordOfState(*state)) return word;
  // Without a state index, or with one that has no word, the time decides.
  const auto unit = transcript().snapshot().indexAt(delegate_.currentPosition());
  return unit ? transcript().wordOfState(*unit) : std::nullopt;
}

PlayheadFollower::Direction PlayheadFollower::playheadDirection() const {
  const auto word = playheadWord();
  if (!word) return Direction::None;
  const double top = placeOf(*word) - view_.top();
  if (top <= 0) return Direction::Up;
  // Unlike topFor this has no limit at 85 percent: in a view of 600 without padding a line at 550
  // still counts as in sight.
  return top > view_.height() - bottomPadding_ - nearEdge ? Direction::Down : Direction::None;
}

void PlayheadFollower::updateDirection() {
  const Direction now = sync_.isPlaybackFollowPaused() ? playheadDirection() : Direction::None;
  if (now == direction_) return;
  direction_ = now;
  Q_EMIT directionChanged();
}

void PlayheadFollower::returnToPlayhead() {
  const auto word = playheadWord();
  scroll_.endUserScroll();
  if (word) {
    // The shared time becomes the word's start even if the word is in sight and chase has nothing
    // to do.
    sync_.panPeerFromTranscript(transcript().word(*word).start);
    chase(*word);
  }
  updateDirection();
}

std::optional<qint64> PlayheadFollower::browsedPlayStartStateIndex() const {
  if (!sync_.isPlaybackFollowPaused() || playheadDirection() == Direction::None) return std::nullopt;
  const int end = transcript().wordCount();
  // With no word below the upper edge the search starts at the end and finds nothing.
  for (int word = flow_.firstWordBelow(view_.top()).value_or(end); word < end; word++) {
    const TranscriptWord shown = transcript().word(word);
    const bool isImported = transcript().segments()[transcript().segmentOf(word)].isImported;
    if (shown.stateIndex >= 0 && !shown.isPendingDelete && !isImported) return shown.stateIndex;
  }
  return std::nullopt;
}
