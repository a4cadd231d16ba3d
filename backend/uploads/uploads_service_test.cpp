#include "backend/uploads/uploads_service.h"

#include <gtest/gtest.h>

#include <future>

#include "app/attachments/transfers/orvo_api_service.h"
#include "backend/rows/rows_service.h"
#include "backend/testing/any_user.h"
#include "core/files/disk_full.h"
#include "core/files/files.h"
#include "core/http/http_client.h"
#include "testing/full_disk.h"
#include "testing/result_of.h"
#include "testing/temporary_folder.h"
#include "testing/wait_for.h"

namespace {

constexpr qint64 kMiB = 1 << 20;

/// The application's own upload client against the services.
class UploadsTest : public testing::Test {
 protected:
  std::unique_ptr<BackendServer> serve() {
    return std::make_unique<BackendServer>(folder_.path("server"), 0, [this](BackendContext& context) {
      context.tokens = std::make_shared<AnyUser>();
      rows_ = std::make_shared<AccountRows>(context.dataFolder.filePath("rows.db"));
      objects_ = std::make_shared<ObjectStore>(context.dataFolder.filePath("objects"));
      uploads_ =
          std::make_shared<IncomingRecordings>(context.dataFolder.filePath("uploads.db"), rows_, objects_);
      std::vector<std::unique_ptr<BackendService>> services;
      services.push_back(std::make_unique<RowsService>(context, rows_));
      services.push_back(std::make_unique<UploadsService>(context, rows_, objects_, uploads_,
                                                          UploadLimits{.maxBytes = 20 * kMiB}));
      return services;
    });
  }
  OrvoApiService clientOf(const QString& user) {
    return OrvoApiService({.address = [this] { return QUrl(server_->context().address); },
                           .token = [user]() -> Task<QString> { co_return QString(user); }});
  }
  QString file(const QString& name, qint64 size) {
    QByteArray bytes(size, 0);
    for (qint64 i = 0; i < size; i++) bytes[i] = char(i * 31 >> 7);
    writeFileAtomically(folder_.path(name), bytes);
    return folder_.path(name);
  }
  HttpResponse get(const QString& address, const QByteArray& range = {}) {
    HttpRequest request{.address = address};
    if (!range.isEmpty()) request.headers = {{"Range", range}};
    return resultOf(HttpClient().send(request));
  }
  QString addressOf(OrvoApiService& client, const QString& fileId, const QString& extension) {
    return resultOf(client.getPresignDownload(extension, fileId, PresignType::orvo_audio, std::nullopt))
        .download;
  }
  void keep(const QString& id) {
    resultOf(clientOf("ada").uploadFile("bin", file(id, 10), id, PresignType::assets, {}));
  }
  /// Waits until only these files are stored, and nothing that is still on its way.
  bool onlyStores(QStringList ids) {
    return waitFor([&] {
      QStringList stored = objects_->idsOf("ada");
      return std::ranges::is_permutation(stored, ids) &&
             QDir(folder_.path("server/objects/incoming")).isEmpty();
    });
  }
  bool isInDatabases(const QByteArray& text) {
    const QDir server(folder_.path("server"));
    return std::ranges::any_of(server.entryList({"*.db", "*.db-wal"}), [&](const QString& name) {
      return readFile(server.filePath(name)).contains(text);
    });
  }
  static QByteArray md5(const QByteArray& bytes) {
    return QCryptographicHash::hash(bytes, QCryptographicHash::Md5).toHex();
  }

  TemporaryFolder folder_;
  std::shared_ptr<AccountRows> rows_;
  std::shared_ptr<ObjectStore> objects_;
  std::shared_ptr<IncomingRecordings> uploads_;
  std::unique_ptr<BackendServer> server_ = serve();
};

Task<> nothing(QString) { co_return; }

}  // namespace

