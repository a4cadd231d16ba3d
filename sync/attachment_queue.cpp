/*
 * Moves files between this computer and the back end, with a database table as the queue. One
 * loop, evaluateWanted(), compares the rows with the files wanted and adds, revives or archives
 * rows. The other, runPasses(), works off the queued rows one by one and then clears away the
 * archived ones. Much can happen between reading a row and writing it, so a change of state sets a
 * new timestamp, and the loops' updates apply only where the timestamp is still the one they read.
 * Both loops work only while running_ is set.
 */
#include "sync/attachment_queue.h"

#include <QHash>
#include <QScopeGuard>

#include "core/reports/logger.h"
#include "core/waiting/failure.h"
#include "core/waiting/worker.h"
#include "sync/reconnection.h"

namespace {

// The values stand in the order of the placeholders in applyWanted()'s two statements.
struct WantedChanges {
  QList<SqlValues> added;
  QList<SqlValues> changed;  ///< New state, time, id, time before.
};

// Takes the row of each wanted file out of `unlisted`, so that what remains are the rows nobody
// wants. It uses nothing but its arguments, which lets applyWanted() run it on a worker.
WantedChanges compare(const QList<WantedAttachment>& wanted, const QList<Attachment>& rows,
                      const QSet<QString>& existing, const QSet<QString>& savedMeanwhile, qint64 now) {
  WantedChanges changes;
  QHash<QString, const Attachment*> unlisted;
  for (const Attachment& row : rows) unlisted.insert(row.id, &row);
  // The time always moves on, even if the clock went back: with now = 1000, a row of 1005 gets
  // 1006, and whoever read 1005 no longer matches.
  const auto change = [&](const Attachment& row, AttachmentState state) {
    changes.changed.append({int(state), qMax(now, row.timestamp + 1), row.id, row.timestamp});
  };
  for (const WantedAttachment& file : wanted) {
    const Attachment* row = unlisted.take(file.id);
    // A row that isn't archived stays as it is. An archived one is revived by what is there:
    // without a file it is downloaded, with one it counts as synced if the back end has it, and is
    // uploaded if not.
    if (!row)
      changes.added.append({file.id, file.filename, now, file.mediaType, file.metaData});
    else if (row->state == AttachmentState::Archived)
      change(*row, !existing.contains(row->filename) ? AttachmentState::QueuedForDownload
                   : row->hasSynced                  ? AttachmentState::Synced
                                                     : AttachmentState::QueuedForUpload);
  }
  for (const Attachment* row : std::as_const(unlisted)) {
    // An upload or deletion still to be carried out is kept, though the list doesn't name its
    // file: archiving it would drop the change before the back end learns of it.
    const bool waits =
        row->state == AttachmentState::QueuedForUpload || row->state == AttachmentState::QueuedForDeletion;
    if (row->state == AttachmentState::Archived || (waits && !row->hasSynced)) continue;
    if (savedMeanwhile.contains(row->id)) continue;  // the list is older than the row
    change(*row, AttachmentState::Archived);
  }
  return changes;
}

}  // namespace

// The values fill the members in the order of their declaration, so both must change together.
Attachment Attachment::fromRow(const Row& row) {
  return {row.text("id"),
          row.text("filename"),
          row.optionalText("local_uri"),
          row.integer("timestamp"),
          row.optionalInteger("size"),
          row.text("media_type"),
          AttachmentState(row.integer("state")),
          row.boolean("has_synced"),
          row.text("meta_data")};
}

/// Passes a download on until its file is saved anew on this computer: then the old content must not land.
class AttachmentQueue::WatchedStream : public ByteStream {
 public:
  WatchedStream(std::unique_ptr<ByteStream> content, std::shared_ptr<Download> download)
      : content_(std::move(content)), download_(std::move(download)) {}

  Task<QByteArray> next() override {
    QByteArray piece = co_await content_->next();
    // Checked after the wait, since a save may begin while the piece is under way. Throwing keeps
    // the storage from getting the whole content, without which it doesn't replace the file.
    if (download_->superseded) throw TransferRetryLater(download_->id);
    co_return piece;
  }

 private:
  std::unique_ptr<ByteStream> content_;
  std::shared_ptr<Download> download_;
};

std::shared_ptr<AttachmentQueue> AttachmentQueue::create(Setup setup) {
  // The methods call shared_from_this(), which needs a queue that a shared_ptr owns.
  return std::shared_ptr<AttachmentQueue>(new AttachmentQueue(std::move(setup)));
}

// ---- Start and stop

