#include "app/state/editing/text/corrections.h"

#include "app/state/editing/open_recording.h"
#include "app/state/editing/scripted_recording.h"
#include "app/state/editing/text/copy_paste.h"
#include "app/state/editing/text/takes.h"

using namespace std::chrono_literals;

namespace {

// With the real engine, which lets the old sound stay.

struct TextCorrections : TenWordRecording {};

TEST_F(TextCorrections, WaitAsASelectedGroupAndTakeTheirTurn) {
  Corrections& corrections = editing->corrections();
  auto first = corrections.replaceAtIndices(me(), {0}, "Hello", false);
  auto second = corrections.replaceAtIndices(me(), {4}, "there", false);
  EXPECT_EQ(resultOf(std::move(first)).result, EditResult::Applied);
  const Replacement last = resultOf(std::move(second));
  EXPECT_EQ(last.result, EditResult::Applied);
  EXPECT_EQ(state().history.selectedGroupId, last.groupId);
  EXPECT_EQ(text(), "w0 Hello w1 w2 there w3 w4 w5 w6 w7 w8 w9");

  const Replacement again = resultOf(corrections.replaceAtIndices(me(), {0}, "Hi", false));
  EXPECT_EQ(again.result, EditResult::NothingToDo) << "the word has a pending edit";
  EXPECT_FALSE(state().busy.isBusy);
}

// With an engine that speaks as slowly as the test wants.

struct SpokenCorrections : ScriptedRecording {
  std::optional<Reply<std::optional<quint64>>> speaking;
  SharedResult<> begun;

  void SetUp() override {
    ScriptedRecording::SetUp();
    if (!FakeEngine::isInUse()) return;
    using namespace editor_operation;
    engine.on<computeInpaintStemWindows>(
        [](Project&, quint64, quint64, double) { return WireList<StemWindow>(); });
    engine.on<replaceSentences>([this](Project& project, quint64 first, quint64 last, const QString& text,
                                       Reply<std::optional<quint64>> reply) {
      project.calls << QStringLiteral("speak %1-%2 %3").arg(first).arg(last).arg(text);
      speaking = reply;
      begun.set();
    });
    engine.on<requestInpaintCancel>([this](Project&) { fail("TTS_CANCELLED: stopped"); });
  }
  void fail(const QString& message) { speaking->fail(message); }
  Task<> untilItSpeaks() { co_await begun; }
  Task<Replacement> correct() { return editing->corrections().replaceAtIndices(me(), {3, 2}, "Hello"); }
};

TEST_F(SpokenCorrections, RunOneAtATimeAndCanBeCancelled) {
  auto first = correct();
  resultOf(untilItSpeaks());
  EXPECT_EQ(state().busy.busyReason, BusyReason::applyingCorrection);
  EXPECT_EQ(resultOf(correct()).result, EditResult::Refused);
  EXPECT_EQ(notices(), QStringList("Wait for the current correction to finish"));
  EXPECT_EQ(resultOf(editing->takes().regenerateTtsPreviews(me(), 7)).outcome, EditResult::Refused);

  editing->corrections().requestCorrectionCancel();
  EXPECT_EQ(resultOf(std::move(first)).result, EditResult::Cancelled);
  EXPECT_EQ(notices().last(), "Correction canceled");
  EXPECT_FALSE(state().busy.isBusy);
}

TEST_F(SpokenCorrections, ThatTakeTooLongAreStoppedAndTold) {
  auto correction = correct();
  resultOf(untilItSpeaks());
  clock.advance(900s);
  EXPECT_EQ(resultOf(std::move(correction)).result, EditResult::Failed);
  EXPECT_EQ(state().text.correctionFailure, "Couldn't apply the correction — it took too long");
  editing->corrections().dismissCorrectionFailure();
  EXPECT_EQ(state().text.correctionFailure, std::nullopt);
}

TEST_F(SpokenCorrections, SayWhyTheyFailed) {
  auto paste = editing->copyPaste().pasteInpaintAfter(me(), 2, "and more");
  resultOf(untilItSpeaks());
  EXPECT_EQ(takeCalls().last(), "speak 2-2 w2 and more");
  fail("TTS_OFFLINE: no connection");
  EXPECT_EQ(resultOf(std::move(paste)),
            (SpeechResult{
                .outcome = EditResult::Failed, .isOffline = true, .failure = "TTS_OFFLINE: no connection"}));
  EXPECT_EQ(resultOf(editing->copyPaste().pasteInpaintAfter(me(), 2, "1 2 3 4 5 6")),
            (SpeechResult{EditResult::Refused, false, 5}));
}

}  // namespace
