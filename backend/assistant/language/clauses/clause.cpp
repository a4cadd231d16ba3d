/*
 * Fits the words of one clause to a pattern by looking for the cheapest way to spread them over
 * the pattern's parts. A pattern's text is parsed into parts whose choices are places in one
 * shared list, and a clause notes up front which meanings its words hold, so that most patterns
 * fall out before any fitting. For the rest, costFrom stores the best next step for each word and
 * set of used parts, and run then walks those steps, fills the slots and gives up where the words
 * turn out to be two requests. Verb and object may come from the clause before, at a price.
 */
#include "backend/assistant/language/clauses/clause.h"

#include <algorithm>
#include <climits>
#include <span>

namespace {

// What words cost that a pattern doesn't name. The reading that explains most is the cheapest.
constexpr int kBreak = 1, kSentenceEnd = 5, kSameVerb = 3, kSameObject = 3;

/// All that somebody says
bool isOfSpeaker(const Target& place) { return place.isTurn && place.isEvery && place.text.isEmpty(); }

// Tells whether a place found later lies inside all that one speaker says, so that run may narrow
// the first to the second. A text without a speaker counts as his, one of somebody else doesn't.
bool isWithin(const Target& part, const Target& ofSpeaker) {
  const bool isSaid = part.kind == Target::Kind::Text && !part.text.isEmpty() &&
                      (part.speaker.isEmpty() || part.speaker == ofSpeaker.speaker);
  // A pause passes whoever it belongs to.
  return part.isPause() || isSaid;
}

/// Behind the meanings: some number
int amountMeaning() { return Lexicon::instance().size(); }

}  // namespace

// Splits the text at spaces, takes the mark off each part and looks up its choices. The part keeps
// its short name: what "Change" takes is found in the match under "Change", not under
// "by:Decibels".
Pattern::Pattern(const char* text) {
  // The order within an entry counts: where two choices cost the same, costFrom keeps the one that
  // it met first.
  static const std::map<QByteArray, QByteArray> shorthands = {
      {"Change", "by:Decibels|Decibels|by:Number"},
      {"ToGain", "to:Decibels|to:Number"},
      {"Goal", "to:Decibels|to:Percent|to:Number"},
      {"Gain", "to:Decibels|Decibels|to:Number"},
      {"Amount", "to:Percent|Percent|to:Number"},
      {"Share", "by:Percent|to:Percent|Percent"},
      {"ToLength", "to:Duration|to:Number"},
      {"HowMuch",
       "full|a_lot|a_bit|by:Decibels|to:Decibels|Decibels|by:Percent|to:Percent|Percent|by:Number|to:Number|"
       "Number"},
      {"Vaguely", "a_lot|a_bit"},
      {"Tempo", "to:Factor|Factor|by:Percent|to:Percent|Percent"},
      {"Other", "Speaker"},
      {"Format", "mp3|wav|lossless"},
      {"HowFast", "a_lot|a_bit|by:Percent|to:Percent|Percent|to:Factor|Factor"},
      {"Second", "Composition"},
      {"Place", "in:Part|selection|Between|Beyond"},
      {"Within", "Where|Beyond|in:start|in:end"},
      {"Platform",
       "Spotify|Apple_Podcasts|SoundCloud|Buzzsprout|Libsyn|Amazon_Music|YouTube_Podcasts|Acast|Podbean"}};
  // The bool is added to the pointer in the next line, which steps over the ">" if there is one.
  isOrdered_ = *text == '>';
  for (QByteArray part : QByteArray(text + isOrdered_).split(' ')) {
    Part made;
    // One mark at the end is read: "?" makes a part optional, "+" lets it repeat, "*" does both.
    made.isOptional = part.endsWith('?') || part.endsWith('*');
    made.repeats = part.endsWith('+') || part.endsWith('*');
    if (made.isOptional || made.repeats) part.chop(1);
    made.name = part;
    const auto shorthand = shorthands.find(part);
    for (const QByteArray& choice : (shorthand == shorthands.end() ? part : shorthand->second).split('|'))
      made.choices.push_back(choiceOf(choice));
    for (const int index : made.choices) {
      const Choice& choice = choices()[size_t(index)];
      changesText_ |= choice.kind == Kind::NewText;
      const bool isAmount = choice.kind == Kind::Decibels || choice.kind == Kind::Percent ||
                            choice.kind == Kind::Lufs || choice.kind == Kind::Number;
      // What must be in the clause for this choice: the introducing word for "to:Decibels", any
      // number for plain "Decibels", the meaning itself for "remove". Others, such as "Speaker",
      // get -1 and can't be ruled out beforehand.
      made.needed.push_back(choice.before >= 0 ? choice.before : isAmount ? amountMeaning() : choice.meaning);
    }
    // With several choices no single one is a must, so those parts are checked later in search.
    // "remove filler+" yields two musts, "on|off" none.
    if (!made.isOptional && made.needed.size() == 1 && made.needed[0] >= 0) musts_.push_back(made.needed[0]);
    parts_.push_back(std::move(made));
  }
}

