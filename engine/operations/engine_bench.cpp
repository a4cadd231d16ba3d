// Three hours of sound with 100,000 words, through the bridge.
#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QTemporaryDir>
#include <QThread>
#include <fstream>

#include "bridge/engine_bridge.h"
#include "bridge/engine_functions.h"
#include "bridge/transcript/transcript_snapshot.h"
#include "testing/built_file.h"
#include "testing/long_recording.h"
#include "testing/result_of.h"

namespace {

const OrvoEditorHandle& project() {
  static const QTemporaryDir folder;
  static const OrvoEditorHandle project = [] {
    resultOf(EngineBridge::init(EngineLibrary::open(builtFile("liborvoeditor.so"))));
    const QString audio = folder.filePath(QStringLiteral("a.wav"));
    const QString transcript = folder.filePath(QStringLiteral("a.json"));
    long_recording::writeAudio(audio);
    long_recording::writeTranscript(transcript);
    return resultOf(OrvoEditorHandle::importRecording(audio, transcript, folder.path(), {}, {}, {}, {}))
        .handle;
  }();
  return project;
}

/// Goal: 30 ms.
void readTranscript(benchmark::State& state) {
  resultOf(project().getSpeakerGroups());
  for (auto _ : state) benchmark::DoNotOptimize(resultOf(project().getSpeakerGroups()));
}

/// Goal: 20 ms.
void firstSnapshot(benchmark::State& state) {
  project();
  for (auto _ : state) {
    benchmark::DoNotOptimize(
        TranscriptSnapshot().updated(resultOf(project().getTranscriptBlocks({}, false))));
  }
}

/// An edit, the snapshot after it, and what its readers ask first. Goal: 3 ms.
void deleteAndRefresh(benchmark::State& state) {
  TranscriptSnapshot shown = TranscriptSnapshot().updated(resultOf(project().getTranscriptBlocks({}, false)));
  const auto refresh = [&] {
    const TranscriptSnapshot next =
        shown.updated(resultOf(project().getTranscriptBlocks(shown.blockIds(), false)));
    benchmark::DoNotOptimize(next.changeSince(shown));
    benchmark::DoNotOptimize(next.speakerRuns());
    shown = next;
  };
  for (auto _ : state) {
    resultOf(project().deleteRangeAndCommit(50'000, 50'002, 0));
    refresh();
    state.PauseTiming();
    resultOf(project().undo());
    refresh();
    state.ResumeTiming();
  }
}

/// A tool of the assistant.
void callTool(benchmark::State& state, const char* request, bool isEdit) {
  project();
  for (auto _ : state) {
    const QString reply = resultOf(project().executeAssistantTool(QString::fromLatin1(request)));
    if (reply.contains(u"error")) state.SkipWithError(qPrintable(reply));
    state.PauseTiming();
    if (isEdit) resultOf(project().undo());
    state.ResumeTiming();
  }
}

/// Goal: 2 ms.
void previewPauses(benchmark::State& state) {
  callTool(state, R"({"tool_name": "preview_shorten_pauses",
    "arguments": {"longer_than_ms": 55, "target_duration_ms": 50}})",
           false);
}

/// Goal: 20 ms.
void resolveTarget(benchmark::State& state) {
  callTool(state, R"({"tool_name": "resolve_targets",
    "arguments": {"targets": [{"text": "word17 word18 word19", "occurrence": 3}]}})",
           false);
}

/// 250 phrases of 20 places each: 5,000 groups. Goal: 20 ms.
void deletePhrases(benchmark::State& state) {
  QStringList phrases;
  for (int i = 0; i < 250; ++i) phrases += QStringLiteral("\"word%1\"").arg(i * 20);
  const QString request = QStringLiteral(R"({"tool_name": "delete_phrases", "arguments": {"phrases": [%1]}})")
                              .arg(phrases.join(u','));
  callTool(state, qPrintable(request), true);
}

/// 20,000 groups.
void shortenPauses(benchmark::State& state) {
  callTool(state, R"({"tool_name": "shorten_pauses",
    "arguments": {"longer_than_ms": 55, "target_duration_ms": 50}})",
           true);
}

/// 200 places, from the last to the first. Goal: 300 ms with the application's part.
void replaceMatches(benchmark::State& state) {
  project();
  for (auto _ : state) {
    for (quint64 i = 200; i-- > 0;)
      resultOf(project().textOnlyReplaceGuarded(i * 500, i * 500, QStringLiteral("other words"), {}));
    state.PauseTiming();
    for (int i = 0; i < 200; ++i) resultOf(project().undo());
    state.ResumeTiming();
  }
}

