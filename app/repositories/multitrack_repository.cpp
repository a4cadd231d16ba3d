/*
 * Keeps multitrack preparations in two tables, one for this computer and one shared with others,
 * and decides which stored revision counts. Reads see both tables as one through kRevisions and
 * choose by Revision::rank. Most changes start from the newest revision or the caller's and end in
 * `save`, which guards the link to a recording and writes both tables within the same transaction.
 * publishLocalDrafts instead copies a local revision over a lower one in the shared table. The
 * rest handles download requests and what still waits for its upload.
 */
#include "app/repositories/multitrack_repository.h"

#include <algorithm>

#include "app/models/record_stamps.h"
#include "app/repositories/mixed_elsewhere.h"
#include "app/repositories/repository_write.h"
#include "core/values/stored_after.h"
#include "sync/attachment.h"

namespace {

// In parentheses, so that it can stand after FROM like a table. UNION ALL keeps both rows of an
// id, so whoever reads from it has to expect two and choose between them.
const QString kRevisions = QStringLiteral(
    "(SELECT id, owner_id, recording_id, document FROM multitrack_preparations UNION ALL "
    "SELECT id, owner_id, recording_id, document FROM local_multitrack_preparations)");

struct Revision {
  MultitrackPreparation preparation;
  QDateTime editedAt;

  /// What is gone for good stays gone, and what became a recording stays linked to it.
  auto rank() const {
    // Compared from left to right: a deleted revision beats a later edit, and a linked one beats a
    // later one without a link. Only then does the time decide, and the revision id settles equal
    // times, so each computer picks the same one.
    return std::tuple(preparation.deleted, preparation.recordingId.has_value(), editedAt,
                      preparation.revisionId);
  }
};

QDateTime timeOf(const MultitrackPreparation& preparation) {
  const auto time = TimeFormatUtils::parseStored(preparation.editedAt);
  // Without a time a revision can't be ranked, so it is treated like a document that can't be
  // read.
  if (!time) throw std::invalid_argument("A preparation without a time");
  return *time;
}

/// Throws std::invalid_argument for a document that can't be read.
Revision revisionOf(const Row& row) {
  const auto preparation = MultitrackPreparation::fromRow(row);
  return {preparation, timeOf(preparation)};
}

// The forgiving form of revisionOf for lists, where one bad document must not cost the others.
std::optional<Revision> readRevision(const Row& row) {
  try {
    return revisionOf(row);
  } catch (const std::exception& error) {
    AppLogger::warning("Left out a preparation that can't be read", error);
  }
  return std::nullopt;
}

QList<MultitrackPreparation> readAll(Reader& reader, const QString& ownerId,
                                     MultitrackRepository::Include include) {
  QHash<QString, Revision> newest;
  reader.each("SELECT * FROM " + kRevisions + " WHERE owner_id = ?", {ownerId}, [&](const Row& row) {
    const auto revision = readRevision(row);
    // Only this row is skipped: if the other table holds a readable revision of the same id, that
    // one is shown.
    if (!revision) return;
    const auto known = newest.find(revision->preparation.id);
    if (known == newest.end())
      newest.insert(revision->preparation.id, *revision);
    else if (known->rank() < revision->rank())
      *known = *revision;
  });
  // Filtered only now that the newest revision of each id is known. Leaving deleted rows out of
  // the query would let an older revision in the other table win and bring the preparation back.
  newest.removeIf([&](const auto& entry) {
    const MultitrackPreparation& preparation = entry.value().preparation;
    if (include == MultitrackRepository::WithTrashAndDeleted) return false;
    return preparation.deleted || (include == MultitrackRepository::Present && preparation.isTrashed());
  });
  QList<Revision> revisions = newest.values();
  // Latest edit first. Rank would be wrong here, as it would put linked preparations above more
  // recent ones.
  std::ranges::sort(revisions, std::ranges::greater(), [](const Revision& revision) {
    return std::pair(revision.editedAt, revision.preparation.revisionId);
  });
  QList<MultitrackPreparation> result;
  for (const Revision& revision : revisions) result.append(revision.preparation);
  return result;
}

/// Throws when there is none, or when one of its documents can't be read.
MultitrackPreparation newestOf(Reader& reader, const QString& ownerId, const QString& id) {
  // Uses revisionOf and not readRevision: a change must not build on an older revision because the
  // newer one couldn't be read.
  const QList<Revision> revisions =
      reader.all("SELECT * FROM " + kRevisions + " WHERE id = ? AND owner_id = ?", {id, ownerId}, revisionOf);
  // After a save both tables hold the same revision, so a tie is normal and either row will do.
  const auto newest = std::ranges::max_element(revisions, {}, &Revision::rank);
  if (newest == revisions.end() || newest->preparation.deleted)
    throw std::runtime_error("Preparation is not available");
  return newest->preparation;
}

/// A new revision of the same preparation, made now.
MultitrackPreparation changed(Transaction& transaction, MultitrackPreparation preparation) {
  // The former time goes into the query, so the new one is set in relation to it and not by the
  // clock alone.
  preparation.editedAt = transaction.text("SELECT later_than(?)", {preparation.editedAt});
  preparation.revisionId = newId();
  return preparation;
}

void store(Transaction& transaction, const QString& table, const QString& ownerId, const QString& id,
           const QString& document, const std::optional<QString>& recordingId) {
  // The link is stored in a column beside the document, so that save and linkRecording can check
  // it without reading documents. The table's name becomes part of the SQL: pass only fixed names.
  transaction.run(
      "INSERT OR REPLACE INTO " + table + " (id, owner_id, document, recording_id) VALUES (?, ?, ?, ?)",
      {id, ownerId, document, recordingId});
}

/// Tells other computers that the preparation is gone, and nothing of what it was.
MultitrackPreparation tombstoneOf(Transaction& transaction, MultitrackPreparation preparation) {
  // The link to a recording is left in place on purpose: save refuses a revision that lacks the
  // stored one. The trash time goes because `deleted` takes over from it.
  preparation.deleted = true;
  preparation.deletedAt.reset();
  preparation.title.clear();
  preparation.sources.clear();
  return changed(transaction, preparation);
}

}  // namespace

