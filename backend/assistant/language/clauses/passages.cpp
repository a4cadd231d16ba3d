// What a request calls a part of what is said: whose, which, of what kind, about what, and beside what.

#include <cmath>

#include "backend/assistant/language/clauses/clause.h"
#include "backend/speech/spoken_kinds.h"

namespace {

// A larger number isn't taken as a count at all: countAt() then returns nothing, and the words are
// left to be read in some other way.
constexpr double kMostSentences = 50;  // "the last 50 sentences"
// addNoun() tries one, two and then three words before the noun, so "the flower power mention" is
// found with two, and a description of four words isn't.
constexpr int kLongestAttribute = 3;   // in words: "the flower power mention"

/// The sentence after a place, or before it; or so many of them
Target sentenceBeside(const Target& place, int side, int count = 1) {
  // A single sentence beside a moment is told by the time target itself, which keeps its startMs
  // and endMs and gets the side. Any other place, or more than one sentence, needs a target of its
  // own that holds the place in near, since the count belongs to the new target and not to the
  // place.
  if (place.kind != Target::Kind::Time || count > 1)
    return {
        .kind = Target::Kind::Text, .isSentence = true, .near = {place}, .beside = side, .sentences = count};
  Target beside = place;
  beside.isSentence = true;
  beside.beside = side;
  return beside;
}

/// "A long winter" holds "long".
bool holdsMore(const QString& words, const QString& part) {
  // The spaces around both texts make it a match of whole words: "long" is in "a long winter", but
  // not in "a longer winter". Equal texts fail the size check, because a text can't be the
  // surroundings of itself.
  const QString all = plainText(words), one = plainText(part);
  return all.size() > one.size() && (u' ' + all + u' ').contains(u' ' + one + u' ');
}

}  // namespace

/// A description up to some word.
struct Clause::Passage {
  // The first word that the description hasn't used yet; whoever reads on starts there, and it may
  // be end_.
  int next;
  // It is handed on to the candidates that grow out of this description. Readings that rest on a
  // guess add to it.
  int cost = 0;
  Target target = {.kind = Target::Kind::Text};
  bool isChosen = false;    ///< The words so far tell which one it is.
  bool isSentence = false;  ///< It is called so, and isn't some part.
  QString kind = {};        ///< The noun tells something itself: "the apology about the microphone".
  bool isWhere = false;     ///< "Where Bob says uh": without a noun
};

/// "Both", "the two", where something is counted
std::optional<Quantity> Clause::countAt(int at) const {
  // "Both" isn't a numeral for numberAt(), so it is given here as the value 2 with a length of one
  // word.
  const auto count =
      at < end_ && words_[at].is("both") ? std::optional(Quantity{2, 1}) : numberAt(words_, at);
  // The comparison is strict on purpose: at least one word must remain behind the number, which is
  // what gets counted. At the very end of the clause "two" is no count.
  const bool isCount = count && at + count->length < end_ &&  // not "the last one"
                       count->value >= 1 && count->value <= kMostSentences;
  return isCount ? count : std::nullopt;
}

/// "The last two", "every", "all three"
void Clause::choose(Passage& passage) const {
  // It reads an "every" word, then an ordinal, then a count, and moves passage.next behind what it
  // understood. "Last two sentences" gives occurrence -1, sentences 2 and next at "sentences". If
  // it returns early, the passage is unchanged and isChosen stays as it was, which
  // passagesBegunAt() relies on.
  static const int every = meaning("every");
  const int all = length(passage.next, every);
  int next = skip(passage.next + all, "the very");
  const auto place = ordinalAt(words_, next);
  // "Both" in front of "first" or "last" is a count of two, and not an "every" that clashes with
  // the ordinal. Only with these two ordinals does a count make sense, so the value must be 1 or
  // -1.
  const bool areBoth = all > 0 && place && std::abs(place->value) == 1 && words_[passage.next].is("both");
  if (all > 0 && place && !areBoth) return;  // "every second sentence"
  if (place) next += place->length;
  // After "second" or "third" a number isn't read as a count; only the first or the last few can
  // be counted off from an edge.
  auto count = !place || std::abs(place->value) == 1 ? countAt(next) : std::nullopt;
  if (!place && count && count->value < 2) count.reset();  // "one sentence"
  if (all == 0 && !place && !count) return;
  // "The two last sentences"
  const auto last = count && !place ? ordinalAt(words_, next + count->length) : std::nullopt;
  // Here the count stands first: "two last sentences" finds 2, then -1 behind it, and ends with
  // the same occurrence and sentences as "last two sentences". isEvery isn't set, as an ordinal
  // was found after all.
  if (last && std::abs(last->value) == 1) {
    passage.next = next + count->length + last->length;
    passage.isChosen = true;
    passage.target.occurrence = int(last->value);
    passage.target.sentences = int(count->value);
    return;
  }
  passage.next = next + (count ? count->length : 0);
  passage.isChosen = true;
  // A bare count sets it, too: "two sentences" becomes isEvery with sentences 2. addTails() needs
  // this pair to know how many sentences "the two sentences after ..." are.
  passage.target.isEvery = !place;
  if (place) passage.target.occurrence = int(place->value);
  if (count || areBoth) passage.target.sentences = count ? int(count->value) : 2;  // "both closing sentences"
}

/// "Bob's last two", "the second of my"
std::vector<Clause::Passage> Clause::passagesBegunAt(int at) const {
  // The first entry is the reading without an owner, and it is there even when nothing was chosen.
  // One more is added for each owner that fits, so the callers try "her" both as a person and as a
  // possessive.
  Passage begun = {.next = at};
  choose(begun);
  std::vector<Passage> passages = {begun};
  // "Of" may only be passed when something was chosen before it, as in "the second of my";
  // otherwise it would be swallowed without a reason.
  const int who = begun.isChosen ? skip(begun.next, "of") : begun.next;
  Candidates owners;
  if (who < end_ && words_[who].kind == Word::Kind::Plain) addKnownSpeakers(owners, who);
  for (const Candidate& owner : owners) {
    // A known speaker must be possessive or be called by the word "speaker". The pronouns count
    // even if nobody knows whom they mean, but just when the candidate is that one word.
    const bool isOwner = (owner.slot.isKnown && (owner.slot.isPossessive || words_[who].is("speaker"))) ||
                         (isOneOf(words_[who], "his her their") && owner.end == who + 1);
    if (!isOwner || owner.end >= end_ || isOneOf(words_[owner.end], "up down out off away back a an"))
      continue;  // "Slow her | down a bit"
    Passage owned = begun;
    owned.next = skip(owner.end, "whole entire full");
    // "them" stands for an owner whose name isn't known. Other steps compare the speaker with
    // exactly this text, for example to leave it off a quoted text, so it must not be changed here
    // alone.
    owned.target.speaker = owner.slot.isKnown ? owner.slot.text : QStringLiteral("them");
    // The choice stands either before the owner or behind: "the second of my" was chosen already,
    // and "Bob's last two" is chosen now. A second call would overwrite the first choice.
    if (!begun.isChosen) choose(owned);
    passages.push_back(std::move(owned));
  }
  return passages;
}

/// "Bob's last sentence", "the question about the tip", "the winter sentence", "what Ann says about the code"
const Clause::Candidates& Clause::passages(int at) const {
  // One slot for each word of the clause, made on the first call. The vector isn't resized again
  // here, so the reference below stays valid while findPassages() comes back to this method for a
  // later word through addWithSpared(). The word must lie in the clause, from begin_ up to but not
  // including end_.
  if (passages_.empty()) passages_.resize(size_t(end_ - begin_));
  // An empty optional means that nobody has looked yet, while an empty list is an answer and is
  // kept. As findPassages() reads subject_, a change to it after the first call isn't seen in what
  // is kept.
  std::optional<Candidates>& known = passages_[size_t(at - begin_)];
  if (!known) known = findPassages(at);
  return *known;
}

