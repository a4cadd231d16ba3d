#include "backend/assistant/language/clause_reader.h"

#include <algorithm>

#include "backend/assistant/language/grammar/hearing.h"
#include "backend/assistant/language/grammar/remarks.h"
#include "backend/assistant/language/requests/names.h"
#include "backend/assistant/language/words/small_words.h"
#include "backend/assistant/language/words/spelling.h"
#include "backend/assistant/tool_names.h"
#include "backend/speech/spoken_kinds.h"

namespace {

bool cutsWords(const Reading& reading) {
  return isTool(reading.steps.value(0), {"delete_between", "delete_sentences", "delete_speaker"});
}

constexpr int kClauseCost = 4;
constexpr int kAside = 4;  ///< for a question within a list of things to do
constexpr int kLimit = 1, kBeyond = 20;
constexpr int kReason = 2, kBackground = 15, kTalk = 40;  ///< and one for each word
constexpr int kLongestClosing = 8;                        // in words
constexpr int kLongestClause = 60;                        ///< in words

}  // namespace

std::optional<std::pair<int, Part>> ClauseReader::read(int begin, int end, const Subject& subject) {
  if (isHalfOfPair(begin, subject)) return std::nullopt;
  static const int comparison = meaning("comparison");
  if (const int compared = begin < end ? grammar_.length(begin, comparison) : 0;
      compared > 0 && begin + compared + 1 < end)  // "Next to Ann, Bob is hard to hear"
    return read(begin + compared, end, subject);
  const Words& said = grammar_.words();
  const bool isLeft =  // "Just leave the ad", but not "just leave me the ad"
      begin + 2 < end && said[begin].is("just") && said[begin + 1].is("leave") &&
      !isOneOf(said[begin + 2], "me us");
  if (isLeft) return read(begin + 1, end, subject);
  const Span whole = {begin, end};
  const auto idle = std::pair(1, Part{begin, begin, {}});
  if (isLikeness(whole) || describesWhole(whole)) return idle;
  const bool isQuestion =
      moods_.isQuestion(begin, end) && !(subject.verb >= 0 && grammar_.continuesList(begin, end));
  if (begin < end && grammar_.statementAt(begin) && isOnlyMore(end)) return std::nullopt;
  const bool isStaying =  // "Cut the first sentence, but | nothing after it"
      begin > 0 && begin + 1 < end && said[begin - 1].is("but") && said[begin].is("nothing") &&
      isOneOf(said[begin + 1], "before after behind between");
  if (isStaying) return isOneOf(said[end - 1], "it that them this") ? std::optional(idle) : std::nullopt;
  if (addsNothing(whole, subject)) return idle;
  if (auto limit = limitAt(whole, subject)) return limit;
  if (moods_.isLeaving(begin, end))
    return std::pair(kReason, Part{begin, end, {.isRemark = true, .subject = subject}, true});
  if ((!subject.hasEdited && sparesAt(begin, end)) || (begin < end && judgesMe(begin, end)))
    return std::pair(kBackground, Part{begin, end, {.subject = grammar_.subjectIn(begin, end)}});
  if (opensList(begin, end) || isOnlyTag(whole)) return std::pair(0, Part{begin, begin, {}});

  begin = behindOpening(whole, isQuestion);
  end = beforeClosing(begin, end);
  begin =
      std::min(behindNumber(begin, end), end);  // "No no. ...": what is skipped may end behind the clause.
  if (begin == end) {
    // "again" alone means something, "please" doesn't.
    if (whole.isEmpty() || whole.size() > 3) return std::pair(0, Part{begin, end, {}});
    const auto meant = readExactly(whole.begin, whole.end, subject, isQuestion);
    return meant ? meant : std::pair(0, Part{begin, end, {}});
  }
  auto meant = readWithReason(begin, end, subject, isQuestion);
  // "Every “today” | apart from the one in the goodbye": what is left out doesn't go as well.
  static const int apartFrom = meaning("apart from");
  if (meant && subject.hasEdited && grammar_.length(whole.begin, apartFrom) > 0 &&
      changesSomething(meant->second.reading) && meant->second.verbAt < 0)
    return std::nullopt;
  if (meant && isWithinQuestion(whole.begin) &&
      (changesSomething(meant->second.reading) ||
       isTool(meant->second.reading.steps.value(0), {"open_export"})))
    meant.reset();
  // "How long is the gap? I want to put a jingle there", "What year was it? I need it for the caption"
  int first = whole.begin;
  while (first < end && said[first].kind == Word::Kind::Break) ++first;
  const bool isForAnswer = !subject.hasEdited && moods_.needsAnswer(first, end);
  if (subject.hasAsked && first < end && grammar_.statementAt(first) && meant &&
      (isForAnswer || !changesSomething(meant->second.reading)))
    return std::pair(kBackground, Part{begin, end, {.isRemark = true, .subject = subject}, true});
  if (auto proposed = proposedIn(whole, begin, subject, isQuestion)) return proposed;
  if (auto righted = rightedIn(whole, begin, subject, isQuestion, meant)) return righted;
  return withTold(whole, subject, isQuestion, std::move(meant));
}

bool ClauseReader::isLikeness(const Span& clause) const {
  constexpr int kLongest = 10;  // in words
  const Words& said = grammar_.words();
  const auto [begin, end] = clause;
  return begin > 0 && clause.size() > 2 && clause.size() <= kLongest &&
         ((said[begin].is("like") && isAny(said[begin + 1], {"a", "an", "in", "some"})) ||
          (said[begin].is("as") && isAny(said[begin + 1], {"if", "though"}))) &&
         said[begin - 1].kind == Word::Kind::Break &&
         std::none_of(said.begin() + begin, said.begin() + end, [&](const Word& word) {
           const int at = int(&word - said.constData());
           return grammar_.doesSomething(at) || grammar_.limitsPlace(at) || numberAt(said, at) ||
                  grammar_.namesSpeaker(at);
         });
}

bool ClauseReader::describesWhole(const Span& clause) const {
  constexpr int kLongest = 8;  // in words
  static const int limit = meaning("limit");
  const Words& said = grammar_.words();
  const auto [begin, end] = clause;
  return begin > 0 && clause.size() > 2 && clause.size() <= kLongest && said[begin].is("which") &&
         said[begin - 1].text == u"," && (end >= said.size() || said[end].text != u"?") &&
         !grammar_.length(begin + 1, limit) &&
         std::none_of(said.begin() + begin, said.begin() + end, [&](const Word& word) {
           const int at = int(&word - said.constData());
           return moods_.isOrder(at) || grammar_.limitsPlace(at) || numberAt(said, at) ||
                  word.kind == Word::Kind::Break;
         });
}

bool ClauseReader::addsNothing(const Span& clause, const Subject& subject) const {
  static const int otherwise = meaning("otherwise"), closing = meaning("closing");
  const auto [begin, end] = clause;
  const int unless = grammar_.length(begin, otherwise);      // "... otherwise leave it as it is"
  const int last = begin + grammar_.length(begin, closing);  // "..., no more than that or it sounds odd"
  const bool isClosing = last > begin + 2 && (last == end || (last < end && grammar_.givesReason(last)));
  return isClosing || warns(begin, end, subject) || restates(begin, end, subject) ||
         stresses(clause, subject) || restatesOnly(begin, end, subject) ||
         (unless > 0 && subject.hasEdited && limitIn(grammar_, begin + unless, end));
}

std::optional<std::pair<int, Part>> ClauseReader::limitAt(const Span& clause, const Subject& subject) const {
  const auto [begin, end] = clause;
  if (removesRest(end) || (subject.verb < 0 && keepsNothingElse(begin))) return std::nullopt;
  static const int repeats = meaning("repeats");
  const Words& said = grammar_.words();
  const bool isOneOfTwo =  // "He says and twice, leave one of them"
      subject.meaning == repeats && !subject.hasEdited && hasAny(said.mid(begin, end - begin), "one") &&
      hasAny(said.mid(begin, end - begin), "leave keep");
  if (isOneOfTwo) return std::nullopt;
  const bool isKnown =  // what "it" is
      subject.hasEdited || subject.isElsewhere || subject.meaning >= 0 || subject.target;
  auto limit = limitIn(grammar_, begin, end);
  if (!limit || (!isKnown && limit->isOfSame)) return std::nullopt;
  if (limit->isOfSame && !subject.hasEdited && subject.meaning >= 0) {  // "The swearing is ok, leave that in"
    limit->isOfSame = false;
    limit->things.push_back(subject.meaning);
  }
  // "Don't delete Bob, make him quieter", but not "the first one is fine, cut it"
  Subject named = grammar_.subjectIn(begin, end);
  if (named.meaning < 0 && named.speaker.isEmpty()) named = isKnown ? subject : Subject{.isElsewhere = true};
  const Reading reading = {.isRemark = true, .subject = std::move(named)};
  return std::pair(kLimit, Part{begin, end, reading, true, false, std::move(limit)});
}

bool ClauseReader::isOnlyTag(const Span& clause) const {
  const Words& said = grammar_.words();
  const auto [begin, end] = clause;
  return begin > 0 && moods_.isTag(begin) &&
         std::all_of(said.begin() + begin + 2, said.begin() + std::max(end, begin + 2),
                     [](const Word& word) { return word.kind == Word::Kind::Break; });
}

