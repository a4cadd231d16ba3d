#pragma once

#include <memory>
#include <stdexcept>

#include "app/models/orvo.h"
#include "sync/database.h"

/// Another device replaced the audio meanwhile.
struct AudioChangedElsewhere : std::runtime_error {
  AudioChangedElsewhere()
      : std::runtime_error("Recording audio changed on another device. Reopen it and try again.") {}
};

/// Every query and write on audio versions. The oldest by its time of creation is the imported original.
/// Functions with a transaction run inside the caller's.
class OrvoRepository {
 public:
  explicit OrvoRepository(std::shared_ptr<Database> database) : database_(std::move(database)) {}

  /// Oldest first.
  Task<QList<Orvo>> getForRecording(QString ownerId, QString recordingId) const;
  static QList<Orvo> getForRecording(Reader& reader, const QString& ownerId, const QString& recordingId);
  Task<std::optional<Orvo>> getFirstForRecording(QString ownerId, QString recordingId) const;

  /// Stores a new version. When this computer's clock is behind the newest version there is, the new one is
  /// stamped right after it: it must never pass for the original.
  static void create(Transaction& transaction, Orvo orvo);
  static void updateUnitsFileId(Transaction& transaction, const QString& id, const QString& unitsFileId);
  Task<> deleteForRecording(QString ownerId, QString recordingId) const;
  /// Deletes the versions with these sounds, as long as the recording has this project, which needs none of
  /// them.
  Task<> deleteSounds(QString ownerId, QString recordingId, QString projectFileId,
                      QStringList audioKeys) const;
  /// Deletes what editing added: every version but the first, and the first one's units.
  static void deleteSessionOrvos(Transaction& transaction, const QString& ownerId,
                                 const QString& recordingId);
  /// Throws AudioChangedElsewhere when the stored audio is no longer what `orvo` was read with.
  static void replaceAudio(Transaction& transaction, const Orvo& orvo, const QString& audioKey);

 private:
  std::shared_ptr<Database> database_;
};
