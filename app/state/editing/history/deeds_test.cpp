// Whatever was done, and in whatever order it came, an undo leads back step by step, and a redo forth.
#include "app/state/editing/history/deeds.h"

#include <QRandomGenerator>

#include "app/state/editing/history/undo_redo.h"
#include "app/state/editing/sound/levels.h"
#include "app/state/editing/sound/treatments.h"
#include "app/state/editing/testing/scripted_voice.h"
#include "app/state/editing/testing/ten_word_recording.h"
#include "app/state/editing/text/corrections.h"
#include "app/state/editing/text/speakers.h"
#include "app/state/editing/text/text_edits.h"
#include "testing/wait_for.h"

namespace {

// Takes random steps through edits that finish at once, corrections that finish later, and undo
// and redo in between. After each step the look is noted, so that a failure prints the whole way
// there.
struct DeedsInAnyOrder : TenWordRecording {
  /// Another one with --gtest_random_seed.
  QRandomGenerator random{quint32(23 + testing::UnitTest::GetInstance()->random_seed())};
  ScriptedVoice voice;
  // Corrections that were asked for and not collected yet. They stay open while later steps run,
  // which is how edits come to overlap.
  std::vector<Task<Replacement>> spoken;
  QString name = "nobody";
  QStringList done;  ///< For whoever looks for a fault.

  void SetUp() override {
    TenWordRecording::SetUp();
    resultOf(session.engine(me()).setTtsConfig(voice.server.url().toString(), "token", {}, true));
    // Answers are held back from here on, so that speak() decides when a correction comes.
    voice.holds = true;
  }
  quint32 below(quint32 end) { return random.bounded(end); }
  void note(const QString& what) { done << what + "  > " + look(); }

  /// All that an undo may change.
  QString look() {
    return QStringLiteral("%1 | %2 %3 dB%4")
        .arg(text(), name)
        .arg(resultOf(session.engine(me()).getSpeakerGain("aaaa")))
        .arg(state().sound.treatments.plosiveRepairEnabled ? " repaired" : "");
  }
  EditResult undo() { return resultOf(editing->undoRedo().undoLastEdit(me())); }
  EditResult redo() { return resultOf(editing->undoRedo().redoLastEdit(me())); }
  /// The next correction comes, if any is on its way.
  void speak() {
    // Waits until a request has come in or no correction is open, answers, and then waits for a
    // visible effect: a further request, one more finished task, or all of them finished. With
    // three asked for and one ready, a second one ready is enough.
    const auto there = [&] { return std::ranges::count_if(spoken, &Task<Replacement>::isReady); };
    ASSERT_TRUE(waitFor([&] { return voice.isAsked() || there() == qsizetype(spoken.size()); }));
    const auto before = there();
    while (voice.isAsked()) voice.answer();  // Nobody listens to what was called off.
    ASSERT_TRUE(
        waitFor([&] { return voice.isAsked() || there() > before || there() == qsizetype(spoken.size()); }));
  }

  void step(int number) {
    const TranscriptSnapshot& transcript = state().transcript;
    // Cuts can leave the transcript empty, and there is no number below 0 to draw.
    const quint64 word = transcript.isEmpty() ? 0 : below(transcript.size());
    // Of ten equally likely numbers, cuts and corrections have two each, and speaking, naming,
    // level, repair, undo and redo one each.
    switch (below(10)) {
      case 0:
      case 1:
        resultOf(editing->text().deleteAtIndices(me(), {word}));
        return note("cut " + QString::number(word));
      case 2:
      case 3:
        // Isn't awaited here, unlike the cut above: the voice is holding its answers, so waiting
        // would block.
        spoken.push_back(
            editing->corrections().replaceAtIndices(me(), {word}, QStringLiteral("x%1").arg(number)));
        return note("correct " + QString::number(word));
      case 4:
        speak();
        return note("speak");
      case 5:
        // The swap makes one closure serve both ways. After "nobody" became "n5", its first call
        // brings back "nobody" and its second "n5".
        editing->speakers().named([this, other = std::make_shared<QString>(name)]() -> Task<> {
          std::swap(name, *other);
          co_return;
        });
        name = QStringLiteral("n%1").arg(number);
        return note("name");
      case 6:
        // Steps are numbered from 1 to 14, so the gain lies between -1 and -14 dB.
        resultOf(editing->levels().setSpeakerGain(me(), "aaaa", {-double(number % 50)}));
        return note("level");
      case 7:
        resultOf(editing->treatments().setPlosiveRepairEnabled(
            me(), !state().sound.treatments.plosiveRepairEnabled));
        return note("repair");
      case 8:
        undo();
        return note("undo");
      default:
        redo();
        return note("redo");
    }
  }
};

TEST_F(DeedsInAnyOrder, LeadBackToTheBeginningAndForthToTheEnd) {
  const QString beginning = look();
  for (int round = 0; round < 12; ++round) {
    done = {beginning};
    for (int i = 0; i < 14; ++i) step(i + 1);
    // Lets the open corrections come to an end before they are collected, then holds again for the
    // next round.
    voice.holds = false;
    while (voice.isAsked()) voice.answer();
    for (auto& correction : std::exchange(spoken, {})) resultOf(std::move(correction));
    voice.holds = true;
    note("the end");
    while (redo() == EditResult::Applied) note("redo");
    // Taken after the last possible redo, so that the undos below start from the far end of the
    // history.
    const QString end = look();
    int steps = 0;
    // The bound ends the loop if undo should never run out.
    for (; undo() == EditResult::Applied && steps < 100; ++steps) note("undo");
    ASSERT_EQ(look(), beginning) << done.join('\n').toStdString();
    // Makes as many redos as there were undos, which has to give the same end again.
    for (; steps > 0 && redo() == EditResult::Applied; --steps) note("redo");
    ASSERT_EQ(look(), end) << done.join('\n').toStdString();
    // Back to the beginning, which the next round compares with as well.
    while (undo() == EditResult::Applied) {
    }
  }
}

}  // namespace
