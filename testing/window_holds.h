#pragma once

#include <QFile>
#include <QQuickWindow>

#include "testing/window_load.h"

/// What a person feels of a step in the window, while this lives. In milliseconds:
/// `hold`   the longest time in which the window's thread answered nothing. Its waits for a core don't count,
///          so that a busy machine changes little.
/// `work`   the most CPU time that it took at a stretch.
/// `sign`   until the window showed something new.
/// `still`  the longest time in which it showed nothing new, before the step's end.
/// And `MB`, the most memory that the program ever had of the machine meanwhile.
class WindowHolds {
 public:
  WindowHolds(benchmark::State& state, QQuickWindow& window) : state_(state) {
    QFile peak(QStringLiteral("/proc/self/clear_refs"));
    if (peak.open(QIODevice::WriteOnly)) peak.write("5");
    frames_ = QObject::connect(&window, &QQuickWindow::frameSwapped, [this] { drawn(); });
    timer_ = SystemClock::instance().every(std::chrono::milliseconds(1), [this] { answer(); });
  }
  ~WindowHolds() {
    answer();
    QObject::disconnect(frames_);
    const double end = now();
    state_.counters["hold"] = hold_;
    state_.counters["work"] = work_;
    state_.counters["sign"] = first_.value_or(end) - began_;
    state_.counters["still"] = std::max(still_, end - drawn_);
    state_.counters["MB"] = megabytes("VmHWM");
  }
  WindowHolds(const WindowHolds&) = delete;

  static double megabytes(const char* entry) {
    QFile file(QStringLiteral("/proc/self/status"));
    if (!file.open(QIODevice::ReadOnly)) return 0;
    for (const QByteArray& line : file.readAll().split('\n'))
      if (line.startsWith(entry))
        return line.mid(line.indexOf(':') + 1).chopped(3).trimmed().toDouble() / 1024;
    return 0;
  }

 private:
  static double now() {
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now().time_since_epoch())
        .count();
  }
  /// How long this thread was ready and got no core.
  static double waitedForCore() {
    QFile file(QStringLiteral("/proc/thread-self/schedstat"));
    return file.open(QIODevice::ReadOnly) ? file.readAll().split(' ').value(1).toDouble() / 1e6 : 0;
  }
  void answer() {
    const double time = now() - waitedForCore(), work = windowMilliseconds();
    hold_ = std::max(hold_, time - std::exchange(answered_, time));
    work_ = std::max(work_, work - std::exchange(worked_, work));
  }
  void drawn() {
    const double time = now();
    if (!first_) first_ = time;
    still_ = std::max(still_, time - std::exchange(drawn_, time));
  }

  benchmark::State& state_;
  Clock::Timer timer_;
  QMetaObject::Connection frames_;
  const double began_ = now();
  double answered_ = began_ - waitedForCore(), worked_ = windowMilliseconds(), drawn_ = began_;
  double hold_ = 0, work_ = 0, still_ = 0;
  std::optional<double> first_;
};
