/*
 * Measures how long the timeline takes to answer common actions and draw the frame that follows.
 * Each benchmark builds a LongRecording outside the timed loop, then changes one thing per round
 * through the stage, the fake application or a property. The steps run in cycles, so the number of
 * rounds doesn't carry the view or the pointer out of range. Drags also check that they had an
 * effect, so that a missed press isn't measured as a fast drag.
 */
#include <benchmark/benchmark.h>

#include <QGuiApplication>

#include "testing/stage.h"
#include "ui_kit/views/editor/timeline/testing/fake_timeline.h"
#include "ui_kit/views/editor/timeline/view/video_timeline_area.h"

namespace {

/// Three hours with 4,000 turns of eight speakers, 3,000 clips in three lanes and 1,000 sections of noise, as
/// wide as a screen. Each round ends with its frame.
struct LongRecording {
  // The fake's data and status are complete before the view is made, so the view starts with all
  // of it.
  explicit LongRecording(double secondsShown, TimelineWaveformStatus status = TimelineWaveformStatus::Ready) {
    application.statusAt = [status](Seconds) { return status; };
    std::vector<std::pair<QString, Seconds>> turns;
    // 4,000 turns of 2.7 s make 10,800 s. The names run 0, 5, 2, 7, 4, 1, 6, 3 and repeat, so all
    // eight speakers occur and neighbours always differ.
    for (int i = 0; i < 4000; i++)
      turns.emplace_back(QStringLiteral("speaker %1").arg(i * 5 % 8), Seconds(2.7));
    application.speak(turns);
    // A section begins every 10.8 s and lasts 10, which leaves gaps of 0.8 s and spreads 1,000 of
    // them over the three hours. The adjustment covers seconds 2 to 4 of each.
    for (int i = 0; i < 1000; i++) {
      const TimeRange span{Seconds(i * 10.8), Seconds(i * 10.8 + 10)};
      const QString id = QString::number(i);
      application.clips.separated.push_back({"m" + id, span});
      application.clips.separated.push_back({"n" + id, span, true});
      application.clips.background.push_back({"b" + id, span, {Seconds(0), Seconds(10)}});
      application.adjustments.push_back({"s" + id, {span.start + Seconds(2), span.start + Seconds(4)}, {-6}});
    }
    // 300 s in view give 6.4 pixels per second, 3,600 s about 0.53.
    view = stage.make({{"timeline", QVariant::fromValue<TimelineDelegate*>(&application)},
                       {"scrollSync", QVariant::fromValue(&sync)},
                       {"pixelsPerSecond", 1920 / secondsShown}});
    timeline = qobject_cast<VideoTimelineArea*>(view.get());
    // Lets the work that starts with the view run before anything is timed.
    for (int i = 0; i < 20; i++) nextFrame();
  }
  void nextFrame() {
    QCoreApplication::processEvents();
    stage.nextFrame();
  }

