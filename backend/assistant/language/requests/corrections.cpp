#include "backend/assistant/language/requests/corrections.h"

#include "backend/assistant/language/clauses/moods.h"
#include "backend/assistant/language/grammar/hearing.h"
#include "backend/assistant/language/measures.h"
#include "backend/assistant/language/requests/labelled_parts.h"
#include "backend/assistant/language/requests/names.h"
#include "backend/assistant/language/requests/readings.h"
#include "backend/assistant/language/step_objects.h"
#include "backend/assistant/language/words/small_words.h"
#include "backend/assistant/language/words/spelling.h"
#include "backend/assistant/language/words/texts.h"

namespace {

constexpr int kLongestLead = 8;  // in words
constexpr int kStray = 1;
constexpr int kLongestName = 3;  // in words

bool isDescriptive(const Word& first) {
  return isAny(first, {"the", "a", "an", "my", "our", "his", "her", "their", "your", "like", "what", "how",
                       "why", "because", "just", "very", "so", "really"});
}

bool isWrongWord(const Word& word) {
  return isAny(word, {"wrong", "incorrect", "typo", "mistake", "correction", "misspoke", "misheard",
                      "mistaken", "misspelled", "misspelt", "error", "false", "incorrectly", "wrongly"});
}

/// "Two words", "with a hyphen": only the word itself shows where
bool isOfParts(const Spelling& spelling) {
  return spelling.kind == Spelling::Kind::Apart || spelling.kind == Spelling::Kind::Hyphen;
}

bool isRightWord(const Word& word) { return isAny(word, {"right", "correct", "true", "accurate"}); }

}  // namespace

/// Goes through the words once, and takes them for what they tell.
class RequestedCorrections::Reader {
  using enum CorrectionWords::Trait;
  using Manner = CorrectionWords::Manner;
  using Place = CorrectionWords::Place;
  using Verb = CorrectionWords::Verb;

 public:
  Reader(const RequestedCorrections& all, int begin, int end, const Subject& subject)
      : all_(all),
        subject_(subject),
        grammar_(all.grammar_),
        words_(all.grammar_.words()),
        begin_(begin),
        at_(begin),
        end_(end),
        hearing_(hearingIn(grammar_, begin, end)) {}

  std::optional<Told> read() {
    // "It is 2018, | not 2019, ...": half of a correction
    const bool isRest = begin_ > 0 && begin_ < end_ && words_[begin_].is("not") &&
                        !QStringView(u".!?\n").contains(words_[begin_ - 1].text);
    if (isRest || isOfLoudness()) return std::nullopt;
    while (at_ < end_)
      if (leavesIt() || (!skipThreat() && !skipIdle() && !takeManner() && !takeTelling()))
        return std::nullopt;
    if (isFine_) return std::nullopt;
    auto reading = pointedAt();
    if (!reading) reading = assignedToStranger();
    if (!reading) reading = assigned();
    if (!reading) reading = renamed();
    if (reading && asksForMore()) return std::nullopt;
    if (!reading && !isOfName_ && !isOfVoice_) reading = replaced();
    if (!reading) return std::nullopt;
    reading->isCorrection = true;
    return Told{cost_, std::move(*reading), std::move(texts_)};
  }

  /// "Speaker 3 could be Tom", "... is either Tom or Tim", "Ann's old name was Anna"
  bool isGuess() const {
    for (int at = begin_; at < end_; ++at) {
      const Word& next = words_[std::min(at + 1, end_ - 1)];
      if (words_[at].is("either") || (isAny(words_[at], {"could", "might", "may"}) && next.is("be")) ||
          (words_[at].is("used") && next.is("to")) || (words_[at].is("named") && next.is("after")) ||
          (isOneOf(words_[at], "maybe perhaps possibly") && isAny(next, {"it", "it's"}) &&
           !isAny(words_[std::min(at + 2, end_ - 1)], {"should"})) ||
          (isAny(words_[at], {"old", "former", "maiden", "previous"}) && next.is("name")))
        return true;
    }
    return false;
  }

 private:
  enum class Role { Wrong, Said, Right };
  /// "The baker | is from | Porto"
  struct Telling {
    Role role = Role::Right;
    unsigned traits = 0;
    Span lead = {};
    QString who = {};  ///< the speaker who does it
    Span object = {};
    bool isHeard = false;  ///< somebody shall say it.
    int begin = 0;         ///< of its first word
  };
  bool isBreak(int at) const { return words_[at].kind == Word::Kind::Break; }
  /// "One word they're shouting" tells nothing of how it is written.
  bool isOfLoudness() const {
    static const int alternately = meaning("alternately"), shouts = meaning("shouts"),
                     whispers = meaning("whispers");
    return grammar_.length(begin_, alternately) > 0 &&
           (grammar_.length(end_ - 1, shouts) > 0 || grammar_.length(end_ - 1, whispers) > 0);
  }

  // ---- What stands there

  /// "... so leave it", "... but don't put that": another clause, which takes it back
  bool leavesIt() const {
    return at_ + 1 < end_ && isOneOf(words_[at_], "and so but") &&
           isOneOf(words_[at_ + 1], "leave keep don't") && !hasManner(at_ + 1);
  }

  /// "..., otherwise the code doesn't work"
  bool skipThreat() {
    if (!isOneOf(words_[at_], "otherwise or") || !grammar_.givesReason(at_)) return false;
    while (at_ < end_ && !isBreak(at_)) ++at_;
    return true;
  }

  bool skipIdle() {
    static const int courtesy = meaning("courtesy"), exclaiming = meaning("exclaiming"),
                     closing = meaning("closing"), says = meaning("says");
    const bool isWhere =  // "Where he says 2019, it should be 2018"
        at_ == begin_ && at_ + 2 < end_ && isOneOf(words_[at_], "when where") &&
        grammar_.length(at_ + 2, says) > 0;
    if (isBreak(at_) || isWhere || isAny(words_[at_], {"and", "but", "then", "because"}) ||
        (at_ == begin_ && words_[at_].is("also"))) {
      ++at_;
      return true;
    }
    const int last = grammar_.length(at_, closing);
    const bool isClosing = last > 0 && (at_ + last >= end_ || isBreak(at_ + last));
    if (last > 2 && isClosing && at_ + last <= end_) {  // "..., you mixed them up"
      at_ += last;
      return true;
    }
    static const int requesting = meaning("requesting");
    constexpr int kLongestVerb = 3;  // in words, but "is it possible that" is none
    if (const int asked = grammar_.length(at_, requesting); asked > kLongestVerb && at_ + asked < end_) {
      at_ += asked;
      return true;
    }
    if (hasManner(at_) || verbAt(at_)) return false;
    int length = std::max(grammar_.length(at_, courtesy), grammar_.length(at_, exclaiming));
    const bool isSubject = at_ + 1 < end_ && verbAt(at_ + 1) &&  // "Damn should be darn"
                           (placeAt(at_ + 1).traits & (Is | IsDue)) != 0 &&
                           (placeAt(at_ + 1).traits & Person) == 0;
    if (isSubject) return false;
    if (isClosing) length = std::max(length, last);
    const int behind = at_ + length;
    const bool isOfMistake = length > 0 && behind < end_ && CorrectionWords::isMistake(words_[behind - 1]) &&
                             isAny(words_[behind], {"in", "of"});  // "There's a typo in ..."
    if (isOfMistake) --length;
    if (length == 0 || at_ + length > end_) return false;
    at_ += length;
    return true;
  }

  /// "In his voice", "only in the text", "everywhere", "in capitals", "can you fix that"
  bool takeManner() {
    const Place& place = placeAt(at_);
    if (place.length == 0 || at_ + place.length > end_) return false;
    isAsked_ |= place.manner == Manner::Asked;
    isEverywhere_ |= place.manner == Manner::Everywhere;
    if (place.manner == Manner::First) occurrence_ = 1;
    if (place.manner == Manner::Last) occurrence_ = -1;
    if (place.spelling) spelling_ = place.spelling;
    for (int at = at_; at < at_ + place.length && place.manner == Manner::Asked; ++at) {
      isOfName_ |= isAny(words_[at], {"label", "labels", "tag", "tags"}) ||
                   (at > at_ && isAny(words_[at], {"name", "names"}) &&
                    isAny(words_[at - 1], {"my", "his", "her", "their", "our", "speaker"}));
      isOfName_ |=
          isAny(words_[at], {"him", "her"}) && at > at_ && isAny(words_[at - 1], {"rename", "relabel"});
    }
    at_ += place.length;
    return true;
  }

  const Place& placeAt(int at) const { return all_.here_[at]; }
  const Verb* verbAt(int at) const {
    const auto& verb = placeAt(at).verb;
    return verb && verb->end <= end_ ? &*verb : nullptr;
  }
  bool hasManner(int at) const { return placeAt(at).length > 0 && at + placeAt(at).length <= end_; }

