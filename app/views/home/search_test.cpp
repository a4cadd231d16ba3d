/*
 * Drives the search picker in a home window by keys, typing and clicks, and checks what it finds
 * and which page a choice leads to. Rows go straight into the session's database and the page
 * catches up later, so the helpers poll with waitFor. For the same reason a test waits for a
 * heading before it picks a hit. The last test needs no window: it checks how a snippet is cut
 * into pieces.
 */
#include <gtest/gtest.h>

#include "app/views/home/testing/home_window.h"
#include "app/views/search/search_snippet.h"

namespace {

struct Search : testing::Test, HomeWindow {
  // With these rows "harbour" finds two recordings, one contact and one folder, the counts that
  // the headings show later.
  void fill() {
    addFolder("f", "Harbour season");
    add("1", "Harbour walk");
    add("2", "Pilot", RecordingStatus::Ready, "f");
    // The title "Pilot" lacks the word, so the transcript has to supply it.
    session.run(
        "UPDATE recordings SET transcript_text = 'We met at the old harbour at dawn.' WHERE id = '2'");
    session.run(
        "INSERT INTO contacts(id, owner_id, first_name, last_name, email) VALUES ('c', 'ann', 'Noor', "
        "'Harbour', 'noor@example.org')");
    ASSERT_TRUE(lists("2"));
  }
  // A failed ASSERT leaves just this helper, not the test that called it.
  void open() {
    view->key(Qt::Key_P, Qt::ControlModifier);
    ASSERT_TRUE(view->waitFor([&] { return view->find("found"); }));
  }
  // A heading that isn't there yet counts as a wrong one and is looked for again.
  bool says(const QString& heading) {
    return view->waitFor([&] {
      const QQuickItem* shown = view->find("foundHeading");
      return shown && shown->property("text") == heading;
    });
  }
  // Looks once. Wrap it in waitFor where closing may take a moment.
  bool isOpen() { return view->find("found"); }
};

}  // namespace

TEST_F(Search, HitsAreChosenByKindAndOpenedByKey) {
  fill();
  open();
  EXPECT_TRUE(says("Recent"));
  shootBoth("search-recent");
  const QPoint field = view->middle("pickerField");
  view->type("harbour");
  ASSERT_TRUE(says("Recordings (2)"));
  EXPECT_EQ(view->middle("pickerField"), field) << "it stays under the eyes of who types";
  shootBoth("search-recordings");
  // Right moves on through the kinds: these steps end at the folders, and one step back are the
  // contacts.
  for (const Qt::Key key : {Qt::Key_Down, Qt::Key_Right, Qt::Key_Right, Qt::Key_Right}) view->key(key);
  EXPECT_TRUE(says("Folders (1)"));
  view->key(Qt::Key_Left);
  EXPECT_TRUE(says("Contacts (1)"));
  shootBoth("search-contacts");
  view->key(Qt::Key_Return);
  EXPECT_TRUE(view->waitFor([&] { return !isOpen(); }));
  EXPECT_EQ(navigation->section(), NavigationSection::Contacts);
  EXPECT_EQ(account->contacts()->selectedContact().id, "c");

  open();
  EXPECT_TRUE(says("Recent")) << "nothing is left of the last search";
  view->type("pilot");
  ASSERT_TRUE(says("Recordings (1)"));
  view->click("found 2");
  EXPECT_TRUE(shows("Pilot"));
  EXPECT_TRUE(navigation->isOnPodcasts());
}

