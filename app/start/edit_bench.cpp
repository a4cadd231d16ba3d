// What an episode of three hours and 100,000 words costs in the whole window, with the real engine and drawn
// without a graphics card. `window` is the CPU time of the window's thread, and `pause` the most of it at a
// stretch, in milliseconds; the time is that of the clock, the CPU that of all threads.
#include <QSignalSpy>

#include "app/services/editor/exports/audio_export_service.h"
#include "app/start/testing/window_journey.h"
#include "app/state/editing/export/export_requests.h"
#include "app/state/editor_page/editor_page_parts.h"
#include "testing/long_recording.h"
#include "testing/window_load.h"
#include "ui_kit/theme/motion.h"
#include "ui_kit/views/editor/shell/editor_view_area.h"
#include "ui_kit/views/editor/shell/timeline/editor_zoom.h"

namespace {

/// The program with two long episodes in its library. It is started once for all benchmarks.
struct LongEpisodes : in_the_window::Journey {
  static LongEpisodes& instance() {
    static LongEpisodes* program = new LongEpisodes;  // It ends with the process.
    return *program;
  }
  LongEpisodes() {
    SetUp();
    openWindow();
    require(createAccount(), "no account");
    for (const char* id : {"first", "second"}) add(id);
    QTest::qWait(500);
    for (const char* id : {"first", "second"}) {
      choose(id);
      until([&] { return page() && !page()->compositions()->isLoading(); });
    }
  }
  void TestBody() override {}

  static void require(bool worked, const char* otherwise) {
    if (!worked) throw std::runtime_error(otherwise);
  }
  void add(const QString& id) {
    const QString root = AppPaths::storageRoot();
    QDir().mkpath(root + "/attachments");
    QDir().mkpath(root + "/transcripts");
    long_recording::writeAudio(root + "/attachments/" + id + ".wav");
    long_recording::writeTranscript(root + "/transcripts/" + id + ".json");
    const QString user = *session->getUserId();
    const auto run = [&](const QString& sql) {
      resultOf(session->db()->execute(sql, {id, user, storedNow()}));
    };
    run("INSERT INTO recordings(id, owner_id, title, status, duration, created_at) "
        "VALUES (?1, ?2, 'Three hours', '600', 10800, ?3)");
    run("INSERT INTO orvos(id, owner_id, recording_id, audio_key, audio_ext, created_at) "
        "VALUES (?1, ?2, ?1, ?1, 'wav', ?3)");
    resultOf(PodcastFilesRepository(session->db(), user).setEnabled(id, true));
    // Its sound is here, but nobody knows of it: the page would offer to cancel its download, not to edit.
    const auto known = [id](Transaction& transaction) {
      transaction.run(
          "UPDATE podcast_attachments SET state = 3, has_synced = 1, local_uri = filename, "
          "timestamp = timestamp + 1 WHERE id = ?",
          {id});
      return transaction.number("SELECT count(*) FROM podcast_attachments WHERE id = ?", {id}) > 0;
    };
    until([&] { return resultOf(session->db()->write(known)); }, "the sound isn't wanted");
  }

