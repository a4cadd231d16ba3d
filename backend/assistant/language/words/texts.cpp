#include "backend/assistant/language/words/texts.h"

#include "backend/assistant/language/words/lexicon.h"

namespace {

/// Whether it has a word that only the recording can explain, and doesn't ask where it is said.
bool namesSomething(const QString& text) {
  constexpr qsizetype kShortest = 4;
  static const int mention = meaning("mention"), advertisement = meaning("advertisement"),
                   audience = meaning("audience");
  const Words words = wordsOf(text);
  const auto meanings = Lexicon::instance().meaningsIn(words);
  bool isThing = false;
  for (int at = 0; at < words.size(); ++at) {
    if (std::ranges::any_of(meanings[size_t(at)],
                            [](const Lexicon::Found& found) { return found.meaning == mention; }))
      return false;
    isThing |= (words[at].key.size() >= kShortest && meanings[size_t(at)].empty()) ||
               std::ranges::any_of(meanings[size_t(at)], [](const Lexicon::Found& found) {
                 return found.meaning == advertisement || found.meaning == audience;
               });
  }
  return isThing;
}

}  // namespace

bool isOfEditor(const QString& text) {
  static const std::vector<int> things =
      meanings({"everything", "master", "music", "noise", "speakers", "voices", "silence", "volume", "speed",
                "breaths", "transcript", "highlight", "composition", "edits"});
  return std::ranges::any_of(Lexicon::instance().meaningsIn(wordsOf(text)), [](const auto& meanings) {
    return std::ranges::any_of(meanings, [](const Lexicon::Found& found) {
      return std::ranges::find(things, found.meaning) != things.end();
    });
  });
}

bool tellsOfEditing(const QString& text) {
  static const std::vector<int> editing =
      meanings({"filler", "profanity", "repeats", "breaths", "plosives", "selection", "louder", "quieter",
                "faster", "slower", "shorten", "player volume", "the rest"});
  return isOfEditor(text) ||
         std::ranges::any_of(Lexicon::instance().meaningsIn(wordsOf(text)), [](const auto& meanings) {
           return std::ranges::any_of(meanings, [](const Lexicon::Found& found) {
             return std::ranges::find(editing, found.meaning) != editing.end();
           });
         });
}

bool isKindOfPassage(const QString& text) {
  static const std::vector<int> kinds = meanings({"question", "utterance", "passage", "greeted"});
  const Words words = wordsOf(text);
  static const std::vector<int> roles = meanings({"rewriting", "highlight", "by meaning"});
  if (words.size() == 2 && words[0].is("the") && ordinalAt(words, 1)) return true;  // "the second"
  const bool isRole = words.size() == 2 && words[0].is("the");  // "the title", "the teaser"
  if (words.size() != 2 || !isAny(words[0], {"a", "an", "the"})) return false;
  return std::ranges::any_of(Lexicon::instance().meaningsIn(words)[1], [&](const Lexicon::Found& found) {
    return std::ranges::find(isRole ? roles : kinds, found.meaning) != (isRole ? roles : kinds).end();
  });
}

bool isIdle(const QString& text) {
  static const QStringList idle = {
      "all",    "any",   "in",     "on",    "at",  "it",   "that", "this",  "these", "those", "what",
      "which",  "how",   "it",     "here",  "now", "so",   "too",  "much",  "many",  "not",   "of",
      "to",     "for",   "from",   "with",  "me",  "you",  "him",  "her",   "them",  "us",    "i",
      "we",     "he",    "she",    "they",  "one", "yet",  "just", "only",  "there", "is",    "was",
      "meant",  "the",   "really", "a",     "an",  "and",  "or",   "where", "when",  "who",   "why",
      "before", "after", "mine",   "yours", "go",  "gone", "away", "out",   "enough"};
  return std::ranges::all_of(wordsOf(text), [](const Word& word) { return idle.contains(word.key); });
}

std::optional<Step> lookUp(const QString& question) {
  if (tellsOfEditing(question) || !namesSomething(question)) return std::nullopt;
  return Step{.tool = "transcript_lines",
              .places = {{"target",
                          {.kind = Target::Kind::Text,
                           .text = question,
                           .isEvery = true,
                           .isSentence = true,
                           .isTopic = true}}}};
}
