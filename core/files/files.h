#pragma once

#include <QByteArray>
#include <QString>
#include <stdexcept>

struct FileError : std::runtime_error {
  explicit FileError(const std::string& text, int code = 0) : std::runtime_error(text), code(code) {}
  int code;  ///< The operating system's, or 0.
  /// There is no room left on the disk.
  bool isDiskFull() const;
};

/// Writes beside the target, flushes, then renames over it: a reader and a crash find the old file or the new
/// one, never half. Makes the folder. Throws FileError, without the path in it.
void writeFileAtomically(const QString& path, const QByteArray& content);
/// Throws FileError when the file can't be read.
QByteArray readFile(const QString& path);

/// Makes a folder that only this user of the machine can look into; closes one that is there to the others.
/// Throws FileError.
void makePrivateFolder(const QString& path);

/// Names made from outside input: an id of letters, digits, "_" and "-", and an extension of at most 8
/// lower-case letters or digits.
bool isSafeId(const QString& id);
bool isSafeExtension(const QString& extension);
/// "id.extension". Throws FileError when either is unsafe.
QString safeFileName(const QString& id, const QString& extension);
/// Whether `path` lies below `folder` once "..", links and the like are resolved as far as they exist.
bool isInside(const QString& path, const QString& folder);
