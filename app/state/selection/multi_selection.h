#pragma once

#include <QHash>
#include <QSet>
#include <QStringList>
#include <algorithm>
#include <optional>
#include <vector>

template <class Items>
QStringList idsOf(const Items& items) {
  QStringList ids;
  ids.reserve(qsizetype(items.size()));
  for (const auto& item : items) ids << item.id;
  return ids;
}

/// The rules of a list in which one item is selected and others are selected in addition to it. The
/// additional ids are kept in the order in which they were added, each once.
struct MultiSelection {
  /// The additional ids after a click on `target` with Ctrl (`additive`) or Shift. `anchor` is the selected
  /// item. Shift adds everything between the two; a click on what is in the selection takes it out.
  static QStringList toggle(bool additive, QStringList additional, const QStringList& ordered,
                            const QString& anchor, const QString& target);

  /// What an action of the menu on `target` concerns: the selected item, then the additional ones. Nothing
  /// when it concerns the target alone.
  template <class Item>
  static std::optional<std::vector<Item>> bulkTargets(const QStringList& additional,
                                                      const std::vector<Item>& pool,
                                                      const std::optional<Item>& primary,
                                                      const QString& target) {
    if (!primary || additional.isEmpty() || (target != primary->id && !additional.contains(target)))
      return {};
    const QSet<QString> wanted(additional.begin(), additional.end());
    QHash<QString, const Item*> byId;
    for (const Item& item : pool)
      if (wanted.contains(item.id)) byId.insert(item.id, &item);
    std::vector<Item> targets{*primary};
    for (const QString& id : additional)
      if (const Item* item = byId.value(id)) targets.push_back(*item);
    return targets;
  }

  /// The additional ids that are still in the list.
  static QStringList pruneToVisible(const QStringList& additional, const QStringList& visible);
};

/// What to select once some items are gone: the one that moves up to where the first of them stood, else the
/// last. Empty when none is left or none is to go.
QString nextSelectionAfterRemoving(const QStringList& ids, const QSet<QString>& removed);
