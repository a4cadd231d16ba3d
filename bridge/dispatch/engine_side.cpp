/*
 * Carries the engine's questions for a token to the application and the replies back. `unwrap`
 * turns a token into a provider whose calls end in `ask`, which stores the answer function under a
 * new number and posts that number; `deliver` takes the function out by the number and calls it.
 * Whoever takes an entry out of the map under the mutex answers it, so no question is answered
 * twice.
 */
#include "bridge/dispatch/engine_side.h"

#include "bridge/dispatch/engine_object.h"

EngineSide& EngineSide::instance() {
  static auto* side = new EngineSide;  // never destroyed: threads of the engine may still use it at the end
  return *side;
}

HandleCounts EngineSide::countsOf(HandleKind) { return EngineObject::counts(); }

qint64 EngineSide::wrap(const TokenProvider&) {
  throw WireError(QStringLiteral("The engine has no callback to hand out"));
}

TokenProvider EngineSide::unwrap(qint64 token) {
  auto* wrapped = reinterpret_cast<WrappedCallable*>(token);
  // The application hears of it when the last copy of the provider is gone.
  std::shared_ptr<void> held(wrapped, [this](void* dropped) {
    // A leading 0 says that the callable was let go; a question starts with 1.
    qint64 channel = static_cast<WrappedCallable*>(dropped)->channel;
    qint64 numbers[] = {0, reinterpret_cast<qint64>(dropped)};
    if (messaging_.postNumbers) messaging_.postNumbers(channel, numbers, 2);
  });
  return TokenProvider([this, held](TokenProvider::Answer answer) { ask(held.get(), std::move(answer)); });
}

void EngineSide::ask(void* token, TokenProvider::Answer answer) {
  qint32 question;
  {
    // Stored before the post, because the reply may come on another thread before `postNumbers`
    // returns.
    std::lock_guard lock(mutex_);
    question = ++lastQuestion_;
    questions_[question] = std::move(answer);
  }
  qint64 numbers[] = {1, reinterpret_cast<qint64>(token), question};
  if (messaging_.postNumbers &&
      messaging_.postNumbers(static_cast<WrappedCallable*>(token)->channel, numbers, 3)) {
    return;
  }
  // The post failed, so the question is taken back. If `shutDown` took it first, it has been
  // answered there.
  std::unique_lock lock(mutex_);
  auto unheard = questions_.extract(question);
  lock.unlock();
  if (unheard) unheard.mapped()(std::nullopt, QStringLiteral("The application no longer answers"));
}

void EngineSide::deliver(qint32 call, const quint8* bytes, qint32 length) {
  std::unique_lock lock(mutex_);
  auto question = questions_.extract(call);
  // Unlocked before the answer runs, which may ask again and need the same mutex.
  lock.unlock();
  if (!question) return;
  std::optional<QString> token;
  QString error;
  try {
    WireDecoder decoder(bytes, length, this);
    // After a 0 comes the optional token, after anything else an error text.
    if (decoder.get<quint8>() == 0) {
      decoder.get(token);
    } else {
      decoder.get(error);
    }
  } catch (const WireError& broken) {
    error = broken.message;
  }
  question.mapped()(std::move(token), std::move(error));
}

void EngineSide::shutDown() {
  std::unique_lock lock(mutex_);
  auto open = std::exchange(questions_, {});
  lock.unlock();
  for (auto& [question, answer] : open) answer(std::nullopt, QStringLiteral("The application has ended"));
}
