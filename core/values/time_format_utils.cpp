#include "core/values/time_format_utils.h"

#include <QLocale>
#include <cmath>

namespace {

QString format(const QDateTime& time, const char* pattern) {
  return QLocale::c().toString(time, QLatin1String(pattern));
}

QString ago(qint64 count, const char* unit) {
  return QStringLiteral("%1 %2%3 ago").arg(count).arg(QLatin1String(unit), count == 1 ? "" : "s");
}

}  // namespace

QString TimeFormatUtils::formatAudioTime(double seconds) {
  if (!std::isfinite(seconds) || seconds < 0) seconds = 0;
  const auto whole = qint64(std::min(std::floor(seconds), 9e15));
  const auto two = [](qint64 number) { return QStringLiteral("%1").arg(number, 2, 10, QLatin1Char('0')); };
  const QString minutes = two(whole / 60 % 60) + u':' + two(whole % 60);
  return whole < 3600 ? minutes : two(whole / 3600) + u':' + minutes;
}

QString TimeFormatUtils::formatShortDate(const QString& stored) {
  const auto time = parseStored(stored);
  return time ? format(*time, "MMM d, yyyy") : stored;
}

QString TimeFormatUtils::formatEditedAt(const QDateTime& given, const QDateTime& nowGiven) {
  const QDateTime time = given.toLocalTime(), now = nowGiven.toLocalTime();
  const qint64 seconds = time.secsTo(now);
  if (seconds < 60) return QStringLiteral("Just now");
  if (seconds < 3600) return ago(seconds / 60, "minute");
  if (time.date() == now.date()) return ago(seconds / 3600, "hour");
  if (time.date() == now.date().addDays(-1)) return format(time, "'Yesterday at' HH:mm");
  if (time > now.date().addYears(-1).startOfDay()) return format(time, "MMM d 'at' HH:mm");
  return format(time, "MMM d, yyyy");
}

QString TimeFormatUtils::formatFullDateTime(const QDateTime& time) {
  return format(time.toLocalTime(), "dddd, MMMM d, yyyy 'at' HH:mm");
}

std::optional<QDateTime> TimeFormatUtils::parseStored(const QString& stored) {
  QString text = stored.trimmed();
  const QString clock = text.mid(10);
  // Said before it is read: an hour that summer time skips here is a good one in UTC.
  if (!clock.isEmpty() && !clock.contains(u'Z') && !clock.contains(u'+') && !clock.contains(u'-'))
    text += u'Z';
  QDateTime time = QDateTime::fromString(text, Qt::ISODateWithMs);
  if (!time.isValid()) return {};
  if (time.timeSpec() == Qt::LocalTime) time.setTimeSpec(Qt::UTC);
  return time.toUTC();
}

QString TimeFormatUtils::toStored(const QDateTime& time) { return time.toUTC().toString(Qt::ISODateWithMs); }
