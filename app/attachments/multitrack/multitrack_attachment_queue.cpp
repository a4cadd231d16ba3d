/*
 * Stores the files of multitrack preparations, decides which of them this computer should hold,
 * and deletes them. Files go through store() into the queue, whose rows carry the owner and the
 * preparation in their metadata, and rowsOf() finds them again by that. discard() and
 * deleteFilesOf() run while syncing is paused and delete files before rows, because the rows lead
 * back to files that couldn't be deleted. The object comes from create(), which sets up the
 * storage, the remote side and the queue, and prepare() clears up once.
 */
#include "app/attachments/multitrack/multitrack_attachment_queue.h"

#include <QFileInfo>

#include "app/attachments/account_transfers.h"
#include "app/attachments/multitrack/preparation_files.h"
#include "app/attachments/multitrack/preparation_remote.h"
#include "app/attachments/recordings/podcast_local_copies.h"
#include "app/attachments/recordings/recording_local_files.h"
#include "app/models/record_stamps.h"
#include "app/repositories/recording_repository.h"
#include "app/services/storage/app_paths.h"
#include "core/files/files.h"
#include "core/reports/logger.h"
#include "core/waiting/worker.h"

namespace {

// 64 MiB, or 67,108,864 bytes. importSource() cuts longer tracks into files of at most this size.
constexpr qint64 kLongestPiece = 64 << 20;
const QString kTable = QStringLiteral("multitrack_attachments");
const QString kMediaType = QStringLiteral("application/octet-stream");

/// Passes a content on until it is no longer wanted.
class CancellableContent : public ByteStream {
 public:
  CancellableContent(std::unique_ptr<ByteStream> content, Cancellation cancellation)
      : content_(std::move(content)), cancellation_(std::move(cancellation)) {}
  // The check comes before a piece is asked for, so a cancellation takes effect between two pieces
  // and not within one. It throws from the call itself, since this is no coroutine.
  Task<QByteArray> next() override {
    cancellation_.throwIfCancelled();
    return content_->next();
  }

 private:
  std::unique_ptr<ByteStream> content_;
  Cancellation cancellation_;
};

/// A content that is held in memory anyway.
class HeldContent : public ByteStream {
 public:
  explicit HeldContent(QByteArray bytes) : bytes_(std::move(bytes)) {}
  // Gives the whole content once; the empty array of the next call tells the reader that it is
  // over.
  Task<QByteArray> next() override { co_return std::exchange(bytes_, {}); }

 private:
  QByteArray bytes_;
};

/// Several files as one.
class JoinedFiles : public ByteStream {
 public:
  explicit JoinedFiles(QStringList paths) : paths_(std::move(paths)) {}
  // An empty piece from one file only means its end, whereas an empty result would end the whole
  // content, so the loop goes on to the next file. Files of 64 and 22 MiB are thus read as one of
  // 86, and the second is opened only when its turn comes.
  Task<QByteArray> next() override {
    while (true) {
      if (!current_) {
        if (paths_.isEmpty()) co_return QByteArray();
        current_ = readFilePieces(paths_.takeFirst());
      }
      const QByteArray piece = co_await current_->next();
      if (!piece.isEmpty()) co_return piece;
      current_.reset();
    }
  }

 private:
  QStringList paths_;
  std::unique_ptr<ByteStream> current_;
};

}  // namespace

// Methods here call shared_from_this(), which throws unless a shared_ptr already owns the object,
// so it is handed to one before build() runs.
std::shared_ptr<MultitrackAttachmentQueue> MultitrackAttachmentQueue::create(Setup setup) {
  std::shared_ptr<MultitrackAttachmentQueue> queue(new MultitrackAttachmentQueue(std::move(setup)));
  queue->build();
  return queue;
}

void MultitrackAttachmentQueue::build() {
  storage_ = std::make_shared<AtomicLocalStorage>(setup_.storageRoot, QStringLiteral("multitrack"));
  remote_ = std::make_shared<PreparationRemote>(PreparationRemote::Setup{
      setup_.service, setup_.repository, storage_, setup_.downloads, backoff_, setup_.clock});
  makeQueue(remote_, {.database = setup_.repository.database(),
                      .table = kTable,
                      .local = storage_,
                      .policy = std::make_shared<PreparationTransferPolicy>(backoff_),
                      .throttle = 1000,
                      .clock = setup_.clock});
}

