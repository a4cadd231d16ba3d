// An hour of speech on one core. Goals, in times real time: music and breaths 1,000, plosives 700, reverb 90,
// the background 60.
#include <benchmark/benchmark.h>

#include "engine/listening/background.h"
#include "engine/listening/breaths.h"
#include "engine/listening/music.h"
#include "engine/listening/plosives.h"
#include "engine/listening/reverb.h"
#include "testing/built_file.h"
#include "testing/recorded_sound.h"

namespace engine::listening {
namespace {

constexpr int64_t kHour = framesOf(3600);

std::filesystem::path model(const char* asset) {
  return builtFile("data/packaged/assets/").toStdString() + asset;
}

/// The same 40 seconds over and over.
class LongSpeech : public Sound {
 public:
  int64_t frames() const override { return kHour; }
  // Copies piece by piece, up to the next end of the loop. With 40 s in the loop, 30 to 60 s takes
  // 10 s from 30 on, then 20 s from its start. Frames outside the hour stay as take() handed them
  // out.
  Samples read(Range range) const override {
    Samples result = KeptMemory::take(size_t(range.frames()) * 2);
    const auto loop = int64_t(samples_.size() / 2);
    for (int64_t at = std::max<int64_t>(0, range.start); at < std::min(range.end, kHour);) {
      const int64_t count = std::min({range.end - at, loop - at % loop, kHour - at});
      std::copy_n(&samples_[size_t(at % loop) * 2], count * 2, &result[size_t(at - range.start) * 2]);
      at += count;
    }
    return result;
  }

 private:
  const Samples samples_ = recordedSpeech();
};

// Built on the first call and shared by the benchmarks.
const LongSpeech& speech() {
  static const LongSpeech sound;
  return sound;
}

template <class Work>
void listen(benchmark::State& state, Work work) {
  // Called once before the clock runs, so that decoding the recording isn't measured.
  speech();
  for (auto _ : state) work();
  // An iteration handles 3,600 s of sound, and the library turns this into a rate: two iterations
  // in 8 s show as 900.
  state.counters["times_real_time"] = benchmark::Counter(3600, benchmark::Counter::kIsIterationInvariantRate);
}

// Renders the hour window by window, and gives each result back before the next is made, so memory
// doesn't grow with the length. The last window ends with the sound.
template <class Render>
void render(benchmark::State& state, Render renderWindow) {
  const KeptMemory memory;
  listen(state, [&] {
    for (int64_t at = 0; at < kHour; at += kWindow)
      KeptMemory::giveBack(renderWindow(Range{at, std::min(at + kWindow, kHour)}));
  });
}

void music(benchmark::State& state) {
  const MusicModel numbers(model("music_detect/orvo-music-detect.onnx"));
  Job job;
  listen(state, [&] { benchmark::DoNotOptimize(findMusic(speech(), {0, kHour}, {}, numbers, job)); });
}
/// A pause of half a second after every five seconds.
void breaths(benchmark::State& state) {
  const BreathModel numbers(model("models/breath/orvo-breath-detect.onnx"));
  listen(state, [&] {
    // The gaps are at 5 to 5.5 s, 10.5 to 11 s and so on. Candidates are searched and judged gap
    // by gap, so both are measured.
    for (int64_t at = framesOf(5); at < kHour; at += framesOf(5.5))
      benchmark::DoNotOptimize(findBreaths(breathCandidates(speech(), {at, at + framesOf(0.5)}), numbers));
  });
}
void background(benchmark::State& state) {
  const VoiceModel numbers(model("audio_enhancement/orvo-denoise.onnx"));
  render(state, [&](Range window) { return backgroundLayer(speech(), window, {}, numbers); });
}
void plosives(benchmark::State& state) {
  render(state, [](Range window) { return plosiveLayer(speech(), window); });
}
void reverb(benchmark::State& state) {
  Job job;
  // Measured before the loop, so its time doesn't count.
  const Room room = measureRoom(speech(), job);
  render(state, [&](Range window) { return reverbLayer(speech(), window, room, 2); });
}
BENCHMARK(music)->Unit(benchmark::kSecond);
BENCHMARK(breaths)->Unit(benchmark::kSecond);
BENCHMARK(background)->Unit(benchmark::kSecond);
BENCHMARK(plosives)->Unit(benchmark::kSecond);
BENCHMARK(reverb)->Unit(benchmark::kSecond);

}  // namespace
}  // namespace engine::listening
