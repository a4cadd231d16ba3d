#pragma once

#include <QString>
#include <exception>
#include <memory>
#include <optional>
#include <stdexcept>

#include "core/task.h"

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
  QString path;
  QString extension;        ///< Of `path`, in lower case and without the dot.
  QString chosenExtension;  ///< Of the file that the user chose.
  qint64 bytes = 0;
  std::optional<QString> videoPath;  ///< The chosen file, if it is a video.
  std::shared_ptr<void> temporary;   ///< Holds the sound of a video. Its file is deleted with the last copy.

  /// Examines the file and takes the sound out of a video, which the user is told. Throws ImportRefused.
  static Task<ImportSource> open(QString chosenPath);
};

/// The file name's extension, in lower case and without the dot.
QString importExtensionOf(const QString& path);
/// Whether an audio file holds no samples. When that can't be told, it counts as holding some.
Task<bool> importedAudioIsEmpty(QString path, QString extension);
/// What the user is told about such a file.
QString emptyAudioImportDetail(const QString& fileName);
