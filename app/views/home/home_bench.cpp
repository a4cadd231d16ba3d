// What a library of 10,000 recordings in 50 folders costs the window's thread, drawn without a graphics card.
// The CPU time counts: a frame has 16 ms of it.
#include <benchmark/benchmark.h>

#include <QGuiApplication>
#include <QSignalSpy>

#include "app/views/home/home_window.h"

namespace {

constexpr int kRecordings = 10'000;

struct LargeHome : HomeWindow {
  LargeHome() {
    for (int i = 0; i < 50; i++) addFolder(QStringLiteral("f%1").arg(i), QStringLiteral("Season %1").arg(i));
    addMany(kRecordings);
    view->waitFor([&] { return view->find("card r1"); }, 60'000);
    resultOf(session.cubit->state().storage->refresh());
    view->waitFor([&] { return view->item("detailPages")->opacity() == 1; });
  }

  RecordingCubit& library() { return *account->recordings(); }
  void drawFrame() {
    QSignalSpy frames(&view->window(), &QQuickWindow::frameSwapped);
    view->window().update();
    if (!frames.wait()) throw std::runtime_error("no frame was drawn");
  }
};

/// One frame, by its pixels: a fast wheel, and a drag of the scroll bar that leaves no card where it was.
void scrollFrame(benchmark::State& state) {
  LargeHome home;
  QQuickItem* list = home.view->item("podcastList");
  qint64 position = 0;
  for (auto _ : state) {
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
    const QString title = QString::number(round++);
    QEventLoop wait;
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
  home.library().togglePodcastMultiSelection(all[kRecordings - 1], false, rows->ids());
  for (auto _ : state) {
    home.library().togglePodcastMultiSelection(all[2], true, rows->ids());
    home.drawFrame();
  }
}
BENCHMARK(toggleInWholeSelection)->Iterations(100)->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
  qputenv("QT_QPA_PLATFORM", "offscreen");
  qputenv("QT_QUICK_BACKEND", "software");
  const QGuiApplication application(argc, argv);
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
