#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QTcpServer>
#include <thread>

#include "engine/speech/speech_backend.h"

namespace engine {
namespace {

/// Goal: 100 ms until who waits for a silent back end knows that it was cancelled.
void cancelWhileTheBackEndIsSilent(benchmark::State& state) {
  int count = 0;
  const QCoreApplication application(count, nullptr);
  QTcpServer silent;
  silent.listen(QHostAddress::LocalHost);
  SpeechBackend backend;
  backend.set(QStringLiteral("http://127.0.0.1:%1").arg(silent.serverPort()), {}, {});
  for (auto _ : state) {
    state.PauseTiming();
    Job job;
    std::thread waiting([&] {
      try {
        backend.speak({.text = "hello", .takes = {0}}, job);
      } catch (const CancelledError&) {
      }
    });
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    state.ResumeTiming();
    job.cancel();
    waiting.join();
  }
}
BENCHMARK(cancelWhileTheBackEndIsSilent)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
}  // namespace engine
