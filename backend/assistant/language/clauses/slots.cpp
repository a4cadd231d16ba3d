// What the slots of patterns take.
#include <algorithm>
#include <cmath>

#include "backend/assistant/language/clauses/clause.h"
#include "backend/assistant/language/clauses/other_senses.h"
#include "backend/assistant/language/words/written_forms.h"
#include "backend/speech/spoken_kinds.h"

namespace {

// Costs in the unit of Candidate::cost. An unquoted name costs kFreeName plus 2 for each word in
// addNames, so one word costs 7, while a quoted one costs 0. kVague is added to readings that
// could as well mean something else.
constexpr int kFreeName = 5, kAnything = 4, kVague = 3;
constexpr int kStranger = 6;  ///< for a name that the recording doesn't have
// Longest spans in words. The loops that use them stop at the smaller of this length and end_, so
// a name of nine words isn't tried as a whole.
constexpr int kLongestName = 8, kLongestSpeaker = 3, kLongestComposition = 5;

/// No text that was written without quotation marks ends so: "... to Tom, by the way".
bool isOpenEnd(const Word& word) {
  // The callers skip such an end with "continue" and not with "return", so a longer text that runs
  // on past the article or joint is still found.
  return isOneOf(word,
                 "the a an of and or but my our your by for with as from since because than there here");
}

/// "The question" may be more than these words, "the welcome to Kitchen Radio" is just what is said.
bool mayBeThing(const Target& text) {
  // Spaces are counted, not words: two spaces, that is three words, still pass, a fourth word
  // fails.
  constexpr int kLongest = 3;  // in words
  // The last word is what stands behind the last space. For a single word lastIndexOf gives -1, so
  // mid(0) takes the whole text. A quoted text is rejected, because quotation marks mean just
  // these words.
  return !text.isQuoted && text.text.count(u' ') < kLongest &&
         !kSwearWords.contains(text.text.mid(text.text.lastIndexOf(u' ') + 1), Qt::CaseInsensitive);
}

// Fractions of a millisecond are cut off. Equal ends stand for a moment rather than a span, and
// addSeveral relies on that. A negative start counts back from the end, as in "the last 10
// seconds", which goes from -10000 to kToTheEnd.
Slot timeSlot(double startMs, double endMs) {
  return {.target = {.kind = Target::Kind::Time, .startMs = qint64(startMs), .endMs = qint64(endMs)}};
}

/// "I I", of which one stays
bool holdsRepeat(const QString& text) {
  const QStringList said = plainText(text).split(u' ');
  return std::ranges::adjacent_find(said) != said.end();
}

/// Whether it is no free text, which may be anything.
bool isPart(const Target& target) {
  // Whatever isn't a text passes, and of the texts those that are pinned down: quoted ones, whole
  // sentences, and turns that are questions. Kind::Part and addSeveral both depend on this test.
  return target.kind != Target::Kind::Text || target.isQuoted || target.isSentence ||
         (target.isTurn && target.isQuestion);
}

/// All from there on
Target openFrom(const Target& start) {
  // The far end is a moment at kToTheEnd, so that a stretch with a text as its start can still run
  // to the end of the recording. A Time target couldn't hold such a start.
  return {.kind = Target::Kind::Between,
          .ends = {start, timeSlot(double(Target::kToTheEnd), double(Target::kToTheEnd)).target}};
}

}  // namespace

// The position must lie within the clause, from begin_ up to but not including end_, because the
// caches are indexed by at - begin_. The reference that comes back points into a cache or to the
// shared empty list, so callers copy what they want to change.
const Clause::Candidates& Clause::candidates(int choice, int at) {
  const Pattern::Choice& wanted = Pattern::choices()[size_t(choice)];
  // Targets and texts depend on the position alone and not on the choice, so they have caches of
  // their own that all such choices share. An introduced choice has "before" set and goes on to
  // find().
  if (wanted.before < 0 && wanted.kind == Pattern::Kind::Target) return targets(at);
  if (wanted.before < 0 && wanted.kind == Pattern::Kind::Text) return texts(at);
  // Most phrases begin nowhere near.
  static const int filler = meaning("filler"), repeats = meaning("repeats");
  static const Candidates none;
  // Fillers, repeats and the current subject are left out of the shortcut below, because find()
  // also takes them from words that have no such phrase: a quoted “uh”, "the second one" or "it".
  const bool isPhrase = wanted.before < 0 && wanted.kind == Pattern::Kind::Meaning &&
                        wanted.meaning != filler && wanted.meaning != repeats &&
                        wanted.meaning != subject_.meaning;
  // Without the introducing phrase, or without the phrase itself, find() could add nothing, so the
  // empty list is returned and no cache entry is spent on it.
  if ((wanted.before >= 0 && length(at, wanted.before) == 0) || (isPhrase && length(at, wanted.meaning) == 0))
    return none;
  // The vector is sized once for the whole clause, on first use. That matters because find() may
  // come back here for another choice or place while the reference below is still held, and a
  // later resize would leave it dangling.
  auto& places = known_[size_t(choice)];
  if (places.empty()) places.resize(size_t(end_ - begin_));
  const Candidates*& known = places[size_t(at - begin_)];
  // The cache keeps pointers to the elements of found_, so that container must not move its
  // elements when it grows.
  if (known == nullptr) known = &found_.emplace_back(find(wanted, at));
  return *known;
}

/// "The pause after “hello”", but not "filler words" or "no pause"
bool Clause::isAboutOne() const {
  // A filler phrase that is longer than the "single" phrase at the same place wins, and then the
  // word doesn't count as one thing. Kind::Beyond uses the answer to drop stretches where a single
  // pause is meant.
  static const int single = meaning("single"), filler = meaning("filler");
  for (int at = begin_; at < end_; ++at) {
    // The word before may lie in front of this clause, hence the check against 0 and not against
    // begin_.
    const bool isAny = at > 0 && isOneOf(words_[at - 1], "no any every each");
    const bool isOne =
        words_[at].is("silence") || (length(at, single) > 0 && length(at, filler) <= length(at, single));
    if (isOne && !isAny) return true;
  }
  return false;
}

