#include "app/attachments/multitrack_attachment_queue.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QDir>
#include <QTest>

#include "app/attachments/account_transfers.h"
#include "app/attachments/podcast_local_copies.h"
#include "app/models/record_stamps.h"
#include "app/testing/account_database.h"
#include "core/files/files.h"
#include "testing/scripted_cloud.h"
#include "testing/test_clock.h"

namespace {

/// One computer of an account. Rows that it uploads are carried over by hand.
struct Computer {
  explicit Computer(ScriptedCloud& cloud) : cloud(cloud) {}
  ~Computer() { resultOf(queue->close()); }

  std::shared_ptr<MultitrackAttachmentQueue> make() {
    return MultitrackAttachmentQueue::create(
        {.service = std::make_shared<OrvoApiService>(
             OrvoApiService::Setup{.address = [this] { return cloud.server.url(); },
                                   .token = []() -> Task<QString> { co_return QStringLiteral("token"); }}),
         .repository = preparations,
         .downloads = downloads,
         .storageRoot = account.path("root"),
         .clock = clock});
  }
  void restart() {
    resultOf(queue->close());
    queue = make();
    resultOf(queue->init());
  }

  Task<> import(QString path, MultitrackPreparation& preparation) {
    preparation.sources << co_await queue->importSource(preparation.id, path);
  }
  /// A preparation with one track.
  MultitrackPreparation add(const QByteArray& track, const QString& id = newRowId()) {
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
    return QTest::qWaitFor([&] { return !states().isEmpty() && !states().contains('1'); });
  }
  void forgetQueuedWrites() { account.run("DELETE FROM ps_crud WHERE id > 0"); }

  ScriptedCloud& cloud;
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
  ASSERT_TRUE(QTest::qWaitFor([&] { return there.isHere(preparation); }));
  EXPECT_EQ(readFile(resultOf(there.queue->sourceFile(preparation.sources[0]))), "a long talk");
  EXPECT_EQ(readFile(there.queue->file(preparation.project)), "state");
}

}  // namespace
