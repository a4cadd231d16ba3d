#pragma once

#include <functional>
#include <memory>
#include <string>

#include "packages/method_channel/method_codec.h"
#include "packages/method_channel/registrar.h"

/// The answer to one call. Only the first answer counts; a result dropped without one answers "not
/// implemented", so that no caller waits for ever.
class MethodResult {
 public:
  MethodResult(OrvoReply reply, void* question);
  ~MethodResult();
  MethodResult(const MethodResult&) = delete;
  MethodResult& operator=(const MethodResult&) = delete;

  void success(const MethodValue& value = nullptr);
  void error(const std::string& code, const std::string& message);
  void notImplemented();

 private:
  void answer(const MethodBytes& bytes);
  OrvoReply reply_;
  void* question_;
};

/// A native plug-in of the desktop shell, which owns it once it is registered.
class NativePlugin {
 public:
  virtual ~NativePlugin() = default;
  virtual void handleMethodCall(const MethodCall& call, std::unique_ptr<MethodResult> result) = 0;
};

/// Lets the plug-in answer the channel, and gives it to the shell.
void registerPlugin(OrvoRegistrar* registrar, const std::string& channel,
                    std::unique_ptr<NativePlugin> plugin);