// It gathers all readings that begin at this word and doesn't choose between them: nouns, an owner
// with a text, "what" and "where" clauses, and people doing something. The last three calls then
// extend what has been found so far, so a new kind of reading has to be added before them.
Clause::Candidates Clause::findPassages(int at) const {
  static const int about = meaning("about"), says = meaning("says"), answers = meaning("answers");
  Candidates found;
  int start = skip(at, "the whole entire following");
  static const int after = meaning("after"), before = meaning("before");
  const bool isBeside = has(after) || has(before);  // "The next two sentences after “hello”"
  // Next to "after" or "before" the word "next" adds nothing to the place that follows, so it is
  // passed and "two sentences" is read as the count. Without such a place it stays and is left to
  // the steps below.
  if (start < end_ && words_[start].is("next") && isBeside) ++start;
  // "That question about beginners", but "this question" may be selected.
  if (start < end_ && !grammar_.hasSelection() && isAny(words_[start], {"that", "this"})) ++start;
  if (start >= end_) return found;
  for (const Passage& begun : passagesBegunAt(start)) {
    if (begun.next >= end_) continue;
    addNoun(begun, found);
    // `Ann's "Before we go on"`, but "my guest" may be said
    const bool isNamed =
        !begun.target.speaker.isEmpty() && (grammar_.namesSpeaker(start) || words_[start].is("speaker") ||
                                            words_[begun.next].kind == Word::Kind::Quoted);  // `his "sorry"`
    if (isNamed && !begun.target.isEvery) {
      Candidates texts;
      addPlainTexts(texts, begun.next);
      for (Candidate& text : texts) {
        // With an ordinal or a count, loose words would be too much of a guess: `Bob's second "you
        // know"` is taken, but "Bob's second tip" isn't taken as a text.
        if (begun.isChosen && !text.slot.target.isQuoted) continue;
        text.slot.target.occurrence = begun.target.occurrence;  // `Bob's second "you know"`
        if (begun.target.speaker != u"them") text.slot.target.speaker = begun.target.speaker;
        // A single loose word behind an owner is probably what he talks about or has, not a word
        // to be found literally. Quoted texts and swear words are meant as they are written.
        text.slot.target.isThing = !text.slot.target.isQuoted && !text.slot.text.contains(u' ') &&
                                   !kSwearWords.contains(text.slot.text, Qt::CaseInsensitive);  // "Bob's tip"
        found.push_back(std::move(text));
      }
    }
  }
  // It gets the start and not a begun passage, because it looks for "everything" and for the
  // speaker by itself.
  addAllOfSpeaker(found, start);
  // "Where Ann thanks ...", "what Bob says about the scale"
  const Passage open = {.next = at,
                        .cost = 2,
                        .target = {.kind = Target::Kind::Text, .isSentence = true, .sentences = 0},
                        .isWhere = words_[at].is("where")};
  const bool isAsked =  // "Where does the ad begin?"
      at + 1 < end_ && isAny(words_[at + 1], {"do", "does", "did", "is", "are", "was", "were", "can"});
  if (words_[at].is("where") && !isAsked) addTopics(open, at, found);
  // Three readings share this start: what is said at some time, what somebody answers, and what
  // somebody says about a topic. Each adds its own candidates, and none keeps the others from
  // trying.
  if (isOneOf(words_[start], "what whatever") && start + 1 < end_) {
    Candidates speakers;
    addKnownSpeakers(speakers, start + 1);
    Candidates tellers = speakers;  // "What somebody says at 0:38"
    // These words name nobody, so they are of use only with a clock time, which tells the sentence
    // by itself. They aren't put into speakers, or they would reach the two readings below.
    if (isOneOf(words_[start + 1], "somebody someone they people is gets we"))
      tellers.push_back({start + 2, 0, {}});
    for (const Candidate& teller : tellers) {
      // This is the first word behind the verb. If there was no verb it equals teller.end, and
      // then the clock isn't looked for.
      const int time =
          teller.end + length(teller.end, says) + int(teller.end < end_ && words_[teller.end].is("said"));
      const auto clock = time > teller.end && time + 1 < end_ && isOneOf(words_[time], "at around near")
                             ? clockAt(words_, time + 1)
                             : std::nullopt;
      if (!clock || time + 1 + clock->length > end_) continue;
      // A moment is a time target whose start and end are the same: "at 0:38" gives 38000 for
      // both. It goes into near without a side, so the sentence there is meant and not one beside
      // it.
      const Target there = {
          .kind = Target::Kind::Time, .startMs = qint64(clock->value), .endMs = qint64(clock->value)};
      found.push_back({time + 1 + clock->length,
                       0,
                       {.target = {.kind = Target::Kind::Text, .isSentence = true, .near = {there}}}});
    }
    for (const Candidate& speaker : speakers) {
      // isQuestion together with isTurn is how an answer is marked in this code; addTails() tests
      // for the same pair.
      if (const int verb = length(speaker.end, answers); verb > 0 && speaker.end + verb <= end_)
        found.push_back(
            {speaker.end + verb,
             0,
             {.target = {.kind = Target::Kind::Text,
                         .speaker = speaker.slot.isKnown ? speaker.slot.text : QStringLiteral("them"),
                         .isQuestion = true,
                         .isTurn = true}}});
      // The topic word must follow the verb at once. The index of that word is handed to
      // addTopics(), which measures it again and starts the topic behind it.
      if (const int verb = length(speaker.end, says); verb > 0 && length(speaker.end + verb, about) > 0) {
        Passage said = open;
        said.target.speaker = speaker.slot.text;
        addTopics(said, speaker.end + verb, found);
      }
    }
  }
  Candidates doers;  // "Bob thanking us", "Ann introducing the guest"
  // The verb itself is the beginning of the topic: in "Bob thanking us" the search text starts
  // with "thanking", and Bob is the speaker. The word must end in "ing" and be one for which the
  // lexicon knows what is said then.
  if (words_[start].kind == Word::Kind::Plain) addKnownSpeakers(doers, start);
  for (const Candidate& who : doers)
    if (who.end + 1 < end_ && !who.slot.isPossessive && words_[who.end].key.endsWith(u"ing") &&
        !Lexicon::instance().saidOf(words_[who.end].key).isEmpty())
      addTopics({.next = who.end,
                 .target = {.kind = Target::Kind::Text,
                            .speaker = who.slot.text,
                            .isSentence = true,
                            .sentences = 0}},
                who.end, found);
  // The order matters: a passage that is named again by its quotation can then still be limited by
  // "but not ..." in the next step, as that one goes through all that is found by now.
  addNamedAgain(found);
  addWithSpared(found);
  addWithChoice(found, 0);
  return found;
}

/// "Everything Bob says", "Bob's sentences"
void Clause::addAllOfSpeaker(Candidates& found, int at) const {
  static const int allOf = meaning("all of"), says = meaning("says");
  constexpr int kCost = 2;  // Requests about one speaker know it, too.
  static const int sentence = meaning("sentence");
  // If "everything" or the like was passed, who is greater than at. That difference decides below
  // whether a verb may count.
  const int who = at + length(at, allOf);
  if (who >= end_) return;
  Candidates speakers;
  addKnownSpeakers(speakers, who);
  for (const Candidate& speaker : speakers) {
    // "Bob's sentences" needs the possessive and a plural noun of one word, "everything Bob says"
    // needs the word for all and the verb. With neither of them end stays at speaker.end and
    // nothing is added, so a mere "Bob says" isn't all that he says.
    const int noun = speaker.slot.isPossessive ? length(speaker.end, sentence) : 0;
    const bool areSentences = noun == 1 && words_[speaker.end].key.endsWith(u's');
    const int verb = who > at ? length(speaker.end, says) : 0,
              end = speaker.end + std::max(verb, int(areSentences));
    if (end > speaker.end && end <= end_ && speaker.slot.isKnown && !speaker.slot.text.isEmpty())
      found.push_back(
          {end,
           kCost,
           {.target = {
                .kind = Target::Kind::Text, .speaker = speaker.slot.text, .isEvery = true, .isTurn = true}}});
  }
}

/// "The sponsor block from ... to ...", "my question, “What is ...”"
void Clause::addNamedAgain(Candidates& found) const {
  static const int from = meaning("from"), between = meaning("between"), joint = meaning("joint"),
                   itGoes = meaning("it goes"), away = meaning("away");
  // The size is taken before the loop, so the candidates added here aren't extended again. The end
  // and the cost are copied because push_back() may move the elements.
  for (size_t i = 0, count = found.size(); i < count; ++i) {
    const int end = found[i].end, cost = found[i].cost;
    int next = end < end_ && isAny(words_[end], {"out", "off", "away"}) ? end + length(end, away) : end;
    // It remembers where the comma or "it goes" would begin. If next is still there after the
    // loop, nothing sets the quotation off, and it isn't taken as the same passage said again.
    const int mark = next;
    // A break has no length as a meaning, so at least one word is passed each time; otherwise the
    // loop would stand still at a comma.
    while (next < end_ && (words_[next].kind == Word::Kind::Break || length(next, itGoes) > 0))
      next += std::max(1, length(next, itGoes));
    if (next >= end_) continue;
    if (length(next, from) > 0 || length(next, between) > 0) {
      Candidates stretches;
      addStretches(stretches, next);
      for (Candidate& stretch : stretches) {
        // "The second sentence from “today” on" ends with that sentence.
        const QList<Target>& ends = stretch.slot.target.ends;
        // A stretch that ends at a time is dropped here. The words before "from" then describe a
        // passage of their own, and the stretch would run far beyond it.
        if (!ends.isEmpty() && ends.last().kind == Target::Kind::Time) continue;
        stretch.cost += cost;
        found.push_back(std::move(stretch));
      }
    }
    // "My question, “...” and “...”" are three things.
    const bool isOne = next + 1 >= end_ || length(next + 1, joint) == 0;
    if (next == mark || words_[next].kind != Word::Kind::Quoted || !isOne) continue;
    // The quotation replaces the description: the new candidate holds the exact text and nothing
    // of the earlier target. The one extra point leaves the reading without the quotation cheaper
    // by itself.
    Candidate quoted = {next + 1, cost + 1, textSlot(words_[next].text, true)};
    found.push_back(std::move(quoted));
  }
}

