#pragma once

#include <QString>
#include <QStringList>

/// Notes crashes that no code can catch, such as one inside the engine, for a report at the next start. One
/// lives as long as the process.
class NativeCrashHandler {
 public:
  /// Keeps its notes in this folder.
  explicit NativeCrashHandler(const QString& folder);

  bool isOn() const { return problem_.isEmpty(); }
  /// Why it isn't on.
  const QString& problem() const { return problem_; }
  /// What was noted since the last call, by earlier runs.
  QStringList takeEarlierCrashes() const;

 private:
  const QString folder_;
  QString problem_;
};
