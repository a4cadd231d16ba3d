#include "app/state/multitrack/multitrack_cubit.h"

#include <algorithm>

#include "core/waiting/failure.h"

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

/// What another device did to a preparation that is open here.
bool isNewer(const MultitrackPreparation& listed, const MultitrackPreparation& open) {
  return MultitrackRepository::compare(listed, open) > 0 ||
         (listed.recordingId && listed.recordingId != open.recordingId);
}

}  // namespace

MultitrackCubit::Services MultitrackCubit::defaultServices() {
  return {.analytics = AnalyticsService::instance(),
          .saves = QuitSaveFlusher::instance(),
          .clock = SystemClock::instance(),
          .makePreparations = [](std::shared_ptr<MultitrackAttachmentQueue> queue) {
            return std::make_shared<PreparationService>(std::move(queue));
          }};
}

std::shared_ptr<MultitrackCubit> MultitrackCubit::create(std::shared_ptr<PowerSyncCubit> session,
                                                         Services services) {
  const std::shared_ptr<MultitrackCubit> cubit(new MultitrackCubit(std::move(session), std::move(services)));
  cubit->followSession();
  return cubit;
}

MultitrackCubit::MultitrackCubit(std::shared_ptr<PowerSyncCubit> session, Services services)
    : session_(std::move(session)),
      services_(std::move(services)),
      peaks_(std::make_shared<MultitrackPeaks>(
          [this]() -> std::optional<MultitrackPeaks::Source> {
            if (!isEditorOpen_ || !isReady() || !engine()) return std::nullopt;
            return MultitrackPeaks::Source{engine(), tracks()};
          },
          [this](std::exception_ptr failure) { fail(failure); }, services_.clock)) {
  sessionChanges_ = connect(session_.get(), &CubitBase::stateChanged, this, &MultitrackCubit::followSession);
  services_.saves.registerFlush(
      this, [this] { return saveBeforeQuit(); }, [this] { return selected().title; });
}

void MultitrackCubit::close() {
  if (isClosed()) return;
  disconnect(sessionChanges_);
  services_.saves.unregisterFlush(this);
  closeEditor();
  wantedQueues_.invalidate();
  launch(disconnectQueue(), "Leaving the multitrack preparations");
  Cubit::close();
}

// ---- What runs

MultitrackCubit::WorkMark::WorkMark(std::shared_ptr<MultitrackCubit> cubit, Work work)
    : cubit_(std::move(cubit)) {
  if (work.message.isEmpty()) work.message = messageOf(work.task);
  place_ = cubit_->works_.insert(cubit_->works_.end(), std::move(work));
  cubit_->update([](MultitrackState& state) { state.error.reset(); });
  cubit_->showWork();
}

MultitrackCubit::WorkMark::~WorkMark() {
  cubit_->works_.erase(place_);
  cubit_->showWork();
}

void MultitrackCubit::WorkMark::say(const QString& message) {
  place_->message = message;
  cubit_->showWork();
}

void MultitrackCubit::showWork() {
  const auto shown = std::ranges::find_if(works_, &Work::isBusy);
  const bool isBusy = shown != works_.end();
  const MultitrackTask task = isBusy ? shown->task : waitingFor_;
  const QString message = isBusy ? shown->message : messageOf(task);
  if (task != state().task) setProgress({});
  const bool wasReady = isReady();
  update([&](MultitrackState& state) {
    state.busy = isBusy;
    state.saving = std::ranges::any_of(works_, &Work::isSaving);
    state.waiting = waitingFor_ != MultitrackTask::None;
    state.task = task;
    state.message = message.isEmpty() ? std::nullopt : std::optional(message);
  });
  if (!wasReady && isReady()) peaks_->reload();
}

void MultitrackCubit::waitFor(MultitrackTask task) {
  waitingFor_ = task;
  showWork();
}

