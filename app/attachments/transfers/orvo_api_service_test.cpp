/*
 * Runs the upload client against a scripted HTTP server that plays both the service and the object
 * store. The fixture answers each presign operation by default and records what was asked, stored
 * and completed; a test changes single answers and then checks these records. Most tests use the
 * system's clock, while the one about stalled transfers moves a TestClock forward. The last test
 * checks the sizes of parts by themselves, without a server.
 */
#include "app/attachments/transfers/orvo_api_service.h"

#include <gtest/gtest.h>

#include <QFile>
#include <QTcpServer>
#include <QTest>

#include "app/attachments/transfers/part_plan.h"
#include "app/attachments/transfers/upload_connection.h"
#include "testing/http_script.h"
#include "testing/result_of.h"
#include "testing/temporary_folder.h"
#include "testing/test_clock.h"

namespace {

constexpr qint64 MiB = 1 << 20;

QByteArray contentOf(qint64 size) {
  QByteArray bytes(size, 0);
  // The value goes up about every four bytes: positions 0 to 4 give 0, and position 5 gives 155 >>
  // 7 = 1.
  for (qint64 i = 0; i < size; i++) bytes[i] = char(i * 31 >> 7);
  return bytes;
}

/// The upload service and the object store on one scripted server.
struct Uploads : testing::Test {
  Uploads() {
    server.handle("POST /presign", [this](const ScriptedRequest& request) {
      const Json body = parseJson(request.body);
      const QString operation = requiredString(body, "operation");
      // Noted before a refusal is looked up, so refused requests count in `asked` too.
      asked.append(operation);
      // Each status is used up by one request. {500} refuses once, and after that the operation
      // gets its normal answer.
      if (auto& failures = refused[operation]; !failures.isEmpty())
        return ScriptedAnswer{.status = failures.takeFirst()};
      return ScriptedAnswer{.body = toJsonText(answerTo(operation, body))};
    });
    server.on("POST /form", {.status = 204});
    server.on("POST /jobs/r1/complete", {.status = 202, .body = R"({"executionArn": "run"})"});
    for (int part = 1; part <= 9; part++)
      server.handle("PUT /part/" + QByteArray::number(part), [this, part](const ScriptedRequest& request) {
        // A part that is sent again replaces its earlier content. A test that scripts its own
        // answer for a part bypasses this, and nothing is stored for that answer.
        stored[part] = request.body;
        return ScriptedAnswer{.headers = {{"ETag", "\"tag" + QByteArray::number(part) + "\""}}};
      });
  }

  Json answerTo(const QString& operation, const Json& body) {
    // The limit of 1000 bytes is what the test of the form upload runs into.
    if (operation == "upload")
      return {{"upload", {{"url", server.url("/form").toString()}, {"fields", {{"policy", "p"}}}}},
              {"key", "k"},
              {"recordingId", "r1"},
              {"maxBytes", 1000},
              {"expiresIn", 60}};
    if (operation == "download")
      return {{"download", download}, {"key", "k"}, {"fileId", "f"}, {"expiresIn", 60}};
    if (operation == "multipartInit") {
      Json answer = {{"uploadId", "u"}, {"recordingId", "r1"}, {"key", "k"}};
      // Without a size in the answer the client's own plan decides, which is 8 MiB for a file of
      // 16 MiB.
      if (partSize) answer["partSizeBytes"] = *partSize;
      return answer;
    }
    if (operation == "multipartPart") return {{"url", partAddress(requiredInt(body, "partNumber"))}};
    if (operation == "multipartParts") {
      Json urls = Json::array();
      for (const Json& part : requiredArray(body, "partNumbers"))
        urls.push_back({{"partNumber", part}, {"url", partAddress(part.get<qint64>())}});
      return {{"urls", urls}};
    }
    // Completing and aborting are both answered with an empty object; only the completion's body
    // is kept.
    if (operation == "multipartComplete") completed = body;
    return Json::object();
  }
  QString partAddress(qint64 part) const {
    return server.url(QStringLiteral("/part/%1").arg(part)).toString() + "?signature=s3cret";
  }

