/*
 * Runs the folder cubit against a test session and its database, through sign-in, writes,
 * selection and sign-out. Folders reach the cubit through a watch, so the tests wait for the
 * expected titles with shows() before they look at anything that depends on them. SQL sets up rows
 * and checks what the cubit doesn't show.
 */
#include "app/state/folders/folder_cubit.h"

#include <gtest/gtest.h>

#include "app/testing/test_session.h"
#include "testing/print_text.h"
#include "testing/wait_for.h"

struct Folders : testing::Test {
  TestSession session;
  std::shared_ptr<FolderCubit> folders = std::make_shared<FolderCubit>(session.cubit);

  void TearDown() override { folders->close(); }
  // The order of the titles counts, and so does the status: a write that stayed at Loading would
  // fail here.
  bool shows(const QStringList& titles) {
    return waitFor([&] {
      QStringList shown;
      for (const Folder& folder : folders->folders()) shown << folder.title;
      return folders->status() == FolderStatus::Success && shown == titles;
    });
  }
};

TEST_F(Folders, FollowTheSignedInAccount) {
  EXPECT_FALSE(resultOf(folders->createFolder("#112233", "Too early")));
  EXPECT_EQ(folders->errorMessage(), "Not connected to database");
  session.signIn("ann");
  EXPECT_TRUE(shows({}));
  const auto created = resultOf(folders->createFolder("#112233", "Interviews"));
  ASSERT_TRUE(created);
  const QString id = created->id;
  EXPECT_TRUE(shows({"Interviews"}));
  EXPECT_TRUE(resultOf(folders->updateFolder(id, {.title = "Talks"})));
  EXPECT_TRUE(shows({"Talks"}));
  resultOf(session.cubit->signOut({.keepLocalData = true}));
  // Signing out has to reset everything, the error from the early attempt included.
  EXPECT_EQ(folders->state(), FolderState());
}

TEST_F(Folders, ADeletedFolderLeavesTheSelectionAndKeepsItsRecordings) {
  session.signIn("ann");
  // The id serves as the title too, so shows() can be given ids.
  for (const char* id : {"a", "b", "c"})
    session.run("INSERT INTO folders(id, owner_id, title, created_at) VALUES (?1, 'ann', ?1, '2026-01-01')",
                {id});
  session.run("INSERT INTO recordings(id, owner_id, folder_id) VALUES ('r', 'ann', 'b')");
  EXPECT_TRUE(shows({"a", "b", "c"}));
  // Not additive, so it selects the range from the shown "a" to "c", without "a" itself.
  folders->toggleFolderMultiSelection("c", false, {"a", "b", "c"}, "a");
  EXPECT_EQ(folders->additionalSelectedFolderIds(), QStringList({"b", "c"}));
  resultOf(folders->deleteFolder("b"));
  EXPECT_TRUE(shows({"a", "c"}));
  EXPECT_EQ(folders->additionalSelectedFolderIds(), QStringList({"c"}));
  // The recording's row is untouched and still names the deleted folder.
  EXPECT_EQ(session.text("SELECT folder_id FROM recordings"), "b");
  resultOf(folders->bulkDeleteFolders({"a", "c", "gone"}));
  EXPECT_TRUE(shows({}));
  EXPECT_TRUE(folders->additionalSelectedFolderIds().isEmpty());
}
