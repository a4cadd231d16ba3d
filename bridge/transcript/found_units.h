#pragma once

#include "bridge/transcript/transcript_snapshot.h"

/// Where units of an older edit are now. Nothing when the first or the last of them is gone, or others have
/// come between them.
std::optional<UnitRange> findAgain(const TranscriptSnapshot& asked, const TranscriptSnapshot& now,
                                   UnitRange units);
