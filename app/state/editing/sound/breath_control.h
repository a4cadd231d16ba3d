#pragma once

#include "app/services/editor/breath_occurrence.h"

/// How far a scan for breaths is.
struct BreathScanProgress {
  std::optional<double> fraction;  ///< 0 to 1
  int elapsedSeconds = 0;
  std::optional<int> remainingSeconds;

  /// So far that it can't be cancelled any more.
  bool isFinalizing() const { return fraction >= 0.98; }
  bool operator==(const BreathScanProgress&) const = default;
};

// ---- What the notice over the editor and the breath panel say about a scan

QString breathScanOverlayLabel(bool isCancelling, const BreathScanProgress& progress);
QString breathScanPhaseLabel(bool isCancelling, const BreathScanProgress& progress);
QString breathScanPercentLabel(const BreathScanProgress& progress);
QString breathScanRemainingLabel(bool isCancelling, const BreathScanProgress& progress);

// ---- The selected breath

/// Whether both are one breath of the recording, wherever they stand in the edit.
bool sameBreathSource(const BreathOccurrence& a, const BreathOccurrence& b);
/// The breath that the selection has become in a new list; nothing when it is gone or isn't shown there.
std::optional<BreathOccurrence> reconcileSelectedBreath(const QList<BreathOccurrence>& now,
                                                        const QList<BreathOccurrence>& before,
                                                        const std::optional<BreathOccurrence>& selected);

// ---- The custom reduction. Its sensitivity, 0 to 1, is the share of breaths that it reaches.

double breathMinConfidenceFor(const QList<BreathOccurrence>& breaths, double sensitivity);
double breathSensitivityFor(const QList<BreathOccurrence>& breaths, double minConfidence);
int breathsReachedAt(const QList<BreathOccurrence>& breaths, double minConfidence);

/// How much it turns breaths down at first: as much as the reduction that is chosen now, if there is one.
double firstBreathGainDb(const BreathPreset& preset);
/// "-4.5 dB"
QString breathGainLabel(double gainDb);

// ---- Treating one breath

/// Why the action can't be done now.
QString breathRefusal(const BreathOccurrence& breath, const QString& action);
/// "shorten", for the notice that it failed.
QString breathVerb(const QString& action);
