/*
 * Runs native plug-ins on a pool of one thread and carries encoded calls to them. load() lets an
 * entry point fill handlers_ and plugins_ through the callbacks in registrar_, and waits for it.
 * invoke() finds the handler on the caller's thread and does the rest of the asking on the plug-in
 * thread.
 */
#include "packages/plugin_shell/plugin_shell.h"

#include <future>

#include "core/reports/logger.h"
#include "core/waiting/worker.h"

namespace {

using Answer = std::promise<MethodBytes>;

// Takes over the promise that invoke() made and frees it, so a handler must call this exactly once
// per question. The bytes are copied before it returns.
void takeAnswer(void* question, const uint8_t* bytes, size_t size) {
  std::unique_ptr<Answer> answer(static_cast<Answer*>(question));
  answer->set_value(MethodBytes(bytes, bytes + size));
}

}  // namespace

PluginShell::PluginShell() {
  thread_.setMaxThreadCount(1);
  thread_.setExpiryTimeout(-1);  // It stays the same one.
  registrar_.shell = this;
  registrar_.setMessageHandler = [](void* shell, const char* channel, OrvoMessageHandler handler,
                                    void* context) {
    static_cast<PluginShell*>(shell)->handlers_[channel] = {handler, context};
  };
  registrar_.addPlugin = [](void* shell, void* plugin, void (*destroy)(void*)) {
    static_cast<PluginShell*>(shell)->plugins_.push_back({plugin, destroy});
  };
}

PluginShell::~PluginShell() {
  // Plug-ins are destroyed on the thread they were registered on. The wait keeps plugins_ alive
  // until that is done.
  thread_.start([this] {
    for (const auto& plugin : plugins_) plugin.destroy(plugin.object);
  });
  thread_.waitForDone();
}

bool PluginShell::load(const QString& path, const char* entryPoint) {
  // The library stays loaded when this object goes, because QLibrary unloads only on request.
  QLibrary library(path);
  auto* entry = reinterpret_cast<void (*)(OrvoRegistrar*)>(library.resolve(entryPoint));
  if (!entry) {
    AppLogger::warning(QStringLiteral("The plug-in with %1 isn't there").arg(QLatin1String(entryPoint)));
    return false;
  }
  std::promise<void> registered;
  // The references stay valid because the caller blocks below until the entry point returns.
  // Calling load() from the plug-in thread would therefore wait forever.
  thread_.start([&] {
    entry(&registrar_);
    registered.set_value();
  });
  registered.get_future().wait();
  return true;
}

Task<MethodValue> PluginShell::invoke(std::string channel, std::string method, MethodValue arguments) {
  const auto handler = handlers_.find(channel);
  if (handler == handlers_.end()) throw MissingPluginError("No plug-in answers the channel " + channel);
  // The handler is copied and the call encoded here, so the other thread doesn't touch handlers_.
  const auto ask = [handler = handler->second, call = encodeCall({std::move(method), std::move(arguments)})] {
    auto* answer = new Answer;
    auto bytes = answer->get_future();
    handler.call(handler.context, call.data(), call.size(), takeAnswer, answer);
    // Holds the plug-in thread until the answer comes. A handler may answer later from another
    // thread, but not through work queued on this one.
    return bytes.get();
  };
  co_return decodeAnswer(co_await onWorker(ask, &thread_));
}
