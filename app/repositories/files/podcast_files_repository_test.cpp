/*
 * Runs PodcastFilesRepository against the database of a test account and checks what it then
 * reports or stores. Tests put rows in place with addRecording or plain SQL, call the repository
 * as owner `me` and compare file names, flags or raw table rows. Changes that wait to be sent lie
 * in ps_crud, so a test that needs an account with nothing to send empties that table between its
 * setup and its checks. Watches report later than the write that causes them, which is why their
 * tests poll with waitFor.
 */
#include "app/repositories/files/podcast_files_repository.h"

#include <gtest/gtest.h>

#include <QTest>

#include "app/models/record_stamps.h"
#include "app/repositories/files/recording_uploads.h"
#include "app/repositories/recording_repository.h"
#include "app/testing/account_database.h"
#include "testing/wait_for.h"

// Members are built in the order of their declaration: `account` has to stay above `files`, which
// takes its database.
struct PodcastFiles : testing::Test {
  AccountDatabase account;
  PodcastFilesRepository files{account.database(), "me"};
  // A fixed moment, so that version order and retry times can be worked out exactly. A valid date
  // with a null QTime counts as midnight.
  const QDateTime start = QDateTime(QDate(2026, 1, 1), QTime(), Qt::UTC);

  // The file ids come from the recording's own id: `r` gets the transcript `t-r` and the named
  // states `n-r`. Without a project the column is NULL, which makes the recording an unedited one,
  // and with 0 versions it has no audio at all.
  void addRecording(const QString& id, int versions, const QString& project = {}) {
    account.run(
        "INSERT INTO recordings(id, owner_id, title, created_at, transcript_file_id, orvoproj_file_id, "
        "named_states_file_id) VALUES (?1, 'me', ?1, ?2, 't-' || ?1, ?3, 'n-' || ?1)",
        {id, TimeFormatUtils::toStored(start), project.isEmpty() ? SqlValue() : SqlValue(project)});
    // Version i is made i seconds after `start`, so the order by time is that of the numbers.
    // Version 0 of `r` has the key `recordings/x/r.MP3` and an empty extension, so its name
    // `r.mp3` has to come from the key. Later ones have a bare key such as `r-a1` and bring the
    // extension `wav` along.
    for (int i = 0; i < versions; i++)
      account.run(
          "INSERT INTO orvos(id, owner_id, recording_id, audio_key, audio_ext, units_file_id, created_at) "
          "VALUES "
          "(?1, 'me', ?2, ?3, ?4, 'u-' || ?1, ?5)",
          {QString("%1-v%2").arg(id).arg(i), id,
           i ? QString("%1-a%2").arg(id).arg(i) : "recordings/x/" + id + ".MP3",
           i ? SqlValue("wav") : SqlValue(""), TimeFormatUtils::toStored(start.addSecs(i))});
  }
  // Keeps the order of the assets, so the comparisons check the order along with the names.
  static QStringList names(const QList<PodcastAsset>& assets) {
    QStringList result;
    for (const PodcastAsset& asset : assets) result << asset.filename();
    return result;
  }
  // An audio file of owner `me`. The recording that it names needs no row of its own, which
  // several tests rely on.
  PodcastAsset audio(const QString& id, const QString& recording) {
    return {id, "me", recording, PodcastAssetKind::Audio, "wav"};
  }
};

TEST_F(PodcastFiles, ARecordingNeedsItsOriginalUntilItIsEdited) {
  addRecording("r", 3);
  // Nothing was enabled: getAssets tells what is needed, wanted or not. Of three versions only the
  // oldest audio counts, and the named states `n-r` stay out although the row names them, because
  // there is no project yet.
  EXPECT_EQ(names(resultOf(files.getAssets())), QStringList({"attachments/r.mp3", "transcripts/t-r.json"}));
  account.run("UPDATE recordings SET orvoproj_file_id = 'p' WHERE id = 'r'");
  // With a project everything named is needed. The first joined row gives its audio and units,
  // then the project files and the transcript; the rows of versions 1 and 2 add only their audio
  // and units. Project columns that are NULL give no file.
  EXPECT_EQ(names(resultOf(files.getAssets({.recordingId = "r"}))),
            QStringList({"attachments/r.mp3", "attachments/u-r-v0.bin", "attachments/p.bin",
                         "attachments/n-r.bin", "transcripts/t-r.json", "attachments/r-a1.wav",
                         "attachments/u-r-v1.bin", "attachments/r-a2.wav", "attachments/u-r-v2.bin"}));
}

