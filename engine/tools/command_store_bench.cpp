// The assistant's commands beside 5,000 stored ones. Goal without the flush (TMPDIR in memory): 1 ms for
// "begin" and "complete" together.
#include <benchmark/benchmark.h>

#include <QTemporaryDir>

#include "core/wire/assistant_schema.h"
#include "engine/tools/command_store.h"

namespace engine {
namespace {

constexpr int kStored = 5000;

// Filled once and shared by both benchmarks. The folder stands before the store because the store
// is built from its path.
struct Commands {
  QTemporaryDir folder;
  CommandStore store{folder.path().toStdString(), QStringLiteral("r")};
  CommandStore::Present present = {
      {{"execution_session_id", "s"}, {"composition_id", "0"}, {"revision", "1"}}};
  int begun = 0;

  Commands() {
    // One command is really run and acknowledged. Its file is then copied 4,999 times, which makes
    // 5,000 acknowledged entries.
    acknowledge(run());
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder.path().toStdString())) {
      if (!entry.is_regular_file()) continue;
      for (int i = 1; i < kStored; ++i)
        std::filesystem::copy_file(entry, entry.path().parent_path() / ("old" + std::to_string(i) +
                                                                        entry.path().extension().string()));
      // The copies land in the folder that is being walked, so the walk ends with the first file.
      break;
    }
  }

  Json command(const char* action, int operation) const {
    return {{"action", action}, {"operation_id", std::to_string(operation)}};
  }
  int run() {
    // A new id each time: a known one would be answered from its entry without being admitted.
    const int operation = ++begun;
    Json begin = command("begin", operation);
    begin["mutation"] = true;
    begin["command"] = {{"tool_name", "delete_between"},
                        {"execution_session_id", "s"},
                        {"arguments_json", "{}"},
                        {"arguments_hash", assistantHashOf(QStringLiteral("{}"))}};
    store.answer(begin, present);
    Json complete = command("complete", operation);
    complete["receipt"] = {{"tool_call_id", "1"}, {"result", {{"status", "applied"}}}, {"error", nullptr}};
    // The present revision never changes here, so the entry is completed at once and can be
    // acknowledged.
    store.answer(complete, present);
    return operation;
  }
  void acknowledge(int operation) { store.answer(command("ack", operation), present); }
};

Commands& commands() {
  static Commands commands;
  return commands;
}

void beginAndComplete(benchmark::State& state) {
  Commands& stored = commands();
  for (auto _ : state) {
    const int operation = stored.run();
    // Not measured, but needed: entries left unacknowledged would pile up, and outbox() would have
    // to read each of them.
    state.PauseTiming();
    stored.acknowledge(operation);
    state.ResumeTiming();
  }
}

/// When the assistant connects.
void outbox(benchmark::State& state) {
  Commands& stored = commands();
  for (auto _ : state) stored.store.answer({{"action", "outbox"}}, stored.present);
}

// Each iteration leaves a file behind. A fixed number lets the folder grow by 200 a run, however
// fast the machine is.
BENCHMARK(beginAndComplete)->Unit(benchmark::kMillisecond)->Iterations(200);
BENCHMARK(outbox)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace engine
