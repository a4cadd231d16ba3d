#include "backend/assistant/language/deeds.h"

#include <cmath>

#include "backend/assistant/language/controls.h"
#include "backend/assistant/sentence_search.h"
#include "backend/text/spoken_kinds.h"
#include "core/wire/engine_tools.h"

namespace {

using Kind = Target::Kind;
using Unit = Amount::Unit;
using Role = Amount::Role;

Target timeFrom(double startMs, double endMs = double(Target::kToTheEnd)) {
  return {.kind = Kind::Time, .startMs = qint64(startMs), .endMs = qint64(endMs)};
}

/// What is selected, or was spoken of last
std::optional<Target> partAtHand(const Context& context) {
  return context.recording.hasSelection ? Target() : context.last.about.part;
}

/// “Sourdough” are words, "the part about sourdough" is more.
Target partWith(const QString& text, const Said& said) {
  const Target about = partAbout(text, said);
  const bool isPart = said.has(
      "sentence sentences question answer line lines part bit story section remark comment joke "
      "anecdote thing stuff business passage");
  return isPart || about.count == 0 ? about : wordsThat(text);
}

/// What an amount makes of a value: `factor` times that, plus `change`. A value that is set has no factor.
struct Aim {
  double factor = 1;
  double change = 0;
  bool isGuess = false;  ///< Nobody said how much.
};

/// "Player volume 50 %": it becomes that, and doesn't change by it.
std::optional<Amount> amountFor(const Control& control, const Said& said) {
  auto amount = said.amount();
  if (amount && control.unit != Control::Unit::Decibels && !said.isMoved()) amount->role = Role::To;
  return amount;
}

/// "To half a second", "by 3 dB", "20 % less", "twice as long". Nothing for an amount of something else
std::optional<Aim> aimOf(const Control& control, int sign, const std::optional<Amount>& amount) {
  using enum Control::Unit;
  if (!amount || amount->isVague())
    return Aim{.change = sign * control.step * (amount && amount->is(Unit::Lot) ? 2 : 1), .isGuess = true};
  const Unit unit = amount->unit;
  const bool isSet = amount->role != Role::Any && !amount->isChange, isPercent = unit == Unit::Percent,
             isOfDecibels = control.unit == Decibels;
  double number = unit == Unit::Half ? 0.5 : amount->number;
  if (unit == Unit::Milliseconds ? control.unit != Milliseconds : unit == Unit::Decibels && !isOfDecibels)
    return std::nullopt;
  if (unit == Unit::Half || unit == Unit::Times || (isPercent && control.unit != Percent)) {
    double share = !isPercent ? number : isSet ? number / 100 : 1 + sign * number / 100;
    if (!isSet && sign * (share - 1) < 0)  // "Up by half", "two times quieter"
      share = sign > 0 ? 1 + share : 1 / share;
    const double heard = std::round(20 * std::log10(std::max(0.01, share)));
    if (isOfDecibels) return Aim{.factor = isPercent && isSet ? 0.0 : 1.0, .change = heard};
    const bool isLevel = control.unit == Factor && (isSet || !isPercent);
    return isLevel ? Aim{.factor = 0, .change = share} : Aim{.factor = share};
  }
  if (unit == Unit::None && control.unit == Milliseconds && number <= 60) number *= 1000;
  if (isSet || control.unit == Factor) return Aim{.factor = 0, .change = number};
  return Aim{.change = amount->isSigned ? number : sign * number};
}

/// "From 0:10 to 0:20", "the first 5 seconds of Bob's part", "0:30"
std::optional<Target> timeIn(const Said& said) {
  if (const auto range = said.range()) return timeFrom(range->first, range->second);
  const QList<Amount> times = said.times();
  if (times.size() != 1) return std::nullopt;
  const double time = times[0].number;
  if (times[0].isMoment) return momentAt(qint64(time));
  const int end = said.names("each both") ? 0 : int(said.has("start beginning")) - int(said.has("end")),
            place = said.place() == 0 ? end : said.place();  // "2 seconds off the end"
  const auto limit = limitIn(said);
  if (place == 0 && said.side() == 0) return std::nullopt;
  Target part = place < 0 ? timeFrom(-time) : timeFrom(0, time);
  const QString speaker = said.speakers().value(0);
  if (place == 0) part.beside = said.side();  // "5 seconds after “welcome”"
  if (limit)
    part.near = {*limit};
  else if (!speaker.isEmpty())
    part.near = {{.kind = Kind::Turns, .speaker = speaker, .occurrence = place}};
  return part;
}

/// "The last word", and nobody says which one that is
bool isOfWords(const Said& said) {
  return said.place() != 0 && said.text().isEmpty() && said.names("word words");
}

/// "The second sentence", "Ann's question", "his last answer", "honey"
std::optional<Target> namedPart(const Said& said) {
  if (isOfWords(said)) return std::nullopt;
  const auto limit = limitIn(said);
  const QString text = said.text(), speaker = said.speakers().value(0);
  const Said rest = said.withoutLimit();
  const bool isPlain = said.side() == 0 && said.place() == 0 && text.isEmpty();
  if (isPlain && !said.passage().isEmpty() && !rest.passage().isEmpty()) {  // "The ad in the first minute"
    Target part = sentenceAbout(said.passage());
    part.speaker = speaker;
    if (limit) part.near = {*limit};
    return part;
  }
  if (isPlain && limit && speaker.isEmpty() && !rest.names("question questions answer answers reply"))
    return limit;
  const bool isAnswer = said.isOf("answer answers reply"),
             isQuestion = !isAnswer && !(limit && limit->isQuestion) && said.isOf("question questions"),
             isCounted = limit || said.place() != 0 || isQuestion || isAnswer,
             isTurn = isAnswer || (!isQuestion && text.isEmpty() && said.place() != 0 && !speaker.isEmpty() &&
                                   !said.isOf("sentence sentences line lines thing"));
  if (!isCounted && text.isEmpty()) return std::nullopt;
  Target part = isCounted ? Target{.text = text, .isTopic = !text.isEmpty()} : partWith(text, said);
  if (isCounted) {
    part.kind = isTurn ? Kind::Turns : Kind::Sentences;
    part.count = said.count();
  }
  part.isQuestion = isQuestion;
  part.isAnswer = isAnswer;
  part.occurrence = said.place();
  part.isPassage |= part.occurrence != 0 && said.isOf("line lines");  // Perhaps all in a row
  part.isEvery = part.occurrence == 0 && said.has("all every each both questions answers");
  if (limit) part.near = {*limit};
  part.beside = said.side();
  if (!limit || limit->speaker.isEmpty()) part.speaker = speaker;
  return part;
}

}  // namespace

