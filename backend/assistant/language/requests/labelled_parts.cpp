/*
 * Finds words whose label is wrong and, where it is told, who really said them. labelledPartIn
 * tries three ways to say so, one after the other, and returns the first that fits: a label named
 * next to quoted words, "... was Ann and not Bob", and "... is labelled Ann". The helpers read the
 * two sides of such a sentence, the words before the label and the name behind it. An empty
 * speaker still gives a result, while words that fit none of the ways give nothing.
 */
#include "backend/assistant/language/requests/labelled_parts.h"

#include "backend/assistant/language/clauses/clause.h"

namespace {

/// The part that the words before a label name: "the sentence “buy a scale”", "the last line"
std::optional<Target> partBefore(const Grammar& grammar, const CorrectionWords& here, int begin, int label) {
  const Words& words = grammar.words();
  // Quoted words win over all else here, unless the quotation is itself a speaker's name.
  for (int at = begin; at < label; ++at)
    if (words[at].kind == Word::Kind::Quoted && here.speakerIn({at, at + 1}).isEmpty())
      return Target{.kind = Target::Kind::Text, .text = words[at].text, .isQuoted = true};
  static const Subject nothing;
  // The empty subject lends the clause nothing from earlier requests. A part that isn't a whole
  // sentence is turned down.
  const auto part = Clause(grammar, begin, label, nothing).partIn();
  return part && part->target.isSentence ? std::optional(part->target) : std::nullopt;
}

/// Whom the words behind the label name, if they tell nothing else
QString speakerBehind(const Grammar& grammar, const CorrectionWords& here, int begin, int end,
                      const QString& labelled) {
  // The word before `at` is read below, so begin must be above 0. Both callers start behind a word
  // that they have matched.
  const Words& words = grammar.words();
  QString speaker;
  for (int at = begin; at < end; ++at) {
    if (grammar.doesSomething(at) || grammar.limitsPlace(at) || words[at].kind == Word::Kind::Quoted)
      return {};
    QString name;
    if (const Span known = here[at].speaker; !known.isEmpty() && known.end <= end) {
      name = here.speakerIn(known);
      // The loop's own step then lands on the first word behind the name.
      at = known.end - 1;
    } else if (words[at].kind == Word::Kind::Plain && words[at].initial().isUpper() &&
               words[at].text.size() > 1 && words[at - 1].text != u"." && !words[at].key.startsWith(u"i'")) {
      // Neighbouring capitalized words make one name, so that somebody who isn't a known speaker
      // yet can have a surname, too.
      const int first = at;
      while (at + 1 < end && words[at + 1].kind == Word::Kind::Plain && words[at + 1].initial().isUpper())
        ++at;
      name = here.textOf({first, at + 1});
    }
    // The name on the wrong label may be said again. It doesn't tell who really spoke.
    if (name.isEmpty() || name == labelled) continue;
    // A second name leaves it open who is meant, even if it is the same one again.
    if (!speaker.isEmpty()) return {};
    speaker = name;
  }
  return speaker;
}

}  // namespace

std::optional<LabelledPart> labelledPartIn(const Grammar& grammar, const CorrectionWords& here, int begin,
                                           int end) {
  const Words& words = grammar.words();
  for (int label = begin; label + 2 < end; ++label) {  // "The label over “buy a scale” should be Tom"
    // "The label over the sentence “...”": the words between the preposition and the quotation are
    // passed over.
    int said = label + 2;
    while (said < end && isOneOf(words[said], "the sentence line words to of question")) ++said;
    if (isOneOf(words[label], "label tag speaker") &&
        isOneOf(words[label + 1], "over on of above at for beside by next under") && said < end &&
        words[said].kind == Word::Kind::Quoted && here.speakerIn({said, said + 1}).isEmpty() &&
        grammar.compositionLength(said) == 0)
      return LabelledPart{{.kind = Target::Kind::Text, .text = words[said].text, .isQuoted = true},
                          speakerBehind(grammar, here, said + 1, end, {})};
  }
  // The bounds leave at least two words before the verb, and room behind it for a name, "not" and
  // another name.
  for (int verb = begin + 2; verb + 3 < end; ++verb) {  // "The microphone slipped was Ann | and not Bob"
    const Span who = isOneOf(words[verb], "was is") ? here[verb + 1].speaker : Span();
    if (who.isEmpty() || who.end >= end) continue;
    int other = who.end;
    while (other < end && (words[other].kind == Word::Kind::Break || isOneOf(words[other], "and but")))
      ++other;
    // The second name has to reach the end exactly. With more words behind it, the sentence may
    // ask for something else.
    if (other + 1 >= end || !words[other].is("not") || here[other + 1].speaker.end != end) continue;
    // Without quotation marks, the words before the verb must look like something said: no person
    // in them, and no pronoun or "the" in front.
    const bool isPlain = std::all_of(words.begin() + begin, words.begin() + verb,
                                     [](const Word& word) { return word.kind == Word::Kind::Plain; }) &&
                         grammar.personsIn(begin, verb).empty() &&
                         !isOneOf(words[begin], "it that this he she who the");
    // "The" in front is accepted from three words on. "The microphone slipped was Ann and not Bob"
    // passes, but "The host was Ann and not Bob" has two words before "was" and doesn't.
    if (isPlain || (words[begin].is("the") && verb > begin + 2))
      return LabelledPart{{.kind = Target::Kind::Text, .text = here.textOf({begin, verb})},
                          here.speakerIn(who)};
  }
  for (int label = begin + 2; label + 1 < end; ++label) {
    if (!isOneOf(words[label], "labelled labeled tagged marked attributed credited assigned listed shown"))
      continue;
    // Steps back over "wrongly" and the like, so that "is wrongly labelled" still finds its "is".
    int verb = label - 1;
    while (verb > begin && isOneOf(words[verb], "wrongly incorrectly mistakenly falsely currently still"))
      --verb;
    int who = label + 1;
    while (who < end && isOneOf(words[who], "as to under with by wrongly incorrectly")) ++who;
    if (!isOneOf(words[verb], "is was are were") || who >= end || here[who].speaker.isEmpty()) continue;
    const Span known = here[who].speaker;
    // The name on the label is handed on, so that speakerBehind doesn't take it for the real
    // speaker.
    if (auto part = partBefore(grammar, here, begin, verb))
      return LabelledPart{*std::move(part),
                          speakerBehind(grammar, here, known.end, end, here.speakerIn(known))};
  }
  return std::nullopt;
}
