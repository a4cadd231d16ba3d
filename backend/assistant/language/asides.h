#pragma once

#include "backend/assistant/language/grammar/grammar.h"

/// The request without what people only say beside it: greetings, thanks, excuses, their reasons and their
/// day.
/// "..., sorry, my cat is sitting on the keyboard", "As per my boss's email, ..." Nothing where no such thing
/// is said, or nothing else. Whatever may restrict a request or ask for more stays.
std::optional<QString> withoutAsides(const QString& request, const Grammar& grammar,
                                     const KnownRecording& recording);
