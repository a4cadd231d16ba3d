/*
 * Keeps a local store and a back end in step by running two loops beside each other. receive()
 * asks for rows, applies each answer in one transaction and asks again, while send() waits for
 * queued writes and hands them to the connector. They meet in waiting_: an upload that leaves
 * unsettled writes cancels a question that is being held back, so that the next one can settle
 * them. stop_ ends both loops, and run() sets ended_ only after both have returned, which is what
 * end() waits for.
 */
#include "sync/session.h"

#include <QRandomGenerator>

#include "core/http/http_time.h"
#include "core/http/moving_request.h"
#include "core/waiting/back_off.h"
#include "core/waiting/wait.h"
#include "sync/row_store.h"
#include "sync/upload_order.h"

using namespace std::chrono_literals;

namespace {

constexpr int kLongestWait = 25;  // seconds that the back end may hold an answer back
/// The first rows of a large account may take minutes.
constexpr auto kSilence = 60s;
constexpr int kRenewBefore = 30;  // seconds before a token runs out
constexpr auto kUploadPause = 1s;

// Copies the schema into the function, because the watch query keeps it beyond this call.
std::function<qint64(Reader&)> nextIn(const Schema& schema) {
  return [schema](Reader& reader) { return nextToUpload(reader, schema); };
}

/// False when it was cancelled.
Task<bool> pause(std::chrono::milliseconds time, Cancellation cancellation) {
  // Cancellation becomes a return value here. The loops ignore it and test their own token
  // afterwards.
  try {
    co_await SystemClock::instance().wait(time, cancellation);
  } catch (const Cancelled&) {
    co_return false;
  }
  co_return true;
}

/// Holds the connector, since it may answer long after the session has ended.
Task<SyncCredentials> credentialsOf(std::shared_ptr<SyncConnector> connector) {
  co_return co_await connector->fetchCredentials();
}

}  // namespace

// The database is held weakly, so a session doesn't keep it open. Store and status are held
// outright, as the loops use them until they end.
Database::Session::Session(const std::shared_ptr<Database>& database,
                           std::shared_ptr<SyncConnector> connector)
    : database_(database),
      store_(database->store_),
      status_(database->status_),
      connector_(std::move(connector)) {}

Task<> Database::Session::run(std::shared_ptr<Session> before) {
  const auto self = shared_from_this();
  // Ends the earlier session completely first, so that two sessions don't send the same queue.
  if (before) co_await before->end();
  // A failed watch wakes send() as well: it then reads the queue itself and meets the error there,
  // where it is logged and followed by a pause.
  if (const auto database = database_.lock())
    queue_ = database->watch(nextIn(store_->schema), [this](qint64) { queueChanged_.set(); },
                             {.failed = [this](std::exception_ptr) { queueChanged_.set(); }});
  const Task<> receiving = receive(), sending = send();
  co_await receiving;
  co_await sending;
  queue_.cancel();
  // Goes past tell(), which says nothing any more once stop_ is cancelled.
  status_->update([](SyncStatus& next) { next.connected = next.uploading = false; });
  ended_.set();
}

void Database::Session::cancel() {
  // stop_ has to come first: whatever the next two lines wake must find it cancelled, or its loop
  // would take another turn.
  stop_.cancel(QStringLiteral("disconnected"));
  waiting_.cancel();
  queueChanged_.set();
}

Task<> Database::Session::end() {
  const auto self = shared_from_this();
  cancel();
  co_await ended_;
}

Task<> Database::Session::receive() {
  const auto self = shared_from_this();
  const Cancellation stop = stop_.token();
  BackOff backOff(1s, 15s);
  bool mayWait = false;  // The first answer comes at once: it tells that the back end is there.
  bool failing = false;
  while (!stop.isCancelled()) {
    try {
      // When more rows wait, the next question is answered at once. Only after the last portion
      // may the back end hold one back.
      mayWait = !co_await receiveOnce(mayWait);
      failing = false;
      backOff.reset();
      continue;
    } catch (const Cancelled&) {
      // Either the session ends, which the loop's condition finds, or send() broke off the
      // question. The latter is no failure, so the next one follows without a pause.
      continue;
    } catch (const std::exception& error) {
      if (stop.isCancelled()) break;
      // Warns once per run of failures. A success sets `failing` back.
      if (!std::exchange(failing, true)) AppLogger::warning("Sync: the back end can't be asked", error);
    }
    tell([](SyncStatus& next) { next.connected = false; });
    mayWait = false;
    co_await pause(backOff.next(0.3, QRandomGenerator::global()->generateDouble()), stop);
  }
}

