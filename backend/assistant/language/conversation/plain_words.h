#pragma once

#include "backend/assistant/language/grammar/grammar.h"

/// "Ease off a bit", "way over the top", "likewise": what is said behind another request, in the few words
/// that its rules know. Nothing where it has no such phrase.
std::optional<QString> inPlainWords(const QString& request, const Grammar& grammar);
/// "Repeat that for Ann", "pretend it never happened": it can't be meant without the request before.
bool meansTheSame(const Grammar& grammar);
