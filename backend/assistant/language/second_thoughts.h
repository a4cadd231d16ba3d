#pragma once

#include "backend/assistant/language/grammar.h"

/// Reads a request in which somebody changes their mind: "delete the first sentence, no wait, the last one",
/// "mute Bob, scratch that, just play it". What was taken back isn't done; where it isn't clear how much that
/// is, the user is asked. Nothing for any other request, and where nobody can tell what is wanted instead.
std::optional<Understanding> understandSecondThoughts(const QString& request, const KnownRecording& recording,
                                                      const Grammar& grammar);

/// Reads a request without what shall not be done: "turn up Ann instead of Bob". Nothing where it names no
/// such thing.
std::optional<Understanding> understandWithoutOthers(const QString& request, const KnownRecording& recording,
                                                     const Grammar& grammar);

/// "The same for Ann, no, for Bob" as "the same for Bob": for requests that say something only behind others
std::optional<QString> inLastWords(const QString& request, const KnownRecording& recording,
                                   const Grammar& grammar);
