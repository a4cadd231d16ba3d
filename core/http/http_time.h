#pragma once

#include <QDateTime>
#include <QLocale>

/// The form of an answer's "Date": "Tue, 29 Dec 2026 17:47:49 GMT".
inline constexpr char kHttpTime[] = "ddd, dd MMM yyyy HH:mm:ss 'GMT'";

inline QByteArray toHttpTime(const QDateTime& time) {
  return QLocale::c().toString(time.toUTC(), QLatin1String(kHttpTime)).toLatin1();
}
/// Invalid for any other text.
inline QDateTime fromHttpTime(const QByteArray& text) {
  QDateTime time = QLocale::c().toDateTime(QString::fromLatin1(text), QLatin1String(kHttpTime));
  time.setTimeSpec(Qt::UTC);
  return time;
}