int ClauseReader::behindOpening(const Span& clause, bool isQuestion) const {
  static const int courtesy = meaning("courtesy"), closing = meaning("closing"),
                   correction = meaning("correction"), blocking = meaning("blocking"),
                   keepJust = meaning("keep just"), heard = meaning("breathing heard"),
                   audience = meaning("audience"), hearingPlace = meaning("hearing place"),
                   opening = meaning("opening"), asking = meaning("asking");
  const Words& said = grammar_.words();
  const int end = clause.end;
  const auto isBreak = [&](int at) { return said[at].kind == Word::Kind::Break; };
  int begin = clause.begin, first = begin;
  while (first < end && isBreak(first)) ++first;
  // "No wait, I mean undo": nothing was asked for before.
  while (clause.begin == 0 && begin < end && correctsAt(begin, grammar_.length(begin, correction)) &&
         grammar_.length(begin, courtesy) <= grammar_.length(begin, correction))  // "Sorry to bother you"
    begin += grammar_.length(begin, correction);
  const auto closingAt = [&](int at) {  // "Thank you so much!"
    const int length = grammar_.length(at, closing);
    return length > 1 && at + length <= end && (at + length == end || isBreak(at + length)) ? length : 0;
  };
  for (bool isTrimmed = true; isTrimmed && begin < end;) {
    const bool isOnly =  // "only fix hers"
        said[begin].is("only") && begin + 1 < end &&
        (grammar_.doesSomething(begin + 1) || isAny(said[begin + 1], {"make", "turn", "put"}));
    const int length =
        isBreak(begin) || isOnly ? 1 : std::max(grammar_.length(begin, courtesy), closingAt(begin));
    const bool isDenied =  // "Keep what Bob says, no Ann"
        said[begin].is("no") && begin + 1 < end && grammar_.namesSpeaker(begin + 1);
    // "..., boss is waiting" calls nobody.
    const bool isSubject = grammar_.length(begin, audience) > 0 && grammar_.statementAt(begin);
    isTrimmed = length > 0 && begin + length <= end && grammar_.length(begin, blocking) == 0 && !isDenied &&
                !isSubject && !grammar_.tellsOfOthers(begin) &&
                grammar_.length(begin, heard) <= length &&   // "You can hear it"
                grammar_.length(begin, keepJust) <= length;  // "I need just the first minute"
    if (isTrimmed) begin += length;
  }
  if (!isQuestion) begin = std::max(begin, moods_.behindFrame(first, end));
  if (!isQuestion) begin = moods_.behindWish(moods_.behindReport(begin, end), end);
  if (begin < end) begin += grammar_.audienceLength(begin);       // "For my grandma, shorten the pauses"
  if (begin < end && grammar_.length(begin, hearingPlace) > 0) {  // "In the car, Bob is hard to hear"
    int next = begin + grammar_.length(begin, hearingPlace);
    while (next < end && isBreak(next)) ++next;
    if (next < end && grammar_.statementAt(next)) begin = next;
  }
  for (int length = 1; isQuestion && length > 0 && begin < end; begin += length) {  // "Just tell me how ..."
    length = grammar_.length(begin, opening);
    if (grammar_.length(begin + length, asking) == 0) length = 0;
  }
  return begin + int(hesitatesAt(begin, end));
}

int ClauseReader::beforeClosing(int begin, int end) const {
  static const int closing = meaning("closing");
  static const std::vector<int> firstOfAll = meanings({"play", "remove", "shorten", "mute", "fix"});
  const Words& said = grammar_.words();
  const bool mayComeFirst =  // but "put it first"
      end - begin > 2 &&
      std::ranges::any_of(firstOfAll, [&](int verb) { return grammar_.length(begin, verb) > 0; });
  for (bool isTrimmed = true; isTrimmed && begin < end;) {
    isTrimmed = false;
    for (int length = std::min(kLongestClosing, end - begin); length > 0 && !isTrimmed; --length) {
      isTrimmed = (length == 1 && said[end - 1].kind == Word::Kind::Break) ||
                  (grammar_.length(end - length, closing) == length && !isNamed(end - length, end, begin)) ||
                  isDeadline(begin, end - length, end) ||
                  (length == 1 && said[end - 1].is("first") && mayComeFirst &&
                   !said[end - 2].is("the"));  // "Let me hear it first"
      const bool isObject =                    // "Shorten | just that one"
          isTrimmed && end - length == begin + grammar_.doingLength(begin) &&
          grammar_.doingLength(begin) > 0 &&
          std::any_of(said.begin() + end - length, said.begin() + end,
                      [](const Word& word) { return isOneOf(word, "that this"); });
      isTrimmed &= !isObject;
      if (isTrimmed) end -= length;
    }
  }
  return end;
}

int ClauseReader::behindNumber(int begin, int end) const {
  static const int noun = meaning("ordered");
  const Words& said = grammar_.words();
  const auto isBreak = [&](int at) { return said[at].kind == Word::Kind::Break; };
  const bool isNth =  // "..., second, mute Bob", but not "second sentence"
      begin + 1 < end && isOneOf(said[begin], "second third") &&
      (grammar_.doesSomething(begin + 1) || isBreak(begin + 1));
  if (isNth) begin += 1 + int(isBreak(begin + 1));
  const bool isFirst =  // but not "first minute"
      begin + 1 < end && isOneOf(said[begin], "first firstly") && grammar_.length(begin + 1, noun) == 0 &&
      !numberAt(said, begin + 1) && said[begin + 1].kind != Word::Kind::Quoted;
  return begin + int(isFirst);
}

QStringList ClauseReader::quotedIn(const Span& clause) const {
  QStringList quoted;
  for (int at = clause.begin; at < clause.end; ++at)
    if (grammar_.words()[at].kind == Word::Kind::Quoted) quoted << grammar_.words()[at].text;
  return quoted;
}

std::optional<std::pair<int, Part>> ClauseReader::proposedIn(const Span& clause, int begin,
                                                             const Subject& subject, bool isQuestion) const {
  const Words& said = grammar_.words();
  const QStringList quoted = quotedIn(clause);
  if (!isQuestion || quoted.size() != 2 || !isOneOf(said[begin], "should shouldn't") ||
      said.last().text != u"?")
    return std::nullopt;
  const auto proposed = corrections_.read(clause.begin, clause.end, subject);
  if (!proposed || !isTool(proposed->reading.steps.value(0), {"replace_text"})) return std::nullopt;
  const QString request = QStringLiteral("change \"%1\" to \"%2\"").arg(quoted[0], quoted[1]);
  const QString prompt = QStringLiteral("Shall I change “%1” to “%2”?").arg(quoted[0], quoted[1]);
  return std::pair(kClauseCost, Part{clause.begin, clause.end, {.question = whether(prompt, request)}});
}

std::optional<std::pair<int, Part>> ClauseReader::rightedIn(
    const Span& clause, int begin, const Subject& subject, bool isQuestion,
    const std::optional<std::pair<int, Part>>& meant) const {
  static const int rename = meaning("rename"), whereSaid = meaning("where said"), comes = meaning("comes"),
                   hardToHear = meaning("hard to hear");
  const Words& said = grammar_.words();
  const Step asked = meant ? meant->second.reading.steps.value(0) : Step();
  const bool renames =  // "Call Bob Roberto from now on"
      grammar_.length(begin, rename) > 0 && isTool(asked, {"rename_speaker"});
  const qsizetype texts = quotedIn(clause).size();
  const bool looks =  // "Show me where Bob says ...", "read me the beginning, I'm tired"
      (grammar_.length(begin, whereSaid) > 1 && texts < 2) ||  // "Where I read “a”, he says “b”"
      (begin + 1 < clause.end && isAny(said[begin], {"read", "show", "tell"}) &&
       isAny(said[begin + 1], {"me", "us"}));
  if (isQuestion || looks || renames || tellsWhenSaid(clause.begin, clause.end)) return std::nullopt;
  auto righted = corrections_.read(clause.begin, clause.end, subject);
  if (!righted) return std::nullopt;
  const Step edit = righted->reading.steps.value(0);
  // "Bob should take a moment before he says “hello”" gives him no other words.
  // "The question should be asked after the ad" puts it there.
  if (isTool(asked, {"insert_pause", "move_between"})) return std::nullopt;
  const auto persons = grammar_.personsIn(clause.begin, clause.end);
  const bool areBoth =  // "Ann and Bob should be in it"
      persons.size() > 1 && persons[0].end + 1 == persons[1].begin && said[persons[0].end].is("and");
  if (isTool(edit, {"rename_speaker"}) &&
      (areBoth || complainsOfLoudness(grammar_, clause.begin, clause.end)))
    return std::nullopt;
  int next = clause.begin;
  while (next < clause.end && said[next].kind != Word::Kind::Break) ++next;
  // "Speaker 3 is called Tom. | The last sentence should be first": that is asked for, too.
  for (int at = next + 1; texts < 2 && at < clause.end; ++at)
    if (grammar_.length(at, comes) > 0) return std::nullopt;
  const bool isOfLevel =  // "Put the ad at the same level as the rest"
      meant && !meant->second.reading.isRemark &&
      isTool(asked, {"correct_loudness", "set_auto_level", "set_speaker_gain", "set_master_gain"});
  if (isOfLevel && isTool(edit, {"replace_text"})) return std::nullopt;
  for (int at = clause.begin; at < clause.end; ++at)  // "I didn't catch a word of it"
    if (grammar_.length(at, hardToHear) > 1) return std::nullopt;
  // "Text and sound both: beginners becomes newcomers" needs no question.
  const bool isAsked = !righted->reading.steps.isEmpty() && meant && meant->second.reading.isRemark &&
                       meant->second.reading.question &&
                       hearingIn(grammar_, clause.begin, clause.end).isHeard();
  const bool isLook =  // "Display Bob as “Guest 1”"
      !righted->reading.steps.isEmpty() && texts > 0 &&
      isTool(asked, {"find_text", "inspect_range", "read_transcript"});
  const int cost = righted->cost + kClauseCost;
  if ((meant && !isAsked && !isLook && cost >= meant->first) ||
      grammar_.isBlocked(clause.begin, clause.end, righted->texts))
    return std::nullopt;
  return std::pair(cost, Part{clause.begin, clause.end, std::move(righted->reading)});
}

