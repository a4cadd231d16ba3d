/*
 * Gives the main window its size, switches its states, starts drags and holds back its closing.
 * What has to wait for an event is done by two event filters, which are the window's children and
 * end with it: one repeats the sizing once the frame is known, the other turns a close request
 * into a question and closes the window again after a yes. The remaining functions act on the
 * window at once.
 */
#include "packages/orvo_desktop_windowing/orvo_desktop_windowing.h"

#include <QCoreApplication>
#include <QCursor>
#include <QMouseEvent>
#include <QPointer>
#include <QScreen>

#ifdef Q_OS_WIN
#include <dwmapi.h>
#endif

namespace {

constexpr QSize preferredSize(1300, 768);

bool isFullScreen(const QWindow& window) { return window.windowStates().testFlag(Qt::WindowFullScreen); }

void fit(QWindow& window) {
  const QScreen* screen = window.screen();
  // A work area of 1280 by 720 with a frame of 1 left, right and below and 30 above leaves 1278 by
  // 689. Without a screen the size is empty, and the preferred one is taken.
  const QSize room = screen ? screen->availableSize().shrunkBy(window.frameMargins()) : QSize();
  const QSize size = OrvoDesktopWindowing::fittedWindowSize(room);
  // Nothing new to fit, so a size that the window has got meanwhile stays.
  if (size == window.minimumSize()) return;
  window.setMinimumSize(size);
  window.resize(size);
}

/// How wide the system's frame is shows with the window.
class FrameListener : public QObject {
 public:
  explicit FrameListener(QWindow& window) : QObject(&window), window_(window) {
    window.installEventFilter(this);
  }

  bool eventFilter(QObject*, QEvent* event) override {
    if (event->type() == QEvent::Expose && window_.isExposed()) {
      // Once is enough: fitting at later exposures could undo the user's own resizing.
      window_.removeEventFilter(this);
      fit(window_);
    }
    return false;
  }

 private:
  QWindow& window_;
};

class CloseFlushListener : public QObject {
 public:
  CloseFlushListener(QWindow& window, OrvoDesktopWindowing::MayClose mayClose)
      : QObject(&window), window_(window), mayClose_(std::move(mayClose)) {
    window.installEventFilter(this);
  }

  bool eventFilter(QObject*, QEvent* event) override {
    // After a yes the listener lets the close event through; before it, each one is refused.
    if (event->type() != QEvent::Close || mayEnd_) return false;
    event->ignore();
    // exchange() gives the old value, so only the first request starts a question.
    if (!std::exchange(isAsking_, true)) launch(askThenClose(this), "Closing the window");
    return true;
  }

 private:
  static Task<> askThenClose(QPointer<CloseFlushListener> self) {
    // Remains true when the question throws, because the assignment is never reached.
    bool mayEnd = true;
    try {
      mayEnd = co_await self->mayClose_();
    } catch (const std::exception& error) {
      AppLogger::error(QStringLiteral("Window: the way to its end failed"), error);
    }
    co_await nextTurn();  // A window can't be closed from within the request that it has refused.
    // The window may have gone during the wait and taken this listener with it.
    if (!self) co_return;
    self->isAsking_ = false;
    // Must be set before close(), whose event comes through eventFilter() again. With a no,
    // isAsking_ is false again and the next request asks anew.
    self->mayEnd_ = mayEnd;
    if (mayEnd) self->window_.close();
  }

  QWindow& window_;
  OrvoDesktopWindowing::MayClose mayClose_;
  bool isAsking_ = false;
  bool mayEnd_ = false;
};

}  // namespace

QSize OrvoDesktopWindowing::fittedWindowSize(QSize room) {
  // Takes the smaller value for each side: room of 1920 by 700 gives 1300 by 700.
  return room.isEmpty() ? preferredSize : preferredSize.boundedTo(room);
}

void OrvoDesktopWindowing::configureMainWindow(QWindow& window) {
  fit(window);
  new FrameListener(window);
}

void OrvoDesktopWindowing::toggleFullScreen(QWindow& window) {
  // Flips this one state and keeps the others, so a maximized window is maximized again after full
  // screen.
  window.setWindowStates(window.windowStates() ^ Qt::WindowFullScreen);
}

void OrvoDesktopWindowing::watchFullScreen(QWindow& window, std::function<void(bool)> listener) {
  // Holds the window by reference; the connection has the window as its context and ends with it.
  const auto tell = [&window, listener] { listener(isFullScreen(window)); };
  QObject::connect(&window, &QWindow::windowStateChanged, &window, tell);
  tell();
}

void OrvoDesktopWindowing::toggleMaximize(QWindow& window) {
  if (!isFullScreen(window)) window.setWindowStates(window.windowStates() ^ Qt::WindowMaximized);
}

void OrvoDesktopWindowing::startWindowDrag(QWindow& window) {
  // When the system doesn't take over the move, the real release still arrives, so none is made
  // up.
  if (isFullScreen(window) || !window.startSystemMove()) return;
  // The system keeps the button's release to itself. Without one, the drag would go on and take the next
  // click.
  const QPointF pointer = QCursor::pos();
  QCoreApplication::postEvent(
      &window, new QMouseEvent(QEvent::MouseButtonRelease, window.mapFromGlobal(pointer), pointer,
                               Qt::LeftButton, Qt::NoButton, Qt::NoModifier));
}

void OrvoDesktopWindowing::setTitleBarBrightness([[maybe_unused]] QWindow& window,
                                                 [[maybe_unused]] bool dark) {
#ifdef Q_OS_WIN
  constexpr DWORD useImmersiveDarkMode = 20;
  // The attribute is read as a BOOL of four bytes, which a C++ bool isn't.
  const BOOL value = dark;
  DwmSetWindowAttribute(HWND(window.winId()), useImmersiveDarkMode, &value, sizeof value);
#endif
}

void OrvoDesktopWindowing::interceptWindowClose(QWindow& window, MayClose mayClose) {
  new CloseFlushListener(window, std::move(mayClose));
}
