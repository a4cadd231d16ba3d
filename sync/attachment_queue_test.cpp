#include "sync/attachment_queue.h"

#include <gtest/gtest.h>

#include <QTest>

#include "testing/result_of.h"
#include "testing/temporary_folder.h"
#include "testing/test_clock.h"
#include "testing/wait_for.h"

namespace {

class Pieces : public ByteStream {
 public:
  explicit Pieces(QByteArrayList pieces) : pieces_(std::move(pieces)) {}
  Task<QByteArray> next() override {
    if (gate) co_await *gate;
    co_return pieces_.isEmpty() ? QByteArray() : pieces_.takeFirst();
  }
  std::optional<SharedResult<>> gate;  ///< Nothing comes before it is set.

 private:
  QByteArrayList pieces_;
};

struct MemoryStorage : LocalStorage {
  Task<> initialize() override { co_return; }
  Task<qint64> saveFile(QString name, ByteStream& content) override {
    QByteArray all;
    for (QByteArray piece = co_await content.next(); !piece.isEmpty(); piece = co_await content.next())
      all += piece;
    files[name] = all;
    co_return all.size();
  }
  Task<QSet<QString>> existingFiles(QStringList names) override {
    QSet<QString> found;
    for (const QString& name : names)
      if (files.contains(name)) found.insert(name);
    co_return found;
  }
  Task<> deleteFile(QString name) override {
    files.remove(name);
    co_return;
  }
  QMap<QString, QByteArray> files;
};

/// Keeps what it is sent. A held transfer goes on when `release` is set.
struct MemoryRemote : RemoteStorage {
  explicit MemoryRemote(MemoryStorage& local) : local(local) {}
  Task<> uploadFile(Attachment attachment) override {
    const QByteArray content = local.files.value(attachment.filename);
    log.append("upload " + attachment.id);
    if (held == attachment.id) co_await release;
    if (failing.contains(attachment.id)) throw std::runtime_error("no network");
    files[attachment.filename] = content;
  }
  Task<std::unique_ptr<ByteStream>> downloadFile(Attachment attachment) override {
    log.append("download " + attachment.id);
    const QByteArray content = files.value(attachment.filename);
    if (held == attachment.id) co_await release;
    if (content.isEmpty()) throw std::runtime_error("missing");
    co_return std::make_unique<Pieces>(QByteArrayList{content.left(1), content.mid(1)});
  }
  Task<> deleteFile(Attachment attachment) override {
    log.append("delete " + attachment.id);
    files.remove(attachment.filename);
    co_return;
  }
  MemoryStorage& local;
  QMap<QString, QByteArray> files;
  QStringList log;
  QStringList failing;
  QString held;
  SharedResult<> release;
};

struct Policy : AttachmentPolicy {
  Task<AfterFailure> uploadFailed(Attachment attachment, std::exception_ptr) override {
    throw TransferRetryLater(attachment.id);
    co_return AfterFailure::Archive;
  }
  Task<AfterFailure> downloadFailed(Attachment, std::exception_ptr) override {
    co_return AfterFailure::Archive;
  }
  Task<AfterFailure> deletionFailed(Attachment, std::exception_ptr) override {
    co_return AfterFailure::Retry;
  }
};

class AttachmentQueueTest : public testing::Test {
 protected:
  ~AttachmentQueueTest() override { resultOf(queue_->stopSyncing()); }

  Task<QList<WantedAttachment>> wanted() { co_return QList<WantedAttachment>(wanted_); }
  void save(const QString& id, const QByteArray& content) {
    resultOf(queue_->saveFile({id, id + ".wav", "audio/wav", "{}"},
                              std::make_unique<Pieces>(QByteArrayList{content})));
  }
  QString states() {
    return resultOf(database_->read([](Reader& reader) {
      return reader.text(
          "SELECT group_concat(id || ':' || state, ' ') FROM (SELECT * FROM files ORDER BY id)");
    }));
  }
  testing::AssertionResult comesTo(const QString& expected) {
    if (waitFor([&] { return states() == expected; })) return testing::AssertionSuccess();
    return testing::AssertionFailure() << states().toStdString();
  }

