/*
 * Exercises the one shared OrvoToast at two levels. Some tests only raise notices, move a
 * TestClock forward and read the rows that are left. The others load a QML scene in a ViewDriver,
 * raise notices over it and look up the resulting items by objectName, to check where they lie,
 * what is spoken and what a click reaches. Placing and fading take real time, so these tests wait
 * for an item before they measure or click it.
 */
#include <gtest/gtest.h>

#include "testing/spoken_texts.h"
#include "testing/test_clock.h"
#include "testing/view_driver.h"
#include "ui_kit/views/dialogs/ui_helpers.h"
#include "ui_kit/views/overlay/overlay_surface.h"
#include "ui_kit/views/toasts/orvo_toast.h"

namespace {

using namespace std::chrono_literals;

// OrvoToast::instance() outlives a single test, so each one starts from a reset that also hands
// over the test's own clock. TearDown runs before the fixture's members are destroyed, so the
// second reset comes while that clock still exists.
struct Toasts : testing::Test {
  TestClock clock;

  void SetUp() override { OrvoToast::reset(clock); }
  void TearDown() override { OrvoToast::reset(); }

  // The messages in row order, read from the model and not from a view, so it also works in tests
  // that load no scene.
  static QStringList shown() {
    QStringList messages;
    for (const auto& notice : OrvoToast::instance().rows()) messages << notice.message;
    return messages;
  }
};

// Message, type and title together decide whether two notices are equal: four calls with "Saved"
// leave three rows, since only the second matches an earlier one in all three. A dedupeKey
// overrides this, so "Still offline" takes the place of "Offline" although the texts differ.
TEST_F(Toasts, AnEqualNoticeReplacesTheOneOnScreen) {
  int dismissed = 0;
  const auto count = [&] { dismissed++; };
  OrvoToast::show("Saved", {.onDismissed = count});
  OrvoToast::show("Saved", {.onDismissed = count});
  OrvoToast::show("Saved", {.type = OrvoToastType::Success});
  OrvoToast::show("Saved", {.title = "Project"});
  EXPECT_EQ(shown().size(), 3);
  OrvoToast::show("Offline", {.autoCloseDuration = std::nullopt, .dedupeKey = "connection"});
  OrvoToast::show("Still offline", {.autoCloseDuration = std::nullopt, .dedupeKey = "connection"});
  EXPECT_EQ(shown().size(), 4);
  EXPECT_EQ(shown().last(), "Still offline");
  // Being replaced doesn't count as being dismissed, so the handler of the first "Saved" hasn't
  // run.
  EXPECT_EQ(dismissed, 0);
  // The three timed notices run out, while the one with a duration of nullopt stays. Two handlers
  // were given, yet the count ends at 1, because the replaced notice never calls its own.
  clock.advance(4s);
  EXPECT_EQ(shown(), QStringList{"Still offline"});
  EXPECT_EQ(dismissed, 1);
}

// The second notice comes at 3 s. At 6 s the first one's time would be over, but the row is still
// there; at 7 s, 4 s after the replacement, it is gone. A timer left over from the first would
// fail the middle check.
TEST_F(Toasts, ANoticeThatReplacesAnotherStaysItsOwnTime) {
  OrvoToast::show("Saved");
  clock.advance(3s);
  OrvoToast::show("Saved");
  clock.advance(3s);
  EXPECT_EQ(shown().size(), 1);
  clock.advance(1s);
  EXPECT_EQ(shown().size(), 0);
}

// A title is spoken before its message, joined by a full stop. The second "Saved" is spoken again
// even though it equals a notice that is still up.
TEST_F(Toasts, EachIsSaidOnce) {
  SpokenTexts spoken;
  ViewDriver view("import QtQuick\nimport Orvo.Kit\nRectangle { width: 800; height: 600; color: Theme.bg0 }");
  OrvoToast::show("Saved");
  OrvoToast::show("It's full.", {.title = "The disk"});
  EXPECT_TRUE(view.waitFor([&] { return spoken.contains("The disk. It's full."); }));
  OrvoToast::show("Saved");
  // Serves as an end mark: once it has been spoken, the whole list can be compared, and a notice
  // said twice before it would show up as an extra entry.
  OrvoToast::show("The end");
  EXPECT_TRUE(view.waitFor([&] { return spoken.contains("The end"); }));
  EXPECT_EQ(spoken.take(), (QStringList{"Saved", "The disk. It's full.", "Saved", "The end"}));
}

// The three controls take up parts of the right side at different heights, so the notice has to
// find a gap between them.
TEST_F(Toasts, ANoticeLiesWhereNothingIsPressedOrRead) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.Kit
    Rectangle {
      width: 800; height: 600; color: Theme.bg0
      OrvoButton { objectName: "reset"; x: 600; y: 100; label: "Reset" }
      OrvoText { objectName: "heading"; x: 480; y: 160; text: "Long pauses" }
      ControlSlider { objectName: "slider"; x: 440; y: 420; width: 300 }
    })");
  OrvoToast::show("Export successful!", {.type = OrvoToastType::Success});
  ASSERT_TRUE(view.waitUntilInSight("toastText"));
  const auto place = [&](const char* item) {
    return view.item(item)->mapRectToScene(view.item(item)->boundingRect());
  };
  // toastText is only the text inside the notice. Its rectangle is widened by 50 at the sides and
  // 16 above and below, so that the surroundings of the text must keep clear too.
  for (const char* used : {"reset", "heading", "slider"})
    EXPECT_FALSE(place("toastText").adjusted(-50, -16, 50, 16).intersects(place(used))) << used;
}

