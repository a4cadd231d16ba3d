#pragma once

#include "backend/assistant/language/requests/known_requests.h"

/// What treats a sound everywhere, done only where the request tells: in one part, or while one speaker
/// talks. It doesn't fit where nobody here can do it so.
Reading doneThere(Reading reading, const Match& match);