  /// Answers at once, without a pause between two looks.
  static void until(auto condition, const char* otherwise = "nothing happened") {
    const Clock::Timer wake = SystemClock::instance().every(std::chrono::seconds(1), [] {});  // To give up.
    QElapsedTimer time;
    time.start();
    while (!condition()) {
      QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
      require(time.elapsed() < 60'000, otherwise);
    }
  }
  void drawFrame() {
    QSignalSpy frames(&view->window(), &QQuickWindow::frameSwapped);
    view->window().update();
    until([&] { return frames.size() > 0; });
  }
  EditorViewArea* editor() { return view->root()->findChild<EditorViewArea*>(); }
  std::shared_ptr<TranscriptEditCubit> editing() {
    return editor()->property("parts").value<EditorPageParts*>()->editing();
  }
  TranscriptSurface* surface() { return qobject_cast<TranscriptSurface*>(view->find("transcriptText")); }
  int words() { return surface() ? surface()->transcript().wordCount() : 0; }

  /// The recording's page on Home once it has come to rest and offers to edit it.
  RecordingDetails* page() {
    const QQuickItem* button = view->find("edit");
    if (!button || !button->isVisible() ||
        button->mapRectToScene(button->boundingRect()).width() != button->width())
      return nullptr;
    return shownRecording();
  }
  void choose(const QString& id) {
    view->click("card " + id);
    until([&] { return page() && page()->recording().id == id; });
  }
  /// From the click to the text on screen and keys that work.
  void edit() {
    view->click("edit");
    until([&] { return words() > 0 && editor()->property("region").value<QQuickItem*>()->hasActiveFocus(); },
          "no text");
    drawFrame();
  }
  /// The editor with all its parts, when edits are possible.
  void openEditor() {
    if (!editor()) {
      until([&] { return page(); }, "the recording isn't shown");  // Others were stepped through before.
      edit();
    }
    until([&] { return editor()->player()->isReady() && editor()->lanes(); });
    // Its audio is analysed first.
    until([&] { return editing()->session().accepts(EditNeeds::Analyzed); }, "no edit is accepted");
  }
  void selectWord() {
    view->doubleClick(
        surface()->mapToScene(surface()->fromColumn(surface()->flow().wordRect(20)).center()).toPoint());
  }
  void leave() {
    if (!editor()) return;
    editor()->leave();
    until([&] { return !editor() && page(); }, "the editor stays");
    QTest::qWait(500);
  }
  void press(Qt::Key key, Qt::KeyboardModifiers modifiers = {}) {
    QTest::keyClick(&view->window(), key, modifiers);
  }
  void erase() {
    const int before = words();
    press(Qt::Key_Delete);
    until([&] { return words() < before; });
    drawFrame();
  }
  void eraseWord() {
    selectWord();
    erase();
  }
};

/// Only the work counts, not what prepares it.
void measure(benchmark::State& state, auto prepare, auto work) {
  WindowLoad window(state);
  for (auto _ : state) {
    state.PauseTiming();
    prepare();
    state.ResumeTiming();
    window.start();
    work();
    window.stop();
  }
}

void editorOpens(benchmark::State& state) {
  LongEpisodes& program = LongEpisodes::instance();
  measure(state, [&] { program.leave(); }, [&] { program.edit(); });
}

/// Right after the recording was chosen on Home, where others are stepped through.
void editorOpensOfAChosenRecording(benchmark::State& state) {
  LongEpisodes& program = LongEpisodes::instance();
  bool isSecond = false;
  const auto chooseOther = [&] {
    program.leave();
    program.choose((isSecond = !isSecond) ? "first" : "second");
  };
  measure(state, chooseOther, [&] { program.edit(); });
}

/// From the key to the frame that shows the text.
void wordIsDeleted(benchmark::State& state) {
  LongEpisodes& program = LongEpisodes::instance();
  program.openEditor();
  measure(state, [&] { program.selectWord(); }, [&] { program.erase(); });
}

void editIsUndone(benchmark::State& state) {
  LongEpisodes& program = LongEpisodes::instance();
  program.openEditor();
  const auto undo = [&] {
    const int before = program.words();
    program.press(Qt::Key_Z, Qt::ControlModifier);
    LongEpisodes::until([&] { return program.words() > before; });
    program.drawFrame();
  };
  measure(state, [&] { program.eraseWord(); }, undo);
}

/// From one with a word less to the original, and back.
void compositionIsChosen(benchmark::State& state) {
  LongEpisodes& program = LongEpisodes::instance();
  program.openEditor();
  program.eraseWord();
  const auto& compositions = *program.editor()->property("compositions").value<EditorCompositions*>();
  const auto chooseOther = [&] {
    const int before = program.words();
    const QList<EditorComposition> all = compositions.list();
    const auto isOther = [&](const EditorComposition& each) { return each.id != compositions.activeId(); };
    program.editor()->selectComposition(std::ranges::find_if(all, isOther)->id);
    LongEpisodes::until([&] { return program.words() > 0 && program.words() != before; });
    program.drawFrame();
  };
  measure(state, [] {}, chooseOther);
}

void projectIsSaved(benchmark::State& state) {
  LongEpisodes& program = LongEpisodes::instance();
  program.openEditor();
  measure(
      state, [&] { program.eraseWord(); },
      [&] { resultOf(program.editor()->property("document").value<EditorDocument*>()->save()); });
}

void soundIsExported(benchmark::State& state) {
  LongEpisodes& program = LongEpisodes::instance();
  program.openEditor();
  AudioExportService& exports = AudioExportService::instance();
  const QString file = program.folder.path("talk.wav");
  const auto write = [&] {
    launch(exports.runEngineExport(program.editing()->exports().editor(),
                                   {.format = ".wav", .bitDepth = 24, .loudnessTarget = -16}, file),
           "an export");
    LongEpisodes::until([&] { return !exports.isExporting.value(); });
    LongEpisodes::require(QFile::exists(file), "the export has failed");
  };
  measure(state, [] {}, write);
}

void recordingsAreSteppedThrough(benchmark::State& state) {
  LongEpisodes& program = LongEpisodes::instance();
  program.leave();
  bool isSecond = false;
  const auto step = [&] {
    program.view->click((isSecond = !isSecond) ? "card second" : "card first");
    program.drawFrame();
  };
  measure(state, [] {}, step);
}

/// Looks on for some seconds. `share` is that of one core; `window` is the time of the window's thread for
/// each frame.
void watch(benchmark::State& state) {
  LongEpisodes& program = LongEpisodes::instance();
  constexpr int seconds = 4;
  double frames = 0;
  const auto counting =
      QObject::connect(&program.view->window(), &QQuickWindow::frameSwapped, [&] { frames++; });
  const clock_t all = clock();
  const double window = windowMilliseconds();
  for (auto _ : state) {
    QEventLoop loop;
    QTimer::singleShot(seconds * 1000, &loop, &QEventLoop::quit);
    loop.exec();
  }
  state.counters["share"] = double(clock() - all) / CLOCKS_PER_SEC / seconds;
  state.counters["window"] = (windowMilliseconds() - window) / std::max(1.0, frames);
  state.counters["frames"] = frames / seconds;
  QObject::disconnect(counting);
}

void editorRests(benchmark::State& state) {
  LongEpisodes::instance().openEditor();
  QTest::qWait(5000);  // What an edit left to do is done.
  watch(state);
}

/// With the whole timeline in sight, and scrolling along.
void editorPlays(benchmark::State& state) {
  LongEpisodes& program = LongEpisodes::instance();
  program.openEditor();
  auto* zoom = program.view->root()->findChild<EditorZoom*>();
  for (int i = 0; i < state.range(0); i++) zoom->zoomIn();
  program.press(Qt::Key_Space);
  QTest::qWait(1000);
  watch(state);
  program.press(Qt::Key_Space);
}

}  // namespace

BENCHMARK(editorOpens)
    ->Name("firstOpening")
    ->Iterations(1)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime()
    ->MeasureProcessCPUTime();
BENCHMARK(editorOpens)->Iterations(5)->Unit(benchmark::kMillisecond)->UseRealTime()->MeasureProcessCPUTime();

BENCHMARK(editorOpensOfAChosenRecording)->Iterations(4)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(recordingsAreSteppedThrough)->Iterations(20)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(wordIsDeleted)->Iterations(50)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(editIsUndone)->Iterations(50)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(compositionIsChosen)->Iterations(10)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(projectIsSaved)->Iterations(5)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(soundIsExported)->Iterations(1)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(editorRests)->Iterations(1)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(editorPlays)->Arg(0)->Arg(20)->Iterations(1)->Unit(benchmark::kMillisecond)->UseRealTime();

int main(int argc, char** argv) {
  qputenv("QT_QPA_PLATFORM", "offscreen");
  qputenv("QT_QUICK_BACKEND", "software");
  qputenv("ORVO_VIRTUAL_AUDIO", "1");
  const QGuiApplication application(argc, argv);
  Motion::instance().setReduced(true);
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
  QDir(LongEpisodes::instance().folder.path()).removeRecursively();  // Gigabytes.
  fflush(nullptr);
  _exit(0);  // Nobody waits for the episodes to be saved.
}