  // Each call makes a new client, which knows nothing of earlier uploads. Tests about what a
  // client remembers therefore keep one in a variable.
  OrvoApiService service(Clock& clock = SystemClock::instance()) {
    return OrvoApiService({.address = [this] { return server.url(); },
                           .token = [this]() -> Task<QString> {
                             // Without a token the client has to fail with AuthHeadersUnavailable
                             // before it can ask for anything.
                             if (signedOut) throw std::runtime_error("nobody");
                             co_return QStringLiteral("token");
                           },
                           .clock = clock,
                           .random = [] { return 0.0; }});
  }
  QString file(const QByteArray& bytes, const QString& name = "talk.wav") const {
    QFile file(folder.path(name));
    EXPECT_TRUE(file.open(QIODevice::WriteOnly));
    file.write(bytes);
    return file.fileName();
  }
  // Checks on the way that progress never falls or passes the total, and that the recording is
  // announced before any part is stored. It compares with what the fixture has recorded, so a
  // second upload in the same test needs `stored` and `progress` cleared first.
  QString uploadRecording(const QString& path, Cancellation cancellation = {}) {
    return resultOf(service().uploadRecording(
        cancellation, "wav", path,
        [this](qint64 sent, qint64 total) {
          EXPECT_TRUE(progress.isEmpty() || sent >= progress.last());
          EXPECT_LE(sent, total);
          progress.append(sent);
          if (onProgress) onProgress();
        },
        [this](QString id) -> Task<> {
          EXPECT_TRUE(stored.empty());
          created.append(id);
          co_return;
        }));
  }

  TemporaryFolder folder;
  HttpScript server;
  QStringList asked;
  QHash<QString, QList<int>> refused;
  std::optional<qint64> partSize;
  std::map<int, QByteArray> stored;
  Json completed;
  QString download = "https://store.example/f";
  bool signedOut = false;
  QStringList created;
  QList<qint64> progress;
  std::function<void()> onProgress;
};

}  // namespace

TEST_F(Uploads, AFileGoesToTheStoreAsAFormWithoutTheToken) {
  const QByteArray bytes = contentOf(1000);
  EXPECT_EQ(
      resultOf(service().uploadFile("WAV", file(bytes), "f", PresignType::orvo_audio, {.recordingId = "r"})),
      "r1");
  const ScriptedRequest presign = server.requests("POST /presign")[0],
                        form = server.requests("POST /form")[0];
  EXPECT_EQ(presign.headers["authorization"], "Bearer token");
  EXPECT_EQ(presign.body, R"({"type":"orvo_audio","operation":"upload","ext":"WAV","fileId":"f",)"
                          R"("recordingId":"r","contentType":"audio/wav"})");
  EXPECT_FALSE(form.headers.contains("authorization"));
  // The store's fields have to come before the file, as S3 ignores form fields that follow it.
  EXPECT_LT(form.body.indexOf("name=\"policy\""), form.body.indexOf("name=\"file\"; filename=\"talk.wav\""));
  EXPECT_TRUE(form.body.contains("\r\n\r\n" + bytes + "\r\n"));

  EXPECT_THROW(resultOf(service().uploadFile("wav", file(contentOf(1001)), "f", PresignType::orvo_audio)),
               FileTooLargeException);
  // Still the one form from the first upload: the file of 1001 bytes was turned down before it was
  // sent.
  EXPECT_EQ(server.requests("POST /form").size(), 1);
}

