/*
 * Finds files by their names alone, without an index: working copies by the sanitised id and "_",
 * probes by a digest of the path they describe. Names must therefore be built in the same way for
 * writing and for deleting. Deleting a copy takes its probes along, while the two other deleting
 * functions remove probes only.
 */
#include "app/services/storage/working_copies.h"

#include <QCryptographicHash>
#include <QDateTime>
#include <QDir>
#include <QSet>
#include <algorithm>

#include "core/reports/logger.h"
#include "core/waiting/worker.h"

QString sanitiseIdForFilename(QString id) {
  // "é" is a letter to Qt, so the test against 127 is what turns it into "_". An underscore is
  // replaced by itself.
  for (QChar& letter : id)
    if (letter.unicode() > 127 || !(letter.isLetterOrNumber() || letter == u'-')) letter = u'_';
  return id;
}

namespace {

const QString kProbes = QStringLiteral("/channel_probes");

/// With which the names of all that is known of a file's channels begin.
QString digestOf(const QString& path) {
  // Works on the path only and doesn't need the file, so the digest can still be made after the
  // file is deleted.
  const QByteArray digest =
      QCryptographicHash::hash(QFileInfo(path).absoluteFilePath().toUtf8(), QCryptographicHash::Sha1);
  return QString::fromLatin1(digest.toHex().left(16));
}

void deleteProbes(const QDir& folder, const std::function<bool(const QString& name)>& isOld) {
  for (const QString& name : folder.entryList({"*.channels.json"}, QDir::Files))
    if (isOld(name) && !QFile::remove(folder.filePath(name)))
      AppLogger::warning("Failed to delete what is known of a file's channels");
}

void deleteProbesOf(const QStringList& paths, const QDir& folder) {
  QSet<QString> digests;
  for (const QString& path : paths) digests << digestOf(path);
  // The part before the first "_" is the digest, as hex digits contain none. Probes of every size
  // and time of the file match.
  deleteProbes(folder, [&](const QString& name) { return digests.contains(name.section(u'_', 0, 0)); });
}

}  // namespace

QString channelProbesIn(const QString& storageRoot) { return workingCopiesIn(storageRoot) + kProbes; }

QString channelProbeName(const QString& path, qint64 bytes, qint64 modifiedAt) {
  return QStringLiteral("%1_%2_%3.channels.json").arg(digestOf(path)).arg(bytes).arg(modifiedAt);
}

Task<> deleteWorkingCopies(QString folder, QString id, QString what) {
  // The "_" keeps id "ab" from matching "abc_1.wav". A sanitised id has no "*" or "?", so it can't
  // act as a pattern in the filter.
  return onWorker([folder, what, prefix = sanitiseIdForFilename(id) + u'_'] {
    // Without CaseSensitive, QDir's name filter would also take files whose id differs only in
    // case.
    QFileInfoList files = QDir(folder).entryInfoList({prefix + u'*'}, QDir::Files | QDir::CaseSensitive);
    // First what only goes with a copy, so that no copy is left without it.
    std::ranges::partition(files, [](const QFileInfo& file) { return file.suffix() != u"wav"; });
    QStringList paths;
    for (const QFileInfo& file : files) {
      // Noted before the deletion is tried, so the probes go even when the file stays.
      paths << file.filePath();
      if (!QFile::remove(file.filePath())) AppLogger::warning("Failed to delete " + what);
    }
    if (!paths.isEmpty()) deleteProbesOf(paths, folder + kProbes);
  });
}

Task<> deleteOldChannelProbes(QString storageRoot) {
  return onWorker([storageRoot] {
    // Holds the names that probes of the present files would have. A file whose size or time has
    // changed gives another name, so its old probe is deleted.
    QSet<QString> present;
    for (const QString& folder : {workingCopiesIn(storageRoot), storageRoot + "/attachments"})
      for (const QFileInfo& file : QDir(folder).entryInfoList(QDir::Files | QDir::Hidden))
        present << channelProbeName(file.filePath(), file.size(), file.lastModified().toMSecsSinceEpoch());
    deleteProbes(channelProbesIn(storageRoot), [&](const QString& name) { return !present.contains(name); });
  });
}

Task<> deleteChannelProbes(QString storageRoot, QStringList paths) {
  return onWorker([=] { deleteProbesOf(paths, channelProbesIn(storageRoot)); });
}
