/*
 * Passes text between a web socket and three callbacks, as UTF-8 bytes on the caller's side. The
 * constructor connects the signals before it opens the socket, so that no event of the opening is
 * missed, and the destructor cuts them before it closes.
 */
#include "app/state/assistant/connection/assistant_wire.h"

#include <QNetworkRequest>
#include <QWebSocket>
#include <stdexcept>

namespace {

// 4 × 1,048,576 = 4,194,304 bytes, for a single frame and for a whole message put together from
// several.
constexpr quint64 kLargestFrame = 4 << 20;

class NetworkWire : public AssistantWire {
 public:
  NetworkWire(const QUrl& address, const QString& token, Events events) : socket_(new QWebSocket) {
    socket_->setMaxAllowedIncomingMessageSize(kLargestFrame);
    socket_->setMaxAllowedIncomingFrameSize(kLargestFrame);
    // The functions are copies: a call may end with the end of this wire.
    QObject::connect(socket_, &QWebSocket::connected, socket_, events.opened);
    QObject::connect(socket_, &QWebSocket::textMessageReceived, socket_,
                     [received = events.received](const QString& text) { received(text.toUtf8()); });
    QObject::connect(socket_, &QWebSocket::disconnected, socket_, [socket = socket_, ended = events.ended] {
      // The reason given at closing comes first; the socket's own error text stands in when there
      // is none.
      ended(socket->closeReason().isEmpty() ? socket->errorString() : socket->closeReason());
    });
    // One that never opened may not report that it is disconnected.
    QObject::connect(socket_, qOverload<QAbstractSocket::SocketError>(&QWebSocket::error), socket_,
                     [socket = socket_, ended = events.ended] { ended(socket->errorString()); });
    QNetworkRequest request(address);
    request.setRawHeader("Authorization", "Bearer " + token.toUtf8());
    socket_->open(request);
  }
  ~NetworkWire() override {
    // Cut first, or close() could still call ended for a wire that is going. The socket is deleted
    // later because one of its own signals may be what ends this wire.
    socket_->disconnect();
    socket_->close();
    socket_->deleteLater();
  }
  void send(const QByteArray& text) override {
    if (!socket_->isValid()) throw std::runtime_error("The connection is lost");
    socket_->sendTextMessage(QString::fromUtf8(text));
  }

 private:
  QWebSocket* socket_;
};

}  // namespace

std::unique_ptr<AssistantWire> openAssistantWire(QUrl address, QString token, AssistantWire::Events events) {
  return std::make_unique<NetworkWire>(address, token, std::move(events));
}
