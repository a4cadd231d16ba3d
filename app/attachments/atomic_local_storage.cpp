/*
 * Keeps media files below an account's folder and writes them so that readers never meet half a
 * file. A save goes piece by piece into a part file beside the target, is flushed to the disk,
 * passes the `beforeCommit` hook and is then renamed over the target; a failure before that point
 * removes the part file. Names pass through `pathIn`, which refuses those outside the media trees.
 * Blocking file work runs on workers, while the hooks are awaited in the calling coroutine.
 */
#include "app/attachments/atomic_local_storage.h"

#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <stdexcept>

#ifdef Q_OS_WIN
#include <io.h>
#include <stdlib.h>
#else
#include <unistd.h>
#endif

#include "app/services/storage/app_paths.h"
#include "core/files/files.h"
#include "core/waiting/failure.h"
#include "core/waiting/worker.h"

namespace {

// One piece is at most 1,048,576 bytes, which bounds the memory that a read takes at a time.
constexpr qint64 kPiece = 1 << 20;
const QString kPart = QStringLiteral(".part-");

int lastErrorCode() {
#ifdef Q_OS_WIN
  // `renameOver` reports the system's own error value, so Windows needs its system code here too,
  // not the C library's `errno`.
  return int(_doserrno);
#else
  return errno;
#endif
}

void renameOver(const QString& from, const QString& to) {
  std::error_code failure;
  std::filesystem::rename(from.toStdU16String(), to.toStdU16String(), failure);
  if (failure) throw FileError("A file can't be moved into place", failure.value());
}

/// A file in the making. Every step belongs on a worker.
class PartFile {
 public:
  explicit PartFile(QString path) : path_(std::move(path)) {}
  // Only closes. The part file itself goes with `discard`, or with the cleaning up of stale
  // temporaries after a crash.
  ~PartFile() {
    if (file_) std::fclose(file_);
  }
  PartFile(const PartFile&) = delete;

  void open() {
    std::error_code failure;
    std::filesystem::create_directories(QFileInfo(path_).absolutePath().toStdU16String(), failure);
    if (failure) throw FileError("A folder can't be made", failure.value());
#ifdef Q_OS_WIN
    file_ = _wfopen(reinterpret_cast<const wchar_t*>(path_.utf16()), L"wb");
#else
    file_ = std::fopen(QFile::encodeName(path_).constData(), "wb");
#endif
    require(file_ != nullptr);
    // Without a buffer each `fwrite` reaches the system at once, so a full disk shows in that
    // write, and `finish` has nothing left in the C library that a sync would miss.
    std::setvbuf(file_, nullptr, _IONBF, 0);
  }
  void write(const QByteArray& bytes) {
    require(std::fwrite(bytes.constData(), 1, size_t(bytes.size()), file_) == size_t(bytes.size()));
  }
  void finish() {
#ifdef Q_OS_WIN
    require(_commit(_fileno(file_)) == 0);
#else
    // The content must be on the disk before the rename, or a power cut could leave the final name
    // on an incomplete file.
    require(fsync(fileno(file_)) == 0);
#endif
    // `file_` is emptied before the result is checked, so a failing close isn't followed by a
    // second one in `discard` or the destructor.
    require(std::fclose(std::exchange(file_, nullptr)) == 0);
  }
  void moveTo(const QString& target) { renameOver(path_, target); }
  void discard() {
    // Closed first, because Windows doesn't delete a file that is open this way.
    if (file_) std::fclose(std::exchange(file_, nullptr));
    QFile::remove(path_);
  }

 private:
  static void require(bool done) {
    if (!done) throw FileError("A file can't be written", lastErrorCode());
  }

  QString path_;
  std::FILE* file_ = nullptr;
};

class FilePieces : public ByteStream {
 public:
  FilePieces(const QString& path, qint64 start, qint64 length)
      : file_(std::make_shared<QFile>(path)), start_(start), left_(length) {}

  Task<QByteArray> next() override {
    // The worker shares the ownership of the file, so the file outlasts a stream that is dropped
    // during a read. With 1,500,000 bytes wanted, the pieces are 1,048,576 and 451,424 bytes, then
    // an empty one that marks the end.
    const QByteArray piece = co_await onWorker([file = file_, start = start_, length = qMin(kPiece, left_)] {
      // Only the first piece opens and seeks; later ones go on from the file's own position.
      const bool opens = !file->isOpen();
      if (opens && !file->open(QIODevice::ReadOnly | QIODevice::Unbuffered))
        throw FileError("A file can't be read");
      if (opens && start > 0 && !file->seek(start)) throw FileError("A file can't be read");
      const QByteArray piece = file->read(length);
      // An empty result means the end or a failure, and only `error()` tells them apart.
      if (piece.isEmpty() && file->error() != QFileDevice::NoError) throw FileError("A file can't be read");
      return piece;
    });
    left_ -= piece.size();
    co_return piece;
  }