TEST_F(UploadsTest, ARecordingComesInOnePieceOrInPartsAndWaitsToBeProcessed) {
  OrvoApiService client = clientOf("ada");
  for (const qint64 size : {qint64(1000), 17 * kMiB + 5}) {
    const QString path = file("talk.wav", size);
    const QString id = resultOf(client.uploadRecording({}, "WAV", path, {}, nothing));
    const std::string longAgo = "2026-01-01T00:00:00.000Z";
    rows_->update("ada", {"recordings", id}, {{"last_modified", longAgo}});
    const auto next = uploads_->nextToProcess();
    ASSERT_TRUE(next);
    EXPECT_EQ(next->id, id);
    uploads_->processed(*next);
    const Json row = rows_->read("ada", {"recordings", id});
    EXPECT_GT(row["last_modified"].get<std::string>(), longAgo) << "it tells since when the step lasts";
    EXPECT_EQ(row["title"], "talk");
    EXPECT_EQ(row["status"], "300");
    EXPECT_EQ(row["upload_progress"], kStepBegun);
    EXPECT_EQ(resultOf(client.getJobStatus(id)).upload->status, UploadSessionStatus::completed);

    const HttpResponse whole = get(addressOf(client, id, "wav"));
    EXPECT_EQ(whole.status, 200);
    EXPECT_TRUE(whole.body == readFile(path));
    const HttpResponse piece = get(addressOf(client, id, "wav"), "bytes=10-19");
    EXPECT_EQ(piece.status, 206);
    EXPECT_EQ(piece.headers["content-range"], "bytes 10-19/" + QByteArray::number(size));
    EXPECT_EQ(piece.body, readFile(path).mid(10, 10));
    const bool inOnePiece = size < 16 * kMiB;
    EXPECT_EQ(piece.headers["etag"] == '"' + md5(readFile(path)) + '"', inOnePiece);
  }
}

TEST_F(UploadsTest, AFullDiskIsNamedAndWhatDidntFitCanComeAgain) {
  OrvoApiService client = clientOf("ada");
  for (const qint64 size : {qint64(1000), 17 * kMiB}) {
    const QString path = file("talk.wav", size);
    QString id;
    std::optional<FullDisk> disk;
    const auto fillDisk = [&](QString recordingId) -> Task<> {
      id = recordingId;
      disk.emplace();
      co_return;
    };
    try {
      resultOf(client.uploadRecording({}, "wav", path, {}, fillDisk));
      ADD_FAILURE() << size;
    } catch (const HttpFailure& failure) {
      EXPECT_EQ(failure.status, 507) << failure.what();
      EXPECT_TRUE(isDiskFull(failure));
    }
    disk.reset();
    resultOf(client.resumeRecording({}, {id}, "wav", path, {}));
    EXPECT_TRUE(get(addressOf(client, id, "wav")).body == readFile(path));
  }
}

TEST_F(UploadsTest, FilesAreReplacedWholeAndInReachOfTheirOwnerOnly) {
  OrvoApiService ada = clientOf("ada"), eve = clientOf("eve");
  const QString path = file("a.bin", 0);
  resultOf(ada.uploadFile("bin", path, "project-1", PresignType::orvoproj, {}));
  EXPECT_EQ(get(addressOf(ada, "project-1", "bin")).status, 200);
  writeFileAtomically(path, "newer");
  resultOf(ada.uploadFile("bin", path, "project-1", PresignType::orvoproj, {}));
  const QString address = addressOf(ada, "project-1", "bin");
  EXPECT_EQ(get(address).body, "newer");
  EXPECT_EQ(get(address, "bytes=9-").status, 416);
  EXPECT_EQ(get(address, "bytes=3-99").body, "er");
  EXPECT_EQ(get(addressOf(eve, "project-1", "bin")).status, 404);
  EXPECT_EQ(get(address.chopped(4) + "AAAA").status, 403);
  EXPECT_THROW(addressOf(eve, "../x", "bin"), HttpFailure);
  EXPECT_THROW(resultOf(eve.uploadFile("bin", file("big", 20 * kMiB + 1), "f", PresignType::orvoproj, {})),
               FileTooLargeException);
  try {
    resultOf(eve.uploadAsset("jpg", file("big", 20 * kMiB + 1), "f", {}));
    FAIL();
  } catch (const HttpFailure& refused) {
    EXPECT_EQ(refused.status, 413);
  }
}

