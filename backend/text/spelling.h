#pragma once

#include <QString>

/// How English words are spelled. Knows none where the dictionary is missing. Any thread.
namespace Spelling {

bool isWord(const QString& word);
/// Whether a word in lower case always has a capital: "alexander", "monday", "i'm".
bool isName(const QString& word);

}  // namespace Spelling
