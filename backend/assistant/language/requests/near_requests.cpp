#include "backend/assistant/language/requests/near_requests.h"

#include <algorithm>

namespace {

constexpr qsizetype kExamples = 3;

/// Some small words of the languages that people try
bool isForeign(const Grammar& grammar) {
  static const QStringList small = {
      "bitte", "kannst", "du",     "das",   "der",     "und",  "alle", "mach", "por",  "favor",    "el",
      "los",   "las",    "puedes", "quita", "elimina", "les",  "des",  "tu",   "peux", "supprime", "enlève",
      "il",    "puoi",   "le",     "die",   "ein",     "eine", "mir",  "den",  "kan",  "de"};
  const auto known =
      std::ranges::count_if(grammar.words(), [](const Word& word) { return small.contains(word.key); });
  return known >= 2;
}

}  // namespace

Question choice(const std::vector<const KnownRequest*>& requests, const char* prompt) {
  Question question = {QString::fromLatin1(prompt), {}, {}, true};
  for (const KnownRequest* const known : requests)
    question.options.append({QString::fromLatin1(known->example), QString::fromLatin1(known->example)});
  return question;
}

Understanding nearestTo(const Grammar& grammar) {
  if (isForeign(grammar)) return {Refusal{QStringLiteral("Sorry, I only understand English."), {}}};
  static const int limit = meaning("limit"), howTo = meaning("how to");
  static const Subject nothing;
  const Clause clause(grammar, 0, int(grammar.words().size()), nothing);
  if (clause.has(howTo))
    return Refusal{
        QStringLiteral("Tell me what you want, and I do it, like \"Delete the first 10 seconds\". By "
                       "hand, select the words in the transcript, and choose in their menu."),
        {}};
  static const std::pair<int, const char*> facts[] = {
      {meaning("music"),
       "I can raise, lower or mute the music that is there, and put it on its own layer. To add some, "
       "import "
       "an audio file."},
      {meaning("formats"),
       "The export writes the sound as MP3 or WAV, and the transcript as text or subtitles."}};
  for (const auto& [meaning, text] : facts)
    if (clause.has(meaning) && !clause.has(limit)) return Refusal{QString::fromLatin1(text), {}};
  struct Near {
    const KnownRequest* known;
    double score;
    bool isComplete;
  };
  std::vector<Near> near;
  for (const KnownRequest& known : knownRequests()) {
    Near best = {&known, 0, false};
    for (const Pattern& pattern : known.patterns) {
      const auto [there, needed] = clause.nearness(pattern);
      const double score = needed > 0 ? there * there / double(needed) : 0;
      if (score > best.score) best = {&known, score, there == needed && there > 1};
    }
    near.push_back(best);
  }
  std::ranges::sort(near, {}, [](const Near& one) { return std::pair(-one.score, one.known); });
  // All that such a request needs is there, and some words more.
  if (near.front().isComplete && !clause.has(limit)) {
    std::vector<const KnownRequest*> complete;
    for (const Near& one : near)
      if (one.isComplete && std::ssize(complete) < kExamples) complete.push_back(one.known);
    return choice(complete, complete.size() == 1
                                ? "I didn't understand all of that. Did you mean this?"
                                : "I didn't understand all of that. Did you mean one of these?");
  }
  Refusal refusal;
  for (const Near& one : near)
    if (refusal.examples.size() < kExamples) refusal.examples << QString::fromLatin1(one.known->example);
  return refusal;
}
