#include "engine/export/audio_export.h"

#include <algorithm>
#include <cmath>

#include "bridge/wire/engine_failures.h"
#include "engine/export/loudness.h"
#include "engine/export/sound_files.h"

namespace engine {

namespace {

constexpr int kRounds = 12;          ///< Bangs in soft speech count less and less as it gets louder.
constexpr double kNoEffect = 0.001;  ///< LU for each dB
constexpr size_t kTriedStretches = 12;
constexpr double kCloseEnough = 0.05;  ///< LU; leaves room for what the coding of an MP3 file changes

/// LU; how far the loudness of a coded sound may be from what was expected. Its tenths of a second lie
/// otherwise.
constexpr double kCodedCloseEnough = 0.08;
constexpr double kCodingDb = 0.8;  ///< By how much a peak gets higher, mostly: it is measured.
/// By how much meters differ where a sound is loud up to half its rate.
constexpr double kMetersDb = 0.4;
constexpr int kAttempts = 4;

constexpr uint64_t kMeasuringPasses = 2;  ///< What bringing a sound to its loudness is worth.

/// Turns a sound until it has the wanted loudness.
class Levelling {
 public:
  Levelling(ExportSound& sound, uint32_t rate, Job& job) : sound_(sound), rate_(rate), job_(job) {}
  /// Whatever it was expected to take has been done.
  ~Levelling() { job_.advance(left_); }

  void bringTo(double target, ExportedAudio& result) {
    result.sourceLufs = result.resultLufs = measure(1, left_ / kMeasuringPasses);
    if (!std::isfinite(result.sourceLufs)) return;
    // A part of a long sound tells nearly all about the gain that it needs.
    if (const size_t every = loudnessStretches(sound_) / kTriedStretches; every > 1) {
      const double part = measure(every);
      if (std::isfinite(part)) {
        approach(part, part + target - result.sourceLufs, every);
        result.resultLufs = measure();
      }
    }
    result.resultLufs = approach(result.resultLufs, target);
    result.gainDb = sound_.gainDb;
  }

 private:
  double measure(size_t every, uint64_t worth) {
    left_ -= worth;
    return measureLoudness(sound_, job_, every, worth, rate_);
  }
  /// Nobody knows how many more it takes: each is worth a share of what is left.
  double measure(size_t every = 1) { return measure(every, every > 1 ? left_ / 20 : left_ / 2); }

  /// Answers the loudness that it has then. The ceiling takes some of it away again, the more the louder the
  /// sound gets: so it is measured anew, and corrected by what the last change has shown.
  double approach(double now, double target, size_t every = 1) {
    double effect = 1;  // of each dB
    for (int round = 0; round < kRounds && std::abs(target - now) > kCloseEnough; ++round) {
      const double change = (target - now) / effect;
      const double before = now;
      sound_.gainDb += change;
      now = measure(every);
      const double measured = (now - before) / change;
      if (std::abs(measured) < kNoEffect) {
        // The ceiling holds it there: more would only bring up the pauses.
        sound_.gainDb -= change;
        return before;
      }
      effect = std::clamp(measured, 0.5, 1.0);
    }
    return now;
  }

  ExportSound& sound_;
  const uint32_t rate_;
  Job& job_;
  uint64_t left_ = kMeasuringPasses * uint64_t(sound_.frames);
};

/// The rate at which the sound is as loud as in its file. A lower one than its own holds less of it, but
/// takes more time: so it is only taken where the sound is loud up there.
uint32_t rateToMeasure(const ExportSound& sound, uint32_t rate, Job& job) {
  if (rate >= kWorkingRate) return kWorkingRate;
  const size_t every = std::max<size_t>(1, loudnessStretches(sound) / kTriedStretches);
  const double lost = measureLoudness(sound, job, every) - measureLoudness(sound, job, every, 0, rate);
  return lost > kCloseEnough / 2 ? rate : kWorkingRate;
}

}  // namespace

ExportedAudio exportAudio(const Snapshot& edit, const AudioExport& settings,
                          const std::filesystem::path& path, Job& job, const ExportEffects& effects) {
  ExportSound sound = {.edit = EditSound(edit)};
  const uint64_t end = std::min(settings.range ? settings.range->second : UINT64_MAX, edit.frames());
  const uint64_t start = std::min(settings.range ? settings.range->first : 0, end);
  sound.from = int64_t(start);
  sound.frames = int64_t(end - start);
  if (sound.frames == 0) throw EngineError("There is nothing to export");
  const bool isCoded = settings.format == AudioExport::Format::Mp3;
  if (!isCoded) wavFormatOf(settings);
  PendingFile pending(path);  // Who can't write there learns it now, not after minutes.

  const uint64_t passes = 1 + (settings.targetLufs ? kMeasuringPasses : 0) +
                          uint64_t(EffectedSound::isNeeded(*edit.mix, effects));
  job.expect(job.done() + uint64_t(sound.frames) * passes);
  sound.effected = EffectedSound::render(sound.edit, sound.from, sound.frames, effects, job);
  ExportedAudio result = {.frames = uint64_t(sound.frames)};
  uint32_t rate = kWorkingRate;
  if (settings.targetLufs) {
    if (!isCoded) rate = rateToMeasure(sound, settings.sampleRate, job);
    sound.ceilingDb = settings.ceilingDb - (isCoded ? kCodingDb : kMetersDb);
    Levelling(sound, rate, job).bringTo(*settings.targetLufs, result);
  } else {
    // It stays as it is, but for what no file can hold.
    sound.ceilingDb = 0;
    sound.limitsBetweenSamples = isCoded;
  }

  if (!isCoded) writeWav(sound, settings, pending.file(), job);
  double lostLufs = 0;
  for (int attempt = 1; isCoded; ++attempt) {
    const CodedSound coded = writeMp3(sound, settings, pending.file(), job);
    if (!settings.targetLufs) break;
    double lost = result.resultLufs - coded.lufs;
    if (!std::isfinite(lost)) lost = lostLufs;  // It is too short, or silent.
    result.resultLufs = coded.lufs;
    if ((coded.excessDb == 0 && std::abs(lost - lostLufs) <= kCodedCloseEnough) || attempt == kAttempts)
      break;
    lostLufs = lost;
    *sound.ceilingDb -= coded.excessDb;
    job.expect(job.done() + uint64_t(sound.frames) * (1 + kMeasuringPasses));
    const double sourceLufs = result.sourceLufs;
    Levelling(sound, rate, job).bringTo(*settings.targetLufs + lostLufs, result);
    result.sourceLufs = sourceLufs;
  }
  job.throwIfCancelled(kExportCancelled);
  pending.commit();
  job.finish();
  return result;
}

}  // namespace engine
