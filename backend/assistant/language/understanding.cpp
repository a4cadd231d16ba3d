#include "backend/assistant/language/understanding.h"

#include <QRegularExpression>
#include <algorithm>

#include "backend/assistant/language/active_voice.h"
#include "backend/assistant/language/corrections.h"
#include "backend/assistant/language/known_requests.h"
#include "backend/assistant/language/limits.h"
#include "backend/assistant/language/moods.h"
#include "backend/assistant/language/second_thoughts.h"
#include "backend/assistant/language/shared_limits.h"
#include "backend/assistant/language/small_words.h"
#include "backend/assistant/language/spelling.h"
#include "backend/assistant/language/step_objects.h"
#include "backend/assistant/language/texts.h"
#include "backend/assistant/tool_names.h"
#include "backend/speech/spoken_kinds.h"
#include "core/values/level_limits.h"

namespace {

constexpr int kClauseCost = 4;
constexpr int kAside = 4;  ///< for a question within a list of things to do
constexpr int kLimit = 1;
constexpr int kReason = 2, kBackground = 15, kTalk = 40;  ///< and one for each word
constexpr int kLongestClosing = 8;                        // in words
constexpr int kMostCuts = 24;
constexpr int kLongestClause = 60;  ///< in words
constexpr qsizetype kExamples = 3;

/// One clause of a request as it was understood.
struct Part {
  int begin = 0;
  int end = 0;
  Reading reading;
  bool isBackground = false;
  bool isTalk = false;  ///< Nobody knows what it says.
  std::optional<Limit> limit = {};
  const KnownRequest* known = nullptr;
  const KnownRequest* other = nullptr;  ///< Another edit that the same words ask for as well.
  bool isTopic = false;                 ///< "The breaths, ...": it says nothing until somebody takes it up.
  int verbAt = -1;                      ///< Without a verb of its own it does what the part before does.
};

/// Where one clause may end and the next one begin.
struct Cut {
  int end;
  int next;
};

class Understander {
 public:
  Understander(const QString& request, const KnownRecording& recording)
      : request_(request),
        recording_(recording),
        grammar_(request, recording),
        corrections_(grammar_, recording),
        before_(recording.subject) {}

  const Grammar& grammar() const { return grammar_; }

  Understanding run() {
    if (grammar_.words().isEmpty()) return Refusal{};
    const Understanding understanding = read();
    const auto* const refusal = std::get_if<Refusal>(&understanding);
    return refusal && refusal->reason.isEmpty() ? notUnderstood() : understanding;
  }

 private:
  /// An empty refusal where it isn't understood
  Understanding read() {
    std::vector<Cut> cuts = this->cuts();
    if (cuts.size() > kMostCuts)
      return Refusal{QStringLiteral("That is too much at once. Ask me for one thing after the other."), {}};
    const int size = int(grammar_.words().size());
    cuts.push_back({size, size + 1});

    // The best way to read the words up to each cut.
    struct State {
      int cost = -1;
      std::vector<Part> parts;
      Subject subject;
    };
    std::map<int, State> states = {{0, {.cost = 0, .subject = before_}}};
    for (auto state = states.begin(); state != states.end(); ++state) {
      const auto known = states.find(size + 1);
      for (const Cut& cut : cuts) {
        const bool isDearer = known != states.end() && known->second.cost >= 0 && known != state &&
                              known->second.cost <= state->second.cost;
        if (cut.end < state->first || isDearer) continue;
        const auto part = read(state->first, cut.end, state->second.subject);
        if (!part) continue;
        State& next = states[cut.next];
        const int cost = state->second.cost + part->first;
        if (next.cost >= 0 && next.cost <= cost) continue;
        next = {cost, state->second.parts, state->second.subject};
        if (part->second.end == part->second.begin) continue;
        next.parts.push_back(part->second);
        // Behind another clause, "it" is of that one.
        if (next.subject.isOfLastTurn && (part->second.isBackground || !part->second.reading.steps.isEmpty()))
          next.subject = {.speaker = next.subject.speaker, .isOfLastTurn = true};
        Subject subject = part->second.reading.subject;
        if (!subject.target && !subject.pause && leavesOpen(part->second)) subject = {.isElsewhere = true};
        const bool isOpen =
            next.subject.meaning < 0 && next.subject.speaker.isEmpty() && !next.subject.target;
        if (subject.meaning >= 0 || !subject.speaker.isEmpty() || subject.target || subject.pause ||
            subject.isElsewhere || (subject.told && isOpen))
          next.subject = subject;
        next.subject.verb = subject.verb;
        const QList<Step>& steps = part->second.reading.steps;
        next.subject.hasEdited = state->second.subject.hasEdited || changesSomething(part->second.reading);
        next.subject.isDone =  // "He is too soft. Fix it": whom is asked already.
            !steps.isEmpty() || (part->second.reading.isRemark && part->second.reading.question);
        next.subject.isComplaint = part->second.reading.isRemark && changesSomething(part->second.reading);
        next.subject.replacement.clear();
        for (const char* text : {"replacement_text", "new_speaker"})
          if (!steps.isEmpty() && steps.last().arguments.contains(text))
            next.subject.replacement = steps.last().arguments[text].get<QString>();
        if (!steps.isEmpty() && isTool(steps.last(), {"set_speaker"}))
          next.subject.replacement = steps.last().speaker.value_or(QString());
        next.subject.isCopied = state->second.subject.isCopied || std::ranges::any_of(steps, makesVersion);
        for (const Step& step : steps)  // "... in the first minute, and the uhs after that"
          for (const Step::Place& place : step.places)
            if (std::string_view(place.argument) == "within") next.subject.place = place.target;
        next.subject.isOff = !steps.isEmpty() && steps.last().arguments.value("enabled", true) == false;
      }
    }
    const auto whole = states.find(size + 1);
    if (whole == states.end()) return Refusal{};
    if (const auto limit = sharedLimitIn(request_, grammar_, editsIn(whole->second.parts));
        limit && !hasLimitAtEach_) {
      if (!limit->atLast.isEmpty()) return askOf(*limit);
      Understander limited(limit->atEach, recording_);
      limited.hasLimitAtEach_ = true;
      return limited.read();
    }
    Understanding understanding = combine(whole->second.parts);
    Plan* const plan = std::get_if<Plan>(&understanding);
    if (plan != nullptr) plan->subject = subjectOf(*plan, whole->second.subject);
    const auto suggested = plan && changesSomething({.steps = plan->steps}) ? suggestedAt() : std::nullopt;
    return suggested ? askBack(*suggested) : understanding;
  }

  /// What a request asks for, as far as a limit may hold for several of them
  std::vector<ListedEdit> editsIn(const std::vector<Part>& parts) const {
    static const int everywhere = meaning("everywhere");
    std::vector<ListedEdit> edits;
    for (const Part& part : parts) {
      if (part.reading.steps.isEmpty() || part.reading.isRemark || !changesSomething(part.reading)) continue;
      edits.push_back({{part.begin, part.end}, reachOf(part.reading)});
      for (int at = part.begin; at < part.end; ++at)  // "... and the pauses everywhere"
        if (grammar_.length(at, everywhere) > 0) edits.back().reach = ListedEdit::Reach::Other;
    }
    return edits;
  }

  static ListedEdit::Reach reachOf(const Reading& reading) {
    using Reach = ListedEdit::Reach;
    const Step& step = reading.steps.last();
    const bool isWithin = !step.places.isEmpty() && std::string_view(step.places[0].argument) == "within";
    if (isTool(step, {"open_export"})) return Reach::File;
    if (isTool(step, {"delete_speaker"})) return Reach::Part;
    if (step.isForEachTurn || isWithin || (step.speaker && !step.anyOf.isEmpty())) return Reach::Limited;
    if (isOfAll(reading)) return Reach::Everywhere;
    if (isTool(step, {"set_speaker_gain", "set_master_gain", "set_background_music_level"}))
      return Reach::Level;
    return step.places.isEmpty() ? Reach::Other : Reach::Part;
  }

  static Question askOf(const SharedLimit& limit) {
    return {
        QStringLiteral("Shall all of that be done only %1?").arg(limit.text),
        {{QStringLiteral("Yes, all of it"), limit.atEach}, {QStringLiteral("Only the last"), limit.atLast}},
        {}};
  }

  /// What a later request may mean by "it"
  Subject subjectOf(const Plan& plan, Subject subject) const {
    const Step& last = plan.steps.last();
    if (!subject.target && !last.places.isEmpty() && last.places[0].target.kind == Target::Kind::Text)
      subject.target = last.places[0].target;
    // What is talked about is more than the word for it.
    if (subject.target && subject.target->kind == Target::Kind::Text &&
        std::string_view(last.tool) == "find_text")
      subject.target->isSentence |= std::ranges::any_of(grammar_.words(), [](const Word& word) {
        return word.is("about") || word.key.startsWith(u"mention");
      });
    if (subject.speaker.isEmpty()) subject.speaker = last.speaker.value_or(QString());
    if (subject.speaker.isEmpty())
      subject.speaker = grammar_.subjectIn(0, int(grammar_.words().size())).speaker;
    if (std::string_view(last.tool) == "rename_speaker")
      subject.speaker = last.arguments["new_speaker"].get<QString>();
    return {.meaning = subject.meaning,
            .speaker = subject.speaker,
            .target = subject.target,
            .words = subject.words,
            .isOneOfSeveral = std::ranges::any_of(
                plan.steps, [&](const Step& step) { return step.speaker && step.speaker != last.speaker; }),
            .isOfLastTurn = true};
  }

  /// "How about removing the ums?", "we could cut the intro", "..., but I'm not sure"
  std::optional<std::pair<int, int>> suggestedAt() const {
    static const int tentative = meaning("tentative"), opening = meaning("opening"),
                     doubting = meaning("doubting");
    const Words& words = grammar_.words();
    for (int at = 0, start = 0; at < words.size(); ++at) {
      if (const int length = grammar_.length(at, tentative); length > 0 && at == start)
        return std::pair(at, length);
      const int doubt = grammar_.length(at, doubting), next = at + doubt;
      if (doubt > 0 && (next == words.size() || words[next].kind == Word::Kind::Break))
        return std::pair(at, doubt);
      if (words[at].kind == Word::Kind::Break || grammar_.length(at, opening) > 0) start = at + 1;
    }
    return std::nullopt;
  }

  Question askBack(const std::pair<int, int>& suggestion) const {
    const Words& words = grammar_.words();
    const qsizetype begin = words[suggestion.first].begin,
                    end = words[suggestion.first + suggestion.second - 1].end;
    return whether(QStringLiteral("Shall I do that?"),
                   request_.left(begin) + QStringLiteral("please") + request_.mid(end));
  }

  std::vector<Cut> cuts() const {
    static const int joint = meaning("joint"), onCopy = meaning("on a copy"),
                     otherwise = meaning("otherwise");
    static const int voice = meaning("voice");
    std::vector<Cut> cuts;
    int spoken = 0;  // "... but so that you hear it too" is no remark.
    for (int at = 0; at < grammar_.words().size(); ++at) {
      if (const int length = grammar_.length(at, voice); length > 2) spoken = std::max(spoken, at + length);
      if ((at < spoken || grammar_.continuesException(at)) && grammar_.length(at, joint) > 0) continue;
      const bool isBreak = grammar_.words()[at].kind == Word::Kind::Break;
      if (const int length = isBreak ? 1 : grammar_.length(at, joint)) {
        const int next = at + length;  // "..., so it ends on “goodbye”" is no request of its own.
        if (next >= grammar_.words().size() ? !isBehindPlace(at) : grammar_.aimLength(next) == 0)
          cuts.push_back({at, next});
      } else if ((at > 0 && grammar_.length(at, onCopy) > 0) || grammar_.length(at, otherwise) > 0 ||
                 moods_.asksForMore(at) || asksAgain(at) || ordersAgain(at) || movesNext(at) ||
                 grammar_.beginsAnew(at)) {
        cuts.push_back({at, at});
      }
    }
    return cuts;
  }

