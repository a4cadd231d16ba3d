#pragma once

#include "backend/assistant/language/requests/known_requests.h"

/// Known requests to choose from: those in which nothing stands that wasn't `said`.
Question choice(const std::vector<const KnownRequest*>& requests, const char* prompt, const Words& said);
/// What is answered to a request that isn't understood: the known ones that come near, or why it can't be
/// done.
Understanding nearestTo(const Grammar& grammar);
