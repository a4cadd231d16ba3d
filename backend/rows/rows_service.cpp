/*
 * Turns HTTP requests into calls on AccountRows, with the authorized caller as the owner, and runs
 * a thread that deletes files which no row needs any more. Handlers authorize first and touch the
 * rows only for a known caller. Client writes and seeds go through answer(), which turns a
 * RowRefused into its HTTP status. Questions that wait in /sync and the deletion thread share
 * stopping_, which ends them both.
 */
#include "backend/rows/rows_service.h"

#include <QDateTime>
#include <QUuid>

#include "backend/server/work_on.h"
#include "core/http/http_time.h"
#include "core/reports/logger.h"
#include "core/wire/account_messages.h"

namespace {
/// Under which the ids of users become those of their own contacts.
const QUuid ownContacts(QStringLiteral("5d3c0c0a-7d0e-4a52-9b57-8f1f0a3d6c21"));
}  // namespace

// Call it once per service: it also starts the deletion thread, and assigning to a std::thread
// that still runs ends the program.
void RowsService::addRoutes(httplib::Server& server) {
  const char* uploads = "/api/upload_data/";
  server.Put(uploads,
             [this](const auto& request, auto& response) { write(request, response, &AccountRows::put); });
  server.Patch(uploads, [this](const auto& request, auto& response) {
    write(request, response, &AccountRows::patch);
  });
  // Null stands for removal: remove() takes no columns and so doesn't fit the type Write.
  server.Delete(uploads, [this](const auto& request, auto& response) { write(request, response, nullptr); });

  server.Post("/api/provision-account/", [this](const auto& request, auto& response) {
    const auto caller = context_.authorize(request, response);
    if (!caller) return;
    ProvisionAccount::fromJson(parseJson(QByteArray::fromStdString(request.body)));
    provideOwnContact(*caller);
    answerJson(response, "{}");
  });

  if (context_.takesSeeds)
    server.Post("/seed/rows", [this](const auto& request, auto& response) {
      const auto caller = context_.authorize(request, response);
      if (!caller) return;
      const Json rows = parseJson(QByteArray::fromStdString(request.body));
      answer(response, [&] { rows_->seed(caller->userId, rows); });
    });

  server.Post("/sync", [this](const auto& request, auto& response) {
    const auto caller = context_.authorize(request, response);
    if (!caller) return;
    const auto question = SyncRequest::fromJson(parseJson(QByteArray::fromStdString(request.body)));
    provideOwnContact(*caller);  // Accounts from before there was one get theirs here.
    const SyncAnswer answer = rows_->answer(caller->userId, question, [this] { return stopping_.load(); });
    response.set_header("Date",
                        toHttpTime(rows_->now()).toStdString());  // By it clients know newer from older.
    answerJson(response, toJsonText(answer.toJson()));
  });

  fileDeletion_ = std::thread([this] {
    workOn([this] { return deleteNextFile(); }, "Back end: the files that nobody needs can't be found");
  });
}

// The file goes first and its record after it. If the program ends in between, the record is still
// there and the file comes up again at the next start.
bool RowsService::deleteNextFile() {
  const auto file = rows_->nextToDelete([this] { return stopping_.load(); });
  if (!file) return false;
  try {
    context_.forgetFile(file->owner, file->id);
  } catch (const std::exception& error) {
    AppLogger::error("Back end: a file can't be deleted", error);
    // Without this the same file would stay due and come straight back.
    rows_->postponeDeletion(*file);
    return true;
  }
  rows_->fileDeleted(*file);
  return true;
}

// The contact's id is derived from the user's, so every call means the same contact, and one that
// the user deleted isn't made anew.
void RowsService::provideOwnContact(const Caller& caller) {
  if (caller.email.isEmpty()) return;
  const QString name = caller.name.simplified();
  // No time of a change: a client that already has this contact, from before the back end lost it, keeps its
  // own.
  Json contact = {{"owner_id", caller.userId},
                  {"email", caller.email},
                  {"first_name", name.isEmpty() ? caller.email.section('@', 0, 0) : name.section(' ', 0, 0)},
                  {"color", "#B571D6"},
                  {"created_at", QDateTime::currentDateTimeUtc().toString(Qt::ISODateWithMs)}};
  // Everything after the first word: "One Two Three" gives the first name "One" and the last name
  // "Two Three".
  if (const QString rest = name.section(' ', 1); !rest.isEmpty()) contact["last_name"] = rest;
  rows_->provideContact(
      caller.userId, QUuid::createUuidV5(ownContacts, caller.userId).toString(QUuid::WithoutBraces), contact);
}

// The flag must be set before the wake-up, or those who wait would look, find it false and wait
// on.
void RowsService::prepareStop() {
  stopping_ = true;
  rows_->wake();
}

// May run more than once, as the destructor calls it too: a joined thread isn't joinable any more.
void RowsService::stop() {
  prepareStop();
  if (fileDeletion_.joinable()) fileDeletion_.join();
}

void RowsService::write(const httplib::Request& request, httplib::Response& response, Write write) {
  const auto caller = context_.authorize(request, response);
  if (!caller) return;
  const auto row = RowWrite::fromJson(parseJson(QByteArray::fromStdString(request.body)));
  answer(response, [&] {
    const RowKey key{row.table, row.id};
    if (write)
      ((*rows_).*write)(caller->userId, key, row.columns);
    else
      rows_->remove(caller->userId, key);
  });
}

// Catches refusals only; other exceptions leave the handler.
void RowsService::answer(httplib::Response& response, const std::function<void()>& change) {
  try {
    change();
    answerJson(response, "{}");
  } catch (const RowRefused& refused) {
    answerError(response, refused.status, "refused", refused.what());
  }
}