  // The order of the members matters: the view is destroyed first, before the stage and before the
  // sync and application it points to.
  FakeTimeline application;
  EditorScrollSync sync;
  Stage stage{"import Orvo.EditorTimeline\nVideoTimeline { width: 1920 }", {1920, 300}};
  std::unique_ptr<QQuickItem> view;
  VideoTimelineArea* timeline;
};

/// The argument is the number of seconds in view.
void movesThePlayhead(benchmark::State& state) {
  LongRecording recording(double(state.range(0)));
  int step = 0;
  for (auto _ : state) {
    // From 10 to 19.9 s in steps of 0.1, which is 0.64 pixels with 300 s in view, then back to 10.
    recording.application.playheadPosition.set(Seconds(10 + step++ % 100 * 0.1));
    recording.stage.nextFrame();
  }
}
BENCHMARK(movesThePlayhead)->Arg(300)->Unit(benchmark::kMillisecond);

void movesTheHoverLine(benchmark::State& state) {
  LongRecording recording(double(state.range(0)));
  int step = 0;
  for (auto _ : state) {
    // Runs from x = 100 to 1585 at one height, then starts again.
    recording.stage.point(QEvent::MouseMove, QPointF(100 + step++ % 100 * 15, 110));
    recording.stage.nextFrame();
  }
}
BENCHMARK(movesTheHoverLine)->Arg(300)->Unit(benchmark::kMillisecond);

void scrolls(benchmark::State& state) {
  LongRecording recording(double(state.range(0)));
  int step = 0;
  for (auto _ : state) {
    recording.timeline->scrollTo(200 + step++ % 100 * 7);
    recording.stage.nextFrame();
  }
}
BENCHMARK(scrolls)->Arg(300)->Arg(3600)->Unit(benchmark::kMillisecond);

void dragsARange(benchmark::State& state) {
  LongRecording recording(double(state.range(0)));
  // Pressed once before the loop, so the rounds measure an ongoing drag and not its beginning.
  recording.stage.point(QEvent::MouseButtonPress, {300, 110}, Qt::LeftButton);
  int step = 0;
  for (auto _ : state) {
    recording.stage.point(QEvent::MouseMove, QPointF(400 + step++ % 100 * 7, 110), Qt::LeftButton);
    recording.stage.nextFrame();
  }
  // Checked while the button is still down. Without a range the rounds have measured plain pointer
  // moves.
  if (!recording.application.mark().range()) state.SkipWithError("no range was chosen");
  recording.stage.point(QEvent::MouseButtonRelease, {400, 110});
}
BENCHMARK(dragsARange)->Arg(300)->Arg(3600)->Unit(benchmark::kMillisecond);

void dragsAClip(benchmark::State& state) {
  LongRecording recording(double(state.range(0)));
  // The third section lasts from 21.6 to 31.6 s, so 26.6 is its middle, the place farthest from
  // both edges.
  const QPointF clip(recording.timeline->geometry().xOf(Seconds(26.6)), 230);
  recording.stage.point(QEvent::MouseButtonPress, clip, Qt::LeftButton);
  int step = 0;
  for (auto _ : state) {
    // The first move is already 10 pixels away from the press.
    recording.stage.point(QEvent::MouseMove, clip + QPointF(10 + step++ % 100 * 7, 0), Qt::LeftButton);
    recording.stage.nextFrame();
  }
  recording.stage.point(QEvent::MouseButtonRelease, clip);
  // Looked up after the release, in the calls the fake has logged. If the press missed the
  // background clip, the run reports an error instead of a time.
  if (recording.application.log.calls.filter("moveBackgroundClips").isEmpty())
    state.SkipWithError("no clip was moved");
}
BENCHMARK(dragsAClip)->Arg(300)->Arg(3600)->Unit(benchmark::kMillisecond);

void shimmers(benchmark::State& state) {
  LongRecording recording(double(state.range(0)), TimelineWaveformStatus::Pending);
  for (auto _ : state) {
    // Blocks until an event arrives, so the wall time of a round includes that wait.
    QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    recording.stage.nextFrame();
  }
}
BENCHMARK(shimmers)->Arg(300)->Arg(3600)->Unit(benchmark::kMillisecond);

void zooms(benchmark::State& state) {
  LongRecording recording(double(state.range(0)));
  int step = 0;
  for (auto _ : state) {
    // The first round zooms to 1.25 and the next back to 1, so every round changes the scale: 8
    // and 6.4 pixels per second with 300 s in view.
    recording.timeline->setProperty("pixelsPerSecond",
                                    1920 / double(state.range(0)) * (step++ % 2 ? 1 : 1.25));
    recording.stage.nextFrame();
  }
}
BENCHMARK(zooms)->Arg(300)->Arg(3600)->Unit(benchmark::kMillisecond);

void collapses(benchmark::State& state) {
  LongRecording recording(double(state.range(0)));
  int step = 0;
  for (auto _ : state) {
    // Goes from 0.1 to 0.89 and jumps back, so neither end of the animation is reached.
    recording.timeline->setProperty("progress", 0.1 + step++ % 80 * 0.01);
    recording.stage.nextFrame();
  }
}
BENCHMARK(collapses)->Arg(300)->Arg(3600)->Unit(benchmark::kMillisecond);

void showsNewLanesAfterAnEdit(benchmark::State& state) {
  LongRecording recording(double(state.range(0)));
  int step = 0;
  for (auto _ : state) {
    // Building the turns isn't timed, the answer to dataChanged is.
    state.PauseTiming();
    std::vector<std::pair<QString, Seconds>> turns;
    // One of the first nine turns lasts 2 s instead of 2.7, another one each round. All that
    // follows it shifts by 0.7 s, so no round repeats the transcript before it.
    for (int i = 0; i < 4000; i++)
      turns.emplace_back(QStringLiteral("speaker %1").arg(i * 5 % 8), Seconds(i == step % 9 ? 2 : 2.7));
    recording.application.speak(turns);
    step++;
    state.ResumeTiming();
    Q_EMIT recording.application.dataChanged();
    recording.stage.nextFrame();
  }
}
BENCHMARK(showsNewLanesAfterAnEdit)->Arg(300)->Arg(3600)->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
  // Set before the application is made, because Qt chooses its platform plugin then. The
  // benchmarks need no display this way.
  qputenv("QT_QPA_PLATFORM", "offscreen");
  const QGuiApplication application(argc, argv);
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
