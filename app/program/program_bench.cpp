// How long a person waits after starting the program.
#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QThread>

#include "app/program/testing/running_program.h"

namespace {

/// 10 GB in 20,000 files. They are holes: they take their time to delete, but no room.
void fillAccount(const QString& user) {
  for (int recording = 0; recording < 200; recording++) {
    const QDir folder(AppPaths::accountRoot(user) + QString("/attachments/%1").arg(recording));
    folder.mkpath(".");
    for (int i = 0; i < 100; i++) {
      QFile file(folder.filePath(QString("%1.wav").arg(i)));
      if (!file.open(QIODevice::WriteOnly) || !file.resize(500'000)) throw std::runtime_error("no room");
    }
  }
}

/// Milliseconds on `watch` when the window first shows what `isWanted` accepts.
template <class Condition>
double timeUntil(const RunningProgram& program, const QElapsedTimer& watch, Condition isWanted) {
  while (!isWanted(program.sight())) {
    if (watch.hasExpired(60'000)) throw std::runtime_error("the program doesn't come up");
    QCoreApplication::processEvents();
    QThread::msleep(5);
  }
  return double(watch.elapsed());
}

/// The time is that until the window is on screen with its first picture; the goal is 1 s. The signed-in
/// account holds 10 GB, and so does one that was logged out and waits for its removal.
void WindowOnScreenWithAccountsOf10GB(benchmark::State& state) try {
  using Sight = RunningProgram::Sight;
  int count = 0;
  const QCoreApplication application(count, nullptr);
  RunningProgram program(RunningProgram::Renderer::Usual);
  program.rememberUser("ann");
  fillAccount("ann");
  const auto startAndEnd = [&program] {
    QElapsedTimer watch;
    watch.start();
    program.process.start();
    const double window = timeUntil(program, watch, [](Sight sight) { return sight != Sight::Nothing; });
    // Without a secret store, an account that is open asks for its sign-in.
    const double account = timeUntil(program, watch, [](Sight sight) { return sight == Sight::Dialog; });
    program.screen.askToClose(program.window());
    if (!program.ends(20'000)) throw std::runtime_error("the program doesn't end: " + program.output());
    return std::pair(window, account);
  };
  startAndEnd();  // Warms the machine.
  for (auto _ : state) {
    fillAccount("ben");
    resultOf(markAccountForRemoval("ben"));
    const auto [window, account] = startAndEnd();
    state.SetIterationTime(window / 1000);
    state.counters["account_open_ms"] += account / double(state.max_iterations);
  }
} catch (const std::exception& error) {
  state.SkipWithError(error.what());
}
BENCHMARK(WindowOnScreenWithAccountsOf10GB)->UseManualTime()->Iterations(5)->Unit(benchmark::kMillisecond);

}  // namespace
