/*
 * Filters a JavaScript array by typed text and offers the matches as a list model. It keeps places
 * in the array, not the items, so at() looks an item up when a row is asked for. New items or a
 * new text function search the whole array; a query that was typed further searches the last
 * matches alone.
 */
#include "ui_kit/views/pickers/matching_items.h"

#include <QQmlInfo>
#include <numeric>
#include <utility>

#include "core/values/search_text.h"

void MatchingItems::setItems(const QJSValue& items) {
  items_ = items;
  searchAll();
}

void MatchingItems::setTextOf(const QJSValue& textOf) {
  textOf_ = textOf;
  searchAll();
}

void MatchingItems::setQuery(const QString& query) {
  if (query == query_) return;
  const bool longer = query.startsWith(std::exchange(query_, query));
  // What matches "ant" is among the matches of "an", so a longer query can start from those.
  // found_ is passed as a copy and still gives the old count in search().
  longer ? search(found_) : searchAll();
}

QJSValue MatchingItems::at(int row) const {
  return row >= 0 && row < count() ? items_.property(found_[row]) : QJSValue();
}

QVariant MatchingItems::data(const QModelIndex& index, int) const {
  return at(index.row()).toVariant(QJSValue::RetainJSObjects);
}

void MatchingItems::searchAll() {
  // Without an array the length is undefined, which becomes 0 and leaves no rows.
  std::vector<quint32> all(items_.property(QStringLiteral("length")).toUInt());
  std::iota(all.begin(), all.end(), 0);
  search(std::move(all));
}

void MatchingItems::search(std::vector<quint32> places) {
  if (!query_.isEmpty() && textOf_.isCallable()) {
    const QString wanted = searchText(query_);
    std::erase_if(places, [&](quint32 place) {
      const QJSValue text = textOf_.call({items_.property(place)});
      if (text.isError()) qmlWarning(this) << text.toString();
      return text.isError() || !searchText(text.toString()).contains(wanted);
    });
  }
  const int before = count(), after = int(places.size());
  // Rows come and go at the end alone, and found_ must change between begin and end. From 5
  // matches to 3, rows 3 and 4 are removed and rows 0 to 2 are reported as changed, since they may
  // now hold other items.
  if (after > before) beginInsertRows({}, before, after - 1);
  if (after < before) beginRemoveRows({}, after, before - 1);
  found_ = std::move(places);
  if (after > before) endInsertRows();
  if (after < before) endRemoveRows();
  if (const int kept = std::min(before, after)) Q_EMIT dataChanged(index(0), index(kept - 1));
  if (after != before) Q_EMIT countChanged();
  Q_EMIT inputsChanged();
}
