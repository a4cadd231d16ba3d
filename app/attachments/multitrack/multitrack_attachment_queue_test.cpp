#include "app/attachments/multitrack/multitrack_attachment_queue.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QDir>

#include "app/attachments/account_transfers.h"
#include "app/attachments/recordings/podcast_local_copies.h"
#include "app/models/record_stamps.h"
#include "app/testing/account_database.h"
#include "app/testing/scripted_uploads.h"
#include "core/files/files.h"
#include "testing/scripted_cloud.h"
#include "testing/test_clock.h"
#include "testing/wait_for.h"

namespace {

/// One computer of an account. Rows that it uploads are carried over by hand.
struct Computer {
  explicit Computer(ScriptedCloud& cloud) : cloud(cloud) {}
  ~Computer() { resultOf(queue->close()); }

  std::shared_ptr<MultitrackAttachmentQueue> make() {
    return MultitrackAttachmentQueue::create({.service = uploadsTo(cloud.server),
                                              .repository = preparations,
                                              .downloads = downloads,
                                              .storageRoot = account.path("root"),
                                              .clock = clock,
                                              .filesBeingImported = [this] { return importing; }});
  }
  void restart() {
    resultOf(queue->close());
    queue = make();
    resultOf(queue->init());
  }

  Task<> import(QString path, MultitrackPreparation& preparation, Cancellation cancellation = {}) {
    preparation.sources << co_await queue->importSource(preparation.id, path, {}, cancellation);
  }
  /// A preparation with one track.
  MultitrackPreparation add(const QByteArray& track, const QString& id = newId()) {
    writeFileAtomically(account.path("Ann.WAV"), track);
    MultitrackPreparation preparation{.id = id, .title = "Talk"};
    resultOf(queue->whileImporting([&] { return import(account.path("Ann.WAV"), preparation); }));
    return resultOf(queue->save("state", storedNow(), preparation));
  }
  void put(const QString& name, const QByteArray& content = "x") {
    writeFileAtomically(account.path("root/multitrack/" + name), content);
  }
  QStringList files() { return QDir(account.path("root/multitrack")).entryList(QDir::Files); }
  bool isHere(const MultitrackPreparation& preparation) { return resultOf(queue->available(preparation)); }
  QString states() {
    return account.rows("SELECT state FROM multitrack_attachments ORDER BY state").join(QString());
  }
  bool uploads() {
    return waitFor([&] { return !states().isEmpty() && !states().contains('1'); });
  }
  void forgetQueuedWrites() { account.run("DELETE FROM ps_crud WHERE id > 0"); }

