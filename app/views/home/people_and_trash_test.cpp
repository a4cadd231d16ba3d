/*
 * Drives a whole Home window over a database, with people, recordings and the trash. The fixture
 * and the tests write rows with SQL, and the window has to follow by itself; clicks and keys do
 * the rest. Because the window catches up only after a while, most steps wait for what they need
 * before they go on. Deletion times decide the order in the trash, so they are chosen with care.
 */
#include <gtest/gtest.h>

#include "app/views/home/testing/home_window.h"
#include "testing/heard_texts.h"
#include "testing/spoken_texts.h"
#include "ui_kit/views/dialogs/ui_helpers.h"

namespace {

/// Home with people, recordings and the voices that are heard in them.
struct PeopleAtHome : testing::Test, HomeWindow {
  // The voice is named after the person: 'ben' gets the embedding 'voice-ben', which is the tag
  // that transcripts passed to speak() must use. The email is made from the id as well.
  void addPerson(const QString& id, const QString& first, const QString& last) {
    session.run(
        "INSERT INTO contacts(id, owner_id, first_name, last_name, email, job_title, color, created_at, "
        "updated_at) VALUES (?1, 'ann', ?2, ?3, ?1 || '@example.org', 'Sailor', '#59B982', '2026', '2026')",
        {id, first, last});
    session.run(
        "INSERT INTO contact_voice_embeddings(id, contact_id, embedding_id, owner_id, created_at) VALUES "
        "(?1, ?1, 'voice-' || ?1, 'ann', '2026')",
        {id});
  }
  // The recording has to be there already: an UPDATE that matches no row changes nothing and
  // reports no error.
  void speak(const QString& recording, const QString& transcript) {
    session.run("UPDATE recordings SET transcript_text = ? WHERE id = ?", {transcript, recording});
  }
  bool showsPerson(const QString& name) {
    return view->waitFor([&] {
      const QQuickItem* shown = view->find("personName");
      // The item can be missing while pages change, so it is checked before its text is read.
      return shown && shown->property("text") == name;
    });
  }
};

}  // namespace

TEST_F(PeopleAtHome, APersonsPageLeadsToTheRecordingsInWhichTheyAreHeard) {
  view->click("people");
  EXPECT_TRUE(view->waitFor([&] { return view->item("noContacts")->isVisible(); }));
  shootBoth("people-empty");
  add("1", "Harbour at night");
  add("2", "Pilot");
  addPerson("ben", "Ben", "Adams");
  EXPECT_TRUE(showsPerson("Ben Adams"));  // The first one is selected by itself.
  EXPECT_TRUE(view->waitFor([&] { return view->item("noAppearances")->isVisible(); }));
  addPerson("cleo", "Cleo", "Berg");
  // Ben and Cleo are both heard here. Pilot has no transcript yet and must stay off Ben's page.
  speak("1", "[voice-ben]: Good evening. [voice-cleo]: Hello.");
  ASSERT_TRUE(view->waitFor([&] { return view->find("appearance Harbour at night"); }));
  EXPECT_FALSE(view->find("appearance Pilot"));
  // The lower-case names become the ids, and so match the voice tags in the transcript below.
  for (const char* name : {"Dora", "Ed", "Finn"}) addPerson(QString(name).toLower(), name, "Clark");
  addFolder("f", "Season 2");
  // Without a WHERE this puts both recordings into the folder and gives them the same summary.
  session.run(
      "UPDATE recordings SET folder_id = 'f', summary = 'Two sailors remember the old harbour, its boats, '"
      " || 'its people, and the winter in which all of it froze for three months. Nobody had seen that.'");
  speak("2", "[voice-ben]: one [voice-cleo]: two [voice-dora]: three [voice-ed]: four [voice-finn]: five");
  session.run(
      "INSERT INTO recording_contacts(id, contact_id, recording_id, owner_id, type) VALUES ('h', 'ben', "
      "'2', 'ann', 'host')");
  // Pilot turns up on the page that is already open: a new transcript must reach it without
  // another click.
  ASSERT_TRUE(view->waitFor([&] { return view->find("appearance Pilot"); }));
  view->hover("appearance Pilot");
  shootBoth("people");
  view->click("contact Cleo Berg");
  EXPECT_TRUE(showsPerson("Cleo Berg"));
  ASSERT_TRUE(view->waitFor([&] { return view->find("appearance Harbour at night"); }));
  view->click("appearance Harbour at night");
  EXPECT_TRUE(shows("Harbour at night"));
  // The recording was opened from Cleo's page, so going back has to uncover her again and not Ben,
  // who was selected first.
  view->click("back");
  EXPECT_TRUE(showsPerson("Cleo Berg"));
}