// Works in two ways. With "before" set it looks for the introducing phrase and takes over the
// candidates of the introduced choice behind it. Otherwise it reads the words from this place on
// directly, by kind. In both cases a candidate holds where it ends, its cost and the slot; its
// start is "at".
Clause::Candidates Clause::find(const Pattern::Choice& choice, int at) {
  using Kind = Pattern::Kind;
  Candidates found;
  if (choice.before >= 0) {
    // The candidates are copied from the cache of the introduced choice, so the changes made to
    // them further down stay with this introduction. Nothing is added where the clause ends behind
    // the phrase.
    const auto add = [&](int next) {
      if (next < end_) std::ranges::copy(candidates(choice.introduced, next), std::back_inserter(found));
    };
    // Several phrases of the same meaning but different lengths may begin here, and each gives its
    // own candidates. A phrase with no word left behind it within the clause introduces nothing.
    for (const Lexicon::Found& phrase : grammar_.meanings_[size_t(at)]) {
      if (phrase.meaning != choice.before || at + phrase.length >= end_) continue;
      static const int except = meaning("except");  // "but only Bob's" excepts the others.
      if (phrase.meaning == except && isAny(words_[at + phrase.length], {"only", "just"})) continue;
      static const int notSaid = meaning("not said");  // "The pauses are not so long" corrects no word.
      if (phrase.meaning == notSaid &&
          isAny(words_[at + phrase.length], {"so", "too", "very", "that", "as", "really", "enough"}))
        continue;
      // New text and names are taken as they were written, so an article or "just" behind the
      // introduction stays for their own functions to judge. For the other kinds such words are
      // skipped first.
      const bool isVerbatim = choice.kind == Kind::NewText || choice.kind == Kind::Name;
      const int next =
          isVerbatim ? at + phrase.length : skip(at + phrase.length, "the a an about just only my");
      // Remembers how many candidates there were, so that the loop below marks those of this
      // phrase and leaves earlier ones alone.
      const size_t known = found.size();
      static const int after = meaning("after"), before = meaning("before");
      const bool isPlace = choice.kind == Kind::Target && (choice.before == after || choice.before == before);
      if (isPlace) addPlacesOfSpeakers(found, at + phrase.length);  // "... before Ann says goodbye"
      add(next);
      // No word was skipped, so the second add() below would only bring the same candidates again.
      if (next == at + phrase.length) continue;
      static const int word = meaning("word");
      // Texts found behind a skipped article may be things instead of spoken words, so they are
      // marked and cost kFilling more. Where a phrase for "word" follows, as in "after the word
      // scale", the text is meant literally and stays as it is.
      for (size_t i = known; i < found.size() && length(next, word) == 0; ++i) {  // "after the scale"
        Target& target = found[i].slot.target;
        if (target.kind != Target::Kind::Text || target.isQuoted || target.isSentence) continue;
        target.isThing = true;
        found[i].cost += kFilling;
      }
      // The same place again with the skipped words included, for texts that begin with the
      // article themselves. These keep their cost and aren't marked as things here.
      add(at + phrase.length);
    }
    if (words_[at].is("from"))
      for (Candidate& start : found)  // "From the ad on"
        if (start.end < end_ && isOneOf(words_[start.end], "on onwards onward") &&
            start.slot.target.kind == Target::Kind::Text) {
          // The text is only the start of what is meant, so it becomes a stretch to the end, and
          // the candidate takes in the "on" as well. Targets of other kinds are left alone here.
          start.slot.target = openFrom(start.slot.target);
          ++start.end;
        }
    // The order of the next loops counts: isDifference is worked out from isStep and isBare, and
    // only afterwards are these two cleared for introductions that don't mean "by". "By 3 dB" ends
    // up as a difference, "to 3 dB" as a goal.
    static const int by = meaning("by");
    for (Candidate& amount : found)  // "Give Bob another 3 dB"
      amount.slot.isStep |= isAny(words_[at], {"another", "extra"});
    for (Candidate& amount : found)
      amount.slot.isDifference = length(at, by) > 0 && !amount.slot.isBare &&
                                 (!amount.slot.isStep || amount.slot.unit == Slot::Unit::Percent);
    if (length(at, by) == 0)
      for (Candidate& amount : found) {
        // Behind "to" and the like the number says where to arrive, so neither a sign nor "plus"
        // makes it a step any more.
        amount.slot.isStep = amount.slot.isBare = false;
        amount.slot.isGoal = true;
      }
    if (choice.kind == Kind::Name)  // "called" tells that a name follows.
      for (Candidate& name : found) name.cost = std::max(0, name.cost - kFreeName);
    return found;
  }
  // The number is read behind such vague words, but the candidate still begins at "at", so they
  // count as explained along with it.
  const int amount = skip(at, "about around roughly approximately maybe say exactly like");
  // "Like" may stand here or just before, depending on whether the pattern has already taken it.
  // If it would stand in front of the clause, the test like > begin_ fails first, and no word is
  // read there.
  const int like = words_[at].is("like") ? at : at - 1;
  const bool isExample =  // "more exciter, like 0.3"
      like > begin_ && words_[like].is("like") && words_[like - 1].kind == Word::Kind::Break;
  // The functions that read quantities get the whole list of words and don't know where the clause
  // ends. A quantity that runs past end_ is therefore dropped here.
  const auto addQuantity = [&](const std::optional<Quantity>& quantity) {
    if (quantity && amount + quantity->length <= end_)
      found.push_back({amount + quantity->length, 0, {.number = quantity->value}});
  };
  switch (choice.kind) {
    case Kind::Meaning:
      static const int filler = ::meaning("filler"), repeats = ::meaning("repeats");
      if (isMeantOtherwise(grammar_, {begin_, end_}, at, choice.meaning)) break;
      // Fillers come from addFillers alone, which collects the list of words as well. That is why
      // the loop over phrases leaves this meaning out.
      if (choice.meaning == filler) addFillers(found, at);
      // For repeats the slot also gets the one person named within the phrase, if there is exactly
      // one, and the repeated words, if repeatAt() covers just as many words as the phrase does.
      for (const Lexicon::Found& phrase : grammar_.meanings_[size_t(at)])
        if (phrase.meaning == choice.meaning && choice.meaning != filler && at + phrase.length <= end_ &&
            !isSelectionKept(at, phrase) && !isPossessed(at, phrase))
          found.push_back(
              {at + phrase.length,
               selectionCost(at, choice.meaning, phrase.length),
               {.meaning = choice.meaning,
                .text = nameOf(choice.meaning),
                .target = {.speaker =
                               phrase.meaning == repeats ? sayerIn(at, at + phrase.length) : QString()},
                .words = phrase.meaning == repeats && phrase.length == grammar_.repeatAt(at).length
                             ? QStringList(grammar_.repeatAt(at).text)
                             : QStringList()}});
      if (choice.meaning == repeats) addOneRepeat(found, at);
      // From here on pronouns and vague nouns stand for the subject of the conversation. The slot
      // gets its meaning and mostly its words too, so that "remove them" acts on the same things
      // as before.
      if (choice.meaning == subject_.meaning) {
        static const int silence = ::meaning("silence");
        // "How long is the longest pause?", "shorten it": not all of them
        const bool isPause = (subject_.isOfLastTurn || subject_.pause) && choice.meaning == silence &&
                             isAny(words_[at], {"it", "that", "this"});
        // "This" counts only while nothing is selected, since otherwise it points at the
        // selection. A single pause that was spoken of last is no pronoun for all silences.
        const bool isPronoun =
            (!isPause && isAny(words_[at], {"it", "that", "them", "those", "these", "they"})) ||
            (!isPause && words_[at].is("this") && !grammar_.hasSelection_);
        static const std::vector<int> placed = meanings({"breaths", "plosives", "noise"});
        // Then two words are taken instead of one. It holds only for breaths, plosives and noise
        // with a known place, because "one" must point at a single spot.
        const bool isOne =  // "There's a gasp before “hello”, soften that one"
            subject_.place && isAny(words_[at], {"that", "this"}) && at + 1 < end_ &&
            words_[at + 1].is("one") && std::ranges::find(placed, choice.meaning) != placed.end();
        static const int silences = ::meaning("silence"), lengthy = ::meaning("lengthy");
        // "The longer ones" covers two words and takes over the limit that was set for the
        // subject, so pauses below that limit aren't meant.
        if (choice.meaning == silences && at + 1 < end_ && words_[at + 1].is("ones") &&
            (isOneOf(words_[at], "long longer longest big bigger biggest") || length(at, lengthy) == 1))
          found.push_back({at + 2,
                           0,
                           {.meaning = choice.meaning,
                            .text = nameOf(choice.meaning),
                            .longerThan = subject_.longerThan}});
        // Only pronouns of two or more words are handled here, such as "all of them" or "every
        // single one". Single words follow below, where some that pronounAt() doesn't know count
        // as well.
        if (const int all = subject_.isOfLastTurn ? 0 : pronounAt(at); all > 1 && at + all <= end_)
          found.push_back({at + all,
                           0,
                           {.meaning = choice.meaning,
                            .text = nameOf(choice.meaning),
                            .words = subject_.words,
                            .isNamedBefore = true}});
        // "Everything" and "things" cost kVague, because "everything" may just as well mean the
        // whole recording, for which findTargets has a candidate of its own. A true pronoun costs
        // nothing.
        if (isPronoun || (!subject_.isOfLastTurn && isAny(words_[at], {"everything", "things"})))
          found.push_back({at + 1 + int(isOne),
                           isPronoun ? 0 : kVague,
                           {.meaning = choice.meaning,
                            .text = nameOf(choice.meaning),
                            .words = subject_.words,
                            .longerThan = subject_.longerThan,
                            .isNamedBefore = true}});
      }
      break;
    case Kind::Target:
    case Kind::Text:
      break;  // They are found for all at once.
    case Kind::Part:
      // Free text is left out, since nearly any words would fit it and a pattern with this slot
      // would then match far too much.
      std::ranges::copy_if(targets(at), std::back_inserter(found),
                           [](const Candidate& candidate) { return isPart(candidate.slot.target); });
      break;
    case Kind::Between: {
      static const int between = meaning("between");
      // addStretches also knows "from ... to ...", so this test keeps the slot to stretches with
      // "between".
      if (length(at, between) > 0) addStretches(found, at);
      break;
    }
    case Kind::Beyond: {
      // "To" and "down" are kept away from addBeyond, where they could pass for "up to": "down to
      // 1:00" names no part that is to be changed.
      if (!isAny(words_[at], {"to", "down"})) addBeyond(found, at);
      static const int from = ::meaning("from");
      if (length(at, from) > 0) addStretches(found, at);  // "From “hello” on, remove the ums"
      // A clause about one single pause needs no stretch to search in, so whatever looked like one
      // is dropped again.
      if (!found.empty() && isAboutOne()) found.clear();
      break;
    }
    case Kind::NewText:
      addNewTexts(found, at);
      break;
    case Kind::Name:
      addNames(found, at, kLongestName);
      break;
    case Kind::Speaker:
      if (grammar_.aimLength(at) == 0) addSpeakers(found, at);  // Nobody is called "so it ends".
      break;
    case Kind::Composition: {
      static const int original = meaning("original");
      // addNames fills the list first, and the loop right below changes the costs of everything in
      // it. The original, the pronoun and the known names are added after that loop so that they
      // keep their own low costs.
      addNames(found, at, kLongestComposition);
      for (Candidate& name : found) {
        // An unquoted name of one word comes from addNames with 7 and ends at 4, or at 10 if the
        // speakers are known. A quoted one is at 0 or 6.
        name.cost = std::max(0, name.cost - 3) + (grammar_.knowsSpeakers_ ? kStranger : 0);
        name.slot.isKnown = name.slot.target.isQuoted && grammar_.isComposition(name.slot.text);
      }
      if (const int length = this->length(at, original); length > 0 && at + length <= end_)
        found.push_back({at + length, 0, {.text = QStringLiteral("Original"), .isKnown = true}});
      // "It" means the version named before, as long as the talk isn't about something else. A
      // name that begins with a small letter looks less like a real name and costs kVague. The
      // check for an empty string has to come before [0] is read.
      if (isOneOf(words_[at], "it that") && subject_.meaning < 0 && !subject_.composition.isEmpty())
        found.push_back({at + 1,
                         subject_.composition[0].isUpper() ? 0 : kVague,
                         {.text = subject_.composition, .isKnown = true, .isNamedBefore = true}});
      // Names that the grammar has already found in these words cost nothing, provided that they
      // end within the clause.
      for (const Grammar::Stretch& name : grammar_.compositions_)
        if (name.begin == at && name.end <= end_)
          found.push_back({name.end, 0, {.text = grammar_.nameOf(name), .isKnown = true}});
      break;
    }
    case Kind::Duration:
      addQuantity(durationAt(words_, amount));
      break;
    case Kind::Clock:
      addQuantity(clockAt(words_, amount));
      break;
    case Kind::Percent:
      addQuantity(percentAt(words_, amount));
      for (Candidate& percent : found) {
        // Behind a break the percentage stands alone and is no step. At the beginning of the
        // clause no word before is looked at. An introduction such as "to" clears the flag again
        // further up.
        percent.slot.isStep = at == begin_ || words_[at - 1].kind != Word::Kind::Break;
        percent.slot.unit = Slot::Unit::Percent;
      }
      break;
    case Kind::Decibels:
      addQuantity(decibelsAt(words_, amount));
      // The list holds something only if a quantity was read at "amount", so that word exists
      // within the clause. The sign is looked up separately and kept as a flag beside the value.
      for (Candidate& gain : found) {
        gain.slot.isStep = words_[amount].is("plus");
        gain.slot.unit = Slot::Unit::Decibels;
        gain.slot.isBare = words_[amount].is("minus");
      }
      break;
    case Kind::Lufs:
      addQuantity(lufsAt(words_, amount));
      break;
    case Kind::Factor:
      // After "up" or "down" a whole number is a step and not a factor. The text keeps the user's
      // own words, vague ones included, from "at" to the end of the number.
      if (!isStepAt(amount)) addQuantity(factorAt(words_, amount));
      for (Candidate& factor : found) factor.slot.text = textOf(at, factor.end);
      break;
    case Kind::Number: {
      static const int volume = ::meaning("volume");  // "at one level"
      if (words_[at].is("one") && length(at + 1, volume) == 1 && !words_[at + 1].key.startsWith(u"d")) break;
      const bool isName =  // "Make it Episode 12", but not "the episode 2 louder"
          at > 0 && isOneOf(words_[at - 1], "episode chapter season part") &&
          !(at > 1 && isOneOf(words_[at - 2], "the this that my our whole entire"));
      if (isName) break;
      // Used as 0 or 1, so it doubles as the number of words the sign takes. For "minus 3" the
      // number is read one word on, the candidate covers two words, and its value is -3.
      const int sign = isAny(words_[at], {"minus", "plus"});
      // Costs 1, so that a reading with a unit, which costs 0, comes out cheaper. isHalf tells a
      // spoken "half" from a written 0.5, which begins with a digit.
      if (const auto number = numberAt(words_, at + sign); number && at + sign + number->length <= end_)
        found.push_back({at + sign + number->length,
                         1,
                         {.number = words_[at].is("minus") ? -number->value : number->value,
                          .isStep = words_[at].is("plus"),
                          .isHalf = number->value == 0.5 && !words_[at + sign].initial().isDigit(),
                          .isBare = words_[at].is("minus")}});
      break;
    }
    case Kind::Lead:
      addLeads(found, at);
      break;
    case Kind::Longer:
      addLonger(found, at);
      break;
    case Kind::Shortened:
      addShortened(found, at);
      break;
    case Kind::Pause:
      addPauses(found, at);
      break;
    case Kind::Where:
      addWheres(found, at);
      break;
    case Kind::Few:
    case Kind::Anything:
      constexpr int kFew = 4;
      // One candidate for each length from one word up, at kAnything plus the number of words:
      // three words cost 7. So a long gap is dearer than a short one, and an empty one isn't
      // offered.
      for (int next = at + 1; next <= (choice.kind == Kind::Few ? std::min(end_, at + kFew) : end_); ++next)
        found.push_back({next, kAnything + next - at, {.text = textOf(at, next)}});
      break;
  }
  // An amount given as an example behind a break is a value to reach. Decibels are excepted and
  // keep what was read about them.
  for (Candidate& candidate : found)
    if (isExample && candidate.slot.unit != Slot::Unit::Decibels) candidate.slot.isGoal = true;
  return found;
}

/// "The words Bob repeats"
QString Clause::sayerIn(int begin, int end) const {
  // With two or more names, as with none, nobody can be told apart, and the empty name stands for
  // that.
  const auto persons = grammar_.personsIn(begin, end);
  return persons.size() == 1 ? persons[0].name : QString();
}

/// What "keep this" isn't about where something is selected: the pending edits. And in "delete this and the
/// ums" it isn't where they are.
bool Clause::isSelectionKept(int at, const Lexicon::Found& phrase) const {
  // A word has to follow the "and", because only then is something else listed beside the
  // selection. With "in" or "within" before it, the selection is truly a place and keeps its
  // meaning.
  static const int selection = ::meaning("selection");
  if (phrase.meaning == selection && at > begin_ && at + phrase.length + 1 < end_ &&
      words_[at + phrase.length].is("and") && !isAny(words_[at - 1], {"in", "from", "within", "during"}))
    return true;
  static const int those = ::meaning("those");
  return phrase.meaning == those && grammar_.hasSelection_ && at > begin_ && words_[at].is("this") &&
         words_[at - 1].is("keep");
}

/// "Ann's level" levels nobody.
bool Clause::isPossessed(int at, const Lexicon::Found& phrase) const {
  static const int evenOut = ::meaning("even out");
  // Looks for a speaker's name that ends right before this word and is possessive, either by the
  // flag for a plain s or because withoutPossessive() changes its last word. Phrases of two or
  // more words aren't touched.
  return phrase.meaning == evenOut && phrase.length == 1 && at > begin_ &&
         std::ranges::any_of(grammar_.speakers_, [&](const Grammar::Stretch& name) {
           const QString& last = words_[name.end - 1].key;
           return name.end == at && (name.hasPlainS || withoutPossessive(last) != last);
         });
}

/// Where nothing is selected, "this" is rather the whole recording, or what was named last.
int Clause::selectionCost(int at, int meaning, int length) const {
  // The answer is 0 or kVague. Without a selection a bare "this" costs 3 more, while a longer
  // phrase that doesn't begin with "in" stays free, as it can hardly mean anything else.
  static const int selection = ::meaning("selection"), playback = ::meaning("playback");
  const bool isOfLast =
      subject_.isOfLastTurn && subject_.meaning >= 0;  // "Separate the noise", "now mute it"
  if (meaning == playback && words_[at].is("it") && (grammar_.hasSelection_ || isOfLast)) return kVague;
  static const int those = ::meaning("those");  // "We say um too much, throw those out"
  if (meaning == those && subject_.meaning >= 0) return kVague;
  const bool isVague = length == 1 || words_[at].is("in");
  return meaning == selection && isVague && !grammar_.hasSelection_ ? kVague : 0;
}

