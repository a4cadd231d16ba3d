/*
 * Runs steps one after another on a chain, and turns what runs, fails or waits to be saved into
 * the state that is shown. A step carries the ticket of the connection it was asked under, and
 * doesn't start once that connection is gone. WorkMarks in a shared list decide the busy task and
 * its message. An edit outside a draft sets a pending save, which a timer or an explicit flush
 * carries out as a step of the same chain.
 */
#include "app/state/multitrack/multitrack_core.h"

#include <algorithm>

#include "app/repositories/mixed_elsewhere.h"
#include "app/services/multitrack/podcast_audio_service.h"
#include "core/waiting/failure.h"
#include "ui_kit/views/toasts/orvo_toast.h"

using namespace std::chrono_literals;

namespace {

constexpr auto kQuietBeforeSave = 10s;

QString messageOf(MultitrackTask task) {
  switch (task) {
    case MultitrackTask::Opening:
      return QStringLiteral("Loading track details");
    case MultitrackTask::Downloading:
      return QStringLiteral("Downloading tracks");
    case MultitrackTask::PreparingRecording:
      return QStringLiteral("Preparing recording audio");
    case MultitrackTask::Importing:
      return QStringLiteral("Importing tracks");
    case MultitrackTask::AutoMix:
      return QStringLiteral("Finding who’s talking…");
    case MultitrackTask::Rendering:
      return QStringLiteral("Creating stereo mix");
    case MultitrackTask::SavingRecording:
      return QStringLiteral("Saving recording audio");
    case MultitrackTask::None:
    case MultitrackTask::Attaching:
    case MultitrackTask::RemovingTrack:
      return {};
  }
  return {};
}

}  // namespace

MultitrackCore::MultitrackCore(Services services)
    : services_(std::move(services)),
      peaks_(std::make_shared<MultitrackPeaks>(
          [this]() -> std::optional<MultitrackPeaks::Source> {
            // Peaks are read for an open editor with a ready state and a live engine; otherwise
            // there is no source.
            if (!isEditorOpen_ || !state().isReady() || !engine()) return std::nullopt;
            return MultitrackPeaks::Source{engine(), state().tracks};
          },
          [this](std::exception_ptr failure) { fail(failure); }, services_.clock)) {}

std::shared_ptr<PreparationService> MultitrackCore::disconnectService() {
  // Voids the tickets of steps still queued, so that they end in runStep without touching the next
  // account's service.
  connection_.invalidate();
  dropPendingSave();
  waitingFor_ = MultitrackTask::None;
  return std::exchange(service_, nullptr);
}

// ---- The open preparation

Task<> MultitrackCore::refresh() {
  const auto service = service_;
  if (!service || !service->session()) co_return;
  const PreparationSnapshot now = co_await service->snapshot();
  // The account may have changed during the wait, and this snapshot would then overwrite the state
  // of another one.
  if (service != service_) co_return;
  openedRevision = service->current()->revisionId;
  update([&](MultitrackState& state) {
    state.selected = service->current();
    state.draft = service->isDraft();
    state.tracks = now.tracks;
    state.duration = now.duration;
    state.soloTrackId = now.soloTrackId;
    // A snapshot without a value for undo or redo keeps what the state had.
    state.canUndo = now.canUndo.value_or(state.canUndo);
    state.canRedo = now.canRedo.value_or(state.canRedo);
    state.dereverbPending = now.dereverbPending;
    state.dereverbFailed = now.dereverbFailed;
  });
  Q_EMIT refreshed();
}

void MultitrackCore::showCurrent() {
  const MultitrackPreparation current = *service_->current();
  openedRevision = current.revisionId;
  update([&](MultitrackState& state) {
    state.selected = current;
    state.draft = service_->isDraft();
  });
}

// ---- The chain

Task<MultitrackCore::Outcome> MultitrackCore::run(Step step) {
  const auto self = Cubit::alive(this);
  // Taken when the step is asked for, not when its turn comes: a step queued before the account
  // changed is recognised as stale by then.
  const auto connection = connection_.current();
  co_return co_await chain_.run([=] { return self->runStep(step, connection); });
}

Task<> MultitrackCore::runRename(Step step) {
  const auto self = alive();
  const auto renamed = co_await run(std::move(step));
  if (renamed.failure) Q_EMIT renameFailed();
}

Task<MultitrackCore::Outcome> MultitrackCore::runStep(Step step, Generation::Ticket connection) {
  const auto failure = co_await failureOf([&]() -> Task<> {
    if (!connection.isCurrent() || !service_) throw std::runtime_error("Storage is not ready");
    co_await step(OnChain());
  });
  // The caller still gets the failure of a step whose account was left, but the user isn't told
  // and no signal is sent.
  if (!connection.isCurrent()) co_return {failure};
  if (failure)
    fail(failure);
  else
    Q_EMIT stepped();
  co_return {failure};
}

void MultitrackCore::fail(std::exception_ptr failure) {
  const QString text = failureText(failure);
  AppLogger::error("Multitrack preparation failed: " + text);
  Q_EMIT failed();
  // A selection that waited for what just failed would wait on for good, so the wait ends before
  // the error is shown.
  waitFor(MultitrackTask::None);
  // A line that stays would soon be untrue.
  if (failureAs<AudioNotHere>(failure)) return (void)OrvoToast::show(text, {.type = OrvoToastType::Warning});
  update([&](MultitrackState& state) { state.error = text; });
}

