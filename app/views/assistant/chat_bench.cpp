// What a long conversation costs the window's thread, drawn without a graphics card.
#include <benchmark/benchmark.h>

#include <QGuiApplication>

#include "app/state/editor_actions/testing/recording_assistant.h"
#include "app/views/assistant/chat/chat_content.h"
#include "testing/stage.h"
#include "testing/test_clock.h"
#include "ui_kit/theme/motion.h"

using namespace std::chrono_literals;

namespace {

// Each turn is a question and an answer, so the conversation has 200 messages.
constexpr int kTurns = 100;

// Each answer has bold and italic text, a list and a finished tool execution, so that drawing it
// takes more than plain text would.
QList<EditorChatMessage> conversation() {
  QList<EditorChatMessage> messages;
  for (int i = 0; i < kTurns; i++) {
    messages += EditorChatMessage::user(QString("Remove the pauses of part %1").arg(i));
    messages += EditorChatMessage::assistant(
        "I shortened **14 pauses** to half a second. They wait for your review:\n\n- 0:12 before "
        "\"welcome\"\n- "
        "1:40 after \"show\"\n\nSay *apply them* when they sound right to you.");
    messages.last().toolExecutions = {
        ToolExecution{.id = "1",
                      .name = "delete_silences",
                      .result = Json{{"group_id", "1"}, {"description", "Removed 14 pauses"}},
                      .completedAt = QDateTime::currentDateTime()}};
  }
  return messages;
}

/// The panel of an assistant that is connected to nobody.
struct ShownPanel {
  // Members are built in this order, and the assistant needs the clock, as the panel needs the
  // stage and the assistant.
  TestClock clock;
  std::shared_ptr<QuietOutput> quiet = std::make_shared<QuietOutput>();
  std::shared_ptr<EditorAssistantCubit> assistant = EditorAssistantCubit::create(
      TranscriptEditCubit::create("r"), std::make_shared<AudioSettingsCubit>(quiet, quiet), {.clock = clock});
  Stage stage{"import Orvo.AssistantViews\nEditorAssistantPanel { width: 340; height: 700 }", {340, 700}};
  std::unique_ptr<QQuickItem> panel;

  ShownPanel() {
    Motion::instance().setReduced(true);  // It goes to the end at once.
    update([](EditorAssistantState& state) {
      state.status = AssistantConnectionStatus::Connected;
      state.isConnected = state.sessionHydrated = true;
    });
    panel = stage.make({{"assistant", QVariant::fromValue(assistant.get())}});
    settle();
  }
  ~ShownPanel() {
    // The panel was made with a bare pointer to the assistant, so it goes before the assistant is
    // closed and released.
    panel.reset();
    assistant->close();
  }
  template <class Change>
  void update(Change change) {
    assistant->core().update(change);
  }
  // Three rounds, because handling events or drawing a frame can post more work, which only the
  // next round picks up.
  void settle() {
    for (int i = 0; i < 3; i++) {
      QCoreApplication::processEvents();
      stage.nextFrame();
    }
  }
  // Looks the item up by its object name, and gives null if the panel has none of that name.
  QQuickItem* list() const { return panel->findChild<QQuickItem*>("chat"); }
};

void historyToChat(benchmark::State& state) {
  ShownPanel shown;
  const QList<EditorChatMessage> messages = conversation();
  for (auto _ : state) {
    shown.update([&](EditorAssistantState& next) { next.messages = messages; });
    shown.settle();
    // Emptying the chat is not timed. It is settled before the timing resumes, so that its
    // leftover work does not count towards the next round, which starts from an empty chat again.
    state.PauseTiming();
    shown.update([](EditorAssistantState& next) { next.messages.clear(); });
    shown.settle();
    state.ResumeTiming();
  }
}
BENCHMARK(historyToChat)->Unit(benchmark::kMillisecond);

void scrollFrame(benchmark::State& state) {
  ShownPanel shown;
  shown.update([](EditorAssistantState& next) { next.messages = conversation(); });
  shown.settle();
  QQuickItem* list = shown.list();
  double position = 0;
  for (auto _ : state) {
    // Scrolls down by 60 a frame until it has passed 10,000, at 10,020, and then starts again from
    // the top.
    position = position > 10'000 ? 0 : position + 60;
    list->setProperty("contentY", position);
    shown.stage.nextFrame();
  }
}
BENCHMARK(scrollFrame)->Unit(benchmark::kMillisecond);

void typingFrame(benchmark::State& state) {
  ShownPanel shown;
  // Takes two updates: the first brings the history with a thinking step, the second adds the long
  // answer and ends the step, so that the answer comes as news to a chat that already stands.
  const auto answer = [&] {
    shown.update([](EditorAssistantState& next) {
      next.messages = conversation();
      next.thinkingStep = ThinkingStep::Thinking;
    });
    shown.update([](EditorAssistantState& next) {
      next.messages += EditorChatMessage::assistant(QString("This is a **long** answer. ").repeated(40));
      next.thinkingStep = ThinkingStep::Idle;
    });
    shown.settle();
  };
  int ticks = 0;
  for (auto _ : state) {
    // Starts a new answer every 140 frames, the first included. The text has about 920 characters
    // without its asterisks, which ReplyReveal would type 6 at a time in 154 ticks, so typing
    // would not be over by then.
    if (ticks++ % 140 == 0) {
      state.PauseTiming();
      answer();
      state.ResumeTiming();
    }
    // As long as one typing tick of ReplyReveal, so each frame measured has about one step of new
    // text.
    shown.clock.advance(15ms);
    shown.stage.nextFrame();
  }
}
BENCHMARK(typingFrame)->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
  // Has to exist before a benchmark builds its panel and processes events.
  QGuiApplication application(argc, argv);
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
