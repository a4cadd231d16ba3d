#include "backend/assistant/language/understanding.h"

#include <algorithm>

#include "backend/assistant/language/asides.h"
#include "backend/assistant/language/clause_reader.h"
#include "backend/assistant/language/denials.h"
#include "backend/assistant/language/grammar/active_voice.h"
#include "backend/assistant/language/grammar/hearing.h"
#include "backend/assistant/language/grammar/indirect_wishes.h"
#include "backend/assistant/language/grammar/shared_limits.h"
#include "backend/assistant/language/joining.h"
#include "backend/assistant/language/limits.h"
#include "backend/assistant/language/measures.h"
#include "backend/assistant/language/reading_effort.h"
#include "backend/assistant/language/requests/counted_changes.h"
#include "backend/assistant/language/requests/near_requests.h"
#include "backend/assistant/language/requests/open_questions.h"
#include "backend/assistant/language/second_thoughts.h"
#include "backend/assistant/language/step_objects.h"
#include "backend/assistant/language/words/small_words.h"
#include "backend/assistant/language/words/spelling.h"
#include "backend/assistant/language/words/texts.h"

namespace {

constexpr int kMostCuts = 24;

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
        shared_(Grammar::of(request, recording)),
        clauses_(grammar_, recording),
        before_(recording.subject) {}

