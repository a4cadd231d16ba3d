#pragma once

#include <QCryptographicHash>
#include <QDir>
#include <QFile>
#include <memory>
#include <mutex>
#include <optional>

/// Bytes from the network on their way into a stretch of a file.
class IncomingBytes {
 public:
  /// Takes no more than `most` bytes.
  IncomingBytes(const QString& path, qint64 offset, qint64 most);

  /// False when these are too many. Those that can't be written are taken, too: a sender hears no answer
  /// before its end.
  bool write(const char* data, size_t size);
  qint64 size() const { return size_; }
  /// Once all came: sees them onto the disk, and returns their MD5 digest. Throws FileError when some
  /// couldn't be written.
  QByteArray finish();

 private:
  QFile file_;
  const qint64 most_;
  qint64 size_ = 0;
  int error_ = 0;  ///< The operating system's, of the first write that failed.
  QCryptographicHash hash_{QCryptographicHash::Md5};
};

struct StoredObject {
  QString path;
  std::shared_ptr<QFile> content;  ///< Open. It stays the same when the object is replaced.
  QByteArray eTag;                 ///< Empty when a crash has lost it.
};

/// The accounts' files. An object appears whole, and replaces the one before it under its key. Called from
/// many threads.
class ObjectStore {
 public:
  explicit ObjectStore(QDir folder);

  /// Throws FileError when it would be no safe file name.
  static QString keyOf(const QString& owner, const QString& fileId, const QString& extension);

  /// Where an object is collected until it is complete.
  QString incomingPath(const QString& name) const;
  void finish(const QString& incomingName, const QString& key, const QByteArray& eTag);
  void drop(const QString& incomingName) { QFile::remove(incomingPath(incomingName)); }

  void put(const QString& key, const QByteArray& content);
  std::optional<StoredObject> find(const QString& key) const;
  /// The ids of all files of an account.
  QStringList idsOf(const QString& owner) const;
  /// Deletes a file, whatever its extension. Throws FileError when it can't.
  void remove(const QString& owner, const QString& fileId);
  void forget(const QString& owner);

 private:
  QDir folder_;
  mutable std::mutex replacing_;  ///< An object and its ETag change together.
};
