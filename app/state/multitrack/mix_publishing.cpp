/*
 * Renders the open preparation into a stereo file, replaces a recording's audio with such a file,
 * and links a preparation to a recording. The public tasks queue this work on the core's chain,
 * where the private methods ending in Now run as steps, so a render and a save there don't
 * overlap. During a render a timer polls its progress beside the chain.
 */
#include "app/state/multitrack/mix_publishing.h"

using namespace std::chrono_literals;

Task<std::optional<QString>> MixPublishing::render() {
  const auto self = core_.alive();
  co_await core_.flushPendingChanges();
  if (!core_.state().isReady()) co_return std::nullopt;
  co_await playback_.pause();
  // A step gives back nothing but a failure, so the path travels in this shared box. It stays
  // empty when the step fails, and render then returns nullopt.
  const auto file = std::make_shared<std::optional<QString>>();
  co_await core_.run([this, file](OnChain) { return renderNow(file); });
  co_return *file;
}

Task<> MixPublishing::renderNow(std::shared_ptr<std::optional<QString>> file) {
  const MultitrackCore::WorkMark work(core_, {.task = MultitrackTask::Rendering, .isBusy = true});
  const auto progress = std::make_shared<MixProgress>(core_.state().dereverbPending.size());
  // Polls outside the chain, because this step holds the chain until the render ends.
  const auto poll = core_.services().clock.every(
      150ms, [this, progress] { launch(followRender(progress), "Following the stereo mix"); });
  *file = co_await core_.service()->render();
}

Task<> MixPublishing::followRender(std::shared_ptr<MixProgress> progress) {
  const auto self = core_.alive();
  const MultitrackSession session = core_.engine();
  if (!session) co_return;
  if (!core_.service()->isMixing()) {  // The engine would tell of the mix before.
    // With 2 tracks pending and the second one half done, this is 0.9 * 1.5 / 2 = 0.675.
    if (const auto reverb = session.dereverbProgress()) core_.setProgress(progress->ofReverb(*reverb));
    co_return;
  }
  const double seconds = co_await session.renderProgress();
  const MultitrackState& state = core_.state();
  // The render may have ended during the wait, and a late value would show under another task. A
  // duration of 0 would be divided by. After reverb, 30 of 60 seconds give 0.9 + 0.1 * 0.5 = 0.95.
  if (state.task == MultitrackTask::Rendering && state.duration > 0)
    core_.setProgress(progress->ofMix(seconds / state.duration));
}

void MixPublishing::cancelRender() {
  if (core_.service()) core_.service()->cancelRender();
}

PodcastAudioService MixPublishing::recordingAudio() const {
  const PowerSyncState& account = session_->state();
  if (!account.orvoQueue || !account.db) throw std::runtime_error("Storage is not ready");
  return {account.orvoQueue, OrvoRepository(account.db), session_->getUserId().value_or(QString())};
}

Task<bool> MixPublishing::updatePodcastAudio(QString mixPath) {
  const auto self = core_.alive();
  const auto& mixed = core_.state().selected;
  if (!mixed || !mixed->recordingId) co_return false;
  const auto updated = co_await core_.run(
      [this, id = *mixed->recordingId, mixPath](OnChain) { return updateNow(id, mixPath); });
  co_return !updated.failure;
}

Task<> MixPublishing::updateNow(QString recordingId, QString mixPath) {
  const MultitrackCore::WorkMark work(core_, {.task = MultitrackTask::SavingRecording, .isBusy = true});
  // The draft is stored first: if that throws, the recording's audio isn't replaced.
  if (core_.service()->isDraft()) {
    co_await core_.service()->saveDraft();
    core_.update([](MultitrackState& state) { state.unsavedChanges = false; });
    core_.showCurrent();
  }
  co_await recordingAudio().replace(recordingId, mixPath);
}

Task<> MixPublishing::linkRecording(MultitrackPreparation preparation, QString recordingId) {
  const auto self = core_.alive();
  const auto linked = co_await core_.run([=, this](OnChain) { return linkNow(preparation, recordingId); });
  if (linked.failure) std::rethrow_exception(linked.failure);
}

Task<> MixPublishing::linkNow(MultitrackPreparation preparation, QString recordingId) {
  co_await core_.service()->linkRecording(preparation, recordingId);
  co_await core_.refresh();
}