// ---- Reading

Task<QList<MultitrackPreparation>> MultitrackRepository::getAll(Include include) const {
  // The owner is copied into the lambda, so the read doesn't depend on this repository still being
  // there.
  return database_->read([=, owner = ownerId_](Reader& reader) { return readAll(reader, owner, include); });
}

WatchQuery MultitrackRepository::watchAll(std::function<void(QList<MultitrackPreparation>)> changed,
                                          WatchFailed failed, Include include) const {
  return database_->watch([=, owner = ownerId_](Reader& reader) { return readAll(reader, owner, include); },
                          std::move(changed), {.failed = std::move(failed)});
}

Task<std::optional<MultitrackPreparation>> MultitrackRepository::getSavedHere(QString id) const {
  return database_->read([id, owner = ownerId_](Reader& reader) -> std::optional<MultitrackPreparation> {
    // `first` gives an optional around readRevision's own, so value_or folds "no row" and "can't
    // be read" into one. A deleted preparation is returned like any other: the caller has to look
    // at `deleted`.
    const auto saved = reader
                           .first("SELECT * FROM local_multitrack_preparations WHERE id = ? AND owner_id = ?",
                                  {id, owner}, readRevision)
                           .value_or(std::nullopt);
    if (!saved) return std::nullopt;
    return saved->preparation;
  });
}

Task<QSet<QString>> MultitrackRepository::getUnreadable() const {
  return database_->read([owner = ownerId_](Reader& reader) {
    QSet<QString> ids;
    reader.each("SELECT * FROM " + kRevisions + " WHERE owner_id = ?", {owner}, [&](const Row& row) {
      // One bad row is enough, so an id can be listed here while getAll still shows it from its
      // other row.
      if (!readRevision(row)) ids.insert(row.text("id"));
    });
    return ids;
  });
}

std::strong_ordering MultitrackRepository::compare(const MultitrackPreparation& a,
                                                   const MultitrackPreparation& b) {
  // Goes by time and revision id alone, without the deletion and the link that rank puts first.
  // Throws std::invalid_argument if either one has no readable time.
  const auto time = timeOf(a).toMSecsSinceEpoch() <=> timeOf(b).toMSecsSinceEpoch();
  return time != 0 ? time : QString::compare(a.revisionId, b.revisionId) <=> 0;
}

// ---- Changing

