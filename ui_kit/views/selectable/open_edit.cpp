/*
 * Runs the popover of one edit at a time. open() takes up the edit and decides whether it counts
 * as read at once; apply(), discard(), restore(), selectTake() and regenerate() copy its id, close
 * the popover and only then hand the id to the actions. Playing runs beside that: play() waits for
 * a take and sets a timer, and stopPlaying() ends both. stopPlaying() reads the group from the
 * open edit, so it has to run before that edit is replaced or reset.
 */
#include "ui_kit/views/selectable/open_edit.h"

#include <QPointer>
#include <algorithm>

#include "ui_kit/views/status/preview_orb.h"

namespace {
constexpr Seconds kLongestTake{60};
}  // namespace

OpenEdit::OpenEdit(Clock& clock) : clock_(clock), reading_(clock) {
  connect(&reading_, &ReadingTime::changed, this, &OpenEdit::readChanged);
}

std::optional<GroupId> OpenEdit::group() const {
  const auto* group = edit_ ? std::get_if<GroupId>(&*edit_) : nullptr;
  return group ? std::optional(*group) : std::nullopt;
}

std::optional<EditorPreviewState> OpenEdit::takes() const {
  return group() && actions_ ? actions_->takes(*group()) : std::nullopt;
}

void OpenEdit::open(EditId edit, QString insertedText, Comes how) {
  const auto* change = std::get_if<ChangeId>(&edit);
  if (!actions_ || (change && !actions_->canRestore(*change))) return;
  stopPlaying();
  edit_ = edit;
  insertedText_ = std::move(insertedText);
  how_ = how;
  // The first place told after opening only sets the mark; a move counts from the second on.
  place_.reset();
  how == Comes::ByItself ? reading_.begin() : reading_.end();
  Q_EMIT changed();
}

void OpenEdit::close() {
  if (!isOpen()) return;
  stopPlaying();
  edit_.reset();
  Q_EMIT changed();
}

void OpenEdit::stand(const QRectF& place) {
  const auto before = std::exchange(place_, place);
  // A move while the reading time still runs doesn't start it again.
  if (before && place != *before && !place.isEmpty() && reading_.isOver()) reading_.begin(true);
}

void OpenEdit::apply() {
  const auto pending = group();
  close();
  if (pending) actions_->acceptGroup(*pending);
}

void OpenEdit::discard() {
  const auto pending = group();
  close();
  if (pending) actions_->discardGroup(*pending);
}

void OpenEdit::restore() {
  const auto edit = edit_;
  close();
  if (edit && std::holds_alternative<ChangeId>(*edit)) actions_->restoreChange(std::get<ChangeId>(*edit));
}

void OpenEdit::selectTake(int take) {
  const auto pending = group();
  close();
  if (pending) actions_->selectTake(*pending, take);
}

void OpenEdit::regenerate() {
  const auto pending = group();
  if (!pending) return;
  PreviewOrbGenerations::bump(pending->text());
  close();
  actions_->regenerateTakes(*pending);
}

QString OpenEdit::orbSeed(int take) const {
  const QString key = group() ? group()->text() : QString();
  // Inserted text "hi" for group "a" at generation 2 makes "hi|a|g2|v1" for take 1.
  return QStringLiteral("%1|%2|g%3|v%4")
      .arg(insertedText_, key)
      .arg(PreviewOrbGenerations::of(key))
      .arg(take);
}

QString OpenEdit::takeLabel(int take) const { return strings_.preview + u' ' + QString::number(take); }

QString OpenEdit::takeSubtitle(int take) const {
  const auto known = takes();
  if (!known || take < 1 || take > known->replacedWordCounts.size()) return {};
  // Take 3 of 3 reads index 2. An unknown count and a count of 0 both leave the subtitle empty.
  const int count = known->replacedWordCounts[take - 1].value_or(0);
  return count > 0 ? strings_.replacedWordsLabel(count) : QString();
}

void OpenEdit::setPlayingTake(int take) {
  if (take == playingTake_) return;
  playingTake_ = take;
  Q_EMIT playingTakeChanged();
}

void OpenEdit::togglePlaying(int take) {
  if (!group()) return;
  if (take == playingTake_) return stopPlaying();
  launch(play(*group(), take), "playing a take");
}

Task<> OpenEdit::play(GroupId group, int take) {
  const auto request = plays_.next();
  autoStop_.reset();
  setPlayingTake(take);
  std::optional<TimeRange> range;
  try {
    range = co_await actions_->playTake(group, take);
  } catch (const std::exception&) {
    // The same as a take that can't be played.
  }
  // Another take was started, or playing was stopped, during the wait: playingTake_ and the timer
  // belong to that now.
  if (!request.isCurrent()) co_return;
  // A range of 90 s is cut to 60 s. A failure, no range and a negative length all come to 0, and
  // then no take is shown as playing.
  const Seconds length = range ? std::clamp(range->length(), Seconds(0), kLongestTake) : Seconds(0);
  if (length <= Seconds(0)) {
    setPlayingTake(0);
    co_return;
  }
  autoStop_ = clock_.startTimer(std::chrono::round<Milliseconds>(length), [this] { stopPlaying(); });
}

void OpenEdit::stopPlaying() {
  plays_.invalidate();
  autoStop_.reset();
  if (playingTake_ == 0) return;
  setPlayingTake(0);
  if (group() && actions_) launch(actions_->endTakes(*group()), "ending the preview of a take");
}
