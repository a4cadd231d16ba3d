/*
 * Drives a WordTimingEdit through a clock moved by hand and fake actions that log their calls, so
 * that previews, pans and questions run without an engine or a real dialog. The fixture offers two
 * adjoining words, 1000 to 1400 and 1400 to 1900 ms. The tests compare the state with the logged
 * calls, and advance the clock wherever a timer has to fire.
 */
#include "ui_kit/views/editor/word_timing/word_timing_edit.h"

#include <gtest/gtest.h>

#include "testing/test_clock.h"
#include "ui_kit/views/dialogs/ui_helpers.h"
#include "ui_kit/views/editor/model/testing/fake_fix_word_timing_dialog_actions.h"

using namespace std::chrono_literals;

namespace {

struct WordTiming : testing::Test {
  // Declared first because the edit keeps a reference to it: members are destroyed in reverse
  // order, so the clock outlives the edit.
  TestClock clock;
  std::shared_ptr<FakeFixWordTimingDialogActions> actions = [] {
    const auto fake = std::make_shared<FakeFixWordTimingDialogActions>();
    fake->words = {{.text = "word", .start = 1000ms, .end = 1400ms},
                   {.text = "next", .start = 1400ms, .end = 1900ms}};
    fake->contextLength = 2400ms;
    fake->waveform.resize(5000);
    return fake;
  }();
  std::shared_ptr<WordTimingEdit> edit =
      std::make_shared<WordTimingEdit>(actions, FixWordTimingDialogStrings(), clock);
  QStringList asked;

  /// Answers every question with the button of this label.
  std::shared_ptr<void> answer(std::optional<QString> label) {
    // An empty label leaves the question without a choice. The tests hold on to the returned
    // handle while they expect questions.
    return UIHelpers::answerWith([=, this](const QString& title) {
      asked << title;
      return label;
    });
  }
};

}  // namespace