TEST_F(PodcastFiles, ANameThatLeadsOutOfTheFolderIsLeftOut) {
  addRecording("r", 1);
  // The id becomes part of a file name, so this one would point outside the folder of transcripts.
  // Only that file is dropped; the audio of the same recording stays.
  account.run("UPDATE recordings SET transcript_file_id = '../../../etc/passwd' WHERE id = 'r'");
  EXPECT_EQ(names(resultOf(files.getAssets())), QStringList({"attachments/r.mp3"}));
}

TEST_F(PodcastFiles, HoldsWhatIsWantedAndWhatIsNotYetUploaded) {
  addRecording("wanted", 1);
  addRecording("other", 1);
  // `other` has the same kinds of files but isn't enabled, so none of them may turn up in `held`.
  resultOf(files.setEnabled("wanted", true));
  QStringList held;
  const auto watch = files.watchRequired([&](auto assets) { held = names(assets); });
  // `held` is overwritten by each report, so this waits for the list to become right and lists in
  // between do no harm.
  const auto holds = [&](const QStringList& expected) { return waitFor([&] { return held == expected; }); };
  const QStringList wanted{"attachments/wanted.mp3", "transcripts/t-wanted.json"};
  EXPECT_TRUE(holds(wanted));

  const PodcastAsset edit = audio("edit", "other");
  // `other` is still not wanted: its edit is held only because the upload is queued. Once
  // markUploaded has run, that reason is gone and the file leaves the list.
  resultOf(files.adoptAttachment(edit, {.state = AttachmentState::QueuedForUpload, .local = true}));
  resultOf(files.recordFile(edit, 5));
  EXPECT_TRUE(holds(wanted + QStringList{"attachments/edit.wav"}));
  resultOf(files.markUploaded("edit"));
  EXPECT_TRUE(holds(wanted));
  resultOf(files.setEnabled("wanted", false, true));
  EXPECT_TRUE(holds({}));
}

TEST_F(PodcastFiles, TellsTheStateOfEachCopy) {
  addRecording("r", 1);
  addRecording("unknown", 1);
  // The inserts above left changes waiting. Without this line the copy would have an upload
  // pending, which `expected` doesn't have.
  account.run("DELETE FROM ps_crud WHERE id > 0");
  resultOf(files.setEnabled("r", true));
  resultOf(files.recordFile(audio("r", "r"), 700, true));
  resultOf(files.recordFile({"w", "me", "r", PodcastAssetKind::WorkingCopy, "wav"}, 30));
  // The 730 bytes are 700 of the audio and 30 of the working copy. Two files are needed, the audio
  // `r` and the transcript `t-r`, and only the audio is here. The working copy adds to the size
  // but not to either count.
  PodcastLocalCopy expected{
      .recordingId = "r", .enabled = true, .bytes = 730, .filesNeeded = 2, .filesLocal = 1};
  // `unknown` has neither an intent nor a file here, so it gets no entry, not even an empty one.
  const QHash<QString, PodcastLocalCopy> copies{{"r", expected}};
  EXPECT_EQ(resultOf(files.getCopies()), copies);
  EXPECT_TRUE(expected.restoring());
  // A change to one of its versions is enough to make the recording wait for an upload.
  account.run("UPDATE orvos SET last_modified = 'x' WHERE recording_id = 'r'");
  EXPECT_TRUE(resultOf(files.getCopies())["r"].uploadPending);
}

