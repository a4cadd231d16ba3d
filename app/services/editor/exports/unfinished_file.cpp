/*
 * Gives new content a hidden, unique name in the target's own folder, so that the last step is a
 * rename within one folder and no copy. The caller writes to `path()` and then awaits `finish`,
 * which works on copies of both paths, since it runs on a worker.
 */
#include "app/services/editor/exports/unfinished_file.h"

#include <QFileInfo>
#include <filesystem>

#include "app/services/engine/audio_job.h"
#include "app/services/engine/imports/import_source.h"
#include "app/services/storage/stale_temporaries.h"
#include "bridge/wire/engine_failures.h"
#include "core/files/files.h"
#include "core/values/new_id.h"
#include "core/waiting/worker.h"

namespace {
/// These lie in people's own folders, where other programs leave files of this kind, too.
const QString kOurs = QStringLiteral(".tambrel-"), kUnfinished = QStringLiteral(".part");
}  // namespace

UnfinishedFile::UnfinishedFile(const QString& target)
    : target_(target),
      path_(QFileInfo(target).absolutePath() + u'/' + kOurs + newId() + kUnfinished),
      temporary_(temporaryFile(path_)) {}

Task<> UnfinishedFile::finish() const {
  return onWorker([from = path_, to = target_] {
    std::error_code failure;
    std::filesystem::rename(QFileInfo(from).filesystemFilePath(), QFileInfo(to).filesystemFilePath(),
                            failure);
    if (failure) throw FileError(kUnwritable + (": " + failure.message()), failure.value());
    // Reached only when the rename succeeded, so a failed export sweeps nothing. It clears what
    // earlier runs left in this folder.
    removeLeftFiles(QFileInfo(to).absolutePath(), kOurs, kUnfinished);
  });
}
