/*
 * Lets the engine ask callbacks of the application. wrap gives the engine a heap copy of a
 * provider together with the one channel for callback requests; a request arrives there as
 * numbers, moves to the main thread, and is answered with an encoded buffer or ends the provider's
 * life. The binding is held by reference and has to outlive this object and its mailbox.
 */
#include "bridge/engine_wire.h"

#include "bridge/engine_channels.h"

HandleCounts EngineWire::countsOf(HandleKind kind) {
  switch (kind) {
    case HandleKind::OrvoEditorHandle:
      return {binding_.engine_increment_strong_count_OrvoEditorHandle.get(),
              binding_.engine_decrement_strong_count_OrvoEditorHandle.get()};
    case HandleKind::MultitrackSession:
      return {binding_.engine_increment_strong_count_MultitrackSession.get(),
              binding_.engine_decrement_strong_count_MultitrackSession.get()};
    case HandleKind::WaveformCache:
      return {binding_.engine_increment_strong_count_WaveformCache.get(),
              binding_.engine_decrement_strong_count_WaveformCache.get()};
  }
  Q_UNREACHABLE();
}

class EngineWire::CallbackMailbox : public EngineMailbox {
 public:
  explicit CallbackMailbox(const EngineBinding& binding) : binding_(binding) {}

  void receiveNumbers(const qint64* numbers, qint32 count) override {
    // The numbers 1, token, 7 lead to run(token, 7), and 0, token to release(token).
    if (count == 3 && numbers[0] == 1) {
      // The values are captured by copy because the array is only borrowed for the duration of
      // this call.
      engine_channels::onMainThread(
          [this, token = numbers[1], call = qint32(numbers[2])] { run(token, call); });
    } else if (count == 2 && numbers[0] == 0) {
      engine_channels::onMainThread([this, token = numbers[1]] { release(token); });
    } else {
      engine_channels::onMainThread(
          [] { qCritical("The engine sent a callback request of an unknown form"); });
    }
  }

 private:
  static void* pointer(qint64 token) { return reinterpret_cast<void*>(token); }

  void run(qint64 token, qint32 call) {
    auto* provider = static_cast<TokenProvider*>(binding_.orvo_engine_unwrap_callable(pointer(token)));
    try {
      // The answer may come after run has returned, so the closure carries the call id that ties
      // it to its request.
      provider->ask([this, call](const std::optional<QString>& answer, const QString& error) {
        deliver(call, answer, error);
      });
    } catch (const std::exception& error) {
      // An exception from ask becomes an error answer, so the engine still hears about this call.
      deliver(call, std::nullopt, QString::fromUtf8(error.what()));
    }
  }

  void deliver(qint32 call, const std::optional<QString>& answer, const QString& error) {
    // The engine allocates the buffer and also grows it, because delivering hands the memory over
    // to it.
    WireBuffer buffer{binding_.orvo_engine_new_buffer(8), 8, 0, binding_.orvo_engine_resize_buffer.get()};
    WireEncoder encoder(buffer);
    // The status comes first: false is followed by the optional answer, true by the error text.
    encoder.put(!error.isEmpty());
    if (error.isEmpty()) {
      encoder.put(answer);
    } else {
      encoder.put(QString(error + QStringLiteral("\n\n")));  // a stack trace would follow
    }
    binding_.orvo_engine_deliver_callback_output(call, buffer.bytes, buffer.capacity, buffer.length);
  }

  void release(qint64 token) {
    // The provider is deleted first, since finding it still needs the token that the next line
    // gives up.
    delete static_cast<TokenProvider*>(binding_.orvo_engine_unwrap_callable(pointer(token)));
    binding_.orvo_engine_release_callable(pointer(token));
  }

  const EngineBinding& binding_;
};

qint64 EngineWire::wrap(const TokenProvider& provider) {
  // 0 means not opened yet, as open never returns it.
  if (callbackChannel_ == 0) {
    callbackChannel_ = engine_channels::open(std::make_shared<CallbackMailbox>(binding_),
                                             engine_channels::Lifetime::UntilClosed);
  }
  return reinterpret_cast<qint64>(
      binding_.orvo_engine_wrap_callable(new TokenProvider(provider), callbackChannel_));
}

TokenProvider EngineWire::unwrap(qint64) {
  throw WireError(QStringLiteral("The engine hands out no callbacks"));
}