TEST_F(PodcastFiles, AUsageEventIsNoNewsAndHoldsNothingUp) {
  int news = 0;
  const auto watch = files.watchCopies([&] { news++; });
  ASSERT_TRUE(waitFor([&] { return news == 2; }));  // The rows and the uploads, as they are.
  const int before = news;
  account.run("INSERT INTO analytics_events(id, name) VALUES ('e', 'opened')");
  // That nothing comes can't be polled for, so the test gives an unwanted report 150 ms to arrive.
  QTest::qWait(150);
  EXPECT_EQ(news, before);
  // The event was written to the account and still doesn't count as pending. The recording added
  // next does, and it also shows that the watch was alive all along.
  EXPECT_FALSE(resultOf(files.hasPendingChanges()));
  addRecording("r", 0);
  EXPECT_TRUE(waitFor([&] { return news > before; }));
  EXPECT_TRUE(resultOf(files.hasPendingChanges()));
}

TEST_F(PodcastFiles, ARecordingIsSentWithItsLastChangeAndItsLastFile) {
  const auto areDone = [&](const char* id) { return resultOf(RecordingUploads(files, id).areDone()); };
  account.run("INSERT INTO analytics_events(id, name) VALUES ('e', 'opened')");
  EXPECT_TRUE(areDone("r"));
  addRecording("r", 0);
  // No file is queued here: the change to the account alone keeps the answer at false.
  EXPECT_FALSE(areDone("r"));
  account.run("DELETE FROM ps_crud WHERE id > 0");
  EXPECT_TRUE(areDone("r"));
  resultOf(files.adoptAttachment(audio("a", "r"), {.state = AttachmentState::QueuedForUpload}));
  EXPECT_FALSE(areDone("r"));
  // A queued file holds up only its own recording. A waiting change would hold up both, since
  // hasPendingChanges isn't asked about a particular one.
  EXPECT_TRUE(areDone("other"));
}

TEST_F(PodcastFiles, AFileThatIsSafeStaysSafe) {
  resultOf(files.recordFile(audio("a", "r"), 1, true));
  resultOf(files.setUploadError("a", "too large"));
  EXPECT_TRUE(resultOf(files.getFilesOf("r")).uploadFailed);
  // This call doesn't say that the file is in the cloud, yet the row keeps its 1 from the first
  // call. Only the size is replaced, and the upload error is gone.
  resultOf(files.recordFile(audio("a", "r"), 2));
  EXPECT_EQ(account.row("SELECT bytes, remote_safe, upload_error FROM local_podcast_files"), "2 1 -");
}

TEST_F(PodcastFiles, AnImportIsAdoptedOnceARowRefersToIt) {
  resultOf(files.recordStagedImport(audio("a", "r"), 9));
  // Staged imports are listed by file name with their size, not by asset id.
  EXPECT_EQ(resultOf(files.stagedImports()), (QHash<QString, qint64>{{"attachments/a.wav", 9}}));
  resultOf(files.adoptStagedImport(audio("a", "r"), 9));
  // Adoption moves the import: it leaves the staged ones and gets an attachment that is already
  // Synced, so it isn't queued for another upload.
  EXPECT_TRUE(resultOf(files.stagedImports()).isEmpty());
  const auto attachment = resultOf(files.getAttachment("a"));
  ASSERT_TRUE(attachment);
  EXPECT_EQ(attachment->state, AttachmentState::Synced);
  EXPECT_EQ(attachment->localUri, "attachments/a.wav");
  // The same database asked for another owner gives nothing, because attachments are looked up by
  // owner too.
  EXPECT_EQ(resultOf(PodcastFilesRepository(account.database(), "you").getAttachment("a")), std::nullopt);
}

TEST_F(PodcastFiles, AnImportThatNeverReachedTheCloudHoldsNothingUp) {
  addRecording("failed", 0);
  addRecording("received", 0);
  // The two recordings differ only in this status, and `unknown` has no row in recordings at all.
  // Those are the three cases that unfinishedImports has to tell apart.
  account.run("UPDATE recordings SET status = CASE id WHEN 'failed' THEN '201' ELSE '300' END WHERE true");
  account.run("DELETE FROM ps_crud WHERE id > 0");
  for (const char* id : {"unknown", "failed", "received"})
    EXPECT_TRUE(resultOf(files.recordStagedImport(audio(id, id), 9)));
  const QList<PodcastAsset> unfinished = resultOf(files.unfinishedImports());
  EXPECT_EQ(names(unfinished), QStringList({"attachments/unknown.wav", "attachments/failed.wav"}));
  for (const PodcastAsset& asset : unfinished) resultOf(files.forgetImport(asset));
  // Forgetting takes the file rows of `unknown` and `failed`. `received` wasn't among the
  // unfinished ones and now counts as held by the cloud.
  EXPECT_EQ(account.rows("SELECT id, remote_safe FROM local_podcast_files"), QStringList("received 1"));
  // The intent of `failed` outlives its file, while `unknown` keeps none.
  EXPECT_EQ(account.rows("SELECT id FROM podcast_sync_intent ORDER BY id"),
            QStringList({"failed", "received"}));
}