// The left side is one button of 600 by 600, the right side 15 tiles of 40, which also fill the
// 600 of height. A notice on the left covers one thing, on the right several, so it belongs on the
// left wherever the pointer is.
TEST_F(Toasts, WhereAllIsInUseANoticeCoversFewThingsAndNotWhatTheHandIsAt) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.Kit
    Rectangle {
      width: 1000; height: 600; color: Theme.bg0
      OrvoButton { width: 600; height: 600; label: "Text" }
      Column {
        objectName: "panel"; x: 620; width: 380
        Repeater { model: 15; OrvoButton { width: 380; height: 40; label: "Tile" } }
      }
    })");
  const QRectF panel = view.item("panel")->mapRectToScene(view.item("panel")->boundingRect());
  // The first point is over the tiles; the other two are on the big button, one high and one low,
  // so a single fixed place on the left is not sure to pass.
  for (const QPoint hand : {QPoint(800, 300), QPoint(450, 130), QPoint(450, 500)}) {
    SCOPED_TRACE(hand.y());
    view.hover(hand);
    OrvoToast::show("Copied", {.type = OrvoToastType::Success});
    ASSERT_TRUE(view.waitUntilInSight("toastText"));
    const QRectF notice = view.item("toastText")->mapRectToScene(view.item("toastText")->boundingRect());
    EXPECT_FALSE(panel.intersects(notice.adjusted(-50, -16, 50, 16)));
    EXPECT_FALSE(notice.adjusted(-50, -16, 50, 16).contains(hand));
    // The notices keep their place while they are up, so the next round needs a fresh start.
    // Without the wait below, it could find and measure the old text.
    OrvoToast::reset(clock);
    EXPECT_TRUE(view.waitFor([&] { return !view.find("toastText"); }));
  }
}

// The 8 columns of 106 and 10 rows of 45 fill 848 by 450 of the 850 by 460, so the notice lies on
// tiles from the start and there is no free place to flee to.
TEST_F(Toasts, ANoticeMakesWayForADialogThatOpensUnderIt) {
  // As large as a small screen at a scale of 1.5, and all in use.
  ViewDriver view(R"(
    import QtQuick
    import Orvo.Kit
    Rectangle {
      width: 850; height: 460; color: Theme.bg0
      Grid { columns: 8; Repeater { model: 80; OrvoButton { width: 106; height: 45; label: "Tile" } } }
    })");
  OrvoToast::show("Copied", {.type = OrvoToastType::Success});
  ASSERT_TRUE(view.waitUntilInSight("toastText"));
  auto answer = UIHelpers::showConfirmBottomSheet(
      {.title = "Delete?", .description = "It's gone then.", .actionText = "Delete"});
  ASSERT_TRUE(view.waitFor([&] { return view.find("answerCancel"); }));
  // The sheet is measured by the content of the surface around its button, since the button alone
  // would leave most of the dialog unchecked.
  const QQuickItem* const dialog = OverlaySurface::around(view.item("answerDelete"))->content();
  const auto placeOf = [](const QQuickItem* item) { return item->mapRectToScene(item->boundingRect()); };
  // The notice moves only after the dialog has come up, so the place is looked at again until the
  // two are apart.
  EXPECT_TRUE(view.waitFor([&] {
    return !placeOf(view.item("toastText")).adjusted(-50, -16, 50, 16).intersects(placeOf(dialog));
  }));
  view.shoot("toast-beside-dialog");
  view.click("answerCancel");
}

