#pragma once

#include <functional>

#include "app/attachments/account_queue.h"
#include "app/attachments/atomic_local_storage.h"
#include "app/attachments/transfers/download_tracker.h"
#include "app/attachments/transfers/orvo_api_service.h"
#include "app/repositories/multitrack_repository.h"

class PreparationRemote;

/// What an imported source is called.
struct SourceNaming {
  std::optional<QString> sourceId = {};  ///< Else a new one.
  std::optional<QString> name = {};      ///< Else the file's.
};

/// The files of the account's multitrack preparations: it uploads what is saved here and downloads what the
/// user asked for. They lie in the folder "multitrack" below the account's: every stored file as "<id>.bin",
/// a source put together as "<source id>.<ext>". What the engine makes of a source lies beside it.
class MultitrackAttachmentQueue : public AccountQueue<MultitrackAttachmentQueue> {
 public:
  struct Setup {
    std::shared_ptr<OrvoApiService> service;
    MultitrackRepository repository;
    std::shared_ptr<DownloadTracker> downloads;
    QString storageRoot;
    Clock& clock = SystemClock::instance();
    /// The files that imports of earlier runs still send. A mix may be one of them.
    std::function<QStringList()> filesBeingImported = {};
  };
  /// Not yet started.
  static std::shared_ptr<MultitrackAttachmentQueue> create(Setup setup);

  /// Whoever has a preparation open sets them, and clears them when it lets go of this queue.
  struct Hooks {
    /// Saves what waits to be saved. Its failure refuses what asked for it.
    std::function<Task<>()> onFlushPendingChanges = {};
    /// The preparation is about to go: nothing may use its files afterwards.
    std::function<Task<>(QString preparationId)> onReleasePreparation = {};
    /// Runs the removal of the preparation's local copy.
    std::function<Task<>(MultitrackPreparation preparation, std::function<Task<>()> removal)>
        onRemoveLocalCopy = {};
    /// All media files are about to go.
    std::function<Task<>()> onBeforeWipe = {};
  };
  Hooks hooks;

  const MultitrackRepository& repository() const { return setup_.repository; }
  const std::shared_ptr<AtomicLocalStorage>& localStorage() const { return storage_; }

  // ---- Storing

  /// Runs an import while nothing is transferred, so that none of it is uploaded before all of it is stored.
  Task<> whileImporting(std::function<Task<>()> import);
  /// Stores a copy of the file, in pieces that are uploaded one by one: inside `whileImporting`, up to the
  /// `save` that names it. Throws FileError for an empty file.
  Task<PreparationSource> importSource(QString preparationId, QString path, SourceNaming naming = {},
                                       Cancellation cancellation = {});
  /// Stores the engine's state as a new revision of `changed`: with its id, title, sources and recording. A
  /// new preparation has no time of its own yet. The revision's time is `editedAt`, or just after the one
  /// that it changes.
  Task<MultitrackPreparation> save(QByteArray project, QString editedAt, MultitrackPreparation changed);

  // ---- Finding files

  QString file(const PreparationFile& file) const;
  /// Whether each is here, whole.
  Task<bool> filesAvailable(QList<PreparationFile> files) const;
  /// What can be opened of it here: while the project of its newest revision is still on its way, the
  /// revision that this computer saved last.
  Task<MultitrackPreparation> newestHere(MultitrackPreparation preparation) const;
  /// Of the whole preparation or of one track. Throws std::invalid_argument for an unknown track.
  Task<bool> available(MultitrackPreparation preparation, std::optional<QString> trackId = {}) const;
  /// Puts the source together, unless that was done before. Throws FileError ("Track is still downloading").
  Task<QString> sourceFile(PreparationSource source, Cancellation cancellation = {});
  /// Nobody needs what `sourceFile` put together any more: its pieces stay.
  Task<> dropSourceFile(PreparationSource source);
  Task<> requestDownload(MultitrackPreparation preparation);

  // ---- Letting go of files

  /// What can be made again of the sources' stored files.
  Task<> releaseSources(QList<PreparationSource> sources);
  /// Deletes the preparation's stored files other than these, and releases the sources.
  Task<> discardFiles(QString preparationId, QList<PreparationSource> sources, QSet<QString> keep = {});
  /// The files can be downloaded again. Throws LocalCopyRemovalBlocked while any waits for its upload.
  Task<> removeLocalCopy(MultitrackPreparation preparation);
  Task<> trashPreparation(MultitrackPreparation preparation);
  /// For good, with its files.
  Task<> deletePreparation(MultitrackPreparation preparation);
  /// The recording goes for good, and the preparations that it was made of with it. Those of a recording that
  /// never became ready stay: nothing else holds their tracks.
  Task<> deleteForRecording(QString recordingId);

  // ---- Before a sign-out

  /// Saves what waits to be saved. Throws MultitrackSignOutBlocked while anything waits for its upload.
  Task<> ensureSafeToWipe();
  Task<> beforeWipe();

 private:
  friend AccountQueue;
  explicit MultitrackAttachmentQueue(Setup setup) : AccountQueue(setup.clock), setup_(std::move(setup)) {}
  void build();
  QString folder() const { return setup_.storageRoot + QStringLiteral("/multitrack"); }

  Task<> prepare();
  void watch();
  Task<QList<WantedAttachment>> wantedFiles();
  Task<> cleanupUnusedFiles();

  /// The queue's rows of one preparation, or of all.
  Task<QList<Attachment>> rowsOf(std::optional<QString> preparationId);
  Task<> forgetRows(QStringList ids);
  Task<Attachment> store(QString preparationId, PreparationFile file, std::unique_ptr<ByteStream> content,
                         AttachmentQueue::Hook hook = {});

  Task<> release(QString preparationId);
  Task<> discard(QString preparationId, QList<PreparationSource> sources, QSet<QString> keep);
  Task<> removeCopy(MultitrackPreparation preparation);
  Task<> removeCopyNow(MultitrackPreparation preparation);
  Task<> throwWhileWaiting(MultitrackPreparation preparation);
  Task<> deleteFilesOf(MultitrackPreparation preparation);
  Task<> deleteMixesOf(QString preparationId);
  Task<> deleteAll(QStringList names);
  /// Returns those that stay: the next start finds them again.
  Task<QStringList> deleteWherePossible(QStringList names);

  Setup setup_;
  std::shared_ptr<AtomicLocalStorage> storage_;
  std::shared_ptr<PreparationRemote> remote_;
  bool cleanedUp_ = false;
};
