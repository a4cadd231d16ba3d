/*
 * Turns a clause about what has to stay, such as "but leave Bob's pauses", into a Limit and then
 * holds planned steps to that Limit. The reader goes through a range of words from left to right:
 * a cap or an exception is tried first, then an opening, then objects and the words that say they
 * stay. One word that nobody takes fails the entire reading, so a half-understood clause yields no
 * Limit. Afterwards permits() asks touches() about a step and lets without() narrow one that goes
 * too far. If nothing can be left of such a step, the plan is refused.
 */
#include "backend/assistant/language/limits.h"

#include "backend/assistant/language/step_objects.h"
#include "backend/assistant/tool_names.h"
#include "backend/speech/spoken_kinds.h"
#include "core/values/level_limits.h"

namespace {

/// What may be set, and what sets it
const std::vector<std::pair<int, QStringList>>& settings() {
  // Settings overlap on purpose of the lookup: a tool may stand under several of them, as
  // set_auto_level does under volume, loudness, auto level and balance. Keeping any one of these
  // is enough for touches() to hold that tool back.
  static const QStringList loudness = {"set_speaker_gain",          "set_master_gain",
                                       "correct_loudness",          "set_auto_level",
                                       "set_word_levelling_amount", "set_word_volume_correction"};
  static const QStringList effects = {"set_velmor", "apply_velmor_auto"};
  // change_speed stands under both speed and run length, so "keep the length" stops a change of
  // tempo as well as a cut.
  static const std::vector<std::pair<int, QStringList>> settings = {
      {meaning("volume"), loudness},
      {meaning("loudness"), loudness},
      {meaning("exciter"), effects},
      {meaning("sublift"), effects},
      {meaning("dravelor"), effects},
      {meaning("velmor"), effects},
      {meaning("speed"), {"change_speed", "set_playback_speed"}},
      {meaning("run length"),
       {"change_speed", "shorten_pauses", "delete_silences", "trim_edge_silence", "resize_pause",
        "insert_pause", "delete_between", "delete_sentences", "delete_speaker", "delete_fillers",
        "delete_profanity", "remove_adjacent_repeats", "keep_only"}},
      {meaning("name word"), {"rename_speaker", "set_speaker"}},
      {meaning("auto level"), {"set_auto_level"}},
      {meaning("balance"), {"set_auto_level", "set_speaker_gain"}},
      {meaning("word levelling"), {"set_word_levelling_amount"}},
      {meaning("word correction"), {"set_word_volume_correction"}},
      {meaning("plosive repair"), {"set_plosive_repair", "repair_plosives"}},
      {meaning("spatial"), {"set_spatial"}},
      {meaning("player volume"), {"set_player_volume"}}};
  return settings;
}

/// Reads what is to stay, word by word. One that it doesn't know may be what it is all about.
class Reader {
 public:
  // The range runs from begin up to, but without, end. Grammar is held by reference and must
  // outlive the reader. begin_ stays put, since later checks look at the words before it, while
  // at_ moves on and end_ may shrink.
  Reader(const Grammar& grammar, int begin, int end)
      : grammar_(grammar), words_(grammar.words()), begin_(begin), at_(begin), end_(end) {}

  // Works once per Reader: the position, the flags and the Limit are not reset for a second call.
  std::optional<Limit> read() {
    static const int courtesy = meaning("courtesy");
    // Skips breaks and polite words, but stops at a courtesy that opens a statement or a
    // dismissal, because begins() has to see those. A break may have a courtesy length of 0, hence
    // the step of at least one word, without which the loop would not end.
    while (at_ < end_ &&
           (words_[at_].kind == Word::Kind::Break ||
            (grammar_.length(at_, courtesy) > 0 && !grammar_.statementAt(at_) && dismissalAt(at_) == 0)))
      at_ += std::max(1, grammar_.length(at_, courtesy));
    // "I'd like to keep the pauses"
    const int wish = at_ < end_ ? grammar_.length(at_, courtesy) : 0;
    // A courtesy still standing here opens a statement or a dismissal. It is skipped only if
    // "keep" or "leave" follows, so that begins() starts at that verb and not at the "I".
    if (wish > 1 && at_ + wish < end_ && isAny(words_[at_ + wish], {"keep", "leave"})) at_ += wish;
    while (end_ > at_ && words_[end_ - 1].kind == Word::Kind::Break) --end_;
    // Both leave at_ and limit_ alone when they fail, so the next reading starts from the same
    // word. When they succeed they have accounted for the whole range, and the checks on stays_
    // and hasObject_ don't apply.
    if (at_ < end_ && takeCap()) return limit_;
    if (at_ < end_ && takeException()) return limit_;
    if (at_ >= end_ || !begins()) return std::nullopt;
    static const int joint = meaning("joint");
    // Each round takes at least one word or gives up. Objects go first, so a word known to both
    // takeObject() and takeRest() counts as an object.
    while (at_ < end_) {  // "... not the uhs and shorten the pauses"
      if (hasObject_ && isOneOf(words_[at_], "go goes")) return std::nullopt;  // "..., the other one goes"
      // Without a joining word next equals at_ and the test below is skipped. With one, an order
      // right behind it means that the range runs into something to be done, which must not be
      // swallowed by the Limit.
      const int next = at_ + grammar_.length(at_, joint);
      if (hasObject_ && next > at_ && next < end_ && grammar_.doesSomething(next)) return std::nullopt;
      if (!takeObject() && !takeRest()) return std::nullopt;
    }
    // "I need the file tonight", "I want the last one at the end"
    if (isNeeded_ && (limit_.isOfWhole || limit_.isOfSame || (limit_.occurrence != 0 && limit_.edge != 0)))
      return std::nullopt;
    // Looks at the order in front of the range, not at the clause itself. touches() needs this to
    // tell whether a master gain would also reach a speaker who is to be spared.
    for (int at = 0; at < begin_; ++at)  // "Everything louder, but Ann stays as she is"
      limit_.isOfEveryone |= isOneOf(words_[at], "everything everyone everybody all");
    // "Leave everything as it is, | but remove the ums"
    const bool isBeforeOrder = end_ + 1 < words_.size() && words_[end_].is("but");
    // Kept as isOfWhole, the Limit would stand against the very order that follows the "but". Only
    // isOfRest is left, with which touches() finds nothing to hold back.
    if (limit_.isOfWhole && isOfEverything_ && isBeforeOrder) limit_ = {.isOfRest = true};
    // An object alone, "the pauses", says nothing about its fate, and "stays as it is" alone
    // doesn't say what. Only both together make a Limit.
    return hasObject_ && stays_ ? std::optional(limit_) : std::nullopt;
  }

