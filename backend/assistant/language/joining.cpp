#include "backend/assistant/language/joining.h"

#include <algorithm>
#include <utility>

#include "backend/assistant/language/clauses/moods.h"
#include "backend/assistant/language/grammar/hearing.h"
#include "backend/assistant/language/measures.h"
#include "backend/assistant/language/requests/controls.h"
#include "backend/assistant/language/requests/near_requests.h"
#include "backend/assistant/language/step_objects.h"
#include "backend/assistant/language/understanding.h"
#include "backend/assistant/language/words/small_words.h"
#include "backend/assistant/tool_names.h"
#include "backend/speech/spoken_kinds.h"
#include "core/values/level_limits.h"

namespace {

class Joining {
 public:
  Joining(const QString& request, const Grammar& grammar, const Subject& before)
      : request_(request), grammar_(grammar), before_(before) {}

  Understanding join(const std::vector<Part>& parts) const {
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
    if (isAccepted && approves(parts.back())) return nothingChanged();
    if (const int excuse = isClear ? excusedAt(parts) : 0; excuse > 0)
      return whether(QStringLiteral("Shall I do that?"), request_.left(grammar_.words()[excuse - 1].end));
    Plan plan;
    qsizetype first = 0;  ///< Where a step goes that is to come first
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
      if (const auto reached = &part == &parts.back() ? reachingBehind(part) : std::nullopt) {
        plan.steps << *reached;
        continue;
      }
      if (const auto reached = reaching(part, parts)) {
        plan.steps << *reached;
        before = &part;
        continue;
      }
      if (tellsOfState(start, part, plan.steps) || describesText(part, plan.steps)) continue;
      if (const auto length = lengthToldIn(part); length && takesLength(plan.steps)) {
        if (!setLength(plan.steps.last(), *length)) return Refusal{};
        continue;
      }
      if (before != nullptr && reading.isRemark && !part.limit && restricts(part)) return Refusal{};
      const bool isIdle = isMoreThanRemarks || ((isClear || isLimited) && reading.question);
      if (reading.isRemark && isIdle && !standsAlone(part, parts)) {
        if (reading.subject.pause && reading.steps.isEmpty() && isOrdered(part)) return Refusal{};
        continue;
      }
      if (before != nullptr && changesSomething(before->reading) && namesOnly(part)) return Refusal{};
      if (const QString fault = reading.isRemark ? faultToldBehind(part) : QString(); !fault.isEmpty()) {
        const Understanding meant = understand(fault, {});
        const Plan* const cure = std::get_if<Plan>(&meant);
        if (cure == nullptr) return Refusal{};
        plan.steps << cure->steps;
        break;
      }
      if (part.other != nullptr) {
        Question question =
            choice({part.known, part.other}, "That can mean two things. Which one?", grammar_.words());
        return question.options.size() < 2 ? Understanding(Refusal{}) : std::move(question);
      }
      const bool isSaidBefore =  // "I just need the tip, so keep only “buy a scale”"
          !reading.steps.isEmpty() && isTool(reading.steps[0], {"keep_only"}) &&
          std::ranges::any_of(parts, [&](const Part& other) {
            return other.begin > part.end && !other.reading.steps.isEmpty() &&
                   std::string_view(other.reading.steps[0].tool) == reading.steps[0].tool;
          });
      if ((!reading.refusal.isEmpty() || reading.question || isSaidBefore) && isReasonFor(part, parts))
        continue;
      if (!reading.refusal.isEmpty()) return Refusal{reading.refusal, {}};
      if (reading.question && isNamedBehind(reading, parts)) continue;
      if (const auto renaming = reading.question ? nameToldBefore(reading, parts) : std::nullopt) {
        plan.steps << *renaming;
        before = &part;
        continue;
      }
      if (reading.question) return embedded(*reading.question, part);
      if (const auto place = reading.sparedPart ? placeOfOne(part) : std::nullopt) {
        if (!sparesIn(plan.steps, *place)) return Refusal{};
        continue;
      }
      if (reading.sparedPart) spared << *reading.sparedPart;
      if (before == nullptr && parts.front().isBackground && isDeputy(part)) return Refusal{};
      if (!hasVerb(part) && isOtherPlace(reading, plan.steps)) {
        if (!isOneOf(grammar_.words()[part.begin], "in at under during behind")) return Refusal{};
        Step same = plan.steps.last();  // "The noise in the first sentence | and in the last one"
        same.places[0].target = reading.steps[0].places[0].target;
        plan.steps << same;
        continue;
      }
      if (reading.isOnCopy) {
        if (std::ranges::none_of(plan.steps, makesVersion)) plan.steps.prepend(reading.steps[0]);
        continue;
      }
      if (keepsOfCut(part, reading, plan.steps)) return Refusal{};
      if (isDoubtfulName(part, parts))
        return embedded(whether(QStringLiteral("Shall I change the name?"),
                                QStringLiteral("rename %1 to \"%2\"")
                                    .arg(*reading.steps[0].speaker,
                                         reading.steps[0].arguments["new_speaker"].get<QString>())),
                        part);
      if (before != nullptr && needsNoName(reading, before->reading)) plan.steps.removeLast();
      for (const Step& step : reading.steps) {
        if (tellsHow(step, plan.steps)) {
          plan.steps.last() = step;
        } else if (describesCopy(part, step, plan.steps)) {
          plan.steps.last().tool = step.tool;
        } else if (tellsWhere(part, step, plan.steps) || startsThere(step, plan.steps) ||
                   putsBack(step, plan.steps) || isLifted(step, before, plan.steps) ||
                   tellsWhatStays(step, plan.steps)) {
          plan.steps.last() = step;
        } else if (needsOnly(part, step, plan.steps) || areGone(step, plan.steps)) {
          continue;
        } else if (isNarrower(part) && before != nullptr) {
          if (!narrows(step, plan.steps)) return Refusal{};
          plan.steps.last() = step;
        } else if (isOtherThanSaid(part, step, plan.steps) || limitsStep(part, step, plan.steps)) {
          return Refusal{};
        } else if (Step* const same = sameLevelIn(plan.steps, step)) {
          if (hasAny(grammar_.words().mid(part.begin, part.end - part.begin),
                     "more less another extra further"))
            same->change += step.change;
          else if (same->change != step.change)
            return Refusal{};
        } else if (Step* const rough = roughStepIn(plan.steps, step)) {
          *rough = step;
        } else if (Step* const version = newVersionIn(plan.steps);
                   version != nullptr && isTool(step, {"rename_composition"})) {
          version->arguments["name"] = step.arguments["name"];
        } else if (tellsOfExport(step, plan.steps) || setsMoreEffects(step, plan.steps)) {
          plan.steps.last().arguments.update(step.arguments);
        } else if (playsThere(step, plan.steps)) {
          if (isTool(step, {"go_to_words"})) plan.steps.last() = step;
          plan.steps.last().arguments["play"] = true;
        } else if (complainsAgain(part, step, plan.steps)) {
          continue;
        } else if (isBesideCut(step, plan.steps) || isForPlay(step, plan.steps)) {
          plan.steps.insert(plan.steps.size() - 1, step);
        } else if (picksOfSeveral(part, step) || changesPauseAgain(step, plan.steps)) {
          return Refusal{};
        } else if (before != nullptr && comesFirst(part)) {
          plan.steps.insert(first++, step);
        } else if (isTool(step, {"open_export"})) {  // "I need the file tonight. Cut the ums, and export it"
          plan.steps.removeIf([&](const Step& other) { return isSame(step, other); });
          plan.steps << step;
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
    if (!keepToTold(parts, plan.steps))
      return Refusal{QStringLiteral("I can't tell where that should be done, so I changed nothing. Name the "
                                    "part, or select its words."),
                     {}};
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
    if (std::ranges::any_of(
            parts, [&](const Part& part) { return !part.limit && moods_.disagrees(part.begin, part.end); }))
      return Refusal{};
    if (cutsOnlyText(plan)) return Refusal{QString::fromLatin1(kCutIsHeard), {}};
    if (!spares(plan.steps, spared))
      return Refusal{QStringLiteral("I can't leave that out, so I changed nothing."), {}};
    if ((meansOne() && isOfAll({.steps = plan.steps})) || overlooksText(parts, plan.steps)) return Refusal{};
    if (auto question = askWhatItIs(plan)) return *question;
    const bool isOnlyCried =  // "Hold on, that was one sentence too many" pauses nothing.
        plan.steps.size() == 1 && isTool(plan.steps[0], {"set_playback"}) && parts.size() > 1 &&
        isOneOf(grammar_.words().first(), "hold hang wait");
    if (isOnlyCried) return Refusal{};
    for (const Part& part : parts)  // "They want -16 LUFS and a WAV"
      if (Step& last = plan.steps.last(); part.reading.isRemark && !part.reading.steps.isEmpty() &&
                                          isTool(last, {"open_export"}) &&
                                          !last.arguments.contains("loudness"))
        if (const auto lufs = lufsIn(part.reading.steps[0]))
          last.arguments["loudness"] = QStringLiteral("%1 LUFS").arg(*lufs);
    if (isSaidToOther(plan))
      return whether(QStringLiteral("Shall I do that?"), request_.mid(grammar_.words()[2].begin));
    return plan;
  }

 private:
  /// The place or the person that a remark tells of limits the request behind it. False where that can't be.
  bool keepToTold(const std::vector<Part>& parts, QList<Step>& steps) const {
    const Part* told = nullptr;
    for (const Part& part : parts) {
      const Part* const before = std::exchange(told, &part);
      if (part.isBackground || part.reading.isRemark) continue;
      for (Step& step : steps) {
        const auto isStep = [&](const Step& own) { return isSame(own, step); };
        if (std::ranges::none_of(part.reading.steps, isStep)) continue;
        if (!isKeptToPlace(step, part, before)) return false;
        if (const auto who = before ? pausingIn(*before, step) : std::nullopt) {
          step.speaker = who;
          step.isForEachTurn = true;
        }
      }
    }
    return std::ranges::all_of(steps, [&](Step& step) { return isKeptToText(step); });
  }

  /// "Ann says “today” in the intro, | make it “now”": not every one. False where nobody can tell which.
  bool isKeptToText(Step& step) const {
    const bool isReplaced = step.arguments.contains("target_text") && step.places.isEmpty() &&
                            !step.arguments.contains("occurrence");
    const bool isCut = isTool(step, {"delete_between"}) && step.places.size() == 1 &&
                       step.places[0].target.isOfWords() && step.places[0].target.near.isEmpty() &&
                       step.places[0].target.occurrence == 0;
    if (!isReplaced && !isCut) return true;
    const QString text =
        plainText(isReplaced ? step.arguments["target_text"].get<QString>() : step.places[0].target.text);
    const Words& words = grammar_.words();
    for (int at = 0; at < words.size(); ++at) {
      if (words[at].kind != Word::Kind::Quoted || plainText(words[at].text) != text) continue;
      int begin = at, end = at + 1;
      while (begin > 0 && words[begin - 1].kind != Word::Kind::Break) --begin;
      while (end < words.size() && words[end].kind != Word::Kind::Break && !words[end].is("but")) ++end;
      bool isOrdered = end + 1 >= words.size();
      for (int verb = begin; verb < end; ++verb) isOrdered |= moods_.isOrder(verb);
      if (isOrdered) continue;  // The request itself has its place.
      const bool isCompared =   // "It has “Lisbon” where we need “Lisboa”"
          std::any_of(words.begin() + at + 1, words.begin() + end,
                      [](const Word& word) { return word.kind == Word::Kind::Quoted; });
      const bool isInFront =  // "In the intro Ann says “today”", but not "where she says “today”"
          isOneOf(words[begin], "in at during before after") && tellsPlace(begin, at);
      if (isInFront || (!isCompared && tellsPlace(at + 1, end))) return false;
      const auto chosen = at > begin ? ordinalAt(words, at - 1) : std::nullopt;
      if (chosen && isReplaced)  // "The first “starter” is wrong, | make it “levain”"
        step.arguments.update({{"occurrence", int(chosen->value)}, {"replace_all", false}});
    }
    return true;
  }

  /// "... in the intro", "... when she greets us", but not "... in every sentence", "... in a podcast"
  bool tellsPlace(int at, int end) const {
    static const std::vector<int> idle =
        meanings({"in it", "filling", "often", "everywhere", "in writing", "voice"});
    constexpr SmallWords placing = "in at near around before after during between until",
                         known = "the this that these those his her my our their first last minute second";
    const Words& words = grammar_.words();
    for (int length = 1; at + 1 < end; at += length) {
      length = 1;
      for (const int meaning : idle) length = std::max(length, grammar_.length(at, meaning));
      const Word& next = words[at + 1];
      const bool isPlace =
          isOneOf(words[at], placing) &&
          (isOneOf(next, known) || next.kind == Word::Kind::Quoted || numberAt(words, at + 1) ||
           clockAt(words, at + 1) || grammar_.namesSpeaker(at + 1));
      if (length == 1 && (isPlace || (isOneOf(words[at], "when where while") && grammar_.givesCondition(at))))
        return true;
    }
    return false;
  }

  /// "Ann is too quiet in the ad, | make her louder there": only there. False where that can't be done.
  bool isKeptToPlace(Step& step, const Part& part, const Part* told) const {
    const bool isOfAll = step.places.isEmpty() || step.places[0].target.kind == Target::Kind::Everything;
    if (!isOfAll || !isTool(step, {"set_speaker_gain", "set_master_gain", "change_speed"}) ||
        (step.level != Level::None && step.change == 0) || step.arguments.contains("target_lufs"))
      return true;
    const Words& words = grammar_.words();
    const auto isPlaced = [](const Step& one) {
      return isTool(one, {"correct_loudness"}) && one.places.size() == 1 &&
             one.places[0].target.kind == Target::Kind::Text;
    };
    const bool isLevel = !isTool(step, {"change_speed"});
    if (isLevel && told && told->reading.isRemark && told->reading.steps.size() == 1 &&
        isPlaced(told->reading.steps[0])) {
      for (int at = part.begin; at < part.end; ++at)
        if (numberAt(words, at) || decibelsAt(words, at)) return false;
      step = told->reading.steps[0];
      return true;
    }
    for (int at = part.begin + 1; at < part.end; ++at)
      if (words[at].is("there") && !isOneOf(words[at - 1], "is are was were be out over hi hey hello") &&
          (at + 1 == part.end || !isOneOf(words[at + 1], "is are was were")))
        return false;
    return true;
  }

  /// "Our baker hesitates a lot, | get those waits down": whose pauses are meant; empty for somebody who has
  /// no name there, nothing where they are everybody's.
  std::optional<QString> pausingIn(const Part& told, const Step& step) const {
    constexpr SmallWords pausing = "hesitates pauses waits dawdles dithers stops",
                         leaving = "leaves takes makes",
                         all = "all every everybody everybody's everyone each";
    const Words& words = grammar_.words();
    const bool isOfAll = isTool(step, {"shorten_pauses", "delete_silences"}) && !step.speaker &&
                         step.places.isEmpty() && !step.except && !step.isForOthers;
    if (!isOfAll || !(told.isBackground || told.reading.isRemark) || hasAny(words, all)) return std::nullopt;
    const auto persons = grammar_.personsIn(told.begin, told.end);
    const bool isNamed = !persons.empty() && persons.front().begin == told.begin;
    int verb = isNamed ? persons.front().end : told.begin + grammar_.roleAt(told.begin);
    if (verb == told.begin && isOneOf(words[verb], "our my the")) verb += 2;  // "our baker"
    while (verb > told.begin && verb < told.end && isOneOf(words[verb], "always often just really sometimes"))
      ++verb;
    const bool isKnown = isNamed || grammar_.roleAt(told.begin) > 0;
    if (verb == told.begin || verb >= told.end ||
        !(isOneOf(words[verb], pausing) || (isKnown && isOneOf(words[verb], leaving))))
      return std::nullopt;
    return isNamed ? persons.front().name : QString();
  }

  /// How many words a complaint has behind which nothing but an excuse comes; 0 for any other request.
  int excusedAt(const std::vector<Part>& parts) const {
    constexpr SmallWords worse = "too worse unbearable awful terrible annoying";
    const Words& words = grammar_.words();
    const bool isOrdered = std::ranges::any_of(parts, [](const Part& part) {
      return !part.reading.isRemark && (!part.reading.steps.isEmpty() || part.reading.question);
    });
    for (int at = 1; at < words.size() && !isOrdered; ++at) {
      if (!moods_.excusesAt(at)) continue;
      const bool complainsOn =
          hasAny(words.mid(at), worse) || std::ranges::any_of(parts, [&](const Part& part) {
            return part.begin > at && !part.reading.steps.isEmpty();
          });
      if (!complainsOn) return words[at - 1].kind == Word::Kind::Break ? at - 1 : at;
    }
    return 0;
  }

  /// "... but that's ok"
  bool approves(const Part& part) const {
    static const int approving = meaning("approving"), fine = meaning("fine"), praise = meaning("praise");
    for (int at = part.begin; at < part.end; ++at)
      if (std::max({grammar_.length(at, approving), grammar_.length(at, fine), grammar_.length(at, praise)}) >
          0)
        return true;
    return false;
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

  /// "Export it, but first remove the ums"
  bool comesFirst(const Part& part) const {
    const Words& words = grammar_.words();
    int at = part.begin;
    if (at > 0 && words[at - 1].is("first")) --at;
    static const int noun = meaning("ordered");
    return words[at].is("first") && at + 1 < words.size() && grammar_.length(at + 1, noun) == 0 &&
           !numberAt(words, at + 1);  // "First ten seconds away"
  }

  /// "The two sentences at the end, delete the first of them": not the first of all
  bool picksOfSeveral(const Part& part, const Step& step) const {
    const Words& words = grammar_.words();
    const bool isOfAll =
        !step.places.isEmpty() && step.places[0].target.isSentence && step.places[0].target.text.isEmpty();
    for (int at = part.begin; isOfAll && at + 1 < words.size(); ++at)
      if (words[at].is("of") && isOneOf(words[at + 1], "them those these it that")) return true;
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

  /// Nothing but courtesies
  Refusal greeting() const {
    const auto has = [&](const char* key) {
      return std::ranges::any_of(grammar_.words(), [&](const Word& word) { return word.is(key); });
    };
    if (has("thanks") || has("thank") || has("thx") || has("cheers"))
      return {QStringLiteral("You're welcome."), {}};
    if (has("bye") || has("goodbye") || has("ciao") || (has("see") && has("you")))
      return {QStringLiteral("Goodbye!"), {}};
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
    if (next < end && grammar_.doingLength(next) == end - next) return true;
    const auto pronoun = std::find_if(words.begin() + next, words.end(), [](const Word& word) {
      return isAny(word, {"it", "that", "this", "them", "those", "these", "him", "her", "he", "she", "they",
                          "both", "one", "it's", "he's", "she's", "that's", "they're", "there"});
    });
    // "The ad, the um: all that has to go"
    return pronoun != words.end() && grammar_.subjectIn(next, int(pronoun - words.begin())).meaning < 0;
  }

  /// "We want to start with a joke, | so put “hello” first": whatever it seems to ask for, it tells why.
  bool isReasonFor(const Part& told, const std::vector<Part>& parts) const {
    const Words& words = grammar_.words();
    int joint = told.end, begin = told.begin;
    while (begin > 0 && words[begin - 1].kind != Word::Kind::Break) --begin;
    while (joint < words.size() && words[joint].kind == Word::Kind::Break) ++joint;
    return joint < words.size() && words[joint].is("so") && grammar_.statementAt(begin) &&
           std::ranges::any_of(
               parts,
               [&](const Part& part) {
                 return part.begin > joint && !part.reading.isRemark && !part.reading.steps.isEmpty();
               });
  }

  /// "Cut it. Also make the pause before it shorter": more than a remark, however it was read
  bool isOrdered(const Part& part) const {
    int first = part.begin;
    while (first + 1 < part.end && (grammar_.words()[first].kind == Word::Kind::Break ||
                                    isOneOf(grammar_.words()[first], "also and then please")))
      ++first;
    return isOneOf(grammar_.words()[first], "make set turn");
  }

  /// "The first um, not the second, | and the word “basically”": it shall go as well, and nobody asks about
  /// it.
  bool namesOnly(const Part& part) const {
    int first = part.begin;
    while (first + 1 < part.end && isOneOf(grammar_.words()[first], "and also")) ++first;
    const int next = first + 1;  // "... | what comes after that", but not "... and what does Bob say?"
    const bool isNamed = next < part.end && isOneOf(grammar_.words()[first], "what whatever") &&
                         grammar_.words().last().text != u"?" &&
                         (grammar_.namesSpeaker(next) ||
                          isOneOf(grammar_.words()[next], "comes follows came stands he she they i we"));
    if (isNamed && isHarmless(part.reading)) return true;
    return !part.reading.steps.isEmpty() && isHarmless(part.reading) && first < part.end &&
           isOneOf(grammar_.words()[first], "the word words his her my their every any all each") &&
           !moods_.isQuestion(part.begin, part.end);
  }

  /// "Mute Speaker 3 | and Bob is too loud", "Bob is too loud. Also, ..."
  bool isJoined(const Part& part) const {
    static const int joint = meaning("joint");
    constexpr int kLongest = 4;  // in words
    const Words& words = grammar_.words();
    const auto isAdding = [&](int at) {
      return at < words.size() && grammar_.length(at, joint) > 0 && !isOneOf(words[at], "but so");
    };
    int before = part.begin, behind = part.end;
    while (before > 0 && words[before - 1].kind == Word::Kind::Break) --before;
    while (behind < words.size() && words[behind].kind == Word::Kind::Break) ++behind;
    for (int at = std::max(0, before - kLongest); at < before; ++at)
      if (isAdding(at) && at + grammar_.length(at, joint) == before) return true;
    return isAdding(behind);
  }

  /// Who hears too much hissing may well mean the breaths.
  static bool isOfNoises(int thing) {
    static const MeaningSet noises(meanings({"noise", "breaths", "plosives"}));
    return noises.has(thing);
  }

  /// "Bob is too loud and Ann too quiet, even them out"
  static bool answers(const Reading& request, const Reading& complaint) {
    return std::ranges::any_of(request.steps, [&](const Step& step) {
      const int thing = thingOf(step), heard = complaint.subject.meaning;
      const bool isOfThing = thing >= 0 && (heard == thing || (isOfNoises(thing) && isOfNoises(heard)));
      return isOfThing ||
             isTool(step, {"set_auto_level", "correct_loudness", "set_word_volume_correction",
                           "set_master_gain"}) ||
             std::ranges::any_of(complaint.steps, [&](const Step& other) {
               return std::string_view(other.tool) == step.tool && other.speaker == step.speaker;
             });
    });
  }

  /// "It's too quiet, and remove the ums", "Speaker 3 is too loud, and his name is Tim": nothing else that is
  /// asked for answers the complaint.
  bool standsAlone(const Part& complaint, const std::vector<Part>& parts) const {
    const auto isAnswer = [&](const Part& part) {
      return part.limit || (!part.reading.isRemark && answers(part.reading, complaint.reading));
    };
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
    const bool isOfEdit =  // "Turn plosive repair off, it sounds dull"
        complaint.begin > parts.front().begin &&
        isOneOf(grammar_.words()[complaint.begin], "it it's its that that's they they're");
    if (complaint.isBackground || isOfEdit || !changesSomething(reading)) return false;
    if (!reading.question && onlyAsksFor({"rename_speaker", "set_speaker"})) return true;
    if (std::ranges::any_of(parts, isAnswer)) return false;
    if (isJoined(complaint)) return true;
    if (reading.question && !complainsOfLoudness(grammar_, complaint.begin, complaint.end)) return false;
    return onlyAsksFor({"rename_speaker", "set_speaker", "delete_fillers", "delete_profanity",
                        "shorten_pauses", "remove_adjacent_repeats", "set_breath_reduction",
                        "set_plosive_repair", "replace_text", "open_export", "switch_composition",
                        "create_composition", "duplicate_composition"});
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
    return holds(QString::fromStdString(step.arguments.dump())) ||
           holds(step.composition.value_or(QString())) || std::ranges::any_of(step.anyOf, holds) ||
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
        return &one != &other && (other.spoken.contains(one.arguments["replacement_text"].get<QString>()) ||
                                  (other.spoken == one.spoken && other.places == one.places &&
                                   other.arguments != one.arguments));
      if (isTool(one, {"change_speed"}))  // "Speed up the ad, nobody wants to hear that"
        return std::string_view(other.tool).starts_with("delete_") && !other.places.isEmpty() &&
               !one.places.isEmpty() && other.places[0].target == one.places[0].target;
      const int thing = thingOf(one);
      const bool isOtherLevel =  // "Exciter up and sublift down"
          one.level != Level::None && other.level != Level::None && one.level != other.level;
      const bool isSame =
          thing >= 0 ? thing == thingOf(other) : std::string_view(one.tool) == other.tool && !isOtherLevel;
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

  /// "... except the one | in the first sentence"
  std::optional<Target> placeOfOne(const Part& part) const {
    static const Subject nothing;
    const Words& words = grammar_.words();
    for (int at = part.begin; at + 2 < part.end; ++at) {
      if (!isOneOf(words[at], "one ones") || !isOneOf(words[at + 1], "in from at during about")) continue;
      if (const auto named = Clause(grammar_, at + 2, part.end, nothing).partIn()) return named->target;
      return Target{.kind = Target::Kind::Text,
                    .text = withoutArticle(grammar_.textOf(at + 2, part.end)),
                    .isSentence = true,
                    .isTopic = true,
                    .sentences = 0};
    }
    return std::nullopt;
  }
  /// Whether the last edit takes words, of which the ones there can stay.
  static bool sparesIn(QList<Step>& steps, const Target& place) {
    if (steps.isEmpty() || place.kind != Target::Kind::Text) return false;
    Step& last = steps.last();
    if (!last.places.isEmpty())  // "The “um” in the first sentence, the one in the last can stay"
      return !last.places[0].target.near.isEmpty() || std::string_view(last.places[0].argument) == "within";
    QStringList words = soughtBy(last);
    if (last.arguments.contains("phrases")) words = last.arguments["phrases"].get<QStringList>();
    if (words.isEmpty()) return false;
    last = {.tool = "delete_between", .speaker = last.speaker, .anyOf = words, .exceptIn = {place}};
    return true;
  }

  /// "My question can go, but the answer stays", "Ann's lines out, except her first sentence"
  static bool spares(QList<Step>& steps, const QList<Target>& spared) {
    const auto isAmount = [](const Target& part) {  // "Noise at -15 dB, I want to keep some atmosphere"
      return !part.isQuoted && isAny(wordsOf(part.text).value(0), {"some", "enough", "a"});
    };
    const auto isSetting = [](const Step& step) { return std::string_view(step.tool).starts_with("set_"); };
    bool isSpared =
        spared.isEmpty() || (std::ranges::all_of(spared, isAmount) && std::ranges::all_of(steps, isSetting));
    for (Step& step : steps) {
      const auto length = spared.size() == 1 ? durationAt(wordsOf(spared[0].text), 0) : std::nullopt;
      if (length && isTool(step, {"resize_pause"}) && step.arguments.value("duration_ms", 1) == 0) {
        step.arguments["duration_ms"] = int(length->value);  // "Cut the pause there, but leave half a second"
        for (Step::Place& place : step.places) place.target.spared.clear();
        return true;
      }
      const bool isOfPauses = isTool(step, {"shorten_pauses", "delete_silences"}) && !step.except;
      if (isOfPauses && spared.size() == 1 && spared[0].near.size() == 1 && spared[0].beside != 0) {
        step.except = Step::Place{spared[0].beside > 0 ? "after" : "before", spared[0].near[0]};
        return true;  // "Shorten the pauses, but the one after “winter” stays"
      }
      const bool isOfSpeaker = isTool(step, {"delete_speaker"}) && step.places.isEmpty() && step.speaker;
      if (isOfSpeaker && !spared.isEmpty()) step = deletingWithout(step, {});
      const bool isPlaced = !step.places.isEmpty() && step.places[0].target.kind == Target::Kind::Text;
      if (isPlaced) step.places[0].target.spared << spared;
      isSpared |=
          isPlaced || std::ranges::all_of(spared, [&](const Target& kept) { return isOther(step, kept); });
    }
    return isSpared;
  }
  /// "Remove the swear word, but leave the brick in": a text in which nothing is that the edit looks for
  static bool isOther(const Step& step, const Target& kept) {
    static const std::vector<int> parts =
        meanings({"advertisement", "greeted", "passage", "question", "sentence", "utterance"});
    const QStringList sought = soughtBy(step);
    const Words words = wordsOf(kept.text);
    const auto found = Lexicon::instance().meaningsIn(words);
    const auto isPart = [](const Lexicon::Found& phrase) {  // "... but leave the ad"
      return std::ranges::find(parts, phrase.meaning) != parts.end();
    };
    for (int at = 0; at < words.size(); ++at)  // "... except the first one"
      if (sought.contains(words[at].key) || ordinalAt(words, at) ||
          std::ranges::any_of(found[size_t(at)], isPart))
        return false;
    return !sought.isEmpty() && !words.isEmpty();
  }

  /// "My boss wants it on the web, can you do that": what is to be done stands in a remark.
  bool isDeputy(const Part& part) const {
    const QList<Step>& steps = part.reading.steps;
    return steps.size() == 1 && std::string_view(steps[0].tool) == "accept_pending" &&
           std::any_of(grammar_.words().begin() + part.begin, grammar_.words().begin() + part.end,
                       [](const Word& word) { return word.is("do"); });
  }

  /// "Tom, turn the heating down"
  bool isSaidToOther(const Plan& plan) const {
    const Words& words = grammar_.words();
    return words.size() > 2 && words[0].kind == Word::Kind::Plain && words[1].text == u"," &&
           grammar_.isStrange(0) && !grammar_.namesSpeaker(0) && changesSomething({.steps = plan.steps}) &&
           std::ranges::none_of(plan.steps, [&](const Step& step) { return isAbout(step, words[0].text); });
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
    const auto isLoudness = [&](int at) {  // "Bring this to -16 LUFS"
      return words[at].is("this") && at + 1 < words.size() &&
             (isOneOf(words[at + 1], "to at minus") || numberAt(words, at + 1));
    };
    auto pronoun = std::ranges::find_if(words, [&](const Word& word) { return pronouns.contains(word.key); });
    if (words.size() > kLongest) pronoun = words.end();
    const bool isOfLoudness = plan.steps.size() == 1 && plan.steps[0].arguments.contains("target_lufs");
    for (int at = 0; isOfLoudness && pronoun == words.end() && at < words.size(); ++at)
      if (isLoudness(at)) pronoun = words.begin() + at;
    if (!grammar_.hasSelection() || plan.steps.size() != 1 || pronoun == words.end() ||
        !ofAll.contains(QLatin1String(plan.steps[0].tool)))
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

  /// The one that is open then: "a new version with only Bob, and call it Summer"
  static Step* newVersionIn(QList<Step>& steps) {
    const auto opens = [](const Step& step) { return makesVersion(step) || step.composition; };
    const auto opened = std::find_if(steps.rbegin(), steps.rend(), opens);
    return opened != steps.rend() && makesVersion(*opened) ? &*opened : nullptr;
  }

  static bool tellsName(const Reading& reading) {
    return reading.isCorrection && reading.steps.size() == 1 && isTool(reading.steps[0], {"rename_speaker"});
  }

  /// "Bob's real name is Robert, | but everybody calls him Bob"
  bool isDoubtfulName(const Part& name, const std::vector<Part>& parts) const {
    return tellsName(name.reading) && std::ranges::any_of(parts, [&](const Part& part) {
             return part.isBackground && !part.limit && part.begin > name.end && part.begin <= name.end + 2 &&
                    grammar_.words()[part.begin - 1].is("but");
           });
  }

  /// "Speaker 3 is only our neighbour Gerd, | take him out"
  static bool needsNoName(const Reading& reading, const Reading& before) {
    return tellsName(before) && reading.steps.size() == 1 && isTool(reading.steps[0], {"delete_speaker"}) &&
           reading.steps[0].speaker == before.steps[0].speaker;
  }

  /// "Give Speaker 3 a name, he's called Otto"
  static bool isNamedBehind(const Reading& question, const std::vector<Part>& parts) {
    return question.question->completion.startsWith(u"rename ") &&
           std::ranges::any_of(parts, [&](const Part& part) {
             return std::ranges::any_of(part.reading.steps, [&](const Step& step) {
               return isTool(step, {"rename_speaker"}) &&
                      (step.speaker == question.subject.speaker ||
                       step.arguments["new_speaker"].get<QString>() == question.subject.speaker);
             });
           });
  }

  /// "Speaker 3 is my husband dave, | put his name in"
  static std::optional<Step> nameToldBefore(const Reading& question, const std::vector<Part>& parts) {
    if (!question.question->completion.startsWith(u"rename ")) return std::nullopt;
    for (const Part& part : parts) {
      const auto& told = part.reading.question;
      if (!part.reading.isRemark || !told || told->options.isEmpty() ||
          part.reading.subject.speaker != question.subject.speaker)
        continue;
      const Understanding meaning = understand(told->options[0].request, {});
      const Plan* const plan = std::get_if<Plan>(&meaning);
      if (plan != nullptr && plan->steps.size() == 1 && isTool(plan->steps[0], {"rename_speaker"}))
        return plan->steps[0];
    }
    return std::nullopt;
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

  /// "Music down, | but only under Ann"
  bool restricts(const Part& part) const {
    const Words& words = grammar_.words();
    const int first = part.begin + int(words[part.begin].is("but"));
    return first < part.end && isOneOf(words[first], "only just") && !grammar_.statementAt(first);
  }

  /// "The station wants -23 LUFS, | bring it there": what is to be reached stands in the remark.
  std::optional<Step> reaching(const Part& part, const std::vector<Part>& parts) const {
    constexpr SmallWords idle =
        "make it us we so do that this bring get put take there to fit match adjust please can could you set "
        "then mine ours the my our episode recording file show podcast programme program gap difference "
        "close hit reach meet fix";
    const Words& words = grammar_.words();
    if (part.end - part.begin < 2 || std::any_of(
                                         words.begin() + part.begin, words.begin() + part.end,
                                         [&](const Word& word) { return !isOneOf(word, idle); }))
      return std::nullopt;
    for (const Part& told : parts)
      if (told.end <= part.begin && told.reading.isRemark && told.reading.steps.size() == 1 &&
          isTool(told.reading.steps[0], {"measure_loudness"}) && lufsIn(told.reading.steps[0]))
        return Step{.tool = "set_master_gain",
                    .arguments = {{"target_lufs", *lufsIn(told.reading.steps[0])}}};
    return std::nullopt;
  }

  /// "They want -14 LUFS, | can you get it there?": no request of its own
  std::optional<Step> reachingBehind(const Part& told) const {
    constexpr SmallWords doing = "get bring do make put take match hit reach meet fix adjust set close",
                         idle =
                             "it so that this there to please can could you now then for me us mine ours the "
                             "my our episode recording file show podcast programme program difference gap "
                             "go ahead and just";
    int behind = told.end;
    for (int at = told.begin; at < told.end; ++at)
      if (const auto loudness = lufsAt(grammar_.words(), at)) behind = at + loudness->length;
    const Words words = grammar_.words().mid(behind);
    const auto lufs = told.reading.isRemark && told.reading.steps.size() == 1 &&
                              isTool(told.reading.steps[0], {"measure_loudness"})
                          ? lufsIn(told.reading.steps[0])
                          : std::nullopt;
    const bool isAsked =  // but not "can it do that?"
        hasAny(words, doing) &&
        hasAny(words, "it that this so mine ours episode recording file show podcast difference gap") &&
        (!hasAny(words, "can could") || hasAny(words, "you")) &&
        std::ranges::all_of(words, [&](const Word& word) {
          return word.kind == Word::Kind::Break || isOneOf(word, doing) || isOneOf(word, idle);
        });
    if (!lufs || !isAsked) return std::nullopt;
    return Step{.tool = "set_master_gain", .arguments = {{"target_lufs", *lufs}}};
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

  /// "He should say “the loaf was a brick”, without the cursing"
  bool describesText(const Part& part, const QList<Step>& before) const {
    return !before.isEmpty() && before.last().arguments.contains("replacement_text") &&
           grammar_.words()[part.begin].is("without");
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
    return !before.isEmpty() && isTool(step, {"shorten_pauses", "delete_silences"}) &&
           isTool(before.last(), {"shorten_pauses"}) && !before.last().remark.isEmpty() &&
           (step.remark.isEmpty() || isTool(step, {"delete_silences"})) &&
           before.last().places == step.places;
  }

  /// "Cut the sponsor, from “Before” to “checkout”" is one cut.
  bool tellsWhere(const Part& part, const Step& step, const QList<Step>& before) const {
    const auto isCut = [](const Step& cut) {
      return std::string_view(cut.tool).starts_with("delete_") && cut.places.size() == 1;
    };
    if (before.isEmpty() || !isCut(before.last()) || !isCut(step)) return false;
    const Target& described = before.last().places[0].target;
    const bool isJudged =  // "Bob's hello is superfluous. | Remove “Thanks for having me”"
        step.places[0].target.isQuoted && hasVerb(part) && isJudgedBefore(part.begin);
    if (described.isTopic && isJudged) return true;
    const bool isOnly =  // "No more ads, | delete just the sentence with the code"
        part.verbAt >= 0 && part.verbAt + 1 < part.end &&
        isOneOf(grammar_.words()[part.verbAt + 1], "just only");
    return (described.isTopic || described.isTurn) &&
           (isOnly || step.places[0].target.kind == Target::Kind::Between);
  }

  bool isJudgedBefore(int at) const {
    const Words& words = grammar_.words();
    while (at > 0 && words[at - 1].kind == Word::Kind::Break) --at;
    for (int verb = at - 1; verb > 0 && words[verb].kind != Word::Kind::Break; --verb)
      if (isOneOf(words[verb], "is are isn't aren't was were")) return true;
    return false;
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
    const auto isOfPassage = [](const Step& step) {
      return isTool(step, {"delete_between", "delete_sentences"}) && step.places.size() == 1 &&
             step.places[0].target.kind == Target::Kind::Text;
    };
    // "Cut the part about the winter, only the words “during a long winter”"
    if (isOfPassage(step) && step.places[0].target.isQuoted && !step.places[0].target.isSentence &&
        !steps.isEmpty() && isOfPassage(steps.last()) && steps.last().places[0].target.isTopic)
      return true;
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

  /// "A second or so of quiet would be lovely": a length, and nothing else but that it is liked
  std::optional<double> lengthToldIn(const Part& part) const {
    constexpr SmallWords idle =
        "or so of quiet silence air pause rest calm would will should is are be do does make it it's that's "
        "that this lovely nice great perfect enough fine good ideal plenty best about around roughly maybe "
        "say "
        "just for long please i think there a an the must suffices suffice";
    const Words& words = grammar_.words();
    std::optional<double> told;
    for (int at = part.begin; at < part.end;) {
      const auto length = told ? std::nullopt : durationAt(words, at);
      if (length) told = length->value;
      if (!length && words[at].kind != Word::Kind::Break && !isOneOf(words[at], idle)) return std::nullopt;
      at += length ? length->length : 1;
    }
    return told;
  }
  static bool takesLength(const QList<Step>& steps) {
    return !steps.isEmpty() && isTool(steps.last(), {"insert_pause", "resize_pause"}) &&
           steps.last().arguments.contains("duration_ms");
  }
  /// Whether nothing else was told before
  static bool setLength(Step& pause, double length) {
    const bool isSame = pause.arguments["duration_ms"] == int(length);
    if (pause.remark.isEmpty() && !isSame) return false;
    pause.arguments["duration_ms"] = int(length);
    pause.remark.clear();
    return true;
  }

  /// "It feels like a phone call, | all those holes in it": what it is that disturbs
  QString faultToldBehind(const Part& complaint) const {
    const Words& words = grammar_.words();
    for (int at = complaint.begin + 1; at + 2 < words.size(); ++at) {
      if (words[at - 1].kind != Word::Kind::Break || !words[at].is("all") ||
          !isOneOf(words[at + 1], "that this those these the"))
        continue;
      int end = at + 2;
      while (end < words.size() && words[end].kind != Word::Kind::Break) ++end;
      const bool isLast = std::all_of(words.begin() + end, words.end(),
                                      [](const Word& word) { return word.kind == Word::Kind::Break; });
      if (isLast && grammar_.subjectIn(at + 2, end).meaning >= 0)
        return QStringLiteral("there is too much ") + grammar_.textOf(at + 2, end);
    }
    return {};
  }

  /// "Ann is too quiet, | I keep reaching for the volume knob": one wish, told twice
  bool complainsAgain(const Part& part, const Step& step, const QList<Step>& before) const {
    const auto isOfLoudness = [](const Step& other) {
      return isTool(other, {"set_auto_level", "set_word_volume_correction", "set_speaker_gain"});
    };
    return part.reading.isRemark && isTool(step, {"set_auto_level", "set_word_volume_correction"}) &&
           (!isJoined(part) || PlainStatement::isOfUser(grammar_.words()[part.begin])) &&
           std::ranges::any_of(before, isOfLoudness);
  }

  /// "Go to the ad and play it", "from the top, I want to listen to all of it"
  static bool playsThere(const Step& step, const QList<Step>& before) {
    if (before.isEmpty() || !isTool(before.last(), {"go_to_words"})) return false;
    if (isTool(step, {"set_playback"})) return step.arguments.value("action", "") == "play";
    if (!isTool(step, {"go_to_words"}) || !step.arguments.value("play", false)) return false;
    const auto isAll = [](const Step::Place& place) { return place.target.kind == Target::Kind::Everything; };
    const Target start = before.last().places.value(0, {"", {}}).target;
    return step.places == before.last().places ||
           (start.kind == Target::Kind::Time && start.startMs == 0 && start.endMs == 0 &&
            std::ranges::all_of(step.places, isAll));
  }

  /// "Play the last sentence with my volume at 100": it begins so.
  static bool isForPlay(const Step& step, const QList<Step>& before) {
    return isTool(step, {"set_player_volume", "set_playback_speed"}) && !before.isEmpty() &&
           isTool(before.last(), {"go_to_words"}) && before.last().arguments.value("play", false);
  }

  /// "Delete the um, but only in the text"
  bool cutsOnlyText(const Plan& plan) const {
    static const int writing = meaning("in writing");
    const auto cuts = [](const Step& step) {
      return std::string_view(step.tool).starts_with("delete_") || isTool(step, {"remove_adjacent_repeats"});
    };
    if (!std::ranges::all_of(plan.steps, cuts)) return false;
    const Words& words = grammar_.words();
    for (int at = 0; at < words.size(); ++at)
      for (int end = at + grammar_.length(at, writing), word = at; word < end; ++word)
        if (isOneOf(words[word], "only just not without")) return true;
    return false;
  }

  /// "Cut the ad and paste it at the end"
  static bool putsBack(const Step& step, const QList<Step>& before) {
    return isTool(step, {"move_between"}) && !before.isEmpty() &&
           isTool(before.last(), {"delete_between", "delete_sentences"}) &&
           before.last().places.size() == 1 && before.last().places[0].target == step.places[0].target;
  }

  /// "Lift the ad and put it at the end" makes nothing louder.
  bool isLifted(const Step& step, const Part* before, const QList<Step>& steps) const {
    return isTool(step, {"move_between"}) && !steps.isEmpty() && isTool(steps.last(), {"correct_loudness"}) &&
           before != nullptr && grammar_.words()[std::max(before->verbAt, 0)].is("lift") &&
           steps.last().places.size() == 1 && steps.last().places[0].target == step.places[0].target;
  }

  /// "Remove the ums in the ad | and the last sentence": they go there, too, and not that sentence.
  static bool isOtherPlace(const Reading& reading, const QList<Step>& before) {
    const auto hasPlace = [](const Step& step, const char* argument) {
      return step.places.size() == 1 && std::string_view(step.places[0].argument).starts_with(argument);
    };
    const auto isThere = [&](const Step& step) {
      return hasPlace(step, "within") || isTool(step, {"set_background_noise_range", "treat_breaths",
                                                       "repair_plosives", "correct_loudness"});
    };
    return !reading.steps.isEmpty() && !before.isEmpty() && isThere(before.last()) &&
           before.last().places.size() == 1 &&
           isTool(reading.steps[0], {"delete_between", "delete_sentences"}) &&
           hasPlace(reading.steps[0], "target");
  }

  /// "Throw out all the others, just Bob stays"
  bool tellsWhatStays(const Step& step, const QList<Step>& before) const {
    const auto isKept = [](const Step& step) { return std::string_view(step.tool) == "keep_only"; };
    return !grammar_.hasSelection() && isKept(step) && !before.isEmpty() && isKept(before.last()) &&
           before.last().places.size() == 1 && before.last().places[0].target == Target();
  }

  /// "Remove Ann, | I only need the guest": why she goes. "Only Bob, | no Ann": so she is gone.
  bool needsOnly(const Part& part, const Step& step, const QList<Step>& before) const {
    if (isTool(step, {"delete_speaker"}) && !before.isEmpty() && isTool(before.last(), {"keep_only"}) &&
        before.last().speaker && step.places.isEmpty())
      return before.last().speaker != step.speaker;
    return isTool(step, {"keep_only"}) && !before.isEmpty() && isTool(before.last(), {"delete_speaker"}) &&
           PlainStatement::isOfUser(grammar_.words()[part.begin]);
  }

  /// "Remove the silences, I want no gaps": what would be taken for granted has nothing left to do.
  static bool areGone(const Step& step, const QList<Step>& before) {
    return isTool(step, {"shorten_pauses"}) && !step.remark.isEmpty() &&
           std::ranges::any_of(before, [&](const Step& other) {
             return isTool(other, {"delete_silences"}) && other.places == step.places && !other.speaker &&
                    other.arguments.value("longer_than_ms", 0) <= step.arguments.value("longer_than_ms", 0);
           });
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

  /// "A bit more exciter, | maybe 30 %": the level that somebody names behind a mere "more"
  static Step* roughStepIn(QList<Step>& steps, const Step& level) {
    const auto rough = std::ranges::find_if(steps, [&](const Step& other) {
      return other.level != Level::None && other.change != 0 && !other.remark.isEmpty() &&
             level.level == Level::None && std::string_view(other.tool) == level.tool &&
             other.speaker == level.speaker && other.places == level.places &&
             level.arguments.contains(controlOf(other.level).argument);
    });
    return rough == steps.end() ? nullptr : &*rough;
  }

  /// "Cut the pause after “hello”, well, half of it": nobody wants both.
  static bool changesPauseAgain(const Step& step, const QList<Step>& before) {
    const auto isOfPause = [](const Step& one) {
      return isTool(one, {"resize_pause", "insert_pause"}) && one.places.size() == 1;
    };
    return isOfPause(step) && std::ranges::any_of(before, [&](const Step& other) {
             return isOfPause(other) &&
                    std::string_view(other.places[0].argument) == step.places[0].argument &&
                    other.places[0].target == step.places[0].target && !isSame(step, other);
           });
  }

  /// "Undo that, take it back" is one step, "undo, undo" are two.
  bool isSaidAgain(const Part& part, const Part* before, const Step& step, const QList<Step>& steps) const {
    const Words& words = grammar_.words();
    return before != nullptr && !steps.isEmpty() && std::string_view(step.tool) == steps.last().tool &&
           isTool(step, {"undo", "redo"}) && !before->reading.steps.isEmpty() &&
           std::string_view(before->reading.steps.last().tool) == step.tool && part.begin != before->begin &&
           words[part.begin].key != words[before->begin].key && !words[part.begin - 1].is("then");
  }

  /// "Nobody needs this, cut it" is one cut. "Undo, undo" is two steps.
  static bool repeats(const QList<Step>& steps, const Step& step) {
    return !isTool(step, {"undo", "redo"}) && step.level == Level::None &&
           std::ranges::any_of(steps, [&](const Step& other) { return isSame(step, other); });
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

  const QString& request_;
  const Grammar& grammar_;
  const Moods moods_{grammar_};
  const Subject& before_;
};

/// Another text is heard, too, where that is asked for with it, or beside it: "..., and let him say it".
std::vector<Part> withVoices(std::vector<Part> parts, const Grammar& grammar) {
  Hearing beside;
  int at = 0;
  for (const Part& part : parts) {
    if (part.reading.steps.isEmpty() && !part.reading.question) continue;
    beside.add(hearingIn(grammar, at, part.begin));
    at = part.end;
  }
  beside.add(hearingIn(grammar, at, int(grammar.words().size())));
  for (Part& part : parts) {
    Hearing hearing = hearingIn(grammar, part.begin, part.end);
    const QString asked = hearing.isHeard() ? hearing.inWords() : QString();
    hearing.add(beside);
    for (Step& step : part.reading.steps)
      if (hearing.isHeard() && isTool(step, {"replace_text"})) step.beHeard(hearing.speaker);
    if (!part.reading.question) continue;
    const auto ask = [&](QString& request) {
      if (request.startsWith(u"change ")) request += asked;
    };
    for (Question::Option& option : part.reading.question->options) ask(option.request);
    ask(part.reading.question->completion);
  }
  return parts;
}

}  // namespace

Understanding joined(const std::vector<Part>& parts, const QString& request, const Grammar& grammar,
                     const Subject& before) {
  return Joining(request, grammar, before).join(withVoices(parts, grammar));
}