TEST_F(PeopleAtHome, WhatIsDeletedCanComeBackOrGoForGood) {
  add("1", "Harbour");
  add("2", "Pilot");
  addPerson("ben", "Ben", "Adams");
  // The id becomes the last digit of the seconds: Harbour goes at 10:00:01, Pilot at 10:00:02 and
  // Ben, below, at 10:00:00. The trash starts with the latest.
  session.run("UPDATE recordings SET deleted_at = '2026-03-05T10:00:0' || id || 'Z'");
  session.run("UPDATE contacts SET deleted_at = '2026-03-05T10:00:00Z'");
  // Two recordings and one person.
  ASSERT_TRUE(view->waitFor([&] { return account->trash()->state().count() == 3; }));
  view->click("trash");
  EXPECT_TRUE(shows("Pilot"));  // Deleted last.
  shootBoth("trash-recording");
  view->click("recover");
  // With Pilot recovered, the selection passes to the next recording in the trash.
  EXPECT_TRUE(shows("Harbour"));
  view->click("deleted Ben Adams");
  EXPECT_TRUE(showsPerson("Ben Adams"));
  shootBoth("trash-person");

  const auto answers = UIHelpers::answerWith([](const QString&) { return QStringLiteral("Empty"); });
  view->rightClick("trash");
  ASSERT_TRUE(view->waitFor([&] { return view->find("actionEmpty"); }));
  view->click("actionEmpty");
  EXPECT_TRUE(view->waitFor([&] { return view->item("emptyTrash")->isVisible(); }));
  // Emptying removes the rows themselves. Pilot was recovered before and is the one recording
  // left.
  EXPECT_EQ(session.text("SELECT group_concat(title) FROM recordings"), "Pilot");
  EXPECT_EQ(session.text("SELECT count(*) FROM contacts"), "0");
  EXPECT_FALSE(view->find("personName"));
  shootBoth("trash-empty");
}