/// "Bob up 2" isn't twice as much, "speed it up 1.5" is.
bool Clause::isStepAt(int at) const {
  const auto number = numberAt(words_, at);
  // "Up 2" is a step, while "up 1.5", "up 2x" and "up 2 times" are factors. Where the number ends
  // the clause, min() makes the last test look at the number's own last word instead of one
  // outside the clause.
  return number && number->value == std::floor(number->value) && !words_[at].key.endsWith(u'x') &&
         at > begin_ && isAny(words_[at - 1], {"up", "down"}) &&
         !isAny(words_[std::min(at + number->length, end_ - 1)], {"x", "times"});
}

int Clause::skip(int at, SmallWords words) const {
  while (at < end_ && isOneOf(words_[at], words)) ++at;
  // May return end_, so callers have to compare with it before they read the word there.
  return at;
}

// Collects beginnings such as "what he said" that lead up to the real content. It goes on after
// each hit, so "the part where it's in" gives several candidates, each ending at another of the
// listed words.
void Clause::addLeads(Candidates& found, int at) const {
  constexpr int kLongest = 8;
  // With these words a request begins, not a description.
  if (isAny(words_[at], {"make", "let", "have", "get", "put", "say", "write", "use", "can"})) return;
  static const int limit = meaning("limit");
  for (int next = at; next < std::min(end_, at + kLongest); ++next) {
    // Nothing longer can be a lead once it holds a quotation, a break, a limiting word or an
    // action, so the search ends instead of skipping the word.
    if (words_[next].kind != Word::Kind::Plain || length(next, limit) > 0 || grammar_.doesSomething(next))
      return;
    // The lead ends before the negation, which is left for the pattern to read.
    const bool isDenied = next + 1 < end_ && isAny(words_[next + 1], {"isn't", "wasn't", "not", "aren't"});
    if (isDenied ||
        isAny(words_[next], {"is",    "was",     "are",    "were", "it's", "its",   "thats", "be",   "he's",
                             "she's", "they're", "that's", "in",   "from", "at",    "on",    "with", "it",
                             "him",   "her",     "them",   "says", "said", "wrote", "called"}))
      found.push_back({next + 1, 0, {.text = textOf(at, next + 1), .isLead = true}});
  }
}

// Walks along a list such as "ums, uhs and “like”". Each round adds a candidate that ends there
// and has all words so far, so a pattern may also stop after the first.
void Clause::addFillers(Candidates& found, int at) const {
  static const int filler = meaning("filler"), moreSuch = meaning("more such");
  QStringList words;
  for (int next = at; next < end_;) {
    // The noun is skipped only if a quotation or a filler really follows, as "word" alone may
    // belong to something else.
    const bool isCalled = isAny(words_[next], {"sound", "sounds", "word", "words"});  // "the sound “uh”"
    if (isCalled && next + 1 < end_ &&
        (words_[next + 1].kind == Word::Kind::Quoted || grammar_.fillersAt(next + 1, end_).length > 0))
      ++next;
    // This ends the walk: where no filler is named the function returns, and what was found up to
    // then stays.
    const Grammar::Fillers named = grammar_.fillersAt(next, end_);
    if (named.length == 0) return;
    const bool isQuoted = words_[next].kind == Word::Kind::Quoted;
    const bool isNamedThere =  // "His crutch word | is “you know”"
        isQuoted && next > at && isAny(words_[next - 1], {"is", "are"});
    // What came before "is" only announced the words, so the quoted ones replace it instead of
    // being added.
    if (isNamedThere) words.clear();
    words += named.words;
    next = skip(next + named.length, "sound sounds noise noises word words thing things");
    found.push_back({next, int(isQuoted), {.meaning = filler, .text = nameOf(filler), .words = words}});
    // A comma before "and the like" is passed over here, because the joints are skipped only
    // further down. The candidate then has the words named so far and all of kFillers.
    const int open = next + int(next < end_ && words_[next].text == u",");  // "The ums, uhs, and the like"
    if (const int more = length(open, moreSuch); more > 0 && open + more <= end_) {
      found.push_back(
          {open + more, 0, {.meaning = filler, .text = nameOf(filler), .words = words + kFillers}});
      return;
    }
    while (next < end_ && (isAny(words_[next], {"and", "or", "plus"}) || words_[next].text == u"," ||
                           words_[next].text == u"/"))
      ++next;
    // Steps onto the quotation behind "is", so that the next round sees the verb right before it
    // and clears the general words.
    if (next + 1 < end_ && isAny(words_[next], {"is", "are"}) && words_[next + 1].kind == Word::Kind::Quoted)
      ++next;
    next = skip(next, "all every the those these any his her my our other similar further");
  }
}

void Clause::addOneRepeat(Candidates& found, int at) const {
  static const int repeats = meaning("repeats");
  // Works only when repeats are already the subject, since "the second one" says nothing by
  // itself.
  if (subject_.meaning != repeats) return;
  const int first = skip(at, "the");
  const auto place = ordinalAt(words_, first);
  int next = skip(first + (place ? place->length : 0), "that this extra");
  const bool isOne = next < end_ && words_[next].is("one");
  next += int(isOne);
  // Behind the article nothing was said that could point at a repeat, or it isn't known which
  // words were repeated and there is no "one" either.
  if (next == first || (subject_.words.isEmpty() && !isOne)) return;
  if (next + 1 < end_ && words_[next].is("of")) next += 2;  // "one of them"
  // The repeated word may be told along with it, so it is taken into the candidate. value(0) gives
  // an empty string where no words are known and so doesn't fail.
  const QStringList said = plainText(subject_.words.value(0)).split(u' ');
  if (next < end_ && said.contains(words_[next].key)) ++next;  // "one and is enough"
  // The number is 1 if the phrase begins with "one" and 0 otherwise. "The second one" covers three
  // words here, but its ordinal isn't stored.
  found.push_back({next,
                   0,
                   {.meaning = repeats,
                    .number = double(words_[at].is("one")),
                    .text = nameOf(repeats),
                    .words = subject_.words}});
}

/// Words in quotation marks, or some words as they stand there, if they may have been said. Without quotation
/// marks "this" is what is selected, "Bob" who speaks, and "the first" a place.
void Clause::addPlainTexts(Candidates& found, int at) const {
  // A quotation gives exactly one candidate at no cost. Otherwise every run of words from here on
  // is tried, up to kLongestText words, and each further word makes it dearer.
  static const int limit = meaning("limit"), word = meaning("word"), selection = meaning("selection"),
                   joint = meaning("joint");
  if (at >= end_) return;
  if (words_[at].kind == Word::Kind::Quoted) {
    found.push_back({at + 1, 0, textSlot(words_[at].text, true)});
    found.back().slot.target.isEvery = words_[at].isPlural;
    return;
  }
  const bool isWhen =  // "before I delete the ad, ..."
      at + 1 < end_ && isAny(words_[at], {"before", "after", "until", "once", "if"}) &&
      isAny(words_[at + 1], {"i", "you", "we"});
  // A word with a colon is read as a clock time, which addTimes handles.
  const bool isTime = words_[at].key.contains(u':');
  static const int says = meaning("says");
  // Both starts are covered, at "we" and at "said": the verb is looked for at the second word of
  // the clause in either case.
  const int said = std::max(at, begin_ + 1);  // "We said | Lisbon, but it should be Porto"
  if (at <= begin_ + 1 && said + 1 < end_ && isOneOf(words_[begin_], "i we he she they") &&
      length(said, says) > 0)
    return;
  if (at == begin_ && grammar_.statementAt(at) &&  // "It's driving me nuts, cut it"
      isOneOf(words_[at], "there's it's that's they're he's she's i'm we're"))
    return;
  const bool isMoved =  // "Slow | him down"
      at + 1 < end_ && isOneOf(words_[at], "it him her them me us") &&
      isOneOf(words_[at + 1], "up down out off away once twice");
  // None of these starts can be spoken text without quotation marks: joints, clock times, amounts,
  // an object that is moved up or down, and at the beginning of the clause a condition on the
  // user's own actions.
  if (isAny(words_[at], {"only", "just", "and", "or"}) || isTime || isMoved || decibelsAt(words_, at) ||
      lufsAt(words_, at) || (isWhen && at == begin_))
    return;
  const int article = skip(at, "the") - at;
  const auto place = ordinalAt(words_, at + article);
  // "Change the word episode to show" doesn't show what stands before.
  int cost = kFreeText + (at == begin_ && grammar_.doesSomething(at) ? kBeyondBoundary : 0);
  // Stays true only as long as each word so far also has a meaning in requests. Such a text may
  // then be a description instead of a quotation.
  bool areOfRequests = true;  // all of the words
  // In this loop "return" gives up this text and all longer ones, whereas "continue" skips just
  // this length. A test has to use the one that fits, or longer texts are lost or wrong ones
  // found.
  for (int next = at; next < std::min(end_, at + kLongestText); ++next) {
    if (words_[next].kind != Word::Kind::Plain || length(next, limit) > 0) return;
    areOfRequests = areOfRequests && isOfRequests(next);
    const int size = next + 1 - at;
    // Compares with the exact span, so "Bob" alone is a person, but "Bob went home" may still be a
    // text.
    const auto isWhole = [&](const Grammar::Stretch& part) {
      return part.begin == at && part.end == next + 1;
    };
    if (grammar_.holdsUnsaid(at, next + 1)) return;
    const bool isNextOrder =  // "Find Lisbon | and replace it"
        next > at && next + 2 < end_ && words_[next].is("and") && grammar_.doesSomething(next + 1) &&
        isAny(words_[next + 2], {"it", "that", "them"});
    int other = next + 1;  // "Cut damn | and also the word sorry"
    while (other < end_ && isOneOf(words_[other], "also then the")) ++other;
    const bool isNextWord =
        next > at && words_[next].is("and") && other + 1 < end_ && isOneOf(words_[other], "word words");
    const bool isNextNth =  // "The first um | and the last you know"
        next > at && next + 3 < end_ && words_[next].is("and") && words_[next + 1].is("the") &&
        ordinalAt(words_, next + 2);
    const bool isMore =  // "The question | and also what Bob answers"
        next > at && next + 1 < end_ && words_[next].is("and") && words_[next + 1].is("also");
    if (isNextOrder || isNextWord || isNextNth || isMore) return;
    const bool isBeyond =
        grammar_.boundaries_[size_t(next)] || length(next, joint) > 0 || grammar_.givesReason(next);
    // The cost is carried on from round to round, so once a boundary is crossed all longer texts
    // pay for it too. The first word is exempt, as nothing has been crossed there.
    cost += kFreeWord + (next > at && isBeyond ? kBeyondBoundary : 0);
    // These tests ask for the exact length: "the selection" as such is no text, but a longer one
    // that begins with the same words is still tried.
    if (length(at, word) == size || (article == 1 && length(at + 1, word) == size - 1) ||  // "the word"
        length(at, selection) == size || (size == 1 && isAny(words_[at], {"everything", "anything"})) ||
        (place && article + place->length == size))
      continue;
    if (std::ranges::any_of(grammar_.speakers_, isWhole)) continue;
    if (isOpenEnd(words_[next])) continue;
    // A lone pronoun counts as text only if something shows that the word itself is meant: a "to",
    // "with", "into" or "by" behind it, or a phrase for "word" before it.
    const bool isPerson =  // "He can go", but "change he to she"
        size == 1 && isOneOf(words_[at], "he she they") &&
        (at + 1 >= words_.size() || !isOneOf(words_[at + 1], "to with into by")) &&
        !(at > 0 && length(at - 1, word) > 0);
    if (isPerson) continue;
    if (size == 1 && isAny(words_[at], {"it", "that", "them", "those", "these", "one", "him", "her", "me",
                                        "us", "you", "all", "both"}))
      continue;
    found.push_back({next + 1, cost, textSlot(textOf(at, next + 1), false)});
    found.back().slot.target.isEvery = words_[next].isPlural;
    // "Delete the question", "nothing should be deleted": somebody may well say these words, too.
    const bool isNamed =
        size > 1 && isAny(words_[at], {"the", "a", "an", "my", "our", "his", "her", "your", "their"});
    found.back().slot.target.isThing = (isNamed || areOfRequests) && mayBeThing(found.back().slot.target);
  }
}

/// Whether a word has a meaning of its own in requests.
bool Clause::isOfRequests(int at) const {
  // Meanings that don't count, as the words that have them turn up in any talk. One other meaning
  // is enough to make a word one of requests, and so is being a number or a unit.
  static const std::vector<int> idle =
      meanings({"filling", "courtesy", "closing", "opening", "joint", "exclaiming", "telling", "asking",
                "predicate", "being", "wishing", "complaining", "finite", "approving", "connecting"});
  return std::ranges::any_of(grammar_.meanings_[size_t(at)],
                             [](const Lexicon::Found& found) {
                               return std::ranges::find(idle, found.meaning) == idle.end();
                             }) ||
         isOneOf(words_[at], "seconds minutes hours percent") || numberAt(words_, at);
}

