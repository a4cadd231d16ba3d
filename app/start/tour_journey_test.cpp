/*
 * Restarts the tour and follows it from Home into the editor, checking that a mark with the
 * expected title appears for each step in turn. A recording is dropped in first, so that its page
 * and the editor can be shown.
 */
#include "app/start/testing/window_journey.h"
#include "app/views/tour/onboarding_copy.h"

namespace in_the_window {

TEST_F(Journey, TheTourFindsItsControlsOnEveryScreen) {
  speakToFile("Welcome to the program. Today we talk about the history of the city.",
              folder.path("talk.m4a"));
  openWindow();
  ASSERT_TRUE(createAccount());
  drop(folder.path("talk.m4a"), QPoint(900, 400));
  ASSERT_TRUE(says("title", "talk"));
  ASSERT_TRUE(shows("edit") && shows("playComposition"));

  // Returns an empty text on success, "no home.search" if that step's mark does not come, or "one
  // more" if a mark remains after the last click.
  const auto leadsThrough = [&](const QStringList& steps) {
    for (const QString& step : steps) {
      const QString title = onboardingCopy(step).title;
      const auto isExplained = [&] {
        const QQuickItem* mark = view->find("coachMark");
        return mark && mark->property("title") == title;
      };
      if (!view->waitFor(isExplained, 10'000)) return "no " + step.toStdString();
      view->click("coachMarkPrimary");
    }
    return view->waitFor([&] { return !view->find("coachMark"); }) ? std::string() : "one more";
  };
  holders->onboarding()->restart();
  EXPECT_EQ(leadsThrough({"home.upload", "home.search", "home.podcasts", "home.people", "home.folders",
                          "home.editPodcast", "podcast.compositions"}),
            "");
  ASSERT_TRUE(edits());
  // So few words have no topics.
  EXPECT_EQ(leadsThrough({"editor.transcript", "editor.composition", "editor.tab.export", "editor.help"}),
            "");
}

}  // namespace in_the_window
