#pragma once

#include "app/state/editing/edit_controller.h"

/// A neighbour of the word that is corrected. Milliseconds of the source audio.
struct FixWordTimingNeighbor {
  quint64 stateIndex = 0;
  QString text;
  qint64 startMs = 0;
  qint64 endMs = 0;
  bool operator==(const FixWordTimingNeighbor&) const = default;
};

/// A word and its surroundings, for correcting where it begins and ends. All times are milliseconds of its
/// source audio.
struct FixWordTimingSnapshot {
  quint64 stateIndex = 0;
  quint64 unitId = 0;
  QString text;
  qint64 startMs = 0;
  qint64 endMs = 0;
  QString audioFileId;
  /// Those that lie close enough in the same audio to be shown beside it.
  std::optional<FixWordTimingNeighbor> prev, next;
  /// The words to step to, wherever their sound comes from.
  std::optional<quint64> prevStateIndex, nextStateIndex;
  /// How far its borders may move. Absent: no limit.
  std::optional<qint64> minStartMs, maxEndMs;
  double gainDb = 0;
  /// False: only its volume can be changed.
  bool canRecalibrate = false;
  bool operator==(const FixWordTimingSnapshot&) const = default;
};

/// What gave way when a word's borders were moved.
struct Recalibration {
  EditResult result = EditResult::Applied;
  RecalibrationOutcome outcome = {};
  /// What went wrong, in the engine's words.
  QString reason = {};
};

/// Reads what the user needs to correct the timing of one word, and corrects it.
class WordTiming : public EditController {
 public:
  explicit WordTiming(EditSession& session) : EditController(session) {}

  /// Nothing for what is no word, or is proposed to be deleted.
  Task<std::optional<FixWordTimingSnapshot>> loadFixWordTimingSnapshot(EditScope scope, quint64 stateIndex);
  /// Moves the word's borders within its source audio, in every composition.
  Task<Recalibration> recalibrateTargetWord(EditScope scope, quint64 stateIndex, Milliseconds start,
                                            Milliseconds end);

 private:
  Task<std::optional<OrvoUnitInfo>> unitInfo(EditScope scope, quint64 unitId);
};

enum class BandSide { Prev, Next };

/// Whether a neighbour is shown beside the word: in the same audio, at most 3 s away, and at most 50 ms into
/// it.
bool isBandEligible(const OrvoUnitInfo& neighbor, BandSide side, const OrvoUnitInfo& word);