/// "My question, but not his answer"
void Clause::addWithSpared(Candidates& found) const {
  static const int sparing = meaning("sparing part");
  for (size_t i = 0, count = found.size(); i < count; ++i) {
    // Marks between the passage and "but not" are passed, so it makes no difference whether
    // somebody wrote the comma.
    int next = found[i].end;
    while (next < end_ && words_[next].kind == Word::Kind::Break) ++next;
    const int length = this->length(next, sparing);
    if (length == 0 || next + length >= end_) continue;
    // What is spared is itself a full passage, so "but not his last answer" works as well. The
    // call goes to a later word than the one being looked at, which is why this recursion comes to
    // an end.
    for (const Candidate& kept : passages(next + length)) {
      // A copy is made before anything is added, since found[i] may move when the list grows. The
      // passage without the exception stays in the list, too.
      Candidate limited = found[i];
      limited.end = kept.end;
      limited.cost += kept.cost;
      limited.slot.target.spared = {kept.slot.target};
      found.push_back(std::move(limited));
    }
  }
}

/// "The one about the winter", where sentences are spoken of
bool Clause::isOneOfSentences(int at) const {
  static const int sentence = meaning("sentence"), passage = meaning("passage"), about = meaning("about"),
                   containing = meaning("containing"), after = meaning("after"), before = meaning("before");
  // "One" is a number and a pronoun as well. It needs a word behind it, and the check below wants
  // that word to begin a description.
  if (at + 1 >= end_ || !isAny(words_[at], {"one", "ones"})) return false;
  const bool isDescribed = std::ranges::any_of(std::initializer_list<int>{about, containing, after, before},
                                               [&](int meaning) { return length(at + 1, meaning) > 0; });
  const bool isQuoted =  // "the one ending with “checkout”"
      std::any_of(words_.begin() + at + 2, words_.begin() + std::min(at + 4, end_),
                  [](const Word& word) { return word.kind == Word::Kind::Quoted; });
  // A description alone isn't enough, because "the one after the break" could be a pause. Some
  // quotation close by, a word for sentences in the clause, or a sentence or another named target
  // from before must show what "one" stands for.
  return isDescribed && (isQuoted || has(sentence) || has(passage) ||
                         (subject_.target && (subject_.target->isSentence || hasNamed())));
}

/// What kind of passage it is: "sentence", "question", "answer", "bit", perhaps behind what it is about: "the
/// winter sentence".
void Clause::addNoun(const Passage& begun, Candidates& found) const {
  static const int sentence = meaning("sentence"), question = meaning("question"), answer = meaning("answer"),
                   utterance = meaning("utterance"), turn = meaning("turn"), passage = meaning("passage"),
                   filling = meaning("filling"), selection = meaning("selection"), limit = meaning("limit"),
                   advertisement = meaning("advertisement"), adPart = meaning("ad part"),
                   act = meaning("greeted"), about = meaning("about"), after = meaning("after"),
                   before = meaning("before");
  // The longest match wins, so a noun of two words isn't cut off after its first. "One" adds a
  // length of 1 where it stands for a sentence, and 0 otherwise.
  const auto nounAt = [&](int at) {
    return std::max({length(at, sentence), length(at, question), length(at, utterance), length(at, passage),
                     int(isOneOfSentences(at))});
  };
  // First way: the noun stands right here, perhaps after an owner or an ordinal. The other ways
  // below are for an ad or a greeting, and for a noun with a description before it; they are tried
  // even if this one has found something.
  if (const int length = nounAt(begun.next); length > 0 && begun.next + length <= end_) {
    Passage named = begun;
    const int noun = begun.next;
    named.next += length;
    Target& target = named.target;
    const bool isQuestion = this->length(noun, question) > 0 || this->length(noun, answer) > 0,
               isSentence = this->length(noun, sentence) > 0 || isOneOfSentences(noun);
    named.isSentence = isSentence;
    const bool isPlural = words_[named.next - 1].key.endsWith(u's');
    const bool isOwned = !target.speaker.isEmpty();
    target.isQuestion = isQuestion;
    // An answer is a turn although isQuestion was set for it just above. Both flags together tell
    // it from a question, which has isTurn false unless the noun also means a turn.
    target.isTurn = this->length(noun, turn) > 0 || this->length(noun, answer) > 0;
    target.isSentence = !target.isTurn;
    // A plain plural means all of them: "Bob's questions" sets isEvery. After "the last two" the
    // choice has been made already and stays.
    if (isPlural && !named.isChosen && (isQuestion || isSentence)) target.isEvery = true;
    // "The question" may be the only one. "The last bit" tells nothing, but "Bob's last bit" does.
    // "The closing sentences": nobody knows how many.
    const bool isOpen = isPlural && target.occurrence != 0 && target.sentences == 1 && !target.isEvery;
    // It tells whether the noun is enough without a tail. "The last sentence" is, as it is chosen.
    // "The last bit" isn't, because nobody owns it, but "Bob's last bit" is. If it comes out
    // false, addTails() adds nothing for the noun alone and waits for a speaker, a topic or a
    // place.
    const bool isClear = isOpen       ? false
                         : isQuestion ? true
                         : isSentence ? (named.isChosen || (isOwned && words_[noun].is("sentence"))) &&
                                            !target.isEvery  // "All of Bob's lines" are all he says.
                                      : isOwned && (named.isChosen || !isPlural);
    named.isChosen = isClear;
    // "Bob's bit" without an ordinal may be any of his turns, so it is let through at a higher
    // cost.
    if (isClear && !isSentence && !isQuestion && target.occurrence == 0) named.cost += 3;
    addTails(named, found);
  }
  // The ways below set the occurrence or a topic themselves and make no use of an ordinal, so a
  // passage such as "the last ..." ends here.
  if (begun.target.occurrence != 0) return;
  // "The ad", "her welcome", "the apology about the microphone", "the anecdote with the brick"
  const bool isNamed = !begun.target.speaker.isEmpty() ||
                       (begun.next > begin_ && isOneOf(words_[begun.next - 1], "the that his her no any"));
  // An ad is known by its word alone. A greeting or a thank-you needs an owner or an article
  // before it, because the same words are also used as verbs.
  const int ad = length(begun.next, advertisement),
            known = isNamed ? std::max(ad, length(begun.next, act)) : ad;
  // An unknown noun such as "anecdote" has no length as a meaning, but it still takes one word.
  const int next = begun.next + std::max(known, 1);
  const bool isDescribed = isNamed && next < end_ && length(next, about) > 0 &&
                           grammar_.isStrange(begun.next) && !isAny(words_[next], {"on", "when"});
  // A word with "'s" is an owner here: "the sponsor's spot" is left for the loop below, which
  // takes both words as the description.
  if (next <= end_ && ((known > 0 && !words_[next - 1].key.endsWith(u"'s")) || isDescribed)) {
    Passage told = begun;
    told.next = next;
    if (known > 0) told.kind = textOf(begun.next, next);
    told.isChosen = known > 0;
    // An ad is surer than a greeting or an unknown noun. The cost goes along into all the tails.
    told.cost += ad > 0 ? 1 : 2;
    if (ad > 0 && told.target.speaker == u"them") told.target.speaker.clear();  // "They left, cut their ad"
    told.target.text = told.kind;
    told.target.isSentence = told.target.isTopic = true;
    told.target.sentences = 0;
    addTails(told, found);
    // Behind something that was done before, "after that" only repeats the place of that edit. The
    // words are used up, and the target stays the greeting or the ad itself.
    const int beyond = next < end_ ? std::max(length(next, after), length(next, before)) : 0;
    if (known > 0 && subject_.isDone && beyond > 0 && next + beyond < end_ &&
        isOneOf(words_[next + beyond], "it that"))  // "End on “work”, no goodbye after that"
      found.push_back({next + beyond + 1, told.cost, {.target = told.target}});
    // At least one of the small words must stand between, so "the ad end" isn't read as "the ad at
    // the end".
    const int edge = skip(next, "at the very");
    if (known > 0 && edge > next && edge < end_ && isOneOf(words_[edge], "end start beginning")) {
      // The last one at the end and the first one at the start. It is put back to 0 afterwards,
      // since the same passage is used again for "the ad block" below.
      told.target.occurrence = words_[edge].is("end") ? -1 : 1;  // "The thank-you at the very end"
      found.push_back({edge + 1, told.cost, {.target = told.target}});
      told.target.occurrence = 0;
    }
    const bool isBreak = next < end_ && isAny(words_[next], {"break", "breaks", "slot"});
    // "The ad block" is the ad: the second noun is passed, and the target keeps the text of the
    // first. Without a second noun nothing is added here, as the tails were tried above.
    const int more = ad > 0 ? std::max(length(next, passage), int(isBreak)) : 0;  // "the ad block"
    told.next += more;
    if (more > 0 && told.next <= end_) addTails(told, found);
  }
  // Something that can be edited by itself, such as a noise, doesn't describe a passage. Swearing
  // is the exception in front of a singular noun, because "the swearing sentence" is one sentence,
  // while the plural is left to the thing.
  const auto isThing = [&](int at) {  // but "the swearing sentence"
    static const int profanity = meaning("profanity");
    const int thing = grammar_.subjectIn(at, at + 1).meaning;
    const int noun = length(at + 1, sentence);
    return thing >= 0 && !(thing == profanity && noun > 0 && !words_[at + 1].key.endsWith(u's'));
  };
  static const int word = meaning("word");
  if (length(begun.next, word) > 0) return;  // "The word greeting" is that word.
  // Third way: the description stands before its noun. The words are taken one by one until a noun
  // follows. In "the flower power ad" nothing follows "flower", then "ad" follows "power", and the
  // text is "flower power ad". With "the winter sentence" it is just "winter".
  for (int next = begun.next; next < std::min(end_, begun.next + kLongestAttribute); ++next) {
    static const QStringList judging = {"wrong", "right",  "other",   "best", "by", "long",
                                        "short", "either", "neither", "both", "one"};
    // A word that can't describe a topic ends the search and isn't skipped, because every longer
    // description would contain it, too.
    if (words_[next].kind != Word::Kind::Plain || ordinalAt(words_, next) || length(next, filling) > 0 ||
        length(next, limit) > 0 || length(next, after) > 0 || length(next, before) > 0 ||
        grammar_.namesSpeaker(next) || length(next, selection) > 0 || judging.contains(words_[next].key) ||
        isThing(next))
      return;
    // The word for an ad or a greeting stays in the text, since it tells what is looked for. A
    // mere "sentence" or "bit" is left out of it.
    const int ad = std::max(length(next + 1, advertisement),  // "the flower power ad", "the sponsor's spot"
                            length(next + 1, adPart));
    const int noun = std::max({length(next + 1, passage), ad, length(next + 1, act)});
    const bool isVague =
        next + 1 < end_ && words_[next + 1].key.endsWith(u"thing") && !words_[next + 1].is("thing");
    if (noun == 0 || next + 1 + noun > end_ || isVague) continue;  // "Weigh everything"
    Target target = begun.target;
    target.text = textOf(begun.next, next + 1 + std::max(ad, length(next + 1, act)));
    target.isSentence = target.isTopic = true;
    // One sentence for "sentence", and 0 for "bit" or "ad", where the number of sentences is open.
    // A count of two or more from the request is kept.
    if (begun.target.sentences < 2)  // but "both Flower Power sentences"
      target.sentences = length(next + 1, sentence) > 0 ? 1 : 0;
    target.isQuestion = length(next + 1, question) > 0;
    found.push_back(
        {next + 1 + noun, kFreeText + next - begun.next, {.text = target.text, .target = target}});
    // "The microphone line right after it"
    const int place = next + 1 + noun, beside = std::max(length(place, after), length(place, before));
    // "After it" is used up without changing the target, as the description has already told which
    // passage it is.
    if (beside > 0 && place + beside < end_ && isAny(words_[place + beside], {"it", "that"}))
      found.push_back({place + beside + 1, found.back().cost, found.back().slot});
  }
}

