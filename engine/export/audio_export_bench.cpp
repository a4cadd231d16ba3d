// An hour of cut speech into a file, at the loudness of podcasts. Goals on three cores: 600 times real time
// for WAV, 250 times for MP3; with both effects 300 and 160 times.
#include <benchmark/benchmark.h>

#include <QTemporaryDir>
#include <cstdlib>

#include "engine/export/audio_export.h"
#include "engine/media/normalise.h"
#include "testing/built_file.h"

namespace engine {
namespace {

std::filesystem::path folder() {
  static const QTemporaryDir folder;
  return folder.path().toStdString();
}

/// Words of 300 ms out of a few seconds of speech, again and again, with every tenth cut out.
const Snapshot& hour() {
  static const Snapshot hour = [] {
    const std::string voice = textOf(folder() / "voice.wav");
    const std::string command = "espeak-ng -w '" + voice +
                                "' 'A long talk needs a good start, a clear middle, and an end that comes "
                                "before the listener goes.'";
    if (std::system(command.c_str()) != 0) std::abort();
    Job job;
    normaliseAudio(voice, folder() / "working.wav", job);
    auto sound = std::make_shared<WavReader>(folder() / "working.wav");
    auto material = std::make_shared<Material>();
    const uint32_t source = material->addSource({.frames = sound->frames(), .sound = sound});
    constexpr uint32_t kWord = 3 * kWorkingRate / 10;
    const auto words = uint32_t(sound->frames() / kWord);
    std::vector<Unit> units;
    for (uint32_t i = 0; units.size() < 12'000; ++i) {
      if (i % 10 != 9)
        units.push_back(material->addUnit({.source = source, .start = i % words * kWord, .frames = kWord}));
    }
    return Editor(material, EditList::of(units)).snapshot();
  }();
  return hour;
}

/// Both effects, ready to be used.
const ExportEffects& effects() {
  static const ExportEffects effects = [] {
    qputenv("DISPLAY", "none");
    auto rack = std::make_shared<EffectRack>();
    rack->beginLoading();
    rack->load({builtFile("VST3/Brivel.vst3").toStdString(), builtFile("VST3/Marlisk.vst3").toStdString()});
    return ExportEffects{rack, folder()};
  }();
  return effects;
}

void exportHour(benchmark::State& state, const AudioExport& settings, bool hasEffects) {
  Snapshot edit = hour();
  Mix mix;
  mix.exciter.isEnabled = mix.compressor.isEnabled = hasEffects;
  edit.mix = std::make_shared<const Mix>(mix);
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
