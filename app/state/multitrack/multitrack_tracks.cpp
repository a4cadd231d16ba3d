// The steps that change tracks and work on their sound.
#include <QScopeGuard>

#include "app/models/record_stamps.h"
#include "app/state/multitrack/multitrack_cubit.h"
#include "core/waiting/failure.h"

using namespace std::chrono_literals;

// ---- Edits

Task<> MultitrackCubit::edit(QString trackId, TrackChange change) {
  const auto self = alive(this);
  // The time of the user's edit, not of the step's turn in the chain.
  const QString now = storedNow();
  // This edit replaces a preview that still waits; its queued `previewNow` then finds nothing and
  // returns.
  previews_.remove(trackId);
  co_await run([=] { return self->editNow(trackId, change, now); });
}

Task<> MultitrackCubit::editNow(QString trackId, TrackChange change, QString editedAt) {
  co_await service_->edit(trackId, change);
  // Reached only when the edit succeeded, so a failed one schedules no save.
  scheduleSave(editedAt);
  co_await refresh();
}

void MultitrackCubit::preview(const QString& trackId, const TrackChange& change) {
  // Read before `operator[]` adds the entry. Three changes to a track before its turn queue one
  // step, which sends the third.
  const bool isWaiting = previews_.contains(trackId);
  previews_[trackId] = change;
  if (!isWaiting) run([self = alive(this), trackId] { return self->previewNow(trackId); });
}

Task<> MultitrackCubit::previewNow(QString trackId) {
  if (!previews_.contains(trackId)) co_return;
  // The entry is taken out before the wait, so a change that arrives meanwhile queues a step of
  // its own.
  co_await service_->preview(trackId, previews_.take(trackId));
}

void MultitrackCubit::resetPreview() {
  previews_.clear();
  run([self = alive(this)] { return self->engine().resetPreview(); });
}

void MultitrackCubit::toggleSolo(const QString& trackId) {
  run([self = alive(this), trackId] { return self->soloNow(trackId); });
}

Task<> MultitrackCubit::soloNow(QString trackId) {
  // Compared when the step runs, so that the `refresh` of an earlier toggle is taken into account.
  // The same track again turns solo off.
  co_await engine().setSoloTrack(trackId == soloTrackId() ? std::nullopt : std::optional(trackId));
  co_await refresh();
}

void MultitrackCubit::renameTrack(const QString& trackId, const QString& name) {
  run([self = alive(this), trackId, name] { return self->renameTrackNow(trackId, name.trimmed()); });
}

Task<> MultitrackCubit::renameTrackNow(QString trackId, QString name) {
  // The name comes trimmed, so one made of blanks keeps the old name.
  if (name.isEmpty()) co_return;
  co_await service_->renameTrack(trackId, name);
  scheduleSave(storedNow());
  co_await refresh();
}

Task<> MultitrackCubit::removeTrack(QString trackId) {
  const auto self = alive(this);
  co_await run([=] { return self->removeTrackNow(trackId); });
}

Task<> MultitrackCubit::removeTrackNow(QString trackId) {
  co_await flushSave();
  // Also clears the track that plays alone, as it may be the one that is removed.
  co_await pause(true);
  StepFailure failure;
  {
    const WorkMark work(alive(this), {.task = MultitrackTask::RemovingTrack, .isBusy = true});
    // The failure is kept for later, so that the waveforms are cleared and the state is read again
    // in both cases. The block ends the busy mark before `tryOpen`.
    failure = co_await failureOf(service_->removeTrack(trackId));
    peaks_->clear();
    co_await refresh();
  }
  if (!failure) co_return;
  // The stored preparation was opened again, without its audio.
  if (isEditorOpen_) tryOpen();
  std::rethrow_exception(failure);
}

void MultitrackCubit::resetAdjustments() {
  // The time is captured at the call, as in `edit`.
  run([self = alive(this), now = storedNow()] {
    return self->changeAll([](MultitrackSession engine) { return engine.resetAdjustments(); }, now);
  });
}

void MultitrackCubit::undo(bool redo) {
  run([self = alive(this), redo, now = storedNow()] {
    return self->changeAll([redo](MultitrackSession engine) { return redo ? engine.redo() : engine.undo(); },
                           now);
  });
}

Task<> MultitrackCubit::changeAll(std::function<Task<>(MultitrackSession)> change, QString editedAt) {
  const WorkMark work(alive(this), {.isSaving = true});
  // If the change throws, neither the save nor the refresh follows.
  co_await change(engine());
  scheduleSave(editedAt);
  co_await refresh();
}

