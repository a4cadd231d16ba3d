/*
 * Opens an effect's own editor inside a parent window and keeps it served. The constructor creates
 * the view, gives it a frame and attaches it; the destructor detaches it and takes the frame away.
 * On Windows handleEvents() has nothing to do. Elsewhere the view gets a run loop from the frame,
 * whose file handlers and timers run only inside handleEvents(), so the owner has to call it
 * regularly.
 */
#include <pluginterfaces/gui/iplugview.h>

#include <vector>

#include "vst_host/effect_parts.h"

#ifndef _WIN32
#include <poll.h>

#include <chrono>
#endif

using namespace Steinberg;

// The headers only declare these ids; each needs one definition in the program.
DEF_CLASS_IID(IPlugView)
DEF_CLASS_IID(IPlugFrame)
#ifndef _WIN32
DEF_CLASS_IID(Linux::IRunLoop)
#endif

namespace vst_host {

#ifdef _WIN32
const auto platformType = kPlatformTypeHWND;

class Frame : public ComObject<IPlugFrame> {
 public:
  tresult PLUGIN_API resizeView(IPlugView* view, ViewRect* size) override { return view->onSize(size); }
  void handleEvents() {}
};
#else
const auto platformType = kPlatformTypeX11EmbedWindowID;

/// Wakes the effect's window when one of its connections has something to read, or a timer is due.
class RunLoop : public ComObject<Linux::IRunLoop> {
  using Clock = std::chrono::steady_clock;

 public:
  tresult PLUGIN_API registerEventHandler(Linux::IEventHandler* handler,
                                          Linux::FileDescriptor file) override {
    handlers_.push_back({handler, file});
    return kResultOk;
  }
  tresult PLUGIN_API unregisterEventHandler(Linux::IEventHandler* handler) override {
    std::erase_if(handlers_, [handler](const auto& entry) { return entry.handler == handler; });
    return kResultOk;
  }
  tresult PLUGIN_API registerTimer(Linux::ITimerHandler* handler,
                                   Linux::TimerInterval milliseconds) override {
    const std::chrono::milliseconds interval(milliseconds);
    timers_.push_back({handler, interval, Clock::now() + interval});
    return kResultOk;
  }
  tresult PLUGIN_API unregisterTimer(Linux::ITimerHandler* handler) override {
    std::erase_if(timers_, [handler](const auto& timer) { return timer.handler == handler; });
    return kResultOk;
  }

  void handleEvents() {
    // A handler may register and unregister others.
    for (const auto entry : std::vector(handlers_)) {
      pollfd readable{entry.file, POLLIN, 0};
      // A timeout of 0 makes poll() return at once, so a quiet connection doesn't hold up the
      // others.
      if (poll(&readable, 1, 0) > 0) entry.handler->onFDIsSet(entry.file);
    }
    // Handlers run after the loop, since onTimer() may change `timers_` and invalidate the
    // iteration.
    std::vector<Linux::ITimerHandler*> due;
    for (auto& timer : timers_) {
      if (Clock::now() < timer.next) continue;
      // Counted from now, so missed ticks aren't made up: with an interval of 20 ms and a call 70
      // ms late, the handler runs once and is next due 20 ms later.
      timer.next = Clock::now() + timer.interval;
      due.push_back(timer.handler);
    }
    for (auto* handler : due) handler->onTimer();
  }

 private:
  struct Entry {
    Linux::IEventHandler* handler;
    int file;
  };
  struct Timer {
    Linux::ITimerHandler* handler;
    std::chrono::milliseconds interval;
    Clock::time_point next;
  };
  std::vector<Entry> handlers_;
  std::vector<Timer> timers_;
};

class Frame : public ComObject<IPlugFrame> {
 public:
  tresult PLUGIN_API resizeView(IPlugView* view, ViewRect* size) override { return view->onSize(size); }
  tresult PLUGIN_API queryInterface(const TUID id, void** object) override {
    if (!FUnknownPrivate::iidEqual(id, Linux::IRunLoop::iid)) return ComObject::queryInterface(id, object);
    *object = static_cast<Linux::IRunLoop*>(&loop_);
    return kResultOk;
  }
  void handleEvents() { loop_.handleEvents(); }

 private:
  RunLoop loop_;
};
#endif

// `view` is declared after `frame` so that it is released first, while the frame still exists.
struct EffectWindow::Parts {
  Frame frame;
  IPtr<IPlugView> view;
  ViewRect size;
};

EffectWindow::EffectWindow(Effect& effect, void* parent) : parts_(std::make_unique<Parts>()) {
  auto& view = parts_->view;
  // createView() returns a reference that is already counted, which owned() takes over without
  // adding one.
  view = owned(effect.parts_->controller->createView(Vst::ViewType::kEditor));
  if (!view) throw EffectError("The effect has no window");
  // Set before attached(), during which the view may already ask the frame for its run loop.
  view->setFrame(&parts_->frame);
  view->getSize(&parts_->size);
  if (view->attached(parent, platformType) != kResultOk)
    throw EffectError("The effect's window doesn't open");
}

EffectWindow::~EffectWindow() {
  parts_->view->removed();
  parts_->view->setFrame(nullptr);
}

int EffectWindow::width() const { return parts_->size.getWidth(); }
int EffectWindow::height() const { return parts_->size.getHeight(); }
void EffectWindow::handleEvents() { parts_->frame.handleEvents(); }

}  // namespace vst_host