// ---- Life

Task<> MultitrackAttachmentQueue::prepare() {
  // The flag is set before the wait, so a second call doesn't start another cleanup, not even
  // while the first still runs or after it failed.
  if (!std::exchange(cleanedUp_, true)) co_await cleanupUnusedFiles();
  co_await setup_.repository.forgetProjectRequests();
  co_await setup_.repository.publishLocalDrafts();
}

void MultitrackAttachmentQueue::watch() {
  watches_.push_back(setup_.repository.watchDownloadRequests([queue = queue_] { queue->wantedChanged(); }));
}

// ---- What this computer should hold

Task<QList<WantedAttachment>> MultitrackAttachmentQueue::wantedFiles() {
  // Held by the coroutine, so the object outlives the waits below even if its last outside owner
  // lets go. The other methods that begin with this line do it for the same reason.
  const auto self = shared_from_this();
  const auto preparations = co_await setup_.repository.getAll(MultitrackRepository::WithTrash);
  const auto requests = co_await setup_.repository.downloadRequests();
  struct Wanted {
    QList<WantedAttachment> files;
    QHash<QString, QStringList> missing;  ///< File ids by preparation.
    QStringList awaited;                  ///< Preparations whose newest project comes.
  };
  Wanted wanted = co_await onWorker([=, folder = folder(), owner = setup_.repository.ownerId()] {
    Wanted result;
    for (const MultitrackPreparation& preparation : preparations) {
      // The request has three states: none, true for all files, and false for the project alone.
      // With project P and chunk A both missing and the request false, only P is listed; a file
      // that is here whole is listed in any case.
      const auto request = requests.constFind(preparation.id);
      for (const PreparationFile& file : preparation.files()) {
        const bool isHere = areWhole(folder, {file});
        const bool isAskedFor = request != requests.cend() && (*request || file == preparation.project);
        if (!isHere && !isAskedFor) continue;
        if (!isHere) result.missing[preparation.id].append(file.id);
        if (!isHere && file == preparation.project) result.awaited << preparation.id;
        result.files.append({file.id, nameOf(file), kMediaType,
                             PreparationFileOwner{owner, preparation.id, file.bytes}.metadata()});
      }
    }
    return result;
  });
  for (auto missing = wanted.missing.cbegin(); missing != wanted.missing.cend(); ++missing)
    setup_.downloads->expect(missing.value(), missing.key());
  // Until it is here, the one before may be open.
  QSet<QString> listed;
  // While a preparation's newest project is missing, its synced or still unsent rows are kept too,
  // unless they are listed already. With P2 awaited and rows for P1 (synced) and P2, only P1 is
  // added, which newestHere() can fall back on.
  for (const WantedAttachment& file : wanted.files) listed << file.id;
  for (const QString& id : wanted.awaited)
    for (const Attachment& row : co_await rowsOf(id))
      if ((row.state == AttachmentState::Synced || row.state == AttachmentState::QueuedForUpload) &&
          !listed.contains(row.id))
        wanted.files.append({row.id, row.filename, row.mediaType, row.metaData});
  // Nobody knows which files these use: none of them may go.
  for (const QString& id : co_await setup_.repository.getUnreadable())
    for (const Attachment& row : co_await rowsOf(id))
      wanted.files.append({row.id, row.filename, row.mediaType, row.metaData});
  co_return wanted.files;
}

// Without an id the second parameter is NULL, and the owner's rows match whatever their
// preparation. json_valid() keeps out rows with damaged metadata, on which json_extract() would
// fail.
Task<QList<Attachment>> MultitrackAttachmentQueue::rowsOf(std::optional<QString> preparationId) {
  return setup_.repository.database()->read([=, owner = setup_.repository.ownerId()](Reader& reader) {
    return reader.all(
        "SELECT * FROM " + kTable +
            " WHERE json_valid(meta_data) AND json_extract(meta_data, '$.owner') = ?1 AND (?2 IS "
            "NULL OR json_extract(meta_data, '$.preparation') = ?2)",
        {owner, preparationId}, Attachment::fromRow);
  });
}

