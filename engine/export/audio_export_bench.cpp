// An hour of cut speech into a file, at the loudness of podcasts. Goals on three cores: 600 times real time
// for WAV, 250 times for MP3; with both effects 300 and 160 times. And no more processor time than ffmpeg
// takes to measure, turn up, limit and write the same sound.
#include <benchmark/benchmark.h>
#include <sys/resource.h>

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

double processorSecondsOfPrograms() {
  rusage usage = {};
  getrusage(RUSAGE_CHILDREN, &usage);
  return double(usage.ru_utime.tv_sec + usage.ru_stime.tv_sec) +
         double(usage.ru_utime.tv_usec + usage.ru_stime.tv_usec) / 1e6;
}

void hourByFfmpeg(benchmark::State& state, const std::string& output) {
  Job job(3);
  exportAudio(hour(false), {}, folder() / "hour.wav", job);
  const std::string read = "cd '" + textOf(folder()) + "' && ffmpeg -v error -y -i hour.wav -af ";
  for (auto _ : state) {
    const double before = processorSecondsOfPrograms();
    for (const std::string& step :
         {std::string("ebur128=peak=none -f null -"), "volume=3dB,alimiter=limit=0.891 " + output}) {
      if (std::system((read + step).c_str()) != 0) return state.SkipWithError("ffmpeg failed");
    }
    state.SetIterationTime(processorSecondsOfPrograms() - before);
  }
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
BENCHMARK_CAPTURE(hourByFfmpeg, wav, "-c:a pcm_s24le out.wav")->UseManualTime()->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(hourByFfmpeg, mp3, "-c:a libmp3lame -b:a 192k out.mp3")
    ->UseManualTime()
    ->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(exportHour, wavWithEffects, kWav, true)->Apply(onThreeCores);
BENCHMARK_CAPTURE(exportHour, mp3WithEffects, kMp3, true)->Apply(onThreeCores);

}  // namespace
}  // namespace engine
