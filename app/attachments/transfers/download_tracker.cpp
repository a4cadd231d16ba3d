/*
 * Adds up the progress of single downloads into one progress for each tag and tells it to the
 * tag's listeners. start() gives out a handle whose calls come back to the tracker, where rowOf()
 * finds the file's row or drops the call as outdated. Starts, ends and failures are published at
 * once; received bytes only mark the session as dirty, and its timer publishes them. A tag's
 * session lasts until all its files are done, and the next new work empties it.
 */
#include "app/attachments/transfers/download_tracker.h"

#include <algorithm>
#include <stdexcept>

namespace {

constexpr std::chrono::milliseconds kInterval{100};
constexpr qint64 kSilence = 3000;

// The whole must be above zero, which the callers check first. More bytes than announced still
// give 1.0.
double share(qint64 part, qint64 whole) { return std::clamp(double(part) / double(whole), 0.0, 1.0); }

}  // namespace

std::optional<double> DownloadGroupProgress::fraction() const {
  if (!totalsKnown || expectedFiles == 0 || bytesTotal == 0) return std::nullopt;
  return share(bytesDownloaded, bytesTotal);
}

// ---- One download

DownloadTracker* DownloadHandle::tracker() const {
  // The handle holds the tracker's self_ weakly. It goes with the tracker, so a handle that lives
  // longer gets null here and its calls do nothing.
  const auto tracker = tracker_.lock();
  return tracker ? *tracker : nullptr;
}

void DownloadHandle::update(qint64 receivedBytes, std::optional<qint64> totalBytes) {
  if (finished_) return;
  if (auto* to = tracker()) to->update(*this, receivedBytes, totalBytes);
}

void DownloadHandle::complete() {
  // The mark is set before the tracker is told, so a second complete(), or a fail() after it, ends
  // here.
  if (std::exchange(finished_, true)) return;
  if (auto* to = tracker()) to->complete(*this);
}

void DownloadHandle::fail() {
  if (std::exchange(finished_, true)) return;
  if (auto* to = tracker()) to->fail(*this);
}

// ---- The files of a tag

bool DownloadTracker::Session::isComplete() const {
  // all_of is true for no files at all, so without the first check a session just made would count
  // as complete.
  return !files.isEmpty() &&
         std::ranges::all_of(files, [](const FileRow& row) { return row.status == FileStatus::done; });
}

bool DownloadTracker::Session::isActive() const {
  return std::ranges::any_of(files, [](const FileRow& row) { return row.status == FileStatus::active; });
}

DownloadTracker::Session& DownloadTracker::sessionForNewWork(const QString& tag, const QString& fileId) {
  Session& session = sessions_[tag];
  // In a complete session every file is done: it goes on for none.
  if (session.isComplete()) {
    // With a and b done, starting c gives one expected file, not three. Were b still pending, c
    // would join them and three would be expected.
    session.files.clear();
    session.rate.reset();
  }
  // Adds a pending row if there is none; an existing row keeps its state.
  session.files[fileId];
  return session;
}

std::shared_ptr<DownloadHandle> DownloadTracker::start(QString fileId, QString tag,
                                                       std::optional<qint64> totalBytes) {
  if (disposed_) throw std::logic_error("DownloadTracker has been disposed");
  FileRow& row = sessionForNewWork(tag, fileId).files[fileId];
  // The number is new for each start, so an older handle of the same file no longer matches the
  // row.
  row.generation = ++generation_;
  row.status = FileStatus::active;
  row.receivedBytes = 0;
  // Without a usable size the row keeps the one from an earlier try.
  if (totalBytes.value_or(0) > 0) row.totalBytes = totalBytes;
  const std::shared_ptr<DownloadHandle> handle(new DownloadHandle(self_, tag, fileId, row.generation));
  publish(tag);
  return handle;
}

void DownloadTracker::expect(const QStringList& fileIds, const QString& tag) {
  if (disposed_) return;
  bool added = false;
  for (const QString& id : fileIds) {
    // Looked up again for each id, because sessionForNewWork may have created or emptied the
    // session for the id before.
    const auto session = sessions_.find(tag);
    const bool isKnown =
        session != sessions_.end() && !session->second.isComplete() && session->second.files.contains(id);
    if (isKnown) continue;
    sessionForNewWork(tag, id);
    added = true;
  }
  if (added) publish(tag);
}

DownloadTracker::FileRow* DownloadTracker::rowOf(const DownloadHandle& handle) {
  const auto session = sessions_.find(handle.tag_);
  if (session == sessions_.end()) return nullptr;
  const auto row = session->second.files.find(handle.fileId_);
  return row != session->second.files.end() && row->generation == handle.generation_ ? &*row : nullptr;
}

