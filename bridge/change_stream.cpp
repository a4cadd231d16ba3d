/*
 * Brings numbers from an engine channel to one listener on the main thread. The mailbox decodes
 * each message where it arrives and posts the outcome; the state then delivers it, keeps it until
 * someone listens, or ends the stream. After the end nothing more is delivered.
 */
#include "bridge/change_stream.h"

#include <vector>

#include "bridge/calls/reply.h"
#include "bridge/engine_channels.h"

struct ChangeStream::State {
  ~State() { engine_channels::close(channel); }

  void deliver(quint64 value) {
    if (finished) return;
    if (const auto listener = item) {  // a copy: it may cancel the stream
      listener(value);
    } else {
      early.push_back(value);
    }
  }

  void finish(std::exception_ptr reason) {
    if (finished) return;
    finished = true;
    error = reason;
    engine_channels::close(channel);
    tellEnd();
  }

  void tellEnd() {
    // The callback is taken out before it runs, so the end is told once, however often this is
    // reached.
    if (finished && item && ended) std::exchange(ended, nullptr)(error);
  }

  qint64 channel = 0;
  std::function<void(quint64)> item;
  std::function<void(std::exception_ptr)> ended;
  std::vector<quint64> early;
  bool finished = false;
  std::exception_ptr error;
};

class ChangeStream::Mailbox : public EngineMailbox {
 public:
  // Weak, because the state closes the channel when it dies: a strong pointer from the channel's
  // mailbox would keep it from ever dying.
  explicit Mailbox(std::weak_ptr<State> state) : state_(std::move(state)) {}

  void receive(const quint8* bytes, qint32 length) override {
    quint64 value = 0;
    std::exception_ptr error;
    // An empty message counts as a normal end, just like the closing status.
    bool more = length > 0 && bytes[0] != quint8(ReplyStatus::StreamClosed);
    if (more) {
      try {
        openReply(bytes, length, OperationError::CanFail, nullptr).get(value);
      } catch (...) {
        error = std::current_exception();
      }
    }
    engine_channels::onMainThread([state = state_, value, error, more] {
      auto alive = state.lock();
      if (!alive) return;
      if (more && !error) {
        alive->deliver(value);
      } else {
        alive->finish(error);
      }
    });
  }

 private:
  std::weak_ptr<State> state_;
};

ChangeStream::ChangeStream() : state_(std::make_shared<State>()) {
  state_->channel =
      engine_channels::open(std::make_shared<Mailbox>(state_), engine_channels::Lifetime::UntilClosed);
}

void ChangeStream::listen(std::function<void(quint64)> item, std::function<void(std::exception_ptr)> ended) {
  auto state = state_;  // a listener may let go of the stream
  state->item = std::move(item);
  state->ended = std::move(ended);
  for (quint64 value : std::exchange(state->early, {})) {
    // The listener is looked up for each number, since the one before may have cancelled the
    // stream.
    if (const auto listener = state->item) listener(value);
  }
  // The stream may have ended before anyone listened; the end then follows the early numbers.
  state->tellEnd();
}

void ChangeStream::cancel() {
  state_->item = nullptr;
  state_->ended = nullptr;
  state_->early.clear();
  // With the callbacks gone, this closes the channel without telling anyone.
  state_->finish(nullptr);
}

ChangeSink ChangeStream::sink() const { return ChangeSink(state_->channel); }

std::function<void(std::exception_ptr)> ChangeStream::failure() const {
  return [state = std::weak_ptr(state_)](std::exception_ptr error) {
    if (auto alive = state.lock()) alive->finish(error);
  };
}
