#pragma once

#include <QtGlobal>
#include <optional>

/// Scanning finds out which files need a working copy, transcoding writes them.
enum class NormalizationPhase { scanning, transcoding };

/// How far a recording's audio is on its way into the editor's format.
struct NormalizationProgress {
  bool isActive = false;
  qint64 fileIndex = 0;
  qint64 fileCount = 0;
  qint64 toNormalizeCount = 0;
  qint64 normalizedCount = 0;
  bool isComplete = false;
  NormalizationPhase phase = NormalizationPhase::transcoding;
  qint64 framesDone = 0;  ///< Of the file in hand.
  qint64 framesTotal = 0;
  bool hasFailed = false;
  bool hasStalled = false;
  bool lacksRoom = false;  ///< It has failed since the disk is full.
  bool operator==(const NormalizationProgress&) const = default;

  /// The engine hasn't begun to work on a file: it may turn out that all are ready.
  bool isChecking() const { return isActive && framesTotal == 0; }
  /// Between 0 and 1: scanning counts for a fifth. Nothing without files.
  std::optional<double> fraction() const;
};
