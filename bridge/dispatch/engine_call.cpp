/*
 * Holds the arguments of one call on the engine's side and sends its single answer, to a channel
 * or to a caller that waits. Work runs inside `guard`, so that exceptions become answers too. A
 * call that dies unanswered reports a failure, which leaves no caller waiting forever.
 */
#include "bridge/dispatch/engine_call.h"

#include <system_error>

#include "bridge/dispatch/engine_dispatch.h"
#include "bridge/dispatch/engine_side.h"
#include "bridge/dispatch/exports.h"

EngineCall::EngineCall(const OperationInfo& operation, qint64 channel, quint8* bytes, qint32 length)
    : operation_(operation),
      channel_(channel),
      bytes_(bytes),
      arguments_(bytes, length, &EngineSide::instance(), WireEncoder::Purpose::Call) {}

void EngineCall::readReceiver() {
  if (operation_.hasReceiver) receiver_ = arguments_.getHandle(HandleKind::OrvoEditorHandle);
}

EngineCall::~EngineCall() {
  if (!answered_) fail(QStringLiteral("%1 was given up").arg(QLatin1String(operation_.name)));
  releaseArguments();
}

void EngineCall::releaseArguments() {
  receiver_ = {};
  // The pointer is cleared, so the destructor may come here again. `arguments_` reads from these
  // bytes and is of no use afterwards.
  std::free(std::exchange(bytes_, nullptr));
}

void EngineCall::fail(const QString& message) {
  send(ReplyStatus::Error, [&](WireEncoder& encoder) { encoder.put(message); });
}

void EngineCall::panic(const QString& message) {
  EngineDispatch::instance().recordPanic(message);
  send(ReplyStatus::Panic, [&](WireEncoder& encoder) { encoder.put(message); });
}

void EngineCall::guard(const std::function<void()>& work) {
  try {
    // The special cases stand first: under `std::exception` an ordinary refusal would be reported
    // as a panic.
    work();
  } catch (const EngineException& failure) {
    fail(failure.message);
  } catch (const std::system_error& refusal) {  // Its own text may name a path.
    fail(QStringLiteral("The system refused that: ") + QString::fromStdString(refusal.code().message()));
  } catch (const std::exception& error) {
    panic(QStringLiteral("%1: %2").arg(QLatin1String(operation_.name), QString::fromUtf8(error.what())));
  } catch (...) {
    panic(QStringLiteral("%1: something unknown was thrown").arg(QLatin1String(operation_.name)));
  }
}

void EngineCall::send(ReplyStatus status, const std::function<void(WireEncoder&)>& write) {
  // Answers may come from several threads; the exchange lets exactly one through.
  if (answered_.exchange(true)) return;
  WireBuffer buffer{.resize = orvo_engine_resize_buffer};
  try {
    WireEncoder encoder(buffer, &EngineSide::instance(), WireEncoder::Purpose::Answer);
    encoder.put(quint8(status));
    write(encoder);
  } catch (...) {
    std::free(buffer.bytes);
    // Nothing has been sent yet, so the call is open again. If item 3 of a list throws, `guard`
    // can still answer with the error.
    answered_ = false;
    throw;
  }
  if (channel_ == 0) {
    reply_ = buffer;
    return;
  }
  if (auto post = EngineSide::instance().post()) post(channel_, buffer.bytes, buffer.length);
  // Freed at once, so the post function must be done with the bytes when it returns.
  std::free(buffer.bytes);
}