std::optional<std::pair<int, Part>> ClauseReader::withTold(const Span& clause, const Subject& subject,
                                                           bool isQuestion,
                                                           std::optional<std::pair<int, Part>> meant) const {
  static const int exclaiming = meaning("exclaiming"), courtesy = meaning("courtesy");
  const Words& said = grammar_.words();
  const auto [begin, end] = clause;
  const auto& statement = grammar_.statementAt(begin);
  // "Make Bob louder and Ann 2 dB quieter": behind a request, somebody else's name begins another.
  const bool isNext = (subject.verb >= 0 || subject.isDone) && grammar_.namesSpeaker(begin) && !statement;
  // "... and the music" is more of what is asked for, not a remark.
  int joint = begin - 1;
  if (joint > 0 && said[joint].is("also")) --joint;
  const bool isTold =  // "He says “you know” all the time and it's driving me mad", "..., then I'll decide"
      statement && (subject.isComplaint ||
                    (joint >= 0 && said[joint].is("then") && statement->kind == PlainStatement::Kind::Told &&
                     PlainStatement::isOfUser(said[begin])));
  const bool isJoined = subject.isDone && joint >= 0 && !isTold && isAny(said[joint], {"and", "then"});
  int told = begin;  // "Oops, I didn't want that"
  const auto idle = [&](int at) {
    return said[at].kind == Word::Kind::Break
               ? 1
               : std::max(grammar_.length(at, exclaiming), grammar_.length(at, courtesy));
  };
  while (
      told < end && idle(told) > 0 &&  // "I think he says it twice"
      (!grammar_.statementAt(told) || (told + idle(told) < end && grammar_.statementAt(told + idle(told)))))
    told += idle(told);
  // "Turn it up so I can hear it"
  const bool isAim = begin > 0 && said[begin - 1].is("so") && subject.isDone && statement &&
                     PlainStatement::isOfUser(said[begin]);
  if (isAim)
    if (auto aim = background(begin, end, subject)) return aim;
  // "Why would anyone delete this?"
  if (isQuestion && (((!meant || changesSomething(meant->second.reading)) && complainsIn(begin, end)) ||
                     pointsAtSound(begin, end)))
    meant = std::pair(kBackground + end - begin, Part{begin, end, aboutRemark(begin, end), true});
  if (!meant && !isQuestion && !isNext && !isJoined &&
      // "The kids come tomorrow" puts nothing off.
      (grammar_.statementAt(told) || !grammar_.isBlocked(begin, end, {})))
    meant = background(told, end, subject);
  // "The brick joke isn't funny" asks for no joke.
  if (meant && !isQuestion && meant->second.reading.isRemark && !meant->second.reading.refusal.isEmpty())
    if (auto judged = background(told, end, subject); judged && judged->second.reading.subject.target)
      meant = std::move(judged);
  if (meant || !moods_.isTalk(begin, end) || isRenamed(begin, end) || endsWithLimit(begin, end)) return meant;
  Subject somebody = {.speaker = grammar_.subjectIn(begin, end).speaker, .isElsewhere = true};
  return std::pair(kTalk + end - begin,
                   Part{begin, end, {.isRemark = true, .subject = std::move(somebody)}, true, true});
}

bool ClauseReader::removesRest(int joint) const {
  static const int rest = meaning("the rest"), remove = meaning("remove");
  const Words& words = grammar_.words();
  int verb = joint;
  while (verb < words.size() && (words[verb].kind == Word::Kind::Break || words[verb].is("and"))) ++verb;
  const int object = verb < words.size() ? verb + grammar_.length(verb, remove) : verb;
  return object > verb && object < words.size() && grammar_.length(object, rest) > 0;
}

bool ClauseReader::keepsNothingElse(int begin) const {
  static const int nothingElse = meaning("nothing else"), keep = meaning("keep");
  const Words& words = grammar_.words();
  if (begin >= words.size() || grammar_.length(begin, keep) == 0) return false;
  for (int at = begin + 2; at < words.size() && !grammar_.doesSomething(at); ++at)
    if (grammar_.length(at, nothingElse) > 0 &&
        (words[at - 1].kind == Word::Kind::Break || words[at - 1].is("and")))
      return true;
  return false;
}

bool ClauseReader::tellsWhenSaid(int begin, int end) const {
  const Words& words = grammar_.words();
  for (int at = begin + 1; at + 2 < end; ++at)
    if ((isOneOf(words[at], "when whenever while") ||
         (words[at].is("time") && isOneOf(words[at - 1], "every each any"))) &&
        isOneOf(words[at + 2], "say says said"))
      return true;
  for (int at = begin + 1; at + 2 < end; ++at)  // "“Uh” and “basically” from what Bob says"
    if (words[at].is("what") && isOneOf(words[at - 1], "from in of") &&
        isOneOf(words[at + 2], "say says said"))
      return true;
  for (int at = begin + 1; at + 1 < end; ++at)  // "Bob says i twice when he starts"
    if (isOneOf(words[at], "say says said") && isOneOf(words[std::min(at + 2, end - 1)], "twice"))
      return true;
  return false;
}

bool ClauseReader::hesitatesAt(int begin, int end) const {
  static const QStringList sounds = {"um", "umm", "uh", "uhm", "er", "erm", "hmm", "ah"};
  static const int joint = meaning("joint"), being = meaning("being"), wishing = meaning("wishing"),
                   filler = meaning("filler"), away = meaning("away");
  const Words& words = grammar_.words();
  if (begin + 1 >= end || !sounds.contains(words[begin].key)) return false;
  const int next = begin + 1;
  if (words[next].kind != Word::Kind::Plain || grammar_.length(begin, filler) > 1 ||
      isOneOf(words[next], "or gone can has must should by removal remover cleanup free"))
    return false;
  return std::ranges::none_of(std::initializer_list<int>{joint, being, wishing, filler, away},
                              [&](int meaning) { return grammar_.length(next, meaning) > 0; });
}

bool ClauseReader::isNamed(int at, int end, int begin) const {
  static const int says = meaning("says");  // "How often does he say you know?"
  const Words& words = grammar_.words();
  if (grammar_.fillersAt(at, int(words.size())).length > 0) return true;
  static const int moreSuch = meaning("more such");  // "Remove the ums, ers and so on"
  const int last = at - 1 - int(at > begin && words[at - 1].kind == Word::Kind::Break);
  if (last >= begin && grammar_.length(at, moreSuch) > 0 &&
      grammar_.subjectIn(begin, last + 1).meaning >= 0 && grammar_.fillersAt(last, last + 1).length > 0)
    return true;
  if (at > begin && words[at].initial().isUpper() && words[at - 1].initial().isUpper()) return true;
  static const int inFile = meaning("in the file");  // "10 % faster for good", but "remove the ums for good"
  static const std::vector<int> paces = meanings({"faster", "slower", "speed"});
  for (int word = begin; word < at && grammar_.length(at, inFile) > 0; ++word)
    if (std::ranges::any_of(paces, [&](int pace) { return grammar_.length(word, pace) > 0; })) return true;
  // "It should start right away", but "start now"
  static const std::vector<int> wholes = meanings({"everything", "it all"});
  for (int word = begin; word < at - 1 && isOneOf(words[at - 1], "start starts begin begins"); ++word)
    if (std::ranges::any_of(wholes, [&](int whole) { return grammar_.length(word, whole) > 0; })) return true;
  const bool isOrdinal = at > begin && ordinalAt(words, at - 1) && !words[at].is("instead") &&
                         (!words[at - 1].is("second") || (at > 1 && words[at - 2].is("the")));
  // "Make Ann more like the others"
  if (words[at].is("like") && at > begin && isAny(words[at - 1], {"more", "less"})) return true;
  if (words[at].is("for") && at > begin && words[at - 1].is("thanks")) return true;  // "... for listening"
  static const int replace = meaning("replace");                                     // "Change it to oops"
  if (at > begin + 1 && isOneOf(words[at - 1], "to into with") && grammar_.length(begin, replace) > 0)
    return true;
  // "Even out the loudness in thanks for listening"
  if (at > begin && isOneOf(words[at - 1], "in from before after under until")) return true;
  if (words[at].is("maximum") && at > begin && (words[at - 1].is("to") || words[at - 1].text == u":"))
    return true;
  if (words[at].is("right") && at > begin &&  // "Pan him far right"
      isOneOf(words[at - 1], "far hard fully completely slightly extreme your my all way"))
    return true;
  const bool isSide =  // "Ann left, Bob right"
      words[at].is("right") &&
      std::any_of(words.begin(), words.begin() + at, [](const Word& word) { return word.is("left"); });
  return at > begin && (isOrdinal || isSide || isAny(words[at - 1], {"the", "word", "every"}) ||
                        (grammar_.length(at - 1, says) > 0 && end - at < 3));
}

bool ClauseReader::isDeadline(int begin, int at, int end) const {
  static const int deadline = meaning("deadline");
  static const std::vector<int> files = meanings({"export", "mp3", "wav", "subtitles"});
  if (grammar_.length(at, deadline) != end - at) return false;
  for (int word = begin; word < at; ++word)
    if (std::ranges::any_of(files, [&](int file) { return grammar_.length(word, file) > 0; })) return true;
  return false;
}

bool ClauseReader::opensList(int begin, int end) const {
  const Words& words = grammar_.words();
  if (end - begin != 1 || end >= words.size() - 1 || words[end].kind != Word::Kind::Break) return false;
  static const QStringList marks = {QStringLiteral("."), QStringLiteral(")")},
                           sounds = {QStringLiteral("um"),       QStringLiteral("uh"),
                                     QStringLiteral("er"),       QStringLiteral("erm"),
                                     QStringLiteral("first"),    QStringLiteral("firstly"),
                                     QStringLiteral("listen"),   QStringLiteral("look"),
                                     QStringLiteral("question"), QStringLiteral("request")};
  const bool isNumber = words[begin].key.size() < 3 && numberAt(words, begin).has_value();
  return (isNumber && marks.contains(words[end].text)) || (begin == 0 && sounds.contains(words[begin].key));
}

bool ClauseReader::warns(int begin, int end, const Subject& subject) const {
  static const int caution = meaning("caution"), limit = meaning("limit");
  const Words& words = grammar_.words();
  while (begin < end &&
         (words[begin].kind == Word::Kind::Break || isOneOf(words[begin], "but and please just")))
    ++begin;
  const int length = begin < end && subject.hasEdited ? grammar_.length(begin, caution) : 0;
  for (int at = begin + length; at < end; ++at)
    if (words[at].kind != Word::Kind::Plain || numberAt(words, at) || grammar_.limitsPlace(at) ||
        grammar_.doesSomething(at) || grammar_.length(at, limit) > 0)
      return false;
  return length > 0;
}

