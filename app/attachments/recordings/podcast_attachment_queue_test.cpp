#include "app/attachments/recordings/podcast_attachment_queue.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include <QCoreApplication>
#include <QDir>

#include "app/models/record_stamps.h"
#include "app/repositories/recording_repository.h"
#include "app/services/lifecycle/editor_handle_invalidator.h"
#include "app/services/storage/working_copies.h"
#include "app/testing/account_database.h"
#include "app/testing/scripted_uploads.h"
#include "core/files/files.h"
#include "core/waiting/wait.h"
#include "sync/row_store.h"
#include "testing/scripted_cloud.h"
#include "testing/test_clock.h"
#include "testing/wait_for.h"

using namespace std::chrono_literals;

namespace {

/// An account with one recording, "r", made a moment ago.
struct PodcastQueue : testing::Test {
  PodcastQueue() { addRecording("r"); }
  ~PodcastQueue() override {
    EditorHandleInvalidator::install({});  // What a test has installed ends with it.
    resultOf(queue->close());
  }

  std::shared_ptr<PodcastAttachmentQueue> make() {
    return PodcastAttachmentQueue::create({.service = uploadsTo(cloud.server),
                                           .repository = files,
                                           .downloads = downloads,
                                           .storageRoot = account.path("root"),
                                           .arrivalsSince = clock.now(),
                                           .clock = clock});
  }
  void restart(std::chrono::seconds later = 0s) {
    resultOf(queue->close());
    clock.advance(later);
    queue = make();
    resultOf(queue->init());
  }

  void addRecording(const QString& id, const QString& extension = "wav") {
    account.run("INSERT INTO recordings(id, owner_id, created_at) VALUES (?, 'me', ?)",
                {id, TimeFormatUtils::toStored(clock.now())});
    account.run(
        "INSERT INTO orvos(id, owner_id, recording_id, audio_key) VALUES ('v-' || ?1, 'me', ?1, "
        "'recordings/' || "
        "?1 || '.' || ?2)",
        {id, extension});
    account.run("DELETE FROM ps_crud WHERE id > 0");
  }
  PodcastAsset edit(const QString& id, const QString& recording = "r") {
    return {id, "me", recording, PodcastAssetKind::Project, "bin"};
  }
  void put(const QString& name, const QByteArray& content) {
    writeFileAtomically(account.path("root/" + name), content);
  }
  /// As the editor saves a file of the recording.
  void save(const QString& id, const QByteArray& content, const QString& recording = "r") {
    put("attachments/" + id + ".bin", content);
    resultOf(queue->saveFile(id, content.size(), edit(id, recording)));
  }
  QByteArray stored(const QString& name) {
    const QString path = account.path("root/" + name);
    return QFile::exists(path) ? readFile(path) : QByteArray();
  }
  QStringList present() { return QDir(account.path("root/attachments")).entryList(QDir::Files); }
  QString states() {
    return account
        .rows("SELECT id || ':' || state FROM podcast_attachments WHERE id NOT LIKE 'mark%' ORDER BY id")
        .join(' ');
  }

  testing::AssertionResult eventually(std::function<bool()> isTrue) {
    if (waitFor(std::move(isTrue))) return testing::AssertionSuccess();
    return testing::AssertionFailure()
           << "rows " << states().toStdString() << ", transfers " << cloud.transfers.join(", ").toStdString();
  }
  /// Transfers run one at a time, the oldest first: once a file that is saved now is up, every other one has
  /// had its turn, and what became of it is settled.
  void finishPass(const QString& recording = "r") {
    const QString mark = "mark" + QString::number(marks++);
    clock.advance(1s);
    save(mark, "x", recording);
    ASSERT_TRUE(eventually([&] {
      return account.row("SELECT id FROM podcast_attachments WHERE id = ? AND state = 1", {mark}).isEmpty();
    }));
  }
  /// The recording's audio is here and its row settled.
  void startWithAudio() {
    cloud.files["r"] = "sound";
    resultOf(queue->init());
    ASSERT_TRUE(eventually([&] { return states() == "r:3"; }));
  }