QString MultitrackRepository::timeOfChange(const MultitrackPreparation& changed, const QString& at) const {
  // When `at` can't be read, the current time takes its place. The result is then set against the
  // time of the revision being changed.
  const auto asked = TimeFormatUtils::parseStored(at);
  return storedAfter(changed.editedAt, database_->shared(asked.value_or(QDateTime::currentDateTimeUtc())));
}

// Runs in the caller's transaction, so the check of the link and both writes see the same state.
// Every change but publishLocalDrafts ends here.
void MultitrackRepository::save(Transaction& transaction, const QString& ownerId,
                                const MultitrackPreparation& preparation) {
  loggedNow("Could not save preparation", [&] {
    const auto linked =
        transaction.first("SELECT recording_id FROM " + kRevisions +
                              " WHERE id = ? AND owner_id = ? AND recording_id IS NOT NULL",
                          {preparation.id, ownerId}, [](const Row& row) { return row.text(0); });
    // Once a link is stored, only a revision with the same link passes. If `r1` is stored, a
    // revision without a link is refused just like one linked to `r2`.
    if (linked && linked != preparation.recordingId) throw MixedElsewhere();
    const QString document = preparation.document();
    // Both tables get the same text, so the local row and the shared one have the same rank
    // afterwards.
    for (const char* table : {"local_multitrack_preparations", "multitrack_preparations"})
      store(transaction, table, ownerId, preparation.id, document, preparation.recordingId);
  });
}

Task<> MultitrackRepository::remove(MultitrackPreparation preparation) const {
  return database_->write([preparation, owner = ownerId_](Transaction& transaction) {
    // Without this check an unknown id would get a tombstone. Rows are only counted and not read,
    // so a preparation whose document is damaged can still be removed.
    if (transaction.number("SELECT count(*) FROM " + kRevisions + " WHERE id = ? AND owner_id = ?",
                           {preparation.id, owner}) == 0)
      throw std::runtime_error("Preparation is not available");
    // The tombstone is made from the caller's copy. If that copy lacks a link that was stored
    // meanwhile, save throws MixedElsewhere and the preparation stays.
    save(transaction, owner, tombstoneOf(transaction, preparation));
  });
}

Task<MultitrackPreparation> MultitrackRepository::rename(QString id, QString title) const {
  return database_->write([id, title, owner = ownerId_](Transaction& transaction) {
    MultitrackPreparation renamed = changed(transaction, newestOf(transaction, owner, id));
    renamed.title = title.trimmed();
    // Renaming also takes the preparation out of the trash.
    renamed.deletedAt.reset();
    save(transaction, owner, renamed);
    return renamed;
  });
}

Task<> MultitrackRepository::setTrashed(QString id, bool trashed) const {
  return database_->write([id, trashed, owner = ownerId_](Transaction& transaction) {
    const MultitrackPreparation newest = newestOf(transaction, owner, id);
    // Returns before a new revision is made: otherwise a repeated call would move the edit time
    // and queue another upload for nothing.
    if (newest.isTrashed() == trashed) return;
    MultitrackPreparation moved = changed(transaction, newest);
    // The trash time is the time of the revision itself, so the two can't disagree.
    moved.deletedAt = trashed ? std::optional(moved.editedAt) : std::nullopt;
    save(transaction, owner, moved);
  });
}

Task<MultitrackPreparation> MultitrackRepository::linkRecording(MultitrackPreparation preparation,
                                                                QString recordingId) const {
  return database_->write([preparation, recordingId, owner = ownerId_](Transaction& transaction) {
    // One entry for each stored row. An empty list means that there is no such preparation; an
    // empty entry means a row without a link.
    const auto links = transaction.all(
        "SELECT recording_id FROM " + kRevisions + " WHERE id = ? AND owner_id = ?", {preparation.id, owner},
        [](const Row& row) { return row.optionalText("recording_id"); });
    if (links.isEmpty()) throw std::runtime_error("Preparation is not available");
    // Linking again to the same recording passes, so the call can be repeated. With the rows
    // {none, `r1`}, `r1` is accepted and `r2` throws.
    for (const auto& link : links)
      if (link && *link != recordingId)
        throw std::runtime_error("Preparation is already linked to a podcast");
    // What is stored is the caller's preparation with the link added, not the newest revision from
    // the tables.
    const MultitrackPreparation linked = preparation.linkedTo(recordingId);
    save(transaction, owner, linked);
    return linked;
  });
}

