#pragma once

#include <QtQml/qqmlregistration.h>

#include <QList>
#include <QObject>
#include <QString>
#include <optional>

class Row;

/// One stored file of a preparation.
struct PreparationFile {
  QString id;
  qint64 bytes = 0;

  bool operator==(const PreparationFile&) const = default;
};

/// One imported track: its file in pieces, in the file's order.
struct PreparationSource {
  QString id;  ///< Also the track's id in the engine.
  QString name;
  QString ext;  ///< Lower case, without the dot.
  QList<PreparationFile> chunks;

  bool operator==(const PreparationSource&) const = default;
};

/// One revision of a recording in the making, built from one track per microphone.
/// Two are equal when id, revision and linked recording are.
struct MultitrackPreparation {
  Q_GADGET
  QML_VALUE_TYPE(multitrackPreparation)
  Q_PROPERTY(QString id MEMBER id)
  Q_PROPERTY(QString title MEMBER title)
  Q_PROPERTY(QString editedAt MEMBER editedAt)
  Q_PROPERTY(bool isTrashed READ isTrashed)
  Q_PROPERTY(QString recordingId READ shownRecordingId)

 public:
  QString id;
  QString title;
  QString editedAt;    ///< UTC time of the change that made this revision.
  QString revisionId;  ///< New with every stored change, except linking.
  PreparationFile project;
  QList<PreparationSource> sources;
  bool deleted = false;              ///< Removed for good: never shown again.
  std::optional<QString> deletedAt;  ///< In the trash since then.
  std::optional<QString> recordingId;

  /// The project first, then every piece of every source.
  QList<PreparationFile> files() const;
  /// The text that the database stores; id and recording id are columns of their own.
  QString document() const;
  /// Throws std::invalid_argument ("Unsupported preparation" for a document of another version).
  static MultitrackPreparation fromDocument(const QString& id, const std::optional<QString>& recordingId,
                                            const QString& document);
  static MultitrackPreparation fromRow(const Row& row);
  /// This revision, linked to the recording that was made of it.
  MultitrackPreparation linkedTo(const QString& recordingId) const;

  bool isTrashed() const { return deletedAt.has_value(); }

  bool operator==(const MultitrackPreparation& other) const {
    return id == other.id && revisionId == other.revisionId && recordingId == other.recordingId;
  }

 private:
  QString shownRecordingId() const { return recordingId.value_or(QString()); }
};
