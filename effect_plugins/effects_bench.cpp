/*
 * Feeds a loaded VST3 bundle a sine in blocks of 512 frames and times how long it takes. Loading
 * and preparing stay outside the timed loop, so that only filling the buffers and processing
 * count.
 */
#include <benchmark/benchmark.h>

#include <cmath>

#include "testing/built_file.h"
#include "vst_host/effect.h"

/// A minute of stereo at 48 kHz: 60 of them are an hour.
static void minuteOfStereo(benchmark::State& state, const char* name) {
  vst_host::Effect effect(
      vst_host::EffectModule::load((builtFile("VST3/") + QString::fromLatin1(name) + ".vst3").toStdString()));
  effect.prepare(48000, 512);
  std::vector<float> left(512), right(512);
  for (auto _ : state) {
    for (int block = 0; block < 48000 * 60 / 512; ++block) {
      // Filled anew for each block, since process overwrites its buffers.
      for (int i = 0; i < 512; ++i) left[i] = right[i] = 0.4f * std::sin(float(block * 512 + i) * 0.05f);
      effect.process(left.data(), right.data(), 512);
    }
    benchmark::DoNotOptimize(left.data());
  }
}
BENCHMARK_CAPTURE(minuteOfStereo, Marlisk, "Marlisk")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(minuteOfStereo, Brivel, "Brivel")->Unit(benchmark::kMillisecond);
