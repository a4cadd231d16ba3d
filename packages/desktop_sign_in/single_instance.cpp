/*
 * A lock file decides which process is the first, and a local socket carries the arguments of
 * later starts to it. claim() alternates between trying the lock and handOver() until one succeeds
 * or the time is up. In the first process receive() reads one list from each connection, answers
 * with a byte and turns the list into events, which needs a running event loop there.
 */
#include "packages/desktop_sign_in/single_instance.h"

#include <QDataStream>
#include <QElapsedTimer>
#include <QLocalSocket>
#include <QStandardPaths>

#include "core/reports/logger.h"

namespace {

constexpr qint64 longestMessage = 1 << 20;
constexpr qint64 longestEnd = 15'000;

QString socketName(const QString& name) {
#ifdef Q_OS_WIN
  return name + QLatin1Char('-') + qEnvironmentVariable("USERNAME");
#else
  return QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation) + QLatin1Char('/') + name;
#endif
}

QString lockName(const QString& name) {
#ifdef Q_OS_WIN
  const auto folder = QStandardPaths::TempLocation;
#else
  const auto folder = QStandardPaths::RuntimeLocation;
#endif
  return QStandardPaths::writableLocation(folder) + QLatin1Char('/') + name + QStringLiteral(".lock");
}

}  // namespace

SingleInstance::SingleInstance(QString name) : name_(socketName(name)), lock_(lockName(name)) {
  lock_.setStaleLockTime(0);  // However long it runs. The lock of a process that is gone doesn't count.
  server_.setSocketOptions(QLocalServer::UserAccessOption);
  QObject::connect(&server_, &QLocalServer::newConnection, &server_, [this] { receive(); });
}

bool SingleInstance::claim(const QStringList& arguments) {
  QElapsedTimer waited;
  waited.start();
  // Any error but LockFailedError, such as a missing permission, ends the loop, since nobody is
  // then known to hold the lock; the program starts all the same.
  while (!lock_.tryLock(100) && lock_.error() == QLockFile::LockFailedError) {
    if (handOver(arguments)) return false;
    if (waited.elapsed() > longestEnd) break;
  }
  QLocalServer::removeServer(name_);  // Left behind by a crash.
  if (!server_.listen(name_))
    AppLogger::warning(QStringLiteral("SingleInstance: later starts can't be heard"), server_.errorString());
  return true;
}

// False means that the lock is worth another try: no connection within a second, or one that
// closed without an answer. Silence for 15 s on an open connection still counts as handed over.
bool SingleInstance::handOver(const QStringList& arguments) const {
  QLocalSocket first;
  first.connectToServer(name_);
  if (!first.waitForConnected(1000)) return false;
  QDataStream stream(&first);
  stream << arguments;
  // One that was killed takes connections until the system has cleared it away, but never answers.
  return first.waitForReadyRead(longestEnd) || first.state() == QLocalSocket::ConnectedState;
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
      // An incomplete list is rolled back, and the next readyRead reads it from its start.
      if (!stream.commitTransaction()) return;
      socket->write("\n");  // It has arrived.
      socket->disconnectFromServer();
      if (arguments.isEmpty()) activated_.emit();
      for (const QString& argument : arguments) opened_.emit(argument);
    };
    QObject::connect(socket, &QLocalSocket::readyRead, socket, read);
    // Data that came before readyRead was connected gives no signal of its own.
    if (socket->bytesAvailable() > 0) read();
  }
}