TEST_F(Uploads, OnlyWhatARepetitionMayMendIsRepeated) {
  // 203 is a success but not one that completeUpload accepts, and it is tried five times like the
  // server errors. 404 and 403 are final at the first answer.
  const struct {
    int status;
    int attempts;
  } cases[] = {{404, 1}, {403, 1}, {408, 5}, {429, 5}, {503, 5}, {203, 5}};
  for (const auto& [status, attempts] : cases) {
    const QByteArray route = "POST /jobs/j" + QByteArray::number(status) + "/complete";
    server.on(route, {.status = status});
    EXPECT_ANY_THROW(resultOf(service().completeUpload({}, QStringLiteral("j%1").arg(status), "k")));
    EXPECT_EQ(server.requests(route).size(), attempts) << status;
  }
  // With the random number almost at 1 the waits show their upper bounds: 2, 4, 8 and 16 seconds,
  // then 30, because 1 << 5 = 32 is above the cap.
  UploadConnection patient({.random = [] { return 0.9999999; }});
  for (int attempt = 1; attempt <= 5; attempt++)
    EXPECT_EQ(patient.waitAfter(attempt).count(), std::min(1 << attempt, 30) * 1000) << attempt;
}

TEST_F(Uploads, JobsAreFoundOrNot) {
  server.on("GET /jobs/a", {.body = R"({"jobId": "a", "upload": {"status": "ABORTED"}})"});
  server.on("GET /jobs/c", {.status = 500});
  EXPECT_EQ(resultOf(service().getJobStatus("a")).upload->status, UploadSessionStatus::aborted);
  // No route was set up for this job; the script's answer to that has to come out as a job not
  // found.
  EXPECT_THROW(resultOf(service().getJobStatus("b")), JobNotFoundException);
  EXPECT_THROW(resultOf(service().getJobStatus("c")), UploadRequestFailure);
  // Job "a" was found a moment ago, so only the missing token can be the reason now.
  signedOut = true;
  EXPECT_THROW(resultOf(service().getJobStatus("a")), AuthHeadersUnavailable);
}

TEST_F(Uploads, NothingIsFetchedOrSentWithoutEncryption) {
  const auto ask = [this] {
    return resultOf(service().getPresignDownload("wav", "f", PresignType::orvo_audio));
  };
  EXPECT_EQ(ask().download, download);
  download = "http://store.example/f";
  EXPECT_THROW(ask(), UnsafeServiceAddress);
  EXPECT_THROW(resultOf(service().getPresignDownload("wav", "f", PresignType::recording)),
               std::invalid_argument);
  for (const char* safe :
       {"https://a.example", "http://localhost:1", "http://127.0.0.1:1/x", "http://[::1]/"})
    EXPECT_NO_THROW(requireSafeAddress(QUrl(safe))) << safe;
  // The second address only begins like the local one. It is a name under a.example, so the host
  // has to be compared as a whole.
  for (const char* unsafe : {"http://a.example", "http://127.0.0.1.a.example", "file:///etc/passwd", ""})
    EXPECT_THROW(requireSafeAddress(QUrl(unsafe)), UnsafeServiceAddress) << unsafe;
}

TEST_F(Uploads, ATransferWithoutProgressEnds) {
  TestClock clock;
  // A negative delay leaves the form without an answer, so the transfer makes no progress.
  server.on("POST /form", {.delay = -1});
  QTimer time;
  QObject::connect(&time, &QTimer::timeout, [&] {
    // The clock moves only once the form has arrived, so that the request before it doesn't run
    // out of time. Each 20 ms of real time then count as 50 seconds, and the stall is reached
    // quickly.
    if (!server.requests("POST /form").isEmpty()) clock.advance(std::chrono::seconds(50));
  });
  time.start(20);
  const auto upload = [&](Cancellation cancellation) {
    resultOf(service(clock).uploadFile("wav", file("x"), "f", PresignType::orvo_audio,
                                       {.cancellation = cancellation}));
  };
  EXPECT_THROW(upload({}), TransferStalledException);
  CancellationSource user;
  // Runs as soon as the event loop does, well before the stall, and has to come out as Cancelled.
  QTimer::singleShot(0, [&user] { user.cancel(); });
  EXPECT_THROW(upload(user.token()), Cancelled);
}

