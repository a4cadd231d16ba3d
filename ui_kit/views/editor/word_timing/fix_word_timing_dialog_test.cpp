/*
 * Runs the word timing dialog in a test window on two fixed words and a computed waveform, and
 * checks what it answers. The fixture's constructor starts the dialog as a coroutine and waits for
 * its handles; when the dialog ends, the coroutine stores the answer and then marks it closed.
 * Some tests also take pictures in both themes.
 */
#include "ui_kit/views/editor/word_timing/fix_word_timing_dialog.h"

#include <cmath>

#include "testing/view_driver.h"
#include "ui_kit/theme/theme.h"
#include "ui_kit/views/editor/model/testing/fake_fix_word_timing_dialog_actions.h"

using namespace std::chrono_literals;

namespace {

struct SpokenWords : FakeFixWordTimingDialogActions {
  SpokenWords() {
    // The words meet at 1600 ms. The second has its timing locked, which the test of the locked
    // boundaries relies on.
    words = {{.text = "recording",
              .start = 1000ms,
              .end = 1600ms,
              .previous = FixTimingNeighbor{0, "this", 620ms, 990ms},
              .next = FixTimingNeighbor{2, "begins", 1600ms, 2100ms}},
             {.text = "begins", .start = 1600ms, .end = 2100ms, .gain = {-3}, .canAdjustTiming = false}};
  }
  Task<WireList<ApiWaveformBucket>> fetchWaveform(TimeRange range, int count) override {
    WireList<ApiWaveformBucket> buckets(count);
    for (int i = 0; i < count; i++) {
      // The time where bucket i begins: of 10 buckets over 2 s, the sixth (i = 5) begins 1 s in.
      // The curve depends on time alone, so pictures repeat, and its peaks lie between 0.1 and
      // 0.8.
      const double time = range.start.count() + range.length().count() * i / count;
      buckets[i].maxAmplitude = 0.1 + 0.7 * std::abs(std::sin(time * 6) * std::sin(time * 47));
      buckets[i].minAmplitude = -buckets[i].maxAmplitude;
    }
    co_return buckets;
  }
};

struct FixWordTimingDialog : testing::Test {
  std::shared_ptr<SpokenWords> actions = std::make_shared<SpokenWords>();
  ViewDriver view{"import QtQuick\nimport Orvo.Kit\nRectangle { color: Theme.bg0 }", {}, QSize(560, 640)};
  std::optional<FixWordTimingResult> saved;
  bool closed = false;

  static Task<> follow(FixWordTimingDialog* test) {
    // The answer is stored before `closed` is set, so a test that waits for `closed` may read it.
    test->saved = co_await showFixWordTimingDialog(test->actions);
    test->closed = true;
  }
  FixWordTimingDialog() {
    launch(follow(this), "the dialog");
    view.waitFor([this] { return view.find("startHandle") && view.item("startHandle")->isVisible(); });
  }
  // The theme outlives the test, and pictures leave it light.
  ~FixWordTimingDialog() override { Theme::instance().setDark(true); }

  void shoot(const QString& name) {
    for (const bool dark : {true, false}) {
      Theme::instance().setDark(dark);
      view.shoot(QStringLiteral("word-timing-%1-%2").arg(name, dark ? "dark" : "light"));
    }
  }
};

}  // namespace

TEST_F(FixWordTimingDialog, SavesTheBoundaryThatWasDragged) {
  const QPoint handle = view.middle("endHandle");
  view.press(handle);
  // The pointer moves with the button down, so the picture shows the drag under way.
  view.hover(handle + QPoint(30, 0));
  shoot("trim");
  view.release(handle + QPoint(30, 0));
  view.click("save");
  view.click("answerSave");
  ASSERT_TRUE(view.waitFor([this] { return closed; }));
  ASSERT_TRUE(saved);
  EXPECT_EQ(saved->start, 1000ms);
  // The end was 1600 ms. How many milliseconds 30 pixels are depends on the strip's scale, so only
  // a clear move is asked for.
  EXPECT_GT(saved->end, 1620ms);
  EXPECT_TRUE(saved->timingChanged);
}

TEST_F(FixWordTimingDialog, StaysOpenUntilTheQuestionAboutTheChangesIsAnswered) {
  view.click(view.middle("volume") + QPoint(40, 0));
  view.key(Qt::Key_Escape);
  ASSERT_TRUE(view.waitFor([this] { return view.find("answerDiscard"); }));
  // The second Escape takes away only the question; the dialog and its change stay. The click in
  // the corner, outside the dialog, then asks again.
  view.key(Qt::Key_Escape);
  EXPECT_TRUE(view.waitFor([this] { return !view.find("answerDiscard"); }));
  EXPECT_FALSE(closed);
  view.click(QPoint(5, 5));
  view.click("answerDiscard");
  EXPECT_TRUE(view.waitFor([this] { return closed; }));
  EXPECT_FALSE(saved);
}

TEST_F(FixWordTimingDialog, OffersNoBoundariesOfACorrectedWord) {
  shoot("rest");
  view.click("nextWord");
  EXPECT_TRUE(view.waitFor([this] { return view.item("boundariesLocked")->isVisible(); }));
  EXPECT_FALSE(view.item("startHandle")->isVisible());
  shoot("locked");
}
