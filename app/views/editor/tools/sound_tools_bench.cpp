// The tools for the sound of three hours with 8 speakers and 3,000 breaths, each with its frame. The time is
// that of the window's thread.
#include <benchmark/benchmark.h>

#include <QGuiApplication>

#include "app/state/editing/testing/ten_word_recording.h"
#include "app/state/sound_tools/sound_tools.h"
#include "testing/long_recording.h"
#include "testing/stage.h"
#include "testing/wait_for.h"
#include "ui_kit/views/editor/model/testing/fake_timeline_delegate.h"

namespace {

// A long recording, opened in the real engine with the tools on top. Building it is slow, so the
// benchmarks make it once before their loop and not in each round.
struct LongTalk {
  LongTalk() {
    AppPaths::setRoots({folder.path("support"), folder.path("cache"), {}});
    AppPaths::setActiveAccountId(QStringLiteral("ann"));
    long_recording::writeAudio(folder.path("a.wav"));
    long_recording::writeTranscript(folder.path("a.json"), 8);
    const ImportedRecording imported =
        resultOf(editor.importOrReloadRecording({.recordingId = QStringLiteral("r"),
                                                 .audioPath = folder.path("a.wav"),
                                                 .transcriptPath = folder.path("a.json"),
                                                 .projectDir = folder.path("project"),
                                                 .generation = SavedFilesGeneration::capture("r")}));
    EditSession& session = editing->session();
    resultOf(session.refresh(session.open(imported.handle)));
    // The breaths are written straight into the state, so no scan has to run before a panel can
    // show them.
    session.update([](TranscriptEditState& next) {
      BreathState& breaths = next.sound.breaths;
      breaths.breathScanCompleted = true;
      breaths.breathPreset.level = BreathReductionLevel::Custom;
      for (quint64 i = 0; i < 3000; ++i) {
        BreathOccurrence breath;
        // One breath at every thirtieth unit, the last at 2999 * 30 = 89,970.
        breath.stateIndex = breath.unitId = i * 30;
        breath.eventId = QString::number(i);
        breath.review = QStringLiteral("likely");
        breath.gated = breath.canReduce = true;
        // Goes evenly from 0 to 0.99, thirty times over, so that different sensitivities reach
        // different numbers of breaths.
        breath.confidence = float(i % 100) / 100;
        breaths.breaths << breath;
      }
    });
  }
  ~LongTalk() {
    // This body runs while the fields still live: unsaved changes are given up first, then the
    // recording is closed, and the handle of the engine goes last.
    editing->saver().abandonUnsavedChanges();
    resultOf(editing->close());
    resultOf(editor.disposeSharedHandle());
  }