  /// Where a text ends
  bool isStop(int at) const {
    static const int joint = meaning("joint");
    const bool isMore =  // "... 2018 and also export it"
        grammar_.length(at, joint) > 1 || isAny(words_[at], {"then", "also", "plus"});
    const bool isLimit =  // "... 2018 and leave the speed as it is"
        at + 1 < end_ && isOneOf(words_[at], "and so") && isOneOf(words_[at + 1], "leave keep don't");
    const bool isAsking =  // "... listening there | can we have her say ..."
        at + 1 < end_ && isOneOf(words_[at], "can could") && isOneOf(words_[at + 1], "we you i");
    static const int closing = meaning("closing");
    const int last = grammar_.length(at, closing);  // "... | without recording it again"
    const bool isClosing = last > 2 && (at + last >= end_ || isBreak(at + last));
    if (isBreak(at) || words_[at].is("but") || isMore || isLimit || isAsking || isClosing) return true;
    if (isAny(words_[at], {"and", "so"}))
      return at + 1 >= end_ || verbAt(at + 1) || hasManner(at + 1) || (placeAt(at + 1).traits & Person) != 0;
    return hasManner(at);
  }

  /// "He didn't say slipped | he said flipped"
  bool beginsAnew(int at) const {
    const Verb* const verb = verbAt(at);
    if (isOneOf(words_[at], "me him them us now in there here")) return false;  // "... me | instead of ..."
    return verb && ((verb->traits & (Negates | IsDue)) != 0 || !verb->who.isEmpty() ||
                    (placeAt(at).traits & (Person | Puts)) != 0);
  }

  /// "That's not speaker 3 | that was Ann"
  bool pointsAnew(int begin, int at) const {
    return isAny(words_[at], {"that", "this", "it"}) && at + 1 < end_ &&
           isAny(words_[at + 1], {"is", "was"}) && !speakerIn({begin, at}).isEmpty();
  }

  /// "Put Bob's tip before the part where he says ...", "put a pause where he says ...": it goes there, and
  /// is no text.
  bool isPlacing(int verb, Span text) const {
    const auto has = [&](Span words, SmallWords keys) {
      return std::any_of(words_.begin() + words.begin, words_.begin() + words.end,
                         [&](const Word& word) { return isOneOf(word, keys); });
    };
    if (text.isEmpty() || !has({verb, text.begin}, "put") || withoutNoun(text).begin > text.begin)
      return false;
    const Span owner = placeAt(text.begin).speaker;
    const bool isThing =
        isOneOf(words_[text.begin], "the a an some this that my our his her their") ||
        (!owner.isEmpty() && owner.end < text.end && words_[owner.end - 1].key.endsWith(u"'s"));
    return isThing &&
           has({text.begin, std::min(text.end + 1, end_)}, "where when whenever before after behind");
  }

  /// "Ann should say the new one", "make him say the right year": what it is was told before.
  bool isNamedBefore(Span text) const {
    return text.size() == 3 && isAny(words_[text.begin], {"the", "that", "his", "her"}) &&
           isOneOf(words_[text.begin + 1], "new right correct proper real actual current") &&
           (words_[text.begin + 2].is("one") || CorrectionWords::isKindOfText(words_[text.begin + 2]));
  }

  /// "The spelling is off"
  bool isOff(Span told) const {
    return told.size() == 1 && told.begin > 1 && words_[told.begin].is("off") &&
           CorrectionWords::isKindOfText(words_[told.begin - 2]);
  }

  bool takeTelling() {
    const Verb* verb = nullptr;
    int next = at_;
    while (next < end_ && (next == at_ || !isStop(next)) && !(verb = verbAt(next)))
      if (++next - at_ > kLongestLead) return false;
    const bool isOfMistake =
        verb && (verb->traits & Negates) != 0 && CorrectionWords::isMistake(words_[next]);
    if (!isOfMistake && !isPlain({at_, next})) return false;
    Telling telling = {.lead = {at_, next}, .begin = at_};
    cost_ += kStray * telling.lead.size();
    if (!verb) {
      const bool isSaid = grammar_.statementAt(at_) || !placeAt(at_).speaker.isEmpty();  // "Bob feeds it ..."
      for (int lead = at_ + 1; isSaid && lead + 1 < next && telling.object.isEmpty(); ++lead)
        if (isAny(words_[lead], {"in", "from", "at", "on", "it", "him", "her", "them"}))
          telling = {.traits = Is | Leads, .lead = {at_, lead + 1}, .object = trimmed({lead + 1, next})};
      if (telling.object.isEmpty())
        addBare(telling.lead);
      else
        tellings_ << telling;
      at_ = next;
      return true;
    }
    constexpr unsigned kTelling = Is | Says | Writes | Puts | IsDue;
    // "Bob should take a moment before he says it": he does something else than to say another text.
    if (verb->traits != 0 && (verb->traits & (Negates | kTelling)) == IsDue && !hearing_.isHeard())
      return false;
    if ((verb->traits & kTelling) == 0 && !telling.lead.isEmpty() && !isOfMistake) {
      const bool isTime =  // "Bob is too fast when he says ..."
          std::any_of(words_.begin() + next, words_.begin() + verb->end, [](const Word& word) {
            return isAny(word, {"when", "where", "whenever", "wherever"});
          });
      if (isTime) return false;
      addBare(telling.lead);
      telling.lead = {};
    }
    telling.traits = verb->traits;
    telling.who = all_.here_.speakerIn(verb->who);
    telling.isHeard = verb->isHeard;
    at_ = verb->end;
    int end = at_;
    while (end < end_ && !isStop(end) && (end == at_ || !(beginsAnew(end) || pointsAnew(at_, end)))) ++end;
    if (isPlacing(next, {at_, end})) return false;
    const int behind = end;
    const bool isOfDoing =  // "The code doesn't work", but not "he didn't start in 2019"
        verb->traits == Negates && isOneOf(words_[at_ - 1], "doesn't don't didn't") && end > at_ &&
        !isNotable({at_, end});
    if (isOfDoing) return false;
    const bool isApproved =
        end - at_ <= 2 && end > at_ && (isRightWord(words_[end - 1]) || isOff({at_, end}));
    if (!isApproved && !isPlain({at_, end})) return false;
    for (int as = at_ + 1; as + 1 < end && ((verb->traits & Puts) != 0 || verb->isHeard);
         ++as) {  // "Write 2019 as “twenty”"
      if (!words_[as].is("as")) continue;
      static const int filling = meaning("filling"), closing = meaning("closing");
      if (std::max(grammar_.length(as, filling), grammar_.length(as, closing)) > 1)
        return false;                                // "Put it at the end as a blooper"
      if (grammar_.statementAt(next)) return false;  // "We use “Flower Power” as a joke"
      if (isQuality(words_[as + 1]) || isAny(words_[as + 1], {"well", "much"}))
        return false;                                                          // "... as loud"
      if (const Span speaker = speakerBetween(as, end); !speaker.isEmpty()) {  // "... as the name for Bob"
        tellings_ << Telling{.role = Role::Wrong, .traits = Names, .object = speaker};
        end = as;
        break;
      }
      tellings_ << Telling{.role = Role::Wrong, .traits = verb->traits, .object = {at_, as}};
      at_ = as + 1;
    }
    telling.object = trimmed({at_, end});
    isOfVoice_ |= telling.object.end < end && isAny(words_[telling.object.end], {"talking", "speaking"});
    telling.object = withoutNoun(telling.object);
    if ((verb->traits & Says) != 0 && isNamedBefore(telling.object)) telling.object = {};
    for (int judged = at_ + 1; judged < end && words_[at_ - 1].is("saying"); ++judged)
      if (isOneOf(words_[judged], "is was sounds annoys bothers"))  // "Bob saying “um” is annoying"
        telling.object.end = std::min(telling.object.end, judged);
    const int noun = telling.object.end - 1;
    if (const auto place = ordinalAt(words_, at_ + int(at_ < end && words_[at_].is("the")));
        place && noun > at_ && words_[noun].kind == Word::Kind::Quoted) {  // "the first “starter”"
      occurrence_ = int(place->value);
      telling.object.begin = noun;
    }
    const int time = begin_ + int(begin_ < next && words_[begin_].is("the"));
    if (const auto place = ordinalAt(words_, time);  // "The second time he says “starter”, make it “rye”"
        place && time + place->length + 1 == next && words_[next - 1].is("time"))
      occurrence_ = int(place->value);
    texts_.push_back({next, behind});
    at_ = behind;
    judge(telling, next);
    return true;
  }

  /// "Make | sourdough uppercase"
  void addBare(Span text) {
    if (text.size() > 1 && isAny(words_[text.begin], {"make", "put", "set", "turn"})) ++text.begin;
    bare_ << text;
  }

  Span speakerBetween(int begin, int end) const {
    for (int at = begin; at < end; ++at)
      if (const Span speaker = placeAt(at).speaker; !speaker.isEmpty() && speaker.end <= end) return speaker;
    return {};
  }

