/*
 * Runs HttpClient and sendWhileItMoves against scripted servers, a bare TCP server and files in
 * temporary folders. A test sets up its answers first, then starts requests and takes their
 * outcome through resultOf, which gives the value or throws what the task threw. Requests run from
 * the moment they are created, so a test can cancel one, shrink its file or move the clock before
 * it waits for the outcome. What the server received is checked as well as what the client
 * returned.
 */
#include "core/http/http_client.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QFile>

#include "core/http/moving_request.h"
#include "testing/http_script.h"
#include "testing/result_of.h"
#include "testing/temporary_folder.h"
#include "testing/test_clock.h"
#include "testing/wait_for.h"

namespace {

HttpResponse ask(const HttpClient& client, HttpRequest request) {
  return resultOf(client.send(std::move(request)));
}

// Catches HttpFailure alone, so that a Cancelled reaches the caller. A request that succeeds has
// no kind to return; the throw for it stands outside the try and ends the test.
HttpFailure::Kind failureOf(const HttpClient& client, HttpRequest request, QString* text = nullptr) {
  try {
    ask(client, std::move(request));
  } catch (const HttpFailure& failure) {
    if (text) *text = QString::fromUtf8(failure.what());
    return failure.kind;
  }
  throw std::runtime_error("the request succeeded");
}

// A token source has to return a Task, so this wraps the shared result in one. The parameter is
// taken by value and lives in the coroutine for as long as it waits.
Task<QString> awaited(SharedResult<QString> result) { co_return co_await result; }

// The name is fixed: a second call for the same folder overwrites the first file. The file is
// closed on return, so the bytes are on hand for whoever opens the path next.
QString fileWith(const TemporaryFolder& folder, const QByteArray& bytes) {
  QFile file(folder.path("sent.bin"));
  EXPECT_TRUE(file.open(QIODevice::WriteOnly));
  file.write(bytes);
  return file.fileName();
}

}  // namespace

TEST(HttpClient, AsksForTheTokenAnewAndGivesItOnlyToItsOwnHost) {
  HttpScript home, foreign;
  home.on("GET /a", {.body = "x"});
  foreign.on("PUT /b", {.status = 201});
  int asked = 0;
  // The token is the number of times it was asked for, so a token kept from the first request
  // would show up as "Bearer 1" in the second.
  HttpClient client(home.url(), [&asked]() -> Task<QString> { co_return QString::number(++asked); });
  ask(client, {.address = "/a"});
  ask(client, {.address = "/a"});
  EXPECT_EQ(home.requests()[0].headers["authorization"], "Bearer 1");
  EXPECT_EQ(home.requests()[1].headers["authorization"], "Bearer 2");
  EXPECT_EQ(ask(client, {.method = "PUT", .address = foreign.url("/b").toString(), .body = "z"}).status, 201);
  EXPECT_FALSE(foreign.requests()[0].headers.contains("authorization"));
}

TEST(HttpClient, StreamsAStretchOfAFileAndFormsWithFiles) {
  TemporaryFolder folder;
  HttpScript server;
  server.on("PUT /part", {});
  server.on("POST /form", {});
  QByteArray bytes(3'000'000, 0);
  // The pattern repeats only after 2048 bytes, so a stretch read from a slightly wrong offset
  // differs. Byte 1000, the first one sent, is 7000 >> 3 = 875, which is 107 as a byte.
  for (int i = 0; i < bytes.size(); i++) bytes[i] = char(i * 7 >> 3);
  const QString path = fileWith(folder, bytes);
  HttpClient client(server.url());
  qint64 sent = 0;
  ask(client, {.method = "PUT",
               .address = "/part",
               .body = HttpFileRange{path, 1000, 2'000'000},
               .contentType = "audio/wav",
               .bulk = true,
               .uploadProgress = [&sent](qint64 done, qint64) { sent = std::max(sent, done); }});
  EXPECT_EQ(server.requests()[0].body, bytes.mid(1000, 2'000'000));
  EXPECT_EQ(server.requests()[0].headers["content-type"], "audio/wav");
  // Progress counts the bytes of the stretch, not the 3'000'000 of the file.
  EXPECT_EQ(sent, 2'000'000);

  ask(client,
      {.method = "POST",
       .address = "/form",
       .body = QList<HttpFormField>{{"title", "One"}, {"file", HttpFileRange{path, 5, 10}, "a\"b.wav"}}});
  const QByteArray form = server.requests()[1].body;
  EXPECT_TRUE(form.contains("name=\"title\"\r\n\r\nOne\r\n"));
  // A bare quote would end the quoted file name early, so it has to arrive as %22. The blank line
  // straight after the name shows that a field without a content type gets no header line for one.
  EXPECT_TRUE(form.contains("filename=\"a%22b.wav\"\r\n\r\n" + bytes.mid(5, 10) + "\r\n"));
}