Task<> AttachmentQueue::startSyncing() {
  // Keeps the queue alive until the start is through, even if the caller lets go of it.
  const auto self = shared_from_this();
  co_await lifecycle_.run([self] { return self->start(); });
}

Task<> AttachmentQueue::stopSyncing() {
  const auto self = shared_from_this();
  co_await lifecycle_.run([self] { return self->stop(); });
}

// running_ is set only after the rows are put right. Until then requestPass() and wantedChanged()
// return at once, so no pass meets a row whose file is gone. If a step before it throws, the queue
// counts as stopped and can be started again.
Task<> AttachmentQueue::start() {
  if (running_) {
    requestPass();
  } else {
    co_await setup_.local->initialize();
    co_await archiveRowsWithoutFile();
    running_ = true;
    watch();
  }
  wantedChanged();
}

void AttachmentQueue::watch() {
  using States = QList<std::pair<QString, qint64>>;
  // The watch, the timer and the connection hold the queue weakly, or they would keep it alive
  // themselves.
  const std::weak_ptr<AttachmentQueue> weak = weak_from_this();
  const auto request = [weak] {
    if (const auto self = weak.lock()) self->requestPass();
  };
  // Sorted, so that two results can be compared. A retried upload of "a" gives ("a", 1) as before,
  // whatever its timestamp, and starts nothing. The very first result differs from the unset
  // `known` even when it is empty.
  const QString queued = "SELECT id, state FROM " + setup_.table + " WHERE state IN (0, 1, 2) ORDER BY id";
  queuedRows_ = setup_.database->watch(
      [queued](Reader& reader) {
        return reader.all(queued, {}, [](const Row& row) { return std::pair(row.text(0), row.integer(1)); });
      },
      // The first result starts the first pass. A row that was only touched starts none, or a failing
      // transfer would be tried again at once.
      [request, known = std::optional<States>()](States rows) mutable {
        if (rows == known) return;
        known = std::move(rows);
        request();
      },
      {.throttle = setup_.throttle});
  // Failed transfers that are still queued get another chance here, and so does a comparison that
  // failed or that settleFailure() asked for.
  everyHalfMinute_ = setup_.clock.every(std::chrono::seconds(30), [weak] {
    const auto self = weak.lock();
    if (!self) return;
    if (self->wantedIsOutOfDate_) self->wantedChanged();
    self->requestPass();
  });
  SyncStatusHolder& status = setup_.database->status();
  connected_ = onReconnect(status, &status, request);
}

Task<> AttachmentQueue::stop() {
  // Comes first, so that both loops end after the step they are at and new requests are ignored.
  // Then they are waited for; a transfer under way is not broken off.
  running_ = false;
  queuedRows_.cancel();
  everyHalfMinute_.reset();
  QObject::disconnect(connected_);
  if (evaluating_) co_await evaluationEnded_;
  if (passing_) co_await passesEnded_;
}

// Uploads and synced rows need a file on this computer. One that has lost it is archived, and the
// comparison that start() asks for next downloads it again if it is wanted.
Task<> AttachmentQueue::archiveRowsWithoutFile() {
  const QList<Attachment> held = co_await rows("state IN (1, 3)");
  QStringList names;
  for (const Attachment& row : held) names.append(row.filename);
  const QSet<QString> existing = co_await setup_.local->existingFiles(names);
  QList<SqlValues> missing;
  for (const Attachment& row : held)
    if (!existing.contains(row.filename)) missing.append({now(), row.id, row.timestamp});
  if (missing.isEmpty()) co_return;
  // Leaves alone a row that changed since it was read. With has_synced = 0, removeArchived() later
  // deletes the row only.
  const QString sql = "UPDATE " + setup_.table +
                      " SET state = 4, has_synced = 0, local_uri = NULL, timestamp = ? WHERE id = ? AND "
                      "ifnull(timestamp, 0) = ? AND state IN (1, 3)";
  co_await setup_.database->write([=](Transaction& transaction) { transaction.runEach(sql, missing); });
}

// ---- Passes

void AttachmentQueue::requestPass() {
  if (!running_) return;
  // Also set during a pass, whose loop then goes round once more. Several requests meanwhile make
  // one further pass, not several.
  passRequested_ = true;
  if (!passing_) launch(runPasses(), "Attachment queue");
}

Task<> AttachmentQueue::runPasses() {
  const auto self = shared_from_this();
  passing_ = true;
  passesEnded_ = {};
  while (passRequested_ && running_) {
    passRequested_ = false;
    // Caught inside the loop, so that the lines after it still run: otherwise passing_ would stay
    // set and stop() would wait for good.
    try {
      co_await pass();
    } catch (const std::exception& error) {
      AppLogger::warning("Attachment queue: a pass failed", error);
    }
  }
  passing_ = false;
  passesEnded_.set();
}