// A stored link can't be taken off, as save refuses that. So the content goes on under a new id
// without a link, its files and download request move along, and the old id gets a tombstone, all
// in one transaction.
Task<MultitrackPreparation> MultitrackRepository::unlink(MultitrackPreparation preparation) const {
  return database_->write([id = preparation.id, owner = ownerId_](Transaction& transaction) {
    const MultitrackPreparation newest = newestOf(transaction, owner, id);
    MultitrackPreparation unlinked = changed(transaction, newest);
    unlinked.id = newId();
    unlinked.recordingId.reset();
    save(transaction, owner, unlinked);
    // The files themselves stay where they are; only the preparation named in their metadata
    // changes. json_valid comes first because json_extract fails on text that isn't JSON.
    transaction.run(
        "UPDATE multitrack_attachments SET meta_data = json_set(meta_data, '$.preparation', ?) WHERE "
        "json_valid(meta_data) AND json_extract(meta_data, '$.preparation') = ? AND json_extract(meta_data, "
        "'$.owner') = ?",
        {unlinked.id, id, owner});
    // Copies the request only if there is one, with its audio flag. The old row goes afterwards,
    // since this statement reads it.
    transaction.run(
        "INSERT OR REPLACE INTO multitrack_downloads (id, owner_id, audio) SELECT ?, owner_id, audio FROM "
        "multitrack_downloads WHERE id = ? AND owner_id = ?",
        {unlinked.id, id, owner});
    transaction.run("DELETE FROM multitrack_downloads WHERE id = ? AND owner_id = ?", {id, owner});
    // Made from `newest`, which still has its recording, so that save accepts it.
    save(transaction, owner, tombstoneOf(transaction, newest));
    return unlinked;
  });
}

Task<> MultitrackRepository::publishLocalDrafts() const {
  return database_->write([owner = ownerId_](Transaction& transaction) {
    const auto drafts = transaction.all("SELECT * FROM local_multitrack_preparations WHERE owner_id = ?",
                                        {owner}, readRevision);
    for (const auto& draft : drafts) {
      // A draft that can't be read has no rank to compare, so it stays on this computer as it is.
      if (!draft) continue;
      const MultitrackPreparation& local = draft->preparation;
      const auto shared =
          transaction.first("SELECT * FROM multitrack_preparations WHERE id = ? AND owner_id = ?",
                            {local.id, owner}, readRevision);
      // The shared row stays when it ranks as high or higher, and also when it can't be read: what
      // can't be compared isn't overwritten.
      if (shared && (!*shared || (*shared)->rank() >= draft->rank())) continue;
      // A draft without a link gets past a linked row only if it is deleted, as rank looks at
      // deletion first. The link then stays in the column beside the tombstone.
      const auto link = shared ? (*shared)->preparation.recordingId : std::nullopt;
      // Writes the shared table alone, as the local row already holds this revision.
      store(transaction, "multitrack_preparations", owner, local.id, local.document(),
            local.recordingId ? local.recordingId : link);
    }
  });
}

// ---- Files on this computer

Task<> MultitrackRepository::requestDownload(QString id) const {
  return database_->write([id, owner = ownerId_](Transaction& transaction) {
    // A request that already includes audio is left alone, which saves a write. One without audio
    // is raised to 1.
    if (transaction.number("SELECT audio FROM multitrack_downloads WHERE id = ? AND owner_id = ?",
                           {id, owner}) != 1)
      transaction.run("INSERT OR REPLACE INTO multitrack_downloads (id, owner_id, audio) VALUES (?, ?, 1)",
                      {id, owner});
  });
}

Task<> MultitrackRepository::forgetDownload(QString id) const {
  return database_->execute("DELETE FROM multitrack_downloads WHERE id = ? AND owner_id = ?", {id, ownerId_});
}

Task<> MultitrackRepository::forgetProjectRequests() const {
  // Requests with audio = 1 stay.
  return database_->execute("DELETE FROM multitrack_downloads WHERE owner_id = ? AND audio = 0", {ownerId_});
}