TEST_F(Uploads, ASmallRecordingIsSentWholeAgainAfterAFailure) {
  // The answers are used in this order: a 503, a broken connection, then the fixture's 204. The
  // third form must hold the whole file again, so an attempt can't go on from where the last one
  // stopped reading.
  server.once("POST /form", {.status = 503});
  server.once("POST /form", {.hangUp = true});
  progress.clear();
  const QString path = file("tiny");
  EXPECT_EQ(resultOf(service().uploadRecording({}, "wav", path, {}, [](QString) -> Task<> { co_return; })),
            "r1");
  EXPECT_TRUE(server.requests("POST /form").last().body.contains("tiny"));
  EXPECT_EQ(server.requests("POST /jobs/r1/complete").size(), 1);
}

// ---- In parts

TEST_F(Uploads, ALargeRecordingArrivesWholeThoughPartsFail) {
  const QByteArray bytes = contentOf(16 * MiB + 5);
  // 16 MiB + 5 bytes make three parts of 5 MiB and a last one of 1 MiB + 5 bytes, four in all.
  partSize = 5 * MiB;
  server.once("PUT /part/1", {.status = 403});  // its address is too old
  server.once("PUT /part/2", {.status = 503});
  server.once("PUT /part/4", {.hangUp = true});
  EXPECT_EQ(uploadRecording(file(bytes)), "r1");

  EXPECT_EQ(created, QStringList("r1"));
  QByteArray arrived;
  // The map is sorted by part number, so the pieces join in the file's order whatever order they
  // came in.
  for (const auto& [part, content] : stored) arrived += content;
  EXPECT_EQ(stored.size(), 4);
  EXPECT_TRUE(arrived == bytes);
  EXPECT_EQ(toJsonText(completed["parts"]),
            R"([{"partNumber":1,"eTag":"\"tag1\""},{"partNumber":2,"eTag":"\"tag2\""},)"
            R"({"partNumber":3,"eTag":"\"tag3\""},{"partNumber":4,"eTag":"\"tag4\""}])");
  EXPECT_EQ(progress.last(), bytes.size());
  // The addresses come in one batch. The part refused with 403 gets its new address by a single
  // request, not by a second batch.
  EXPECT_EQ(asked.count("multipartParts"), 1);
  EXPECT_GE(asked.count("multipartPart"), 1);
  EXPECT_EQ(server.requests("POST /jobs/r1/complete").size(), 1);
}

TEST_F(Uploads, APartThatIsRefusedEndsTheUploadAtTheServiceToo) {
  // The file is cut into two parts of 8 MiB, so this is the last one. A 400 is final, hence the
  // single request expected below.
  server.on("PUT /part/2", {.status = 400});
  try {
    uploadRecording(file(contentOf(16 * MiB)));
    FAIL();
  } catch (const UploadRequestFailure& failure) {
    EXPECT_EQ(failure.status, 400);
    EXPECT_EQ(failure.endpoint, "s3");
    // The address carries a signature, so the message mustn't contain it.
    EXPECT_FALSE(QString(failure.what()).contains("part/2")) << failure.what();
  }
  EXPECT_EQ(asked.last(), "multipartAbort");
  EXPECT_EQ(server.requests("PUT /part/2").size(), 1);
  EXPECT_TRUE(server.requests("POST /jobs/r1/complete").isEmpty());
}

TEST_F(Uploads, CancellingEndsTheUploadAtTheServiceToo) {
  CancellationSource user;
  // Cancels at the first report of progress, while the upload is under way. Any reason other than
  // leftForLater() makes the client abort at the service.
  onProgress = [&user] { user.cancel("no longer wanted"); };
  EXPECT_THROW(uploadRecording(file(contentOf(20 * MiB)), user.token()), Cancelled);
  EXPECT_EQ(asked.last(), "multipartAbort");
}

