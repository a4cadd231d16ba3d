#pragma once

#include "backend/assistant/language/request.h"

// What some words of a request may be, when they stand there without quotation marks.

/// "The episode should be 30 seconds", "the intro should be louder": no text that is to be another one.
bool isOfEditor(const QString& text);
/// "The ums, not the pauses" are no words that are to be others.
bool tellsOfEditing(const QString& text);
/// "A question", "a joke": it tells what shall be said, and isn't said itself.
bool isKindOfPassage(const QString& text);
/// "All", "what I meant": nobody corrects such words.
bool isIdle(const QString& text);
/// Looks for the sentences that a question is about: "What year did he start baking?" Nothing where only the
/// editor can answer it.
std::optional<Step> lookUp(const QString& question);
