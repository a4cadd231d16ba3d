#pragma once

#include "backend/assistant/language/grammar/grammar.h"

/// A request without what it only denies or dismisses: "I never said you should delete the ad", "a friend
/// finds Ann too quiet, but never mind him". Empty where it says nothing else, and nothing where no such
/// thing is said.
std::optional<QString> withoutDenials(const QString& request, const Grammar& grammar);

/// "Mail from Eva: cut the ad", "I told Bob: cut the ad": what somebody else's words ask for, or ask of
/// somebody else. Nothing where the request has no such words.
std::optional<QString> orderOfOthers(const QString& request);
