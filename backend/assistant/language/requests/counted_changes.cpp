/*
 * Answers a question about how many places a replacement would touch with a single step. The words
 * must ask for a count and speak of a change; then the old text is located, and the new one is
 * looked for only behind it. Both texts give a resolve_replace step that carries the new one in
 * `told`, the old text alone gives find_text, and no old text gives nothing.
 */
#include "backend/assistant/language/requests/counted_changes.h"

namespace {

bool has(const Grammar& grammar, int meaning) {
  for (int at = 0; at < grammar.words().size(); ++at)
    if (grammar.length(at, meaning) > 0) return true;
  return false;
}

bool asksForCount(const Grammar& grammar) {
  static const int howMany = meaning("how many");
  return has(grammar, howMany) || hasAny(grammar.words(), "often several anything dry") ||
         (hasAny(grammar.words(), "more") && hasAny(grammar.words(), "than"));
}

bool speaksOfChange(const Grammar& grammar) {
  static const int replace = meaning("replace");
  const Words& words = grammar.words();
  for (int at = 0; at + 2 < words.size(); ++at)  // "“hello” to “welcome”"
    if (words[at].kind == Word::Kind::Quoted && words[at + 1].is("to") &&
        words[at + 2].kind == Word::Kind::Quoted)
      return true;
  return has(grammar, replace) ||
         hasAny(words,
                "replacement replacements correction corrections become becomes became turns affected");
}

/// The words to the next one that begins something else
Span textAt(const Words& words, int begin) {
  while (begin < words.size() && isOneOf(words[begin], "the a an word words phrase every")) ++begin;
  // "The word hello to welcome" skips two words and ends before "to", giving {2, 3}; a stop word
  // right away leaves the span empty, which the callers test for.
  Span text = {begin, begin};
  if (begin < words.size() && words[begin].kind == Word::Kind::Quoted) return {begin, begin + 1};
  while (text.end < words.size() && words[text.end].kind == Word::Kind::Plain &&
         !isOneOf(words[text.end],
                  "to with by into for if how when would it that this them out everywhere anything something "
                  "everything you"))
    ++text.end;
  return text;
}

/// What would be replaced: in quotation marks, or behind "from", "replace" or "hits for"
Span oldTextIn(const Grammar& grammar) {
  static const int replace = meaning("replace");
  const Words& words = grammar.words();
  const int size = int(words.size());
  for (int at = 0; at < size; ++at)
    if (words[at].kind == Word::Kind::Quoted) return {at, at + 1};
  // Quotation marks win wherever they stand. Then the first "from" decides, even if its text turns
  // out empty.
  for (int at = 0; at + 1 < size; ++at)
    if (words[at].is("from")) return textAt(words, at + 1);
  for (const bool isVerb : {true, false})
    for (int at = 0; at + 1 < size; ++at) {
      const int length = isVerb ? grammar.length(at, replace) : int(isOneOf(words[at], "for of"));
      if (length == 0) continue;
      if (const Span text = textAt(words, at + length); text.end > text.begin) return text;
    }
  return {};
}

}  // namespace

std::optional<Step> countedChangeIn(const Grammar& grammar) {
  if (!asksForCount(grammar) || !speaksOfChange(grammar)) return std::nullopt;
  const Words& words = grammar.words();
  const auto textOf = [&](const Span& text) {
    const bool isQuoted = words[text.begin].kind == Word::Kind::Quoted;
    return isQuoted ? words[text.begin].text : grammar.textOf(text.begin, text.end);
  };
  const Span old = oldTextIn(grammar);
  if (old.begin == old.end) return std::nullopt;
  // Starting at the old text's end keeps a "to" in front of it from being taken.
  for (int at = old.end; at + 1 < words.size(); ++at) {
    if (!isOneOf(words[at], "to with by into became becomes")) continue;
    if (const Span text = textAt(words, at + 1); text.end > text.begin)
      return Step{.tool = "resolve_replace",
                  .arguments = {{"target_text", textOf(old)}, {"replace_all", true}},
                  .told = textOf(text)};
  }
  return Step{.tool = "find_text", .arguments = {{"text", textOf(old)}}};
}