TEST_F(PodcastFiles, AFileSavedDuringItsUploadIsNotYetSafe) {
  const PodcastAsset asset = audio("a", "r");
  // Queues the attachment, stamps it and records the file in one transaction, then returns the
  // attachment as an upload starting now would see it. The stamp is set by hand, so two saves
  // differ even within one millisecond.
  const auto save = [&](qint64 time) {
    resultOf(account.database()->write([=](Transaction& transaction) {
      PodcastFilesRepository::adoptAttachment(transaction, asset,
                                              {.state = AttachmentState::QueuedForUpload});
      transaction.run("UPDATE podcast_attachments SET timestamp = ? WHERE id = 'a'", {time});
      PodcastFilesRepository::recordSavedFile(transaction, asset, 5);
    }));
    return *resultOf(files.getAttachment("a"));
  };
  const Attachment first = save(1), second = save(2);
  // `first` carries stamp 1 while the row already has 2: what was uploaded is older than what was
  // saved, so the file remains unsafe. Only `second` matches the row.
  resultOf(files.markUploaded(first));
  EXPECT_TRUE(resultOf(files.getInventory()).first().isUnsafe());
  resultOf(files.markUploaded(second));
  EXPECT_FALSE(resultOf(files.getInventory()).first().isUnsafe());
  // Unlike recordFile, a save takes the mark back, since the cloud holds the earlier content.
  save(3);
  EXPECT_TRUE(resultOf(files.getInventory()).first().isUnsafe());
}

TEST_F(PodcastFiles, OnlyNewRecordingsAreWantedByThemselves) {
  addRecording("r", 0);
  // The limit lies one millisecond after the recording was made, so it doesn't count as new. With
  // the limit at `start` itself it does: the bound is included.
  resultOf(files.adoptNewArrivals(start.addMSecs(1)));
  EXPECT_FALSE(resultOf(files.isEnabled("r")));
  resultOf(files.adoptNewArrivals(start));
  EXPECT_TRUE(resultOf(files.isEnabled("r")));
  resultOf(files.setEnabled("r", false));
  // An intent that was switched off is a decision, and another round of adoption must not undo it.
  resultOf(files.adoptNewArrivals(start));
  EXPECT_FALSE(resultOf(files.isEnabled("r")));
}

TEST_F(PodcastFiles, ADeletionIsFinishedWholeAndNothingBringsTheCopyBackMeanwhile) {
  addRecording("r", 2);
  resultOf(files.setEnabled("r", true));
  resultOf(files.recordFile(audio("a", "r"), 9));
  resultOf(files.addExtraAssets({audio("x", "r")}));
  resultOf(files.markDeleting("r"));
  // False means that nothing was written: the deletion mark stays, as the next line shows.
  EXPECT_FALSE(resultOf(files.setEnabled("r", true)));
  EXPECT_EQ(resultOf(files.pendingDeletions()), QStringList({"r"}));
  // Clears the queue so that the count at the end covers only what finishDeleting does.
  account.run("DELETE FROM ps_crud WHERE id > 0");
  resultOf(files.finishDeleting("r"));
  for (const char* table :
       {"recordings", "orvos", "local_podcast_files", "podcast_extra_assets", "podcast_sync_intent"})
    EXPECT_EQ(account.row(QString("SELECT count(*) FROM %1").arg(table)), "0") << table;
  // One recording and two versions make 3 deletions to send. The rows of the other tables go
  // without an entry in the queue.
  EXPECT_EQ(account.row("SELECT count(*) FROM ps_crud WHERE json_extract(data, '$.op') = 'DELETE'"), "3");
}