Task<QHash<QString, bool>> MultitrackRepository::downloadRequests() const {
  return database_->read([owner = ownerId_](Reader& reader) {
    QHash<QString, bool> requests;
    reader.each("SELECT id, audio FROM multitrack_downloads WHERE owner_id = ?", {owner},
                [&](const Row& row) { requests.insert(row.text(0), row.integer(1) == 1); });
    return requests;
  });
}

WatchQuery MultitrackRepository::watchDownloadRequests(std::function<void()> changed,
                                                       WatchFailed failed) const {
  return database_->watch(
      [](Reader& reader) {
        // The sum isn't handed on: `changed` only learns that it should read again. Revisions are
        // counted too, since a new one can change what there is to download.
        return reader.number("SELECT (SELECT count(*) FROM multitrack_downloads) + (SELECT count(*) FROM " +
                             kRevisions + ")");
      },
      [changed = std::move(changed)](qint64) { changed(); }, {.failed = std::move(failed)});
}

Task<QSet<QString>> MultitrackRepository::getWaitingForUpload() const {
  return database_->read([owner = ownerId_](Reader& reader) {
    QSet<QString> ids;
    // Two things can wait: a file in the upload queue, found through the preparation in its
    // metadata, and a change to the preparation itself in ps_crud. UNION lists an id only once if
    // both wait.
    reader.each(
        "SELECT json_extract(meta_data, '$.preparation') FROM multitrack_attachments WHERE state = ? AND "
        "json_valid(meta_data) AND json_extract(meta_data, '$.owner') = ? UNION SELECT json_extract(data, "
        "'$.id') FROM ps_crud WHERE json_extract(data, '$.type') = 'multitrack_preparations'",
        {int(AttachmentState::QueuedForUpload), owner}, [&](const Row& row) { ids.insert(row.text(0)); });
    return ids;
  });
}

Task<bool> MultitrackRepository::preparationHasPendingUploads(QString id) const {
  // Builds the whole set for one answer; when asking about many ids, call getWaitingForUpload
  // once.
  co_return (co_await getWaitingForUpload()).contains(id);
}

Task<bool> MultitrackRepository::hasPendingUploads() const {
  return database_->read([](Reader& reader) {
    // Looks at files alone, of any owner. It can be false while getWaitingForUpload still lists a
    // preparation whose change hasn't been sent.
    return reader.number("SELECT EXISTS (SELECT 1 FROM multitrack_attachments WHERE state = ?)",
                         {int(AttachmentState::QueuedForUpload)}) != 0;
  });
}

namespace {
/// Calls `changed` when the text that the query gives is another one.
WatchQuery watchNews(Database& database, QString query, std::function<void()> changed, WatchFailed failed) {
  // The query has to name its column `news`. All its rows are joined into one text, so a change in
  // any row makes the whole text differ.
  return database.watch(
      [query](Reader& reader) { return reader.text("SELECT group_concat(news) FROM (" + query + ")"); },
      [changed = std::move(changed), before = std::optional<QString>()](const QString& now) mutable {
        // `before` starts out empty, which differs from any text, so the first result calls
        // `changed` as well.
        if (std::exchange(before, now) != now) changed();
      },
      {.failed = std::move(failed)});
}

// The ifnull calls matter: joining with NULL gives NULL, and group_concat skips it, so a file that
// isn't here yet would be missing from the text. File `a` in state 2 with neither value reads
// `a20`.
const QString kTransferNews = QStringLiteral(
    "SELECT id || state || ifnull(has_synced, 0) || ifnull(local_uri, '') AS news FROM "
    "multitrack_attachments");
}  // namespace

WatchQuery MultitrackRepository::watchTransfers(std::function<void()> changed, WatchFailed failed) const {
  return watchNews(*database_, kTransferNews, std::move(changed), std::move(failed));
}

// Adds the queued changes of preparations to the news of watchTransfers, so it also speaks up when
// one of them has been sent. The column's name comes from the first SELECT, so the second needs no
// alias.
WatchQuery MultitrackRepository::watchFileStates(std::function<void()> changed, WatchFailed failed) const {
  // Other writes pass through the same queue: only what concerns preparations is news.
  return watchNews(*database_,
                   kTransferNews +
                       " UNION ALL SELECT id FROM ps_crud WHERE json_extract(data, '$.type') = "
                       "'multitrack_preparations'",
                   std::move(changed), std::move(failed));
}