TEST_F(PeopleAtHome, TheArrowKeysGoThroughTheListOfEachSection) {
  add("1", "Newest");
  add("2", "Second");
  for (int i = 3; i < 10; i++) add(QString::number(i), "Last");
  // This time places the tracks between recordings 1 and 2, on which the counted key presses below
  // depend.
  addTracks("p", "2026-03-08T12:00:00Z");
  ASSERT_TRUE(lists("p"));
  // A key pressed before all nine are there would stop at the end of a shorter list.
  ASSERT_TRUE(view->waitFor([&] { return account->recordings()->state().watchedPodcasts.size() == 9; }));
  ASSERT_TRUE(shows("Newest"));
  const auto press = [&](Qt::Key key, int times = 1) {
    for (int i = 0; i < times; i++) view->key(key);
  };
  const auto showsTracks = [&] {
    return view->waitFor([&] { return account->multitrack()->selected().title == "Tracks"; });
  };
  // On the first row Up has nowhere to go and must not wrap around, so the one Down after it
  // reaches the tracks.
  press(Qt::Key_Up);
  press(Qt::Key_Down);
  EXPECT_TRUE(showsTracks());
  press(Qt::Key_Down);
  EXPECT_TRUE(shows("Second"));
  // Far more presses than there are rows left: the selection has to stop at recording 9 and the
  // list has to scroll to it.
  press(Qt::Key_Down, 20);
  EXPECT_TRUE(shows("Last"));
  EXPECT_EQ(account->recordings()->selectedPodcast().id, "9");
  EXPECT_TRUE(view->waitUntilInSight("card 9"));
  // From 9, seven presses lead to recording 2 and the eighth to the tracks.
  press(Qt::Key_Up, 8);
  EXPECT_TRUE(showsTracks());

  addPerson("ben", "Ben", "Adams");
  addPerson("cleo", "Cleo", "Berg");
  view->click("people");
  ASSERT_TRUE(showsPerson("Ben Adams"));
  ASSERT_TRUE(view->waitFor([&] { return view->find("contact Cleo Berg"); }));
  // The first press reaches Cleo; the second finds the end of the list and must leave her
  // selected.
  press(Qt::Key_Down, 2);
  EXPECT_TRUE(showsPerson("Cleo Berg"));

  // Subtracting the id keeps the order of the library: recording 1 is deleted at second 8 and
  // comes first, recording 9 at second 0 and comes last.
  session.run("UPDATE recordings SET deleted_at = '2026-03-05T10:00:0' || (9 - id) || 'Z'");
  session.run("UPDATE contacts SET deleted_at = '2026-03-05T10:00:00Z' WHERE id = 'ben'");
  // Nine recordings and Ben; the tracks were not deleted.
  ASSERT_TRUE(view->waitFor([&] { return account->trash()->state().count() == 10; }));
  view->click("trash");
  ASSERT_TRUE(shows("Newest"));
  // Eight presses go from recording 1 to recording 9, and the ninth crosses over to the people
  // below.
  press(Qt::Key_Down, 9);
  EXPECT_TRUE(showsPerson("Ben Adams"));
  EXPECT_TRUE(view->waitUntilInSight("deleted Ben Adams"));
  press(Qt::Key_Up);
  EXPECT_TRUE(shows("Last"));

  view->click("user");
  press(Qt::Key_Down);
  EXPECT_EQ(navigation->profileItem(), "appearance");
}

TEST_F(PeopleAtHome, TheMenuKeyOpensTheMenuOfWhatIsSelected) {
  // Also waits until the entry has gone again. Otherwise the next call could find the menu of the
  // previous row and pass without a new one having opened.
  const auto opens = [&](const char* entry) {
    view->key(Qt::Key_Menu);
    const bool isOpen = view->waitFor([&] { return view->find("action" + QString(entry)); });
    view->key(Qt::Key_Escape);
    return isOpen && view->waitFor([&] { return !view->find("action" + QString(entry)); });
  };
  add("1", "Ready");
  // Still being imported, yet the key has to open a menu for it too.
  add("2", "Importing", RecordingStatus::Transcoding);
  addTracks("p");
  ASSERT_TRUE(lists("2") && lists("p"));
  ASSERT_TRUE(shows("Ready"));
  EXPECT_TRUE(opens("Reset"));
  view->key(Qt::Key_Down);
  ASSERT_TRUE(shows("Importing"));
  EXPECT_TRUE(opens("Delete"));
  view->key(Qt::Key_Down);
  ASSERT_TRUE(view->waitFor([&] { return account->multitrack()->selected().id == "p"; }));
  EXPECT_TRUE(opens("Delete"));

  addPerson("ben", "Ben", "Adams");
  session.run("UPDATE recordings SET deleted_at = '2026-03-05T10:00:00Z' WHERE id = '1'");
  session.run("UPDATE contacts SET deleted_at = '2026-03-05T10:00:00Z'");
  ASSERT_TRUE(view->waitFor([&] { return account->trash()->state().count() == 2; }));
  view->click("trash");
  ASSERT_TRUE(shows("Ready"));
  EXPECT_TRUE(opens("Recover"));
  view->key(Qt::Key_Down);
  ASSERT_TRUE(showsPerson("Ben Adams"));
  EXPECT_TRUE(opens("Recover"));
}

