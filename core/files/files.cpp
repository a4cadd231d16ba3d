#include "core/files/files.h"

#include <QDir>
#include <QFileInfo>
#include <QSaveFile>
#include <algorithm>
#include <cerrno>
#include <cstring>

#include "core/files/disk_full.h"

namespace {

#ifdef Q_OS_WIN
constexpr int kFullCodes[] = {112, 39};  // ERROR_DISK_FULL, ERROR_HANDLE_DISK_FULL
#else
constexpr int kFullCodes[] = {ENOSPC, EDQUOT, EFBIG};
#endif

bool isPlain(QChar letter) {
  return (letter >= u'a' && letter <= u'z') || (letter >= u'0' && letter <= u'9');
}

/// The real place of a path whose last parts may not exist yet.
QString resolved(const QString& path) {
  QString existing = QDir::cleanPath(QFileInfo(path).absoluteFilePath()), rest;
  while (true) {
    const QString real = QFileInfo(existing).canonicalFilePath();
    if (!real.isEmpty()) return QDir::cleanPath(real + u'/' + rest);
    const int slash = int(existing.lastIndexOf(u'/'));
    if (slash <= 0) return QDir::cleanPath(path);
    rest.prepend(existing.mid(slash));
    existing.truncate(slash);
  }
}

}  // namespace

bool isDiskFull(const std::exception& failure) {
  const auto* const file = dynamic_cast<const FileError*>(&failure);
  return file ? file->isDiskFull() : std::strstr(failure.what(), kDiskFull) != nullptr;
}

bool isDiskFull(const std::exception_ptr& failure) {
  try {
    if (failure) std::rethrow_exception(failure);
  } catch (const std::exception& error) {
    return isDiskFull(error);
  } catch (...) {
  }
  return false;
}

bool FileError::isDiskFull() const { return std::ranges::count(kFullCodes, code) > 0; }

void writeFileAtomically(const QString& path, const QByteArray& content) {
  QDir().mkpath(QFileInfo(path).absolutePath());
  QSaveFile file(path);
  // commit() takes no notice of a disk that was full when it wrote the rest, and would replace the old file.
  if (!file.open(QIODevice::WriteOnly) || file.write(content) != content.size() || !file.flush() ||
      !file.commit())
    throw FileError("a file couldn't be written: " + file.errorString().remove(path).toStdString(),
                    file.error() == QFileDevice::ResourceError ? kFullCodes[0] : 0);
}

QByteArray readFile(const QString& path) {
  QFile file(path);
  if (!file.open(QIODevice::ReadOnly))
    throw FileError("a file couldn't be read: " + file.errorString().remove(path).toStdString());
  return file.readAll();
}

void makePrivateFolder(const QString& path) {
  constexpr auto own = QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner;
  constexpr auto others = QFile::ReadGroup | QFile::WriteGroup | QFile::ExeGroup | QFile::ReadOther |
                          QFile::WriteOther | QFile::ExeOther;
  if (!QDir().mkpath(path)) throw FileError("a folder couldn't be made");
  if (QFile::permissions(path) & others && !QFile::setPermissions(path, own))
    throw FileError("a folder can't be closed to other users");
}

bool isSafeId(const QString& id) {
  return !id.isEmpty() && std::all_of(id.begin(), id.end(), [](QChar letter) {
    return isPlain(letter) || (letter >= u'A' && letter <= u'Z') || letter == u'_' || letter == u'-';
  });
}

bool isSafeExtension(const QString& extension) {
  return !extension.isEmpty() && extension.size() <= 8 &&
         std::all_of(extension.begin(), extension.end(), isPlain);
}

QString safeFileName(const QString& id, const QString& extension) {
  if (!isSafeId(id) || !isSafeExtension(extension)) throw FileError("this is no name for a file");
  return id + u'.' + extension;
}

bool isInside(const QString& path, const QString& folder) {
  return resolved(path).startsWith(resolved(folder) + u'/');
}
