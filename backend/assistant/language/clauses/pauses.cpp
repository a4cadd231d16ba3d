// How a request tells which pauses it means: by their length, and one of them by what stands beside it.

#include <cmath>

#include "backend/assistant/language/clauses/clause.h"
#include "backend/assistant/language/clauses/other_senses.h"

namespace {

/// The pause beside some place
Target pauseBeside(Target place, int side) {
  // Here the place only says where the pause lies, so it must not count as the thing meant. That
  // is why it is taken by value and changed before it moves into `near`.
  place.isThing = false;
  // Side 1 is the pause behind the place and -1 the one before it. Callers turn "after" into 1 and
  // "before" into -1.
  return {.kind = Target::Kind::Text, .near = {std::move(place)}, .beside = side};
}

/// Before the first word, or behind the last one
Target pauseAtEdge(bool isEnd) {
  // Occurrence counts from the front when positive and from the back when negative. So 1 goes with
  // side -1 (before the first) and -1 with side 1 (behind the last); swapping only one of the two
  // would give a pause inside the recording.
  return pauseBeside({.kind = Target::Kind::Text, .occurrence = isEnd ? -1 : 1, .isSentence = true},
                     isEnd ? 1 : -1);
}

}  // namespace

// Collects readings of a lower limit on length. Each candidate holds the word behind the reading,
// its cost and the limit in milliseconds. Several can be found at one word, since the blocks below
// don't exclude each other.
void Clause::addLonger(Candidates& found, int at) const {
  static const int over = meaning("over"), under = meaning("shorter than"), orMore = meaning("or more"),
                   keep = meaning("keep"), except = meaning("except"), untouched = meaning("untouched");
  // Reads one length from `from` on, with filler before it and an optional closing phrase of the
  // meaning `behind`. It adds nothing if no length stands there.
  const auto add = [&](int from, int behind, int cost) {
    const int amount = skip(from, "about around roughly approximately maybe say exactly");
    const auto duration = durationAt(words_, amount);
    // durationAt sees all words, not just this clause, so a length that runs past `end_` has to be
    // refused here.
    if (!duration || amount + duration->length > end_) return;
    int next = amount + duration->length;
    const int tail = length(next, behind);
    // A length directly at `at`, with no "over", "of" or "from" before it, may just as well be a
    // wanted length. Only the closing "or more" makes it a limit.
    if (behind == orMore && tail == 0 && from == at) return;  // only "2 seconds or more"
    if (next + tail <= end_) next += tail;
    found.push_back({next, cost, {.number = duration->value}});
  };
  add(skip(at, "of from"), orMore, 0);
  // "The 3 second pauses" are those that are so long.
  static const int silence = meaning("silence");
  const auto named = durationAt(words_, at);
  const int noun = at + (named ? named->length : 0);
  // The candidate ends before the noun, which is left for whoever reads on. One millisecond is
  // taken off so that pauses of just that length lie above the limit: "3 second pauses" gives
  // 2999, not 3000. The plural is needed, as a single "3 second pause" names one pause.
  if (named && noun < end_ && length(noun, silence) == 1 && words_[noun].key.endsWith(u's'))
    found.push_back({noun, 0, {.number = named->value - 1}});
  for (const Lexicon::Found& phrase : grammar_.meanings_[size_t(at)])
    if (phrase.meaning == over) add(at + phrase.length, orMore, 0);
  // "Anything under two seconds may stay"
  static const int fine = meaning("fine"), rest = meaning("the rest");
  const int below = length(at, under);
  const auto spared = below > 0 && at + below < end_ ? durationAt(words_, at + below) : std::nullopt;
  // Without a spared length the tail becomes `end_`, which skips the whole block. So `spared` is
  // only read inside where it is set.
  if (const int tail = spared ? skip(at + below + spared->length, "is are") : end_; tail < end_) {
    const int staying = std::max(length(tail, keep), length(tail, fine));
    int others = tail + staying;
    while (others < end_ && (words_[others].kind == Word::Kind::Break || isOneOf(words_[others], "but and")))
      ++others;
    bool isOfRest = false;  // "shorten the rest"
    for (int at = others; at < end_; ++at) isOfRest |= length(at, rest) > 0;
    // The length that may stay is also the limit for the others: "anything under two seconds may
    // stay, shorten the rest" gives 2000. It takes a break, "but" or "and" after the staying
    // phrase and "the rest" somewhere later. The candidate ends where the second half begins, so
    // its verb can still be read.
    if (staying > 0 && others > tail + staying && isOfRest)
      found.push_back({others, 0, {.number = spared->value}});
  }
  // "... but leave anything under a second alone"
  int next = at;
  while (next < end_ && (words_[next].text == u"," || words_[next].is("but"))) ++next;
  // Used as a length as well as a flag: each of these is one word, so 1 is also the number of
  // words to step over.
  const int isNone =
      next < end_ && isAny(words_[next], {"none", "nothing", "never"});  // "... none under a second"
  // "Except" is looked up at `at` too, because `next` may already have moved past a comma or "but"
  // that belongs to the phrase.
  const int sparing = std::max({length(next, keep), length(next, except), length(at, except), isNone});
  if (sparing == 0) return;
  // Keeping short pauses and wanting none of them share the same words behind. "Leave anything
  // under a second alone" gives 1000 with `isGoal` unset, "none under a second" gives 1000 with it
  // set.
  const bool isKept = length(next, keep) > 0;
  next = isKept || isNone > 0 || length(next, except) > 0 ? next + sparing : at + sparing;
  next = skip(next,
              "anything everything those the ones all any pauses gaps silences that that's which are is "
              "whatever what's every pause of them");
  const int length = this->length(next, under);
  if (length > 0) add(next + length, untouched, 0);
  if (length > 0 && !found.empty()) found.back().slot.isGoal = !isKept;  // "... but not under a second"
}