TEST_F(PeopleAtHome, TabLeadsIntoAListToWhatIsSelectedThere) {
  SpokenTexts screenReader;
  add("1", "Harbour");
  add("2", "Pilot");
  ASSERT_TRUE(lists("2") && shows("Harbour"));
  const QQuickItem* const list = view->item("podcastList");
  // Reads one pixel from the window, on the left edge of the card and halfway down, where the
  // keyboard focus has to be visible as another colour.
  const auto edgeOf = [&](const char* card) {
    const QQuickItem* const item = view->item(card);
    return view->window().grabWindow().pixelColor(item->mapToScene({0, item->height() / 2}).toPoint());
  };
  const QColor before = edgeOf("card 1");
  // Other controls may take the focus first, hence the loop with its limit of 50. The rows are
  // emptied before each press, so what remains was said on the very Tab that entered the list.
  for (int i = 0; i < 50 && !list->hasActiveFocus(); i++) {
    screenReader.takeRows();
    view->key(Qt::Key_Tab);
  }
  EXPECT_EQ(screenReader.takeRows(), QStringList("card 1"));
  EXPECT_NE(edgeOf("card 1"), before);
  view->key(Qt::Key_Down);
  EXPECT_TRUE(shows("Pilot"));
  EXPECT_EQ(screenReader.takeRows(), QStringList("card 2"));
  // The mark must have moved along with the selection, not merely been added to the second card.
  EXPECT_NE(edgeOf("card 2"), edgeOf("card 1"));
  shootBoth("list-by-key");
}

TEST_F(PeopleAtHome, WhatComesBackIsSaid) {
  SpokenTexts screenReader;
  add("1", "Harbour");
  addPerson("ben", "Ben", "Adams");
  session.run("UPDATE recordings SET deleted_at = '2026-03-05T10:00:01Z'");
  session.run("UPDATE contacts SET deleted_at = '2026-03-05T10:00:00Z'");
  ASSERT_TRUE(view->waitFor([&] { return account->trash()->state().count() == 2; }));
  view->click("trash");
  // The recording was deleted a second after Ben and is shown first; once it is recovered, Ben
  // takes its place for the second round.
  for (const bool isPerson : {false, true}) {
    ASSERT_TRUE(isPerson ? showsPerson("Ben Adams") : shows("Harbour"));
    view->click("recover");
    EXPECT_TRUE(view->waitFor([&] { return screenReader.contains("Recovered"); }));
    // Comparing the whole list also catches a text that is said twice or with something else
    // beside it.
    EXPECT_EQ(screenReader.take(), QStringList("Recovered"));
  }
}

TEST_F(PeopleAtHome, WhatWasDeletedIsNoLongerRead) {
  const SpokenTexts screenReader;
  // Waits for either outcome, as a name may take a while to appear and also to disappear.
  const auto isRead = [&](const char* name, bool expected) {
    return view->waitFor([&] { return HeardTexts(view->window()).said.contains(name) == expected; });
  };
  for (const char* id : {"1", "2", "3"}) add(id, "Talk " + QString(id));
  // The name must have been read once, or its absence after the deletion would mean nothing.
  EXPECT_TRUE(isRead("Talk 2", true));
  session.run("UPDATE recordings SET deleted_at = '2026-03-05T10:00:00Z' WHERE id = '2'");
  EXPECT_TRUE(isRead("Talk 2", false));
  addPerson("ben", "Ben", "Adams");
  addPerson("cleo", "Cleo", "Berg");
  view->click("people");
  EXPECT_TRUE(isRead("Cleo Berg", true));
  session.run("UPDATE contacts SET deleted_at = '2026-03-05T10:00:00Z' WHERE id = 'cleo'");
  EXPECT_TRUE(isRead("Cleo Berg", false));
}