  int marks = 0;
  TestClock clock;
  AccountDatabase account;
  ScriptedCloud cloud;
  PodcastFilesRepository files{account.database(), "me"};
  std::shared_ptr<DownloadTracker> downloads = std::make_shared<DownloadTracker>(clock);
  std::shared_ptr<PodcastAttachmentQueue> queue = make();
};

// ---- Up and down

TEST_F(PodcastQueue, NewRecordingsComeDownAndEditsGoUp) {
  startWithAudio();
  EXPECT_EQ(stored("attachments/r.wav"), "sound");
  save("p", "cuts");
  EXPECT_TRUE(eventually([&] { return states() == "p:3 r:3" || states() == "r:3"; }));
  EXPECT_EQ(cloud.files["p"], "cuts");
  EXPECT_EQ(account.rows("SELECT id, bytes, remote_safe FROM local_podcast_files ORDER BY id"),
            QStringList({"p 4 1", "r 5 1"}));

  addRecording("later");
  cloud.files["later"] = "more";
  EXPECT_TRUE(eventually([&] { return stored("attachments/later.wav") == "more"; }));
}

TEST_F(PodcastQueue, ABrokenUploadIsSentWholeLater) {
  startWithAudio();
  cloud.next("p", {.status = 503});
  save("p", "cuts");
  ASSERT_TRUE(eventually([&] { return cloud.transfers.contains("up p"); }));
  finishPass();
  EXPECT_EQ(states(), "p:1 r:3");
  clock.advance(30s);
  EXPECT_TRUE(eventually([&] { return cloud.files.value("p") == "cuts"; }));
}

TEST_F(PodcastQueue, OthersHearOfAnEditOnceItsFileIsInTheCloud) {
  startWithAudio();
  cloud.next("p", {.status = 503});
  put("attachments/p.bin", "cuts");
  resultOf(queue->saveFile("p", 4, edit("p"), [](Transaction& transaction, const Attachment&) {
    RecordingRepository::updateProjectFileIds(transaction, "r", {.orvoprojFileId = "p"});
  }));
  const auto isTold = [&] { return resultOf(account.database()->nextTransaction()).has_value(); };
  finishPass();
  EXPECT_FALSE(isTold());
  clock.advance(30s);
  EXPECT_TRUE(eventually(isTold));
  EXPECT_EQ(cloud.files.value("p"), "cuts");
}

TEST_F(PodcastQueue, ABrokenDownloadLeavesNothingHalfAndIsRepeated) {
  cloud.files["r"] = "sound";
  cloud.next("r", {.body = "sound", .hangUp = true, .sends = 2});
  resultOf(queue->init());
  ASSERT_TRUE(eventually([&] { return cloud.transfers.size() == 1; }));
  finishPass();
  EXPECT_EQ(states(), "r:0");
  EXPECT_TRUE(present().filter("r.wav").isEmpty());
  clock.advance(30s);
  EXPECT_TRUE(eventually([&] { return stored("attachments/r.wav") == "sound" && states() == "r:3"; }));
}

TEST_F(PodcastQueue, ADownloadThatNeverSucceedsIsShownAfterTheSixthTry) {
  for (int i = 0; i < 6; i++) cloud.next("r", {.status = 500});
  resultOf(queue->init());
  for (int tries = 1; tries <= 6; tries++) {
    ASSERT_TRUE(eventually([&] { return cloud.transfers.count("down r") == tries; }));
    finishPass();
    EXPECT_EQ(resultOf(files.getFilesOf("r")).downloadFailed, tries == 6) << tries;
    if (tries == 6) break;
    resultOf(queue->disposeWatchers());  // No download is under way while so much time passes.
    clock.advance(10min);
    resultOf(queue->init());
  }
  EXPECT_EQ(account.row("SELECT download_error FROM podcast_sync_intent"), "unreachable");
  EXPECT_EQ(states(), "r:0");
  cloud.files["r"] = "sound";
  resultOf(queue->retryDownloads("r"));
  EXPECT_TRUE(eventually([&] { return states() == "r:3"; }));
  EXPECT_FALSE(resultOf(files.getFilesOf("r")).downloadFailed);
}

TEST_F(PodcastQueue, AFileThatTheCloudDoesNotHaveYetIsAskedForAgain) {
  resultOf(queue->init());
  const auto triesAfter = [&](std::chrono::seconds wait, int tries) {
    clock.advance(wait);
    return eventually([&] { return cloud.transfers.size() == tries && states().isEmpty(); });
  };
  EXPECT_TRUE(triesAfter(0s, 1));
  EXPECT_TRUE(triesAfter(30s, 2));
  EXPECT_FALSE(resultOf(files.getFilesOf("r")).downloadFailed);
  restart(300s);
  EXPECT_TRUE(triesAfter(0s, 3));
  EXPECT_EQ(account.row("SELECT download_error FROM podcast_sync_intent"), "missing_remote");
  cloud.files["r"] = "sound";
  clock.advance(118s);
  finishPass();
  EXPECT_EQ(cloud.transfers.count("down r"), 3);
  clock.advance(1s);
  EXPECT_TRUE(eventually([&] { return states() == "r:3"; }));
  EXPECT_FALSE(resultOf(files.getFilesOf("r")).downloadFailed);
}

TEST_F(PodcastQueue, AFileThatCameTooLateIsAskedForOnceItIsThere) {
  resultOf(queue->init());
  ASSERT_TRUE(eventually([&] { return !resultOf(files.heldDownloads(clock.now())).isEmpty(); }));
  cloud.files["r"] = "sound";
  resultOf(account.database()->write([](Transaction& transaction) {
    const SyncQuestion question = nextQuestion(transaction);
    applyAnswer(transaction, {}, question, {.epoch = "here", .files = *question.request.files + 1});
  }));
  EXPECT_TRUE(eventually([&] { return states() == "r:3"; }));  // No time has passed.
}

TEST_F(PodcastQueue, ARefusedUploadWaitsForTheUser) {
  startWithAudio();
  cloud.next("p", {.status = 413});
  save("p", "cuts");
  ASSERT_TRUE(eventually([&] { return resultOf(files.getFilesOf("r")).uploadFailed; }));
  clock.advance(20min);
  finishPass();
  EXPECT_EQ(cloud.transfers.count("up p"), 1);
  EXPECT_EQ(states(), "p:1 r:3");
  resultOf(queue->retryUploads("r"));
  EXPECT_TRUE(eventually([&] { return cloud.files.value("p") == "cuts"; }));
  EXPECT_FALSE(resultOf(files.getFilesOf("r")).uploadFailed);
}

TEST_F(PodcastQueue, StoppingBreaksTransfersOffAndStartingResumesThem) {
  cloud.files["r"] = "sound";
  cloud.next("r", {.body = "sound", .sends = 2});
  resultOf(queue->init());
  ASSERT_TRUE(eventually([&] { return downloads->progressOf("r").bytesDownloaded == 2; }));
  resultOf(queue->disposeWatchers());
  EXPECT_EQ(states(), "r:0");
  EXPECT_TRUE(present().isEmpty());
  EXPECT_THROW(resultOf(queue->waitForLocal("attachments/r.wav")), PodcastDownloadCancelled);
  resultOf(queue->init());
  resultOf(queue->waitForLocal("attachments/r.wav"));
  EXPECT_EQ(stored("attachments/r.wav"), "sound");
}

TEST_F(PodcastQueue, StoppingDoesNotWaitForAServiceThatHangs) {
  cloud.server.once("POST /presign", {.delay = -1});
  resultOf(queue->init());
  ASSERT_TRUE(eventually([&] { return !cloud.server.requests().isEmpty(); }));
  resultOf(queue->disposeWatchers());
  EXPECT_EQ(states(), "r:0");
}

TEST_F(PodcastQueue, AnUploadWhoseFileIsLostStopsTheStart) {
  startWithAudio();
  resultOf(queue->disposeWatchers());
  save("p", "cuts");
  QFile::remove(account.path("root/attachments/p.bin"));
  EXPECT_THROW(resultOf(queue->init()), LocalUploadMissing);
  EXPECT_EQ(states(), "p:1 r:3");
  resultOf(files.discardUpload("p"));
  resultOf(queue->init());
}

// ---- Imports

TEST_F(PodcastQueue, AnImportedFileIsNeverDownloaded) {
  resultOf(queue->init());
  put("../talk.MP3", "my talk");
  resultOf(queue->stageImport("new", account.path("talk.MP3"), "MP3"));
  EXPECT_EQ(readFile(queue->stagedImportFile("new", "MP3")), "my talk");
  EXPECT_THROW(resultOf(queue->ensureSafeToWipe()), LocalCopyRemovalBlocked);
  resultOf(queue->importUploaded("new"));
  resultOf(queue->ensureSafeToWipe());

  addRecording("new", "mp3");
  EXPECT_TRUE(eventually([&] { return states() == "new:3"; }));
  EXPECT_TRUE(resultOf(files.stagedImports()).isEmpty());
  EXPECT_FALSE(cloud.transfers.contains("down new"));
}

TEST_F(PodcastQueue, AnUnfinishedImportIsKeptUntilItHasFailed) {
  resultOf(queue->init());
  put("../talk.wav", "my talk");
  EXPECT_ANY_THROW(resultOf(queue->stageImport("gone", account.path("nowhere.wav"), "wav")));
  resultOf(queue->stageImport("failed", account.path("talk.wav"), "wav"));
  resultOf(queue->stageImport("crashed", account.path("talk.wav"), "wav"));
  put("audio_working_copies/failed_failed_7_1.wav", "my talk");
  resultOf(queue->importFailed("failed"));
  EXPECT_EQ(present(), QStringList("crashed.wav"));
  EXPECT_TRUE(stored("audio_working_copies/failed_failed_7_1.wav").isEmpty());
  restart();
  EXPECT_EQ(resultOf(queue->unfinishedImports()),
            (QHash<QString, QString>{{"crashed", queue->stagedImportFile("crashed", "wav")}}));
  resultOf(queue->importFailed("crashed"));
  EXPECT_TRUE(present().isEmpty());
  EXPECT_EQ(account.rows("SELECT id FROM podcast_sync_intent"), QStringList("r"));
  resultOf(queue->ensureSafeToWipe());
}

TEST_F(PodcastQueue, EditsAreSavedWhileALongImportIsCopied) {
  startWithAudio();
  const QByteArray pipe = QFile::encodeName(account.path("talk.wav"));
  ASSERT_EQ(mkfifo(pipe.constData(), 0600), 0);
  SharedResult<> staged;
  passOn(queue->stageImport("new", account.path("talk.wav"), "wav"), staged);
  save("p", "cuts");
  EXPECT_THROW(resultOf(queue->ensureSafeToWipe()), LocalCopyRemovalBlocked);

  int end = -1;
  ASSERT_TRUE(eventually([&] { return (end = open(pipe.constData(), O_WRONLY | O_NONBLOCK)) >= 0; }));
  EXPECT_EQ(write(end, "my talk", 7), 7);
  close(end);
  EXPECT_TRUE(eventually([&] { return staged.isReady(); }));
  EXPECT_EQ(stored("attachments/new.wav"), "my talk");
  EXPECT_EQ(account.row("SELECT bytes FROM local_podcast_files WHERE id = 'new'"), "7");
}

// ---- Local copies

TEST_F(PodcastQueue, ARemovedCopyComesBackWhenItIsWantedAgain) {
  startWithAudio();
  put("audio_working_copies/r_1.wav", "copy");
  const QDir probes(channelProbesIn(account.path("root")));
  for (const char* file : {"attachments/r.wav", "audio_working_copies/r_1.wav", "attachments/other.wav"})
    writeFileAtomically(probes.filePath(channelProbeName(account.path("root/") + file, 5, 0)), "{}");
  resultOf(queue->remove("r"));
  EXPECT_TRUE(present().isEmpty());
  EXPECT_EQ(probes.entryList(QDir::Files),
            QStringList(channelProbeName(account.path("root/attachments/other.wav"), 5, 0)));
  EXPECT_TRUE(stored("audio_working_copies/r_1.wav").isEmpty());
  EXPECT_EQ(account.row("SELECT count(*) FROM local_podcast_files"), "0");
  EXPECT_THROW(save("p", "cuts"), LocalCopyRemovalBlocked);
  EXPECT_TRUE(eventually([&] { return states().isEmpty(); }));
  resultOf(queue->restore("r"));
  EXPECT_TRUE(eventually([&] { return stored("attachments/r.wav") == "sound"; }));
}

TEST_F(PodcastQueue, WhatTwoVersionsOfARecordingShareStaysWithTheOtherOne) {
  startWithAudio();
  account.run(
      "INSERT INTO recordings(id, owner_id, created_at, orvoproj_file_id) SELECT 'other', owner_id, "
      "created_at, "
      "'p' FROM recordings");
  account.run(
      "INSERT INTO orvos(id, owner_id, recording_id, audio_key) SELECT 'w', owner_id, 'other', audio_key "
      "FROM "
      "orvos");
  cloud.files["p"] = "cuts";
  ASSERT_TRUE(eventually([&] { return states() == "p:3 r:3"; }));
  const QStringList transfers = cloud.transfers;
  resultOf(queue->permanentlyDeleteRecording("r"));
  finishPass("other");
  EXPECT_EQ(stored("attachments/r.wav"), "sound");
  EXPECT_EQ(cloud.transfers.filter("down"), transfers.filter("down"));
  resultOf(queue->permanentlyDeleteRecording("other"));
  EXPECT_TRUE(stored("attachments/r.wav").isEmpty());
}

TEST_F(PodcastQueue, WhatIsDeletedForGoodElsewhereLeavesNoSoundHere) {
  startWithAudio();
  put("audio_working_copies/r_r_5_1.wav", "copy");
  put("audio_working_copies/other_o_5_1.wav", "copy");
  account.run("DELETE FROM recordings WHERE id = 'r'");
  EXPECT_TRUE(eventually([&] {
    return stored("audio_working_copies/r_r_5_1.wav").isEmpty() && stored("attachments/r.wav").isEmpty();
  }));
  EXPECT_EQ(stored("audio_working_copies/other_o_5_1.wav"), "copy");
}

TEST_F(PodcastQueue, NothingIsRemovedThatExistsOnlyHere) {
  startWithAudio();
  const auto isKept = [&](bool needsVerification = false) {
    for (const bool wipe : {false, true}) {
      try {
        resultOf(wipe ? queue->ensureSafeToWipe() : queue->remove("r"));
        return testing::AssertionFailure() << (wipe ? "wipe" : "removal") << " was allowed";
      } catch (const LocalCopyRemovalBlocked& blocked) {
        if (blocked.needsVerification != needsVerification)
          return testing::AssertionFailure() << "verification";
      }
    }
    return stored("attachments/r.wav") == "sound" ? testing::AssertionSuccess()
                                                  : testing::AssertionFailure() << "the file is gone";
  };

  account.run("UPDATE recordings SET title = 'new' WHERE id = 'r'");
  EXPECT_TRUE(isKept());
  account.run("DELETE FROM ps_crud WHERE id > 0");

  put("attachments/pending_saved_files_r.json", "{}");
  EXPECT_TRUE(isKept());
  QFile::remove(account.path("root/attachments/pending_saved_files_r.json"));

  EditorHandleInvalidator::install({.hasPendingWork = [](QString) -> Task<bool> { co_return true; }});
  EXPECT_TRUE(isKept());
  // Edited since the first look, when the queue has already seen that nobody wants the recording.
  int looks = 0;
  EditorHandleInvalidator::install({.hasPendingWork = [&](QString) -> Task<bool> {
    if (++looks == 2) {
      cloud.files["later"] = "more";
      addRecording("later");
      EXPECT_TRUE(eventually([&] { return states().contains("later:3"); }));
    }
    co_return looks > 1;
  }});
  EXPECT_TRUE(isKept());
  EditorHandleInvalidator::install({});

  account.run("INSERT INTO orvo_attachments_queue(id, state) VALUES ('old', 0)");
  EXPECT_TRUE(isKept());
  account.run("DELETE FROM orvo_attachments_queue WHERE true");

  cloud.next("p", {.status = 413});
  save("p", "cuts");
  EXPECT_TRUE(isKept());
  resultOf(files.discardUpload("p"));

  account.run("UPDATE local_podcast_files SET remote_safe = -1 WHERE id = 'r'");
  cloud.files["r"] = "another sound";
  EXPECT_TRUE(isKept(true));
  cloud.files["r"] = "sound";
  resultOf(queue->ensureSafeToWipe());
  resultOf(queue->remove("r"));
  EXPECT_TRUE(stored("attachments/r.wav").isEmpty());
}

TEST_F(PodcastQueue, ARecordingIsDeletedForGoodAlsoAfterACrash) {
  startWithAudio();
  addRecording("kept");
  cloud.files["kept"] = "mine";
  ASSERT_TRUE(eventually([&] { return states() == "kept:3 r:3"; }));
  QStringList steps;
  EditorHandleInvalidator::install({.disposeForRecording = [&](QString id) -> Task<> {
                                      steps << "engine " + id;
                                      co_return;
                                    },
                                    .clearPendingSaves = [&](QString id) -> Task<> {
                                      steps << "saves " + id;
                                      co_return;
                                    }});
  cloud.next("p", {.status = 500});
  save("p", "cuts");
  resultOf(files.markDeleting("r"));  // Here the program crashed.
  restart();
  EXPECT_EQ(steps, QStringList({"engine r", "saves r"}));
  EXPECT_EQ(present(), QStringList("kept.wav"));
  EXPECT_EQ(states(), "kept:3");
  EXPECT_EQ(account.row("SELECT id FROM recordings"), "kept");
  resultOf(queue->permanentlyDeleteRecording("kept"));
  EXPECT_TRUE(present().isEmpty());
  EXPECT_EQ(account.row("SELECT count(*) FROM podcast_sync_intent"), "0");
}

TEST_F(PodcastQueue, ADeletionFromTheTrashGoesOnOnceAnotherComputerMayHaveRecoveredIt) {
  startWithAudio();
  account.run("UPDATE recordings SET deleted_at = 'now'");
  resultOf(files.markDeleting("r"));  // Here the program crashed.
  restart();
  EXPECT_EQ(present(), QStringList("r.wav"));
  account.database()->status().publish({.connected = true, .lastSyncedAt = clock.now()});
  EXPECT_TRUE(eventually([&] { return account.row("SELECT count(*) FROM recordings") == "0"; }));
  EXPECT_TRUE(present().isEmpty());
}

TEST_F(PodcastQueue, ARecordingsIdLeadsToNoOtherFile) {
  const QString id = "/../../transcripts/other";
  put("transcripts/other.json", "words");
  resultOf(queue->permanentlyDeleteRecording(id));
  EXPECT_EQ(stored("transcripts/other.json"), "words");
  EXPECT_THROW(queue->getLocalAudioFile("../transcripts/other", "json"), std::invalid_argument);
}

TEST_F(PodcastQueue, SavingAndRemovingNeverWaitForEachOther) {
  startWithAudio();
  // The engine and the making of working copies answer only after a file was saved.
  const auto saveFirst = [this](QString id) -> Task<> {
    put("attachments/" + id + ".bin", "x");
    co_await queue->saveFile(id, 1, edit(id, "other"));
  };
  addRecording("other");
  ASSERT_TRUE(eventually([&] { return resultOf(files.isEnabled("other")); }));
  EditorHandleInvalidator::install({.disposeForRecording = [=](QString) { return saveFirst("e"); },
                                    .hasPendingWork = [=](QString) -> Task<bool> {
                                      co_await saveFirst("h");
                                      co_return false;
                                    }});
  queue->localCopies().parkRecording = [=](QString, std::function<Task<>()> step) -> Task<> {
    co_await saveFirst("w");
    co_await step();
  };
  resultOf(queue->remove("r"));
  resultOf(queue->permanentlyDeleteRecording("r"));
  for (const char* id : {"e", "h", "w"})
    EXPECT_TRUE(eventually([&] { return cloud.files.contains(id); })) << id;
}

#ifdef Q_OS_LINUX
TEST_F(PodcastQueue, AFullDiskGivesUpCopiesThatTheCloudHas) {
  if (!QFile::exists("/dev/full")) GTEST_SKIP();
  startWithAudio();
  addRecording("edited");
  cloud.files["edited"] = "with edits";
  addRecording("held");
  cloud.files["held"] = "its transcript isn't in the cloud yet";
  ASSERT_TRUE(eventually([&] { return states() == "edited:3 held:3 r:3"; }));
  resultOf(queue->disposeWatchers());
  account.run("UPDATE podcast_sync_intent SET download_retry_at = ? WHERE id = 'held'",
              {clock.now().addSecs(100).toMSecsSinceEpoch()});
  // Each recording needs one more file, and there is no room for the next one.
  account.run("UPDATE recordings SET transcript_file_id = 't-' || id WHERE true");
  account.run("DELETE FROM ps_crud WHERE id > 0");
  account.run("UPDATE recordings SET title = 'unsynced' WHERE id = 'edited'");
  QDir(account.path("root")).mkpath("transcripts");
  for (const char* id : {"t-r", "t-edited"}) {
    cloud.files[id] = "{}";
    for (int i = 0; i < 20; i++)
      QFile::link("/dev/full", QStringLiteral("%1/%2.json.part-%3-%4")
                                   .arg(account.path("root/transcripts"), id)
                                   .arg(QCoreApplication::applicationPid())
                                   .arg(i));
  }
  QList<PodcastSyncNotice> notices;
  const auto subscription = queue->onNotice([&](const PodcastSyncNotice& notice) { notices.append(notice); });
  resultOf(queue->init());
  ASSERT_TRUE(eventually([&] { return !notices.isEmpty(); }));
  EXPECT_EQ(notices.first(), (PodcastSyncNotice{.cleanupFailed = false, .protectedCount = 1}));
  EXPECT_EQ(present(), QStringList({"edited.wav", "held.wav"}));

  ASSERT_TRUE(eventually([&] { return notices.size() == 2; }));  // The other one was tried again, too.
  ASSERT_TRUE(eventually([&] { return states() == "edited:3 held:3"; }));
  QDir(account.path("root/transcripts")).removeRecursively();
  resultOf(queue->restore("r"));
  EXPECT_TRUE(eventually([&] { return states() == "edited:3 held:3 r:3 t-edited:0 t-r:3"; }));
  clock.advance(30s);
  EXPECT_TRUE(eventually([&] { return stored("transcripts/t-edited.json") == "{}"; }));
}
#endif

// ---- Finding files

TEST(StillSyncing, OnlyTheIdsBehindTheColonCount) {
  const QString id = "0a1B2c3d-0000-4000-8000-00000000000f";
  const QList<std::pair<QString, QSet<QString>>> cases = {
      {"Audio is Still Syncing: [\"" + id + "\"], short, abc", {id}},
      {"still syncing " + id, {}},
      {"missing: " + id, {}},
      {id + ": still syncing", {}},
  };
  for (const auto& [message, ids] : cases)
    EXPECT_EQ(stillSyncingAudioIds(message), ids) << message.toStdString();
}

TEST_F(PodcastQueue, FindsAudioByItsKey) {
  const QString folder = account.path("root/attachments/");
  EXPECT_EQ(queue->getLocalAudioFileFromKey("recordings/x/abc.mp3"), folder + "abc.mp3");
  EXPECT_EQ(queue->getLocalAudioFileFromKey("abc"), folder + "abc.wav");
  EXPECT_EQ(queue->getLocalAudioFileFromKey("abc", "FLAC"), folder + "abc.flac");
  EXPECT_EQ(queue->getLocalFile("u"), folder + "u.bin");
}

}  // namespace