Read does(const Step& step, const Topic& about) { return Plan{.steps = {step}, .about = about}; }

Read toSpeakers(Step step, const Said& said, const Context&) {
  if (step.is("delete_speaker") &&  // "All he says about ...", "Bob's oven"
      (said.namesHisThing() || said.place() != 0 || said.has("question questions answer about nothing")))
    return std::nullopt;
  Plan reading;
  if (said.speakers().size() == 2) said.has("both");
  for (const QString& speaker : said.whom()) {
    step.speaker = reading.about.speaker = speaker;
    reading.steps << step;
  }
  return reading.steps.isEmpty() ? std::nullopt : Read(reading);
}

Read toPart(Step step, const std::optional<Target>& part, int side) {
  if (!part) return std::nullopt;
  const bool takesMany = step.is("delete_sentences") || step.is("keep_only") || step.is("measure_segments");
  const char* const whole = takesMany ? "targets" : "target";
  step.places.prepend({side < 0 ? "before" : side > 0 ? "after" : whole, *part});
  return does(step, {.part = part, .speaker = part->speaker});
}

Target momentAt(qint64 ms) { return {.kind = Kind::Time, .startMs = ms, .endMs = ms}; }

Target wordsThat(const QString& text) { return {.kind = Kind::Words, .text = text, .isQuoted = true}; }

Target sentenceAbout(const QString& text, bool isQuoted) {
  const QString name = withoutArticle(text);
  const bool isAd = isAny(wordsOf(name).value(0), kAds) && !isKindOfPassage(name);  // Not its code
  if (isAd || (!isQuoted && isKindOfPassage(name)))
    return {.kind = Kind::Sentences, .text = isAd ? "ad" : name, .isTopic = true, .count = 0};
  if (isQuoted && text.contains(". ")) return wordsThat(text);  // Two of them
  return {.kind = Kind::Sentences, .text = text, .isQuoted = isQuoted, .isTopic = !isQuoted};
}

