#pragma once

#include <QDateTime>
#include <QFileInfo>
#include <optional>

#include "core/waiting/worker.h"

/// A file as it was at one time.
struct FileState {
  QString path;
  qint64 bytes = 0;
  qint64 modifiedAt = 0;  ///< Milliseconds since the epoch.

  /// Nothing when there is no such file. Asks on a worker: the file's drive may be slow.
  static Task<std::optional<FileState>> of(QString path) {
    return onWorker([path]() -> std::optional<FileState> {
      const QFileInfo file(path);
      if (!file.isFile()) return std::nullopt;
      return FileState{path, file.size(), file.lastModified().toMSecsSinceEpoch()};
    });
  }
  bool operator==(const FileState&) const = default;
};
