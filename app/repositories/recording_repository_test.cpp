/*
 * Runs the repositories of the app against an account database that the fixture opens for the
 * test. A test prepares rows with plain SQL or a repository call, waits for a repository's task
 * with `resultOf`, and then reads back with SQL what the call left in the tables. Where it matters
 * what goes to the back end, the test looks into `ps_crud`, the queue of writes that wait for
 * upload. Watched queries report later through callbacks, so those tests poll with `waitFor` until
 * the expected state shows.
 */
#include "app/repositories/recording_repository.h"

#include <gtest/gtest.h>

#include "app/models/record_stamps.h"
#include "app/repositories/analytics_repository.h"
#include "app/repositories/folder_repository.h"
#include "app/repositories/orvo_repository.h"
#include "app/repositories/people/recording_contact_repository.h"
#include "app/repositories/recording_list_columns.h"
#include "app/repositories/telemetry_repository.h"
#include "app/repositories/user_settings_repository.h"
#include "app/testing/account_database.h"
#include "testing/wait_for.h"

// GoogleTest makes a new fixture for each test, so no rows carry over. `account` has to stay
// declared before `recordings`, which takes its database while the members are initialized.
struct Repositories : testing::Test {
  AccountDatabase account;
  RecordingRepository recordings{account.database()};

  // Writes past the repository, with the owner "me" that the tests ask for. The metadata names the
  // language as "en-US", which the list test expects back as "en". An insert like this is queued
  // for upload too, hence `forgetQueue` in tests that look at the queue afterwards.
  void addRecording(const QString& id, const QString& createdAt = "2026-01-01T00:00:00Z",
                    const QString& transcript = {}) {
    account.run(
        "INSERT INTO recordings(id, owner_id, title, status, created_at, transcript_text, ai_metadata) "
        "VALUES (?, "
        "'me', 'Talk', '401', ?, ?, '{\"language\":\"en-US\",\"other_languages\":[\"de\"]}')",
        {id, createdAt, transcript});
  }
  /// What the next upload would send.
  QString queued() { return account.rows("SELECT data FROM ps_crud ORDER BY id").join(u'\n'); }
  // Drops what the set-up has queued, so that `queued` shows just what the call under test adds.
  void forgetQueue() { account.run("DELETE FROM ps_crud WHERE id > 0"); }
};

// Follows two recordings through both watched queries: listed, moved to the trash, and one of them
// restored.
TEST_F(Repositories, TheListShowsWhatIsThereAndTheTrashWhatWasDeletedLast) {
  addRecording("old", "2026-01-01T00:00:00Z", "a long text");
  addRecording("new", "2026-01-02T00:00:00Z");
  QStringList listed, trash;
  const auto ids = [](const SharedList<Recording>& list) {
    QStringList result;
    for (const Recording& recording : list) result << recording.id;
    return result;
  };
  // Keeps the whole rows of the last report, as the checks below need more than the ids.
  SharedList<Recording> latest;
  // Both handles are declared after the lists that their callbacks write to by reference, so they
  // are destroyed before them.
  const auto list = recordings.watchAll("me", [&](auto now) { listed = ids(latest = now); });
  const auto deleted = recordings.watchTrash("me", [&](auto now) { trash = ids(now); });
  // The newest comes first: "new" was created a day after "old". So `latest[1]` below is "old",
  // the one with a transcript.
  ASSERT_TRUE(waitFor([&] { return listed == QStringList({"new", "old"}); }));
  EXPECT_EQ(latest[1].status, RecordingStatus::TranscribingComplete);
  EXPECT_EQ(latest[1].detectedLanguages, (DetectedLanguages{"en", {"de"}}));
  // The row does hold "a long text", but the list is read without that column, so its recordings
  // leave it unset.
  EXPECT_EQ(latest[1].transcriptText, std::nullopt);

  resultOf(recordings.softDelete("new"));
  // An early time of deletion, set by hand, puts "old" behind "new", which `softDelete` has just
  // stamped.
  account.run("UPDATE recordings SET deleted_at = '2026-01-01 10:00:00' WHERE id = 'old'");
  ASSERT_TRUE(waitFor([&] { return trash == QStringList({"new", "old"}) && listed.isEmpty(); }));
  resultOf(recordings.restore("new"));
  ASSERT_TRUE(waitFor([&] { return listed == QStringList({"new"}); }));
}

/// The table is cursor 1, its index cursor 2.
TEST_F(Repositories, TheListIsReadFromItsIndexWithoutTheTranscripts) {
  // EXPLAIN lists the steps of SQLite's virtual machine, with the cursor right behind the name of
  // the step. "Column 1 " would thus be a read from the row of the table itself, which also holds
  // the transcript. The check fails as soon as the list needs a column that its index lacks.
  const QString steps = account
                            .rows("EXPLAIN SELECT " + kRecordingListColumns +
                                  " FROM recordings WHERE owner_id = 'me' AND deleted_at IS NULL")
                            .join("\n");
  EXPECT_FALSE(steps.contains("Column 1 ")) << steps.toStdString();
}

