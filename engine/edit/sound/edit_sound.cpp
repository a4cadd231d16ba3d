#include "engine/edit/sound/edit_sound.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

namespace engine {

namespace {

/// What stands farther from a stretch than this has no influence on it.
constexpr int64_t kReach = 2 * kFadeFrames;

void scale(float* frame, float factor) {
  frame[0] *= factor;
  frame[1] *= factor;
}

}  // namespace

EditSound::EditSound(Snapshot snapshot)
    : snapshot_(std::move(snapshot)), speakerDb_(snapshot_.material->speakerCount()) {
  for (const auto& [speaker, gain] : mix().speakerDb) speakerDb_[speaker] = gain;
  if (!mix().isSpatial) return;
  const auto placeAt = [](float degrees) {
    const double way = (double(degrees) + 90) / 2 * std::numbers::pi / 180;
    return Loudness{float(std::numbers::sqrt2 * std::cos(way)), float(std::numbers::sqrt2 * std::sin(way)),
                    true};
  };
  speakerPlaces_.resize(speakerDb_.size(), placeAt(0));
  for (const auto& [speaker, angle] : mix().speakerAngles) speakerPlaces_[speaker] = placeAt(angle);
}

HeardSpeaker EditSound::readHeard(int64_t from, size_t frames, float* target) const {
  readSpeech(from, frames, target);
  const auto unit = list().indexAt(uint64_t(from));
  HeardSpeaker heard = {.number = unit ? list()[*unit].speaker : uint16_t(0)};
  for (size_t i = 0; i < frames * kWorkingChannels; ++i)
    heard.level = std::max(heard.level, std::abs(target[i]));
  addMusic(from, frames, target);
  return heard;
}

uint64_t EditSound::frameIn(const TimelineSound& next, uint64_t frame) const {
  const auto* const edit = dynamic_cast<const EditSound*>(&next);
  return edit ? list().placeIn(edit->list(), frame) : TimelineSound::frameIn(next, frame);
}

/// Separated music without a voice belongs to nobody who could sit somewhere.
bool EditSound::isMusic(const Unit& unit) const {
  const PlaceRange sound = soundOf(unit);
  return snapshot_.parts->clips.at(sound.start + sound.frames() / 2) != nullptr;
}

EditSound::Loudness EditSound::loudnessOf(const Unit& unit) const {
  const float gain = factorOf(speakerDb_[unit.speaker] + mix().gainOf(unit));
  if (speakerPlaces_.empty() || unit.is(kImported) || isMusic(unit)) return {gain, gain};
  const Loudness& place = speakerPlaces_[unit.speaker];
  return {place.left * gain, place.right * gain, true};
}

void EditSound::Loudness::apply(float* frame) const {
  if (isPlaced) frame[0] = frame[1] = (frame[0] + frame[1]) / 2;
  frame[0] *= left;
  frame[1] *= right;
}

EditSound::Part EditSound::Part::between(int64_t first, int64_t last) const {
  first = std::clamp(first, from, to);
  return {first, std::clamp(last, first, to), at(first)};
}

EditSound::Part EditSound::heardPart(int64_t from, size_t frames, float* target) const {
  return Part{from, from + int64_t(frames), target}.between(0, int64_t(this->frames()));
}

EditSound::Stretch EditSound::stretch(int64_t from, int64_t to) const {
  const EditList& list = snapshot_.list;
  const uint64_t first = uint64_t(std::max<int64_t>(0, from - kReach));
  const uint64_t last = std::min(uint64_t(to + kReach), list.frames()) - 1;
  Stretch stretch;
  list.forEach(*list.indexAt(first), *list.indexAt(last) + 1, [&](const Unit& unit, uint32_t, uint64_t at) {
    const int64_t frames = unit.heardFrames();
    if (frames == 0) return;
    const int64_t recorded = unit.recordedFrames();
    const Loudness loudness = loudnessOf(unit);
    Run* const before = stretch.runs.empty() ? nullptr : &stretch.runs.back();
    const bool continues = before != nullptr && recorded > 0 && before->source == unit.source &&
                           before->recorded == before->frames &&
                           before->start + uint64_t(before->frames) == unit.start;
    if (continues) {
      before->frames += frames;
      before->recorded += recorded;
    } else {
      stretch.runs.push_back({int64_t(at), frames, unit.source, unit.start, recorded});
    }
    if (!continues || stretch.levels.back().loudness != loudness)
      stretch.levels.push_back({int64_t(at), loudness, !continues});
    if (unit.is(kSilence)) addBreaths(unit, int64_t(at), loudness, stretch.levels);
  });
  return stretch;
}

/// Lowers the breaths in a silence. The way back up ends with the breath: what follows is untouched.
void EditSound::addBreaths(const Unit& unit, int64_t at, const Loudness& loudness,
                           std::vector<Level>& levels) const {
  for (const Breath& breath : breathsIn(*snapshot_.breaths, unit)) {
    const float gainDb = mix().breaths->gainOf(unit.source, breath);
    if (gainDb == 0) continue;
    const int64_t from = at + int64_t(std::max(breath.start, unit.start)) - unit.start;
    const int64_t to = at + int64_t(std::min(breath.end, unit.start + unit.recordedFrames())) - unit.start;
    if (to - from <= 2 * kFadeFrames) continue;
    const float factor = factorOf(gainDb);
    const Loudness lower = {loudness.left * factor, loudness.right * factor, loudness.isPlaced};
    if (levels.back().at == from) {
      levels.back().loudness = lower;
    } else {
      levels.push_back({from, lower, false});
    }
    levels.push_back({to - kFadeFrames, loudness, false});
  }
}

void EditSound::readSpeech(int64_t from, size_t frames, float* target) const {
  std::fill_n(target, frames * kWorkingChannels, 0.0f);
  const Part part = heardPart(from, frames, target);
  if (part.from == part.to) return;
  const Stretch heard = stretch(part.from, part.to);
  for (const Run& run : heard.runs) readRun(run, part.between(run.at, run.soundEnd()));
  applyLevels(heard.levels, part);
}

void EditSound::readRun(const Run& run, const Part& part) const {
  const auto& sound = snapshot_.material->source(run.source).sound;
  if (part.from == part.to || !sound) return;
  const uint64_t start = run.start + uint64_t(part.from - run.at);
  sound->readSamples(part.samples, start, size_t(part.to - part.from));
  if (!mix().levels.isPlain()) levelParts(placeIn(run.source, start), part);

  // Where the recording itself begins or ends at the edit's edge, it stays as it is.
  const int64_t fade = std::min(kFadeFrames, run.recorded / 2);
  if (run.at > 0 || run.start > 0) {
    fadeIn(part, run.at, fade);
  }
  if (run.soundEnd() < int64_t(frames()) || run.start + uint64_t(run.recorded) < sound->frames()) {
    fadeOut(part, run.soundEnd(), fade);
  }
}

EditSound::Shares EditSound::sharesAt(SoundPlace place) const {
  const SoundParts& parts = *snapshot_.parts;
  const PartLevels& levels = mix().levels;
  if (parts.clips.at(place) != nullptr) return {factorOf(levels.musicAt(place))};
  const float speech = factorOf(levels.speechAt(place));
  Shares shares = {speech};
  if (parts.noise.at(place) != nullptr) shares.noise = factorOf(levels.noiseAt(place)) - speech;
  // Music has thumps of its own.
  const bool isMusic = parts.music.at(place) != nullptr || parts.separatedMusic.at(place) != nullptr;
  if (levels.repairsPlosives && !isMusic) shares.thumps = -speech;
  return shares;
}

/// Gives the separated parts of a stretch of sound their levels. Where these change they glide.
void EditSound::levelParts(SoundPlace start, const Part& part) const {
  const auto count = uint64_t(part.to - part.from);
  const SoundPlace end = start + count;
  const SoundPlace sound = placeIn(sourceOf(start), 0);
  const PlaceRange around = {std::max(sound + kFadeFrames, start) - kFadeFrames, end + kFadeFrames};
  std::vector<SoundPlace> borders = {around.start, around.end};
  const auto addBorders = [&](const auto& stretches) {
    for (const auto& stretch : stretches.in(around)) {
      for (const SoundPlace border : {stretch.range.start, stretch.range.end})
        if (border > around.start && border < around.end) borders.push_back(border);
    }
  };
  const SoundParts& parts = *snapshot_.parts;
  for (const auto* const marked : {&parts.music, &parts.separatedMusic, &parts.clips, &parts.noise})
    addBorders(*marked);
  for (const auto* const own : {&mix().levels.noise, &mix().levels.music, &mix().levels.speech})
    addBorders(*own);
  std::ranges::sort(borders);
  borders.erase(std::unique(borders.begin(), borders.end()), borders.end());

  struct Piece {
    SoundPlace start = 0, glideEnd = 0, end = 0;
    Shares before, shares;
  };
  std::vector<Piece> pieces;
  bool hasNoise = false, hasThumps = false;
  for (size_t i = 0; i + 1 < borders.size(); ++i) {
    const Shares shares = sharesAt(borders[i]);
    const Shares before = pieces.empty() ? shares : pieces.back().shares;
    const SoundPlace glideEnd =
        before == shares ? borders[i] : std::min(borders[i] + kFadeFrames, borders[i + 1]);
    pieces.push_back({borders[i], glideEnd, borders[i + 1], before, shares});
    hasNoise |= shares.noise != 0;
    hasThumps |= shares.thumps != 0;
  }
  const auto layerOf = [&](const std::map<uint32_t, Layer>& layers, bool isNeeded) {
    std::vector<float> samples;
    const auto layer = layers.find(sourceOf(start));
    if (!isNeeded || layer == layers.end()) return samples;
    samples.resize(count * kWorkingChannels);
    layer->second.read(samples.data(), start - sound, count);
    return samples;
  };
  static const Layers kNone;
  const Layers& layers = snapshot_.layers ? *snapshot_.layers : kNone;
  const std::vector<float> noise = layerOf(layers.noise, hasNoise);
  const std::vector<float> thumps = layerOf(layers.thumps, hasThumps);

  const auto apply = [&](SoundPlace place, const Shares& shares) {
    for (size_t i = (place - start) * kWorkingChannels; i < (place - start + 1) * kWorkingChannels; ++i) {
      float sample = part.samples[i] * shares.sound;
      if (!noise.empty()) sample += noise[i] * shares.noise;
      if (!thumps.empty()) sample += thumps[i] * shares.thumps;
      part.samples[i] = sample;
    }
  };
  for (const Piece& piece : pieces) {
    const PlaceRange glide = PlaceRange{piece.start, piece.glideEnd}.within({start, end});
    for (SoundPlace place = glide.start; place < glide.end; ++place) {
      const float way = (float(place - piece.start) + 0.5f) / float(piece.glideEnd - piece.start);
      apply(place, {std::lerp(piece.before.sound, piece.shares.sound, way),
                    std::lerp(piece.before.noise, piece.shares.noise, way),
                    std::lerp(piece.before.thumps, piece.shares.thumps, way)});
    }
    if (piece.shares == Shares()) continue;
    const PlaceRange rest = PlaceRange{piece.glideEnd, piece.end}.within({start, end});
    for (SoundPlace place = rest.start; place < rest.end; ++place) apply(place, piece.shares);
  }
}

void EditSound::fadeIn(const Part& part, int64_t start, int64_t frames) {
  const Part faded = part.between(start, start + frames);
  for (int64_t i = faded.from; i < faded.to; ++i)
    scale(faded.at(i), (float(i - start) + 0.5f) / float(frames));
}

void EditSound::fadeOut(const Part& part, int64_t end, int64_t frames) {
  const Part faded = part.between(end - frames, end);
  for (int64_t i = faded.from; i < faded.to; ++i) scale(faded.at(i), (float(end - i) - 0.5f) / float(frames));
}

void EditSound::applyLevels(const std::vector<Level>& levels, const Part& part) {
  for (size_t i = 0; i < levels.size(); ++i) {
    const Level& level = levels[i];
    const int64_t end = i + 1 < levels.size() ? levels[i + 1].at : std::numeric_limits<int64_t>::max();
    const int64_t glideEnd = level.isSeam ? level.at : std::min(level.at + kFadeFrames, end);
    const Part glide = part.between(level.at, glideEnd);
    for (int64_t frame = glide.from; frame < glide.to; ++frame) {
      const float way = (float(frame - level.at) + 0.5f) / float(glideEnd - level.at);
      float* const samples = glide.at(frame);
      float before[2] = {samples[0], samples[1]};
      levels[i - 1].loudness.apply(before);
      level.loudness.apply(samples);
      samples[0] = std::lerp(before[0], samples[0], way);
      samples[1] = std::lerp(before[1], samples[1], way);
    }
    const Part rest = part.between(glideEnd, end);
    if (level.loudness == Loudness()) continue;
    for (int64_t frame = rest.from; frame < rest.to; ++frame) level.loudness.apply(rest.at(frame));
  }
}

void EditSound::addMusic(int64_t from, size_t frames, float* target) const {
  const Part heard = heardPart(from, frames, target);
  std::vector<float> samples;
  for (const MusicClip& clip : snapshot_.mix->music) {
    const auto start = int64_t(frameAt(clip.timelineStart));
    const auto end = int64_t(std::min(uint64_t(start) + frameAt(clip.seconds()), this->frames()));
    const auto sourceStart = int64_t(frameAt(clip.sourceIn));
    const Part part = heard.between(start, end);
    const auto& sound = snapshot_.material->source(clip.source).sound;
    if (part.from == part.to || !sound) continue;
    samples.resize(size_t(part.to - part.from) * kWorkingChannels);
    sound->readSamples(samples.data(), uint64_t(sourceStart + part.from - start),
                       size_t(part.to - part.from));
    const Part music = {part.from, part.to, samples.data()};
    const int64_t fade = std::min(kFadeFrames, (end - start) / 2);
    if (sourceStart > 0) fadeIn(music, start, fade);
    if (uint64_t(sourceStart + end - start) < sound->frames()) fadeOut(music, end, fade);
    const float gain = factorOf(clip.gainDb);
    for (size_t i = 0; i < samples.size(); ++i) part.samples[i] += samples[i] * gain;
  }
}

}  // namespace engine
