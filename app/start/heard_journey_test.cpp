/*
 * Leads one user through the window, from the sign-in page over an import to the editor and its
 * export page, and checks at the stops what a screen reader would be told. The check takes a
 * HeardTexts snapshot of the window and passes when nothing is said twice, nothing lacks a name
 * and nothing shown is missing. The stops build on each other: the account comes before the drop,
 * and the import has to be ready before the editor opens.
 */
#include "app/start/testing/window_journey.h"
#include "testing/heard_texts.h"
#include "ui_kit/window/speech.h"

namespace in_the_window {

TEST_F(Journey, SaysOnceWhatItShows) {
  Speech::instance();
  // No screen reader need be connected here, and Qt passes on accessibility updates only while it
  // is active.
  QAccessible::setActive(true);
  const QString talk = folder.path("talk.m4a");
  speakToFile("Welcome to the program. Um, today we talk about the history of the city.", talk);
  const auto hears = [&](const char* page) {
    // A new snapshot is taken at each poll, as the page may still be building up.
    const auto isGood = [&] {
      const HeardTexts now(view->window());
      return now.twice.isEmpty() && now.nameless.isEmpty() && now.missingFrom(view->window()).isEmpty();
    };
    if (view->waitFor(isGood, 20'000)) return;
    // This snapshot shows the state after the time-out. ADD_FAILURE doesn't end the test, so the
    // pages after this one are still checked.
    const HeardTexts all(view->window());
    ADD_FAILURE() << page << "\ntwice: " << all.twice.join(" # ").toStdString()
                  << "\nnameless: " << all.nameless.join(" # ").toStdString()
                  << "\nmissing: " << all.missingFrom(view->window()).join(" # ").toStdString() << "\n"
                  << all.tree.toStdString();
  };
  openWindow();
  ASSERT_TRUE(shows("signIn"));
  hears("first page");
  ASSERT_TRUE(createAccount());
  hears("empty home");
  drop(talk, QPoint(900, 400));
  ASSERT_TRUE(shows("runningImport"));
  hears("import");
  ASSERT_TRUE(shows("edit"));
  hears("home");
  // The element type is deduced from the first entry alone, which is why only that one spells out
  // std::pair.
  for (const auto& [key, shown] : {std::pair(Qt::Key_W, "whats-new-done"), {Qt::Key_G, "coachMarkSkip"}}) {
    view->key(Qt::Key_H, Qt::AltModifier);
    view->key(key);
    ASSERT_TRUE(shows(shown));
    hears(shown);
    view->key(Qt::Key_Escape);
    ASSERT_TRUE(view->waitFor([&] { return !view->find(shown); }));
  }
  view->key(Qt::Key_P, Qt::ControlModifier);
  write("pickerField", "talk");
  hears("search");
  view->key(Qt::Key_Escape);
  view->key(Qt::Key_Menu);
  ASSERT_TRUE(shows("actionDelete"));
  hears("menu");
  view->key(Qt::Key_Escape);

  for (const char* section : {"people", "trash", "user"}) {
    view->click(section);
    hears(section);
  }
  for (const char* page : {"appearance", "audio", "local_storage", "storage", "language", "privacy"}) {
    view->click("settings " + QString(page));
    hears(page);
  }
  view->click("podcasts");

  ASSERT_TRUE(edits());
  hears("editor");
  // The words are looked for one by one, so it doesn't matter into which pieces the editor cuts
  // its text.
  const QString said = HeardTexts(view->window()).said.join(' ');
  for (const QString& word : text().split(' ')) EXPECT_TRUE(said.contains(word)) << word.toStdString();
  for (const char* panel : {"mixer", "velmor", "effects", "spatial", "assistant"}) {
    view->click("editor_rail_tile_" + QString(panel));
    hears(panel);
  }
  // The loop above ends on the assistant, so its panel is the one that is open now.
  say("Remove the word history");
  ASSERT_TRUE(view->waitFor([&] { return !reply().isEmpty(); }, 60'000));
  hears("assistant");
  view->key(Qt::Key_Escape);
  view->key(Qt::Key_Slash, Qt::ControlModifier);
  hears("shortcuts");
  view->key(Qt::Key_Escape);
  view->key(Qt::Key_A, Qt::ControlModifier);
  view->key(Qt::Key_Menu);
  ASSERT_TRUE(shows("selectionMenu"));
  hears("menu of the text");
  view->key(Qt::Key_Escape);
  view->click("export");
  ASSERT_TRUE(shows("startExport"));
  hears("export");
  view->click("segmentTranscript");
  hears("transcript");
  view->click("segmentTimeline");
  hears("timeline");
}

}  // namespace in_the_window
