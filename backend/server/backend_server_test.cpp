/*
 * Runs a real BackendServer on a free loopback port and talks to it with HTTP clients, raw sockets
 * and web sockets. One service and one token verifier, both made up here, stand in for the real
 * ones: whoAmI() puts the verifier into the context and returns the service. The tests cover who
 * gets an answer, what is refused before its body is read, how long slow senders are borne, and
 * how web sockets open and close.
 */
#include "backend/server/backend_server.h"

#include <gtest/gtest.h>

#include <QSignalSpy>
#include <QTcpSocket>
#include <QTimer>
#include <QWebSocket>

#include "core/values/json.h"
#include "testing/temporary_folder.h"
#include "testing/wait_for.h"

namespace {

/// The password of "older" is replaced right after it was looked at.
struct OneUser : TokenVerifier {
  std::optional<Caller> verify(const QString& token) const override {
    // Gives password number 1 where isStillSignedIn() wants 2, so this token passes verify() and
    // fails the later check.
    if (token == "older") return Caller{"ada", {}, {}, 1};
    return token == "good" ? std::optional(Caller{"ada", {}, {}, 2}) : std::nullopt;
  }
  bool isKnown(const QString& userId) const override { return userId == "ada"; }
  bool isStillSignedIn(const Caller& caller) const override { return caller.passwordNumber == 2; }
};

struct WhoAmI : BackendService {
  explicit WhoAmI(BackendContext& context) : context(context) {}
  void addRoutes(httplib::Server& server) override {
    server.Get("/who", [this](const httplib::Request& request, httplib::Response& response) {
      // Without a caller nothing is written here; the 401 that the first test expects has to come
      // from authorize().
      if (const auto caller = context.authorize(request, response))
        response.set_content(caller->userId.toStdString(), "text/plain");
    });
  }
  void addWebSockets(WebSocketRoutes& routes) override {
    routes["/greet"] = [](QWebSocket& socket, const Caller& caller) {
      // The socket is also the connection's context, so the connection ends with it and the
      // captured reference can't outlive it. The caller is copied because the lambda runs long
      // after the route has returned.
      QObject::connect(
          &socket, &QWebSocket::textMessageReceived, &socket, [&socket, caller](const QString& text) {
            socket.sendTextMessage(text + ", " + caller.userId + " " + socket.requestUrl().query());
          });
    };
  }
  BackendContext& context;
};

std::vector<std::unique_ptr<BackendService>> whoAmI(BackendContext& context) {
  // The verifier is set while the server's constructor runs, before it listens, so no request
  // meets a context without one.
  context.tokens = std::make_shared<OneUser>();
  std::vector<std::unique_ptr<BackendService>> services;
  services.push_back(std::make_unique<WhoAmI>(context));
  return services;
}

}  // namespace

TEST(BackendServer, AnswersOnlyWhoHasAValidTokenAndEndsInOrder) {
  TemporaryFolder folder;
  BackendServer server(folder.path("data"), 0, whoAmI);
  httplib::Client client("127.0.0.1", server.port());
  EXPECT_EQ(client.Get("/health")->status, 200);
  // The last case is the valid token without "Bearer ", which must not pass either.
  for (const auto& [header, status] : {std::pair{"Bearer good", 200}, {"Bearer bad", 401}, {"good", 401}})
    EXPECT_EQ(client.Get("/who", {{"Authorization", header}})->status, status) << header;
  // Uses another folder, so that only the port can be what the two servers quarrel over.
  EXPECT_THROW(BackendServer(folder.path("other"), server.port(),
                             [](auto&) { return std::vector<std::unique_ptr<BackendService>>(); }),
               BackendStartError);
  server.stop();
  EXPECT_FALSE(client.Get("/health"));
}