TEST_F(PeopleAtHome, AreReadInTheOrderInWhichTheyAreSeen) {
  const SpokenTexts screenReader;
  view->click("people");
  // The surname is the same for all, so the first name decides. Abe is added last but stands
  // first, which fails if the cards are read in the order in which they were made.
  for (const auto& [id, first] :
       {std::pair("ben", "Ben"), std::pair("cleo", "Cleo"), std::pair("abe", "Abe")}) {
    addPerson(id, first, "Adams");
    ASSERT_TRUE(view->waitFor([&] { return view->find("contact " + QString(first) + " Adams"); }));
  }
  EXPECT_TRUE(view->waitFor([&] {
    const QStringList said = HeardTexts(view->window()).said;
    return said.indexOf("Abe Adams") < said.indexOf("Ben Adams") &&
           said.indexOf("Ben Adams") < said.indexOf("Cleo Adams");
  }));
}

TEST_F(PeopleAtHome, BesideTheTracksNoRecordingIsSelectedUnseen) {
  for (const char* id : {"1", "2", "3"}) add(id, "Talk " + QString(id));
  addTracks("p");
  ASSERT_TRUE(lists("p"));
  ASSERT_TRUE(shows("Talk 1"));
  view->click("card p");
  ASSERT_TRUE(view->waitFor([&] { return account->multitrack()->selected().id == "p"; }));
  const auto person = UIHelpers::answerWith([](const QString&) { return QStringLiteral("Delete"); });
  view->rightClick("card 2");
  ASSERT_TRUE(view->waitFor([&] { return view->find("actionDelete"); }));
  view->click("actionDelete");
  ASSERT_TRUE(view->waitFor([&] { return !account->recordings()->state().find("2"); }));
  // Nothing signals that a selection did not happen, and a wait for the empty id would succeed at
  // once. The pause gives an unwanted selection time to show itself.
  QTest::qWait(50);
  EXPECT_EQ(account->recordings()->selectedPodcast().id, "");
  // No recording is selected at this point, so adding one with Control gives a selection of one,
  // which is shown.
  view->click("card 3", Qt::ControlModifier);
  EXPECT_TRUE(shows("Talk 3"));
}

TEST_F(PeopleAtHome, InTheTrashARecordingOrSomebodyIsSelectedButNotBoth) {
  add("1", "Pilot");
  addPerson("ben", "Ben", "Adams");
  session.run("UPDATE recordings SET deleted_at = '2026-03-05T10:00:00Z'");
  session.run("UPDATE contacts SET deleted_at = '2026-03-05T10:00:00Z'");
  ASSERT_TRUE(view->waitFor([&] { return account->trash()->state().count() == 2; }));
  view->click("trash");
  ASSERT_TRUE(shows("Pilot"));
  // Control normally adds to a selection, but between a recording and a person it has to replace
  // it, in both directions.
  view->click("deleted Ben Adams", Qt::ControlModifier);
  EXPECT_TRUE(showsPerson("Ben Adams"));
  view->click("deleted Pilot", Qt::ControlModifier);
  EXPECT_TRUE(shows("Pilot"));
  EXPECT_FALSE(account->contacts()->hasSelectedContact());
}

