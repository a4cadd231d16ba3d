#include "packages/desktop_sign_in/single_instance.h"

#include <QDataStream>
#include <QLocalSocket>
#include <QStandardPaths>

#include "core/logger.h"

namespace {

constexpr qint64 longestMessage = 1 << 20;

QString socketName(const QString& name) {
#ifdef Q_OS_WIN
  return name + QLatin1Char('-') + qEnvironmentVariable("USERNAME");
#else
  return QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation) + QLatin1Char('/') + name;
#endif
}

}  // namespace

SingleInstance::SingleInstance(QString name) : name_(socketName(name)) {
  server_.setSocketOptions(QLocalServer::UserAccessOption);
  QObject::connect(&server_, &QLocalServer::newConnection, &server_, [this] { receive(); });
}

bool SingleInstance::claim(const QStringList& arguments) {
  QLocalSocket first;
  first.connectToServer(name_);
  if (first.waitForConnected(1000)) {
    QDataStream stream(&first);
    stream << arguments;
    first.waitForBytesWritten(3000);
    first.disconnectFromServer();
    if (first.state() != QLocalSocket::UnconnectedState) first.waitForDisconnected(1000);
    return false;
  }
  QLocalServer::removeServer(name_);  // Left behind by a crash.
  if (!server_.listen(name_))
    AppLogger::warning(QStringLiteral("SingleInstance: later starts can't be heard"), server_.errorString());
  return true;
}

void SingleInstance::receive() {
  while (QLocalSocket* socket = server_.nextPendingConnection()) {
    QObject::connect(socket, &QLocalSocket::disconnected, socket, &QObject::deleteLater);
    const auto read = [this, socket] {
      if (socket->bytesAvailable() > longestMessage) return socket->abort();
      QDataStream stream(socket);
      stream.startTransaction();
      QStringList arguments;
      stream >> arguments;
      if (!stream.commitTransaction()) return;
      socket->disconnectFromServer();
      if (arguments.isEmpty()) activated_.emit();
      for (const QString& argument : arguments) opened_.emit(argument);
    };
    QObject::connect(socket, &QLocalSocket::readyRead, socket, read);
    if (socket->bytesAvailable() > 0) read();
  }
}