  /// Nothing that is to be done, and no condition or place
  bool isPlain(Span text) const {
    static const int limit = meaning("limit"), composition = meaning("composition"), play = meaning("play"),
                     go = meaning("go"), find = meaning("find"), says = meaning("says");
    const bool isOfPlayer =  // "You should play from where Bob says it"
        text.size() > 1 && (grammar_.length(text.begin, play) > 0 || grammar_.length(text.begin, go) > 0 ||
                            grammar_.length(text.begin, find) > 0);
    if (isOfPlayer && grammar_.length(text.begin, says) == 0) return false;
    static const int passage = meaning("passage");
    for (int at = text.begin; at + 2 < text.end; ++at)  // "Put the tip before the part | where he says ..."
      if (isOneOf(words_[at], "before after behind") && words_[at + 1].is("the") &&
          grammar_.length(at + 2, passage) > 0)
        return false;
    for (int at = text.begin; at < text.end; ++at)
      if (!words_[at].is("instead") && !isRightWord(words_[at]) && words_[at].kind != Word::Kind::Quoted &&
          !CorrectionWords::isMistake(words_[at]) &&  // "The spelling is wrong"
          (grammar_.doesSomething(at) || isAny(words_[at], {"rename", "relabel", "retitle"}) ||
           grammar_.length(at, limit) > 0 || (grammar_.limitsPlace(at) && !words_[at].is("only")) ||
           decibelsAt(words_, at) || percentAt(words_, at) || durationAt(words_, at) ||
           grammar_.length(at, composition) > 0))
        return false;
    return true;
  }

  /// Whether it tells what is wrong, what is said, or what is right. Its verb begins at `begin`.
  void judge(Telling telling, int begin) {
    takeNames(telling);
    if (const auto verdict = verdictOf(telling)) {
      isOff_ |= isOff(telling.object);
      // "The year is wrong" tells which text only by its kind.
      const bool isKind = !telling.lead.isEmpty() && isDescriptive(words_[telling.lead.begin]) &&
                          CorrectionWords::isKindOfText(words_[telling.lead.end - 1]);
      telling.object = isKind ? Span() : withoutNoun(telling.lead);
      telling.role = *verdict;
    } else if (isApproval(telling.object)) {
      isFine_ |= has(telling.object, isRightWord) ||
                 !telling.lead.isEmpty();  // "One I is enough", but "text only is fine"
      return;
    } else {
      telling.role = roleOf(telling, begin);
    }
    tellings_ << telling;
  }

  bool has(Span text, bool (*isWord)(const Word&)) const {
    return std::any_of(words_.begin() + text.begin, words_.begin() + text.end, isWord);
  }

  /// "Instead of Bob as the speaker name", "call Bob “Client A”"
  void takeNames(Telling& telling) {
    const Span name = telling.object.isEmpty() ? Span() : placeAt(telling.object.begin).speaker;
    if (name.isEmpty() || name.end >= telling.object.end) return;
    if (isAny(words_[name.end], {"as", "for", "on"})) {
      telling.object = name;
      isOfName_ = true;
    } else if (constexpr unsigned kCalls = Names | Puts; (telling.traits & kCalls) == kCalls) {
      tellings_ << Telling{.role = Role::Wrong, .traits = Names, .object = name};
      telling.object.begin = name.end;
    }
  }

  /// "Lisbon is wrong", "2019 isn't right", "Porto is the right word": of what stands before
  std::optional<Role> verdictOf(const Telling& telling) const {
    constexpr int kLongest = 3;  // in words
    const Span& told = telling.object;
    const bool isRight = has(told, isRightWord);
    if (told.size() > kLongest) return std::nullopt;
    if (has(told, isWrongWord) || isOff(told) || (isRight && (telling.traits & Negates) != 0))
      return Role::Wrong;
    const bool isOpposed = !tellings(Role::Wrong).empty();  // "Lisbon is wrong, Porto is right"
    const bool isOfText = told.size() > 1 && CorrectionWords::isKindOfText(words_[told.end - 1]);
    return isRight && !telling.lead.isEmpty() && (isOpposed || isOfText) ? std::optional(Role::Right)
                                                                         : std::nullopt;
  }

  bool isApproval(Span told) const {
    return (told.size() <= 3 && has(told, isRightWord)) ||
           (told.size() == 1 && isOneOf(words_[told.begin], "fine ok okay enough good"));
  }

  Role roleOf(const Telling& telling, int begin) {
    if ((telling.traits & Negates) != 0) return Role::Wrong;
    if (isAny(words_[begin], {"there", "there's"}) && at_ < end_ && placeAt(at_).manner == Manner::Written)
      return Role::Said;  // "There is Lisbon in the transcript"
    if ((telling.traits & Says) != 0) {
      const bool isWanted = telling.isHeard || (telling.traits & (Lets | IsDue | Puts)) != 0;
      return isWanted ? Role::Right : Role::Said;
    }
    if ((telling.traits & Writes) == 0 || (telling.traits & (IsDue | Names | Lets)) != 0) return Role::Right;
    const bool isOfText =  // "it wrote", but "our sponsor writes", "she spells it"
        isAny(words_[begin], {"it", "you", "they"}) ||
        (words_[begin].is("i") && isOneOf(words_[std::min(begin + 1, end_ - 1)], "read see")) ||
        (telling.lead.isEmpty() && telling.who.isEmpty() && !isAny(words_[begin], {"he", "she"}));
    isOfTranscript_ |=
        isOfText && hasAny(words_.mid(begin, telling.object.begin - begin),
                           "transcript text captions subtitles script wrote typed transcribed");
    return isOfText ? Role::Said : Role::Right;
  }

  /// "The word “crumb”", "the name Ann Lee", "I'd like the word crumb"
  Span withoutNoun(Span text) const {
    for (int noun = text.begin; noun + 1 < text.end; ++noun)
      if ((isAny(words_[noun], {"word", "name", "phrase"}) ||
           (isAny(words_[noun], {"year", "code", "town", "city", "sponsor"}) &&
            isNotable({noun + 1, text.end}))) &&
          (noun == text.begin || words_[noun - 1].is("the")) && !words_[noun + 1].is("of"))
        return {noun + 1, text.end};  // "the year 2019"
    return text;
  }

  /// Without what is only said beside it: "Kitchen Stories now", "Bob talking"
  Span trimmed(Span text) const {
    static const int closing = meaning("closing"), filling = meaning("filling");
    if (text.size() > 1 && isAny(words_[text.begin], {"really", "actually"}) &&
        isNotable({text.begin + 1, text.end}))
      ++text.begin;                   // "It's really Porto"
    constexpr int kLongestDoing = 2;  // in words: "That was Ann | chiming in"
    const Span who = text.isEmpty() ? Span() : placeAt(text.begin).speaker;
    if (!who.isEmpty() && who.end < text.end && text.end - who.end <= kLongestDoing &&
        words_[who.end].key.endsWith(u"ing"))
      text.end = who.end;
    while (text.size() > 1) {
      int idle = 0;
      for (int at = text.begin + 1; at < text.end && idle == 0; ++at)
        if (const int rest = text.end - at;
            grammar_.length(at, closing) == rest || (rest > 1 && grammar_.length(at, filling) == rest))
          idle = rest;  // "from now on", "for now"
      if (idle == 0)
        idle = isOneOf(
            words_[text.end - 1],
            "now there here too talking speaking where when actually again though spelled spelt written "
            "instead please does did anymore aloud");
      if (text.size() > 2 && words_[text.end - 2].is("out") && words_[text.end - 1].is("loud")) idle = 2;
      if (text.size() > 2 && isWrongWord(words_[text.end - 1]) && words_[text.end - 2].is("by")) idle = 2;
      if (text.size() > 2 && words_[text.end - 2].is("who")) idle = 2;  // "Bob who talks"
      if (isOneOf(words_[text.begin], "thanks thank goodbye bye"))  // "Thanks for listening", "bye for now"
        idle = isOneOf(words_[text.end - 1], "instead there please actually");
      if (idle == 0) break;
      text.end -= idle;
    }
    const bool isRest = text.size() == 1 && isAny(words_[text.begin], {"talking", "speaking"});
    return isRest ? Span() : text;  // "That's me speaking here"
  }

  QString speakerIn(Span text) const { return all_.here_.speakerIn(text); }
  /// Whose words these are: "Ann", "Ann's line", "under Ann"
  QString ownerIn(Span text) const {
    text.begin += int(text.size() > 1 && words_[text.begin].is("under"));
    const bool isOwned =
        text.size() > 1 && words_[text.end - 2].key.endsWith(u"'s") &&
        isOneOf(words_[text.end - 1], "line lines words sentence question answer part voice");
    return speakerIn({text.begin, text.end - int(isOwned)});
  }
  QString textOf(Span text) const { return all_.here_.textOf(text); }

  std::vector<const Telling*> tellings(Role role) const {
    std::vector<const Telling*> found;
    for (const Telling& telling : tellings_)
      if (telling.role == role && !telling.object.isEmpty()) found.push_back(&telling);
    return found;
  }

  // ---- What it comes to