/// "Change Lisbon to Porto | and crumb to crust"
bool Clause::changesNext(int joint) const {
  constexpr int kFarthest = 4;  // in words
  if (!words_[joint].is("and")) return false;
  // Starts two words behind "and", since the old text needs at least one word, and allows three at
  // most. For "and crumb to crust" the "to" is found at joint + 2. A word has to follow it, or
  // there would be no new text.
  for (int at = joint + 2; at + 1 < std::min(end_, joint + 1 + kFarthest); ++at)
    if (isAny(words_[at], {"to", "into", "with"})) return true;
  return false;
}

/// What shall stand in the text. Nobody can tell whether it is meant: it ends where anything else may begin.
void Clause::addNewTexts(Candidates& found, int at) const {
  static const int limit = meaning("limit"), start = meaning("start"), finish = meaning("end"),
                   joint = meaning("joint"), word = meaning("word"), sentence = meaning("sentence");
  // If a quotation follows "the word", reading goes on there, so that the announcing words don't
  // end up in the new text.
  if (const int noun = skip(at, "the"), next = noun + length(noun, word);
      next > noun && next < end_ && words_[next].kind == Word::Kind::Quoted)  // "with the word “stone”"
    at = next;
  if (at + 1 < end_ && isAny(words_[at], {"just", "only", "simply"})) ++at;  // "It should say just mic"
  if (words_[at].kind == Word::Kind::Quoted) {
    found.push_back({at + 1, 0, textSlot(words_[at].text, true)});
    return;
  }
  static const int noWords = meaning("no words");      // "with silence", "with something nicer"
  const auto spelling = spellingAt(words_, at, end_);  // "to uppercase"
  // The rest of the clause names a way of spelling, so nothing is to be written out and no text is
  // offered.
  if (spelling && spelling->kind != Spelling::Kind::Word && at + spelling->length == end_) return;
  const auto pause = pauseNameAt(at);  // "with a two second pause"
  // Silence and pauses are replacements of another kind, and the pronouns point at something said
  // before. None of these is text to be put in.
  if (length(at, noWords) > 0 || (pause && pause->length > 0) ||
      isAny(words_[at], {"that", "it", "this", "them", "so", "say"}))
    return;
  int cost = kFreeText;
  // As in addPlainTexts, "return" also ends all longer texts. Here a boundary ends the search at
  // once instead of only raising the cost.
  for (int next = at; next < std::min(end_, at + kLongestText); ++next) {
    if (words_[next].kind != Word::Kind::Plain || length(next, limit) > 0) return;
    if (next > at && length(next, sentence) > 0) return;  // "with the next sentence"
    if (next > at && changesNext(next)) return;
    if (next > at && isAny(words_[next], {"once", "twice"})) return;
    if (next > at &&
        (grammar_.boundaries_[size_t(next)] || grammar_.givesReason(next) || grammar_.givesCondition(next)))
      return;
    if (length(at, finish) == next + 1 - at || length(at, start) == next + 1 - at) continue;  // a place
    cost += kFreeWord + (next > at && length(next, joint) > 0 ? kBeyondBoundary : 0);
    // The first word is exempt, so that a single "and" or "the" can be put in as the new word.
    if (next > at && isOpenEnd(words_[next])) continue;
    found.push_back({next + 1, cost, textSlot(textOf(at, next + 1), false)});
    found.back().slot.isNew = true;
    // Set if the text is exactly a speaker's name, so "change Bob to Ann" can be told from a
    // correction of words.
    found.back().slot.isKnown = std::ranges::any_of(grammar_.speakers_, [&](const Grammar::Stretch& name) {
      return name.begin == at && name.end == next + 1;
    });
    // The start is kept too, because "at" may have moved past "just" or "the word" since the call.
    found.back().slot.begin = at;
  }
}

/// The same, with which of several is meant: `the second "starter"`, `every "you know"`.
const Clause::Candidates& Clause::texts(int at) const {
  // The list must already have a place for each word of the clause, as it isn't sized here. An
  // empty result is stored as well, so places without any text aren't searched again.
  std::optional<Candidates>& known = texts_[size_t(at - begin_)];
  if (!known) {
    Candidates texts;
    addAnyTexts(texts, at);
    if (at > 0 && words_[at - 1].text == u":") addPunctuated(texts, at);  // "Delete this: ..., ..."
    // The order counts: addWithChoice also goes over what addWithPlace has just added, and both
    // begin at 0 to see every text found so far.
    addWithPlace(texts, 0);
    addWithChoice(texts, 0);
    known = std::move(texts);
  }
  return *known;
}

void Clause::addTexts(Candidates& found, int at) const {
  // Saves the callers the check, since they often pass the place behind a phrase, which may be
  // end_. texts() itself has no entry for that place.
  if (at < end_) std::ranges::copy(texts(at), std::back_inserter(found));
}

/// "Find “sourdough” and replace it", "change them all", "all of them"
int Clause::pronounAt(int at) const {
  // Returns how many words the pronoun takes, or 0. The longer forms are tested before a bare
  // "them", and "that" is no such pronoun here. The place must be within the clause.
  if (words_[at].is("it")) return 1;
  if (words_[at].is("whatever") && at + 2 < end_ && words_[at + 1].is("there") && words_[at + 2].is("is"))
    return 3;
  if (isAny(words_[at], {"all", "both"}) && at + 2 < end_ && words_[at + 1].is("of") &&
      isAny(words_[at + 2], {"them", "those", "these"}))
    return 3;
  if (isAny(words_[at], {"every", "each"}) && words_[std::min(at + 1, end_ - 1)].is("one") && at + 3 < end_ &&
      words_[at + 2].is("of") && isAny(words_[at + 3], {"them", "those", "these"}))
    return 4;
  if (words_[at].is("every") && at + 2 < end_ && words_[at + 1].is("single") && words_[at + 2].is("one"))
    return 3;
  if (!isAny(words_[at], {"them", "those", "these"})) return 0;
  return 1 + int(at + 1 < end_ && isAny(words_[at + 1], {"all", "both"}));
}

void Clause::addAnyTexts(Candidates& found, int at) const {
  static const int every = meaning("every"), occurrence = meaning("occurrence"), word = meaning("word");
  addPlainTexts(found, at);
  static const int replace = meaning("replace");
  // After a new turn a pronoun counts for the text of the turn before only if a word for replacing
  // stands right in front of it. Otherwise too many a stray "it" would bring the old text back.
  const bool isAsked = !subject_.isOfLastTurn || (at > begin_ && length(at - 1, replace) > 0);
  const bool isThat =  // "Find Lisbon", "replace that with Porto"
      hasNamed() && at > begin_ && at + 1 < end_ && length(at - 1, replace) > 0 && words_[at].is("that") &&
      isOneOf(words_[at + 1], "with to by into");
  if (const int pronoun = isThat      ? 1
                          : at < end_ ? pronounAt(at)
                                      : 0;
      pronoun > 0 && isAsked && subject_.target && subject_.target->kind == Target::Kind::Text &&
      !subject_.target->text.isEmpty()) {
    // All of the old target is taken over, its speaker and place included. With any pronoun other
    // than "it" and "that", every occurrence is meant.
    found.push_back({at + pronoun, 0, {.text = subject_.target->text, .target = *subject_.target}});
    found.back().slot.target.isEvery |= !isOneOf(words_[at], "it that");
  }
  // "He says “you know” twice, take the first one out"
  const int nth = skip(at, "the");
  // "Earlier" and "former" stand for 1, "later" and "latter" for -1, which counts from the end.
  // Without any of these "behind" is end_, and so no "one" can follow.
  auto which = ordinalAt(words_, nth);
  if (nth < end_ && isAny(words_[nth], {"earlier", "former"})) which = Quantity{1, 1};
  if (nth < end_ && isAny(words_[nth], {"later", "latter"})) which = Quantity{-1, 1};
  const int behind = which ? nth + which->length : end_;
  const bool isOne = behind < end_ && words_[behind].is("one");
  if (which && (isOne || (behind == end_ && nth > at && !subject_.isOfLastTurn)) && subject_.target &&
      subject_.target->kind == Target::Kind::Text && !subject_.target->text.isEmpty() &&
      !subject_.target->isSentence) {
    // Works on a copy, because the subject itself must stay as it was. In "the first one" the
    // article, the ordinal and "one" make three words, and the occurrence becomes 1.
    Target one = *subject_.target;
    one.occurrence = int(which->value);
    one.isEvery = false;
    found.push_back({behind + int(isOne), 0, {.text = one.text, .target = one}});
  }
  // "Delete every “uh” and “um”"
  if (at == begin_ && subject_.target && subject_.target->isEvery)
    for (Candidate& text : found) text.slot.target.isEvery |= text.slot.target.isQuoted;
  if (at + 1 < end_ && isAny(words_[at], {"the", "a", "an"})) {  // "The scale", where "a scale" is said.
    const qsizetype known = std::ssize(found);
    addPlainTexts(found, at + 1);
    // Only the texts just added are changed. The same words with the article included were found
    // earlier and keep their cost.
    for (qsizetype i = known; i < std::ssize(found); ++i) {
      found[size_t(i)].cost += kFilling;
      Target& text = found[size_t(i)].slot.target;
      text.isThing = !text.isEvery && mayBeThing(text);
    }
  }
  if (isAny(words_[at], {"one", "either"})) {  // "One of the two “today”": the user is asked which
    const int one = skip(at + 1, "of the those these two both");
    if (one < end_ && words_[one].kind == Word::Kind::Quoted)
      found.push_back({one + 1, 0, textSlot(words_[one].text, true)});
  }
  int next = at;
  bool isEvery = false;
  if (const int length = this->length(next, every)) {
    isEvery = true;
    next += length;
  }
  next = skip(next, "the of");
  const auto place = ordinalAt(words_, next);
  if (place) next += place->length;
  static const int filling = meaning("filling");
  // Steps over filling words as far as a quotation and moves "next" there. If no quotation comes,
  // "next" stays where it was, and the filling words may be part of the text.
  for (int noun = next; isEvery && noun < end_;
       noun += length(noun, filling)) {  // "all the little “uh” sounds"
    if (words_[noun].kind == Word::Kind::Quoted) next = noun;
    if (length(noun, filling) == 0) break;
  }
  addTextsWhenSaid(found, at);
  // "the last time Lisbon is mentioned", "where the first loaf comes up"
  const bool isTime = place && next + 2 < end_ && words_[next].is("time");
  const bool isPlace = at > begin_ && isAny(words_[at - 1], {"where", "when"});
  if (isTime || isPlace) {
    static const int mention = meaning("mention");
    // The text is read as usual, but it counts only if a phrase such as "is mentioned" comes right
    // behind it, which then belongs to the candidate. "The last time" gives the occurrence -1.
    Candidates texts;
    addPlainTexts(texts, isTime ? next + 1 : at);
    for (Candidate& text : texts) {
      const int verb = length(text.end, mention);
      if (verb == 0 || text.end + verb > end_) continue;
      text.end += verb;
      if (isTime) text.slot.target.occurrence = int(place->value);
      found.push_back(std::move(text));
    }
  }
  const int times = length(next, occurrence);  // "the second time he says starter"
  next = skip(next + times, "the");
  const int noun = length(next, word);
  const bool isOfWords = noun > 0 && next + noun < end_;  // "the words the secret"
  if (isOfWords) next += noun;
  // Nothing but an article was passed, and the texts with it have already been added by the first
  // call above.
  if (next >= end_ || next == skip(at, "the of")) return;  // An article belongs to the text.
  if (isOfWords && next + 1 < end_ && isOneOf(words_[next], "before after")) return;  // beside another one
  Candidates texts;
  addPlainTexts(texts, next);
  for (Candidate& text : texts) {
    if (place && isOfWords && isAny(words_[next], {"is", "are", "was", "were"})) continue;
    text.slot.target.isThing &= !isOfWords;
    // "... and the word sorry" can't be anything else.
    text.slot.target.isQuoted |= isOfWords && at == begin_ && text.end == end_ && text.end == next + 1;
    text.slot.target.isEvery |= isEvery;
    text.slot.target.occurrence = place ? int(place->value) : 0;
    // "The first loaf" may be said just so: then all of it is meant.
    const bool isFiller = grammar_.fillersAt(next, end_).length > 0;
    // The skipped words are charged as if they were text, and 1 on top. "The first loaf" as a
    // whole costs kFreeText plus three times kFreeWord, and "loaf" with the place comes to just 1
    // more.
    if (place && times == 0 && !text.slot.target.isQuoted && !isFiller)
      text.cost += kFreeWord * (next - at) + 1;
    found.push_back(std::move(text));
  }
}