 private:
  /// "... except the first one", "... except the first time"
  bool takeException() {
    // Accepts only a place that fills the range to its end. In "except the first one" the "the" is
    // skipped, the ordinal is read, and "one" may follow as a single closing noun.
    static const int apartFrom = meaning("apart from");
    // A "but" counts as "except" only as the first word of the range and with no break before it.
    // After a break it starts a clause of its own, which the other readings handle.
    const bool isBut =  // "Every “you know” | but the last"
        words_[at_].is("but") && at_ > 0 && at_ == begin_ && words_[at_ - 1].kind != Word::Kind::Break;
    const int length = isBut ? 1 : grammar_.length(at_, apartFrom);  // "... apart from the first one"
    if (length == 0) return false;
    int named = at_ + length;
    while (named < end_ && isOneOf(words_[named], "for the")) ++named;
    const auto place = ordinalAt(words_, named);
    // Without an ordinal next lies beyond end_, so the comparison below fails and place is not
    // read when empty.
    const int next = place ? named + place->length : end_ + 1;
    if (next + int(next < end_ && isOneOf(words_[next], "one time occurrence instance mention")) != end_)
      return false;
    limit_.occurrence = int(place->value);
    return true;
  }

  /// "Not over 0 dB", "no higher than 90 or the neighbours complain", "not more than 2 dB"
  bool takeCap() {
    // Three words are needed so that the word at at_ + 2 can be read without a further check.
    constexpr int kShortest = 3;                              // in words
    const bool isMost = isOneOf(words_[at_], "max maximum");  // "Bob up, but max 3 dB"
    if (end_ - at_ < kShortest ||
        (!isMost && (!isOneOf(words_[at_], "not no never") ||
                     !isOneOf(words_[at_ + 1], "over above beyond past higher louder more"))))
      return false;
    // "Not over 0 dB" has its number at the third word, "no higher than 90" at the fourth because
    // of "than", and "max 3 dB" at the second.
    const int number = isMost ? at_ + 1 : at_ + 2 + int(words_[at_ + 2].is("than"));
    std::optional<Quantity> most;
    // The first reading that fits wins. The bare number comes last, as it would otherwise take the
    // "3" of "3 dB" and leave the unit over.
    for (const auto& read : {decibelsAt, percentAt, numberAt})
      if (!most && number < end_) most = read(words_, number);
    const int next = most ? number + most->length : end_ + 1;
    // Behind the quantity there may be nothing or a reason, "or the neighbours complain". "Max 3
    // dB" and "not more than 2 dB" bound the change, while "not over 0 dB" bounds the level that
    // is reached.
    if (next > end_ || (next < end_ && !grammar_.givesReason(next))) return false;
    (isMost || words_[at_ + 1].is("more") ? limit_.mostChange : limit_.highest) = most->value;
    return true;
  }

