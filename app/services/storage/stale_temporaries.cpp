#include "app/services/storage/stale_temporaries.h"

#include <QCoreApplication>
#include <QDateTime>
#include <QDir>
#include <QUuid>

#include "core/reports/logger.h"
#include "core/waiting/worker.h"

namespace {
/// A temporary that is older was left by an earlier run, even where that had our process id.
const QDateTime kProgramStart = QDateTime::currentDateTimeUtc();

bool isStale(const QFileInfo& file, const QString& own) {
  const bool isAnothers = file.fileName().contains(".part-") && !file.fileName().contains(own);
  return isAnothers || file.lastModified() < kProgramStart;
}
}  // namespace

Task<> removeStaleTemporaries(QString folder) {
  const QString own = QStringLiteral(".part-%1-").arg(QCoreApplication::applicationPid());
  co_await onWorker([folder, own] {
    const auto temporaries = QDir(folder).entryInfoList({"*.part-*", "*.part"}, QDir::Files | QDir::Hidden);
    for (const QFileInfo& file : temporaries)
      if (isStale(file, own) && !QFile::remove(file.filePath()))
        AppLogger::warning("Could not remove stale temporary file " + file.fileName());
  });
}

void removeLeftFiles(const QString& folder, const QString& before, const QString& after) {
  // The engine writes beside them, in files of that name with more behind it.
  const auto files = QDir(folder).entryInfoList({before + '*' + after, before + '*' + after + ".part-*"},
                                                QDir::Files | QDir::Hidden);
  for (const QFileInfo& file : files) {
    const QString id = file.fileName().sliced(before.size()).section(u'.', 0, 0);
    if (QUuid::fromString(id).isNull() || file.lastModified() > kProgramStart) continue;
    if (!QFile::remove(file.filePath()))
      AppLogger::warning("Could not remove the left file " + file.fileName());
  }
}
