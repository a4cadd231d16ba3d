#pragma once

#include "backend/assistant/language/request_part.h"

/// Makes one plan of what the clauses of a request mean: some tell more about the step before, narrow it or
/// say it again. An empty refusal where they don't fit together. `before` is what the conversation was about.
Understanding joined(const std::vector<Part>& parts, const QString& request, const Grammar& grammar,
                     const Subject& before);
