#pragma once

#include "backend/assistant/language/classifier.h"

/// For which type some hints speak
struct Lesson {
  Hints hints;
  int type;
};
/// The more types there are, the more cells are needed between them and the hints. Another `seed` makes other
/// mistakes of them.
Classifier learnedFrom(const std::vector<Lesson>& lessons, int types, int cells, uint64_t seed = 0);