  /// "The secret is patience, that's Ann": whose the words are that stand before it, if they are said
  std::optional<Reading> pointedAt() const {
    if (tellings_.size() + bare_.size() < 2 || tellings_.isEmpty()) return std::nullopt;
    const Telling& last = tellings_.last();
    const QString speaker = ownerIn(last.object);
    int begin = tellings_.first().begin;
    if (!bare_.isEmpty()) begin = std::min(begin, bare_.first().begin);
    const Span said = {begin, last.begin - 1};  // up to the comma
    const bool isPointing = last.lead.isEmpty() && last.role == Role::Right && isSaid(said) &&
                            isBreak(said.end) &&
                            isAny(words_[last.begin], {"that's", "that", "this", "it's"});
    const bool isPlain = std::all_of(words_.begin() + begin, words_.begin() + std::max(begin, said.end),
                                     [](const Word& word) { return word.kind == Word::Kind::Plain; });
    if (!isPointing || !isPlain || speaker.isEmpty()) return std::nullopt;
    return assigning({.kind = Target::Kind::Text, .text = textOf(said)}, speaker);
  }

  static Reading assigning(const Target& words, const QString& speaker) {
    return readings::does({.tool = "set_speaker", .places = {{"target", words}}, .speaker = speaker},
                          {.speaker = speaker, .target = words});
  }

  /// The words that are spoken of, as far as some telling has them
  Target spokenOf() const {
    Target words;
    for (const Telling& telling : tellings_) {
      const bool isOfSpeech = (telling.traits & Says) != 0;
      takeQuoted(telling.lead, words);
      if (isOfSpeech) takeQuoted(telling.object, words);
      Span said = {telling.begin + 1, telling.object.end};  // "It was Ann who said weigh everything"
      while (said.size() > 1 && (placeAt(said.begin - 1).traits & Says) == 0) ++said.begin;
      if (isOfSpeech && words_[telling.begin].is("who") && isSaid(said))
        words = {.kind = Target::Kind::Text, .text = textOf(said)};
    }
    return words;
  }

  void takeQuoted(Span text, Target& words) const {
    for (int at = text.begin; at < text.end; ++at)
      if (words_[at].kind == Word::Kind::Quoted && speakerIn({at, at + 1}).isEmpty())
        words = {.kind = Target::Kind::Text, .text = words_[at].text, .isQuoted = true};
  }

  /// "Ann said “Sorry, the microphone slipped”", perhaps with "not Bob". Empty where nothing tells so.
  QString whoSpoke() const {
    const Telling& first = tellings_.first();
    const bool isTold = (first.traits & (Says | IsDue | Lets | Negates)) == Says &&
                        !placeAt(first.begin).speaker.isEmpty() &&  // not "I like how Ann says ..."
                        (isSentence(first.object) || (tellings_.size() > 1 && isQuoted(first.object)));
    const bool isOnly = std::all_of(tellings_.begin() + 1, tellings_.end(), [&](const Telling& telling) {
      return telling.role == Role::Wrong && !speakerIn(telling.object).isEmpty();
    });
    return isTold && isOnly ? first.who : QString();
  }

  /// "“Thanks for having me” isn't Bob, it's our other guest Luis": these words, and not all that Bob says
  std::optional<Reading> assignedToStranger() const {
    const Target words = spokenOf();
    const auto wrong = tellings(Role::Wrong), right = tellings(Role::Right);
    const bool isOfName =
        isOfName_ || std::ranges::any_of(tellings_, [](const Telling& telling) {
          return (telling.traits & (Names | Writes | IsDue | Puts)) != 0 || !telling.who.isEmpty();
        });
    const QString denied = wrong.size() == 1 ? speakerIn(wrong[0]->object) : QString();
    if (isOfName || right.size() != 1 || denied.isEmpty() || denied.startsWith(u"Speaker ") ||
        (words.text.isEmpty() && !grammar_.hasSelection()))
      return std::nullopt;
    const QString name = nameIn(right[0]->object, false);
    const bool isStranger = !name.isEmpty() && speakerIn(right[0]->object).isEmpty() &&
                            speakerLike(name, all_.recording_.speakers).isEmpty();
    return isStranger ? std::optional(assigning(words, name)) : std::nullopt;
  }

  /// "“Buy a scale” was said by Ann. Also Bob down 2."
  bool asksForMore() const {
    return std::ranges::any_of(bare_, [&](const Span& bare) {
      const Span text = trimmed(bare), person = speakerBetween(text.begin, text.end);
      return !person.isEmpty() && person.end < text.end && !words_[person.end - 1].key.endsWith(u"'s") &&
             std::any_of(
                 words_.begin() + person.end, words_.begin() + text.end,
                 [](const Word& word) { return isOneOf(word, "up down") || word.initial().isDigit(); });
    });
  }

  /// Whose words something is: "this was Ann talking, not speaker 3"
  std::optional<Reading> assigned() const {
    constexpr unsigned kPutsName = Puts | Names | Leads;  // "Put Ann's name on “Weigh everything”"
    if (tellings_.size() == 1 && (tellings_[0].traits & kPutsName) == kPutsName &&
        !tellings_[0].who.isEmpty() && isQuoted(tellings_[0].object))
      return assigning({.kind = Target::Kind::Text, .text = textOf(tellings_[0].object), .isQuoted = true},
                       tellings_[0].who);
    const bool isOfName = std::any_of(words_.begin() + begin_, words_.begin() + end_,
                                      [](const Word& word) { return isAny(word, {"name", "names"}); });
    if (isOfName || tellings_.isEmpty()) return std::nullopt;  // "The name Ann Lee is wrong, it's just Ann"
    Target target = spokenOf();
    const QString told = whoSpoke();
    QString speaker = told;
    for (const Telling& telling : tellings_) {
      const bool isOfLabel =  // "“Weigh everything” is labelled Bob but that's Ann"
          (telling.traits & Writes) != 0 &&
          (telling.role == Role::Said || (!target.text.isEmpty() && tellings_.size() > 1));
      if (telling.role == Role::Wrong || telling.isHeard || isOfLabel || !told.isEmpty()) continue;
      QString named = ownerIn(telling.object);
      const bool isPointing =  // "Bob said this", but not "it's what Bob says"
          telling.object.isEmpty() && (telling.traits & Says) != 0 &&
          !(telling.begin > 0 && isAny(words_[telling.begin - 1], {"what", "how"}));
      if (isPointing && tellsOfMistake()) continue;  // "It's wrong that Bob says this"
      if (isPointing) named = telling.who;
      if (named.isEmpty() && !telling.object.isEmpty() && target.text.isEmpty()) return std::nullopt;
      if (named.isEmpty()) continue;
      if (!speaker.isEmpty() && speaker != named) return std::nullopt;
      if (!isPointing && !telling.who.isEmpty()) return std::nullopt;  // "Speaker 3 is Bob"
      speaker = named;
    }
    for (const Span& text : bare_) takeQuoted(text, target);
    const bool isOther = std::ranges::any_of(tellings_, [&](const Telling& telling) {
      return telling.role == Role::Wrong &&
             !(telling.who + speakerIn(telling.lead) + speakerIn(telling.object)).isEmpty();
    });
    // "That was me, Ann", "not speaker 3 but Bob", "Bob doesn't say that, Ann does"
    if (speaker.isEmpty() && (isOfUser() || isOther))
      for (const Span& text : bare_) speaker = speakerIn(trimmed(text));
    if (speaker.isEmpty() || (target.text.isEmpty() && !grammar_.hasSelection())) return std::nullopt;
    const bool isOfPart =  // "..., but only the first word"
        target.text.isEmpty() &&
        std::any_of(words_.begin() + begin_, words_.begin() + end_,
                    [](const Word& word) { return isOneOf(word, "only first last half second"); });
    if (isOfPart) return std::nullopt;
    Reading reading = assigning(target, speaker);
    reading.isRemark = !told.isEmpty() && tellings_.size() == 1;  // "Bob said “...”, cut that"
    return reading;
  }

  /// Whether some words may stand in the recording as they are.
  bool isSaid(Span text) const {
    return text.size() > 1 && !all_.recording_.unsaid.contains(plainText(textOf(text)));
  }
  /// "Buy a scale", but not "damn"
  bool isSentence(Span text) const {
    return text.size() == 1 && isQuoted(text) && words_[text.begin].text.count(u' ') > 1;
  }

  /// "Speaker 3 is me, dilan"
  bool isOfUser() const {
    return std::any_of(words_.begin() + begin_, words_.begin() + end_,
                       [](const Word& word) { return isAny(word, {"me", "i'm", "my"}); });
  }

  bool tellsOfMistake() const {
    return isOff_ || std::any_of(words_.begin() + begin_, words_.begin() + end_, isWrongWord);
  }

  /// "The year is wrong, ..."
  bool tellsOfWrongText() const {
    return tellsOfMistake() &&
           std::any_of(words_.begin() + begin_, words_.begin() + end_, CorrectionWords::isKindOfText);
  }