// The tools are hidden at first and the right edge is free. Once shown, 12 of them at 50 each take
// the full height of 600, so moving up or down doesn't help: the notice has to go left of x = 960.
TEST_F(Toasts, ANoticeMakesWayForAPageThatComesLate) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.Kit
    Rectangle {
      property alias isLoaded: tools.visible
      width: 1000; height: 600; color: Theme.bg0
      Column {
        id: tools
        visible: false; anchors.right: parent.right
        Repeater { model: 12; OrvoButton { objectName: "tool" + index; width: 40; height: 50; icon: "plus" } }
      }
    })");
  // A loading notice lasts as long as this object, so it can't run out while the test waits for it
  // to move.
  OrvoLoadingToast notice("Analysing", LoadingToastOptions{.showCloseButton = false});
  ASSERT_TRUE(view.waitUntilInSight("toasts"));
  view.root()->setProperty("isLoaded", true);
  const auto place = [&](const char* item) {
    return view.item(item)->mapRectToScene(view.item(item)->boundingRect());
  };
  // The tools share one left edge, so any of them can stand for the column.
  EXPECT_TRUE(view.waitFor([&] { return place("toasts").right() < place("tool3").left(); }));
}

// A dismissed notice stays in the scene while it fades. When a new one is shown during that time,
// the old one must be gone by the time the new one is visible.
TEST_F(Toasts, NoTwoNoticesLieOverEachOther) {
  ViewDriver view("import QtQuick\nimport Orvo.Kit\nRectangle { width: 850; height: 460; color: Theme.bg0 }");
  const OrvoToast::Item first = OrvoToast::show("The first one");
  ASSERT_TRUE(view.waitUntilInSight("toastText"));
  QStringList texts;
  // Walks the item tree, because a lookup by name wouldn't show that two texts are there at once.
  // It is a std::function so that the lambda can call itself.
  const std::function<void(const QQuickItem*)> read = [&](const QQuickItem* item) {
    if (item->objectName() == "toastText" && item->isVisible()) texts << item->property("text").toString();
    for (const QQuickItem* child : item->childItems()) read(child);
  };
  // Hides the fixture's function of the same name: here the visible items count, not the rows,
  // from which a dismissed notice may already be missing.
  const auto shown = [&] {
    texts.clear();
    read(view.item("toasts"));
    return texts;
  };
  OrvoToast::dismiss(first);
  EXPECT_EQ(shown(), QStringList("The first one")) << "it fades";
  OrvoToast::show("The second one");
  EXPECT_TRUE(view.waitFor([&] { return shown().contains("The second one"); }));
  EXPECT_EQ(shown(), QStringList("The second one"));
}

// The buttons, the texts and the field leave only narrow strips free, so a growing stack has to
// cover something. Buttons and texts may be covered, the field may not.
TEST_F(Toasts, HoweverManyThereAreNoneCoversWhereOneTypes) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.Kit
    Rectangle {
      width: 1300; height: 768; color: Theme.bg0
      Column { Repeater { model: 38; OrvoButton { width: 890; height: 20; label: "Words" } } }
      Column {
        x: 915; y: 80
        Repeater { model: 12; OrvoText { width: 320; height: 50; text: "It waits for your review." } }
      }
      OrvoTextField { objectName: "request"; x: 915; y: 690; width: 320 }
    })");
  const QQuickItem* request = view.item("request");
  for (int count = 1; count <= 5; count++) {
    SCOPED_TRACE(count);
    OrvoToast::show(QStringLiteral("Notice %1").arg(count), {.type = OrvoToastType::Success});
    // Waits until the stack has grown by the new notice, for instance beyond 180 with three of
    // them. A click before that would test the previous, smaller stack.
    ASSERT_TRUE(view.waitFor([&] {
      const QQuickItem* notices = view.find("toasts");
      return notices && notices->property("contentHeight").toDouble() > 60 * count;
    }));
    view.click("request");
    EXPECT_TRUE(request->hasActiveFocus());
    // A click to the right of all the views takes the focus away again, so that the next round
    // can't pass on focus left from this one.
    view.click(QPoint(1295, 760));
    EXPECT_FALSE(request->hasActiveFocus());
  }
}