TEST_F(PodcastFiles, WhoRecoversARecordingWhoseDeletionFailedKeepsIt) {
  addRecording("r", 1);
  resultOf(files.markDeleting("r"));
  resultOf(RecordingRepository(account.database()).restore("r"));
  EXPECT_EQ(resultOf(files.pendingDeletions()), QStringList());
  // A deletion may already be under way when the recording is restored, so finishDeleting has to
  // look again and not rely on the earlier list.
  resultOf(files.finishDeleting("r"));  // It still ran.
  // The join gives 1 only while both the recording and its single version are there; losing either
  // gives 0.
  EXPECT_EQ(account.row("SELECT count(*) FROM recordings JOIN orvos"), "1");
}

TEST_F(PodcastFiles, WhatAnotherComputerRecoveredIsKept) {
  addRecording("r", 1);
  account.run("UPDATE recordings SET deleted_at = 'now'");
  resultOf(files.markDeleting("r"));
  EXPECT_EQ(resultOf(files.pendingDeletions()), QStringList()) << "the news may still be on its way";
  // Once connected, the database can be expected to know of a recovery elsewhere, so the recording
  // that is still in the trash is now offered for deletion.
  account.database()->status().publish({.connected = true});
  EXPECT_EQ(resultOf(files.pendingDeletions()), QStringList({"r"}));
  account.run("UPDATE recordings SET deleted_at = NULL");
  resultOf(files.finishDeleting("r"));
  EXPECT_EQ(account.row("SELECT count(*) FROM recordings JOIN orvos"), "1");
  // The call succeeds only because the deletion mark went away together with the deletion.
  EXPECT_TRUE(resultOf(files.setEnabled("r", true)));
}

TEST_F(PodcastFiles, AMissingFileIsAskedForAgainAndShownAfterFiveMinutes) {
  resultOf(files.setEnabled("r", true));
  const auto note = [&](qint64 milliseconds) {
    return resultOf(files.noteMissingRemote("r", start.addMSecs(milliseconds)));
  };
  // The first miss starts the count, so it isn't shown yet, and the next try is due 30 seconds
  // later.
  EXPECT_FALSE(note(0));
  EXPECT_EQ(resultOf(files.nextDownloadRetry()), start.addSecs(30));
  // Held until just before the due time: at 29 seconds it is, at exactly 30 it no longer is.
  EXPECT_EQ(resultOf(files.heldDownloads(start.addSecs(29))), QSet<QString>({"r"}));
  EXPECT_TRUE(resultOf(files.heldDownloads(start.addSecs(30))).isEmpty());
  // One millisecond short of five minutes still hides the failure, and 300,000 shows it. From
  // there the next try is 120 seconds off: 300 + 120 = 420.
  EXPECT_FALSE(note(299'999));
  EXPECT_TRUE(note(300'000));
  EXPECT_EQ(resultOf(files.nextDownloadRetry()), start.addSecs(420));
  resultOf(files.latchDownloadFailure("r"));
  EXPECT_EQ(account.row("SELECT download_error FROM podcast_sync_intent"), "missing_remote");
  resultOf(files.releaseDueDownloadRetries(start.addSecs(420)));
  EXPECT_EQ(resultOf(files.nextDownloadRetry()), std::nullopt);
  note(86'400'000);
  // The miss one day in is due again 120 seconds after that, so a release at exactly one day
  // leaves it alone.
  resultOf(files.releaseDueDownloadRetries(start.addDays(1)));
  EXPECT_EQ(resultOf(files.nextDownloadRetry()), start.addDays(1).addSecs(120));
  // Seen from `start` the retry lies more than a day ahead. Such a wait is dropped, or a clock set
  // back would block the download for that long.
  resultOf(files.releaseDueDownloadRetries(start));
  EXPECT_EQ(resultOf(files.nextDownloadRetry()), std::nullopt) << "the clock was a day ahead";
  resultOf(files.clearDownloadErrors("r"));
  EXPECT_FALSE(resultOf(files.getFilesOf("r")).downloadFailed);
  resultOf(files.setEnabled("r", false));
  EXPECT_FALSE(note(900'000));
}
