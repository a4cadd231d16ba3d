/*
 * Works out gains and keeps added music in its place on the timeline. When an edit replaces the
 * list, followWords lets each clip follow its anchors in order of start, then pushes it behind
 * music that was over before it. A clip that is moved by hand through moveTo loses its anchors,
 * and the next follow takes a new one from the list before that edit.
 */
#include "engine/edit/sound/mix.h"

#include <algorithm>
#include <cmath>

#include "bridge/wire/engine_failures.h"
#include "engine/media/engine_error.h"

namespace engine {

// 20 dB give 10 and -20 dB give 0.1. 0 dB skips the power, so the factor is exactly 1.
float factorOf(float decibels) { return decibels == 0 ? 1 : std::pow(10.0f, decibels / 20); }

void failWithoutClip(const QString& id) { throw EngineError(clipNotFound(id).toStdString()); }

PlaceRange WordLevels::placeOf(Unit unit) {
  unit.source = soundNumber(unit.source);
  return soundOf(unit);
}

float WordLevels::gainOf(const Unit& unit) const {
  for (const Unit& piece : unit.sounds()) {
    const PlaceRange sound = placeOf(piece);
    // The middle of a piece decides, so a stretch that only touches its edge doesn't count. The
    // first piece with a gain speaks for the whole word.
    if (const float* const gain = gains.at(sound.start + sound.frames() / 2)) return *gain;
  }
  return 0;
}

void MusicClip::moveTo(double start) {
  if (start == timelineStart) return;
  timelineStart = start;
  anchors.clear();
}

/// What is heard so far into a word. 0: nothing of it.
static SoundPlace soundAt(const Unit& word, int64_t frames) {
  SoundPlace sound = 0;
  word.forEachPart([&](const Unit& part, uint32_t offset) {
    // A clip that begins before the word comes with negative frames: no part matches, and the
    // place stays 0. Parts without a source have no place to give.
    if (part.source != 0 && frames >= offset && frames < int64_t(offset) + part.frames)
      sound = placeAt(part, uint64_t(frames - offset));
  });
  return sound;
}

/// How far into a word a place of its sound is heard, or what follows it where that was cut out.
static int64_t framesInto(const Unit& word, SoundPlace sound) {
  int64_t frames = word.frames;
  SoundPlace nearest = UINT64_MAX;
  word.forEachPart([&](const Unit& part, uint32_t offset) {
    const PlaceRange range = soundOf(part);
    const SoundPlace place = std::max(range.start, sound);
    // Of the parts that end behind the place, the one that goes on soonest counts. With sound 0 to
    // 100 and 200 to 300 left, place 150 leads to the start of the second part; with nothing left
    // behind it, to the end of the word.
    if (part.source == 0 || range.end <= sound || place >= nearest) return;
    nearest = place;
    frames = int64_t(offset + framesTo(part, place));
  });
  return frames;
}

static std::optional<MusicClip::Anchor> anchorOf(const MusicClip& clip, const EditList& list) {
  if (list.isEmpty()) return std::nullopt;
  const uint64_t start = frameAt(clip.timelineStart), end = frameAt(clip.timelineEnd());
  const uint32_t first = list.indexAt(start).value_or(list.size() - 1);
  uint32_t unit = first;
  const auto isWord = [&] { return !list[unit].is(kSilence) && list[unit].heardFrames() > 0; };
  while (unit < list.size() && !isWord()) ++unit;
  // No word begins before the clip is over, so it holds on to the unit at its start, even a pause,
  // or to the last unit when it begins behind the list.
  if (unit == list.size() || list.frameOf(unit) >= end) unit = first;
  // Negative when the word begins under the clip: a clip at 1000 and a word at 1500 give -500.
  const int64_t frames = int64_t(start) - int64_t(list.frameOf(unit));
  return MusicClip::Anchor{list[unit].id, frames, isWord() ? soundAt(list[unit], frames) : 0};
}

void MusicClip::follow(const EditList& before, const EditList& next) {
  if (anchors.empty()) {
    if (const auto anchor = anchorOf(*this, before)) anchors = {*anchor};
  }
  const auto put = [this](int64_t frame) {
    // Compared in frames, so that a clip that stays isn't changed by the way through seconds.
    if (frame != int64_t(frameAt(timelineStart)))
      timelineStart = secondsOf(uint64_t(std::max<int64_t>(0, frame)));
  };
  for (size_t i = 0; i < anchors.size(); ++i) {
    const auto unit = next.indexOf(anchors[i].unit);
    if (!unit || next[*unit].is(kPendingDelete)) continue;
    // The anchors behind this one only stood in while it was gone.
    anchors.resize(i + 1);
    const auto& [id, frames, sound] = anchors[i];
    return put(int64_t(next.frameOf(*unit)) + (sound != 0 ? framesInto(next[*unit], sound) : frames));
  }
  // No anchor is left, so the old moment is carried over to the new list. The new anchor goes
  // behind the others, which lead again if their words come back; it is taken after the move, as
  // it depends on the new start.
  put(int64_t(before.placeIn(next, frameAt(timelineStart))));
  if (const auto anchor = anchorOf(*this, next)) anchors.push_back(*anchor);
}

void followWords(std::vector<MusicClip>& music, const EditList& before, const EditList& next) {
  constexpr uint64_t kTouching = kFramesPerMillisecond;
  struct Place {
    uint64_t start, end;
    MusicClip* clip;
  };
  // Starts and ends from before the edit, since the loop below changes the clips one after the
  // other.
  std::vector<Place> places;
  for (MusicClip& clip : music) places.push_back({frameAt(clip.timelineStart), clip.endFrame(), &clip});
  std::ranges::sort(places, {}, [](const Place& place) { return std::pair(place.start, place.clip); });
  for (size_t i = 0; i < places.size(); ++i) {
    MusicClip& clip = *places[i].clip;
    clip.follow(before, next);
    uint64_t start = frameAt(clip.timelineStart);
    for (const Place& earlier : std::span(places).first(i))
      if (earlier.end <= places[i].start + kTouching && earlier.clip->endFrame() > start + kTouching)
        start = earlier.clip->endFrame();
    // Set directly, not through moveTo: the anchors stay, and the clip can return to its word once
    // there is room.
    if (start != frameAt(clip.timelineStart)) clip.timelineStart = secondsOf(start);
  }
}

uint64_t Mix::framesWith(const EditList& list) const {
  uint64_t frames = list.frames();
  for (const MusicClip& clip : music) frames = std::max(frames, clip.endFrame());
  return frames;
}

const MusicClip& Mix::clip(const QString& id) const {
  const auto clip = std::ranges::find(music, id, &MusicClip::id);
  if (clip == music.end()) failWithoutClip(id);
  return *clip;
}

void Mix::addMusic(MusicClip clip) {
  std::vector<MusicClip*> others;
  for (MusicClip& other : music) others.push_back(&other);
  std::ranges::sort(others, {}, &MusicClip::timelineStart);
  // In order of start, so one pass is enough: with music at 0 to 10 s and 8 to 15 s, a clip at 5 s
  // goes to 10 s and then to 15 s.
  for (const MusicClip* const other : others)
    if (other->timelineStart < clip.timelineStart && clip.timelineStart < other->timelineEnd())
      clip.moveTo(other->timelineEnd());
  double end = clip.timelineEnd();
  for (MusicClip* const other : others) {
    if (other->timelineStart < clip.timelineStart || other->timelineStart >= end) continue;
    // Each one that is moved pushes the end further: behind a clip from 5 to 9 s, music at 6 to 8
    // s goes to 9 s, and the next at 8.5 s goes to 11 s.
    other->moveTo(end);
    end = other->timelineEnd();
  }
  // Only now, because the vector may move its elements when it grows, and the pointers above would
  // dangle.
  music.push_back(std::move(clip));
}

}  // namespace engine
