// What the multitrack page with 128 tracks costs the window's thread, drawn without a graphics card. The CPU
// time counts: a frame has 4 ms of it.
#include <benchmark/benchmark.h>

#include <QGuiApplication>
#include <QSignalSpy>

#include "app/views/multitrack/testing/multitrack_window.h"
#include "app/views/multitrack/timeline/multitrack_viewport.h"

namespace {

// One page with 128 tracks, shared by all benchmarks, so each puts back what it changed in the
// view.
struct ManyTracks : MultitrackWindow {
  ManyTracks() {
    const QStringList files = speakInTurns(session.folder, 128, 10);
    import(files);
    openPage();
    // Frames are measured only once the waveforms are there, else empty lanes would be timed.
    if (!draws()) throw std::runtime_error("the waveforms didn't come");
  }
  void drawFrame() {
    // The spy listens before the frame is asked for, so the swap can't slip by unseen.
    QSignalSpy frames(&page->window(), &QQuickWindow::frameSwapped);
    page->window().update();
    if (!frames.wait()) throw std::runtime_error("no frame was drawn");
  }
  MultitrackViewport& view() { return *page->root()->findChild<MultitrackViewport*>(); }
};

/// The engine starts once.
ManyTracks& tracks() {
  // Never deleted: a static object would be destroyed after main has returned, when the
  // application it needs is gone.
  static ManyTracks* const page = new ManyTracks;
  return *page;
}

void movedPlayhead(benchmark::State& state) {
  ManyTracks& page = tracks();
  int frame = 0;
  for (auto _ : state) {
    // Runs from 1 to 5.95 in steps of 0.05 and starts over after 100 frames, so the playhead moves
    // in each frame.
    page.view().setPosition(1 + frame++ % 100 * 0.05);
    page.drawFrame();
  }
}
BENCHMARK(movedPlayhead)->Iterations(300)->Unit(benchmark::kMillisecond);

/// As it does while it follows the playhead: a few pixels a frame.
void movedView(benchmark::State& state) {
  ManyTracks& page = tracks();
  page.view().zoomTo(50);
  int frame = 0;
  for (auto _ : state) {
    page.view().scrollTo(frame++ % 100);
    page.drawFrame();
  }
  // The benchmarks that follow use the same page.
  page.view().zoomTo(0);
}
BENCHMARK(movedView)->Iterations(300)->Unit(benchmark::kMillisecond);

void scrolledLanes(benchmark::State& state) {
  ManyTracks& page = tracks();
  QQuickItem* lanes = page.page->item("lanes");
  int frame = 0;
  for (auto _ : state) {
    // 40 pixels a frame: the 300th frame is at 11,960, so the view never jumps back to the top
    // within a run.
    lanes->setProperty("contentY", frame++ * 40 % 13'000);
    page.drawFrame();
  }
  lanes->setProperty("contentY", -32);
}
BENCHMARK(scrolledLanes)->Iterations(300)->Unit(benchmark::kMillisecond);

void draggedGain(benchmark::State& state) {
  ManyTracks& page = tracks();
  // The press is held through the whole run, so every hover is a step of one drag, over 40 pixels
  // and back to its start.
  const QPoint thumb = page.page->middle("track-gain-" + page.multitrack().tracks()[1].id);
  page.page->press(thumb);
  int frame = 0;
  for (auto _ : state) {
    page.page->hover(thumb + QPoint(frame++ % 40, 0));
    page.drawFrame();
  }
  page.page->release(thumb);
}
BENCHMARK(draggedGain)->Iterations(300)->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
  // Qt reads both when the application and its first window are made, so they are set before.
  qputenv("QT_QPA_PLATFORM", "offscreen");
  qputenv("QT_QUICK_BACKEND", "software");
  const QGuiApplication application(argc, argv);
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
