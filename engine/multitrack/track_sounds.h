#pragma once

#include <filesystem>
#include <map>
#include <optional>

#include "engine/media/wav.h"
#include "engine/multitrack/track.h"

namespace engine {

/// Opens a file of ours only if it is whole, in the working form and, where that is known, has its length.
std::shared_ptr<const WavReader> openWhole(const std::filesystem::path& path,
                                           std::optional<uint64_t> frames = {});

/// The audio of the tracks: working copies, and beside them what is left of each without its reverb. For one
/// thread at a time.
class TrackSounds {
 public:
  /// A track whose reverb is still to be reduced.
  struct Pending {
    QString id;
    QString name;
    uint8_t level = 0;
    std::shared_ptr<const WavReader> original;
    std::filesystem::path output;
  };

  void attach(const QString& id, std::shared_ptr<const WavReader> original, std::filesystem::path file);
  /// Takes up what is there for the levels that the tracks have now. To be called after each change of them.
  void follow(const TrackList& tracks);

  /// Null until the track is attached.
  std::shared_ptr<const WavReader> original(const QString& id) const;
  /// What is heard: with its reverb, as long as there is nothing else.
  std::shared_ptr<const WavReader> heard(const QString& id) const;

  std::vector<Pending> pending(const TrackList& tracks) const;
  const std::map<QString, QString>& failures() const { return failures_; }  ///< by the tracks' ids
  void fail(const QString& id, const QString& message) { failures_[id] = message; }
  void retry() { failures_.clear(); }

  /// Deletes the files that no track uses at its level.
  void prune(const TrackList& tracks) const;

 private:
  struct Sound {
    std::shared_ptr<const WavReader> original;
    std::filesystem::path file;
    std::shared_ptr<const WavReader> reduced;
    uint8_t level = 0;  ///< the latest one asked for
  };

  std::map<QString, Sound> sounds_;
  std::map<QString, QString> failures_;
};

}  // namespace engine
