/*
 * Keeps for each track id a reader of the original audio and, once there is one, a reader of the
 * file reduced at the track's reverb level. After attach(), follow() brings both maps in line with
 * the tracks and opens the files that are there; pending() then lists those still to be made. A
 * failure keeps a track out of that list until retry() or another level clears it.
 */
#include "engine/multitrack/track_sounds.h"

#include "engine/media/engine_error.h"

namespace engine {

namespace {

/// "a.working.wav" has "a.working.dereverb_2.cache.wav".
std::filesystem::path reducedFile(std::filesystem::path file, uint8_t level) {
  return file.replace_extension(".dereverb_" + std::to_string(level) + ".cache.wav");
}

}  // namespace

std::shared_ptr<const WavReader> openWhole(const std::filesystem::path& path,
                                           std::optional<uint64_t> frames) {
  try {
    const File file = File::open(path);
    const uint64_t size = file.size();
    WavHeader header;
    if (size <= kWavHeaderBytes || file.read(header.data(), header.size(), 0) < header.size()) return nullptr;
    const uint64_t there = (size - kWavHeaderBytes) / kWorkingFrameBytes;
    // The header has to be exactly the one for the frames that are there, so a file that lost or
    // gained whole frames is refused.
    if (header != makeWavHeader({}, there) || (frames && *frames != there)) return nullptr;
    return std::make_shared<const WavReader>(path);
  } catch (const EngineError&) {
    return nullptr;
  }
}

void TrackSounds::attach(const QString& id, std::shared_ptr<const WavReader> original,
                         std::filesystem::path file) {
  sounds_[id] = {std::move(original), std::move(file), nullptr, 0};
}

void TrackSounds::follow(const TrackList& tracks) {
  std::erase_if(sounds_, [&](const auto& sound) { return findTrack(tracks, sound.first) == nullptr; });
  for (const Track& track : *tracks) {
    const auto found = sounds_.find(track.id);
    if (found == sounds_.end()) continue;
    Sound& sound = found->second;
    // A failure and a reduced file belong to one level, so both go when the level changes.
    if (sound.level != track.reverbLevel) {
      failures_.erase(track.id);
      sound.reduced = nullptr;
    }
    sound.level = track.reverbLevel;
    // Tried again at each call until the file is whole and as long as the original.
    if (sound.level > 0 && !sound.reduced && !failures_.contains(track.id))
      sound.reduced = openWhole(reducedFile(sound.file, sound.level), sound.original->frames());
  }
  // Comes last, since it goes by the sounds left above.
  std::erase_if(failures_, [&](const auto& failure) { return !sounds_.contains(failure.first); });
}

std::shared_ptr<const WavReader> TrackSounds::original(const QString& id) const {
  const auto sound = sounds_.find(id);
  return sound == sounds_.end() ? nullptr : sound->second.original;
}

std::shared_ptr<const WavReader> TrackSounds::heard(const QString& id) const {
  const auto sound = sounds_.find(id);
  if (sound == sounds_.end()) return nullptr;
  return sound->second.reduced ? sound->second.reduced : sound->second.original;
}

// Relies on follow() having run for the same tracks; before that, `reduced` may still be of
// another level.
std::vector<TrackSounds::Pending> TrackSounds::pending(const TrackList& tracks) const {
  std::vector<Pending> pending;
  for (const Track& track : *tracks) {
    const auto sound = sounds_.find(track.id);
    if (sound == sounds_.end() || track.reverbLevel == 0 || sound->second.reduced ||
        failures_.contains(track.id))
      continue;
    pending.push_back({track.id, track.name, track.reverbLevel, sound->second.original,
                       reducedFile(sound->second.file, track.reverbLevel)});
  }
  return pending;
}

void TrackSounds::prune(const TrackList& tracks) const {
  for (const auto& [id, sound] : sounds_) {
    const Track* const track = findTrack(tracks, id);
    // At level 2 the files for 1, 3 and 4 go; at level 0, or without the track, all four. This
    // covers the sounds still attached, so files of a track that follow() has already dropped
    // stay.
    for (uint8_t level = 1; level <= kHighestReverbLevel; ++level) {
      std::error_code ignored;
      if (track == nullptr || track->reverbLevel != level)
        std::filesystem::remove(reducedFile(sound.file, level), ignored);
    }
  }
}

}  // namespace engine