Target partAbout(const QString& text, const Said& said) {
  Target part = sentenceAbout(text, said.isQuoted());
  part.isQuestion = part.isTopic && said.isTextOf("question");
  part.isAnswer = part.isTopic && said.isTextOf("answer");
  part.isPassage = part.isTopic && part.count != 0 && !said.isTextOf("sentence line question answer");
  if (part.isTopic && said.isTextOf("bit part says say said section")) part.count = 0;
  return part;
}

std::optional<Target> limitIn(const Said& said) {
  const auto limit = said.limit();
  const auto time = limit ? timeIn(*limit) : std::nullopt;
  return time || !limit ? time : namedPart(*limit);
}

bool keepWithin(Plan& reading, const Said& said) {
  const auto isPlaced = [](const Step& step) { return !step.places.isEmpty(); };
  if (reading.steps.isEmpty() || std::ranges::any_of(reading.steps, isPlaced) || !said.hasOpenLimit())
    return true;
  const auto canBe = [](const Step& step) {
    const EngineTool* const tool = engineTool(step.is("delete_fillers") ? "delete_phrases" : step.tool);
    const bool isGoal = step.factor == 0 && step.change != kLowestLevel;  // Each word has a level of its own.
    return (step.is("set_speaker_gain") && !isGoal) ||
           (tool && std::ranges::count(tool->arguments, "within", &ToolArgument::name) > 0);
  };
  auto limit = limitIn(said);
  if (!limit || !std::ranges::all_of(reading.steps, canBe)) return false;
  if (said.side() != 0) limit = allBeside(said.side(), *limit);
  for (Step& step : reading.steps) {
    if (step.is("delete_fillers"))
      step = {
          .tool = "delete_phrases",
          .arguments = {{"phrases", step.arguments.value("words", Json(kFillers))}, {"filler_safe", true}}};
    step.places = {{"within", *limit}};
    if (!step.is("set_speaker_gain")) continue;
    const Target his = {
        .kind = Kind::Turns, .speaker = step.speaker.value_or(QString()), .isEvery = true, .near = {*limit}};
    step.tool = "correct_loudness";  // What he says there is that much louder.
    step.level = Level::Part;
    step.mayBeGoal = false;
    step.places = {{"target", his.speaker.isEmpty() ? *limit : his}};
    step.speaker.reset();
  }
  return true;
}

Target allBeside(int side, const Target& spot) {
  if (spot.startMs == spot.endMs)
    return side < 0 ? timeFrom(0, double(spot.startMs)) : timeFrom(double(spot.startMs));
  const QList<Target> before = {momentAt(0), spot}, after = {spot, momentAt(Target::kToTheEnd)};
  return {.kind = Kind::Between, .ends = side < 0 ? before : after, .leavesEnds = true};
}

std::optional<Target> spotIn(const Said& said, const Context& context, bool mayBeLength) {
  said.has("before after behind following");  // Whoever asks for a spot knows on which side.
  if (const QString text = said.text(); !text.isEmpty()) return partWith(text, said);
  const bool isPart = said.withoutLimit().names("sentence line question answer");
  if (!isPart && said.side() != 0)  // "A pause after the first sentence"
    if (const auto limit = limitIn(said)) return limit;
  if (!said.passage().isEmpty() || said.has("sentence line question answer"))
    if (const auto part = namedPart(said)) return part;
  if (const auto time = said.times(!mayBeLength); !time.isEmpty()) return momentAt(qint64(time[0].number));
  const QString speaker = context.recording.hasSelection ? QString() : said.speakers().value(0);
  if (speaker.isEmpty()) return partAtHand(context);
  return Target{.kind = Kind::Turns, .speaker = speaker, .occurrence = 1};
}

bool namesPart(const Said& said, const Context& context) {
  return context.recording.hasSelection || !said.text().isEmpty() || said.place() != 0 ||
         !said.passage().isEmpty() || said.has("answer answers question questions that this it here there");
}