// choiceOf only appends here, so the places kept in parts stay valid, while references may not
// survive another choiceOf. A clause sizes its store by this list when it is built.
std::vector<Pattern::Choice>& Pattern::choices() {
  static std::vector<Choice> choices;
  return choices;
}

// Turns one choice into its place in the shared list. "to:Decibels" gets the meaning of "to" as
// before and the kind Decibels; "a_lot" is no slot and becomes the meaning "a lot".
int Pattern::choiceOf(const QByteArray& text) {
  static const std::map<QByteArray, Kind> slots = {
      {"Target", Kind::Target},     {"Part", Kind::Part},       {"Between", Kind::Between},
      {"Beyond", Kind::Beyond},     {"Text", Kind::Text},       {"NewText", Kind::NewText},
      {"Name", Kind::Name},         {"Speaker", Kind::Speaker}, {"Composition", Kind::Composition},
      {"Duration", Kind::Duration}, {"Clock", Kind::Clock},     {"Percent", Kind::Percent},
      {"Decibels", Kind::Decibels}, {"Lufs", Kind::Lufs},       {"Factor", Kind::Factor},
      {"Number", Kind::Number},     {"Few", Kind::Few},         {"Anything", Kind::Anything},
      {"Longer", Kind::Longer},     {"Lead", Kind::Lead},       {"Shortened", Kind::Shortened},
      {"Pause", Kind::Pause},       {"Where", Kind::Where}};
  // Without a colon this is -1, and mid(0) below takes the whole text.
  const auto colon = text.indexOf(':');
  Choice choice;
  const QByteArray name = text.mid(colon + 1);
  if (colon >= 0) {
    choice.before = meaning(text.left(colon).replace('_', ' '));
    // This may itself append to the list, so the place of the present choice is settled only at
    // the end.
    choice.introduced = choiceOf(name);
  }
  if (const auto slot = slots.find(name); slot != slots.end()) {
    choice.kind = slot->second;
  } else {
    choice.meaning = meaning(QByteArray(name).replace('_', ' '));
  }
  // Equal choices share one place, so that what a clause finds for one pattern serves the others
  // too.
  const auto known = std::ranges::find(choices(), choice);
  if (known != choices().end()) return int(known - choices().begin());
  choices().push_back(choice);
  return int(choices().size()) - 1;
}

// One fitting of a clause to a pattern, in two passes: costFrom finds the cheapest steps from the
// back, run reads them from the front. The working memory is shared by all searches of a thread,
// so a second one must not start before the first is done.
class Clause::Search {
 public:
  Search(Clause& clause, const Pattern& pattern)
      : clause_(clause),
        parts_(pattern.parts_),
        isOrdered_(pattern.isOrdered_),
        changesText_(pattern.changesText_) {
    // One search after the other uses them, and leaves what it wrote.
    static thread_local std::vector<State> states;
    static thread_local std::vector<Possible> possible;
    static thread_local unsigned searches = 0;
    // One state for each place, the end included, and each set of used parts: ten words and three
    // parts make 11 << 3 = 88.
    const size_t size = size_t(clause.end_ - clause.begin_ + 1) << parts_.size();
    // It grows and doesn't shrink, and old contents stay: clearing it for each pattern would cost
    // more than the search number below.
    if (states.size() < size) states.resize(size);
    states_ = states.data();
    // States that bear another number are stale, and stateOf resets them when they are first
    // touched.
    search_ = ++searches;
    possible.clear();
    // Leaves out choices whose needed meaning isn't in the clause, so that costFrom doesn't try
    // them at each word.
    for (int part = 0; part < std::ssize(parts_); ++part)
      for (size_t choice = 0; choice < parts_[size_t(part)].choices.size(); ++choice)
        if (clause.mayHave(parts_[size_t(part)].needed[choice]))
          possible.push_back({part, parts_[size_t(part)].choices[choice]});
    // Only a view of the shared list, which holds until the next Search is made on this thread.
    possible_ = possible;
  }