void MultitrackCubit::setPosition(double seconds) {
  if (std::exchange(position_, seconds) != seconds) Q_EMIT positionChanged();
}

void MultitrackCubit::setProgress(std::optional<double> fraction) {
  if (std::exchange(progress_, fraction) != fraction) Q_EMIT progressChanged();
}

// ---- The chain

Task<MultitrackCubit::Outcome> MultitrackCubit::run(Step step) {
  const auto self = alive(this);
  const auto connection = connection_.current();
  co_return co_await chain_.run([=] { return self->runStep(step, connection); });
}

Task<MultitrackCubit::Outcome> MultitrackCubit::runStep(Step step, Generation::Ticket connection) {
  const auto failure = co_await failureOf([&]() -> Task<> {
    if (!connection.isCurrent() || !service_) throw std::runtime_error("Storage is not ready");
    co_await step();
  });
  if (!connection.isCurrent()) co_return {failure};
  if (failure)
    fail(failure);
  else
    reconcile();
  co_return {failure};
}

void MultitrackCubit::fail(std::exception_ptr failure) {
  const QString text = failureText(failure);
  AppLogger::error("Multitrack preparation failed: " + text);
  playRequest_.reset();
  waitFor(MultitrackTask::None);
  update([&](MultitrackState& state) { state.error = text; });
}

// ---- The account

void MultitrackCubit::followSession() {
  const PowerSyncState& account = session_->state();
  const auto queue = account.isLoggedIn && account.db ? account.multitrackQueue : nullptr;
  if (queue == wantedQueue_) return;
  wantedQueue_ = queue;
  launch(connectTo(queue, wantedQueues_.next()), "Opening the account's multitrack preparations");
}

Task<> MultitrackCubit::connectTo(std::shared_ptr<MultitrackAttachmentQueue> queue,
                                  Generation::Ticket wanted) {
  const auto self = alive(this);
  co_await disconnectQueue();
  if (!queue || !wanted.isCurrent()) co_return;
  service_ = services_.makePreparations(queue);
  installHooks();
  const auto failed = [this](std::exception_ptr failure) { fail(failure); };
  list_ = queue->repository().watchAll([this](auto all) { preparationsChanged(std::move(all)); }, failed,
                                       MultitrackRepository::WithTrashAndDeleted);
  transfers_ = queue->repository().watchTransfers(
      [this] { launch(tryOpen(), "Opening a preparation that was downloaded"); }, failed);
}

void MultitrackCubit::installHooks() {
  const std::weak_ptr<MultitrackCubit> weak = alive(this);
  const auto ask = [weak](auto operation) {
    return [weak, operation](auto... arguments) -> Task<> {
      const auto self = weak.lock();
      return self ? std::invoke(operation, *self, std::move(arguments)...) : nextTurn();
    };
  };
  service_->queue()->hooks = {.onFlushPendingChanges = ask(&MultitrackCubit::flushPendingChanges),
                              .onReleasePreparation = ask(&MultitrackCubit::releasePreparation),
                              .onRemoveLocalCopy = ask(&MultitrackCubit::removeLocalCopy),
                              .onBeforeWipe = ask(&MultitrackCubit::disconnectQueue)};
}

Task<> MultitrackCubit::disconnectQueue() {
  const auto self = alive(this);
  if (!service_) co_return;
  breakOff();
  service_->cancelImport();
  // A failure is shown, and changes nothing: the account goes.
  co_await run([self] { return self->flushSave(); });
  const auto service = std::exchange(service_, nullptr);
  if (!service) co_return;
  connection_.invalidate();
  forgetRequests();
  waitingOpen_.reset();
  saveTimer_.reset();
  pendingSave_.reset();
  isEditorOpen_ = false;
  waveformChanges_.reset();
  peaks_->stop();
  service->queue()->hooks = {};
  list_.cancel();
  transfers_.cancel();
  downloads_.reset();
  waitingFor_ = MultitrackTask::None;
  publish({});
  setPosition(0);
  showDereverbProgress({});
  co_await service->close();
}

