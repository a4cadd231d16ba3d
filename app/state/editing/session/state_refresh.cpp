#include "app/state/editing/session/state_refresh.h"

#include "app/state/editing/session/edit_session.h"
#include "bridge/transcript/found_units.h"

Task<> StateRefresh::run(EditScope scope, StateChange change) {
  session_.engine(scope);  // Throws for a load that is over: the new one's refresh must stay the newest.
  if (change) waiting_.push_back(std::move(change));
  const auto run = runs_.next();
  const SharedResult<> published = published_;
  std::vector<StateChange> changes;
  std::exception_ptr failure;
  try {
    changes = co_await readAll(scope);
    session_.engine(scope);  // Throws when the load ended meanwhile.
  } catch (...) {
    failure = std::current_exception();
  }
  if (!run.isCurrent()) {  // The newest one publishes for all.
    co_await published;
    co_return;
  }
  published_ = {};
  std::ranges::move(std::exchange(waiting_, {}), std::back_inserter(changes));
  if (failure) {
    published.fail(failure);
    std::rethrow_exception(failure);
  }
  const auto before = session_.state().history.currentCommitId;
  session_.isShown_ = true;
  session_.update([&](TranscriptEditState& next) {
    ++next.dataVersion;
    next.hasArrived = true;
    next.isAwaited = false;
    const TranscriptSnapshot older = next.transcript;
    for (const StateChange& change : changes) change(next);
    if (auto& clicked = next.playback.optimisticStateIndex) {
      const auto now = findAgain(older, next.transcript, UnitRange::at(*clicked));
      clicked = now ? std::optional<qint64>(now->last()) : std::nullopt;
    }
    // What an edit of the original has made is the same text: one goes on with it.
    const auto now = next.history.currentCommitId;
    if (before == now) return;
    if (before && now && next.history.inheritMarkerFrom == before && !next.history.keepSourceMarker)
      session_.deeds().moveOn(*before, *now);
    else
      session_.queue().compositionChanged(scope);
  });
  session_.refreshed().emit();
  published.set();
}

Task<std::vector<StateChange>> StateRefresh::readAll(EditScope scope) {
  std::vector<Task<StateChange>> reads;
  for (const Reader& reader : readers_) reads.push_back(reader(scope));
  std::vector<StateChange> changes;
  std::exception_ptr failure;
  for (auto& read : reads) {  // Also after a failure: they use the session until they end.
    try {
      if (auto change = co_await read) changes.push_back(std::move(change));
    } catch (...) {
      if (!failure) failure = std::current_exception();
    }
  }
  if (failure) std::rethrow_exception(failure);
  co_return changes;
}