// Collects readings of the length a pause should get, in milliseconds. A length counts with or
// without an introduction such as "to", but the less the words say, the higher the cost.
void Clause::addShortened(Candidates& found, int at) const {
  static const std::vector<int> introductions = {meaning("to"), meaning("should be"), meaning("at most"),
                                                 meaning("lasting"), meaning("become")};
  static const int atMost = meaning("at most"), enough = meaning("enough");
  // The first limit is in seconds and holds for numbers without a unit, the second is in
  // milliseconds and holds for the final length.
  constexpr double kMostSeconds = 10, kLongest = 15'000;  // "to 0.5"; "under a minute" is no pause
  const auto add = [&](int from, bool isIntroduced) {
    const int amount =
        skip(from, "about around roughly approximately maybe say exactly like just only maximum max");
    if (amount >= end_) return;
    auto length = durationAt(words_, amount);
    const auto number = numberAt(words_, amount);
    const bool isEnough = number && this->length(amount + number->length, enough) > 0;  // "one is plenty"
    // A number without a unit takes over milliseconds named earlier in the clause: in "over 800 ms
    // to 400" the 400 stays 400, while "to 0.5" alone becomes 500.
    const bool isInMs = std::any_of(words_.begin() + begin_, words_.begin() + at,  // "over 800 ms to 400"
                                    [](const Word& word) { return isAny(word, {"ms", "milliseconds"}); });
    // A number alone could mean many things, so it must not be a percentage or a level, and
    // something has to point to a length: an introduction, "enough" behind it, or a word such as
    // "it" or "seconds" just before. Without milliseconds in the clause, "to 400" fails here, as
    // 400 is above 10.
    const bool isBare = !length && number && (isInMs || number->value <= kMostSeconds) &&
                        !percentAt(words_, amount) && !decibelsAt(words_, amount) &&
                        (isIntroduced || isEnough ||
                         (at > begin_ && isAny(words_[at - 1], {"it", "them", "s", "second", "seconds"})));
    if (isBare) length = Quantity{number->value * (isInMs ? 1 : 1000), number->length};
    if (!length || length->value > kLongest || amount + length->length > end_) return;
    // The word can stand inside the length itself, as in "two more seconds". Such a length is
    // added to the pause and is not its new length.
    const bool isMore = std::any_of(words_.begin() + amount, words_.begin() + amount + length->length,
                                    [](const Word& word) { return isOneOf(word, "more extra additional"); });
    if (isMore) return;  // "Say two more seconds"
    // "Pause for 2 seconds" is said to the player.
    const int verb = at - 1 - int(at > begin_ && words_[at - 1].is("for"));
    // `verb` may lie one before `begin_`, so the comparison has to come before `words_[verb]` is
    // read. Only "pause" as the first word of the clause counts; later on it is a noun.
    if ((!isIntroduced || words_[at].is("for")) && verb == begin_ && words_[verb].is("pause")) return;
    int next = skip(amount + length->length, "long in total altogether");
    // The old length is stepped over and dropped. Otherwise "two seconds instead of three" would
    // leave "three" behind to be read as another number.
    if (next + 2 <= end_ && words_[next].is("instead") && words_[next + 1].is("of")) {  // "... of three"
      const auto old = durationAt(words_, next + 2), plain = numberAt(words_, next + 2);
      if (old || plain) next += 2 + (old ? old->length : plain->length);
    }
    if (next > end_) return;
    const int tail = std::max(this->length(next, atMost), this->length(next, enough));
    // Cost grows by one for a missing unit and by one for a length with neither introduction nor
    // closing phrase: "to 2 seconds" costs 0, "to 0.5" costs 1, a lone 2 behind "it" costs 2. The
    // slot's `isBare` is not the local of that name: it tells that the reading begins with a
    // comparing word such as "under".
    found.push_back(
        {next + tail <= end_ ? next + tail : next,
         int(isBare) + int(!isIntroduced && tail == 0),
         {.number = length->value,
          .text = tail > 0 && this->length(next, enough) == tail ? QStringLiteral("enough") : QString(),
          .isStep = next < end_ && isAny(words_[next], {"shorter", "longer", "off", "away"}),
          .unit = Slot::Unit::Time,
          .isPlain = !isIntroduced && tail == 0,
          .isBare = isAny(words_[at], {"under", "below", "shorter", "less", "smaller"})}});
  };
  add(at, false);
  // "Last" is a verb here only if no article, possessive or similar word stands before it; "the
  // last 4 seconds" is a place.
  if (words_[at].is("last") && at > begin_ && !isOneOf(words_[at - 1], "the his her my our its very and"))
    add(at + 1, true);  // "Let the silence at the end last 4 seconds"
  // Phrases of different meaning and length can begin at the same word, so each introduction gets
  // its own try.
  for (const Lexicon::Found& phrase : grammar_.meanings_[size_t(at)])
    if (std::ranges::find(introductions, phrase.meaning) != introductions.end())
      add(at + phrase.length, true);
}

