/*
 * Turns a snapshot of an edit into stereo samples. A read of speech goes through stretch(), which
 * condenses the units near the wanted frames into runs, sources and levels; then the runs write
 * their sound, lengthened pauses get their room, and the levels are applied over the whole. Added
 * music comes last, so that speakers' levels do not reach it. Places are counted in frames of the
 * edit and not of the block, which is why a block sounds the same however the reads are divided.
 * The constructor fills the tables by speaker; the other methods leave the members as they are.
 */
#include "engine/edit/sound/edit_sound.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

#include "engine/edit/sound/folded_voice.h"
#include "engine/edit/sound/room.h"

namespace engine {

// frames_ and speakerDb_ are taken from snapshot_ and not from the argument, which has been moved
// from by then, so snapshot_ must stay declared before them. Speakers that the mix does not name
// keep 0 dB.
EditSound::EditSound(Snapshot snapshot)
    : snapshot_(std::move(snapshot)),
      frames_(snapshot_.frames()),
      speakerDb_(snapshot_.material->speakerCount()),
      reach_(2 * kFadeFrames + kPauseGlide) {
  for (const auto& [speaker, gain] : mix().speakerDb) speakerDb_[speaker] = gain;
  // speakerPlaces_ stays empty then, which voiceOf takes as the sign to fold nobody.
  if (!mix().isSpatial) return;
  // In the middle everybody stays as they were recorded.
  speakerPlaces_.resize(speakerDb_.size());
  for (const auto& [speaker, degrees] : mix().speakerAngles) {
    // The entry keeps its default, a gain of 1 on both sides without folding, so the voice keeps
    // its two channels.
    if (degrees == 0) continue;
    // Maps -90 to 90 degrees onto a quarter of a circle, where the squares of cosine and sine add
    // up to 1, so the power does not depend on the angle. 45 degrees become 67.5, and with the
    // root of 2 the sides get 0.54 and 1.31 times the folded gain.
    const double way = (double(degrees) + 90) / 2 * std::numbers::pi / 180;
    const double gain = std::numbers::sqrt2 * foldedGain(snapshot_, speaker);
    speakerPlaces_[speaker] = {float(gain * std::cos(way)), float(gain * std::sin(way)), true};
  }
}

// The level is measured after the speech and before the added music, so clips do not make a
// speaker seem louder. The number belongs to the unit at the first frame and stands for the whole
// block; 0 means that no voice is there.
HeardSpeaker EditSound::readHeard(int64_t from, size_t frames, float* target) const {
  readSpeech(from, frames, target);
  const auto unit = list().indexAt(uint64_t(from));
  const bool isVoice = unit && !isMusicClip(list()[*unit], *snapshot_.parts);
  HeardSpeaker heard = {.number = isVoice ? list()[*unit].speaker : uint16_t(0)};
  for (size_t i = 0; i < frames * kWorkingChannels; ++i)
    heard.level = std::max(heard.level, std::abs(target[i]));
  addMusic(from, frames, target);
  return heard;
}

// Only another EditSound has a list in which the units can be found again. The result is capped at
// the end of that edit, which may be shorter than this one.
uint64_t EditSound::frameIn(const TimelineSound& next, uint64_t frame) const {
  const auto* const edit = dynamic_cast<const EditSound*>(&next);
  if (edit == nullptr) return TimelineSound::frameIn(next, frame);
  return std::min(list().placeIn(edit->list(), frame), edit->frames());
}

// The decibels are added before they become a factor, so -20 for the speaker and 6 for the unit
// make -14. Imported units take the speaker's level but no place.
EditSound::Loudness EditSound::voiceOf(const Unit& unit, float gainDb) const {
  const float gain = factorOf(speakerDb_[unit.speaker] + gainDb);
  if (speakerPlaces_.empty() || unit.is(kImported)) return {gain, gain};
  const Loudness& place = speakerPlaces_[unit.speaker];
  return {place.left * gain, place.right * gain, place.isPlaced};
}

void EditSound::Loudness::apply(float* frame) const {
  // Folding has to come before the gains: the mean of two sides that already had theirs would be
  // the same on both, and the place would be lost.
  if (isPlaced) frame[0] = frame[1] = (frame[0] + frame[1]) / 2;
  frame[0] *= left;
  frame[1] *= right;
}

// Needs a part that is not empty and lies within the edit, as readSpeech makes sure. It looks
// reach_ frames beyond both ends, because a glide or a fade that is heard in the part may belong
// to a unit outside it.
EditSound::Stretch EditSound::stretch(int64_t from, int64_t to) const {
  const EditList& list = snapshot_.list;
  const uint64_t first = uint64_t(std::max<int64_t>(0, from - reach_));
  const uint64_t last = std::min(uint64_t(to + reach_), list.frames()) - 1;
  Stretch stretch;
  Heard previous;
  const auto add = [&](const Heard& heard) {
    const Unit& unit = heard.unit;
    const int64_t frames = unit.frames, recorded = unit.recordedFrames();
    // Points into the vector, so it may be used only until the push_back below.
    Run* const before = stretch.runs.empty() ? nullptr : &stretch.runs.back();
    // A run goes on if the next unit starts at the very frame of the same sound, at the same pace,
    // where the run stops. After 12000 frames from 0, a unit that starts at 12000 continues it and
    // one that starts at 24000 does not. A run that already ends in room is closed.
    const bool continues = before != nullptr && recorded > 0 && before->sound == soundNumber(unit.source) &&
                           before->pace == unit.pace() && before->recorded == before->frames &&
                           before->start + uint64_t(before->frames) == unit.start;
    if (continues) {
      before->frames += frames;
      before->recorded += recorded;
      addChange(previous, heard, stretch.levels);
    } else {
      stretch.runs.push_back({heard.at, frames, soundNumber(unit.source), unit.pace(), unit.start, recorded});
      // The first level of a run is a seam: the fades of readRun do the work there. It also means
      // that the first level of a stretch has no glide, for which applyLevels would need one
      // before it.
      stretch.levels.push_back({heard.at, heard.loudness, true});
    }
    if (recorded < frames) stretch.runs.back().pause = unit;
    // The order of the tests matters: the first unit finds no source to compare with, and
    // !continues spares it the look at back().
    if (!continues || stretch.sources.back().source != unit.source ||
        stretch.sources.back().isSoft != unit.isSoft)
      stretch.sources.push_back({heard.at, unit.source, unit.isSoft != 0});
    addBreaths(heard, stretch.levels);
    previous = heard;
  };
  list.forEach(*list.indexAt(first), *list.indexAt(last) + 1, [&](const Unit& unit, uint32_t, uint64_t at) {
    if (unit.heardFrames() == 0) return;
    const bool isMusic = isMusicClip(unit, *snapshot_.parts);
    // A word that took over the sound of others has several parts, and each is added like a unit
    // of its own.
    unit.forEachPart([&](const Unit& part, uint32_t offset) {
      const float own = factorOf(part.gainDb);
      const float gainDb = mix().gainOf(part) + snapshot_.material->source(part.source).gainDb;
      // Music takes its own gain alone; the levels of the speaker, the mix and the source are for
      // voices.
      const Loudness loudness = isMusic ? Loudness{own, own} : voiceOf(part, gainDb);
      add({part, int64_t(at + offset), loudness, isMusic});
    });
  });
  return stretch;
}

// Each case places its glide where it is least noticed, and the last line catches what is left
// with a short one. As add() skips a loudness that is already reached, that line does nothing
// after a case that has arrived there.
void EditSound::addChange(const Heard& from, const Heard& to, std::vector<Level>& levels) const {
  const auto add = [&](int64_t at, const Loudness& loudness, int64_t glide = kFadeFrames) {
    if (levels.back().loudness != loudness) levels.push_back({at, loudness, false, glide});
  };
  const auto glideIn = [](const Heard& heard) {
    return std::min<int64_t>(kPauseGlide, heard.unit.frames / 2);
  };
  const bool isPause = to.unit.is(kSilence), wasPause = from.unit.is(kSilence);
  const bool isTurn = from.unit.speaker != to.unit.speaker;
  if (from.isMusic && !to.isMusic) {
    // The glide in the music leads to the speaker's level without the word's own gain, which comes
    // in shortly at the word itself. Otherwise a muted word would pull down the music before it.
    add(to.at - glideIn(from), voiceOf(to.unit, 0), glideIn(from));
  } else if (!from.isMusic && to.isMusic) {
    // The same backwards: the word's own gain ends within one short fade, and then the level rises
    // or falls to that of the music.
    add(to.at, voiceOf(from.unit, 0));
    add(to.at + kFadeFrames, to.loudness, glideIn(to));
  } else if (!to.isMusic && wasPause && (isTurn || !isPause)) {
    const Level& last = levels.back();
    // Starts no earlier than the last glide has ended, since a new level would cut that one short.
    // If no room is left, the short glide at the word remains.
    const int64_t start = std::max(to.at - glideIn(from), last.at + (last.isSeam ? 0 : last.glide));
    if (start < to.at) add(start, to.loudness, to.at - start);
  } else if (!to.isMusic && isPause && !wasPause && !isTurn) {
    add(to.at, to.loudness, std::max(kFadeFrames, glideIn(to)));
  }
  add(to.at, to.loudness);
}

/// Lowers the breaths in a pause. The way back up ends with the breath: what follows is untouched.
void EditSound::addBreaths(const Heard& heard, std::vector<Level>& levels) const {
  const auto& [unit, at, loudness, isMusic] = heard;
  for (const Breath& breath : breathsIn(*snapshot_.breaths, unit)) {
    const float gainDb = mix().breaths->gainOf(unit.source, breath);
    if (gainDb == 0) continue;
    // From a frame of the recording to one of the edit: with a unit that starts at 12000 and
    // stands at 12000, a breath from 18000 on is heard at 18000.
    const auto placeOf = [&](uint32_t frame) { return at + int64_t(unit.pace().played(frame)) - unit.start; };
    const int64_t from = std::max(at, placeOf(breath.start));
    const int64_t to = std::min(at + int64_t(unit.recordedFrames()), placeOf(breath.end));
    // It may have lost its middle, and words that share a pause can meet in it.
    const bool goesOn = placeOf(breath.end) > at + int64_t(unit.frames);
    // The way down and the way up take one fade each and must both fit. A breath that reaches
    // beyond the unit has no way up here, so any length will do.
    if (to - from <= 2 * kFadeFrames && !goesOn) continue;
    const float factor = factorOf(gainDb);
    const Loudness lower = {loudness.left * factor, loudness.right * factor, loudness.isPlaced};
    // The breath begins with the unit, whose level is replaced. A second one at the same frame
    // would glide down from the full level and let the breath's beginning through.
    if (levels.back().at == from) {
      levels.back().loudness = lower;
      levels.back().glide = kFadeFrames;
    } else {
      levels.push_back({from, lower, false});
    }
    if (!goesOn) levels.push_back({to - kFadeFrames, loudness, false});
  }
}

void EditSound::readSpeech(int64_t from, size_t frames, float* target) const {
  // Runs write only their own frames, so whatever lies outside the edit or has no sound stays
  // silent.
  std::fill_n(target, frames * kWorkingChannels, 0.0f);
  const SoundPart part = SoundPart{from, from + int64_t(frames), target}.between(0, int64_t(list().frames()));
  if (part.from == part.to) return;
  const Stretch heard = stretch(part.from, part.to);
  for (const Run& run : heard.runs) {
    // readRun overwrites and addRoom adds, so this order is needed for the room to fade in under
    // the end of the recording.
    readRun(run, heard.sources, part.between(run.at, run.soundEnd()));
    addRoom(run, part);
  }
  applyLevels(heard.levels, part);
}

void EditSound::readAtPace(const Run& run, const SoundPart& part, const PacedSound::Read& read) const {
  // Counted at the run's pace, not in recorded frames: a run at 12000 that starts at 24000 reads
  // from 25000 for a part from 13000 on.
  const uint64_t first = run.start + uint64_t(part.from - run.at);
  const auto frames = size_t(part.to - part.from);
  if (run.pace.isPlain()) return read(part.samples, first, frames);
  PacedSound::of(snapshot_.material->source(run.sound).sound, run.pace)
      ->read(part.samples, first, frames, read);
}

void EditSound::readSound(const Run& run, std::span<const Source> sources, const SoundPart& part) const {
  readAtPace(run, part, [&](float* target, uint64_t first, size_t frames) {
    snapshot_.material->source(run.sound).sound->readSamples(target, first, frames);
  });
  if (!mix().levels.isPlain() || std::ranges::any_of(sources, &Source::isSoft))
    levelParts(run, sources, part);
}

void EditSound::readRun(const Run& run, std::span<const Source> sources, const SoundPart& part) const {
  const auto& sound = snapshot_.material->source(run.sound).sound;
  if (part.from == part.to || !sound) return;
  readSound(run, sources, part);

  // Where the recording itself begins or ends at the edit's edge, it stays as it is.
  const int64_t fade = std::min(kFadeFrames, run.recorded / 2);
  // Only the very beginning of a recording at the very beginning of the edit goes without a fade;
  // the end below is treated likewise.
  if (run.at > 0 || run.start > 0) {
    fadeIn(part, run.at, fade);
  }
  // Back to recorded frames, since the length of the sound is counted in these.
  const uint64_t end = run.pace.recorded(run.start + uint64_t(run.recorded));
  if (run.soundEnd() < int64_t(list().frames()) || end < sound->frames()) {
    fadeOut(part, run.soundEnd(), fade);
  }
}

/// A pause that was made longer than it was recorded goes on with its room, played to and fro: without a
/// step.
void EditSound::addRoom(const Run& run, const SoundPart& part) const {
  // The room begins where the recorded sound starts to fade out, so that the two cross over. The
  // length must match the fade in readRun.
  const int64_t start = run.soundEnd() - std::min(kFadeFrames, run.recorded / 2);
  const SoundPart heard = part.between(start, run.end());
  const auto& sound = snapshot_.material->source(run.sound).sound;
  if (run.pause.source == 0 || heard.from == heard.to || !sound) return;
  const Room room = roomOf(sound, run.pause.soundStart(), run.pause.soundEnd());
  const auto frames = int64_t(room.frames);
  if (frames == 0) return;
  const Run recorded = {.frames = frames, .sound = run.sound, .start = room.start, .recorded = frames};
  const Source source = {0, run.pause.source, run.pause.isSoft != 0};
  std::vector<float> samples;
  for (int64_t at = heard.from, to = 0; at < heard.to; at = to) {
    // The ways to and fro are counted from `start`, so any block finds its own. With 1000 frames
    // of room from 5000 on, a block from 6200 to 7000 is on way 1, which began at 6000: it reads
    // frames 0 to 799 and plays them backwards, 799 first.
    const int64_t way = (at - start) / frames, wayStart = start + way * frames;
    to = std::min(heard.to, wayStart + frames);
    const bool isBack = way % 2 == 1;
    const int64_t first = isBack ? wayStart + frames - to : at - wayStart;
    samples.resize(size_t(to - at) * kWorkingChannels);
    readSound(recorded, {&source, 1}, {first, first + to - at, samples.data()});
    if (isBack) {
      std::ranges::reverse(samples);
      // Reversing the samples has also exchanged left and right in each frame.
      for (size_t i = 0; i < samples.size(); i += 2) std::swap(samples[i], samples[i + 1]);
    }
    const SoundPart played = {at, to, samples.data()};
    fadeIn(played, start);
    fadeOut(played, run.end());
    std::transform(samples.begin(), samples.end(), heard.at(at), heard.at(at), std::plus());
  }
}

/// Gives the separated parts of a run their levels. Where these jump they glide.
void EditSound::levelParts(const Run& run, std::span<const Source> sources, const SoundPart& part) const {
  struct Shared {
    int64_t at = 0;
    int64_t end = 0;
    SharesStretch shares;

    Shares sharesAt(int64_t frame) const {
      return shares.between((float(frame - at) + 0.5f) / float(end - at));
    }
  };
  std::vector<Shared> stretches;
  // A glide that reaches out of the part is as long as in any other part.
  const int64_t from = std::max(run.at, part.from - kFadeFrames - 1), to = part.to + kFadeFrames;
  for (size_t i = 0; i < sources.size(); ++i) {
    const int64_t first = std::max(from, sources[i].at);
    const int64_t end = std::min(to, i + 1 < sources.size() ? sources[i + 1].at : run.soundEnd());
    if (first >= end) continue;
    const SoundPlace sound = placeIn(sources[i].source, 0);
    const auto placeAt = [&](int64_t frame) {
      return sound + run.pace.recorded(run.start + uint64_t(frame - run.at));
    };
    const auto frameOf = [&](SoundPlace place) {
      return run.at + int64_t(run.pace.played(place - sound)) - int64_t(run.start);
    };
    // At least one frame long, as two played frames can fall on the same recorded one.
    const PlaceRange range = {placeAt(first), std::max(placeAt(first) + 1, placeAt(end))};
    int64_t at = first;
    for (const SharesStretch& shares : sharesIn(range, *snapshot_.parts, mix().levels, sources[i].isSoft)) {
      // The last stretch takes `end` itself: a place converted to the pace and back may be a frame
      // off and leave a gap.
      const int64_t next = shares.range.end == range.end ? end : std::min(end, frameOf(shares.range.end));
      if (at < next) stretches.push_back({at, next, shares});
      at = std::max(at, next);
    }
  }

  static const Layers kNone;
  const Layers& layers = snapshot_.layers ? *snapshot_.layers : kNone;
  // Reads a layer for the frames of the part, or gives nothing if no stretch uses its share or the
  // sound has no such layer. An empty result is skipped in apply.
  const auto layerOf = [&](const std::map<uint32_t, Layer>& layers, float Shares::* share) {
    std::vector<float> samples;
    const auto layer = layers.find(run.sound);
    const bool isNeeded = std::ranges::any_of(stretches, [=](const Shared& heard) {
      return heard.shares.from.*share != 0 || heard.shares.to.*share != 0;
    });
    if (!isNeeded || layer == layers.end()) return samples;
    samples.resize(size_t(part.to - part.from) * kWorkingChannels);
    readAtPace(run, {part.from, part.to, samples.data()}, [&](float* target, uint64_t first, size_t frames) {
      layer->second.read(target, first, frames);
    });
    return samples;
  };
  const std::vector<float> background = layerOf(layers.background, &Shares::background);
  const std::vector<float> thumps = layerOf(layers.thumps, &Shares::thumps);

  const auto apply = [&](int64_t frame, const Shares& shares) {
    for (size_t i = size_t(frame - part.from) * kWorkingChannels, end = i + kWorkingChannels; i < end; ++i) {
      float sample = part.samples[i] * shares.sound;
      if (!background.empty()) sample += background[i] * shares.background;
      if (!thumps.empty()) sample += thumps[i] * shares.thumps;
      part.samples[i] = sample;
    }
  };
  for (size_t i = 0; i < stretches.size(); ++i) {
    const auto& [at, end, shares] = stretches[i];
    const Shares before = i > 0 ? stretches[i - 1].shares.to : shares.from;
    const int64_t glideEnd = before == shares.from ? at : std::min(at + kFadeFrames, end);
    int64_t frame = std::max(at, part.from);
    for (; frame < std::min(glideEnd, part.to); ++frame)
      apply(frame,
            before.towards(stretches[i].sharesAt(frame), (float(frame - at) + 0.5f) / float(glideEnd - at)));
    // The default shares leave the sound as it is, but a glide that comes from others has to be
    // done first.
    if (shares.from == Shares() && shares.to == Shares()) continue;
    for (; frame < std::min(end, part.to); ++frame) apply(frame, stretches[i].sharesAt(frame));
  }
}

void EditSound::applyLevels(const std::vector<Level>& levels, const SoundPart& part) {
  for (size_t i = 0; i < levels.size(); ++i) {
    const Level& level = levels[i];
    const int64_t end = i + 1 < levels.size() ? levels[i + 1].at : std::numeric_limits<int64_t>::max();
    // A glide ends at the latest where the next level begins, so a short level still arrives at
    // its own loudness.
    const int64_t glideEnd = level.isSeam ? level.at : std::min(level.at + level.glide, end);
    const SoundPart glide = part.between(level.at, glideEnd);
    for (int64_t frame = glide.from; frame < glide.to; ++frame) {
      const float way = (float(frame - level.at) + 0.5f) / float(glideEnd - level.at);
      float* const samples = glide.at(frame);
      float before[2] = {samples[0], samples[1]};
      // Both loudnesses are applied to the untouched frame and the results blended, which also
      // works between a folded voice and one that is not. From 1 to 0.1, the frame 120 after the
      // change is 120.5 / 240 of the way.
      levels[i - 1].loudness.apply(before);
      level.loudness.apply(samples);
      samples[0] = std::lerp(before[0], samples[0], way);
      samples[1] = std::lerp(before[1], samples[1], way);
    }
    const SoundPart rest = part.between(glideEnd, end);
    if (level.loudness == Loudness()) continue;
    for (int64_t frame = rest.from; frame < rest.to; ++frame) level.loudness.apply(rest.at(frame));
  }
}

void EditSound::addMusic(int64_t from, size_t frames, float* target) const {
  const SoundPart heard = {from, from + int64_t(frames), target};
  std::vector<float> samples;
  for (const MusicClip& clip : snapshot_.mix->music) {
    const auto start = int64_t(frameAt(clip.timelineStart));
    const auto end = int64_t(clip.endFrame());
    const auto sourceStart = int64_t(frameAt(clip.sourceIn));
    const SoundPart part = heard.between(start, end);
    const auto& sound = snapshot_.material->source(clip.source).sound;
    if (part.from == part.to || !sound) continue;
    samples.resize(size_t(part.to - part.from) * kWorkingChannels);
    // A clip at 36000 that is taken from 12000 on plays frame 16000 at 40000.
    sound->readSamples(samples.data(), uint64_t(sourceStart + part.from - start),
                       size_t(part.to - part.from));
    const SoundPart music = {part.from, part.to, samples.data()};
    // At most half of the clip, so that the two fades do not overlap.
    const int64_t fade = std::min(kFadeFrames, (end - start) / 2);
    if (sourceStart > 0) fadeIn(music, start, fade);
    if (uint64_t(sourceStart + end - start) < sound->frames()) fadeOut(music, end, fade);
    const float gain = factorOf(clip.gainDb);
    for (size_t i = 0; i < samples.size(); ++i) part.samples[i] += samples[i] * gain;
  }
}

}  // namespace engine
