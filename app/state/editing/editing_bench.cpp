// Edits of three hours with 100,000 words, from the call to the state that shows them. `window` is the part
// of the thread that draws the window; the time is that of all threads.
#include <benchmark/benchmark.h>

#include <QGuiApplication>

#include "app/state/editing/history/pending_edits.h"
#include "app/state/editing/history/undo_redo.h"
#include "app/state/editing/sound/treatments.h"
#include "app/state/editing/testing/ten_word_recording.h"
#include "app/state/editing/text/corrections.h"
#include "app/state/editing/text/text_edits.h"
#include "testing/window_load.h"

namespace {

/// A tone that is quiet during every second word.
void writeWords(const QString& path) {
  constexpr quint32 kRate = 8000;
  // Three hours at 8,000 samples a second are 86,400,000 samples.
  std::vector<qint16> samples(3 * 3600 * kRate);
  // The inner division numbers stretches of 864 samples, or 108 ms: samples 0 to 863 swing up to
  // 9000, 864 to 1727 only up to 900, and so on. Three hours hold exactly 100,000 such stretches.
  for (size_t i = 0; i < samples.size(); ++i)
    samples[i] = qint16((i / (kRate * 108 / 1000) % 2 == 0 ? 9000 : 900) * std::sin(double(i) * 0.3));
  // fromRawData() does not copy, so `samples` has to live until the header and the sound have been
  // joined and written.
  writeFileAtomically(path, wavHeader(kRate, 1, 16, quint32(samples.size())) +
                                QByteArray::fromRawData(reinterpret_cast<const char*>(samples.data()),
                                                        qsizetype(samples.size() * sizeof(qint16))));
}

// A recording that is imported, opened and shown, ready for its first edit. Each benchmark
// function builds its own, outside the measured loop, so the import never counts.
struct LongRecording {
  explicit LongRecording(int speakers, bool isHeard = false) {
    AppPaths::setRoots({folder.path("support"), folder.path("cache"), {}});
    AppPaths::setActiveAccountId(QStringLiteral("ann"));
    const QString audio = folder.path("a.wav");
    // Only the benchmark that levels words needs sound with loud and quiet stretches; the others
    // take the plain audio.
    if (isHeard) {
      writeWords(audio);
    } else {
      long_recording::writeAudio(audio);
    }
    long_recording::writeTranscript(folder.path("a.json"), speakers);
    const ImportedRecording imported =
        resultOf(editor.importOrReloadRecording({.recordingId = QStringLiteral("r"),
                                                 .audioPath = audio,
                                                 .transcriptPath = folder.path("a.json"),
                                                 .projectDir = folder.path("project"),
                                                 .generation = SavedFilesGeneration::capture("r")}));
    // The refresh is awaited here because benchmarks read the transcript out of the state right
    // away.
    resultOf(editing->session().refresh(editing->session().open(imported.handle)));
  }
  ~LongRecording() {
    // The changes are dropped before closing, as nobody will open this project again. The shared
    // handle goes last, when the cubit no longer uses it.
    editing->saver().abandonUnsavedChanges();
    resultOf(editing->close());
    resultOf(editor.disposeSharedHandle());
  }
  EditScope me() const { return editing->scope(); }

