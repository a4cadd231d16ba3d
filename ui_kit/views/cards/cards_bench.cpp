/*
 * Measures how long a list of 10000 cards takes to open and to scroll, one frame per round. Both
 * benchmarks share the QML below, whose cards have a subtitle, a trailing icon and a menu
 * function.
 */
#include <benchmark/benchmark.h>

#include "testing/stage.h"

namespace {

const QByteArray list = R"(ListView {
  width: 400; height: 900
  model: 10000
  reuseItems: true
  delegate: BaseCard {
    required property int index
    width: 400; title: "Recording " + index; titleMaxLines: 3
    subtitle: OrvoText { look: TextStyles.bodyRegularS; text: index + " minutes" }
    trailing: OrvoIcon { name: "cloud_download"; size: OrvoIconSize.Small }
    actions: () => [[{ label: "Rename" }]]
    showActionsButton: true
  }
})";

void opensAListOfCards(benchmark::State& state) {
  Stage stage(list);
  for (auto _ : state) {
    const auto view = stage.make();
    stage.nextFrame();
  }
}
BENCHMARK(opensAListOfCards)->Unit(benchmark::kMillisecond);

/// One frame. The argument is the number of pixels by which the list moves in it.
void scrollsAListOfCards(benchmark::State& state) {
  // The view is made outside the loop, so only scrolling is timed.
  Stage stage(list);
  const auto view = stage.make();
  int64_t step = 0;
  for (auto _ : state) {
    // The position wraps before 600000: with steps of 60 it is back at 0 after 10000 frames.
    view->setProperty("contentY", double(++step * state.range(0) % 600000));
    stage.nextFrame();
  }
}
BENCHMARK(scrollsAListOfCards)->Arg(60)->Arg(900)->Unit(benchmark::kMillisecond);

}  // namespace
