#include "packages/plugin_shell/plugin_shell.h"

#include "core/reports/logger.h"
#include "core/waiting/shared_result.h"

namespace {

using Answer = SharedResult<MethodBytes>;

void takeAnswer(void* question, const uint8_t* bytes, size_t size) {
  std::unique_ptr<Answer> answer(static_cast<Answer*>(question));
  answer->set(MethodBytes(bytes, bytes + size));
}

}  // namespace

PluginShell::PluginShell() {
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
  handlers_.clear();
  for (const auto& plugin : plugins_) plugin.destroy(plugin.object);
}

bool PluginShell::load(const QString& path, const char* entryPoint) {
  QLibrary library(path);
  auto* entry = reinterpret_cast<void (*)(OrvoRegistrar*)>(library.resolve(entryPoint));
  if (!entry) {
    AppLogger::warning(QStringLiteral("The plug-in with %1 isn't there").arg(QLatin1String(entryPoint)));
    return false;
  }
  entry(&registrar_);
  return true;
}

Task<MethodValue> PluginShell::invoke(std::string channel, std::string method, MethodValue arguments) {
  const auto handler = handlers_.find(channel);
  if (handler == handlers_.end()) throw MissingPluginError("No plug-in answers the channel " + channel);
  const auto call = encodeCall({std::move(method), std::move(arguments)});
  Answer answer;
  handler->second.call(handler->second.context, call.data(), call.size(), takeAnswer, new Answer(answer));
  co_return decodeAnswer(co_await answer);
}
