/*
 * Runs the library against a local database, a scripted server and a clock that the tests move by
 * hand. Most tests change rows with SQL, as a sync from elsewhere would, and wait until the
 * library's state follows. `calls` collects what was asked of the account's files and some other
 * services, and `files->refused` names the one request that shall fail. A test that moves the
 * clock first makes sure that somebody is waiting for it.
 */
#include <gtest/gtest.h>

#include "app/state/testing/recordings_fixture.h"
#include "testing/fake_engine.h"
#include "testing/spoken_texts.h"
#include "testing/wait_for.h"

TEST_F(Recordings, FollowTheSignedInAccount) {
  // Nobody is signed in yet, so the action reports failure instead of throwing.
  EXPECT_FALSE(resultOf(library->deleteRecording("d")));
  session.signIn("ann");
  for (const char* id : {"d", "e", "f"}) add(id);
  ASSERT_TRUE(shows({"d", "e", "f"}));
  library->selectPodcastForDetails(at(1));
  library->watchRecording("e");
  session.run("UPDATE recordings SET title = 'Talk' WHERE id = 'e'");
  EXPECT_TRUE(waitFor([&] { return library->selectedPodcast().title == "Talk"; }));
  // The rows stay in the database, so the empty state below comes from the sign-out and not from
  // missing data.
  resultOf(session.cubit->signOut({.keepLocalData = true}));
  EXPECT_EQ(library->state(), RecordingState());
}

TEST_F(Recordings, AShownRecordingIsNeverReplacedByTheOneWatchedBefore) {
  session.signIn("ann");
  for (const char* id : {"d", "e"}) add(id);
  ASSERT_TRUE(shows({"d", "e"}));
  library->watchRecording("d");
  // Selects "e" while the row of "d" is still watched. A late change of "d" must not bring it
  // back.
  library->selectPodcastForDetails(at(1));
  bool isTold = false;
  // A second watch on the same row, begun after the library's. Once it has heard of the new title,
  // the change has gone round, and the check below doesn't pass merely because it came too early.
  const auto laterWatch =
      RecordingRepository(session.cubit->db()).watchById("d", [&](const std::optional<Recording>& row) {
        isTold = row && row->title == "Late";
      });
  session.run("UPDATE recordings SET title = 'Late' WHERE id = 'd'");
  ASSERT_TRUE(waitFor([&] { return isTold; }));
  EXPECT_EQ(library->selectedPodcast().id, "e");
}

TEST_F(Recordings, NoneIsShownThatAnotherComputerDeletedForGood) {
  session.signIn("ann");
  add("d");
  ASSERT_TRUE(shows({"d"}));
  library->selectPodcastForDetails(at(0));
  library->watchRecording("d");
  // In the trash the recording stays selected and only shows its deletion date. The selection goes
  // when the row itself does.
  session.run("UPDATE recordings SET deleted_at = '2026-03-05T12:00:00Z'");
  ASSERT_TRUE(waitFor([&] { return library->selectedPodcast().deletedAt.has_value(); }));
  session.run("DELETE FROM recordings");
  EXPECT_TRUE(waitFor([&] { return !library->hasSelectedPodcast(); }));
}

TEST_F(Recordings, ActionsOnSeveralGoOnAfterAFailureAndTellHowManyFailed) {
  session.signIn("ann");
  for (const char* id : {"d", "e", "f"}) add(id);
  ASSERT_TRUE(shows({"d", "e", "f"}));
  library->selectPodcastForDetails(at(0));
  // A Shift click on the third, with the first selected, adds everything between them in the shown
  // order: "e" and "f".
  library->togglePodcastMultiSelection(at(2), false, {"d", "e", "f"});
  EXPECT_EQ(library->additionalSelectedPodcastIds(), QStringList({"e", "f"}));
  // Only what is in the trash can be deleted for good.
  session.run("UPDATE recordings SET deleted_at = '2026-03-05T12:00:00Z'");
  files->refused = "delete e";
  // "f" is given twice but counts once, hence 1 of 3 in the notice and a single "delete f". The
  // refusal of "e" doesn't keep "f" from being deleted.
  EXPECT_FALSE(resultOf(library->bulkPermanentlyDeleteRecordings({"d", "e", "f", "f"})));
  EXPECT_EQ(calls, QStringList({"delete d", "delete f"}));
  EXPECT_EQ(notices(), QStringList{"1 of 3 recordings could not be permanently deleted."});
  EXPECT_FALSE(library->hasSelectedPodcast());
  EXPECT_FALSE(library->isLoading());
  // Takes all three out of the trash again for the actions that follow.
  session.run("UPDATE recordings SET deleted_at = NULL");

  EXPECT_TRUE(resultOf(library->bulkUpdateRecordingFolder({"d", "f"}, "talks")));
  EXPECT_EQ(session.text("SELECT group_concat(id, '') FROM recordings WHERE folder_id = 'talks'"), "df");
  EXPECT_TRUE(resultOf(library->deleteRecording("d")));
  EXPECT_TRUE(shows({"e", "f"}));
  EXPECT_TRUE(resultOf(library->restoreRecording("d")));
  EXPECT_TRUE(shows({"d", "e", "f"}));
  EXPECT_TRUE(resultOf(library->deleteRecording("d")));
  // Without the account's files nothing can be deleted for good, and a single recording has its
  // own message.
  files = nullptr;
  EXPECT_FALSE(resultOf(library->permanentlyDeleteRecording("d")));
  EXPECT_EQ(library->errorMessage(), "Error permanently deleting recording");
}

