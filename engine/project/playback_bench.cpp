// What playback costs with both effects and speakers in their places.
#include <benchmark/benchmark.h>

#include <ctime>
#include <thread>

#include "engine/export/testing/long_talk.h"
#include "engine/playback/player.h"
#include "engine/playback/sound_feed.h"

namespace engine {
namespace {

/// From Play to the first block, which hears the 2 s before it. Goal: 100 ms.
void begin(benchmark::State& state, bool hasEffects) {
  const auto edit = std::make_shared<const EditSound>(long_talk::hour(hasEffects));
  SoundFeed feed(long_talk::effects().rack);
  PlaybackBlock block;
  for (auto _ : state) {
    feed.rest();
    feed.start(edit, 600 * kWorkingRate, 1);
    feed.next(block);
  }
}
BENCHMARK_CAPTURE(begin, plain, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(begin, withEffects, true)->Unit(benchmark::kMillisecond);

/// `core` is the share of one. Goal: 6 % more with effects than without.
void play(benchmark::State& state, bool hasEffects) {
  const auto edit = std::make_shared<const EditSound>(long_talk::hour(hasEffects));
  SoundFeed feed(long_talk::effects().rack);
  feed.start(edit, 0, 1);
  PlaybackBlock block;
  double played = 0;
  for (auto _ : state) {
    feed.next(block);
    if (block.isLast) feed.start(edit, 0, 1);
    played += 0.01;
  }
  state.counters["core"] =
      benchmark::Counter(played, benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
}
BENCHMARK_CAPTURE(play, plain, false)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(play, withEffects, true)->Unit(benchmark::kMicrosecond);

/// The same at the pace of a device, with all threads, and 3 s after the last sound: then effects that are on
/// cost nothing. Milliseconds of processor time in a second.
void hear(benchmark::State& state, bool hasEffects) {
  qputenv("ORVO_VIRTUAL_AUDIO", "1");
  AudioDevices::instance().prefer(QStringLiteral("Virtual output"));
  const auto spent = [](double seconds) {
    const std::clock_t before = std::clock();
    std::this_thread::sleep_for(std::chrono::duration<double>(seconds));
    return 1000 * double(std::clock() - before) / CLOCKS_PER_SEC / seconds;
  };
  Player player(long_talk::effects().rack);
  player.setSound(std::make_shared<const EditSound>(long_talk::hour(hasEffects)));
  for (auto _ : state) {
    player.play();
    spent(1);
    state.counters["playing"] = spent(5);
    player.pause();
    spent(3.5);
    state.counters["resting"] = spent(3);
  }
  player.close();
}
BENCHMARK_CAPTURE(hear, plain, false)->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(hear, withEffects, true)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
}  // namespace engine