  // The order of the members matters: `editing` is given `editor` and `analytics`, so they are
  // built before it and destroyed after it, and the folder outlives them all.
  TemporaryFolder folder;
  Preferences preferences;
  AnalyticsService analytics{preferences};
  OrvoEditorService editor{startedEngine()};
  std::shared_ptr<TranscriptEditCubit> editing = TranscriptEditCubit::create(
      QStringLiteral("r"), {.editor = editor, .runtime = startedEngine(), .analytics = analytics});
};

// Marks the run as failed, so that an edit which was refused quickly cannot pass for a fast one.
void require(benchmark::State& state, EditResult result) {
  if (result != EditResult::Applied) state.SkipWithError("the edit was not applied");
}

/// Goal: 3 ms, 1 of them on the window's thread. So are the next two.
void deleteOneWord(benchmark::State& state) {
  const LongRecording recording(int(state.range(0)));
  WindowLoad window(state);
  quint64 place = 1000;
  for (auto _ : state) {
    window.start();
    require(state, resultOf(recording.editing->text().deleteAtIndices(recording.me(), {place})).result);
    window.stop();
    // Spreads the deletions over the recording: 1000, 1997, and so on up to 89,733, which is
    // followed by 730. As 997 and 90,000 share no factor, no place comes again within 90,000
    // rounds.
    place = (place + 997) % 90'000;
  }
}

void undoOneStep(benchmark::State& state) {
  const LongRecording recording(int(state.range(0)));
  WindowLoad window(state);
  for (auto _ : state) {
    // The deletion only gives the undo something to take back, so neither clock runs during it.
    // The undo restores the transcript, so 50,000 is the same place in every round.
    state.PauseTiming();
    require(state, resultOf(recording.editing->text().deleteAtIndices(recording.me(), {50'000})).result);
    state.ResumeTiming();
    window.start();
    require(state, resultOf(recording.editing->undoRedo().undoLastEdit(recording.me())));
    window.stop();
  }
}

void acceptOneGroup(benchmark::State& state) {
  const LongRecording recording(int(state.range(0)));
  WindowLoad window(state);
  quint64 place = 1000;
  for (auto _ : state) {
    state.PauseTiming();
    // The state is read anew in each round, since the last accepted group has changed it. Silences
    // are stepped over so that the replacement hits a word.
    const TranscriptSnapshot& transcript = recording.editing->state().transcript;
    while (transcript[quint32(place)].isSilence()) ++place;
    // This only proposes the replacement; its group id is what the measured acceptGroup() needs.
    const auto group = resultOf(recording.editing->corrections().replaceAtIndices(
        recording.me(), {place}, QStringLiteral("other"), false));
    state.ResumeTiming();
    window.start();
    require(state, resultOf(recording.editing->pendingEdits().acceptGroup(recording.me(), *group.groupId)));
    window.stop();
    place = (place + 997) % 90'000;
  }
}

/// 4,000 words come back after 1,900 small cuts in them. Goal: 50 ms.
void restorePassage(benchmark::State& state) {
  const LongRecording recording(int(state.range(0)));
  TextEdits& text = recording.editing->text();
  constexpr quint64 kFirst = 50'000, kWords = 4'000, kCuts = 1'900;
  // Taken before the cuts: it supplies the ids of the words to bring back, and its size tells
  // below how much has gone. Ids are kept because places shift with every cut.
  const TranscriptSnapshot whole = recording.editing->state().transcript;
  QList<quint64> words;
  for (quint64 place = kFirst; place < kFirst + kWords; ++place)
    if (!whole[quint32(place)].isSilence()) words << whole[quint32(place)].id();
  // If a cut takes one unit out, the later ones move up, so the next cut hits every second unit of
  // the passage: the first, the third, the fifth. The last of 1,900 is then 3,798 places in, still
  // within the 4,000.
  for (quint64 cut = 0; cut < kCuts; ++cut)
    require(state, resultOf(text.deleteAtIndices(recording.me(), {kFirst + cut})).result);
  // What is left of the passage: if the cuts made the transcript 1,900 units shorter, 4,000 -
  // 1,900 = 2,100. These go in one edit, so that the whole passage is missing when the clock
  // starts.
  const quint32 rest = recording.editing->state().transcript.size() + kWords - whole.size();
  QList<quint64> places;
  for (quint64 place = kFirst; place < kFirst + rest; ++place) places << place;
  require(state, resultOf(text.deleteAtIndices(recording.me(), places)).result);
  WindowLoad window(state);
  for (auto _ : state) {
    window.start();
    require(state, resultOf(text.restoreUnits(recording.me(), words, kFirst)));
    window.stop();
    state.PauseTiming();
    // Undoing the restoration takes the passage out again, so each round fills the same gap.
    require(state, resultOf(recording.editing->undoRedo().undoLastEdit(recording.me())));
    state.ResumeTiming();
  }
}

/// 200 matches become other text: one edit, one step of the history. Goal: 300 ms.
void replaceMatches(benchmark::State& state) {
  const LongRecording recording(int(state.range(0)));
  EditSession& session = recording.editing->session();
  WindowLoad window(state);
  for (auto _ : state) {
    window.start();
    // The lambda is a coroutine that reads its captures after each wait. It is a named local, and
    // resultOf() waits for the edit before the round ends, so they stay valid.
    const auto body = [&](EditTurn turn) -> Task<EditResult> {
      co_await session.engine(turn.scope).beginCompound();
      // Runs from place 79,600 down to 0. One word becomes two, so going forwards could shift the
      // places of the matches still to come. Testing before decrementing ends the loop properly
      // for an unsigned counter.
      for (quint64 match = 200; match-- > 0;)
        co_await session.engine(turn.scope).textOnlyReplace(match * 400, match * 400, "other words");
      co_await session.engine(turn.scope).endCompound();
      co_return EditResult::Applied;
    };
    require(state, resultOf(session.edit(recording.me(), {.name = "replace"}, body)).result);
    window.stop();
    state.PauseTiming();
    // One undo is enough for all 200 replacements, because they were made between beginCompound()
    // and endCompound().
    require(state, resultOf(recording.editing->undoRedo().undoLastEdit(recording.me())));
    state.ResumeTiming();
  }
}

/// Every second word is quiet, so that half of them are levelled. Goal: 3 s, and no pause of the window over
/// 16 ms.
void levelWords(benchmark::State& state) {
  const LongRecording recording(int(state.range(0)), true);
  Treatments& treatments = recording.editing->treatments();
  WindowLoad window(state);
  for (auto _ : state) {
    window.start();
    require(state, resultOf(treatments.setWordVolumeCorrectionEnabled(recording.me(), true)));
    window.stop();
    state.PauseTiming();
    // Switched off outside the clock, so that another round would find the words unlevelled.
    require(state, resultOf(treatments.setWordVolumeCorrectionEnabled(recording.me(), false)));
    state.ResumeTiming();
  }
}

// Runs a benchmark with one and with two speakers, the number that range(0) reads. The process
// time is measured because work on other threads would be missed otherwise.
#define BOTH(NAME) \
  BENCHMARK(NAME)->ArgName("speakers")->Arg(1)->Arg(2)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()
BOTH(deleteOneWord);
BOTH(undoOneStep);
BOTH(acceptOneGroup);
BOTH(restorePassage);
BOTH(replaceMatches);
// A single round takes seconds, so the library is not left to choose the number of rounds.
BOTH(levelWords)->Iterations(1);

}  // namespace

int main(int argc, char** argv) {
  // Has to be set before the application object is made, which picks its platform then. No display
  // is needed this way.
  qputenv("QT_QPA_PLATFORM", "offscreen");
  QGuiApplication application(argc, argv);
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
