/*
 * Works out how loud the recorded sound, its background and its thumps are along a range of
 * places. sharesIn() gathers each place where a mark, a level or a line changes, sorts these
 * borders and makes one stretch between each two neighbours. A clip's line carries only the
 * music's factor, which sharesAt() combines with the other levels, while a glide's line already
 * carries finished shares and so goes first. changedBackground() runs the same calculation and
 * keeps the stretches whose background share isn't 0.
 */
#include "engine/edit/sound/part_shares.h"

#include <cmath>

#include "engine/edit/sound/mix.h"

namespace engine {

namespace {

/// Shares that change from point to point.
class Line {
 public:
  // Points have to come in rising order. One that isn't beyond the last is dropped, so the first
  // value given for a place stays and at() never divides by a distance of 0.
  void add(SoundPlace place, const Shares& shares) {
    if (points_.empty() || points_.back().first < place) points_.emplace_back(place, shares);
  }

  const std::vector<std::pair<SoundPlace, Shares>>& points() const { return points_; }
  // Needs at least one point. Before the first and from the last on the value holds; between
  // points at 100 and 200, place 125 is a quarter of the way.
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
    // The clip mustn't be empty: held would stay empty, too, and its front is read below.
    struct Level {
      PlaceRange range;
      float factor;
    };
    std::vector<Level> held;
    const auto hold = [&](PlaceRange range, float decibels) {
      const float factor = factorOf(decibels);
      if (range.start >= range.end) return;
      // Neighbours that are equally loud become one, so no glide is made where nothing changes and
      // the merged length counts for the glides at its ends.
      if (!held.empty() && held.back().factor == factor) {
        held.back().range.end = range.end;
      } else {
        held.push_back({range, factor});
      }
    };
    SoundPlace at = clip.start;
    // What lies between the levels plays at 0 dB, so held covers the clip from end to end without
    // a gap.
    for (const auto& level : levels.music.in(clip)) {
      const PlaceRange own = level.range.within(clip);
      hold({at, own.start}, 0);
      hold(own, level.value);
      at = own.end;
    }
    hold({at, clip.end}, 0);

