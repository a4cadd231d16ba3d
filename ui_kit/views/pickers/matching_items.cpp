#include "ui_kit/views/pickers/matching_items.h"

#include <QQmlInfo>
#include <numeric>
#include <utility>

void MatchingItems::setItems(const QJSValue& items) {
  items_ = items;
  searchAll();
}

void MatchingItems::setMatches(const QJSValue& matches) {
  matches_ = matches;
  searchAll();
}

void MatchingItems::setQuery(const QString& query) {
  if (query == query_) return;
  const bool longer = query.startsWith(std::exchange(query_, query));
  longer ? search(found_) : searchAll();
}

QJSValue MatchingItems::at(int row) const {
  return row >= 0 && row < count() ? items_.property(found_[row]) : QJSValue();
}

QVariant MatchingItems::data(const QModelIndex& index, int) const {
  return at(index.row()).toVariant(QJSValue::RetainJSObjects);
}

void MatchingItems::searchAll() {
  std::vector<quint32> all(items_.property(QStringLiteral("length")).toUInt());
  std::iota(all.begin(), all.end(), 0);
  search(std::move(all));
}

void MatchingItems::search(std::vector<quint32> places) {
  if (!query_.isEmpty() && matches_.isCallable()) {
    QJSValueList arguments{QJSValue(), query_};
    std::erase_if(places, [&](quint32 place) {
      arguments[0] = items_.property(place);
      const QJSValue answer = matches_.call(arguments);
      if (answer.isError()) qmlWarning(this) << answer.toString();
      return answer.isError() || !answer.toBool();
    });
  }
  const int before = count(), after = int(places.size());
  if (after > before) beginInsertRows({}, before, after - 1);
  if (after < before) beginRemoveRows({}, after, before - 1);
  found_ = std::move(places);
  if (after > before) endInsertRows();
  if (after < before) endRemoveRows();
  if (const int kept = std::min(before, after)) Q_EMIT dataChanged(index(0), index(kept - 1));
  if (after != before) Q_EMIT countChanged();
  Q_EMIT inputsChanged();
}