// Uploads sort by their negated time. Uploads of 100 and 200 become -100 and -200, so 200 goes
// first, and both come before a download of 50.
Task<> AttachmentQueue::pass() {
  // Uploads begin with the newest: after days without a network, others wait for what the rows name now.
  const QList<Attachment> queued =
      co_await rows("state IN (0, 1, 2) ORDER BY CASE state WHEN 1 THEN -timestamp ELSE timestamp END, id");
  // The list may be outdated by the time a row's turn comes, which is why the transfers begin with
  // isCurrent().
  for (const Attachment& attachment : queued) {
    if (!running_) co_return;
    co_await transfer(attachment);
  }
  if (running_) co_await removeArchived();
}

Task<> AttachmentQueue::transfer(Attachment attachment) {
  // The failure is brought out as a value, because the policy has to be awaited and co_await isn't
  // allowed in a catch block.
  const auto failure = co_await failureOf([&]() -> Task<> {
    switch (attachment.state) {
      case AttachmentState::QueuedForUpload:
        co_await upload(attachment);
        break;
      case AttachmentState::QueuedForDownload:
        co_await download(attachment);
        break;
      default:
        co_await remove(attachment);
    }
  });
  if (failure) co_await settleFailure(attachment, failure);
}

Task<> AttachmentQueue::upload(Attachment attachment) {
  if (!co_await isCurrent(attachment)) co_return;
  co_await setup_.remote->uploadFile(attachment);
  // When the file was saved again meanwhile, its row waits for the new content's upload.
  co_await updateIfCurrent(attachment, "state = 3, has_synced = 1");
}

Task<> AttachmentQueue::download(Attachment attachment) {
  // store() is just replacing this file and will queue the row for upload.
  if (saving_ == attachment.id) co_return;
  // Known before its row is looked at, so that no save slips in between.
  const auto download = download_ = std::make_shared<Download>(attachment.id);
  // Held back until `ended` is set below. If the exception left at once, a store() waiting for
  // this download would never go on.
  std::exception_ptr failure;
  try {
    if (co_await isCurrent(attachment)) {
      WatchedStream content(co_await setup_.remote->downloadFile(attachment), download);
      const qint64 size = co_await setup_.local->saveFile(attachment.filename, content);
      // Does nothing if the row was archived during the download. The statement after it then
      // marks the row as synced, so that removeArchived() deletes the file too.
      co_await updateIfCurrent(attachment, "state = 3, has_synced = 1, local_uri = filename, size = ?",
                               {size});
      // When nobody wants it any more, its file goes with the archived row.
      co_await setup_.database->execute(
          "UPDATE " + setup_.table + " SET has_synced = 1 WHERE id = ? AND state = 4", {attachment.id});
    }
  } catch (...) {
    failure = std::current_exception();
  }
  download_.reset();
  download->ended.set();
  // A superseded download was broken off on purpose, so the policy isn't asked about it.
  if (failure && !download->superseded) std::rethrow_exception(failure);
}

// The back end comes first: if that fails, file and row are still here and the deletion can be
// tried again.
Task<> AttachmentQueue::remove(Attachment attachment) {
  if (!co_await isCurrent(attachment)) co_return;
  co_await setup_.remote->deleteFile(attachment);
  co_await files_.run([this, attachment] { return removeFileAndRow(attachment, true); });
}

Task<> AttachmentQueue::settleFailure(Attachment attachment, std::exception_ptr error) {
  // Stays the answer if the policy throws, whether to ask for a later try or by a failure of its
  // own.
  AfterFailure answer = AfterFailure::LeaveUnchanged;
  try {
    AttachmentPolicy& policy = *setup_.policy;
    switch (attachment.state) {
      case AttachmentState::QueuedForUpload:
        answer = co_await policy.uploadFailed(attachment, error);
        break;
      case AttachmentState::QueuedForDownload:
        answer = co_await policy.downloadFailed(attachment, error);
        break;
      default:
        answer = co_await policy.deletionFailed(attachment, error);
    }
  } catch (const TransferRetryLater&) {
  } catch (const std::exception& failure) {
    AppLogger::warning("Attachment queue: the failed transfer of " + attachment.id + " was not settled",
                       failure);
  }
  // Changes nothing but the timestamp. The watch compares ids and states only, so this doesn't
  // start a pass at once.
  if (answer == AfterFailure::Retry) co_await updateIfCurrent(attachment, "state = state");
  if (answer != AfterFailure::Archive) co_return;
  // Giving up a deletion means giving up the one at the back end: file and row still go from this
  // computer.
  if (attachment.state == AttachmentState::QueuedForDeletion)
    co_await files_.run([this, attachment] { return removeFileAndRow(attachment, true); });
  else
    co_await updateIfCurrent(attachment, "state = 4");
  // The next half-minute tick compares again and queues the file anew if it is still wanted.
  wantedIsOutOfDate_ = true;
}