TEST_F(WordTiming, TheCutPreviewPausesAndGoesOnFromWhereItStopped) {
  edit->toggleCutPreview();
  clock.advance(100ms);
  EXPECT_DOUBLE_EQ(edit->playheadMs().value(), 1'100);
  edit->toggleCutPreview();
  // However long the pause lasts, the playhead must not move.
  clock.advance(5s);
  EXPECT_DOUBLE_EQ(edit->playheadMs().value(), 1'100);
  edit->toggleCutPreview();
  // 100 of the 400 ms had been played, so the remaining 300 reach the end exactly.
  clock.advance(300ms);
  EXPECT_EQ(edit->preview(), WordPreview::None);
  EXPECT_EQ(actions->log.calls,
            (QStringList{"previewRange 1000 1400", "stopPreview", "previewRange 1100 1400"}));
}

TEST_F(WordTiming, OnePreviewEndsTheOther) {
  edit->toggleContextPreview();
  EXPECT_EQ(edit->preview(), WordPreview::InContext);
  edit->useKey(Qt::Key_Space, Qt::NoModifier, false);
  EXPECT_EQ(edit->preview(), WordPreview::Cut);
  // The running preview is stopped before the new one is requested.
  EXPECT_EQ(actions->log.calls, (QStringList{"previewInContext", "stopPreview", "previewRange 1000 1400"}));
  clock.advance(400ms);
  EXPECT_EQ(edit->preview(), WordPreview::None);
}

TEST_F(WordTiming, KeysMoveTheBoundaryThatWasChosen) {
  // No boundary has been chosen yet, so the arrow key is not used.
  EXPECT_FALSE(edit->useKey(Qt::Key_Left, Qt::NoModifier, false));
  EXPECT_TRUE(edit->useKey(Qt::Key_E, Qt::ControlModifier, false));
  edit->useKey(Qt::Key_Right, Qt::NoModifier, false);
  edit->useKey(Qt::Key_Right, Qt::ShiftModifier, true);
  // 1400 plus a step of 10 and a fine one of 1.
  EXPECT_EQ(edit->result(), (FixWordTimingResult{1000ms, 1411ms, true, {0}, false}));
}

TEST_F(WordTiming, OnlyABoundaryIsConfirmedBeforeItIsSaved) {
  const auto answers = answer("Cancel");
  edit->moveHandle(TimingHandle::Start, 950);
  edit->save();
  EXPECT_EQ(std::exchange(asked, {}), QStringList{"Apply adjustments?"});
  // Back at its saved value the boundary is no change, and neither is the volume set to 3 and back
  // to 0, so these saves neither ask nor finish.
  edit->moveHandle(TimingHandle::Start, 1000);
  edit->save();
  edit->setGainDb(3);
  edit->setGainDb(0);
  edit->save();
  EXPECT_FALSE(edit->finished());
  // A volume change alone is saved without a question, so asked stays empty.
  edit->setGainDb(3);
  edit->save();
  EXPECT_TRUE(edit->state().isToBeSaved);
  EXPECT_EQ(asked, QStringList());
}

TEST_F(WordTiming, LeavingAsksWhatBecomesOfTheChanges) {
  edit->setGainDb(3);
  // The unanswered case has to come first: nothing sets finished back to false, so it would fail
  // after either of the others.
  for (const auto& [label, finished, saved] :
       {std::tuple<std::optional<QString>, bool, bool>{{}, false, false},
        {"Discard", true, false},
        {"Save", true, true}}) {
    const auto answers = answer(label);
    edit->leave();
    EXPECT_EQ(edit->finished(), finished);
    EXPECT_EQ(edit->state().isToBeSaved, saved);
  }
}

TEST_F(WordTiming, AWordThatCouldNotBeSavedStaysWithItsChanges) {
  const auto answers = answer("Apply");
  edit->moveHandle(TimingHandle::End, 1'450);
  // A failed save must keep the word and its changes, and must also clear stepping, or the second
  // attempt below would be ignored.
  actions->log.result = EditResult::Failed;
  edit->stepForward();
  EXPECT_EQ(edit->state().word.text, "word");
  EXPECT_TRUE(edit->hasChanges());
  EXPECT_FALSE(edit->state().stepping);

  actions->log.result = EditResult::Applied;
  edit->stepForward();
  EXPECT_EQ(edit->state().word.text, "next");
  EXPECT_FALSE(edit->hasChanges());
}

TEST_F(WordTiming, TheNextWordsTimesHoldBeforeItsWaveformHasCome) {
  edit->setStripWidth(345);
  // Holds back the waveform, so the new word's times can be checked while the pan still waits at
  // 0.
  actions->log.hold.emplace();
  edit->stepForward();
  EXPECT_EQ(edit->result().start, 1400ms);
  EXPECT_EQ(edit->panProgress(), 0);

  std::exchange(actions->log.hold, std::nullopt)->set();
  clock.advance(140ms);
  // 140 ms is half of the pan's 280, the point where the easing curve also gives one half.
  EXPECT_DOUBLE_EQ(edit->panProgress(), 0.5);
  edit->stepForward();
  EXPECT_EQ(edit->result().start, 1400ms);  // Not before the strip has arrived.
  clock.advance(200ms);
  EXPECT_EQ(edit->panProgress(), 1);
}

TEST_F(WordTiming, WhatTheEngineWasStillComputingIsAskedForAgainOnce) {
  // Taking the log empties it, so a count covers just the calls since the last one.
  const auto fetches = [&] { return actions->log.take().filter("fetchWaveform").size(); };
  const auto compute = [&](bool pending) {
    for (ApiWaveformBucket& bucket : actions->waveform) bucket.pending = pending;
  };
  compute(true);
  edit->setStripWidth(345);
  ASSERT_GT(fetches(), 0);
  compute(false);
  // Ten signals in a row must lead to a single new fetch once the clock moves on.
  for (int i = 0; i < 10; i++) Q_EMIT actions->waveformChanged();
  clock.advance(1s);
  EXPECT_EQ(fetches(), 1);
  // Nothing is pending any more, so a further signal fetches nothing.
  Q_EMIT actions->waveformChanged();
  clock.advance(1s);
  EXPECT_EQ(fetches(), 0);
}
