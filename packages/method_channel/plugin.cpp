/*
 * Joins a NativePlugin to the shell's C interface: a message is decoded, passed on with a
 * MethodResult, and answered through the shell's reply function.
 */
#include "packages/method_channel/plugin.h"

#include <utility>

MethodResult::MethodResult(OrvoReply reply, void* question) : reply_(reply), question_(question) {}

// Does nothing after an earlier answer, as reply_ is null by then.
MethodResult::~MethodResult() { notImplemented(); }

void MethodResult::success(const MethodValue& value) { answer(encodeSuccess(value)); }

void MethodResult::error(const std::string& code, const std::string& message) {
  answer(encodeError(code, message));
}

// decodeAnswer() turns an answer of no bytes into a MissingPluginError.
void MethodResult::notImplemented() { answer({}); }

void MethodResult::answer(const MethodBytes& bytes) {
  // Cleared before the call, so that a second answer finds nothing to call.
  if (auto reply = std::exchange(reply_, nullptr)) reply(question_, bytes.data(), bytes.size());
}

static void handleMessage(void* context, const uint8_t* bytes, size_t size, OrvoReply reply, void* question) {
  auto result = std::make_unique<MethodResult>(reply, question);
  MethodCall call;
  try {
    call = decodeCall({bytes, size});
  } catch (const MethodError& error) {
    // Answered here; the plug-in doesn't see a message that can't be decoded.
    return result->error(error.code, error.what());
  }
  static_cast<NativePlugin*>(context)->handleMethodCall(call, std::move(result));
}

void registerPlugin(OrvoRegistrar* registrar, const std::string& channel,
                    std::unique_ptr<NativePlugin> plugin) {
  auto* owned = plugin.release();
  registrar->setMessageHandler(registrar->shell, channel.c_str(), handleMessage, owned);
  // The shell knows only a void pointer, so the deleting function brings the type back.
  registrar->addPlugin(registrar->shell, owned,
                       [](void* plugin) { delete static_cast<NativePlugin*>(plugin); });
}
