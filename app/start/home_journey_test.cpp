/*
 * Plays two journeys through the list of recordings and its folders. One moves an imported
 * recording into a folder and starts the program again, first with and then without the back end,
 * to see that both are still there. The other makes an import fail inside a folder and checks that
 * a good retry replaces it in that same folder.
 */
#include "app/start/testing/window_journey.h"

namespace in_the_window {

TEST_F(Journey, Home) {
  const QString title = "talk";
  speakToFile("Welcome to the program. Today we talk about the history of the city.",
              folder.path("talk.m4a"));
  openWindow();
  ASSERT_TRUE(createAccount());
  shootBoth("empty");

  drop(folder.path("talk.m4a"), QPoint(900, 400));
  ASSERT_TRUE(says("eyebrow", "Step 3 of 4"));
  shootBoth("importing");
  ASSERT_TRUE(says("title", title));
  // The card is named after the recording's id, which is known only once the import has made it.
  const QString card = "card " + holders->account()->recordings()->selectedPodcast().id;
  EXPECT_EQ(view->item(card)->property("title").toString(), title);
  shootBoth("list");

  view->click("createFirstFolder");
  write("folderName", "City");
  view->key(Qt::Key_Return);
  ASSERT_TRUE(shows("folder City"));
  view->drag(view->middle(card), view->middle("folder City"), 8);
  view->click("folder City");
  ASSERT_TRUE(shows("folderTitle") && shows(card) && says("title", title));
  shootAtAllSizes("folder");

  // The back end is never brought back, so the round without it has to be the last. It goes away
  // while no window is open.
  for (const bool withBackend : {true, false}) {
    closeWindow();
    if (!withBackend) backend.reset();
    startProgram();
    openWindow();
    ASSERT_TRUE(shows("folder City"));
    view->click("folder City");
    EXPECT_TRUE(shows("folderTitle") && shows(card) && says("title", title));
  }
}

TEST_F(Journey, AnImportStaysInItsFolderAlsoWhenItIsTriedAgain) {
  speakToFile("Hello", folder.path("hello.wav"));
  // It has the ending of a sound but holds plain text, so it can be picked and yet not imported.
  writeFileAtomically(folder.path("text.wav"), "no sound");
  openWindow();
  ASSERT_TRUE(createAccount());
  RecordingCubit& recordings = *holders->account()->recordings();
  const auto listed = [&] { return recordings.state().watchedPodcasts; };
  const QString season = resultOf(holders->account()->folders()->createFolder("#8B5CF6", "Season"))->id;
  holders->navigation()->navigateToFolder(season);
  QString chosen = "hello.wav";
  // The answer reads chosen when the question comes, so a later assignment decides what the next
  // retry gets.
  const auto person = FilePicker::answerWith([&](auto&) { return QStringList(folder.path(chosen)); });
  view->click("import");
  ASSERT_TRUE(
      view->waitFor([&] { return recordings.selectedPodcast().status == RecordingStatus::Ready; }, 60'000));
  ASSERT_TRUE(view->waitFor([&] { return listed()[0].folderId == season; }));
  EXPECT_EQ(holders->navigation()->folderId(), season);

  // Kept because a good retry makes a recording with another id, which is how the last check tells
  // the two apart.
  const QString failed = listed()[0].id;
  // As the back end would tell of one that failed.
  resultOf(session->db()->execute("UPDATE ps_data__recordings SET status = '201'"));
  ASSERT_TRUE(shows("retryImport"));
  // The retry is made outside the folder, so the new recording can't get its folder from the page
  // that is open.
  holders->navigation()->navigateToPodcasts();
  shootBoth("failed");
  chosen = "text.wav";
  view->click("retryImport");
  ASSERT_TRUE(
      view->waitFor([&] { return !OrvoToast::instance().rows().empty() && !recordings.isImportStarting(); }));
  EXPECT_TRUE(recordings.state().find(failed));
  chosen = "hello.wav";
  view->click("retryImport");
  // The size is asked first, so that an empty list is never indexed.
  EXPECT_TRUE(view->waitFor(
      [&] { return listed().size() == 1 && listed()[0].id != failed && listed()[0].folderId == season; },
      60'000));
}

}  // namespace in_the_window
