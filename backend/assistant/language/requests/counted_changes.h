#pragma once

#include "backend/assistant/language/grammar/grammar.h"

/// "How many places would it be if “hello” became “welcome”?", "replacing hello, is that one place or
/// several?": looks for what would be replaced, in whatever words and order somebody asks. Nothing where they
/// ask for no count, or name no text.
std::optional<Step> countedChangeIn(const Grammar& grammar);