void MultitrackCubit::breakOff() {
  cancelAutoMix();
  cancelRender();
  openings_.invalidate();
  if (service_) service_->cancelPreparing();
}

Task<> MultitrackCubit::releasePreparation(QString id) {
  const auto self = alive(this);
  if (selected().id != id) co_return;
  breakOff();
  co_await flushPendingChanges();
  co_await run([=] { return self->clearIfSelected(id); });
}

Task<> MultitrackCubit::removeLocalCopy(MultitrackPreparation preparation, Step removal) {
  const auto self = alive(this);
  const auto service = service_;
  const bool wasSelected = selected().id == preparation.id;
  const auto failure = co_await failureOf(removal);
  // It shows that it can be downloaded.
  if (wasSelected && service == service_ && !hasSelected()) co_await select(preparation);
  if (failure) std::rethrow_exception(failure);
}

Task<> MultitrackCubit::cancelDownload(MultitrackPreparation preparation) {
  const auto service = service_;
  if (service) co_await service->queue()->removeLocalCopy(preparation);
}

void MultitrackCubit::deletePreparation(const MultitrackPreparation& preparation) {
  launch(trash(preparation), "Moving a preparation into the trash");
}

Task<> MultitrackCubit::trash(MultitrackPreparation preparation) {
  const auto self = alive(this);
  const auto service = service_;
  if (!service) co_return;
  if (const auto failure = co_await failureOf(service->queue()->trashPreparation(preparation))) fail(failure);
}

// ---- The list and the selection

MultitrackPreparation MultitrackCubit::preparationOf(const QList<MultitrackPreparation>& all,
                                                     const QString& recordingId) {
  const auto found = std::ranges::find(all, recordingId, &MultitrackPreparation::recordingId);
  return found == all.end() ? MultitrackPreparation() : *found;
}

void MultitrackCubit::preparationsChanged(QList<MultitrackPreparation> all) {
  const QString id = selected().id;
  const auto isGone = [](const MultitrackPreparation& each) { return each.deleted || each.isTrashed(); };
  const bool isSelectedGone = std::ranges::any_of(
      all, [&](const MultitrackPreparation& each) { return each.id == id && isGone(each); });
  all.removeIf(isGone);
  update([&](MultitrackState& state) { state.preparations = all; });
  if (isSelectedGone)
    run([self = alive(this), id] { return self->clearIfSelected(id); });
  else
    reconcile();
}

void MultitrackCubit::reconcile() {
  if (!service_ || !service_->current() || isBusy() || isSaving() || hasUnsavedChanges() || isWaiting())
    return;
  const MultitrackPreparation& open = *service_->current();
  const auto listed = std::ranges::find(preparations(), open.id, &MultitrackPreparation::id);
  // One that was selected already opens when its files are here.
  if (listed != preparations().end() && isNewer(*listed, open) && *listed != selected())
    launch(select(*listed), "Opening a newer revision");
}

void MultitrackCubit::forgetRequests() {
  playback_.invalidate();
  playRequest_.reset();
  playbackPoll_.reset();
  seeks_.invalidate();
  isSeeking_ = false;
  previews_.clear();
  peaks_->clear();
}

void MultitrackCubit::showSelection(std::optional<MultitrackPreparation> selection) {
  const MultitrackState& now = state();
  publish({.preparations = now.preparations,
           .selected = std::move(selection),
           .busy = now.busy,
           .waiting = now.waiting,
           .saving = now.saving,
           .task = now.task,
           .message = now.message});
  setPosition(0);
  showDereverbProgress({});
}

Task<> MultitrackCubit::select(MultitrackPreparation preparation) {
  const auto self = alive(this);
  forgetRequests();
  co_await run([=] { return self->selectNow(preparation); });
  co_await tryOpen();
}

