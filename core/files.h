#pragma once

#include <QByteArray>
#include <QString>
#include <stdexcept>

struct FileError : std::runtime_error {
  using std::runtime_error::runtime_error;
};

/// Writes beside the target, flushes, then renames over it: a reader and a crash find the old file or the new
/// one, never half. Makes the folder. Throws FileError, without the path in it.
void writeFileAtomically(const QString& path, const QByteArray& content);
/// Throws FileError when the file can't be read.
QByteArray readFile(const QString& path);

/// Names made from outside input: an id of letters, digits, "_" and "-", and an extension of at most 8
/// lower-case letters or digits.
bool isSafeId(const QString& id);
bool isSafeExtension(const QString& extension);
/// "id.extension". Throws FileError when either is unsafe.
QString safeFileName(const QString& id, const QString& extension);
/// Whether `path` lies below `folder` once "..", links and the like are resolved as far as they exist.
bool isInside(const QString& path, const QString& folder);
