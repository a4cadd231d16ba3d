#pragma once

#include <QDateTime>
#include <QString>
#include <QUuid>

/// The id of a new row: a random UUID without braces.
inline QString newRowId() { return QUuid::createUuid().toString(QUuid::WithoutBraces); }

/// A time as new rows store it: UTC with milliseconds and a "Z".
inline QString storedTime(const QDateTime& time = QDateTime::currentDateTimeUtc()) {
  return time.toUTC().toString(Qt::ISODateWithMs);
}

/// Reads the three forms that rows hold: with a "Z", without a zone, and with a space for the "T".
/// A time without a zone is UTC. Invalid when the text is no time.
inline QDateTime parseStoredTime(const QString& text) {
  QString iso = text.trimmed();
  if (iso.size() > 10 && iso[10] == u' ') iso[10] = u'T';
  const QStringView clock = QStringView(iso).mid(10);
  if (!clock.endsWith(u'Z') && !clock.contains(u'+') && !clock.contains(u'-')) iso += u'Z';
  return QDateTime::fromString(iso, Qt::ISODateWithMs).toUTC();
}
