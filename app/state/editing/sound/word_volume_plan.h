#pragma once

#include <QHash>
#include <QSet>

#include "app/state/editing/session/edit_plan.h"
#include "bridge/transcript/transcript_snapshot.h"

/// From each levelled unit to the one whose place it took.
using OriginalUnits = QHash<quint64, quint64>;

/// The pairs among the pending edits of these groups.
OriginalUnits pairLevelledWords(const TranscriptSnapshot& transcript, const QSet<quint64>& groups);

/// Units that take the place of a stretch.
struct UnitRunReplacement {
  UnitRange units;
  WireList<quint64> unitIds;
};
/// What brings the original units back, in the order of the edit. Units of pending edits stay as they are.
std::vector<UnitRunReplacement> planWordVolumeRevert(const TranscriptSnapshot& transcript,
                                                     const OriginalUnits& originals);