// ---- Storing

Task<> MultitrackAttachmentQueue::whileImporting(std::function<Task<>()> import) {
  return syncing_->pauseFor(std::move(import));
}

Task<PreparationSource> MultitrackAttachmentQueue::importSource(QString preparationId, QString path,
                                                                SourceNaming naming,
                                                                Cancellation cancellation) {
  const auto self = shared_from_this();
  // What is uploaded before a preparation names it would be taken for a file that nobody wants.
  if (!syncing_->isPaused()) throw std::logic_error("Sources are imported inside whileImporting");
  const QFileInfo file(path);
  PreparationSource source{
      naming.sourceId.value_or(newId()), naming.name.value_or(file.fileName()), file.suffix().toLower(), {}};
  safeFileName(source.id, source.ext);
  const qint64 bytes = co_await onWorker([file] { return file.size(); });
  if (bytes == 0) throw FileError("The audio file is empty");
  // A file of 150 MiB gives pieces of 64, 64 and 22 MiB. They are appended in order, which
  // sourceFile() relies on to join them.
  for (qint64 start = 0; start < bytes; start += kLongestPiece) {
    const PreparationFile piece{newId(), qMin(kLongestPiece, bytes - start)};
    const Attachment stored = co_await store(
        preparationId, piece,
        std::make_unique<CancellableContent>(readFilePieces(path, start, piece.bytes), cancellation));
    // The size taken at the start no longer holds. Pieces stored before a failure keep their rows,
    // so discardFiles() can still find them.
    if (stored.size != piece.bytes) throw FileError("The audio file changed while it was read");
    source.chunks.append(piece);
  }
  co_return source;
}

Task<MultitrackPreparation> MultitrackAttachmentQueue::save(QByteArray project, QString editedAt,
                                                            MultitrackPreparation changed) {
  const auto self = shared_from_this();
  // A save makes a new revision and a new project id, so the project becomes an attachment of its
  // own and doesn't overwrite the one before. The sources are taken over as they are.
  MultitrackPreparation saved{.id = changed.id,
                              .title = changed.title,
                              .editedAt = setup_.repository.timeOfChange(changed, editedAt),
                              .revisionId = newId(),
                              .project = {newId(), project.size()},
                              .sources = changed.sources,
                              .recordingId = changed.recordingId};
  // What other computers make of it comes here by itself.
  co_await requestDownload(saved);
  // The preparation is written in the transaction that the queue hands to the hook, not in a step
  // after store() that might not come about: a stored project that no preparation names would
  // count as unused.
  co_await store(saved.id, saved.project, std::make_unique<HeldContent>(project),
                 [saved, owner = setup_.repository.ownerId()](Transaction& transaction, const Attachment&) {
                   MultitrackRepository::save(transaction, owner, saved);
                 });
  co_return saved;
}

Task<Attachment> MultitrackAttachmentQueue::store(QString preparationId, PreparationFile file,
                                                  std::unique_ptr<ByteStream> content,
                                                  AttachmentQueue::Hook hook) {
  const PreparationFileOwner owner{setup_.repository.ownerId(), preparationId, file.bytes};
  return queue_->saveFile({file.id, nameOf(file), kMediaType, owner.metadata()}, std::move(content),
                          std::move(hook));
}

// ---- Finding files

QString MultitrackAttachmentQueue::file(const PreparationFile& file) const {
  return storage_->path(nameOf(file));
}

Task<bool> MultitrackAttachmentQueue::filesAvailable(QList<PreparationFile> files) const {
  return onWorker([files, folder = folder()] { return areWhole(folder, files); });
}

// Looks for a version whose project can be opened: the given one, else the one saved here. If
// neither project is here the given one comes back, so the caller still has to check.
Task<MultitrackPreparation> MultitrackAttachmentQueue::newestHere(MultitrackPreparation preparation) const {
  const auto self = shared_from_this();
  if (co_await filesAvailable({preparation.project})) co_return preparation;
  auto saved = co_await setup_.repository.getSavedHere(preparation.id);
  if (!saved || !co_await filesAvailable({saved->project})) co_return preparation;
  // The files come from the version saved here, but the title, the trash and the recording follow
  // the given one.
  saved->title = preparation.title;
  saved->deletedAt = preparation.deletedAt;
  saved->recordingId = preparation.recordingId;
  co_return *saved;
}

