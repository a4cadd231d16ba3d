#pragma once

#include <deque>

#include "app/state/editing/session/edit_plan.h"
#include "core/waiting/generation.h"

class EditSession;

/// Reads from the engine what the state shows of it, and publishes it in one step. `EditSession::refresh()`
/// runs it.
class StateRefresh {
 public:
  /// Reads something more with every refresh, and answers how it changes the state. All readers are started
  /// at once. One that throws ends the refresh: what may fail falls back by itself.
  using Reader = std::function<Task<StateChange>(EditScope scope)>;

  explicit StateRefresh(EditSession& session) : session_(session) {}

  /// For a controller's constructor.
  void add(Reader reader) { readers_.push_back(std::move(reader)); }

  /// Ends when a state that was read after this call is published. Of several at once only the newest
  /// publishes, with the changes that the others came with. Throws what the engine throws; nothing is
  /// published then.
  Task<> run(EditScope scope, StateChange change = {});

 private:
  Task<std::vector<StateChange>> readAll(EditScope scope);

  EditSession& session_;
  std::deque<Reader> readers_;
  Generation runs_;
  std::vector<StateChange> waiting_;
  SharedResult<> published_;
};