Task<> MultitrackCubit::selectNow(MultitrackPreparation preparation) {
  const bool wasUnsaved = pendingSave_.has_value();
  co_await flushSave();
  const auto& open = service_->current();
  if (wasUnsaved && open && open->id == preparation.id) preparation = *open;
  playbackPoll_.reset();
  if (engine()) co_await engine().pause();
  openedRevision_ = preparation.revisionId;
  showSelection(preparation);
  followDownload(preparation.id);
  const bool canOpen = co_await service_->queue()->filesAvailable({preparation.project});
  waitFor(canOpen ? MultitrackTask::Opening : MultitrackTask::None);
}

void MultitrackCubit::followDownload(const QString& id) {
  const auto tracker = session_->state().downloadTracker;
  if (!tracker) return;
  downloads_ = tracker->watchByTag(id, [this](const DownloadGroupProgress& progress) {
    if (task() != MultitrackTask::Downloading) return;
    const auto bytes = progress.fraction();
    setProgress(bytes ? bytes : progress.averageFraction);
  });
}

Task<> MultitrackCubit::tryOpen() {
  const auto self = alive(this);
  // One that hasn't begun will see all that is wanted by then. Without an account none ever begins.
  if (waitingOpen_ && !waitingOpen_->isReady()) {
    const SharedResult<> opened = *waitingOpen_;
    co_return co_await opened;
  }
  const SharedResult<> opened;
  waitingOpen_ = opened;
  co_await run([self, wish = openings_.current()] { return self->openSelected(wish); });
  opened.set();
}

Task<> MultitrackCubit::openSelected(Generation::Ticket wish) {
  waitingOpen_.reset();
  if (!wish.isCurrent()) co_return;
  const auto service = service_;
  const auto wanted = state().selected;
  if (!wanted || openedRevision_ != wanted->revisionId) co_return;
  if (service->current() != wanted) {
    if (!co_await service->queue()->filesAvailable({wanted->project}))
      co_return waitFor(MultitrackTask::None);
    waitFor(MultitrackTask::Opening);
    co_await service->open(*wanted);
    co_await refresh();
  } else if (tracks().isEmpty()) {
    co_await refresh();
  }
  if (!isEditorOpen_ && !playRequest_) co_return waitFor(MultitrackTask::None);

  const auto playback = playback_.current();
  const auto trackId = isEditorOpen_ ? std::nullopt : playRequest_->trackId;
  if (service->needsAudio(trackId)) {
    co_await service->queue()->requestDownload(*wanted);
    if (!co_await service->queue()->available(*wanted, trackId))
      co_return waitFor(MultitrackTask::Downloading);
    const WorkMark work(alive(this), {.task = MultitrackTask::Attaching, .isBusy = true});
    co_await service->prepareAudio(trackId);
    co_await refresh();
  } else {
    reduceReverb();
  }
  waitFor(MultitrackTask::None);
  if (const auto request = std::exchange(playRequest_, std::nullopt); request && playback.isCurrent())
    co_await startPlayback(request->trackId, playback);
}

Task<> MultitrackCubit::refresh() {
  const auto service = service_;
  if (!service || !service->session()) co_return;
  const PreparationSnapshot now = co_await service->snapshot();
  if (service != service_) co_return;
  openedRevision_ = service->current()->revisionId;
  update([&](MultitrackState& state) {
    state.selected = service->current();
    state.draft = service->isDraft();
    state.tracks = now.tracks;
    state.duration = now.duration;
    state.soloTrackId = now.soloTrackId;
    state.canUndo = now.canUndo.value_or(state.canUndo);
    state.canRedo = now.canRedo.value_or(state.canRedo);
    state.dereverbPending = now.dereverbPending;
    state.dereverbFailed = now.dereverbFailed;
  });
  reduceReverb();
}

