#pragma once

#include <QString>
#include <QThreadPool>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <mutex>

#include "engine/media/peaks.h"

namespace engine {

/// Keeps the peaks of sounds, in memory and in a folder. May be used from any thread.
class PeakCache {
 public:
  enum class Status { Ready, Pending, Failed };  ///< from good to bad
  struct Entry {
    Status status = Status::Pending;
    std::shared_ptr<const Peaks> peaks;
  };

  /// With an empty folder everything stays in memory.
  explicit PeakCache(std::filesystem::path folder);
  ~PeakCache() { close(); }

  /// Never waits: peaks that aren't known yet are computed beside everything else, and the listener hears
  /// when they are there.
  Entry find(const QString& id, const std::shared_ptr<const WavReader>& sound);

  /// `listener(change)` is called on any thread. Null: nobody listens any more.
  void listen(std::function<void(uint64_t change)> listener);
  /// Drops what was computed in memory; the folder keeps its files.
  void forget();
  /// Drops what was computed of one sound in memory. If its peaks are only being computed, that ends.
  void forget(const QString& id);
  /// Stops the computation and the listener. Once it returns the folder is left alone; peaks that weren't
  /// known by then count as failed.
  void close();

 private:
  struct Kept {
    Entry entry;
    std::shared_ptr<Job> job;  ///< of its computation
  };

  Entry compute(const QString& id, const WavReader& sound, const Job& job) const;

  const std::filesystem::path folder_;
  std::mutex mutex_;
  std::map<QString, Kept> entries_;
  std::function<void(uint64_t)> listener_;
  uint64_t changes_ = 0;
  bool isClosed_ = false;
  QThreadPool pool_;  // Last: its work uses the members above.
};

}  // namespace engine
