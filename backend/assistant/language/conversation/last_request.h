#pragma once

#include "backend/assistant/language/conversation/follow_up.h"

// A follow-up that asks for something only together with the last request.

/// "And the second one", "no, the last", "sublift the same": other words in the last request
std::optional<Understanding> withOtherWords(const FollowUp& said);
/// "Only the text", "now make her say it too": as if both had been said in one breath
std::optional<Understanding> inOneBreath(const FollowUp& said);
