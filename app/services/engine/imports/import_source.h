#pragma once

#include <QString>
#include <exception>
#include <memory>
#include <optional>
#include <stdexcept>

#include "app/services/engine/file_state.h"
#include "core/waiting/cancellation.h"
#include "core/waiting/task.h"

/// A chosen file that can't become a recording. `title` and `detail` are for the user.
struct ImportRefused : std::runtime_error {
  ImportRefused(const QString& reason, const QString& title, const QString& detail,
                std::exception_ptr cause = {})
      : std::runtime_error((title + ". " + detail).toStdString()),
        reason(reason),
        title(title),
        detail(detail),
        cause(std::move(cause)) {}
  /// The file was there when the user chose it.
  static ImportRefused missing(const QString& path);

  QString reason;  ///< For reports.
  QString title;
  QString detail;
  std::exception_ptr cause;  ///< What failed on the way, if it wasn't the file alone.
};

/// What is uploaded for a chosen file: the file itself, or the sound of a video.
struct ImportSource {
  FileState file;
  QString extension;                      ///< Of `file`, in lower case and without the dot.
  std::optional<QString> videoPath = {};  ///< The chosen file, if it is a video.
  std::optional<double> seconds = {};     ///< How long it is, as far as it tells.
  std::shared_ptr<void> temporary = {};   ///< Of the sound of a video: see `temporaryFile`.

  /// Examines the file and takes the sound out of a video, which the user is told. Throws ImportRefused,
  /// Cancelled, or what the engine failed with on a video.
  static Task<ImportSource> open(QString chosenPath, Cancellation cancellation = {});
};

/// To be asked of every file that the user chooses. Throws ImportRefused for one that is still being written,
/// or was copied only in part, and tells when only one of its tracks is taken.
Task<> examineImport(QString path);
/// A name for the sound of an import that is being made ready, where no other user of the computer can read.
QString newImportedSound();
/// Deletes those that crashed runs left. Blocks, so a worker does it.
void removeLeftImportedSounds(const QString& workingCopies);
/// The file is deleted, on a worker, with the last copy of what this gives.
std::shared_ptr<void> temporaryFile(const QString& path);
/// Whether a file is imported for its sound only.
bool isVideo(const QString& path);
/// The file name's extension, in lower case and without the dot.
QString importExtensionOf(const QString& path);
/// Whether an audio file holds no samples. When that can't be told, it counts as holding some.
Task<bool> importedAudioIsEmpty(QString path, QString extension);
/// What the user is told about such a file.
QString emptyAudioImportDetail(const QString& fileName);