// What can stand behind "after", "before" or "until". The candidates come from several sources and
// may overlap; no choice is made here. A candidate with an empty slot stands for the selection.
void Clause::addPlaces(Candidates& found, int at) const {
  static const int selection = meaning("selection");
  if (at >= end_) return;
  // "It" can mean the selection only when something was done before and no target is known; with a
  // target it would mean that one.
  const bool isSelected = isAny(words_[at], {"it", "that"}) && subject_.isDone && !subject_.target;
  if (grammar_.hasSelection_ && at + 1 < end_ && words_[at].is("this") && words_[at + 1].is("one"))
    found.push_back({at + 2, 0, {}});
  const int marked = skip(at, "the");
  if (const int length = std::max(this->length(marked, selection), int(isSelected));
      grammar_.hasSelection_ && length > 0 && marked + length <= end_)  // "everything after this"
    found.push_back({marked + length, 0, {}});
  addTexts(found, at);
  std::ranges::copy(passages(at), std::back_inserter(found));
  addNumberedSentences(found, skip(at, "the"));
  addPlacesOfSpeakers(found, at);
}

// It goes through the speakers three times, for what they say, for their first or last word, and
// for where they begin. Since people may share a word with other readings, all three add to the
// list and none returns early after a match.
void Clause::addPlacesOfSpeakers(Candidates& found, int at) const {
  static const int begins = meaning("begins"), says = meaning("says"), greeted = meaning("greeted"),
                   word = meaning("word"), sentence = meaning("sentence");
  if (at >= end_) return;
  addDoings(found, at);
  Candidates speakers;
  addKnownSpeakers(speakers, at);
  for (const Candidate& speaker : speakers) {  // "until she says “checkout”", "before Ann says goodbye"
    const int said = speaker.end + length(speaker.end, says);
    // Without a verb for saying, or with nothing behind it, there is no text that could be the
    // place.
    if (said == speaker.end || said >= end_) continue;
    addTexts(found, said);
    if (const int act = length(said, greeted); act > 0 && said + act <= end_)
      found.push_back({said + act,
                       1,
                       {.target = {.kind = Target::Kind::Text,
                                   .text = textOf(said, said + act),
                                   .speaker = speaker.slot.text,
                                   .isSentence = true,
                                   .isTopic = true,
                                   .sentences = 0}}});
  }
  for (const Candidate& speaker : speakers) {  // "up to Bob's first word"
    const auto place = speaker.slot.isPossessive ? ordinalAt(words_, speaker.end) : std::nullopt;
    // Without an ordinal the noun is set to end_. Then any length would reach beyond the clause,
    // and the check below fails before it looks into place.
    const int noun = place ? speaker.end + place->length : end_;
    const int length = std::max(this->length(noun, word), this->length(noun, sentence));
    // Only "first" and "last" mark an edge of what somebody says. Both "word" and "sentence" lead
    // to the first or last turn of the speaker, and so does the target.
    if (length > 0 && noun + length <= end_ && std::abs(place->value) == 1)
      found.push_back({noun + length,
                       0,
                       {.target = {.kind = Target::Kind::Text,
                                   .speaker = speaker.slot.text,
                                   .occurrence = int(place->value),
                                   .isTurn = true}}});
  }
  for (const Candidate& speaker : speakers)  // "until Bob starts talking"
    if (const int length = this->length(speaker.end, begins); length > 0 && speaker.slot.isKnown) {
      // The verb for saying is used up if it is there, so "until Bob starts" and "until Bob starts
      // talking" give the same place, his first turn.
      const int end = speaker.end + length;
      found.push_back(
          {end + this->length(end, says),
           0,
           {.target = {
                .kind = Target::Kind::Text, .speaker = speaker.slot.text, .occurrence = 1, .isTurn = true}}});
    }
}

// This is only the gate: it looks at whether somebody here tells about something, and then has the
// clause read once, however many speakers fit. Without the gate any words behind a name would
// become a topic.
void Clause::addDoings(Candidates& found, int at) const {
  static const int says = meaning("says"), mention = meaning("mention"), about = meaning("about");
  if (at >= end_) return;
  Candidates speakers;
  addKnownSpeakers(speakers, at);
  const bool isOfTopic = std::ranges::any_of(speakers, [&](const Candidate& who) {
    const int verb = who.end < end_ ? std::max(length(who.end, says), length(who.end, mention)) : 0;
    const int next = skip(who.end + verb, "me him her us them");
    // A verb that isn't one of saying counts if it ends in "s" and the lexicon knows what is said
    // then, as with "thanks". It needs a word behind it, so "Bob thanks" at the end of a clause
    // isn't enough.
    const bool isAct =  // "... after Bob thanks her", "before she introduces him"
        verb == 0 && who.end + 1 < end_ && words_[who.end].key.endsWith(u's') &&
        !Lexicon::instance().saidOf(words_[who.end].key).isEmpty();
    if (isAct) return true;
    return verb > 0 && next < end_ &&
           (length(next, about) > 0 || isAny(words_[next - 1], {"about", "of"}) ||
            (words_[next].is("for") && words_[who.end].key.startsWith(u"ask")));
  });
  if (isOfTopic) addWhatSomebodyDoes(found, at);
}