/// "Nobody says anything", "Bob waits forever", "it takes him ages to answer": how many words tell of a pause
/// without naming it.
int Clause::lingeringAt(int at, bool* isLong) const {
  static const int standsStill = meaning("stands still"), lingers = meaning("lingers"),
                   forLong = meaning("for long"), goingOn = meaning("going on");
  // Gives 0 if no such phrase begins here. `isLong` is written only where no exact span follows,
  // so the caller has to set it beforehand. The result may reach past the clause; pauseNameAt
  // checks that.
  const bool isTaking = at + 2 < end_ && words_[at].is("it") && words_[at + 1].is("takes");
  int next = at + length(at, standsStill);
  if (next == at) {
    const int begin = isTaking ? at + 2 : at;
    // The one who waits is a pronoun or a known speaker, whose name may have several words; the
    // furthest end wins.
    next = begin + int(isOneOf(words_[begin], "he she it they we i him her them us me"));
    for (const Grammar::Stretch& name : grammar_.speakers_)
      if (name.begin == begin) next = std::max(next, name.end);
    // Without someone before it, a verb of waiting is not looked for, so "waits forever" alone is
    // no pause. After "it takes" no such verb is needed, and the person may be missing too.
    const int verb = isTaking || next == begin || next >= end_ ? 0 : length(next, lingers);
    if (!isTaking && verb == 0) return 0;
    next += verb;
    // Only tested here; the words are stepped over further down, where `isLong` is set from them
    // as well.
    if (next >= end_ || length(next, forLong) == 0) return 0;
  }
  if (next >= end_) return next - at;
  // An exact span belongs to the phrase, but its value is not passed on, and `isLong` stays as it
  // was.
  const int amount = next + int(words_[next].is("for"));  // "Nothing happens for two seconds"
  if (const auto span = amount < end_ && !isTaking ? durationAt(words_, amount) : std::nullopt)
    return amount + span->length - at;
  *isLong = length(next, forLong) > 0;
  next += length(next, forLong);
  if (next < end_) next += length(next, goingOn);
  return next - at;
}

