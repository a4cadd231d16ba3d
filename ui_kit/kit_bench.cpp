#include <benchmark/benchmark.h>

#include <QGuiApplication>
#include <cmath>

#include "ui_kit/views/status/preview_orb.h"
#include "ui_kit/views/values/knob_glow_painter.h"
#include "ui_kit/views/waveform/volume_envelope.h"
#include "ui_kit/views/waveform/waveform_painting.h"

namespace {

/// A track of three hours with a volume point every ten seconds.
struct LongTrack {
  std::vector<TimelineWaveformSlot> slots;
  OrvoVolumePoints points;
  QList<double> activity;

  explicit LongTrack(int count) {
    for (int i = 0; i < count; i++) {
      const double time = 10800.0 * (i + 0.5) / count, peak = std::abs(std::sin(i * 0.37));
      slots.push_back({time, -peak, peak});
      activity << peak;
    }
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
BENCHMARK(paintsBars)->Arg(1920)->Arg(100000)->Unit(benchmark::kMicrosecond);

void scalesBarsByTheirVolume(benchmark::State& state) {
  const LongTrack track(100000);
  for (auto _ : state) {
    EnvelopeWalk walk(track.points);
    double sum = 0;
    for (const auto& slot : track.slots) sum += walk.gainAt(slot.timelineSeconds);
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

void turnsAKnob(benchmark::State& state) {
  KnobGlowPainter glow;
  glow.setSize({72, 72});
  glow.setProperty("value", 0.6);
  glow.setProperty("glowColor", QColor(Qt::blue));
  for (auto _ : state) benchmark::DoNotOptimize(glow.picture(1));
}
BENCHMARK(turnsAKnob)->Unit(benchmark::kMicrosecond);

void movesAnOrb(benchmark::State& state) {
  const auto shape = PreviewOrb::shapeOf("hello");
  for (auto _ : state) benchmark::DoNotOptimize(PreviewOrb::draw(24, 0.4, shape));
}
BENCHMARK(movesAnOrb)->Unit(benchmark::kMicrosecond);

}  // namespace

int main(int argc, char** argv) {
  qputenv("QT_QPA_PLATFORM", "offscreen");
  QGuiApplication application(argc, argv);
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
