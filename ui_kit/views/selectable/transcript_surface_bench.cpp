#include <benchmark/benchmark.h>

#include <QGuiApplication>

#include "testing/stage.h"
#include "ui_kit/views/editor/model/testing/fake_text_actions.h"
#include "ui_kit/views/editor/model/testing/long_transcript.h"
#include "ui_kit/views/editor/model/transcript_search.h"
#include "ui_kit/views/selectable/transcript_surface.h"

namespace {

const QByteArray view =
    "import Orvo.Selectable\nSelectableTranscript { width: 1000; height: 900; leftPadding: 40; rightPadding: "
    "40 }";

ShownTranscript sample(int64_t segments) {
  return ShownTranscript(makeTranscript(longTranscript(int(segments))));
}

struct Transcript {
  explicit Transcript(int64_t segments) : shown(sample(segments)) {
    surface.setActions(&actions);
    surface.setTranscript(shown);
    surface.scrollTo(surface.contentHeight() / 2, TranscriptSurface::ScrolledBy::View);
    stage.nextFrame();
  }

  FakeTextActions actions;
  ShownTranscript shown;
  Stage stage{view};
  std::unique_ptr<QQuickItem> item = stage.make();
  TranscriptSurface& surface = *static_cast<TranscriptSurface*>(item.get());
};

void firstPicture(benchmark::State& state) {
  const ShownTranscript shown = sample(state.range(0));
  Stage stage(view);
  for (auto _ : state) {
    const auto item = stage.make();
    static_cast<TranscriptSurface&>(*item).setTranscript(shown);
    stage.nextFrame();
  }
}

void wheelStep(benchmark::State& state) {
  Transcript transcript(state.range(0));
  for (auto _ : state) {
    transcript.surface.scrollTo(transcript.surface.contentY() + 100, TranscriptSurface::ScrolledBy::User);
    transcript.stage.nextFrame();
  }
}

void jump(benchmark::State& state) {
  Transcript transcript(state.range(0));
  double y = 0;
  for (auto _ : state) {
    y = std::fmod(y + 77777, transcript.surface.contentHeight() - 1000);
    transcript.surface.scrollTo(y, TranscriptSurface::ScrolledBy::View);
    transcript.stage.nextFrame();
  }
}

void dragSelection(benchmark::State& state) {
  Transcript transcript(state.range(0));
  transcript.stage.point(QEvent::MouseButtonPress, {300, 300}, Qt::LeftButton);
  int step = 0;
  for (auto _ : state) {
    transcript.stage.point(QEvent::MouseMove, {200.0 + step % 600, 350.0 + step % 200}, Qt::LeftButton);
    step += 37;
    transcript.stage.nextFrame();
  }
}

void selectAll(benchmark::State& state) {
  Transcript transcript(state.range(0));
  auto& selection = transcript.surface.selection();
  for (auto _ : state) {
    selection.selectAll({0, transcript.shown.wordCount()}, {0, 1});
    transcript.stage.nextFrame();
    state.PauseTiming();
    selection.clear();
    transcript.stage.nextFrame();
    state.ResumeTiming();
  }
}

void playingWord(benchmark::State& state) {
  Transcript transcript(state.range(0));
  const int first = *transcript.surface.flow().firstWordBelow(transcript.surface.columnY(100));
  int word = 0;
  for (auto _ : state) {
    transcript.surface.setPlayhead(first + word++ % 200, true);
    transcript.stage.nextFrame();
  }
}

void hover(benchmark::State& state) {
  Transcript transcript(state.range(0));
  int step = 0;
  for (auto _ : state) {
    transcript.stage.point(QEvent::MouseMove, {100.0 + step % 800, 100.0 + step % 700});
    step += 13;
    transcript.stage.nextFrame();
  }
}

void anEditArrives(benchmark::State& state) {
  Transcript transcript(state.range(0));
  const int word = *transcript.surface.flow().firstWordBelow(transcript.surface.columnY(300));
  // As the engine answers: all blocks but one are shared.
  const ShownTranscript less = without(transcript.shown, state.range(0), word);
  bool isLess = false;
  for (auto _ : state) {
    isLess = !isLess;
    transcript.surface.setTranscript(isLess ? less : transcript.shown);
    transcript.stage.nextFrame();
  }
}

/// All pending edits go, and come again.
void editsAllOver(benchmark::State& state) {
  Transcript transcript(state.range(0));
  QList<TranscriptUnitRecord> units = longTranscript(int(state.range(0)));
  for (TranscriptUnitRecord& unit : units)
    unit.groupId = 0, unit.isPendingDelete = unit.isPendingInsert = false;
  const ShownTranscript without(makeTranscript(units));
  bool isWithout = false;
  for (auto _ : state) {
    isWithout = !isWithout;
    transcript.surface.setTranscript(isWithout ? without : transcript.shown);
    transcript.stage.nextFrame();
  }
}

void trimStep(benchmark::State& state) {
  Transcript transcript(state.range(0));
  const int visible = *transcript.surface.flow().firstWordBelow(transcript.surface.columnY(300));
  const int word = visible / 125 * 125;  // A pending deletion begins there.
  const GroupId group = *transcript.shown.word(word).groupId();
  int step = 0;
  for (auto _ : state) {
    transcript.surface.setTranscript(
        transcript.shown.withDeletion(group, {quint32(word), quint32(word + 4 + ++step % 100)}));
    transcript.stage.nextFrame();
  }
}

void anotherWidth(benchmark::State& state) {
  Transcript transcript(state.range(0));
  int step = 0;
  for (auto _ : state) {
    transcript.surface.setWidth(1000 - ++step % 200);
    transcript.stage.nextFrame();
  }
}

void letterInTheField(benchmark::State& state) {
  Transcript transcript(state.range(0));
  int word = *transcript.surface.flow().firstWordBelow(transcript.surface.columnY(300));
  while (transcript.shown.word(word).isSilence || transcript.shown.word(word).edit) ++word;
  transcript.surface.selection().select({word, word + 1});
  transcript.surface.beginCorrection();
  transcript.stage.nextFrame();
  auto* input = transcript.surface.findChild<QQuickItem*>("correctionInput");
  bool isLong = false;
  for (auto _ : state) {
    isLong = !isLong;
    input->setProperty("text", isLong ? "better" : "better!");
    transcript.stage.nextFrame();
  }
}

void letterInTheSearch(benchmark::State& state) {
  Transcript transcript(state.range(0));
  const TranscriptSearch search(transcript.shown);
  const char* queries[] = {"t", "th", "the", "ther"};
  int step = 0;
  for (auto _ : state) {
    transcript.surface.setSearchHits(search.find(queries[step++ % 4]), 0);
    transcript.stage.nextFrame();
  }
}

#define TRANSCRIPT_BENCHMARK(NAME) BENCHMARK(NAME)->Arg(4000)->Arg(1)->Unit(benchmark::kMillisecond)
TRANSCRIPT_BENCHMARK(firstPicture);
TRANSCRIPT_BENCHMARK(wheelStep);
TRANSCRIPT_BENCHMARK(dragSelection);
TRANSCRIPT_BENCHMARK(playingWord);
TRANSCRIPT_BENCHMARK(hover);
TRANSCRIPT_BENCHMARK(jump);
TRANSCRIPT_BENCHMARK(selectAll);
TRANSCRIPT_BENCHMARK(anEditArrives);
TRANSCRIPT_BENCHMARK(editsAllOver);
TRANSCRIPT_BENCHMARK(trimStep);
TRANSCRIPT_BENCHMARK(anotherWidth);
TRANSCRIPT_BENCHMARK(letterInTheField);
TRANSCRIPT_BENCHMARK(letterInTheSearch);

}  // namespace

int main(int argc, char** argv) {
  qputenv("QT_QPA_PLATFORM", "offscreen");
  QGuiApplication application(argc, argv);
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