void DownloadTracker::update(const DownloadHandle& handle, qint64 receivedBytes,
                             std::optional<qint64> totalBytes) {
  FileRow* row = rowOf(handle);
  if (!row) return;
  Session& session = sessions_[handle.tag_];
  bool changed = false;
  // Counts are totals, not steps: 300 after 100 adds 200 to the rate. A count that is equal or
  // smaller changes nothing.
  if (receivedBytes > row->receivedBytes) {
    if (!session.rate) session.rate.emplace();
    session.rate->add(receivedBytes - row->receivedBytes);
    session.lastBytes = clock_.elapsed();
    row->receivedBytes = receivedBytes;
    changed = true;
  }
  if (totalBytes.value_or(0) > 0 && totalBytes != row->totalBytes) {
    row->totalBytes = totalBytes;
    changed = true;
  }
  if (!changed) return;
  session.dirty = true;
  if (session.timer) return;
  session.timer = clock_.every(kInterval, [this, tag = handle.tag_] {
    Session& session = sessions_[tag];
    // After 3000 without new bytes the speed is dropped and that is published, even if nothing
    // else has changed.
    const bool standsStill = session.rate && clock_.elapsed() - session.lastBytes >= kSilence;
    if (standsStill) session.rate.reset();
    if (session.dirty || standsStill) publish(tag);
  });
}

void DownloadTracker::complete(const DownloadHandle& handle) {
  FileRow* row = rowOf(handle);
  if (!row) return;
  Session& session = sessions_[handle.tag_];
  row->status = FileStatus::done;
  // A file of unknown size turns out to be as large as what came, which may be 0. It then has a
  // total, so it no longer keeps totalsKnown false.
  if (row->totalBytes.value_or(0) < 1) row->totalBytes = row->receivedBytes;
  if (row->receivedBytes < *row->totalBytes) {
    // With 80 of 100 bytes reported, the missing 20 count for the speed as well.
    if (session.rate) session.rate->add(*row->totalBytes - row->receivedBytes);
    row->receivedBytes = *row->totalBytes;
  }
  if (session.isComplete()) session.rate.reset();
  publish(handle.tag_);
}

void DownloadTracker::fail(const DownloadHandle& handle) {
  FileRow* row = rowOf(handle);
  if (!row) return;
  row->status = FileStatus::pending;
  // The bytes start over with the next try, so the tag's sum goes down here. The pending row keeps
  // the session from being complete.
  row->receivedBytes = 0;
  if (Session& session = sessions_[handle.tag_]; !session.isActive()) session.rate.reset();
  publish(handle.tag_);
}

// ---- Listening

Subscription DownloadTracker::watchByTag(const QString& tag, Listener listener) {
  if (disposed_) return {};
  std::erase_if(listeners_, [](const auto& entry) { return !entry.second.hasListeners(); });
  auto subscription = listeners_[tag].listen(listener);
  listener(progressOf(tag));
  return subscription;
}

DownloadGroupProgress DownloadTracker::progressOf(const QString& tag) const {
  const auto session = sessions_.find(tag);
  return session == sessions_.end() || session->second.isComplete() ? DownloadGroupProgress{}
                                                                    : snapshot(session->second);
}

void DownloadTracker::forgetTag(const QString& tag) {
  sessions_.erase(tag);
  if (const auto listeners = listeners_.find(tag); listeners != listeners_.end()) listeners->second.emit({});
}

void DownloadTracker::dispose() {
  disposed_ = true;
  // Handles still in use find no row from now on, so their calls have no effect.
  sessions_.clear();
  listeners_.clear();
}

void DownloadTracker::publish(const QString& tag) {
  Session& session = sessions_[tag];
  session.dirty = false;
  // A speed isn't left behind while the next file waits for the network.
  if (!session.isActive() && !session.rate) session.timer.reset();
  if (session.rate) session.rate->sample(clock_.elapsed());
  const auto listeners = listeners_.find(tag);
  if (listeners != listeners_.end()) listeners->second.emit(snapshot(session));
}

DownloadGroupProgress DownloadTracker::snapshot(const Session& session) {
  if (session.files.isEmpty()) return {};
  DownloadGroupProgress progress{.expectedFiles = session.files.size(), .totalsKnown = true};
  double fractions = 0;
  for (const FileRow& row : session.files) {
    progress.bytesDownloaded += row.receivedBytes;
    progress.bytesTotal += row.totalBytes.value_or(0);
    if (!row.totalBytes) progress.totalsKnown = false;
    if (row.status == FileStatus::done) {
      progress.completedFiles++;
      fractions += 1;
    } else if (row.status == FileStatus::active) {
      progress.activeFiles++;
      if (row.totalBytes.value_or(0) > 0) fractions += share(row.receivedBytes, *row.totalBytes);
    }
  }
  // One file done, one at 50 of 100 bytes and one pending give (1 + 0.5 + 0) / 3 = 0.5.
  progress.averageFraction = std::clamp(fractions / double(session.files.size()), 0.0, 1.0);
  if (session.rate) progress.bytesPerSecond = session.rate->bytesPerSecond();
  return progress;
}
