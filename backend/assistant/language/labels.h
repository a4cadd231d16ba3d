#pragma once

#include "backend/assistant/language/request.h"

/// What a button says: what its plan does, with all that limits it
QString labelOf(const Plan& plan);
