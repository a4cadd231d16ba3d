#include "engine/export/audio_export.h"

#include <algorithm>
#include <cmath>

#include "engine/export/loudness.h"
#include "engine/export/sound_files.h"

namespace engine {

namespace {

constexpr int kRounds = 4;
constexpr double kCloseEnough = 0.05;  ///< LU; leaves room for what the coding of an MP3 file changes

/// Turns the sound to its target. The ceiling takes some of the loudness away again, the more the louder it
/// gets: so it is measured anew, and corrected by what the last change has shown.
void bringToLoudness(ExportSound& sound, double target, ExportedAudio& result, Job& job) {
  result.sourceLufs = result.resultLufs = measureLoudness(sound, job);
  job.advance(uint64_t(sound.frames));
  if (!std::isfinite(result.sourceLufs)) return;
  double effect = 1;  // of each dB
  for (int round = 0; round < kRounds && std::abs(target - result.resultLufs) > kCloseEnough; ++round) {
    const double change = (target - result.resultLufs) / effect;
    const double before = result.resultLufs;
    sound.gainDb += change;
    result.resultLufs = measureLoudness(sound, job);
    effect = std::clamp((result.resultLufs - before) / change, 0.5, 1.0);
  }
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