// ---- Room reverb

void MultitrackCubit::setDereverb(std::optional<QString> trackId, int level) {
  run([self = alive(this), trackId, level] { return self->setDereverbNow(trackId, level); });
}

Task<> MultitrackCubit::setDereverbNow(std::optional<QString> trackId, int level) {
  co_await service_->setDereverb(trackId, level);
  scheduleSave(storedNow());
  co_await refresh();
}

void MultitrackCubit::reduceReverb() {
  // Besides a second run, this refuses to start while `cancelDereverb` still waits or drops the
  // pending tracks.
  if (!isEditorOpen_ || state().dereverbPending.isEmpty() || reverb_.isRunning() || isCancellingReverb_)
    return;
  launch(reduceReverbNow(), "Reducing room reverb");
}

/// Beside the chain: it takes minutes, and the tracks can be edited meanwhile.
Task<> MultitrackCubit::reduceReverbNow() {
  const auto self = alive(this);
  const auto connection = connection_.current();
  // A copy, so that the timer and the render keep using the same service if the member is replaced
  // meanwhile.
  const auto service = service_;
  const auto poll = services_.clock.every(150ms, [self, service] {
    if (const MultitrackSession session = service->session())
      self->showDereverbProgress(session.dereverbProgress());
  });
  const auto failure = co_await failureOf(reverb_.run([service] { return service->renderDereverb(); }));
  // The connection has changed during the render: its progress and failure no longer concern the
  // state.
  if (!connection.isCurrent()) co_return;
  showDereverbProgress({});
  if (failure)
    fail(failure);
  else
    run([self] { return self->refresh(); });
}

Task<> MultitrackCubit::cancelDereverb() {
  const auto self = alive(this);
  const MultitrackSession session = engine();
  if (isCancellingReverb_ || !session) co_return;
  // Set before the first wait and cleared by the guard on every way out, so a second call returns
  // at once.
  isCancellingReverb_ = true;
  const auto done = qScopeGuard([&] { isCancellingReverb_ = false; });
  session.cancelDereverb();
  // The reduction must have ended before the levels are changed, or it would still work on those
  // tracks.
  co_await reverb_.settled();
  co_await run([self] { return self->dropPendingReverb(); });
}

Task<> MultitrackCubit::dropPendingReverb() {
  // Some tracks may have been finished before the cancellation; only those still pending lose
  // their setting.
  co_await refresh();
  // A copy, because the state can change while the loop waits.
  const QSet<QString> pending = state().dereverbPending;
  if (pending.isEmpty()) co_return;
  for (const QString& trackId : pending) co_await service_->setDereverb(trackId, 0);
  scheduleSave(storedNow());
  co_await refresh();
}

void MultitrackCubit::showDereverbProgress(std::optional<DereverbProgress> progress) {
  // The signal goes out only when the value differs, although the timer calls this every 150 ms.
  if (std::exchange(dereverbProgress_, progress) != progress) Q_EMIT dereverbProgressChanged();
}

// ---- Automatic mix

Task<> MultitrackCubit::autoMix(bool muteInactive, bool dropShortReactions) {
  const auto self = alive(this);
  // A new source, so that the cancellation of an earlier mix doesn't end this one. The step gets
  // its token by value.
  autoMix_ = {};
  const Cancellation cancellation = autoMix_.token();
  co_await run([=] { return self->autoMixNow(muteInactive, dropShortReactions, cancellation); });
}

Task<> MultitrackCubit::autoMixNow(bool muteInactive, bool dropShortReactions, Cancellation cancellation) {
  // Cancelled while it waited its turn: playback goes on undisturbed.
  if (cancellation.isCancelled()) co_return;
  co_await pause(true);
  const WorkMark work(alive(this), {.task = MultitrackTask::AutoMix, .isBusy = true, .isSaving = true});
  const bool isDone = co_await service_->autoMix([cancellation] { return cancellation.isCancelled(); },
                                                 muteInactive, dropShortReactions);
  // An unfinished mix schedules no save and no refresh.
  if (!isDone) co_return;
  scheduleSave(storedNow());
  co_await refresh();
}

void MultitrackCubit::cancelAutoMix() {
  // The token stops a step that hasn't begun or that asks between its parts; the session's call
  // reaches the engine. It is launched outside `run`, where it would wait behind the mix.
  autoMix_.cancel();
  if (const MultitrackSession session = engine())
    launch(session.cancelAutoMix(), "Cancelling the automatic mix");
}