std::optional<Target> partIn(const Said& said, const Context& context) {
  const bool areTwo =  // "The last question and its answer"
      said.hasJoint() && said.names("question questions") && said.names("answer answers reply");
  if (areTwo || isOfWords(said)) return std::nullopt;
  const int side = said.side();
  if (side != 0 && said.isOf("everything all anything"))
    if (const auto limit = limitIn(said)) return allBeside(side, *limit);
  if (auto time = timeIn(said)) {
    if (time->startMs != time->endMs) return time;
    if (said.names("begins starts ends stops")) return std::nullopt;  // So it is.
    if (said.has("end stop off")) return allBeside(1, *time);         // "It should end at 0:05"
    if (said.has("begin beginning start")) return allBeside(-1, *time);
    if (!said.has("sentence line part bit")) return std::nullopt;  // "The laughing at 2:30"
    return Target{.kind = Kind::Sentences, .near = {*time}};
  }
  const QStringList speakers = said.speakers();
  if (said.hasTimes() || speakers.size() > 1) return std::nullopt;
  const QString text = said.text(), other = said.other(), speaker = speakers.value(0);
  const bool isToEnd = other.isEmpty() && said.has("from") && said.has("end");
  if (!text.isEmpty() && (isToEnd || !other.isEmpty()))
    return Target{.kind = Kind::Between,
                  .ends = {wordsThat(text), isToEnd ? momentAt(Target::kToTheEnd) : wordsThat(other)},
                  .leavesEnds = said.has("between")};
  if (text.isEmpty() && (side != 0 || said.limit())) return namedPart(said);
  auto atHand = partAtHand(context);
  const bool areThey = said.has("them these those"),
             isIt = areThey || said.has("this it that here selected selection marked");
  const int next = int(said.has("next after following")) - int(said.has("before previous"));
  if (atHand && text.isEmpty() && next != 0)
    return Target{.kind = Kind::Sentences, .count = said.count(), .near = {*atHand}, .beside = next};
  if (atHand && text.isEmpty() && isIt && said.place() == 0) {
    if (atHand->kind == Kind::Words && said.has("sentence line")) atHand->kind = Kind::Sentences;
    atHand->isEvery |= areThey && atHand->kind != Kind::Selection;
    return atHand;
  }
  if (auto part = namedPart(said)) {
    const bool isOfIt = context.last.steps.value(0).is("transcript_lines") ||  // "The second sentence can go"
                        said.has("its there") || (!context.isFirst && part->isAnswer) ||
                        (said.has("of") && said.has("it that"));
    if (isOfIt && context.last.about.part && part->near.isEmpty()) {
      part->near = {*context.last.about.part};
      if (part->occurrence == 0) part->beside = int(part->isAnswer);  // "Its answer"
    }
    return part;
  }
  if (!speaker.isEmpty() && said.namesHisThing()) return std::nullopt;  // "Ann's introduction"
  if (!speaker.isEmpty()) return Target{.kind = Kind::Turns, .speaker = speaker, .isEvery = true};
  return isIt || context.recording.hasSelection ? atHand.value_or(Target()) : std::optional<Target>();
}

Read undoNamed(Thing thing, const QString& who, int place, const Context& context) {
  const QString speaker = who == kHim ? context.last.about.speaker : who;
  const QList<Change>& changes = context.recording.last.changes;
  for (qsizetype i = changes.size() + std::min(0, place + 1); i-- > 0;) {
    Change named = changes[i];
    named.removeIf([&](const Step& back) {
      return (thing != Thing::Other && thingOf(back.of) != thing) ||
             (!speaker.isEmpty() && back.whose != speaker);
    });
    if (named.isEmpty()) continue;
    if (i == changes.size() - 1 && named.size() == changes[i].size()) return Plan{.takenBack = 1};
    Plan reading;
    for (const Step& back : std::as_const(named)) {
      if (back.alone.isEmpty())
        return Plan{.refusal =
                        "I can't take back that one alone, as others were made since. "
                        "“Undo” takes back the latest."};
      reading.steps << back.alone;
    }
    return reading;
  }
  return std::nullopt;
}

int levelWay(const Said& said) {
  const int way = said.way();
  return way != 0 ? way : int(said.has("up lift quiet faint")) - int(said.has("down loud"));
}

