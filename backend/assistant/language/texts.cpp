/*
 * Sorts short pieces of text by what their words can be: a name, something to edit, a kind of
 * passage, words that say little by themselves, or a topic to search the transcript for. Most
 * tests split the text with wordsOf and ask the shared lexicon, which gives one list of meanings
 * per word; an empty list marks a word it doesn't know. The meaning ids and word lists are static,
 * so they are filled on first use and kept for later calls. Two functions compare a name with the
 * known speakers instead, and lookUp combines the tests into a step.
 */
#include "backend/assistant/language/texts.h"

#include "backend/assistant/language/lexicon.h"
#include "backend/assistant/language/written_forms.h"

namespace {

/// Whether requests use words of this text.
bool meansSomething(const QString& text) {
  return std::ranges::any_of(Lexicon::instance().meaningsIn(wordsOf(text)),
                             [](const auto& meanings) { return !meanings.empty(); });
}

/// Whether it has a word that only the recording can explain, and doesn't ask where it is said.
bool namesSomething(const QString& text) {
  // Unknown words below this length don't count, so a short stray word alone starts no search.
  constexpr qsizetype kShortest = 4;
  static const int mention = meaning("mention"), advertisement = meaning("advertisement"),
                   audience = meaning("audience");
  const Words words = wordsOf(text);
  const auto meanings = Lexicon::instance().meaningsIn(words);
  bool isThing = false;
  // A mention anywhere overrules the rest, so a thing that is found only sets the flag and the
  // loop goes on to the last word.
  for (int at = 0; at < words.size(); ++at) {
    if (std::ranges::any_of(meanings[size_t(at)],
                            [](const Lexicon::Found& found) { return found.meaning == mention; }))
      return false;
    // Advertisement and audience count although the lexicon knows them; other known words don't.
    isThing |= (words[at].key.size() >= kShortest && meanings[size_t(at)].empty()) ||
               std::ranges::any_of(meanings[size_t(at)], [](const Lexicon::Found& found) {
                 return found.meaning == advertisement || found.meaning == audience;
               });
  }
  return isThing;
}

}  // namespace

// The text must have at least one word, as its first character and the meanings of its first word
// are read unchecked.
bool looksLikeName(const QString& text) {
  if (text.contains(u"'s") || text.contains(u"’s")) return false;  // "Bob's friend"
  static const int nationality = meaning("nationality");
  // This has to come before the test for a capital, which "Italian" would pass.
  if (std::ranges::any_of(Lexicon::instance().meaningsIn(wordsOf(text))[0],
                          [](const Lexicon::Found& found) { return found.meaning == nationality; }))
    return false;  // "Speaker 3 is Italian"
  if (text[0].isUpper()) return true;
  static const QStringList describing = {"ing",  "ed",  "ful", "ous", "ble", "ish",
                                         "less", "ive", "ent", "ant", "ic",  "al"};
  // In lower case only a single word passes, and only if the lexicon doesn't know it and its
  // ending doesn't describe: "talking" fails by "ing".
  return !text.contains(u' ') && !meansSomething(text) &&
         std::ranges::none_of(describing, [&](const QString& ending) { return text.endsWith(ending); });
}

// Looser than looksLikeName: several words in lower case may pass, and so may words with a
// meaning, unless the first one is listed here or means "no words". The text must not be empty.
bool mayBeName(const QString& text) {
  if (text[0].isUpper()) return true;
  static const int noWords = meaning("no words");
  const Words words = wordsOf(text);
  const auto meanings = Lexicon::instance().meaningsIn(words);
  return !isAny(words[0], {"a", "an", "back", "again", "secret", "unknown", "missing", "private", "too"}) &&
         !spellingAt(words, 0, int(words.size())) &&
         std::ranges::none_of(meanings[0],
                              [](const Lexicon::Found& found) { return found.meaning == noWords; });
}

