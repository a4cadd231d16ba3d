// From a recorded talk of three hours to an exported episode, as a person goes: in the whole window, with the
// real engine and a back end beside it. The steps stand on each other, so all run, once and in this order.
// `WindowHolds` says what is measured.
#include <QSignalSpy>

#include "app/start/testing/window_journey.h"
#include "app/state/editing/history/pending_edits.h"
#include "app/testing/long_talk.h"
#include "app/views/home/detail/recording_details.h"
#include "testing/window_holds.h"

namespace {

// 10,800 seconds, the length of the talk that `write` makes.
constexpr quint32 kSeconds = 3 * 3600;

/// This program again, as somebody whose memory and threads aren't the application's.
struct Helper : QProcess {
  // Runs this same executable with "serve" or "write", which `main` looks for before it starts any
  // benchmark. Errors go straight to the terminal, so the pipe carries only what `firstLine`
  // reads.
  explicit Helper(const QStringList& arguments) {
    setProcessChannelMode(ForwardedErrorChannel);
    start(QCoreApplication::applicationFilePath(), arguments);
  }
  // `serve` waits for the end of its input, `write` ends by itself.
  ~Helper() override {
    closeWriteChannel();  // Then it ends.
    waitForFinished();
  }
  // Blocks until the helper has printed a whole line, which is its sign that it is ready or done.
  // It may be silent for ten minutes, as writing hours of sound takes its time.
  QString firstLine() {
    while (!canReadLine())
      if (!waitForReadyRead(600'000)) throw std::runtime_error("a helper has ended");
    return QString::fromUtf8(readLine()).trimmed();
  }
};

// The one run of the program that all steps share: each starts where the step before left the
// window.
struct Episode : in_the_window::Journey {
  QString talk;
  std::unique_ptr<Helper> cloud;

  // Never deleted, as `main` leaves with `_exit`. The first call does the whole preparation.
  static Episode& instance() {
    static Episode* program = new Episode;
    return *program;
  }
  // Moves the back end out of this process. The program has to end before its first back end goes,
  // and starts again only when the new address is set. The account comes before the words, since
  // handing these over needs its token.
  Episode() {
    SetUp();
    talk = folder.path("talk.wav");
    // The helper is a temporary, so this line ends only when the sound and its transcript are
    // written and the process is gone.
    Helper({"write", folder.path("talk")}).firstLine();
    cloud = std::make_unique<Helper>(QStringList{"serve", folder.path("cloud")});
    endProgram();
    backend.reset();
    AppConfig::useBackend(QUrl(cloud->firstLine()));
    startProgram();
    openWindow();
    require(createAccount(), "no account");
    httplib::Client client("127.0.0.1", page.port());
    // The back end is told the words beforehand, as a list with a single outcome. The file holds
    // JSON already and is put in as it is.
    const std::string outcome =
        "[{\"transcript\": " + readFile(folder.path("talk.json")).toStdString() + "}]";
    const auto answer = client.Post(
        "/seed/outcomes", {{"Authorization", "Bearer " + resultOf(auth.accessToken()).toStdString()}},
        outcome, "application/json");
    require(answer && answer->status == 200, "the back end doesn't know the words");
    QTest::qWait(1000);
  }
  void TestBody() override {}

  // Throws, so that a failed step also ends the run: the steps after it would have nothing to
  // stand on.
  static void require(bool worked, const char* otherwise) {
    if (!worked) throw std::runtime_error(otherwise);
  }
  static void until(auto condition, const char* otherwise, int seconds = 300) {
    const Clock::Timer wake = SystemClock::instance().every(std::chrono::seconds(1), [] {});  // To give up.
    QElapsedTimer time;
    time.start();
    while (!condition()) {
      // Sleeps until something happens and then looks again. Without the timer above, a program in
      // which nothing happens any more would never get to the time limit.
      QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
      require(time.elapsed() < seconds * 1000, otherwise);
    }
  }
  // The spy is there before the frame is asked for, so it can't miss it. `update` asks for one
  // even if nothing has changed.
  void drawFrame() {
    QSignalSpy frames(&view->window(), &QQuickWindow::frameSwapped);
    view->window().update();
    until([&] { return frames.size() > 0; }, "no frame");
  }
  /// For things that are rarely looked for: searching the window takes time of its own.
  void untilShown(const QString& item, const char* otherwise) {
    until(
        [&, next = QElapsedTimer()]() mutable {
          // The first look comes at once, as the timer isn't valid yet, later ones at least 10 ms
          // apart. The lambda is mutable because it keeps this timer between calls.
          if (next.isValid() && next.elapsed() < 10) return false;
          next.start();
          const QQuickItem* found = view->find(item);
          return found && found->isVisible() && isFree(found);
        },
        otherwise);
  }
  const TranscriptEditState& state() { return editing().state(); }
  bool isIdle() { return editing().session().accepts(EditNeeds::Idle); }
  // Gives 0 while there is no text view, so it can be asked before the editor is open.
  int words() { return surface() ? surface()->transcript().wordCount() : 0; }
};

// The program is fetched and left to settle before the loop, so neither its preparation nor
// leftovers of the last step are measured.
void measure(benchmark::State& state, auto step) {
  Episode& program = Episode::instance();
  QTest::qWait(1000);  // What the step before left to do is done.
  for (auto _ : state) {
    const WindowHolds holds(state, program.view->window());
    step(program);
  }
}

/// From the dropped file until it can be edited.
void imports(benchmark::State& state) {
  measure(state, [](Episode& program) {
    program.drop(program.talk, QPoint(900, 400));
    program.untilShown("edit", "the recording can't be edited");
  });
}

/// Until the text is there.
void opens(benchmark::State& state) {
  measure(state, [](Episode& program) {
    program.view->click("edit");
    Episode::until([&] { return program.openEditor() && program.openEditor()->viewer(); }, "no editor");
    Episode::until([&] { return program.words() > 0; }, "no text");
    program.drawFrame();
  });
  state.counters["words"] = Episode::instance().words();
}

/// Until all of the sound is known and edits are taken.
void listens(benchmark::State& state) {
  // Starts nothing itself. What was already done during `opens` and the wait after it isn't in
  // this time.
  measure(state, [](Episode& program) {
    const EditorViewArea* editor = program.openEditor();
    Episode::until([&] { return editor->player()->isReady() && editor->lanes(); }, "no player");
    Episode::until([&] { return program.isIdle() && !program.state().project.isAnalyzingAudio; },
                   "it listens on and on");
  });
}

/// With the wheel, and with the scroll bar from end to end.
void scrolls(benchmark::State& state) {
  measure(state, [](Episode& program) {
    for (int i = 0; i < 100; ++i) {
      program.view->wheel("viewer", {0, -360});
      program.drawFrame();
    }
    TranscriptSurface* text = program.surface();
    const double height = text->flow().height();
    for (int i = 0; i <= 100; ++i) {
      // Jumps instead of gliding: 37 and 101 share no factor, so all 101 places come up once, in
      // the order 0, 37, 74, 10 and so on. Text drawn for one frame is of little use to the next.
      text->scrollTo(height * (i * 37 % 101) / 101, TranscriptSurface::ScrolledBy::User);
      program.drawFrame();
    }
    // `playsAtTwiceTheSpeed` clicks the first word, which has to be in view again.
    text->scrollTo(0, TranscriptSurface::ScrolledBy::User);
    program.drawFrame();
  });
}

void searches(benchmark::State& state) {
  measure(state, [](Episode& program) {
    program.view->click("openSearch");
    program.untilShown("transcriptSearch", "no search");
    for (const char letter : {'t', 'h', 'e'}) {
      // Turns the letter into its key: 't' is 19 after 'a', and so is Key_T after Key_A.
      program.view->key(Qt::Key(Qt::Key_A + letter - 'a'));
      program.drawFrame();
    }
    Episode::until([&] { return program.openEditor()->search()->count() > 100; }, "nothing found");
    for (int i = 0; i < 20; ++i) {
      program.view->key(Qt::Key_Return);
      program.drawFrame();
    }
    // Otherwise the search could take the Space that the next step means for the player.
    program.view->key(Qt::Key_Escape);
    program.drawFrame();
  });
}

/// For ten seconds.
void playsAtTwiceTheSpeed(benchmark::State& state) {
  measure(state, [](Episode& program) {
    OrvoAudioPlayerState* player = program.openEditor()->player();
    // Clicks through the speeds until the label fits. Waiting for each change keeps a click from
    // being decided by an old label.
    while (player->speedLabel() != "2x") {
      const QString before = player->speedLabel();
      program.view->click("speed");
      Episode::until([&] { return player->speedLabel() != before; }, "the speed stays");
    }
    program.view->click(program.at(0));
    program.view->key(Qt::Key_Space);
    Episode::until([&] { return player->isActive(); }, "it doesn't play");
    const double from = player->position();
    // Twenty seconds of the talk, which take ten at this speed.
    Episode::until([&] { return player->position() > from + 20; }, "it doesn't go on");
    program.view->key(Qt::Key_Space);
    Episode::until([&] { return !player->isActive(); }, "it plays on");
  });
}

void proposesToRemoveFillers(benchmark::State& state) {
  measure(state, [](Episode& program) {
    program.say("Remove filler words");
    // Proposals may be there while the editor is still at work, so both are asked for.
    Episode::until([&] { return program.state().history.hasPendingEdits && program.isIdle(); },
                   "no filler found");
    program.untilShown("pending-edits-apply-all", "nothing to accept");
  });
  state.counters["edits"] = double(resultOf(Episode::instance().editing().pendingEdits().getPendingGroups(
                                                Episode::instance().editing().scope()))
                                       .size());
}

// Takes whatever is proposed at the time, so it serves for fillers and for pauses. Something has
// to be pending, or there is no button to click.
void accepts(benchmark::State& state) {
  measure(state, [](Episode& program) {
    program.view->click("pending-edits-apply-all");
    Episode::until([&] { return !program.state().history.hasPendingEdits && program.isIdle(); },
                   "edits wait on");
    program.drawFrame();
  });
}

// Opening the panel and scrolling to the rule happen before the measurement, which covers only the
// time from the click to the proposals.
void proposesToShortenPauses(benchmark::State& state) {
  Episode& program = Episode::instance();
  program.view->click("editor_rail_tile_effects");
  // Only asks whether the button exists: it may still lie outside the visible part of the panel.
  program.until([&] { return program.view->find("effects.pause_rule_apply"); }, "no rule for pauses");
  QTest::qWait(500);
  const QQuickItem* apply = program.view->item("effects.pause_rule_apply");
  for (QQuickItem* at = apply->parentItem(); at; at = at->parentItem()) {
    if (!at->inherits("QQuickFlickable")) continue;
    // Brings the button to the middle of the nearest scrolling area. With 600 of height, scrolled
    // to 100 and the button's centre at 900, it scrolls to 100 + 900 - 300 = 700, which puts the
    // centre at 300.
    at->setProperty("contentY", at->property("contentY").toDouble() +
                                    apply->mapRectToItem(at, apply->boundingRect()).center().y() -
                                    at->height() / 2);
    break;
  }
  program.untilShown("effects.pause_rule_apply", "a notice lies over the rule for pauses");
  measure(state, [](Episode& program) {
    program.view->click("effects.pause_rule_apply");
    Episode::until([&] { return program.state().history.hasPendingEdits && program.isIdle(); }, "no pause");
    program.untilShown("pending-edits-apply-all", "nothing to accept");
  });
  state.counters["edits"] =
      double(resultOf(program.editing().pendingEdits().getPendingGroups(program.editing().scope())).size());
}

// Relies on there being nothing to redo beforehand, or the wait would be over at once.
void undoes(benchmark::State& state) {
  measure(state, [](Episode& program) {
    program.view->click("undo");
    Episode::until([&] { return program.state().history.canRedo() && program.isIdle(); },
                   "nothing is undone");
    program.drawFrame();
  });
}

void exports(benchmark::State& state) {
  measure(state, [](Episode& program) {
    QString written;
    // Answers in place of the file dialog and notes the path, by which the end of the export is
    // recognised below.
    const auto person = FilePicker::answerWith([&](const FileQuestion& question) {
      written = program.folder.path(question.name);
      return QStringList(written);
    });
    program.view->click("export");
    program.untilShown("startExport", "no export");
    const QQuickItem* kinds = program.view->item("exportType");
    program.view->click(kinds->mapToScene({kinds->width() * 0.2, kinds->height() / 2}).toPoint());
    program.view->click("startExport");
    // Half an hour in place of the usual five minutes.
    Episode::until([&] { return !written.isEmpty() && QFile::exists(written); }, "no file", 1800);
  });
}

/// Back to Home, with everything saved.
void leaves(benchmark::State& state) {
  measure(state, [](Episode& program) {
    program.openEditor()->leave();
    Episode::until([&] { return !program.openEditor(); }, "the editor stays");
    program.drawFrame();
  });
}

// One iteration, because a step changes the program and can't be repeated. Real time includes
// waiting for other threads and the back end, while the processor time is that of all threads of
// this process, without the helper's.
#define STEP(NAME) \
  BENCHMARK(NAME)->Iterations(1)->Unit(benchmark::kMillisecond)->UseRealTime()->MeasureProcessCPUTime()
STEP(imports);
STEP(opens);
STEP(listens);
STEP(scrolls);
STEP(searches);
STEP(playsAtTwiceTheSpeed);
STEP(proposesToRemoveFillers);
STEP(accepts);
STEP(proposesToShortenPauses);
// The second run of `accepts` meets the proposals for pauses and needs a name of its own in the
// results.
BENCHMARK(accepts)->Name("acceptsPauses")->Iterations(1)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(undoes)->Name("undoesPauses")->Iterations(1)->Unit(benchmark::kMillisecond)->UseRealTime();
STEP(exports);
STEP(leaves);

/// Until whoever started this program ends it.
void serve(const QString& folder) {
  // `takesSeeds` is set for the words that `Episode` hands over.
  const BackendServer server(folder, 0, [](BackendContext& context) {
    context.takesSeeds = true;
    return makeBackendServices(context);
  });
  puts(server.context().address.toUtf8().constData());
  // Into a pipe, output is held back until the buffer is full, and `firstLine` would wait in vain.
  // `getchar` then returns when the helper's input is closed.
  fflush(stdout);
  getchar();
}

// The sound comes first, as writing it yields the transcript. The line is printed only when both
// files are there.
void write(const QString& path) {
  writeFileAtomically(path + ".json", LongTalk().write(path + ".wav", kSeconds).toFile());
  puts("written");
}

}  // namespace

int main(int argc, char** argv) {
  // Qt reads the platform while the application is constructed, so these have to be set before.
  qputenv("QT_QPA_PLATFORM", "offscreen");
  qputenv("QT_QUICK_BACKEND", "software");
  qputenv("ORVO_VIRTUAL_AUDIO", "1");
  qputenv("QV4_FORCE_INTERPRETER", "1");  // As the application does.
  const QGuiApplication application(argc, argv);
  const QStringList arguments = QCoreApplication::arguments();
  // Helpers turn off here, before they could start benchmarks or an `Episode` of their own.
  if (arguments.value(1) == "serve") return serve(arguments[2]), 0;
  if (arguments.value(1) == "write") return write(arguments[2]), 0;
  benchmark::Initialize(&argc, argv);
  int result = 0;
  try {
    benchmark::RunSpecifiedBenchmarks();
  } catch (const std::exception& error) {
    std::cerr << error.what() << std::endl;
    result = 1;
  }
  QDir(Episode::instance().folder.path()).removeRecursively();  // Gigabytes.
  Episode::instance().cloud.reset();
  // `_exit` runs no destructors and flushes nothing, so results still in a buffer would be lost.
  fflush(nullptr);
  _exit(result);
}