TEST_F(UploadsTest, AnAddressIsGoodForItsOwnUseAndAsLongAsTheAccountLives) {
  OrvoApiService ada = clientOf("ada"), deleted = clientOf("deleted");
  const QString path = file("a.bin", 100);
  resultOf(ada.uploadFile("bin", path, "f", PresignType::orvoproj, {}));
  const auto form = resultOf(
      ada.getPresignUpload("application/octet-stream", "bin", PresignType::orvoproj, {.fileId = "f"}));
  ASSERT_EQ(form.fields.last().first, "ticket");
  EXPECT_EQ(get(form.url + "?ticket=" + form.fields.last().second).status, 403);
  EXPECT_THROW(resultOf(deleted.uploadFile("bin", path, "f", PresignType::orvoproj, {})), HttpFailure);
  EXPECT_EQ(get(addressOf(deleted, "f", "bin")).status, 404);
}

TEST_F(UploadsTest, NobodyGetsMoreAddressesThanThereAreParts) {
  const IncomingRecording upload = *uploads_->begin("ada", "wav", "Talk", 17 * kMiB, 8 * kMiB);
  httplib::Client client("127.0.0.1", server_->port());
  for (const auto& [count, status] : {std::pair(3, 200), std::pair(4, 400)}) {
    const PresignRequest request{.type = PresignType::recording,
                                 .operation = PresignOperation::multipartParts,
                                 .uploadId = upload.uploadId,
                                 .key = upload.key,
                                 .partNumbers = QList<qint64>(count, 1)};
    EXPECT_EQ(client
                  .Post("/presign", {{"Authorization", "Bearer ada"}},
                        toJsonText(request.toJson()).toStdString(), "application/json")
                  ->status,
              status);
  }
}

TEST_F(UploadsTest, WhatLacksAPartIsNotWhole) {
  const IncomingRecording upload = *uploads_->begin("ada", "wav", "Talk", 17 * kMiB, 8 * kMiB);
  uploads_->partArrived(upload, 1, "first");
  const PresignRequest request{.operation = PresignOperation::multipartComplete,
                               .recordingId = upload.id,
                               .uploadId = upload.uploadId,
                               .key = upload.key,
                               .parts = {{1, "first"}}};
  const auto answer = httplib::Client("127.0.0.1", server_->port())
                          .Post("/presign", {{"Authorization", "Bearer ada"}},
                                toJsonText(request.toJson()).toStdString(), "application/json");
  EXPECT_EQ(answer->status, 400);
  EXPECT_EQ(uploads_->find("ada", upload.id)->status, UploadSessionStatus::inProgress);
}

TEST_F(UploadsTest, AnUploadThatIsLeftForLaterGoesOn) {
  OrvoApiService ada = clientOf("ada");
  for (const qint64 size : {qint64(100), 17 * kMiB}) {
    const QString path = file("talk.wav", size);
    QString id;
    CancellationSource end;
    const auto leave = [&](QString created) -> Task<> {
      id = created;
      end.cancel(OrvoApiService::leftForLater());
      co_return;
    };
    EXPECT_THROW(resultOf(ada.uploadRecording(end.token(), "wav", path, {}, leave)), Cancelled);
    EXPECT_THROW(resultOf(clientOf("ben").resumeRecording({}, {id}, "wav", path, {})), HttpFailure);
    // Once more, as if the answer to the first had been lost.
    for (int i = 0; i < 2; i++) resultOf(ada.resumeRecording({}, {id}, "wav", path, {}));
    const auto upload = uploads_->find("ada", id);
    EXPECT_EQ(upload->status, UploadSessionStatus::completed);
    EXPECT_EQ(readFile(objects_->find(upload->key)->path), readFile(path));
  }
}