// Without a track, all files of the preparation must be here. An unknown track throws at the call,
// before there is a task to wait for.
Task<bool> MultitrackAttachmentQueue::available(MultitrackPreparation preparation,
                                                std::optional<QString> trackId) const {
  if (!trackId) return filesAvailable(preparation.files());
  const auto source = std::ranges::find(preparation.sources, *trackId, &PreparationSource::id);
  if (source == preparation.sources.end()) throw std::invalid_argument("The preparation has no such track");
  return filesAvailable(source->chunks);
}

Task<QString> MultitrackAttachmentQueue::sourceFile(PreparationSource source, Cancellation cancellation) {
  const auto self = shared_from_this();
  const QString name = nameOf(source), path = storage_->path(name);
  qint64 bytes = 0;
  QStringList chunks;
  for (const PreparationFile& chunk : source.chunks) {
    bytes += chunk.bytes;
    chunks.append(file(chunk));
  }
  // The size is the test: chunks of 64 and 22 MiB need a file of 86 MiB, and one of another size
  // is made again from the chunks.
  const bool isThere = co_await onWorker([path, bytes] {
    const QFileInfo whole(path);
    return whole.isFile() && whole.size() == bytes;
  });
  if (isThere) co_return path;
  if (!co_await filesAvailable(source.chunks)) throw FileError("Track is still downloading");
  CancellableContent content(std::make_unique<JoinedFiles>(chunks), cancellation);
  co_await storage_->saveFile(name, content);
  co_return path;
}

Task<> MultitrackAttachmentQueue::dropSourceFile(PreparationSource source) {
  const auto self = shared_from_this();
  // A file that stays is no failure here, and one that goes can be joined again by sourceFile(),
  // since the chunks remain.
  co_await deleteWherePossible({nameOf(source)});
}

Task<> MultitrackAttachmentQueue::requestDownload(MultitrackPreparation preparation) {
  return setup_.repository.requestDownload(preparation.id);
}

// ---- Letting go of files

Task<> MultitrackAttachmentQueue::release(QString preparationId) {
  // The hook is copied first, so replacing it during the wait can't destroy the one that runs. The
  // other hooks are called in the same way.
  if (const auto hook = hooks.onReleasePreparation) co_await hook(preparationId);
}

Task<QStringList> MultitrackAttachmentQueue::deleteWherePossible(QStringList names) {
  return onWorker([names, storage = storage_] {
    QStringList left;
    for (const QString& name : names) {
      const QString path = storage->path(name);
      // A file that is gone already counts as deleted; only one that still exists after the
      // attempt is returned.
      if (!QFile::remove(path) && QFile::exists(path)) left.append(name);
    }
    if (!left.isEmpty())
      AppLogger::warning(QStringLiteral("%1 files of preparations could not be deleted").arg(left.size()));
    return left;
  });
}

Task<> MultitrackAttachmentQueue::deleteAll(QStringList names) {
  if (!(co_await deleteWherePossible(names)).isEmpty()) throw FileError("A file can't be deleted");
}

Task<> MultitrackAttachmentQueue::releaseSources(QList<PreparationSource> sources) {
  const auto self = shared_from_this();
  QStringList names = co_await onWorker([=, folder = folder()] { return reverbCachesIn(folder, sources); });
  for (const PreparationSource& source : sources) names << nameOf(source) << workingCopyOf(source);
  co_await deleteWherePossible(names);
}

Task<> MultitrackAttachmentQueue::discardFiles(QString preparationId, QList<PreparationSource> sources,
                                               QSet<QString> keep) {
  const auto self = shared_from_this();
  co_await syncing_->pauseFor([=] { return self->discard(preparationId, sources, keep); });
}

