/*
 * Times the kit's views and its list model: making and recoloring buttons, moving level meters,
 * opening and filtering a picker, and assigning new rows. Each benchmark prepares its scene or
 * rows before the loop, so that this setup stays out of the time. Where drawing counts,
 * stage.nextFrame() is called inside the loop; without it a change is timed but not its frame.
 */
#include <benchmark/benchmark.h>

#include <cmath>

#include "testing/stage.h"
#include "ui_kit/data/keyed_list_model.h"
#include "ui_kit/theme/theme.h"
#include "ui_kit/views/values/level_meter_bar.h"

namespace {

// Of this variant, both box and label change with the brightness.
const QByteArray buttons = R"(Grid {
  columns: 20
  Repeater { model: 400; OrvoButton { label: "Save"; variant: ButtonVariant.Secondary } }
})";

void makes400Buttons(benchmark::State& state) {
  Stage stage(buttons);
  for (auto _ : state) {
    auto grid = stage.make();
    // Destroying the 400 buttons isn't part of the measure, so the clock stands still for it.
    state.PauseTiming();
    grid.reset();
    state.ResumeTiming();
  }
}
BENCHMARK(makes400Buttons)->Unit(benchmark::kMillisecond);

void recolors400Buttons(benchmark::State& state, bool withFrame) {
  Stage stage(buttons);
  const auto grid = stage.make();
  // Draws the first frame before the clock runs, so that it doesn't count as part of a recoloring.
  stage.nextFrame();
  Theme& theme = Theme::instance();
  for (auto _ : state) {
    // Both arguments read dark() before apply() runs, so the brightness flips and the palette
    // alternates between 3 and 0 from pass to pass.
    theme.apply(!theme.dark(), BrandThemePalette::all[theme.dark() ? 3 : 0]);
    if (withFrame) stage.nextFrame();
  }
}
BENCHMARK_CAPTURE(recolors400Buttons, alone, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(recolors400Buttons, withItsFrame, true)->Unit(benchmark::kMillisecond);

/// One frame of a mixer with 128 faders, drawn without a graphics card.
void moves128Meters(benchmark::State& state) {
  Stage stage("Grid { columns: 4; spacing: 12; Repeater { model: 128; ControlSlider {} } }");
  const auto grid = stage.make();
  QList<LevelMeterBar*> meters;
  for (const QQuickItem* fader : grid->childItems()) meters << fader->findChildren<LevelMeterBar*>();
  double phase = 0;
  for (auto _ : state) {
    // The phase runs on from meter to meter, so neighbours get different levels, and abs() keeps
    // them within 0 to 1.
    for (LevelMeterBar* meter : meters) meter->setLevel(std::abs(std::sin(phase += 0.37)));
    stage.nextFrame();
  }
}
BENCHMARK(moves128Meters)->Unit(benchmark::kMillisecond);

const QByteArray picker = R"(SearchPickerList {
  width: 400; height: 400
  textOf: row => row.title
  delegate: FolderCard { required property var modelData; width: 390; title: modelData.title }
})";

QVariantMap pickerRows(int64_t count) {
  QVariantList items;
  for (int i = 0; i < count; i++) items << QVariantMap{{"title", QString("Recording %1").arg(i)}};
  return {{"items", items}};
}

void opensAPicker(benchmark::State& state) {
  Stage stage(picker);
  const QVariantMap rows = pickerRows(state.range(0));
  for (auto _ : state) {
    const auto view = stage.make(rows);
    stage.nextFrame();
  }
}
BENCHMARK(opensAPicker)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);

/// One letter typed or taken back, with its frame. Nearly all rows match, which costs most.
void filtersAPicker(benchmark::State& state) {
  Stage stage(picker);
  const auto view = stage.make(pickerRows(state.range(0)));
  auto* field = view->findChild<QQuickItem*>("pickerField");
  // Neighbouring queries differ, also from the last back to the first, so each pass really changes
  // the text.
  const char* const queries[] = {"r", "re", "recording 1", "recording 12", "recording 1", ""};
  size_t typed = 0;
  for (auto _ : state) {
    field->setProperty("text", queries[typed++ % std::size(queries)]);
    stage.nextFrame();
  }
}
BENCHMARK(filtersAPicker)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);

struct TitleRow {
  int id = 0;
  QString title;
  int key() const { return id; }
  bool operator==(const TitleRow&) const = default;
};

/// A new version of a list of 10,000 rows.
void assignsRows(benchmark::State& state, void (*change)(std::vector<TitleRow>&)) {
  std::vector<TitleRow> rows;
  for (int i = 0; i < 10000; i++) rows.push_back({i, QString("Recording %1").arg(i)});
  KeyedListModel<TitleRow> list;
  list.assign(rows);
  for (auto _ : state) {
    change(rows);
    list.assign(rows);
  }
}
BENCHMARK_CAPTURE(assignsRows, oneChanged, [](std::vector<TitleRow>& rows) {
  // Flips the case of one letter, 'R' (82) to 'r' (114) and back, so the row differs on each pass
  // while its key stays.
  rows[5000].title[0].unicode() ^= 32;
})->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(assignsRows, oneMoved, [](std::vector<TitleRow>& rows) {
  // The first row goes to the end, and the others keep their order: 0, 1, 2 becomes 1, 2, 0.
  std::rotate(rows.begin(), rows.begin() + 1, rows.end());
})->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(assignsRows, reversed, [](std::vector<TitleRow>& rows) {
  std::ranges::reverse(rows);
})->Unit(benchmark::kMillisecond);

}  // namespace
