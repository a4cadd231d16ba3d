/*
 * Streams microphone sound over a web socket and reports the words that come back. listen() starts
 * the recording first and asks for the access token after that, keeping early sound until a
 * RunningDictation exists to take it. That object holds sound until the socket is connected, then
 * sends it on as it comes. finish() ends the recording and asks the server to stop, but leaves the
 * socket open for the last words. isDone_ lets either done or failed be reported, and only once.
 */
#include "app/services/dictation/dictation_service.h"

#include <QNetworkRequest>
#include <QWebSocket>

#include "core/http/web_socket_address.h"
#include "core/wire/dictation.h"

namespace {

/// Half a minute, while there is no connection yet.
constexpr qsizetype kMostWaiting = qsizetype(kDictationRate) * 2 * 30;

class RunningDictation : public DictationService::Dictation {
 public:
  RunningDictation(const QUrl& address, const QString& token, DictationService::Events events)
      : events_(std::move(events)) {
    // Sound that waited goes before the stop, which must be the last message. finish() may have
    // been called before there was a connection, and then leaves the stop to this handler.
    QObject::connect(socket_, &QWebSocket::connected, socket_, [this] {
      if (!waiting_.isEmpty()) socket_->sendBinaryMessage(std::exchange(waiting_, {}));
      if (isFinished_) sendStop();
    });
    QObject::connect(socket_, &QWebSocket::textMessageReceived, socket_,
                     [this](const QString& text) { receive(text); });
    QObject::connect(socket_, &QWebSocket::disconnected, socket_, [this] { end(); });
    // A failed connection can raise both error and disconnected. end() reports only the first.
    QObject::connect(socket_, qOverload<QAbstractSocket::SocketError>(&QWebSocket::error), socket_,
                     [this] { end(); });
    QNetworkRequest request(address);
    request.setRawHeader("Authorization", "Bearer " + token.toUtf8());
    socket_->open(request);
  }
  ~RunningDictation() override {
    // Signals are cut off before the socket is closed. Otherwise closing could call end() on an
    // object that is being destroyed.
    socket_->disconnect();
    socket_->close();
    socket_->deleteLater();  // It may be what ends this.
  }

  void hold(std::shared_ptr<void> recording) { recording_ = std::move(recording); }
  // After finish() late sound is ignored, since nothing may follow the stop.
  void hear(const QByteArray& sound) {
    if (isFinished_) return;
    if (socket_->isValid())
      socket_->sendBinaryMessage(sound);
    else if (waiting_.size() + sound.size() <= kMostWaiting)
      waiting_ += sound;
  }
  // Can be called twice: the second call does nothing. Letting go of the recording stops the
  // microphone's use here, while words still on their way are received.
  void finish() override {
    if (std::exchange(isFinished_, true)) return;
    recording_.reset();
    if (socket_->isValid()) sendStop();
  }
  void lose() { end(); }

 private:
  void sendStop() { socket_->sendTextMessage(QString::fromUtf8(toJsonText(DictationStop().toJson()))); }
  void receive(const QString& text) {
    DictatedWords words;
    try {
      words = DictatedWords::fromJson(parseJson(text.toUtf8()));
    } catch (const JsonError&) {
      // A message that can't be read is skipped, and the dictation goes on.
      return;
    }
    // Set before the callbacks, so that the server's closing after the final words isn't reported
    // as a failure.
    if (words.isFinal) isDone_ = true;
    const auto events = events_;  // This may be gone behind each.
    events.heard(words.words);
    if (words.isFinal) events.done();
  }
  // Also silent after the final words. The server's own reason is passed on only when it closed
  // with the policy code; any other end, or an empty reason, gives the general text.
  void end() {
    if (std::exchange(isDone_, true)) return;
    recording_.reset();
    // A copy, because the callback may destroy this object and its events_ with it.
    const auto events = events_;
    const bool isRefused = socket_->closeCode() == QWebSocketProtocol::CloseCodePolicyViolated;
    const QString reason = isRefused ? socket_->closeReason() : QString();
    events.failed(reason.isEmpty() ? QStringLiteral("Dictation isn't available right now.") : reason);
  }

  const DictationService::Events events_;
  QWebSocket* const socket_ = new QWebSocket;
  std::shared_ptr<void> recording_;
  QByteArray waiting_;
  bool isFinished_ = false, isDone_ = false;
};

}  // namespace

Task<std::unique_ptr<DictationService::Dictation>> DictationService::listen(Events events) {
  // A copy, since the service may be gone when a co_await below returns.
  const Services services = services_;
  // The recording's callbacks exist before the dictation does. They share this pointer, which
  // stays null until there is one.
  const auto running = std::make_shared<RunningDictation*>(nullptr);
  const auto early = std::make_shared<QByteArray>();
  const auto recording = co_await services.microphone.record({.heard =
                                                                  [running, early](const QByteArray& sound) {
                                                                    if (*running)
                                                                      (*running)->hear(sound);
                                                                    else if (early->size() < kMostWaiting)
                                                                      *early += sound;
                                                                  },
                                                              .lost =
                                                                  [running] {
                                                                    if (*running) (*running)->lose();
                                                                  }});
  // Without a recording the caller gets null, and no token is asked for.
  if (!recording) co_return std::unique_ptr<Dictation>();
  const QString token = co_await services.accessToken();
  auto dictation = std::make_unique<RunningDictation>(
      webSocketAddress(services.backend(), QString::fromLatin1(kDictationPath)), token, events);
  *running = dictation.get();  // The recording ends before the dictation.
  // Handed over with no co_await after the pointer is set, so that it stands before sound that
  // comes later.
  dictation->hear(*early);
  dictation->hold(recording);
  co_return std::unique_ptr<Dictation>(std::move(dictation));
}