TEST_F(UploadsTest, WhoAsksAgainWithTheSameIdGetsTheSameRecording) {
  OrvoApiService ada = clientOf("ada");
  for (const qint64 size : {qint64(100), 17 * kMiB}) {
    const QString path = file("talk.wav", size), id = newId();
    // The first answer was lost.
    ASSERT_TRUE(uploads_->begin("ada", "wav", "Talk", size > kMiB ? size : 0, 8 * kMiB, id));
    const qsizetype rows = rows_->answer("ada", {}, [] { return true; }).rows.size();
    EXPECT_EQ(resultOf(ada.uploadRecording({}, "wav", path, {}, nothing, {id, "Talk"})), id);
    EXPECT_EQ(rows_->answer("ada", {}, [] { return true; }).rows.size(), rows);
    EXPECT_TRUE(get(addressOf(ada, id, "wav")).body == readFile(path));

    rows_->remove("ada", {"recordings", id});
    ASSERT_TRUE(onlyStores({}));
    EXPECT_THROW(resultOf(ada.uploadRecording({}, "wav", path, {}, nothing, {id, "Talk"})), HttpFailure);
    EXPECT_TRUE(rows_->read("ada", {"recordings", id}).is_null()) << "what was deleted stays deleted";
  }
}

TEST_F(UploadsTest, AnUploadThatIsBrokenOffEndsAsAFailedRecording) {
  OrvoApiService client = clientOf("ada");
  CancellationSource user;
  QString id;
  const auto created = [&](QString created) -> Task<> {
    id = created;
    co_return;
  };
  const auto progressed = [&](qint64 sent, qint64) {
    if (sent > kMiB) user.cancel("enough");
  };
  EXPECT_THROW(
      resultOf(client.uploadRecording(user.token(), "wav", file("talk.wav", 17 * kMiB), progressed, created)),
      Cancelled);
  EXPECT_EQ(rows_->read("ada", {"recordings", id})["status"], "201");
  EXPECT_EQ(resultOf(client.getJobStatus(id)).upload->status, UploadSessionStatus::aborted);
  EXPECT_TRUE(waitFor([&] { return QDir(folder_.path("server/objects/incoming")).isEmpty(); }));
  EXPECT_THROW(resultOf(clientOf("eve").getJobStatus(id)), JobNotFoundException);
}

TEST_F(UploadsTest, AFileThatComesAfterItsUploadWasGivenUpIsRefused) {
  OrvoApiService ada = clientOf("ada");
  QString id;
  const auto giveUp = [&](QString created) {
    id = created;
    return ada.abortUpload(id, uploads_->find("ada", id)->key, {});
  };
  EXPECT_THROW(resultOf(ada.uploadRecording({}, "wav", file("talk.wav", 100), {}, giveUp)), HttpFailure);
  EXPECT_EQ(rows_->read("ada", {"recordings", id})["status"], "201");
  EXPECT_EQ(get(addressOf(ada, id, "wav")).status, 404);
}