  ScriptedCloud& cloud;
  QStringList importing;  ///< By an earlier run.
  TestClock clock;
  AccountDatabase account;
  MultitrackRepository preparations{account.database(), "me"};
  std::shared_ptr<DownloadTracker> downloads = std::make_shared<DownloadTracker>(clock);
  std::shared_ptr<MultitrackAttachmentQueue> queue = make();
};

struct MultitrackQueue : testing::Test {
  ScriptedCloud cloud;
  Computer here{cloud};
};

TEST_F(MultitrackQueue, TracksReachAnotherComputerWhenTheyAreAskedForThere) {
  resultOf(here.queue->init());
  const auto preparation = here.add("a long talk");
  EXPECT_EQ(preparation.sources[0].name, "Ann.WAV");
  ASSERT_TRUE(here.uploads());
  EXPECT_EQ(cloud.files.value(preparation.project.id), "state");

  Computer there(cloud);
  there.account.run("INSERT INTO multitrack_preparations (id, owner_id, document) VALUES (?, 'me', ?)",
                    {preparation.id, preparation.document()});
  resultOf(there.queue->init());
  EXPECT_THROW(resultOf(there.queue->sourceFile(preparation.sources[0])), FileError);
  EXPECT_EQ(there.states(), "");
  resultOf(there.queue->requestDownload(preparation));
  ASSERT_TRUE(waitFor([&] { return there.isHere(preparation); }));
  EXPECT_EQ(readFile(resultOf(there.queue->sourceFile(preparation.sources[0]))), "a long talk");
  EXPECT_EQ(readFile(there.queue->file(preparation.project)), "state");
}

TEST_F(MultitrackQueue, WhatAnotherComputerMadeOfTracksThatWereImportedHereComesByItself) {
  resultOf(here.queue->init());
  const auto imported = here.add("a talk");
  ASSERT_TRUE(here.uploads());
  here.restart();

  Computer there(cloud);
  resultOf(there.queue->init());
  const auto mixed = resultOf(there.queue->save("louder", storedNow(), imported));
  ASSERT_TRUE(there.uploads());
  here.account.run("UPDATE multitrack_preparations SET document = ?", {mixed.document()});
  ASSERT_TRUE(waitFor([&] { return here.isHere(mixed); }));
  EXPECT_EQ(readFile(here.queue->file(mixed.project)), "louder");
}

TEST_F(MultitrackQueue, LongTracksAreStoredInPieces) {
  constexpr qint64 kPiece = 64 << 20;
  QFile track(here.account.path("long.wav"));
  ASSERT_TRUE(track.open(QIODevice::WriteOnly) && track.seek(kPiece + 2) && track.write("end") == 3);
  track.close();
  MultitrackPreparation preparation{.id = newId()};
  resultOf(here.queue->whileImporting([&] { return here.import(track.fileName(), preparation); }));
  const PreparationSource source = preparation.sources.value(0);
  ASSERT_EQ(source.chunks.size(), 2);
  EXPECT_EQ(source.chunks[1].bytes, 5);
  EXPECT_EQ(readFile(here.queue->file(source.chunks[1])), QByteArray("\0\0end", 5));
  QFile whole(resultOf(here.queue->sourceFile(source)));
  ASSERT_TRUE(whole.open(QIODevice::ReadOnly) && whole.seek(kPiece + 2));
  EXPECT_EQ(whole.readAll(), "end");
}

TEST_F(MultitrackQueue, ACancelledImportStoresNothingMore) {
  writeFileAtomically(here.account.path("a.wav"), "sound");
  CancellationSource cancelled;
  cancelled.cancel();
  MultitrackPreparation preparation{.id = "p"};
  const auto import = [&] { return here.import(here.account.path("a.wav"), preparation, cancelled.token()); };
  EXPECT_THROW(resultOf(here.queue->whileImporting(import)), Cancelled);
  EXPECT_EQ(here.files(), QStringList());
  EXPECT_EQ(here.states(), "");
}

TEST_F(MultitrackQueue, OnlyAWholeDownloadCounts) {
  resultOf(here.queue->init());
  const auto preparation = here.add("a long talk");
  ASSERT_TRUE(here.uploads());
  here.forgetQueuedWrites();
  const QString track = preparation.sources[0].chunks[0].id;
  resultOf(here.queue->removeLocalCopy(preparation));
  EXPECT_EQ(here.files(), QStringList());
  cloud.files[track] = "a long tal";
  resultOf(here.queue->requestDownload(preparation));
  ASSERT_TRUE(waitFor([&] { return here.states() == "03"; }));
  EXPECT_EQ(here.files(), QStringList(preparation.project.id + ".bin"));
  cloud.files[track] = "a long talk";
  here.clock.advance(std::chrono::seconds(30));
  EXPECT_TRUE(waitFor([&] { return here.isHere(preparation); }));
}

TEST_F(MultitrackQueue, WhatWaitsForItsUploadStaysHere) {
  const auto preparation = here.add("talk");
  EXPECT_THROW(resultOf(here.queue->removeLocalCopy(preparation)), LocalCopyRemovalBlocked);
  EXPECT_THROW(resultOf(here.queue->ensureSafeToWipe()), MultitrackSignOutBlocked);
  here.forgetQueuedWrites();
  auto renumbered = preparation;  // as another device does when the recording made of it is lost
  renumbered.id = "other";
  EXPECT_THROW(resultOf(here.queue->removeLocalCopy(renumbered)), LocalCopyRemovalBlocked);
  EXPECT_TRUE(here.isHere(preparation));
}

TEST_F(MultitrackQueue, TheFirstStartDeletesWhatNobodyUses) {
  const QString process = QString::number(QCoreApplication::applicationPid());
  const auto preparation = here.add("talk"), deleted = here.add("other");
  resultOf(here.preparations.remove(deleted));
  const QString source = preparation.sources[0].id, other = newId();
  const QStringList kept = {source + ".working.wav", source + ".working.dereverb_2.cache.wav",
                            preparation.id + '.' + source + ".mix.wav", "notes.txt",
                            other + ".working.wav.part-" + process + "-1"};
  const QStringList unused = {other + ".bin",
                              other + ".working.wav",
                              other + ".dereverb_1.cache.wav",
                              other + ".dereverb_1.cache.wav.json",
                              source + ".working.wav.part-1-7",
                              preparation.id + '.' + other + ".mix.wav",
                              preparation.id + '.' + other + ".mix.wav.part-1-2"};
  const QString earlier = source + ".working.wav.part";
  here.importing = {here.account.path("root/multitrack/" + kept[2])};
  for (const QString& name : kept + unused + QStringList(earlier)) here.put(name);
  QFile leftBehind(here.account.path("root/multitrack/" + earlier));
  ASSERT_TRUE(
      leftBehind.open(QIODevice::ReadWrite) &&
      leftBehind.setFileTime(QDateTime::currentDateTime().addDays(-1), QFileDevice::FileModificationTime));
  leftBehind.close();

  here.restart();  // Before the first sync, nobody knows what is used.
  EXPECT_TRUE(here.files().contains(other + ".bin"));
  here.account.database()->status().publish({.hasSynced = true});
  // A document of a later version: nobody knows which files it uses.
  here.account.run(
      "INSERT INTO multitrack_preparations (id, owner_id, document) VALUES ('x', 'me', '{\"version\":2}')");
  here.restart();
  EXPECT_TRUE(here.files().contains(other + ".bin"));
  EXPECT_TRUE(here.files().contains(deleted.project.id + ".bin"));
  EXPECT_FALSE(here.files().contains(earlier));
  here.account.run("DELETE FROM multitrack_preparations WHERE id = 'x'");
  here.restart();
  QStringList expected = kept;
  for (const PreparationFile& file : preparation.files()) expected << file.id + ".bin";
  expected.sort();
  EXPECT_EQ(here.files(), expected);
}

TEST_F(MultitrackQueue, ARecordingTakesItsPreparationAlongOnlyIfItWasReady) {
  for (const bool wasReady : {false, true}) {
    const auto preparation = here.add("talk", "p" + QString::number(wasReady));
    here.account.run("INSERT INTO recordings (id, owner_id, status) VALUES (?, 'me', ?)",
                     {preparation.id + "-r", wasReady ? "600" : "201"});
    resultOf(here.preparations.linkRecording(preparation, preparation.id + "-r"));
    QStringList released;
    here.queue->hooks.onReleasePreparation = [&](QString id) {
      released << id;
      return nextTurn();
    };
    resultOf(here.queue->deleteForRecording(preparation.id + "-r"));
    resultOf(here.queue->deleteForRecording(preparation.id + "-r"));
    EXPECT_EQ(released.value(0), preparation.id);
    EXPECT_EQ(here.isHere(preparation), !wasReady);
  }
  const auto left = resultOf(here.preparations.getAll());
  ASSERT_EQ(left.size(), 1);
  EXPECT_FALSE(left[0].recordingId);
  EXPECT_TRUE(here.isHere(left[0]));
  auto renumbered = left[0];  // Another device had lost the recording, too.
  renumbered.id = "other";
  here.account.run("INSERT INTO multitrack_preparations (id, owner_id, document) VALUES ('other', 'me', ?)",
                   {renumbered.document()});
  resultOf(here.queue->deletePreparation(left[0]));
  EXPECT_TRUE(here.isHere(renumbered));
  resultOf(here.queue->deletePreparation(renumbered));
  EXPECT_EQ(here.files(), QStringList());
  EXPECT_EQ(here.states(), "");
}

}  // namespace
