#pragma once

#include <QtGlobal>
#include <optional>

/// How far a recording is on its way from the cloud into the editor.
struct RecordingAttachmentSyncSnapshot {
  bool localCopiesEnabled = false;  ///< Its files are wanted on this computer.
  bool uploadFailed = false;
  bool downloadFailed = false;
  bool filesReady = false;  ///< It can be opened.
  /// Its own sound is here. What still comes was made of it on another computer.
  bool isBeingUpdated = false;
  qint64 downloadedFileCount = 0;
  qint64 totalFileCount = 0;
  /// All files are here. Whether any has to be made ready isn't known yet: most often none has.
  bool isBeingChecked = false;
  bool isNormalizing = false;
  qint64 normalizedFileCount = 0;
  qint64 totalNormalizationCount = 0;
  bool normalizationFailed = false;  ///< For good: it is tried again only when someone asks for it.
  bool normalizationStalled = false;
  bool normalizationLacksRoom = false;          ///< On this computer's disk.
  std::optional<double> normalizationFraction;  ///< Between 0 and 1.
  bool operator==(const RecordingAttachmentSyncSnapshot&) const = default;
};