  // Settles first whether the clause stands alone or borrows its verb or object, then follows the
  // cheapest steps to fill the match. Nothing comes back if no fit exists, or if the fit would
  // lose or mix up something that was said.
  std::optional<Match> run() {
    const Subject& subject = clause_.subject_;
    // The bit of the part that is borrowed from the clause before, or 0.
    int begun = 0;
    int cost = costFrom(clause_.begin_, 0);
    // Tries the clause as if one part were already filled. A tie keeps what was there, so own
    // words win over borrowed ones: if the clause alone costs 3, a borrowed verb must bring it to
    // 2 or less, its price of 3 included.
    const auto tryWithout = [&](int part, int price) {
      const int without = costFrom(clause_.begin_, 1 << part) + price;
      if (without < cost) begun = 1 << part;
      cost = std::min(cost, without);
    };
    const int verbPart = this->verbPart();
    const bool isTaken =
        clause_.words_[clause_.begin_].is("take");  // "... but take 1 from Bob" raises nobody.
    // A clause that tells something borrows no verb, as it asks for nothing.
    if (takes(parts_[size_t(verbPart)], subject.verb) && !clause_.states() && !isTaken)
      tryWithout(verbPart, kSameVerb);
    // "The hum is awful, please remove"
    bool isObject = false;
    // Each try replaces the borrowed bit instead of adding to it, so verb and object are not
    // borrowed together.
    for (int part = verbPart + 1; part < std::ssize(parts_); ++part) {
      const int before = cost;
      if (!subject.isOfLastTurn && takes(parts_[size_t(part)], subject.meaning))
        tryWithout(part, kSameObject);
      isObject |= cost < before;
    }
    if (cost >= kImpossible) return std::nullopt;
    Match match = {
        .cost = cost,
        .subject = &subject,
        .verb = subject.verb,
        .hasOwnVerb = begun == 0 || isObject,
        .hasSelection = clause_.grammar_.hasSelection_,
        .isFirst = subject.verb < 0,
        .isWished = clause_.begin_ > 0 && isAny(clause_.words_[clause_.begin_ - 1],
                                                {"want", "need", "like", "love", "have", "that", "wish"})};
    match.isWished |= clause_.words_[clause_.begin_].is("make");  // "Make the noise quiet"
    static const int courtesy = meaning("courtesy");
    // The polite phrase must have three words or more and end exactly where the clause begins.
    for (int at = 0; at + 2 < clause_.begin_; ++at)  // "It would be nice if ..."
      match.isWished |= at + clause_.length(at, courtesy) == clause_.begin_ &&
                        isAny(clause_.words_[clause_.begin_ - 1], {"if", "so", "that"});
    // The borrowed object goes in before the walk, since its bit is already set and no step need
    // name it.
    if (isObject)
      for (size_t part = 1; part < parts_.size(); ++part)
        if (begun >> part == 1)
          match.slots.insert({parts_[part].name,
                              {.meaning = subject.meaning,
                               .text = nameOf(subject.meaning),
                               .words = subject.words,
                               .longerThan = subject.longerThan,
                               .isNamedBefore = true}});
    bool hasVerb = false, hasObject = false, hasThing = false, isJoined = false, isConditional = false;
    bool isEnsured = false, isBehindCopula = false, isTelling = false, isPlaced = false;
    bool isBehindOrder = false, hasNextThing = false;
    int skippedWay = -1;
    // "I'd be glad if Bob were louder", "I want that he is louder"
    const bool isWished =
        clause_.begin_ > 0 && isAny(clause_.words_[clause_.begin_ - 1], {"if", "that", "so"});
    // The walk must start with the same used bits as the cheapest try. With others it would reach
    // states that costFrom hasn't filled, whose next is 0.
    for (int at = clause_.begin_, used = begun; at < clause_.end_;) {
      const State& state = stateOf(at, used);
      match.isWished |= state.part < 0 && match.slots.empty() && isAny(clause_.words_[at], {"want", "need"});
      match.isWished |= state.part < 0 && state.next < clause_.end_ &&  // "The tune should be barely there"
                        isOneOf(clause_.words_[at], "should must") && clause_.words_[state.next].is("be");
      isJoined |= state.part < 0 && (clause_.words_[at].kind == Word::Kind::Break ||
                                     isAny(clause_.words_[at], {"and", "then"}));
      isBehindOrder |= state.part < 0 && clause_.words_[at].kind == Word::Kind::Break && hasVerb && hasThing;
      // "Cut from “hello” to “goodbye”, then shorter pauses"
      const bool isNext = !match.slots.empty() && state.part < 0 && clause_.words_[at].is("then");
      // Behind one of these words, "then" goes on with the same request and doesn't begin another.
      isConditional |= isAny(clause_.words_[at], {"if", "when", "whenever", "once"});
      if (isNext && !isConditional && state.next < clause_.end_) return std::nullopt;
      // "The music is off", "Bob is clear", "Bob is as loud as Ann"
      static const int evenOut = meaning("even out"), onTheRight = meaning("on the right");
      if (state.part >= 0 && isBehindCopula)
        match.states |= Grammar::isDoing(state.taken->slot.meaning) || state.taken->slot.meaning == evenOut ||
                        state.taken->slot.meaning == onTheRight ||  // "Ann left, and Bob was right"
                        isAny(clause_.words_[at], {"off", "on", "out", "away", "up", "down", "back"});
      // "The pause there is 3 seconds"
      match.states |= state.part >= 0 && isBehindCopula && state.taken->slot.meaning < 0 &&
                      state.taken->slot.number != 0 && state.taken->slot.unit != Slot::Unit::Decibels &&
                      (state.taken->slot.unit != Slot::Unit::Time || state.taken->slot.isPlain);
      const auto& told = clause_.grammar_.statementAt(clause_.begin_);
      // "The last sentence is all noise, cut it"
      match.states |= state.part >= 0 && isBehindCopula && told &&
                      clause_.grammar_.subjectIn(at, state.next).meaning >= 0 &&
                      std::ranges::any_of(match.slots, [&](const auto& slot) {
                        // The told part has to stand directly before the verb of the statement.
                        return slot.second.end == told->verb && slot.second.meaning < 0 &&
                               (slot.second.text.isEmpty() || slot.second.target != Target());
                      });
      match.states |= state.part >= 0 && state.next < clause_.end_ &&  // "Bob's at 3 dB"
                      clause_.words_[state.next - 1].key.endsWith(u"'s") &&
                      isAny(clause_.words_[state.next], {"at", "on"});
      // An "is" bears on the first part behind it alone, so this comes after the tests that ask
      // for it.
      if (state.part >= 0) isBehindCopula = false;
      // "The voices sound great"
      match.states |= state.part >= 0 && told && told->verb == at &&
                      told->kind == PlainStatement::Kind::State && !match.isWished &&
                      isAny(clause_.words_[at], {"sound", "sounds"});
      // "Bob dropped out", "the ums got removed"
      const bool isPast = clause_.words_[at].key.endsWith(u"ed") && clause_.words_[at].key.size() > 4;
      // More than four letters are asked for, since "need" ends in "ed" too.
      match.states |=
          isPast && state.part >= 0 && !match.slots.empty() && Grammar::isDoing(state.taken->slot.meaning);
      // "Fix “Flower Power”, it's with an ou"
      isTelling |= state.part < 0 && !match.slots.empty() &&
                   (isAny(clause_.words_[at], {"it's", "he's", "she's"}) ||
                    (clause_.words_[at].is("is") && isAny(clause_.words_[at - 1], {"it", "he", "she"})));
      match.states |= isTelling && state.part >= 0 && state.taken->slot.isNew;
      static const int raise = meaning("raise"), reduce = meaning("reduce");
      if (state.part < 0 && isAny(clause_.words_[at], {"up", "down"}))  // "Turn Ann up and Bob down"
        skippedWay = clause_.words_[at].is("up") ? raise : reduce;
      // "Bob's mic is rubbish. Noise to -20 dB" isn't about his noise.
      const bool isNextSentence = state.part < 0 && clause_.words_[at].text == u"." && told &&
                                  told->kind == PlainStatement::Kind::State && at > told->verb &&
                                  !match.slots.empty() && !hasVerb && state.next < clause_.end_;
      if (isNextSentence) return std::nullopt;
      const bool isUser =  // "Ann and I are too quiet": nobody may be left out.
          state.part < 0 && at > clause_.begin_ && isOneOf(clause_.words_[at], "i me") &&
          clause_.words_[at - 1].is("and");
      if (isUser) return std::nullopt;
      // In a wish, "were" or "is" tells what shall be and not what is, so it isn't taken for a
      // statement there, nor behind "make sure".
      if (state.part < 0 && state.next == at + 1)
        isBehindCopula |=
            !isWished && !isEnsured && isAny(clause_.words_[at], {"is", "are", "was", "been", "were"});
      match.states |= isBehindCopula && state.next < clause_.end_ && clause_.words_[state.next].is("at");
      isEnsured |= isAny(clause_.words_[at], {"sure", "ensure"});  // "Make sure both are equally loud"
      const bool isSet = state.part == 0 && verbPart == 1 && state.taken->slot.meaning >= 0;
      if (isSet && match.verbAt < 0) match.verbAt = at;  // "turned" of "turned up"
      // Overrides a verb that was borrowed, or that a later kind of part lent before.
      if (state.part == verbPart && state.taken->slot.meaning >= 0) {
        match.verb = state.taken->slot.meaning;
        if (match.verbAt < 0) match.verbAt = at;
      } else if (state.part > verbPart && match.verbAt < 0 && begun == 0 && state.taken->slot.meaning >= 0) {
        match.verb = state.taken->slot.meaning;  // "The first sentence can go"
      }
      if (state.part >= 0) {
        Slot slot = state.taken->slot;
        // A new text keeps the beginning that was found with it, which may differ from where this
        // step starts.
        if (!slot.isNew) slot.begin = at;
        slot.end = state.next;
        // Inserting leaves an earlier slot of that name as it was, so taken is the first one. What
        // follows decides whether the new slot joins it, replaces it, or shows that these are two
        // requests.
        const auto [taken, isFirst] = match.slots.insert({parts_[size_t(state.part)].name, slot});
        const auto between = [&] { return clause_.words_.mid(taken->second.end, at - taken->second.end); };
        // The same number twice would look like a repetition. It counts as a second amount if more
        // than one word lies between, with a break or an "and" among them.
        const bool isNextAmount =  // "Another 1, and Ann 1 up"
            !isFirst && slot.number != 0 && at > taken->second.end + 1 &&
            std::ranges::any_of(
                between(), [](const Word& word) { return word.kind == Word::Kind::Break || word.is("and"); });
        // Minus one and plus one differ, so no single slot can hold both.
        const bool isOtherAmount =  // "Ann at minus one and Bob at plus one"
            !isFirst && slot.meaning < 0 && taken->second.meaning < 0 &&
            (slot.number != taken->second.number || isNextAmount);
        // "Bob's breaths, when he says goodbye": only there
        if (!isFirst && isOfSpeaker(taken->second.target) && isWithin(slot.target, taken->second.target)) {
          // The narrower place takes over. If it names no speaker and has a length, the first
          // speaker is kept as owner, or the edit would reach everybody in it.
          const bool isOfAnybody = slot.target.speaker.isEmpty() && !slot.target.isPause() &&
                                   (slot.target.isSentence || (slot.target.kind == Target::Kind::Time &&
                                                               slot.target.startMs != slot.target.endMs));
          if (isOfAnybody) taken->second.owner = taken->second.target.speaker;
          taken->second.target = slot.target;
        }
        // Must come after the narrowing above, which has made both targets equal where one lies in
        // the other.
        const bool isOtherPlace =  // "The pops in the first sentence and the last"
            !isFirst && slot.target != Target() && taken->second.target != Target() &&
            slot.target != taken->second.target;
        if (isOtherAmount || isOtherPlace) return std::nullopt;
        // "Repair the plosives and cut the first ten seconds" are two requests.
        static const int set = meaning("set"), resize = meaning("resize");
        const bool isVerb = slot.meaning == set || slot.meaning == resize || Grammar::isDoing(slot.meaning);
        const bool isOfSame = state.next < clause_.end_ &&  // "..., turn it off"
                              isAny(clause_.words_[state.next], {"it", "that", "them", "those"});
        if (isVerb && hasVerb && hasObject && isJoined && !isOfSame) return std::nullopt;
        if (isVerb && hasNextThing) return std::nullopt;  // "The popping p's gone, the ad softer"
        // "Louder overall and player volume 30 percent"
        const bool isOther = !isVerb && hasVerb && !hasThing && at > clause_.begin_ &&
                             isAny(clause_.words_[at - 1], {"and", "also", "plus"});
        if (isOther) return std::nullopt;
        static const std::vector<int> amounts = meanings({"a bit", "a lot", "full"});
        // An amount alone is no thing: "a bit" and numbers tell how much, not of what.
        const bool isThing =
            !isVerb && slot.number == 0 && std::ranges::find(amounts, slot.meaning) == amounts.end();
        hasThing |= isThing;
        hasNextThing |= isThing && isBehindOrder;
        hasVerb |= isVerb;
        hasObject |= !isVerb;
        isJoined = false;
        // The place of the word before, with one "the" stepped over: for a slot at 5 behind "the"
        // at 4 it is 3.
        const int before = at - 1 - int(at > clause_.begin_ && clause_.words_[at - 1].is("the"));
        // "The ums in the first minute and the uhs": those are anywhere.
        const bool isElsewhere = isPlaced && before > clause_.begin_ && clause_.words_[before].is("and");
        if (!isFirst && isElsewhere && clause_.grammar_.continuesList(at, state.next)) return std::nullopt;
        isPlaced |= slot.target.kind != Target::Kind::Selection;
        if (!isFirst) taken->second.isKnown &= slot.isKnown;
        if (!isFirst) taken->second.isMixed |= slot.meaning != taken->second.meaning;
        // The exact amount replaces the vague one as a whole, with the flags that were merged just
        // above.
        if (!isFirst && taken->second.meaning >= 0 && slot.number != 0)
          taken->second = slot;  // "A bit, 2 dB"
        // "Remove the fillers, only the ums"
        const bool isNarrower = !slot.words.isEmpty() && before > clause_.begin_ &&
                                isAny(clause_.words_[before], {"only", "just"});
        // Clearing comes before adding, so that the narrower words stand alone: the list of all
        // fillers gives way to the ums.
        if (!isFirst && isNarrower) taken->second.words.clear();
        if (!isFirst) taken->second.words += slot.words;
        const Target& target = slot.target;
        static const std::vector<int> sides = meanings({"on the left", "on the right"});
        const bool isSide = std::ranges::find(sides, slot.meaning) != sides.end();
        if (slot.isLead || isSide) match.texts.push_back({at, state.next});
        if (slot.isNew) {  // "Say tomorrow instead of today", but not "say summer tomorrow".
          static const int blocking = meaning("blocking");
          match.texts.push_back({slot.begin, slot.begin + clause_.length(slot.begin, blocking)});
        } else if ((target.kind == Target::Kind::Text && !target.isTopic) ||
                   target.kind == Target::Kind::Between || target.kind == Target::Kind::Several)
          match.texts.push_back({at, state.next});
        used |= 1 << state.part;
      } else if (isManner(at)) {  // "... as if he said it"
        match.texts.push_back({at, state.next});
      }
      // Steps taken or skipped both lead on here, and only taken ones have changed the used bits.
      at = state.next;
    }
    // "The balance between them is good": nothing that is asked for stands behind the "is".
    const auto& judged = clause_.grammar_.statementAt(clause_.begin_);
    // Holds as well if no slot was filled, as then none lies behind the verb.
    match.states |=
        judged && judged->kind == PlainStatement::Kind::State && !match.isWished &&
        judged->verb + 1 < clause_.end_ &&
        isAny(clause_.words_[judged->verb], {"is", "are", "was", "were"}) &&
        std::ranges::all_of(match.slots, [&](const auto& slot) { return slot.second.end <= judged->verb; });
    // A skipped "up" or "down" must agree with the way that was taken. If "raise" is in a slot and
    // "down" was skipped, one half of the request would be lost, so there is no match.
    const bool isOfOtherWay = skippedWay >= 0 && std::ranges::any_of(match.slots, [&](const auto& slot) {
                                return isWay(slot.second.meaning) && slot.second.meaning != skippedWay;
                              });
    return isOfOtherWay ? std::nullopt : std::optional(match);
  }

