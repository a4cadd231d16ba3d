#include "engine/export/audio_export.h"

#include <algorithm>
#include <cmath>

#include "engine/export/loudness.h"
#include "engine/export/sound_files.h"

namespace engine {

namespace {

constexpr int kRounds = 4;
constexpr size_t kTriedStretches = 12;
constexpr double kCloseEnough = 0.05;  ///< LU; leaves room for what the coding of an MP3 file changes

/// Turns the sound until it has the target's loudness, and answers the one that it has then. The ceiling
/// takes some of the loudness away again, the more the louder it gets: so it is measured anew, and corrected
/// by what the last change has shown.
double approach(ExportSound& sound, double now, double target, Job& job, size_t every = 1) {
  double effect = 1;  // of each dB
  for (int round = 0; round < kRounds && std::abs(target - now) > kCloseEnough; ++round) {
    const double change = (target - now) / effect;
    const double before = now;
    sound.gainDb += change;
    now = measureLoudness(sound, job, every);
    effect = std::clamp((now - before) / change, 0.5, 1.0);
  }
  return now;
}

void bringToLoudness(ExportSound& sound, double target, ExportedAudio& result, Job& job) {
  result.sourceLufs = result.resultLufs = measureLoudness(sound, job);
  job.advance(uint64_t(sound.frames));
  if (!std::isfinite(result.sourceLufs)) return;
  // A part of a long sound tells nearly all about the gain that it needs.
  if (const size_t every = loudnessStretches(sound) / kTriedStretches; every > 1) {
    const double part = measureLoudness(sound, job, every);
    if (std::isfinite(part)) {
      approach(sound, part, part + target - result.sourceLufs, job, every);
      result.resultLufs = measureLoudness(sound, job);
    }
  }
  result.resultLufs = approach(sound, result.resultLufs, target, job);
  result.gainDb = sound.gainDb;
}

}  // namespace

ExportedAudio exportAudio(const Snapshot& edit, const AudioExport& settings,
                          const std::filesystem::path& path, Job& job, const ExportEffects& effects) {
  ExportSound sound = {.edit = EditSound(edit)};
  const uint64_t end = std::min(settings.range ? settings.range->second : UINT64_MAX, edit.list.frames());
  const uint64_t start = std::min(settings.range ? settings.range->first : 0, end);
  sound.from = int64_t(start);
  sound.frames = int64_t(end - start);
  if (sound.frames == 0) throw EngineError("There is nothing to export");

  const int passes = 1 + settings.targetLufs.has_value() + EffectedSound::isNeeded(*edit.mix, effects);
  job.expect(job.done() + uint64_t(sound.frames) * uint64_t(passes));
  sound.effected = EffectedSound::render(sound.edit, sound.from, sound.frames, effects, job);
  ExportedAudio result = {.frames = uint64_t(sound.frames)};
  if (settings.targetLufs) {
    sound.ceilingDb = settings.ceilingDb;
    bringToLoudness(sound, *settings.targetLufs, result, job);
  }

  PendingFile pending(path);
  (settings.format == AudioExport::Format::Wav ? writeWav : writeMp3)(sound, settings, pending.file(), job);
  job.throwIfCancelled(kExportCancelled);
  pending.commit();
  job.finish();
  return result;
}

}  // namespace engine
