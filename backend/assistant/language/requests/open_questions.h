#pragma once

#include "backend/assistant/language/clauses/moods.h"

/// What tells most about a question that no known request reads as a whole: "was it Ann who said “scale”?",
/// "Ann's speaking time?". Looking does no harm, so that other words may stay unread. Nothing where nothing
/// is asked, or where something is to be done as well.
std::optional<Step> answerTo(const Grammar& grammar);

/// What an edit would come to: "would changing “bread” to “cake” hit more than one place?" Nothing where only
/// advice is wanted.
std::optional<Step> previewOf(const Step& edit, const Grammar& grammar);
