#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>

#include "core/values/time_format_utils.h"

/// The program's time formats, for views.
class TimeFormats : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  /// "04:07", from one hour on "01:00:00".
  Q_INVOKABLE static QString audioTime(double seconds) { return TimeFormatUtils::formatAudioTime(seconds); }
  /// "Mar 5, 2026", of a stored time.
  Q_INVOKABLE static QString shortDate(const QString& stored) {
    return TimeFormatUtils::formatShortDate(stored);
  }
  /// "3 minutes ago".
  Q_INVOKABLE static QString editedAt(const QDateTime& time, const QDateTime& now) {
    return TimeFormatUtils::formatEditedAt(time, now);
  }
  /// "Wednesday, March 5, 2025 at 14:07".
  Q_INVOKABLE static QString fullDateTime(const QDateTime& time) {
    return TimeFormatUtils::formatFullDateTime(time);
  }
};
