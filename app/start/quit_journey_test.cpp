/*
 * Quits the program four times, each time with something else still going on in the editor, and
 * starts it again for the next round. Each opening returns once its page is up or its work has
 * been launched; then the quit sequence runs, the queue of edits is checked, and the parts are
 * taken down by hand in the order of a real end.
 */
#include "app/services/lifecycle/quit_sequence.h"
#include "app/start/testing/window_journey.h"
#include "app/state/powersync/edits_sent.h"
#include "core/waiting/finish.h"
#include "testing/test_clock.h"

namespace in_the_window {

/// The window is closed over whatever is open, and the program ends in its own order: the account closes
/// below the pages, and they go last.
TEST_F(Journey, QuitOverOpenPages) {
  speakToFile("Welcome to the program. Today we talk about the history of the city.",
              folder.path("talk.m4a"));
  openWindow();
  ASSERT_TRUE(createAccount());
  drop(folder.path("talk.m4a"), QPoint(900, 400));
  ASSERT_TRUE(says("title", "talk"));

  // Looked up at each use, since every round has a new window and a new editor.
  const auto words = [&] { return openEditor()->property("transcript").value<TranscriptViewerDelegate*>(); };
  const std::pair<const char*, std::function<bool()>> openings[] = {
      {"playback",
       [&] {
         view->key(Qt::Key_Space);
         return view->waitFor([&] { return openEditor()->player()->isActive(); }, 20'000);
       }},
      {"a word's timing",
       [&] {
         launch(words()->openFixWordTimingDialog(1), "adjusting a word");
         return shows("startHandle");
       }},
      {"a spoken correction",
       [&] {
         // Only launched, not awaited, so the program quits while the correction may still be
         // under way.
         launch(finish(words()->replaceAtIndices({1, 2}, "from", true)), "correcting");
         return true;
       }},
      {"the export", [&] {
         view->click("export");
         return shows("exportType");
       }}};
  for (const auto& [what, open] : openings) {
    ASSERT_TRUE(edits()) << what;
    ASSERT_TRUE(view->waitFor([&] { return isFree(view->find("export")); }, 10'000)) << what;
    ASSERT_TRUE(open()) << what;
    TestClock clock;  // On a full machine it takes longer than the program waits.
    AppQuitSequence quit(QuitSaveFlusher::instance(), analytics, clock);
    quit.sendWith([&] { return editsSent(session->state().db); });
    EXPECT_TRUE(resultOf(quit.run(QuitRoute::WindowClose))) << what;
    // ps_crud holds the changes that are still to be sent. It is read before the session closes,
    // and none that names a project file may be left.
    EXPECT_EQ(resultOf(session->db()->read([](Reader& reader) {
                return reader.number("SELECT count(*) FROM ps_crud WHERE data LIKE '%orvoproj_file_id%'");
              })),
              0)
        << what;
    resultOf(holders->shutDown());
    menu.reset();
    view.reset();
    holders.reset();
    session->close();
    // Objects given to deleteLater() would otherwise wait for an event loop and could outlive the
    // session into the next round.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    startProgram();
    openWindow();
  }
}

}  // namespace in_the_window
