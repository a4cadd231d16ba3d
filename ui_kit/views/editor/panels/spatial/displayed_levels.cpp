/*
 * Moves each shown level a share of the way to its real one on every step, and remembers it by
 * speaker.
 */
#include "ui_kit/views/editor/panels/spatial/displayed_levels.h"

#include <cmath>

bool DisplayedLevels::advance(Seconds time, const std::vector<QString>& speakers,
                              const std::function<double(const QString&)>& levelOf, bool motionReduced) {
  // A step of 1/60 second covers a third of the way: from 0 towards 0.9 gives 0.3. From 0.05
  // seconds on it arrives, without overshooting.
  const double share = motionReduced ? 1 : std::clamp(time.count() / 0.05, 0.0, 1.0);
  bool hasMoved = false;
  for (const QString& speaker : speakers) {
    const double level = levelOf(speaker), target = std::isnan(level) ? 0 : level;
    const double shown = levels_.value(speaker);
    double next = shown + (target - shown) * share;
    // Shares alone would only come nearer and nearer; this ends the movement.
    if (std::abs(next - target) < 0.002) next = target;
    if (next != shown) {
      levels_[speaker] = next;
      hasMoved = true;
    }
  }
  return hasMoved;
}

void DisplayedLevels::keepOnly(const std::vector<QString>& speakers) {
  levels_.removeIf(
      [&](const auto& entry) { return std::ranges::find(speakers, entry.key()) == speakers.end(); });
}

std::optional<double> DisplayedLevels::of(const QString& speaker) const {
  const auto level = levels_.constFind(speaker);
  return level == levels_.cend() ? std::nullopt : std::optional(*level);
}