TEST(BackendServer, RefusesWhatNoClientSendsBeforeItReadsIt) {
  TemporaryFolder folder;
  // Opens the existing folder to group and others, so the check after the start shows that the
  // server narrows the rights of a folder it didn't create.
  ASSERT_TRUE(QFile::setPermissions(folder.path(), QFile::Permissions(0x7755)));
  BackendServer server(folder.path(), 0, whoAmI);
  EXPECT_FALSE(QFile::permissions(folder.path()) & (QFile::ReadGroup | QFile::ReadOther));

  const std::string own = server.context().address.toStdString(), other = "http://evil.example";
  // No route exists for /nowhere, so 404 means that a request passed all checks. Without a token
  // 60,000 bytes pass and 100,000 give 401; with one 100,000 pass and 20,000,000 give 413. The
  // limits lie somewhere between these sizes.
  const struct {
    httplib::Headers headers;
    size_t size;
    int status;
  } cases[] = {{{{"Origin", own}}, 60'000, 404},
               {{{"Origin", other}}, 0, 403},
               {{{"Origin", "null"}}, 0, 403},
               {{{"Host", "evil.example:" + std::to_string(server.port())}}, 0, 403},
               {{}, 100'000, 401},
               {{{"Authorization", "Bearer good"}}, 100'000, 404},
               {{{"Authorization", "Bearer good"}}, 20'000'000, 413},
               {{{"Content-Encoding", "gzip"}}, 10, 415}};
  for (const auto& [headers, size, status] : cases) {
    const auto answer = httplib::Client("127.0.0.1", server.port())
                            .Post("/nowhere", headers, std::string(size, ' '), "text/plain");
    // The refusal has to reach the client although the server hasn't taken in the body it is still
    // sending.
    ASSERT_TRUE(answer);
    EXPECT_EQ(answer->status, status) << (headers.empty() ? "" : headers.begin()->second) << " " << size;
  }
  httplib::Client client("127.0.0.1", server.port());
  // Each header stays below the 16,384 bytes allowed for a head, but together they come to more
  // than 24,000.
  const httplib::Headers tooMany{
      {"Cookie", std::string(8000, 'a')}, {"X", std::string(8000, 'a')}, {"Y", std::string(8000, 'a')}};
  EXPECT_EQ(client.Get("/health", tooMany)->status, 431);
  // The body has 15 bytes, so each of these ranges reaches past its end. The whole body is
  // expected, not a part or an error.
  for (const char* range : {"bytes=0-99999", "bytes=99999-", "bytes=-99999", "bytes=0-1,3-99999"})
    EXPECT_EQ(client.Get("/health", {{"Range", range}})->body, R"({"status":"ok"})") << range;
}

TEST(BackendServer, WaitsLongOnlyForWhomItKnows) {
  TemporaryFolder folder;
  BackendServer server(folder.path("data"), 0, whoAmI);
  QTcpSocket stranger, known;
  QTimer bytes;
  for (QTcpSocket* const socket : {&known, &stranger}) {
    socket->connectToHost("127.0.0.1", quint16(server.port()));
    // The Host line is left open here; the next write ends it and adds the token for one of the
    // two.
    socket->write("POST /nowhere HTTP/1.1\r\nContent-Length: 60000\r\nHost: " +
                  QUrl(server.context().address).authority().toUtf8());
    socket->write(socket == &known ? "\r\nAuthorization: Bearer good\r\n\r\n" : "\r\n\r\n");
    // At one byte every 50 ms the 60,000 bytes would take 50 minutes, so neither body is complete
    // during the test. The steady trickle also keeps a timeout for single reads from striking,
    // which leaves only the limit on the whole request.
    bytes.callOnTimeout(socket, [socket] { socket->write("a"); });
  }
  bytes.start(50);
  EXPECT_TRUE(waitFor([&] { return stranger.state() == QAbstractSocket::UnconnectedState; }, 60'000));
  // This socket connected before the stranger, so it has outlasted the stranger's limit.
  EXPECT_EQ(known.state(), QAbstractSocket::ConnectedState);
}

TEST(BackendServer, AWebSocketOnTheSamePortKnowsItsCallerAndIsClosedAtTheEnd) {
  TemporaryFolder folder;
  BackendServer server(folder.path("data"), 0, whoAmI);
  const auto opens = [&](QWebSocket& socket, const char* path, const char* authorization) {
    QNetworkRequest request(QUrl(QString("ws://127.0.0.1:%1%2").arg(server.port()).arg(path)));
    request.setRawHeader("Authorization", authorization);
    socket.open(request);
    // Waits for either outcome, since a refused handshake ends unconnected without ever having
    // been connected.
    EXPECT_TRUE(waitFor([&] {
      return socket.state() == QAbstractSocket::ConnectedState ||
             socket.state() == QAbstractSocket::UnconnectedState;
    }));
    return socket.isValid();
  };
  // The argument of "foreign" is its Origin, which has to be refused even with a good token.
  QWebSocket stranger, lost, foreign("http://evil.example"), socket, older;
  EXPECT_FALSE(opens(stranger, "/greet", "Bearer bad"));
  EXPECT_FALSE(opens(foreign, "/greet", "Bearer good"));
  EXPECT_FALSE(opens(lost, "/nowhere", "Bearer good"));
  ASSERT_TRUE(opens(socket, "/greet?from=test", "Bearer good"));
  // The handshake succeeds here; the close with a policy code comes afterwards.
  ASSERT_TRUE(opens(older, "/greet", "Bearer older"));
  EXPECT_TRUE(waitFor([&] { return older.closeCode() == QWebSocketProtocol::CloseCodePolicyViolated; }));

  // Both spies are set up before anything is sent or stopped, as they miss signals from before
  // they existed.
  QSignalSpy heard(&socket, &QWebSocket::textMessageReceived), closed(&socket, &QWebSocket::disconnected);
  socket.sendTextMessage("Hello");
  ASSERT_TRUE(heard.wait());
  EXPECT_EQ(heard[0][0].toString(), "Hello, ada from=test");
  server.stop();
  ASSERT_TRUE(closed.wait());
  EXPECT_EQ(socket.closeCode(), QWebSocketProtocol::CloseCodeGoingAway);
}