  /// "The ums in the first minute and the uhs | after that"
  bool isBehindPlace(int at) const {
    bool isPlaced = false;
    for (int place = 0; place < at; ++place) isPlaced |= grammar_.limitsPlace(place);
    return isPlaced && grammar_.words()[at].is("after");
  }

  /// "Bob up 2 Ann down 1", "exciter 0.4 sublift 0.2"
  bool movesNext(int at) const {
    static const int raise = meaning("raise"), reduce = meaning("reduce");
    static const std::vector<int> levels =
        meanings({"exciter", "sublift", "dravelor", "master", "music", "noise"});
    const Words& words = grammar_.words();
    if (at < 2 || at + 1 >= words.size()) return false;
    const bool isBehindLevel =
        numberAt(words, at - 1) || isAny(words[at - 1], {"db", "percent", "up", "down", "off"});
    const bool isLevel =
        std::ranges::any_of(levels, [&](int level) { return grammar_.length(at, level) > 0; });
    const bool isSet =
        isLevel && (numberAt(words, at + 1) || isAny(words[at + 1], {"at", "to", "minus", "off"}));
    return isBehindLevel &&
           (isSet || ((isLevel || grammar_.namesSpeaker(at)) &&
                      (grammar_.length(at + 1, raise) > 0 || grammar_.length(at + 1, reduce) > 0)));
  }

  /// "Take out the ums | take out the uhs"
  bool ordersAgain(int at) const {
    const Words& words = grammar_.words();
    int first = at;
    while (first > 0 && words[first - 1].kind != Word::Kind::Break) --first;
    return at > first + 1 && grammar_.doesSomething(at) && words[at].key == words[first].key &&
           !words[at - 1].is("or");
  }

  /// "Undo undo"
  bool asksAgain(int at) const {
    const Words& words = grammar_.words();
    return at > 0 && (words[at].is("undo") || words[at].is("redo")) && words[at].key == words[at - 1].key;
  }

  /// Its cost, and what it means. Nothing but courtesies means nothing.
  std::optional<std::pair<int, Part>> read(int begin, int end, const Subject& subject) {
    if (isHalfOfPair(begin, subject)) return std::nullopt;
    const bool isQuestion =
        moods_.isQuestion(begin, end) && !(subject.verb >= 0 && grammar_.continuesList(begin, end));
    if (begin < end && grammar_.statementAt(begin) && isOnlyMore(end)) return std::nullopt;
    static const int courtesy = meaning("courtesy"), closing = meaning("closing");
    const auto isBreak = [&](int at) { return grammar_.words()[at].kind == Word::Kind::Break; };
    static const int correction = meaning("correction");
    int first = begin;
    while (first < end && isBreak(first)) ++first;
    static const int otherwise = meaning("otherwise");
    const int unless = grammar_.length(begin, otherwise);  // "... otherwise leave it as it is"
    if (restates(begin, end, subject) ||
        (unless > 0 && subject.hasEdited && limitIn(grammar_, begin + unless, end)))
      return std::pair(1, Part{begin, begin, {}});
    const bool isKnown =  // what "it" is
        subject.hasEdited || subject.isElsewhere || subject.meaning >= 0 || subject.target;
    if (auto limit = limitIn(grammar_, begin, end); limit && (isKnown || !limit->isOfSame)) {
      if (limit->isOfSame && !subject.hasEdited &&
          subject.meaning >= 0) {  // "The swearing is ok, leave that in"
        limit->isOfSame = false;
        limit->things.push_back(subject.meaning);
      }
      // "Don't delete Bob, make him quieter", but not "the first one is fine, cut it"
      Subject named = grammar_.subjectIn(begin, end);
      if (named.meaning < 0 && named.speaker.isEmpty())
        named = isKnown ? subject : Subject{.isElsewhere = true};
      const Reading reading = {.isRemark = true, .subject = std::move(named)};
      return std::pair(kLimit, Part{begin, end, reading, true, false, std::move(limit)});
    }
    if (moods_.isLeaving(begin, end))
      return std::pair(kReason, Part{begin, end, {.isRemark = true, .subject = subject}, true});
    if ((!subject.hasEdited && sparesAt(begin, end)) || (begin < end && judgesMe(begin, end)))
      return std::pair(kBackground, Part{begin, end, {.subject = grammar_.subjectIn(begin, end)}});
    if (opensList(begin, end) || (begin > 0 && moods_.isTag(begin)))
      return std::pair(0, Part{begin, begin, {}});
    const auto whole = std::pair(begin, end);
    // "No wait, I mean undo": nothing was asked for before.
    while (whole.first == 0 && begin < end && correctsAt(begin, grammar_.length(begin, correction)) &&
           grammar_.length(begin, courtesy) <= grammar_.length(begin, correction))  // "Sorry to bother you"
      begin += grammar_.length(begin, correction);
    static const int blocking = meaning("blocking"), keepJust = meaning("keep just");
    const auto closingAt = [&](int at) {  // "Thank you so much!"
      const int length = grammar_.length(at, closing);
      return length > 1 && at + length <= end && (at + length == end || isBreak(at + length)) ? length : 0;
    };
    for (bool isTrimmed = true; isTrimmed && begin < end;) {
      const bool isOnly =  // "only fix hers"
          grammar_.words()[begin].is("only") && begin + 1 < end &&
          (grammar_.doesSomething(begin + 1) || isAny(grammar_.words()[begin + 1], {"make", "turn", "put"}));
      const int length =
          isBreak(begin) || isOnly ? 1 : std::max(grammar_.length(begin, courtesy), closingAt(begin));
      isTrimmed = length > 0 && begin + length <= end && grammar_.length(begin, blocking) == 0 &&
                  grammar_.length(begin, keepJust) <= length;  // "I need just the first minute"
      if (isTrimmed) begin += length;
    }
    if (!isQuestion) begin = std::max(begin, moods_.behindFrame(first, end));
    if (begin < end) begin += grammar_.audienceLength(begin);  // "For my grandma, shorten the pauses"
    static const int hearingPlace = meaning("hearing place");
    if (begin < end && grammar_.length(begin, hearingPlace) > 0) {  // "In the car, Bob is hard to hear"
      int next = begin + grammar_.length(begin, hearingPlace);
      while (next < end && isBreak(next)) ++next;
      if (next < end && grammar_.statementAt(next)) begin = next;
    }
    static const int opening = meaning("opening"), asking = meaning("asking");
    for (int length = 1; isQuestion && length > 0 && begin < end;
         begin += length) {  // "Just tell me how ..."
      length = grammar_.length(begin, opening);
      if (grammar_.length(begin + length, asking) == 0) length = 0;
    }
    if (hesitatesAt(begin, end)) ++begin;
    for (bool isTrimmed = true; isTrimmed && begin < end;) {
      isTrimmed = false;
      for (int length = std::min(kLongestClosing, end - begin); length > 0 && !isTrimmed; --length) {
        isTrimmed = (length == 1 && isBreak(end - 1)) ||
                    (grammar_.length(end - length, closing) == length && !isNamed(end - length, end, begin));
        if (isTrimmed) end -= length;
      }
    }
    // "First remove the ums", but not "first minute".
    static const int noun = meaning("ordered");
    if (begin + 1 < end && (grammar_.words()[begin].is("first") || grammar_.words()[begin].is("firstly")) &&
        grammar_.length(begin + 1, noun) == 0 && !numberAt(grammar_.words(), begin + 1) &&
        grammar_.words()[begin + 1].kind != Word::Kind::Quoted)
      ++begin;
    begin = std::min(begin, end);  // "No no. ...": what is skipped may end behind the clause.
    if (begin == end) {
      // "again" alone means something, "please" doesn't.
      if (whole.first == whole.second || whole.second - whole.first > 3)
        return std::pair(0, Part{begin, end, {}});
      const auto meant = readExactly(whole.first, whole.second, subject, isQuestion);
      return meant ? meant : std::pair(0, Part{begin, end, {}});
    }
    auto meant = readWithReason(begin, end, subject, isQuestion);
    static const int rename = meaning("rename");
    const bool renames = meant && grammar_.length(begin, rename) > 0 &&  // "Call Bob Roberto from now on"
                         !meant->second.reading.steps.isEmpty() &&
                         std::string_view(meant->second.reading.steps[0].tool) == "rename_speaker";
    auto righted = isQuestion || renames || tellsWhenSaid(whole.first, whole.second)
                       ? std::nullopt
                       : corrections_.read(whole.first, whole.second, subject);
    if (righted && complainsOfLoudness(whole.first, whole.second) &&
        isTool(righted->reading.steps.value(0), {"rename_speaker"}))
      righted.reset();
    if (righted && (!meant || righted->cost + kClauseCost < meant->first) &&
        !grammar_.isBlocked(whole.first, whole.second, righted->texts))
      return std::pair(righted->cost + kClauseCost,
                       Part{whole.first, whole.second, std::move(righted->reading)});
    // "Make Bob louder and Ann 2 dB quieter": behind a request, somebody else's name begins another.
    const bool isNext = (subject.verb >= 0 || subject.isDone) && grammar_.namesSpeaker(whole.first) &&
                        !grammar_.statementAt(whole.first);
    static const int exclaiming = meaning("exclaiming");
    // "... and the music" is more of what is asked for, not a remark.
    int joint = whole.first - 1;
    if (joint > 0 && grammar_.words()[joint].is("also")) --joint;
    const bool isJoined = subject.isDone && joint >= 0 &&
                          (grammar_.words()[joint].is("and") || grammar_.words()[joint].is("then"));
    int told = whole.first;  // "Oops, I didn't want that"
    const auto idle = [&](int at) {
      return isBreak(at) ? 1 : std::max(grammar_.length(at, exclaiming), grammar_.length(at, courtesy));
    };
    while (told < whole.second && idle(told) > 0 &&  // "I think he says it twice"
           (!grammar_.statementAt(told) ||
            (told + idle(told) < whole.second && grammar_.statementAt(told + idle(told)))))
      told += idle(told);
    // "Turn it up so I can hear it"
    const bool isAim = whole.first > 0 && grammar_.words()[whole.first - 1].is("so") && subject.isDone &&
                       grammar_.statementAt(whole.first) &&
                       Statement::isOfUser(grammar_.words()[whole.first]);
    if (isAim)
      if (auto aim = background(whole.first, whole.second, subject)) return aim;
    if (!meant && isQuestion && complainsIn(whole.first, whole.second))
      meant = std::pair(kBackground + whole.second - whole.first,
                        Part{whole.first, whole.second, aboutRemark(whole.first, whole.second), true});
    if (!meant && !isQuestion && !isNext && !isJoined &&
        // "The kids come tomorrow" puts nothing off.
        (grammar_.statementAt(told) || !grammar_.isBlocked(whole.first, whole.second, {})))
      meant = background(told, whole.second, subject);
    if (!meant && moods_.isTalk(whole.first, whole.second))
      return std::pair(
          kTalk + whole.second - whole.first,
          Part{whole.first, whole.second, {.isRemark = true, .subject = {.isElsewhere = true}}, true, true});
    return meant;
  }

