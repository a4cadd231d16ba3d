/*
 * Asks the user for a file or a folder, starting from the remembered one, and makes sure that
 * nothing there is replaced unasked. Both ways remember the choice before the question about
 * replacing, so it is kept even if the user then declines. An empty result tells the caller to
 * stop without writing.
 */
#include "app/state/export/export_place.h"

#include <QFileInfo>

#include "app/state/export/export_names.h"
#include "core/waiting/worker.h"
#include "packages/file_picker/file_picker.h"
#include "ui_kit/views/dialogs/ui_helpers.h"

namespace {

/// Whether nothing would be lost, or the user wants it so.
Task<bool> mayReplace(QString folder, QStringList names) {
  // Looks at the disk on a worker, since a slow drive would hold up the caller. The lambda copies
  // the folder and the names.
  const QStringList existing = co_await onWorker([=] {
    QStringList found;
    for (const QString& name : names)
      if (QFileInfo::exists(folder + u'/' + name)) found << name;
    return found;
  });
  if (existing.isEmpty()) co_return true;
  co_return co_await UIHelpers::showConfirmBottomSheet(
      {.title = QStringLiteral("Replace existing files?"),
       .description = "The folder already has: " + existing.join(QStringLiteral(", ")),
       .actionText = QStringLiteral("Replace"),
       .isDestructive = true});
}

}  // namespace

Task<std::optional<QString>> chooseExportFile(PickerDirectoryStore folders, QString title, QString name) {
  // Taken from the proposed name: "Talk one.mp3" gives "mp3", without the dot.
  const QString extension = QFileInfo(name).suffix();
  const auto folder = co_await folders.resolve(PickerScope::MediaExport);
  const auto chosen = co_await FilePicker::save(
      {.title = title, .folder = folder.value_or(QString()), .extensions = {extension}, .name = name});
  if (!chosen) co_return std::nullopt;
  folders.rememberFile(PickerScope::MediaExport, *chosen);
  const QString path = ensureExportPathExtension(*chosen, extension);
  // The system has asked about the path that was chosen, not about this one.
  const QFileInfo file(path);
  // "Talk v1.2" turns into "Talk v1.2.mp3" and is checked here; an unchanged path skips the second
  // question.
  if (path != *chosen && !co_await mayReplace(file.path(), {file.fileName()})) co_return std::nullopt;
  co_return path;
}

Task<std::optional<QString>> chooseExportFolder(PickerDirectoryStore folders, QString title,
                                                QStringList names) {
  const auto last = co_await folders.resolve(PickerScope::MediaExport);
  const auto folder = co_await FilePicker::chooseFolder({.title = title, .folder = last.value_or(QString())});
  if (!folder) co_return std::nullopt;
  folders.rememberDirectory(PickerScope::MediaExport, *folder);
  // Choosing a folder says nothing about the files in it, so the check always runs.
  co_return co_await mayReplace(*folder, names) ? folder : std::nullopt;
}
