#include "engine/media/peak_cache.h"

#include <QCryptographicHash>

namespace engine {

PeakCache::PeakCache(std::filesystem::path folder) : folder_(std::move(folder)) {
  pool_.setMaxThreadCount(1);
}

void PeakCache::close() {
  listen(nullptr);
  job_.cancel();
  pool_.waitForDone();
}

PeakCache::Entry PeakCache::find(const QString& id, const std::shared_ptr<const WavReader>& sound) {
  // The length belongs to the key: a sound that was made anew under the same id has its own peaks.
  const QString key = id + u'/' + QString::number(sound->frames());
  std::lock_guard lock(mutex_);
  const auto [entry, isNew] = entries_.try_emplace(key);
  if (!isNew) return entry->second;
  pool_.start([this, key, sound] {
    Entry result = compute(key, *sound);
    std::lock_guard guard(mutex_);
    entries_[key] = std::move(result);
    if (listener_) listener_(++changes_);
  });
  return {};
}

PeakCache::Entry PeakCache::compute(const QString& key, const WavReader& sound) const {
  try {
    job_.throwIfCancelled();
    if (folder_.empty()) return {Status::Ready, std::make_shared<const Peaks>(Peaks::of(sound, job_))};
    const QByteArray name =
        QCryptographicHash::hash(key.toUtf8(), QCryptographicHash::Sha256).toHex().left(32);
    const std::filesystem::path path = folder_ / (name.toStdString() + ".peaks");
    if (auto stored = Peaks::load(path))
      return {Status::Ready, std::make_shared<const Peaks>(std::move(*stored))};
    auto peaks = std::make_shared<const Peaks>(Peaks::of(sound, job_));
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
  std::erase_if(entries_, [](const auto& entry) { return entry.second.status != Status::Pending; });
}

}  // namespace engine
