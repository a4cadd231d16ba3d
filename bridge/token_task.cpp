/*
 * Turns a coroutine that reads a token into a provider that answers through a callback. Each
 * question starts a new read, and a standard exception from it becomes the error text.
 */
#include "bridge/token_task.h"

namespace {
Task<> answerWith(Task<std::optional<QString>> reading, TokenProvider::Answer answer) {
  std::optional<QString> token;
  QString error;
  try {
    token = co_await reading;
  } catch (const std::exception& failure) {
    error = QString::fromUtf8(failure.what());
  }
  // Outside the `try`, so that an exception from the answer isn't taken for a failed read.
  answer(std::move(token), std::move(error));
}
}  // namespace

TokenProvider tokenFrom(std::function<Task<std::optional<QString>>()> read) {
  return TokenProvider(
      [read = std::move(read)](TokenProvider::Answer answer) { answerWith(read(), std::move(answer)); });
}
