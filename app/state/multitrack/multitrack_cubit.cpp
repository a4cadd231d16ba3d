/*
 * Ties the multitrack parts to the session's account and coordinates what concerns several of
 * them. A change of the session leads through followSession to connectTo, which first takes down
 * the old queue, then creates a service, installs hooks and watches the list and the transfers.
 * Through the hooks the queue asks for saving, releasing or disconnecting before it acts on files.
 * Leaving an account, releasing a preparation and quitting share one order: break off long work,
 * then flush the pending save on the chain.
 */
#include "app/state/multitrack/multitrack_cubit.h"

#include <algorithm>

#include "core/waiting/failure.h"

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
  // Can't happen in the constructor: connecting calls alive(), and shared_from_this needs an
  // owning shared_ptr to exist already.
  cubit->followSession();
  return cubit;
}

MultitrackCubit::MultitrackCubit(std::shared_ptr<PowerSyncCubit> session, Services services)
    : MultitrackCore(std::move(services)), session_(std::move(session)) {
  connect(&reverb_, &ReverbReduction::progressChanged, this, &MultitrackCubit::dereverbProgressChanged);
  sessionChanges_ = connect(session_.get(), &CubitBase::stateChanged, this, &MultitrackCubit::followSession);
  this->services().saves.registerFlush(
      this, [this] { return saveBeforeQuit(); }, [this] { return selected().title; });
}

void MultitrackCubit::close() {
  if (isClosed()) return;
  disconnect(sessionChanges_);
  services().saves.unregisterFlush(this);
  closeEditor();
  // A connectTo that is still waiting for the old queue to go finds its ticket stale, and doesn't
  // connect after the close.
  wantedQueues_.invalidate();
  launch(disconnectQueue(), "Leaving the multitrack preparations");
  Cubit::close();
}

// ---- The account

void MultitrackCubit::followSession() {
  const PowerSyncState& account = session_->state();
  const auto queue = account.isLoggedIn && account.db ? account.multitrackQueue : nullptr;
  // The session's state changes for other reasons too, and an unchanged queue must not be taken
  // down and connected again.
  if (queue == wantedQueue_) return;
  wantedQueue_ = queue;
  launch(connectTo(queue, wantedQueues_.next()), "Opening the account's multitrack preparations");
}

Task<> MultitrackCubit::connectTo(std::shared_ptr<MultitrackAttachmentQueue> queue,
                                  Generation::Ticket wanted) {
  const auto self = alive();
  // Runs for a null queue as well, which is how signing out takes the old one down. If the account
  // goes from A to B to C during this wait, the ticket for B is stale afterwards and only C is
  // connected.
  co_await disconnectQueue();
  if (!queue || !wanted.isCurrent()) co_return;
  connectService(services().makePreparations(queue));
  installHooks();
  const auto failed = [this](std::exception_ptr failure) { fail(failure); };
  list_ = queue->repository().watchAll([this](auto all) { selection_.preparationsChanged(std::move(all)); },
                                       failed, MultitrackRepository::WithTrashAndDeleted);
  transfers_ = queue->repository().watchTransfers(
      [this] { launch(selection_.open(), "Opening a preparation that was downloaded"); }, failed);
}

void MultitrackCubit::installHooks() {
  // The cubit owns the service, which holds the queue and so these hooks. A strong pointer in them
  // would close a circle and keep the cubit alive until the hooks are cleared.
  const std::weak_ptr<MultitrackCubit> weak = Cubit::alive(this);
  const auto ask = [weak](auto operation) {
    return [weak, operation](auto... arguments) -> Task<> {
      const auto self = weak.lock();
      return self ? std::invoke(operation, *self, std::move(arguments)...) : nextTurn();
    };
  };
  service()->queue()->hooks = {.onFlushPendingChanges = ask(&MultitrackCubit::flushPendingChanges),
                               .onReleasePreparation = ask(&MultitrackCubit::releasePreparation),
                               .onRemoveLocalCopy = ask(&MultitrackCubit::removeLocalCopy),
                               .onBeforeWipe = ask(&MultitrackCubit::disconnectQueue)};
}

Task<> MultitrackCubit::disconnectQueue() {
  const auto self = alive();
  if (!service()) co_return;
  // A render holds the chain until it ends, and the flush below would have to wait behind it.
  breakOff();
  service()->cancelImport();
  // A failure is shown, and changes nothing: the account goes.
  co_await run([this](OnChain chain) { return flushSave(chain); });
  // Must follow the flush, because it drops the pending save and voids the ticket the flush runs
  // under. It gives null if another call took the service during the wait, and that call then does
  // the rest.
  const auto service = disconnectService();
  if (!service) co_return;
  service->queue()->hooks = {};
  list_.cancel();
  transfers_.cancel();
  selection_.reset();
  co_await service->close();
}