bool ClauseReader::restates(int begin, int end, const Subject& subject) const {
  static const int open = meaning("switch"), go = meaning("go");
  if (subject.isCopied) {  // "Make a new version, and switch to it": it is open.
    const int length = std::max(grammar_.length(begin, open), grammar_.length(begin, go));
    int object = begin + length;
    if (object < end && grammar_.words()[object].is("to")) ++object;
    if (length > 0 && object + 1 == end && isOneOf(grammar_.words()[object], "it there that this"))
      return true;
  }
  if (subject.isDone && end - begin == 2 && isOneOf(grammar_.words()[begin], "no not nothing") &&
      isOneOf(grammar_.words()[begin + 1], "more less"))
    return true;  // "Exciter at 10 %, no more"
  static const int evenOut = meaning("even out");
  static const int fix = meaning("fix"), replace = meaning("replace");
  static const int courtesy = meaning("courtesy");
  const auto idle = [&](int at) {
    return grammar_.words()[at].kind == Word::Kind::Break ? 1 : grammar_.length(at, courtesy);
  };
  while (begin < end && idle(begin) > 0) begin += idle(begin);
  while (end - begin > 1 && grammar_.words()[end - 1].is("please")) --end;
  if (begin >= end || asksForLoudness(subject)) return false;
  if (subject.isReplaced() && (corrections_.askingAt(begin) >= end - begin ||
                               tellsOnlyOfHearing(grammar_, begin, end, {subject.replacement})))
    return true;
  if (subject.isReplaced() && end - begin == 2 && grammar_.words()[begin].is("add")) return true;
  const Word& last = grammar_.words()[end - 1];
  static const int raise = meaning("raise");  // "Play at 1.5x speed and turn it up"
  if (last.is("up") && !subject.isComplaint && subject.verb != raise && grammar_.length(begin, raise) > 0)
    return false;
  if (end - begin > 2 &&
      (isOneOf(last, "out up over away") || (last.is("in") && grammar_.words()[begin].is("put"))))
    --end;  // "even them out", "put that in"
  static const int reduce = meaning("reduce"), raise_ = meaning("raise"), plosives = meaning("plosives"),
                   loudness = meaning("loudness");
  const bool
      isSmoothed =  // "My p's explode, make them softer", "some words are swallowed, can you lift them?"
      subject.isComplaint &&
      (subject.meaning == loudness || (subject.meaning == plosives && !subject.place)) &&
      std::all_of(grammar_.words().begin() + begin, grammar_.words().begin() + end, [&](const Word& word) {
        const int at = int(&word - grammar_.words().constData());
        return isOneOf(word,
                       "make get can could you it that them those be a bit little smoother softer milder") ||
               (std::max(grammar_.length(at, reduce), grammar_.length(at, raise_)) == 1 &&
                !numberAt(grammar_.words(), at));
      });
  if (isSmoothed) return true;
  const bool isOnlyFix =
      end - begin == 1 &&  // "Bob is too quiet. Please fix." "... Could you help?"
      (grammar_.length(begin, fix) == 1 ||
       (subject.isReplaced() && isOneOf(grammar_.words()[begin], "relabel rename reassign")));
  const bool isHelp =  // "Bob nearly whispers here. Can you help him?"
      grammar_.words()[begin].is("help") &&
      std::all_of(grammar_.words().begin() + begin + 1, grammar_.words().begin() + end, [](const Word& word) {
        return isOneOf(word, "him her it them me us out there here with that this a bit little");
      });
  if (subject.isDone && (isOnlyFix || isHelp)) return true;
  static const int throwing = meaning("remove");  // "The teaser isn't needed, throw it in the trash"
  if (subject.isDone && subject.verb == throwing && grammar_.length(begin, throwing) == end - begin &&
      end - begin > 3 && isOneOf(grammar_.words()[begin + 1], "it that them this"))
    return true;
  static const int louder = meaning("louder"), quieter = meaning("quieter");
  if (subject.isDone && subject.isComplaint &&  // "Bob is too quiet, louder please"
      std::max(grammar_.length(begin, louder), grammar_.length(begin, quieter)) == end - begin)
    return true;
  if (!subject.isDone || end - begin < 2) return false;
  const bool isSplit =  // "bring them in line"
      end - begin > 2 && isAny(grammar_.words()[begin + 1], {"it", "them", "that"}) &&
      grammar_.length(begin + 2, evenOut) == end - begin - 2;
  if (isSplit) return true;
  const bool isMadeEqual =  // "One is loud and the other one quiet. Can they be the same?"
      isOneOf(grammar_.words()[begin], "make can could may should they that it both") &&
      isOneOf(last, "same equal even match balanced") &&
      std::all_of(grammar_.words().begin() + begin, grammar_.words().begin() + end - 1, [](const Word& word) {
        return isOneOf(word, "make can could may should they that it both them be sound get more a bit the");
      });
  if (isMadeEqual) return true;
  int verbEnd = end - 1;  // "Can you treat | just | that word?"
  const bool isPlace =    // "Fix it | there"
      end - begin > 2 && subject.place &&
      (last.is("there") || isOneOf(last, "word one bit part spot place")) &&
      isOneOf(grammar_.words()[end - 2], "that this it them");
  verbEnd -= int(isPlace);
  if (verbEnd > begin + 1 && isOneOf(grammar_.words()[verbEnd - 1], "just only")) --verbEnd;
  const Word& object = grammar_.words()[end - 1 - int(isPlace)];
  static const int writeDown = meaning("write down");
  if (subject.isReplaced() && object.is("there") && grammar_.length(begin, writeDown) > 0) return true;
  if (!object.is("it") && !object.is("them") && !object.is("that")) return false;
  const auto isVerb = [&](int verb) { return verb >= 0 && grammar_.length(begin, verb) == verbEnd - begin; };
  if (end - begin == 2 && (grammar_.words()[begin].is("do") || last.is("in"))) return true;
  static const int ban = meaning("ban"), remove = meaning("remove"), merge = meaning("merge"),
                   samePerson = meaning("same person");
  if (subject.verb == samePerson && isVerb(merge)) return true;
  if (subject.verb == ban && (isVerb(remove) || isVerb(fix))) return true;  // "No breaths in here, cut them"
  return isVerb(subject.verb) || isVerb(evenOut) || (subject.isComplaint && isVerb(fix)) ||
         ((subject.meaning < 0 || subject.target) && isVerb(fix) && isVerb(replace));
}

bool ClauseReader::restatesOnly(int begin, int end, const Subject& subject) const {
  const Words& words = grammar_.words();
  if (!subject.isDone || end - begin < 2 || !isOneOf(words[begin], "only just")) return false;
  const int object = begin + 1 + int(words[begin + 1].is("the"));
  if (object >= end) return false;  // "... but only the"
  if (end - begin == 2 && isOneOf(words[object], "him her it that this there here")) return true;
  const auto before = grammar_.personsIn(0, begin), here = grammar_.personsIn(begin + 1, end);
  if (here.size() == 1 && here[0].end == end && !here[0].isPossessive)
    return !before.empty() &&
           std::ranges::all_of(before, [&](const auto& one) { return one.name == here[0].name; });
  return subject.target && !subject.target->text.isEmpty() &&
         plainText(subject.target->text) == plainText(grammar_.textOf(object, end));
}

bool ClauseReader::stresses(const Span& clause, const Subject& subject) const {
  const Words& words = grammar_.words();
  if (!subject.hasEdited || clause.size() < 3 || !words[clause.begin].is("not") ||
      !words[clause.begin + 1].is("even"))
    return false;
  const int thing = grammar_.subjectIn(clause.begin, clause.end).meaning;
  return (thing < 0 || thing == subject.meaning) && !moods_.isOrder(clause.begin + 2);
}

bool ClauseReader::correctsAt(int at, int length) const {
  static const int undo = meaning("undo"), correction = meaning("correction");
  const Words& words = grammar_.words();
  const int amount = at + length + int(at + length < words.size() && words[at + length].is("for"));
  if (isOneOf(words[at], "wait hold hang") && durationAt(words, amount)) return false;  // "Wait 2 seconds"
  return length > 0 && (!words[at].is("no") || length > 1 || at + 1 == words.size() ||
                        words[at + 1].kind == Word::Kind::Break || grammar_.length(at + 1, undo) > 0 ||
                        grammar_.length(at + 1, correction) > 0);  // "no sorry, the uhs"
}

std::optional<std::pair<int, Part>> ClauseReader::readWithReason(int begin, int end, const Subject& subject,
                                                                 bool isQuestion) {
  auto best = readExactly(begin, end, subject, isQuestion);
  static const int keep = meaning("keep");  // "Delete sentence 3 only", but not "keep Bob only"
  if (end - begin > 2 && grammar_.words()[end - 1].is("only") && grammar_.length(begin, keep) == 0)
    if (auto shorter = readExactly(begin, end - 1, subject, isQuestion);
        shorter && (!best || shorter->first + kLimit < best->first))
      best = std::move(shorter);
  if (!best && begin + 2 < end && grammar_.words()[begin].is("only") &&
      (grammar_.statementAt(begin + 1) || grammar_.words()[begin + 1].kind == Word::Kind::Quoted))
    if (auto complaint = readExactly(begin + 1, end, subject, isQuestion);
        complaint && complaint->second.reading.isRemark)
      best = std::move(complaint);  // "Only Bob is too loud"
  static const int limit = meaning("limit"), excepting = meaning("excepting"),
                   hearingPlace = meaning("hearing place");
  for (int at = begin + 1; at < end; ++at) {
    const bool isReason = grammar_.givesReason(at), isRole = !isReason && grammar_.givesRole(at, end),
               isHeard = !isReason && grammar_.length(at, hearingPlace) == end - at;
    if (!isReason && !isRole && !isHeard) continue;
    bool excepts = false;  // "... as they are annoying, except in the intro", "... without losing a word"
    for (int next = at + 1; next < end; ++next)
      excepts |= grammar_.length(next, excepting) > 0 || grammar_.aimLength(next) > 0 ||
                 (grammar_.words()[next - 1].is("without") && grammar_.words()[next].key.endsWith(u"ing"));
    const bool goesOn = std::any_of(grammar_.words().begin() + at, grammar_.words().begin() + end,
                                    [](const Word& word) { return word.kind == Word::Kind::Break; });
    if (excepts || goesOn) break;
    auto shorter = readExactly(begin, at, subject, isQuestion);
    if (!shorter) break;
    // "Put it last, as a joke", but not "save it as a new version"
    const QList<Step>& steps = shorter->second.reading.steps;
    if (isHeard && !shorter->second.reading.isRemark) continue;  // "Bob is hard to hear in the car"
    if (isRole && (steps.isEmpty() || std::string_view(steps.last().tool) != "move_between")) continue;
    shorter->first += kReason + end - at;
    if (!best || shorter->first < best->first) best = std::move(shorter);
    break;
  }
  // "Make it snappier by shortening the pauses."
  static const int improving = meaning("improving");
  const bool asksWhether =  // "Can we get there by shortening the pauses?"
      begin + 1 < end && grammar_.words()[begin].is("get") && grammar_.words()[begin + 1].is("there");
  const bool isOpen =
      !asksWhether && (!best || best->second.reading.question || best->second.reading.isRemark);
  for (int at = begin + 1; isOpen && grammar_.length(begin, improving) > 0 && at + 2 < end; ++at) {
    if (grammar_.length(at, limit) > 0 || grammar_.namesPlace(at)) break;
    if (!grammar_.words()[at].is("by") || !grammar_.words()[at + 1].key.endsWith(u"ing")) continue;
    auto how = readExactly(at + 1, end, subject, isQuestion);
    if (how) how->first += kReason + at - begin;
    if (how) best = std::move(how);
    break;
  }
  return best;
}