Read levelled(Level level, int sign, const Said& said, const Context& context) {
  const Control& control = controlOf(level);
  const bool isIt = level == Level::Master && said.has("it it's"),
             isOfDecibels = control.unit == Control::Unit::Decibels;
  if (isIt && context.recording.hasSelection) return levelled(Level::Part, sign, said, context);
  if (level == Level::Noise && said.has("reduction"))  // More of it is less noise.
    sign = said.has("less down weaker lower off strong much") ? 1 : -1;
  const auto part = level == Level::Part ? partIn(said, context) : std::nullopt;
  const auto amount = sign == 0 ? std::nullopt : amountFor(control, said);
  if (sign > 0 && !amount && isOfDecibels && said.has("unmute unmuted back"))
    return undoNamed(thingOf(control.tool), said.speakers().value(0), 0, context);
  const bool isMoved = amount && (said.isMoved() || amount->isChange);
  const auto aim = sign == 0 ? Aim{.factor = 0, .change = control.lowest} : aimOf(control, sign, amount);
  if (!aim || (isIt && (!context.isFirst || context.last.about.part)) || (!amount && said.has("set reset")))
    return std::nullopt;  // Not all of it
  Step step = {.tool = control.tool, .level = level, .factor = aim->factor, .change = aim->change};
  step.mayBeGoal = amount && !isMoved && aim->factor != 0 &&  // "Bob -3 dB"
                   (amount->is(Unit::None) || amount->is(Unit::Decibels));
  if (aim->factor == 0 && isMoved && isOfDecibels) step.towards = sign;
  if (level == Level::Noise && sign > 0 && said.names("reduction")) step.most = 0;
  if (aim->isGuess) step.remark = QStringLiteral("I took %1.").arg(control.text(std::abs(aim->change)));
  if (level == Level::Music)
    step.side = int(said.has("outro closing end")) - int(said.has("intro opening beginning start"));
  if (level == Level::Part) {
    step.factor = 1;
    return aim->factor == 0 && sign != 0 ? std::nullopt : toPart(step, part);
  }
  if (level != Level::Speaker) return does(step);
  if (!said.whom().isEmpty()) return toSpeakers(step, said, context);
  if (sign == 0 && (!said.passage().isEmpty() || !said.text().isEmpty() || said.hasTimes()))
    return levelled(Level::Part, sign, said, context);  // "Mute the ad"
  if (!said.has("everyone everybody everybody's all both speakers voices us"))
    step.speaker = context.last.about.speaker;
  return does(step, {.speaker = step.speaker.value_or(QString())});
}

bool isAboutOne(const Said& said) {
  return (said.has("pause gap silence") || (said.has("that this it") && said.hasTimes())) &&
         !said.has("pauses gaps silences all every each any no nothing between");
}

Read pausesShortened(bool areCapped, const Said& said, const Context&) {
  constexpr double kLong = 1000, kUsual = 500;
  const Control& control = controlOf(Level::Pause);
  const auto over = said.amountOf(Role::Over), named = said.amount(),
             amount = areCapped && !named ? over : named;
  const auto aim = aimOf(control, -1, amount), most = aimOf(control, 1, over);
  if (isAboutOne(said) || (amount && amount->isThere) || said.has("speakers") || !aim || !most ||
      aim->factor < 0)
    return std::nullopt;
  const bool isShare = aim->factor != 0 && aim->factor != 1;
  if ((amount && amount->isChange && !isShare) || (areCapped && (!amount || isShare)))
    return std::nullopt;  // All by half a second
  const double length = aim->isGuess ? kUsual : std::abs(aim->change), least = aim->isGuess ? kLong : 0,
               longer = std::max(over ? most->change : least, length);
  Step step = {.tool = "shorten_pauses", .arguments = {{"longer_than_ms", qint64(longer)}}};
  if (isShare)
    step.arguments["shorten_by_percent"] = std::lround(100 - 100 * aim->factor);
  else
    step.arguments["target_duration_ms"] = qint64(length);
  if (aim->isGuess)
    step.remark = QStringLiteral("I took pauses over %1 s, down to 0.5 s.").arg(longer / 1000);
  return does(step);
}

