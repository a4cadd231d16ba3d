// An hour of sound into the working form, and the same by the ffmpeg command beside it. Goals on three
// threads: half its time for MP3, no more than its time for WAV.
#include <benchmark/benchmark.h>

#include <QTemporaryDir>
#include <cstdlib>
#include <string>

#include "engine/media/file.h"
#include "engine/media/normalise.h"

namespace engine {
namespace {

std::filesystem::path folder() {
  static const QTemporaryDir folder;
  return folder.path().toStdString();
}

/// An hour of two voices, made once.
std::filesystem::path hour(const std::string& extension) {
  const std::filesystem::path path = folder() / ("hour" + extension);
  if (std::filesystem::exists(path)) return path;
  const std::string command = "espeak-ng -w '" + textOf(folder() / "voice.wav") +
                              "' 'A long talk needs a good start, a clear middle, and an end that comes "
                              "before the listener goes.' && "
                              "ffmpeg -v error -y -stream_loop -1 -i '" +
                              textOf(folder() / "voice.wav") + "' -t 3600 -ar 44100 -ac 2 '" + textOf(path) +
                              "'";
  if (std::system(command.c_str()) != 0) std::abort();
  return path;
}

void removeOutput(benchmark::State& state) {
  state.PauseTiming();
  std::filesystem::remove(folder() / "out.wav");
  state.ResumeTiming();
}

void normaliseHour(benchmark::State& state, const std::string& extension) {
  const auto input = hour(extension);
  for (auto _ : state) {
    removeOutput(state);
    Job job(int(state.range(0)));
    normaliseAudio(input, folder() / "out.wav", job);
  }
}

void ffmpegHour(benchmark::State& state, const std::string& extension) {
  const std::string command = "ffmpeg -v error -y -i '" + textOf(hour(extension)) +
                              "' -ar 48000 -ac 2 -c:a pcm_s24le '" + textOf(folder() / "out.wav") + "'";
  for (auto _ : state) {
    removeOutput(state);
    if (std::system(command.c_str()) != 0) state.SkipWithError("ffmpeg failed");
  }
}

BENCHMARK_CAPTURE(normaliseHour, mp3, ".mp3")
    ->Arg(1)
    ->Arg(3)
    ->UseRealTime()
    ->MeasureProcessCPUTime()
    ->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(ffmpegHour, mp3, ".mp3")->UseRealTime()->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(normaliseHour, wav, ".wav")
    ->Arg(1)
    ->Arg(3)
    ->UseRealTime()
    ->MeasureProcessCPUTime()
    ->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(ffmpegHour, wav, ".wav")->UseRealTime()->Unit(benchmark::kSecond);

}  // namespace
}  // namespace engine