  /// "She is shouting when she says “hello”" puts nothing right.
  bool tellsWhenSaid(int begin, int end) const {
    const Words& words = grammar_.words();
    for (int at = begin + 1; at + 2 < end; ++at)
      if (isAny(words[at], {"when", "whenever", "while"}) && isAny(words[at + 2], {"say", "says", "said"}))
        return true;
    return false;
  }

  /// "Speaker 3 is too loud and his name is Tim" asks for more than a name.
  bool complainsOfLoudness(int begin, int end) const {
    static const int loud = meaning("loud"), quiet = meaning("quiet");
    for (int at = begin; at < end; ++at)
      if (grammar_.length(at, loud) > 0 || grammar_.length(at, quiet) > 0) return true;
    return false;
  }

  /// "Um swap the last two", but not "um and uh out"
  bool hesitatesAt(int begin, int end) const {
    static const QStringList sounds = {"um", "umm", "uh", "uhm", "er", "erm", "hmm", "ah"};
    static const int joint = meaning("joint"), being = meaning("being"), wishing = meaning("wishing"),
                     filler = meaning("filler"), away = meaning("away");
    const Words& words = grammar_.words();
    if (begin + 1 >= end || !sounds.contains(words[begin].key)) return false;
    const int next = begin + 1;
    if (words[next].kind != Word::Kind::Plain || grammar_.length(begin, filler) > 1 ||
        isAny(words[next], {"or", "gone", "can", "has", "must", "should", "by"}))
      return false;
    return std::ranges::none_of(std::initializer_list<int>{joint, being, wishing, filler, away},
                                [&](int meaning) { return grammar_.length(next, meaning) > 0; });
  }

  /// "The last you know", "every right", "Spider Man"
  bool isNamed(int at, int end, int begin) const {
    static const int says = meaning("says");  // "How often does he say you know?"
    const Words& words = grammar_.words();
    if (grammar_.fillersAt(at, int(words.size())).length > 0) return true;
    if (at > begin && words[at].initial().isUpper() && words[at - 1].initial().isUpper()) return true;
    const bool isOrdinal = at > begin && ordinalAt(words, at - 1) &&
                           (!words[at - 1].is("second") || (at > 1 && words[at - 2].is("the")));
    // "Make Ann more like the others"
    if (words[at].is("like") && at > begin && isAny(words[at - 1], {"more", "less"})) return true;
    if (words[at].is("for") && at > begin && words[at - 1].is("thanks")) return true;  // "... for listening"
    const bool isSide = words[at].is("right") && at > begin + 1 && words[at - 2].is("left");
    return at > begin && (isOrdinal || isSide || isAny(words[at - 1], {"the", "word", "every"}) ||
                          (grammar_.length(at - 1, says) > 0 && end - at < 3));
  }