Read pauseResized(int side, const Said& said, const Context& context) {
  const bool isPause = said.isOf(
      "pause pauses gap gaps silence silences break room air quiet moment hole breath wait waits speaks "
      "space");
  if (!isPause && said.names("cut delete remove take trim chop lose"))
    return toPart({.tool = "delete_between"}, timeIn(said));  // "Cut 5 seconds after “welcome”"
  const auto spot = spotIn(said, context, false);
  said.other();  // "Between “brick” and “before we go on”"
  auto amount = said.amount();
  if (amount && said.names("cut remove delete kill chop close")) {
    amount->isChange |= said.words().value(amount->end).is("of");  // "Cut 2 seconds of silence"
    if (amount->isThere) amount.reset();                           // "Close the three-second gap"
  }
  const int way = said.way();
  const bool isLonger = way > 0 || said.isOf("more another extra add longer"), isGuess = !amount,
             isGone = isGuess && way == 0 && said.isOf("remove delete cut out no kill nothing chop close");
  if (isGuess) amount = isLonger ? Amount{.number = 2, .unit = Unit::Times} : Amount{.unit = Unit::Half};
  const auto aim = aimOf(controlOf(Level::Pause), isLonger ? 1 : -1, amount);
  if (!aim || amount->isThere) return std::nullopt;  // "It is 3 seconds"
  const bool isSet = aim->factor == 0 || (aim->factor == 1 && !amount->isChange);
  Step step = {.tool = "resize_pause"};
  if (isGone || (isSet && way == 0)) {
    step.arguments = {{"duration_ms", isGone ? 0 : qint64(std::abs(aim->change))}};
  } else {
    step.level = Level::Pause;
    step.factor = isSet ? 0 : aim->factor;
    step.change = isSet ? std::abs(aim->change) : aim->change;
    step.towards = isSet ? way : 0;
    if (isGuess) step.remark = isLonger ? "I doubled it." : "I halved it.";
  }
  return toPart(step, spot, side);
}

Read paced(int sign, const Said& said, const Context& context) {
  Control pace = controlOf(Level::Speed);
  pace.step = 0.1;
  const auto aim = aimOf(pace, sign, amountFor(pace, said));
  const bool isOfAll = said.speakers().isEmpty() && said.has("whole everything recording episode entire all");
  if (!aim || (!isOfAll && said.speakers().isEmpty() && !namesPart(said, context)))
    return std::nullopt;  // "Slower": the player, or the recording?
  const double speed = aim->factor + aim->change;
  if (sign < 0 && speed > 1) return std::nullopt;  // "Twice as slow"
  if (speed < pace.lowest || speed > pace.highest)
    return Plan{.refusal = QStringLiteral("That can be %1, so I changed nothing.").arg(pace.range())};
  auto part = isOfAll ? Target{.kind = Kind::Everything} : partIn(said, context);
  if (!part) return std::nullopt;
  if (part == Target() && !context.recording.hasSelection) part->kind = Kind::Everything;
  Step step = {.tool = "change_speed", .arguments = {{"speed", speed}}, .places = {{"target", *part}}};
  if (aim->isGuess) step.remark = QStringLiteral("I took %1 %.").arg(std::round(100 * std::abs(aim->change)));
  return does(step);
}

Read further(int way, const Said& said, const Context& context) {
  const bool isMore = way > 0;
  const Words& words = said.words();
  if (isMore && words[0].is("not")) return std::nullopt;
  for (qsizetype at = 1; at < words.size(); ++at)  // "A little less top" is less of something else.
    if (isAny(words[at - 1], "more less") && !words[at].key.isEmpty() && !isSmall(words[at]))
      return std::nullopt;
  const QString speaker = said.speakers().value(0, kHim);
  const auto amount = said.amount();
  const bool isNamed = amount && !amount->isVague() && !amount->is(Unit::Half);
  Plan reading = {.about = context.last.about, .asked = context.last.asked};
  for (Step step : context.last.steps) {  // "Turn Ann and Bob down." "A bit more"
    if (speaker != kHim && speaker != step.speaker) continue;
    const double by = isNamed ? std::abs(amount->number) : std::abs(step.change) / (isMore ? 1 : 2);
    if (step.level == Level::None || step.factor == 0 || by == 0) return std::nullopt;
    step.change = (step.change < 0) == isMore ? -by : by;
    step.mayBeGoal = false;
    step.remark.clear();
    reading.steps << step;
  }
  return reading.steps.isEmpty() ? Read() : reading;
}
