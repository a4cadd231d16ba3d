/*
 * Reads the levels of the labelled clips one after the other and keeps them by kind and id.
 * Whatever makes a level stale ends in ask(), which queues it, and a single load() works the queue
 * off.
 */
#include "ui_kit/views/editor/timeline/sound/timeline_levels.h"

TimelineLevels::TimelineLevels(TimelineDelegate* delegate) : delegate_(delegate) {
  connect(delegate, &TimelineDelegate::levelChanged, this, [this](const LevelTarget& target) {
    // Only what is shown is read again at once. Another level stays stale until show() lists it.
    levels_[keyOf(target)].isStale = true;
    for (const LevelTarget& shown : shown_) ask(shown);
  });
}

void TimelineLevels::show(const std::vector<const ClipPiece*>& labelled) {
  shown_.clear();
  for (const ClipPiece* piece : labelled)
    if (!piece->isOnlyDetected()) shown_.push_back(piece->level);
  for (const LevelTarget& target : shown_) ask(target);
}

void TimelineLevels::reload() {
  for (Level& level : levels_) level.isStale = true;
  for (const LevelTarget& target : shown_) ask(target);
}

void TimelineLevels::ask(const LevelTarget& target) {
  // The mark is cleared on queueing, so a target doesn't wait in the queue twice.
  if (isClosed() || !std::exchange(levels_[keyOf(target)].isStale, false)) return;
  wanted_.push_back(target);
  if (!loads_) launch(load(), "reading the levels of clips");
}

Task<> TimelineLevels::load() {
  auto self = alive(this);
  loads_ = true;
  while (!wanted_.empty() && !isClosed() && delegate_) {
    const LevelTarget target = wanted_.front();
    wanted_.pop_front();
    try {
      if (const auto level = co_await delegate_->readLevel(target)) preview(target, *level);
    } catch (const std::exception& error) {
      AppLogger::warning(QStringLiteral("VideoTimeline: a clip's level couldn't be read"), error);
    }
  }
  loads_ = false;
}

void TimelineLevels::preview(const LevelTarget& target, Decibels level) {
  // Levels that were read and levels being set both come through here, and an equal one causes no
  // signal.
  if (std::exchange(levels_[keyOf(target)].value, level) != level && !isClosed()) Q_EMIT changed();
}