 private:
  std::shared_ptr<QFile> file_;
  qint64 start_;
  qint64 left_;
};

}  // namespace

std::unique_ptr<ByteStream> readFilePieces(const QString& path, qint64 start, std::optional<qint64> length) {
  return std::make_unique<FilePieces>(path, start, length.value_or(std::numeric_limits<qint64>::max()));
}

QString AtomicLocalStorage::pathIn(const QString& root, const QString& folder, const QString& name) {
  // Cleaned before it is checked, so dots can't hide the real tree:
  // "attachments/../transcripts/t.json" becomes "transcripts/t.json" and is judged by
  // "transcripts", while "../a" is judged by ".." and refused.
  const QString relative = QDir::cleanPath(name.contains(u'/') ? name : folder + u'/' + name);
  const qsizetype slash = relative.indexOf(u'/');
  // Backslashes and colons are refused on every platform, since Windows reads them as separators
  // and drive marks. A slash at 0 means an absolute path, and -1 that no folder is left.
  const bool isSafe = !name.isEmpty() && !name.contains(u'\\') && !name.contains(u':') && slash > 0 &&
                      AppPaths::mediaTrees().contains(relative.left(slash));
  if (!isSafe) throw std::invalid_argument("Outside storage root");
  return QDir::cleanPath(root) + u'/' + relative;
}

Task<> AtomicLocalStorage::initialize() {
  co_await onWorker([root = root_] {
    if (!QDir().mkpath(root)) throw FileError("The account's folder can't be made");
  });
}

Task<qint64> AtomicLocalStorage::saveFile(QString name, ByteStream& content) {
  const QString target = path(name);
  // Copied, like the target, so that nothing after the first wait needs the storage itself.
  const Hooks hooks = hooks_;
  // The process id keeps two running programs apart and the counter two saves of one storage, as
  // in "a.wav.part-4711-0". Lying beside the target, the part file can be renamed without copying.
  const auto part = std::make_shared<PartFile>(QStringLiteral("%1%2%3-%4")
                                                   .arg(target, kPart)
                                                   .arg(QCoreApplication::applicationPid())
                                                   .arg(temporaries_++));
  qint64 bytes = 0;
  const auto failure = co_await failureOf([&]() -> Task<> {
    co_await onWorker([part] { part->open(); });
    for (QByteArray piece = co_await content.next(); !piece.isEmpty(); piece = co_await content.next()) {
      bytes += piece.size();
      co_await onWorker([part, piece] { part->write(piece); });
    }
    co_await onWorker([part] { part->finish(); });
    if (hooks.beforeCommit) co_await hooks.beforeCommit(name);
    co_await onWorker([part, target] { part->moveTo(target); });
  });
  if (failure) {
    co_await onWorker([part] { part->discard(); });
    std::rethrow_exception(failure);
  }
  // The new file is already in place here, so a failure of this hook reaches the caller but undoes
  // nothing.
  if (hooks.saved) co_await hooks.saved(name, bytes);
  co_return bytes;
}

Task<QSet<QString>> AtomicLocalStorage::existingFiles(QStringList names) {
  // The result holds the names as they were passed in, not cleaned, so callers can look up their
  // own spelling.
  return onWorker([names, root = root_, folder = folder_] {
    QSet<QString> found;
    for (const QString& name : names) {
      try {
        if (QFileInfo(pathIn(root, folder, name)).isFile()) found.insert(name);
      } catch (const std::invalid_argument&) {  // There can't be such a file.
      }
    }
    return found;
  });
}

Task<bool> AtomicLocalStorage::fileExists(QString name) {
  return onWorker([file = path(name)] { return QFileInfo(file).isFile(); });
}

Task<> AtomicLocalStorage::deleteFile(QString name) {
  const auto deleted = hooks_.deleted;
  co_await onWorker([file = path(name)] {
    // `remove` also fails for a file that isn't there; only one that still exists afterwards is an
    // error.
    if (!QFile::remove(file) && QFileInfo::exists(file)) throw FileError("A file can't be deleted");
  });
  if (deleted) co_await deleted(name);
}

std::unique_ptr<ByteStream> AtomicLocalStorage::readFile(const QString& name) const {
  return readFilePieces(path(name));
}