  /// "Remove the ums, | never mind the uhs", but not "never mind, the uhs, too"
  int dismissalAt(int at) const {
    // Gives the number of words to skip before the object, or 0: "never mind the uhs" gives 2,
    // "never mind about the uhs" gives 3. A comma after "mind" is a break, not one of the words
    // asked for, so it gives 0.
    const int length = words_[at].is("nevermind") ? 1 : 2;
    const int next = at + length;
    const bool isDismissal =
        length == 1 || (words_[at].is("never") && next < end_ && words_[at + 1].is("mind"));
    return isDismissal && next < end_ && (isOneOf(words_[next], "the his her my our about") || personAt(next))
               ? length + int(words_[next].is("about"))
               : 0;
  }
  /// "Leave ...", "don't touch ...", "not ...", "Ann's can ...", "I like ..."
  bool begins() {
    // The order of the checks matters: phrases that sound like sparing but ask for a change are
    // turned away before the general "keep" and "don't" further down. isNegative_ separates "don't
    // remove" from "keep", since only the former may be followed by words of doing.
    if (const int length = dismissalAt(at_)) {
      stays_ = true;
      return take(length);
    }
    static const int sparing = meaning("sparing"), remove = meaning("remove"),
                     stopDoing = meaning("stop doing");
    const bool isJust = isOneOf(words_[at_], "just only") && at_ + 1 < end_;  // "Just don't touch the music"
    // The "just" is dropped only in front of a sparing phrase, so that "don't" is then at at_ for
    // the checks below.
    if (isJust && grammar_.length(at_ + 1, sparing) > 0) ++at_;
    if (words_[at_].is("without") && at_ + 1 < end_ && words_[at_ + 1].key.endsWith(u"ing")) {
      isNegative_ = stays_ = true;
      return take(2);
    }
    // Only "without" is taken. The name is left for takeObject(), which notes the speaker. The
    // verb has to lie within the range, because unchangedAt() looks on to the last word of all.
    if (const auto person = unchangedAt(grammar_, at_); person && person->end < end_) {
      isNegative_ = stays_ = true;  // "... without Ann changing as well"
      return take(1);
    }
    if (grammar_.length(at_, stopDoing) > 0) return false;  // "Don't level them any more"
    // "I don't want them gone"
    const bool isUnwanted = PlainStatement::isOfUser(words_[at_]) && at_ + 2 < end_ &&
                            words_[at_ + 1].is("don't") && isAny(words_[at_ + 2], {"want", "need"}) &&
                            std::any_of(words_.begin() + at_, words_.begin() + end_, [](const Word& word) {
                              return isAny(word, {"gone", "removed", "deleted", "muted", "silenced", "erased",
                                                  "changed", "touched"});
                            });
    if (isUnwanted) {
      isNegative_ = stays_ = true;
      return take(3);
    }
    static const int untouched = meaning("untouched");
    // Looks for a phrase of at least three words that says nothing changes, with one word or more
    // between it and the "let". Without such a phrase, "let" asks for something to happen.
    for (int next = at_ + 2; words_[at_].is("let") && next < end_; ++next)
      if (grammar_.length(next, untouched) > 2) {  // "Let the ending breathe as it does now"
        stays_ = isLet_ = true;
        return take(1);
      }
    static const int ban = meaning("ban");
    // After "leave" a removal phrase of any length counts, elsewhere it needs two words. A ban
    // needs two words as well and must not be shorter than the sparing phrase at the same spot: if
    // that has four words, the ban needs four.
    if (grammar_.length(at_, remove) > int(!words_[at_].is("leave")) ||  // "leave out", "spare us the ums"
        grammar_.length(at_, ban) > std::max(1, grammar_.length(at_, sparing) - 1))  // "not a single um"
      return false;
    // Three words ahead are enough for "leave a bit more air", where "more" is the third after the
    // verb. Such a wish asks for a change.
    for (int next = at_ + 1; next < std::min(end_, at_ + 4); ++next)  // "leave a bit more air"
      if (isAny(words_[next], {"more", "longer"})) return false;
    const bool isKept =
        isAny(words_[at_], {"forget", "ignore", "keep", "leave", "preserve", "spare", "retain"});
    // "Leave a second of silence at the end"
    static const int silence = meaning("silence"), stillness = meaning("stillness");
    // A length of silence asks for a pause to be set. In "leave a second of silence" the span "a
    // second" ends before "of", so noun points at "of" and thing at "silence".
    if (const auto span = isKept ? durationAt(words_, at_ + 1) : std::nullopt) {
      const int noun = at_ + 1 + span->length;
      const int thing = noun + int(noun < end_ && words_[noun].is("of"));
      if (thing < end_ && std::max(grammar_.length(noun, silence), grammar_.length(thing, stillness)) > 0)
        return false;
    }
    // "Keep the ums out", "leave Bob out of it"
    if (isKept && std::any_of(words_.begin() + at_, words_.begin() + end_,
                              [](const Word& word) { return word.is("out"); }))
      return false;
    static const int courtesy = meaning("courtesy");
    // "Don't forget to" is longer as a courtesy than its "don't" is as a sparing phrase. The
    // longer reading wins, and what follows is an order.
    if (const int length = grammar_.length(at_, sparing);  // "Don't forget to ..."
        length > 0 && grammar_.length(at_, courtesy) > length)
      return false;
    if (const int length = std::max(grammar_.length(at_, sparing), int(isKept || words_[at_].is("not")))) {
      // "Not that elderly" compares and spares nothing. "Not as mp3" has the same beginning, so a
      // format in third place lets it through.
      if (words_[at_].is("not") && at_ + 1 < end_ && isAny(words_[at_ + 1], {"that", "so", "as", "very"}) &&
          !(at_ + 2 < end_ && isFormat(words_[at_ + 2])))
        return false;  // "My listeners are elderly, but not that elderly"
      isNegative_ = !isKept;
      stays_ = true;
      // Of a phrase with "not" just that word is taken, even if the sparing phrase is longer, so
      // that the words behind it still reach takeObject() and takeRest().
      at_ += words_[at_].is("not") ? 1 : length;
      return true;
    }
    static const int aBit = meaning("a bit");
    if (PlainStatement::isOfUser(words_[at_])) {
      if (needs()) return true;
      if (at_ + 2 < end_ && words_[at_ + 1].is("don't") && words_[at_ + 2].is("mind")) {
        stays_ = true;
        return take(3);
      }
      const bool isWish = words_[at_].key.endsWith(u"'d");  // "I'd like the episode to start with ..."
      if (isWish || at_ + 1 >= end_ || !isAny(words_[at_ + 1], {"like", "love"})) return false;
      stays_ = true;
      at_ += 2;  // "I like some air between sentences"
      // "Some" and "a bit" ask for a remainder only: touches() then lets pauses be shortened but
      // not deleted altogether.
      limit_.isOfDegree = at_ < end_ && (words_[at_].is("some") || grammar_.length(at_, aBit) > 0);
      return true;
    }
    // "Keeps" before a word in "-ing" tells of a habit, as in "Bob keeps mumbling", and spares
    // nothing.
    for (int next = at_; next + 1 < end_; ++next)  // "I keep fiddling with the knob"
      if (isOneOf(words_[next], "keep keeps") && words_[next + 1].key.endsWith(u"ing")) return false;
    static const int rest = meaning("the rest"), fine = meaning("fine");
    // The phrase has to reach exactly to the end of the range. Nothing is taken here, so the
    // object in front is read first and takeRest() sets stays_ when it gets to the phrase.
    for (int next = at_ + 1; next < end_; ++next)  // "The second one I can live with"
      if (PlainStatement::isOfUser(words_[next]) && grammar_.length(next, fine) == end_ - next) return true;
    // The clause may open with its own object, "the pauses are fine". at_ stays where it is for
    // the main loop, and stays_ has to come from a later word.
    return grammar_.statementAt(at_) || words_[at_].is("what") || grammar_.length(at_, rest) > 0 ||
           personAt(at_) || grammar_.fillersAt(at_, end_).length > 0 || isOneOf(words_[at_], "audio sound") ||
           grammar_.subjectIn(at_, at_ + 1).meaning >= 0;
  }

  /// "Remove the ums, but | I need the uhs"
  bool needs() {
    const int verb = grammar_.wantedAt(at_, end_);
    isNeeded_ = verb > 0 && at_ > 0 && Grammar::reserves(words_[at_ - 1]) && isBehindRemoval() &&
                std::none_of(words_.begin() + verb, words_.begin() + end_,
                             [](const Word& word) { return isOneOf(word, "too also gone"); });
    stays_ |= isNeeded_;
    return isNeeded_ && take(verb + 1 - at_);
  }

  // Looks only at words before the range, so a "remove" inside the clause itself doesn't count.
  bool isBehindRemoval() const {
    static const int remove = meaning("remove"), trim = meaning("trim");
    for (int at = 0; at < begin_; ++at)
      if (grammar_.length(at, remove) > 0 || grammar_.length(at, trim) > 0) return true;
    return false;
  }

  // A person further on in the range doesn't count: the name has to start exactly at this word, as
  // callers take words from there up to its end.
  std::optional<Grammar::Person> personAt(int at) const {
    const std::vector<Grammar::Person> persons = grammar_.personsIn(at, end_);
    return !persons.empty() && persons.front().begin == at ? std::optional(persons.front()) : std::nullopt;
  }

  /// "The pauses", "the background noise"
  Subject thingAt(int at) const {
    constexpr int kLongest = 3;  // in words
    Subject thing;
    // Tries one, two and then three words and stops at the first subject whose name fills the span
    // exactly. A subject that covers only part of the span is reset, which keeps the search going.
    for (int end = at + 1; thing.meaning < 0 && end <= std::min(end_, at + kLongest); ++end)
      if (thing = grammar_.subjectIn(at, end); grammar_.length(at, thing.meaning) != end - at) thing = {};
    return thing;
  }

