/*
 * Measures how long the transcript viewer takes for a frame after typical input: opening,
 * scrolling, playback, selecting, edits and search. Each benchmark builds a long transcript with
 * topics and annotations on a fake delegate, mostly opens it scrolled to the middle, and then
 * repeats one input followed by one drawn frame. What comes before the loop isn't timed. The state
 * that the loops share lives in one struct, which has to be opened before its viewer or surface is
 * used.
 */
#include <benchmark/benchmark.h>

#include <QGuiApplication>

#include "testing/stage.h"
#include "ui_kit/views/editor/model/testing/fake_transcript_viewer_delegate.h"
#include "ui_kit/views/editor/model/testing/long_transcript.h"
#include "ui_kit/views/editor/transcript/editor_transcript_viewer_area.h"

namespace {

const QByteArray view =
    "import Orvo.EditorTranscript\nEditorTranscriptViewer { width: 1200; height: 900; editorReady: true }";

std::vector<TranscriptUnitAnnotation> annotations(int count) {
  std::vector<TranscriptUnitAnnotation> made;
  // Unit ids 40 apart: the third annotation sits on 2 * 40 + 5 = 85, and the last of 3000 on
  // 119,965, so they are spread over the text.
  for (int i = 0; i < count; ++i)
    made.push_back({.id = {.unitId = UnitId{quint64(i * 40 + 5)}, .key = QString::number(i)}});
  return made;
}

struct Transcript {
  explicit Transcript(int64_t segments) : segments(segments) {
    QList<TranscriptUnitRecord> units = longTranscript(int(segments));
    // The last topic goes to unit 59 * 2000 = 118,000, so the transcript must be longer than that
    // even when it has a single segment.
    for (int i = 0; i < 60; ++i) units[i * 2000].topic = QStringLiteral("What we talk about %1").arg(i);
    delegate.shown = makeTranscript(units);
  }
  // Opening again makes the new viewer first and then deletes the old one, so a repeated call
  // measures both.
  void open() {
    item = stage.make({{"delegate", QVariant::fromValue<TranscriptViewerDelegate*>(&delegate)},
                       {"scrollSync", QVariant::fromValue(&sync)}});
    viewer().setAnnotations(annotations(3000));
    stage.nextFrame();
  }
  void openInTheMiddle() {
    open();
    surface().scrollTo(surface().contentHeight() / 2, TranscriptSurface::ScrolledBy::View);
    stage.nextFrame();
  }
  EditorTranscriptViewerArea& viewer() { return static_cast<EditorTranscriptViewerArea&>(*item); }
  TranscriptSurface& surface() { return *viewer().property("surface").value<TranscriptSurface*>(); }
  // Reads the answer without a check, so there must be a word below that height: call it after a
  // frame was drawn.
  int wordInSight() { return *surface().flow().firstWordBelow(surface().columnY(300)); }

  int64_t segments;
  FakeTranscriptViewerDelegate delegate;
  EditorScrollSync sync;
  Stage stage{view};
  // Declared last to be destroyed first: the viewer goes before the stage, the scroll sync and the
  // delegate that it was given.
  std::unique_ptr<QQuickItem> item;
};

void firstPicture(benchmark::State& state) {
  Transcript transcript(state.range(0));
  for (auto _ : state) transcript.open();
}

void wheelStep(benchmark::State& state) {
  Transcript transcript(state.range(0));
  transcript.openInTheMiddle();
  TranscriptSurface& surface = transcript.surface();
  for (auto _ : state) {
    surface.scrollTo(surface.contentY() + 100, TranscriptSurface::ScrolledBy::User);
    transcript.stage.nextFrame();
  }
}

void playingWord(benchmark::State& state) {
  Transcript transcript(state.range(0));
  transcript.openInTheMiddle();
  const int first = transcript.wordInSight();
  int word = 0;
  for (auto _ : state) {
    // Stays within 100 words from the first one in sight, so that playback keeps to the same part
    // of the text: after first + 99 comes first again.
    transcript.delegate.stateIndex = first + word++ % 100;
    Q_EMIT transcript.delegate.playbackTicked(transcript.delegate.stateIndex);
    transcript.stage.nextFrame();
  }
}

void dragSelection(benchmark::State& state) {
  Transcript transcript(state.range(0));
  transcript.openInTheMiddle();
  transcript.stage.point(QEvent::MouseButtonPress, {400, 300}, Qt::LeftButton);
  int step = 0;
  for (auto _ : state) {
    // The button stays down since the press at (400, 300). Steps of 37 move the pointer unevenly:
    // (400, 350), (437, 387), and at step 222 (622, 372), always below the press.
    transcript.stage.point(QEvent::MouseMove, {400.0 + step % 400, 350.0 + step % 200}, Qt::LeftButton);
    step += 37;
    transcript.stage.nextFrame();
  }
}

void edits(benchmark::State& state, const char* input, const QVariant& value) {
  Transcript transcript(state.range(0));
  transcript.delegate.original = transcript.delegate.shown;
  transcript.openInTheMiddle();
  transcript.viewer().setProperty(input, value);
  const ShownTranscript whole(transcript.delegate.shown);
  const ShownTranscript less = without(whole, transcript.segments, transcript.wordInSight());
  bool isLess = false;
  for (auto _ : state) {
    // Flips before publishing, so the shorter transcript comes first; the whole one is what is
    // shown already.
    isLess = !isLess;
    transcript.delegate.publish((isLess ? less : whole).snapshot());
    transcript.stage.nextFrame();
  }
}

void anEditArrives(benchmark::State& state) { edits(state, "searchQuery", ""); }
void anEditWhileSearching(benchmark::State& state) { edits(state, "searchQuery", "the"); }
void anEditAmongChanges(benchmark::State& state) { edits(state, "showChanges", true); }

void letterInTheSearch(benchmark::State& state) {
  Transcript transcript(state.range(0));
  transcript.openInTheMiddle();
  const char* queries[] = {"t", "th", "the", "ther"};
  int step = 0;
  for (auto _ : state) {
    // The query grows by a letter three times and then falls back to one letter, so neighbouring
    // steps differ.
    transcript.viewer().setProperty("searchQuery", queries[step++ % 4]);
    transcript.stage.nextFrame();
  }
}

// Each benchmark runs with 4000 segments and with one, which tells the cost of many segments from
// that of many words.
#define TRANSCRIPT_BENCHMARK(NAME) BENCHMARK(NAME)->Arg(4000)->Arg(1)->Unit(benchmark::kMillisecond)
TRANSCRIPT_BENCHMARK(firstPicture);
TRANSCRIPT_BENCHMARK(wheelStep);
TRANSCRIPT_BENCHMARK(playingWord);
TRANSCRIPT_BENCHMARK(dragSelection);
TRANSCRIPT_BENCHMARK(anEditArrives);
TRANSCRIPT_BENCHMARK(anEditWhileSearching);
TRANSCRIPT_BENCHMARK(anEditAmongChanges);
TRANSCRIPT_BENCHMARK(letterInTheSearch);

}  // namespace

int main(int argc, char** argv) {
  // Qt reads the platform while the application is constructed, so this has to come first.
  // Offscreen needs no display.
  qputenv("QT_QPA_PLATFORM", "offscreen");
  QGuiApplication application(argc, argv);
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
