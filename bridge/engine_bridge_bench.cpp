/*
 * Measures a synchronous call, an asynchronous call and the reading of a transcript, all against
 * the test engine. Each benchmark loads a project before its timed loop, and the first load
 * connects the bridge.
 */
#include <benchmark/benchmark.h>

#include <QCoreApplication>

#include "bridge/engine_bridge.h"
#include "testing/built_file.h"
#include "testing/result_of.h"

namespace {

OrvoEditorHandle load(int words) {
  // A second `init` would fail, and this runs again for every benchmark.
  if (!EngineBridge::isInitialized())
    resultOf(
        EngineBridge::init(EngineLibrary::open(builtFile("bridge/test_engine/libbridge_test_engine.so"))));
  return resultOf(
      OrvoEditorHandle::loadProject(QString::number(words), {}, {}, {}, {}, {}, {}, {}, {}, {}, {}));
}

// Goal: 2 µs.
void synchronousCall(benchmark::State& state) {
  auto project = load(0);
  for (auto _ : state) benchmark::DoNotOptimize(project.getBreathScanGeneration());
}
BENCHMARK(synchronousCall);

void asynchronousCall(benchmark::State& state) {
  auto project = load(0);
  for (auto _ : state) benchmark::DoNotOptimize(resultOf(project.getStateVersion()));
}
BENCHMARK(asynchronousCall)->UseRealTime();

// Goal: 30 ms for 100,000 words, off the main thread.
void readTranscript(benchmark::State& state) {
  auto project = load(int(state.range(0)));
  // One read before the loop keeps any first-time cost out of the measurement.
  resultOf(project.getSpeakerGroups());
  for (auto _ : state) benchmark::DoNotOptimize(resultOf(project.getSpeakerGroups()));
}
// Process CPU time counts the engine's threads too, where the calling thread's own time would miss
// them.
BENCHMARK(readTranscript)
    ->Arg(100'000)
    ->UseRealTime()
    ->MeasureProcessCPUTime()
    ->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
  // Must outlive the benchmarks: its destructor runs the shutdown hook that `init` registered.
  QCoreApplication application(argc, argv);
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