// Changes two of the fields and checks both what is queued and what stays in the row.
TEST_F(Repositories, AnUpdateUploadsOnlyWhatItChanged) {
  addRecording("r");
  // Gives the summary a value to lose and the folder one to keep. The queue is emptied afterwards,
  // or these two would show up in it as well.
  account.run("UPDATE recordings SET summary = 'Old', folder_id = 'f' WHERE id = 'r'");
  forgetQueue();
  resultOf(recordings.update("r", {.title = "New", .summary = ""}));
  // An empty summary is sent as null, not as an empty text.
  EXPECT_TRUE(queued().contains(R"("title":"New")") && queued().contains(R"("summary":null)"));
  EXPECT_FALSE(queued().contains("status") || queued().contains("folder_id"));
  resultOf(recordings.updateUploadProgress("r", 130));
  // The progress of 130 was cut to 100, and the status and folder are as they were before the
  // update.
  EXPECT_EQ(account.row("SELECT title, status, folder_id, upload_progress FROM recordings"), "New 401 f 100");

  // How long the file is, until the back end knows better.
  account.run("UPDATE recordings SET duration = NULL");
  // The first length fills the empty field. The second one, 7.5, must not replace it, since a
  // duration is known by then.
  for (const double seconds : {90.5, 7.5}) resultOf(recordings.updateUploadProgress("r", 100, seconds));
  // SQLite compares the number itself, so the check doesn't depend on how a fraction is printed.
  EXPECT_EQ(account.row("SELECT duration = 90.5 FROM recordings"), "1");
}

// Saves two detections with different ids for the same recording "r". The second has to take the
// place of the first, and deleting goes by the recording, not by the id.
TEST_F(Repositories, EarlyMusicIsKeptOncePerRecording) {
  resultOf(recordings.saveEarlyMusic(EarlyMusicDetection::create("r", "me", "1", "/a.wav", {})));
  const auto found = EarlyMusicDetection::create("r", "me", "2", "/b.wav", {{1, 2, 0.5}});
  resultOf(recordings.saveEarlyMusic(found));
  EXPECT_EQ(resultOf(recordings.getEarlyMusic("r")), found);
  resultOf(recordings.deleteEarlyMusic("r"));
  EXPECT_EQ(resultOf(recordings.getEarlyMusic("r")), std::nullopt);
  // None of the three writes may leave an entry in the queue: these rows stay on this computer.
  EXPECT_EQ(queued(), "");
}

// Edits are stamped a year before the import here. Sorting by the given times would put the
// original last, and a reset that keeps the earliest would then keep an edit.
TEST_F(Repositories, TheImportedAudioOutlivesAResetWhateverTheClockSays) {
  OrvoRepository orvos(account.database());
  account.run(
      "INSERT INTO orvos(id, owner_id, recording_id, audio_key, units_file_id, created_at) VALUES "
      "('original', "
      "'me', 'r', 'key', 'units', '2026-05-05 12:00:00')");
  for (const char* id : {"first-edit", "second-edit"})  // Made by a computer whose clock is a year behind.
    resultOf(account.database()->write([id](Transaction& transaction) {
      // Both edits pass the same `createdAt`, so the given times alone can't tell which of them
      // came first.
      OrvoRepository::create(transaction, {.id = id,
                                           .recordingId = "r",
                                           .ownerId = "me",
                                           .audioKey = id,
                                           .createdAt = "2025-05-05T12:00:00.000Z"});
    }));
  QStringList order;
  for (const Orvo& orvo : resultOf(orvos.getForRecording("me", "r"))) order << orvo.id;
  EXPECT_EQ(order, QStringList({"original", "first-edit", "second-edit"}));
  // Takes away the two edits and keeps the original, but without the "units" it was inserted with.
  resultOf(account.database()->write(
      [](Transaction& transaction) { OrvoRepository::deleteSessionOrvos(transaction, "me", "r"); }));
  EXPECT_EQ(account.row("SELECT id, units_file_id FROM orvos"), "original -");
}