Task<> MultitrackAttachmentQueue::discard(QString preparationId, QList<PreparationSource> sources,
                                          QSet<QString> keep) {
  QHash<QString, QString> unused;  // File names by row id.
  for (const Attachment& row : co_await rowsOf(preparationId))
    if (!keep.contains(row.id)) unused.insert(row.id, row.filename);
  // Files before rows: if one can't be deleted this throws, and the rows are still there for
  // another try.
  co_await deleteAll(unused.values());
  co_await forgetRows(unused.keys());
  co_await releaseSources(sources);
}

Task<> MultitrackAttachmentQueue::forgetRows(QStringList ids) {
  QList<SqlValues> rows;
  for (const QString& id : ids) rows.append({id});
  return setup_.repository.database()->write([rows](Transaction& transaction) {
    transaction.runEach("DELETE FROM " + kTable + " WHERE id = ?", rows);
  });
}

Task<> MultitrackAttachmentQueue::removeLocalCopy(MultitrackPreparation preparation) {
  const auto self = shared_from_this();
  // The hook gets the removal as a function and so can choose when it runs. The function holds the
  // object, which might otherwise be gone by then.
  const auto removal = [self, preparation] { return self->removeCopy(preparation); };
  if (const auto hook = hooks.onRemoveLocalCopy)
    co_await hook(preparation, removal);
  else
    co_await removal();
}

Task<> MultitrackAttachmentQueue::removeCopy(MultitrackPreparation preparation) {
  const auto self = shared_from_this();
  // Checked twice: here, so a preparation that must stay isn't let go of for nothing, and again in
  // removeCopyNow() once syncing is paused.
  co_await throwWhileWaiting(preparation);
  co_await release(preparation.id);
  co_await syncing_->pauseFor([self, preparation] { return self->removeCopyNow(preparation); });
}

Task<> MultitrackAttachmentQueue::removeCopyNow(MultitrackPreparation preparation) {
  co_await throwWhileWaiting(preparation);  // Letting go of it may have saved it.
  co_await deleteFilesOf(preparation);
}

Task<> MultitrackAttachmentQueue::throwWhileWaiting(MultitrackPreparation preparation) {
  if (co_await setup_.repository.preparationHasPendingUploads(preparation.id))
    throw LocalCopyRemovalBlocked(false);
  // Another device may have given the preparation its id after the files were queued here.
  const QSet<QString> names = namesOf(preparation);
  for (const Attachment& row : co_await rowsOf({}))
    if (row.state == AttachmentState::QueuedForUpload && names.contains(row.filename))
      throw LocalCopyRemovalBlocked(false);
}

Task<> MultitrackAttachmentQueue::deleteFilesOf(MultitrackPreparation preparation) {
  // The request goes first; otherwise wantedFiles() would go on asking for the files that are
  // deleted here.
  co_await setup_.repository.forgetDownload(preparation.id);
  QSet<QString> names = namesOf(preparation);
  for (const Attachment& row : co_await rowsOf(preparation.id)) names.insert(row.filename);
  // A preparation that lost its recording goes on under another id with the same files.
  for (const MultitrackPreparation& other :
       co_await setup_.repository.getAll(MultitrackRepository::WithTrash)) {
    if (other.id == preparation.id) continue;
    // If this one has the files p1, c1 and c2 and the other p2, c1 and c2, only p1 goes. The
    // shared track is struck from the sources too, so its caches and its waveform stay.
    names -= namesOf(other);
    preparation.sources.removeIf(
        [&](const PreparationSource& source) { return other.sources.contains(source); });
  }
  names += co_await onWorker([=, folder = folder()] {
    const QStringList caches = reverbCachesIn(folder, preparation.sources);
    return QSet<QString>(caches.begin(), caches.end());
  });
  co_await deleteAll(names.values());
  QStringList tracks;
  for (const PreparationSource& source : preparation.sources) tracks << source.id;
  co_await deleteAttachmentPayloads(AppPaths::waveformCache(setup_.repository.ownerId()), tracks);
  QStringList ids;
  // Searched by file name among the owner's rows, because a row may carry another preparation's
  // id. By now the names are only those of deleted files.
  for (const Attachment& row : co_await rowsOf({}))
    if (names.contains(row.filename)) ids.append(row.id);
  co_await forgetRows(ids);
  setup_.downloads->forgetTag(preparation.id);
}

