/*
 * Keeps a snapshot of the local storage current and lets one removal or restore run at a time.
 * Changes in the watched data lead to refreshSoon(), which gathers them behind one timer, and then
 * to refresh(), which reads until nobody has asked again. Removals and restores pass through
 * operate(), which marks the state busy, turns exceptions into notices and asks for a refresh at
 * the end.
 */
#include "app/state/storage/podcast_storage_cubit.h"

#include <algorithm>

#include "core/reports/logger.h"

namespace {
constexpr qint64 kQuiet = 300;
constexpr qint64 kBetweenReads = 3000;
}  // namespace

PodcastStorageCubit::PodcastStorageCubit(Setup setup) : setup_(std::move(setup)) {
  const auto changed = [this] { refreshSoon(); };
  copies_ = setup_.files->repository().watchCopies(changed);
  multitrackFiles_ = setup_.service.multitrack().watchFileStates(changed);
  preparations_ = setup_.service.multitrack().watchAll([changed](auto) { changed(); });
  notices_ = setup_.files->onNotice([this](const PodcastSyncNotice& notice) {
    notify(notice.cleanupFailed ? PodcastStorageNotice::CleanupFailed : PodcastStorageNotice::DiskFull,
           notice.protectedCount);
  });
}

void PodcastStorageCubit::close() {
  // The timer and the watches call into this object, so they end before the base class closes.
  soon_.reset();
  copies_.cancel();
  multitrackFiles_.cancel();
  preparations_.cancel();
  notices_.reset();
  Cubit::close();
}

// ---- Reading

void PodcastStorageCubit::refreshSoon() {
  // Further changes join the timer that is running and don't push it back, so a steady stream of
  // them can't put off the read forever.
  if (soon_) return;
  // With nextRead_ at 10000, a change at 8000 waits 2000 ms. One at 9900 would wait 100 and is
  // raised to 300.
  const qint64 wait = std::max(kQuiet, nextRead_ - setup_.clock.elapsed());
  soon_ = setup_.clock.startTimer(std::chrono::milliseconds(wait), [this] {
    // Cleared first, so that a change during the read can start a new timer.
    soon_.reset();
    launch(refresh(), "Refreshing the device storage");
  });
}

Task<> PodcastStorageCubit::refresh() {
  auto self = alive(this);
  // Whoever asks during a read returns at once and doesn't wait for the extra round.
  if (running_) {
    again_ = true;
    co_return;
  }
  running_ = true;
  nextRead_ = setup_.clock.elapsed() + kBetweenReads;  // Also for what changes during this read.
  update([](PodcastStorageState& next) { next.refreshing = true; });
  // Caught here so that running_ is always cleared below; otherwise one failed read would block
  // all later ones. The last snapshot stays.
  try {
    co_await readUntilCurrent();
  } catch (const std::exception& error) {
    if (!isClosed()) AppLogger::warning("Could not refresh device storage", error);
  }
  running_ = false;
  // Counted anew from the end: a read from 0 to 5000 allows the next timed one at 8000, not at
  // 3000.
  nextRead_ = setup_.clock.elapsed() + kBetweenReads;
  update([](PodcastStorageState& next) { next.refreshing = false; });
}

Task<> PodcastStorageCubit::readUntilCurrent() {
  auto self = alive(this);
  do {
    // Cleared before the read, because a request that comes during it must still be seen by the
    // loop.
    again_ = false;
    const auto snapshot = co_await setup_.service.read();
    update([&](PodcastStorageState& next) { next.snapshot = snapshot; });
  } while (again_ && !isClosed());
}

// ---- Removing and bringing back

Task<> PodcastStorageCubit::operate(QSet<QString> removing, std::function<Task<>()> operation) {
  auto self = alive(this);
  // Nothing is awaited between this check and setting busy, so two operations can't both get
  // through.
  if (isBusy()) co_return;
  update([&](PodcastStorageState& next) {
    next.busy = true;
    next.removingIds = removing;
  });
  try {
    co_await operation();
  } catch (const LocalCopyRemovalBlocked& blocked) {
    notify(blocked.needsVerification ? PodcastStorageNotice::VerificationBlocked
                                     : PodcastStorageNotice::RemovalBlocked);
  } catch (const std::exception& error) {
    AppLogger::warning("A local copy could not be updated", error);
    notify(PodcastStorageNotice::UpdateFailed);
  }
  // Also after a failure, since some entries may be gone before one of them failed.
  co_await refresh();
  update([](PodcastStorageState& next) {
    next.busy = false;
    next.removingIds.clear();
  });
}

Task<> PodcastStorageCubit::remove(QString entryId) {
  return operate({entryId}, [this, entryId] { return removeEntries({entryId}); });
}

Task<> PodcastStorageCubit::removeMultitrackCopy(QString preparationId) {
  return operate({preparationId}, [this, preparationId] { return removePreparation(preparationId); });
}

Task<> PodcastStorageCubit::removeAll() {
  QStringList ids;
  // Needs a snapshot that has been read. The ids are fixed here, so entries that turn up later are
  // left alone.
  for (const LocalStorageEntry& entry : state().snapshot->localEntries()) ids << entry.id;
  return operate(QSet<QString>(ids.begin(), ids.end()), [this, ids] { return removeEntries(ids); });
}

Task<> PodcastStorageCubit::removeEntries(QStringList ids) {
  auto self = alive(this);
  // An entry that is a preparation itself ends with its own copy; for a recording, the files
  // follow its preparations. The first failure leaves the remaining ids untouched.
  for (const QString& id : ids)
    if (!co_await removePreparationsOf(id)) co_await setup_.files->remove(id);
}

Task<bool> PodcastStorageCubit::removePreparationsOf(QString entryId) {
  auto self = alive(this);
  bool isPreparation = false;
  for (const MultitrackPreparation& preparation : co_await allPreparations()) {
    // For recording R with preparations P1 and P2, entry R removes both and gives false, so R's
    // files go too. Entry P1 removes only P1 and gives true.
    if (preparation.id != entryId && preparation.recordingId != entryId) continue;
    isPreparation |= preparation.id == entryId;
    co_await setup_.multitrack->removeLocalCopy(preparation);
  }
  co_return isPreparation;
}

Task<> PodcastStorageCubit::removePreparation(QString id) {
  auto self = alive(this);
  for (const MultitrackPreparation& preparation : co_await allPreparations())
    if (preparation.id == id) co_await setup_.multitrack->removeLocalCopy(preparation);
}

Task<> PodcastStorageCubit::restore(QString recordingId) {
  return operate({}, [this, recordingId] { return setup_.files->restore(recordingId); });
}

void PodcastStorageCubit::notify(PodcastStorageNotice notice, qint64 protectedCount) {
  update([&](PodcastStorageState& next) {
    next.notice = notice;
    next.protectedCount = protectedCount;
    // Counts up so that the same notice twice in a row can still be told apart.
    next.noticeSerial++;
  });
}
