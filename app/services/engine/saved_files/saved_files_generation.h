#pragma once

#include <QHash>
#include <QString>

/// Belongs to work on one recording's saved files. It is stale for ever once the recording was reset, its
/// files were removed or the account was signed out: then the work changes nothing more.
struct SavedFilesGeneration {
  QString recordingId;
  int recordingEpoch = 0;
  int globalEpoch = 0;

  bool isCurrentFor(const QString& id) const { return id == recordingId && *this == capture(id); }

  static SavedFilesGeneration capture(const QString& recordingId) {
    return {recordingId, epochs().value(recordingId), globalEpochNow()};
  }
  /// Makes everything captured for the recording so far stale.
  static void end(const QString& recordingId) { ++epochs()[recordingId]; }
  static void endAll() { ++globalEpochNow(); }

  bool operator==(const SavedFilesGeneration&) const = default;

 private:
  static QHash<QString, int>& epochs() {
    static QHash<QString, int> all;
    return all;
  }
  static int& globalEpochNow() {
    static int epoch = 0;
    return epoch;
  }
};