TEST_F(Search, WhatIsChosenIsShownAlsoBelowOtherPagesOfItsSection) {
  fill();
  // Sixty more make 61 with Noor, so that her row has a long list around it.
  session.run(
      "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 60) "
      "INSERT INTO contacts(id, owner_id, first_name) SELECT 'b' || i, 'ann', 'Ben ' || i FROM n");
  ASSERT_TRUE(view->waitFor([&] { return account->contacts()->contacts().size() == 61; }));
  const Recording talk = *account->recordings()->state().find("1");
  const auto choose = [&](const QString& text, const QString& heading, const QString& item) {
    open();
    view->type(text);
    ASSERT_TRUE(says(heading));
    view->click(item);
  };
  navigation->navigateToContacts();
  // The recording lies over the contacts page. The choice stays in the same section, and still the
  // page on top has to give way.
  detailPane->pushRecording(talk);
  ASSERT_TRUE(shows("Harbour walk"));
  choose("noor", "Contacts (1)", "found c");
  EXPECT_TRUE(view->waitFor([&] {
    const QQuickItem* name = view->find("personName");
    return name && name->property("text") == "Noor Harbour";
  }));
  EXPECT_TRUE(view->waitUntilInSight("contact Noor Harbour")) << "in the long list, too";

  // Here even the folder is the one already open; "Pilot", which is filed in it, must take the
  // place of the recording on top.
  navigation->navigateToFolder("f");
  detailPane->pushRecording(talk);
  ASSERT_TRUE(shows("Harbour walk"));
  choose("season", "Folders (1)", "found f");
  EXPECT_TRUE(shows("Pilot"));
}

TEST_F(Search, KeepTheHighlightThatWasMovedBeforeTheAnswerCame) {
  fill();
  open();
  view->type("harbou");
  ASSERT_TRUE(says("Recordings (2)"));
  view->type("r");
  view->key(Qt::Key_Down);
  // Loading is awaited first: the status may still be Success from "harbou", and a wait for
  // Success alone could end too early.
  ASSERT_TRUE(view->waitFor([&] { return account->search()->state().status == SearchStatus::Loading; }));
  ASSERT_TRUE(view->waitFor([&] { return account->search()->state().status == SearchStatus::Success; }));
  view->key(Qt::Key_Return);
  EXPECT_TRUE(view->waitFor([&] { return !isOpen(); }));
}

TEST_F(Search, AnsweringToCtrlPOnlyItOpensAnewAndLeavesWithEscape) {
  view->key(Qt::Key_P);
  view->key(Qt::Key_P, Qt::ControlModifier | Qt::AltModifier);
  EXPECT_FALSE(isOpen());
  view->click("search");
  EXPECT_TRUE(isOpen());
  view->type("nobody says this");
  EXPECT_FALSE(view->item("foundNothing")->isVisible()) << "nobody has looked yet";
  ASSERT_TRUE(view->waitFor([&] { return view->item("foundNothing")->isVisible(); }));
  shootBoth("search-nothing");
  // Shift beside Ctrl is let through, unlike Alt: the picker is there with its field emptied.
  view->key(Qt::Key_P, Qt::ControlModifier | Qt::ShiftModifier);
  EXPECT_TRUE(view->waitFor([&] { return isOpen() && view->item("pickerField")->property("text") == ""; }));
  view->key(Qt::Key_Escape);
  EXPECT_TRUE(view->waitFor([&] { return !isOpen(); }));
}

TEST(SearchSnippet, ReadsWhoSpeaksAndWhatWasFoundButNoMarkup) {
  using Pieces = QList<SearchSnippet::Piece>;
  constexpr auto speaker = SearchSnippet::Piece::Speaker, hit = SearchSnippet::Piece::Hit;
  // A name before ": " at the very start is the speaker, but not after "...", and the colon in
  // 10:30 makes none. Tags within a hit stay as text, and an opening bracket without its partner
  // marks nothing.
  const std::pair<QString, Pieces> cases[] = {
      {"Noor: the 【old】 harbour", {{"Noor: ", speaker}, {"the "}, {"old", hit}, {" harbour"}}},
      {"...Noor: then", {{"...Noor: then"}}},
      {"at 10:30 the 【<b>sun</b>】", {{"at 10:30 the "}, {"<b>sun</b>", hit}}},
      {"cut 【off", {{"cut 【off"}}},
  };
  for (const auto& [snippet, pieces] : cases) EXPECT_EQ(SearchSnippet::piecesOf(snippet), pieces);
}