/// "Bob explains the secret": the sentences in which he does
void Clause::addWhatSomebodyDoes(Candidates& found, int at) const {
  // The same word is given twice, as there is no noun before it: addTopics() finds the speaker
  // there by itself and takes what follows as the topic.
  addTopics({.next = at, .target = {.kind = Target::Kind::Text, .isSentence = true, .sentences = 0}}, at,
            found);
}

void Clause::addHappenings(Candidates& found, int at) const {
  if (at >= end_ || !isAny(words_[at], {"the", "my", "his", "her", "our"}) || !grammar_.statementAt(at))
    return;
  Candidates speakers;
  addKnownSpeakers(speakers, at);
  // With a known speaker this is left to addDoings(), which asks for more before it takes the
  // words as a topic.
  if (speakers.empty()) addWhatSomebodyDoes(found, at);
}

/// "The one before it"
bool Clause::meansNamed(int at) const {
  // A target from the last turn isn't enough, unless hasNamed() says otherwise. "That one" isn't
  // meant either, because its noun is described by what follows.
  return (hasNamed() || (subject_.target && !subject_.isOfLastTurn)) &&
         isAny(words_[at], {"it", "that", "this"}) && (at + 1 == end_ || !words_[at + 1].is("one"));
}

/// Behind the noun: who says it, what it is about, beside what it stands.
void Clause::addTails(const Passage& named, Candidates& found) const {
  static const int about = meaning("about"), containing = meaning("containing"), says = meaning("says"),
                   byPerson = meaning("by person"), after = meaning("after"), before = meaning("before"),
                   inIt = meaning("in it");
  const int next = named.next;
  // Only a noun that is clear by itself becomes a candidate without a tail. All others need one of
  // the steps below, and if none fits, nothing comes of them.
  if (named.isChosen) found.push_back({next, named.cost, {.target = named.target}});
  if (next >= end_) return;
  if (const int length = this->length(next, inIt); length > 0 && next + length <= end_ && named.isChosen)
    found.push_back({next + length, named.cost, {.target = named.target}});
  // A speaker is looked for only while none is set. The tails are then read once more behind him,
  // so "the last thing Ann says about the code" gets its topic as well. Each round starts at a
  // later word, so it comes to an end.
  if (named.target.speaker.isEmpty()) {  // "the last thing that Ann says", "the last two lines of Bob"
    const int clause = next + int(words_[next].is("that"));
    const int by = clause + length(clause, byPerson);
    Candidates speakers;
    if (by < end_ && words_[by].kind == Word::Kind::Plain) addKnownSpeakers(speakers, by);
    if (by < end_ && words_[by].is("i"))
      speakers.push_back({by + 1, 0, {.text = grammar_.userName(), .isKnown = true}});
    for (const Candidate& speaker : speakers) {
      const int verb = length(speaker.end, says);
      // "That thing he said about patience" tells enough, "the last thing he said" doesn't.
      const bool isAboutTopic = length(speaker.end + verb, about) > 0;
      // Three cases are passed over: somebody unknown without a topic, a name with neither "by"
      // nor a verb, as in "the sentence Bob", and a verb that runs beyond the clause.
      if ((!speaker.slot.isKnown && !isAboutTopic) || (by == clause && verb == 0) ||
          speaker.end + verb > end_)
        continue;
      Passage said = named;
      said.isChosen &= speaker.slot.isKnown;
      said.next = verb > 0 ? skip(speaker.end + verb, "me him her us them") : speaker.end;
      // Whom somebody speaks to isn't the speaker and isn't part of the topic, so one name behind
      // the verb is skipped like the pronouns before.
      if (said.next < end_ && verb > 0 && grammar_.namesSpeaker(said.next)) ++said.next;  // "Ann asked Bob"
      said.target.speaker = speaker.slot.text;
      const bool isOne = speaker.slot.isKnown && !speaker.slot.text.isEmpty() && said.target.occurrence != 0;
      // "The last thing" wasn't clear, but with a known speaker and its occurrence of -1 "the last
      // thing Ann says" is. All the questions of somebody are clear, too.
      said.isChosen |= isOne || (said.target.isEvery && said.target.isQuestion);
      addTails(said, found);
    }
  }
  // The target for a passage that is told by its topic. It looks for sentences and no longer for a
  // turn, and for "bit" or "part" it leaves open how many there are.
  Target bare = named.target;
  if (bare.isTurn) bare.isQuestion = false;  // "Bob's answer about the scale" is no question.
  bare.isTurn = false;
  bare.isSentence = true;
  if (!named.isSentence && !named.target.isQuestion) bare.sentences = 0;
  const bool isAnswer = named.target.isTurn && named.target.isQuestion;
  if (isAnswer && words_[next].is("for")) {  // "The answer for beginners" follows that question.
    Candidates questions;
    const Target asked = {.kind = Target::Kind::Text, .isSentence = true, .isQuestion = true};
    addTopics({.next = next, .cost = named.cost, .target = asked}, next + 1, questions);
    for (const Candidate& question : questions) {
      Target answer = named.target;
      // The topic belongs to the question, and the answer is what comes after it: near holds the
      // question, and the side of 1 puts the answer behind. Other tails aren't tried then, or "for
      // beginners" would be looked for in the answer.
      answer.near = {question.slot.target};
      answer.beside = 1;
      found.push_back({question.end, question.cost, {.target = answer}});
    }
    return;
  }
  const Passage described = {
      .next = next, .cost = named.cost + (named.isSentence ? 0 : 2), .target = bare, .kind = named.kind};
  // "The question for beginners", "the ad for Flower Power"
  const bool isForWhom = ((named.target.isQuestion || !named.kind.isEmpty()) && words_[next].is("for")) ||
                         (words_[next].is("of") && named.target.speaker.isEmpty());
  // A word in "ing" behind the noun tells what is done in the sentence. The words in the list end
  // the same way without telling that, or they begin a judgement, as in "sounding".
  const bool isTelling =  // "The sentence announcing the topic"
      words_[next].key.endsWith(u"ing") && next + 1 < end_ && named.target.speaker.isEmpty() &&
      !isOneOf(words_[next], "being sounding going missing having getting coming making following during");
  // "For" and "of" are passed here, because addTopics() passes only the words for a topic or a
  // content. The word in "ing" is part of the topic and stays.
  if (length(next, about) > 0 || length(next, containing) > 0 || isForWhom || isTelling)
    addTopics(described, next + isForWhom, found);
  // A clear noun keeps edge at next, so this is for the unclear ones. More than one small word
  // must be passed, and behind "end" something must go on that tells the passage; "at the end"
  // itself isn't kept.
  const int edge = named.isChosen ? next : skip(next, "at near the very");
  if (edge > next + 1 && edge + 1 < end_ && isOneOf(words_[edge], "end start beginning") &&
      isOneOf(words_[edge + 1], "where when about with in that")) {
    Passage placed = named;  // "That bit at the end where Ann thanks them"
    placed.next = edge + 1;
    addTails(placed, found);
  }
  // An ordinal has already told which one it is. A time or a neighbour behind it would be a second
  // answer to the same question, so the steps below don't see such passages.
  if (named.target.occurrence != 0) return;
  // "The sentence at 0:35", "... that starts at 0:35"
  const int telling = skip(next, "that which starts begins starting beginning is comes said");
  // The word before the time is required: moment stays at telling without it, and a bare number
  // behind the noun isn't read as a clock.
  const int moment = skip(telling, "at around near");
  if (const auto clock = moment > telling ? clockAt(words_, moment) : std::nullopt;
      clock && moment + clock->length <= end_ && named.target.speaker.isEmpty()) {
    const Target there = {
        .kind = Target::Kind::Time, .startMs = qint64(clock->value), .endMs = qint64(clock->value)};
    found.push_back({skip(moment + clock->length, "mark"),
                     named.cost,
                     {.target = {.kind = Target::Kind::Text, .isSentence = true, .near = {there}}}});
  }
  // For a turn of one speaker the place goes into near and the speaker stays, so the search is for
  // what Ann says on that side of the place.
  if (named.target.isTurn && !named.target.speaker.isEmpty() && !named.target.isEvery)
    for (const int side : {after, before}) {  // "Ann's part after “a damn brick”"
      Candidates places;
      if (const int length = this->length(next, side); length > 0) addPlaces(places, next + length);
      for (const Candidate& place : places) {
        Target beside = named.target;
        beside.near = {place.slot.target};
        beside.beside = side == after ? 1 : -1;
        found.push_back({place.end, named.cost + place.cost, {.target = beside}});
      }
    }
  if (!named.isSentence && !named.target.isQuestion) return;
  // "The sentence after “Buy a scale”", but nobody knows how many "the sentences after ..." are, or whether
  // the one there is Bob's.
  const int count = named.target.isEvery ? named.target.sentences : 1;
  const bool isOpen = !named.target.speaker.isEmpty() ||
                      (named.isSentence && count < 2 && words_[next - 1].key.endsWith(u's'));
  // "Cut that sentence after “twice a day”" may mean the rest of it.
  const bool isPointed = next > begin_ + 1 && isAny(words_[next - 2], {"that", "this"});
  for (const int side : {after, before}) {
    const int length = this->length(next, side);
    if (isOpen || isPointed || length == 0 || next + length >= end_) continue;
    Candidates places;
    // "It" and "that" are taken from the subject at no cost, and then no other place is looked for
    // at this word.
    if (meansNamed(next + length)) {
      places = {{next + length + 1, 0, {.target = *subject_.target}}};
    } else {
      addPlaces(places, next + length);
    }
    for (const Candidate& place : places)
      found.push_back({place.end,
                       place.cost,
                       {.target = sentenceBeside(place.slot.target, side == after ? 1 : -1, count)}});
  }
  // "The sentence welcome to kitchen radio", but not "the sentence before it", "the answer to the question"
  static const int except = meaning("except");
  // What is left behind the noun may be the sentence itself. These words begin another kind of
  // tail or a statement about the sentence, as in "the sentence sounds odd", and must not be
  // looked for as its text.
  if (length(next, after) > 0 || length(next, before) > 0 || length(next, except) > 0 ||
      length(next, about) > 0 ||
      isOneOf(words_[next],
              "to where when which who is are was were isn't should must can may could shall has have needs "
              "need would will don't doesn't aren't can't comes come goes sounds feels seems gets takes runs "
              "drags lasts belongs appears works makes"))
    return;
  Candidates texts;
  addTexts(texts, next + int(words_[next].text == u":"));
  for (Candidate& text : texts) {
    // The words are only a part by which it is found; the flag makes the whole sentence meant.
    text.slot.target.isSentence = true;
    text.slot.target.isEvery |= bare.isEvery;
    // The noun before it announces a text, so the guess costs 2 less than the same words alone,
    // but not less than 0.
    text.cost = std::max(0, text.cost - 2);
    found.push_back(std::move(text));
  }
}

