/*
 * Looks in a folder for a WAV named after the recording and the source file's size and
 * modification time, and puts it at the target. A source that has changed since finds no match, so
 * a stale copy isn't used. Standard exceptions are logged and become false.
 */
#include "app/services/multitrack/seeded_working_copy.h"

#include <QDir>

#include "app/services/engine/file_state.h"
#include "app/services/storage/working_copies.h"
#include "core/files/file_clone.h"

namespace {
constexpr qint64 kLongestBrokenCopy = 65'535;

/// Empty when there is none.
QString workingCopyOf(const FileState& source, const QString& recordingId, const QString& folder) {
  // Recording r1 with 2000 bytes, modified at 77, looks for r1_*_2000_77.wav.
  const QString pattern = QStringLiteral("%1_*_%2_%3.wav")
                              .arg(sanitiseIdForFilename(recordingId))
                              .arg(source.bytes)
                              .arg(source.modifiedAt);
  const auto copies = QDir(folder).entryInfoList({pattern}, QDir::Files | QDir::CaseSensitive, QDir::Name);
  // Only the first match by name counts, and one of 65,535 bytes or less counts as none.
  return copies.isEmpty() || copies.first().size() <= kLongestBrokenCopy ? QString()
                                                                         : copies.first().filePath();
}
}  // namespace

Task<bool> seedWorkingCopy(QString sourceFile, QString recordingId, QString folder, QString target) {
  try {
    const auto source = co_await FileState::of(sourceFile);
    if (!source) co_return false;
    const QString copy = co_await onWorker([=] { return workingCopyOf(*source, recordingId, folder); });
    if (copy.isEmpty()) co_return false;
    co_await cloneOrCopyFile(copy, target);
    co_return true;
  } catch (const std::exception& error) {
    AppLogger::warning("Could not reuse the working copy for " + recordingId, error);
  }
  co_return false;
}