  // A length of 0 means that nothing was recognised, so callers can pass on the result as their
  // own answer.
  bool take(int length) {
    at_ += length;
    return length > 0;
  }

  static bool isFormat(const Word& word) { return isOneOf(word, "mp3 wav"); }

  void spareEdge(int edge) {
    // edge is -1 for the start, 1 for the end and 0 for neither. After "the start", -1, naming
    // "the end" finds the opposite side already set and marks both, since edge itself holds only
    // the latest one.
    limit_.isOfBothEdges |= limit_.edge == -edge;
    limit_.edge = edge;
  }

  // The first reading that fits wins, and the special ones stand before the general ones. Moving a
  // branch can therefore change what a phrase means, for instance "noise reduction", which would
  // otherwise reach the lookup of things.
  bool takeObject() {
    static const int filler = meaning("filler"), rest = meaning("the rest"), speech = meaning("speech"),
                     silence = meaning("silence");
    const Word& word_ = words_[at_];
    const auto found = [&](int length) {
      hasObject_ = true;
      return take(length);
    };
    if (const int other = verbLength()) return found(other);
    // With "the rest" as two words, "the rest of the sentence" grows to four for "of" and its
    // follower, then to five as that is an article, and the fifth word is "sentence". The length
    // may run past the range by then, so it is checked before that word is read and cut back when
    // taken.
    if (int length = grammar_.length(at_, rest)) {
      if (at_ + length + 1 < end_ && words_[at_ + length].is("of")) {  // "the rest of the ad"
        length += 2;
        if (isAny(words_[at_ + length - 1], {"the", "this", "that", "his", "her", "my"})) ++length;
        // "The rest of the sentence can stay": only some words of it go.
        limit_.isOfSentence = at_ + length <= end_ && isAny(words_[at_ + length - 1], {"sentence", "line"});
      }
      limit_.isOfRest = !limit_.isOfSentence;
      return found(std::min(length, end_ - at_));
    }
    if (word_.is("other") && grammar_.subjectIn(at_ + 1, std::min(end_, at_ + 2)).meaning >= 0) {
      limit_.isOfRest = true;  // "the other pauses"
      return found(2);
    }
    if (isAny(word_,
              {"short", "shorter", "normal", "small", "smaller", "usual", "natural", "little", "tiny"}) &&
        at_ + 1 < end_ && (isAny(words_[at_ + 1], {"ones"}) || grammar_.length(at_ + 1, silence) == 1)) {
      // Spares just the ordinary pauses. A step with a longer_than_ms above 0 leaves these alone
      // and still passes touches().
      limit_.isOfShort = true;
      return found(2);
    }
    static const int noiseReduction = meaning("noise reduction");
    if (const int length = grammar_.length(at_, noiseReduction)) {
      limit_.things.push_back(noiseReduction);  // It is no noise.
      return found(length);
    }
    if (isAny(word_, {"words", "text", "sentences"})) {
      limit_.isOfWords = true;
      return found(1);
    }
    if (at_ + 2 < end_ && isOneOf(word_, "in for of") && words_[at_ + 1].is("the") &&
        isOneOf(words_[at_ + 2], "file recording episode podcast export")) {
      limit_.isOfWhole = true;  // "Louder in my headphones, not in the file"
      return found(3);
    }
    if (const int length = takeSetting()) return found(length);
    // The duration is skipped without counting as an object, so something after it still has to
    // say what is needed.
    if (const auto span = isNeeded_ ? durationAt(words_, at_) : std::nullopt)
      return take(span->length);  // "... the three seconds at the end"
    static const int start = meaning("start"), finish = meaning("end");
    if (const int length = std::max(grammar_.length(at_, start), grammar_.length(at_, finish))) {
      spareEdge(grammar_.length(at_, finish) > 0 ? 1 : -1);
      return found(length);
    }
    if (word_.is("middle")) {
      limit_.isOfMiddle = true;
      return found(1);
    }
    if (isOneOf(word_, "intro introduction outro")) {
      spareEdge(word_.is("outro") ? 1 : -1);
      return found(1);
    }
    // The general word spares fillers as a kind, while "the uhs" spares only these words.
    // without() relies on the difference to go on removing the others.
    if (const Grammar::Fillers fillers = grammar_.fillersAt(at_, end_); fillers.length > 0) {
      if (fillers.words == kFillers)
        limit_.things.push_back(filler);
      else
        limit_.texts += fillers.words;
      return found(fillers.length);
    }
    // Only a refusal is noted, "not as wav". After "keep" a format is not taken here.
    if (isNegative_ && isFormat(word_)) {
      limit_.format = word_.key;
      return found(1);
    }
    if (word_.kind == Word::Kind::Quoted || kSwearWords.contains(word_.key)) {
      limit_.texts << plainText(word_.text);
      return found(1);
    }
    if (const auto person = personAt(at_)) {
      limit_.speakers << person->name;
      return found(person->end - at_);
    }
    if (isOneOf(word_, "audio sound")) {  // "Change the text, but keep the audio as it is"
      limit_.isOfSound = true;
      return found(1);
    }
    if (grammar_.length(at_, speech) > 0) {  // "Keep the voices as they are": the noise may go.
      limit_.isOfWords = true;
      return found(1);
    }
    if (const Subject subject = thingAt(at_); subject.meaning >= 0) {
      static const int master = meaning("master"), speakers = meaning("speakers");
      // After "don't", a word for the master that is also an order is meant as a verb. Returning
      // false hands it to takeRest(), which skips it as a word of doing.
      const bool isExport = subject.meaning == master && isNegative_ && grammar_.doesSomething(at_);
      if (subject.meaning == speakers && hasObject_) return take(1);  // "the levels of the speakers"
      if (subject.meaning == speakers || isExport) return false;
      limit_.isOfWhole |= subject.meaning == master;
      isOfEverything_ |= word_.is("everything");
      // With isOfWhole set no single thing is noted, since the whole already covers it.
      if (!limit_.isOfWhole) limit_.things.push_back(subject.meaning);
      return found(std::max(1, grammar_.length(at_, subject.meaning)));
    }
    // "... but not the sentence": whatever goes, it's only some words of it.
    static const int sentence = meaning("sentence");
    // "Whole" or "entire" is taken along with the noun, so "the whole sentence" yields two words
    // from "whole" on. The plural is left out, as it doesn't mean the one sentence that the order
    // is about.
    const int next = at_ + int(isAny(word_, {"whole", "entire"}));
    if (const int length = grammar_.length(next, sentence); length == 1 && !words_[next].key.endsWith(u's')) {
      if (limit_.occurrence != 0) return false;  // "The last sentence" is a place.
      limit_.isOfSentence = true;
      return found(next + length - at_);
    }
    // "Keep this one", "leave the full one"
    const bool isOfOpen = (word_.is("this") && !grammar_.hasSelection()) ||
                          isAny(word_, {"full", "long", "whole", "old", "current", "complete", "other"});
    // The adjective alone isn't enough: in "the long pauses" it must not spare the entire
    // recording. It counts at the end of the range or before a word such as "one" or "as". "This"
    // counts only without a selection, which it would otherwise point at.
    const int one = isOfOpen ? at_ + 1 : end_;
    if (isOfOpen && (one == end_ || isAny(words_[one], {"one", "as", "alone", "like", "untouched"}))) {
      limit_.isOfWhole = true;
      return found(1 + int(one < end_ && words_[one].is("one")));
    }
    static const int composition = meaning("composition"), original = meaning("original");
    if (const int length = std::max({grammar_.length(at_, composition), grammar_.length(at_, original),
                                     grammar_.compositionLength(at_)})) {
      limit_.isOfWhole = true;
      return found(length);
    }
    if (const auto place = ordinalAt(words_, at_)) {
      limit_.occurrence = int(place->value);
      return found(place->length);
    }
    if (word_.is("what") && at_ + 2 < end_ && isAny(words_[at_ + 2], {"say", "says", "said"})) {
      limit_.isOfWords = true;
      return found(3);
    }
    static const int volume = meaning("volume");
    if (isAny(word_, {"its", "their"}) && grammar_.length(at_ + 1, volume) > 0) {
      // isOfSame holds back nearly every change to the recording, and isOfLevel makes an exception
      // for the tools that separate.
      limit_.isOfSame = limit_.isOfLevel = true;
      return found(1 + grammar_.length(at_ + 1, volume));
    }
    if (isAny(word_,
              {"it", "them", "that", "those", "these", "anything", "they", "it's", "they're", "that's"})) {
      limit_.isOfSame = true;
      return found(1);
    }
    if (isNegative_ && word_.is("any") && at_ + 1 == end_) {  // "Don't delete any"
      limit_.isOfSame = true;
      return found(1);
    }
    if (isNegative_ && isAny(word_, {"completely", "entirely", "totally", "fully", "gone", "all", "too"})) {
      // Refuses only the extreme: after "don't remove it completely" a step that merely lowers it
      // can still pass.
      limit_.isOfDegree = true;
      return found(1);
    }
    return false;
  }

