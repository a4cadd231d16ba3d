#pragma once

#include <QHash>
#include <QSet>

#include "app/models/multitrack_preparation.h"
#include "app/models/podcast_local_copy.h"
#include "app/models/recording.h"

/// What takes room on this computer: a recording with its preparations, or a preparation of its own.
struct LocalStorageEntry {
  QString id;
  QString title;
  QString date;  ///< When the recording was made, or the preparation edited.
  qint64 bytes = 0;
  std::optional<Recording> recording = {};
  std::optional<MultitrackPreparation> preparation = {};
};

/// What an account keeps on this computer, at one moment.
struct PodcastStorageSnapshot {
  QHash<QString, PodcastLocalCopy> copies;  ///< By recording id, with the bytes that are on the disk.
  QList<Recording> recordings;              ///< Also those in the trash, newest first.
  /// Of the disk. Absent when nobody can tell.
  std::optional<quint64> volumeTotalBytes;
  std::optional<quint64> volumeFreeBytes;
  qint64 appBytes = 0;  ///< Of everything in the account's media folders.

  QList<MultitrackPreparation> preparations;  ///< Also those in the trash.
  QHash<QString, qint64> multitrackBytes;     ///< By preparation id.
  QSet<QString> removableMultitrack;          ///< Nothing of them waits for its upload.
  QSet<QString> completeMultitrack;           ///< All of their files are here.

  /// Newest first.
  QList<LocalStorageEntry> localEntries() const;
  qint64 localBytes() const;
  bool canRemoveMultitrack(const QString& preparationId) const {
    return multitrackBytes.value(preparationId) > 0 && removableMultitrack.contains(preparationId);
  }
};
