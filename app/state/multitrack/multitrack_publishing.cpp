// How preparations begin, and what becomes of them.
#include "app/state/multitrack/multitrack_cubit.h"

using namespace std::chrono_literals;

// ---- The mix

Task<std::optional<QString>> MultitrackCubit::render() {
  const auto self = alive(this);
  co_await flushPendingChanges();
  // Checked after the wait, as the state may have changed by then.
  if (!isReady()) co_return std::nullopt;
  co_await pause();
  // `run` only returns an Outcome, so the step hands its path back through this shared holder. It
  // stays empty when the render fails.
  const auto file = std::make_shared<std::optional<QString>>();
  co_await run([=] { return self->renderNow(file); });
  co_return *file;
}

Task<> MultitrackCubit::renderNow(std::shared_ptr<std::optional<QString>> file) {
  // This mark and the timer below are held until the coroutine ends, also when the render throws.
  const WorkMark work(alive(this), {.task = MultitrackTask::Rendering, .isBusy = true});
  const auto poll =
      services_.clock.every(150ms, [this] { launch(followRender(engine()), "Following the stereo mix"); });
  *file = co_await service_->render();
}

Task<> MultitrackCubit::followRender(MultitrackSession session) {
  const auto self = alive(this);
  if (!service_ || !service_->isMixing()) co_return;  // The engine would tell of the mix before.
  const double seconds = co_await session.renderProgress();
  // The render may have ended during the wait, and a duration of zero can't be divided by. 30 of
  // 120 seconds gives 0.25.
  if (task() == MultitrackTask::Rendering && duration() > 0)
    setProgress(std::clamp(seconds / duration(), 0.0, 1.0));
}

void MultitrackCubit::cancelRender() {
  // Called directly: through `run` it would wait behind the render that it is to end.
  if (service_) service_->cancelRender();
}

PodcastAudioService MultitrackCubit::recordingAudio() const {
  const PowerSyncState& account = session_->state();
  // `podcastAudio` turns this into text for its caller; within a step of `run` it becomes the
  // Outcome's failure.
  if (!account.orvoQueue || !account.db) throw std::runtime_error("Storage is not ready");
  return {account.orvoQueue, OrvoRepository(account.db), session_->getUserId().value_or(QString())};
}

Task<bool> MultitrackCubit::updatePodcastAudio(QString mixPath) {
  const auto self = alive(this);
  // Read before the step waits its turn, so that a later selection can't change which recording is
  // updated.
  const auto recordingId = selected().recordingId;
  if (!recordingId) co_return false;
  const Outcome updated = co_await run([=] { return self->updateAudioNow(*recordingId, mixPath); });
  co_return !updated.failure;
}

Task<> MultitrackCubit::updateAudioNow(QString recordingId, QString mixPath) {
  const WorkMark work(alive(this), {.task = MultitrackTask::SavingRecording, .isBusy = true});
  // A draft is stored first. If that throws, the recording keeps its audio.
  if (service_->isDraft()) {
    co_await service_->saveDraft();
    update([](MultitrackState& state) { state.unsavedChanges = false; });
    showCurrent();
  }
  co_await recordingAudio().replace(recordingId, mixPath);
}

Task<> MultitrackCubit::linkRecording(MultitrackPreparation preparation, QString recordingId) {
  const auto self = alive(this);
  const Outcome linked = co_await run([=] { return self->linkNow(preparation, recordingId); });
  // Passed on to the caller, unlike in `updatePodcastAudio`, which returns false.
  if (linked.failure) std::rethrow_exception(linked.failure);
}

Task<> MultitrackCubit::linkNow(MultitrackPreparation preparation, QString recordingId) {
  co_await service_->linkRecording(preparation, recordingId);
  co_await refresh();
}

// ---- Beginnings

Task<std::optional<QString>> MultitrackCubit::importFiles(QStringList paths, Cancellation cancellation) {
  const auto self = alive(this);
  const Outcome imported = co_await run([=] { return self->importNow(paths, cancellation); });
  // None stands for success and also for a cancelled import, which `importNow` ends without a
  // failure.
  co_return imported.failure ? std::optional(failureText(imported.failure)) : std::nullopt;
}

Task<> MultitrackCubit::importNow(QStringList paths, Cancellation cancellation) {
  co_await flushSave();
  // Remembered for `restoreSelection`, since the import replaces the selection.
  const auto before = state().selected;
  playbackPoll_.reset();
  openedRevision_.clear();
  update([](MultitrackState& state) {
    state.playing = false;
    state.playbackTrackId.reset();
  });
  waitFor(MultitrackTask::None);
  // Shared with the message callback, which can so report on the same mark for as long as the
  // service holds it.
  const auto work =
      std::make_shared<WorkMark>(alive(this), Work{.task = MultitrackTask::Importing, .isBusy = true});
  std::exception_ptr failure;
  try {
    co_await service_->importFiles(
        paths, [work](const QString& message) { work->say(message); }, cancellation);
    forgetRequests();
    showSelection(service_->current());
    co_await refresh();
    // The import was finished before the cancellation was noticed, so the new preparation is
    // removed again. The throw that follows skips the analytics and leads to `restoreSelection`.
    if (cancellation.isCancelled()) co_await service_->remove(*service_->current());
    cancellation.throwIfCancelled();
    services_.analytics.fileImported(QStringLiteral("multitrack"), QStringLiteral("multitrack"));
    co_return;
  } catch (const Cancelled&) {  // Nothing to tell.
  } catch (...) {
    failure = std::current_exception();
  }
  // Reached after a failure and after a cancellation. The failure was stored because C++ allows no
  // `co_await` inside a catch block.
  co_await restoreSelection(before);
  if (failure) std::rethrow_exception(failure);
}

Task<> MultitrackCubit::restoreSelection(std::optional<MultitrackPreparation> before) {
  co_await clearSelection(before);
  // Nothing was selected before the import, so the selection stays empty.
  if (!before) co_return;
  co_await selectNow(*before);
  tryOpen();
}

Task<MultitrackCubit::PodcastAudio> MultitrackCubit::podcastAudio(QString recordingId) {
  // The result holds either a path or the reason why there is none; standard exceptions become
  // that reason and don't reach the caller.
  try {
    const QString path = co_await recordingAudio().localFile(recordingId);
    if (PreparationService::supported(path)) co_return {path, {}};
    co_return {{}, QStringLiteral("The audio view can’t open this recording’s audio format.")};
  } catch (const std::exception& error) {
    co_return {{}, QString::fromUtf8(error.what())};
  }
}

Task<bool> MultitrackCubit::openPodcastDraft(QString audioPath, QString recordingId, QString title) {
  const auto self = alive(this);
  forgetRequests();
  // Shows the task at once, while the step may still wait for earlier ones.
  waitFor(MultitrackTask::PreparingRecording);
  const Outcome opened = co_await run([=] { return self->openDraftNow(audioPath, recordingId, title); });
  co_return !opened.failure;
}

Task<> MultitrackCubit::openDraftNow(QString audioPath, QString recordingId, QString title) {
  co_await flushSave();
  if (engine()) co_await engine().pause();
  openedRevision_.clear();
  showSelection(state().selected);
  // Set again, because steps that ran since `openPodcastDraft` may have changed it.
  waitFor(MultitrackTask::PreparingRecording);
  co_await service_->openPodcast(audioPath, recordingId, title);
  // The state takes over the opened draft before the task is set to None.
  co_await refresh();
  waitFor(MultitrackTask::None);
}
