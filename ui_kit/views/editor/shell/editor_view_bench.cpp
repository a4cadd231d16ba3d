#include <benchmark/benchmark.h>

#include <QGuiApplication>

#include "testing/stage.h"
#include "ui_kit/theme/motion.h"
#include "ui_kit/views/editor/model/testing/fake_editor_page.h"
#include "ui_kit/views/editor/model/testing/fake_transcript_viewer_delegate.h"
#include "ui_kit/views/editor/model/testing/long_transcript.h"
#include "ui_kit/views/editor/shell/editor_view_area.h"
#include "ui_kit/views/editor/timeline/testing/fake_timeline.h"

namespace {

/// The whole editor over three hours of talk, without an engine.
struct LongEditor {
  LongEditor() {
    transcript.shown = makeTranscript(longTranscript(4000));
    timeline.shown = transcript.shown;
    timeline.length = timeline.shown.duration();
  }
  void open() {
    item = stage.make({{"document", QVariant::fromValue<EditorDocument*>(&document)},
                       {"compositions", QVariant::fromValue<EditorCompositions*>(&compositions)},
                       {"notices", QVariant::fromValue<EditorNotices*>(&notices)},
                       {"sync", QVariant::fromValue<SyncSource*>(&sync)},
                       {"host", QVariant::fromValue<EditorHost*>(&host)},
                       {"transcript", QVariant::fromValue<TranscriptViewerDelegate*>(&transcript)},
                       {"timeline", QVariant::fromValue<TimelineDelegate*>(&timeline)}});
    stage.nextFrame();
  }
  void openWithLanes() {
    open();
    while (!static_cast<EditorViewArea&>(*item).lanes()) QCoreApplication::processEvents();
    stage.nextFrame();
  }

  FakeEditorDocument document;
  FakeEditorCompositions compositions;
  FakeEditorNotices notices;
  FakeSyncSource sync;
  FakeEditorHost host;
  FakeTranscriptViewerDelegate transcript;
  FakeTimeline timeline;
  Stage stage{"import Orvo.EditorShell\nEditorView { width: 1300; height: 768 }", {1300, 768}};
  std::unique_ptr<QQuickItem> item;
};

/// From the wish to edit to the text on screen.
void editorOpens(benchmark::State& state) {
  LongEditor editor;
  for (auto _ : state) {
    editor.open();
    state.PauseTiming();
    editor.item.reset();
    state.ResumeTiming();
  }
}

/// Another word is heard, and the playhead moves.
void playheadMoves(benchmark::State& state) {
  LongEditor editor;
  editor.openWithLanes();
  int word = 0;
  for (auto _ : state) {
    word = (word + 1) % 100;
    editor.timeline.playhead().set(editor.transcript.shown[quint32(word)].time().start);
    editor.transcript.stateIndex = word;
    Q_EMIT editor.transcript.playbackTicked(word);
    editor.stage.nextFrame();
  }
}

/// A word goes, to the frame that shows the text without it.
void wordIsDeleted(benchmark::State& state) {
  LongEditor editor;
  editor.openWithLanes();
  const ShownTranscript whole(editor.transcript.shown);
  const TranscriptSnapshot cut = without(whole, 4000, 30).snapshot();
  bool isCut = false;
  for (auto _ : state) {
    isCut = !isCut;
    editor.timeline.shown = isCut ? cut : whole.snapshot();
    editor.transcript.publish(editor.timeline.shown);
    Q_EMIT editor.timeline.dataChanged();
    editor.stage.nextFrame();
  }
}

}  // namespace

BENCHMARK(editorOpens)->Unit(benchmark::kMillisecond);
BENCHMARK(playheadMoves)->Unit(benchmark::kMillisecond);
BENCHMARK(wordIsDeleted)->Unit(benchmark::kMillisecond);

int main(int argc, char** argv) {
  qputenv("QT_QPA_PLATFORM", "offscreen");
  QGuiApplication application(argc, argv);
  Motion::instance().setReduced(true);
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
