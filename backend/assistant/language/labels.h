#pragma once

#include "backend/assistant/language/request.h"

/// What a button says: what its plan does, with all that limits it. `usual` is what its wish is called, for
/// what has nothing to tell.
QString labelOf(const Plan& plan, const QString& usual);
