#include "app/state/trash/trash_rows.h"

#include <QLocale>

QString TrashRow::deletedAt() const {
  const QString stored = (isPerson          ? contact.deletedAt
                          : isPreparation() ? preparation.deletedAt
                                            : recording.deletedAt)
                             .value_or(QString());
  const QDateTime time = TimeFormatUtils::parseStored(stored).value_or(QDateTime::currentDateTimeUtc());
  return (isPreparation() ? "Multitrack · Deleted " : "Deleted ") +
         QLocale::c().toString(time.toLocalTime(), QStringLiteral("MMM d, h:mm AP"));
}

void TrashRows::show(const TrashState& trash) {
  std::vector<TrashRow> rows;
  rows.reserve(trash.count());
  for (const Recording& recording : trash.recordings) rows.push_back({.recording = recording});
  for (const MultitrackPreparation& preparation : trash.preparations)
    rows.push_back({.preparation = preparation});
  const size_t people = rows.size();
  for (const Contact& contact : trash.contacts) rows.push_back({.isPerson = true, .contact = contact});
  if (people > 0) rows.front().heading = QStringLiteral("Recordings");
  if (!trash.contacts.isEmpty()) rows[people].heading = QStringLiteral("People");
  assign(std::move(rows));
}