 private:
  // Half the range, so that a price added to it can't overflow and the sum still counts as
  // impossible.
  static constexpr int kImpossible = INT_MAX / 2;

  // States lie by place first, then by used bits: with three parts, the third word and bits 5 are
  // at 2 * 8 + 5 = 21. A reset state has cost -1, which costFrom reads as not yet known.
  State& stateOf(int at, int used) {
    State& state = states_[(size_t(at - clause_.begin_) << parts_.size()) + size_t(used)];
    if (state.search != search_) state = {.search = search_};
    return state;
  }

  // The least cost from this word to the end, given the parts already used. Each state is worked
  // out once and then read back, an impossible one too.
  int costFrom(int at, int used) {
    if (const int known = stateOf(at, used).cost; known >= 0) return known;
    // At the end the fit stands or falls with the parts that must be there.
    if (at == clause_.end_) return stateOf(at, used).cost = isComplete(used) ? 0 : kImpossible;
    State best = {.search = search_, .cost = kImpossible};
    // Drops a step that alone costs as much as the best way so far, without looking further. That
    // is right only while no cost is negative.
    const auto offer = [&](int cost, int next, int part, const Candidate* taken) {
      if (cost >= best.cost) return;
      const int total = cost + costFrom(next, part < 0 ? used : used | 1 << part);
      if (total < best.cost) best = {search_, total, short(next), short(part), taken};
    };
    for (const auto& [part, choice] : possible_) {
      if ((used >> part & 1) != 0 && !parts_[size_t(part)].repeats) continue;
      // Any bit above this part means that a later one was taken. With bits 2, part 0 is too late;
      // with bits 3, part 1 may still repeat, since 3 >> 1 is 1.
      if (isOrdered_ && used >> part > 1) continue;
      // The state keeps the address of the candidate, so the list must stay where it is until run
      // has copied the slot.
      for (const Candidate& candidate : clause_.candidates(choice, at))
        offer(candidate.cost, candidate.end, part, &candidate);
    }
    // Going over a full stop costs five times as much as a comma, so a fit inside one sentence is
    // preferred.
    if (const Word& word = clause_.words_[at]; word.kind == Word::Kind::Break)
      offer(QStringView(u".!?").contains(word.text) ? kSentenceEnd : kBreak, at + 1, -1, nullptr);
    static const int filling = meaning("filling"), inCopy = meaning("in the copy"), voice = meaning("voice"),
                     inWriting = meaning("in writing");
    // Besides breaks, these phrases alone may be left over. A word that fits no part and none of
    // them has no way on, which makes the whole state impossible.
    for (const Lexicon::Found& found : clause_.grammar_.meanings_[size_t(at)]) {
      const bool isInCopy = found.meaning == inCopy && clause_.subject_.isCopied;
      const bool isOfText = changesText_ && (found.meaning == voice || found.meaning == inWriting);
      // The price is for the phrase, however many words it has, and it must end within the clause.
      if ((found.meaning == filling || isInCopy || isOfText) && at + found.length <= clause_.end_)
        offer(isOfText ? 0 : isInCopy ? kBreak : kFilling, at + found.length, -1, nullptr);
    }
    return (stateOf(at, used) = best).cost;
  }