  /// "1. Remove the ums", "um, remove the pauses", "first, ..."
  bool opensList(int begin, int end) const {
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

  /// "I don't need the ums, remove them", "It was 2018, not 2019, correct that"
  bool restates(int begin, int end, const Subject& subject) const {
    static const int evenOut = meaning("even out");
    static const int fix = meaning("fix"), replace = meaning("replace");
    static const int courtesy = meaning("courtesy");
    const auto idle = [&](int at) {
      return grammar_.words()[at].kind == Word::Kind::Break ? 1 : grammar_.length(at, courtesy);
    };
    while (begin < end && idle(begin) > 0) begin += idle(begin);
    while (end - begin > 1 && grammar_.words()[end - 1].is("please")) --end;
    if (begin >= end) return false;
    if (subject.isReplaced() && corrections_.askingAt(begin) >= end - begin) return true;
    if (subject.isReplaced() && end - begin == 2 && grammar_.words()[begin].is("add")) return true;
    const Word& last = grammar_.words()[end - 1];
    static const int raise = meaning("raise");  // "Play at 1.5x speed and turn it up"
    if (last.is("up") && !subject.isComplaint && subject.verb != raise && grammar_.length(begin, raise) > 0)
      return false;
    if (end - begin > 2 &&
        (last.is("out") || last.is("up") || (last.is("in") && grammar_.words()[begin].is("put"))))
      --end;                                    // "even them out", "put that in"
    const bool isOnlyFix = end - begin == 1 &&  // "Bob is too quiet. Please fix." "... Could you help?"
                           (grammar_.length(begin, fix) == 1 || grammar_.words()[begin].is("help"));
    if (subject.isDone && isOnlyFix) return true;
    if (!subject.isDone || end - begin < 2) return false;
    const bool isSplit =  // "bring them in line"
        end - begin > 2 && isAny(grammar_.words()[begin + 1], {"it", "them", "that"}) &&
        grammar_.length(begin + 2, evenOut) == end - begin - 2;
    if (isSplit) return true;
    const bool isMadeEqual = grammar_.words()[begin].is("make") && isAny(last, {"same", "equal", "even"});
    if (isMadeEqual) return true;
    const Word& object = grammar_.words()[end - 1];
    static const int writeDown = meaning("write down");
    if (subject.isReplaced() && object.is("there") && grammar_.length(begin, writeDown) > 0) return true;
    if (!object.is("it") && !object.is("them") && !object.is("that")) return false;
    const auto isVerb = [&](int verb) {
      return verb >= 0 && grammar_.length(begin, verb) == end - 1 - begin;
    };
    if (end - begin == 2 && (grammar_.words()[begin].is("do") || last.is("in"))) return true;
    return isVerb(subject.verb) || isVerb(evenOut) || (subject.isComplaint && isVerb(fix)) ||
           ((subject.meaning < 0 || subject.target) && isVerb(fix) && isVerb(replace));
  }

  /// Not "no music".
  bool correctsAt(int at, int length) const {
    static const int undo = meaning("undo"), correction = meaning("correction");
    const Words& words = grammar_.words();
    return length > 0 && (!words[at].is("no") || length > 1 || at + 1 == words.size() ||
                          words[at + 1].kind == Word::Kind::Break || grammar_.length(at + 1, undo) > 0 ||
                          grammar_.length(at + 1, correction) > 0);  // "no sorry, the uhs"
  }

  /// A request, perhaps with its reason: "... because nobody needs them", "... to make it shorter".
  std::optional<std::pair<int, Part>> readWithReason(int begin, int end, const Subject& subject,
                                                     bool isQuestion) {
    auto best = readExactly(begin, end, subject, isQuestion);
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

  /// "Why is there such a gap after “hello”?" beside a request
  bool complainsIn(int begin, int end) const {
    const Words& words = grammar_.words();
    while (begin < end && words[begin].kind == Word::Kind::Break) ++begin;
    return begin < end && words[begin].is("why") &&
           std::none_of(
               words.begin() + begin, words.begin() + end,
               [](const Word& word) { return word.kind == Word::Kind::Break; });
  }

  Reading aboutRemark(int begin, int end) const {
    static const Subject nothing;
    const auto pause = Clause(grammar_, begin, end, nothing).pauseIn();
    return {.isRemark = true,
            .subject = pause ? Subject{.pause = pause->target} : subjectOfRemark(begin, end)};
  }

  /// "Ann is Anna, Bob is Rob", "Speaker 3 is Jonas our sound guy"
  bool isRenamed(int begin, int end) const {
    const Words& words = grammar_.words();
    const auto persons = grammar_.personsIn(begin, end);
    if (persons.empty() || persons[0].begin != begin || persons[0].end + 1 >= end) return false;
    const Word& name = words[persons[0].end + 1];
    return words[persons[0].end].is("is") && name.kind == Word::Kind::Plain && name.initial().isUpper();
  }

  /// It counts only beside a request.
  std::optional<std::pair<int, Part>> background(int begin, int end, const Subject& before) const {
    static const int move = meaning("move");
    // "The ad | and the question can go": not only the question
    if (!grammar_.statementAt(begin) && end < grammar_.words().size() && grammar_.words()[end].is("and"))
      return std::nullopt;
    if (const auto text = judgedTextIn(begin, end))
      return std::pair(kBackground + end - begin,
                       Part{begin, end, {.isRemark = true, .subject = {.target = *text}}, true});
    if (isRenamed(begin, end)) return std::nullopt;
    const auto remark = moods_.remarkIn(begin, end, before.hasEdited, before.isDone && before.verb == move);
    if (!remark) return std::nullopt;
    const Word& first = grammar_.words()[begin];
    const bool isTopic = !remark->isPlain && !grammar_.statementAt(begin) && !remark->isOfPause &&
                         (isAny(first, {"the", "a", "an", "speaker", "these", "those", "both"}) ||
                          grammar_.namesSpeaker(begin));
    const auto& part = remark->part;
    Reading reading = {.isRemark = true};
    if (part && !remark->isOfPause && namesOther(*part, begin, end))
      reading.subject = {.isElsewhere = true};
    else if (part)
      (remark->isOfPause ? reading.subject.pause : reading.subject.target) = part->target;
    else
      reading.subject = subjectOfRemark(begin, end);
    const Subject& subject = reading.subject;
    if (subject.meaning < 0 && subject.speaker.isEmpty() && !subject.target && !subject.pause &&
        !subject.isElsewhere)
      reading.subject.told = toldIn(begin, end);
    const int rest = end - begin - (part ? part->end - part->begin : 0);
    return std::pair((remark->isPlain ? kReason : kBackground) + rest, Part{.begin = begin,
                                                                            .end = end,
                                                                            .reading = std::move(reading),
                                                                            .isBackground = true,
                                                                            .isTopic = isTopic});
  }

  /// "Find the quiet part": how many words name one pause that nobody knows. 0 for none.
  int pauseAt(int at) const {
    static const int single = meaning("single"), silence = meaning("silence");
    const Words& words = grammar_.words();
    const int length = at + 1 < words.size() ? grammar_.length(at + 1, single) : 0;
    const bool isOne = isAny(words[at], {"the", "that", "a", "one"}) && length > 0 &&
                       grammar_.length(at + 1, silence) == length;
    return isOne ? 1 + length : 0;
  }

  /// "Find the quiet part", "there are too many ums and pauses": "it" isn't every pause, and "them" not only
  /// one of several.
  bool leavesOpen(const Part& part) const {
    for (int at = part.begin; at < part.end; ++at) {
      if (pauseAt(at) > 0) return true;
      const bool isJoint = part.reading.isRemark && grammar_.words()[at].is("and") && at + 1 < part.end &&
                           !grammar_.statementAt(at + 1);
      const int first = isJoint ? grammar_.subjectIn(part.begin, at).meaning : -1;
      if (first >= 0 && grammar_.continuesList(at + 1, part.end) &&
          grammar_.subjectIn(at + 1, part.end).meaning != first)
        return true;
    }
    return false;
  }

  /// "The first minute is all noise | and ums, cut it": only more of what is told
  bool isOnlyMore(int joint) const {
    const Words& words = grammar_.words();
    if (joint >= words.size() || !words[joint].is("and")) return false;
    const int begin = joint + 1;
    int end = begin;
    while (end < words.size() && words[end].kind != Word::Kind::Break && !grammar_.doesSomething(end)) ++end;
    return end < words.size() && words[end].kind == Word::Kind::Break && grammar_.continuesList(begin, end);
  }

  /// "The music under the ad is too loud", "the ad is followed by noise": "it" needn't be that part. "The ad
  /// is all noise" is about it.
  bool namesOther(const Clause::Named& part, int begin, int end) const {
    static const int master = meaning("master"), speakers = meaning("speakers");
    static const std::vector<int> pieces = meanings({"start", "end", "word"});
    const Words& words = grammar_.words();
    const auto isThing = [&](int from, int to) {
      const int thing = grammar_.subjectIn(from, to).meaning;
      return thing >= 0 && thing != master && thing != speakers;
    };
    for (int at = begin; at < part.begin; ++at)
      for (const int piece : pieces)
        if (grammar_.length(at, piece) > 0) return true;
    const bool isPredicate = part.end < end && isAny(words[part.end], {"is", "are", "was", "were"}) &&
                             std::none_of(
                                 words.begin() + part.end, words.begin() + end,
                                 [](const Word& word) { return isAny(word, {"by", "with"}); });
    return isThing(begin, part.begin) || (!isPredicate && isThing(part.end, end));
  }

  /// "“Use the code” is no longer valid", but not "“Use the code” is fine"
  std::optional<Target> judgedTextIn(int begin, int end) const {
    static const int being = meaning("being"), approving = meaning("approving");
    const Words& words = grammar_.words();
    if (begin + 2 >= end || words[begin].kind != Word::Kind::Quoted || grammar_.length(begin + 1, being) == 0)
      return std::nullopt;
    for (int at = begin + 1; at < end; ++at)
      if (grammar_.length(at, approving) > 0 || words[at].kind != Word::Kind::Plain) return std::nullopt;
    return Target{.kind = Target::Kind::Text, .text = words[begin].text, .isQuoted = true};
  }

  /// "The code has expired, cut that", "he said damn, cut it"
  Target toldIn(int begin, int end) const {
    static const int says = meaning("says");
    for (int verb = begin + 1; verb + 1 < end; ++verb)
      if (const int text = verb + grammar_.length(verb, says);
          text > verb && text < end && !grammar_.holdsUnsaid(text, end) &&
          !isAny(grammar_.words()[text], {"about", "of"}) && !isAny(grammar_.words()[text - 1], {"about"}))
        return {.kind = Target::Kind::Text, .text = grammar_.textOf(text, end)};
    return {.kind = Target::Kind::Text,
            .text = grammar_.textOf(begin, end),
            .isSentence = true,
            .isTopic = true,
            .isTold = true,
            .sentences = 0};
  }

  /// What "it" and "that" mean behind a remark that names no part of the recording.
  Subject subjectOfRemark(int begin, int end) const {
    const Subject elsewhere = {.speaker = grammar_.subjectIn(begin, end).speaker, .isElsewhere = true};
    static const int filling = meaning("filling"), often = meaning("often");
    const Words& words = grammar_.words();
    const auto has = [&](std::initializer_list<const char*> keys) {
      for (int at = begin; at < end; at += std::max(1, grammar_.length(at, filling)))
        if (grammar_.length(at, filling) < 2 &&  // "in the episode"
            std::ranges::any_of(keys, [&](const char* key) { return words[at].is(key); }))
          return true;
      return false;
    };
    static const int repeats = meaning("repeats");
    const Subject named = grammar_.subjectIn(begin, end);
    if (named.meaning == repeats && !named.words.isEmpty()) return named;  // "He says “and and you wait”"
    // "I say “basically” too often"
    for (int quoted = begin; quoted < end; ++quoted) {
      const bool isNamed =  // "I don't like the word patience"
          quoted > begin && words[quoted - 1].is("word") && grammar_.length(quoted, filling) == 0 &&
          named.meaning != repeats;
      if (words[quoted].kind != Word::Kind::Quoted && !isNamed) continue;
      // "Someone coughs after “patience”", "it crackles when Bob says “scale”"
      static const QStringList places = {"after",   "before", "behind", "at",    "near",   "around",
                                         "between", "in",     "on",     "until", "during", "under",
                                         "over",    "when",   "where",  "while"};
      if (std::any_of(words.begin() + begin, words.begin() + quoted,
                      [](const Word& word) { return places.contains(word.key); }))
        return elsewhere;
      Target text = {.kind = Target::Kind::Text, .text = words[quoted].text, .isQuoted = true};
      for (int at = begin; at < end; ++at) text.isEvery |= grammar_.length(at, often) > 0;
      return {.target = text};
    }
    // "He says you know way too often"
    static const int says = meaning("says");
    for (int verb = begin + 1; verb + 2 < end; ++verb) {
      if (grammar_.length(verb, says) != 1) continue;
      for (int at = verb + 2; at < end; ++at) {
        if (grammar_.length(at, often) == 0 && !words[at].is("way") && !words[at].is("far")) continue;
        if (grammar_.subjectIn(verb + 1, at).meaning >= 0) break;
        const QString text = grammar_.textOf(verb + 1, at);
        return {.target = Target{.kind = Target::Kind::Text, .text = text, .isEvery = true}};
      }
    }
    // "The p in patience pops" isn't about every p, nor about what is selected.
    for (int at = begin; at < end; ++at)  // but "in here"
      if (grammar_.limitsPlace(at) && grammar_.length(at, filling) < 2) return elsewhere;
    const bool isThere = has({"in", "at", "near", "around", "before", "after", "when", "where", "during",
                              "between", "on", "first", "last"});
    // "There's a swear word in there somewhere"
    static const int profanity = meaning("profanity");
    if (named.meaning == profanity && !isThere) return named;
    // "There's a long pause behind the question", "I stumble there"
    static const int single = meaning("single");
    for (int at = begin; at + 1 < end; ++at)
      if ((words[at].is("a") || words[at].is("an")) && grammar_.length(at + 1, single) > 0) return elsewhere;
    static const QStringList somewhere = {"there", "once", "twice"};
    if (end - begin > 1 && somewhere.contains(words[end - 1].key) && named.meaning != repeats)
      return elsewhere;
    const bool isHere = has({"this", "that", "here"});
    if (isHere && grammar_.hasSelection()) return {};
    static const std::vector<int> places = meanings({"passage", "start", "end"});
    for (int at = begin; at < end; ++at)  // "The middle part is too long", "the beginning is boring"
      if (isThere || (named.meaning < 0 &&
                      std::ranges::any_of(places, [&](int place) { return grammar_.length(at, place) > 0; })))
        return elsewhere;
    return named;
  }

  static bool isOtherEdit(const Reading& one, const Reading& other) {
    const auto isOfPauses = [](const Reading& reading) {  // "Cut the pauses down": shorter is enough
      return isTool(reading.steps[0], {"shorten_pauses", "delete_silences", "resize_pause", "insert_pause",
                                       "trim_edge_silence"});
    };
    const auto isOfPlayer = [](const Reading& reading) {
      return std::string_view(reading.steps[0].tool) == "go_to_words";
    };
    return !one.steps.isEmpty() && !other.steps.isEmpty() && !one.isRemark && !other.isRemark &&
           changesSomething(one) && changesSomething(other) && !isOfPlayer(one) && !isOfPlayer(other) &&
           !(isOfPauses(one) && isOfPauses(other)) &&
           std::string_view(one.steps[0].tool) != other.steps[0].tool;
  }

  /// Words without quotation marks may always be said.
  static bool restsOnText(const Reading& reading) {
    return std::ranges::any_of(reading.steps, [](const Step& step) {
      return std::ranges::any_of(step.places, [](const Step::Place& place) {
        const Target& target = place.target;
        return target.kind == Target::Kind::Text && !target.isQuoted && !target.isSentence &&
               !target.text.isEmpty();
      });
    });
  }

  /// Whether nothing is lost when it was meant otherwise: it looks, plays, or can be taken back at once.
  static bool isHarmless(const Reading& reading) {
    static const QStringList others = {QStringLiteral("detect_breaths"),
                                       QStringLiteral("go_to_words"),
                                       QStringLiteral("set_playback"),
                                       QStringLiteral("set_playback_speed"),
                                       QStringLiteral("set_player_volume"),
                                       QStringLiteral("switch_composition"),
                                       QStringLiteral("ask_for_feedback"),
                                       QStringLiteral("undo"),
                                       QStringLiteral("redo")};
    return !reading.question && std::ranges::all_of(reading.steps, [](const Step& step) {
      const QString tool = QString::fromLatin1(step.tool);
      return isReadOnlyTool(tool) || others.contains(tool);
    });
  }

  static bool changesSomething(const Reading& reading) {
    return reading.question || std::ranges::any_of(reading.steps, [](const Step& step) {
             return !isReadOnlyTool(QString::fromLatin1(step.tool)) &&
                    std::string_view(step.tool) != "detect_breaths";
           });
  }

  /// "Turn it up, then remove the ums, and cut the end": more than any request has.
  bool holdsOrders(int begin, int end) const {
    static const int joint = meaning("joint");
    constexpr int kMost = 2;
    int orders = 0;
    for (int at = begin; at < end; ++at)
      orders += (at == begin || grammar_.words()[at - 1].kind == Word::Kind::Break ||
                 grammar_.length(at - 1, joint) > 0) &&
                grammar_.doesSomething(at);
    return orders > kMost;
  }

  std::optional<std::pair<int, Part>> readExactly(int begin, int end, const Subject& subject,
                                                  bool isQuestion) {
    if (end - begin > kLongestClause || holdsOrders(begin, end) || moods_.holdsRemark(begin, end))
      return std::nullopt;
    static const int taking = meaning("taking");
    const std::vector<KnownRequest>& requests = knownRequests();  // A clause must know all patterns.
    Clause clause(grammar_, begin, end, subject);
    const bool isOfList = subject.verb >= 0 && grammar_.continuesList(begin, end);
    std::optional<std::pair<int, Part>> best;
    for (const KnownRequest& known : requests) {
      for (const Pattern& pattern : known.patterns) {
        const auto match = clause.match(pattern);
        if (!match || (best && best->first < match->cost + kClauseCost) || isGuess(*match)) continue;
        Reading reading = known.read(*match);
        if (!reading.fits || isAddress(begin, end, subject, *match, reading) ||
            isOfMore(begin, *match, reading))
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
        // "Why is the music so loud? Fix it"
        const bool asksWhy = isQuestion && reading.isRemark && grammar_.words()[begin].is("why");
        if (isQuestion && changesSomething(reading) && !reading.isAnswer)
          rememberQuestioned(
              {match->cost, reading.steps, match->verbAt, end, &known, match->text("Speaker")});
        if (asksWhy) {
          reading.steps.clear();
          reading.question.reset();
        } else if (isQuestion && changesSomething(reading) && !reading.isAnswer) {
          const auto look = reading.steps.size() == 1 && moods_.asksWhetherSo(begin, end)
                                ? lookAt(reading.steps[0])
                                : std::nullopt;
          if (!look) continue;
          reading = {.steps = {*look}};
        } else if (grammar_.isBlocked(begin, end, match->texts) || isDenied(*match, begin, end) ||
                   isOnlyTold(begin, end, subject, *match, reading, isQuestion)) {
          continue;
        }
        // "Prof wants it on the cover sheet" asks for no cover.
        const auto& statement = grammar_.statementAt(begin);
        reading.isRemark |= !reading.refusal.isEmpty() && statement &&
                            (statement->kind != Statement::Kind::Wish || moods_.isOfOthers(begin));
        // "Remove the ums and pauses" doesn't ask how many pauses there are.
        const bool isAside = isOfList && match->hasOwnVerb && !changesSomething(reading);
        const int cost = match->cost + kClauseCost + (isAside ? kAside : 0);
        if (best && best->first < cost) continue;
        // "There's a hum from the heater, remove that" is the hum, and not "the heater".
        // "Add music" can't be done, so nobody asks how loud it should be.
        const bool isClearer = best && best->first == cost &&
                               ((isOtherEdit(best->second.reading, reading) &&
                                 restsOnText(best->second.reading) && !restsOnText(reading)) ||
                                (best->second.reading.question && !reading.refusal.isEmpty()));
        if (best && best->first == cost && !isClearer) {
          if (!restsOnText(reading) && best->second.known != &known &&
              isOtherEdit(best->second.reading, reading))
            best->second.other = &known;
          continue;
        }
        const bool isOfPause = reading.isRemark && reading.subject.pause;  // "It" isn't every pause.
        reading.subject.verb = isOfPause ? -1 : match->verb;
        const bool isOfWords = reading.isRemark && reading.subject.target;  // "There's an um before “hello”"
        if (reading.subject.meaning < 0 && !reading.subject.pause && !isOfWords) {
          const Subject named = grammar_.subjectIn(begin, end);
          reading.subject.meaning = named.meaning;
          reading.subject.words = named.words;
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

  /// Whether the words only look like that request, and tell something.
  bool isOnlyTold(int begin, int end, const Subject& subject, const Match& match, const Reading& reading,
                  bool isQuestion) const {
    static const int telling = meaning("telling"), whereSaid = meaning("where said"),
                     thisIs = meaning("this is");
    const auto& statement = grammar_.statementAt(begin);
    const bool isTold = statement && statement->kind == Statement::Kind::Told;  // "She will kill me"
    const bool isOwned =  // "I have a version without the ad already"
        statement && statement->kind == Statement::Kind::State && !reading.steps.isEmpty() &&
        isAny(grammar_.words()[statement->verb], {"have", "has", "had", "got"}) &&
        makesVersion(reading.steps[0]);
    const bool changes = changesSomething(reading);
    // "..., that's the ad" asks for nothing.
    if (!reading.refusal.isEmpty() && (isTold || (subject.isDone && grammar_.length(begin, thisIs) > 0)))
      return true;
    // "Mute the music, it's nice though"
    if (subject.hasEdited && statement && reading.isRemark && !changes) return true;
    if (changes && !reading.isRemark && !reading.isCorrection &&
        (isTold || isOwned || match.states || (match.verbAt > begin && grammar_.tellsOfDoing(match.verbAt)) ||
         moods_.isWithoutIt(match.verbAt, end) || grammar_.isJudged(std::max(begin, match.verbAt), end)))
      return true;
    if (!subject.isCopied && namesOne(begin, end) && isOfAll(reading)) return true;
    if (const Slot* const highlight = match.slot("highlight"); highlight && isInOther(highlight->begin))
      return true;
    if (changes && (tellsWhen(begin, match) || tellsWhy(match))) return true;
    // "Cut “a long winter” and say “in Porto”", "..., spoken by Ann" look for nothing.
    if (subject.hasEdited && isAny(grammar_.words()[begin], {"say", "spoken"}) && !isQuestion && !changes)
      return true;
    // "We say um too often" wants to know nothing.
    const bool isTelling = grammar_.length(begin, telling) > 0 && grammar_.length(begin, whereSaid) == 0;
    return isTelling && !isQuestion && !changes && !reading.isRemark && reading.refusal.isEmpty() &&
           !reading.steps.isEmpty();
  }

  /// "Cut the ad from | the teaser": it is there, and not to be made.
  bool isInOther(int at) const {
    const Words& words = grammar_.words();
    return at > 1 && isAny(words[at - 1], {"the", "my", "our"}) && isAny(words[at - 2], {"in", "from", "of"});
  }

  /// "When I upload it, ..."
  bool tellsWhen(int begin, const Match& match) const {
    const Words& words = grammar_.words();
    if (begin + 1 >= words.size() || !isAny(words[begin], {"when", "whenever", "once"})) return false;
    const auto& statement = grammar_.statementAt(begin + 1);
    return statement && match.verbAt <= statement->verb;
  }

  /// "Remove the first three seconds, there's just noise": they go, and not only the noise in them.
  bool tellsWhy(const Match& match) const {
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

  /// "Did I cut the ums?", "is Bob too quiet?": what shows whether the edit was done, or is needed.
  static std::optional<Step> lookAt(const Step& edit) {
    const std::string_view tool = edit.tool;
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

  /// "Ums? No."
  static bool isDenied(const Match& match, int begin, int end) {
    static const int ban = meaning("ban");
    return std::ranges::any_of(match.slots, [&](const auto& slot) {
      return slot.second.meaning == ban && slot.second.begin > begin && slot.second.end == end;
    });
  }

  /// "There's an um there, remove it" isn't about all of them.
  bool namesOne(int begin, int end) const {
    static const int single = meaning("single"), profanity = meaning("profanity");
    const Words& words = grammar_.words();
    for (int at = begin; at < end; ++at) {
      const bool isLast = at + 1 == end || words[at + 1].kind == Word::Kind::Break;
      if (words[at].is("there") && isLast && at > begin && !words[at - 1].is("in") && !words[at - 1].is("of"))
        return true;
      const bool isAny =
          at > begin && (words[at - 1].is("if") || words[at - 1].is("when") || words[at - 1].is("whenever"));
      // Whoever finds a swear word wants none.
      if (!isAny && (words[at].is("a") || words[at].is("an")) && at + 1 < end &&
          grammar_.length(at + 1, single) > 0 && grammar_.length(at + 1, profanity) == 0)
        return true;
    }
    return false;
  }
  /// "Fix only that one"
  bool meansOne() const {
    const Words& words = grammar_.words();
    for (int at = 0; at + 2 < words.size(); ++at)
      if (isAny(words[at], {"only", "just"}) && isAny(words[at + 1], {"this", "that"}) &&
          words[at + 2].is("one"))
        return true;
    return false;
  }
  static bool isOfAll(const Reading& reading) {
    static const QStringList tools = {QStringLiteral("delete_fillers"),
                                      QStringLiteral("delete_profanity"),
                                      QStringLiteral("delete_silences"),
                                      QStringLiteral("shorten_pauses"),
                                      QStringLiteral("treat_breaths"),
                                      QStringLiteral("remove_adjacent_repeats"),
                                      QStringLiteral("set_breath_reduction"),
                                      QStringLiteral("set_plosive_repair"),
                                      QStringLiteral("set_background_noise_level")};
    return std::ranges::any_of(reading.steps, [&](const Step& step) {
      return tools.contains(QLatin1String(step.tool)) &&
             (step.places.isEmpty() || step.places[0].target.kind == Target::Kind::Everything);
    });
  }

  /// "Remove the ums and Bob", "cut the ums, Ann's too": not only the ums of that one.
  bool isOfMore(int begin, const Match& match, const Reading& reading) const {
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

  /// "Cut it out, Bob" is said to him. In "remove Ann, Bob" both are meant.
  bool isAddress(int begin, int end, const Subject& subject, const Match& match,
                 const Reading& reading) const {
    if (reading.steps.isEmpty() || std::string_view(reading.steps[0].tool) != "delete_speaker") return false;
    static const int master = meaning("master"), speakers = meaning("speakers"), ban = meaning("ban");
    if (match.verb == ban && subject.isOfLastTurn) return true;  // "No, I need him"
    const Slot* const speaker = match.slot("Speaker");           // "Ann breathes like a diver, cut hers down"
    if (speaker && speaker->isPossessive && subject.hasThing()) return true;
    // "Remove the ums from Ann and Bob" is about his ums.
    if (!match.hasOwnVerb && subject.hasThing() && !subject.speaker.isEmpty()) return true;
    const int thing = grammar_.subjectIn(begin, end).meaning;  // "Remove the noises that are Bob's"
    if (thing >= 0 && thing != master && thing != speakers) return true;
    if (match.has("all_of")) return false;
    if (!match.hasOwnVerb && (subject.speaker.isEmpty() || subject.isOfLastTurn)) return true;
    for (int at = begin + 1; at < end; ++at)
      if (grammar_.words()[at - 1].kind == Word::Kind::Break && grammar_.namesSpeaker(at)) return true;
    return false;
  }

  /// Any word at all could be the object of a verb that stands in another clause, but hardly several that are
  /// said so.
  static bool isGuess(const Match& match) {
    return !match.hasOwnVerb && std::ranges::any_of(match.slots, [](const auto& slot) {
      const Target& target = slot.second.target;
      return target.kind == Target::Kind::Text && !target.isQuoted && !target.isTopic &&
             target.near.isEmpty() && !target.text.isEmpty() && target.text.count(u' ') < 2;
    });
  }

  /// "Don't delete them yet", "no need to cut the ums": it asks for nothing, and excepts nothing.
  bool sparesAt(int begin, int end) const {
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

  bool beginsWithVerb(int at, int end) const {
    static const int courtesy = meaning("courtesy");
    static const std::vector<int> verbs = meanings({"set", "insert", "play", "keep", "resize", "go"});
    while (at < end && grammar_.length(at, courtesy) > 0) at += grammar_.length(at, courtesy);
    return at >= end || grammar_.doesSomething(at) || isAny(grammar_.words()[at], {"just", "only"}) ||
           std::ranges::any_of(verbs, [&](int verb) { return grammar_.length(at, verb) > 0; });
  }
  /// "It would be wrong to set Ann | and Bob to 0": nothing was asked for Ann, and so nothing is for Bob.
  bool isHalfOfPair(int begin, const Subject& subject) const {
    const int joint = begin - 1;
    if (joint <= 0 || !isAny(grammar_.words()[joint], {"and", "or"}) || !grammar_.namesSpeaker(begin))
      return false;
    const auto persons = grammar_.personsIn(0, joint);
    return !persons.empty() && persons.back().end == joint && !subject.isDone && !grammar_.statementAt(begin);
  }

  /// "You're useless"
  bool judgesMe(int begin, int end) const {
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

  /// Nothing but courtesies
  Refusal greeting() const {
    const auto has = [&](const char* key) {
      return std::ranges::any_of(grammar_.words(), [&](const Word& word) { return word.is(key); });
    };
    if (has("thanks") || has("thank") || has("thx") || has("cheers"))
      return {QStringLiteral("You're welcome."), {}};
    if (has("bye") || has("goodbye") || has("ciao") || has("see")) return {QStringLiteral("Goodbye!"), {}};
    if (has("hello") || has("hi") || has("hey") || has("morning") || has("evening") || has("afternoon"))
      return {
          QStringLiteral("Hello! What shall I do? Try \"Remove filler words\" or \"Shorten long pauses\"."),
          {}};
    return nothingChanged();
  }

  /// "The breaths, can you lower them?", "the uhs, please delete", but not "the breaths, and Ann a bit up"
  bool isTakenUp(const Part& topic) const {
    static const int courtesy = meaning("courtesy");
    const Words& words = grammar_.words();
    int next = topic.end;
    const auto idle = [&](int at) {
      return words[at].kind == Word::Kind::Break ? 1 : grammar_.length(at, courtesy);
    };
    while (next < words.size() && idle(next) > 0) next += idle(next);
    int end = int(words.size());
    while (end > next && words[end - 1].kind == Word::Kind::Break) --end;
    const bool isOnlyVerb = next < end && grammar_.doingLength(next) == end - next;
    return isOnlyVerb || std::any_of(words.begin() + next, words.end(), [](const Word& word) {
             return isAny(word,
                          {"it", "that", "this", "them", "those", "these", "him", "her", "he", "she", "they",
                           "both", "one", "it's", "he's", "she's", "that's", "they're", "there"});
           });
  }

  Understanding combine(const std::vector<Part>& parts) const {
    if (parts.empty()) return greeting();
    const bool isLimited =
        std::ranges::any_of(parts, [](const Part& part) { return part.limit.has_value(); });
    static const int excepting = meaning("excepting");
    bool isSpared = isLimited;  // "... but leave the you knows, that's how he talks"
    for (int at = 0; at < grammar_.words().size(); ++at) isSpared |= grammar_.length(at, excepting) > 0;
    const bool areHarmless =
        std::ranges::all_of(parts, [](const Part& part) { return isHarmless(part.reading); });
    if (!areHarmless && std::ranges::any_of(parts, [&](const Part& part) {
          return part.isTalk && !moods_.isStory(part.begin, part.end, isSpared);
        }))
      return Refusal{};
    // "The ad, the slip, the um: all that has to go": "that" would be only the last one.
    if (std::ranges::count_if(parts, &Part::isTopic) > 1 ||
        std::ranges::any_of(parts, [&](const Part& part) { return part.isTopic && !isTakenUp(part); }))
      return Refusal{};
    const bool isMoreThanRemarks =
        std::ranges::any_of(parts, [](const Part& part) { return !part.reading.isRemark; });
    const bool isClear =
        std::ranges::any_of(parts, [](const Part& part) { return !part.reading.steps.isEmpty(); });
    // "Bob is too loud, but that's ok"
    const bool isAccepted = !isMoreThanRemarks && isClear && !parts.back().isBackground &&
                            parts.back().reading.steps.isEmpty() && !parts.back().reading.question;
    if (isAccepted) return nothingChanged();
    Plan plan;
    QList<Target> spared;
    const Part* before = nullptr;
    for (const Part& part : parts) {
      const Reading& reading = part.reading;
      int start = part.begin;
      while (start > 0 && grammar_.words()[start - 1].kind != Word::Kind::Break) --start;
      static const int wishing = meaning("wishing"), joint = meaning("joint");
      start += grammar_.length(start, joint);
      const bool isValue =  // "Minus 23 LUFS", "needs to be -16"
          numberAt(grammar_.words(), start) || grammar_.length(start, wishing) > 0 ||
          isAny(grammar_.words()[start], {"minus", "at", "to", "for"});
      if (!reading.steps.isEmpty() && (grammar_.statementAt(start) || isValue) &&
          tellsOfLoudness(reading.steps[0], plan.steps)) {
        plan.steps.last().arguments = {{"target_lufs", *lufsIn(reading.steps[0])}};
        continue;
      }
      if (tellsOfState(start, part, plan.steps)) continue;
      const bool isIdle = isMoreThanRemarks || ((isClear || isLimited) && reading.question);
      if (reading.isRemark && isIdle && !standsAlone(part, parts)) continue;
      if (part.other != nullptr)
        return choice({part.known, part.other}, "That can mean two things. Which one?");
      if (!reading.refusal.isEmpty()) return Refusal{reading.refusal, {}};
      if (reading.speaks) plan.steps.last().beHeard(reading.subject.speaker);
      if (reading.question) return embedded(*reading.question, part);
      if (reading.sparedPart) spared << *reading.sparedPart;
      if (before == nullptr && parts.front().isBackground && isDeputy(part)) return Refusal{};
      if (!hasVerb(part) && isOtherPlace(reading, plan.steps)) return Refusal{};
      if (reading.isOnCopy) {
        if (std::ranges::none_of(plan.steps, makesVersion)) plan.steps.prepend(reading.steps[0]);
        continue;
      }
      if (keepsOfCut(part, reading, plan.steps)) return Refusal{};
      for (const Step& step : reading.steps) {
        if (tellsHow(step, plan.steps)) {
          plan.steps.last() = step;
        } else if (describesCopy(part, step, plan.steps)) {
          plan.steps.last().tool = step.tool;
        } else if (tellsWhere(step, plan.steps) || startsThere(step, plan.steps) ||
                   putsBack(step, plan.steps) || tellsWhatStays(step, plan.steps)) {
          plan.steps.last() = step;
        } else if (isNarrower(part) && before != nullptr) {
          if (!narrows(step, plan.steps)) return Refusal{};
          plan.steps.last() = step;
        } else if (isOtherThanSaid(part, step, plan.steps) || limitsStep(part, step, plan.steps)) {
          return Refusal{};
        } else if (Step* const same = sameLevelIn(plan.steps, step)) {
          if (hasAny(grammar_.words().mid(part.begin, part.end - part.begin), "more another extra further"))
            same->change += step.change;
          else if (same->change != step.change)
            return Refusal{};
        } else if (namesNew(step, plan.steps)) {
          plan.steps.last().arguments["name"] = step.arguments["name"];
        } else if (tellsOfExport(step, plan.steps) || setsMoreEffects(step, plan.steps)) {
          plan.steps.last().arguments.update(step.arguments);
        } else if (isBesideCut(step, plan.steps)) {
          plan.steps.insert(plan.steps.size() - 1, step);
        } else if (!repeats(plan.steps, step) && !isSaidAgain(part, before, step, plan.steps)) {
          plan.steps << step;
        }
      }
      before = &part;
    }
    if (plan.steps.isEmpty() && !isLimited &&
        std::ranges::all_of(parts, [](const Part& part) { return part.isBackground; }))
      return Refusal{};
    if (plan.steps.isEmpty()) return greeting();
    if (contradictsItself(plan.steps)) return Refusal{};
    for (Step& step : plan.steps) {
      if (!step.isForOthers) continue;
      step.spared = namedSpeakers();
      if (step.spared.isEmpty())
        return Question{QStringLiteral("Who should stay as loud as now?"),
                        {},
                        QStringLiteral("leave %1 alone, ").arg(kBlank) + request_};
    }
    for (const Part& part : parts)
      if (part.limit && !part.limit->permits(plan.steps))
        return Refusal{
            QStringLiteral("I can't do that and leave alone what shall stay, so I changed nothing."), {}};
    if (!spares(plan.steps, spared))
      return Refusal{QStringLiteral("I can't leave that out, so I changed nothing."), {}};
    if ((meansOne() && isOfAll({.steps = plan.steps})) || overlooksText(parts, plan.steps)) return Refusal{};
    if (auto question = askWhatItIs(plan)) return *question;
    return plan;
  }

  /// "Mute Speaker 3 | and Bob is too loud"
  bool isJoined(const Part& part) const {
    const Words& words = grammar_.words();
    int before = part.begin - 1;
    while (before > 0 && words[before].kind == Word::Kind::Break) --before;
    return (before > 0 && words[before].is("and")) || (part.end < words.size() && words[part.end].is("and"));
  }
  /// "Bob is too loud and Ann too quiet, even them out"
  static bool answers(const Reading& request, const Reading& complaint) {
    return std::ranges::any_of(request.steps, [&](const Step& step) {
      const char* const thing = thingOf(step);
      const bool isOfThing = thing && complaint.subject.meaning >= 0 &&
                             Lexicon::instance().name(complaint.subject.meaning) == thing;
      return isOfThing || isTool(step, {"set_auto_level", "correct_loudness", "set_master_gain"}) ||
             std::ranges::any_of(complaint.steps, [&](const Step& other) {
               return std::string_view(other.tool) == step.tool && other.speaker == step.speaker;
             });
    });
  }

  /// "It's too quiet, and remove the ums", "Speaker 3 is too loud, and his name is Tim": nothing else that is
  /// asked for answers the complaint.
  bool standsAlone(const Part& complaint, const std::vector<Part>& parts) const {
    const auto onlyAsksFor = [&](std::initializer_list<std::string_view> tools) {
      return std::ranges::all_of(parts, [&](const Part& part) {
        const Reading& reading = part.reading;
        if (part.limit) return false;
        if (reading.isRemark)
          return part.isBackground || !reading.steps.isEmpty() || reading.question;  // not "but that's ok"
        return !reading.steps.isEmpty() &&
               std::ranges::all_of(reading.steps, [&](const Step& step) { return isTool(step, tools); });
      });
    };
    const Reading& reading = complaint.reading;
    if (complaint.isBackground || !changesSomething(reading)) return false;
    if (!reading.question && onlyAsksFor({"rename_speaker", "set_speaker"})) return true;
    if (isJoined(complaint) && std::ranges::none_of(parts, [&](const Part& part) {
          return part.limit || (!part.reading.isRemark && answers(part.reading, reading));
        }))
      return true;
    const bool isOfLoudness = reading.question
                                  ? complainsOfLoudness(complaint.begin, complaint.end)
                                  : std::ranges::all_of(reading.steps, [](const Step& step) {
                                      return step.level == Level::Master || step.level == Level::Speaker;
                                    });
    return isOfLoudness && onlyAsksFor({"rename_speaker", "set_speaker", "delete_fillers", "delete_profanity",
                                        "shorten_pauses", "remove_adjacent_repeats"});
  }

  /// "Ann and Bob louder, | Bob a bit more": levels are looked up before any of them changes.
  static Step* sameLevelIn(QList<Step>& steps, const Step& step) {
    const auto same = std::ranges::find_if(steps, [&](const Step& other) {
      return step.level != Level::None && other.level == step.level && other.speaker == step.speaker &&
             other.isForOthers == step.isForOthers && other.isForEachSpeaker == step.isForEachSpeaker &&
             other.change * step.change > 0;
    });
    return same == steps.end() ? nullptr : &*same;
  }

  /// "I can't stand "you know" and "basically", take them out": a remark quotes what no step is about.
  bool overlooksText(const std::vector<Part>& parts, const QList<Step>& steps) const {
    if (!changesSomething({.steps = steps})) return false;
    return std::ranges::any_of(parts, [&](const Part& part) {
      const auto begin = grammar_.words().begin();
      return part.isBackground && !part.limit &&
             std::any_of(begin + part.begin, begin + part.end, [&](const Word& word) {
               return word.kind == Word::Kind::Quoted &&
                      std::ranges::none_of(steps, [&](const Step& step) { return isAbout(step, word.text); });
             });
    });
  }
  static bool isAbout(const Step& step, const QString& text) {
    const auto holds = [plain = plainText(text)](const QString& other) {
      return plainText(other).contains(plain);
    };
    return holds(QString::fromStdString(step.arguments.dump())) || std::ranges::any_of(step.anyOf, holds) ||
           std::ranges::any_of(step.spoken, holds) ||
           std::ranges::any_of(step.places,
                               [&](const Step::Place& place) { return names(place.target, text); });
  }
  static bool names(const Target& target, const QString& text) {
    const auto isThere = [&](const Target& part) { return names(part, text); };
    return plainText(target.text).contains(plainText(text)) || std::ranges::any_of(target.ends, isThere) ||
           std::ranges::any_of(target.near, isThere);
  }

  /// Whether an edit makes something louder (1) or quieter (-1); 0 for neither.
  static int wayOf(const Step& step) {
    if (step.change != 0) return step.change > 0 ? 1 : -1;
    const QString action = step.arguments.value("action", QString());
    if (action == u"increase_volume") return 1;
    const bool isLess = action == u"reduce" || action == u"remove" ||
                        isTool(step, {"set_breath_reduction"}) ||
                        step.arguments.value("gain_db", 0.0) <= kLowestLevel;
    return isLess ? -1 : 0;
  }

  /// "Remove the noise and make it louder", "this is Bob and Ann"
  static bool contradictsItself(const QList<Step>& steps) {
    const auto contradicts = [](const Step& one, const Step& other) {
      if (isTool(one, {"set_speaker"}))
        return isTool(other, {"set_speaker"}) && other.places == one.places && other.speaker != one.speaker &&
               !one.isForEachTurn;
      // "Replace starter with loaf and loaf with starter" would change them back.
      if (one.arguments.contains("replacement_text") && !one.spoken.isEmpty())
        return &one != &other && other.spoken.contains(one.arguments["replacement_text"].get<QString>());
      if (isTool(one, {"change_speed"}))  // "Speed up the ad, nobody wants to hear that"
        return std::string_view(other.tool).starts_with("delete_") && !other.places.isEmpty() &&
               !one.places.isEmpty() && other.places[0].target == one.places[0].target;
      const char* const thing = thingOf(one);
      const bool isOtherLevel =  // "Exciter up and sublift down"
          one.level != Level::None && other.level != Level::None && one.level != other.level;
      const bool isSame =
          thing ? thing == thingOf(other) : std::string_view(one.tool) == other.tool && !isOtherLevel;
      return isSame && one.speaker == other.speaker && one.isForOthers == other.isForOthers &&
             wayOf(one) * wayOf(other) < 0;
    };
    return std::ranges::any_of(steps, [&](const Step& one) {
      return std::ranges::any_of(steps, [&](const Step& other) { return contradicts(one, other); });
    });
  }

  /// Whom "everyone else" leaves out
  QStringList namedSpeakers() const {
    QStringList names;
    for (const Grammar::Person& person : grammar_.personsIn(0, int(grammar_.words().size())))
      names << person.name;
    if (names.isEmpty() && !before_.speaker.isEmpty() && !before_.isOneOfSeveral) names << before_.speaker;
    return names;
  }

  /// "My question can go, but the answer stays"
  static bool spares(QList<Step>& steps, const QList<Target>& spared) {
    bool isSpared = spared.isEmpty();
    for (Step& step : steps) {
      const bool isCut = std::string_view(step.tool).starts_with("delete_") && step.places.size() == 1 &&
                         step.places[0].target.kind == Target::Kind::Text;
      if (isCut) step.places[0].target.spared << spared;
      isSpared |= isCut;
    }
    return isSpared;
  }

  /// "My boss wants it on the web, can you do that": what is to be done stands in a remark.
  bool isDeputy(const Part& part) const {
    const QList<Step>& steps = part.reading.steps;
    return steps.size() == 1 && std::string_view(steps[0].tool) == "accept_pending" &&
           std::any_of(grammar_.words().begin() + part.begin, grammar_.words().begin() + part.end,
                       [](const Word& word) { return word.is("do"); });
  }

  /// An edit that a question is about
  struct Questioned {
    int cost;
    QList<Step> steps;
    int verb;  ///< Where what is to be done begins in the request, as far as it tells,
    int end;   ///< and where it ends.
    const KnownRequest* known;
    QString speaker;
  };

  void rememberQuestioned(Questioned questioned) {
    if (!questioned_ || questioned.cost < questioned_->cost) questioned_ = std::move(questioned);
  }

  /// What to say to have just that done: "Cut the first sentence" for "should I cut the first sentence?"
  QString orderOf(const Questioned& questioned) const {
    QStringList orders = {QString::fromLatin1(questioned.known->example)};
    if (!questioned.speaker.isEmpty())
      orders.first().replace(QStringLiteral("Speaker 1"), questioned.speaker);
    if (questioned.verb >= 0) orders.prepend(grammar_.textOf(questioned.verb, questioned.end));
    for (QString& order : orders) {
      order[0] = order[0].toUpper();
      const Understanding understanding = Understander(order, recording_).read();
      const Plan* const plan = std::get_if<Plan>(&understanding);
      if (plan && std::ranges::equal(plan->steps, questioned.steps, isSame)) return order;
    }
    return {};
  }

  /// "Remove the quiet part": it isn't every pause.
  std::optional<Question> askWhichPause() const {
    const Words& words = grammar_.words();
    for (int at = 0; at < words.size(); ++at) {
      const int length = pauseAt(at);
      if (length == 0) continue;
      const auto with = [&](const QString& place) {
        return request_.left(words[at].begin) + QStringLiteral("the pause after ") + place +
               request_.mid(words[at + length - 1].end);
      };
      const Understanding understanding = Understander(with(QStringLiteral("\"hello\"")), recording_).read();
      if (std::holds_alternative<Plan>(understanding))
        return Question{
            QStringLiteral("Which pause do you mean? Type the words before it."), {}, with(kBlank)};
    }
    return std::nullopt;
  }

  /// "Normalise it", where something is selected
  std::optional<Question> askWhatItIs(const Plan& plan) const {
    constexpr qsizetype kLongest = 4;  ///< in words; longer requests tell what they mean
    static const QStringList ofAll = {QStringLiteral("duplicate_composition"),
                                      QStringLiteral("apply_velmor_auto"), QStringLiteral("set_master_gain"),
                                      QStringLiteral("set_background_noise_level")},
                             pronouns = {QStringLiteral("it"), QStringLiteral("that"),
                                         QStringLiteral("these"), QStringLiteral("those")};
    const Words& words = grammar_.words();
    const auto pronoun =
        std::ranges::find_if(words, [&](const Word& word) { return pronouns.contains(word.key); });
    if (!grammar_.hasSelection() || plan.steps.size() != 1 || words.size() > kLongest ||
        pronoun == words.end() || !ofAll.contains(QLatin1String(plan.steps[0].tool)))
      return std::nullopt;
    const auto with = [&](const char* object) {
      return request_.left(pronoun->begin) + QLatin1String(object) + request_.mid(pronoun->end);
    };
    return Question{QStringLiteral("What do you mean?"),
                    {{QStringLiteral("The whole recording"),
                      with(std::string_view(plan.steps[0].tool) == "duplicate_composition" ? "this version"
                                                                                           : "everything")},
                     {QStringLiteral("The selected words"), with("this part")}},
                    {}};
  }

  /// Known requests to choose from, as they stand.
  static Question choice(const std::vector<const KnownRequest*>& requests, const char* prompt) {
    Question question = {QString::fromLatin1(prompt), {}, {}, true};
    for (const KnownRequest* const known : requests)
      question.options.append({QString::fromLatin1(known->example), QString::fromLatin1(known->example)});
    return question;
  }

  static bool makesVersion(const Step& step) {
    const std::string_view tool = step.tool;
    return tool == "create_composition" || tool == "duplicate_composition";
  }

  /// "A new version, and call it Summer"
  static bool namesNew(const Step& step, const QList<Step>& before) {
    return std::string_view(step.tool) == "rename_composition" && !before.isEmpty() &&
           makesVersion(before.last());
  }

  /// "Export it for my producer, she wants a WAV" is one export.
  static bool tellsOfExport(const Step& step, const QList<Step>& before) {
    const auto isExport = [](const Step& step) { return std::string_view(step.tool) == "open_export"; };
    return isExport(step) && !before.isEmpty() && isExport(before.last()) && step.places.isEmpty() &&
           std::ranges::none_of(step.arguments.items(), [&](const auto& argument) {
             return before.last().arguments.contains(argument.key());
           });
  }

  /// "Exciter 0.4, sublift 0.2" is one edit.
  static bool setsMoreEffects(const Step& step, const QList<Step>& before) {
    const auto isOfEffects = [](const Step& step) {
      return std::string_view(step.tool) == "set_velmor" && step.level == Level::None &&
             !step.arguments.contains("reset");
    };
    return isOfEffects(step) && !before.isEmpty() && isOfEffects(before.last());
  }

  /// The loudness that a step is to reach
  static std::optional<double> lufsIn(const Step& step) {
    if (step.arguments.contains("target_lufs")) return step.arguments["target_lufs"].get<double>();
    const QString loudness = step.arguments.value("loudness", QString());  // of an export: "-16 LUFS"
    return loudness.isEmpty() ? std::nullopt : std::optional(loudness.section(u' ', 0, 0).toDouble());
  }
  /// "How loud is it? We have to deliver at -16 LUFS"
  static bool tellsOfLoudness(const Step& step, const QList<Step>& before) {
    return !before.isEmpty() && std::string_view(before.last().tool) == "measure_loudness" && lufsIn(step);
  }

  /// "Is it in mono? It should be", but not "is Bob too quiet? He should be louder"
  bool tellsOfState(int start, const Part& part, const QList<Step>& before) const {
    static const int wishing = meaning("wishing");
    const QList<Step>& steps = part.reading.steps;
    if (before.isEmpty() || std::string_view(before.last().tool) != "get_editor_state" || steps.size() != 1 ||
        !std::string_view(steps[0].tool).starts_with("set_") || steps[0].change != 0)
      return false;
    const Words& words = grammar_.words();
    const int wish = start + int(grammar_.statementAt(start).has_value());
    const int state = wish + grammar_.length(wish, wishing);
    return state > wish && state < part.end && (words[state].is("be") || words[state].is("to"));
  }

  /// "Another version called Summer, a copy of this one" is one version.
  bool describesCopy(const Part& part, const Step& step, const QList<Step>& before) const {
    const Word& first = grammar_.words()[part.begin];
    return !before.isEmpty() && std::string_view(step.tool) == "duplicate_composition" &&
           std::string_view(before.last().tool) == "create_composition" && !step.arguments.contains("name") &&
           (first.is("a") || first.is("as"));
  }

  /// "Tighten the pauses, anything over a second should be half a second": what would have been taken for
  /// granted is told.
  static bool tellsHow(const Step& step, const QList<Step>& before) {
    return !before.isEmpty() && isTool(step, {"shorten_pauses"}) &&
           isTool(before.last(), {"shorten_pauses"}) && !before.last().remark.isEmpty() &&
           step.remark.isEmpty() && before.last().places == step.places;
  }

  /// "Cut the sponsor, from “Before” to “checkout”" is one cut.
  static bool tellsWhere(const Step& step, const QList<Step>& before) {
    const auto isCut = [](const Step& cut) {
      return std::string_view(cut.tool).starts_with("delete_") && cut.places.size() == 1;
    };
    if (before.isEmpty() || !isCut(before.last()) || !isCut(step)) return false;
    const Target& described = before.last().places[0].target;
    return (described.isTopic || described.isTurn) && step.places[0].target.kind == Target::Kind::Between;
  }

  /// "Delete the ad, all but the code": only of the ad, and not of everything
  bool keepsOfCut(const Part& part, const Reading& reading, const QList<Step>& before) const {
    const auto isCut = [](const Step& step) {
      return std::string_view(step.tool).starts_with("delete_") && step.places.size() == 1;
    };
    return !reading.steps.isEmpty() && std::string_view(reading.steps[0].tool) == "keep_only" &&
           !reading.steps[0].speaker && !before.isEmpty() && isCut(before.last()) && part.begin > 0 &&
           !isAny(grammar_.words()[part.begin - 1], {"and", "then"});
  }

  /// "Delete all fillers, well, maybe only the uhs", "..., only Ann's"
  static bool narrows(const Step& step, const QList<Step>& steps) {
    const auto wordsOf = [](const Step& step) {
      const bool areAll = step.anyOf.isEmpty() && !step.arguments.contains("words");
      return areAll ? kFillers : step.anyOf + step.arguments.value("words", QStringList());
    };
    const bool isOfFillers = isTool(step, {"delete_fillers"}) || !step.anyOf.isEmpty();
    if (steps.isEmpty() || !isTool(steps.last(), {"delete_fillers"}) || !isOfFillers) return false;
    const QStringList all = wordsOf(steps.last());
    return std::ranges::all_of(wordsOf(step), [&](const QString& word) { return all.contains(word); });
  }
  /// "Delete the first sentence, | but only the um in it"
  bool isNarrower(const Part& part) const {
    const Words& words = grammar_.words();
    const int first = part.begin + int(words[part.begin].is("but"));
    return !hasVerb(part) && first > 0 &&
           (isAny(words[first], {"only", "just"}) || isAny(words[first - 1], {"only", "just"}) ||
            (words[part.end - 1].is("only") && words[first - 1].kind == Word::Kind::Break));
  }
  bool hasVerb(const Part& part) const {
    return part.verbAt >= 0 && !isAny(grammar_.words()[part.verbAt], {"only", "just", "same", "the", "but"});
  }
  /// "... and the same for the last", "... and that one too": what it goes on with is something else, or
  /// done already.
  bool isOtherThanSaid(const Part& part, const Step& step, const QList<Step>& before) const {
    if (before.isEmpty() || hasVerb(part)) return false;
    const Words words = grammar_.words().mid(part.begin, part.end - part.begin);
    return (hasAny(words, "same") && std::string_view(step.tool) != before.last().tool) ||
           (repeats(before, step) && (hasAny(words, "one other") || isTooAt(part.end)));
  }
  /// "Export it, | and leave Bob out of it", "shorten the pauses, but | by half at most"
  bool limitsStep(const Part& part, const Step& step, const QList<Step>& before) const {
    const Words& words = grammar_.words();
    if (before.isEmpty() || part.begin == 0) return false;
    const bool isOfFile =
        std::string_view(before.last().tool) == "open_export" && words[part.begin].is("leave");
    return isOfFile || (words[part.begin - 1].is("but") && !hasVerb(part) && !step.speaker &&
                        std::string_view(step.tool) == before.last().tool && !step.arguments.empty());
  }
  bool isTooAt(int at) const {
    return at < grammar_.words().size() && isAny(grammar_.words()[at], {"too", "also", "as"});
  }

  /// "Cut the last sentence and the pause before it": that pause first, while the sentence is there.
  static bool isBesideCut(const Step& step, const QList<Step>& before) {
    return isTool(step, {"resize_pause"}) && !before.isEmpty() &&
           std::string_view(before.last().tool).starts_with("delete_") && before.last().places.size() == 1 &&
           before.last().places[0].target == step.places[0].target;
  }

  /// "Cut the ad and paste it at the end"
  static bool putsBack(const Step& step, const QList<Step>& before) {
    return isTool(step, {"move_between"}) && !before.isEmpty() &&
           isTool(before.last(), {"delete_between", "delete_sentences"}) &&
           before.last().places.size() == 1 && before.last().places[0].target == step.places[0].target;
  }

  /// "Remove the ums in the ad | and the last sentence": they go there, too, and not that sentence.
  static bool isOtherPlace(const Reading& reading, const QList<Step>& before) {
    const auto hasPlace = [](const Step& step, const char* argument) {
      return step.places.size() == 1 && std::string_view(step.places[0].argument).starts_with(argument);
    };
    return !reading.steps.isEmpty() && !before.isEmpty() && hasPlace(before.last(), "within") &&
           isTool(reading.steps[0], {"delete_between", "delete_sentences"}) &&
           hasPlace(reading.steps[0], "target");
  }

  /// "Throw out all the others, just Bob stays"
  bool tellsWhatStays(const Step& step, const QList<Step>& before) const {
    const auto isKept = [](const Step& step) { return std::string_view(step.tool) == "keep_only"; };
    return !grammar_.hasSelection() && isKept(step) && !before.isEmpty() && isKept(before.last()) &&
           before.last().places.size() == 1 && before.last().places[0].target == Target();
  }

  /// "Start at “hello”, everything before that can go", "start with “hello”, move it up" play nothing.
  static bool startsThere(const Step& step, const QList<Step>& before) {
    if (before.isEmpty() || !isTool(before.last(), {"go_to_words"}) || before.last().places.size() != 1 ||
        step.places.isEmpty())
      return false;
    const Target &start = before.last().places[0].target, &edited = step.places[0].target;
    return isTool(step, {"move_between"})
               ? edited == start
               : isTool(step, {"delete_between"}) && edited.leavesEnds && edited.ends.last() == start;
  }

  /// "Undo that, take it back" is one step, "undo, undo" are two.
  bool isSaidAgain(const Part& part, const Part* before, const Step& step, const QList<Step>& steps) const {
    const Words& words = grammar_.words();
    return before != nullptr && !steps.isEmpty() && std::string_view(step.tool) == steps.last().tool &&
           (std::string_view(step.tool) == "undo" || std::string_view(step.tool) == "redo") &&
           part.begin != before->begin && words[part.begin].key != words[before->begin].key &&
           !words[part.begin - 1].is("then");
  }

  /// "Nobody needs this, cut it" is one cut. "Undo, undo" is two steps.
  static bool repeats(const QList<Step>& steps, const Step& step) {
    return !isTool(step, {"undo", "redo"}) && step.level == Level::None &&
           std::ranges::any_of(steps, [&](const Step& other) { return isSame(step, other); });
  }

  static bool isSame(const Step& one, const Step& other) {
    return std::string_view(one.tool) == other.tool && one.arguments == other.arguments &&
           one.speaker == other.speaker && one.composition == other.composition &&
           one.places == other.places && one.level == other.level && one.change == other.change &&
           one.anyOf == other.anyOf && one.exceptSpeakers == other.exceptSpeakers;
  }

  /// Requests for one clause become requests for all that was asked.
  Question embedded(Question question, const Part& part) const {
    const Words& words = grammar_.words();
    const qsizetype begin = words[part.begin].begin, end = words[part.end - 1].end;
    const QString clause = request_.mid(begin, end - begin);
    const auto embed = [&](QString text) {
      text.replace(QLatin1String("{}"), clause);
      return request_.left(begin) + text + request_.mid(end);
    };
    for (Question::Option& option : question.options)
      if (!option.request.isEmpty()) option.request = embed(option.request);
    if (!question.completion.isEmpty())
      question.completion = embed(question.completion.replace(QLatin1String("%1"), QString(kBlank)));
    return question;
  }

  /// Some small words of the languages that people try
  bool isForeign() const {
    static const QStringList small = {
        "bitte", "kannst", "du",     "das",   "der",     "und",  "alle", "mach", "por",  "favor",    "el",
        "los",   "las",    "puedes", "quita", "elimina", "les",  "des",  "tu",   "peux", "supprime", "enlève",
        "il",    "puoi",   "le",     "die",   "ein",     "eine", "mir",  "den",  "kan",  "de"};
    const auto known =
        std::ranges::count_if(grammar_.words(), [](const Word& word) { return small.contains(word.key); });
    return known >= 2;
  }

  bool asksSomething() const {
    const Words& words = grammar_.words();
    return moods_.isQuestion(0, int(words.size())) || isAny(words.last(), {"right", "correct"}) ||
           words.last().text == u"?";
  }

  Understanding notUnderstood() const {
    const Words& words = grammar_.words();
    if (sparesAt(0, int(words.size()))) return nothingChanged();
    if (questioned_) {
      QString reason = QStringLiteral("That is a question, so I changed nothing.");
      if (const QString order = orderOf(*questioned_); !order.isEmpty())
        reason += QStringLiteral(" If you want it done, tell me: “%1”.").arg(order);
      return Refusal{reason, {}};
    }
    if (auto question = askWhichPause()) return *std::move(question);
    if (asksSomething())  // "Bob started baking in 2019, right?"
      if (const auto step = lookUp(grammar_.textOf(0, int(words.size())))) return Plan{.steps = {*step}};
    if (isForeign()) return {Refusal{QStringLiteral("Sorry, I only understand English."), {}}};
    static const int limit = meaning("limit"), howTo = meaning("how to");
    static const Subject nothing;
    const Clause clause(grammar_, 0, int(grammar_.words().size()), nothing);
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

  const QString& request_;
  const KnownRecording& recording_;
  bool hasLimitAtEach_ = false;
  const Grammar grammar_;
  const Moods moods_{grammar_};
  const Corrections corrections_;
  const Subject& before_;
  std::optional<Questioned> questioned_;
};

/// "Turn it doen": of the words that may be meant, only "down" makes sense there.
std::optional<Plan> planOfRivals(const QString& request, const Words& words,
                                 const KnownRecording& recording) {
  const auto word = std::ranges::find_if(words, [](const Word& word) { return !word.rivals.isEmpty(); });
  if (word == words.end()) return std::nullopt;
  std::optional<Plan> only;
  for (const QString& rival : word->rivals) {
    QString other = request;
    other.replace(word->begin, word->end - word->begin, rival);
    const Understanding understanding = Understander(other, recording).run();
    const Plan* const plan = std::get_if<Plan>(&understanding);
    if (plan == nullptr) continue;
    if (only) return std::nullopt;
    only = *plan;
  }
  return only;
}

}  // namespace

Understanding understand(const QString& request, const KnownRecording& recording) {
  if (request.size() > kLongestRequest)
    return Refusal{
        QStringLiteral("That is too long for me. Please use up to %1 characters.").arg(kLongestRequest), {}};
  // "Stop stop stop", but "undo undo" is twice.
  const Words words = wordsOf(request);
  const bool isRepeated = words.size() > 1 && !words[0].is("undo") && !words[0].is("redo") &&
                          std::ranges::all_of(words, [&](const Word& word) {
                            return word.kind == Word::Kind::Plain && word.key == words[0].key;
                          });
  const QString text = isRepeated ? words[0].text : inActiveVoice(request);
  Understander understander(text, recording);
  if (auto meant = understandSecondThoughts(text, recording, understander.grammar()))
    return *std::move(meant);
  if (auto plan = planOfRivals(text, understander.grammar().words(), recording)) return *std::move(plan);
  const Understanding meaning = understander.run();
  if (!isUnderstood(meaning))
    if (auto other = understandWithoutOthers(text, recording, understander.grammar())) return *other;
  return meaning;
}

bool isSelfContained(const QString& request) {
  if (request.size() > kLongestRequest) return true;
  const Grammar grammar(request, {});
  return grammar.isKnown();
}

bool isUnderstood(const Understanding& understanding) {
  if (const auto* const question = std::get_if<Question>(&understanding)) return !question->isGuess;
  const auto* const refusal = std::get_if<Refusal>(&understanding);
  return refusal == nullptr || !refusal->reason.isEmpty();
}

Refusal nothingChanged() { return {QStringLiteral("I changed nothing. Tell me what I can do for you."), {}}; }

QStringList actionCatalog() {
  return {QStringLiteral("Trim the beginning and end"),
          QStringLiteral("Remove filler words"),
          QStringLiteral("Remove bad or offensive words"),
          QStringLiteral("Smooth out speech mistakes"),
          QStringLiteral("Create a short highlight"),
          QStringLiteral("Shorten long pauses"),
          QStringLiteral("Even out the speakers"),
          QStringLiteral("Reduce breaths"),
          QStringLiteral("Enhance the voices automatically"),
          QStringLiteral("Bring it to -16 LUFS"),
          QStringLiteral("What versions do I have?")};
}