  /// The name at the end of some words: "our sound engineer Tom"
  QString nameIn(Span text, bool isSure) const {
    if (text.isEmpty()) return {};
    if (words_[text.begin].kind == Word::Kind::Quoted)
      return text.size() == 1 && textOf(text).count(u' ') < kLongestName ? textOf(text) : QString();
    for (int at = text.begin + 1; at + 1 < text.end; ++at)  // "Call Ann Host and Bob Guest"
      if (words_[at].is("and") && grammar_.namesSpeaker(at + 1)) return {};
    const auto isTitled = [&](int at) { return at >= text.begin && words_[at].initial().isUpper(); };
    for (int at = text.begin + 1; at < text.end; ++at)  // "Tom | our sound guy", "Tom | from our crew"
      if (isTitled(at - 1) && !isDescriptive(words_[at - 1]) && !isTitled(at) &&
          isOneOf(words_[at], "our my his her their the from who"))
        text.end = at;
    if (isOfName_ && text.size() > 2 && isDescriptive(words_[text.begin]) &&
        grammar_.isStrange(text.end - 1) && !isDescribing(words_[text.end - 1].key))
      return words_[text.end - 1].text;  // "Our technician tom, put his name there"
    int begin = text.end;
    while (isTitled(begin - 1) ||  // "Carol & Dan"
           (begin < text.end && isTitled(begin - 2) && words_[begin - 1].is("and")))
      --begin;
    const QString name = textOf({begin < text.end ? begin : text.begin, text.end});
    const bool isVerb = begin < text.end && (placeAt(begin).traits & (Lets | Puts)) != 0;
    if (begin + 1 == text.end && (isVerb || isDescriptive(words_[begin]))) return {};  // "The", "Let"
    if (begin == text.end && text.size() > 1 && grammar_.namesSpeaker(text.begin))
      return {};                      // "Ann called Bob yesterday"
    const bool isKind = begin > 0 &&  // "She is a Londoner", "... is from Berlin"
                        isAny(words_[begin - 1], {"a", "an", "of", "from", "in", "at", "like", "with"});
    const bool isBeside = begin > text.begin &&  // "She's drowned by Ann", "he's next to Ann"
                          isAny(words_[begin - 1], {"by", "to", "than", "over", "behind", "beside", "for"});
    if ((isKind || isBeside) && begin < text.end) return {};
    const bool isWord =
        begin == text.end && (!isSure || text.size() > 2 || isDescriptive(words_[text.begin]));
    return isWord || likelihoodOfName(name, Naming::Told) == Likelihood::No ? QString() : name;
  }

  /// Whose name is told: "it says Speaker 3", "Bob's full name is", "my name". Empty for who is selected.
  std::optional<QString> named() const {
    for (const Telling& telling : tellings_)
      if (const QString speaker = speakerIn(telling.object); !speaker.isEmpty()) return speaker;
    bool isNaming = isOfName_;
    for (const Telling& telling : tellings_) {
      constexpr unsigned kUnwanted = Negates | IsDue;  // "Speaker 3 wasn't supposed to be in there"
      if ((telling.traits & (kUnwanted | Names | Writes)) == kUnwanted &&
          nameIn(telling.object, false).isEmpty())
        continue;
      const bool isOfText = (telling.traits & Says) != 0;
      const bool isNamed = isOfName_ || (telling.traits & Names) != 0 ||
                           (!isOfText && (telling.traits & (Writes | IsDue)) != 0);
      const QString& who = telling.who;
      const bool isWhole =
          isAsked_ && telling.object.size() > 1 && !isOfText;  // "Bob is Robert Miller, fix that"
      const QString name = nameIn(telling.object, false);
      if (!who.isEmpty() && isWhole && name.contains(u' ')) return who;
      const bool isForm = speakerIn(telling.object).isEmpty() && !speakerLike(name, {who}).isEmpty();
      if (!who.isEmpty() && !isOfText && isForm) return who;  // "Bob is Bobby"
      const bool isReally =                                   // "Bob is actually Robert"
          telling.traits == (Is | Slight) && !nameIn(telling.object, false).isEmpty();
      if (!who.isEmpty() && (isNamed || isReally || (!isOfText && who.startsWith(u"Speaker ")))) return who;
      const QString lead = speakerIn(telling.lead);
      if (isNamed && !lead.isEmpty()) return lead;
      isNaming |= (telling.traits & Names) != 0;
    }
    // "My name is Ann Leigh" may only tell who asks.
    const bool isWanted = std::ranges::any_of(
        tellings_, [](const Telling& telling) { return (telling.traits & (IsDue | Puts)) != 0; });
    const bool isCorrected =
        isWanted || isAsked_ || spelling_ || tellsOfMistake() || !tellings(Role::Wrong).empty();
    for (int at = begin_; at + 2 < end_; ++at)
      if (words_[at].is("my") && (words_[at + 1].is("name") || words_[at + 2].is("name")))
        return isCorrected ? std::optional(QStringLiteral("me")) : std::nullopt;
    for (const Telling& telling : tellings_)  // "It's Thom with an h", where somebody was called Tom
      if (!telling.object.isEmpty() && !subject_.speaker.isEmpty() && spelling_ &&
          areSpelledAlike(textOf(telling.object), subject_.speaker))
        return subject_.speaker;
    // "The presenter is called Anne Lee", "he spells it with two b's, Bobb", "she's Ann Walker now"
    const auto likeIn = [&](Span text, bool isNamed) {
      const QString name = isNamed && speakerIn(text).isEmpty() ? nameIn(text, false) : QString();
      return name.isEmpty() ? QString() : speakerLike(name, all_.recording_.speakers);
    };
    for (const Telling& telling : tellings_) {
      const bool isOfPerson = telling.lead.isEmpty() && isAny(words_[telling.begin], {"he's", "she's"});
      const QString speaker = likeIn(telling.object, isNaming || spelling_ || isOfPerson);
      if (!speaker.isEmpty()) return speaker;
    }
    for (const Span& text : bare_)
      if (const QString speaker = likeIn(text, isNaming || spelling_); !speaker.isEmpty()) return speaker;
    static const int rename = meaning("rename");  // "Rename Bob, he's really Benjamin"
    if ((isOfName_ || (subject_.verb == rename && !subject_.isReplaced() && !tellings_.isEmpty())) &&
        !subject_.speaker.isEmpty())
      return subject_.speaker;  // "That's Tom, put his name there"
    const bool isAnswered =     // "Who's Speaker 3? That's our technician Eva."
        subject_.hasAsked && subject_.speaker.startsWith(u"Speaker ") && tellings_.size() == 1 &&
        bare_.isEmpty() && (tellings_[0].traits & ~unsigned(Person | Slight)) == Is &&
        isAny(words_[begin_], {"that's", "that", "it's", "its", "it", "he's", "she's"}) &&
        !nameIn(tellings_[0].object, false).isEmpty();
    if (isAnswered) return subject_.speaker;
    const bool isPointing =  // "That's Dave"
        tellings_.size() == 1 && bare_.isEmpty() &&
        (tellings_[0].traits & ~unsigned(Person | Slight)) == Is &&
        isAny(words_[begin_], {"that's", "this", "that"}) && tellings_[0].object.size() == 1 &&
        !nameIn(tellings_[0].object, false).isEmpty();
    const bool isOfSelected =  // "This person is called Greg", "her name is Sofie"
        isNaming && tellings_.size() == 1 && !nameIn(tellings_[0].object, false).isEmpty() &&
        std::any_of(
            words_.begin() + begin_, words_.begin() + tellings_[0].object.begin, [](const Word& word) {
              return isOneOf(word, "he he's she she's his her person speaker voice guy man woman lady");
            });
    return grammar_.hasSelection() && (isOfName_ || isOfVoice_ || isPointing || isOfSelected)
               ? std::optional(QString())
               : std::nullopt;
  }

  /// "Everything under Speaker 3 should be under Ann Lee"
  static Reading samePerson(const QString& speaker, const QString& known, bool isSure) {
    if (isSure)
      return readings::does({.tool = "set_speaker",
                             .arguments = {{"speaker_name", known}},
                             .places = {{"target", {}}},
                             .speaker = speaker,
                             .isForEachTurn = true});
    return {.question = whether(QStringLiteral("Is %1 the same person as %2?").arg(speaker, known),
                                QStringLiteral("%1 is %2").arg(speaker, known))};
  }

