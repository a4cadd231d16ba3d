// An hour of cut speech into a file, at the loudness of podcasts. Goals on three cores: 600 times real time
// for WAV, 250 times for MP3; with both effects 300 and 160 times.
#include <benchmark/benchmark.h>

#include "engine/export/audio_export.h"
#include "engine/export/testing/long_talk.h"

namespace engine {
namespace {

using namespace long_talk;

void exportHour(benchmark::State& state, const AudioExport& settings, bool hasEffects) {
  const Snapshot edit = hour(hasEffects);
  effects();
  for (auto _ : state) {
    Job job(3);
    exportAudio(edit, settings, folder() / "out", job, effects());
  }
  state.counters["times_real_time"] =
      benchmark::Counter(3600 * double(state.iterations()), benchmark::Counter::kIsRate);
}

void onThreeCores(benchmark::internal::Benchmark* benchmark) {
  benchmark->UseRealTime()->MeasureProcessCPUTime()->Unit(benchmark::kSecond);
}

const AudioExport kWav = {.targetLufs = -16};
const AudioExport kMp3 = {.format = AudioExport::Format::Mp3, .targetLufs = -16};
const AudioExport kMp3At44100 = {.format = AudioExport::Format::Mp3, .sampleRate = 44100, .targetLufs = -16};
BENCHMARK_CAPTURE(exportHour, wav, kWav, false)->Apply(onThreeCores);
BENCHMARK_CAPTURE(exportHour, mp3, kMp3, false)->Apply(onThreeCores);
BENCHMARK_CAPTURE(exportHour, mp3At44100, kMp3At44100, false)->Apply(onThreeCores);
BENCHMARK_CAPTURE(exportHour, wavWithEffects, kWav, true)->Apply(onThreeCores);
BENCHMARK_CAPTURE(exportHour, mp3WithEffects, kMp3, true)->Apply(onThreeCores);

}  // namespace
}  // namespace engine
