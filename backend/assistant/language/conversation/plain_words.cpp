/*
 * Handles idioms that the grammar knows as phrases: it tells whether a request opens by asking for
 * the same or for taking something back, and rewrites idioms in simpler words. Both walk along the
 * words of the grammar, which has to be made of the same request, since word positions are used to
 * cut its text.
 */
#include "backend/assistant/language/conversation/plain_words.h"

#include "backend/assistant/language/words/small_words.h"

// Only breaks, small words and courtesies may stand before the phrase; any other word ends the
// search. What follows the phrase isn't looked at.
bool meansTheSame(const Grammar& grammar) {
  static const std::vector<int> same = meanings({"likewise", "likewise for", "taking it back"});
  static const std::vector<int> idle = meanings({"exclaiming", "courtesy", "correction", "praise"});
  const Words& words = grammar.words();
  for (int at = 0; at < words.size();) {
    for (const int meaning : same)
      if (grammar.length(at, meaning) > 0) return true;
    int length = words[at].kind == Word::Kind::Break || isOneOf(words[at], "and now then also");
    for (const int meaning : idle) length = std::max(length, grammar.length(at, meaning));
    if (length == 0) return false;
    at += length;
  }
  return false;
}

std::optional<QString> inPlainWords(const QString& request, const Grammar& grammar) {
  static const std::pair<int, QString> plain[] = {
      {meaning("overdone"), QStringLiteral("too much")},
      {meaning("easing off"), QStringLiteral("a bit less")},
      {meaning("going further"), QStringLiteral("a bit more")},
      {meaning("on top"), QStringLiteral("more")},
      {meaning("likewise"), QStringLiteral("the same")},
      {meaning("likewise for"), QStringLiteral("the same for")},
      {meaning("deserving it"), QStringLiteral("too")},
      {meaning("taking it back"), QStringLiteral("put it back")},
      {meaning("was nicer"), QStringLiteral("was better")},
      {meaning("in the old place"), QStringLiteral("before")},
      {meaning("mixing up"), QStringLiteral("sorry")},
      {meaning("meant instead"), QStringLiteral("i meant the one about")},
      {meaning("giving them"), QStringLiteral("make them")},
      {meaning("half of that"), QStringLiteral("half of that")},
      {meaning("not there"), QString()},
      {meaning("naming it"), QStringLiteral("call it")},
      {meaning("to that place"), QStringLiteral("play from there")},
      {meaning("not all"), QStringLiteral("half of it back")},
      {meaning("what about"), QStringLiteral("and")}};
  const Words& words = grammar.words();
  QString text;
  qsizetype said = 0;  // what of the request stands in the text
  for (int at = 0; at < words.size();) {
    int longest = 0;
    const QString* instead = nullptr;
    // The longest phrase wins, and of equally long ones the first in the table, as a later one has
    // to be longer.
    for (const auto& [phrase, word] : plain)
      if (const int length = grammar.length(at, phrase); length > longest) {
        longest = length;
        instead = &word;
      }
    if (instead) {
      // Copies what stands between the last phrase and this one as it was typed. For a phrase at
      // characters 8 to 20, the first 8 are kept, the plain words follow, and copying goes on from
      // 20.
      text += request.mid(said, words[at].begin - said) + *instead;
      said = words[at + longest - 1].end;
    }
    at += std::max(1, longest);
  }
  // Nothing was replaced if `said` is still 0, and callers get no text instead of an unchanged
  // one.
  return said > 0 ? std::optional(text + request.mid(said)) : std::nullopt;
}
