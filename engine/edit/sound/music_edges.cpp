#include "engine/edit/sound/music_edges.h"

#include <algorithm>

#include "engine/edit/material.h"
#include "engine/edit/sound/part_shares.h"

namespace engine {

namespace {

constexpr int64_t kSecond = kWorkingRate;
constexpr int64_t kShortestGlide = 3 * kSecond / 10;  ///< less is heard as a jump
constexpr int64_t kLongestGlide = kSecond;

/// Where a piece of music begins or ends. Distances are frames from there, away from the music.
class MusicEdge {
 public:
  MusicEdge(SoundPlace place, bool isStart, const Source& source)
      : place_(place), isStart_(isStart), source_(source), sound_(placeIn(sourceOf(place), 0)) {}

  SoundPlace at(int64_t distance) const { return place_ + uint64_t(isStart_ ? -distance : distance); }
  PlaceRange between(int64_t from, int64_t to) const {
    return isStart_ ? PlaceRange{at(to), at(from)} : PlaceRange{at(from), at(to)};
  }
  /// Up to the recording's own start or end.
  int64_t room() const { return int64_t(isStart_ ? place_ - sound_ : sound_ + source_.frames - place_); }

  /// How far it is to the next voice, unless that is farther than any glide. The text may lack a word behind
  /// a pause, or end it too early.
  int64_t voice(const MarkedStretches& spoken) const {
    constexpr int64_t kFadingWord = kSecond / 5;
    const PlaceRange wordless =
        spoken.gapAt(isStart_ ? place_ - 1 : place_, {sound_, sound_ + source_.frames});
    const int64_t silent = int64_t(isStart_ ? place_ - wordless.start : wordless.end - place_);
    const int64_t word = silent == room() ? kLongestGlide : silent - (isStart_ ? kFadingWord : 0);
    return std::min(std::max<int64_t>(0, word), soundAfterPause());
  }

 private:
  int64_t soundAfterPause() const {
    constexpr float kQuiet = 0.003f;  // of the music's power: 25 dB less
    constexpr int64_t kShortestPause = 3 * kSecond / 20;
    constexpr int64_t kDoubt = kSecond / 5;  // The end of a word may have been taken for music.
    if (!source_.sound) return kLongestGlide;
    const int64_t inside = std::min(3 * kSecond, int64_t(source_.frames) - room());
    float loudest = 0;
    int64_t quiet = 0;
    for (int64_t distance = -inside; distance + kWindow <= std::min(room(), kLongestGlide);
         distance += kWindow) {
      const float power = powerAt(distance);
      if (distance < 0) loudest = std::max(loudest, power);
      if (power < kQuiet * loudest) {
        quiet += kWindow;
      } else if (distance >= -kDoubt && quiet >= kShortestPause) {
        return distance;
      } else {
        quiet = 0;
      }
    }
    return kLongestGlide;
  }
  static constexpr int64_t kWindow = kSecond / 50;
  float powerAt(int64_t distance) const {
    float samples[kWindow * kWorkingChannels], sum = 0;
    source_.sound->readSamples(samples, between(distance, distance + kWindow).start - sound_, kWindow);
    for (const float sample : samples) sum += sample * sample;
    return sum;
  }

  const SoundPlace place_;
  const bool isStart_;
  const Source& source_;
  const SoundPlace sound_;
};

}  // namespace

void layMusicEdges(SoundParts& parts, const EditList& recording, const Material& material) {
  const MarkedStretches spoken = spokenIn(recording, material);
  const MarkedStretches wordless = parts.wordless;
  for (const auto& music : wordless.all()) {
    for (const bool isStart : {true, false}) {
      const SoundPlace place = isStart ? music.range.start : music.range.end;
      const MusicEdge edge(place, isStart, material.source(sourceOf(music.range.start)));
      if (edge.room() == 0 || !parts.glides.in({place - 1, place + 1}).empty()) continue;
      const int64_t voice = edge.voice(spoken);
      if (voice > edge.room()) {
        parts.wordless.set(edge.between(0, edge.room()), {});
      } else {
        const int64_t from = std::min<int64_t>(0, voice - kShortestGlide);
        parts.wordless.clear(edge.between(from, 0));
        parts.glides.set(edge.between(from, std::min(voice, kLongestGlide)), {});
      }
    }
  }
  for (const auto& music : parts.wordless.all()) parts.glides.clear(music.range);
  joinMusic(parts, material);
}

void joinMusic(SoundParts& parts, const Material& material) {
  constexpr uint64_t kShortest = 2 * kSecond;  // Less may be the end of what plays by itself.
  // Soft music isn't heard all the time while somebody speaks: so much of it may be lost at an end of the
  // sound, and between two pieces.
  constexpr uint64_t kLostAtEnd = 12 * kSecond, kLostBetween = 20 * kSecond;
  const auto soundOf = [&](const PlaceRange& part) {
    const uint32_t source = sourceOf(part.start);
    return PlaceRange{placeIn(source, 0), placeIn(source, material.source(source).frames)};
  };
  const auto isLost = [&](SoundPlace from, SoundPlace to, uint64_t most) {
    return to - from <= most && parts.wordless.in({from, to}).empty();
  };
  // Whether music certainly plays before and behind it.
  const auto isInMusic = [&](const PlaceRange& part) {
    const PlaceRange piece = parts.separatedMusic.in(part).front().range, sound = soundOf(part);
    return (part.start == sound.start || !parts.wordless.in({piece.start, part.start}).empty()) &&
           (part.end == sound.end || !parts.wordless.in({part.end, piece.end}).empty());
  };
  std::vector<PlaceRange> music, spokenOver;
  for (const auto& piece : parts.separatedMusic.all()) music.push_back(piece.range);
  for (PlaceRange part : outside(outside(music, parts.wordless), parts.glides)) {
    if (part.frames() < kShortest && !isInMusic(part)) continue;
    const PlaceRange sound = soundOf(part);
    if (isLost(sound.start, part.start, kLostAtEnd)) part.start = sound.start;
    if (isLost(part.end, sound.end, kLostAtEnd)) part.end = sound.end;
    if (!spokenOver.empty() && soundOf(spokenOver.back()) == sound &&
        isLost(spokenOver.back().end, part.start, kLostBetween)) {
      spokenOver.back().end = part.end;
    } else {
      spokenOver.push_back(part);
    }
  }

  parts.clips = parts.wordless;
  for (const PlaceRange& part : spokenOver) {
    parts.clips.set(part, {});
    parts.glides.clear(part);
  }
  for (const PlaceRange& part : spokenOver) {
    const PlaceRange sound = soundOf(part);
    for (const bool isStart : {true, false}) {
      const SoundPlace place = isStart ? part.start : part.end, beside = isStart ? place - 1 : place;
      if (place == (isStart ? sound.start : sound.end)) continue;
      const auto glides = parts.glides.in({beside, beside + 1});
      if (glides.empty()) {
        const uint64_t glide =
            std::min(kMusicGlide, parts.clips.gapAt(beside, parts.glides.gapAt(beside, sound)).frames());
        parts.glides.set(isStart ? PlaceRange{place - glide, place} : PlaceRange{place, place + glide}, {});
      } else if (const PlaceRange glide = glides.front().range;
                 parts.wordless.at(isStart ? glide.start - 1 : glide.end) != nullptr) {
        parts.clips.set(glide, {});
      }
    }
  }
}

}  // namespace engine
