// Edits of three hours with 100,000 words, from the call to the state that shows them. `window` is the part
// of the thread that draws the window; the time is that of all threads.
#include <benchmark/benchmark.h>
#include <time.h>

#include <QGuiApplication>

#include "app/state/editing/open_recording.h"

namespace {

constexpr int kWords = 100'000;
constexpr quint32 kSamples = 3 * 3600 * 48'000;

struct LongRecording {
  explicit LongRecording(int speakers) {
    AppPaths::setRoots({folder.path("support"), folder.path("cache"), {}});
    AppPaths::setActiveAccountId(QStringLiteral("ann"));
    const QString audio = folder.path("a.wav");
    writeFileAtomically(audio, wavHeader(48'000, 2, 24, kSamples));
    QFile::resize(audio, 44 + qint64(kSamples) * 6);  // Silence that takes no room.

    Transcript transcript{"en", 0, {"aaaa", "bbbb"}, {}};
    for (int i = 0; i < kWords; ++i) {
      const int length = i % 5 == 4 ? 50 : 100;  // A silence follows every fifth word.
      transcript.words.append(
          {QStringLiteral("word%1").arg(i % 5000), i * 108, i * 108 + length, i / 60 % speakers, 1});
    }
    writeFileAtomically(folder.path("a.json"), transcript.toFile());
    const ImportedRecording imported =
        resultOf(editor.importOrReloadRecording({.recordingId = QStringLiteral("r"),
                                                 .audioPath = audio,
                                                 .transcriptPath = folder.path("a.json"),
                                                 .projectDir = folder.path("project"),
                                                 .generation = SavedFilesGeneration::capture("r")}));
    resultOf(editing->session().refresh(editing->session().open(imported.handle)));
  }
  ~LongRecording() {
    editing->saver().abandonUnsavedChanges();
    resultOf(editing->close());
    resultOf(editor.disposeSharedHandle());
  }
  EditScope me() const { return editing->scope(); }

  TemporaryFolder folder;
  Preferences preferences;
  AnalyticsService analytics{preferences};
  OrvoEditorService editor{startedEngine()};
  std::shared_ptr<TranscriptEditCubit> editing = TranscriptEditCubit::create(
      QStringLiteral("r"), {.editor = editor, .runtime = startedEngine(), .analytics = analytics});
};

double windowMilliseconds() {
  timespec time;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return double(time.tv_sec) * 1000 + double(time.tv_nsec) / 1e6;
}

/// Goal: 3 ms, 1 of them on the window's thread.
void deleteOneWord(benchmark::State& state) {
  const LongRecording recording(int(state.range(0)));
  EditSession& session = recording.editing->session();
  double window = 0;
  quint64 place = 1000;
  for (auto _ : state) {
    const double start = windowMilliseconds();
    const EditOutcome outcome = resultOf(
        session.edit(recording.me(), {.name = "erase", .units = UnitRange{place, place}},
                     [&](EditTurn turn) -> Task<EditResult> {
                       co_await session.engine(turn.scope)
                           .deleteRangeAndCommit(turn.units.first, turn.units.last, turn.compositionId);
                       co_return EditResult::Applied;
                     }));
    if (outcome.result != EditResult::Applied) state.SkipWithError(qPrintable(outcome.reason));
    window += windowMilliseconds() - start;
    place = (place + 997) % 90'000;
  }
  state.counters["window"] = benchmark::Counter(window, benchmark::Counter::kAvgIterations);
}
BENCHMARK(deleteOneWord)->Arg(1)->Arg(2)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();

}  // namespace

int main(int argc, char** argv) {
  qputenv("QT_QPA_PLATFORM", "offscreen");
  QGuiApplication application(argc, argv);
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