Task<> AttachmentQueue::removeArchived() {
  const QList<Attachment> archived = co_await rows("state = 4");
  // A file that isn't marked as synced stays on the disk when its row goes, as it may be the only
  // copy.
  for (const Attachment& attachment : archived)
    co_await files_.run([this, attachment] { return removeFileAndRow(attachment, attachment.hasSynced); });
}

Task<> AttachmentQueue::removeFileAndRow(Attachment attachment, bool withFile) {
  // Looked up here, within files_, and not by the caller: a save may have renewed the row while
  // this was waiting its turn.
  if (!co_await isCurrent(attachment)) co_return;
  // Before the row: if it fails, the row is still there for another try.
  if (withFile) co_await setup_.local->deleteFile(attachment.filename);
  co_await setup_.database->execute(
      "DELETE FROM " + setup_.table + " WHERE id = ? AND ifnull(timestamp, 0) = ?",
      {attachment.id, attachment.timestamp});
}

// ---- Wanted files

void AttachmentQueue::wantedChanged() {
  if (!running_) return;
  wantedRequested_ = true;
  if (!evaluating_) launch(evaluateWanted(), "Attachment queue");
}

Task<> AttachmentQueue::evaluateWanted() {
  const auto self = shared_from_this();
  evaluating_ = true;
  evaluationEnded_ = {};
  while (wantedRequested_ && running_) {
    // Reset before the first wait, so that a request arriving during the comparison brings another
    // round.
    wantedRequested_ = wantedIsOutOfDate_ = false;
    try {
      // From here on finished saves are noted. Without that, a file saved and uploaded while the
      // list is put together would be missing from it and be archived as unwanted.
      savedMeanwhile_.clear();
      const QList<WantedAttachment> wanted = co_await setup_.wanted();
      if (running_) co_await files_.run([this, wanted] { return applyWanted(wanted); });
    } catch (const std::exception& error) {
      AppLogger::warning("Attachment queue: the wanted files could not be determined", error);
      // Leaves the next try to the timer instead of repeating at once.
      wantedIsOutOfDate_ = true;
    }
  }
  evaluating_ = false;
  evaluationEnded_.set();
}

Task<> AttachmentQueue::applyWanted(QList<WantedAttachment> wanted) {
  const QList<Attachment> all = co_await rows("true");
  QStringList archivedNames;
  // compare() asks about the file only for archived rows, so no others are looked up.
  for (const Attachment& row : all)
    if (row.state == AttachmentState::Archived) archivedNames.append(row.filename);
  QSet<QString> existing;
  if (!archivedNames.isEmpty()) existing = co_await setup_.local->existingFiles(archivedNames);
  // The worker gets copies, so the queue can go on changing its own set meanwhile.
  const auto [added, changed] = co_await onWorker(
      [=, saved = savedMeanwhile_, now = now()] { return compare(wanted, all, existing, saved, now); });
  if (added.isEmpty() && changed.isEmpty()) co_return;
  const QString table = setup_.table;
  co_await setup_.database->write([=](Transaction& transaction) {
    transaction.runEach("INSERT OR IGNORE INTO " + table +
                            "(id, filename, timestamp, media_type, meta_data, state, has_synced) "
                            "VALUES (?, ?, ?, ?, ?, 0, 0)",
                        added);
    // A row that changed since it was read is skipped here.
    transaction.runEach(
        "UPDATE " + table + " SET state = ?, timestamp = ? WHERE id = ? AND ifnull(timestamp, 0) = ?",
        changed);
  });
  // The watch doesn't report a synced row that becomes archived, as it sees neither state. This
  // request gets it removed.
  requestPass();
}

// ---- Saving and deleting

Task<Attachment> AttachmentQueue::saveFile(WantedAttachment file, std::unique_ptr<ByteStream> content,
                                           Hook hook) {
  const auto self = shared_from_this();
  // A lambda that captures by copy can't take a unique_ptr.
  const std::shared_ptr<ByteStream> shared = std::move(content);
  Attachment saved = co_await files_.run([=] { return self->store(file, shared, hook); });
  savedMeanwhile_.insert(file.id);
  // Does nothing on a stopped queue; the row waits in the table for the next start.
  requestPass();
  co_return saved;
}

