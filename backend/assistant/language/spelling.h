#pragma once

#include "backend/assistant/language/words.h"

/// The words of a request, where those that English doesn't have are put right if a slip made them of a word
/// that requests have. Their texts stay: they may be new names.
Words spelledRight(Words words, const QStringList& names);

/// Whether English says "very deaf", "a robot" or "the interviewer", as nobody speaks of Tom.
bool isDescribing(const QString& word);

/// Whether most of the words are English ones.
bool isEnglish(const Words& words);
