/*
 * Finds the peaks of a sound in memory, in a file of the folder, or by computing them on a
 * background thread. find() puts a pending entry into the map at once and queues the work; the
 * work stores its result under the mutex and tells the listener, provided that the entry still
 * belongs to its job. Cancelling a job and removing its entry are thus enough to make a late
 * result harmless.
 */
#include "engine/media/peak_cache.h"

#include <QCryptographicHash>

#include "core/files/files.h"

namespace engine {

namespace {

/// Of a stored sound, its id and a dot come first: by them the application deletes what belongs to it.
QString fileNameOf(const QString& id, const WavReader& sound) {
  const QString frames = QString::number(sound.frames());
  if (isSafeId(id)) return id + u'.' + frames + QStringLiteral(".peaks");
  const QByteArray key = (id + u'/' + frames).toUtf8();
  return QCryptographicHash::hash(key, QCryptographicHash::Sha256).toHex().left(32) +
         QStringLiteral(".peaks");
}

}  // namespace

PeakCache::PeakCache(std::filesystem::path folder) : folder_(std::move(folder)) {
  // With one thread the sounds are worked on one after the other.
  pool_.setMaxThreadCount(1);
}

void PeakCache::close() {
  {
    std::lock_guard lock(mutex_);
    listener_ = nullptr;
    isClosed_ = true;
    for (const auto& [key, kept] : entries_) kept.job->cancel();
  }
  // The mutex must be free here: work that is just finishing takes it to store its result, and
  // waiting with the lock held would block both sides for good.
  pool_.waitForDone();
}

PeakCache::Entry PeakCache::find(const QString& id, const std::shared_ptr<const WavReader>& sound) {
  // The length belongs to the key: a sound that was made anew under the same id has its own peaks.
  const QString key = id + u'/' + QString::number(sound->frames());
  std::lock_guard lock(mutex_);
  const auto [entry, isNew] = entries_.try_emplace(key);
  if (!isNew) return entry->second.entry;
  const auto job = std::make_shared<Job>(2);
  // After close() a new request still gets an entry, but its job ends at once and the entry
  // becomes Failed.
  if (isClosed_) job->cancel();
  entry->second.job = job;
  pool_.start([this, id, key, sound, job] {
    Entry result = compute(id, *sound, *job);
    std::lock_guard guard(mutex_);
    const auto asked = entries_.find(key);
    // The job is compared too, since the same key may have been forgotten and asked for again,
    // which began another job.
    if (asked == entries_.end() || asked->second.job != job) return;  // Forgotten meanwhile.
    asked->second.entry = std::move(result);
    // The listener runs with the mutex held, so it must not call into this cache itself.
    if (listener_) listener_(++changes_);
  });
  return {};
}

PeakCache::Entry PeakCache::compute(const QString& id, const WavReader& sound, const Job& job) const {
  try {
    job.throwIfCancelled();
    if (folder_.empty()) return {Status::Ready, std::make_shared<const Peaks>(Peaks::of(sound, job))};
    const std::filesystem::path path = folder_ / fileNameOf(id, sound).toStdString();
    if (auto stored = Peaks::load(path))
      return {Status::Ready, std::make_shared<const Peaks>(std::move(*stored))};
    auto peaks = std::make_shared<const Peaks>(Peaks::of(sound, job));
    try {
      std::filesystem::create_directories(folder_);
      peaks->save(path);
    } catch (const std::exception&) {
      // A full disk costs only the time of the next computation.
    }
    return {Status::Ready, peaks};
  } catch (const std::exception&) {
    return {Status::Failed, nullptr};
  }
}

void PeakCache::listen(std::function<void(uint64_t)> listener) {
  std::lock_guard lock(mutex_);
  listener_ = std::move(listener);
}

void PeakCache::forget() {
  std::lock_guard lock(mutex_);
  // Pending entries stay, or their results would be thrown away on arrival. Failed ones go, so the
  // next find() tries again.
  std::erase_if(entries_, [](const auto& entry) { return entry.second.entry.status != Status::Pending; });
}

void PeakCache::forget(const QString& id) {
  std::lock_guard lock(mutex_);
  std::erase_if(entries_, [&](const auto& entry) {
    // The key is the id, a slash and the length. An id may hold slashes itself, so the last one is
    // the border.
    if (entry.first.left(entry.first.lastIndexOf(u'/')) != id) return false;
    entry.second.job->cancel();
    return true;
  });
}

}  // namespace engine