TEST_F(Uploads, OneThatIsLeftForLaterStaysAtTheService) {
  CancellationSource end;
  // The same moment as in the test before; only the reason differs, and it alone keeps the upload
  // at the service.
  onProgress = [&end] { end.cancel(OrvoApiService::leftForLater()); };
  EXPECT_THROW(uploadRecording(file(contentOf(20 * MiB)), end.token()), Cancelled);
  QTest::qWait(0);  // Its connections end behind it.
  EXPECT_FALSE(asked.contains("multipartAbort"));
}

TEST_F(Uploads, AResumedOneThatFailsCanGoOnLaterInPartsOfTheSameSize) {
  // 5242880 bytes are 5 MiB, which cuts 16 MiB into 5 + 5 + 5 + 1. The client's own plan would
  // make two parts of 8 MiB, which wouldn't fit the four that the service counts.
  server.on("GET /jobs/r1", {.body = R"({"jobId": "r1", "upload": {"status": "IN_PROGRESS", "uploadId": "u",
                                         "s3Key": "k", "totalParts": 4, "partSizeBytes": 5242880}})"});
  const QString path = file(contentOf(16 * MiB));
  server.on("PUT /part/2", {.status = 503});
  const auto resume = [&] { resultOf(service().resumeRecording({}, {"r1"}, "wav", path, {})); };
  EXPECT_THROW(resume(), UploadRequestFailure);
  // A resumed upload whose attempts are used up isn't aborted, or the second resume would have
  // nothing to go on with.
  EXPECT_FALSE(asked.contains("multipartAbort"));
  // Takes the place of the fixture's handler, so part 2 isn't in `stored`; the checks below look
  // at parts 1 and 4.
  server.on("PUT /part/2", {.headers = {{"ETag", "tag"}}});
  resume();
  EXPECT_EQ(server.requests("POST /jobs/r1/complete").size(), 1);
  EXPECT_EQ(stored[1].size(), 5 * MiB);
  EXPECT_EQ(stored[4].size(), 1 * MiB);
}

TEST_F(Uploads, OneThatGoesOnSendsOnlyWhatIsMissing) {
  server.on("GET /jobs/r1", {.body = R"({"jobId": "r1", "upload": {"status": "IN_PROGRESS", "uploadId": "u",
                                         "s3Key": "k", "totalParts": 2}})"});
  const QString path = file(contentOf(16 * MiB));
  // One client for both calls: the job's answer doesn't say which parts have arrived, so only the
  // client can know that part 1 did, and with which tag.
  OrvoApiService one = service();
  server.on("PUT /part/2", {.status = 503});
  EXPECT_THROW(resultOf(one.uploadRecording({}, "wav", path, {}, [](QString) -> Task<> { co_return; })),
               UploadRequestFailure);
  server.on("PUT /part/2", {.headers = {{"ETag", "two"}}});
  resultOf(one.resumeRecording({}, {"r1"}, "wav", path, {}));
  // One request over both calls shows that the second one skipped part 1.
  EXPECT_EQ(server.requests("PUT /part/1").size(), 1);
  EXPECT_EQ(toJsonText(completed["parts"]),
            R"([{"partNumber":1,"eTag":"\"tag1\""},{"partNumber":2,"eTag":"two"}])");
}

TEST_F(Uploads, ALostAnswerToTheCompletionLosesNoUpload) {
  // Five refusals use up all attempts to complete. The client then asks for the job, and COMPLETED
  // tells it that one of them got through, so the upload succeeds.
  refused["multipartComplete"] = {500, 500, 500, 500, 500};
  server.on("GET /jobs/r1", {.body = R"({"jobId": "r1", "upload": {"status": "COMPLETED"}})"});
  EXPECT_EQ(uploadRecording(file(contentOf(16 * MiB))), "r1");
  EXPECT_FALSE(asked.contains("multipartAbort"));

  refused["multipartComplete"] = {500, 500, 500, 500, 500};
  // Now the job says that the upload is still open: the call fails, but the parts stay at the
  // service.
  server.on("GET /jobs/r1", {.body = R"({"jobId": "r1", "upload": {"status": "IN_PROGRESS"}})"});
  stored.clear();
  progress.clear();
  EXPECT_THROW(uploadRecording(file(contentOf(16 * MiB))), UploadRequestFailure);
  EXPECT_FALSE(asked.contains("multipartAbort")) << "it can go on later";
}