void MultitrackCubit::breakOff() {
  cancelAutoMix();
  cancelRender();
  selection_.breakOff();
  if (service()) service()->cancelPreparing();
}

Task<> MultitrackCubit::releasePreparation(QString id) {
  const auto self = alive();
  if (selected().id != id) co_return;
  breakOff();
  // Throws when the changes couldn't be saved. The preparation then stays selected, and whoever
  // asked for the release gets the failure.
  co_await flushPendingChanges();
  co_await selection_.clearIfSelected(id);
}

Task<> MultitrackCubit::removeLocalCopy(MultitrackPreparation preparation, std::function<Task<>()> removal) {
  const auto self = alive();
  const auto before = service();
  // Noted before the removal, which may clear the selection.
  const bool wasSelected = selected().id == preparation.id;
  // Held back until the preparation is selected again, and only then passed on to the caller.
  const auto failure = co_await failureOf(removal);
  // It shows that it can be downloaded.
  if (wasSelected && before == service() && !hasSelected()) co_await select(preparation);
  if (failure) std::rethrow_exception(failure);
}

Task<> MultitrackCubit::cancelDownload(MultitrackPreparation preparation) {
  const auto service = this->service();
  if (service) co_await service->queue()->removeLocalCopy(preparation);
}

void MultitrackCubit::deletePreparation(const MultitrackPreparation& preparation) {
  launch(trash(preparation), "Moving a preparation into the trash");
}

Task<> MultitrackCubit::trash(MultitrackPreparation preparation) {
  const auto self = alive();
  const auto service = this->service();
  if (!service) co_return;
  // This doesn't run as a step of the chain, so nothing else would show its failure.
  if (const auto failure = co_await failureOf(service->queue()->trashPreparation(preparation))) fail(failure);
}

Task<> MultitrackCubit::saveBeforeQuit() {
  const auto self = alive();
  if (!service()) co_return;  // Nobody is signed in.
  breakOff();
  service()->cancelImport();
  // Covers changes with a pending save. A draft has none, so its changes are checked for
  // separately below.
  co_await flushPendingChanges();
  if (co_await wouldLoseChanges())
    throw std::runtime_error("The changes aren't part of the recording's audio yet.");
}

Task<bool> MultitrackCubit::wouldLoseChanges() {
  const auto self = alive();
  if (!isDraft()) co_return false;
  // An empty step ends only after those queued ahead of it. One of them may be storing the draft
  // into its recording, which clears the unsaved mark, so both conditions are read afresh
  // afterwards.
  co_await run([](OnChain) -> Task<> { co_return; });
  co_return isDraft() && hasUnsavedChanges();
}

// ---- What concerns several parts

MultitrackPreparation MultitrackCubit::preparationOf(const QList<MultitrackPreparation>& all,
                                                     const QString& recordingId) {
  const auto found = std::ranges::find(all, recordingId, &MultitrackPreparation::recordingId);
  // Without a match the result is a default preparation, not an error.
  return found == all.end() ? MultitrackPreparation() : *found;
}

Task<> MultitrackCubit::play(std::optional<QString> trackId) {
  const auto self = alive();
  if (co_await playback_.ask(std::move(trackId))) co_await selection_.open();
}

Task<> MultitrackCubit::removeTrack(QString trackId) {
  const auto self = alive();
  // One that stays was opened again, without its audio.
  if (!co_await edits_.remove(trackId) && isEditorOpen()) co_await selection_.open();
}

// Gives either a path or a message to show. Having no open account makes recordingAudio throw, and
// that too ends up as the message instead of leaving this method.
Task<MultitrackCubit::PodcastAudio> MultitrackCubit::podcastAudio(QString recordingId) {
  try {
    const QString path = co_await publishing_.recordingAudio().localFile(recordingId);
    if (PreparationService::supported(path)) co_return {path, {}};
    co_return {{}, QStringLiteral("The audio view can’t open this recording’s audio format.")};
  } catch (const std::exception& error) {
    co_return {{}, QString::fromUtf8(error.what())};
  }
}

Task<std::optional<MixMeterReading>> MultitrackCubit::readMixMeter() {
  // A local handle, since the open preparation may change during the wait.
  const MultitrackSession session = engine();
  if (!session) co_return std::nullopt;
  co_return co_await session.mixMeter();
}

void MultitrackCubit::resetMixClip() {
  if (const MultitrackSession session = engine()) launch(session.resetMixClip(), "Resetting the clip mark");
}