  /// "set? raise+ Speaker": what is done is to raise.
  int verbPart() const { return parts_.size() > 1 && parts_[0].isOptional && !parts_[1].isOptional ? 1 : 0; }

  // Such words are skipped for free, yet run notes where they stand among the texts.
  bool isManner(int at) const {
    static const int voice = meaning("voice");
    return changesText_ && clause_.length(at, voice) > 0;
  }

  static bool isWay(int way) {
    static const int raise = meaning("raise"), reduce = meaning("reduce");
    return way == raise || way == reduce;
  }

  // The test for -1 matters: slots such as Speaker have the meaning -1 too, and a missing verb
  // would fit them all.
  static bool takes(const Pattern::Part& part, int meaning) {
    return meaning >= 0 && !part.isOptional && std::ranges::any_of(part.choices, [&](int choice) {
             return Pattern::choices()[size_t(choice)].meaning == meaning;
           });
  }

  // For "set? raise+ Speaker" the bits 6 are complete and 5 are not, as raise is missing.
  bool isComplete(int used) const {
    for (size_t part = 0; part < parts_.size(); ++part)
      if (!parts_[part].isOptional && (used >> part & 1) == 0) return false;
    return true;
  }

  Clause& clause_;
  const std::vector<Pattern::Part>& parts_;
  const bool isOrdered_;
  const bool changesText_;
  State* states_;
  unsigned search_;
  struct Possible {
    int part;
    int choice;
  };
  std::span<const Possible> possible_;  ///< What the clause has words for.
};