  /// What a speaker is called: "it says Speaker 3 but her name is Sofie"
  std::optional<Reading> renamed() const {
    const Words said = words_.mid(begin_, end_ - begin_);
    if (hasAny(said, "mean means") && hasAny(said, "name")) return std::nullopt;  // "Ann's name means grace"
    std::optional<QString> speaker = named();
    if (!speaker) return std::nullopt;
    // "Speaker 3 is me, dilan", but not "speaker 3 is ready"
    const bool isSure =
        isOfName_ || isOfUser() || std::ranges::any_of(tellings_, [&](const Telling& telling) {
          return (telling.traits & Names) != 0 || speakerIn(telling.object) == *speaker;
        });
    QString name;
    bool isOpen = false;  // "Call him Dave, sorry, Dan", "Speaker 3 is Tom and Bob is Robert"
    const auto offer = [&](Span text, bool isSure) {
      const QString other = speakerIn(text).isEmpty() ? nameIn(text, isSure) : QString();
      const bool isBetter =  // "Anne. Anne Lee.", "our technician, Owen"
          name.isEmpty() || other.contains(name) ||
          (name[0].isLower() && !other.isEmpty() && other[0].isUpper());
      isOpen |= !other.isEmpty() && !isBetter && !name.contains(other);
      if (!other.isEmpty() && isBetter) name = other;
    };
    bool isFamily = false;
    static const int too = meaning("too");
    for (const Telling& telling : tellings_) {
      // "... and he's too loud" is another request.
      if (!telling.object.isEmpty() && grammar_.length(telling.object.begin, too) > 0) return std::nullopt;
      isFamily |= (telling.traits & IsFamily) != 0;
      // "It's spelled sour dough, and Bob is called Rob"
      const bool isOfText = spelling_ && (telling.traits & (Writes | Names)) == Writes &&
                            !telling.object.isEmpty() && speakerIn(telling.object).isEmpty() &&
                            nameIn(telling.object, isSure).isEmpty();
      if (isOfText && tellings_.size() > 1) return std::nullopt;
      if (telling.role == Role::Right && (telling.traits & Leads) == 0 && !telling.isHeard)
        offer(telling.object, isSure);
    }
    for (const Span& text : bare_) {
      // "Level Ann and Bob, not speaker 3" names nobody anew.
      if (std::any_of(words_.begin() + text.begin, words_.begin() + text.end,
                      [](const Word& word) { return word.is("and"); }))
        return std::nullopt;
      // "Speaker 3 is called Marco, and Bob 2 dB up"
      if (!isAside(text) && nameIn(text, isSure).isEmpty() && speakerIn(text).isEmpty()) return std::nullopt;
      if (std::none_of(words_.begin() + text.begin, words_.begin() + text.end, isWrongWord))  // "Wrong name!"
        offer(text, isSure);
    }
    for (const Telling& telling : tellings_)  // "Tom is speaker 3", but not "“Weigh everything” wasn't Bob"
      if (name.isEmpty() && telling.role != Role::Wrong && !isQuoted(telling.lead))
        offer(telling.lead, false);
    const auto wrong = tellings(Role::Wrong);
    for (const Telling* const telling : tellings(Role::Right))  // "The name Ann Lee is wrong, it's just Ann"
      if (name.isEmpty() && !wrong.empty() && tellsOfMistake() && speakerIn(telling->object) == *speaker &&
          textOf(telling->object).size() < speaker->size())
        name = textOf(telling->object);
    const bool isOfLabel = std::ranges::any_of(
        tellings_, [](const Telling& telling) { return (telling.traits & (Writes | Names)) != 0; });
    if (name.isEmpty() && tellsOfMistake() &&
        (isOfLabel || isOfName_))  // "I'm listed as Speaker 3, that's wrong"
      return readings::asks("What is the name?",
                            QStringLiteral("rename %1 to \"%2\"").arg(*speaker, QStringLiteral("%1")));
    const QString known = speakerLike(name, all_.recording_.speakers);
    const bool isOther =  // "Speaker 3 is Bob's sister Ann"
        speaker->startsWith(u"Speaker ") && !known.isEmpty() && known.contains(name, Qt::CaseInsensitive);
    if (name.isEmpty() || isOpen) return std::nullopt;
    if (isOther) return samePerson(*speaker, known, plainText(name) == plainText(known));
    const QString meant = speakerLike(*speaker == u"me" ? name : *speaker, all_.recording_.speakers);
    if (*speaker == u"me" && !meant.isEmpty()) speaker = meant;
    if (!meant.isEmpty()) name = respelled(name, meant);
    if (isFamily && !name.contains(u' ')) name = speaker->section(u' ', 0, 0) + u' ' + name;
    // "Call Ann Host, and Speaker 3 Clerk": whose name is which?
    const std::vector<Grammar::Person> persons = grammar_.personsIn(begin_, end_);
    if (!speaker->isEmpty() && std::ranges::any_of(persons, [&](const Grammar::Person& person) {
          return person.name.startsWith(u"speaker ", Qt::CaseInsensitive) &&
                 !isSameSpeaker(person.name, *speaker);
        }))
      return std::nullopt;
    const bool isKept = std::ranges::any_of(tellings_, [&](const Telling& telling) {
      return telling.lead.begin > begin_ && words_[telling.lead.begin - 1].is("but") &&
             speakerIn(telling.object) == *speaker;
    });
    constexpr unsigned kCalls = Names | Puts;
    const bool isHabit =  // "His friends call him Bobby", "people call Bob Bobby"
        !isAsked_ && !tellings_.isEmpty() && tellings_.size() < 3 &&
        (tellings_.last().traits & (kCalls | IsDue)) == kCalls && !tellings_.last().lead.isEmpty();
    if (isKept || isHabit)  // "Bob's real name is Robert, but everyone calls him Bob"
      return Reading{.question = whether(QStringLiteral("Shall I change the name?"),
                                         QStringLiteral("rename %1 to \"%2\"").arg(*speaker, name))};
    return renames(*speaker, name, isSure || speaker->isEmpty() ? Naming::Called : Naming::Told);
  }

  /// Beside what is right, this only tells more: "it's the title of our unit".
  bool isAside(Span text) const {
    static const int closing = meaning("closing"), courtesy = meaning("courtesy");
    if (text.isEmpty() || isDescriptive(words_[text.begin]) || grammar_.givesReason(text.begin)) return true;
    const bool isSaidOfIt = text.begin > 0 && isDescriptive(words_[text.begin - 1]);
    if (isSaidOfIt && !(words_[text.begin - 1].is("really") && isNotable(text))) return true;
    const Span owner = placeAt(text.begin).speaker;  // "It's Bob's fault"
    if (!owner.isEmpty() && owner.end < text.end && words_[owner.end - 1].key.endsWith(u"'s")) return true;
    const auto has = [&](auto isWord) {
      return std::any_of(words_.begin() + text.begin, words_.begin() + text.end, isWord);
    };
    return has(isWrongWord) || has(isRightWord) || grammar_.length(text.begin, closing) >= text.size() ||
           grammar_.length(text.begin, courtesy) >= text.size();
  }

  /// How it is to be said: "like a robot", but not "like the stuff you bake with"
  bool isManner(Span text) const {
    const bool isAlike =
        words_[text.begin].is("like") && text.size() > 1 && isAny(words_[text.begin + 1], {"a", "an"});
    return isAlike || isAny(words_[text.begin], {"just", "very", "so", "really"});
  }

  bool sharesWord(Span one, Span other) const {
    constexpr qsizetype kShortest = 4;
    return std::any_of(words_.begin() + one.begin, words_.begin() + one.end, [&](const Word& word) {
      return word.key.size() >= kShortest &&
             std::any_of(words_.begin() + other.begin, words_.begin() + other.end,
                         [&](const Word& same) { return same.key == word.key; });
    });
  }

  bool isSame(Span one, Span other) const {
    const QString text = plainText(textOf(one)), rest = plainText(textOf(other));
    return text.contains(rest) || rest.contains(text);
  }

  /// What the text shall be: what is asked for rather than what is only told. Nothing where two texts are.
  std::optional<Span> rightText(const std::vector<const Telling*>& right, bool isDenied,
                                const Telling*& told) const {
    const auto weight = [](const Telling& telling) {
      return int(telling.isHeard) + int((telling.traits & (IsDue | Puts)) != 0);
    };
    for (const Telling* const telling : right)
      if ((isDenied || telling->isHeard || !isAside(telling->object)) &&
          (told == nullptr || weight(*telling) > weight(*told)))
        told = telling;
    Span text = told ? told->object : Span();
    const bool isOpen = std::ranges::any_of(tellings_, [](const Telling& telling) {
      return telling.role == Role::Right &&
             !telling.lead.isEmpty();  // "The code has to be in capitals, CRUMB"
    });
    const bool isOpposed = std::ranges::any_of(tellings_, [](const Telling& telling) {
      return telling.role == Role::Wrong && (telling.traits & (Is | Says)) == 0;  // "Mic, not microphone"
    });
    for (const Span& bare : bare_) {
      const bool isBehind = told && bare.begin > told->object.begin;  // "..., with more feeling"
      if (told && tellsOfEditing(textOf(bare))) return std::nullopt;  // "Play it faster, 2019 should be 2018"
      if (isAside(bare) && !(isBehind && isManner(bare))) continue;
      if (!isBehind && !text.isEmpty() && !isSame(text, bare) && !isNotable(bare))
        continue;  // "Hey, small thing, ..."
      const bool isContrast =
          bare.begin > 0 && words_[bare.begin - 1].is("but");  // "It's not brick but loaf"
      if (text.isEmpty() ? !isOpen && !isOpposed && !isContrast && !spelling_ : !isSame(text, bare))
        return std::nullopt;
      if (text.isEmpty() || bare.size() > text.size()) text = bare;
    }
    for (const Telling* const telling : right)
      if (!isAside(telling->object) && !isSame(telling->object, text)) return std::nullopt;
    return text;
  }