bool ClauseReader::isWithinQuestion(int begin) const {
  const Words& words = grammar_.words();
  const auto is = [&](int at, SmallWords keys) { return at < words.size() && isOneOf(words[at], keys); };
  int first = begin;
  const auto isJoint = [&](int at) {  // but "how many ums and uhs | would you take out"
    return is(at, "so then can could please") ||
           (is(at, "and") && !grammar_.continuesList(at + 1, int(words.size())));
  };
  while (first > 0 && words[first - 1].kind != Word::Kind::Break && !isJoint(first - 1)) --first;
  if (is(first, "why")) return first < begin && !is(first + 1, "don't not");
  const int joint = begin - 1;  // "What's the difference between deleting | and muting?"
  if (joint > 0 && is(joint, "and or than") && begin < words.size() && words[begin].key.endsWith(u"ing")) {
    int asked = joint;
    while (asked > 0 && words[asked - 1].kind != Word::Kind::Break) --asked;
    static const int requesting = meaning("requesting");
    if (grammar_.length(asked, requesting) == 0 && moods_.isQuestion(asked, joint)) return true;
  }
  if (is(first, "how")) return is(first + 1, "much many long");
  while (first > 0 && (words[first - 1].kind != Word::Kind::Break || words[first - 1].text == u",")) --first;
  int end = begin;
  while (end < words.size() && (words[end].kind != Word::Kind::Break || words[end].text == u",")) ++end;
  return is(first, "now") && is(first + 1, "that") && end < words.size() && words[end].text == u"?";
}

bool ClauseReader::complainsIn(int begin, int end) const {
  const Words& words = grammar_.words();
  while (begin < end && words[begin].kind == Word::Kind::Break) ++begin;
  return begin < end && words[begin].is("why") &&
         std::none_of(
             words.begin() + begin, words.begin() + end,
             [](const Word& word) { return word.kind == Word::Kind::Break; });
}

bool ClauseReader::pointsAtSound(int begin, int end) const {
  static const int pointing = meaning("pointing at sound");
  static const std::vector<int> sounds = meanings({"noise", "breaths", "plosives", "music"});
  const Words& words = grammar_.words();
  while (begin < end && words[begin].kind == Word::Kind::Break) ++begin;
  const bool goesOn = std::any_of(words.begin() + end, words.end(),
                                  [](const Word& word) { return isOneOf(word, "it that them this those"); });
  return begin < end && goesOn && grammar_.length(begin, pointing) > 0 &&
         std::ranges::find(sounds, grammar_.subjectIn(begin, end).meaning) != sounds.end();
}

Reading ClauseReader::aboutRemark(int begin, int end) const {
  static const Subject nothing;
  const auto pause = Clause(grammar_, begin, end, nothing).pauseIn();
  return {.isRemark = true,
          .subject = pause ? Subject{.pause = pause->target} : subjectOfRemark(grammar_, begin, end)};
}

bool ClauseReader::isRenamed(int begin, int end) const {
  const Words& words = grammar_.words();
  const auto persons = grammar_.personsIn(begin, end);
  if (persons.empty() || persons[0].begin != begin || persons[0].end + 1 >= end) return false;
  static const int spells = meaning("spells");
  if (grammar_.length(persons[0].end, spells) > 0) return true;  // "ann lee is spelled anne leigh"
  static const int title = meaning("title");
  int named = persons[0].end + 1;  // "speaker 3 is | actually my husband | dave"
  while (named + 1 < end && isOneOf(words[named], "actually really")) ++named;
  static const int audience = meaning("audience");
  const int role = named + 1 < end && isOneOf(words[named], "my our")
                       ? std::max(grammar_.length(named + 1, title), grammar_.length(named + 1, audience))
                       : 0;
  if (role > 0 && named + 1 + role < end) named += 1 + role;
  const Word& name = words[named];
  const bool isNamed =  // "ann is anita", where nothing has capitals
      words[persons[0].begin].initial().isLower() && named + 1 == end && grammar_.isStrange(named) &&
      !isAdjective(name.key) && !isDescribing(name.key);
  return words[persons[0].end].is("is") && name.kind == Word::Kind::Plain &&
         (isNamed ||
          (name.initial().isUpper() && likelihoodOfName(name.text, Naming::Told) == Likelihood::Yes));
}

bool ClauseReader::endsWithLimit(int begin, int end) const {
  for (int at = begin + 1; at + 2 < end; ++at)
    if (isOneOf(grammar_.words()[at], "so and but") && limitIn(grammar_, at + 1, end)) return true;
  return false;
}

std::optional<std::pair<int, Part>> ClauseReader::background(int begin, int end,
                                                             const Subject& before) const {
  static const int move = meaning("move");
  // "The ad | and the question can go": not only the question
  if (!grammar_.statementAt(begin) && end < grammar_.words().size() && grammar_.words()[end].is("and"))
    return std::nullopt;
  static const int repeats = meaning("repeats");  // "“I I” sounds silly"
  if (const auto text = judgedTextIn(grammar_, begin, end);
      text && grammar_.subjectIn(begin, end).meaning != repeats &&
      grammar_.subjectIn(begin, end).composition.isEmpty())
    return std::pair(kBackground + end - begin,
                     Part{begin, end, {.isRemark = true, .subject = {.target = *text}}, true});
  if (isRenamed(begin, end)) return std::nullopt;
  const Subject named = grammar_.subjectIn(begin, end);
  if (!named.composition.isEmpty() && grammar_.words()[begin].kind == Word::Kind::Quoted &&
      grammar_.statementAt(begin) &&  // "“Draft” looks unfinished"
      std::all_of(grammar_.words().begin() + begin + 1, grammar_.words().begin() + end,
                  [](const Word& word) { return word.kind == Word::Kind::Plain; }))
    return std::pair(kBackground + end - begin, Part{begin, end, {.isRemark = true, .subject = named}, true});
  if (endsWithLimit(begin, end)) return std::nullopt;
  static const int whenever = meaning("whenever"), audience = meaning("audience"), loud = meaning("loud"),
                   quiet = meaning("quiet");
  const int who = begin + grammar_.length(begin, whenever);
  const auto isLevel = [&](int at) {
    return grammar_.length(at, loud) > 0 || grammar_.length(at, quiet) > 0;
  };
  bool limitsLevel = false;  // "When the microphone slips, | it's too loud": only then
  for (int at = end; at < grammar_.words().size(); ++at) limitsLevel |= isLevel(at);
  if (limitsLevel && who > begin && who < end && grammar_.statementAt(who) &&
      !PlainStatement::isOfUser(grammar_.words()[who]) && grammar_.length(who, audience) == 0 &&
      grammar_.length(who + 1, audience) == 0)
    return std::nullopt;
  const auto remark = moods_.remarkIn(begin, end, before.hasEdited, before.isDone && before.verb == move);
  if (!remark) return std::nullopt;
  const Word& first = grammar_.words()[begin];
  const bool isTopic =
      !remark->isPlain && !grammar_.statementAt(begin) && !remark->isOfPause &&
      (isAny(first, {"the", "a", "an", "speaker", "these", "those", "both"}) || grammar_.namesSpeaker(begin));
  const auto& part = remark->part;
  Reading reading = {.isRemark = true};
  if (part && !remark->isOfPause && namesOther(*part, begin, end))
    reading.subject = {.place = part->target, .isElsewhere = true};
  else if (part)
    (remark->isOfPause ? reading.subject.pause : reading.subject.target) = part->target;
  else
    reading.subject = subjectOfRemark(grammar_, begin, end);
  // "Speaker 3 isn't part of the interview, take him out"
  if (const auto persons = grammar_.personsIn(begin, end);
      part && !persons.empty() && persons[0].begin == begin && !persons[0].isPossessive)
    reading.subject.speaker = persons[0].name;
  const Subject& subject = reading.subject;
  if (subject.meaning < 0 && subject.speaker.isEmpty() && !subject.target && !subject.pause &&
      !subject.isElsewhere)
    reading.subject.told = toldIn(grammar_, begin, end);
  const int rest = end - begin - (part ? part->end - part->begin : 0);
  return std::pair((remark->isPlain ? kReason : kBackground) + rest, Part{.begin = begin,
                                                                          .end = end,
                                                                          .reading = std::move(reading),
                                                                          .isBackground = true,
                                                                          .isTopic = isTopic});
}

bool ClauseReader::isOnlyMore(int joint) const {
  const Words& words = grammar_.words();
  if (joint >= words.size() || !words[joint].is("and")) return false;
  const int begin = joint + 1;
  int end = begin;
  while (end < words.size() && words[end].kind != Word::Kind::Break && !grammar_.doesSomething(end)) ++end;
  return end < words.size() && words[end].kind == Word::Kind::Break && grammar_.continuesList(begin, end);
}

bool ClauseReader::namesOther(const Clause::Named& part, int begin, int end) const {
  static const std::vector<int> pieces = meanings({"start", "end", "word"});
  const Words& words = grammar_.words();
  const auto holdsThing = [&](int from, int to) { return isThing(grammar_.subjectIn(from, to).meaning); };
  if (part.begin > begin && isOneOf(words[part.begin - 1], "after before behind until"))
    return true;  // "After the goodbye it just runs on"
  for (int at = begin; at < part.begin; ++at)
    for (const int piece : pieces)
      if (grammar_.length(at, piece) > 0) return true;
  const bool isPredicate = part.end < end && isAny(words[part.end], {"is", "are", "was", "were"}) &&
                           std::none_of(
                               words.begin() + part.end, words.begin() + end,
                               [](const Word& word) { return isAny(word, {"by", "with"}); });
  return holdsThing(begin, part.begin) || (!isPredicate && holdsThing(part.end, end));
}

bool ClauseReader::isOtherEdit(const Reading& one, const Reading& other) {
  const auto isOfPauses = [](const Reading& reading) {  // "Cut the pauses down": shorter is enough
    return isTool(reading.steps[0],
                  {"shorten_pauses", "delete_silences", "resize_pause", "insert_pause", "trim_edge_silence"});
  };
  const auto isOfPlayer = [](const Reading& reading) {
    return std::string_view(reading.steps[0].tool) == "go_to_words";
  };
  return !one.steps.isEmpty() && !other.steps.isEmpty() && !one.isRemark && !other.isRemark &&
         !one.question && !other.question &&  // "Reset Bob's volume" tells which level.
         changesSomething(one) && changesSomething(other) && !isOfPlayer(one) && !isOfPlayer(other) &&
         !(isOfPauses(one) && isOfPauses(other)) &&
         std::string_view(one.steps[0].tool) != other.steps[0].tool;
}