TEST_F(PeopleAtHome, ARecordingThatWasDeletedDuringItsImportSaysTheSameWhateverElseChanges) {
  // The row arrives deleted and in the middle of its import, with all of its times an hour back.
  // The library has therefore never held it as a living recording.
  session.run(
      "INSERT INTO recordings(id, owner_id, title, status, duration, created_at, last_modified, deleted_at) "
      "VALUES ('1', 'ann', 'Harbour', ?1, 60, ?2, ?2, ?2)",
      {QString::number(codeOf(RecordingStatus::Transcribing)),
       QDateTime::currentDateTimeUtc().addSecs(-3600).toString(Qt::ISODate)});
  ASSERT_TRUE(view->waitFor([&] { return account->trash()->state().count() == 1; }));
  view->click("trash");
  ASSERT_TRUE(view->waitFor([&] { return view->find("runningImport"); }));
  const auto title = [&] { return view->item("statusTitle")->property("text"); };
  EXPECT_EQ(title(), "Still processing");
  EXPECT_TRUE(view->find("recover"));
  // An import in the trash can be recovered but not cancelled.
  EXPECT_FALSE(view->item("cancelImport")->isVisible());
  shootBoth("trash-importing");
  // Another recording makes the library build its state anew; the start time kept for the deleted
  // one has to survive that.
  add("2", "Pilot");
  const RecordingState& library = account->recordings()->state();
  ASSERT_TRUE(view->waitFor([&] { return library.find("2"); }));
  EXPECT_TRUE(library.importStepStartedAt.contains("1")) << "the time left would begin anew";
  view->click("recover");
  EXPECT_TRUE(view->waitFor([&] { return library.find("1"); }));
}

TEST_F(PeopleAtHome, AMenuConcernsTheWholeSelectionAndSparesTheUsersOwnContact) {
  for (const char* name : {"Ann", "Ben", "Cleo", "Dora"}) addPerson(QString(name).toLower(), name, name);
  ASSERT_TRUE(view->waitFor([&] { return account->contacts()->contacts().size() == 4; }));
  view->click("people");
  // An ASSERT inside a lambda leaves only the lambda: a missing entry fails the test, but the
  // lines after the call still run.
  const auto choose = [&](const char* card, const QString& entry) {
    view->rightClick(card);
    ASSERT_TRUE(view->waitFor([&] { return view->find("action" + entry); }));
    view->click("action" + entry);
  };
  // Collects the questions, so that a test can also show that none was asked.
  QStringList asked;
  const auto answers = UIHelpers::answerWith([&](const QString& question) {
    asked << question;
    return QStringLiteral("Delete");
  });
  // The subquery sorts first, because group_concat by itself promises no order and the result is
  // compared as one string.
  const auto left = [&] {
    return session.text(
        "SELECT group_concat(id) FROM (SELECT id FROM contacts WHERE deleted_at IS NULL ORDER BY id)");
  };
  choose("contact Ann Ann", "Delete");  // ann@example.org, who is signed in.
  view->key(Qt::Key_Escape);
  EXPECT_EQ(asked, QStringList());

  view->click("contact Ben Ben");
  view->click("contact Cleo Cleo", Qt::ControlModifier);
  // The click falls on one of two selected people, so the menu concerns both and the question
  // counts 2.
  choose("contact Cleo Cleo", "Delete");
  EXPECT_TRUE(view->waitFor([&] { return left() == "ann,dora"; }));
  EXPECT_EQ(asked, QStringList("Delete 2 People"));
  // The selection moves on to the person after the deleted ones, not back to Ann.
  EXPECT_TRUE(showsPerson("Dora Dora"));
}

TEST_F(PeopleAtHome, ARecordingStaysSelectedWhenSomebodyIsDeletedFromItsPage) {
  add("1", "Harbour");
  add("2", "Pilot");
  addPerson("ben", "Ben", "Adams");
  addPerson("cleo", "Cleo", "Berg");
  ASSERT_TRUE(lists("2"));
  ASSERT_TRUE(view->waitFor([&] { return account->contacts()->contacts().size() == 2; }));
  view->click("card 2");
  ASSERT_TRUE(shows("Pilot"));
  // Ben's page lies above that of the recording, which has to reappear when he is deleted.
  detailPane->pushContact(*account->contacts()->find("ben"));
  ASSERT_TRUE(showsPerson("Ben Adams"));
  const auto answers = UIHelpers::answerWith([](const QString&) { return QStringLiteral("Delete"); });
  view->click("burger");
  ASSERT_TRUE(view->waitFor([&] { return view->find("actionDelete"); }));
  view->click("actionDelete");
  EXPECT_TRUE(shows("Pilot"));
  // The editor's picker and a recording's page offer the same menu.
  resultOf(account->contactActions()->confirmDelete({*account->contacts()->find("cleo")}));
  // Cleo had no page open when she was deleted, so neither the selection nor the page may change.
  EXPECT_EQ(account->recordings()->selectedPodcast().id, "2");
  EXPECT_FALSE(view->find("personName"));
}