// Notes once what the words can mean, which the quick checks before each search rely on. A meaning
// that is missed here rules out the patterns that must have it.
Clause::Clause(const Grammar& grammar, int begin, int end, const Subject& subject)
    : grammar_(grammar),
      words_(grammar.words_),
      begin_(begin),
      end_(end),
      subject_(subject),
      present_(size_t(Lexicon::instance().size()) + 1),
      known_(Pattern::choices().size()),
      texts_(size_t(end - begin)) {
  for (int at = begin; at < end; ++at) {
    // A phrase that runs past the end belongs partly to the next clause and doesn't count.
    for (const Lexicon::Found& found : grammar.meanings_[size_t(at)])
      if (at + found.length <= end) present_[size_t(found.meaning)] = true;
    if (grammar.amounts_[size_t(at)]) present_.back() = true;
  }
  // What the clause before was about counts as present. Otherwise patterns would be turned down
  // before run could try to borrow it.
  for (const int meaning : {subject.meaning, subject.verb})
    if (meaning >= 0) present_[size_t(meaning)] = true;
  static const int filler = ::meaning("filler"), habit = ::meaning("habit word");
  // Quoted fillers and habit words count as fillers as well, so that patterns which ask for a
  // filler aren't turned down.
  for (int at = begin; at < end; ++at)
    if (words_[at].kind == Word::Kind::Quoted && grammar.fillersAt(at, end).length > 0)
      present_[size_t(filler)] = true;
  present_[size_t(filler)] |= present_[size_t(habit)];
}