bool ClauseReader::setsLevel(const Reading& reading) {
  return reading.question || (!reading.steps.isEmpty() && reading.steps[0].level != Level::None);
}

bool ClauseReader::restsOnText(const Reading& reading) {
  return std::ranges::any_of(reading.steps, [](const Step& step) {
    return std::ranges::any_of(step.places, [](const Step::Place& place) {
      const Target& target = place.target;
      return target.kind == Target::Kind::Text && !target.isQuoted && !target.isSentence &&
             !target.text.isEmpty();
    });
  });
}

bool ClauseReader::holdsOrders(int begin, int end) const {
  static const int joint = meaning("joint");
  static const std::vector<int> pairing = meanings({"the rest", "start", "end", "edges", "keep"});
  for (int at = begin + 2; at + 1 < end; ++at)  // "I can't hear anything | turn the volume up"
    if (grammar_.words()[at].is("turn") && isOneOf(grammar_.words()[at + 1], "the my") &&
        moods_.asksForMore(at))
      return true;
  int orders = 0, most = 1;  // "Keep the first sentence and drop the rest", "trim the start and trim the end"
  for (int at = begin; at < end; ++at)
    orders += (at == begin || grammar_.words()[at - 1].kind == Word::Kind::Break ||
               grammar_.length(at - 1, joint) > 0) &&
              grammar_.doesSomething(at);
  for (int at = begin; orders > most && at < end; ++at)
    if (std::ranges::any_of(pairing, [&](int meaning) { return grammar_.length(at, meaning) > 0; })) most = 2;
  return orders > most;
}

std::optional<std::pair<int, Part>> ClauseReader::readExactly(int begin, int end, const Subject& subject,
                                                              bool isQuestion) {
  if (end - begin > kLongestClause || holdsOrders(begin, end) || moods_.holdsRemark(begin, end))
    return std::nullopt;
  static const int taking = meaning("taking");
  const std::vector<KnownRequest>& requests = knownRequests();  // A clause must know all patterns.
  Clause clause(grammar_, begin, end, subject);
  const bool isOfList = subject.verb >= 0 && grammar_.continuesList(begin, end);
  const bool holdsBreak = std::any_of(grammar_.words().begin() + begin, grammar_.words().begin() + end,
                                      [](const Word& word) { return word.kind == Word::Kind::Break; });
  std::optional<std::pair<int, Part>> best;
  for (const KnownRequest& known : requests) {
    for (const Pattern& pattern : known.patterns) {
      const auto match = clause.match(pattern);
      if (!match || (best && best->first < match->cost + kClauseCost) || isGuess(*match)) continue;
      Reading reading = known.read(*match);
      if (!reading.fits || keepsMoment(reading) || leavesOnly(begin, end, reading) ||
          isAddress(begin, end, subject, *match, reading) || isOfMore(begin, *match, reading))
        continue;
      // "Remove the breaths and pops for Ann": the pops are no complaint.
      if (isOfList && subject.hasEdited && reading.isRemark && !grammar_.statementAt(begin)) continue;
      // "... and anything else that's annoying": nobody knows what.
      if (reading.steps.isEmpty() && !reading.question && reading.refusal.isEmpty() &&
          grammar_.words()[begin].is("anything"))
        continue;
      // "A new version without the ums and pauses" doesn't ask how many pauses there are.
      if (isOfList && subject.hasEdited && match->hasOwnVerb && !isQuestion && !reading.steps.isEmpty() &&
          !changesSomething(reading))
        continue;
      // "How long is the gap? I want to put a jingle there": the question can be answered.
      if (isQuestion && !reading.refusal.isEmpty() && holdsBreak) continue;
      // "Why is the music so loud? Fix it"
      const bool asksWhy = isQuestion && reading.isRemark && grammar_.words()[begin].is("why");
      if (isQuestion && changesSomething(reading) && !reading.isAnswer)
        rememberQuestioned({match->cost, reading.steps, match->verbAt, end, &known, match->text("Speaker")});
      if (asksWhy) {
        reading.steps.clear();
        reading.question.reset();
      } else if (isQuestion && changesSomething(reading) && !reading.isAnswer) {
        const auto look = reading.steps.size() == 1 && moods_.asksWhetherSo(begin, end)
                              ? lookAt(reading.steps[0], reading.isRemark)
                              : std::nullopt;
        if (!look) continue;
        reading = {.steps = {*look}};
      } else if (grammar_.isBlocked(begin, end, withNamedOne(*match, reading, begin, end)) ||
                 isDenied(*match, begin, end) ||
                 isOnlyTold(begin, end, subject, *match, reading, isQuestion)) {
        continue;
      }
      // "Prof wants it on the cover sheet" asks for no cover.
      const auto& statement = grammar_.statementAt(begin);
      reading.isRemark |= !reading.refusal.isEmpty() && statement &&
                          (statement->kind != PlainStatement::Kind::Wish || moods_.isOfOthers(begin));
      // "Remove the ums and pauses" doesn't ask how many pauses there are.
      const bool isAside = isOfList && match->hasOwnVerb && !changesSomething(reading);
      // "..., it was only the camera guy": what nobody here can do is hardly all that is said.
      const bool isBeyond = !reading.refusal.isEmpty() && (holdsBreak || holdsNextOrder(begin, end));
      const int cost = match->cost + kClauseCost + (isAside ? kAside : 0) + (isBeyond ? kBeyond : 0);
      if (best && best->first < cost) continue;
      // "There's a hum from the heater, remove that" is the hum, and not "the heater".
      // "Add music" can't be done, so nobody asks how loud it should be. "Playback at 150 %" is its speed.
      const auto isNamedVersion = [](const Reading& one) {  // "“Draft” looks unfinished, call it ..."
        return isTool(one.steps.value(0), {"switch_composition", "rename_composition"}) &&
               !one.steps[0].composition.value_or(QString()).isEmpty();
      };
      const bool isClearer = best && best->first == cost &&
                             ((isNamedVersion(reading) && !isNamedVersion(best->second.reading)) ||
                              (isOtherEdit(best->second.reading, reading) &&
                               restsOnText(best->second.reading) && !restsOnText(reading)) ||
                              (!reading.refusal.isEmpty() && setsLevel(best->second.reading)) ||
                              (best->second.reading.question && !reading.question &&
                               isTool(reading.steps.value(0), {"set_playback_speed"})));
      if (best && best->first == cost && !isClearer) {
        if (!restsOnText(reading) && best->second.known != &known &&
            isOtherEdit(best->second.reading, reading))
          best->second.other = &known;
        continue;
      }
      const bool isOfPause = reading.isRemark && reading.subject.pause;  // "It" isn't every pause.
      reading.subject.verb = isOfPause ? -1 : match->verb;
      // "There's an um before “hello”", "search for “you know” and delete it", "go to the first um and cut
      // it"
      const auto& named = reading.subject.target;
      const bool isFound = named && ((named->isQuoted && isTool(reading.steps.value(0), {"find_text"})) ||
                                     (named->kind == Target::Kind::Text && !named->isSentence &&
                                      isTool(reading.steps.value(0), {"go_to_words"})));
      const bool isOfWords = named && (reading.isRemark || isFound);
      if (reading.subject.meaning < 0 && !reading.subject.pause && !isOfWords) {
        const Subject named = grammar_.subjectIn(begin, end);
        reading.subject.meaning = named.meaning;
        reading.subject.words = named.words;
        reading.subject.longerThan = named.longerThan;
        if (reading.subject.speaker.isEmpty() && !changesSomething(reading))
          reading.subject.speaker = named.speaker;  // "Bob's ums are awful, remove them"
      }
      best = {cost, Part{.begin = begin,
                         .end = end,
                         .reading = std::move(reading),
                         .isBackground = asksWhy,
                         .known = &known,
                         .isTopic = match->verb == taking && (end < grammar_.words().size() ||
                                                              !grammar_.personsIn(begin, end).empty()),
                         .verbAt = match->hasOwnVerb ? match->verbAt : -1}};
    }
  }
  return best;
}

bool ClauseReader::keepsMoment(const Reading& reading) {
  return std::ranges::any_of(reading.steps, [](const Step& step) {
    const Target target = step.places.value(0, {"", {}}).target;
    return isTool(step, {"keep_only"}) && target.kind == Target::Kind::Time && target.startMs == target.endMs;
  });
}

bool ClauseReader::leavesOnly(int begin, int end, const Reading& reading) const {
  if (!isTool(reading.steps.value(0), {"keep_only"}) || !restsOnText(reading)) return false;
  const Words& words = grammar_.words();
  int left = begin;
  while (left < end && !isOneOf(words[left], "leave keep stay stays")) ++left;
  return left > begin && left < end && words[left - 1].kind == Word::Kind::Break &&
         std::none_of(
             words.begin() + left, words.begin() + end,
             [](const Word& word) { return isOneOf(word, "only just rest else alone"); });
}

bool ClauseReader::holdsNextOrder(int begin, int end) const {
  for (int at = begin + 1; at + 1 < end; ++at) {
    if (!isOneOf(grammar_.words()[at], "so and")) continue;
    int verb = at + 1;
    while (verb + 1 < end && isOneOf(grammar_.words()[verb], "just please then now")) ++verb;
    if (moods_.isOrder(verb)) return true;
  }
  return false;
}

std::vector<std::pair<int, int>> ClauseReader::withNamedOne(const Match& match, const Reading& reading,
                                                            int begin, int end) const {
  static const int single = meaning("single");
  std::vector<std::pair<int, int>> texts = match.texts;
  const std::optional<Target>& place = match.subject->place;
  const bool isThere = place && !match.subject->isOfLastTurn && reading.steps.size() == 1 &&
                       !reading.steps[0].places.isEmpty() && reading.steps[0].places[0].target == *place;
  const bool isPlaced = match.has("Pause") && match.has("silence");  // "After “winter” shorten | the pause"
  for (int at = begin; (isThere || isPlaced) && at + 1 < end; ++at)
    if (isOneOf(grammar_.words()[at], "that this the one") && grammar_.length(at + 1, single) > 0)
      texts.push_back({at, at + 1 + grammar_.length(at + 1, single)});
  return texts;
}