Task<> MultitrackAttachmentQueue::trashPreparation(MultitrackPreparation preparation) {
  const auto self = shared_from_this();
  // Letting go may save changes, so it comes before the preparation is marked.
  co_await release(preparation.id);
  co_await setup_.repository.setTrashed(preparation.id, true);
}

Task<> MultitrackAttachmentQueue::deletePreparation(MultitrackPreparation preparation) {
  const auto self = shared_from_this();
  // Once the preparation is removed from the database, a failed deletion leaves only files and
  // rows that cleanupUnusedFiles() can still find.
  co_await setup_.repository.remove(preparation);
  co_await syncing_->pauseFor([self, preparation] { return self->deleteFilesOf(preparation); });
  co_await deleteMixesOf(preparation.id);
}

Task<> MultitrackAttachmentQueue::deleteMixesOf(QString preparationId) {
  const QStringList mixes =
      co_await onWorker([=, folder = folder()] { return mixesIn(folder, preparationId); });
  co_await deleteWherePossible(mixes);
}

Task<> MultitrackAttachmentQueue::deleteForRecording(QString recordingId) {
  const auto self = shared_from_this();
  const auto recording = co_await RecordingRepository(setup_.repository.database()).getById(recordingId);
  // A recording that can't be found counts as not ready, so its preparations are unlinked and live
  // on.
  const bool wasReady = recording && recording->status == RecordingStatus::Ready;
  for (const MultitrackPreparation& preparation :
       co_await setup_.repository.getAll(MultitrackRepository::WithTrashAndDeleted)) {
    if (preparation.recordingId != recordingId) continue;
    co_await release(preparation.id);
    if (wasReady) {
      co_await deletePreparation(preparation);
    } else if (!preparation.deleted) {
      co_await setup_.repository.unlink(preparation);
      co_await deleteMixesOf(preparation.id);
    }
  }
}

Task<> MultitrackAttachmentQueue::cleanupUnusedFiles() {
  co_await storage_->removeStaleTemporaries();
  const MultitrackRepository& repository = setup_.repository;
  // A database that took a damaged one's place knows no preparation yet, and some tracks may be only here.
  if (!repository.database()->status().state().hasSynced) co_return;
  // Nobody knows which files such a preparation uses.
  if (!(co_await repository.getUnreadable()).isEmpty()) co_return;
  auto preparations = co_await repository.getAll(MultitrackRepository::WithTrash);
  // Adds the versions that newestHere() would open, so their files count as used. The loop runs
  // over a copy because the list grows meanwhile; doubles do no harm.
  for (const MultitrackPreparation& newest : QList(preparations)) preparations << co_await newestHere(newest);
  QStringList mixesInUse;
  if (setup_.filesBeingImported)
    for (const QString& path : setup_.filesBeingImported()) mixesInUse << QFileInfo(path).fileName();
  co_await deleteWherePossible(
      co_await onWorker([=, folder = folder()] { return unusedIn(folder, preparations, mixesInUse); }));
  QSet<QString> used;
  for (const MultitrackPreparation& preparation : preparations) used += namesOf(preparation);
  QHash<QString, QString> unused;  // Row ids by file name.
  for (const Attachment& row : co_await rowsOf({}))
    if (!used.contains(row.filename)) unused.insert(row.filename, row.id);
  // A name that could not be deleted is taken out, so its row stays and leads a later cleanup to
  // the file. With a and b unused and b locked, only a's row is forgotten.
  for (const QString& name : co_await deleteWherePossible(unused.keys())) unused.remove(name);
  co_await forgetRows(unused.values());
}

// ---- Before a sign-out

Task<> MultitrackAttachmentQueue::ensureSafeToWipe() {
  const auto self = shared_from_this();
  // The hook comes first, since what it saves may add uploads that the check must see.
  if (const auto hook = hooks.onFlushPendingChanges) co_await hook();
  if (co_await setup_.repository.hasPendingUploads()) throw MultitrackSignOutBlocked();
}

Task<> MultitrackAttachmentQueue::beforeWipe() {
  const auto self = shared_from_this();
  if (const auto hook = hooks.onBeforeWipe) co_await hook();
}