// One choice that can be there is enough for the part.
bool Clause::mayHave(const Pattern::Part& part) const {
  return std::ranges::any_of(part.needed, [&](int meaning) { return mayHave(meaning); });
}

// Checks the parts that have several choices, which the musts don't cover, then fits the words and
// adds what the surroundings of the clause tell.
std::optional<Match> Clause::search(const Pattern& pattern) {
  for (const Pattern::Part& part : pattern.parts_)
    if (!part.isOptional && !mayHave(part)) return std::nullopt;
  auto match = Search(*this, pattern).run();
  if (match) {
    // The match points at the words of the grammar and at the subject, and must not outlive them.
    match->words = &words_;
    match->speakers = grammar_.speakerNames_;
    static const int nothingElse = meaning("nothing else"), closing = meaning("closing"),
                     courtesy = meaning("courtesy");
    int next = end_;
    // Walks over idle words behind the clause until a word fits none of them. The length starts at
    // 1 only to enter the loop.
    for (int length = 1; length > 0 && next < words_.size(); next += length) {
      const int only = this->length(next, nothingElse);
      match->isOnly |= only > 0;
      const bool isIdle = words_[next].kind == Word::Kind::Break || isOneOf(words_[next], "and please");
      length = isIdle ? 1 : std::max({only, this->length(next, closing), this->length(next, courtesy)});
    }
    // Reached the end of the request, so nothing of weight follows.
    match->closesAll = next >= words_.size();
    // The "but" may come at once or behind one more word, such as a comma.
    match->isContrasted = end_ < words_.size() && (words_[end_].is("but") ||
                                                   (end_ + 1 < words_.size() && words_[end_ + 1].is("but")));
    match->isOfOther = begin_ + 1 < end_ && isOneOf(words_[begin_], "have let make get") &&
                       (isOneOf(words_[begin_ + 1], "him her them us") || grammar_.namesSpeaker(begin_ + 1));
    match->hearer = grammar_.hearer();
  }
  return match;
}