/// 20,000 pending edits, as levelled words are accepted: the calls go out without waiting for each other's
/// answers, which come in order. Goal: 1.2 s.
void acceptGroups(benchmark::State& state) {
  for (auto _ : state) {
    state.PauseTiming();
    resultOf(project().executeAssistantTool(QStringLiteral(
        R"({"tool_name": "shorten_pauses", "arguments": {"longer_than_ms": 55, "target_duration_ms": 50}})")));
    const auto groups = resultOf(project().getPendingGroups());
    resultOf(project().beginCompound());
    state.ResumeTiming();
    std::vector<Task<>> accepting;
    for (const GroupInfo& group : groups) accepting.push_back(project().acceptGroup(group.groupId));
    for (Task<>& task : accepting) resultOf(std::move(task));
    state.PauseTiming();
    resultOf(project().endCompound());
    resultOf(project().undo());
    resultOf(project().undo());
    state.ResumeTiming();
  }
}

void readState(benchmark::State& state) {
  project();
  for (auto _ : state) benchmark::DoNotOptimize(resultOf(project().getCurrentState()));
}

/// Goal: 2 µs.
void callAtOnce(benchmark::State& state) {
  project();
  for (auto _ : state) benchmark::DoNotOptimize(project().getWordLevelingProgress());
}

void deleteThroughTheBridge(benchmark::State& state) {
  project();
  for (auto _ : state) {
    resultOf(project().deleteRangeAndCommit(50'000, 50'002, 0));
    state.PauseTiming();
    resultOf(project().undo());
    state.ResumeTiming();
  }
}

void save(benchmark::State& state) {
  project();
  for (auto _ : state) resultOf(project().saveProject());
}

/// A tile of the timeline, once its peaks are known. Goal: 1 ms.
void waveformTile(benchmark::State& state) {
  const auto tile = [&] {
    return resultOf(project().getWaveformForTimelineRange(0, double(state.range(0)), 256));
  };
  while (tile()[0].pending) {
  }
  for (auto _ : state) benchmark::DoNotOptimize(tile());
}

/// With the peaks known and the history full. Goal: 150 MB.
void memoryWhilePlaying(benchmark::State& state) {
  while (resultOf(project().getWaveformForTimelineRange(0, 10'800, 256))[0].pending) QThread::msleep(50);
  for (quint64 step = 0; step < 2000; ++step)
    resultOf(project().deleteRangeAndCommit(step * 50, step * 50, 0));
  qputenv("ORVO_VIRTUAL_AUDIO", "1");
  resultOf(setAudioOutputDevice(QStringLiteral("Virtual output")));
  for (auto _ : state) {
    resultOf(project().playAudio());
    while (resultOf(project().getPlaybackPosition()) < 1) QThread::msleep(50);
    std::ifstream pages("/proc/self/statm");
    double all = 0, resident = 0, shared = 0;
    pages >> all >> resident >> shared;
    state.counters["megabytes"] = (resident - shared) * 4096 / 1e6;
    resultOf(project().stopAudio());
  }
  for (int step = 0; step < 2000; ++step) resultOf(project().undo());
}

/// The engine's threads do the work: the CPU time is that of all of them.
void allThreads(benchmark::internal::Benchmark* benchmark) {
  benchmark->UseRealTime()->MeasureProcessCPUTime()->Unit(benchmark::kMicrosecond);
}

BENCHMARK(memoryWhilePlaying)->UseRealTime()->Iterations(1);  // First: the others leave freed memory behind.
BENCHMARK(readTranscript)->Apply(allThreads);
BENCHMARK(firstSnapshot)->Apply(allThreads);
BENCHMARK(deleteAndRefresh)->Apply(allThreads);
BENCHMARK(previewPauses)->Apply(allThreads);
BENCHMARK(resolveTarget)->Apply(allThreads);
BENCHMARK(deletePhrases)->Apply(allThreads);
BENCHMARK(shortenPauses)->Apply(allThreads);
BENCHMARK(replaceMatches)->Apply(allThreads);
BENCHMARK(acceptGroups)->Apply(allThreads)->Iterations(1);
BENCHMARK(readState)->Apply(allThreads);
BENCHMARK(callAtOnce);
BENCHMARK(deleteThroughTheBridge)->Apply(allThreads);
BENCHMARK(waveformTile)->Arg(1)->Arg(60)->Arg(1000)->Arg(10'800)->Apply(allThreads);
BENCHMARK(save)->Apply(allThreads);

}  // namespace

int main(int argc, char** argv) {
  QCoreApplication application(argc, argv);
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