TEST_F(Uploads, AServiceWithoutBatchesIsAskedForEachPart) {
  partSize = 1 * MiB;  // not possible: the own size holds
  OrvoApiService one = service();
  const QString path = file(contentOf(16 * MiB));
  const auto upload = [&] {
    asked.clear();
    resultOf(one.uploadRecording({}, "wav", path, {}, [](QString) -> Task<> { co_return; }));
  };
  // A 500 makes this upload ask for its two parts one by one, but says nothing about the next
  // upload.
  refused["multipartParts"] = {500};
  upload();
  EXPECT_EQ(asked.count("multipartPart"), 2);
  refused["multipartParts"] = {404};
  upload();
  // The batch was tried again after the 500. The 404 from this try is remembered by the client, so
  // the third upload doesn't ask for a batch at all.
  EXPECT_EQ(asked.count("multipartParts"), 1);
  upload();
  EXPECT_EQ(asked.count("multipartParts"), 0);
  EXPECT_EQ(asked.count("multipartPart"), 2);
}

TEST_F(Uploads, AStoreThatClosesEarlyOnAnOldAddressGetsANewOne) {
  // It answers before the part is there, and the connection goes with the answer.
  QTcpServer strict;
  ASSERT_TRUE(strict.listen(QHostAddress::LocalHost));
  QObject::connect(&strict, &QTcpServer::newConnection, &strict, [&strict] {
    QTcpSocket* socket = strict.nextPendingConnection();
    QObject::connect(socket, &QTcpSocket::readyRead, socket, [socket] {
      socket->write("HTTP/1.1 403 Expired\r\nContent-Length: 0\r\nConnection: close\r\n\r\n");
      socket->flush();
      socket->close();
    });
  });
  // The two answers set with once() go to the start of the upload and to the request for
  // addresses, and only part 1 gets the old address. Later requests reach the fixture's handler,
  // which gives addresses on the scripted server.
  server.once("POST /presign", {.body = R"({"uploadId": "u", "recordingId": "r1", "key": "k"})"});
  const QString old = QStringLiteral("http://127.0.0.1:%1/part/1").arg(strict.serverPort());
  server.once("POST /presign", {.body = toJsonText({{"urls", {{{"partNumber", 1}, {"url", old}}}}})});
  EXPECT_EQ(uploadRecording(file(contentOf(16 * MiB))), "r1");
}

// Parts have at least 8 MiB and at most 64 MiB. In between, a hundredth of the size is rounded up:
// 1,073,741,824 / 100 gives 10,737,419. For 10 GiB the upper limit holds, which makes 160 parts.
TEST(PartPlan, CutsAFileIntoAboutAHundredParts) {
  const struct {
    qint64 size, partSize, count;
  } cases[] = {{16 * MiB, 8 * MiB, 2},
               {16 * MiB + 1, 8 * MiB, 3},
               {1024 * MiB, 10'737'419, 100},
               {10'240 * MiB, 64 * MiB, 160}};
  for (const auto& [size, partSize, count] : cases) {
    const PartPlan plan{size, PartPlan::wantedPartSize(size)};
    EXPECT_EQ(plan.partSize, partSize);
    EXPECT_EQ(plan.count(), count);
    // The last part may be shorter, a single byte for 16 MiB + 1, but it must end exactly where
    // the file does.
    EXPECT_EQ(plan.offset(count - 1) + plan.length(count - 1), size);
  }
}