/// "... about the microphone", "... where Ann thanks them", "... with Lisbon in it"
void Clause::addTopics(Passage passage, int at, Candidates& found) const {
  static const int about = meaning("about"), containing = meaning("containing"), limit = meaning("limit"),
                   says = meaning("says"), mention = meaning("mention"), joint = meaning("joint"),
                   inIt = meaning("in it"), begins = meaning("begins"), after = meaning("after"),
                   before = meaning("before"), passageNoun = meaning("passage"),
                   advertisement = meaning("advertisement");
  // Without a word such as "about" begin stays at at, and the words there are the topic
  // themselves, as for "introducing the guest".
  int begin = at + std::max(length(at, about), length(at, containing));
  // "... starting with Basically", "... with the word scale in it": these very words
  const bool isExact =
      std::any_of(words_.begin() + at, words_.begin() + std::min(begin, end_), [](const Word& word) {
        // Only the words that lead to the topic are looked at, up to begin, and not the topic
        // itself. If nothing was passed the range is empty.
        return isAny(word, {"starting", "starts", "beginning", "begins", "ending", "ends", "word", "words",
                            "phrase", "goes", "reads", "runs"});
      });
  const auto add = [&](int end, int cost, const Target& target) {
    found.push_back({end, cost, {.text = target.text, .target = target}});
    if (const int length = this->length(end, inIt); length > 0 && end + length <= end_)
      found.push_back({end + length, cost, {.text = target.text, .target = target}});
  };
  const std::optional<Target>& named = subject_.told ? subject_.told : subject_.target;
  if (begin > at && begin < end_ && !isExact && named && named->isTopic && !subject_.isOfLastTurn &&
      isAny(words_[begin], {"it", "that", "them", "this"})) {
    // The pronoun gets the topic that was named before, and the search ends here. Otherwise "them"
    // would be looked for as a text.
    add(begin + 1, passage.cost, *named);  // "We lost the sponsor. Cut all about them."
    return;
  }
  if (begin < end_ && !words_[begin].is("the")) {
    Candidates speakers;
    addKnownSpeakers(speakers, begin);
    // These words can do the telling, but they name no one. Their slot isn't known, so the speaker
    // of the passage isn't changed by them.
    if (isAny(words_[begin], {"i", "we", "it", "somebody", "someone", "people"}))
      speakers.push_back({begin + 1, 0, {}});
    for (const Candidate& who : speakers) {
      if (who.end >= end_) continue;
      const int verb = std::max(length(who.end, says), length(who.end, mention));
      if (who.slot.isKnown) passage.target.speaker = who.slot.text;
      const bool ends = isAny(words_[who.end], {"stop", "stops", "finish", "finishes"});  // no part of it
      // "Where Bob starts" is his first turn. It is added beside the other readings and the loop
      // goes on, because "where Bob starts the story" may be about the story.
      if (const int start = length(who.end, begins);
          start > 0 && who.slot.isKnown && !ends) {  // "where Bob starts"
        Target first = {
            .kind = Target::Kind::Text, .speaker = who.slot.text, .occurrence = 1, .isTurn = true};
        const int end = who.end + start;
        add(end + length(end, says), 1, first);
      }
      // From here on the topic begins behind the speaker. With a verb of saying it is passed as
      // well; any other verb stays, so "where Ann thanks them" is searched by "thanks them".
      begin = skip(who.end + verb, "me him her us them");  // "where I ask him ..."
      // "The thing" is passed only if a word for the topic follows. In "where he says the thing"
      // the words stay where they are.
      const int noun = skip(begin, "the this something thing things stuff bit");
      if (length(noun, about) > 0) begin = noun;  // "where he says the thing about the scale"
      const bool isAskedFor =  // "where she asks for a tip", "where they speak of the winter"
          begin < end_ && ((words_[begin].is("for") && words_[who.end].key.startsWith(u"ask")) ||
                           (words_[begin].is("of") && verb > 0));
      const bool isSpokenOf = isAny(words_[begin - 1], {"of", "about"});
      const int topic = isAskedFor ? 1 : length(begin, about);
      begin += topic;
      // Without a verb of saying, or with "about", the words behind are a topic, and the loop at
      // the end of this method takes them from begin. Otherwise they are what was said word for
      // word, and they are handled here.
      if (verb == 0 || topic > 0 || isSpokenOf) continue;
      // "... where Bob says patience": these very words
      Candidates texts;
      addTexts(texts, begin);
      addPunctuated(texts, begin);
      for (const Candidate& text : texts) {
        Target exact = text.slot.target;
        exact.speaker = passage.target.speaker;
        // For "where Bob says uh" the sound alone is meant. With a noun, as in "the sentence where
        // Bob says uh", the whole sentence is.
        const bool isWord = passage.isWhere && (kFillers.contains(exact.text, Qt::CaseInsensitive) ||
                                                kSwearWords.contains(exact.text, Qt::CaseInsensitive));
        exact.isSentence = !isWord;
        exact.isThing &= !isWord;
        exact.isEvery |= passage.target.isEvery;
        add(text.end, std::max(0, text.cost - 2 + passage.cost), exact);
      }
      return;
    }
  }
  // begin may be end_ by now, so the last word of the clause is looked at in that case.
  if (isAny(words_[std::min(begin, end_ - 1)], {"nobody", "nothing"})) return;  // "where nobody talks"
  int cost = kFreeText - 2 + passage.cost;
  // Nobody knows where the topic ends, so it grows by one word at a time and every possible end
  // becomes a candidate: "the winter" and "the winter in Lisbon" are both tried. A return means
  // that no longer topic makes sense either.
  for (int next = begin; next < std::min(end_, begin + kLongestText); ++next) {
    const bool isQuoted = words_[next].kind == Word::Kind::Quoted && next == begin;
    // A quotation counts only as the first word, where it is the whole topic. A mark, a quotation
    // further on or a word that limits the request ends it.
    if ((words_[next].kind != Word::Kind::Plain && !isQuoted) || length(next, limit) > 0) return;
    if (words_[next].is("twice")) return;  // "where he says I twice" is about no sentence.
    if (next > begin && next + 1 < end_ && words_[next].is("and") && words_[next + 1].is("also")) return;
    // Where another clause may begin, a reason is given or something new starts, the topic is
    // over. The first word is let through, or there would be no topic at all.
    if (next > begin &&
        (grammar_.boundaries_[size_t(next)] || grammar_.givesReason(next) || grammar_.beginsAnew(next)))
      return;
    static const int unpleasant = meaning("unpleasant");  // "The moment where he laughs | bothers me"
    // One unpleasant word may belong to the topic, as in "about the annoying noise". A match of
    // two words or more, such as "bothers me", is a judgement on the passage.
    if (next > begin && length(next, unpleasant) > 1) return;
    static const int stays = meaning("stays");
    if (next > begin && length(next, stays) > 0) return;  // "the one with the brick | can stay"
    const bool isOfAd =  // One part tells it better than two: "where Ann reads | the ad"
        next > begin && length(next + int(words_[next].is("the")), advertisement) > 0;
    // The cost adds up and isn't taken back, so all longer topics pay for a joint inside. They
    // remain possible, as "the brick and the scale" may be one topic.
    cost += (isOfAd ? 0 : kFreeWord) + (next > begin && length(next, joint) > 0 ? kBeyondBoundary : 0);
    // "... about the brick and | the one with the microphone"
    const bool isOther =
        next > begin && length(next - 1, joint) > 0 && isAny(words_[next], {"the", "my", "his", "what"});
    // "... about the brick | is all noise", but "where the brick is heavy"
    const bool isPredicate = next > begin && isAny(words_[at], {"about", "on", "with", "for", "of"}) &&
                             isOneOf(words_[next], "is are was were comes should must needs");
    // "... about the winter | behind the one about the brick"
    const bool isPlace =
        next > begin && next + 2 < end_ && std::max(length(next, after), length(next, before)) == 1 &&
        words_[next + 1].is("the") && (words_[next + 2].is("one") || length(next + 2, passageNoun) > 0);
    // Twice the price of a joint: the words most likely begin another passage, a statement or a
    // place, but the reading isn't ruled out.
    cost += isOther || isPredicate || isPlace ? 2 * kBeyondBoundary : 0;
    // A topic doesn't end with such a word. The cost above has been added all the same, so the
    // next end is dearer by this word.
    if (QStringList({"the", "a", "an", "of", "and", "or", "my"}).contains(words_[next].key)) continue;
    Target topic = passage.target;
    topic.text = isQuoted ? words_[next].text : textOf(begin, next + 1);
    // The noun helps the search: "the ad for Flower Power" looks for "ad Flower Power" and not for
    // the name alone.
    if (!passage.kind.isEmpty() && !isQuoted) topic.text.prepend(passage.kind + u' ');
    topic.isQuoted = isQuoted;
    // A topic may be told in other words, so it must not be set for a quotation or after "the word
    // ...", where the text itself has to be there.
    topic.isTopic = !isQuoted && !isExact;
    add(next + 1, isQuoted ? passage.cost : cost, topic);
    if (isQuoted) return;
  }
}

