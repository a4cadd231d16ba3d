#pragma once

#include <QHash>
#include <exception>
#include <optional>

#include "app/attachments/transfers/upload_failures.h"
#include "core/waiting/back_off.h"
#include "core/waiting/clock.h"
#include "sync/attachment.h"
#include "sync/sync_connector.h"

/// Which files have to wait after failed transfers, up or down. Each failure in a row doubles a file's wait,
/// from 10 s up to 10 minutes, a little lengthened by chance; the service may ask for more. It is kept in
/// memory only, and nothing wakes a file when its time has come: the next pass of its queue tries it.
class UploadBackoffRegistry : public std::enable_shared_from_this<UploadBackoffRegistry> {
 public:
  using Milliseconds = std::chrono::milliseconds;

  explicit UploadBackoffRegistry(Clock& clock = SystemClock::instance(), RandomSource random = systemRandom)
      : clock_(&clock), random_(std::move(random)) {}

  /// Returns the wait.
  Milliseconds recordFailure(const QString& fileId, std::optional<Milliseconds> retryAfter = {});
  void recordSuccess(const QString& fileId) { entries_.remove(fileId); }
  /// Counts a failure that has to do with the network, the disk or time. The queue's row stays as it is.
  AfterFailure deferAfter(const QString& fileId, std::exception_ptr failure);

  bool shouldAttempt(const QString& fileId) const { return remainingDelay(fileId).count() == 0; }
  /// Throws UploadBackoffDeferred while the file has to wait.
  void throwIfWaiting(const QString& fileId) const;
  Milliseconds remainingDelay(const QString& fileId) const;
  int attemptsFor(const QString& fileId) const;
  void clear() { entries_.clear(); }
  /// Forgets every wait each time that the sync connects, as long as the result lives.
  [[nodiscard]] std::shared_ptr<void> clearOnReconnect(const SyncStatusHolder& status);

 private:
  struct Entry {
    int attempts = 0;
    qint64 nextAttemptAt = 0;  ///< On the clock's `elapsed`.
  };
  Clock* clock_;
  RandomSource random_;
  QHash<QString, Entry> entries_;
};

/// How long the upload service asks to wait, at most an hour.
std::optional<std::chrono::milliseconds> retryAfter(std::exception_ptr failure, QDateTime now);
/// Why an upload can never succeed as it is: "too_large" or "rejected". Nothing when it may.
std::optional<QString> terminalUploadReason(std::exception_ptr failure);
inline bool isTerminalUploadError(std::exception_ptr failure) {
  return terminalUploadReason(std::move(failure)).has_value();
}
/// The network, a server, the disk or a limit of time broke the transfer: trying again later may help.
bool isTransferTrouble(std::exception_ptr failure);
