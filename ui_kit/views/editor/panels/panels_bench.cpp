/*
 * Measures what one frame costs in the mixer and on the radar after eight levels have changed.
 * Both benchmarks share a template that fills a model, puts the panel on a stage, and then in each
 * round sets new levels at the source and asks for a frame.
 */
#include <benchmark/benchmark.h>

#include <QGuiApplication>
#include <cmath>

#include "testing/stage.h"
#include "ui_kit/views/editor/panels/mixer/mixer_speakers.h"
#include "ui_kit/views/editor/panels/spatial/spatial_radar_area.h"

namespace {

const auto colors = {0xFF30A763, 0xFFB571D6, 0xFF0A8DCD, 0xFFB7353A,
                     0xFF4F5AC5, 0xFFC99700, 0xFFE57373, 0xFF767676};

SpatialRadarArea* radarIn(const QQuickItem& view) { return view.findChild<SpatialRadarArea*>(); }

/// One frame of a panel in which eight levels have changed.
template <class Speakers>
void moves8Levels(benchmark::State& state, const QByteArray& panel) {
  Stage stage("import Orvo.EditorPanels\n" + panel);
  Speakers speakers;
  auto rows = speakers.rows();
  for (const auto color : colors) {
    auto& row = rows.emplace_back();
    row.id = row.name = QString::number(rows.size());
    row.color = QColor::fromRgba(QRgb(color));
    // Only rows with an angle get one: 1 * 12 - 54 = -42 for the first, up to 8 * 12 - 54 = 42 for
    // the last.
    if constexpr (requires { row.angleDegrees; }) row.angleDegrees = int(rows.size()) * 12 - 54;
  }
  speakers.assign(rows);
  Observable<SpeakerLevels::Levels> source;
  SpeakerLevels levels(source);
  const auto view =
      stage.make({{"speakers", QVariant::fromValue(&speakers)}, {"levels", QVariant::fromValue(&levels)}});
  SpatialRadarArea* radar = radarIn(*view);
  // Drawn outside of the loop, so that the first frame isn't measured.
  stage.nextFrame();
  double phase = 0;
  for (auto _ : state) {
    SpeakerLevels::Levels next;
    // The phase runs on through speakers and rounds, so the levels keep changing.
    for (const auto& row : rows) next[row.id] = float(std::abs(std::sin(phase += 0.37)));
    source.set(next);
    // A fixed step keeps the work independent of how long a round takes.
    if (radar) radar->advance(Seconds(1 / 60.0));
    stage.nextFrame();
  }
}
void moves8LevelsInTheMixer(benchmark::State& state) {
  moves8Levels<MixerSpeakers>(state, "SharedMixerPanel { width: 360 }");
}
BENCHMARK(moves8LevelsInTheMixer)->Unit(benchmark::kMillisecond);

void moves8LevelsOnTheRadar(benchmark::State& state) {
  moves8Levels<SpatialSpeakers>(state, "SharedSpatialPanel { width: 360 }");
}
BENCHMARK(moves8LevelsOnTheRadar)->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
  qputenv("QT_QPA_PLATFORM", "offscreen");
  QGuiApplication application(argc, argv);
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
