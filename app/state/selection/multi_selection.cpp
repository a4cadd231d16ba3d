/*
 * Works out selections from lists of ids alone and keeps no state between calls.
 */
#include "app/state/selection/multi_selection.h"

QStringList MultiSelection::toggle(bool additive, QStringList additional, const QStringList& ordered,
                                   const QString& anchor, const QString& target) {
  if (target == anchor) return additional;
  if (additional.removeOne(target)) return additional;
  const qsizetype from = ordered.indexOf(anchor);
  const qsizetype to = ordered.indexOf(target);
  // Shift needs both ends in the list. If either is missing, only the target is added, as with
  // Ctrl.
  if (additive || from < 0 || to < 0) return additional << target;
  const QSet<QString> known(additional.begin(), additional.end());
  // With B selected and D added, Shift on E in ABCDE walks from B to E, skips B and D, and gives
  // D, C, E.
  for (qsizetype i = std::min(from, to); i <= std::max(from, to); i++)
    if (i != from && !known.contains(ordered[i])) additional << ordered[i];
  return additional;
}

QStringList MultiSelection::pruneToVisible(const QStringList& additional, const QStringList& visible) {
  const QSet<QString> shown(visible.begin(), visible.end());
  QStringList kept = additional;
  kept.removeIf([&](const QString& id) { return !shown.contains(id); });
  return kept;
}

QString nextSelectionAfterRemoving(const QStringList& ids, const QSet<QString>& removed) {
  if (removed.isEmpty()) return {};
  QStringList remaining;
  std::optional<qsizetype> gap;
  for (const QString& id : ids) {
    if (!removed.contains(id))
      remaining << id;
    else if (!gap)
      gap = remaining.size();
  }
  // The gap counts the ids kept before the first removed one, which is the index of its successor.
  // Removing E from ABCDE gives 4, cut to 3, so D.
  return remaining.isEmpty() ? QString() : remaining[std::min(gap.value_or(0), remaining.size() - 1)];
}
