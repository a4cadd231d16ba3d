#pragma once

#include <functional>
#include <memory>

#include "app/services/storage/stale_temporaries.h"
#include "sync/attachment.h"

/// The media files of one account. A name is relative to the account's folder ("attachments/a.wav"); a bare
/// one lies in the folder that this storage is for. Every operation throws std::invalid_argument for a name
/// that leads out of the media folders, before it touches the disk.
class AtomicLocalStorage : public LocalStorage {
 public:
  struct Hooks {
    /// The new content is whole, but not yet in place. A failure drops it; the old file stays.
    std::function<Task<>(QString name)> beforeCommit = {};
    std::function<Task<>(QString name, qint64 bytes)> saved = {};
    /// Also when there was no such file.
    std::function<Task<>(QString name)> deleted = {};
  };

  AtomicLocalStorage(QString root, QString folder) : root_(std::move(root)), folder_(std::move(folder)) {}
  AtomicLocalStorage(QString root, QString folder, Hooks hooks)
      : root_(std::move(root)), folder_(std::move(folder)), hooks_(std::move(hooks)) {}

  const QString& root() const { return root_; }
  QString path(const QString& name) const { return pathIn(root_, folder_, name); }

  Task<> initialize() override;
  /// A crash and a failing stream leave the old file or the new one, never half.
  Task<qint64> saveFile(QString name, ByteStream& content) override;
  Task<QSet<QString>> existingFiles(QStringList names) override;
  Task<> deleteFile(QString name) override;
  Task<bool> fileExists(QString name);
  std::unique_ptr<ByteStream> readFile(const QString& name) const;

  /// Deletes what crashed runs of the program left half written in this storage's folder.
  Task<> removeStaleTemporaries() { return ::removeStaleTemporaries(root_ + u'/' + folder_); }

 private:
  static QString pathIn(const QString& root, const QString& folder, const QString& name);

  QString root_;
  QString folder_;
  Hooks hooks_;
  qint64 temporaries_ = 0;
};

/// Any file's content, or so many bytes of it. It is opened with the first piece.
std::unique_ptr<ByteStream> readFilePieces(const QString& path, qint64 start = 0,
                                           std::optional<qint64> length = {});