/// "The second time Bob says “starter”", "whenever somebody says basically": there, and only what that one
/// says
void Clause::addTextsWhenSaid(Candidates& found, int at) const {
  static const int says = meaning("says"), word = meaning("word");
  constexpr int kShortest = 4;  // in words
  if (at + kShortest > end_) return;
  const int nth = skip(at, "the");
  const auto place = ordinalAt(words_, nth);
  // For "the second time" this is the place of "time", for "each time" the second word. For
  // "whenever" it stays at "at", so that "time + 1" below is right behind the marker in all cases.
  const int time = place ? nth + place->length : at + int(isOneOf(words_[at], "each every any"));
  const bool isTime = time > at && time < end_ && words_[time].is("time");
  if (!isTime && !isOneOf(words_[at], "wherever whenever everywhere")) return;
  const int who = skip(time + 1, "that when");
  if (who >= end_) return;
  Candidates speakers;
  addKnownSpeakers(speakers, who);
  // Guessed names are dropped, since here a wrong one would limit the search to somebody who
  // doesn't exist. After that "I" becomes the user's own name, and "we" or "somebody" an empty
  // name, which stands for no particular speaker.
  std::erase_if(speakers, [](const Candidate& speaker) { return !speaker.slot.isKnown; });
  if (speakers.empty() && words_[who].is("i"))
    speakers.push_back({who + 1, 0, {.text = grammar_.userName()}});
  if (speakers.empty() &&
      isOneOf(words_[who], "we he she they it you people somebody someone anybody anyone"))
    speakers.push_back({who + 1, 0, {}});
  for (const Candidate& speaker : speakers) {
    const int verb = length(speaker.end, says);
    if (verb == 0) continue;
    const int text = skip(speaker.end + verb, "the"), noun = length(text, word);
    const qsizetype known = std::ssize(found);
    addPlainTexts(found, noun > 0 ? text + noun : speaker.end + verb);
    // Changes only the texts that this speaker brought. With an ordinal one occurrence is meant,
    // without it every one.
    for (qsizetype i = known; i < std::ssize(found); ++i) {
      Target& target = found[size_t(i)].slot.target;
      target.speaker = speaker.slot.text;
      target.occurrence = place ? int(place->value) : 0;
      target.isEvery = !place;
      target.isThing = false;
    }
  }
}

/// "“starter”, but only the second time", "the first “starter”, not the second", "..., only that one"
void Clause::addWithChoice(Candidates& found, size_t known) const {
  static const int thatOne = meaning("that one only");
  // The number of texts is fixed beforehand and they are reached by index, because the loop adds
  // to the same list: it mustn't go over its own additions, and a reference into the list wouldn't
  // survive its growth.
  for (size_t i = known, count = found.size(); i < count; ++i) {
    const int occurrence = found[i].slot.target.occurrence;
    int next = found[i].end;
    while (next < end_ && (words_[next].kind == Word::Kind::Break || isAny(words_[next], {"but", "and"})))
      ++next;
    // A choice must be set off by a break, "but" or "and". Where every occurrence is meant, "only
    // that one" can't belong to it.
    const bool isOne = !found[i].slot.target.isEvery && next > found[i].end;
    const int length = isOne ? this->length(next, thatOne) : 0;
    // Both ends are cut to end_, as "next" may stand there and the phrase may reach further.
    const bool isOfWords =  // "The bit where I swear, the rest of the sentence stays" is no whole sentence.
        std::any_of(words_.begin() + std::min(next, end_), words_.begin() + std::min(next + length, end_),
                    [](const Word& word) { return isAny(word, {"sentence", "line"}); });
    if (isOfWords && found[i].slot.target.isSentence) continue;
    if (length > 0 && next + length <= end_) {
      found.push_back(found[i]);
      found.back().end = next + length;
      continue;
    }
    const auto time = next + 1 < end_ && words_[next].is("the") ? ordinalAt(words_, next + 1) : std::nullopt;
    const bool isTime =  // "Delete “today” the first time it's said"
        time && next + 1 + time->length < end_ && words_[next + 1 + time->length].is("time");
    const bool isLimited = isTime || (next < end_ && isAny(words_[next], {"only", "just"}));
    // "Not the second" only makes sense if one occurrence was chosen already. The words are then
    // taken into the candidate, but the occurrence stays what it was, unlike with "only the
    // second".
    const bool isOther = next < end_ && occurrence != 0 && words_[next].is("not");
    if ((!isLimited && !isOther) || next + 1 >= end_) continue;
    next = skip(next + 1, "the");
    const auto place = ordinalAt(words_, next);
    if (!place) continue;
    // Now "next" is behind the ordinal and its noun. For "he says it" the verb is looked for one
    // word further on, and with "it" behind it three words are taken in.
    next = skip(next + place->length, "one time occurrence instance");
    static const int says = meaning("says");
    const int verb = next + 1 < end_ ? this->length(next + 1, says) : 0;  // "... the first time he says it"
    if (verb > 0 && next + 1 + verb < end_ && isOneOf(words_[next + 1 + verb], "it that so"))
      next += 2 + verb;
    if (next + 1 < end_ && isAny(words_[next], {"it's", "it"}) && isOneOf(words_[end_ - 1], "said comes"))
      next = end_;
    if (next > end_) continue;
    // The text without the choice stays in the list as well, so a pattern can still read the words
    // behind it in another way.
    Candidate chosen = found[i];
    chosen.end = next;
    chosen.slot.target.isEvery = false;
    if (isLimited) chosen.slot.target.occurrence = int(place->value);
    found.push_back(std::move(chosen));
  }
}

void Clause::addTextsOf(const QString& speaker, Candidates& found, int at) const {
  const qsizetype known = std::ssize(found);
  addTexts(found, at);
  addPunctuated(found, at);
  // Only the copies added here get the speaker. The cached texts of this place stay without one,
  // for the other patterns that use them.
  for (qsizetype i = known; i < std::ssize(found); ++i) found[size_t(i)].slot.target.speaker = speaker;
}

// Returns the place of the name behind a title, or "at" unchanged if there is none. A title with
// no word behind it in the clause isn't skipped, since it is all there is.
int Clause::skipTitle(int at) const {
  static const int title = meaning("title"), audience = meaning("audience");
  const int noun = skip(at, "my our the");
  const bool isRelative = noun > at && isOneOf(words_[at], "my our");  // "my neighbour frank"
  const int length = std::max(this->length(noun, title), isRelative ? this->length(noun, audience) : 0);
  if (length > 0 && noun + length < end_) return noun + length;
  // "our technician Max"
  const bool isNamed = noun > at && !words_[at].is("the") && noun + 1 < end_ &&
                       words_[noun].initial().isLower() && words_[noun + 1].initial().isUpper();
  // Without a known title the capital letters decide: after "my" or "our" a small word followed by
  // a capital one is a description and a name.
  return isNamed ? noun + 1 : at;
}

void Clause::addNames(Candidates& found, int at, int longest) const {
  // Kept from before the skipping, because the look back at "with" or "just" has to begin in front
  // of the skipped words.
  const int first = at;
  at = skipTitle(skip(at, "just simply"));
  if (at >= end_) return;
  static const int filling = meaning("filling"), limit = meaning("limit"), called = meaning("called"),
                   joint = meaning("joint"), predicate = meaning("predicate"),
                   composition = meaning("composition"), courtesy = meaning("courtesy");
  if (words_[at].kind == Word::Kind::Quoted) {
    found.push_back({at + 1, 0, textSlot(words_[at].text, true)});
    return;
  }
  const bool isFilling = length(at, filling) > 0 && at + 1 == end_ &&
                         !words_[at].initial().isUpper();  // Only behind "called" it is a name.
  static const int play = meaning("play");
  if (length(at, play) > 1) return;  // "Open it and | press play"
  static const int without = meaning("without"), only = meaning("only");
  // "A version with just the question"
  int before = first - 1;
  while (before > begin_ && isAny(words_[before], {"the", "a", "an"})) --before;
  // The check against begin_ is part of it, so it may be asked about places in front of the
  // clause.
  const auto isBehind = [&](int place, std::initializer_list<const char*> keys) {
    return place >= begin_ && isAny(words_[place], keys);
  };
  // Behind "with" or "a copy with only" the words tell what the version holds and not what it is
  // called.
  const bool isContent = isBehind(before, {"with", "without", "minus"}) ||
                         (isBehind(before, {"just", "only"}) &&
                          isBehind(before - 1, {"with", "version", "copy", "clip", "has", "contains"}));
  if (length(at, without) > 0 || length(at, only) > 0 || isContent) return;
  const bool isOwned = std::ranges::any_of(grammar_.persons_, [&](const Grammar::Person& person) {
    return person.begin == at && person.isPossessive && words_[at].initial().isLower();
  });
  // An arrow or a dash between two names isn't the beginning of a name.
  const bool isSign = !words_[at].initial().isLetterOrNumber();  // "Draft -> Final"
  if (length(at, called) > 0 || isOwned || isSign) return;       // "... with bobs best line"
  const bool isIntroduced =                                      // "Another version named | for the radio"
      at > begin_ && words_[at].is("for") && isOneOf(words_[at - 1], "named titled");
  if (words_[at].initial().isLower() && !isIntroduced &&  // not "For Mum"
      isAny(words_[at],
            {"up",    "down",      "out",   "off",     "hers",     "his",  "mine",  "and",    "it",   "but",
             "wrong", "incorrect", "right", "spelled", "written",  "or",   "where", "when",   "what", "is",
             "was",   "were",      "are",   "really",  "actually", "just", "now",   "simply", "for",  "with",
             "from",  "of",        "about", "to",      "as",       "into", "at",    "on",     "in"}))
    return;
  static const int selection = meaning("selection");
  static const int start = meaning("start"), finish = meaning("end");
  // "A new version from the selection", "copy this to the beginning"
  const int selected = std::max({length(at, selection), length(at, start), length(at, finish)});
  const bool isTitled = words_[at].initial().isUpper() || words_[at].initial().isDigit();
  // "Return" ends the search for all longer names too, "continue" only skips this length. A name
  // that begins with a capital or a digit is meant to end with such a word as well, apart from the
  // exceptions below.
  for (int next = at + selected; next < std::min(end_, at + longest); ++next) {
    if (words_[next].kind != Word::Kind::Plain || length(next, limit) > 0) return;
    if (next > at && isAny(words_[next], {"is", "are", "was", "were", "or"})) return;   // "Tom or Tim"
    if (next > at && words_[next].is("to") && grammar_.namesSpeaker(next - 1)) return;  // "Bob to Robert"
    if (next > at && grammar_.beginsAnew(next)) return;  // "... to Tom | my boss wants it"
    // "... to Joe and Bob to Robert"
    const auto isKnown = [&](int name) {
      return grammar_.namesSpeaker(name) || words_[name].is("speaker") ||
             std::ranges::any_of(grammar_.compositions_,
                                 [&](const Grammar::Stretch& other) { return other.begin == name; });
    };
    if (next > at && length(next, joint) > 0 && next + 1 < end_ && isKnown(next + 1)) return;
    if (next > at &&
        (grammar_.boundaries_[size_t(next)] || grammar_.givesReason(next) || grammar_.givesCondition(next)))
      return;
    // "Kitchen Radio and play it": behind a joint a title goes on only with another capital
    // letter.
    if (isTitled && next > at && next + 1 < end_ && length(next, joint) > 0 &&
        !words_[next + 1].initial().isUpper())
      return;
    // "Best of Kitchen Radio", but not "Tom sometimes"
    const bool isLower = words_[next].initial().isLower();
    // but "Episode 12 final" and "Short cut"
    const bool isLast = next == at + 1 && next + 1 == end_ && !grammar_.namesSpeaker(at) &&
                        length(next, filling) == 0 &&
                        (length(next, predicate) == 0 || length(next, composition) > 0);
    const bool isCounted = next > at && words_[next - 1].initial().isDigit() && next + 1 == end_;
    if (isTitled && isLower && !isCounted && !isLast) continue;
    if (next > at && isOpenEnd(words_[next])) continue;
    // "Sermon Short" is one name.
    if (isTitled && !isLower && next + 1 < end_ && words_[next + 1].initial().isUpper() &&
        length(next + 1, courtesy) == 0)
      continue;
    // "Call this version Short": nobody skips a word that has a capital letter at the end.
    const bool isOnlyName = isTitled && next == at && next + 1 == end_ && at > begin_ &&
                            length(at, filling) == 1 && words_[at - 1].initial().isLower();
    // Two words cost 5 + 2 * 2 = 9, and a lone filling word kVague more. A capitalised one at the
    // very end, with a small word before it, costs just 1.
    found.push_back({next + 1,
                     isOnlyName ? 1 : kFreeName + 2 * (next + 1 - at) + (isFilling ? kVague : 0),
                     {.text = textOf(at, next + 1), .isKnown = next == at && grammar_.namesSpeaker(at)}});
  }
}