/// What a pause is called: "a giant gap", "those 2 seconds of silence", "two empty seconds"
std::optional<Clause::PauseName> Clause::pauseNameAt(int at) const {
  // Looks at the word before `at` even if that lies outside the clause, hence the test against 0
  // and not `begin_`.
  const bool isAired =  // "We can't air this"
      words_[at].is("air") && at > 0 && isOneOf(words_[at - 1], "can can't cannot to will won't");
  if (isAired) return std::nullopt;
  static const int silence = meaning("silence"), stillness = meaning("stillness"),
                   filling = meaning("filling"), emptiness = meaning("emptiness"),
                   thereIs = meaning("there is"), being = meaning("being"), joint = meaning("joint"),
                   after = meaning("after"), before = meaning("before");
  constexpr int kMostAdjectives = 3;
  const bool hasArticle = isAny(words_[at], {"the", "a", "an", "that", "this", "those", "these"});
  // "The", "that" and the like point to a pause that is already there, which addPauses may take
  // for the one spoken of before. "A" and "an" don't.
  PauseName name = {.isThat = hasArticle && !isAny(words_[at], {"a", "an"})};
  // Looks through the whole name once its end is known, so "more" or "longer" count wherever they
  // stand, also behind the length.
  const auto finish = [&](int end) {
    name.end = end;
    for (int word = at; word < end; ++word) {
      name.isMore |= isAny(words_[word], {"more", "extra", "additional", "another"});
      name.isLonger |= isAny(words_[word], {"longer", "bigger", "shorter", "smaller", "larger"});
    }
    return name;
  };
  // This method names a single pause; words for many or none belong to other readings.
  if (isOneOf(words_[at], "every each any all no")) return std::nullopt;  // "Cap every gap at 700 ms"
  bool isLong = false;
  if (const int length = lingeringAt(at, &isLong); length > 0 && at + length <= end_)
    return PauseName{.end = at + length, .isThat = true, .isLong = isLong};
  const bool isUntil =  // "It takes two seconds until Ann starts"
      at + 2 < end_ &&
      ((words_[at].is("it") && isOneOf(words_[at + 1], "takes is lasts")) || words_[at].is("it's"));
  // "It takes" is two words and "it's" is one, so the length begins at `at` + 2 or `at` + 1. The
  // name ends before "until", which findPausePlaces then reads as "before".
  if (const int amount = at + 1 + int(words_[at].is("it")); isUntil)
    if (const auto span = durationAt(words_, amount);
        span && amount + span->length < end_ && isOneOf(words_[amount + span->length], "until till before"))
      return PauseName{.end = amount + span->length, .length = span->value, .isThat = true};
  int noun = at;
  // Steps over a length and up to three describing words until a noun is found. Only the
  // describing words count towards `i`; a length moves on with `continue`.
  for (int i = 0; noun < end_;) {
    const bool isMoment =  // "Stretch the moment before “hello”"
        isOneOf(words_[noun], "moment distance") && noun + 1 < end_ &&
        (this->length(noun + 1, after) > 0 || this->length(noun + 1, before) > 0);
    if (const int length =
            std::max({this->length(noun, silence), this->length(noun, stillness), int(isMoment)})) {
      // "The rest" is what is left over and no silence, though the word alone can be one.
      const bool isRemainder = words_[noun].is("rest") && noun > at && words_[noun - 1].is("the");
      static const int noMore = meaning("no more");  // "Nothing after “goodbye”, please"
      const bool isNoMore = noun == begin_ && this->length(noun, noMore) > 0;
      if (isPauseOrdered(words_, {begin_, end_}, noun) || isRemainder || isNoMore)
        return std::nullopt;    // "Just this, the rest can go"
      int end = noun + length;  // "a beat of silence"
      if (const int of = skip(end, "of"); of > end && of < end_ && this->length(of, silence) > 0)
        end = of + this->length(of, silence);
      // A plural means many pauses. In names of several words the plural may sit on the first one,
      // so both ends are checked.
      if (end > end_ || words_[end - 1].key.endsWith(u's') || (length > 1 && words_[noun].key.endsWith(u's')))
        return std::nullopt;  // "the pauses"
      // "A pause of two seconds", "a pause, 2 s, after ..."
      const bool isAside = end < end_ && words_[end].kind == Word::Kind::Break;
      // A length behind the noun counts only if a filler word or a break parts them. In "a pause,
      // 2 s, after ..." the second break is stepped over too, so that the place begins right at
      // the end of the name.
      const int own = skip(end + isAside, "of for say like about maybe");
      const auto duration = own > end && own < end_ ? durationAt(words_, own) : std::nullopt;
      if (!duration || own + duration->length > end_) return finish(end);
      name.length = duration->value;
      const int next = own + duration->length;
      return finish(next < end_ && words_[next].kind == Word::Kind::Break ? next + 1 : next);
    }
    // A length in front is only remembered here: "two seconds" alone is no pause yet, and the
    // words behind it must still bring a noun or a place.
    if (const auto duration = durationAt(words_, noun)) {
      name.length = duration->value;
      noun = skip(noun + duration->length, "long of complete total pure more extra");
      continue;
    }
    // "Two empty seconds"
    const auto number = numberAt(words_, noun);
    // Without a number this is `end_`, which makes both tests below fail, so `number` is only read
    // where it is set.
    const int kind = number ? noun + number->length : end_;
    if (const int unit = kind + length(kind, emptiness);
        unit > kind && unit < end_ && isAny(words_[unit], {"second", "seconds"})) {
      name.length = number->value * 1000;
      return finish(unit + 1);
    }
    const bool isMore = kind + 1 < end_ &&
                        isOneOf(words_[kind], "more extra additional") &&  // "two more seconds"
                        isAny(words_[kind + 1], {"second", "seconds"});
    if (isMore) {
      name.length = number->value * 1000;
      const int of = skip(kind + 2, "of");  // "... of silence"
      const int kindOf =
          of > kind + 2 && of < end_ ? std::max(length(of, silence), length(of, stillness)) : 0;
      // "Of" joins the name only if a word for silence follows; otherwise the name ends behind
      // "seconds": "two more seconds" gives 2000 and, through `finish`, `isMore`.
      return finish(kindOf > 0 && of + kindOf <= end_ ? of + kindOf : kind + 2);
    }
    // "Half a second more before “hello”"
    const bool isWished = at > 0 && isAny(words_[at - 1], {"need", "want", "like"});
    const bool isAdded = std::any_of(  // "two more seconds after “hello”"
        words_.begin() + at, words_.begin() + noun,
        [](const Word& word) { return isOneOf(word, "more extra longer additional"); });
    // No noun is needed if the length is asked for or added and a place follows at once. The name
    // ends before "after" or "before", so the place can be read from there.
    if (name.length > 0 && (isWished || isAdded) &&
        (this->length(noun, after) > 0 || this->length(noun, before) > 0))
      return finish(noun);
    // These words begin a sentence of their own or a request, so they must not pass for an
    // adjective.
    const bool isOther =  // but "a bit more air"
        !isAny(words_[noun], {"a", "an", "the"}) &&
        (length(noun, thereIs) > 0 || length(noun, being) > 0 || length(noun, joint) > 0 ||
         grammar_.doesSomething(noun) ||
         isAny(words_[noun], {"please", "there", "to", "of", "just", "only"}));
    static const int selecting = meaning("selecting");  // "dramatic pause before “hello”"
    // Behind an article any one plain word may describe the pause, as in "a giant gap". Without
    // one only known phrases do, or else nearly any sentence would lead to a noun. The article
    // itself goes through here and uses up a step.
    const int skipped = hasArticle && words_[noun].kind == Word::Kind::Plain
                            ? 1
                            : std::max(length(noun, filling), length(noun, selecting));
    if (number || skipped == 0 || isOther || ++i > kMostAdjectives) return std::nullopt;
    noun += skipped;
  }
  return std::nullopt;
}