// Without a title the action is a link, and clicking it both runs the action and dismisses the
// notice. With a title and the type Warning it is a pill, and clicking that only runs the action.
TEST_F(Toasts, ThePersonActsOnANoticeInTheWindow) {
  ViewDriver view("import QtQuick\nimport Orvo.Kit\nRectangle { width: 800; height: 600; color: Theme.bg0 }");
  int undone = 0, dismissed = 0;
  ToastOptions options{
      .actionLabel = "Undo", .onAction = [&] { undone++; }, .onDismissed = [&] { dismissed++; }};
  OrvoToast::show("Deleted", options);
  ASSERT_TRUE(view.waitUntilInSight("toastLink"));
  QTest::qWait(650);  // Only for the picture: it fades in.
  view.shoot("toast-dark");
  view.click("toastLink");
  EXPECT_EQ(undone, 1);
  EXPECT_EQ(dismissed, 1);
  EXPECT_EQ(shown().size(), 0);
  // The faded link has to be gone before the second notice comes, or the old items could be
  // mistaken for new ones.
  ASSERT_TRUE(view.waitFor([&] { return !view.find("toastLink"); }));

  // An action pill leaves the notice; its close button doesn't.
  options.title = "Trash";
  options.type = OrvoToastType::Warning;
  OrvoToast::show("Deleted", options);
  ASSERT_TRUE(view.waitUntilInSight("toastPill") && view.waitUntilInSight("orvo-toast-close"));
  view.click("toastPill");
  // The counters run on from the first notice: undone goes from 1 to 2 at the pill, while
  // dismissed stays at 1 until the close button makes it 2.
  EXPECT_EQ(undone, 2);
  EXPECT_EQ(shown().size(), 1);
  view.click("orvo-toast-close");
  EXPECT_EQ(shown().size(), 0);
  EXPECT_EQ(dismissed, 2);
}

// The text needs several lines; `truncated` would be true if the view had cut it short.
TEST_F(Toasts, AnErrorIsToldToItsEnd) {
  ViewDriver view("import QtQuick\nimport Orvo.Kit\nRectangle { width: 800; height: 600; color: Theme.bg0 }");
  OrvoToast::show(
      "Your device ran out of space. Some local files could not be removed. Free up space and try removing "
      "them again. Recordings with unuploaded changes were kept.",
      {.type = OrvoToastType::Error});
  ASSERT_TRUE(view.waitUntilInSight("toastText"));
  EXPECT_FALSE(view.find("toastText")->property("truncated").toBool());
}

// Two loading notices with the same text stay apart, unlike plain ones, since each belongs to its
// own object. Neither runs out, even after an hour.
TEST_F(Toasts, ALoadingNoticeStaysAsLongAsItsWork) {
  int cancelled = 0;
  std::optional<OrvoLoadingToast> importing;
  importing.emplace("Importing", LoadingToastOptions{.onClose = [&] { cancelled++; }});
  OrvoLoadingToast other("Importing");
  importing->setProgress(0.3);
  clock.advance(1h);
  EXPECT_EQ(shown().size(), 2);
  EXPECT_EQ(OrvoToast::instance().rows()[0].progress, 0.3);
  // With an onClose handler, the close button only asks for a cancel: the handler runs and the
  // notice stays until its object is destroyed. `other` has no handler, so the same press removes
  // its notice at once.
  OrvoToast::instance().pressClose(OrvoToast::instance().rows()[0].item);
  EXPECT_EQ(cancelled, 1);
  EXPECT_EQ(shown().size(), 2);
  importing.reset();
  EXPECT_EQ(shown().size(), 1);
  OrvoToast::instance().pressClose(OrvoToast::instance().rows()[0].item);
  EXPECT_EQ(shown().size(), 0);
}

// The area below counts the clicks that reach it. It has to lie under the notice: the first check,
// with 0, proves that it does, and without it the 1 at the end would say nothing.
TEST_F(Toasts, ANoticeWithNothingToClickLetsThePointerThrough) {
  ViewDriver view(R"(
import QtQuick
import Orvo.Kit
Rectangle {
    width: 800; height: 600; color: Theme.bg0
    MouseArea { objectName: "below"; property int clicks: 0; x: 600; y: 110; width: 60; height: 30; onClicked: clicks++ }
})");
  // Clicks once and returns the total so far, so a later result includes the earlier clicks.
  const auto clicks = [&] {
    view.click("below");
    return view.item("below")->property("clicks").toInt();
  };
  std::optional<OrvoLoadingToast> notice(std::in_place, "Importing");
  ASSERT_TRUE(view.waitUntilInSight("loadingToastClose"));
  EXPECT_EQ(clicks(), 0);
  // emplace destroys the first notice before it makes the second. The close button's item remains
  // but is hidden, so the wait is for its visibility and not for its absence.
  notice.emplace("Analysing", LoadingToastOptions{.showCloseButton = false});
  ASSERT_TRUE(view.waitFor([&] {
    const QQuickItem* close = view.find("loadingToastClose");
    return close && !close->isVisible();
  }));
  EXPECT_EQ(clicks(), 1);
}

}  // namespace