  /// "Don't | play it yet": how many words tell to do what changes nothing anyway
  int verbLength() {
    // After "keep" these words would be no verbs, so only a negative opening gets further. In
    // "don't play it yet" the count starts at "play" and takes "it" and "yet" along, which gives
    // 3.
    if (!isNegative_) return 0;
    const bool isOfPlayer = isOneOf(words_[at_], "play start jump go skip"),
               isOfFile = isOneOf(words_[at_], "export save download"),
               isElsewhere = isOneOf(words_[at_], "upload publish send share post apply accept confirm");
    if (!isOfPlayer && !isOfFile && !isElsewhere) return 0;
    limit_.isOfPlayer |= isOfPlayer;
    limit_.isOfFile |= isOfFile;
    // Nothing in the plan is held back by "don't publish it" alone: isOfRest makes touches() pass
    // all but the settings that are named.
    limit_.isOfRest |= isElsewhere;
    int end = at_ + 1;
    while (end < end_ && isOneOf(words_[end], "it that this anything any anywhere to there yet now")) ++end;
    return end - at_;
  }

  /// "The exciter", "the speaker names"; "Bob's volume" is what he is about.
  int takeSetting() {
    const bool isOther = words_[at_].is("other");
    // Skips a leading "other" or "speaker", which still counts in the result: "speaker names"
    // gives 2 if the setting itself is one word.
    const int at = at_ + int(isOther || isOneOf(words_[at_], "speaker speakers speaker's speakers'"));
    int longest = 0;
    for (const auto& [setting, tools] : settings()) longest = std::max(longest, grammar_.length(at, setting));
    // Once a speaker is named, the setting belongs to the name. The word is left over then, and
    // takeRest() can skip "volume" as one that adds nothing.
    if (longest == 0 || at + longest > end_ || !limit_.speakers.isEmpty()) return 0;
    // "Cut the intro, but the name of the show stays": it is said there.
    if (words_[at_].is("name") && isBehindRemoval()) return 0;
    limit_.isOfRest |= isOther;
    // Settings that share the longest match are all noted. With "other" none is, as the Limit is
    // then about whatever the order doesn't name.
    for (const auto& [setting, tools] : settings())
      if (!limit_.isOfRest && grammar_.length(at, setting) == longest) limit_.things.push_back(setting);
    return at + longest - at_;
  }

