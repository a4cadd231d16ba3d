#include "core/waiting/clock.h"

#include <QTimer>

Task<> Clock::wait(Milliseconds delay, Cancellation cancellation) {
  cancellation.throwIfCancelled();
  SharedResult<> over;
  const auto timer = startTimer(delay, [over] { over.set(); });
  const auto registration = cancellation.onCancel(
      [over, cancellation] { over.fail(std::make_exception_ptr(Cancelled(cancellation.reason()))); });
  co_await over;
}

SystemClock& SystemClock::instance() {
  static SystemClock clock;
  return clock;
}

qint64 SystemClock::elapsed() const {
  return std::chrono::duration_cast<Milliseconds>(std::chrono::steady_clock::now().time_since_epoch())
      .count();
}

Clock::Timer SystemClock::makeTimer(Milliseconds delay, bool repeats, std::function<void()> react) {
  auto* timer = new QTimer;
  timer->setTimerType(delay < Milliseconds(2000) ? Qt::PreciseTimer : Qt::CoarseTimer);
  timer->setSingleShot(!repeats);
  QObject::connect(timer, &QTimer::timeout, timer, [react = std::move(react)] { react(); });
  timer->start(delay);
  return {timer, [](QTimer* ended) {  // Often let go from within its own call.
            ended->stop();
            ended->deleteLater();
          }};
}
