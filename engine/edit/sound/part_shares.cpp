#include "engine/edit/sound/part_shares.h"

#include <cmath>

#include "engine/edit/sound/mix.h"

namespace engine {

namespace {

/// Shares that change from point to point.
class Line {
 public:
  void add(SoundPlace place, const Shares& shares) {
    if (points_.empty() || points_.back().first < place) points_.emplace_back(place, shares);
  }

  const std::vector<std::pair<SoundPlace, Shares>>& points() const { return points_; }
  Shares at(SoundPlace place) const {
    const auto next = std::ranges::upper_bound(points_, place, {}, &std::pair<SoundPlace, Shares>::first);
    if (next == points_.begin()) return points_.front().second;
    if (next == points_.end()) return points_.back().second;
    const auto& [from, before] = *std::prev(next);
    return before.towards(next->second, float(place - from) / float(next->first - from));
  }

 private:
  std::vector<std::pair<SoundPlace, Shares>> points_;
};

/// How loud the music of a clip is.
class MusicLine : public Line {
 public:
  /// `clip` lies in the sound that has the levels.
  MusicLine(PlaceRange clip, const PartLevels& levels) {
    struct Level {
      PlaceRange range;
      float factor;
    };
    std::vector<Level> held;
    const auto hold = [&](PlaceRange range, float decibels) {
      const float factor = factorOf(decibels);
      if (range.start >= range.end) return;
      if (!held.empty() && held.back().factor == factor) {
        held.back().range.end = range.end;
      } else {
        held.push_back({range, factor});
      }
    };
    SoundPlace at = clip.start;
    for (const auto& level : levels.music.in(clip)) {
      const PlaceRange own = level.range.within(clip);
      hold({at, own.start}, 0);
      hold(own, level.value);
      at = own.end;
    }
    hold({at, clip.end}, 0);

    const auto glideOf = [](const Level& level) { return std::min(kMusicGlide, level.range.frames() / 2); };
    add(clip.start, {held.front().factor});
    for (size_t i = 1; i < held.size(); ++i) {
      const uint64_t half = std::min(glideOf(held[i - 1]), glideOf(held[i])) / 2;
      add(held[i].range.start - half, {held[i - 1].factor});
      add(held[i].range.start + half, {held[i].factor});
    }
    add(clip.end, {held.back().factor});
  }
};

Shares sharesAt(SoundPlace place, const SoundParts& parts, const PartLevels& levels, bool isSoft) {
  const SoundPlace heard = recorded(place);
  const float speech = factorOf(levels.speechAt(place));
  Shares shares = {speech};
  if (parts.noise.at(heard) != nullptr) shares.noise = factorOf(levels.noiseAt(place)) - speech;
  // Music has thumps of its own.
  const bool isMusic = parts.music.at(heard) != nullptr || parts.separatedMusic.at(heard) != nullptr;
  if ((levels.repairsPlosives || isSoft) && !isMusic) shares.thumps = -speech;
  return shares;
}

/// Beside a clip: slowly at first, as the music may go on for a moment.
class GlideLine : public Line {
 public:
  GlideLine(PlaceRange glide, const SoundParts& parts, const PartLevels& levels, bool isSoft) {
    constexpr int kPoints = 5;
    const auto isMusic = [&](SoundPlace place) { return parts.clips.at(recorded(place)) != nullptr; };
    const bool isAfter = isMusic(glide.start - 1), isBefore = isMusic(glide.end);
    const Shares from = isAfter ? Shares{factorOf(levels.musicAt(glide.start - 1))}
                                : sharesAt(glide.start, parts, levels, isSoft);
    const Shares to = isBefore ? Shares{factorOf(levels.musicAt(glide.end))}
                               : sharesAt(glide.end - 1, parts, levels, isSoft);
    for (int i = 0; i <= kPoints; ++i) {
      const float way = float(i) / kPoints;
      add(glide.start + glide.frames() * uint64_t(i) / kPoints,
          from.towards(to, isBefore ? 1 - (1 - way) * (1 - way) : way * way));
    }
  }
};

}  // namespace

Shares Shares::towards(const Shares& other, float way) const {
  return {std::lerp(sound, other.sound, way), std::lerp(noise, other.noise, way),
          std::lerp(thumps, other.thumps, way)};
}

std::vector<SharesStretch> sharesIn(PlaceRange range, const SoundParts& parts, const PartLevels& levels,
                                    bool isSoft) {
  const SoundPlace copy = range.start - recorded(range.start);
  std::vector<SoundPlace> borders = {range.start, range.end};
  const auto addBorder = [&](SoundPlace border) {
    if (border > range.start && border < range.end) borders.push_back(border);
  };
  for (const auto* const marked : {&parts.music, &parts.separatedMusic, &parts.clips, &parts.noise}) {
    for (const auto& stretch : marked->in(recorded(range))) {
      addBorder(stretch.range.start + copy);
      addBorder(stretch.range.end + copy);
    }
  }
  for (const auto* const own : {&levels.noise, &levels.speech}) {
    for (const auto& stretch : own->in(range)) {
      addBorder(stretch.range.start);
      addBorder(stretch.range.end);
    }
  }
  std::vector<std::pair<PlaceRange, Line>> lines;
  const auto addLines = [&](const MarkedStretches& marked, auto lineOf) {
    for (const auto& stretch : marked.in(recorded(range))) {
      const PlaceRange place = {stretch.range.start + copy, stretch.range.end + copy};
      lines.emplace_back(place, lineOf(place));
      for (const auto& [border, shares] : lines.back().second.points()) addBorder(border);
    }
  };
  addLines(parts.clips, [&](PlaceRange clip) { return MusicLine(clip, levels); });
  addLines(parts.glides, [&](PlaceRange glide) { return GlideLine(glide, parts, levels, isSoft); });
  std::ranges::sort(borders);
  borders.erase(std::unique(borders.begin(), borders.end()), borders.end());

  std::vector<SharesStretch> stretches;
  for (size_t i = 0; i + 1 < borders.size(); ++i) {
    const PlaceRange between = {borders[i], borders[i + 1]};
    const auto line = std::ranges::find_if(lines, [&](const auto& line) {
      return line.first.start <= between.start && between.start < line.first.end;
    });
    if (line != lines.end()) {
      stretches.push_back({between, line->second.at(between.start), line->second.at(between.end)});
    } else {
      const Shares shares = sharesAt(between.start, parts, levels, isSoft);
      stretches.push_back({between, shares, shares});
    }
  }
  return stretches;
}

}  // namespace engine
