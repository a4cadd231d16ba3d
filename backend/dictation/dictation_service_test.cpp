/*
 * Runs a server with only the dictation service and talks to it through web sockets on this
 * machine. The fixture's dictate() returns once the handshake is through, so a test can send right
 * after it. Handlers that gather answers are connected before that, and the tests then wait for an
 * answer marked as final.
 */
#include "backend/dictation/dictation_service.h"

#include <gtest/gtest.h>

#include <QWebSocket>

#include "backend/server/backend_server.h"
#include "backend/testing/any_user.h"
#include "backend/testing/real_speech.h"
#include "core/wire/dictation.h"
#include "testing/print_text.h"
#include "testing/temporary_folder.h"
#include "testing/wait_for.h"

namespace {

std::vector<std::unique_ptr<BackendService>> dictationAlone(BackendContext& context) {
  context.tokens = std::make_shared<AnyUser>();
  std::vector<std::unique_ptr<BackendService>> services;
  services.push_back(std::make_unique<DictationService>());
  return services;
}

struct Dictating : testing::Test {
  TemporaryFolder folder;
  BackendServer server{folder.path("data"), 0, dictationAlone};

  void dictate(QWebSocket& socket, const char* user) {
    QNetworkRequest request(
        QUrl(QStringLiteral("ws://127.0.0.1:%1%2").arg(server.port()).arg(QLatin1String(kDictationPath))));
    request.setRawHeader("Authorization", QByteArray("Bearer ") + user);
    bool isConnected = false;
    const auto connection =
        QObject::connect(&socket, &QWebSocket::connected, &socket, [&] { isConnected = true; });
    socket.open(request);
    EXPECT_TRUE(waitFor([&] { return isConnected; }));
    // The handler writes to a local variable by reference, so it must not outlive this function.
    QObject::disconnect(connection);
  }
};

TEST_F(Dictating, LetsEachAccountDictateThreeTimesAtOnce) {
  QWebSocket sockets[5];
  for (int i = 0; i < 3; i++) dictate(sockets[i], "ann");
  // The fourth one connects as well: the service refuses it only after the handshake, by closing
  // it with a reason.
  dictate(sockets[3], "ann");
  ASSERT_TRUE(waitFor([&] { return !sockets[3].isValid(); }));
  EXPECT_TRUE(sockets[3].closeReason().contains("three")) << sockets[3].closeReason().toStdString();
  dictate(sockets[4], "ben");
  sockets[0].close();
  // Ann gets a place back only when a socket of hers has closed, so the next one has to wait for
  // this.
  ASSERT_TRUE(waitFor([&] { return sockets[0].state() == QAbstractSocket::UnconnectedState; }));
  QWebSocket next;
  QList<DictatedWords> heard;
  QObject::connect(&next, &QWebSocket::textMessageReceived, &next, [&](const QString& frame) {
    heard << DictatedWords::fromJson(parseJson(frame.toUtf8()));
  });
  dictate(next, "ann");
  // A stop without any sound still brings a final answer, which shows that this socket was given a
  // session and not turned away.
  next.sendTextMessage(QString::fromUtf8(toJsonText(DictationStop().toJson())));
  EXPECT_TRUE(waitFor([&] { return !heard.isEmpty() && heard.last().isFinal; }, 60'000));
}

TEST_F(Dictating, WritesDownWhatIsDictated) {
  QWebSocket socket;
  QList<DictatedWords> heard;
  QObject::connect(&socket, &QWebSocket::textMessageReceived, &socket, [&](const QString& frame) {
    heard << DictatedWords::fromJson(parseJson(frame.toUtf8()));
  });
  dictate(socket, "ann");
  const RecordedSpeech sound = sentencesOf("librivox").at(1);
  // Frames of 1600 samples, or 3200 bytes, and a shorter last one: 4000 samples go out as 1600,
  // 1600 and 800.
  for (size_t at = 0; at < sound.size(); at += 1600)
    socket.sendBinaryMessage(QByteArray(reinterpret_cast<const char*>(sound.data() + at),
                                        qsizetype(std::min<size_t>(1600, sound.size() - at) * 2)));
  // This must neither end the dictation nor count as its stop.
  socket.sendTextMessage("nonsense");
  socket.sendTextMessage(QString::fromUtf8(toJsonText(DictationStop().toJson())));
  ASSERT_TRUE(waitFor([&] { return !heard.isEmpty() && heard.last().isFinal; }, 60'000));
  // At least one answer came before the final one.
  EXPECT_GT(heard.size(), 1);
  EXPECT_GT(heard.last().words.split(' ').size(), 3) << heard.last().words.toStdString();
  EXPECT_TRUE(waitFor([&] { return !socket.isValid(); }));
}

}  // namespace
