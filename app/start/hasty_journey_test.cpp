#include "app/start/testing/window_journey.h"

namespace in_the_window {

TEST_F(Journey, TakesBackAndAppliesWhatOneSees) {
  speakToFile("Welcome to the program. Today we talk about the history of the city.",
              folder.path("talk.m4a"));
  openWindow();
  ASSERT_TRUE(createAccount());
  drop(folder.path("talk.m4a"), QPoint(900, 400));
  ASSERT_TRUE(edits());
  const auto isCorrected = [&] { return !editing().state().transcript.pendingRuns().empty(); };

  // A word is corrected and spoken anew, and another one deleted meanwhile.
  view->doubleClick(at(wordAt("program")));
  view->key(Qt::Key_E, Qt::ControlModifier);
  ASSERT_TRUE(shows("regenerateAudio"));
  view->click("regenerateAudio");
  view->type("concert");
  view->key(Qt::Key_Return);
  view->doubleClick(at(wordAt("history")));
  view->key(Qt::Key_Delete);
  ASSERT_TRUE(reads("history", false));
  // The new word waits, because the hand is on its way.
  int steps = 0;
  const QPoint place = at(wordAt("city"));
  auto moving =
      SystemClock::instance().every(Milliseconds(16), [&] { view->hover(place + QPoint(++steps % 2, 0)); });
  ASSERT_TRUE(view->waitFor(isCorrected, 60'000));
  ASSERT_FALSE(text().contains("concert"));
  // It comes up as the hand goes to the keys: too late for them to mean it.
  moving.reset();
  ASSERT_TRUE(reads("concert"));
  view->key(Qt::Key_Z, Qt::ControlModifier);
  EXPECT_TRUE(reads("history"));
  EXPECT_TRUE(reads("concert"));

  // Whoever waits for a word applies it as soon as it is there.
  view->click("applyEdit");
  const struct {
    const char *old, *spoken, *button;
  } words[] = {{"city", "river", "pending-edits-apply-all"},
               {"today", "tonight", "applyEdit"},
               {"Welcome", "Hello", "pending-edits-apply-all"}};
  for (const auto& word : words) {
    SCOPED_TRACE(word.spoken);
    ASSERT_TRUE(view->waitFor(
        [&] { return !editing().state().history.hasPendingEdits && ReadingTime::isAllRead(); }));
    view->doubleClick(at(wordAt(word.old)));
    view->key(Qt::Key_E, Qt::ControlModifier);
    ASSERT_TRUE(shows("regenerateAudio"));
    view->type(word.spoken);
    view->key(Qt::Key_Return);
    ASSERT_TRUE(reads(word.spoken) && shows(word.button));
    view->window().grabWindow();  // It has its place with the first picture.
    const QPoint button = view->middle(word.button);
    view->press(button);
    view->release(button);
  }
  EXPECT_TRUE(view->waitFor([&] { return !editing().state().history.hasPendingEdits; }));
}

}  // namespace in_the_window