  /// What says that it stays, and words that tell nothing
  bool takeRest() {
    if (isLet_ && hasObject_ && isOneOf(words_[at_], "breathe play fade ring sound run talk speak go flow"))
      return take(1);
    static const int keep = meaning("keep"), untouched = meaning("untouched"), fine = meaning("fine"),
                     filling = meaning("filling"), closing = meaning("closing"), passage = meaning("passage"),
                     lines = meaning("lines"), inThere = meaning("in there"), volume = meaning("volume");
    // Here "left" is a direction. It has to be caught before the phrases for keeping are tried,
    // and refusing it fails the whole reading.
    if (words_[at_].is("left") && ((at_ + 2 < words_.size() && words_[at_ + 2].is("right")) ||
                                   (at_ > begin_ && words_[at_ - 1].is("the")) ||
                                   !limit_.speakers.isEmpty()))  // "Ann to the left", "Bob left"
      return false;
    const bool isPraise =  // "Bob was great. Shorten the pauses."
        begin_ == 0 && at_ > 0 && isOneOf(words_[at_ - 1], "was were") && !limit_.speakers.isEmpty() &&
        grammar_.length(at_, fine) > 0;
    if (isPraise) return false;
    if (const int length = std::max(grammar_.length(at_, keep), grammar_.length(at_, fine))) {
      stays_ = true;
      return take(length);
    }
    if (isOneOf(words_[at_], "excluded excepted exempted")) {  // "Everyone louder, Ann excluded"
      stays_ = true;
      return take(1);
    }
    const bool isOfOthers = limit_.isOfRest || limit_.occurrence != 0;  // "The rest is lovely"
    if (isOfOthers && isOneOf(words_[at_], "lovely nice beautiful brilliant excellent wonderful charming")) {
      stays_ = true;
      return take(1);
    }
    static const int remove = meaning("remove");
    static const int mute = meaning("mute");  // "Don't mute it, lower it"
    if (const int length =
            isNegative_ ? std::max(grammar_.length(at_, remove), grammar_.length(at_, mute)) : 0) {
      // What is refused is the removal, not every change, so touches() can let a step pass that
      // neither removes words nor deletes silences.
      limit_.isOfRemoval = true;
      return take(length);
    }
    static const std::vector<int> moving = meanings({"raise", "reduce", "mute"});
    // Only notes that loudness is meant. No word is taken, and the branches below go on from the
    // same one.
    limit_.isOfLevel |=
        isNegative_ && std::ranges::any_of(moving, [&](int way) { return grammar_.length(at_, way) > 0; });
    // The verb behind "don't" adds nothing more, as the opening has already said that things stay.
    // One word is taken at a time, so its object is read next.
    if (isNegative_ &&
        (grammar_.doesSomething(at_) || isAny(words_[at_], {"touch", "change", "alter", "modify", "affect",
                                                            "delete", "cut", "do", "any", "yet"})))
      return take(1);
    // "Keep the pauses short", and "keep Bob's answer", which is a place
    if (isAny(words_[at_], {"short", "brief", "quick", "just", "question", "answer", "joke", "story"}))
      return false;
    static const int rest = meaning("the rest");  // "Leave it under the rest"
    if (isOneOf(words_[at_], "under behind in at for on with") && at_ + 1 < end_ &&
        grammar_.length(at_ + 1 + int(words_[at_ + 1].is("the")), rest) > 0)
      return take(1);
    limit_.isOfLevel |= words_[at_].is("as") && at_ + 1 < end_ && words_[at_ + 1].is("loud");
    const int next = at_ + 1;  // "Leave it in", but not "leave it in the last sentence"
    const bool isPlace = isAny(words_[at_], {"in", "from", "during"}) && next < end_ &&
                         words_[next].kind != Word::Kind::Break && !personAt(next) && !limit_.isOfRest;
    if (const int length = grammar_.length(at_, closing); length > 1 && at_ + length == end_)
      return take(length);  // "... as well"
    for (const int idle : {untouched, inThere, filling, closing, passage, lines, volume})
      if (const int length = grammar_.length(at_, idle)) {
        // Only a phrase of three words or more, or a plain "unchanged" or "untouched", says by
        // itself that something stays. Shorter ones are skipped and leave stays_ as it was.
        stays_ |=
            idle == untouched && (length > 2 ||  // "..., everything else as it was", "the rest unchanged"
                                  isOneOf(words_[at_], "unchanged untouched"));
        // In "leave it in the last sentence" the "in" opens a place. A match of that one word
        // gives a length of 0 and so fails the reading, while a longer match, as for "in there",
        // passes.
        return take(length > 1 || !isPlace ? length : 0);
      }
    if (isOneOf(words_[at_], "sounds sound feels feel seems seem looks")) return take(1);  // "... natural"
    // The answer turns into a length of 1 or 0, so a word outside this list ends the reading with
    // no Limit.
    return take(isAny(words_[at_], {"can",  "must",    "should", "may",   "all",   "hers", "her",   "his",
                                    "my",   "mine",    "theirs", "work",  "works", "read", "reads", "timing",
                                    "pace", "pacing",  "rhythm", "one",   "ones",  "way",  "on",    "too",
                                    "yet",  "already", "though", "wants", "itself"}));
  }

  const Grammar& grammar_;
  const Words& words_;
  const int begin_;
  int at_;
  int end_;
  Limit limit_;
  // Set by openings such as "don't", "not" and "without ...ing". It decides whether words of doing
  // may follow and whether a format or "completely" counts.
  bool isNegative_ = false;
  bool stays_ = false;
  // Also guards the main loop: "and" before an order, or a "goes", ends the reading only after an
  // object was found.
  bool hasObject_ = false;
  bool isNeeded_ = false;
  bool isLet_ = false;  ///< "Let the music play as it does"
  bool isOfEverything_ = false;
};

}  // namespace

// Both positions must lie within the words of the grammar. An empty result means that the range
// doesn't read as a clear limit, and the caller may treat it as something else.
std::optional<Limit> limitIn(const Grammar& grammar, int begin, int end) {
  return Reader(grammar, begin, end).read();
}

// Tells whether the cap applied to at least one step. With a mostChange of 3, a change of 5
// becomes 3 and one of -5 becomes -3. A highest level concerns only steps that raise, so a plan
// that only lowers isn't capped by it.
bool Limit::caps(QList<Step>& steps) const {
  bool isCapped = false;
  for (Step& step : steps) {
    if (step.level == Level::None || step.change == 0) continue;
    isCapped |= mostChange || step.change > 0;
    if (step.change > 0) step.highest = highest;
    if (mostChange) step.change = std::clamp(step.change, -*mostChange, *mostChange);
  }
  return isCapped;
}

bool Limit::permits(QList<Step>& steps) const {
  if (highest || mostChange) return caps(steps);
  if (isOfBothEdges) {
    // The flag has to be cleared in both copies, or the calls below would split again without end.
    // The second copy sees what the first has narrowed: trimming both ends is first cut down to
    // the start and then refused, as the start is to stay, too.
    Limit one = *this, other = *this;
    one.isOfBothEdges = other.isOfBothEdges = false;
    other.edge = -edge;
    return one.permits(steps) && other.permits(steps);
  }
  // "Ann is fine, make Bob louder and remove the noise"
  const bool isOfLevels =
      !speakers.isEmpty() && texts.isEmpty() && things.empty() &&
      std::ranges::any_of(steps, [](const Step& step) { return isTool(step, {"set_speaker_gain"}); });
  // The result is gathered apart and assigned at the end, so a refusal in this loop leaves the
  // caller's steps as they were.
  QList<Step> left;
  for (const Step& step : steps) {
    const std::string_view tool = step.tool;
    if (tool == "reject_pending" && !isOfRest && !isOfWhole && !isOfSame) return false;  // They go together.
    // Work on a copy or a new composition leaves the kept one alone, so the plan passes as it is.
    // Order counts: a step that touches the whole before this one is looked at first and may
    // already be refused.
    if (isOfWhole && (tool == "duplicate_composition" || tool == "create_composition")) return true;
    if (!touches(step) || (isOfLevels && isTool(step, {"set_background_noise_level", "open_export"}))) {
      left << step;
      continue;
    }
    const QList<Step> narrowed = without(step);
    if (narrowed.isEmpty()) return false;
    left << narrowed;
  }
  steps = left;
  return true;
}

