/*
 * Keeps the waiting files of each recording both in memory and as a JSON journal in the given
 * folder. The first read that succeeds brings the journal into memory and marks the recording as
 * read; later reads answer from memory until leave() or forget() takes the mark away. write()
 * changes memory first and then the disk, where an empty list means no file at all. Journals are
 * read and written on a worker.
 */
#include "app/services/engine/saved_files/pending_saved_files.h"

#include <QDir>

#include "app/services/storage/pending_saves_prefix.h"
#include "core/files/files.h"
#include "core/reports/logger.h"
#include "core/values/json.h"
#include "core/waiting/worker.h"

namespace {

std::optional<SavedFileType> typeNamed(const QString& name) {
  for (qint32 i = 0; i < memberCount(memberNames(SavedFileType())); i++)
    if (memberName(SavedFileType(i)) == name) return SavedFileType(i);
  return std::nullopt;
}

// The audio's id is written only when there is one, and isEdit only when false, because decode()
// takes a missing one for true.
QByteArray encode(const PendingSavedFiles& files) {
  Json list = Json::array();
  for (const auto& [file, attempts, isEdit] : files) {
    Json entry = {{"uuid", file.uuid}, {"fileType", memberName(file.fileType)}, {"path", file.path}};
    if (file.audioFileId) entry["audioFileId"] = *file.audioFileId;
    entry["attempts"] = attempts;
    if (!isEdit) entry["isEdit"] = false;
    list.push_back(entry);
  }
  return toJsonText({{"version", 1}, {"files", list}});
}

/// Leaves out what it doesn't understand.
PendingSavedFiles decode(const QByteArray& text) {
  PendingSavedFiles files;
  const Json journal = parseJson(text);
  for (const Json& entry : requiredArray(journal, "files")) {
    const auto uuid = optionalString(entry, "uuid"), path = optionalString(entry, "path");
    const auto type = typeNamed(optionalString(entry, "fileType").value_or(QString()));
    if (uuid && path && type)
      files.append({{*uuid, *type, *path, optionalString(entry, "audioFileId")},
                    int(optionalInt(entry, "attempts").value_or(0)),
                    optionalBool(entry, "isEdit").value_or(true)});
  }
  return files;
}

void keepOnDisk(const QString& path, const PendingSavedFiles& files) {
  // remove() also returns false when there was no file, so only a file that still exists is a
  // failure: its old entries would come back with a later read.
  if (!files.isEmpty())
    writeFileAtomically(path, encode(files));
  else if (!QFile::remove(path) && QFile::exists(path))
    throw FileError("the journal of saved files can't be removed");
}

PendingSavedFiles readJournal(const QString& path) {
  if (!QFile::exists(path)) return {};
  // Outside the try, so a file that can't be read throws and stays in place; only one that can't
  // be decoded is set aside.
  const QByteArray text = readFile(path);
  try {
    return decode(text);
  } catch (const std::exception& error) {
    AppLogger::warning("EditorSavedFilesWriter: Corrupt pending saved-files sidecar", error);
    // rename() doesn't overwrite, so an earlier set-aside journal has to go first.
    QFile::remove(path + ".corrupt");
    QFile::rename(path, path + ".corrupt");
    return {};
  }
}

}  // namespace

QString SavedFilesJournal::pathIn(const QString& folder, const QString& recordingId) {
  return folder + u'/' + kPendingSavesPrefix + safeFileName(recordingId, QStringLiteral("json"));
}

Task<QStringList> SavedFilesJournal::recordingsIn(QString folder) {
  return onWorker([folder] {
    QStringList recordings;
    for (const QString& name : QDir(folder).entryList({kPendingSavesPrefix + "*.json"}, QDir::Files))
      recordings << QFileInfo(name).completeBaseName().mid(kPendingSavesPrefix.size());
    return recordings;
  });
}

Task<PendingSavedFiles> SavedFilesJournal::read(QString folder, QString recordingId,
                                                PendingSavedFiles fresh) {
  if (read_.contains(recordingId)) co_return known(recordingId);
  PendingSavedFiles found;
  try {
    found = co_await onWorker([path = pathIn(folder, recordingId)] { return readJournal(path); });
  } catch (...) {
    // The recording isn't marked as read, so the next read tries the disk again and merges these
    // in. After a successful read, `fresh` isn't added here.
    files_[recordingId] += fresh;
    throw;
  }
  read_.insert(recordingId);
  // What came to memory meanwhile is newer.
  const PendingSavedFiles newer = known(recordingId);
  // With "a1" tried twice and "w0" on the disk, and "a1" untried in memory, the result is "w0" and
  // the untried "a1".
  erase_if(found, [&](const PendingSavedFile& old) {
    return std::ranges::any_of(newer, [&](const auto& other) { return other.file.uuid == old.file.uuid; });
  });
  files_[recordingId] = found + newer;
  co_return known(recordingId);
}

Task<> SavedFilesJournal::write(QString folder, QString recordingId, PendingSavedFiles files) {
  if (files.isEmpty())
    files_.remove(recordingId);
  else
    files_[recordingId] = files;
  co_await onWorker([path = pathIn(folder, recordingId), files] { keepOnDisk(path, files); });
}

Task<> SavedFilesJournal::leave(QString folder, QString recordingId, PendingSavedFiles files) {
  // Without the mark, the next read goes to the disk again. A journal that no longer exists isn't
  // created anew.
  files_.remove(recordingId);
  read_.remove(recordingId);
  co_await onWorker([path = pathIn(folder, recordingId), files] {
    if (QFile::exists(path)) keepOnDisk(path, files);
  });
}

Task<QStringList> SavedFilesJournal::remove(QString folder, QString recordingId) {
  try {
    co_await read(folder, recordingId);
  } catch (
      const FileError& error) {  // It has to go all the same: else its files come back with the next save.
    AppLogger::warning("EditorSavedFilesWriter: Could not read pending saved-files sidecar", error);
  }
  // Collected before write() empties the list. The files themselves stay; the caller gets their
  // paths just as the journal names them.
  QStringList paths;
  for (const auto& pending : known(recordingId)) paths << pending.file.path;
  co_await write(folder, recordingId, {});
  co_return paths;
}

void SavedFilesJournal::forget() {
  files_.clear();
  read_.clear();
}
