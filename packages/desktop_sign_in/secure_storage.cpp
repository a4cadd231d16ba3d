#include "packages/desktop_sign_in/secure_storage.h"

#include <qt6keychain/keychain.h>

Task<std::optional<QByteArray>> MemoryStorage::read(QString key) {
  const auto found = values_.constFind(key);
  co_return found == values_.cend() ? std::nullopt : std::optional(*found);
}

Task<> MemoryStorage::write(QString key, QByteArray value) {
  values_[key] = value;
  co_return;
}

Task<> MemoryStorage::remove(QString key) {
  values_.remove(key);
  co_return;
}

namespace {

enum class KeychainOutcome { Done, NoEntry, NoKeychain, Refused };

/// Jobs delete themselves once they have ended.
Task<KeychainOutcome> run(QKeychain::Job* job) {
  SharedResult<KeychainOutcome> over;
  QObject::connect(job, &QKeychain::Job::finished, job, [over](QKeychain::Job* ended) {
    switch (ended->error()) {
      case QKeychain::NoError:
        return over.set(KeychainOutcome::Done);
      case QKeychain::EntryNotFound:
        return over.set(KeychainOutcome::NoEntry);
      case QKeychain::NoBackendAvailable:
      case QKeychain::NotImplemented:
#ifndef Q_OS_WIN
      case QKeychain::OtherError:    // What a missing secret service gives.
      case QKeychain::AccessDenied:  // The user didn't unlock theirs, and must be able to go on.
#endif
        return over.set(KeychainOutcome::NoKeychain);
      default:
        return over.set(KeychainOutcome::Refused);
    }
  });
  job->start();
  co_return co_await over;
}

}  // namespace

SystemStorage::SystemStorage(QString service, std::function<void()> unavailable)
    : service_(std::move(service)), unavailable_(std::move(unavailable)) {}

void SystemStorage::giveUp() {
  if (memory_) return;
  memory_ = std::make_unique<MemoryStorage>();
  if (unavailable_) unavailable_();
}

Task<std::optional<QByteArray>> SystemStorage::read(QString key) {
  if (!memory_) {
    auto* job = new QKeychain::ReadPasswordJob(service_);
    job->setKey(key);
    QByteArray value;
    QObject::connect(job, &QKeychain::Job::finished, job, [job, &value] { value = job->binaryData(); });
    const KeychainOutcome outcome = co_await run(job);
    if (outcome == KeychainOutcome::Done) co_return value;
    if (outcome == KeychainOutcome::NoEntry) co_return std::nullopt;
    if (outcome == KeychainOutcome::Refused) throw SecureStorageError("the secret store refused to read");
    giveUp();
  }
  co_return co_await memory_->read(key);
}

Task<> SystemStorage::write(QString key, QByteArray value) {
  if (!memory_) {
    auto* job = new QKeychain::WritePasswordJob(service_);
    job->setKey(key);
    job->setBinaryData(value);
    const KeychainOutcome outcome = co_await run(job);
    if (outcome == KeychainOutcome::Done) co_return;
    if (outcome != KeychainOutcome::NoKeychain) throw SecureStorageError("the secret store refused to write");
    giveUp();
  }
  co_await memory_->write(key, value);
}

Task<> SystemStorage::remove(QString key) {
  if (!memory_) {
    auto* job = new QKeychain::DeletePasswordJob(service_);
    job->setKey(key);
    const KeychainOutcome outcome = co_await run(job);
    if (outcome == KeychainOutcome::Done || outcome == KeychainOutcome::NoEntry) co_return;
    if (outcome != KeychainOutcome::NoKeychain)
      throw SecureStorageError("the secret store refused to remove");
    giveUp();
  }
  co_await memory_->remove(key);
}

// A long value stands in entries KEY.a.0, KEY.a.1 ... or KEY.b.0 ...; the entry KEY itself names which and
// how many, and is written last.

namespace {

const QByteArray splitMark = "split:";

struct Split {
  QByteArray side;
  int parts = 0;
};

std::optional<Split> splitOf(const std::optional<QByteArray>& head) {
  if (!head || !head->startsWith(splitMark)) return {};
  const QList<QByteArray> fields = head->mid(splitMark.size()).split(':');
  return Split{fields.value(0), fields.value(1).toInt()};
}

QString partKey(const QString& key, const QByteArray& side, int part) {
  return QStringLiteral("%1.%2.%3").arg(key, QString::fromLatin1(side)).arg(part);
}

}  // namespace

Task<std::optional<QByteArray>> SplittingStorage::read(QString key) {
  const auto head = co_await below_->read(key);
  const auto split = splitOf(head);
  if (!split) co_return head;
  QByteArray whole;
  for (int i = 0; i < split->parts; i++) {
    const auto part = co_await below_->read(partKey(key, split->side, i));
    if (!part) co_return std::nullopt;
    whole += *part;
  }
  co_return whole;
}

Task<> SplittingStorage::write(QString key, QByteArray value) {
  const auto before = splitOf(co_await below_->read(key));
  if (value.size() <= most_) {
    co_await below_->write(key, value);
  } else {
    const QByteArray side = before && before->side == "a" ? "b" : "a";
    const int parts = int((value.size() + most_ - 1) / most_);
    for (int i = 0; i < parts; i++)
      co_await below_->write(partKey(key, side, i), value.mid(qsizetype(i) * most_, most_));
    co_await below_->write(key, splitMark + side + ':' + QByteArray::number(parts));
  }
  for (int i = 0; before && i < before->parts; i++) co_await below_->remove(partKey(key, before->side, i));
}

Task<> SplittingStorage::remove(QString key) {
  const auto before = splitOf(co_await below_->read(key));
  co_await below_->remove(key);
  for (int i = 0; before && i < before->parts; i++) co_await below_->remove(partKey(key, before->side, i));
}