Task<bool> Database::Session::receiveOnce(bool mayWait) {
  const auto self = shared_from_this();
  // A fresh source before anything is read: an upload that ends from here on cancels this
  // question, not the one before.
  waiting_ = {};
  const SyncCredentials credentials = co_await currentCredentials();
  SyncQuestion question;
  co_await runRead(store_, [&](Reader& reader) { question = nextQuestion(reader); });
  // Only a question that waits for news is broken off: others bring what they were sent for.
  const bool waits = mayWait && question.request.settle.isEmpty() && !waiting_.token().isCancelled();
  // An upload may have ended while credentials or question were awaited. waiting_ is cancelled by
  // then, `waits` is false, and the question goes out with 0 instead of 25 seconds.
  question.request.waitSeconds = waits ? kLongestWait : 0;
  const qint64 asked = SystemClock::instance().elapsed();
  const QDateTime askedAt = store_->rowClock.own();
  const HttpResponse response =
      co_await sendWhileItMoves(http_,
                                {.method = "POST",
                                 .address = credentials.endpoint + QStringLiteral("/sync"),
                                 .headers = {{"Authorization", "Bearer " + credentials.token.toUtf8()}},
                                 .body = toJsonText(question.request.toJson()),
                                 .cancellation = waits ? waiting_.token() : stop_.token()},
                                kSilence);
  // Forgetting the credentials makes the next round fetch new ones. The status still counts as a
  // failure below, so that round comes after a pause.
  if (response.status == 401) {
    credentials_.reset();
    connector_->tokenRefused(credentials.token);
  }
  if (!response.isSuccess())
    throw HttpFailure(HttpFailure::Status, QStringLiteral("status %1").arg(response.status), response.status);

  bool more = false, isNews = false;
  co_await runWrite(
      store_,
      [&](Transaction& transaction) {
        const SyncAnswer answer = SyncAnswer::fromJson(parseJson(response.body));
        more = applyAnswer(transaction, store_->schema, question, answer);
        isNews = !answer.rows.isEmpty();
        store_->rowClock.learn(transaction, askedAt, fromHttpTime(response.headers.value("date")));
      },
      Origin::BackEnd);
  tell([more](SyncStatus& next) {
    // Any good answer proves the connection, but `hasSynced` has to wait for the last portion:
    // with three portions, only the third sets it.
    next.connected = true;
    if (more) return;
    next.hasSynced = true;
    next.lastSyncedAt = QDateTime::currentDateTimeUtc();
  });
  // One that doesn't wait, as while it ends, isn't asked again and again.
  if (waits && !isNews && SystemClock::instance().elapsed() - asked < 1000) co_await pause(1s, stop_.token());
  co_return more;
}

Task<SyncCredentials> Database::Session::currentCredentials() {
  const auto self = shared_from_this();
  const QDateTime soon = QDateTime::currentDateTimeUtc().addSecs(kRenewBefore);
  // With 30 seconds in hand, a token that ends at 12:00:20 is replaced at 12:00:00. One without an
  // end is kept until it is refused.
  if (!credentials_ || (credentials_->expiresAt && *credentials_->expiresAt < soon))
    credentials_ = co_await waitUnlessCancelled(credentialsOf(connector_), stop_.token());
  // A copy, since receiveOnce() still needs the token after it has reset credentials_.
  co_return SyncCredentials(*credentials_);
}

Task<> Database::Session::send() {
  const auto self = shared_from_this();
  const Cancellation stop = stop_.token();
  bool failing = false;
  while (!stop.isCancelled()) {
    try {
      if (co_await sendOldest()) {
        failing = false;
        continue;
      }
    } catch (const std::exception& error) {
      if (!stop.isCancelled() && !std::exchange(failing, true))
        AppLogger::warning("Sync: local changes wait for their upload", error);
    }
    tell([](SyncStatus& next) { next.uploading = false; });
    co_await pause(kUploadPause, stop);
  }
}

Task<bool> Database::Session::sendOldest() {
  const auto self = shared_from_this();
  const Cancellation stop = stop_.token();
  // Renewed before the queue is read. A write that comes between the reading and the waiting sets
  // this new result, so the wait below ends at once.
  queueChanged_ = {};
  const qint64 first = co_await number(nextIn(store_->schema));
  tell([first](SyncStatus& next) { next.uploading = first > 0; });
  if (!first) {
    if (!stop.isCancelled()) co_await queueChanged_;
    co_return true;
  }
  if (const auto database = database_.lock()) co_await connector_->uploadData(*database, stop);
  // The same number as before means that the connector completed nothing: 7 and again 7 gives
  // false and a pause in send(), 7 and then 9 goes on at once.
  if (co_await number(nextIn(store_->schema)) == first) co_return false;
  // The next question settles what was uploaded. One that is broken off for nothing would still hold its
  // place at the back end.
  const auto unsettled = [](Reader& reader) { return reader.number("SELECT count(*) FROM ps_sent"); };
  if (co_await number(unsettled)) waiting_.cancel();
  co_return true;
}

Task<qint64> Database::Session::number(std::function<qint64(Reader&)> query) {
  qint64 result = 0;
  co_await runRead(store_, [&](Reader& reader) { result = query(reader); });
  co_return result;
}
