/*
 * Keeps small secrets under keys, in layers that can be stacked. One storage lives in memory and
 * one uses the system's secret store through QtKeychain; two more wrap another storage, one to
 * turn to memory when the store is unavailable, the other to cut long values into several entries.
 * The keychain's error codes become exception types, by which the fallback decides whether to step
 * in.
 */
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

/// Whether there was such an entry. The job deletes itself with the event loop's next turn.
Task<bool> run(QKeychain::Job* job) {
  // The callback holds a copy that shares its state with this one, so setting it there wakes the
  // wait below.
  const SharedResult<> ended;
  QObject::connect(job, &QKeychain::Job::finished, job, [ended] { ended.set(); });
  job->start();
  co_await ended;
  switch (job->error()) {
    case QKeychain::NoError:
      co_return true;
    case QKeychain::EntryNotFound:
      co_return false;
#ifndef Q_OS_WIN
    // On Windows these codes, OtherError among them, go to the default branch, which doesn't speak
    // of a locked or missing store.
    case QKeychain::AccessDenied:
    case QKeychain::AccessDeniedByUser:
      throw SecretStoreLocked();
    case QKeychain::OtherError:  // What a missing secret service gives.
#endif
    case QKeychain::NoBackendAvailable:
    case QKeychain::NotImplemented:
      throw NoSecretStore();
    default:
      throw SecureStorageError("the secret store refused");
  }
}

}  // namespace

Task<std::optional<QByteArray>> SystemStorage::read(QString key) {
  auto* job = new QKeychain::ReadPasswordJob(service_);
  job->setKey(key);
  if (!co_await run(job)) co_return std::nullopt;
  // Nothing may be awaited between run() and this line, since the job is about to delete itself.
  co_return job->binaryData();
}

Task<> SystemStorage::write(QString key, QByteArray value) {
  auto* job = new QKeychain::WritePasswordJob(service_);
  job->setKey(key);
  job->setBinaryData(value);
  if (!co_await run(job)) throw SecureStorageError("the secret store refused to write");
}

Task<> SystemStorage::remove(QString key) {
  auto* job = new QKeychain::DeletePasswordJob(service_);
  job->setKey(key);
  // The result is left aside: an entry that wasn't there is as good as removed.
  co_await run(job);
}

void FallbackStorage::fallBack() {
  // exchange sets the flag and gives its old value, so unavailable_ is called once, however many
  // calls fail.
  if (!std::exchange(hasFallenBack_, true)) unavailable_();
}

Task<std::optional<QByteArray>> FallbackStorage::read(QString key) {
  try {
    if (!hasFallenBack_) co_return co_await below_->read(key);
  } catch (const SecretStoreUnavailable&) {
    fallBack();
  }
  co_return co_await memory_.read(key);
}

Task<> FallbackStorage::write(QString key, QByteArray value) {
  try {
    // A value that the store turns away for being unavailable goes on to memory below, so the
    // caller still succeeds. Other errors reach the caller.
    if (!hasFallenBack_) co_return co_await below_->write(key, value);
  } catch (const SecretStoreUnavailable&) {
    fallBack();
  }
  co_await memory_.write(key, value);
}

Task<> FallbackStorage::remove(QString key) {
  co_await memory_.remove(key);
  try {
    // Asked even after the fallback, as an older entry may still be there. Only a missing store is
    // passed over; with a locked one the entry may remain, so the caller must learn of it.
    co_await below_->remove(key);
  } catch (const NoSecretStore&) {
    fallBack();
  }
}

// A long value stands in entries KEY.a.0, KEY.a.1 ... or KEY.b.0 ...; the entry KEY itself names which and
// how many, and is written last.

namespace {

const QByteArray splitMark = "split:";

struct Split {
  QByteArray side;
  int parts = 0;
};

// "split:a:3" gives side a and 3 parts. A missing entry or an ordinary value gives nothing, and a
// count that is no number gives 0.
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
    // One missing part makes the whole value missing; a shortened one is never given out.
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
    // New parts go to the side not in use, so until the head is rewritten the old value can still
    // be read in full.
    const QByteArray side = before && before->side == "a" ? "b" : "a";
    // Rounds up: with most_ at 1000, 2500 bytes make 3 parts of 1000, 1000 and 500.
    const int parts = int((value.size() + most_ - 1) / most_);
    for (int i = 0; i < parts; i++)
      co_await below_->write(partKey(key, side, i), value.mid(qsizetype(i) * most_, most_));
    co_await below_->write(key, splitMark + side + ':' + QByteArray::number(parts));
  }
  // Only now does the head no longer name the old parts, so they can go.
  for (int i = 0; before && i < before->parts; i++) co_await below_->remove(partKey(key, before->side, i));
}

Task<> SplittingStorage::remove(QString key) {
  const auto before = splitOf(co_await below_->read(key));
  // The head goes first, so that it never names parts already removed.
  co_await below_->remove(key);
  for (int i = 0; before && i < before->parts; i++) co_await below_->remove(partKey(key, before->side, i));
}