bool ClauseReader::isOnlyTold(int begin, int end, const Subject& subject, const Match& match,
                              const Reading& reading, bool isQuestion) const {
  static const int telling = meaning("telling"), whereSaid = meaning("where said"),
                   thisIs = meaning("this is");
  const auto& statement = grammar_.statementAt(begin);
  static const int remove = meaning("remove");
  const bool isTold = statement && statement->kind == PlainStatement::Kind::Told &&  // "She will kill me"
                      grammar_.length(begin, remove) < 3 &&                          // "It can't stay"
                      grammar_.length(statement->verb, remove) < 3;                  // "It can't stay in"
  const bool isOwned =  // "I have a version without the ad already"
      statement && statement->kind == PlainStatement::Kind::State && !reading.steps.isEmpty() &&
      isAny(grammar_.words()[statement->verb], {"have", "has", "had", "got"}) &&
      (makesVersion(reading.steps[0]) || isTool(reading.steps[0], {"apply_velmor_auto"}));
  const bool isOfVersion =  // "The teaser goes online today" makes no other one.
      statement && statement->kind != PlainStatement::Kind::Wish && !reading.steps.isEmpty() &&
      makesVersion(reading.steps[0]) &&
      grammar_.compositionLength(begin + int(isOneOf(grammar_.words()[begin], "the my our this"))) > 0;
  const bool isOfLevel =  // "Speed up the ad and make it louder" is no faster.
      isTool(reading.steps.value(0), {"change_speed"}) &&
      std::any_of(grammar_.words().begin() + begin, grammar_.words().begin() + end,
                  [](const Word& word) { return isOneOf(word, "louder quieter"); });
  if (isOfVersion || isOfLevel || isOfPartHeard(begin, end, subject, reading)) return true;
  const bool changes = changesSomething(reading);
  static const int noise = meaning("noise");  // "The fridge is loud, turn the volume up": not the fridge
  const bool isMoreNoise = subject.meaning == noise && !subject.isOfLastTurn && reading.steps.size() == 1 &&
                           reading.steps[0].level == Level::Noise && reading.steps[0].change > 0 &&
                           grammar_.subjectIn(begin, end).meaning != noise;
  if (isMoreNoise) return true;
  if (isTool(reading.steps.value(0), {"correct_loudness"}) && grammar_.words()[begin].is("add"))
    return true;                                  // "Add one after “hello”" lifts nothing.
  static const int unheard = meaning("unheard");  // "I'd like | people not to notice the hum"
  int verb = match.verbAt;                        // "I had the words | cut out"
  for (const auto& [name, slot] : match.slots)
    if (verb < 0 && slot.meaning >= 0 && slot.meaning == match.verb) verb = slot.begin;
  // "..., that's the ad" asks for nothing.
  if (!reading.refusal.isEmpty() && (isTold || (subject.isDone && grammar_.length(begin, thisIs) > 0)))
    return true;
  // "Mute the music, it's nice though"
  if (subject.hasEdited && statement && reading.isRemark && !changes) return true;
  const bool isWish = begin > 0 && grammar_.words()[begin - 1].is("wish");  // "I wish it ended with ..."
  if (changes && !reading.isRemark && !reading.isCorrection &&
      ((isTold && !isWish && !match.has("unheard")) || isOwned || match.states ||
       (verb > begin && match.verb != unheard && grammar_.tellsOfDoing(verb)) ||
       grammar_.tellsOfPast(match.verbAt) || moods_.isWithoutIt(match.verbAt, end) ||
       grammar_.isJudged(std::max(begin, match.verbAt), end)))
    return true;
  const bool isPraised =  // "It was right | without winter"
      statement && match.verbAt > statement->verb && grammar_.words()[match.verbAt].is("without") &&
      isOneOf(grammar_.words()[begin], "it that this") &&
      isOneOf(grammar_.words()[statement->verb], "was were");
  if (changes && (isPraised || judgesRemark(match.verbAt))) return true;
  int first = begin;
  while (first > 0 && grammar_.words()[first - 1].kind != Word::Kind::Break) --first;
  const bool isUnable =  // "I can't get Bob back into the studio"
      end - first > 2 && isOneOf(grammar_.words()[first], "i we") &&
      isOneOf(grammar_.words()[first + 1], "can't cannot couldn't");
  if (changes && isUnable && !reading.isRemark) return true;
  if (changes && reading.isCorrection && moods_.isAssumed(begin, end)) return true;
  if (isTool(reading.steps.value(0), {"go_to_words", "set_playback", "switch_composition", "undo"}) &&
      moods_.isNoMove(begin, end))
    return true;
  static const int play = meaning("play");
  const bool isNamedOnly =  // "What's the difference between deleting | and muting?"
      begin + 1 == end && grammar_.words()[begin].key.endsWith(u"ing") &&
      (grammar_.doesSomething(begin) || grammar_.length(begin, play) > 0);
  const auto staysOn = [&](int at) {  // "Bob can go | back to his first sentence", "Bob can go | on"
    const Words& words = grammar_.words();
    const bool isLast = at + 2 >= words.size() || words[at + 2].kind == Word::Kind::Break;
    return words[at].is("go") && at + 1 < words.size() &&
           (words[at + 1].is("back") || (isLast && isOneOf(words[at + 1], "on ahead")));
  };
  if (changes && isTool(reading.steps.value(0), {"delete_speaker", "delete_sentences", "delete_between"}))
    for (int at = begin + 1; at < end; ++at)
      if (staysOn(at)) return true;

  if (changes && isNamedOnly) return true;
  if (!match.hasOwnVerb && cutsWords(reading) && moods_.isWanted(begin, end)) return true;
  static const int ban = meaning("ban");
  if (changes && match.verb == ban && match.verbAt > begin &&
      isOneOf(grammar_.words()[match.verbAt - 1], "there's theres is was are were"))
    return true;  // "There's no third speaker"
  if (changes && subject.hasEdited && moods_.isDescribed(begin, end)) return true;
  // "Delete “wait”, | in Bob's part": where, and not what
  if (subject.hasEdited && !match.hasOwnVerb && subject.meaning < 0 &&
      isOneOf(grammar_.words()[begin], "in at during within") &&
      isTool(reading.steps.value(0), {"delete_between", "delete_sentences", "delete_speaker"}))
    return true;
  // "Cut “hello” and | have her start with “welcome”"
  if (changes && subject.hasEdited && !match.hasOwnVerb && match.isOfOther) return true;
  static const int sparingPart = meaning("sparing part"), stating = meaning("stating");
  const auto isDenying = [&](const auto& slot) {  // "Cut it. It's not that funny"
    return slot.second.meaning == sparingPart && slot.second.begin > begin &&
           grammar_.length(slot.second.begin, stating) > 1;
  };
  if (reading.sparedPart && statement && std::ranges::any_of(match.slots, isDenying)) return true;
  if (!subject.isCopied && namesOne(begin, end) && isOfAll(reading)) return true;
  static const int sentence = meaning("sentence");  // "Don't cut the sentence, just the um in it"
  const bool isInSentence = grammar_.hasSelection() && end - begin > 2 &&
                            grammar_.words()[end - 1].is("it") && grammar_.words()[end - 2].is("in");
  for (int at = 0; isInSentence && isOfAll(reading) && at < begin; ++at)
    if (grammar_.length(at, sentence) > 0) return true;
  if (const Slot* const highlight = match.slot("highlight"); highlight && isInOther(highlight->begin))
    return true;
  if (changes && (tellsWhen(begin, match) || tellsWhy(match))) return true;
  // "Cut “a long winter” and say “in Porto”", "..., spoken by Ann" look for nothing.
  if (subject.hasEdited && isAny(grammar_.words()[begin], {"say", "spoken"}) && !isQuestion && !changes)
    return true;
  if (grammar_.words()[begin].is("use") && isTool(reading.steps.value(0), {"find_text"})) return true;
  // "I can hear the music nicely"
  const auto isPraise = [](const Word& word) { return isOneOf(word, "nicely beautifully perfectly lovely"); };
  if (changes && reading.isRemark &&
      std::any_of(grammar_.words().begin() + begin, grammar_.words().begin() + end, isPraise))
    return true;
  // "When Ann talks there's more noise, turn it down there" doesn't ask when she does.
  if (!isQuestion && !changes && !reading.isRemark && end < grammar_.words().size() && begin + 1 < end &&
      isOneOf(grammar_.words()[begin], "when whenever while where") && grammar_.statementAt(begin + 1))
    return true;
  // "We say um too often" wants to know nothing.
  const bool isTelling = grammar_.length(begin, telling) > 0 && grammar_.length(begin, whereSaid) == 0;
  return isTelling && !isQuestion && !changes && !reading.isRemark && reading.refusal.isEmpty() &&
         !reading.steps.isEmpty();
}

bool ClauseReader::isOfPartHeard(int begin, int end, const Subject& subject, const Reading& reading) const {
  static const int play = meaning("play");
  const bool isPart = subject.target && !subject.isOfLastTurn && subject.verb != play;
  return isPart && isTool(reading.steps.value(0), {"set_player_volume", "apply_velmor_auto"}) &&
         std::any_of(grammar_.words().begin() + begin, grammar_.words().begin() + end,
                     [](const Word& word) { return isOneOf(word, "it its that them their there"); });
}

bool ClauseReader::judgesRemark(int at) const {
  static const int undo = meaning("undo"), exclaiming = meaning("exclaiming");
  const Words& words = grammar_.words();
  if (at <= 0 || grammar_.length(at, undo) == 0 || !isAny(words[at], {"that's", "that"})) return false;
  int told = 0;
  while (told < at && (words[told].kind == Word::Kind::Break || grammar_.length(told, exclaiming) > 0))
    ++told;
  return told < at && grammar_.statementAt(told) && !words[told].key.startsWith(u"you");
}

bool ClauseReader::isInOther(int at) const {
  const Words& words = grammar_.words();
  return at > 1 && isAny(words[at - 1], {"the", "my", "our"}) && isAny(words[at - 2], {"in", "from", "of"});
}

bool ClauseReader::tellsWhen(int begin, const Match& match) const {
  const Words& words = grammar_.words();
  if (begin + 1 >= words.size() || !isAny(words[begin], {"when", "whenever", "once"})) return false;
  if (match.has("if")) return false;  // "When a pause is over two seconds, shorten it"
  const auto& statement = grammar_.statementAt(begin + 1);
  return statement && match.verbAt <= statement->verb;
}

