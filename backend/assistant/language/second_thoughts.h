#pragma once

#include "backend/assistant/language/grammar/grammar.h"

/// Reads a request in which somebody changes their mind: "delete the first sentence, no wait, the last one",
/// "mute Bob, scratch that, just play it". What was taken back isn't done; where it isn't clear how much that
/// is, the user is asked. Nothing for any other request, and where nobody can tell what is wanted instead.
std::optional<Understanding> understandSecondThoughts(const QString& request, const KnownRecording& recording,
                                                      const Grammar& grammar);

/// Reads a request without what shall not be done: "turn up Ann instead of Bob". Nothing where it names no
/// such thing.
std::optional<Understanding> understandWithoutOthers(const QString& request, const KnownRecording& recording,
                                                     const Grammar& grammar);

/// "Delete the first sentence" behind which "the last one" is said, as "delete the last sentence": each word
/// has the place of one of its kind. Nothing where one has none, or where it `isCorrection` and nobody can
/// tell whether it is for the last of several or for all.
std::optional<QString> inOtherWords(const QString& request, const QString& words,
                                    const KnownRecording& recording, bool isCorrection);

/// "The same for Ann, no, for Bob" as "the same for Bob": for requests that say something only behind others
std::optional<QString> inLastWords(const QString& request, const KnownRecording& recording,
                                   const Grammar& grammar);
