#include "app/services/storage/stale_temporaries.h"

#include <QCoreApplication>
#include <QDateTime>
#include <QDir>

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
