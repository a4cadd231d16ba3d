// Edits of a recording of 100,000 words. Goals: 100 µs for an edit; 1 µs for undo, redo and
// index to time and back; 10 ms for 3,000 breaths; 50 ms to bring back a passage that had 1,900 cuts.
#include <benchmark/benchmark.h>

#include "engine/edit/editor.h"

namespace engine {
namespace {

constexpr uint32_t kWords = 100'000;
// The benchmarks count on a fresh editor giving this number to the composition that makeEditor
// creates.
constexpr uint64_t kComposition = 1;

// Words lie back to back in one source, 5184 frames each. The last one starts at 518,394,816,
// which still fits the 32 bits of a start.
Editor makeEditor() {
  auto material = std::make_shared<Material>();
  const uint32_t source = material->addSource({.frames = uint64_t(kWords) * 5184});
  std::vector<Unit> units;
  for (uint32_t i = 0; i < kWords; ++i) {
    units.push_back(material->addUnit({.source = source, .start = i * 5184, .frames = 5184}));
  }
  Editor editor(material, EditList::of(units));
  editor.createComposition(QStringLiteral("Cut"));
  return editor;
}

// A fixed seed repeats the same places in every run, though all benchmarks draw from the one
// sequence. The lowest bits of such a generator repeat soonest, so they are shifted out. Results
// end at 99,899, which leaves room for first + 2 and for a list that has lost up to 100 words.
uint32_t somewhere() {
  static uint32_t seed = 1;
  seed = seed * 1664525 + 1013904223;
  return (seed >> 8) % (kWords - 100);
}

void eraseWords(benchmark::State& state) {
  Editor editor = makeEditor();
  for (auto _ : state) {
    const uint32_t first = somewhere();
    editor.erase(kComposition, {first, first + 2});
    // Undo runs untimed and brings the list back to full length, so each iteration erases from the
    // same edit.
    state.PauseTiming();
    editor.undo();
    state.ResumeTiming();
  }
}

void insertSilence(benchmark::State& state) {
  Editor editor = makeEditor();
  for (auto _ : state) {
    editor.addSilence(kComposition, somewhere(), 100);
    state.PauseTiming();
    editor.undo();
    state.ResumeTiming();
  }
}

void moveWord(benchmark::State& state) {
  Editor editor = makeEditor();
  // Without an undo, each move starts from the order that the earlier ones left. The number of
  // units stays the same, so the indices remain valid. Finding the id of the unit is part of the
  // time.
  for (auto _ : state) editor.moveUnit(kComposition, editor.list()[somewhere()].id, somewhere());
}

void acceptGroup(benchmark::State& state) {
  Editor editor = makeEditor();
  for (auto _ : state) {
    state.PauseTiming();
    const uint32_t first = somewhere();
    const auto group = editor.proposeErase({first, first + 2});
    state.ResumeTiming();
    editor.settleGroup(kComposition, *group, true);
    state.PauseTiming();
    // One undo for the acceptance and one for the proposal before it.
    editor.undo();
    editor.undo();
    state.ResumeTiming();
  }
}

/// Everything is said faster: each word gives way to another.
void acceptAnotherSpeed(benchmark::State& state) {
  Editor editor = makeEditor();
  Editor::Draft draft;
  // The unit is taken by value, so the new pace is set on a copy. All indices refer to the list
  // before the change: word 7 is erased at 7 and its faster copy goes in at 8.
  editor.list().forEach(0, kWords, [&](Unit unit, uint32_t index, uint64_t) {
    unit.setPace({110});
    draft.erased.push_back({index, index});
    draft.inserted.push_back({index + 1, {unit}});
  });
  for (auto _ : state) {
    state.PauseTiming();
    // The draft is built once and passed as a span of one, so all 100,000 replacements form a
    // single group.
    const auto groups = editor.propose(QStringLiteral("speed"), {&draft, 1}, StepKind::ChangeSpeed);
    state.ResumeTiming();
    editor.settleGroup(kComposition, groups[0], true);
    state.PauseTiming();
    editor.undo();
    editor.undo();
    state.ResumeTiming();
  }
}

void restorePassage(benchmark::State& state) {
  Editor editor = makeEditor();
  std::vector<uint64_t> words;
  editor.list().forEach(50'000, 56'000,
                        [&](const Unit& unit, uint32_t, uint64_t) { words.push_back(unit.id); });
  // Each cut shifts the rest forward, so raising the index by one takes every second word: 50,000,
  // 50,002 and so on up to 53,798.
  for (uint32_t i = 0; i < 1900; ++i) editor.erase(kComposition, {50'000 + i, 50'000 + i});
  // Both ends are included, which makes 4,100 words. With the 1,900 already gone, these are
  // exactly the 6,000 whose ids were collected above.
  editor.erase(kComposition, {50'000, 54'099});
  for (auto _ : state) {
    editor.restoreWords(kComposition, words, 50'000, 50'000);
    state.PauseTiming();
    editor.undo();
    state.ResumeTiming();
  }
}

/// A request of 100 parts, between which one went on editing by hand.
void takeBackRequest(benchmark::State& state) {
  for (auto _ : state) {
    state.PauseTiming();
    // Built anew each time, untimed, because the timed undo uses up the request and the edits by
    // hand would pile up.
    Editor editor = makeEditor();
    std::optional<int64_t> request;
    for (int i = 0; i < 100; ++i) {
      const uint32_t byHand = somewhere(), part = somewhere();
      editor.erase(kComposition, {byHand, byHand});
      // The first part opens the compound step; the others join it by its id, although an edit by
      // hand lies between them.
      request ? editor.continueCompound(*request) : editor.beginCompound();
      editor.proposeText({part, part}, QStringLiteral("so"));
      editor.endCompound();
      if (!request) request = editor.history().undoSteps().back().id;
    }
    state.ResumeTiming();
    // Takes back the step by its id, with edits by hand made after its first part still standing.
    editor.undo(*request);
  }
}

void undoAndRedo(benchmark::State& state) {
  Editor editor = makeEditor();
  editor.erase(kComposition, {5, 5});
  for (auto _ : state) {
    editor.undo();
    editor.redo();
  }
}

void indexToTimeAndBack(benchmark::State& state) {
  Editor editor = makeEditor();
  // The result is handed to DoNotOptimize so that the lookups can't be dropped as unused.
  for (auto _ : state) benchmark::DoNotOptimize(editor.list().indexAt(editor.list().frameOf(somewhere())));
}

/// A breath in each of 3,000 pauses.
Editor& breathing() {
  // Built on first use and shared by both breath benchmarks. Every 33rd unit is a pause, 3,030 in
  // all.
  static Editor editor = [] {
    auto material = std::make_shared<Material>();
    const uint32_t source = material->addSource({.frames = uint64_t(kWords) * 5184});
    std::vector<Unit> units;
    std::vector<Breath> breaths;
    for (uint32_t i = 0; i < kWords; ++i) {
      Unit unit = {.source = source, .start = i * 5184, .frames = 5184};
      if (i % 33 == 32) {
        unit.flags = kSilence;
        unit.text = unit.frames;
        // Breaths are added in rising order, as breathsIn needs for its binary searches, and each
        // lies wholly inside its pause.
        breaths.push_back({unit.start + 1000, unit.start + 4000, 0.9f});
      }
      units.push_back(material->addUnit(unit));
    }
    Editor result(material, EditList::of(units));
    result.setBreaths({{source, breaths}});
    result.createComposition(QStringLiteral("Cut"));
    return result;
  }();
  return editor;
}

void listBreaths(benchmark::State& state) {
  // The snapshot is held outside the loop, so only the listing is timed.
  const Snapshot edit = breathing().snapshot();
  for (auto _ : state) benchmark::DoNotOptimize(placesOfBreaths(edit.list, *edit.breaths));
}

void changeBreathLevel(benchmark::State& state) {
  float gainDb = 0;
  for (auto _ : state) {
    // The gain falls with each iteration, so the new mix differs from the last.
    breathing().changeBreaths(kComposition, [&](BreathMix& mix) { mix.gainDb = --gainDb; });
    benchmark::DoNotOptimize(placesOfBreaths(breathing().list(), *breathing().state().breaths));
  }
}

BENCHMARK(listBreaths);
BENCHMARK(changeBreathLevel);
BENCHMARK(eraseWords);
BENCHMARK(insertSilence);
BENCHMARK(moveWord);
BENCHMARK(acceptGroup);
BENCHMARK(acceptAnotherSpeed);
BENCHMARK(restorePassage);
BENCHMARK(takeBackRequest);
BENCHMARK(undoAndRedo);
BENCHMARK(indexToTimeAndBack);

}  // namespace
}  // namespace engine
