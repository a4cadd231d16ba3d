#pragma once

#include <QLibrary>
#include <QThreadPool>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "core/waiting/task.h"
#include "packages/method_channel/method_codec.h"
#include "packages/method_channel/registrar.h"

/// The application's side of the method channels: loads native plug-ins, owns them, and calls them. The
/// plug-ins end with it. They have one thread for themselves, since a dictionary takes longer than a frame.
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
  QThreadPool thread_;
  OrvoRegistrar registrar_;
  std::map<std::string, Handler> handlers_;
  std::vector<Plugin> plugins_;
};