// The first round takes equal words only, whatever their case, and goes through all speakers
// before the second accepts similar spelling. So an exact match late in the list wins over a
// similar one before it. Labels such as "Speaker 3" and words of one or two letters never match;
// without a match the result is empty.
QString speakerLike(const QString& name, const QStringList& speakers) {
  for (const bool isExact : {true, false})
    for (const QString& speaker : speakers)
      for (const QString& word : speaker.split(u' '))
        for (const QString& other : name.split(u' '))
          if (!speaker.startsWith(u"Speaker ") && word.size() > 2 &&
              (isExact ? word.compare(other, Qt::CaseInsensitive) == 0 : areSpelledAlike(word, other)))
            return speaker;
  return {};
}

// Puts the new spelling into the full name: if "Jon" and "John" are spelled alike, "John" for "Jon
// Smith" gives "John Smith". Only the first similar word is replaced.
QString respelled(const QString& name, const QString& speaker) {
  QStringList words = speaker.split(u' ');
  const auto similar =
      std::ranges::find_if(words, [&](const QString& word) { return areSpelledAlike(word, name); });
  // A name of several words stands for itself, and one that the speaker already has in just this
  // spelling needs no correction, so both come back unchanged.
  if (name.contains(u' ') || similar == words.end() || words.contains(name)) return name;
  *similar = name;
  return words.join(u' ');
}

bool isOfEditor(const QString& text) {
  static const std::vector<int> things =
      meanings({"everything", "master", "music", "noise", "speakers", "voices", "silence", "volume", "speed",
                "breaths", "transcript", "highlight", "composition", "edits"});
  // One word with one of these meanings is enough, whatever else the text says.
  return std::ranges::any_of(Lexicon::instance().meaningsIn(wordsOf(text)), [](const auto& meanings) {
    return std::ranges::any_of(meanings, [](const Lexicon::Found& found) {
      return std::ranges::find(things, found.meaning) != things.end();
    });
  });
}

// Wider than isOfEditor: it also accepts what is done to the sound, such as "louder", and not only
// the things it is done to.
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
  // After "the" only an ordinal counts, so "the question" is no kind of passage while "a question"
  // is.
  if (words.size() == 2 && words[0].is("the") && ordinalAt(words, 1)) return true;  // "the second"
  if (words.size() != 2 || !isAny(words[0], {"a", "an"})) return false;
  return std::ranges::any_of(Lexicon::instance().meaningsIn(words)[1], [](const Lexicon::Found& found) {
    return std::ranges::find(kinds, found.meaning) != kinds.end();
  });
}

bool isIdle(const QString& text) {
  static const QStringList idle = {
      "all",   "any",   "in",     "on",   "at",   "it",  "that",  "this",  "these", "those", "what",
      "which", "how",   "it",     "here", "now",  "so",  "too",   "much",  "many",  "not",   "of",
      "to",    "for",   "from",   "with", "me",   "you", "him",   "her",   "them",  "us",    "i",
      "we",    "he",    "she",    "they", "one",  "yet", "just",  "only",  "there", "is",    "was",
      "meant", "the",   "really", "a",    "an",   "and", "or",    "where", "when",  "who",   "why",
      "mine",  "yours", "go",     "gone", "away", "out", "enough"};
  // A single word outside the list makes this false, but a text without words passes.
  return std::ranges::all_of(wordsOf(text), [](const Word& word) { return idle.contains(word.key); });
}

std::optional<Step> lookUp(const QString& question) {
  // Words about editing rule out a search even if the text also names something unknown.
  if (tellsOfEditing(question) || !namesSomething(question)) return std::nullopt;
  // The whole question becomes the text of the target, not just the word that made it a topic.
  return Step{.tool = "transcript_lines",
              .places = {{"target",
                          {.kind = Target::Kind::Text,
                           .text = question,
                           .isEvery = true,
                           .isSentence = true,
                           .isTopic = true}}}};
}
