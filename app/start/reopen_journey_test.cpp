/*
 * Drives the whole window through two stories: leaving a recording while the engine is held up,
 * and opening, editing and closing one recording round after round. The first test blocks the
 * engine with a result that it sets itself, which fixes the order of clicks, save and release. The
 * second measures the process midway and again at the end, and allows little growth in between.
 */
#include <malloc.h>

#include <QDirIterator>

#include "app/start/testing/window_journey.h"
#include "app/testing/notices.h"

namespace in_the_window {

namespace {

/// What the program has of the computer.
struct Held {
  double megabytes = 0;
  qsizetype threads = 0, openFiles = 0, storedFiles = 0;

  static Held now() {
    // Under /proc/self, "task" has an entry for each thread and "fd" one for each open descriptor.
    // QDir::System keeps the links to sockets and pipes in the count.
    const auto entries = [](const QString& folder) {
      return QDir(folder).entryList(QDir::AllEntries | QDir::NoDotAndDotDot | QDir::System).size();
    };
    Held held = {double(mallinfo2().uordblks + mallinfo2().hblkhd) / 1e6, entries("/proc/self/task"),
                 entries("/proc/self/fd")};
    QDirIterator files(AppPaths::storageRoot(), QDir::Files, QDirIterator::Subdirectories);
    while (files.hasNext()) {
      files.next();
      ++held.storedFiles;
    }
    return held;
  }
};

std::ostream& operator<<(std::ostream& text, const Held& held) {
  return text << held.megabytes << " MB, " << held.threads << " threads, " << held.openFiles
              << " open files, " << held.storedFiles << " stored files";
}

// Makes a task that lasts until the result is set. It takes the result by value, so the waiting
// coroutine holds its own handle.
Task<> endOf(SharedResult<> work) { co_await work; }

}  // namespace

/// Somebody goes Home while the engine is busy with something else, and is faster than the save.
TEST_F(Journey, TheNextRecordingIsTheOneThatWasClickedLast) {
  openWindow();
  QStringList cards;
  for (const auto& [name, words] :
       {std::pair("talk", "Welcome to the program."), {"harbour", "Today we talk about the city."}}) {
    const QString file = folder.path(name + QStringLiteral(".m4a"));
    speakToFile(words, file);
    if (cards.isEmpty()) ASSERT_TRUE(createAccount());
    drop(file, QPoint(900, 400));
    ASSERT_TRUE(says("title", name) && shows("edit"));
    cards << "card " + holders->account()->recordings()->selectedPodcast().id;
  }
  ASSERT_TRUE(shows(cards[0]));
  // Noted while Home still shows: the later click goes to this point, whatever lies there by then.
  const QPoint other = view->middle(cards[0]);
  ASSERT_TRUE(edits());
  const QString spoken = text();
  // With all words selected, a Delete that still reached the editor would empty the transcript.
  view->key(Qt::Key_A, Qt::ControlModifier);

  const EditSession& session = editing().session();
  const SharedResult<> work;
  // Keeps the engine's saving occupied until work.set(), so the editor's own save has to wait.
  const auto busy =
      session.services().editor.saveProjectForRecording("none", true, [work] { return endOf(work); });
  const auto* back = openEditor()->findChild<QQuickItem*>("back");
  view->click(back->mapToScene(back->boundingRect().center()).toPoint());
  view->click(other);
  view->key(Qt::Key_Delete);
  ASSERT_TRUE(view->waitFor([] { return notices().contains("Saving your edits"); }));
  shootBoth("leaving");
  EXPECT_EQ(text(), spoken);
  work.set();
  ASSERT_TRUE(view->waitFor([&] { return !view->find("viewer"); }, 60'000));
  view->click(cards[0]);
  ASSERT_TRUE(says("title", "talk") && edits());
  // Only "talk" contains this word, so the harbour's transcript would fail here.
  EXPECT_TRUE(reads("program")) << text().toStdString();
  leaveEditor();
}

/// A recording that is opened, edited and closed leaves nothing behind but its last file. ORVO_ROUNDS says
/// how often that is done, if not 10 times.
TEST_F(Journey, OpenedAgainAndAgain) {
  speakToFile("Welcome to the program. Today we talk about the history of the city.",
              folder.path("talk.m4a"));
  openWindow();
  ASSERT_TRUE(createAccount());
  drop(folder.path("talk.m4a"), QPoint(900, 400));
  ASSERT_TRUE(says("title", "talk"));

  // An unset variable reads as 0 and gives 10 rounds; 5 gives 10 as well, 40 gives 40.
  const int rounds = std::max(10, qEnvironmentVariableIntValue("ORVO_ROUNDS"));
  const auto filesOnTheirWay = [&] {
    return resultOf(session->db()->read([](Reader& reader) {
      return reader.number("SELECT count(*) FROM podcast_attachments WHERE state != 3");
    }));
  };
  Held before;
  for (int round = 1; round <= rounds; ++round) {
    ASSERT_TRUE(edits()) << "round " << round;
    const QString all = text();
    view->doubleClick(at(wordAt("history")));
    view->key(Qt::Key_Delete);
    ASSERT_TRUE(reads("history", false)) << "round " << round;
    view->click("undo");
    ASSERT_TRUE(view->waitFor([&] { return text() == all; })) << "round " << round;
    leaveEditor();
    // Finishes pending saves first, so that the files they write are there to be counted.
    resultOf(QuitSaveFlusher::instance().flushAll());
    ASSERT_TRUE(view->waitFor([&] { return filesOnTheirWay() == 0; }, 60'000)) << "round " << round;
    // The first measure comes after round 5 of 10, or round 10 of 40, so what the first rounds set
    // up for good is not taken for growth.
    if (round == std::min(rounds / 2, 10)) before = Held::now();
    if (round % 10 == 0) std::cout << "After " << round << ": " << Held::now() << std::endl;
  }
  const Held after = Held::now();
  // The margins cover all rounds after the first measure together, so more rounds make the test
  // stricter.
  EXPECT_LT(after.megabytes, before.megabytes + 5);
  EXPECT_LT(after.threads, before.threads + 5);
  EXPECT_LT(after.openFiles, before.openFiles + 5);
  EXPECT_LE(after.storedFiles, before.storedFiles + 1) << "a file that is being replaced";
}

}  // namespace in_the_window