bool ClauseReader::tellsWhy(const Match& match) const {
  static const int remove = meaning("remove"), fix = meaning("fix"), noise = meaning("noise"),
                   breaths = meaning("breaths");
  const Words& words = grammar_.words();
  if (match.verbAt < 0 || grammar_.length(match.verbAt, remove) == 0 ||
      grammar_.length(match.verbAt, fix) > 0)
    return false;
  for (int at = match.verbAt + 2; at + 1 < words.size(); ++at) {
    if (words[at - 1].kind != Word::Kind::Break ||
        !isAny(words[at], {"there's", "there", "it's", "that's", "they're"}))
      continue;
    const auto isThere = [&](const auto& slot) {
      return slot.second.begin >= at && (slot.second.meaning == noise || slot.second.meaning == breaths);
    };
    const auto isPart = [&](const auto& slot) {
      return slot.second.end < at && slot.second.begin > match.verbAt &&
             slot.second.target.kind == Target::Kind::Time;
    };
    return std::ranges::any_of(match.slots, isThere) && std::ranges::any_of(match.slots, isPart);
  }
  return false;
}

std::optional<Step> ClauseReader::lookAt(const Step& edit, bool isComplaint) {
  const std::string_view tool = edit.tool;
  if (isComplaint && tool == "set_breath_reduction") return Step{.tool = "detect_breaths"};
  if (isReadOnlyTool(QString::fromLatin1(edit.tool))) return edit;
  const bool isOfSound = tool.starts_with("set_") || tool.starts_with("separate_") ||
                         tool == "treat_breaths" || tool == "apply_velmor_auto";
  if (edit.level == Level::Master || edit.arguments.contains("target_lufs"))
    return Step{.tool = "measure_loudness"};
  if (edit.level != Level::None || isOfSound) return Step{.tool = "get_editor_state"};
  if (tool == "delete_silences" || tool == "shorten_pauses") return Step{.tool = "get_transcript_stats"};
  if (tool == "delete_speaker") return Step{.tool = "find_speaker", .speaker = edit.speaker};
  if (tool == "delete_profanity")
    return Step{.tool = "find_text", .speaker = edit.speaker, .anyOf = kSwearWords};
  if (tool == "delete_fillers")
    return Step{
        .tool = "find_text",
        .speaker = edit.speaker,
        .anyOf = edit.arguments.contains("words") ? edit.arguments["words"].get<QStringList>() : kFillers};
  const bool isOfText = tool.starts_with("delete_") && edit.places.size() == 1 &&
                        edit.places[0].target.kind == Target::Kind::Text &&
                        !edit.places[0].target.text.isEmpty();
  if (!isOfText) return std::nullopt;
  return Step{.tool = "find_text", .arguments = {{"text", edit.places[0].target.text}}, .orAbout = true};
}

bool ClauseReader::isDenied(const Match& match, int begin, int end) {
  static const int ban = meaning("ban");
  return std::ranges::any_of(match.slots, [&](const auto& slot) {
    return slot.second.meaning == ban && slot.second.begin > begin && slot.second.end == end;
  });
}

bool ClauseReader::namesOne(int begin, int end) const {
  static const int single = meaning("single"), profanity = meaning("profanity");
  static const std::vector<int> filters = meanings({"plosive repair", "breath control", "noise reduction"});
  const Words& words = grammar_.words();
  static const int whenever = meaning("whenever");  // "Every time he says a word with p there's a thump"
  if (begin < end && grammar_.length(begin, whenever) > 0) return false;
  for (int at = begin; at < end; ++at) {
    const bool isLast = at + 1 == end || words[at + 1].kind == Word::Kind::Break;
    if (words[at].is("there") && isLast && at > begin && !words[at - 1].is("in") && !words[at - 1].is("of"))
      return true;
    // Whoever finds a swear word wants none.
    const auto span = at + 1 < end ? durationAt(words, at + 1) : std::nullopt;  // "a 2 second hole"
    const int noun = at + 1 + (span ? span->length : 0);
    const int thing = noun < end ? noun + grammar_.length(noun, single) : end;
    const bool isWork =  // "Do a filler pass"
        thing < end && isOneOf(words[thing], "pass sweep cleanup cleaning removal purge run hunt check");
    if (!grammar_.meansAny(at) && !isWork && (words[at].is("a") || words[at].is("an")) && thing > noun &&
        grammar_.length(at + 1, profanity) == 0 && std::ranges::none_of(filters, [&](int filter) {
          return at + 1 + grammar_.length(at + 1, filter) > thing;  // "a pop filter"
        }))
      return true;
  }
  return false;
}

bool ClauseReader::isOfMore(int begin, const Match& match, const Reading& reading) const {
  if (reading.steps.size() != 1) return false;
  // "Call Ann Host and Bob Guest"
  for (const auto& [name, slot] : match.slots)
    for (int at = slot.begin + 1; at + 1 < slot.end; ++at)
      if (isTool(reading.steps[0], {"rename_speaker", "replace_text"}) && grammar_.words()[at].is("and") &&
          grammar_.namesSpeaker(at + 1))
        return true;
  const Slot* const speaker = match.slot("Speaker");
  if (speaker == nullptr || speaker->begin <= begin) return false;
  const Word& before = grammar_.words()[speaker->begin - 1];
  return (before.is("and") || before.kind == Word::Kind::Break) &&
         grammar_.personsIn(begin, speaker->begin).empty() &&
         isTool(reading.steps[0], {"delete_fillers", "delete_between", "delete_profanity",
                                   "remove_adjacent_repeats", "shorten_pauses", "treat_breaths"});
}

bool ClauseReader::isAddress(int begin, int end, const Subject& subject, const Match& match,
                             const Reading& reading) const {
  if (reading.steps.isEmpty() || std::string_view(reading.steps[0].tool) != "delete_speaker") return false;
  static const int ban = meaning("ban");
  if (match.verb == ban && subject.isOfLastTurn) return true;  // "No, I need him"
  const Slot* const speaker = match.slot("Speaker");           // "Ann breathes like a diver, cut hers down"
  if (speaker && speaker->isPossessive && subject.hasThing()) return true;
  // "Remove the ums from Ann and Bob" is about his ums.
  if (!match.hasOwnVerb && subject.hasThing() && !subject.speaker.isEmpty()) return true;
  if (isThing(grammar_.subjectIn(begin, end).meaning)) return true;  // "Remove the noises that are Bob's"
  if (match.has("all_of")) return false;
  if (!match.hasOwnVerb && (subject.speaker.isEmpty() || subject.isOfLastTurn)) return true;
  for (int at = begin + 1; at < end; ++at)
    if (grammar_.words()[at - 1].kind == Word::Kind::Break && grammar_.namesSpeaker(at)) return true;
  return false;
}

bool ClauseReader::isGuess(const Match& match) {
  const bool isOfPair = match.subject->isReplaced() && match.has("with:NewText");  // "... and crumb to crust"
  return !match.hasOwnVerb && !isOfPair && std::ranges::any_of(match.slots, [](const auto& slot) {
    const Target& target = slot.second.target;
    return target.kind == Target::Kind::Text && !target.isQuoted && !target.isTopic &&
           target.near.isEmpty() && !target.text.isEmpty() && target.text.count(u' ') < 2 &&
           target.occurrence == 0 &&  // "... and the last you know"
           !kSwearWords.contains(withoutArticle(target.text), Qt::CaseInsensitive);
  });
}

bool ClauseReader::sparesAt(int begin, int end) const {
  static const int sparing = meaning("sparing"), courtesy = meaning("courtesy"),
                   excepting = meaning("excepting"), joint = meaning("joint");
  const Words& words = grammar_.words();
  const auto idle = [&](int at) {
    return words[at].kind == Word::Kind::Break ? 1 : grammar_.length(at, courtesy);
  };
  // "Don't forget to ..."
  while (begin < end && idle(begin) > grammar_.length(begin, sparing)) begin += idle(begin);
  while (end > begin && words[end - 1].kind == Word::Kind::Break) --end;
  // "Don't let any pause be longer than a second", "don't level the speakers any more"
  static const int ban = meaning("ban"), stopDoing = meaning("stop doing"),
                   remove = meaning("remove");  // "Don't need the intro"
  if (begin < end && grammar_.length(begin, stopDoing) > 0) return false;
  if (begin >= end || grammar_.length(begin, sparing) <=
                          std::max(grammar_.length(begin, ban), grammar_.length(begin, remove)))
    return false;
  for (int at = begin + 1; at < end; ++at)
    if (words[at].kind == Word::Kind::Break || words[at].is("just") || words[at].is("only") ||
        words[at].is("instead") || grammar_.length(at, excepting) > 0 ||
        (grammar_.length(at, joint) > 0 && beginsWithVerb(at + grammar_.length(at, joint), end)))
      return false;
  return true;
}

bool ClauseReader::beginsWithVerb(int at, int end) const {
  static const int courtesy = meaning("courtesy");
  static const std::vector<int> verbs = meanings({"set", "insert", "play", "keep", "resize", "go"});
  while (at < end && grammar_.length(at, courtesy) > 0) at += grammar_.length(at, courtesy);
  return at >= end || grammar_.doesSomething(at) || isAny(grammar_.words()[at], {"just", "only"}) ||
         std::ranges::any_of(verbs, [&](int verb) { return grammar_.length(at, verb) > 0; });
}

bool ClauseReader::isHalfOfPair(int begin, const Subject& subject) const {
  const int joint = begin - 1;
  if (joint <= 0 || !isAny(grammar_.words()[joint], {"and", "or"}) || !grammar_.namesSpeaker(begin))
    return false;
  const auto persons = grammar_.personsIn(0, joint);
  return !persons.empty() && persons.back().end == joint && !subject.isDone && !grammar_.statementAt(begin);
}

bool ClauseReader::judgesMe(int begin, int end) const {
  static const int courtesy = meaning("courtesy");
  if (grammar_.length(begin, courtesy) > 0) return false;  // "You're great"
  const Words& words = grammar_.words();
  const int verb = begin + 1;
  const bool isMe = words[begin].is("you're") || (words[begin].is("you") && verb < end &&
                                                  (words[verb].is("are") || words[verb].is("were")));
  return isMe && std::none_of(words.begin() + begin, words.begin() + end, [](const Word& word) {
           return word.is("to") || word.is("supposed") || word.is("allowed");
         });
}

void ClauseReader::rememberQuestioned(Questioned questioned) {
  if (!questioned_ || questioned.cost < questioned_->cost) questioned_ = std::move(questioned);
}