TEST_F(Recordings, ADeletionForGoodSparesWhatWasRecoveredAndWhatIsOpenMeanwhile) {
  session.signIn("ann");
  for (const char* id : {"d", "e", "f"}) add(id);
  ASSERT_TRUE(shows({"d", "e", "f"}));
  // Copied now, because the list gets shorter when "d" goes into the trash and index 2 would no
  // longer be "f".
  const Recording open = at(2);
  library->selectPodcastForDetails(at(0));
  resultOf(library->deleteRecording("d"));
  // "e" was never in the trash. It is passed over, and the whole still counts as a success.
  auto deleting = library->bulkPermanentlyDeleteRecordings({"d", "e"});
  // Selected before the deletion has been waited for. Its end must not clear a selection that it
  // doesn't concern.
  library->selectPodcastForDetails(open);
  EXPECT_TRUE(resultOf(std::move(deleting)));
  EXPECT_EQ(calls, QStringList("delete d"));
  EXPECT_EQ(library->selectedPodcast().id, "f");
}

TEST_F(Recordings, AContactIsMadeAHostOfTheShownRecordingAndNoLongerOne) {
  session.signIn("ann");
  add("d");
  library->watchRecording("d");
  resultOf(library->toggleHost("ben", "d"));
  EXPECT_EQ(session.text("SELECT contact_id FROM recording_contacts"), "ben");
  resultOf(library->toggleHost("ben", "d"));
  EXPECT_EQ(session.text("SELECT count(*) FROM recording_contacts"), "0");
  // The two calls overlap. Done one after the other they add the host and remove it again, which
  // leaves 0; if both looked before either wrote, a host would remain.
  auto first = library->toggleHost("ben", "d");  // A double click.
  resultOf(library->toggleHost("ben", "d"));
  resultOf(std::move(first));
  EXPECT_EQ(session.text("SELECT count(*) FROM recording_contacts"), "0");
}

TEST_F(Recordings, AResetLeavesTheImportedRecordingAlone) {
  session.signIn("ann");
  add("d");
  session.run("UPDATE recordings SET orvoproj_file_id = 'p', working_state_file_id = 'w'");
  // `?1` is id, audio key and creation time at once. "original" sorts before "zedit" and is thus
  // the older one, the one that a reset keeps.
  for (const char* id : {"original", "zedit"})
    session.run(
        "INSERT INTO orvos(id, owner_id, recording_id, audio_key, units_file_id, created_at) VALUES "
        "(?1, 'ann', 'd', ?1, 'u', ?1)",
        {id});
  session.server.on("DELETE /sessions/d", {});
  FakeEngine engine;
  engine.on<editor_operation::resetBreathData>([this](const QString&, const WireList<QString>& sources) {
    calls << "forget breaths of " + sources.first();
  });
  // The reset is expected to succeed even though this step is refused.
  files->refused = "reset copies d";  // One of them is open.
  EXPECT_TRUE(resultOf(library->resetRecording("d")));
  // Waiting edits are cleared before and after the reset, so none that came up meanwhile is left
  // to be uploaded over it.
  EXPECT_EQ(calls, QStringList({"clear d", "forget breaths of original", "clear d"}));
  // The units file is appended to the id, so "original" alone shows both that "zedit" is gone and
  // that the units were taken off.
  EXPECT_EQ(session.text("SELECT group_concat(id || ifnull(units_file_id, '')) FROM orvos"), "original");
  EXPECT_EQ(session.text("SELECT ifnull(orvoproj_file_id, '') || ifnull(working_state_file_id, '') FROM "
                         "recordings"),
            "");
  // The reset may end before this request is sent, so it is waited for separately.
  EXPECT_TRUE(waitFor([&] { return !session.server.requests("DELETE /sessions/d").isEmpty(); }));
}

TEST_F(Recordings, WhoWaitsForANewRecordingGetsItOrATimeOut) {
  session.signIn("ann");
  QTimer::singleShot(20, [&] { add("d"); });
  EXPECT_EQ(resultOf(library->waitForPodcastInList("d")).id, "d");
  // Only the test's clock moves by 30 s. It does so after the wait has begun, as a limit counted
  // from a later time wouldn't be reached.
  QTimer::singleShot(20, [&] { session.clock.advance(30s); });
  EXPECT_THROW(resultOf(library->waitForPodcastInList("never")), TimedOut);
}