TEST_F(UploadsTest, WhatIsDeletedForGoodTakesItsFilesAlong) {
  OrvoApiService ada = clientOf("ada");
  const QString r = resultOf(ada.uploadRecording({}, "wav", file("talk.wav", 1000), {}, nothing));
  for (const char* id : {"project", "newer", "sound", "mix", "face", "track", "other"}) keep(id);
  rows_->patch("ada", {"recordings", r}, {{"transcript_text", "between you and me"}});
  const RowKey recording{"recordings", r}, version{"orvos", "v"}, ben{"contacts", "ben"},
      preparation{"multitrack_preparations", "p"};
  rows_->patch("ada", recording, {{"orvoproj_file_id", "project"}});
  rows_->patch("ada", recording, {{"orvoproj_file_id", "newer"}, {"last_modified", "2026-01-01"}});
  rows_->put("ada", version, {{"recording_id", r}, {"audio_key", "sound.wav"}});
  rows_->patch("ada", version, {{"audio_key", "mix"}, {"last_modified", "2026-01-01"}});
  rows_->put("ada", ben, {{"avatar_file_id", "face"}});
  const char* document =
      R"({"project": {"id": "x"}, "sources": [{"chunks": [{"id": "track"}]}], "deleted": %1})";
  rows_->put("ada", preparation, {{"document", QString(document).arg("false")}});

  rows_->remove("ada", version);
  rows_->remove("ada", recording);
  EXPECT_TRUE(onlyStores({"face", "track", "other"}));
  EXPECT_FALSE(uploads_->find("ada", r));
  EXPECT_TRUE(waitFor([&] { return !isInDatabases("you and me") && !isInDatabases("talk.wav"); }));
  rows_->put("ada", preparation, {{"document", QString(document).arg("true")}});
  rows_->patch("ada", ben, {{"avatar_file_id", nullptr}, {"updated_at", "2026-01-01"}});
  EXPECT_TRUE(onlyStores({"other"}));
}

TEST_F(UploadsTest, OfTwoNamesThatDifferByCaseOnlyOneGoes) {
  for (const char* id : {"song", "Song"}) keep(id);
  objects_->remove("ada", "song");
  EXPECT_EQ(objects_->idsOf("ada"), QStringList("Song"));
}

TEST_F(UploadsTest, ARestartFinishesTheDeletionOfAnUnfinishedUpload) {
  CancellationSource end;
  QString id;
  const auto progressed = [&](qint64 sent, qint64) {
    if (sent > kMiB) end.cancel(OrvoApiService::leftForLater());
  };
  const auto created = [&](QString created) -> Task<> {
    id = created;
    co_return;
  };
  EXPECT_THROW(resultOf(clientOf("ada").uploadRecording(end.token(), "wav", file("talk.wav", 17 * kMiB),
                                                        progressed, created)),
               Cancelled);
  server_.reset();
  EXPECT_FALSE(QDir(folder_.path("server/objects/incoming")).isEmpty());
  rows_->remove("ada", {"recordings", id});
  server_ = serve();
  EXPECT_TRUE(onlyStores({}));
}

TEST_F(UploadsTest, WhoAskedForAFileTooEarlyHearsWhenItIsHere) {
  SyncRequest question;
  const SyncAnswer before = rows_->answer("ada", question, [] { return false; });
  question = {.epoch = before.epoch, .after = before.next, .waitSeconds = 25, .files = before.files};
  std::atomic<int> looks = 0;
  auto news = std::async(std::launch::async, [&] {
    return rows_->answer("ada", question, [&] { return ++looks > 1; });  // It gives up at other news.
  });
  while (!looks) std::this_thread::yield();
  keep("project");
  EXPECT_NE(news.get().files, before.files);
}

TEST_F(UploadsTest, WhatNoRowNamesAnyMoreGoesAfterAWhile) {
  for (const char* id : {"project", "newer", "lost", "late"}) keep(id);
  rows_->put("ada", {"recordings", "r"}, {{"orvoproj_file_id", "project"}});
  rows_->patch("ada", {"recordings", "r"}, {{"orvoproj_file_id", "newer"}, {"last_modified", "2026-01-01"}});
  rows_->filesStored("ada", objects_->idsOf("ada"));
  rows_->put("ada", {"contacts", "c"}, {{"avatar_file_id", "late"}});
  const auto daysPass = [&](int days) {
    server_.reset();
    Connection(folder_.path("server/rows.db"), Connection::Role::Writer)
        .run("UPDATE files SET due = due - ?", {qint64(days) * 24 * 3600 * 1000});
    server_ = serve();
    keep("last");  // The server has had its time.
    rows_->put("ada", {"contacts", "c"}, {{"avatar_file_id", "last"}});
  };
  daysPass(29);
  EXPECT_TRUE(onlyStores({"project", "newer", "lost", "last"}));
  daysPass(2);
  EXPECT_TRUE(onlyStores({"newer", "last"}));
}