Task<Attachment> AttachmentQueue::store(WantedAttachment file, std::shared_ptr<ByteStream> content,
                                        Hook hook) {
  saving_ = file.id;
  // Clears it on failure as well, or download() would go on skipping this file.
  const auto saved = qScopeGuard([this] { saving_.clear(); });
  // The copy keeps the object alive, since download() lets go of download_ before it sets `ended`.
  // Only after that wait is the file written, so the old content can't land on the new.
  if (const auto download = download_; download && download->id == file.id) {
    download->superseded = true;
    co_await download->ended;
  }
  std::optional<qint64> size;
  // Without content the file isn't touched and the size stays unknown, but the row is queued for
  // upload all the same.
  if (content) size = co_await setup_.local->saveFile(file.filename, *content);
  const QString table = setup_.table;
  const qint64 time = now();
  co_return co_await setup_.database->write([=](Transaction& transaction) {
    // Read within the transaction, so the new time is later than the one it replaces. An upload of
    // the old content then can't mark this row as synced.
    const qint64 before = transaction.number("SELECT timestamp FROM " + table + " WHERE id = ?", {file.id});
    const Attachment row{file.id,
                         file.filename,
                         file.filename,
                         qMax(time, before + 1),
                         size,
                         file.mediaType,
                         AttachmentState::QueuedForUpload,
                         false,
                         file.metaData};
    transaction.run(
        "INSERT OR REPLACE INTO " + table +
            "(id, filename, local_uri, timestamp, size, media_type, state, has_synced, meta_data) VALUES "
            "(?, ?, ?, ?, ?, ?, 1, 0, ?)",
        {row.id, row.filename, row.localUri, row.timestamp, row.size, row.mediaType, row.metaData});
    // Writes of the hook belong to the same transaction as the row.
    if (hook) hook(transaction, row);
    return row;
  });
}

// Only queues the deletion and throws if there is no such row. The file itself goes in a later
// pass, after the back end's copy.
Task<Attachment> AttachmentQueue::deleteFile(QString id, Hook hook) {
  const auto self = shared_from_this();
  const QString table = setup_.table;
  const qint64 time = now();
  const Attachment deleted = co_await setup_.database->write([=](Transaction& transaction) {
    auto row = transaction.first("SELECT * FROM " + table + " WHERE id = ?", {id}, Attachment::fromRow);
    if (!row) throw DatabaseError("no attachment " + id.toStdString());
    row->state = AttachmentState::QueuedForDeletion;
    // compare() archives an unlisted deletion that counts as synced; cleared, the row stays queued
    // until it is carried out.
    row->hasSynced = false;
    row->timestamp = qMax(time, row->timestamp + 1);
    transaction.run("UPDATE " + table + " SET state = 2, has_synced = 0, timestamp = ? WHERE id = ?",
                    {row->timestamp, id});
    if (hook) hook(transaction, *row);
    return *row;
  });
  requestPass();
  co_return deleted;
}

// ---- Rows

Task<QList<Attachment>> AttachmentQueue::rows(QString where, SqlValues values) {
  // The condition becomes part of the statement and may end in an ORDER BY, as in pass(). Values
  // belong in `values`.
  const QString sql = "SELECT * FROM " + setup_.table + " WHERE " + where;
  return setup_.database->read([=](Reader& reader) { return reader.all(sql, values, Attachment::fromRow); });
}

// False as soon as the row is gone, has another state or was touched since. A NULL timestamp
// counts as 0.
Task<bool> AttachmentQueue::isCurrent(Attachment attachment) {
  const QList<Attachment> found = co_await rows("id = ? AND state = ? AND ifnull(timestamp, 0) = ?",
                                                {attachment.id, int(attachment.state), attachment.timestamp});
  co_return !found.isEmpty();
}

Task<> AttachmentQueue::updateIfCurrent(Attachment known, QString assignments, SqlValues values) {
  // The assignments' own values must come first, as their placeholders do. Known at 500 with the
  // clock at 400, the row gets 501; if it has changed meanwhile, nothing is written and nothing
  // reported.
  values << qMax(now(), known.timestamp + 1) << known.id << int(known.state) << known.timestamp;
  co_await setup_.database->execute(
      "UPDATE " + setup_.table + " SET " + assignments +
          ", timestamp = ? WHERE id = ? AND state = ? AND ifnull(timestamp, 0) = ?",
      values);
}