  const Grammar& grammar() const { return grammar_; }
  /// Whether it has an edit that nobody asks for: the words beside it make no order of the rest.
  bool isOnlySpokenOf() const { return isOnlySpokenOf_; }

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
        const auto part = clauses_.read(state->first, cut.end, state->second.subject);
        if (!part) continue;
        State& next = states[cut.next];
        const int cost = state->second.cost + part->first +
                         (part->second.reading.isCorrection ? 0 : spanned(state->first, cut.end, cuts));
        if (next.cost >= 0 && next.cost <= cost) continue;
        next = {cost, state->second.parts, state->second.subject};
        if (part->second.end == part->second.begin) continue;
        next.parts.push_back(part->second);
        next.subject = subjectBehind(state->second.subject, part->second);
      }
    }
    const auto whole = states.find(size + 1);
    if (whole == states.end()) return runsOn_ || asksSomething() ? Refusal{} : readAsRun();
    if (runsOn_ && !std::ranges::all_of(whole->second.parts, isOrder)) return Refusal{};
    if (const auto limit = sharedLimitIn(request_, grammar_, editsIn(whole->second.parts));
        limit && !hasLimitAtEach_) {
      if (!limit->atLast.isEmpty()) return askOf(*limit);
      Understander limited(limit->atEach, recording_);
      limited.hasLimitAtEach_ = true;
      return limited.read();
    }
    Understanding understanding = joined(whole->second.parts, request_, grammar_, before_);
    Plan* const plan = std::get_if<Plan>(&understanding);
    if (plan != nullptr) plan->subject = subjectOf(*plan, whole->second.subject);
    const bool changes = plan && changesSomething({.steps = plan->steps});
    if (changes && isAny(grammar_.words().last(), {"the", "my", "our", "your"}))
      return Refusal{};  // "Speed up the"
    if (changes && (breaksOff() || overlooksException(*plan))) return Refusal{};
    if (auto spoken = changes ? onlySpokenOf(*plan, whole->second.parts) : std::nullopt) {
      isOnlySpokenOf_ = true;
      return *std::move(spoken);
    }
    const bool isOfPlayer =
        plan && std::ranges::all_of(plan->steps, [](const Step& step) {
          return isTool(step, {"go_to_words", "set_playback", "set_playback_speed", "set_player_volume"});
        });  // "Shall we skip to the end?" costs nothing.
    const auto suggested = changes && !isOfPlayer ? suggestedAt() : std::nullopt;
    return suggested ? askBack(*suggested) : understanding;
  }

  /// "Take the ums out, but not the one after “hello”", where that one would go, too
  bool overlooksException(const Plan& plan) const {
    const auto sparesSome = [](const Step& step) {
      return step.except || step.exceptOccurrence != 0 || !step.exceptSpeakers.isEmpty() ||
             !step.exceptIn.isEmpty() || !step.spared.isEmpty();
    };
    if (!isOfAll({.steps = plan.steps}) || std::ranges::any_of(plan.steps, sparesSome)) return false;
    const Words& words = grammar_.words();
    for (int at = 1; at + 3 < words.size(); ++at)
      if (words[at].is("not") && isOneOf(words[at + 1], "the that those") &&
          isOneOf(words[at + 2], "one ones") && words[at + 3].kind != Word::Kind::Break)
        return true;
    return false;
  }

  /// "Cut from “hello” to... where does it end?"
  bool breaksOff() const {
    const Words& words = grammar_.words();
    bool isOpen = false;
    for (int at = 0; at < words.size(); ++at) {
      const bool isLast = at + 1 == words.size() || words[at + 1].kind == Word::Kind::Break;
      if (isOpen && isLast && isOneOf(words[at], "to until till") &&
          !isOneOf(words[at - 1],
                   "talk talked talking speak speaking spoke spoken listen listened listening"))
        return true;
      isOpen = words[at].kind != Word::Kind::Break && (isOpen || words[at].is("from"));
    }
    return false;
  }

  /// "I might cut the ad", "“bread” is shorter than “cake”": whatever else it says, nobody asks for that
  /// edit.
  std::optional<Understanding> onlySpokenOf(const Plan& plan, const std::vector<Part>& parts) const {
    for (const Step& step : plan.steps)
      if (isTool(step, {"replace_text"}) && step.arguments.contains("target_text") &&
          moods_.comparesTexts(0, int(grammar_.words().size()))) {
        const QString old = step.arguments["target_text"].get<QString>(),
                      changed = step.arguments["replacement_text"].get<QString>();
        return whether(QStringLiteral("Shall I change “%1” to “%2”?").arg(old, changed),
                       QStringLiteral("change \"%1\" to \"%2\"").arg(old, changed));
      }
    const Words& words = grammar_.words();
    for (int at = 1; at + 1 < words.size(); ++at)  // "Cut the ad? Or is that too much?"
      if (words[at].text == u"?" && words[at + 1].is("or"))
        return whether(QStringLiteral("Shall I do that?"), request_.left(words[at].begin));
    for (size_t at = 0; at + 1 < parts.size(); ++at) {
      const Part &place = parts[at], &told = parts[at + 1];
      if (!changesSomething(place.reading) || !told.isBackground || told.begin != place.end) continue;
      bool goesOn = false;  // "Without the ad it's better, | so cut it"
      for (int next = told.end; next < words.size(); ++next) goesOn |= moods_.isOrder(next);
      // "On the radio | they cut the swearing", "without the ad | it would be shorter"
      if ((place.verbAt < 0 && isOneOf(words[place.begin], "on in at")) ||
          (words[place.begin].is("without") && !goesOn))
        return nothingChanged();
    }
    for (int at = 1; at + 2 < words.size(); ++at)  // "..., but then we'd have no money", "..., but I won't"
      if (words[at].is("but") && ((words[at + 1].is("then") && grammar_.statementAt(at + 2)) ||
                                  (isOneOf(words[at + 1], "i we") && isOneOf(words[at + 2], "won't refuse"))))
        return nothingChanged();
    for (const Part& part : parts)  // "Maybe Speaker 3 is Tom"
      for (int at = std::max(0, part.begin - 1); part.reading.isCorrection && at <= part.begin; ++at)
        if (isOneOf(words[at], "maybe perhaps possibly")) return askBack({at, 1});
    for (const Part& part : parts)  // "I have a cold, that's why I breathe so loudly"
      for (int at = std::max(0, part.begin - 2); part.reading.isRemark && at <= part.begin; ++at)
        if (changesSomething(part.reading) && at + 2 < words.size() && isOneOf(words[at], "that's thats") &&
            words[at + 1].is("why") && isOneOf(words[at + 2], "i he she we they"))
          return nothingChanged();
    for (const Part& part : parts)
      if (part.verbAt > 0 && changesSomething(part.reading) &&
          (moods_.isOnlySpokenOf(part.verbAt) || moods_.isForAnotherTime(part.verbAt)))
        return Refusal{
            QStringLiteral("I changed nothing.") + offerOf({0, part.reading.steps, part.verbAt, part.end,
                                                            part.known, part.reading.subject.speaker}),
            {}};
    return std::nullopt;
  }

  /// Several orders without anything between them
  Understanding readAsRun() {
    runsOn_ = true;
    Understanding understanding = read();
    runsOn_ = false;
    return understanding;
  }
  static bool isOrder(const Part& part) {
    return !part.reading.steps.isEmpty() && !part.reading.isRemark && !part.isBackground;
  }

  /// "Noise away and delete sentence 3", "more volume for Bob. Noise to -20 dB": what may be two requests is
  /// hardly one.
  int spanned(int begin, int end, const std::vector<Cut>& cuts) const {
    constexpr int kSpanned = 5;
    const Words& words = grammar_.words();
    static const int courtesy = meaning("courtesy"), called = meaning("called");
    int first = begin;  // "ok, please go ahead and | mute Bob"
    while (first < end && grammar_.length(first, courtesy) > 0) first += grammar_.length(first, courtesy);
    const auto isNext = [&](const Cut& cut) {
      const bool isIdle = cut.next <= first || cut.next >= end || grammar_.length(cut.next, courtesy) > 1 ||
                          grammar_.length(cut.next, called) > 1;  // "New version. | Call it Investors"
      if (cut.end <= begin || isIdle) return false;
      const int behind = cut.next + std::max(grammar_.doingLength(cut.next), int(moods_.isOrder(cut.next)));
      const bool isOrdered = behind > cut.next && behind < end &&
                             !isOneOf(words[cut.next], "minus no without keep leave") &&
                             words[behind].kind != Word::Kind::Break &&
                             // "The hum is awful, remove it", but "it's driving me mad, | get rid of it"
                             (!isOneOf(words[behind], "it that them those these him her") ||
                              isOneOf(words[begin], "it's that's they're") || cut.next == cut.end);
      const bool isOfSame = cut.next + 1 < end && isOneOf(words[cut.next + 1], "it that them");
      return isOrdered ||
             (!isOfSame && cut.next > cut.end && QStringView(u".!;").contains(words[cut.end].text) &&
              words[cut.end].kind == Word::Kind::Break);
    };
    // Who tells something of it first hardly goes on with the order.
    const int price = begin < end && isOneOf(words[begin], "it's that's they're") ? 2 * kSpanned : kSpanned;
    return price * int(std::ranges::count_if(cuts, isNext));
  }

  /// What "it" and "that" mean behind a clause, and what is known of it
  Subject subjectBehind(const Subject& before, const Part& part) const {
    const QList<Step>& steps = part.reading.steps;
    Subject next = before;
    // Behind another clause, "it" is of that one.
    if (next.isOfLastTurn && (part.isBackground || !steps.isEmpty()))
      next = {.speaker = next.speaker, .isOfLastTurn = true};
    Subject subject = part.reading.subject;
    if (!subject.target && !subject.pause && leavesOpen(part)) subject = {.isElsewhere = true};
    const bool isOpen = next.meaning < 0 && next.speaker.isEmpty() && !next.target;
    if (subject.meaning >= 0 || !subject.speaker.isEmpty() || subject.target || subject.pause ||
        !subject.composition.isEmpty() || subject.isElsewhere || subject.place || (subject.told && isOpen))
      next = subject;
    const bool isSame =  // "I can't make out “hello”, and it's the most important bit. Lift it"
        part.isBackground && part.reading.steps.isEmpty() &&
        isOneOf(grammar_.words()[part.begin], "it's that's") && part.begin + 1 < part.end &&
        isOneOf(grammar_.words()[part.begin + 1], "a an the my our");
    if (isSame && !isOpen) next = before;
    if (next.speaker.isEmpty() && !steps.isEmpty() && thingOf(steps.last()) >= 0)
      next.speaker = steps.last().speaker.value_or(QString());  // "Bob's doubled words out, his volume up"
    next.verb = subject.verb;
    next.hasEdited = before.hasEdited || changesSomething(part.reading);
    next.hasAsked = !next.hasEdited && (before.hasAsked || !steps.isEmpty());
    next.isDone =  // "He is too soft. Fix it": whom is asked already.
        !steps.isEmpty() || (part.reading.isRemark && part.reading.question);
    next.isComplaint = part.reading.isRemark && changesSomething(part.reading);
    next.replacement.clear();
    for (const char* text : {"replacement_text", "new_speaker"})
      if (!steps.isEmpty() && steps.last().arguments.contains(text))
        next.replacement = steps.last().arguments[text].get<QString>();
    if (!steps.isEmpty() && isTool(steps.last(), {"set_speaker"}))
      next.replacement = steps.last().speaker.value_or(QString());
    next.isCopied =  // "Switch to the teaser, and remove the ums there"
        before.isCopied || std::ranges::any_of(steps, [](const Step& step) {
          return makesVersion(step) || isTool(step, {"switch_composition"});
        });
    for (const Step& step : steps)  // "... in the first minute, and the uhs after that"
      for (const Step::Place& place : step.places)
        if (std::string_view(place.argument) == "within") next.place = place.target;
    next.isOff = !steps.isEmpty() && (steps.last().arguments.value("enabled", true) == false ||
                                      steps.last().arguments.value("level", "") == "off");
    return next;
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
    const bool isOfEach =
        isTool(step, {"replace_text"}) && step.places.isEmpty() && !step.arguments.contains("occurrence");
    if (isOfAll(reading) || isOfEach) return Reach::Everywhere;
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
            .longerThan = subject.longerThan,
            .isOneOfSeveral = std::ranges::any_of(
                plan.steps, [&](const Step& step) { return step.speaker && step.speaker != last.speaker; }),
            .isOfLastTurn = true};
  }

  /// "How about removing the ums?", "we could cut the intro", "..., but I'm not sure", "... and maybe the
  /// uhs"
  std::optional<std::pair<int, int>> suggestedAt() const {
    static const int tentative = meaning("tentative"), opening = meaning("opening"),
                     doubting = meaning("doubting");
    const Words& words = grammar_.words();
    bool hasOrder = false;
    for (int at = 0, start = 0; at < words.size(); ++at) {
      if (const int length = grammar_.length(at, tentative); length > 0 && at == start)
        return std::pair(at, length);
      if (at == start && words[at].is("you") && at + 1 < words.size() &&
          isOneOf(words[at + 1], "could can might") && isHalfMeant(at + 2))
        return std::pair(at, 2);
      hasOrder |= grammar_.doesSomething(at);
      const bool isMore =  // but "..., maybe 4 dB"
          hasOrder && at == start && at + 1 < words.size() && !numberAt(words, at + 1) &&
          !isOneOf(words[at + 1], "a an half by to even just like");
      if (isMore && isAny(words[at], {"maybe", "perhaps"})) return std::pair(at, 1);
      const int doubt = grammar_.length(at, doubting), next = at + doubt;
      if (doubt > 0 && (next == words.size() || words[next].kind == Word::Kind::Break))
        return std::pair(at, doubt);
      if (words[at].kind == Word::Kind::Break || grammar_.length(at, opening) > 0) start = at + 1;
    }
    return std::nullopt;
  }

  /// "You could mute Bob, | nobody would notice, haha", but not "..., that would be great"
  bool isHalfMeant(int at) const {
    constexpr SmallWords supposing = "would wouldn't he'd she'd they'd we'd nobody'd it'd",
                         helping =
                             "great nice good lovely perfect awesome helpful help fantastic cool better";
    const Words rest = grammar_.words().mid(at);
    const bool isLaughing = std::ranges::any_of(rest, [](const Word& word) {
      return isOneOf(word, "lol lmao rofl hehe haha") || word.key.startsWith(u"haha");
    });
    return isLaughing || (hasAny(rest, supposing) && !hasAny(rest, helping));
  }

  Question askBack(const std::pair<int, int>& suggestion) const {
    const Words& words = grammar_.words();
    const qsizetype begin = words[suggestion.first].begin,
                    end = words[suggestion.first + suggestion.second - 1].end;
    const QString all = request_.left(begin) + QStringLiteral("please") + request_.mid(end);
    int last = suggestion.first;  // "Remove the ums | and then maybe the uhs"
    while (last > 0 && (words[last - 1].kind == Word::Kind::Break || isOneOf(words[last - 1], "and then")))
      --last;
    const QString sure = last > 0 ? request_.left(words[last - 1].end) : QString();
    if (isAny(words[suggestion.first], {"maybe", "perhaps"}) && suggestion.second == 1 && !sure.isEmpty() &&
        std::holds_alternative<Plan>(Understander(sure, recording_).read()))
      return {QStringLiteral("Shall I do all of that?"),
              {{QStringLiteral("Yes"), all}, {QStringLiteral("No, only “%1”").arg(sure), sure}},
              {}};
    return whether(QStringLiteral("Shall I do that?"), all);
  }

  std::vector<Cut> cuts() const {
    static const int joint = meaning("joint"), onCopy = meaning("on a copy"),
                     otherwise = meaning("otherwise");
    static const int bothEnds = meaning("each end");
    std::vector<Cut> cuts;
    for (int at = 0, end = 0; at < grammar_.words().size(); ++at) {
      end = std::max(end, at + grammar_.length(at, bothEnds));
      if (at + 1 < end) continue;  // "At the start | and at the end"
      if (leavesOne(at)) cuts.push_back({at, at});
      if (grammar_.continuesException(at) && grammar_.length(at, joint) > 0) continue;
      const bool isAllBut =  // "They accept nothing but WAV"
          at > 0 && grammar_.words()[at].is("but") &&
          isAny(grammar_.words()[at - 1], {"anything", "nothing"});
      if (isAllBut) continue;
      if (numbersNext(at)) cuts.push_back({at, at + 2});
      const bool isBreak = grammar_.words()[at].kind == Word::Kind::Break;
      if (const int length = isBreak ? 1 : grammar_.length(at, joint)) {
        const int next = at + length;  // "..., so it ends on “goodbye”" is no request of its own.
        if (next >= grammar_.words().size() ? !isBehindPlace(at) : grammar_.aimLength(next) == 0)
          cuts.push_back({at, next});
      } else if ((at > 0 && grammar_.length(at, onCopy) > 0) || leavesAlone(at) || exceptsPart(at) ||
                 grammar_.length(at, otherwise) > 0 || moods_.asksForMore(at) || asksAgain(at) ||
                 ordersAgain(at) || movesNext(at) ||
                 (grammar_.words()[at].is("with") && grammar_.limitsPlace(at)) || grammar_.beginsAnew(at) ||
                 (runsOn_ && ordersNext(at))) {
        cuts.push_back({at, at});
      }
    }
    return cuts;
  }

  /// Something is asked for in the same breath.
  bool isOrderBefore(int at) const {
    static const int courtesy = meaning("courtesy");
    while (at > 0 && grammar_.words()[at - 1].kind != Word::Kind::Break) --at;
    while (grammar_.length(at, courtesy) > 0) at += grammar_.length(at, courtesy);
    return at < grammar_.words().size() && moods_.isOrder(at);
  }

  /// "Make it louder | without touching the music"
  bool leavesAlone(int at) const {
    const Words& words = grammar_.words();
    const bool isNotThing =  // "remove the noise | not the music"
        at > 1 && at + 1 < words.size() && words[at].is("not") && words[at - 1].kind == Word::Kind::Plain &&
        !isOneOf(words[at - 1],
                 "is are do does should can could would will but and or if it's that's please") &&
        (grammar_.subjectIn(at + 1, std::min<int>(int(words.size()), at + 3)).meaning >= 0 ||
         (grammar_.namesSpeaker(at + 1) && isOrderBefore(at)));  // "make Bob louder | not Ann"
    if (isNotThing) return true;
    if (at > 0 && unchangedAt(grammar_, at)) return true;
    return at > 0 && at + 2 < words.size() && words[at].is("without") &&
           isOneOf(words[at + 1],
                   "touching changing losing harming affecting altering cutting deleting removing "
                   "messing editing damaging moving ruining breaking destroying wrecking spoiling hurting");
  }

  /// "Every “you know” | but the last"
  bool leavesOne(int at) const {
    const Words& words = grammar_.words();
    if (at < 2 || at + 2 >= words.size() || !words[at].is("but") || !words[at + 1].is("the")) return false;
    const auto place = ordinalAt(words, at + 2);
    const int next = place ? at + 2 + place->length : int(words.size());
    const int end = next + int(next < words.size() && words[next].is("one"));
    const bool isText = words[at - 1].kind == Word::Kind::Quoted ||
                        grammar_.fillersAt(at - 1, at).length > 0 ||
                        grammar_.fillersAt(at - 2, at).length > 0;
    return place && isText && (end == words.size() || words[end].kind == Word::Kind::Break);
  }

  /// "Cut Ann's lines | except her first sentence"
  bool exceptsPart(int at) const {
    static const int apartFrom = meaning("apart from");
    return at > 0 && grammar_.length(at, apartFrom) > 0 && grammar_.words()[at - 1].kind != Word::Kind::Break;
  }

  /// "1. Remove the ums | 2. shorten the pauses"
  bool numbersNext(int at) const {
    const Words& words = grammar_.words();
    const auto isNumbered = [&](int at, int number) {
      return at + 1 < words.size() && words[at].text == QString::number(number) &&
             words[at + 1].kind == Word::Kind::Break && QStringView(u".)").contains(words[at + 1].text);
    };
    const int number = words[at].text.toInt();
    if (number < 2 || !isNumbered(at, number)) return false;
    for (int before = 0; before < at; ++before)
      if (isNumbered(before, number - 1)) return true;
    return false;
  }

  /// "Remove the ums | make Bob louder", typed in haste
  bool ordersNext(int at) const {
    static const std::vector<int> verbs =
        meanings({"remove", "mute", "raise", "reduce", "fix", "shorten", "trim", "export", "undo", "replace",
                  "move", "rename", "insert", "play", "set", "separate"});
    static const int connecting = meaning("connecting"), filling = meaning("filling");
    const Words& words = grammar_.words();
    if (at < 2 || at + 1 >= words.size() || words[at - 1].kind != Word::Kind::Plain ||
        words[at + 1].kind == Word::Kind::Break || isComparative(words[at]) ||
        words[at].key.endsWith(u"ing") || words[at].key.endsWith(u"ed") || words[at].key.endsWith(u's') ||
        isOneOf(words[at], "removal reduction separation insertion") ||  // "A gentle breath removal please"
        isOneOf(words[at], "on off up down out away more less no minus without start use it") ||
        (grammar_.length(at - 1, connecting) > 0 && !isOneOf(words[at - 1], "on")) ||
        isOneOf(words[at - 1], "my his her our this that these those an all not don't never please"))
      return false;
    return std::ranges::any_of(verbs, [&](int verb) { return grammar_.length(at, verb) > 0; }) &&
           grammar_.length(at, filling) < 2;
  }

  /// "The ums in the first minute and the uhs | after that"
  bool isBehindPlace(int at) const {
    bool isPlaced = false;
    for (int place = 0; place < at; ++place) isPlaced |= grammar_.limitsPlace(place);
    return isPlaced && grammar_.words()[at].is("after");
  }

  /// "Bob up 2 Ann down 1", "exciter 0.4 sublift 0.2"
  bool movesNext(int at) const {
    static const int raise = meaning("raise"), reduce = meaning("reduce"), aBit = meaning("a bit");
    static const std::vector<int> levels =
        meanings({"exciter", "sublift", "dravelor", "master", "music", "noise"});
    const Words& words = grammar_.words();
    if (at < 2 || at + 1 >= words.size()) return false;
    const int way = at + 1 + grammar_.length(at + 1, aBit);
    const bool isBehindLevel = numberAt(words, at - 1) ||
                               isAny(words[at - 1], {"db", "percent", "up", "down", "off"}) ||
                               isComparative(words[at - 1]);
    const bool isLevel =
        std::ranges::any_of(levels, [&](int level) { return grammar_.length(at, level) > 0; });
    const bool isSet =
        isLevel && (numberAt(words, at + 1) || isAny(words[at + 1], {"at", "to", "minus", "off"}));
    return isBehindLevel &&
           (isSet || ((isLevel || grammar_.namesSpeaker(at)) &&
                      (grammar_.length(way, raise) > 0 || grammar_.length(way, reduce) > 0)));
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

  /// "Find the quiet part": how many words name one pause that nobody knows. 0 for none.
  int pauseAt(int at) const {
    static const int single = meaning("single"), silence = meaning("silence");
    const Words& words = grammar_.words();
    const int length = at + 1 < words.size() ? grammar_.length(at + 1, single) : 0;
    const bool isOne = isAny(words[at], {"the", "that", "a", "one"}) && length > 0 &&
                       !grammar_.meansAny(at) && grammar_.length(at + 1, silence) == length;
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

  /// What to say to have just that done: "Cut the first sentence" for "should I cut the first sentence?"
  QString orderOf(const ClauseReader::Questioned& questioned) const {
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

  QString offerOf(const ClauseReader::Questioned& questioned) const {
    const QString order = orderOf(questioned);
    return order.isEmpty() ? order : QStringLiteral(" If you want it done, tell me: “%1”.").arg(order);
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

  bool asksSomething() const {
    const Words& words = grammar_.words();
    return moods_.isQuestion(0, int(words.size())) || isAny(words.last(), {"right", "correct"}) ||
           words.last().text == u"?";
  }

  /// "How do I correct a word? | It's Flour, not Flower"
  bool asksHowTo(int end) const {
    static const int howTo = meaning("how to");
    for (int at = 0; at < end; ++at)
      if (grammar_.length(at, howTo) > 0) return true;
    return false;
  }

  /// "Which year did he start baking? Also, remove the ums": each is understood by itself.
  std::optional<Plan> askedAndOrdered() const {
    const Words& words = grammar_.words();
    const int size = int(words.size());
    for (int mark = 1; !isPart_ && mark + 1 < size; ++mark) {
      if (moods_.isQuestion(0, mark) && moods_.needsAnswer(mark + 1, size)) continue;
      if (words[mark].kind != Word::Kind::Break || !QStringView(u".?!;\n").contains(words[mark].text) ||
          moods_.isQuestion(0, mark) == moods_.isQuestion(mark + 1, size))
        continue;
      Plan both;
      bool isToldHow = false;
      for (const QString& text : {request_.left(words[mark].end), request_.mid(words[mark + 1].begin)}) {
        KnownRecording recording = recording_;  // "What is it like without Ann? Take her out."
        if (!both.steps.isEmpty() && !grammar_.statementAt(mark + 1)) recording.subject = both.subject;
        Understander part(text, recording);
        part.isPart_ = true;
        const Understanding understanding = part.run();
        const Plan* const plan = std::get_if<Plan>(&understanding);
        if (plan == nullptr && both.steps.isEmpty() && !isToldHow && asksHowTo(mark)) {
          isToldHow = true;
          continue;
        }
        const bool isOpen =  // "Did I turn Bob down? He seems quiet"
            plan && std::ranges::any_of(plan->steps, [](const Step& step) {
              return step.speaker && step.speaker->isEmpty();
            });
        if (plan == nullptr || isOpen) break;
        if (!both.steps.isEmpty() || isToldHow)
          return Plan{.steps = both.steps + plan->steps, .subject = plan->subject};
        both = *plan;
      }
    }
    return std::nullopt;
  }

  Understanding notUnderstood() const {
    const Words& words = grammar_.words();
    if (clauses_.sparesAt(0, int(words.size()))) return nothingChanged();
    if (auto both = askedAndOrdered()) return *std::move(both);
    if (auto counting = countedChangeIn(grammar_)) return Plan{.steps = {*std::move(counting)}};
    if (clauses_.questioned()) {
      if (const QList<Step>& edit = clauses_.questioned()->steps; edit.size() == 1)
        if (const auto preview = previewOf(edit[0], grammar_)) return Plan{.steps = {*preview}};
      return Refusal{
          QStringLiteral("That is a question, so I changed nothing.") + offerOf(*clauses_.questioned()), {}};
    }
    if (auto question = askWhichPause()) return *std::move(question);
    if (const auto answer = answerTo(grammar_)) {
      Plan plan = {.steps = {*answer}};
      Subject asked;
      if (answer->arguments.contains("text"))  // "How often does starter come up?", "change them to levain"
        asked.target = Target{.kind = Target::Kind::Text, .text = answer->arguments["text"].get<QString>()};
      plan.subject = subjectOf(plan, asked);
      return plan;
    }
    if (asksSomething())  // "Bob started baking in 2019, right?"
      if (const auto step = lookUp(grammar_.textOf(0, int(words.size())))) return Plan{.steps = {*step}};
    return nearestTo(grammar_);
  }

  const QString& request_;
  const KnownRecording& recording_;
  bool hasLimitAtEach_ = false;
  bool runsOn_ = false;
  bool isOnlySpokenOf_ = false;
  bool isPart_ = false;
  const std::shared_ptr<const Grammar> shared_;
  const Grammar& grammar_ = *shared_;
  const Moods moods_{grammar_};
  ClauseReader clauses_;
  const Subject& before_;
};

/// "With to teaser": a word that was taken for what is said explains nothing.
bool isOnlyQuoted(const QString& word, const Plan& plan) {
  return std::ranges::any_of(plan.steps, [&](const Step& step) {
    return std::ranges::any_of(step.places, [&](const Step::Place& place) {
      return !place.target.isQuoted && plainText(place.target.text).split(u' ').contains(word);
    });
  });
}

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
    if (plan == nullptr || isOnlyQuoted(rival, *plan)) continue;
    if (only) return std::nullopt;
    only = *plan;
  }
  return only;
}

/// Whether what is understood without the words beside it is all that was asked for: nothing more came of
/// them but a question, a refusal, or an edit that they only seemed to want.
bool isAllOf(const Understanding& request, const Understanding& whole) {
  const Plan* const plan = std::get_if<Plan>(&request);
  const Plan* const all = std::get_if<Plan>(&whole);
  if (!isUnderstood(whole)) return isUnderstood(request) && !std::holds_alternative<Refusal>(request);
  if (plan == nullptr || all == nullptr) return plan != nullptr;
  // "Who's Speaker 3? That's our technician Eva."
  if (!changesSomething({.steps = plan->steps}) && isTool(all->steps.last(), {"rename_speaker"}))
    return false;
  return plan->steps.size() < all->steps.size() &&
         std::ranges::all_of(
             plan->steps,
             [&](const Step& step) {
               return std::ranges::any_of(all->steps, [&](const Step& other) { return isSame(step, other); });
             });
}

/// "Take the ums out of the text, but leave them in the audio"
bool cutsOnlyOneSide(const Plan& plan, const QString& request) {
  const auto cuts = [](const Step& step) {
    return std::string_view(step.tool).starts_with("delete_") || isTool(step, {"remove_adjacent_repeats"});
  };
  return std::ranges::any_of(plan.steps, cuts) &&
         std::ranges::all_of(plan.steps,
                             [&](const Step& step) {  // "..., but keep them in the audio"
                               return cuts(step) || isTool(step, {"accept_pending"});
                             }) &&
         partsTextFromSound(wordsOf(request));
}

Understanding understandAll(const QString& request, const KnownRecording& recording) {
  if (request.size() > kLongestRequest) return tooLong();
  // "Stop stop stop", but "undo undo" is twice.
  const Words words = wordsOf(request);
  const bool isRepeated = words.size() > 1 && !words[0].is("undo") && !words[0].is("redo") &&
                          std::ranges::all_of(words, [&](const Word& word) {
                            return word.kind == Word::Kind::Plain && word.key == words[0].key;
                          });
  const QString text = isRepeated ? words[0].text : inActiveVoice(request);
  Understander understander(text, recording);
  const Grammar& grammar = understander.grammar();
  if (const auto rest = withoutDenials(text, grammar))
    return rest->isEmpty() ? nothingChanged() : understand(*rest, recording);
  std::optional<Understanding> meaning = understandSecondThoughts(text, recording, grammar);
  if (meaning && !isUnderstood(*meaning)) {  // "Wrong flower, I mean flour"
    const Understanding whole = understander.run();
    const Plan* const plan = std::get_if<Plan>(&whole);
    if (plan != nullptr && std::ranges::all_of(plan->steps, &Step::isOfContrast)) meaning = whole;
  }
  if (!meaning) meaning = planOfRivals(text, grammar.words(), recording);
  if (!meaning) meaning = understander.run();
  if (understander.isOnlySpokenOf()) return *std::move(meaning);
  const Plan* const plan = std::get_if<Plan>(&*meaning);
  if (const auto rest =
          plan && plan->steps.size() == 1 ? std::nullopt : withoutAsides(text, grammar, recording))
    if (Understanding other = understand(*rest, recording); isAllOf(other, *meaning)) return other;
  if (!isUnderstood(*meaning))
    if (auto other = understandWithoutOthers(text, recording, grammar)) return *std::move(other);
  return *std::move(meaning);
}

/// "Correct this to Sorry, the mic slipped": what stands behind the comma may belong to the new text, or tell
/// why. Only a whole passage gets a text of several clauses.
std::optional<Question> whereTextEnds(const Plan& plan, const QString& request) {
  if (plan.steps.size() != 1 || !isTool(plan.steps[0], {"replace_text"}) ||
      plan.steps[0].arguments.contains("target_text") || plan.steps[0].places.isEmpty())
    return std::nullopt;
  const QString text = plan.steps[0].arguments.value("replacement_text", QString());
  const qsizetype begin = request.indexOf(text, 0, Qt::CaseInsensitive), end = begin + text.size();
  if (begin <= 0 || end >= request.size() || request[end] != u',') return std::nullopt;
  static const int courtesy = meaning("courtesy"), closing = meaning("closing");
  const Grammar rest(request.mid(end + 1), {});
  int at = 0;  // "..., please" is no text.
  while (const int polite = std::max(rest.length(at, courtesy), rest.length(at, closing))) at += polite;
  if (at >= rest.words().size()) return std::nullopt;
  Question question = {.prompt = QStringLiteral("What shall it say there?")};
  for (const QString& wanted : {request.mid(begin), request.mid(begin, text.size())})
    question.options.append({wanted, request.left(begin) + u'"' + wanted + u'"'});
  return question;
}

Understanding understandOnce(const QString& request, const KnownRecording& recording) {
  const auto isClear = [](const Understanding& meaning) {
    return isUnderstood(meaning) && !std::holds_alternative<Refusal>(meaning);
  };
  const bool isShort = request.size() <= kLongestRequest;
  if (const auto reported = isShort ? orderOfOthers(request) : std::nullopt) {
    const Understanding meaning = understand(*reported, recording);
    const Plan* const plan = std::get_if<Plan>(&meaning);
    const auto isOpen = [](const Step& step) {  // "What Bob says at the start: cut it"
      return std::ranges::any_of(
          step.places, [](const Step::Place& place) { return place.target.kind == Target::Kind::Selection; });
    };
    if (plan && changesSomething({.steps = plan->steps}) && std::ranges::none_of(plan->steps, isOpen))
      return whether(QStringLiteral("Shall I do that?"), *reported);
  }
  const QString direct = isShort ? inDirectWords(request, recording.ownWords()) : request;
  Understanding meaning = understandAll(direct, recording);
  if (direct != request && !isClear(meaning)) meaning = understandAll(request, recording);
  if (const QString named =
          isShort && !isUnderstood(meaning) ? withNamedThing(direct, recording.ownWords()) : direct;
      named != direct)
    if (Understanding other = understandAll(named, recording); isClear(other)) meaning = std::move(other);
  const Plan* const plan = std::get_if<Plan>(&meaning);
  if (plan && cutsOnlyOneSide(*plan, request)) return Refusal{QString::fromLatin1(kCutIsHeard), {}};
  if (plan)
    if (auto question = whereTextEnds(*plan, request)) return *std::move(question);
  return meaning;
}

}  // namespace

Understanding understand(const QString& request, const KnownRecording& recording) {
  const ReadingEffort effort(request);
  if (ReadingEffort::isTooMuch()) return ReadingEffort::refusal();
  Understanding meaning = understandOnce(request, recording);
  return ReadingEffort::isTooMuch() ? ReadingEffort::refusal() : std::move(meaning);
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

Refusal tooLong() {
  return {QStringLiteral("That is too long for me. Please use up to %1 characters.").arg(kLongestRequest),
          {}};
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