// Lets addSpeakers run only where something points at a person: a known name, a pronoun, a role, a
// title with a name, or an ordinal. Its guesses at free names are thus kept out of most places.
void Clause::addKnownSpeakers(Candidates& found, int at) const {
  const bool isOne =
      grammar_.namesSpeaker(at) ||
      isOneOf(words_[at], "him her he she his hers my me mine they them their speaker") ||
      std::ranges::any_of(grammar_.persons_, [&](const auto& one) { return one.begin == at; }) ||
      grammar_.roleAt(at) > 0 || grammar_.namesSpeaker(skipTitle(at)) || ordinalAt(words_, at);
  if (isOne) addSpeakers(found, at);
}

void Clause::addSpeakers(Candidates& found, int at) const {
  constexpr SmallWords kNeverNames =
      "only just me us i we you it nobody nothing somebody someone people what that less more some no am set "
      "went half twice too still even off out check db decibel decibels percent by light lights lamp heating "
      "radio tv television phone alarm tap oven printer";
  // Starts again at the name. As a candidate only keeps its end, the title in front of it counts
  // as taken in.
  if (const int name = skipTitle(at); name > at && grammar_.namesSpeaker(name))
    return addSpeakers(found, name);
  const bool isPerson = isAny(words_[at], {"him", "her", "he", "she", "his", "hers"});
  if (isPerson || isAny(words_[at], {"he's", "she's"}) ||
      (!subject_.isOfLastTurn && !subject_.isElsewhere && isAny(words_[at], {"them", "they", "their"}))) {
    static const int answer = meaning("answer");
    // Whom the talk is about comes first. Only without such a person is the one named earlier in
    // the words taken, and only if there is exactly one. If nobody is found, the candidate is
    // added all the same, with an empty name and not as known.
    QString name = subject_.speaker;
    const bool isPossessive = grammar_.ownsNext(at) || isAny(words_[at], {"his", "hers", "their"});
    // "Everything Bob says except his last sentence"
    if (const auto persons = grammar_.personsIn(0, at);  // also "Bob wants | his ums gone"
        name.isEmpty() && persons.size() == 1 && (isPossessive || words_[at].is("her")) &&
        (at + 1 >= end_ || length(at + 1, answer) == 0))  // but "Ann's question and his answer"
      name = persons[0].name;
    found.push_back({at + 1, 1, {.text = name, .isKnown = !name.isEmpty(), .isPossessive = isPossessive}});
  }
  if (const int role = grammar_.roleAt(at);
      role > 0 && at + role <= end_) {  // "My guest" is whom "he" means.
    const QString& last = words_[at + role - 1].key;
    const bool isSelected =  // "Throw this speaker out"
        grammar_.hasSelection_ && subject_.speaker.isEmpty() && isOneOf(words_[at], "this that");
    // A role stands for the person spoken of, or for "this" where a selection points at the
    // speaker. It costs 1, so a name that is really written there, at 0, is cheaper.
    found.push_back({at + role,
                     1,
                     {.text = isSelected ? QStringLiteral("this") : subject_.speaker,
                      .isKnown = isSelected || !subject_.speaker.isEmpty(),
                      .isPossessive = withoutPossessive(last) != last}});
  }
  static const int saying = meaning("says");
  const bool isTeller =  // "the last thing I say"
      words_[at].is("i") && at > begin_ && length(at + 1, saying) > 0 &&
      isAny(words_[at - 1], {"what", "thing", "things", "words", "did", "do", "that"});
  static const int speaking = meaning("speaking");
  const bool isSpeaking = words_[at].is("i") && length(at + 1, speaking) > 0;  // "I speak too quietly"
  static const int audience = meaning("audience");
  const bool isOfOthers = words_[at].is("my") && length(at + 1, audience) > 0;  // "It's for my boss"
  const bool isFor =  // "Cut me the piece between ..."
      words_[at].is("me") && at > begin_ && at + 1 < end_ &&
      isOneOf(words_[at + 1], "the a an that this some only just everything all");
  // The words of the user about themselves get the user's name. "My boss" and "cut me the piece"
  // are excepted, because there the user isn't the speaker who is meant.
  if (isTeller || isSpeaking || (isAny(words_[at], {"me", "my", "mine"}) && !isOfOthers && !isFor))
    found.push_back(
        {at + 1,
         1,
         {.text = grammar_.userName(), .isKnown = true, .isPossessive = isAny(words_[at], {"my", "mine"})}});
  // "It" may stand for a voice only while neither a thing, a text, an earlier turn nor another
  // place is the subject, as each of these would be the nearer meaning.
  const bool isSpeakerMeant = !subject_.speaker.isEmpty() && subject_.meaning < 0 && !subject_.target &&
                              !subject_.isOfLastTurn && !subject_.isElsewhere;
  if (words_[at].is("it") && isSpeakerMeant)  // "Bob's voice is too soft, raise it"
    found.push_back({at + 1, 1, {.text = subject_.speaker, .isKnown = true, .isNamedBefore = true}});
  if (words_[at].kind == Word::Kind::Quoted) {
    if (grammar_.isComposition(words_[at].text)) return;  // Nobody is called so.
    // Not marked as known, and at the price of a free name: what stands in quotation marks here
    // may be spoken words as well.
    found.push_back({at + 1, kFreeName, {.text = words_[at].text, .target = {.isQuoted = true}}});
    return;
  }
  static const int oneOfThem = meaning("one of them");
  if (words_[at].is("one") && length(at, oneOfThem) == 0) return;  // "Make one called Summer"
  bool isKnown = false;
  // Persons that the grammar has found cost nothing. After one of them no free name is guessed at
  // this place.
  for (const Grammar::Person& person : grammar_.persons_) {
    if (person.begin != at || person.end > end_) continue;
    isKnown = true;
    found.push_back(
        {person.end, 0, {.text = person.name, .isKnown = true, .isPossessive = person.isPossessive}});
  }
  static const int filling = meaning("filling"), limit = meaning("limit"), selection = meaning("selection"),
                   lufs = meaning("lufs"), joint = meaning("joint"), volume = meaning("volume"),
                   selectedSentence = meaning("selected sentence"), word = meaning("word");
  // From here on a name is only guessed, so every place that has another explanation is given up
  // first.
  if (isKnown || ordinalAt(words_, at) || length(at, joint) > 0 || length(at, filling) > 0 ||
      length(at, selection) > 0 || grammar_.doesSomething(at) || isOneOf(words_[at], kNeverNames) ||
      (at > begin_ && isAny(words_[at - 1], {"a", "an", "some", "any"})))
    return;
  const int article = at - int(at > begin_ && words_[at - 1].is("the"));
  if (article > begin_ && isOneOf(words_[article - 1], "in during")) return;  // "Spread them in | the ad"
  // "Less boring, please"
  if (at > begin_ && isAny(words_[at - 1], {"less", "more", "too"}) && words_[at].initial().isLower()) return;
  // If the recording's speakers are known, a new name is unlikely and costs 6 more. A single word
  // without any meaning then comes to 5 + 6 + 1 = 12, and to 6 if they aren't known.
  int cost = kFreeName + (grammar_.knowsSpeakers_ ? kStranger : 0);
  for (int next = at; next < std::min(end_, at + kLongestSpeaker); ++next) {
    if (grammar_.namesSpeaker(next) || isOneOf(words_[next], "word words") ||
        (next > at && isOneOf(words_[next], "him her them it he she they me us")) ||  // "Slow her | up"
        isAny(words_[next],
              {"where", "when", "nobody", "is", "are", "was", "were", "do", "does", "did", "most", "least"}))
      return;
    if (words_[next].kind != Word::Kind::Plain || !words_[next].initial().isLetter() ||
        length(next, limit) > 0 || length(next, lufs) > 0 || length(next, volume) > 0 ||
        length(next, word) > 0 || length(next, selectedSentence) > 0 ||
        grammar_.subjectIn(at, next + 1).meaning >= 0)  // "The noise is too loud"
      return;
    // A word that means something else is hardly a name.
    cost += grammar_.meanings_[size_t(next)].empty() ? 1 : 8;
    // One candidate for each length up to three words. The possessive ending is taken off the
    // text, so "Frank's" and "Frank" name the same person.
    found.push_back({next + 1, cost, {.text = withoutPossessive(textOf(at, next + 1))}});
  }
}

const Clause::Candidates& Clause::targets(int at) const {
  // Sized once, and not again while findTargets runs. That function comes back here for later
  // places through addSeveral, and the reference below has to stay valid meanwhile.
  if (targets_.empty()) targets_.resize(size_t(end_ - begin_));
  std::optional<Candidates>& known = targets_[size_t(at - begin_)];
  if (!known) known = findTargets(at);
  return *known;
}

Clause::Candidates Clause::findTargets(int at) const {
  // Collects all readings of a target at this place, from the selection and pronouns to texts,
  // times and stretches. They aren't weighed against each other here, each just has its cost.
  Candidates found;
  static const int selection = meaning("selection"), selectedSentence = meaning("selected sentence"),
                   everything = meaning("everything"), where = meaning("where");
  const int start = skip(at, "the");
  if (start >= end_) return found;
  // Adds a candidate for each phrase of the meaning that ends within the clause. If the words
  // speak of selecting, highlighting or marking, the default Target is used instead of what was
  // named before, as the selection itself is meant.
  const auto addMeaning = [&](int from, int meaning, int cost, const Target& target) {
    for (const Lexicon::Found& phrase : grammar_.meanings_[size_t(from)])
      if (phrase.meaning == meaning && from + phrase.length <= end_) {
        const bool isSelected =
            std::any_of(words_.begin() + from, words_.begin() + from + phrase.length, [](const Word& word) {
              return word.key.startsWith(u"select") || word.key.startsWith(u"highlight") ||
                     word.key.startsWith(u"mark");
            });
        found.push_back({from + phrase.length,
                         cost + selectionCost(from, meaning, phrase.length),
                         {.target = isSelected ? Target() : target}});
      }
  };
  // "Find “sourdough”", "play that bit": what was named, where nothing is selected
  const bool isTold = subject_.told && !subject_.target && !grammar_.hasSelection_;
  // "The sentence about the brick is silly, cut that bit"
  const bool isAgain = !grammar_.hasSelection_ && subject_.target && start + 1 < end_ &&
                       isAny(words_[start], {"that", "this", "those", "these", "whole", "entire"}) &&
                       std::max(length(start, selection), length(start, selectedSentence)) > 1;
  // What was named last stands in for a missing selection: first the subject's target, then what
  // was told, and otherwise the default Target. Each of the first two needs its own conditions
  // from above.
  Target named = hasNamed() || isAgain ? *subject_.target : isTold ? *subject_.told : Target();
  named.isThing = named.kind == Target::Kind::Text && !named.isSentence;
  addMeaning(start, selection, 0, named);
  if (grammar_.hasSelection_ && start + 1 < end_ && words_[start].is("this") && words_[start + 1].is("one"))
    found.push_back({start + 2, 0, {}});  // "I only want this one"
  if (!grammar_.hasSelection_ && !subject_.target && subject_.isElsewhere && subject_.place)
    named = *subject_.place;  // "There's a slip in the last sentence, cut the whole sentence"
  // The same target is changed for the next call, so the selection has to be added before and the
  // sentence after. "That sentence" then takes in the whole sentence around the named words.
  named.isSentence = true;
  named.isThing = false;
  addMeaning(start, selectedSentence, 0, named);
  addMeaning(start, everything, 1, {.kind = Target::Kind::Everything});
  // "Remove that", but "that hum"
  const bool isOfThing =  // "The ums drive me crazy, take them out", "there's a gap after “hello”, cut it"
      subject_.pause || (subject_.meaning >= 0 && !subject_.target &&
                         (isAny(words_[at], {"them", "those"}) || !grammar_.hasSelection_));
  const bool areBoth = hasNamed() && at + 1 == end_ && isAny(words_[at], {"both", "all"});  // "Delete both"
  if (!subject_.isElsewhere && !isOfThing &&
      (areBoth || isAny(words_[at], {"it", "that", "them", "those"}) ||
       (words_[at].is("these") && subject_.target && !grammar_.hasSelection_)) &&
      grammar_.subjectIn(at + 1, std::min(end_, at + 3)).meaning < 0) {
    Target object = isTold ? *subject_.told : subject_.target.value_or(Target());
    // Either 0 or 1, as the number may be one word at most. In "those two words" the noun is then
    // found two words on, and with a known text and no selection the candidate covers all three.
    const int count = at + 1 < end_ && numberAt(words_, at + 1) ? 1 : 0;  // "those two words"
    // Kept within the clause, so that at its end the pronoun itself is looked at, and the test
    // noun > at fails.
    const int noun = std::min(at + 1 + count, end_ - 1);
    const bool areWords =
        noun > at && isAny(words_[noun], {"word", "words"}) && !object.isSentence && !subject_.isOfLastTurn;
    const bool isOne =  // "that one", "that word"
        subject_.target && !grammar_.hasSelection_ && at + 1 < end_ && (words_[at + 1].is("one") || areWords);
    // After a new turn "them" or "both" means all places where the named text is said, unless one
    // occurrence had been chosen.
    object.isEvery |= hasNamed() && object.kind == Target::Kind::Text && !object.isSentence &&
                      object.occurrence == 0 && (areBoth || isAny(words_[at], {"them", "those"}));
    const bool isNothing = !grammar_.hasSelection_ && object == Target();  // "Take the ums out of it"
    // Costs 2, so a clearer target at the same place is cheaper, and 3 if the pronoun has nothing
    // at all to point at.
    found.push_back({at + 1 + int(isOne) + (areWords ? count : 0), 2 + int(isNothing), {.target = object}});
  }
  const bool isWord =  // "“Starter” gets on my nerves, remove the word"
      subject_.target && subject_.target->kind == Target::Kind::Text && !subject_.target->isSentence &&
      !subject_.target->text.isEmpty() && words_[at].is("the") && at + 2 == end_ &&
      isOneOf(words_[at + 1], "word words phrase expression");
  if (isWord) found.push_back({at + 2, 0, {.text = subject_.target->text, .target = *subject_.target}});
  if (const int length = this->length(start, where)) addTexts(found, start + length);
  addTexts(found, at);
  std::ranges::copy(passages(at), std::back_inserter(found));
  addNumberedSentences(found, start);
  addCountedWords(found, start);
  addTimes(found, start);
  addStretches(found, start);
  static const int every = meaning("every");  // Every “uh” and “um” are texts.
  // Has to come last, because it joins the targets found above with those that follow them.
  if (at == begin_ || length(at - 1, every) != 1) addSeveral(found);
  return found;
}

