#pragma once

#include <QDateTime>
#include <QString>
#include <optional>

/// Every time and date that people see. Names of months and days are English whatever the locale.
class TimeFormatUtils {
 public:
  /// "04:07", from one hour on "01:00:00". What is no length counts as 0.
  static QString formatAudioTime(double seconds);
  /// A stored date as "Mar 5, 2025". A text that is no date comes back unchanged.
  static QString formatShortDate(const QString& stored);
  /// "Just now", "3 minutes ago", "Yesterday at 09:05", "Mar 5 at 14:07", "Mar 5, 2024".
  static QString formatEditedAt(const QDateTime& time, const QDateTime& now = QDateTime::currentDateTime());
  /// "Wednesday, March 5, 2025 at 14:07".
  static QString formatFullDateTime(const QDateTime& time);

  /// A time as the database and the back end store it: ISO 8601, with "T" or a blank. Without a zone it is
  /// UTC.
  static std::optional<QDateTime> parseStored(const QString& stored);
  /// The form in which we store a time: UTC with milliseconds and "Z".
  static QString toStored(const QDateTime& time);
};
