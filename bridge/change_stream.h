// A stream of numbers that the engine sends.
#pragma once

#include <exception>
#include <functional>
#include <memory>

#include "bridge/wire/wire_ports.h"

/// Copies are the same stream. It ends with `cancel`, with the last copy, or when the engine ends it.
class ChangeStream {
 public:
  ChangeStream();

  /// Calls `item` for every number on the main thread, also for those that came before; then `ended` once,
  /// with an error or null. There is one listener.
  void listen(std::function<void(quint64)> item, std::function<void(std::exception_ptr)> ended = {});
  /// Nothing is delivered afterwards.
  void cancel();

  /// What the engine needs to send to this stream.
  ChangeSink sink() const;
  /// Ends the stream from this side, if it still exists: the engine refused it.
  std::function<void(std::exception_ptr)> failure() const;

 private:
  struct State;
  class Mailbox;
  std::shared_ptr<State> state_;
};