  /// A name, a number, or quoted
  bool isNotable(Span text) const {
    return std::any_of(words_.begin() + text.begin, words_.begin() + text.end, [](const Word& word) {
      return word.kind == Word::Kind::Quoted || (!word.is("i") && !word.key.startsWith(u"i'") &&
                                                 (word.initial().isUpper() || word.initial().isDigit()));
    });
  }

  /// "Lisboa in Portuguese" as "Lisboa", for "Lisbon"
  Span fitted(Span text, Span old) const {
    for (int at = text.begin + 1; at + 1 < text.end && !old.isEmpty(); ++at)  // but not "tuning in"
      if (isAny(words_[at], {"in", "for", "as", "on", "at", "from", "like", "with"}) &&
          areSpelledAlike(textOf({text.begin, at}), textOf(old)))
        return {text.begin, at};
    for (int at = text.begin + 1; at < text.end && !old.isEmpty() && isNotable(old); ++at)
      if (isAny(words_[at - 1], {"in", "from", "at", "on"}) && isNotable({at, text.end}) &&
          !isNotable({text.begin, at}))
        return {at, text.end};  // "He baked in 2018", for "2019"
    return text;
  }

  /// Which words are to be others
  std::optional<Reading> replaced() const {
    const auto isMark = [](const Word& word) {
      return word.text == u"?";
    };  // "He said 2019? I was born then"
    if (!isAsked_ && !hearing_.isAsked && std::any_of(words_.begin() + begin_, words_.begin() + end_, isMark))
      return std::nullopt;
    // "Flower with a u, flour", "“Kitchen Radio” needs a hyphen: “Kitchen-Radio”"
    if (spelling_ && tellings_.isEmpty() && bare_.size() > 1 && textOf(bare_[0]) != textOf(bare_[1]) &&
        areSpelledAlike(textOf(bare_[0]), textOf(bare_[1])))
      return replacing(textOf(bare_[0]), textOf(bare_[1]), nullptr, bare_[0], bare_[1]);
    auto wrong = tellings(Role::Wrong), said = tellings(Role::Said), right = tellings(Role::Right);
    if (right.empty() && !wrong.empty()) std::swap(right, said);  // "Bob said 2018, not 2019"
    // "It heard “patience”, but he said “patients”"
    if (right.empty() && wrong.empty() && said.size() == 2 && (said[0]->traits ^ said[1]->traits) & Writes) {
      const bool isFirst = (said[0]->traits & Writes) != 0;
      wrong = {said[isFirst ? 0 : 1]};
      right = {said[isFirst ? 1 : 0]};
      said.clear();
    }
    const bool isDenied = !wrong.empty() || std::ranges::any_of(right, [&](const Telling* telling) {
      return !said.empty() &&
             sharesWord(telling->object, said[0]->object);  // "long winter", "a short winter"
    });
    const bool isPerson = std::ranges::any_of(right, [&](const Telling* telling) {
      return telling->object.end < words_.size() && words_[telling->object.end].is("who");
    });
    if (isPerson) return std::nullopt;  // "It was Ann who said it first"
    if (wrong.empty()) std::swap(wrong, said);
    if (wrong.size() > 1 || !said.empty()) return std::nullopt;
    if (!wrong.empty() && wrong[0]->traits == Names) return std::nullopt;  // "Call Bob “Client A”"
    Span lead;
    for (const Telling& telling : tellings_)
      if (telling.role == Role::Right && !telling.lead.isEmpty() && lead.isEmpty()) lead = telling.lead;
    const bool isWord = lead.begin < withoutNoun(lead).begin;
    lead = withoutNoun(lead);
    const Span old = wrong.empty() ? lead : wrong[0]->object;
    const Telling* told = nullptr;
    auto text = rightText(right, isDenied, told);
    if (!text) return std::nullopt;
    *text = fitted(*text, old);
    QString changed = text->isEmpty() ? QString() : textOf(*text);
    if (spelling_ && !(changed.isEmpty() && old.isEmpty())) {  // "Crumb should be in capitals"
      const QString text = changed.isEmpty() ? textOf(old) : changed;
      changed = spelling_->applied(text).value_or(text);
    }
    const bool isJoined = spelling_ && spelling_->kind == Spelling::Kind::Together;
    if (changed.isEmpty() || (isJoined && !textOf(text->isEmpty() ? old : *text).contains(u' ')))
      return std::nullopt;  // "Can you fake one word?"
    if (spelling_ && isOfParts(*spelling_) && !changed.contains(u' ') && !changed.contains(u'-'))
      return readings::asks("How exactly shall it be written?",
                            QStringLiteral("change \"%1\" to \"%2\"").arg(changed, QStringLiteral("%1")));
    const bool isMeant =  // "Lisbon should be Porto"
        !lead.isEmpty() && !isDescriptive(words_[lead.begin]) && told &&
        ((told->traits & IsDue) != 0 || tellsOfWrongText() ||
         ((isAsked_ || hearing_.isAsked) && isNotable(lead) && isNotable(*text)) ||
         (isWord && (told->traits & Writes) != 0)) &&
        (hearing_.isAsked || isAsked_ || hearing_.isWritten || isWord ||
         (isNotable(lead) && isNotable(*text))) &&
        !all_.recording_.unsaid.contains(plainText(textOf(lead)));
    const bool isNamed =
        !wrong.empty() || (!lead.isEmpty() && (isMeant || areSpelledAlike(textOf(lead), changed)));
    return replacing(isNamed ? textOf(old) : QString(), changed, told, isNamed ? old : Span(), *text);
  }

  bool isQuoted(Span text) const { return text.size() == 1 && words_[text.begin].kind == Word::Kind::Quoted; }

  /// No fillers, and nothing that tells of editing: "it should say mic, not microphone", but not "the ums"
  bool mayChange(const QString& old, Span wrong, const QString& changed, Span right) const {
    const bool isOfText =  // "It's mic, not microphone"
        (!old.contains(u' ') && !changed.isEmpty() && old.contains(changed)) ||
        std::ranges::any_of(
            tellings_, [](const Telling& telling) { return (telling.traits & (Says | Writes | Puts)) != 0; });
    const auto holdsQuoted = [&](Span text) {  // "... should be heard | saying “crust”"
      return text.size() > 1 && std::any_of(words_.begin() + text.begin, words_.begin() + text.end,
                                            [](const Word& word) { return word.kind == Word::Kind::Quoted; });
    };
    const auto holdsSaying = [&](Span text) {  // "... that | Ann says Kitchen Stories"
      for (int at = text.begin; at + 1 < text.end; ++at)
        if (const Span who = placeAt(at).speaker;
            !who.isEmpty() && who.end < text.end && (placeAt(who.end).traits & Says) != 0)
          return true;
      return false;
    };
    const bool isOfPerson =  // "The person saying “buy a scale”"
        wrong.size() > 0 && wrong.size() < 3 && !isQuoted(wrong) &&
        isOneOf(words_[wrong.end - 1], "person speaker voice guy man woman lady");
    if (isOfPerson) return false;
    const bool isAnybody =  // "Somebody takes a breath there"
        right.size() == 1 && !isQuoted(right) &&
        isOneOf(words_[right.begin], "somebody someone anybody anyone nobody everybody everyone people");
    if (isAnybody && old.isEmpty()) return false;
    const auto countPersons = [&](Span text) {
      return text.isEmpty() || isQuoted(text) ? 0 : grammar_.personsIn(text.begin, text.end).size();
    };
    if (countPersons(wrong) + countPersons(right) > 1)
      return false;  // "Everything labelled Speaker 3 goes under Ann"
    const Span who = wrong.isEmpty() || isQuoted(wrong) ? Span() : placeAt(wrong.begin).speaker;
    if (!who.isEmpty() && who.end < wrong.end && !words_[who.end - 1].key.endsWith(u"'s"))
      return false;  // "Ann Lee above her lines"
    constexpr SmallWords placing = "in on at by from with under over";
    const bool isManner =  // "“Buy a scale” should be | in bold"
        isQuoted(wrong) && !right.isEmpty() && isOneOf(words_[right.begin], placing) &&
        !isOneOf(wordsOf(old)[0], placing);
    if (isManner) return false;
    if (holdsQuoted(wrong) || holdsQuoted(right) || holdsSaying(wrong) || holdsSaying(right)) return false;
    if (speakerIn(wrong).startsWith(u"Speaker ")) return false;  // Nobody says that.
    const auto isUnfit = [&](const QString& text, Span place) {
      return !isQuoted(place) && !text.isEmpty() &&
             ((!isOfText && tellsOfEditing(text)) || isIdle(text) || isKindOfPassage(text));
    };
    const bool isOfFillers =
        !wrong.isEmpty() && !hearing_.isHeard() &&
        (grammar_.fillersAt(wrong.begin, wrong.end).length > 0 || grammar_.repeatAt(wrong.begin).length > 0);
    return !isOfFillers && !isUnfit(old, wrong) && !isUnfit(changed, right);
  }