void MultitrackCubit::showCurrent() {
  const MultitrackPreparation current = *service_->current();
  openedRevision_ = current.revisionId;
  update([&](MultitrackState& state) {
    state.selected = current;
    state.draft = service_->isDraft();
  });
}

Task<> MultitrackCubit::clearIfSelected(QString id) {
  if (selected().id == id) co_await clearSelection();
}

Task<> MultitrackCubit::clearSelection(std::optional<MultitrackPreparation> keep) {
  saveTimer_.reset();
  pendingSave_.reset();
  forgetRequests();
  openedRevision_.clear();
  downloads_.reset();
  co_await service_->clear();
  showSelection(keep);
  waitFor(MultitrackTask::None);
}

// ---- Saving

void MultitrackCubit::scheduleSave(const QString& editedAt) {
  update([](MultitrackState& state) {
    state.unsavedChanges = true;
    state.error.reset();
  });
  if (service_->isDraft()) return;
  pendingSave_ = editedAt;
  saveTimer_ = services_.clock.startTimer(
      kQuietBeforeSave, [this] { run([self = alive(this)] { return self->flushSave(); }); });
}

Task<> MultitrackCubit::flushSave() {
  saveTimer_.reset();
  if (!pendingSave_ || !service_) co_return;
  const WorkMark work(alive(this), {.isSaving = true});
  const auto failure = co_await failureOf(service_->save(*pendingSave_));
  if (failure) {
    scheduleSave(*pendingSave_);
    std::rethrow_exception(failure);
  }
  pendingSave_.reset();
  update([](MultitrackState& state) { state.unsavedChanges = false; });
  showCurrent();
}

Task<> MultitrackCubit::flushPendingChanges() {
  const auto self = alive(this);
  co_await run([self] { return self->flushSave(); });
  if (pendingSave_) throw std::runtime_error("Multitrack changes could not be saved.");
}

Task<> MultitrackCubit::saveBeforeQuit() {
  const auto self = alive(this);
  breakOff();
  if (service_) service_->cancelImport();
  co_await flushPendingChanges();
  if (isDraft() && hasUnsavedChanges())
    throw std::runtime_error("The changes aren't part of the recording's audio yet.");
}

void MultitrackCubit::renamePreparation(const QString& title) {
  run([self = alive(this), title] { return self->renameNow(title.trimmed()); });
}

Task<> MultitrackCubit::renameNow(QString title) {
  if (title.isEmpty() || !hasSelected() || title == selected().title) co_return;
  co_await flushSave();
  const WorkMark work(alive(this), {.isSaving = true});
  const MultitrackPreparation renamed = co_await service_->queue()->repository().rename(selected().id, title);
  if (service_->current() && service_->current()->id == renamed.id) service_->setCurrent(renamed);
  openedRevision_ = renamed.revisionId;
  update([&](MultitrackState& state) { state.selected = renamed; });
}

// ---- The editor page

Task<> MultitrackCubit::openEditor() {
  const auto self = alive(this);
  isEditorOpen_ = true;
  if (!service_) co_return;
  waveformChanges_ = service_->waveforms().changes().listen([this] { peaks_->waveformsChanged(); });
  co_await tryOpen();
}

void MultitrackCubit::closeEditor() {
  const auto self = alive(this);
  if (!std::exchange(isEditorOpen_, false) || !service_) return;
  run([self] { return self->flushSave(); });
  const MultitrackSession session = engine();
  if (session) session.cancelDereverb();
  run([self] { return self->afterEditor(); });
  waveformChanges_.reset();
  peaks_->stop();
  if (session) launch(session.stopWaveforms(), "Ending the tracks' waveforms");
  launch(pause(), "Ending playback");
}

Task<> MultitrackCubit::afterEditor() {
  co_await reverb_.settled();
  if (!service_->isDraft()) {
    if (engine()) co_await engine().pruneDereverb();
    co_return;
  }
  co_await service_->discardDraft();
  co_await clearSelection();
}
