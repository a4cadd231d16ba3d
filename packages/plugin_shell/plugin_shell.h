#pragma once

#include <QLibrary>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "core/waiting/task.h"
#include "packages/method_channel/method_codec.h"
#include "packages/method_channel/registrar.h"

/// The application's side of the method channels: loads native plug-ins, owns them, and calls them. Lives on
/// the user-interface thread. The plug-ins end with it.
class PluginShell {
 public:
  PluginShell();
  ~PluginShell();
  PluginShell(const PluginShell&) = delete;
  PluginShell& operator=(const PluginShell&) = delete;

  /// Loads the library and lets its entry point register what it offers. False, with a line in the log, when
  /// it isn't there or isn't a plug-in: its channels are then missing.
  bool load(const QString& library, const char* entryPoint);

  /// Calls a method of a channel. Throws MissingPluginError when nobody answers there, and MethodError when
  /// the plug-in refuses.
  Task<MethodValue> invoke(std::string channel, std::string method, MethodValue arguments);

 private:
  struct Handler {
    OrvoMessageHandler call;
    void* context;
  };
  struct Plugin {
    void* object;
    void (*destroy)(void*);
  };
  OrvoRegistrar registrar_;
  std::map<std::string, Handler> handlers_;
  std::vector<Plugin> plugins_;
};