void Clause::addSeveral(Candidates& found) const {
  // Only targets that are certain may be joined, or every "and" in a free text would make a list.
  // A moment doesn't count, since nothing can be cut there, nor does a word that is sought
  // everywhere.
  const auto isClear = [](const Target& target) {
    const bool isStretch = target.kind == Target::Kind::Between || target.kind == Target::Kind::Several ||
                           (target.kind == Target::Kind::Time && target.startMs != target.endMs &&
                            target.near.isEmpty());  // "..., two seconds after “checkout”" is a pause.
    const bool isFiller = target.isQuoted && !target.isSentence &&  // They are sought everywhere.
                          (kFillers.contains(target.text, Qt::CaseInsensitive) || holdsRepeat(target.text));
    return isStretch || (target.kind == Target::Kind::Text && isPart(target) && !isFiller &&
                         (target.isSentence || !target.isEvery));
  };
  for (size_t i = 0, count = found.size(); i < count; ++i) {
    // A copy, because push_back below may move the elements of the list.
    const Candidate first = found[i];
    int next = first.end;
    while (next < end_ &&
           (words_[next].text == u"," || isAny(words_[next], {"and", "plus", "together", "along", "with"})))
      ++next;  // "... together with his answer"
    if (next == first.end || next >= end_ || !isClear(first.slot.target)) continue;
    // The later place has its own joined targets, and their parts are put in one by one. With "A,
    // B and C" the place of B already offers B with C, and so A, B and C come out as one flat
    // list. As the place moves on each time, this comes to an end.
    for (const Candidate& other : targets(next)) {
      if (!isClear(other.slot.target)) continue;
      QList<Target> parts = {first.slot.target};
      if (other.slot.target.kind == Target::Kind::Several)
        parts << other.slot.target.ends;
      else
        parts << other.slot.target;
      found.push_back(
          {other.end, first.cost + other.cost, {.target = {.kind = Target::Kind::Several, .ends = parts}}});
    }
  }
}

// True if the last turn named a target and nothing is selected now. A new selection thus goes
// before what was said earlier.
bool Clause::hasNamed() const { return subject_.isOfLastTurn && subject_.target && !grammar_.hasSelection_; }

/// "the first 10 seconds", "0:30 to 1:00", "everything after 1:00", "1:30"
void Clause::addTimes(Candidates& found, int at) const {
  static const int everything = meaning("everything"), from = meaning("from"), start = meaning("start"),
                   finish = meaning("end"), until = meaning("until");
  // Spans that would end behind the clause are dropped here, so the readings below needn't check
  // for it.
  const auto add = [&](int next, int cost, double startMs, double endMs) {
    if (next <= end_) found.push_back({next, cost, timeSlot(startMs, endMs)});
  };
  // "the first minute" has no number.
  const auto lengthAt = [&](int place) -> std::optional<Quantity> {
    if (const auto duration = durationAt(words_, place)) return duration;
    if (place + 1 < words_.size() && words_[place].is("and")) {  // "the first and the last five seconds"
      const int next = place + 1 + int(words_[place + 1].is("the"));
      const auto other = ordinalAt(words_, next);
      const auto both = other ? durationAt(words_, next + other->length) : std::nullopt;
      // The length 0 says that no words were used up here: they belong to the second part, which
      // is read in its own right. "The first" in this example still gets its 5000 ms.
      return both ? std::optional(Quantity{both->value, 0}) : std::nullopt;
    }
    if (const auto number = numberAt(words_, place)) {  // "the first 15 and the last 10 seconds"
      const int joint = place + number->length;
      const int next = joint + 1 + int(joint + 1 < words_.size() && words_[joint + 1].is("the"));
      const auto other =
          joint < words_.size() && words_[joint].is("and") ? ordinalAt(words_, next) : std::nullopt;
      const auto both = other ? durationAt(words_, next + other->length) : std::nullopt;
      if (both && both->length > 1)
        return Quantity{
            // The unit is borrowed from the second amount: if its last word begins with m it is
            // minutes, otherwise seconds. In "the first 15 and the last 10 seconds" the 15 becomes
            // 15000 ms and takes one word.
            number->value *
                (words_[next + other->length + both->length - 1].key.startsWith(u'm') ? 60e3 : 1e3),
            number->length};
      // "the first 5 seconds and the last 3"
      const bool isLast =
          place + number->length == words_.size() || words_[place + number->length].kind == Word::Kind::Break;
      // Looks back for the nearest unit, and only if the number ends the words or a break follows.
      // "The last 3" after "5 seconds" gives 3000 ms.
      for (int unit = at - 1; isLast && unit > 1; --unit)
        if (isAny(words_[unit], {"s", "sec", "secs", "seconds", "min", "mins", "minutes"}))
          return Quantity{number->value * (words_[unit].key.startsWith(u'm') ? 60e3 : 1e3), number->length};
    }
    if (place < end_ && isAny(words_[place], {"second", "minute", "hour"})) {
      const double unit = words_[place].is("second") ? 1000 : words_[place].is("minute") ? 60e3 : 3600e3;
      const bool isMore = place + 3 < end_ && words_[place + 1].is("and") && words_[place + 2].is("a") &&
                          words_[place + 3].is("half");
      // "Minute and a half" is 1.5 * 60000 = 90000 ms and takes four words, a bare "minute" is
      // 60000 ms and takes one.
      return isMore ? Quantity{1.5 * unit, 4} : Quantity{unit, 1};
    }
    return std::nullopt;
  };
  // Only the first and the last span have a fixed place in the recording. The second minute, for
  // example, isn't read here.
  if (const auto place = ordinalAt(words_, at); place && (place->value == 1 || place->value == -1)) {
    if (const auto span = lengthAt(at + place->length)) {
      const int next = at + place->length + span->length;
      const int all =
          next + 1 < end_ && words_[next].is("of") && words_[next + 1].is("silence") ? next + 2 : next;
      // "The first 10 seconds" goes from 0 to 10000. "The last 10 seconds" begins at -10000, which
      // counts back from the end, so the length of the recording needn't be known here.
      if (place->value == 1) add(all, 0, 0, span->value);
      if (place->value == -1) add(all, 0, -span->value, Target::kToTheEnd);
    }
  }
  static const int rest = meaning("the rest");
  const bool isAll =  // "what comes after ...", "all that follows ..."
      isOneOf(words_[at], "what what's whatever whatever's anything") ||
      (words_[at].is("all") && at + 1 < end_ &&
       isOneOf(words_[at + 1], "that after before until preceding following"));
  static const int leadIn = meaning("lead in"), leadOut = meaning("lead out"), after = meaning("after"),
                   before = meaning("before");
  // The number of words that say "all", or 0. What follows depends on it: with such words a text
  // may be the edge, without them only a time.
  int all = std::max({length(at, everything), length(at, rest), int(isAll)});
  // The word in front of the noun, an article left out. "At" or "near" there makes the noun a
  // place, and then it can't mean all that comes before or after something.
  const int introduction = at - 1 - int(at > 0 && words_[at - 1].is("the"));
  const bool isAtEdge =  // "The silence at the start before she says hello"
      introduction >= 0 && isOneOf(words_[introduction], "at near from by in towards");
  if (const int noun = isAtEdge ? 0 : length(at, leadIn); noun > all && length(at + noun, before) > 0)
    all = noun;
  if (const int noun = isAtEdge ? 0 : length(at, leadOut); noun > all && length(at + noun, after) > 0)
    all = noun;
  const int open = skip(at + all, "from that which comes is was said happens stands goes");
  Candidates beyond;
  // "Speed it up to one minute" names no part, and "what comes right after the ad" isn't all the rest.
  const bool isNext = isAll && open < end_ && isAny(words_[open], {"right", "directly", "immediately"});
  if ((all > 0 || length(open, until) == 0) && !isNext) addBeyond(beyond, open);
  if (all > 0 && open > at + all) addBeyond(beyond, at + all);  // "what | comes earlier"
  // "After “hello”" alone is no stretch, but "after 1:00" is, and "everything after “hello”" too.
  for (const Candidate& stretch : beyond)
    if (all > 0 || stretch.slot.target.kind == Target::Kind::Time) found.push_back(stretch);
  // "5 seconds from 0:10 on", "5 seconds at 0:20"
  if (const auto span = durationAt(words_, at); span && at + span->length < end_)
    if (const int length =
            std::max(this->length(at + span->length, from), int(words_[at + span->length].is("at")))) {
      // The place behind "from" or "at". For "5 seconds at 0:20" the moment is 20000 ms, and the
      // span goes from there to 25000.
      const int next = at + span->length + length;
      if (const auto moment = next < end_ ? clockAt(words_, next) : std::nullopt)
        add(skip(next + moment->length, "on onwards"), 0, moment->value, moment->value + span->value);
    }
  addLengthsBeside(found, at);
  // "From 1:00 on" is open to the end. Without "on" nothing is added here, as an end may still
  // follow, which addStretches reads.
  if (const int length = this->length(at, from)) {
    const auto moment = clockAt(words_, at + length);
    const int next = moment ? at + length + moment->length : end_;
    if (next < end_ && isAny(words_[next], {"on", "onwards", "onward", "forward", "forwards"}))
      add(next + 1, 0, moment->value, Target::kToTheEnd);
  }
  // A bare length is no place: "a 30 second highlight".
  const int moment = skip(at, "at the from around about");
  // A time needs a sign that a place is meant: a colon, "minute" or "second", or a preposition or
  // article right before it.
  const bool isIntroduced =
      moment < end_ && (words_[moment].key.contains(u':') || isAny(words_[moment], {"minute", "second"}) ||
                        (moment > 0 && isAny(words_[moment - 1], {"at", "the", "from", "to", "until", "after",
                                                                  "before", "around", "about", "past"})));
  if (isIntroduced && !length(moment, start) && !length(moment, finish))
    if (const auto clock = clockAt(words_, moment)) {
      const int next = skip(moment + clock->length, "mark");
      const bool isOpen = next < end_ && isAny(words_[next], {"on", "onwards", "onward"});
      // With "on" the stretch runs to the end, without it only the moment is meant, where start
      // and end are equal. Both cost 1.
      if (isOpen) add(next + 1, 1, clock->value, Target::kToTheEnd);
      if (!isOpen) add(next, 1, clock->value, clock->value);
    }
  const bool isVerb = at == begin_ && isAny(words_[at], {"start", "begin"});  // "Start repairing ..."
  // "The start" as a moment at 0. The high cost leaves the word to other readings, and at the
  // beginning of a clause "start" may be the verb of the request.
  if (const int length = this->length(at, start); length > 0 && !isVerb) add(at + length, 6, 0, 0);
}

