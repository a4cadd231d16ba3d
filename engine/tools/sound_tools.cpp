/*
 * Plans changes to how words sound: their pace, plosives and level. Three of the planners give
 * planChange a function that alters a copy of a unit; it collects the copies that really differ
 * into one draft that replaces the old units. planGains builds its draft itself, from a level for
 * each unit id. Nothing is applied here: the edit stays as it is, and a plan without drafts means
 * that there was nothing to change.
 */
#include "engine/tools/sound_tools.h"

#include <cmath>

#include "core/values/level_limits.h"

namespace engine {

namespace {

/// Puts other forms of the words in their places, as one group. `change(unit)` returns whether it is another.
template <class Change>
ToolPlan planChange(const HeardEdit& edit, const Stretch& target, Change change) {
  ToolPlan plan;
  Editor::Draft draft;
  // The unit is taken by value, so that `change` can alter it without touching the edit.
  edit.list().forEach(target.first, target.last + 1, [&](Unit unit, uint32_t index, uint64_t) {
    if (unit.is(kPendingDelete)) return;
    plan.skippedPending += unit.group != 0;
    // A unit that is both pending and with music counts as pending only, so the two numbers never
    // overlap.
    plan.skippedMusic += unit.group == 0 && unit.is(kMusic);
    if (unit.group != 0 || unit.is(kMusic) || !change(unit)) return;
    // Neighbours share one range. If units 4, 5 and 7 change, 4 to 5 and 7 are erased, and the new
    // units go in before 6 and before 8.
    if (draft.erased.empty() || draft.erased.back().second + 1 != index) {
      draft.erased.push_back({index, index});
      draft.inserted.emplace_back();
    }
    draft.erased.back().second = index;
    // Moves along with the range, so that the new units stand directly behind all the old ones
    // they replace.
    draft.inserted.back().before = index + 1;
    draft.inserted.back().units.push_back(unit);
  });
  if (!draft.erased.empty()) plan.drafts.push_back(std::move(draft));
  return plan;
}

}  // namespace

ToolPlan planPace(const HeardEdit& edit, const Stretch& target, double speed) {
  constexpr double kSlowest = 25, kFastest = 250;  // percent
  ToolPlan plan = planChange(edit, target, [=](Unit& unit) {
    // The speed multiplies the pace the word already has: 120 % at a speed of 1.5 becomes 180 %.
    // One word out of range throws, and then no word is changed.
    const double percent = std::round(unit.firstSound().pace().percent * speed);
    if (percent < kSlowest) throw ToolError(QStringLiteral("Nobody would understand words as slow as that."));
    if (percent > kFastest) throw ToolError(QStringLiteral("Nobody would understand words as fast as that."));
    const Unit before = unit;
    unit.setPace({uint32_t(percent)});
    // Compared after rounding, so a speed too close to 1 to move the percentage leaves the word
    // out of the plan.
    return unit != before;
  });
  plan.kind = StepKind::ChangeSpeed;
  // A speed of 1.25 reads as 25 % faster, and 0.8 as 20 % slower.
  plan.description = QStringLiteral("Made the words %1 % %2.")
                         .arg(std::round(std::abs(speed - 1) * 100))
                         .arg(speed > 1 ? QStringLiteral("faster") : QStringLiteral("slower"));
  plan.reasonForNothing = QStringLiteral("The words have that speed already.");
  return plan;
}

ToolPlan planSoftening(const HeardEdit& edit, const Stretch& target) {
  ToolPlan plan = planChange(edit, target, [](Unit& unit) {
    const Unit before = unit;
    changeSound(unit, [](Unit& sound) { sound.isSoft = 1; });
    return unit != before;
  });
  plan.kind = StepKind::Other;
  plan.description = QStringLiteral("Took the plosives out of the words.");
  plan.reasonForNothing = QStringLiteral("No plosives are heard there.");
  return plan;
}

ToolPlan planLevel(const HeardEdit& edit, const Stretch& target, double changeDb) {
  ToolPlan plan = planChange(edit, target, [=](Unit& unit) {
    const Unit before = unit;
    changeSound(unit, [=](Unit& sound) {
      // A word already at the limit comes out the same and is left out. If that holds for all of
      // them, the reason below applies.
      sound.gainDb = float(std::clamp(sound.gainDb + changeDb, kLowestLevel, kHighestWordLevel));
    });
    return unit != before;
  });
  plan.kind = StepKind::Other;
  plan.description = QStringLiteral("Made the words %1 dB %2.")
                         .arg(std::abs(changeDb))
                         .arg(changeDb > 0 ? QStringLiteral("louder") : QStringLiteral("quieter"));
  plan.reasonForNothing = QStringLiteral("The words can't be any %1.")
                              .arg(changeDb > 0 ? QStringLiteral("louder") : QStringLiteral("quieter"));
  return plan;
}

ToolPlan planGains(const HeardEdit& edit, const std::map<uint32_t, float>& gains) {
  ToolPlan plan;
  plan.kind = StepKind::Other;
  Editor::Draft draft;
  // Without gains the range is empty, and the list isn't walked at all.
  edit.list().forEach(0, gains.empty() ? 0 : edit.list().size(),
                      [&](const Unit& unit, uint32_t index, uint64_t) {
                        const auto gain = gains.find(unit.id);
                        // Units are found by id, not by place. Ids that aren't in the edit have no
                        // effect, and pending units are skipped without being counted.
                        if (gain == gains.end() || unit.group != 0 || unit.gainDb == gain->second) return;
                        Unit levelled = unit;
                        changeSound(levelled, [&](Unit& sound) { sound.gainDb = gain->second; });
                        draft.erased.push_back({index, index});
                        draft.inserted.push_back({index + 1, {levelled}});
                      });
  if (!draft.erased.empty()) plan.drafts.push_back(std::move(draft));
  return plan;
}

}  // namespace engine
