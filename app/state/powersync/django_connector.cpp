/*
 * Brings the local writes of one owner to the back end and supplies the credentials for syncing.
 * An upload takes the next transaction, checks who is signed in, sends the writes in order, checks
 * again and only then completes the transaction. Writes refused for good are skipped with a
 * report; after any other failure the transaction isn't completed, and repeated failures delay the
 * throw.
 */
#include "app/state/powersync/django_connector.h"

#include "core/reports/crash_reporter.h"
#include "core/reports/logger.h"
#include "core/waiting/failure.h"
#include "core/waiting/wait.h"
#include "sync/reconnection.h"

namespace {
bool isRefusedForGood(int status) {
  // 422 or 403 would come back for the same write each time, so it is given up. 401, 408, 429 and
  // the 5xx can pass, so those writes are kept.
  return status >= 400 && status < 500 && status != 401 && status != 408 && status != 429;
}

const char* nameOf(WriteKind kind) {
  return kind == WriteKind::Put ? "PUT" : kind == WriteKind::Patch ? "PATCH" : "DELETE";
}

Task<> send(ApiClient& api, const QueuedWrite& write, Cancellation cancellation) {
  RowWrite row{write.table, write.id, write.values};
  switch (write.kind) {
    case WriteKind::Put:
      return api.upsert(std::move(row), cancellation);
    case WriteKind::Patch:
      return api.update(std::move(row), cancellation);
    case WriteKind::Delete:
      return api.remove(std::move(row), cancellation);
  }
  Q_UNREACHABLE();
}

/// Throws when somebody else is signed in.
Task<SyncCredentials> credentialsOf(QString ownerId, DjangoConnector::Credentials signedIn) {
  try {
    SyncCredentials credentials = co_await signedIn();
    // Thrown inside the try, so a wrong user is logged and ends in the same general error as a
    // failed fetch.
    if (credentials.userId != ownerId) throw std::runtime_error("The session belongs to another user");
    co_return credentials;
  } catch (const std::exception& error) {
    AppLogger::error("Error getting credentials", error);
  }
  throw std::runtime_error("Failed to get valid access token");
}
}  // namespace

Task<QList<DroppedWrite>> uploadCrudOps(std::shared_ptr<ApiClient> api, QList<QueuedWrite> writes,
                                        Cancellation cancellation) {
  QList<DroppedWrite> dropped;
  for (const QueuedWrite& write : writes) {
    try {
      co_await send(*api, write, cancellation);
    } catch (const ApiException& refusal) {
      // Ends the loop: later writes may build on this one and must not overtake it.
      if (!isRefusedForGood(refusal.status)) throw;
      CrashReporter::instance().captureMessage(
          QStringLiteral(
              "PowerSync dropped permanently-rejected upload op (table=%1, id=%2, op=%3, status=%4)")
              .arg(write.table, write.id, nameOf(write.kind), QString::number(refusal.status)),
          ReportLevel::Error);
      dropped.append({write, refusal});
    }
  }
  co_return dropped;
}

Task<SyncCredentials> DjangoConnector::fetchCredentials() { return credentialsOf(ownerId_, credentials_); }

Task<> DjangoConnector::uploadData(Database& database, Cancellation cancellation) {
  CancellationSource noWait;
  // Declared after `noWait` and so destroyed before it: the reconnection callback tied to this
  // object refers to `noWait`.
  const QObject untilDone;
  onReconnect(database.status(), &untilDone, [&] { noWait.cancel(); });
  const auto ended = cancellation.onCancel([&] { noWait.cancel(); });
  // Carries the error out of the handler, since C++ allows no co_await inside a catch block.
  std::exception_ptr failure;
  try {
    auto transaction = co_await database.nextTransaction();
    if (!transaction) co_return;
    co_await waitUnlessCancelled(fetchCredentials(), cancellation);
    co_await uploadCrudOps(api_, transaction->writes, cancellation);
    // What another user's session was refused must be sent again.
    co_await waitUnlessCancelled(fetchCredentials(), cancellation);
    co_await database.complete(std::move(*transaction));
    hasFailed_ = false;
    backOff_.reset();
    co_return;
  } catch (const Cancelled&) {
    throw;
  } catch (const std::exception&) {
    failure = std::current_exception();
  }
  // The first failure only sets the flag. The second waits 2 s, the third 4 s. `failureOf` takes
  // in the error of a wait that was cut short, so that the code below can decide what to throw.
  if (std::exchange(hasFailed_, true)) co_await failureOf(clock_.wait(backOff_.next(), noWait.token()));
  cancellation.throwIfCancelled();
  // The caller's cancellation has been thrown by now, so a cancelled `noWait` means that the
  // network came back. The next failure then counts as a first one.
  if (noWait.token().isCancelled()) {
    hasFailed_ = false;
    backOff_.reset();
  }
  std::rethrow_exception(failure);
}
