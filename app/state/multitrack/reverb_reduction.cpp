/*
 * Sets reverb levels on the chain and renders the tracks that wait for it beside the chain. Each
 * refresh of the core calls begin, which starts reduce unless one is running; a finished reduce
 * refreshes again, so tracks that were added meanwhile get their turn.
 */
#include "app/state/multitrack/reverb_reduction.h"

#include <QScopeGuard>

#include "app/models/record_stamps.h"
#include "core/waiting/failure.h"

using namespace std::chrono_literals;

ReverbReduction::ReverbReduction(MultitrackCore& core) : core_(core) {
  connect(&core, &MultitrackCore::refreshed, this, &ReverbReduction::begin);
}

void ReverbReduction::set(std::optional<QString> trackId, int level) {
  core_.run([=, this](OnChain) { return setNow(trackId, level); });
}

Task<> ReverbReduction::setNow(std::optional<QString> trackId, int level) {
  co_await core_.service()->setDereverb(trackId, level);
  core_.scheduleSave(storedNow());
  co_await core_.refresh();
}

void ReverbReduction::begin() {
  // Without isCancelling_, the refresh at the start of dropPending would start rendering the very
  // tracks that are about to be given up.
  if (!core_.isEditorOpen() || core_.state().dereverbPending.isEmpty() || running_.isRunning() ||
      isCancelling_)
    return;
  launch(reduce(), "Reducing room reverb");
}

Task<> ReverbReduction::reduce() {
  const auto self = core_.alive();
  const auto connection = core_.connection();
  const auto service = core_.service();
  const auto poll = core_.services().clock.every(150ms, [this, service] {
    if (const MultitrackSession session = service->session()) showProgress(session.dereverbProgress());
  });
  const auto failure = co_await failureOf(running_.run([service] { return service->renderDereverb(); }));
  if (!connection.isCurrent()) co_return;
  showProgress({});
  // A refresh after a failure would call begin while the tracks still wait, and so start the same
  // work again.
  if (failure)
    core_.fail(failure);
  else
    core_.run([this](OnChain) { return core_.refresh(); });
}

Task<> ReverbReduction::cancel() {
  const auto self = core_.alive();
  const MultitrackSession session = core_.engine();
  if (isCancelling_ || !session) co_return;
  isCancelling_ = true;
  const auto done = qScopeGuard([&] { isCancelling_ = false; });
  session.cancelDereverb();
  co_await running_.settled();
  co_await core_.run([this](OnChain chain) { return dropPending(chain); });
}

Task<> ReverbReduction::dropPending(OnChain) {
  // Tracks that were finished before the cancellation leave the pending set here and keep their
  // level; the others go back to 0.
  co_await core_.refresh();
  const QSet<QString> pending = core_.state().dereverbPending;
  if (pending.isEmpty()) co_return;
  for (const QString& trackId : pending) co_await core_.service()->setDereverb(trackId, 0);
  core_.scheduleSave(storedNow());
  co_await core_.refresh();
}

void ReverbReduction::showProgress(std::optional<DereverbProgress> progress) {
  if (std::exchange(progress_, progress) != progress) Q_EMIT progressChanged();
}
