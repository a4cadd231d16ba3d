#pragma once

#include <QDateTime>
#include <QHash>
#include <deque>
#include <optional>

#include "core/values/json.h"
#include "core/waiting/clock.h"

/// One decision or step on a recording's way into the editor.
struct NormalizationTraceEvent {
  QDateTime at;
  QString recordingId;  ///< "*" when it concerns all.
  QString event;
  Json data = Json::object();

  Json toJson() const;
};

/// Remembers the last steps for reports of failures. However long something runs or is refused, it holds 300
/// events at most: progress counts every 10 s, and refusals for the same reason count as one.
class NormalizationTrace {
 public:
  explicit NormalizationTrace(Clock& clock) : clock_(clock) {}

  void record(const QString& recordingId, const QString& event, Json data = Json::object());
  /// The newest 40, oldest first, as a JSON list.
  Json tail() const;

 private:
  struct Repeated {
    std::optional<qint64> lastProgress;  ///< On the clock's `elapsed`.
    std::optional<QString> skipReason;
    qint64 suppressedSkips = 0;
  };

  Clock& clock_;
  std::deque<NormalizationTraceEvent> events_;
  QHash<QString, Repeated> repeated_;
};
