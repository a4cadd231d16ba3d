/*
 * Runs the dictation of a text field against a scripted microphone and a real WebSocket server on
 * this machine, so that the test holds both ends. Sound goes from the microphone's events to the
 * server, and words come back as JSON text messages. begin() has to come before say(), since it
 * accepts the connection that say() writes to. What crosses the socket arrives through the event
 * loop, so the tests wait for a state instead of expecting it at once.
 */
#include "app/views/assistant/composer/composer_dictation.h"

#include <gtest/gtest.h>

#include <QWebSocket>
#include <QWebSocketServer>

#include "core/wire/dictation.h"
#include "testing/print_text.h"
#include "testing/wait_for.h"
#include "ui_kit/views/toasts/orvo_toast.h"

namespace {

struct OpenMicrophone : Microphone {
  Events events;
  bool isThere = true;
  // Weak, so that it expires as soon as the dictation lets go of the recording.
  std::weak_ptr<void> recording;

  Task<std::shared_ptr<void>> record(Events to) override {
    events = to;
    // Null stands for a missing microphone; the int is only something to own.
    const std::shared_ptr<void> made = isThere ? std::make_shared<int>() : nullptr;
    recording = made;
    co_return made;
  }
};

/// A field into which somebody speaks, and a back end that hears what the test wants.
struct ComposerDictationTest : testing::Test {
  OpenMicrophone microphone;
  QWebSocketServer backend{QString(), QWebSocketServer::NonSecureMode};
  std::unique_ptr<QWebSocket> heard;
  QByteArray sound;
  // Declared before `dictation` and so destroyed after it: the replaced services stay in place
  // until the dictation is gone.
  std::shared_ptr<void> services;
  ComposerDictation dictation;

  void SetUp() override {
    ASSERT_TRUE(backend.listen(QHostAddress::LocalHost));
    services = ComposerDictation::listenWith(
        {.microphone = microphone,
         .backend = [this] { return QUrl(QStringLiteral("http://127.0.0.1:%1").arg(backend.serverPort())); },
         .accessToken = []() -> Task<QString> { co_return "token"; }});
    // Plays the part of the view. The text comes back through setText(), which must not take it
    // for typing.
    QObject::connect(&dictation, &ComposerDictation::dictated,
                     [this](const QString& text) { dictation.setText(text); });
  }
  void begin() {
    dictation.start();
    ASSERT_TRUE(waitFor([&] { return backend.hasPendingConnections(); }));
    heard.reset(backend.nextPendingConnection());
    QObject::connect(heard.get(), &QWebSocket::binaryMessageReceived,
                     [this](const QByteArray& frame) { sound += frame; });
    ASSERT_TRUE(waitFor([&] { return dictation.isListening(); }));
  }
  void say(const QString& words, bool isFinal = false) {
    heard->sendTextMessage(QString::fromUtf8(toJsonText(DictatedWords{words, isFinal}.toJson())));
  }
  bool reads(const QString& text) {
    return waitFor([&] { return dictation.text() == text; });
  }
};

}  // namespace

TEST_F(ComposerDictationTest, WritesWhatIsSaid) {
  // The blank in the field already serves as the gap, so " " and "cut the" give one blank, not
  // two.
  dictation.setText(" ");
  begin();
  microphone.events.heard("sound");
  EXPECT_TRUE(waitFor([&] { return sound == "sound"; }));
  say("cut the");
  EXPECT_TRUE(reads(" cut the"));
  dictation.stop();
  // stop() gives the microphone back within the call, while the connection stays for the last
  // words.
  EXPECT_TRUE(microphone.recording.expired());
  // Takes the place of "cut the" instead of following it.
  say("cut the intro", true);
  EXPECT_TRUE(reads(" cut the intro"));
  EXPECT_EQ(joinedWithWords("cut", "it"), "cut it");
}

TEST_F(ComposerDictationTest, KeepsWhatWasTypedMeanwhile) {
  begin();
  say("cut");
  ASSERT_TRUE(reads("cut"));
  // Differs from the dictated "cut", so listening ends within this call.
  dictation.setText("cut it");  // Typed.
  EXPECT_FALSE(dictation.isListening());
  say("cut the intro", true);
  // After this no words can come any more, which makes the comparison below final.
  EXPECT_TRUE(waitFor([&] { return heard->state() != QAbstractSocket::ConnectedState; }));
  EXPECT_EQ(dictation.text(), "cut it");
}

TEST_F(ComposerDictationTest, SaysWhyTheBackEndRefusesIt) {
  begin();
  heard->close(QWebSocketProtocol::CloseCodePolicyViolated, "You already dictate elsewhere.");
  EXPECT_TRUE(waitFor([&] { return !dictation.isListening(); }));
  const auto notices = OrvoToast::instance().rows();
  ASSERT_EQ(notices.size(), 1);
  EXPECT_EQ(notices.front().message, "You already dictate elsewhere.");
  // The toasts are shared by the whole process; left there, this one would be counted by the next
  // test.
  OrvoToast::reset();
}

TEST_F(ComposerDictationTest, IsNotOfferedWithoutAMicrophone) {
  microphone.isThere = false;
  EXPECT_TRUE(dictation.isAvailable());
  dictation.start();
  EXPECT_TRUE(waitFor([&] { return !dictation.isAvailable(); }));
  EXPECT_FALSE(dictation.isListening());
  ASSERT_EQ(OrvoToast::instance().rows().size(), 1);
  EXPECT_EQ(OrvoToast::instance().rows().front().message, "No microphone was found.");
  OrvoToast::reset();
}
