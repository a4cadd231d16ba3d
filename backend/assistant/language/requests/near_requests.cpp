/*
 * Makes an answer for words that weren't understood. Foreign words, questions about how to do
 * something and two topics get a fixed text. Otherwise all known requests are ranked by how much
 * of their patterns is there. If the best is complete, up to three are offered, or one is begun
 * for the user to finish. If nothing comes of that, the refusal shows the examples that came
 * nearest.
 */
#include "backend/assistant/language/requests/near_requests.h"

#include <QRegularExpression>
#include <algorithm>

#include "backend/assistant/language/clauses/moods.h"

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
  // One word isn't enough, since "die" and "den" are English, too.
  return known >= 2;
}

/// A known request with nothing in it that nobody said. A value of its example that must be told is left
/// open, as `kBlank`; with several of them, nothing is left.
QString withoutValues(const KnownRequest& known, const Words& said) {
  // These endings can be left out and still leave a whole request: an amount, a name that is
  // given, or for whom it is.
  static const QRegularExpression needless(
      QStringLiteral(" by \\d+( dB|%)$| called [A-Z].*$| for [A-Z]\\w+$"));
  QString request = QString::fromLatin1(known.example).remove(needless);
  const Words words = wordsOf(request);
  // A quotation matches only a quotation, and capital letters make no difference.
  const auto isSaid = [&](const Word& word) {
    return std::ranges::any_of(said, [&](const Word& other) {
      return other.kind == word.kind && other.text.compare(word.text, Qt::CaseInsensitive) == 0;
    });
  };
  // The values that the user didn't say, as one span. Neighbours are joined, because one blank can
  // stand for both.
  std::optional<Span> value;
  for (int at = 0; at < words.size(); ++at) {
    // A quotation or a number counts as one word, "Speaker 2" as two, and a longer quantity takes
    // its full length.
    int length = int(words[at].kind == Word::Kind::Quoted || words[at].initial().isDigit());
    if (words[at].is("speaker") && at + 1 < words.size() && words[at + 1].initial().isDigit()) length = 2;
    for (const auto& quantity : {ordinalAt(words, at), durationAt(words, at), lufsAt(words, at)})
      if (quantity) length = std::max(length, quantity->length);
    // What the user said himself may stay in the suggestion.
    if (length == 0 || std::all_of(words.begin() + at, words.begin() + at + length, isSaid)) continue;
    // A second value further on would need another blank.
    if (value && value->end != at) return {};
    value = {value ? value->begin : at, at + length};
    at += length - 1;
  }
  if (!value) return request;
  // The article belongs to the value, so the blank replaces it as well.
  if (value->begin > 0 && words[value->begin - 1].is("the")) --value->begin;
  const Word &first = words[value->begin], &last = words[value->end - 1];
  const bool isQuoted = first.kind == Word::Kind::Quoted;
  // For a quotation, the marks stay and the blank goes between them.
  const qsizetype begin = isQuoted ? request.indexOf(first.text, first.begin) : first.begin,
                  end = isQuoted ? begin + first.text.size() : last.end;
  return request.replace(begin, end - begin, kBlank);
}

}  // namespace

// Leaves out requests that still need a value, because an option is used as it stands. So the
// question may come back without options, which the caller has to check.
Question choice(const std::vector<const KnownRequest*>& requests, const char* prompt, const Words& said) {
  Question question = {QString::fromLatin1(prompt), {}, {}, true};
  for (const KnownRequest* const known : requests)
    if (const QString request = withoutValues(*known, said); !request.isEmpty() && !request.contains(kBlank))
      question.options.append({request, request});
  return question;
}

Understanding nearestTo(const Grammar& grammar) {
  if (isForeign(grammar)) return {Refusal{QStringLiteral("Sorry, I only understand English."), {}}};
  static const int limit = meaning("limit"), howTo = meaning("how to");
  static const Subject nothing;
  const Clause clause(grammar, 0, int(grammar.words().size()), nothing);
  // Comes before the ranking, where the words for the deed itself would bring up a request.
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
  // With `limit` in the clause, neither these facts nor the complete requests below are offered.
  // It goes on to the refusal with examples.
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
      // Counts what is there as well as its share: 2 of 4 give 1, 2 of 2 give 2, and 3 of 4 give
      // 2.25. So a longer pattern that is nearly met can beat a short one that is met. The check
      // keeps an empty pattern from dividing by zero.
      const double score = needed > 0 ? there * there / double(needed) : 0;
      // On a tie, the earlier pattern stays. One matching word is too little for a complete
      // request, even if the pattern needs no more.
      if (score > best.score) best = {&known, score, there == needed && there > 1};
    }
    near.push_back(best);
  }
  // The highest score comes first. The requests lie in one vector, so their addresses put equal
  // scores in the order of the list.
  std::ranges::sort(near, {}, [](const Near& one) { return std::pair(-one.score, one.known); });
  // All that such a request needs is there, and some words more.
  if (near.front().isComplete && !clause.has(limit)) {
    std::vector<const KnownRequest*> complete;
    // The first one is complete, as checked above, so the list isn't empty when its front is used
    // below.
    for (const Near& one : near)
      if (one.isComplete && std::ssize(complete) < kExamples) complete.push_back(one.known);
    Question question =
        choice(complete, "I didn't understand all of that. Did you mean one of these?", grammar.words());
    if (question.options.size() == 1)
      question.prompt = QStringLiteral("I didn't understand all of that. Did you mean this?");
    static const int courtesy = meaning("courtesy");
    // Passes over polite words, so that the check for an order looks at the verb.
    int verb = 0;
    while (verb < grammar.words().size() && grammar.length(verb, courtesy) > 0)
      verb += grammar.length(verb, courtesy);
    const QString begun = withoutValues(*complete.front(), grammar.words());
    // All complete requests lack a value, so the best one is begun instead. That needs an order,
    // as other sentences don't ask to have something done.
    if (question.options.isEmpty() && !begun.isEmpty() && verb < grammar.words().size() &&
        Moods(grammar).isOrder(verb)) {
      // The prompt shows the blank as an ellipsis and drops the quotation marks. The completion
      // keeps both, as that is the text to be filled in.
      question.prompt =
          QStringLiteral("I didn't understand all of that. Did you mean “%1”? Type what belongs there.")
              .arg(QString(begun).remove(u'"').replace(kBlank, u'…'));
      question.completion = begun;
    }
    // With neither an option nor a beginning, there is nothing to ask, and the examples below have
    // to do.
    if (!question.options.isEmpty() || !question.completion.isEmpty()) return question;
  }
  Refusal refusal;
  // The examples are shown whole, with their values, since they are there to show how to ask.
  for (const Near& one : near)
    if (refusal.examples.size() < kExamples) refusal.examples << QString::fromLatin1(one.known->example);
  return refusal;
}
