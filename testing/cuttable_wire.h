#pragma once

#include <QHostAddress>
#include <QPointer>
#include <QTcpServer>
#include <QTcpSocket>
#include <optional>
#include <stdexcept>

/// The way from a program to a back end on this computer, for tests that cut it while something goes over it.
///
///   CuttableWire wire(port, backend.port());
///   wire.cutAfterSending(100'000);
class CuttableWire {
 public:
  /// Whoever connects to `port`, 0 for a free one, reaches the server behind it. One that starts later is
  /// told by leadTo().
  explicit CuttableWire(int port, int server = 0) : server_(server) {
    QObject::connect(&listener_, &QTcpServer::newConnection, &listener_, [this] {
      while (QTcpSocket* client = listener_.nextPendingConnection()) connect(client);
    });
    if (!listener_.listen(QHostAddress::LocalHost, quint16(port)))
      throw std::runtime_error("the port is taken");
  }

  void leadTo(int server) { server_ = server; }
  int port() const { return listener_.serverPort(); }

  /// Every connection breaks once the program has sent so many more bytes, and none is made until mend().
  void cutAfterSending(qint64 bytes) { mayGoUp_ = bytes; }
  void cutAfterReceiving(qint64 bytes) { mayComeDown_ = bytes; }
  /// At once.
  void cut() {
    isCut_ = true;
    mayGoUp_.reset();
    mayComeDown_.reset();
    for (QTcpSocket* client : listener_.findChildren<QTcpSocket*>(Qt::FindDirectChildrenOnly))
      client->abort();
  }
  bool isCut() const { return isCut_; }
  /// The server still hears who connects from now on, but its answers never arrive.
  void hang() { hangs_ = true; }
  void mend() { isCut_ = hangs_ = false; }
  /// Bytes that reached the program so far.
  qint64 received() const { return received_; }

 private:
  void connect(QTcpSocket* client) {
    if (isCut_) return client->abort();
    auto* server = new QTcpSocket(client);
    server->connectToHost(QHostAddress::LocalHost, quint16(server_));
    pass(client, server, mayGoUp_, nullptr);
    if (!hangs_) pass(server, client, mayComeDown_, &received_);
    QObject::connect(client, &QTcpSocket::disconnected, client, &QObject::deleteLater);
  }
  void pass(QTcpSocket* from, QTcpSocket* to, std::optional<qint64>& left, qint64* count) {
    const auto forward = [=, &left, this] {
      if (isCut_) return;
      const QByteArray bytes = from->readAll();
      if (count) *count += bytes.size();
      if (left) *left -= bytes.size();
      if (left.value_or(0) < 0) return cut();
      to->write(bytes);
    };
    QObject::connect(from, &QTcpSocket::readyRead, to, forward);
    QObject::connect(from, &QTcpSocket::disconnected, to, [=] {
      forward();
      to->disconnectFromHost();
    });
  }
  QTcpServer listener_;
  int server_;
  std::optional<qint64> mayGoUp_, mayComeDown_;
  qint64 received_ = 0;
  bool isCut_ = false;
  bool hangs_ = false;
};