// The stored time lies far ahead of this computer's clock. A stamp of the present would make the
// new edit look older than what it changes, so the stamp has to go one millisecond past the stored
// one: .000 becomes .001, and the next edit makes it .002.
TEST_F(Repositories, AnEditIsLaterThanWhatItWasMadeFromWhateverTheClockSays) {
  addRecording("r");
  account.run("UPDATE recordings SET last_modified = '2999-01-01T00:00:00.000Z'");
  // Runs one change in a transaction of its own and gives the stamp that it left.
  const auto change = [&](const std::function<void(Transaction&)>& body) {
    resultOf(account.database()->write(body));
    return account.row("SELECT last_modified FROM recordings");
  };
  EXPECT_EQ(change([](Transaction& transaction) {
              RecordingRepository::updateProjectFileIds(transaction, "r", {.orvoprojFileId = "p"});
            }),
            "2999-01-01T00:00:00.001Z");
  EXPECT_EQ(
      change([](Transaction& transaction) { RecordingRepository::resetProjectFiles(transaction, "r"); }),
      "2999-01-01T00:00:00.002Z");
}

TEST_F(Repositories, AudioThatAnotherDeviceReplacedIsNotOverwritten) {
  account.run("INSERT INTO orvos(id, owner_id, recording_id, audio_key) VALUES ('o', 'me', 'r', 'theirs')");
  // `known` is the audio key that the caller believes to be stored. The replacement may go through
  // only if the row still has it.
  const auto replace = [&](const QString& known) {
    resultOf(account.database()->write([known](Transaction& transaction) {
      OrvoRepository::replaceAudio(transaction, {.id = "o", .ownerId = "me", .audioKey = known}, "mine");
    }));
  };
  // The row says "theirs", not "before", so the write throws, `resultOf` passes that on, and the
  // key stays as it was.
  EXPECT_THROW(replace("before"), AudioChangedElsewhere);
  EXPECT_EQ(account.row("SELECT audio_key FROM orvos"), "theirs");
  replace("theirs");
  EXPECT_EQ(account.row("SELECT audio_key, audio_ext FROM orvos"), "mine wav");
}

TEST_F(Repositories, HostsComeAndGo) {
  RecordingContactRepository hosts(account.database());
  resultOf(hosts.addHost("ann", "me", "r"));
  // Adding the same host twice is allowed, and a single removal has to be enough afterwards.
  resultOf(hosts.addHost("ann", "me", "r"));
  EXPECT_TRUE(resultOf(hosts.isHost("ann", "r")));
  resultOf(hosts.removeHost("ann", "r"));
  EXPECT_FALSE(resultOf(hosts.isHost("ann", "r")));
}

TEST_F(Repositories, TheConsentIsOneRowThatIsWatched) {
  UserSettingsRepository settings(account.database());
  EXPECT_EQ(resultOf(settings.getValue()), std::nullopt);
  // Starts with a text that isn't an answer, so that the first report, which is empty, can be told
  // from no report at all.
  std::optional<QString> shown = "none yet";
  const auto watch = settings.watchValue([&](auto now) { shown = now; });
  ASSERT_TRUE(waitFor([&] { return !shown; }));
  resultOf(settings.setValue("true"));
  // Changes the answer after it was first stored. The count below shows that this reuses the row
  // instead of adding a second one.
  resultOf(settings.setValue("false"));
  ASSERT_TRUE(waitFor([&] { return shown == "false"; }));
  EXPECT_EQ(account.row("SELECT count(*) FROM user_settings"), "1");
  // Another device made its own before it knew of this one: the later answer holds, or a no without a time.
  account.run("INSERT INTO user_settings(id, key, value, updated_at) VALUES ('0', 'analytics_enabled', ?, ?)",
              {"true", "2020-01-01T00:00:00.000Z"});
  // The "false" was stored just now and the other row's "true" is from 2020, so the later one
  // counts.
  EXPECT_EQ(resultOf(settings.getValue()), "false");
  account.run("UPDATE user_settings SET updated_at = '2999-01-01T00:00:00.000Z' WHERE id = '0'");
  EXPECT_EQ(resultOf(settings.getValue()), "true");
  // Turns both rows to "true", so that the "false" read next can come only from the row whose time
  // is taken away.
  resultOf(settings.setValue("true"));
  account.run("UPDATE user_settings SET value = 'false', updated_at = NULL WHERE id = '0'");
  EXPECT_EQ(resultOf(settings.getValue()), "false");
  resultOf(settings.setValue("true"));
  // Setting the answer writes to both rows, so they can't contradict each other afterwards.
  EXPECT_EQ(account.row("SELECT group_concat(value) FROM user_settings"), "true,true");
}

// The event goes into the queue, while the table itself stays empty. The session id is 2^40, or
// 1099511627776, which doesn't fit into 32 bits: it has to arrive in the JSON with all its digits.
TEST_F(Repositories, UsageEventsAreOnlyUploaded) {
  resultOf(AnalyticsRepository(account.database())
               .insert({{"id", "e"}, {"name", "opened"}, {"session_id", qint64(1) << 40}}));
  EXPECT_EQ(account.row("SELECT count(*) FROM analytics_events"), "0");
  EXPECT_TRUE(queued().contains(R"("name":"opened")") && queued().contains("1099511627776"));
}
