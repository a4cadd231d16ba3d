#pragma once

#include "backend/assistant/language/conversation/conversation.h"
#include "backend/assistant/language/grammar/grammar.h"

/// What takes back the last turn that changed something, or so many single changes.
Understanding takenBack(const LastTurn& last, qsizetype changes = 0);

/// "Undo the level but keep the cut", "put the ums back", "only Ann, not Bob": all of the last turn is taken
/// back, and done again without that. Nothing where it speaks of all that was done, or of something else.
std::optional<Understanding> takenBackInPart(const Grammar& grammar, const LastTurn& last);

/// "Restore Bob's remark", "I need that line after all" behind a deletion: whether that is what went. Nothing
/// where it wants no such thing back.
std::optional<bool> wantsWhatWentBack(const Grammar& grammar, const LastTurn& last);
