/*
 * Decides how long a file waits after a failed transfer and what kind of failure it was.
 * deferAfter sorts the exception with isTransferTrouble, reads the server's hint with retryAfter
 * and hands it to recordFailure, which stores the file's next allowed moment in entries_.
 * throwIfWaiting and remainingDelay compare that moment with the same elapsed clock. The sorting
 * functions rethrow the exception_ptr to find its type, so it must not be null.
 */
#include "app/attachments/upload_backoff_registry.h"

#include <QLocale>

#include "app/attachments/transfers/unexpected_file_size.h"
#include "core/files/files.h"
#include "core/waiting/wait.h"
#include "sync/reconnection.h"

using namespace std::chrono_literals;

namespace {

constexpr BackOff kWaits(10s, 600s);
constexpr double kJitter = 0.2;
constexpr auto kLongestHint = 3600s;

/// The three forms of HTTP's dates. The weekday is left out: it doesn't fit a year of two digits.
QDateTime parseHttpDate(const QString& text) {
  // simplified also collapses the double space in "Sun Nov  6", so that the pattern with single
  // spaces fits.
  const QString plain = text.simplified().section(u' ', 1);
  for (const char* format :
       {"dd MMM yyyy hh:mm:ss 'GMT'", "dd-MMM-yy hh:mm:ss 'GMT'", "MMM d hh:mm:ss yyyy"}) {
    QDateTime time = QLocale::c().toDateTime(plain, QLatin1String(format));
    if (!time.isValid()) continue;
    time.setTimeSpec(Qt::UTC);
    // Qt reads a two-digit year as 19xx: 26 becomes 1926 and then 2026, while 94 stays 1994.
    return time.date().year() < 1970 ? time.addYears(100) : time;
  }
  return {};
}

}  // namespace

UploadBackoffRegistry::Milliseconds UploadBackoffRegistry::recordFailure(
    const QString& fileId, std::optional<Milliseconds> retryAfter) {
  Entry& entry = entries_[fileId];
  // Counting first makes the first failure attempt 1, with 10 s before jitter. A hint can lengthen
  // the wait but not shorten it: 120 s wins over 10 s, 2 s doesn't.
  const Milliseconds wait =
      std::max(kWaits.after(++entry.attempts, kJitter, random_()), retryAfter.value_or(0ms));
  entry.nextAttemptAt = clock_->elapsed() + wait.count();
  return wait;
}

AfterFailure UploadBackoffRegistry::deferAfter(const QString& fileId, std::exception_ptr failure) {
  if (isTransferTrouble(failure)) recordFailure(fileId, retryAfter(failure, clock_->now()));
  return AfterFailure::LeaveUnchanged;
}

void UploadBackoffRegistry::throwIfWaiting(const QString& fileId) const {
  if (!shouldAttempt(fileId)) throw UploadBackoffDeferred(fileId, remainingDelay(fileId));
}

UploadBackoffRegistry::Milliseconds UploadBackoffRegistry::remainingDelay(const QString& fileId) const {
  const auto entry = entries_.constFind(fileId);
  return Milliseconds(
      entry == entries_.cend() ? 0 : std::max<qint64>(0, entry->nextAttemptAt - clock_->elapsed()));
}

int UploadBackoffRegistry::attemptsFor(const QString& fileId) const {
  return entries_.value(fileId).attempts;
}

std::shared_ptr<void> UploadBackoffRegistry::clearOnReconnect(const SyncStatusHolder& status) {
  auto subscription = std::make_shared<QObject>();
  // The weak pointer keeps the subscription from prolonging the registry's life.
  onReconnect(status, subscription.get(), [weak = weak_from_this()] {
    if (const auto self = weak.lock()) self->clear();
  });
  return subscription;
}

std::optional<std::chrono::milliseconds> retryAfter(std::exception_ptr failure, QDateTime now) {
  try {
    std::rethrow_exception(failure);
  } catch (const UploadRequestFailure& error) {
    if (!error.response || (error.status != 429 && error.status != 503)) return std::nullopt;
    const QString hint = QString::fromLatin1(error.response->headers.value("retry-after")).trimmed();
    if (hint.isEmpty()) return std::nullopt;
    bool isNumber = false;
    qint64 seconds = hint.toLongLong(&isNumber);
    if (!isNumber) {
      const QDateTime date = parseHttpDate(hint);
      if (!date.isValid()) return std::nullopt;
      // A date already past gives a negative number, which the clamp below turns into 0.
      seconds = now.secsTo(date);
    }
    return std::chrono::seconds(std::clamp<qint64>(seconds, 0, kLongestHint.count()));
  } catch (...) {
    return std::nullopt;
  }
}

std::optional<QString> terminalUploadReason(std::exception_ptr failure) {
  try {
    std::rethrow_exception(failure);
  } catch (const FileTooLargeException&) {
    return QStringLiteral("too_large");
  } catch (const UploadRequestFailure& error) {
    if (!error.response) return std::nullopt;
    // This has to come before the general 400 case, which would call it "rejected".
    if (error.status == 400 && error.response->body.contains("EntityTooLarge"))
      return QStringLiteral("too_large");
    if (error.status == 400 || error.status == 413 || error.status == 415 || error.status == 422)
      return QStringLiteral("rejected");
  } catch (...) {
  }
  return std::nullopt;
}

bool isTransferTrouble(std::exception_ptr failure) {
  try {
    // UploadRequestFailure and AttachmentDownloadError derive from HttpFailure, so any status
    // counts here, even one that terminalUploadReason calls final.
    std::rethrow_exception(failure);
  } catch (const HttpFailure&) {
    return true;
  } catch (const FileError&) {
    return true;
  } catch (const TimedOut&) {
    return true;
  } catch (const TransferStalledException&) {
    return true;
  } catch (const UnexpectedFileSize&) {
    return true;
  } catch (...) {
    return false;
  }
}
