/*
 * Measures the time to draw one picture of a knob's glow and one of an orb.
 */
#include <benchmark/benchmark.h>

#include <QGuiApplication>

#include "ui_kit/views/status/preview_orb.h"
#include "ui_kit/views/values/knob_glow_painter.h"

namespace {

void turnsAKnob(benchmark::State& state) {
  KnobGlowPainter glow;
  glow.setSize({72, 72});
  glow.setProperty("value", 0.6);
  glow.setProperty("glowColor", QColor(Qt::blue));
  for (auto _ : state) benchmark::DoNotOptimize(glow.picture(1));
}
BENCHMARK(turnsAKnob)->Unit(benchmark::kMicrosecond);

void movesAnOrb(benchmark::State& state) {
  // Worked out before the loop, so that only the drawing is timed.
  const auto shape = PreviewOrb::shapeOf("hello");
  for (auto _ : state) benchmark::DoNotOptimize(PreviewOrb::draw(24, 0.4, shape));
}
BENCHMARK(movesAnOrb)->Unit(benchmark::kMicrosecond);

}  // namespace

int main(int argc, char** argv) {
  // Has to come before the application is built, which chooses its platform then. No display is
  // needed this way.
  qputenv("QT_QPA_PLATFORM", "offscreen");
  QGuiApplication application(argc, argv);
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