TEST_F(Recordings, EachStepOfAnImportHasItsOwnStart) {
  session.signIn("ann");
  add("d", RecordingStatus::Transcoding);
  add("e");
  ASSERT_TRUE(shows({"d", "e"}));
  const auto startOf = [&] { return library->state().importStepStartedAt.value("d"); };
  // "e" isn't being imported and therefore has no entry.
  EXPECT_EQ(library->state().importStepStartedAt.keys(), QStringList{"d"});
  EXPECT_EQ(startOf(), QDateTime::fromString("2026-03-05T11:59:00Z", Qt::ISODate));
  session.clock.advance(60s);
  // A row written long ago, or by a clock that is ahead, says nothing about the step.
  session.run("UPDATE recordings SET status = '400', last_modified = '2026-01-01T00:00:00Z' WHERE id = 'd'");
  // The row claims a change in January, so the step counts from the moment when it was noticed.
  EXPECT_TRUE(waitFor([&] { return startOf() == session.clock.now(); }));
}

TEST_F(Recordings, AFinishedImportIsSaidOnce) {
  QQuickWindow window;  // Whoever listens does so in one.
  window.show();
  SpokenTexts spoken;
  session.signIn("ann");
  add("d", RecordingStatus::Transcribing);
  add("e");
  ASSERT_TRUE(shows({"d", "e"}));
  // Status and title change together, and the announcement must already use the new title.
  session.run("UPDATE recordings SET status = '600', title = 'Talk' WHERE id = 'd'");
  QStringList said;
  EXPECT_TRUE(waitFor([&] { return !(said = spoken.take()).isEmpty(); }));
  EXPECT_EQ(said, QStringList{"“Talk” is ready"});
  session.run("UPDATE recordings SET title = 'Talk 2' WHERE id = 'd'");
  // Waits until the second change has reached the list, in whichever place "d" stands. Only then
  // does the silence below prove anything.
  EXPECT_TRUE(waitFor([&] { return at(0).title == "Talk 2" || at(1).title == "Talk 2"; }));
  EXPECT_EQ(spoken.take(), QStringList());
}

TEST_F(Recordings, AnUploadThatTheProgramsEndBrokeOffBeforeItsFileWasKeptHasFailed) {
  // A note without a file: the upload had begun, but there is no copy to go on with.
  notes().keep("d", {});
  session.signIn("ann");
  add("d", RecordingStatus::Uploading);
  // Imports are resumed only with a connection.
  connect();
  EXPECT_TRUE(waitFor([&] { return session.text("SELECT status FROM recordings") == "201"; }));
  EXPECT_TRUE(waitFor([&] { return notes().all().isEmpty(); }));
}

TEST_F(Recordings, AnImportOfAnEarlierRunWaitsForTheServiceAndKeepsItsFile) {
  files->unfinished = {{"d", "d.wav"}};
  // A 503 is temporary, so the import is tried again after 30 s and not given up.
  session.server.on("GET /jobs/d", {.status = 503});
  session.signIn("ann");
  add("d", RecordingStatus::Uploading);
  connect();
  ASSERT_TRUE(waitFor([&] { return !session.server.requests("GET /jobs/d").isEmpty(); }));
  // The retry has to be waiting before the clock moves, or the advance would pass unnoticed.
  ASSERT_TRUE(session.clock.comesToWait(30s));
  // The server now says that it has the file, so the import only has to be completed.
  session.server.on("GET /jobs/d", {.body = R"({"jobId":"d","upload":{"status":"COMPLETED","s3Key":"k"}})"});
  session.server.on("POST /jobs/d/complete", {.body = "{}"});
  session.clock.advance(30s);
  EXPECT_TRUE(waitFor([&] { return calls.contains("uploaded d"); }));
  EXPECT_FALSE(calls.contains("failed d"));
}

TEST_F(Recordings, AnImportOfAnEarlierRunIsNotAbandonedBeforeItCanGoOn) {
  notes().keep("d", {});
  const QString yesterday = session.clock.now().addDays(-1).toString(Qt::ISODate);
  session.server.on(
      "GET /jobs/d",
      {.body =
           toJsonText({{"jobId", "d"}, {"createdAt", yesterday}, {"upload", {{"status", "IN_PROGRESS"}}}})});
  // There is no `connect()` in this test, so the import can't be resumed yet. Only the following
  // of the shown recording's upload asks the server.
  session.signIn("ann");
  add("d", RecordingStatus::Uploading);
  ASSERT_TRUE(shows({"d"}));
  library->watchRecording("d");
  EXPECT_TRUE(waitFor([&] {
    // Moves on a little with each look, so the test needn't know how often the server is asked.
    session.clock.advance(1s);
    return session.server.requests("GET /jobs/d").size() == 2;  // By then the first answer was heard.
  }));
  EXPECT_FALSE(calls.contains("failed d"));
}
