// What a library of 10,000 recordings in 50 folders costs the window's thread, drawn without a graphics card.
// The CPU time counts: a frame has 16 ms of it.
#include <benchmark/benchmark.h>

#include <QGuiApplication>
#include <QSignalSpy>

#include "app/views/home/testing/home_window.h"

namespace {

constexpr int kRecordings = 10'000;

struct DrawnHome : HomeWindow {
  void drawFrame() {
    // Listens before the update is asked for, so that the frame can't be missed. A wait that times
    // out throws: otherwise a round without a frame would count as a fast one.
    QSignalSpy frames(&view->window(), &QQuickWindow::frameSwapped);
    view->window().update();
    if (!frames.wait()) throw std::runtime_error("no frame was drawn");
  }
};

struct LargeHome : DrawnHome {
  LargeHome() {
    for (int i = 0; i < 50; i++) addFolder(QStringLiteral("f%1").arg(i), QStringLiteral("Season %1").arg(i));
    addMany(kRecordings);
    view->waitFor([&] { return view->find("card r1"); }, 60'000);
    // The storage is read and the detail page fully opaque before a benchmark begins, so that
    // neither falls into its first rounds.
    resultOf(session.cubit->state().storage->refresh());
    view->waitFor([&] { return view->item("detailPages")->opacity() == 1; });
  }

  RecordingCubit& library() { return *account->recordings(); }
};

/// One frame, by its pixels: a fast wheel, and a drag of the scroll bar that leaves no card where it was.
void scrollFrame(benchmark::State& state) {
  LargeHome home;
  QQuickItem* list = home.view->item("podcastList");
  qint64 position = 0;
  for (auto _ : state) {
    // Wraps at 600,000. Steps of 120 get to 60,000 in 500 rounds and never wrap; steps of 3000
    // cover 1,500,000 and start over at rounds 200 and 400.
    position = (position + state.range(0)) % (60 * kRecordings);
    list->setProperty("contentY", position);
    home.drawFrame();
  }
}
BENCHMARK(scrollFrame)->Arg(120)->Arg(3000)->Iterations(500)->Unit(benchmark::kMillisecond);

/// From the write to the frame that shows it. Changes in a row wait for the list's throttle.
void oneChangedRow(benchmark::State& state) {
  int round = 0;
  LargeHome home;
  for (auto _ : state) {
    // A new title each round, as an old one would end the wait before the write has arrived.
    const QString title = QString::number(round++);
    QEventLoop wait;
    // Connected before the write. Other changes of the state may come first, so only the one that
    // brings the title ends the loop. The connection goes with wait, its context, at the end of
    // the round.
    QObject::connect(&home.library(), &CubitBase::stateChanged, &wait, [&] {
      if (home.library().state().find("r3")->title == title) wait.quit();
    });
    home.session.cubit->db()->execute("UPDATE recordings SET title = ? WHERE id = 'r3'", {title});
    wait.exec();
    home.drawFrame();
  }
}
BENCHMARK(oneChangedRow)->Iterations(30)->Unit(benchmark::kMillisecond);

/// A click with Ctrl while all of them are selected.
void toggleInWholeSelection(benchmark::State& state) {
  LargeHome home;
  const auto all = home.library().state().watchedPodcasts;
  auto* rows = home.view->item("podcastList")->property("model").value<PodcastRows*>();
  // Done once, outside the measured loop: it brings about the selection that the rounds start
  // from.
  home.library().togglePodcastMultiSelection(all[kRecordings - 1], false, rows->ids());
  for (auto _ : state) {
    // The same recording each round, so the selection stays within one of the whole list however
    // many rounds run.
    home.library().togglePodcastMultiSelection(all[2], true, rows->ids());
    home.drawFrame();
  }
}
BENCHMARK(toggleInWholeSelection)->Iterations(100)->Unit(benchmark::kMillisecond);

/// 2,000 people in the list, and as many items in the trash.
struct ManyPeople : DrawnHome {
  ManyPeople() {
    // Makes contacts 1 to 3000. Those above 2000 have a deletion date, which leaves 2000 in the
    // list and puts 1000 in the trash; the 1000 deleted recordings below bring the trash to 2000.
    // The padded numbers make the names sort as the numbers do.
    session.run(
        "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 3000) INSERT INTO "
        "contacts(id, owner_id, first_name, last_name, job_title, color, deleted_at) SELECT 'c' || i, 'ann', "
        "'Ann', 'Adams ' || printf('%04d', i), 'Sailor', '#59B982', iif(i > 2000, '2026-03-05T10:00:00Z', "
        "NULL) "
        "FROM n");
    addMany(1000);
    session.run("UPDATE recordings SET deleted_at = '2026-03-05T10:00:00Z'");
    view->waitFor(
        [&] {
          return account->contacts()->contacts().size() == 2000 && account->trash()->state().count() == 2000;
        },
        60'000);
  }
  void show(NavigationSection section) {
    if (section == NavigationSection::Contacts)
      navigation->navigateToContacts();
    else
      navigation->navigateToRecentlyDeleted();
    drawFrame();
  }
  QQuickItem* list(NavigationSection section) {
    return view->item(section == NavigationSection::Contacts ? "contactList" : "trashList");
  }
};

void openList(benchmark::State& state, NavigationSection section) {
  ManyPeople home;
  for (auto _ : state) {
    // Going back to the recordings isn't measured. Its frame is drawn before the clock runs again,
    // or the opening would pay for it.
    state.PauseTiming();
    home.navigation->navigateToPodcasts();
    home.drawFrame();
    state.ResumeTiming();
    home.show(section);
  }
}
BENCHMARK_CAPTURE(openList, people, NavigationSection::Contacts)
    ->Iterations(20)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(openList, trash, NavigationSection::RecentlyDeleted)
    ->Iterations(20)
    ->Unit(benchmark::kMillisecond);

void scrollList(benchmark::State& state, NavigationSection section) {
  ManyPeople home;
  home.show(section);
  QQuickItem* list = home.list(section);
  qint64 position = 0;
  for (auto _ : state) {
    // 500 rounds of 120 end at 60,000, well before the wrap at 114,000, so there is no jump back
    // to the top among them.
    position = (position + 120) % (60 * 1900);
    list->setProperty("contentY", position);
    home.drawFrame();
  }
}
BENCHMARK_CAPTURE(scrollList, people, NavigationSection::Contacts)
    ->Iterations(500)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(scrollList, trash, NavigationSection::RecentlyDeleted)
    ->Iterations(500)
    ->Unit(benchmark::kMillisecond);

/// 2,000 recordings that take room on this computer, on their page in the settings.
struct FullDisk : DrawnHome {
  FullDisk() {
    addMany(2000);
    session.run(
        "INSERT OR REPLACE INTO podcast_sync_intent(id, owner_id, enabled) SELECT id, 'ann', 1 FROM "
        "recordings");
    view->waitFor([&] { return view->find("card r1"); }, 60'000);
    resultOf(session.cubit->state().storage->refresh());
    navigation->navigateToProfile();
    drawFrame();
  }
  void show(const QString& page) {
    navigation->selectProfileMenuItem(page);
    drawFrame();
  }
};

void openStorage(benchmark::State& state) {
  FullDisk home;
  for (auto _ : state) {
    state.PauseTiming();
    // Another page in between, so that each round opens the storage page anew.
    home.show("language");
    state.ResumeTiming();
    home.show("local_storage");
  }
}
BENCHMARK(openStorage)->Iterations(20)->Unit(benchmark::kMillisecond);

void scrollStorage(benchmark::State& state) {
  FullDisk home;
  home.show("local_storage");
  QQuickItem* list = home.view->item("storedItems");
  // Scrolling an empty list would give a fine but meaningless time. After this error the loop
  // below runs no rounds.
  if (list->property("count") != 2000) state.SkipWithError("the recordings aren't listed");
  qint64 position = 0;
  for (auto _ : state) {
    position = (position + 120) % (70 * 1900);
    list->setProperty("contentY", position);
    home.drawFrame();
  }
}
BENCHMARK(scrollStorage)->Iterations(500)->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
  // Both must be set before the application is made, as Qt chooses its platform then. They let it
  // run without a display.
  qputenv("QT_QPA_PLATFORM", "offscreen");
  qputenv("QT_QUICK_BACKEND", "software");
  const QGuiApplication application(argc, argv);
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
