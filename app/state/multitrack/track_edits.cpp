/*
 * Queues changes to tracks on the core's chain. Most steps follow one path: change the service or
 * engine, schedule a save, then refresh the state from the result. Previews and solo schedule no
 * save. Previews are collected per track in previews_, so a fast slider doesn't fill the chain.
 */
#include "app/state/multitrack/track_edits.h"

#include "app/models/record_stamps.h"
#include "core/waiting/failure.h"

Task<> TrackEdits::edit(QString trackId, TrackChange change) {
  const auto self = core_.alive();
  // Taken at the call and not at its turn, so the stamp tells when the edit was made, however long
  // the chain is busy.
  const QString now = storedNow();
  // A preview that still waits is older than this edit. Its queued step finds no entry and does
  // nothing.
  previews_.remove(trackId);
  co_await core_.run([=, this](OnChain) { return editNow(trackId, change, now); });
}

Task<> TrackEdits::editNow(QString trackId, TrackChange change, QString editedAt) {
  co_await core_.service()->edit(trackId, change);
  core_.scheduleSave(editedAt);
  co_await core_.refresh();
}

void TrackEdits::preview(const QString& trackId, const TrackChange& change) {
  const bool isWaiting = previews_.contains(trackId);
  previews_[trackId] = change;
  // With values 1, 2 and 3 given before the turn comes, only the first queues a step, and that
  // step takes 3.
  if (!isWaiting) core_.run([this, trackId](OnChain) { return previewNow(trackId); });
}

Task<> TrackEdits::previewNow(QString trackId) {
  // take() removes the entry before the wait, so a preview that arrives meanwhile queues a new
  // step.
  if (previews_.contains(trackId)) co_await core_.service()->preview(trackId, previews_.take(trackId));
}

void TrackEdits::resetPreview() {
  previews_.clear();
  core_.run([this](OnChain) { return core_.engine().resetPreview(); });
}

void TrackEdits::toggleSolo(const QString& trackId) {
  core_.run([this, trackId](OnChain) { return soloNow(trackId); });
}

Task<> TrackEdits::soloNow(QString trackId) {
  // Decided on the chain, after earlier steps have refreshed the state: two quick toggles solo the
  // track and release it again.
  const bool isSoloed = core_.state().soloTrackId == trackId;
  co_await core_.engine().setSoloTrack(isSoloed ? std::nullopt : std::optional(trackId));
  co_await core_.refresh();
}

void TrackEdits::rename(const QString& trackId, const QString& name) {
  core_.runRename([this, trackId, name](OnChain) { return renameNow(trackId, name.trimmed()); });
}

Task<> TrackEdits::renameNow(QString trackId, QString name) {
  if (name.isEmpty()) co_return;
  co_await core_.service()->renameTrack(trackId, name);
  core_.scheduleSave(storedNow());
  co_await core_.refresh();
}

Task<bool> TrackEdits::remove(QString trackId) {
  const auto self = core_.alive();
  const auto removed =
      co_await core_.run([this, trackId](OnChain chain) { return removeNow(chain, trackId); });
  co_return !removed.failure;
}

Task<> TrackEdits::removeNow(OnChain chain, QString trackId) {
  // A failed removal opens the stored preparation again, so edits that wait must be stored first.
  co_await core_.flushSave(chain);
  co_await playback_.pause(true);
  const MultitrackCore::WorkMark work(core_, {.task = MultitrackTask::RemovingTrack, .isBusy = true});
  // Held back so that the peaks and the state are renewed either way; the rethrow then lets remove
  // return false.
  const auto failure = co_await failureOf(core_.service()->removeTrack(trackId));
  core_.peaks()->clear();
  co_await core_.refresh();
  if (failure) std::rethrow_exception(failure);
}

void TrackEdits::resetAdjustments() {
  changeAll([](MultitrackSession engine) { return engine.resetAdjustments(); });
}

void TrackEdits::undo(bool redo) {
  changeAll([redo](MultitrackSession engine) { return redo ? engine.redo() : engine.undo(); });
}

void TrackEdits::changeAll(std::function<Task<>(MultitrackSession)> change) {
  core_.run([this, change, now = storedNow()](OnChain) { return changeAllNow(change, now); });
}

Task<> TrackEdits::changeAllNow(std::function<Task<>(MultitrackSession)> change, QString editedAt) {
  const MultitrackCore::WorkMark work(core_, {.isSaving = true});
  co_await change(core_.engine());
  core_.scheduleSave(editedAt);
  co_await core_.refresh();
}

Task<> TrackEdits::autoMix(bool muteInactive, bool dropShortReactions) {
  const auto self = core_.alive();
  // A new source, so an earlier cancellation doesn't stop this mix.
  autoMix_ = {};
  const Cancellation cancellation = autoMix_.token();
  co_await core_.run(
      [=, this](OnChain) { return autoMixNow(muteInactive, dropShortReactions, cancellation); });
}

Task<> TrackEdits::autoMixNow(bool muteInactive, bool dropShortReactions, Cancellation cancellation) {
  if (cancellation.isCancelled()) co_return;
  co_await playback_.pause(true);
  const MultitrackCore::WorkMark work(core_,
                                      {.task = MultitrackTask::AutoMix, .isBusy = true, .isSaving = true});
  const bool isDone = co_await core_.service()->autoMix([cancellation] { return cancellation.isCancelled(); },
                                                        muteInactive, dropShortReactions);
  if (!isDone) co_return;
  core_.scheduleSave(storedNow());
  co_await core_.refresh();
}

void TrackEdits::cancelAutoMix() {
  // The token also stops a mix that still waits for its turn. The call to the engine goes past the
  // chain, which a running mix occupies.
  autoMix_.cancel();
  if (const MultitrackSession session = core_.engine())
    launch(session.cancelAutoMix(), "Cancelling the automatic mix");
}
