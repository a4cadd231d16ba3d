/*
 * Measures the waveform at two levels on a made-up track of three hours. The first benchmarks call
 * painting, volume and speech search directly. The others build a Lane on a stage, change its view
 * or send it pointer events, and wait for the frame, so they include the area's own handling. Data
 * is built before the timed loops.
 */
#include <benchmark/benchmark.h>

#include <cmath>

#include "testing/stage.h"
#include "ui_kit/views/waveform/preparation/preparation_waveform_area.h"

namespace {

/// A track of three hours with a volume point every ten seconds.
struct LongTrack {
  std::vector<TimelineWaveformSlot> slots;
  OrvoVolumePoints points;
  QList<double> activity;

  explicit LongTrack(int count) {
    for (int i = 0; i < count; i++) {
      // Slots stand in the middle of their share: 100000 of them lie 0.108 seconds apart.
      const double time = 10800.0 * (i + 0.5) / count, peak = std::abs(std::sin(i * 0.37));
      slots.push_back({time, -peak, peak});
      activity << peak;
    }
    // The gains go round 0.5, 1 and 1.5, so the volume changes in every segment.
    for (int i = 0; i < 1080; i++)
      points << OrvoVolumePoint{OrvoVolumeCurves::Smooth, i * 10.0, 0.5 + i % 3 * 0.5};
  }
};

void paintsBars(benchmark::State& state) {
  const LongTrack track(int(state.range(0)));
  QImage image(1920, 104, QImage::Format_ARGB32_Premultiplied);
  for (auto _ : state) {
    image.fill(Qt::transparent);
    QPainter painter(&image);
    paintWaveformEnvelope(
        painter, image.size(), [](double) { return QColor(Qt::green); }, {}, track.slots,
        [](double time) { return time / 10800 * 1920; }, 0.84);
  }
}
// About one slot for each pixel column, and then about 52 sharing one.
BENCHMARK(paintsBars)->Arg(1920)->Arg(100000)->Unit(benchmark::kMicrosecond);

void scalesBarsByTheirVolume(benchmark::State& state) {
  const LongTrack track(100000);
  for (auto _ : state) {
    // A walk moves forward through ascending times, so each round needs a new one.
    EnvelopeWalk walk(track.points);
    double sum = 0;
    for (const auto& slot : track.slots) sum += walk.gainAt(slot.timelineSeconds);
    // Keeps the compiler from dropping the sum and the loop with it.
    benchmark::DoNotOptimize(sum);
  }
}
BENCHMARK(scalesBarsByTheirVolume)->Unit(benchmark::kMicrosecond);

void findsSpeech(benchmark::State& state) {
  const LongTrack track(100000);
  for (auto _ : state)
    benchmark::DoNotOptimize(preparationActivityBlocks(track.activity, {Seconds(0), Seconds(10800)}));
}
BENCHMARK(findsSpeech)->Unit(benchmark::kMicrosecond);

/// The whole track in a lane as wide as a screen. Each round of these benchmarks ends with its frame.
struct Lane {
  explicit Lane(TimelineWaveformStatus status = TimelineWaveformStatus::Ready) {
    LongTrack track(100000);
    for (size_t i = 0; i < track.slots.size(); i++) {
      track.slots[i].status = status;
      if (i % 100 > 60) track.activity[qsizetype(i)] = 0;  // A pause every ten seconds.
    }
    area->setProperty("activity", QVariant::fromValue(track.activity));
    area->setWaveform(track.slots);
    area->setPoints(track.points);
    // The first frame is drawn here, outside the timed loops.
    stage.nextFrame();
  }
  void show(double start, double seconds) {
    area->setProperty("start", start);
    area->setProperty("end", start + seconds);
  }

  // Order matters: the stage makes the view and the view holds the area. Going in reverse, the
  // view is destroyed before its stage.
  Stage stage{R"(OrvoPreparationWaveform {
    width: 1920; color: "green"; duration: 10800; end: 10800; peakStart: 0; peakEnd: 10800
  })",
              {1920, 104}};
  std::unique_ptr<QQuickItem> view = stage.make();
  PreparationWaveformArea* area = qobject_cast<PreparationWaveformArea*>(view.get());
};

/// The argument is the number of seconds that the lane shows.
void scrollsALane(benchmark::State& state) {
  Lane lane;
  int step = 0;
  for (auto _ : state) {
    // The start moves a second per round and returns to 0 after 49, so the view differs from the
    // last frame.
    lane.show(step++ % 50, double(state.range(0)));
    lane.stage.nextFrame();
  }
}
BENCHMARK(scrollsALane)->Arg(60)->Arg(10800)->Unit(benchmark::kMillisecond);

void hoversOverALane(benchmark::State& state) {
  Lane lane;
  int step = 0;
  for (auto _ : state) {
    lane.stage.point(QEvent::MouseMove, QPointF(100 + step++ % 100 * 15, 52));
    lane.stage.nextFrame();
  }
}
BENCHMARK(hoversOverALane)->Unit(benchmark::kMillisecond);

void dragsAPoint(benchmark::State& state) {
  Lane lane;
  lane.show(0, double(state.range(0)));
  // The point at 10 seconds has a gain of 1, the middle of the lane. With 60 seconds shown it lies
  // at x = 320.
  const QPointF point(10.0 / double(state.range(0)) * 1920, 52);
  lane.stage.point(QEvent::MouseButtonPress, point, Qt::LeftButton);
  int step = 0;
  for (auto _ : state) {
    // At 15 pixels the first move already passes the 12 pixels that a drag needs.
    lane.stage.point(QEvent::MouseMove, point + QPointF(0, 15 + step++ % 20), Qt::LeftButton);
    lane.stage.nextFrame();
  }
  // Had the press missed the point, the loop would have timed something else.
  if (lane.area->readout().isEmpty()) state.SkipWithError("no point was dragged");
  lane.stage.point(QEvent::MouseButtonRelease, point);
}
BENCHMARK(dragsAPoint)->Arg(60)->Arg(10800)->Unit(benchmark::kMillisecond);

void shimmersInALane(benchmark::State& state) {
  Lane lane(TimelineWaveformStatus::Pending);
  for (auto _ : state) {
    // Asks for new bars in each round, so that frames do not depend on the shimmer's own clock.
    Q_EMIT lane.area->barsInputChanged();
    lane.stage.nextFrame();
  }
}
BENCHMARK(shimmersInALane)->Unit(benchmark::kMillisecond);

}  // namespace