// Goes from the most specific kind of limit to the broadest, and the first that applies decides. A
// later check may therefore rely on the earlier ones not having matched.
bool Limit::touches(const Step& step) const {
  const std::string_view tool = step.tool;
  // Only the first place is looked at. A place given as "within" merely says where to search, so
  // the sentence itself isn't what goes.
  const bool areWhole = !step.places.isEmpty() && step.places[0].target.isSentence &&
                        std::string_view(step.places[0].argument) != "within";
  const bool isOfSentences =
      tool == "delete_sentences" || tool == "delete_speaker" || tool == "keep_only" || areWhole;
  // An export without a format counts as mp3, so "not as mp3" also holds back one that names none.
  if (!format.isEmpty())
    return isTool(step, {"open_export"}) &&
           step.arguments.value("audio_format", "mp3") == format.toStdString();
  if (isOfSentence && !isOfSentences) return false;
  if (isOfSentence && things.empty() && texts.isEmpty() && speakers.isEmpty()) return true;
  if (isOfPlayer || isOfFile)
    return isOfFile ? isTool(step, {"open_export"})
                    : step.arguments.value("play", false) || step.arguments.value("action", "") == "play";
  const auto isAmong = [&](int one) { return std::ranges::find(things, one) != things.end(); };
  const auto isSetBy = [&](const auto& setting) {
    const std::string name = Lexicon::instance().name(setting.first).toStdString();
    // One call of set_velmor may set just one value. With "exciter" as its only argument it
    // doesn't touch the sublift, but a reset touches all of them, and "velmor" itself is touched
    // by every such call.
    const bool isOfOther =  // "The exciter on 20 percent, and leave the sublift"
        isTool(step, {"set_velmor"}) && name != "velmor" && !step.arguments.contains(name) &&
        !step.arguments.contains("reset");
    return !isOfOther && isAmong(setting.first) && setting.second.contains(QLatin1String(step.tool));
  };
  // Comes before the test for changes to the recording, so a named setting is kept even if its
  // tool doesn't change the recording.
  if (std::ranges::any_of(settings(), isSetBy)) return true;
  if (isOfRest || !changesRecording(step) || isTool(step, {"switch_composition"}) ||
      (isOfLevel && tool.starts_with("separate_")))
    return false;
  static const int silence = meaning("silence");
  const int thing = thingOf(step);
  if (tool == "change_speed" && isAmong(silence)) return true;  // It changes them, too.
  // Deleting silences takes no words away and has to be told apart, as its name begins like the
  // others.
  const bool removesWords = (tool.starts_with("delete_") && tool != "delete_silences") || tool == "keep_only";
  if (isOfDegree && !things.empty())
    return isAmong(thing) &&
           (tool == "delete_silences" || step.arguments.value("gain_db", 0.0) <= kLowestLevel);
  // A missing gain_db reads as 0.0, so only a step that really brings the level down to
  // kLowestLevel counts as silencing.
  if (isOfDegree) return thing < 0 || removesWords || step.arguments.value("gain_db", 0.0) <= kLowestLevel;
  // A missing longer_than_ms reads as 0, which means all pauses, the short ones included.
  if (isOfShort) return thing != silence || step.arguments.value("longer_than_ms", 0) == 0;
  if (isOfMiddle) return tool != "trim_edge_silence";
  if (edge != 0) return touchesEdge(step);
  if (isOfRemoval && !removesWords && tool != "delete_silences") return false;
  if (isOfSame) return tool != "accept_pending";
  if (isOfWhole) return true;
  const Target* const target = step.places.isEmpty() ? nullptr : &step.places[0].target;
  // The speaker of the step comes before that of its place. If both are missing, who is empty and
  // the step isn't excused by the check for other speakers.
  const QString who = step.speaker ? *step.speaker : target ? target->speaker : QString();
  const auto isSpeakers = [&](const QString& name) { return isOfSpeaker(name); };
  if (!speakers.isEmpty() && !who.isEmpty() && !isOfSpeaker(who)) return false;
  if (!speakers.isEmpty() && tool == "set_master_gain") return isOfEveryone && step.change != 0;
  if (!speakers.isEmpty() && (std::ranges::any_of(step.spared, isSpeakers))) return false;
  if (occurrence != 0) {
    // Place 0 stands for all occurrences. With the first one kept, a step for the second passes,
    // while one for all of them touches it.
    const int place = target ? target->occurrence : step.arguments.value("occurrence", 0);
    return place == 0 || place == occurrence;
  }
  if ((isOfWords || isOfSound) && removesWords) return true;
  if (isOfSound)
    return isTool(step, {"replace_with_voice", "change_speed", "set_speaker_gain", "set_master_gain",
                         "set_velmor", "apply_velmor_auto", "correct_loudness"});
  if (isAmong(thing)) return true;
  // Without texts a speaker is enough only if no thing was named: "leave Bob's pauses" doesn't
  // hold back his other changes.
  if (texts.isEmpty()) return things.empty() && !isOfWords && !speakers.isEmpty();
  // True for one word said again and again: "no no" has two words and "no" is found twice. Keeping
  // such a text conflicts with removing repeats.
  const auto isRepeat = [](const QString& text) {
    const QStringList words = text.split(u' ');
    return words.size() > 1 && words.count(words[0]) == words.size();
  };
  if (tool == "remove_adjacent_repeats" && std::ranges::any_of(texts, isRepeat)) return true;
  if (const QStringList words = soughtBy(step); !words.isEmpty())
    return std::ranges::any_of(texts, [&](const QString& text) { return words.contains(text); });
  if (thing >= 0 || !removesWords) return false;
  // Other words may hold these.
  const bool isOfText =
      target && target->kind == Target::Kind::Text && !target->isSentence && !target->isTopic;
  const QString text = isOfText                             ? target->text
                       : step.arguments.contains("phrases") ? step.arguments["phrases"][0].get<QString>()
                                                            : QString();
  // Compares both ways: keeping "you know" conflicts with cutting "you know what", and the
  // reverse. If the step doesn't tell its text, it counts as touching.
  return text.isEmpty() || std::ranges::any_of(texts, [&](const QString& kept) {
           return plainText(text).contains(kept) || kept.contains(plainText(text));
         });
}