/// "After “winter”", "before Bob answers", "between Lisbon and Porto", "at the start"
const Clause::Candidates& Clause::pausePlacesAt(int at) {
  // There is one entry for each word of the clause, and the size is set only once. addPauses holds
  // on to one entry while it asks for another, so a later resize would break its reference. `at`
  // must lie inside the clause.
  if (pausePlaces_.empty()) pausePlaces_.resize(size_t(end_ - begin_));
  std::optional<Candidates>& known = pausePlaces_[size_t(at - begin_)];
  // An empty list is a result too: the optional tells "nothing found" from "not looked yet", so
  // that no word is searched twice.
  if (!known) known = findPausePlaces(at);
  return *known;
}

Clause::Candidates Clause::findPausePlaces(int at) {
  static const int after = meaning("after"), before = meaning("before"), between = meaning("between"),
                   answers = meaning("answers"), says = meaning("says"), begins = meaning("begins");
  Candidates found;
  // Keeps the end and cost of the place, but from its slot only the target.
  const auto add = [&](const Candidate& place, int side) {
    found.push_back({place.end, place.cost, {.target = pauseBeside(place.slot.target, side)}});
  };
  const auto placesAt = [&](int from) -> const Candidates& {
    static const int target = Pattern::choiceOf("Target");
    static const Candidates none;
    // Places may be asked for right behind the last word; the shared empty list gives the
    // reference something to refer to.
    return from < end_ ? candidates(target, from) : none;
  };
  for (const int side : {after, before}) {
    // "Once" and "when" count only with someone who speaks, so for them the plain places are left
    // out below.
    const bool isWhenSaid = isOneOf(words_[at], "once when") && side == after;  // "once Bob has said ..."
    const bool isUntil = isOneOf(words_[at], "until till") && side == before;
    const int introduction = std::max(length(at, side), int(isWhenSaid || isUntil));
    const int from = at + introduction;
    if (introduction == 0 || from >= end_) continue;
    Candidates speakers, doings;
    if (!isWhenSaid) doings = placesAt(from);
    if (!isWhenSaid) addDoings(doings, from);
    for (const Candidate& doing : doings) add(doing, side == after ? 1 : -1);
    addKnownSpeakers(speakers, from);
    // Nobody is known by these words, so the slot stays empty and the place holds for whichever
    // speaker.
    if (isAny(words_[from], {"i", "we", "it"})) speakers.push_back({from + 1, 0, {}});
    for (Candidate& speaker : speakers) {
      const QString name = speaker.slot.isKnown ? speaker.slot.text : QString();
      speaker.end = skip(speaker.end, "even finally actually");
      if (speaker.end >= end_) continue;
      if (const int verb = length(speaker.end, answers); verb > 0 && speaker.end + verb <= end_) {
        const Target answer = {
            .kind = Target::Kind::Text, .speaker = name, .isQuestion = true, .isTurn = true};
        add({speaker.end + verb, 0, {.target = answer}}, side == after ? 1 : -1);
      }
      const int beginning = length(speaker.end, begins);  // "before Ann starts"
      // Needs a known name, since the place is the first turn of that very speaker.
      if (beginning > 0 && !name.isEmpty() && speaker.end + beginning <= end_)
        add({speaker.end + beginning,
             0,
             {.target = {.kind = Target::Kind::Text, .speaker = name, .occurrence = 1, .isTurn = true}}},
            side == after ? 1 : -1);
      if (const int verb = length(speaker.end, says))  // "before I say welcome"
        for (Candidate text : placesAt(speaker.end + verb)) {
          text.slot.target.speaker = name;
          add(text, side == after ? 1 : -1);
        }
    }
  }
  if (const int introduction = length(at, between); introduction > 0 && at + introduction < end_)
    for (const Candidate& first : placesAt(at + introduction))
      if (first.end < end_ && words_[first.end].is("and"))
        for (const Candidate& last : placesAt(first.end + 1)) {
          // Each reading of the first place is paired with each one of the second, and the pair is
          // as unlikely as its worse half. The ends only bound the pause and are not part of it.
          const Target ends = {.kind = Target::Kind::Between,
                               .ends = {first.slot.target, last.slot.target},
                               .leavesEnds = true};
          add({last.end, std::max(first.cost, last.cost), {.target = ends}}, -1);
        }
  // "A pause here", "at 0:30"
  static const int in = meaning("in"), selection = meaning("selection");
  const int introduction = std::max(length(at, in), int(words_[at].is("near")));
  Candidates moments;
  if (introduction > 0 || length(at, selection) > 0) moments = placesAt(at + introduction);
  for (const Candidate& moment : moments) {
    const Target& target = moment.slot.target;
    // Only a single point in time has a pause beside it; a stretch with different start and end is
    // left out.
    const bool isMoment = target.kind == Target::Kind::Time && target.startMs == target.endMs;
    if (isMoment || (target.kind == Target::Kind::Selection && !target.isSentence)) add(moment, -1);
  }
  // Other requests know the silence at the ends as well, and go before.
  constexpr int kEdge = 3;
  const int edge = skip(at, "right in at on for during from the very");
  static const std::pair<int, bool> edges[] = {{meaning("leading edge"), false},
                                               {meaning("start"), false},
                                               {meaning("trailing edge"), true},
                                               {meaning("end"), true}};
  static const int bothEnds = meaning("each end");  // "at the start and at the end"
  // At least two words are needed, so "start" alone, perhaps a verb, is no place. A longer phrase
  // for both ends wins over one end, and "the end of ..." is the end of something else.
  for (const auto& [name, isEnd] : edges)
    if (const int next = edge + length(edge, name); next > edge && next > at + 1 && next <= end_ &&
                                                    length(edge, bothEnds) <= next - edge &&
                                                    !(next < end_ && words_[next].is("of")))
      found.push_back({next, kEdge, {.target = pauseAtEdge(isEnd)}});
  // "It starts with two seconds of silence"
  static const int everything = meaning("everything"), opens = meaning("opens with"),
                   closes = meaning("closes with");
  const int whole = at + std::max(length(at, everything), int(isAny(words_[at], {"it", "this"})));
  for (const int side : {opens, closes})
    if (const int next = whole + length(whole, side); next > whole && next < end_)
      found.push_back({next, kEdge, {.target = pauseAtEdge(side == closes), .isKnown = true}});
  // "For the first two seconds"
  if (const auto place = ordinalAt(words_, edge); place && std::abs(place->value) == 1)
    if (const auto span = durationAt(words_, edge + place->length))
      if (const int next = edge + place->length + span->length; next <= end_)
        found.push_back({next, kEdge, {.target = pauseAtEdge(place->value < 0)}});
  return found;
}