/// "... says sorry, the microphone slipped": to the end, with the marks that somebody wrote
void Clause::addPunctuated(Candidates& found, int at) const {
  static const int limit = meaning("limit");
  // Marks at the end of the clause aren't part of what was said, so they are taken off before the
  // text is measured.
  int end = end_;
  while (end > at && words_[end - 1].kind == Word::Kind::Break) --end;
  bool isMarked = false;
  for (int next = at; next < end; ++next) {
    if (words_[next].kind == Word::Kind::Quoted || length(next, limit) > 0) return;
    isMarked |= words_[next].kind == Word::Kind::Break;
  }
  // It takes just those texts that have a mark inside. Marks count as words here: "sorry, the
  // microphone slipped" has five, so it costs kFreeText and five times kFreeWord.
  if (isMarked && end - at <= kLongestText && !grammar_.holdsUnsaid(at, end))
    found.push_back({end, kFreeText + kFreeWord * (end - at), textSlot(textOf(at, end), false)});
}

/// "The first and the last sentence", "sentence 2", "the sentence before the last"
void Clause::addNumberedSentences(Candidates& found, int at) const {
  if (at >= end_) return;  // "Cut from the"
  static const int sentence = meaning("sentence"), joint = meaning("joint"), aroundIt = meaning("around it");
  const auto add = [&](int next, int cost, int occurrence) {
    if (next <= end_)
      found.push_back(
          {next,
           cost,
           {.target = {.kind = Target::Kind::Text, .occurrence = occurrence, .isSentence = true}}});
  };
  if (const auto place = ordinalAt(words_, at)) {
    const int next = at + place->length;
    const auto sharesNoun = [&] {
      // It reads on beyond the clause, up to the end of all words, because "the first | and the
      // last sentence" may be split before the joint. The noun is then shared by both ordinals.
      int behind = next + length(next, joint);
      if (behind == next || behind >= words_.size()) return false;
      while (behind + 1 < words_.size() && isAny(words_[behind], {"the", "very"})) ++behind;
      const auto other = ordinalAt(words_, behind);
      return other && length(behind + other->length, sentence) > 0;
    };
    bool isOfSentence = has(sentence) || (subject_.target && subject_.target->isSentence);
    // After an edit, the clauses before this one may have named the sentences, so the search goes
    // from the first word up to begin_.
    for (int before = 0; subject_.isDone && before < begin_;
         ++before)  // "Swap the first two sentences, | ..."
      isOfSentence |= length(before, sentence) > 0;
    // "The first two" has a count and belongs to choose(). "One" is excepted, as "the first one"
    // means a single sentence.
    const bool isCounted = next < end_ && !words_[next].is("one") && numberAt(words_, next);
    // At the end of the clause the noun may be shared with what follows. In front of other words
    // it must have been named before, and if it stands right here, addNoun() takes care of it.
    if (next == end_ ? isOfSentence || sharesNoun()
                     : isOfSentence && !isCounted && length(next, sentence) == 0)
      add(next + int(next < end_ && words_[next].is("one")), 1, int(place->value));
    // Words that begin with an ordinal aren't read in the other ways below, whether or not
    // something was added.
    return;
  }
  // "Sentences 2 and | 3"
  if (const auto number = numberAt(words_, at); number && at == begin_ && at + number->length == end_ &&
                                                subject_.target && subject_.target->isSentence &&
                                                subject_.target->occurrence != 0 && !subject_.isOfLastTurn)
    add(end_, 0, int(number->value));
  const bool isPrevious = words_[at].is("previous");
  // "Next" counts from the sentence that was named before, so there must be one; the side is -1
  // for "previous" and 1 for the others.
  if (hasNamed() && (isPrevious || words_[at].is("next") || words_[at].is("following")))
    if (const int length = this->length(at + 1, sentence); length > 0 && at + 1 + length <= end_)
      found.push_back(
          {at + 1 + length, 0, {.target = sentenceBeside(*subject_.target, isPrevious ? -1 : 1)}});
  const int noun = length(at, sentence), next = at + noun;
  if (noun == 0 || next >= end_) return;
  addSentencesByNumber(found, skip(next, "number numbers no"));
  const int last = words_[next].is("before") ? skip(next + 1, "the") : end_;
  // Without "before", last is end_ and the check fails. "The sentence before the last" becomes the
  // occurrence -2, counted from the end.
  if (last < end_ && words_[last].is("last")) {
    const int one = last + 1;
    add(one + int(one < end_ && (words_[one].is("one") || words_[one].is("sentence"))), 0, -2);
  }
  if (const int length = this->length(next, aroundIt);
      length > 0 && next + length <= end_ && subject_.target && subject_.target->kind == Target::Kind::Text) {
    Target around = *subject_.target;
    around.isSentence = true;
    found.push_back({next + length, 0, {.target = around}});
  }
}

/// "The last two words of the first sentence", "the first word here"
void Clause::addCountedWords(Candidates& found, int at) const {
  const auto place = at < end_ ? ordinalAt(words_, at) : std::nullopt;
  if (!place) return;
  int noun = at + place->length;
  // As in choose(), a count is read only behind "first" or "last". "The second two words" finds no
  // noun at this place and is given up.
  const auto count = std::abs(place->value) == 1 ? numberAt(words_, noun) : std::nullopt;
  if (count) noun += count->length;
  if (noun >= end_ || !isAny(words_[noun], {"word", "words"}) || (count && count->value < 1)) return;
  // "The last two words of the first sentence" becomes occurrence -1 and words 2, with the first
  // sentence in near. Without a count it is one word.
  const auto add = [&](int next, int cost, const Target& part) {
    found.push_back({next,
                     cost,
                     {.target = {.kind = Target::Kind::Text,
                                 .occurrence = int(place->value),
                                 .words = count ? int(count->value) : 1,
                                 .near = {part}}}});
  };
  const int next = noun + 1;
  const bool isIn = next + 1 < end_ && isAny(words_[next], {"of", "in", "from", "off"});
  const int part = next + int(isIn);
  // "This" must be the end of the words, or it would begin a noun as in "this sentence". An empty
  // target in near stands for the selection, as in addPlaces().
  if (grammar_.hasSelection_ && part < end_ && isAny(words_[part], {"this", "here", "it", "that"}) &&
      (part + 1 == end_ || words_[part + 1].kind == Word::Kind::Break))
    add(part + 1, 0, {});
  if (!isIn) return;
  // Words can be counted off from one passage only. With every sentence meant, it would be open
  // from which one they come.
  for (const Candidate& passage : passages(part))
    if ((passage.slot.target.isSentence || passage.slot.target.isTurn) && !passage.slot.target.isEvery)
      add(passage.end, passage.cost, passage.slot.target);
  if (words_[part].kind == Word::Kind::Quoted) add(part + 1, 0, textSlot(words_[part].text, true).target);
}