/// "The two seconds | before “welcome”", "the last ten seconds before the ad"
void Clause::addLengthsBeside(Candidates& found, int at) const {
  static const int after = meaning("after"), before = meaning("before");
  constexpr int kOfText = 4;  // It explains more than a text that has all these words.
  const int first = skip(at, "last first next final full");
  const auto span = first < end_ ? durationAt(words_, first) : std::nullopt;
  // Without a length this is end_, and so the check below returns before the word in front of it
  // is looked at.
  const int next = span ? first + span->length : end_;
  const bool isAdded =  // "Add half a second after “hello”" is a pause.
      at > 0 && isOneOf(words_[at - 1], "add insert put place leave wait pause give hold want need");
  static const int silence = meaning("silence"), insert = meaning("insert");
  bool isListed = false;  // "A second of silence after “hello”, | two seconds after “you”"
  // Goes over all words before, even those of earlier clauses, but only if a break stands right in
  // front. Then the length may continue a list of pauses that are to be added.
  for (int told = 0; at > 0 && words_[at - 1].kind == Word::Kind::Break && told < at; ++told)
    isListed |= length(told, silence) > 0 || length(told, insert) > 0;
  if (isAdded || isListed || next + 1 >= end_ || words_[next - 1].key.contains(u':')) return;
  for (const int side : {after, before}) {
    const int place = next + length(next, side);
    Candidates places;
    if (place > next && place < end_) addPlaces(places, place);
    for (const Candidate& beside : places) {
      const Target& words = beside.slot.target;
      // Only one certain text can have a length beside it. A match that ends with a verb is cut
      // off in the middle of a statement and is left out.
      if (words.kind != Target::Kind::Text || words.isEvery || !words.spared.isEmpty() ||
          isOneOf(words_[beside.end - 1], "is are was were can should must has have need needs"))
        continue;
      // "The two seconds before “welcome”" becomes a Time near that text, with beside = -1 and
      // endMs = 2000. Here endMs is a length and not a place in the recording.
      found.push_back({beside.end,
                       std::max(0, beside.cost - kOfText),
                       {.target = {.kind = Target::Kind::Time,
                                   .near = {words},
                                   .beside = side == after ? 1 : -1,
                                   .endMs = qint64(span->value)}}});
    }
  }
}

/// "after 1:00", "until “winter”", "before that": all from there on, or up to there
void Clause::addBeyond(Candidates& found, int at) const {
  static const int until = meaning("until"), after = meaning("after"), before = meaning("before");
  // "Up" behind a pronoun belongs to the verb and mustn't be read as "up to". With "of" before the
  // pronoun, as in "all of it up to 1:00", it is a stretch after all.
  if (at > begin_ && at < end_ && words_[at].is("up") &&
      isAny(words_[at - 1], {"it", "them", "that", "this"}) && !(at > 1 && words_[at - 2].is("of")))
    return;  // "Speed it up to one minute"
  for (const int side : {after, before, until}) {
    const int place = at + length(at, side);
    if (place == at || place > end_) continue;
    // Times are turned into a plain span: after 1:00 goes from 60000 to the end, before 1:00 from
    // 0 to 60000. Any other edge gives a Between whose other side is the start or the end of the
    // recording. The edge itself is left out, and reachesEnd is set only for "until".
    const auto add = [&](int next, int cost, const Target& edge) {
      const bool isTime = edge.kind == Target::Kind::Time;
      const qint64 start = side == after ? edge.endMs : 0,
                   end = side == after ? Target::kToTheEnd : edge.startMs;
      const Target outer = timeSlot(side == after ? double(end) : 0, side == after ? double(end) : 0).target;
      const Target open = {.kind = Target::Kind::Between,
                           .ends = side == after ? QList<Target>{edge, outer} : QList<Target>{outer, edge},
                           .leavesEnds = true,
                           .reachesEnd = side == until};
      found.push_back({next, cost, {.target = isTime ? timeSlot(double(start), double(end)).target : open}});
    };
    const int moment = skip(place, "the");
    if (const auto clock = clockAt(words_, moment); clock && moment + clock->length <= end_)
      add(skip(moment + clock->length, "mark"), 0, timeSlot(clock->value, clock->value).target);
    // "After the first 10 seconds" means after 0:10, so the length is used as a moment.
    const bool isOpening = side == after && moment + 1 < end_ && words_[moment].is("first");
    const auto opening =  // "After the first 10 seconds", "after the first minute"
        !isOpening                        ? std::nullopt
        : words_[moment + 1].is("minute") ? std::optional(Quantity{60'000, 1})
                                          : durationAt(words_, moment + 1);
    if (opening && moment + 1 + opening->length <= end_)
      add(moment + 1 + opening->length, 0, timeSlot(opening->value, opening->value).target);
    Candidates places;
    addPlaces(places, place);
    // A single edge is needed, so targets that stand for every occurrence, or that leave something
    // out, are no use here.
    const auto isMeant = [&](const Target& edge) {  // not "after each question", "trim it to the selection"
      return !edge.isEvery && edge.spared.isEmpty() &&
             !(edge.kind == Target::Kind::Selection && words_[at].is("to"));
    };
    for (const Candidate& text : places)
      if (isMeant(text.slot.target)) add(text.end, text.cost, text.slot.target);
    // "Start at X, cut all before that", "the ums in the first minute and the uhs after that"
    const bool isPronoun = place < end_ && isAny(words_[place], {"it", "that", "this", "there"});
    // With a pronoun the place spoken of is preferred to the subject's target, and a time will do
    // as well. Without one only a text counts, and then the candidate ends right behind "before"
    // or "after".
    const std::optional<Target>& named = isPronoun && subject_.place ? subject_.place : subject_.target;
    if (named && (named->kind == Target::Kind::Text || (isPronoun && named->kind == Target::Kind::Time)))
      add(place + int(isPronoun), 0, *named);
    else if (!named && grammar_.hasSelection_ && place == end_)  // "Cut what follows"
      add(place, 0, {});
  }
}

// The possible ends of a stretch at this place. After "from" or "between" any place is allowed,
// without such a word only texts, since almost anything would fit there otherwise. The start and
// the end of the recording are moments at 0 and at kToTheEnd.
Clause::Candidates Clause::edges(int at, bool isIntroduced) const {
  static const int start = meaning("start"), finish = meaning("end");
  Candidates found;
  if (at >= end_) return found;
  if (grammar_.hasSelection_ && isAny(words_[at], {"this", "here"})) found.push_back({at + 1, 0, {}});
  const int place = skip(at, "the");
  if (const int length = this->length(place, start); length > 0 && place + length <= end_)
    found.push_back({place + length, 0, timeSlot(0, 0)});
  if (const int length = this->length(place, finish); length > 0 && place + length <= end_)
    found.push_back({place + length, 0, timeSlot(Target::kToTheEnd, Target::kToTheEnd)});
  if (const auto clock = clockAt(words_, place); clock && place + clock->length <= end_)
    found.push_back({skip(place + clock->length, "in mark"), 0, timeSlot(clock->value, clock->value)});
  if (isIntroduced)
    addPlaces(found, at);
  else
    addTexts(found, at);
  // What leaves something out has no clear border, so it can't be an end.
  std::erase_if(found, [](const Candidate& edge) { return !edge.slot.target.spared.isEmpty(); });
  return found;
}

/// "from X to Y", "between X and Y", and without such a word only where the ends are clear
void Clause::addStretches(Candidates& found, int at) const {
  static const int from = meaning("from"), between = meaning("between"), until = meaning("until"),
                   every = meaning("everything"), start = meaning("start");
  // The article is skipped only before a phrase such as "the beginning". Otherwise it may be the
  // first word of the text that marks the end.
  int begin = skip(at, "the");
  if (length(begin, start) == 0) begin = at;
  const int all = this->length(begin, every);
  const bool isOfAll = all > 0 && this->length(begin + all, from) > 0;  // "Everything from 1:01"
  if (isOfAll) begin += all;
  // Of "between" and "from" the longer phrase decides how many words are skipped. Later isBetween
  // > 0 decides that "and", and not "to", has to join the two ends.
  const int isBetween = length(begin, between);
  const int introduction = std::max(isBetween, length(begin, from));
  begin += introduction;
  if (begin >= end_) return;
  // "Everything starting at “that is all”"
  const bool isOpen =
      introduction > 0 && isBetween == 0 &&
      (isOfAll || std::any_of(words_.begin() + at, words_.begin() + begin, [](const Word& word) {
         return isAny(word, {"starting", "beginning", "since"});
       }));
  for (const Candidate& first : edges(begin, introduction > 0)) {
    // Without "from" or "between" only ends that cost nothing count, such as quotations, clock
    // times and the start. Free text on both sides of a "to" would turn up everywhere.
    if (introduction == 0 && first.cost > 0) continue;
    if (isOpen && first.end == end_)
      found.push_back({end_, first.cost, {.target = openFrom(first.slot.target)}});
    if (first.end < end_ && introduction > 0 && isAny(words_[first.end], {"on", "onwards", "onward"})) {
      found.push_back({first.end + 1, first.cost, {.target = openFrom(first.slot.target)}});
    }
    // "Between X" needs "and", the other forms a phrase for "until". If the clause ends behind the
    // first end there is no joint, and no word is read there.
    const int joint = first.end >= end_ ? 0
                      : isBetween > 0   ? int(words_[first.end].is("and"))
                                        : length(first.end, until);
    if (joint == 0) continue;
    for (const Candidate& last : edges(first.end + joint, introduction > 0)) {
      const Target& one = first.slot.target;
      const Target& other = last.slot.target;
      const bool areTimes = one.kind == Target::Kind::Time && other.kind == Target::Kind::Time;
      // A span can't run backwards, so these two times aren't the ends of one.
      if (areTimes && one.startMs > other.endMs) continue;  // "... over 2 seconds to half a second"
      const bool isLength =  // "Shorten the silence at the start to half a second"
          introduction == 0 && areTimes && one == timeSlot(0, 0).target && other.endMs < Target::kToTheEnd &&
          !words_[first.end + joint].text.contains(u':');
      if (isLength) continue;
      // The beginning of the recording and a text are of different kinds, which is normally
      // refused without an introduction. This pair is let through, and the text itself is left out
      // of the stretch.
      const bool isOpening =  // "the beginning up to “hello”"
          one == timeSlot(0, 0).target && other.kind == Target::Kind::Text && length(begin, start) > 0;
      if (introduction == 0 && one.kind != other.kind && !isOpening)
        continue;  // "the pause after “hello” to half a second"
      // Two times become one plain span. All other pairs are kept as two ends. "Between" leaves
      // the ends themselves out, "from ... to ..." takes them in.
      const Target target =
          areTimes ? Target{.kind = Target::Kind::Time, .startMs = one.startMs, .endMs = other.endMs}
                   : Target{.kind = Target::Kind::Between,
                            .ends = {one, other},
                            .leavesEnds = isBetween > 0 || isOpening,
                            .reachesEnd = isOpening};
      // Both ends may have brought kFreeText, so it is taken off once, and the cost doesn't fall
      // below 0.
      found.push_back({last.end, std::max(0, first.cost + last.cost - kFreeText), {.target = target}});
    }
  }
  // "10 to 20 seconds", "seconds 10 to 20"
  if (isAny(words_[begin], {"second", "seconds"}) && begin + 1 < end_ && !words_[begin + 1].is("half")) {
    // The unit comes first here, so both numbers are bare and are multiplied by 1000: "seconds 10
    // to 20" goes from 10000 to 20000. If one part is missing, end_ + 1 makes the last test fail.
    const auto first = numberAt(words_, begin + 1);
    const int joint = first ? length(begin + 1 + first->length, until) : 0;
    const auto last = joint > 0 ? numberAt(words_, begin + 1 + first->length + joint) : std::nullopt;
    if (const int next = last ? begin + 1 + first->length + joint + last->length : end_ + 1; next <= end_)
      found.push_back({next, 0, timeSlot(first->value * 1000, last->value * 1000)});
  }
  const auto number = numberAt(words_, begin);
  // Without a number this is end_, which makes the joint 0, and so the missing number isn't read
  // below.
  const int behind = number ? begin + number->length : end_;
  const int joint = behind >= end_  ? 0
                    : isBetween > 0 ? int(words_[behind].is("and"))
                                    : length(behind, until);
  const auto seconds = joint > 0 ? durationAt(words_, begin + number->length + joint) : std::nullopt;
  // A length of one word has no unit of its own that the first number could borrow.
  if (!seconds || seconds->length < 2) return;
  const int next = begin + number->length + joint + seconds->length;
  // The unit behind the second number holds for both: "1 to 2 minutes" goes from 60000 to 120000.
  // The second value already comes in milliseconds, only the first has to be multiplied.
  const double unit = words_[next - 1].key.startsWith(u'm') ? 60e3 : 1000;
  if (next <= end_) found.push_back({next, 0, timeSlot(number->value * unit, seconds->value)});
}
