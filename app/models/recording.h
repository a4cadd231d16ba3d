#pragma once

#include <QtQml/qqmlregistration.h>

#include <QByteArray>
#include <QObject>
#include <QString>
#include <optional>
#include <vector>

#include "app/models/detected_languages.h"
#include "app/models/recording_status.h"
#include "core/values/time_format_utils.h"

class Row;

/// One recording as the account's database holds it. Lists leave out `transcriptText` and `aiMetadata`.
/// Views read an absent text as empty and an absent duration as 0.
struct Recording {
  Q_GADGET
  QML_VALUE_TYPE(recording)
  Q_PROPERTY(QString id MEMBER id)
  Q_PROPERTY(QString title MEMBER title)
  Q_PROPERTY(QString folderId READ shownFolderId)
  Q_PROPERTY(RecordingStatuses::Value status MEMBER status)
  Q_PROPERTY(QString summary READ shownSummary)
  Q_PROPERTY(bool isDeleted READ isDeleted)
  Q_PROPERTY(QString deletedAt READ shownDeletedAt)
  Q_PROPERTY(QString createdAt MEMBER createdAt)
  /// "Mar 5, 2025".
  Q_PROPERTY(QString shortDate READ shortDate)

 public:
  QString id;
  QString title = QStringLiteral("Untitled");
  QString ownerId;
  std::optional<QString> folderId;
  RecordingStatus status = RecordingStatus::Pending;
  std::optional<QString> processingError;
  qint64 uploadProgress = 0;  ///< Percent: of the upload, then of each step whose progress is measured.
  std::optional<QString> summary;
  std::optional<QString>
      transcriptText;  ///< Each speaker's words follow the speaker's id in square brackets.
  std::optional<QString> transcriptFileId;
  std::optional<QString> orvoprojFileId;
  std::optional<QString> workingStateFileId;
  std::optional<QString> namedStatesFileId;
  std::optional<QString> arrangementStateFileId;
  std::optional<QString> detectorStateFileId;
  std::optional<QString> aiMetadata;  ///< The analysis result, JSON as it came.
  DetectedLanguages detectedLanguages;
  std::optional<double> duration;  ///< Seconds.
  std::optional<QString> deletedAt;
  QString createdAt;
  QString lastModified;

  QString key() const { return id; }  ///< For list models.
  QString shortDate() const { return TimeFormatUtils::formatShortDate(createdAt); }
  bool isDeleted() const { return deletedAt.has_value(); }

  /// For logs.
  QString toString() const {
    return QStringLiteral("Recording(id: %1, title: %2, status: %3, uploadProgress: %4%)")
        .arg(id, title, labelOf(status), QString::number(uploadProgress));
  }

  bool operator==(const Recording&) const = default;

 private:
  QString shownFolderId() const { return folderId.value_or(QString()); }
  QString shownSummary() const { return summary.value_or(QString()); }
  QString shownDeletedAt() const { return deletedAt.value_or(QString()); }
};

/// Makes recordings of the rows of one query, whichever columns it selected: what is missing reads as absent.
///
///   reader.all("SELECT * FROM recordings", {}, RecordingReader())
class RecordingReader {
 public:
  /// Throws std::invalid_argument for a row without id or owner.
  Recording operator()(const Row& row);

 private:
  /// A value that mostly repeats from row to row: made once and shared, which halves the time of long lists.
  template <class T>
  struct Repeated {
    QByteArray from;
    T value;
  };

  std::vector<int> columns_;  ///< Where the query has each of them; looked up once.
  Repeated<QString> owner_;
  Repeated<QString> folder_;
  Repeated<DetectedLanguages> languages_;
};