// ---- What runs, for the user

MultitrackCore::WorkMark::WorkMark(MultitrackCore& core, Work work) : alive_(core.alive()), core_(core) {
  if (work.message.isEmpty()) work.message = messageOf(work.task);
  // Iterators of a std::list stay valid while other entries come and go, so marks may overlap and
  // end in any order.
  place_ = core_.works_.insert(core_.works_.end(), std::move(work));
  core_.update([](MultitrackState& state) { state.error.reset(); });
  core_.showWork();
}

MultitrackCore::WorkMark::~WorkMark() {
  core_.works_.erase(place_);
  core_.showWork();
}

void MultitrackCore::WorkMark::say(const QString& message) {
  place_->message = message;
  core_.showWork();
}

void MultitrackCore::showWork() {
  // The oldest busy mark wins: if a download and then a render are marked, the download shows
  // until its mark ends. Marks that only save are passed over, and with no busy mark the awaited
  // task shows.
  const auto shown = std::ranges::find_if(works_, &Work::isBusy);
  const bool isBusy = shown != works_.end();
  const MultitrackTask task = isBusy ? shown->task : waitingFor_;
  const QString message = isBusy ? shown->message : messageOf(task);
  // Has to be compared before the update below. Otherwise a bar at 0.95 from one task would carry
  // over into the next.
  if (task != state().task) setProgress({});
  const bool wasReady = state().isReady();
  update([&](MultitrackState& state) {
    state.busy = isBusy;
    state.saving = std::ranges::any_of(works_, &Work::isSaving);
    state.waiting = waitingFor_ != MultitrackTask::None;
    state.task = task;
    state.message = message.isEmpty() ? std::nullopt : std::optional(message);
  });
  // The source of the peaks gives nothing until the state is ready, so they are loaded at the
  // moment it becomes so.
  if (!wasReady && state().isReady()) peaks_->reload();
}

void MultitrackCore::waitFor(MultitrackTask task) {
  waitingFor_ = task;
  showWork();
}

void MultitrackCore::setPosition(double seconds) {
  if (std::exchange(position_, seconds) != seconds) Q_EMIT positionChanged();
}

void MultitrackCore::setProgress(std::optional<double> fraction) {
  if (std::exchange(progress_, fraction) != fraction) Q_EMIT progressChanged();
}

// ---- Saving

void MultitrackCore::scheduleSave(const QString& editedAt) {
  update([](MultitrackState& state) {
    state.unsavedChanges = true;
    state.error.reset();
  });
  // A draft is marked as unsaved but gets no pending save, so flushSave has nothing to do for it.
  if (service_->isDraft()) return;
  pendingSave_ = editedAt;
  // Replaces a timer that is still running: edits at 0 and 6 seconds lead to one save, at 16
  // seconds. The timer only queues the flush, which waits its turn on the chain.
  saveTimer_ = services_.clock.startTimer(kQuietBeforeSave, [this] {
    run([self = Cubit::alive(this)](OnChain chain) { return self->flushSave(chain); });
  });
}

void MultitrackCore::tellOfOtherDevice(const QString& title, const QString& text) {
  OrvoToast::show(text, {.type = OrvoToastType::Warning, .title = title, .autoCloseDuration = std::nullopt});
}

void MultitrackCore::tellOfMixElsewhere() {
  tellOfOtherDevice(
      QStringLiteral("Tracks mixed elsewhere"),
      QStringLiteral("These tracks became a recording on another device. Changes you made here meanwhile "
                     "were discarded, and the latest version has been reloaded."));
}

Task<> MultitrackCore::flushSave(OnChain) {
  // The flush may have been asked for before the timer fired, and the timer would then queue
  // another one.
  saveTimer_.reset();
  if (!pendingSave_ || !service_) co_return;
  const WorkMark work(*this, {.isSaving = true});
  const auto failure = co_await failureOf(service_->save(*pendingSave_));
  if (failureAs<MixedElsewhere>(failure)) {
    // It never can be saved, and would keep what was made there from being opened.
    dropPendingSave();
    update([](MultitrackState& state) { state.unsavedChanges = false; });
    tellOfMixElsewhere();
    co_return;
  }
  if (failure) {
    // Keeps the time of the edit and tries again after another quiet period. This clears the error
    // in the state, so it must come before the throw, which lets runStep show the failure.
    scheduleSave(*pendingSave_);
    std::rethrow_exception(failure);
  }
  pendingSave_.reset();
  update([](MultitrackState& state) { state.unsavedChanges = false; });
  showCurrent();
}

void MultitrackCore::dropPendingSave() {
  saveTimer_.reset();
  pendingSave_.reset();
}

Task<> MultitrackCore::flushPendingChanges() {
  const auto self = alive();
  co_await run([this](OnChain chain) { return flushSave(chain); });
  // A failed save is pending again, which is how the failure is noticed here, as run doesn't
  // throw. Changes dropped because the tracks were mixed elsewhere are no longer pending, and
  // don't throw.
  if (pendingSave_) throw std::runtime_error("Multitrack changes could not be saved.");
}