  // The order of the fields matters. Each is built from those above it and destroyed before them,
  // so `tools` goes before `editing`, `editing` before `editor`, and the folder with the files
  // goes last.
  TemporaryFolder folder;
  Preferences preferences;
  AnalyticsService analytics{preferences};
  OrvoEditorService editor{startedEngine(), builtAssets()};
  std::shared_ptr<TranscriptEditCubit> editing = TranscriptEditCubit::create(
      QStringLiteral("r"), {.editor = editor, .runtime = startedEngine(), .analytics = analytics});
  FakeTimelineDelegate people;
  SoundTools tools{editing, people};
};

// A panel as QML and one change as a hand would make it. `value` counts up from 1, and each `step`
// folds it into its own range, so that successive steps differ and the frame has something to
// draw.
struct Tab {
  const char* view;
  void (*step)(SoundTools& tools, int value);
};
const Tab mixer = {"MixerPanel { mixer: tools.mixer }", [](SoundTools& tools, int value) {
                     // The minus binds before the remainder, which keeps its sign: 1, 59 and 60
                     // give -1, -59 and 0, so the gain never rises above 0.
                     tools.mixer()->previewGain(QStringLiteral("aaaa"), -value % 60);
                   }};
const Tab velmor = {"VelmorPanel { tools: parent.tools }", [](SoundTools& tools, int value) {
                      // Runs from 0.01 to 0.90. It leaves out 0, which can switch the effects off
                      // and would make that step a different one.
                      tools.velmor()->turnSublift(0.01 + value % 90 / 100.0);
                    }};
const Tab spatial = {"SpatialPanel { places: tools.places }", [](SoundTools& tools, int value) {
                       // Seven places, 15 apart: 1 gives -30, 6 gives 45 and 7 starts again at
                       // -45.
                       tools.places()->move(QStringLiteral("aaaa"), value % 7 * 15 - 45);
                     }};
const Tab repair = {"RepairPanel { tools: parent.tools }", [](SoundTools& tools, int value) {
                      tools.breaths()->previewSensitivity(value % 20 * 5);
                    }};

QByteArray viewOf(const Tab& tab) {
  // The panel lies in an item that holds the tools, and its bindings are rewritten to go through
  // that item's id: `mixer: tools.mixer` becomes `mixer: root.tools.mixer`. The second replacement
  // looks for the colon as well, so it leaves alone what the first one wrote.
  return QByteArray(
             "import Orvo.AppSoundTools\nimport Orvo.EditorTools\nItem { id: root; property SoundTools "
             "tools; "
             "width: 320; height: 860\n") +
         QByteArray(tab.view).replace("parent.tools", "root.tools").replace(": tools.", ": root.tools.") +
         "}";
}

/// Goal: 16 ms.
void open(benchmark::State& state, const Tab& tab) {
  LongTalk talk;
  Stage stage(viewOf(tab), {400, 900});
  for (auto _ : state) {
    const auto view = stage.make({{"tools", QVariant::fromValue(&talk.tools)}});
    stage.nextFrame();
    // What is still waiting in the event loop runs while the clock stands, so it is counted
    // neither to this round nor to the next.
    state.PauseTiming();
    QCoreApplication::processEvents();
    state.ResumeTiming();
  }
}

/// Goal: 4 ms.
void step(benchmark::State& state, const Tab& tab) {
  LongTalk talk;
  Stage stage(viewOf(tab), {400, 900});
  const auto view = stage.make({{"tools", QVariant::fromValue(&talk.tools)}});
  // It is enough that one of the two has loaded its speakers. Running out of time is an error only
  // for the tabs that show speakers; they are told by address, which works because `tab` refers to
  // the constants above.
  if (!waitFor([&] { return !talk.tools.mixer()->isLoading() || !talk.tools.places()->isLoading(); }, 2000) &&
      (&tab == &mixer || &tab == &spatial))
    state.SkipWithError("the speakers aren't shown");
  stage.nextFrame();
  int value = 0;
  for (auto _ : state) {
    // The change and the frame that shows it are timed together, as the window's thread has to do
    // both before anybody sees the step.
    tab.step(talk.tools, ++value);
    stage.nextFrame();
    state.PauseTiming();
    QCoreApplication::processEvents();
    state.ResumeTiming();
  }
}

void inMilliseconds(benchmark::internal::Benchmark* benchmark) { benchmark->Unit(benchmark::kMillisecond); }

BENCHMARK_CAPTURE(open, mixer, mixer)->Apply(inMilliseconds);
BENCHMARK_CAPTURE(open, velmor, velmor)->Apply(inMilliseconds);
BENCHMARK_CAPTURE(open, spatial, spatial)->Apply(inMilliseconds);
BENCHMARK_CAPTURE(open, repair, repair)->Apply(inMilliseconds);
BENCHMARK_CAPTURE(step, mixer, mixer)->Apply(inMilliseconds);
BENCHMARK_CAPTURE(step, velmor, velmor)->Apply(inMilliseconds);
BENCHMARK_CAPTURE(step, spatial, spatial)->Apply(inMilliseconds);
BENCHMARK_CAPTURE(step, repair, repair)->Apply(inMilliseconds);

}  // namespace

int main(int argc, char** argv) {
  // Has to be set before the application object is made, which chooses its platform then. No
  // display is needed this way.
  qputenv("QT_QPA_PLATFORM", "offscreen");
  QGuiApplication application(argc, argv);
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
