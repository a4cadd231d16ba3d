#include "app/state/trash/trash_rows.h"

#include <QLocale>

namespace {
constexpr int kGroup = Qt::UserRole + 1;
}

QString TrashRow::deletedAt() const {
  const QString stored = (isPerson ? contact.deletedAt : recording.deletedAt).value_or(QString());
  const QDateTime time = TimeFormatUtils::parseStored(stored).value_or(QDateTime::currentDateTimeUtc());
  return "Deleted " + QLocale::c().toString(time.toLocalTime(), QStringLiteral("MMM d, h:mm AP"));
}

void TrashRows::show(const TrashState& trash) {
  std::vector<TrashRow> rows;
  rows.reserve(trash.count());
  for (const Recording& recording : trash.recordings) rows.push_back({.recording = recording});
  for (const Contact& contact : trash.contacts) rows.push_back({.isPerson = true, .contact = contact});
  assign(std::move(rows));
}

QVariant TrashRows::data(const QModelIndex& index, int role) const {
  if (role == kGroup)
    return rows()[index.row()].isPerson ? QStringLiteral("People") : QStringLiteral("Recordings");
  return KeyedListModel::data(index, role);
}

QHash<int, QByteArray> TrashRows::roleNames() const {
  auto names = KeyedListModel::roleNames();
  names.insert(kGroup, "group");
  return names;
}
