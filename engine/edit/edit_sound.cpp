/*
 * Turns a snapshot's units into runs of continuous sound and mixes them on demand. The constructor
 * walks the list once, joins neighbours into one run where possible and lays the music clips
 * beside them. read() then starts from silence, finds the run at a frame, lets readRun() write
 * each one and adds the music on top. Nothing changes after construction.
 */
#include "engine/edit/edit_sound.h"

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

constexpr uint64_t kFadeFrames = 5 * kWorkingRate / 1000;

float factorOf(float decibels) { return decibels == 0 ? 1 : std::pow(10.0f, decibels / 20); }

}  // namespace

EditSound::EditSound(const Snapshot& snapshot) : material_(snapshot.material) {
  const Mix& mix = *snapshot.mix;
  std::vector<float> speakerDb(material_->speakerCount(), 0);
  for (const auto& [speaker, gain] : mix.speakerDb) speakerDb[speaker] = gain;

  snapshot.list.forEach(0, snapshot.list.size(), [&](const Unit& unit, uint32_t, uint64_t) {
    const uint64_t frames = unit.heardFrames();
    if (frames == 0) return;
    const float gain = factorOf(mix.masterDb + speakerDb[unit.speaker] + unit.gainDb);
    const uint32_t recorded = unit.recordedFrames();
    if (!runs_.empty()) {
      Run& last = runs_.back();
      const bool isSilent = recorded == 0 && last.recorded == 0;
      // A unit joins the run when its sound goes on at the very next source frame with the same
      // gain. A run that already ends in silence can't take more sound, as readRun() expects the
      // recorded part in front.
      const bool continues = last.source == unit.source && last.gain == gain &&
                             last.recorded == last.frames && last.start + last.frames == unit.start;
      if (isSilent || continues) {
        last.frames += frames;
        last.recorded += recorded;
        frames_ += frames;
        return;
      }
    }
    runs_.push_back({frames_, frames, unit.source, unit.start, recorded, gain});
    frames_ += frames;
  });

  for (const MusicClip& clip : mix.music) {
    const auto frameAt = [](double seconds) { return std::llround(seconds * kWorkingRate); };
    music_.push_back({frameAt(clip.timelineStart), uint64_t(frameAt(clip.sourceOut - clip.sourceIn)),
                      clip.source, uint64_t(frameAt(clip.sourceIn)), factorOf(mix.masterDb + clip.gainDb)});
  }
}

void EditSound::read(int64_t from, size_t frames, float* target) const {
  std::fill_n(target, frames * kWorkingChannels, 0.0f);
  const int64_t end = std::min(from + int64_t(frames), int64_t(frames_));
  int64_t at = std::max<int64_t>(from, 0);
  if (at >= end) return;
  // The last run that begins at or before the frame: with runs at 0 and 100, frame 99 gives the
  // first and 100 the second. One exists, as the first run begins at 0.
  auto run = std::ranges::upper_bound(runs_, uint64_t(at), {}, &Run::at) - 1;
  for (; at < end; ++run) {
    const int64_t runEnd = std::min(end, int64_t(run->at + run->frames));
    readRun(*run, uint64_t(at) - run->at, size_t(runEnd - at),
            target + (at - from) * int64_t(kWorkingChannels));
    at = runEnd;
  }

  std::vector<float> samples;
  for (const Music& clip : music_) {
    const int64_t first = std::max({from, clip.at, int64_t(0)});
    const int64_t last = std::min(end, clip.at + int64_t(clip.frames));
    const auto& sound = material_->source(clip.source).sound;
    if (first >= last || !sound) continue;
    samples.resize(size_t(last - first) * kWorkingChannels);
    sound->readSamples(samples.data(), clip.start + uint64_t(first - clip.at), size_t(last - first));
    float* place = target + (first - from) * int64_t(kWorkingChannels);
    for (size_t i = 0; i < samples.size(); ++i) place[i] += samples[i] * clip.gain;
  }
}

void EditSound::readRun(const Run& run, uint64_t from, size_t frames, float* target) const {
  const auto& sound = material_->source(run.source).sound;
  // read() has already filled the target with zeros, so leaving early here means silence.
  if (from >= run.recorded || !sound) return;
  frames = size_t(std::min<uint64_t>(frames, run.recorded - from));
  sound->readSamples(target, run.start + from, frames);
  for (size_t i = 0; i < frames * kWorkingChannels; ++i) target[i] *= run.gain;

  // The very first and the very last sound keep their edges.
  const uint64_t fade = std::min(kFadeFrames, run.recorded / 2);
  const auto scale = [&](uint64_t frame, float factor) {
    target[(frame - from) * kWorkingChannels] *= factor;
    target[(frame - from) * kWorkingChannels + 1] *= factor;
  };
  if (run.at > 0) {
    // Factors are taken at the middle of each frame: a fade of 240 frames goes from 0.5/240 to
    // 239.5/240. They depend on the place in the run, so a stretch read in pieces sounds the same.
    for (uint64_t i = from; i < std::min(fade, from + frames); ++i) scale(i, (float(i) + 0.5f) / float(fade));
  }
  if (run.at + run.recorded < frames_) {
    for (uint64_t i = std::max(from, run.recorded - fade); i < from + frames; ++i) {
      scale(i, (float(run.recorded - i) - 0.5f) / float(fade));
    }
  }
}

}  // namespace engine
