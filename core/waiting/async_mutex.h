#pragma once

#include <QString>
#include <utility>

#include "core/waiting/task.h"

/// Lets asynchronous sections run one at a time, in the order in which they were handed in, whether those
/// before them succeed or fail. A section never starts within the call, and must not wait for another section
/// of the same mutex.
class AsyncMutex {
 public:
  explicit AsyncMutex(QString name = {}) : name_(std::move(name)) { tail_.set(); }

  const QString& name() const { return name_; }

  /// A section, which ends when this is gone.
  struct Turn {
    SharedResult<> ended;
    ~Turn() { ended.set(); }
  };
  Task<std::shared_ptr<Turn>> turn() {
    const auto turn = std::make_shared<Turn>();
    const SharedResult<> before = std::exchange(tail_, turn->ended);
    co_await before;
    co_await nextTurn();
    co_return turn;
  }

  /// Waits for its turn, runs `action` and gives its result or its exception.
  template <class Action>
  std::invoke_result_t<Action> run(Action action) {
    const auto turn = co_await this->turn();
    co_return co_await action();
  }

 private:
  QString name_;
  SharedResult<> tail_;
};