    // A glide reaches at most a quarter of the shorter neighbour to each side of the border, so
    // the two glides of one level can't meet. Beside a level of 2 seconds the limit is 1 second,
    // half of it before the border and half after; between long levels it is 0.75 seconds each
    // way.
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

/// `music`: how loud a piece is there.
Shares sharesAt(SoundPlace place, const SoundParts& parts, const PartLevels& levels, float music,
                bool isSoft) {
  // Marks are looked up in the recorded sound, which all its copies share; levels are looked up at
  // the place itself, so a copy can have its own.
  const SoundPlace heard = recorded(place);
  // All that is heard here is music, so one factor scales the whole sound, and neither the speech
  // level nor the repair of thumps applies.
  if (parts.wordless.at(heard) != nullptr) return {music};
  const bool isMusic = parts.music.at(heard) != nullptr,
             isSeparated = parts.separatedMusic.at(heard) != nullptr;
  const float speech = factorOf(levels.speechAt(place));
  Shares shares = {speech};
  if (parts.clips.at(heard) != nullptr) {
    // The recorded sound contains the background, which is thus already heard at the speech
    // factor; the share adds only the difference. With speech at 1 and music at 0.25 it is -0.75.
    shares.background = music - speech;
  } else if (levels.separatedNoise.at(heard) != nullptr && (isSeparated || !isMusic)) {
    // Reached only outside the clips, and not where music is marked but not separated: there the
    // background keeps the loudness of the voice.
    shares.background = factorOf(levels.noiseAt(place)) - speech;
  }
  // Music has thumps of its own. Those of a voice are in the background, too.
  if ((levels.repairsPlosives || isSoft) && !isMusic && !isSeparated)
    shares.thumps = -(speech + shares.background);
  // A thumps share, where one was set, cancels what the other two let through: speech 1 and
  // background -0.5 give -0.5.
  return shares;
}

/// Beside a piece of music: slowly at first, as it may go on for a moment.
class GlideLine : public Line {
 public:
  GlideLine(PlaceRange glide, const SoundParts& parts, const PartLevels& levels, bool isSoft) {
    constexpr int kPoints = 5;
    // Asked just outside the glide, at the frame before it and the one after it, to tell on which
    // side music lies.
    const auto isMusic = [&](SoundPlace place) { return parts.clips.at(recorded(place)) != nullptr; };
    const auto shares = [&](SoundPlace place) {
      return sharesAt(place, parts, levels, factorOf(levels.musicAt(place)), isSoft);
    };
    const bool isAfter = isMusic(glide.start - 1), isBefore = isMusic(glide.end);
    // On a side with music the shares come from the music's own nearest frame, so the glide meets
    // it without a jump. On the other side they come from the glide's own edge.
    const Shares from = shares(isAfter ? glide.start - 1 : glide.start);
    const Shares to = shares(isBefore ? glide.end : glide.end - 1);
    // Under a voice that lies between two pieces it plays on, too.
    const bool endsMusic = isAfter && parts.wordless.at(recorded(glide.end)) == nullptr;
    // Six points approximate the curve, with straight lines between them. In a very short glide
    // some fall on the same place, and add() drops the later ones.
    for (int i = 0; i <= kPoints; ++i) {
      const float way = float(i) / kPoints;
      // Music that ends leaves slowly: after a fifth of the glide 0.04 of the way is done. In the
      // other case it is 0.36, and the slow part lies at the end.
      add(glide.start + glide.frames() * uint64_t(i) / kPoints,
          from.towards(to, endsMusic ? way * way : 1 - (1 - way) * (1 - way)));
    }
  }
};

}  // namespace

// std::lerp gives exactly the two ends at 0 and 1, so stretches that share a border meet without
// rounding errors.
Shares Shares::towards(const Shares& other, float way) const {
  return {std::lerp(sound, other.sound, way), std::lerp(background, other.background, way),
          std::lerp(thumps, other.thumps, way)};
}

std::vector<SharesStretch> sharesIn(PlaceRange range, const SoundParts& parts, const PartLevels& levels,
                                    bool isSoft) {
  // How far this copy lies from the recorded sound. Marks are found in the recording and moved by
  // it, so the range has to lie within one copy.
  const SoundPlace copy = range.start - recorded(range.start);
  std::vector<SoundPlace> borders = {range.start, range.end};
  const auto addBorder = [&](SoundPlace border) {
    // The ends of the range are in the list already; a border on them or outside would add nothing
    // or reach too far.
    if (border > range.start && border < range.end) borders.push_back(border);
  };
  for (const auto* const marked :
       {&parts.music, &parts.separatedMusic, &parts.wordless, &levels.separatedNoise}) {
    for (const auto& stretch : marked->in(recorded(range))) {
      addBorder(stretch.range.start + copy);
      addBorder(stretch.range.end + copy);
    }
  }
  // These levels are kept at the copy's own places and need no shift. Those of the music are
  // missing here because the points of the clips' lines bring them in.
  for (const auto* const own : {&levels.noise, &levels.speech}) {
    for (const auto& stretch : own->in(range)) {
      addBorder(stretch.range.start);
      addBorder(stretch.range.end);
    }
  }
  using Lines = std::vector<std::pair<PlaceRange, Line>>;
  const auto linesOf = [&](const MarkedStretches& marked, auto lineOf) {
    Lines lines;
    for (const auto& stretch : marked.in(recorded(range))) {
      const PlaceRange place = {stretch.range.start + copy, stretch.range.end + copy};
      lines.emplace_back(place, lineOf(place));
      // Each point of a line becomes a border, so within a stretch the line is straight and its
      // two ends describe it fully.
      for (const auto& [border, shares] : lines.back().second.points()) addBorder(border);
    }
    return lines;
  };
  const Lines clips = linesOf(parts.clips, [&](PlaceRange clip) { return MusicLine(clip, levels); });
  const Lines glides =
      linesOf(parts.glides, [&](PlaceRange glide) { return GlideLine(glide, parts, levels, isSoft); });
  std::ranges::sort(borders);
  // Several marks may begin or end at one place, and a double border would make an empty stretch.
  // For an empty range one border is left, and the result is empty.
  borders.erase(std::unique(borders.begin(), borders.end()), borders.end());

  std::vector<SharesStretch> stretches;
  for (size_t i = 0; i + 1 < borders.size(); ++i) {
    const PlaceRange between = {borders[i], borders[i + 1]};
    const auto lineIn = [&](const Lines& lines) {
      const auto line = std::ranges::find_if(lines, [&](const auto& line) {
        // The start alone decides: the ends of a line are borders themselves, so a stretch lies
        // wholly inside it or wholly outside.
        return line.first.start <= between.start && between.start < line.first.end;
      });
      return line == lines.end() ? nullptr : &line->second;
    };
    if (const Line* const glide = lineIn(glides)) {
      stretches.push_back({between, glide->at(between.start), glide->at(between.end)});
      continue;
    }
    const Line* const clip = lineIn(clips);
    const auto shares = [&](SoundPlace place) {
      // Both ends use the marks and levels at the start, since the end already belongs to the next
      // stretch. Only the music's factor moves along; outside the clips it is 1.
      return sharesAt(between.start, parts, levels, clip == nullptr ? 1 : clip->at(place).sound, isSoft);
    };
    stretches.push_back({between, shares(between.start), shares(between.end)});
  }
  return stretches;
}

std::vector<PlaceRange> changedBackground(std::span<const PlaceRange> places, const SoundParts& parts,
                                          const PartLevels& levels) {
  std::vector<PlaceRange> changed;
  if (levels.isPlain()) return changed;
  // A share of 0 at both ends is 0 all the way between. Wordless music outside the glides isn't
  // reported, however quiet: its level is in the sound share.
  for (const PlaceRange& place : places)
    for (const auto& [range, from, to] : sharesIn(place, parts, levels))
      if (from.background != 0 || to.background != 0) changed.push_back(range);
  return changed;
}

}  // namespace engine
