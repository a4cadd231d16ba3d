/*
 * Finds which unit each levelled one replaced, while both are still in the transcript as pending
 * edits, and later plans from these pairs how the originals come back.
 */
#include "app/state/editing/sound/word_volume_plan.h"

OriginalUnits pairLevelledWords(const TranscriptSnapshot& transcript, const QSet<quint64>& groups) {
  // A group that has only one of the two sides gives no pair.
  QHash<quint64, quint64> levelled, originals;  // By group.
  for (const TranscriptUnit& unit : transcript) {
    const auto group = unit.groupId();
    if (group && groups.contains(*group)) (unit.isPendingInsert() ? levelled : originals)[*group] = unit.id();
  }
  OriginalUnits pairs;
  for (const auto& [group, unit] : levelled.asKeyValueRange())
    if (const auto original = originals.constFind(group); original != originals.cend())
      pairs[unit] = *original;
  return pairs;
}

std::vector<UnitRunReplacement> planWordVolumeRevert(const TranscriptSnapshot& transcript,
                                                     const OriginalUnits& originals) {
  std::vector<UnitRunReplacement> plan;
  // Kept aside until another replaced unit follows, so a run never ends with unchanged ones. With
  // levelled units at 1 and 3, the run is 1 to 4 and holds original, unit 2, original; unit 4
  // stays out. A pending edit ends the run.
  WireList<quint64> since;  // Unchanged units behind the last one that is replaced.
  bool isInRun = false;
  for (const TranscriptUnit& unit : transcript) {
    const auto original = originals.constFind(unit.id());
    if (unit.groupId()) {
      isInRun = false;
    } else if (original == originals.cend()) {
      if (isInRun) since.append(unit.id());
    } else {
      if (!std::exchange(isInRun, true)) {
        plan.push_back({{unit.index(), unit.index() + 1}, {}});
        since.clear();
      }
      UnitRunReplacement& run = plan.back();
      run.units.end = unit.index() + 1;
      run.unitIds.append(std::exchange(since, {}));
      run.unitIds.append(*original);
    }
  }
  return plan;
}
