#pragma once

#include <QString>
#include <optional>

class Row;

/// One audio version of a recording. The first is what the back end made of the imported file; each later one
/// is audio that an edit wrote.
struct Orvo {
  QString id;
  QString recordingId;
  QString ownerId;
  std::optional<QString> audioKey;  ///< A file id, or a path whose base name without extension is one.
  std::optional<QString> audioExt;
  std::optional<QString> unitsFileId;
  QString createdAt;
  QString lastModified;

  static Orvo fromRow(const Row& row);

  /// For logs.
  QString toString() const {
    return QStringLiteral("Orvo(id: %1, recordingId: %2, audioKey: %3, unitsFileId: %4)")
        .arg(id, recordingId, audioKey.value_or(QStringLiteral("null")),
             unitsFileId.value_or(QStringLiteral("null")));
  }

  bool operator==(const Orvo&) const = default;
};
