#include "app/state/trash/trash_rows.h"

#include <QLocale>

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
  if (!trash.recordings.isEmpty()) rows.front().heading = QStringLiteral("Recordings");
  if (!trash.contacts.isEmpty()) rows[trash.recordings.size()].heading = QStringLiteral("People");
  assign(std::move(rows));
}
