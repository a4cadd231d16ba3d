#pragma once

#include <QDateTime>
#include <QString>
#include <optional>

/// "About 3 min left".
QString formatTimeLeft(double seconds);
/// "4:07", from one hour on "1:02:09".
QString formatElapsed(qint64 seconds);

/// Works out how long a job will still take, from its speed since it was first seen.
class TimeLeftEstimate {
 public:
  /// `key` names the job, `fraction` is how much of it is done.
  QString update(const QString& key, double fraction, const QDateTime& now);

 private:
  struct Baseline {
    QString key;
    double fraction;
    QDateTime time;
  };
  std::optional<Baseline> baseline_;
};
