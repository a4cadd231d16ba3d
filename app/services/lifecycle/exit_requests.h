#pragma once

#include <QSessionManager>
#include <functional>
#include <memory>

#include "core/waiting/task.h"

/// Hears when the operating system wants the program to end: at the end of the desktop's session, or by a
/// signal. One lives as long as the process.
class ExitRequests : public QObject {
  Q_OBJECT

 public:
  /// `mayExit` does what has to be done first and answers whether the program may end then.
  explicit ExitRequests(std::function<Task<bool>()> mayExit);
  ~ExitRequests() override;

 private:
  void sessionEnds(QSessionManager& session);
  Task<> exitIfAllowed();

  std::function<Task<bool>()> mayExit_;
  bool isEnding_ = false;
  std::unique_ptr<QObject> signalNotifier_;
};
