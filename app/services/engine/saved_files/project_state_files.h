#pragma once

#include <QFile>
#include <QString>
#include <functional>
#include <optional>
#include <stdexcept>

/// Finds a recording's state files before its project is opened.
struct ProjectStateFiles {
  /// The local path of a file id; there may be no file yet.
  using Lookup = std::function<QString(const QString& fileId)>;

  /// Nothing when there is none. Throws when a required one hasn't arrived yet.
  static std::optional<QString> resolve(const std::optional<QString>& fileId, const Lookup& localFile,
                                        const QString& label, bool required) {
    if (!fileId) return std::nullopt;
    const QString path = localFile(*fileId);
    if (QFile::exists(path)) return path;
    if (!required) return std::nullopt;
    throw std::runtime_error(
        (label + u' ' + *fileId + QStringLiteral(" is not on this device yet (still syncing)"))
            .toStdString());
  }
};