  TemporaryFolder folder_;
  TestClock clock_;
  std::shared_ptr<Database> database_ = resultOf(
      Database::open(folder_.path("account.db"), {{"files", TableKind::LocalOnly, attachmentColumns(), {}}}));
  std::shared_ptr<MemoryStorage> local_ = std::make_shared<MemoryStorage>();
  std::shared_ptr<MemoryRemote> remote_ = std::make_shared<MemoryRemote>(*local_);
  QList<WantedAttachment> wanted_;
  std::shared_ptr<AttachmentQueue> queue_ = AttachmentQueue::create({.database = database_,
                                                                     .table = "files",
                                                                     .local = local_,
                                                                     .remote = remote_,
                                                                     .policy = std::make_shared<Policy>(),
                                                                     .wanted = [this] { return wanted(); },
                                                                     .throttle = 5,
                                                                     .clock = clock_});
};

TEST_F(AttachmentQueueTest, FilesGoUpComeDownAndLeaveWithWhatIsWanted) {
  remote_->files["b.wav"] = "from afar";
  wanted_ = {{"a", "a.wav", "", "{}"}, {"b", "b.wav", "", "{}"}, {"missing", "missing.wav", "", "{}"}};
  save("a", "mine");
  resultOf(queue_->startSyncing());
  EXPECT_TRUE(comesTo("a:3 b:3"));
  EXPECT_EQ(remote_->files["a.wav"], "mine");
  EXPECT_EQ(local_->files["b.wav"], "from afar");
  wanted_ = {{"b", "b.wav", "", "{}"}};
  queue_->wantedChanged();
  EXPECT_TRUE(comesTo("b:3"));
  EXPECT_EQ(local_->files.keys(), QStringList("b.wav"));
  resultOf(queue_->deleteFile("b"));
  wanted_.clear();
  EXPECT_TRUE(comesTo(""));
  EXPECT_TRUE(local_->files.isEmpty() && !remote_->files.contains("b.wav"));
}

TEST_F(AttachmentQueueTest, TheNewestFileGoesUpFirst) {
  for (const char* id : {"a", "b", "c"}) {
    wanted_.append({id, QString(id) + ".wav", "", "{}"});
    save(id, "edits");
    clock_.advance(std::chrono::seconds(1));
  }
  resultOf(queue_->startSyncing());
  EXPECT_TRUE(comesTo("a:3 b:3 c:3"));
  EXPECT_EQ(remote_->log, QStringList({"upload c", "upload b", "upload a"}));
}

TEST_F(AttachmentQueueTest, ContentSavedDuringATransferWinsOverIt) {
  remote_->files["down.wav"] = "old";
  remote_->held = "up";
  wanted_ = {{"down", "down.wav", "", "{}"}, {"up", "up.wav", "", "{}"}};
  save("up", "first");
  resultOf(queue_->startSyncing());
  ASSERT_TRUE(waitFor([&] { return remote_->log.contains("upload up"); }));
  save("up", "second");
  remote_->held = "down";
  std::exchange(remote_->release, {}).set();
  ASSERT_TRUE(waitFor([&] { return remote_->log.contains("download down"); }));
  auto saving =
      queue_->saveFile({"down", "down.wav", "", "{}"}, std::make_unique<Pieces>(QByteArrayList{"new"}));
  TestClock::settle();
  remote_->release.set();
  resultOf(std::move(saving));
  EXPECT_TRUE(comesTo("down:3 up:3"));
  EXPECT_EQ(remote_->files["up.wav"], "second");
  EXPECT_EQ(remote_->files["down.wav"], "new");
  EXPECT_EQ(local_->files["down.wav"], "new");
}

TEST_F(AttachmentQueueTest, AFileThatWasPutInItsPlaceStaysWhenAnOlderOneArrives) {
  remote_->files["a.wav"] = "old";
  remote_->held = "a";
  wanted_ = {{"a", "a.wav", "", "{}"}};
  resultOf(queue_->startSyncing());
  ASSERT_TRUE(waitFor([&] { return remote_->log.contains("download a"); }));
  local_->files["a.wav"] = "new";
  auto saving = queue_->saveFile(wanted_[0], nullptr);
  TestClock::settle();
  remote_->release.set();
  resultOf(std::move(saving));
  EXPECT_TRUE(comesTo("a:3"));
  EXPECT_EQ(remote_->files["a.wav"], "new");
}

TEST_F(AttachmentQueueTest, AFileIsNotDownloadedWhileItIsSaved) {
  remote_->files = {{"a.wav", "a"}, {"b.wav", "old"}, {"c.wav", "c"}};
  remote_->held = "a";
  wanted_ = {{"a", "a.wav", "", "{}"}, {"b", "b.wav", "", "{}"}, {"c", "c.wav", "", "{}"}};
  resultOf(queue_->startSyncing());
  ASSERT_TRUE(waitFor([&] { return remote_->log.contains("download a"); }));
  auto content = std::make_unique<Pieces>(QByteArrayList{"new"});
  const SharedResult<> gate = content->gate.emplace();
  auto saving = queue_->saveFile(wanted_[1], std::move(content));
  TestClock::settle();
  remote_->release.set();
  EXPECT_TRUE(waitFor([&] { return remote_->log.contains("download c"); }));
  EXPECT_FALSE(remote_->log.contains("download b"));
  gate.set();
  resultOf(std::move(saving));
  EXPECT_TRUE(comesTo("a:3 b:3 c:3"));
  EXPECT_EQ(remote_->files["b.wav"], "new");
}

TEST_F(AttachmentQueueTest, AFileThatWasGivenUpAndIsStillWantedComesLater) {
  wanted_ = {{"a", "a.wav", "", "{}"}};
  resultOf(queue_->startSyncing());
  ASSERT_TRUE(waitFor([&] { return remote_->log.size() == 1; }));
  ASSERT_TRUE(comesTo(""));
  remote_->files["a.wav"] = "at last";
  clock_.advance(std::chrono::seconds(30));
  EXPECT_TRUE(comesTo("a:3"));
}

TEST_F(AttachmentQueueTest, ADownloadThatIsNoLongerWantedLeavesNoFile) {
  remote_->files["a.wav"] = "from afar";
  remote_->held = "a";
  wanted_ = {{"a", "a.wav", "", "{}"}};
  resultOf(queue_->startSyncing());
  ASSERT_TRUE(waitFor([&] { return remote_->log.size() == 1; }));
  wanted_.clear();
  queue_->wantedChanged();
  ASSERT_TRUE(comesTo("a:4"));
  remote_->release.set();
  EXPECT_TRUE(comesTo(""));
  EXPECT_TRUE(local_->files.isEmpty());
}

TEST_F(AttachmentQueueTest, AFailedUploadStaysAndIsTriedAgainHalfAMinuteLater) {
  remote_->failing = {"a"};
  save("a", "mine");
  resultOf(queue_->startSyncing());
  ASSERT_TRUE(waitFor([&] { return remote_->log.size() == 1; }));
  QTest::qWait(50);
  EXPECT_EQ(states(), "a:1");
  EXPECT_EQ(remote_->log.size(), 1);
  remote_->failing.clear();
  wanted_ = {{"a", "a.wav", "", "{}"}};
  clock_.advance(std::chrono::seconds(30));
  EXPECT_TRUE(comesTo("a:3"));
}

TEST_F(AttachmentQueueTest, TheRowAndTheCallersHookStandOrFallTogether) {
  const auto hook = [](Transaction&, const Attachment&) { throw std::runtime_error("refused"); };
  EXPECT_THROW(resultOf(queue_->saveFile({"a", "a.wav", "", "{}"},
                                         std::make_unique<Pieces>(QByteArrayList{"x"}), hook)),
               std::runtime_error);
  EXPECT_EQ(states(), "");
}

TEST_F(AttachmentQueueTest, StoppingWaitsForTheTransferThatRuns) {
  remote_->held = "a";
  wanted_ = {{"a", "a.wav", "", "{}"}};
  save("a", "mine");
  resultOf(queue_->startSyncing());
  ASSERT_TRUE(waitFor([&] { return remote_->log.size() == 1; }));
  bool stopped = false;
  const auto stop = [](std::shared_ptr<AttachmentQueue> queue, bool& stopped) -> Task<> {
    co_await queue->stopSyncing();
    stopped = true;
  };
  auto stopping = stop(queue_, stopped);
  QTest::qWait(20);
  EXPECT_FALSE(stopped);
  remote_->release.set();
  resultOf(std::move(stopping));
  EXPECT_EQ(states(), "a:3");
}

}  // namespace