TEST_F(PeopleAtHome, ADeletionInTheListShowsTheNextPersonAndOneAboveAPersonsPageNobodyElse) {
  add("1", "Harbour");
  for (const char* name : {"Ben", "Cleo", "Dora"}) addPerson(QString(name).toLower(), name, name);
  ASSERT_TRUE(lists("1"));
  ASSERT_TRUE(view->waitFor([&] { return account->contacts()->contacts().size() == 3; }));
  view->click("people");
  view->click("contact Cleo Cleo");
  ASSERT_TRUE(showsPerson("Cleo Cleo"));
  const auto answers = UIHelpers::answerWith([](const QString&) { return QStringLiteral("Delete"); });
  // Two pages now lie above Cleo's: the recording and, on top, Dora. Deleting Dora removes only
  // the top one, and going back then leads to Cleo.
  detailPane->pushRecording(*account->recordings()->state().find("1"));
  detailPane->pushContact(*account->contacts()->find("dora"));
  ASSERT_TRUE(showsPerson("Dora Dora"));
  resultOf(account->contactActions()->confirmDelete({*account->contacts()->find("dora")}));
  EXPECT_TRUE(shows("Harbour"));
  view->click("back");
  EXPECT_TRUE(showsPerson("Cleo Cleo"));
  // Cleo is the one selected in the list, so here a neighbour does take over. Dora is gone
  // already, which leaves Ben.
  resultOf(account->contactActions()->confirmDelete({*account->contacts()->find("cleo")}));
  EXPECT_TRUE(showsPerson("Ben Ben"));
  session.run("DELETE FROM contacts WHERE id = 'ben'");  // As another computer does.
  // With the list empty there is nobody to move on to, and the last name must not linger.
  EXPECT_TRUE(view->waitFor([&] { return !view->find("personName"); }));
}

TEST_F(PeopleAtHome, WhoIsDeletedOnAnotherComputerKeepsThePageUntilNothingIsLeftOfThem) {
  for (const char* name : {"Ben", "Cleo", "Dora"}) addPerson(QString(name).toLower(), name, name);
  ASSERT_TRUE(view->waitFor([&] { return account->contacts()->contacts().size() == 3; }));
  view->click("people");
  ASSERT_TRUE(showsPerson("Ben Ben"));
  // Works in two stages. While the row merely carries a deletion time, the page stays and offers
  // to recover the person; once the row itself is removed, the page has nothing left to show.
  const auto deleteElsewhere = [&](const QString& id, const QString& name) {
    session.run("UPDATE contacts SET deleted_at = '2026' WHERE id = ?", {id});
    EXPECT_TRUE(view->waitFor([&] { return view->find("recover"); }));
    EXPECT_TRUE(showsPerson(name));
    session.run("DELETE FROM contacts WHERE id = ?", {id});
  };
  // Ben was selected in the list, so the next person follows him.
  deleteElsewhere("ben", "Ben Ben");
  EXPECT_TRUE(showsPerson("Cleo Cleo"));
  // Dora's page is put above Cleo's this time. When it closes, Cleo is uncovered rather than newly
  // selected.
  detailPane->pushContact(*account->contacts()->find("dora"));
  ASSERT_TRUE(showsPerson("Dora Dora"));
  deleteElsewhere("dora", "Dora Dora");
  EXPECT_TRUE(showsPerson("Cleo Cleo"));
}
