/*
 * Drives three QML feedback components with simulated clicks and wheel turns and checks what they
 * signal and show. Each view gathers its signals in a string property of its root, so one
 * comparison covers which signals came, how often and in what order. The dialog tests share a
 * fixture whose open() builds a new view with the given items and version label, so one test can
 * go through several cases without leftovers from the case before.
 */
#include <gtest/gtest.h>

#include "testing/view_driver.h"
#include "ui_kit/views/feedback/whats_new.h"

// The handler sets selected to the first vote, and from then on a click on either thumb adds
// nothing to votes. The thanks don't follow from the vote itself: they show once acknowledged is
// set from outside.
TEST(FeedbackThumbsRow, TakesOneVoteAndThenSaysThanks) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.Kit
    FeedbackThumbsRow {
      property string votes
      label: "Was this helpful?"
      onFeedback: vote => { votes += vote; selected = vote }
    })",
                  {}, QSize(300, 24));
  view.click("thumbDown");
  view.click("thumbUp");
  view.click("thumbDown");
  EXPECT_EQ(view.root()->property("votes"), "negative");
  EXPECT_FALSE(view.item("feedback_thumbs_row.ack")->isVisible());
  view.root()->setProperty("acknowledged", true);
  EXPECT_TRUE(view.waitFor([&] { return !view.item("feedback_thumbs_row.thumbs")->isVisible(); }));
  EXPECT_TRUE(view.item("feedback_thumbs_row.ack")->isVisible());
}

TEST(CounterPopover, OffersOnlyWhatCanBeDone) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.Kit
    CounterPopover {
      property string told
      value: "0 ms"; canDecrease: false; canReset: false
      onDecreased: told += "-"; onIncreased: told += "+"; onReset: told += "0"
    })");
  // Buttons that are not allowed are clicked too. Their "-" and "0" must be absent from told,
  // which leaves "+".
  for (const char* button : {"decrease", "increase", "counterReset"}) view.click(button);
  EXPECT_EQ(view.root()->property("told"), "+");
  view.root()->setProperty("canDecrease", true);
  view.root()->setProperty("canReset", true);
  for (const char* button : {"decrease", "counterReset"}) view.click(button);
  EXPECT_EQ(view.root()->property("told"), "+-0");
}

struct WhatsNew : testing::Test {
  void open(int itemCount, const QString& versionLabel) {
    QVariantList items;
    // Only item 1 gets a page to learn more from, so one list covers items with and without that
    // button.
    for (int i = 0; i < itemCount; i++)
      items << QVariant::fromValue(WhatsNewItem{.id = QString::number(i),
                                                .title = "Title",
                                                .body = "Body",
                                                .learnMoreUrl = i == 1 ? "about:blank" : ""});
    const WhatsNewStrings strings{.subtitle = "Better.",
                                  .versionLabel = versionLabel,
                                  .learnMore = "Learn more",
                                  .seeAllChanges = "See all changes",
                                  .done = "Got it"};
    view.emplace(R"(
      import QtQuick
      import Orvo.Kit
      Item {
        id: root
        required property var items
        required property whatsNewStrings strings
        property string told
        function open() { dialog.show() }
        AdaptiveModal {
          id: dialog
          width: 480
          onClosed: root.told += "closed "
          WhatsNewModal {
            objectName: "modal"
            items: root.items; strings: root.strings
            onLearnMore: item => root.told += "more" + item.id + " "
            onSeeAllChanges: root.told += "all "
          }
        }
      })",
                 QVariantMap{{"items", items}, {"strings", QVariant::fromValue(strings)}}, QSize(800, 600));
    QMetaObject::invokeMethod(view->root(), "open");
  }
  double fade(const char* edge) const { return view->item(edge)->opacity(); }

  std::optional<ViewDriver> view;
};

TEST_F(WhatsNew, ItsSubtitleNamesTheVersionAndSpeaksOfNewsOnlyWhereThereAreSome) {
  // Without news the version label replaces the subtitle, and without a label the subtitle stands
  // alone. With both they are joined by a dot.
  const std::tuple<int, const char*, const char*> cases[] = {{0, "", "Better."},
                                                             {0, "Version 2.3.0", "Version 2.3.0"},
                                                             {2, "Version 2.3.0", "Version 2.3.0 · Better."}};
  for (const auto& [count, version, subtitle] : cases) {
    open(count, version);
    EXPECT_EQ(view->item("whats-new-subtitle")->property("text"), subtitle);
    EXPECT_EQ(view->item("whats-new-list")->isVisible(), count > 0);
    // An opacity is never below 0, so the sum is 0 only if both fades are hidden.
    EXPECT_EQ(fade("topFade") + fade("bottomFade"), 0);
  }
}

TEST_F(WhatsNew, OnlyItsTwoClosingButtonsCloseIt) {
  for (const char* closing : {"whats-new-done", "whats-new-close"}) {
    open(2, "");
    EXPECT_FALSE(view->item("learnMore0")->isVisible());
    // The first two clicks must leave the dialog open: "closed " comes once, after "more1 " and
    // "all ", whichever closing button is used.
    for (const char* button : {"learnMore1", "whats-new-guide", closing}) view->click(button);
    EXPECT_EQ(view->root()->property("told"), "more1 all closed ");
  }
}

TEST_F(WhatsNew, ALongListScrollsInALowWindowAndFadesWhereMoreLies) {
  open(12, "");
  EXPECT_EQ(view->item("modal")->height(), 480);
  EXPECT_EQ(fade("topFade"), 0);
  EXPECT_EQ(fade("bottomFade"), 1);
  // Each poll turns the wheel one notch down, until the end of the list is reached and the lower
  // fade is gone. The upper one must then show, as items are now hidden above.
  EXPECT_TRUE(view->waitFor([&] {
    view->wheel("whats-new-list", {0, -120});
    return fade("bottomFade") == 0;
  }));
  EXPECT_EQ(fade("topFade"), 1);
}