/// One pause, by its name and its place in any order, or "it", where one was named
void Clause::addPauses(Candidates& found, int at) {
  static const int thereIs = meaning("there is");
  // Works only if a pause was named before. The text "it" also makes pauseIn pass over this
  // candidate, since it names nothing new.
  if (subject_.pause && isAny(words_[at], {"it", "that", "this", "there", "those", "these", "them"}))
    found.push_back({at + 1 + int(at + 1 < end_ && words_[at + 1].is("one")),  // "that one"
                     0,
                     {.text = QStringLiteral("it"), .target = *subject_.pause, .isKnown = true}});
  // "The final silence", "half a second of lead-in"
  static const std::pair<int, bool> outer[] = {{meaning("silent start"), false},
                                               {meaning("silent end"), true}};
  const auto span = durationAt(words_, at);
  // A length may come before the name. With one, as in "half a second of lead-in", it becomes the
  // number and `isKnown` stays unset; without one the number is 0.
  const int edge = skip(span ? skip(at + span->length, "of") : at, "the a our my");
  for (const auto& [called, isEnd] : outer)
    if (const int next = edge < end_ ? edge + length(edge, called) : edge;
        next > edge && next <= end_ && !isMeantOtherwise(grammar_, {begin_, end_}, edge, called))
      found.push_back({next,
                       0,
                       {.number = span ? span->value : 0,
                        .text = textOf(at, next),
                        .target = pauseAtEdge(isEnd),
                        .isKnown = !span,
                        .unit = Slot::Unit::Time}});
  const auto name = pauseNameAt(at);
  if (name && name->length > 0 && subject_.pause && name->end < end_ && words_[name->end].is("there"))
    found.push_back({name->end + 1,  // "It feels rushed after “winter”, maybe one second of nothing | there"
                     0,
                     {.number = name->length,
                      .text = textOf(at, name->end),
                      .target = *subject_.pause,
                      .unit = Slot::Unit::Time}});
  const bool areAll = at > begin_ && isAny(words_[at - 1], {"all", "any"});  // "all the dead air"
  // "All the dead air" also holds a definite name, but means more than the one pause spoken of.
  if (name && name->isThat && subject_.pause && !areAll)  // "that gap", "the silence there"
    found.push_back({skip(name->end, "there here"),
                     0,
                     {.text = textOf(at, name->end), .target = *subject_.pause, .isKnown = true}});
  // A number with "more" is a step to add; "more" without a number is not. Without a name of its
  // own the candidate gets no text.
  const auto add = [&](int end, int cost, const Target& pause, int from, const PauseName& name) {
    found.push_back({end,
                     cost,
                     {.number = name.length,
                      .text = name.end > from ? textOf(from, name.end) : QString(),
                      .target = pause,
                      .isKnown = name.isThat,
                      .isStep = name.isMore && name.length > 0,
                      .isGoal = name.isLonger,
                      .unit = Slot::Unit::Time,
                      .isComplaint = name.isLong}});
  };
  if (name) {
    // "The pause that's right after ...", "the pause very long after ..."
    int place = skip(name->end,
                     "that that's which is comes right directly very too so really long big huge whatsoever");
    static const int after = meaning("after"), before = meaning("before"), between = meaning("between");
    constexpr int kLongestPurpose = 4;  // "Room for a gong | after “hello”"
    // Looks at the three words from `place` + 2 on, so the purpose may have up to two words behind
    // its article. In "for a gong after" the place is found at `place` + 3.
    if (place + 2 < end_ && words_[place].is("for") && isOneOf(words_[place + 1], "a an the my our some"))
      for (int next = place + 2; next < std::min(end_, place + 1 + kLongestPurpose); ++next)
        if (length(next, after) > 0 || length(next, before) > 0 || length(next, between) > 0) {
          place = next;
          break;
        }
    if (place < end_)
      for (const Candidate& beside : pausePlacesAt(place)) {
        add(beside.end, beside.cost, beside.slot.target, at, *name);
        // The start or end may be told more exactly by a second place right behind it. That
        // reading costs one more than the first place alone.
        if (beside.end >= end_ || !beside.slot.target.isOuterPause()) continue;
        for (const Candidate& exact : pausePlacesAt(beside.end))  // "The gap at the start before she says hi"
          add(exact.end, exact.cost + 1, exact.slot.target, at, *name);
      }
  }
  constexpr int kNameless = 2;
  for (const Candidate& beside : pausePlacesAt(at)) {
    // `near` is never empty here, as findPausePlaces builds its pauses through pauseBeside.
    const bool isBetween = beside.slot.target.near.front().kind == Target::Kind::Between;
    // A place without a name is a weak hint and costs 2 more, except for "between", which hardly
    // means anything but the gap. The start or end alone is not taken for a pause at all.
    if (!name && !beside.slot.target.isOuterPause())
      add(beside.end, beside.cost + (isBetween ? 0 : kNameless), beside.slot.target, at, {});
    // "After “winter” there's a gap"
    int next = beside.end;
    if (next < end_ && words_[next].kind == Word::Kind::Break) ++next;
    if (next >= end_) continue;
    static const int wanted = meaning("wanted");  // "Before “hello” there should be a short pause"
    // One word such as this is too little to go by, so only phrases of two or more words count.
    const int isWanted = length(next, wanted) > 1 ? length(next, wanted) : 0;
    next += isWanted;
    if (next >= end_) continue;
    const int isThere = isWanted > 0 ? 0 : length(next, thereIs);
    next += isThere;
    if (auto behind = next < end_ ? pauseNameAt(next) : std::nullopt) {
      // "There's a gap" tells of a pause that exists, "there should be" asks for one. So only the
      // first makes the name a known one.
      behind->isThat |= isThere > 0 || beside.slot.isKnown;
      add(behind->end, beside.cost, beside.slot.target, next, *behind);
    }
  }
}