// Looks for a statement that begins at some word and has its verb inside the clause. Wishes don't
// count.
bool Clause::states() const {
  static const int repeats = meaning("repeats");
  // Goes over a phrase about repeats in one step, as a verb within it describes the words that are
  // meant and tells nothing by itself.
  for (int at = begin_; at < end_; at += std::max(1, length(at, repeats)))  // "... the words he says twice"
    if (const auto& statement = grammar_.statementAt(at);
        length(at, repeats) == 0 && statement && statement->kind != PlainStatement::Kind::Wish &&
        statement->verb < end_ &&
        !(at == begin_ + 1 && isOneOf(words_[begin_], "what whatever")) &&  // "... and what Bob says"
        (length(at + 1, repeats) == 0 || statement->verb > at + length(at + 1, repeats)))
      return true;
  return false;
}

// Looks first for a place where one can begin: at the first word, at "between" or "from", or
// behind "in", "for" or "during" if nothing happens there. Failing that, it takes the first
// sentence that is described anywhere in the clause.
std::optional<Clause::Named> Clause::partIn() {
  static const int part = Pattern::choiceOf("Part"), between = meaning("between"), from = meaning("from");
  // "Nothing happens in the first two seconds"
  const bool isSilent =
      begin_ < end_ &&
      isAny(words_[begin_ + int(words_[begin_].is("there's") && begin_ + 1 < end_)], {"nothing", "nobody"});
  static const int comparison = meaning("comparison");
  for (int at = begin_; at < end_; ++at) {
    // Jumps over a comparison, whose words name no place to edit. A phrase of three words at 4
    // sets this to 6, and the loop goes on at 7.
    if (const int compared = length(at, comparison)) {
      at += compared - 1;
      continue;
    }
    const bool isPlace = isSilent && at > begin_ && isAny(words_[at - 1], {"in", "for", "during"});
    if (at > begin_ && !isPlace && length(at, between) == 0 && length(at, from) == 0) continue;
    const Candidate* longest = nullptr;
    // The longest reading wins, and the first of equally long ones.
    for (const Candidate& candidate : candidates(part, at))
      if (longest == nullptr || candidate.end > longest->end) longest = &candidate;
    if (longest == nullptr) continue;
    const Target& target = longest->slot.target;
    // A moment has no length to edit. With words behind it at the start of the clause it stands
    // for the sentence near it; else the search goes on.
    const bool isMoment = target.kind == Target::Kind::Time && target.startMs == target.endMs;
    if (isMoment && target.startMs > 0 && at == begin_ &&
        longest->end < end_)  // "At 0:37 somebody apologises"
      return Named{at, longest->end, {.kind = Target::Kind::Text, .isSentence = true, .near = {target}}};
    // "Those hesitations drive me mad" is about all of them.
    const bool isOfThing =
        target.kind == Target::Kind::Selection && grammar_.subjectIn(begin_, end_).meaning >= 0;
    if (!isMoment && !isOfThing) return Named{at, longest->end, target};
  }
  // "I'm not happy with the sentence about the brick"
  for (int at = begin_; at < end_; ++at) {
    if (const int compared = length(at, comparison)) {
      at += compared - 1;
      continue;
    }
    const Candidate* longest = nullptr;
    // Only passages that are sentences are taken here, since no introducing word vouches for the
    // place.
    for (const Candidate& candidate : passages(at))
      if (candidate.slot.target.isSentence && (longest == nullptr || candidate.end > longest->end))
        longest = &candidate;
    if (longest != nullptr) return Named{at, longest->end, longest->slot.target};
  }
  return std::nullopt;
}

// Takes the longest limit that starts at this word. On a tie "Where" wins over "Beyond", as it is
// tried first.
std::optional<Clause::Named> Clause::limitAt(int at) {
  static const int where = Pattern::choiceOf("Where"), beyond = Pattern::choiceOf("Beyond");
  std::optional<Named> longest;
  for (const int choice : {where, beyond})
    for (const Candidate& candidate : candidates(choice, at)) {
      const Target& place = candidate.slot.target;
      // A single moment limits nothing, so times count only if start and end differ.
      const bool isStretch = place.kind == Target::Kind::Time && place.startMs != place.endMs;
      if ((isStretch || place.kind == Target::Kind::Between || place.isSentence || place.isTurn) &&
          (!longest || candidate.end > longest->end))
        longest = Named{at, candidate.end, place};
    }
  return longest;
}

// Measures how close a pattern came without fitting it. Slots count as needed but not as there,
// even if the clause names one: for "remove Speaker" and a clause with "remove" this gives 1 of 2.
std::pair<int, int> Clause::nearness(const Pattern& pattern) const {
  int there = 0, needed = 0;
  for (const Pattern::Part& part : pattern.parts_) {
    if (part.isOptional) continue;
    ++needed;
    const bool isMeaning = std::ranges::all_of(part.choices, [](int choice) {
      return Pattern::choices()[size_t(choice)].kind == Pattern::Kind::Meaning;
    });
    there += isMeaning && mayHave(part);
  }
  return {there, needed};
}