TEST(HttpClient, AFileThatShrinksWhileItIsSentFailsItsRequest) {
  TemporaryFolder folder;
  const QString path = fileWith(folder, QByteArray(2'000'000, 'a'));
  HttpScript server;
  server.on("PUT /part", {});
  // The client is a temporary and gone before the request ends, which a request has to survive.
  // The resize then takes 1'300'000 bytes away from a file whose sending has begun.
  auto sending =
      HttpClient(server.url()).send({.method = "PUT", .address = "/part", .body = HttpFileRange{path}});
  QFile::resize(path, 700'000);
  EXPECT_THROW(resultOf(std::move(sending)), HttpFailure);
}

TEST(HttpClient, ATokenThatNeverComesEndsWithTheLimitOrTheCancellation) {
  HttpScript server;
  const SharedResult<QString> token;
  HttpClient client(server.url(), [token] { return awaited(token); });
  // The limit also covers the wait for the token: no connection is needed for these 20 ms to run
  // out.
  EXPECT_EQ(failureOf(client, {.address = "/a", .limit = 20}), HttpFailure::TimedOut);
  CancellationSource source;
  auto asked = client.send({.address = "/a", .cancellation = source.token()});
  source.cancel();
  EXPECT_THROW(resultOf(std::move(asked)), Cancelled);
  // The token arrives after both requests have ended, and must not send either of them after all.
  token.set("late");
  EXPECT_TRUE(server.requests().isEmpty());
}

TEST(HttpClient, BulkTransfersThatHangHoldUpNoCall) {
  HttpScript server;
  server.on("GET /large", {.delay = -1});
  server.on("GET /small", {.body = "x"});
  HttpClient client(server.url());
  CancellationSource source;
  std::vector<Task<HttpResponse>> transfers;
  // Qt runs six requests at a time per host in one QNetworkAccessManager. Twelve hanging transfers
  // would fill these places and leave the small call waiting if both kinds shared a manager.
  for (int i = 0; i < 12; i++)
    transfers.push_back(client.send({.address = "/large", .bulk = true, .cancellation = source.token()}));
  EXPECT_EQ(ask(client, {.address = "/small"}).body, "x");
  source.cancel();
  for (auto& transfer : transfers) EXPECT_THROW(resultOf(std::move(transfer)), Cancelled);
}

TEST(HttpClient, HandsOutABodyPieceByPiece) {
  HttpScript server;
  QByteArray whole(5'000'000, 0);
  for (int i = 0; i < whole.size(); i++) whole[i] = char(i * 13 >> 4);
  server.on("GET /large", {.body = whole});
  server.on("GET /none", {.status = 404, .body = "why"});
  HttpClient client(server.url());
  const auto stream = resultOf(client.open({.address = "/large"}));
  EXPECT_EQ(stream->length(), whole.size());
  QByteArray received;
  while (true) {
    const QByteArray piece = resultOf(stream->next());
    // A piece holds 1'048'576 bytes at most, so this body takes at least five. The check also
    // covers the empty piece that ends the loop.
    EXPECT_LE(piece.size(), 1 << 20);
    if (piece.isEmpty()) break;
    received += piece;
  }
  EXPECT_TRUE(received == whole);
  EXPECT_EQ(resultOf(client.open({.address = "/none"}))->status(), 404);

  CancellationSource source;
  const auto cancelled = resultOf(client.open({.address = "/large", .cancellation = source.token()}));
  // Taking one piece first makes the cancellation hit a transfer whose body is already being read.
  resultOf(cancelled->next());
  source.cancel();
  EXPECT_THROW(resultOf(cancelled->next()), Cancelled);
}

TEST(HttpClient, WaitsForAnAnswerAsLongAsItMoves) {
  struct : TestClock {
    int timers = 0;
    // Each progress report restarts the silence with a new timer, so a higher count tells the test
    // that the client has noticed the bytes.
    Timer makeTimer(Milliseconds delay, bool repeats, std::function<void()> react) override {
      timers++;
      return TestClock::makeTimer(delay, repeats, std::move(react));
    }
  } clock;
  QTcpServer server;
  ASSERT_TRUE(server.listen(QHostAddress::LocalHost));
  auto answer = sendWhileItMoves(
      HttpClient(), {.address = QStringLiteral("http://127.0.0.1:%1/rows").arg(server.serverPort())},
      std::chrono::seconds(60), clock);
  ASSERT_TRUE(waitFor([&] { return server.hasPendingConnections(); }));
  QTcpSocket* socket = server.nextPendingConnection();
  // Without a Content-Length the body lasts until the connection closes, which lets the test send
  // rows for as long as it likes.
  socket->write("HTTP/1.1 200 OK\r\nConnection: close\r\n\r\n");
  // The clock moves 150 seconds in all, well beyond the 60 allowed, but only 50 between two signs
  // of progress. A limit on the whole request would fail here.
  for (int minute = 0; minute < 3; minute++) {
    clock.advance(std::chrono::seconds(50));
    const int before = clock.timers;
    // One write may not be enough for a progress report, so rows are written until a new timer
    // appears. Their number therefore varies, and the last check looks only at how the body
    // starts.
    ASSERT_TRUE(waitFor([&] {
      socket->write("row");
      return clock.timers > before;
    }));
  }
  socket->disconnectFromHost();
  EXPECT_TRUE(resultOf(std::move(answer)).body.startsWith("rowrow"));
}

TEST(HttpClient, LetsGoOfAFileOnceItIsSent) {
  TemporaryFolder folder;
  HttpScript server;
  server.on("POST /report", {});
  const QString path = fileWith(folder, QByteArray(2'000'000, 'a'));
  // Linux lists the open files of a process as links in this folder, so the file is still held if
  // one of them points to the path.
  const auto isOpen = [&path] {
    const QFileInfoList open = QDir(QStringLiteral("/proc/self/fd")).entryInfoList(QDir::Files);
    return std::ranges::any_of(open, [&](const QFileInfo& file) { return file.symLinkTarget() == path; });
  };
  // The check runs as soon as send() returns, so a file closed only later by the event loop would
  // be found open. The lambda is kept in a variable because its task uses the capture after the
  // first wait.
  const auto removable = [&isOpen](HttpClient client, HttpRequest request) -> Task<bool> {
    co_await client.send(std::move(request));
    co_return !isOpen();
  };
  const HttpClient client(server.url());
  const QList<HttpFormField> form{{"file", HttpFileRange{path}, "a.json"}};
  EXPECT_TRUE(
      resultOf(removable(client, {.method = "POST", .address = "/report", .body = HttpFileRange{path}})));
  EXPECT_TRUE(resultOf(removable(client, {.method = "POST", .address = "/report", .body = form})));
  EXPECT_TRUE(server.requests()[1].body.contains(QByteArray(2'000'000, 'a')));
}

TEST(HttpClient, NamesEveryFailureWithoutSecrets) {
  HttpScript server;
  server.on("GET /endless", {.body = QByteArray(1'000'000, 'a'), .sends = 900'000});
  server.on("GET /elsewhere", {.status = 302, .headers = {{"Location", "http://example.org/"}}});
  server.on("GET /slow", {.delay = -1});
  server.on("GET /gone", {.hangUp = true});
  HttpClient client(server.url());
  // Each case carries this in its query. A failure's text has to keep the path but drop the query.
  const QUrlQuery secret{{"signature", "s3cret"}};
  const struct {
    HttpRequest request;
    HttpFailure::Kind kind;
  } cases[] = {
      {{.address = "/elsewhere", .query = secret}, HttpFailure::Redirected},
      {{.address = "/slow", .query = secret, .limit = 50}, HttpFailure::TimedOut},
      {{.address = "/gone", .query = secret}, HttpFailure::Unreachable},
      {{.address = "/endless", .query = secret, .largestBody = 100'000}, HttpFailure::TooLarge},
      {{.method = "PUT", .address = "/x", .query = secret, .body = HttpFileRange{"/none"}},
       HttpFailure::LocalFile},
  };
  // failureOf takes a copy of the request, so the address is still there for the check of the
  // text.
  for (const auto& [request, kind] : cases) {
    QString text;
    EXPECT_EQ(failureOf(client, request, &text), kind) << text.toStdString();
    EXPECT_TRUE(text.contains(request.address)) << text.toStdString();
    EXPECT_FALSE(text.contains("s3cret")) << text.toStdString();
  }
  server.stop();
  EXPECT_EQ(failureOf(client, {.address = "/a"}), HttpFailure::Unreachable);
}

TEST(HttpClient, ACancelledRequestEndsAtOnce) {
  HttpScript server;
  server.on("GET /slow", {.delay = -1});
  HttpClient client(server.url());
  CancellationSource source;
  auto asked = client.send({.address = "/slow", .cancellation = source.token()});
  // Waits until the server has the request, so that the cancellation meets one that is under way.
  ASSERT_TRUE(waitFor([&] { return server.requests().size() == 1; }));
  source.cancel();
  EXPECT_THROW(resultOf(std::move(asked)), Cancelled);
  // The token is cancelled already, so this request must fail before it reaches the server, whose
  // count stays at 1.
  EXPECT_THROW(ask(client, {.address = "/slow", .cancellation = source.token()}), Cancelled);
  EXPECT_EQ(server.requests().size(), 1);
}
