#pragma once

#include <QHash>
#include <QMap>
#include <QStringList>

#include "app/services/editor/breath_occurrence.h"
#include "bridge/records/separation_records.h"

/// The two effects and the switches beside them. Amounts run from 0 to 1.
struct EffectsState {
  double subliftAmount = 0;
  double exciterAmount = 0;
  double dravelorAmount = 0;
  bool velmorEnabled = false;
  bool dravelorEnabled = false;
  std::optional<QString> effectsUnavailableReason;
  bool spatialEnabled = false;
  bool operator==(const EffectsState&) const = default;
};

/// Treatments of the whole recording that can be switched off again.
struct TreatmentState {
  bool autoLevelEnabled = false;
  bool wordVolumeCorrectionEnabled = false;
  std::optional<double> wordVolumeCorrectionAmount;  ///< None: the usual one.
  bool plosiveRepairEnabled = false;
  bool operator==(const TreatmentState&) const = default;
};

/// What was separated from the speech, and music that was added.
struct BackgroundState {
  bool hasBackgroundNoise = false;
  bool noiseSeparationPending = false;
  double backgroundNoiseGlobalDb = 0;
  QList<ApiBackgroundNoiseSection> backgroundNoiseSections;
  double backgroundMusicGlobalDb = 0;
  bool hasSeparatedMusicClips = false;
  QStringList importedMusicClipIds;
  bool lastSeparationFoundNoMusic = false;
  bool lastSeparationFoundNoNoise = false;

  bool hasImportedMusicClips() const { return !importedMusicClipIds.isEmpty(); }
  bool hasAnyBackgroundMusic() const { return hasSeparatedMusicClips || hasImportedMusicClips(); }
  bool operator==(const BackgroundState&) const = default;
};

struct StemState {
  std::optional<StemCacheState> stemCacheState;
  double stemFilledSecs = 0;
  std::optional<QString> stemBlockedReason;
  quint64 stemCoverageEpoch = 0;  ///< Another value: what is rendered has changed.
  bool operator==(const StemState&) const = default;
};

/// Breaths and their review. How far a scan is, is an observable of `Breaths`.
struct BreathState {
  QList<BreathOccurrence> breaths;
  QList<BreathOccurrence> removedBreaths;
  std::optional<BreathOccurrence> selectedBreath;
  int breathSelectionRevision = 0;  ///< Another value: the user selected a breath.
  bool breathSelectionReveal = false;
  bool breathReviewOpen = false;
  bool breathScanCompleted = false;
  bool breathScanCancelling = false;
  bool breathScanCancelled = false;
  bool breathScanFailed = false;
  std::optional<QString> breathError;
  BreathPreset breathPreset;

  /// Those that the review steps through.
  QList<BreathOccurrence> visibleBreaths() const;
  int likelyBreathCount() const;
  int reviewBreathCount() const;
  int treatedBreathCount() const;
  bool operator==(const BreathState&) const = default;
};

/// The mix and everything that is done to the sound.
struct SoundState {
  /// Another value: read gains and other mix values again.
  int mixVersion = 0;
  EffectsState effects;
  TreatmentState treatments;
  BackgroundState background;
  StemState stems;
  BreathState breaths;
  bool operator==(const SoundState&) const = default;
};