// Takes the first word at which a pause is named and the cheapest reading there; later words are
// not tried after that.
std::optional<Clause::Named> Clause::pauseIn() {
  std::optional<Named> named;
  int cost = 0;
  static const int silence = meaning("silence");
  for (int at = begin_; at < end_ && !named; ++at) {
    if (const int length = this->length(at, silence); length > 1 && words_[at].key.endsWith(u's')) {
      // One less than the length, as the loop adds the last step itself.
      at += length - 1;  // "The holes where nobody says anything"
      continue;
    }
    Candidates pauses;
    addPauses(pauses, at);
    for (const Candidate& pause : pauses) {
      const Target& place = pause.slot.target.near.value(0);
      const bool isStretch =  // "Between 0:50 and 0:54 there's nothing of interest"
          place.kind == Target::Kind::Time || (place.kind == Target::Kind::Between && !place.ends.isEmpty() &&
                                               place.ends[0].kind == Target::Kind::Time);
      // Candidates without text are places only, not names. At equal cost the earlier one stays.
      // Times after a leading "between" mark a stretch of the recording, but "the gap between ..."
      // still counts, since there the reading begins at "the".
      if (pause.slot.text.isEmpty() || pause.slot.text == u"it" || (named && pause.cost >= cost) ||
          (isStretch && words_[at].is("between")))
        continue;
      cost = pause.cost;
      named = Named{at, pause.end, pause.slot.target};
    }
  }
  return named;
}