  /// "The transcript says brick, that's funny"
  bool judges(const Telling* told, Span wrong) const {
    constexpr int kLongest = 2;  // in words
    for (int at = begin_; at < end_; ++at)
      if ((placeAt(at).traits & Negates) != 0) return false;  // "It was fun, not work"
    const auto isQuality = [&](Span text) {
      return !text.isEmpty() && text.size() <= kLongest && !isQuoted(text) &&
             isAdjective(words_[text.end - 1].key);
    };
    return told && (told->traits & (Says | Writes | Puts | IsDue)) == 0 && isQuality(told->object) &&
           !isQuality(wrong);
  }

  /// Whether it asks for another text, and doesn't only tell of one
  bool isClear(const Telling* told) const {
    return isAsked_ || spelling_ || tellsOfMistake() || isOfTranscript_ || hearing_.isWritten ||
           hearing_.isHeard() ||
           (told && ((told->traits & (Puts | IsDue)) != 0 ||
                     (told->who.isEmpty() && (told->traits & (Says | Person)) == Says)));
  }

  /// Whether what is wrong may be found by its likeness
  bool isLikely(const Telling* told, Span right) const {
    if (told && !told->who.isEmpty() && !hearing_.isHeard()) return false;
    if (spelling_) return true;
    const unsigned traits = told ? told->traits : 0;
    const bool isToBeSaid =  // but not "I only want to hear Ann"
        hearing_.isHeard() && (traits & (Is | Says | Writes | Puts)) != 0;
    if (isToBeSaid && told && told->isHeard && right.size() > 3)
      return true;  // "Bob should say buy a good scale"
    return isNotable(right) && (isAsked_ || hearing_.isWritten || isToBeSaid || (traits & Writes) != 0 ||
                                ((traits & (Is | Says)) != 0 && tellsOfMistake()) ||
                                ((traits & Puts) != 0 && tellsOfWrongText()));
  }

  /// The text that stands there, as far as these words name it
  QString standing(QString old, const QString& changed) const {
    const auto isUnsaid = [&] { return all_.recording_.unsaid.contains(plainText(old)); };
    // "The text says two thousand nineteen", where "2019" stands.
    if (const Words spoken = wordsOf(old); spoken.size() > 1 && isUnsaid())
      if (const auto number = numberAt(spoken, 0); number && number->length == spoken.size())
        old = readings::number(number->value);
    return isUnsaid() && areSpelledAlike(old, changed) ? QString() : old;
  }

  std::optional<Reading> replacing(QString old, QString changed, const Telling* told, Span wrong,
                                   Span right) const {
    // "It says flower power, but it's flour"
    const QStringList words = old.split(u' ');
    const qsizetype count = changed.count(u' ') + 1;
    for (qsizetype at = 0; count < words.size() && at + count <= words.size(); ++at)
      if (const QString part = words.mid(at, count).join(u' '); areSpelledAlike(part, changed)) old = part;
    if (!mayChange(old, wrong, changed, right) || judges(told, wrong)) return std::nullopt;
    const bool isOrder =  // "Get Ann to ask for flour, not power"
        right.size() > 2 && !isQuoted(right) &&
        (isOneOf(words_[right.begin], "get have make let ask") ||
         !grammar_.personsIn(right.begin, right.end).empty());
    if (isOrder) return std::nullopt;
    const bool isFirst =  // "Levain instead of starter"
        !right.isEmpty() && !isQuoted(right) &&
        (right.begin == 0 || words_[right.begin - 1].kind == Word::Kind::Break);
    if (isFirst && !old.isEmpty() && old[0].isLower() && changed.mid(1) == changed.mid(1).toLower())
      changed[0] = changed[0].toLower();
    const bool isApart =
        spelling_ && isOfParts(*spelling_) && (changed.contains(u' ') || changed.contains(u'-'));
    if (old == changed && !isApart) return std::nullopt;
    if (old == changed) old.clear();  // "Check out should be two words"
    const bool isOfSelected =         // "It should say “Sorry about that noise”"
        old.isEmpty() && isClear(told) && isQuoted(right) && changed.count(u' ') > int(!hearing_.isHeard()) &&
        grammar_.hasSelection();
    const bool isName = !right.isEmpty() && !speakerIn(right).isEmpty();  // "That was Bob"
    const bool isSpeech =  // "Ann says thanks for having me, that's wrong, it's Bob"
        isName && old.contains(u' ') && !areSpelledAlike(old, changed);
    if (isSpeech || (old.isEmpty() && !isOfSelected && (isName || !isLikely(told, right))))
      return std::nullopt;
    if (!isQuoted(wrong) && !old.isEmpty()) old = withoutArticle(old);
    if (!isQuoted(right) && !old.isEmpty()) changed = withoutArticle(changed);
    old = standing(old, changed);
    // "This is for members, and they don't get advertising" corrects nothing.
    if (!isQuoted(wrong) && !old.isEmpty() && all_.recording_.unsaid.contains(plainText(old)))
      return std::nullopt;
    if (old.isEmpty() && !wrong.isEmpty() && !speakerIn(wrong).isEmpty())
      return std::nullopt;  // "It's not Ann, it's Anna"
    Step step = {.tool = "replace_text", .arguments = {{"replacement_text", changed}}};
    if (isOfSelected) {
      step.places = {{"within", {}}};
      return readings::does(std::move(step));
    }
    // "He says patience, that's cute" tells nothing of the sentence but the word itself.
    const int from = told && !wrong.isEmpty() && wrong.end < told->object.begin ? wrong.end : begin_;
    if (!isQuoted(right))
      step.told = told ? grammar_.textOf(from, std::max(from + 1, told->object.begin)) : QString();
    step.isSure = isClear(told) || isQuoted(wrong) || areSpelledAlike(old, changed) ||
                  (isNotable(wrong) && isNotable(right));
    if (!old.isEmpty()) {
      step.arguments["target_text"] = old;
      step.spoken = {old};
    }
    step.isHere = grammar_.hasSelection() && !isEverywhere_ && occurrence_ == 0;
    if (occurrence_ != 0) step.arguments.update({{"occurrence", occurrence_}, {"replace_all", false}});
    return readings::does(std::move(step));
  }

  const RequestedCorrections& all_;
  const Subject& subject_;
  const Grammar& grammar_;
  const Words& words_;
  const int begin_;
  int at_;
  const int end_;
  const Hearing hearing_;
  int cost_ = 0;
  std::vector<std::pair<int, int>> texts_;

  QList<Telling> tellings_;
  QList<Span> bare_;  ///< Words without a verb: "... has to be in capitals, CRUMB"
  std::optional<Spelling> spelling_;
  int occurrence_ = 0;
  bool isOfTranscript_ = false;  ///< "The transcript says ..."
  bool isEverywhere_ = false;
  bool isAsked_ = false;
  bool isFine_ = false;     ///< "It says crumb, that's correct"
  bool isOff_ = false;      ///< "The spelling is off"
  bool isOfName_ = false;   ///< "Fix her label"
  bool isOfVoice_ = false;  ///< "That's Nina talking"
};

std::optional<RequestedCorrections::Told> RequestedCorrections::read(int begin, int end,
                                                                     const Subject& subject) const {
  if (Moods(grammar_).isAssumed(begin, end) || Reader(*this, begin, end, subject).isGuess())
    return std::nullopt;
  if (auto labelled = labelledPartIn(grammar_, here_, begin, end)) {
    if (labelled->speaker.isEmpty()) return std::nullopt;
    Reading reading = readings::does(
        {.tool = "set_speaker", .places = {{"target", labelled->words}}, .speaker = labelled->speaker},
        {.speaker = labelled->speaker, .target = labelled->words});
    reading.isCorrection = true;
    return Told{.reading = std::move(reading), .texts = {{begin, end}}};
  }
  auto told = here_.mayCorrect() ? Reader(*this, begin, end, subject).read() : std::nullopt;
  const auto isSure = [](const Reading& reading) {
    return std::ranges::all_of(reading.steps, [](const Step& step) {
      const bool isNamed = step.arguments.contains("target_text") || !step.places.isEmpty();
      return !isTool(step, {"replace_text"}) || (step.isSure && isNamed);
    });
  };
  const auto isLimited = [](const Reading& reading) {
    const Step step = reading.steps.value(0);
    return !step.places.isEmpty() || step.arguments.contains("occurrence");
  };
  const Words& words = grammar_.words();
  const bool areQuoted = std::count_if(words.begin() + begin, words.begin() + end,
                                       [](const Word& word) { return word.kind == Word::Kind::Quoted; }) > 1;
  const bool isTold = told && isSure(told->reading);
  if (isTold && (!areQuoted || isLimited(told->reading))) return told;
  auto contrast = contrasts_.read(begin, end);
  // "“Today” is wrong in the ad, it must be “now”": only there
  return contrast && (!isTold || isLimited(contrast->reading)) ? contrast : told;
}