/// "Sentence | 2", "sentences | 2, 3 and 7", "sentences | 2 to 4"
void Clause::addSentencesByNumber(Candidates& found, int at) const {
  static const int until = meaning("until");
  // The plural lets "2 to 4" be a range. Behind the singular, "sentence 2 to ..." may say where
  // that sentence goes, so the second number is left alone.
  const bool areMany = words_[at - 1].key.endsWith(u's');
  QList<Target> sentences;
  // joint holds where the last number ended. If no comma and no "and" was passed since, next is
  // still there and the loop is over; -1 lets the first round in.
  for (int next = at, joint = -1; joint != next && next < end_;) {
    const auto number = numberAt(words_, next);
    // Something that isn't a whole number from 1 on ends the list. What was added for the numbers
    // before it stays.
    if (!number || number->value < 1 || number->value != std::floor(number->value)) return;
    next += number->length;
    Target sentence = {.kind = Target::Kind::Text, .occurrence = int(number->value), .isSentence = true};
    const int to = areMany && next < end_ ? length(next, until) : 0;
    if (const auto last = to > 0 ? numberAt(words_, next + to) : std::nullopt;
        last && last->value > number->value) {
      // Both ends are counted: "2 to 4" starts at 2 and has three sentences.
      sentence.sentences = int(last->value - number->value) + 1;
      next += to + last->length;
    }
    if (next > end_) return;
    sentences << sentence;
    const bool isOne = sentences.size() == 1;
    // Every beginning of the list is a candidate: "2, 3 and 7" gives 2 alone, then 2 and 3, then
    // all three. So the rest can still be read otherwise if the longer list doesn't fit.
    found.push_back(
        {next, 0, {.target = isOne ? sentence : Target{.kind = Target::Kind::Several, .ends = sentences}}});
    joint = next;
    while (next < end_ && (words_[next].text == u"," || words_[next].is("and"))) ++next;
  }
}

/// `“for today” at the end`: the last one, as `the “um” at the start` is the first
void Clause::addAtEnd(Candidates& found, Candidate text) const {
  const int edge = skip(text.end, "at near towards right the very");
  // At least one small word must be passed, so "“today” end" isn't enough. An occurrence that is
  // known already isn't overwritten.
  if (edge == text.end || edge >= end_ || text.slot.target.occurrence != 0 ||
      !isAny(words_[edge], {"end", "start", "beginning"}))
    return;
  text.end = edge + 1;
  // The place may as well be where the text shall go, so this reading costs one more than the text
  // without it.
  ++text.cost;  // "Put “hello” at the end"
  text.slot.target.occurrence = words_[edge].is("end") ? -1 : 1;
  found.push_back(std::move(text));
}

/// `“you know” in the winter sentence`, `the uh before “the secret”`, `the “Buy a scale” line`
void Clause::addWithPlace(Candidates& found, size_t known) const {
  static const int inThere = meaning("in there"), sentence = meaning("sentence"),
                   question = meaning("question"), after = meaning("after"), before = meaning("before");
  constexpr int kVague = 3, kMostWords = 4;
  // It extends only what was added from known on, and not its own results, since the count is
  // taken before. The text is copied, because the list grows while it is in use.
  for (size_t i = known, count = found.size(); i < count; ++i) {
    const Candidate text = found[i];
    const int next = text.end;
    const bool isQuoted = text.slot.target.isQuoted;
    static const QStringList whole = {QStringLiteral("everything"), QStringLiteral("all")};
    // Loose words are extended only up to a cost of kFreeText + 4, as a long guess with a place
    // behind it would be a guess twice. "Everything" is no text to be found at some place.
    if (next >= end_ || text.slot.target.isSentence ||
        (!isQuoted && (text.cost > kFreeText + kMostWords || whole.contains(text.slot.target.text))))
      continue;
    // A place sets near and the side. Without a place the side is a mere flag: 0 leaves the text
    // as it is and uses up "in there", anything else means the whole sentence with the text.
    const auto add = [&](int end, const Target* place, int side) {
      if (end > end_) return;
      found.push_back(text);
      found.back().end = end;
      // Quoted texts, fillers and swear words are surely looked for as words. Others may be
      // things, so a place behind them makes the reading dearer.
      const bool isClear = isQuoted || kFillers.contains(text.slot.text, Qt::CaseInsensitive) ||
                           kSwearWords.contains(text.slot.text, Qt::CaseInsensitive);
      if (!isClear) found.back().cost += kVague;
      Target& target = found.back().slot.target;
      target.isSentence = place == nullptr && side != 0;
      if (place != nullptr) {
        target.isThing = false;
        target.near = {*place};
        target.beside = side;
      }
    };
    // The name must be known and not possessive: with "from Ann's" something of hers is still to
    // follow.
    if (isQuoted && text.slot.target.speaker.isEmpty() && next + 1 < end_ &&
        isAny(words_[next], {"from", "by"})) {  // `every "today" from Ann`
      Candidates speakers;
      addKnownSpeakers(speakers, next + 1);
      for (const Candidate& speaker : speakers) {
        if (!speaker.slot.isKnown || speaker.slot.isPossessive || speaker.slot.text.isEmpty()) continue;
        found.push_back(text);
        found.back().end = speaker.end;
        found.back().slot.target.speaker = speaker.slot.text;
      }
    }
    if (isQuoted) {
      addAtEnd(found, text);
      if (const int length = this->length(next, inThere)) add(next + length, nullptr, 0);
      if (const int length = std::max(this->length(next, sentence), this->length(next, question)))
        add(next + length, nullptr, 1);
    }
    const bool isSetOff =  // "the word “wait”, in Bob's part"
        isQuoted && words_[next].text == u"," && next + 1 < end_ && isOneOf(words_[next + 1], "in from");
    const int in = skip(next + int(isSetOff), "out at the start beginning end");
    if (in + 1 < end_ && isAny(words_[in], {"in", "from", "of", "off"})) {
      // A turn is long, so it is taken only if an edge was named or a comma sets it off, as both
      // move in beyond next. For a sentence "in" is enough.
      for (const Candidate& place : passages(in + 1))
        if (place.slot.target.isSentence || (place.slot.target.isTurn && in > next))
          add(place.end, &place.slot.target, 0);  // "the uh at the start of Bob's second answer"
      // A quotation behind "in" is the sentence around the text, and so isSentence is set on the
      // place. It isn't taken where the grammar sees a repetition.
      if (words_[in + 1].kind == Word::Kind::Quoted &&
          grammar_.repeatAt(in + 1).length == 0) {  // "Take “long” out of “a long winter”"
        Target around = textSlot(words_[in + 1].text, true).target;
        around.isSentence = true;
        add(in + 2, &around, 0);
      }
      Candidates holding;  // "Erase long in long winter"
      if (!isQuoted) addPlainTexts(holding, in + 1);
      for (const Candidate& around : holding) {
        // Without quotation marks the longer text must hold the shorter one as whole words: "long
        // in long winter" fits, "long in winter" doesn't. That takes the place of the extra cost
        // in add().
        if (!holdsMore(around.slot.text, text.slot.text)) continue;
        Target place = around.slot.target;
        place.isSentence = true;
        place.isThing = false;
        found.push_back(text);
        found.back().end = around.end;
        found.back().slot.target.isThing = false;
        found.back().slot.target.near = {place};
      }
    }
    for (const int side : {before, after}) {
      const int length = this->length(next, side);
      // A word like these may also begin a reason, and then it names no place for the text.
      if (length == 0 || next + length >= end_ || grammar_.givesReason(next)) continue;
      Candidates places;
      if (meansNamed(next + length)) places = {{next + length + 1, 0, {.target = *subject_.target}}};
      addPlainTexts(places, next + length);
      // The side is that of the text as seen from the place: "the uh before “the secret”" gives
      // -1, and "after" gives 1.
      for (const Candidate& place : places) add(place.end, &place.slot.target, side == after ? 1 : -1);
    }
  }
}
