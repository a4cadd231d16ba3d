#pragma once

#include <optional>

/// What the editor is busy with.
enum class BusyReason {
  applyingEdits,
  discardingEdits,
  applyingGroup,
  discardingGroup,
  removingFillerWords,
  removingProfanity,
  separatingMusic,
  preparingPlosiveRepair,
  separatingNoise,
  correctingWordVolume,
  autoLeveling,
  regeneratingAudio,
  pasting,
  applyingCorrection,
  scanningBreaths,
  treatingBreaths,
};

struct BusyState {
  /// False while all that is going on is speech for a correction: one edits on.
  bool isBusy = false;
  std::optional<BusyReason> busyReason;
  /// It has lasted 300 ms: only now is it worth a notice.
  bool showBusyOverlay = false;
  bool operator==(const BusyState&) const = default;
};
