#pragma once

#include "bridge/transcript/transcript_snapshot.h"

/// Where units of an older edit are now. What was proposed meanwhile in place of some of them belongs to
/// them, and stands behind what it strikes out: of a single unit, the last one found is what one sees there.
/// Nothing when the first or the last of them is gone, or others have come between them.
std::optional<UnitRange> findAgain(const TranscriptSnapshot& asked, const TranscriptSnapshot& now,
                                   UnitRange units);
