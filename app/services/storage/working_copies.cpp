#include "app/services/storage/working_copies.h"

#include <QCryptographicHash>
#include <QDateTime>
#include <QDir>
#include <QSet>
#include <algorithm>

#include "core/reports/logger.h"
#include "core/waiting/worker.h"

QString sanitiseIdForFilename(QString id) {
  for (QChar& letter : id)
    if (letter.unicode() > 127 || !(letter.isLetterOrNumber() || letter == u'-')) letter = u'_';
  return id;
}

QString channelProbeName(const QString& path, qint64 bytes, qint64 modifiedAt) {
  const QByteArray digest =
      QCryptographicHash::hash(QFileInfo(path).absoluteFilePath().toUtf8(), QCryptographicHash::Sha1);
  return QStringLiteral("%1_%2_%3.channels.json")
      .arg(QString::fromLatin1(digest.toHex().left(16)))
      .arg(bytes)
      .arg(modifiedAt);
}

Task<> deleteWorkingCopies(QString folder, QString id, QString what) {
  return onWorker([folder, what, prefix = sanitiseIdForFilename(id) + u'_'] {
    QFileInfoList files = QDir(folder).entryInfoList({prefix + u'*'}, QDir::Files | QDir::CaseSensitive);
    // First what only goes with a copy, so that no copy is left without it.
    std::ranges::partition(files, [](const QFileInfo& file) { return file.suffix() != u"wav"; });
    for (const QFileInfo& file : files)
      if (!QFile::remove(file.filePath())) AppLogger::warning("Failed to delete " + what);
  });
}

Task<> deleteOldChannelProbes(QString storageRoot) {
  return onWorker([storageRoot] {
    QSet<QString> present;
    for (const QString& folder : {workingCopiesIn(storageRoot), storageRoot + "/attachments"})
      for (const QFileInfo& file : QDir(folder).entryInfoList(QDir::Files | QDir::Hidden))
        present << channelProbeName(file.filePath(), file.size(), file.lastModified().toMSecsSinceEpoch());
    const QDir probes(channelProbesIn(storageRoot));
    for (const QString& name : probes.entryList({"*.channels.json"}, QDir::Files))
      if (!present.contains(name) && !QFile::remove(probes.filePath(name)))
        AppLogger::warning("Failed to delete what is known of a file's channels");
  });
}
