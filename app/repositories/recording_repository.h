#pragma once

#include <QSet>
#include <functional>
#include <memory>

#include "app/models/early_music_detection.h"
#include "app/models/recording.h"
#include "app/repositories/watch_failure.h"
#include "core/state/shared_list.h"
#include "sync/database.h"

/// What a write to a recording changes. What is absent stays as it is.
struct RecordingChanges {
  std::optional<QString> title;
  std::optional<RecordingStatus> status;
  std::optional<QString> folderId;  ///< An empty text takes the recording out of its folder.
  std::optional<QString> summary;   ///< An empty text removes it.
};

/// File ids of what an editing session saved. What is absent stays as it is.
struct ProjectFileIds {
  std::optional<QString> orvoprojFileId;
  std::optional<QString> workingStateFileId;
  std::optional<QString> namedStatesFileId;
  std::optional<QString> detectorStateFileId;
  /// Else opening the recording made them: it names no time of a change, and no edit gives way to it.
  bool isEdit = true;
};

/// Every query and write on recordings. Writes log their failure and pass it on; one to a recording that
/// isn't there changes nothing.
class RecordingRepository {
 public:
  using Recordings = SharedList<Recording>;

  explicit RecordingRepository(std::shared_ptr<Database> database) : database_(std::move(database)) {}

  // ---- Reading. Lists leave out transcripts and metadata, newest first.

  WatchQuery watchAll(QString ownerId, std::function<void(Recordings)> changed,
                      WatchFailed failed = {}) const;
  WatchQuery watchTrash(QString ownerId, std::function<void(Recordings)> changed,
                        WatchFailed failed = {}) const;
  /// Also a recording in the trash; nothing when there is none.
  WatchQuery watchById(QString id, std::function<void(std::optional<Recording>)> changed,
                       WatchFailed failed = {}) const;
  Task<std::optional<Recording>> getById(QString id) const;

  // ---- Writing

  Task<> update(QString id, RecordingChanges changes) const;
  /// An empty folder id takes the recording out of its folder.
  Task<> updateFolder(QString id, QString folderId) const;
  Task<> softDelete(QString id) const;
  /// A deletion for good that has failed isn't tried again.
  Task<> restore(QString id) const;
  /// `seconds`: how long the file says that it is. It holds until the back end knows.
  Task<> updateUploadProgress(QString id, int percent, std::optional<double> seconds = {}) const;
  /// Inside the transaction that writes the audio versions, so that both are seen and uploaded together.
  static void updateProjectFileIds(Transaction& transaction, const QString& id, const ProjectFileIds& files);
  /// Forgets everything that editing saved. Inside the transaction that deletes its audio versions.
  static void resetProjectFiles(Transaction& transaction, const QString& id);

  // ---- Music found early, kept on this computer

  Task<std::optional<EarlyMusicDetection>> getEarlyMusic(QString recordingId) const;
  Task<> saveEarlyMusic(EarlyMusicDetection detection) const;
  Task<> deleteEarlyMusic(QString recordingId) const;

 private:
  WatchQuery watchList(const QString& condition, QString ownerId, std::function<void(Recordings)> changed,
                       WatchFailed failed) const;

  std::shared_ptr<Database> database_;
};