bool Limit::touchesEdge(const Step& step) const {
  const std::string_view tool = step.tool;
  if (tool == "trim_edge_silence")
    return step.arguments.value("edge", edge > 0 ? "end" : "start") == (edge > 0 ? "end" : "start");
  const Target* const target = step.places.isEmpty() ? nullptr : &step.places[0].target;
  // A step without a place works everywhere, the edges included.
  if (target == nullptr) return true;
  if (target->kind == Target::Kind::Time)
    return edge > 0 ? target->endMs == Target::kToTheEnd : target->startMs == 0;
  // The first sentence has occurrence 1 and the last -1, the opposite sign of edge. Places that
  // are neither times nor text count as touching.
  return target->kind != Target::Kind::Text || (target->isSentence && target->occurrence == -edge);
}

/// "Remove the fillers, the you knows can stay", "... but leave Bob's"
QList<Step> Limit::without(const Step& step) const {
  // An empty list means that the step can't be narrowed, on which permits() refuses the plan. Here
  // trimming goes on at the other end, so with the start kept, -1, only "end" is trimmed. A step
  // that already names its edge has nothing left to do.
  if (edge != 0 && step.places.isEmpty() && !step.except) {  // "Trim the ends, but the start is fine"
    Step limited = step;
    const std::string_view tool = step.tool;
    if (tool == "trim_edge_silence" && !step.arguments.contains("edge"))
      limited.arguments["edge"] = edge > 0 ? "start" : "end";
    else if (tool == "shorten_pauses" || tool == "delete_silences")
      limited.except = Step::Place{edge > 0 ? "after" : "before", {.kind = Target::Kind::Everything}};
    else
      return {};
    return {limited};
  }
  const bool isOfPauses = isTool(step, {"shorten_pauses", "delete_silences"});
  // Works only for a step about everybody and everywhere. One that has a speaker, a place or an
  // exception already can't take this one on top.
  if (isOfPauses && !speakers.isEmpty() && !step.speaker && step.places.isEmpty() && !step.except) {
    Step limited = step;  // "Shorten everybody's pauses, but leave Bob's"
    limited.isForEachTurn = limited.isForOthers = true;
    limited.spared = speakers;
    return {limited};
  }
  if (occurrence != 0) {  // "Every “you know” except the first one"
    // The step is built anew around the words it seeks, with the kept occurrence as exception. A
    // place or a speaker would get lost in that, so such steps are refused.
    QStringList words = soughtBy(step);
    if (step.arguments.contains("phrases")) words = step.arguments["phrases"].get<QStringList>();
    if (words.isEmpty() || !step.places.isEmpty() || step.speaker) return {};
    return {{.tool = "delete_between", .anyOf = words, .exceptOccurrence = occurrence}};
  }
  // A master gain can't leave out one voice, so it becomes a gain for each speaker except the
  // spared ones. Only the change and the remark are carried over.
  if (isTool(step, {"set_master_gain"}) && !speakers.isEmpty())
    return {{.tool = "set_speaker_gain",
             .level = Level::Speaker,
             .change = step.change,
             .remark = step.remark,
             .isForEachSpeaker = true,
             .isForOthers = true,
             .spared = speakers}};
  // This local name hides the method isOfSpeaker() for the rest of the function.
  const bool isOfSpeaker = isTool(step, {"delete_speaker"}) && step.speaker && step.places.isEmpty();
  const bool isOfSentences = step.places.size() == 1 && step.places[0].target.kind == Target::Kind::Text &&
                             step.places[0].target.isSentence;
  // All texts need more than one word. Only then are they passages to be cut around, and single
  // words go on to the filler rules below.
  const bool areLong =
      !texts.isEmpty() && std::ranges::all_of(texts, [](const QString& text) { return text.contains(u' '); });
  if (areLong && (isOfSpeaker || isOfSentences)) {  // "Cut the ad, but keep “use the code crumb”"
    // The texts are attached to places[0], which a step about sentences has. For a speaker,
    // deletingWithout() has to supply it.
    Step limited = isOfSpeaker ? deletingWithout(step, {}) : step;
    for (const QString& text : texts)
      limited.places[0].target.spared << Target{.kind = Target::Kind::Text, .text = text, .isQuoted = true};
    return {limited};
  }
  static const int filler = meaning("filler");
  if (thingOf(step) != filler || step.speaker || !step.places.isEmpty()) return {};
  // From "um", "uh" and "you know" with "you know" kept, "um" and "uh" remain to be removed. If
  // only a speaker is spared, all words move to spared, and the single step below removes them
  // from everybody else.
  QStringList words = soughtBy(step), spared = texts.isEmpty() ? words : texts;
  // Here the fillers as such are to stay, so nothing of the step is left.
  if (speakers.isEmpty() && texts.isEmpty()) return {};
  for (const QString& word : std::as_const(spared)) words.removeAll(word);
  QList<Step> left;
  if (!words.isEmpty()) {
    left << seeking(step, words);
  }
  if (!speakers.isEmpty())
    left << Step{.tool = "delete_between", .anyOf = spared, .exceptSpeakers = step.exceptSpeakers + speakers};
  return left;
}

bool Limit::isOfSpeaker(const QString& name) const {
  return std::ranges::any_of(speakers, [&](const QString& speaker) { return isSameSpeaker(name, speaker); });
}

// Looks past the caller's range to the last word of all, so callers must check the end themselves.
// The name has to follow "without" directly, and the word behind it must exist before it is read.
std::optional<Grammar::Person> unchangedAt(const Grammar& grammar, int at) {
  const Words& words = grammar.words();
  if (!words[at].is("without")) return std::nullopt;
  const std::vector<Grammar::Person> persons = grammar.personsIn(at + 1, int(words.size()));
  const bool isOne = !persons.empty() && persons[0].begin == at + 1 && persons[0].end < words.size() &&
                     isOneOf(words[persons[0].end], "changing moving getting becoming");
  return isOne ? std::optional(persons[0]) : std::nullopt;
}
