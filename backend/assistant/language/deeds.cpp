#include "backend/assistant/language/deeds.h"

#include <cmath>

#include "backend/assistant/language/controls.h"
#include "backend/speech/spoken_kinds.h"

namespace {

using Kind = Target::Kind;
using Unit = Amount::Unit;
using Role = Amount::Role;

Target timeFrom(double startMs, double endMs) {
  return {.kind = Kind::Time, .startMs = qint64(startMs), .endMs = qint64(endMs)};
}

/// Of a level in dB, a share is what is heard of it.
double heard(double share) { return std::round(20 * std::log10(std::max(0.01, share))); }

/// What an amount makes of a value: it is `set`, or gets `factor` times that, plus `change`.
struct Aim {
  std::optional<double> set = {};
  double factor = 1;
  double change = 0;
  bool isGuess = false;  ///< Nobody said how much.
};

/// "To half a second", "by 3 dB", "20 % less", "twice as long". Nothing for an amount of something else
std::optional<Aim> aimOf(const Control& control, int sign, const std::optional<Amount>& amount) {
  using enum Control::Unit;
  if (!amount || amount->isVague())
    return Aim{.change = sign * control.step * (amount && amount->is(Unit::Lot) ? 2 : 1), .isGuess = true};
  const bool isSet = amount->role != Role::Any, isOfDecibels = control.unit == Decibels;
  const Unit unit = amount->unit;
  double number = amount->number;
  if ((unit == Unit::Decibels && !isOfDecibels) || (amount->isOfOthers && isOfDecibels) ||
      (unit == Unit::Milliseconds && control.unit != Milliseconds))
    return std::nullopt;
  const bool isSpeed =
      control.unit == Factor && (unit == Unit::Times || (unit == Unit::None && number >= control.lowest));
  if (isSpeed || (control.unit == Factor && unit == Unit::Half)) return Aim{.set = isSpeed ? number : 0.5};
  if (unit == Unit::Half || unit == Unit::Times || (unit == Unit::Percent && control.unit != Percent)) {
    const double share = unit == Unit::Half    ? 0.5
                         : unit == Unit::Times ? number
                         : isSet               ? number / 100
                                               : 1 + sign * number / 100;
    const bool isLevel = isSet && unit == Unit::Percent;
    if (!isOfDecibels) return control.unit == Factor && isLevel ? Aim{.set = share} : Aim{.factor = share};
    return isLevel ? Aim{.set = share > 0 ? heard(share) : control.lowest} : Aim{.change = heard(share)};
  }
  if (unit == Unit::None && control.unit == Milliseconds && number <= 60) number *= 1000;
  if (unit == Unit::None && control.scale > 1 && number <= 1) number *= control.scale;  // "Exciter 0.4"
  return isSet ? Aim{.set = number} : Aim{.change = sign * std::abs(number)};
}

/// "Ann is much louder": that tells something of her, and wants nothing.
bool isCompared(const Said& said) {
  return said.has({"is", "was", "sounds"}) && said.has({"louder", "quieter", "softer", "slower", "faster"}) &&
         !said.has({"too", "make", "should", "if", "until", "than"});
}

/// "Everyone but Ann" are the others.
QStringList whom(const Said& said, const Context& context) {
  const QStringList speakers = said.speakers();
  if (!said.has({"everyone", "everybody", "all", "speakers"}) ||
      !said.has({"but", "except", "than", "apart"}))
    return speakers;
  QStringList others = context.recording.speakers;
  for (const QString& speaker : said.names()) others.removeAll(speaker);
  return others;
}

}  // namespace

Read does(const Step& step, const Topic& about) { return Reading{.steps = {step}, .about = about}; }

bool isAboutAd(const Said& said) { return said.has(kAds); }

// ---- Parts of the recording

Target wordsThat(const QString& text) { return {.kind = Kind::Words, .text = text, .isQuoted = true}; }

Target sentenceAbout(const QString& text, bool isQuoted) {
  const Words bare = wordsOf(withoutArticle(text));  // "The sponsor message"
  if (isAny(bare.value(0), kAds) && std::ranges::all_of(bare, [](const Word& word) {
        return isAny(word, kAds) || isAny(word, {"break", "message", "part", "read", "spot"});
      }))
    return {.kind = Kind::Sentences, .text = QStringLiteral("ad"), .isTopic = true, .count = 0};
  return {.kind = Kind::Sentences, .text = text, .isQuoted = isQuoted, .isTopic = !isQuoted};
}

std::optional<Target> countedPart(const Said& said) {
  const auto area = said.area();
  const bool isIn = area && said.areaSide() == 0;
  if (isIn && said.place() == 0) return area;
  const bool isTurn = said.place() != 0 && said.has({"turn"}) && !said.has({"up", "down", "off", "on"});
  const bool isAnswer = !isIn && !(area && area->kind == Kind::Turns) &&
                        (said.isOf({"answer", "answers", "reply"}) || isTurn),
             isQuestion = !isIn && !(area && area->isQuestion) && said.isOf({"question", "questions"});
  if (said.speakers().size() > 1 || said.has({"everyone", "everybody"}) ||
      (!area && said.place() == 0 && !isQuestion && !isAnswer))
    return std::nullopt;
  const bool isHers = area && !isIn && !area->speaker.isEmpty();
  return Target{.kind = isAnswer                       ? Kind::Turns
                        : said.isOf({"word", "words"}) ? Kind::Words
                                                       : Kind::Sentences,
                .isQuestion = isQuestion,
                .speaker = isHers ? QString() : said.speakers().value(0),
                .occurrence = said.place(),
                .count = said.count(),
                .near = area ? QList<Target>{*area} : QList<Target>(),
                .beside = said.areaSide()};
}

bool confine(Reading& reading, const Said& said, const Context& context) {
  static constexpr std::string_view kConfined[] = {
      "delete_fillers", "delete_profanity",   "delete_phrases", "remove_adjacent_repeats",
      "replace_text",   "replace_with_voice", "shorten_pauses", "delete_silences"};
  const auto canBe = [](const Step& step) {
    return std::ranges::find(kConfined, std::string_view(step.tool)) != std::end(kConfined);
  };
  const bool isThere = said.isThere() && context.it.part && (said.ownTexts() == 0 || context.isFirst) &&
                       !context.recording.hasSelection;
  const auto isIn = [&](const Step& step) {  // What was spoken of last
    return step.is("go_to_words") || std::ranges::any_of(step.places, [&](const Step::Place& place) {
             return place.target == context.it.part ||
                    (context.it.part && place.target.near.contains(*context.it.part));
           });
  };
  if (isThere && std::ranges::all_of(reading.steps, isIn)) return true;
  if (said.hasUsedArea() || said.areaSide() != 0 || !std::ranges::all_of(reading.steps, canBe))
    return !isThere;
  const auto area = isThere ? context.it.part : said.area();
  for (Step& step : reading.steps) {
    if (!area || (!isThere && area->occurrence == 0 && (step.speaker || !step.places.isEmpty())))
      break;  // All his answers
    const bool areFillers = step.is("delete_fillers");
    if (areFillers)
      step.arguments = {{"phrases", step.arguments.value("words", Json(kFillers))}, {"filler_safe", true}};
    if (step.is("delete_profanity")) step.arguments = {{"phrases", kSwearWords}};
    if (areFillers || step.is("delete_profanity")) step.tool = "delete_phrases";
    step.places = {{"within", *area}};
  }
  return true;
}

std::optional<Target> spotIn(const Said& said, const Context& context, bool mayBeLength) {
  if (const QString text = said.text(); !text.isEmpty()) {
    said.speakers();  // "Ann's “sourdough”"
    const Target about = sentenceAbout(text);
    const auto area = said.areaSide() == 0 ? said.area() : std::nullopt;
    const bool isSentence =
        about.count == 0 ||  // An advertisement
        (!area && said.has({"sentence", "question", "answer", "line", "part", "bit", "story"}));
    Target spot = isSentence ? about : wordsThat(text);
    if (area) spot.near = {*area};
    return spot;
  }
  if (said.areaSide() != 0) return said.area();  // "A pause after the first sentence"
  if (isAboutAd(said)) return sentenceAbout(QStringLiteral("ad"));
  if (said.has({"sentence", "line", "question", "answer"}))
    if (const auto part = countedPart(said)) return part;
  if (const auto time = said.times(!mayBeLength); !time.isEmpty())
    return timeFrom(time[0].number, time[0].number);
  if (context.recording.hasSelection) return Target();
  return context.it.part;
}

bool namesPart(const Said& said, const Context& context) {
  return context.recording.hasSelection || !said.text().isEmpty() || said.place() != 0 || isAboutAd(said) ||
         said.has({"answer", "question", "that", "this", "it", "here", "there"});
}

std::optional<Target> partIn(const Said& said, const Context& context) {
  const bool isOfIt = (said.has({"of"}) && said.has({"it", "that", "this"})) || said.has({"its"});
  if (isOfIt && said.place() != 0 && !context.recording.hasSelection) {  // "The last two words of it"
    auto part = context.it.part ? countedPart(said) : std::nullopt;
    if (part) part->near = {*context.it.part};
    return part;
  }
  const QString speaker = said.speakers().value(0);
  if (const auto range = said.range()) return timeFrom(range->first, range->second);
  const QList<Amount> times = said.times();
  if (times.size() > 1 || said.hasMorePlaces()) return std::nullopt;
  if (times.size() == 1 && said.has({"everything", "all", "anything"})) {
    if (said.has({"after", "past", "behind", "from"}))
      return timeFrom(times[0].number, double(Target::kToTheEnd));
    if (said.has({"before", "until", "till"})) return timeFrom(0, times[0].number);
  }
  if (times.size() == 1 && std::abs(said.place()) == 1)
    return said.place() > 0 ? timeFrom(0, times[0].number)
                            : timeFrom(-times[0].number, double(Target::kToTheEnd));
  if (times.size() == 1 && times[0].isMoment)
    return Target{.kind = Kind::Sentences, .near = {timeFrom(times[0].number, times[0].number)}};
  const QString text = said.text(), other = said.other();
  if (said.speakers().size() > 1) return std::nullopt;
  if (text.isEmpty() && said.area()) return countedPart(said);
  if (!text.isEmpty() && !other.isEmpty())
    return Target{.kind = Kind::Between,
                  .ends = {wordsThat(text), wordsThat(other)},
                  .leavesEnds = said.has({"between"})};
  const int side = said.has({"next", "after", "following"}) ? 1 : said.has({"before", "previous"}) ? -1 : 0;
  const bool areThey = said.has({"them", "these", "those"}),
             isIt = side == 0 && text.isEmpty() && said.place() == 0 &&
                    (areThey || said.has({"this", "it", "that", "selected", "selection", "marked"}));
  if (isIt && context.recording.hasSelection) return Target();
  if (isIt && speaker.isEmpty() && context.it.part) {
    Target part = *context.it.part;
    if (said.has({"sentence", "line"}) && part.kind == Kind::Time)
      part = Target{.kind = Kind::Sentences, .near = {part}};
    if (said.has({"sentence", "line"}) && part.kind == Kind::Words) part.kind = Kind::Sentences;
    part.isEvery |= areThey;
    return part;
  }
  const bool isAd = isAboutAd(said);
  if (side != 0 && (!text.isEmpty() || isAd || context.recording.hasSelection || context.it.part)) {
    const Target near = isAd                             ? sentenceAbout(QStringLiteral("ad"))
                        : !text.isEmpty()                ? wordsThat(text)
                        : context.recording.hasSelection ? Target()
                                                         : *context.it.part;
    return Target{.kind = Kind::Sentences, .count = said.count(), .near = {near}, .beside = side};
  }
  if (auto part = countedPart(said)) {
    const Step last = context.steps.value(0);
    const bool isShown = (last.is("transcript_lines") || last.is("go_to_words")) && context.it.part &&
                         (context.it.part->kind == Kind::Sentences || context.it.part->kind == Kind::Turns);
    if (isShown && text.isEmpty() && part->near.isEmpty() && part->speaker.isEmpty())
      part->near = {*context.it.part};  // "Read me the ad." "The second sentence can go"
    part->text = text;
    part->isTopic = !text.isEmpty();
    return part;
  }
  if (!text.isEmpty()) {
    Target about = sentenceAbout(text, said.isQuoted());
    const bool isAbout = about.count == 0 ||
                         said.has({"sentence", "line", "part", "bit", "about", "where", "story", "section"});
    if (!isAbout) about = wordsThat(text);
    about.speaker = speaker;
    return about;
  }
  if (isAboutAd(said)) return sentenceAbout(QStringLiteral("ad"));
  const bool isLess = said.has({"intro", "introduction", "opening", "welcome", "outro", "goodbye", "story"});
  if (!speaker.isEmpty() && isLess) return std::nullopt;  // "Ann's introduction" isn't all that she says.
  if (!speaker.isEmpty() && said.has({"sentence", "line"}))
    return Target{.kind = Kind::Sentences, .speaker = speaker};  // Of several, which?
  if (const QString thing = said.ownThing(); !speaker.isEmpty() && !thing.isEmpty())
    return Target{.kind = Kind::Sentences, .text = thing, .isTopic = true, .speaker = speaker};
  if (!speaker.isEmpty()) return Target{.kind = Kind::Turns, .speaker = speaker, .isEvery = true};
  const bool isAsked =
      said.has({"this", "it", "that", "here", "these", "those"});  // Nobody knows what that is.
  return context.recording.hasSelection || (isAsked && !context.it.part) ? Target() : context.it.part;
}

bool isAboutOne(const Said& said) {
  const bool isIt = said.has({"that", "this", "it"}) &&
                    (said.has({"pause", "gap", "silence"}) || said.hasTimes()),
             isOne = said.has({"the"}) && said.has({"pause", "gap"});
  return (isIt || isOne) && !said.hasAmountOf(Role::Over) &&
         !said.has({"pauses", "gaps", "silences", "all", "every", "each", "everything", "any", "nothing",
                    "length"});
}

// ---- Levels

Read levelled(Level level, int sign, const Said& said, const Context& context) {
  constexpr double kLoudest = -10, kQuietest = -30;  // "Master to -16" means what is heard of it.
  const Control& control = controlOf(level);
  const bool isIt =
                 level == Level::Master && said.has({"it", "it's"}) && (!context.isFirst || context.it.part),
             isPartOfHis = level == Level::Speaker &&
                           said.has({"sentence", "sentences", "answer", "answers", "line", "lines", "word"});
  if (isIt || isPartOfHis || isCompared(said)) return std::nullopt;  // Not all of it
  const bool isPart = level == Level::Master && context.recording.hasSelection &&
                      !said.has({"whole", "everything", "master", "recording", "episode", "all", "overall"});
  if (isPart) return does({.tool = "correct_loudness", .places = {{"target", Target()}}});
  std::optional<Amount> amount = sign == 0 ? std::nullopt : said.amount();
  if (!amount && sign != 0 && said.has({"reset"})) amount = Amount{.unit = Unit::Decibels, .role = Role::To};
  if ((!amount && said.has({"set"})) || (amount && !amount->isVague() && said.has({"than"})))
    return std::nullopt;
  const bool isPlain =
      amount && amount->role == Role::Any && !amount->isVague() && !said.isMoved();  // "Player volume 50 %"
  if (isPlain && control.unit != Control::Unit::Decibels) amount->role = Role::To;
  const auto aim = sign == 0 ? Aim{.set = control.lowest} : aimOf(control, sign, amount);
  if (!aim) return std::nullopt;
  Step step = {.tool = control.tool};
  if (aim->set) {
    const double value = *aim->set;
    if (level == Level::Master && amount && amount->is(Unit::None) && value < kLoudest && value > kQuietest)
      return does({.tool = "set_master_gain", .arguments = {{"target_lufs", value}}});
    if (value < control.lowest || value > control.highest)
      return Reading{.refusal = QStringLiteral("That can be %1, so I changed nothing.").arg(control.range())};
    if (control.unit == Control::Unit::Decibels && level != Level::Music && sign != 0 && said.isMoved()) {
      step.level = level;
      step.factor = 0;
      step.change = value;
      step.towards = sign;
    } else {
      step.arguments = {{control.argument, value / control.scale}};
    }
  } else {
    step.level = level;
    step.factor = aim->factor;
    step.change = aim->change;
    step.mayBeGoal = isPlain && !amount->is(Unit::Half) && !amount->is(Unit::Times) &&
                     !(amount->isSigned && amount->number > 0);  // "Bob -3 dB"
    if (step.mayBeGoal) step.change = amount->number;
    if (aim->isGuess) step.remark = QStringLiteral("I took %1.").arg(control.text(std::abs(aim->change)));
  }
  if (said.has({"unmute", "unmuted"}) || (sign > 0 && !amount && said.has({"back"})))
    step = {.tool = control.tool, .arguments = {{control.argument, 0.0}}, .isUnmuted = true};
  if (level == Level::Music && said.has({"intro", "opening", "beginning", "start"})) step.side = -1;
  if (level == Level::Music && said.has({"outro", "closing", "end"})) step.side = 1;
  Reading reading = {.steps = {step}};
  if (level == Level::Music && said.has({"noise"}) &&
      said.has({"and", "both"})) {  // "Both the music and the noise"
    reading.steps << step;
    reading.steps.last().tool = controlOf(Level::Noise).tool;
    if (step.level != Level::None) reading.steps.last().level = Level::Noise;
  }
  if (level != Level::Speaker) return reading;
  reading.steps.clear();
  QStringList speakers = whom(said, context);
  if (speakers.isEmpty() && said.has({"everyone", "everybody", "all", "both", "speakers", "voices", "us"}))
    return does(step);
  if (speakers.isEmpty()) speakers << (context.recording.hasSelection ? QString() : context.it.speaker);
  for (const QString& speaker : speakers) {
    step.speaker = speaker;
    reading.steps << step;
  }
  reading.about.speaker = speakers.last();
  return reading;
}

Read pausesShortened(const Said& said) {
  if (isAboutOne(said) || said.has({"between"})) return std::nullopt;
  constexpr double kLong = 1000, kUsual = 500;
  const Control& control = controlOf(Level::Pause);
  const auto over = said.amountOf(Role::Over);
  const auto amount = said.amount();
  const auto aim = aimOf(control, -1, amount);
  if (!aim || (amount && amount->isChange && aim->factor == 1)) return std::nullopt;  // All by half a second
  const auto most =  // "Over 3 dB" is no length.
      over ? aimOf(control, 1, Amount{.number = over->number, .unit = over->unit, .role = Role::To}) : Aim();
  if (!most) return std::nullopt;
  const double least = over ? most->set.value_or(kLong) : 0;
  if (aim->factor <= 0 || aim->factor > 1) return std::nullopt;  // By 120 %
  if (aim->factor != 1)
    return does({.tool = "shorten_pauses",
                 .arguments = {{"longer_than_ms", qint64(least)},
                               {"shorten_by_percent", std::lround(100 - 100 * aim->factor)}}});
  const double length = aim->set.value_or(aim->isGuess ? kUsual : std::abs(aim->change)),
               longer = over ? least : std::max(kLong, length);
  Step step = {.tool = "shorten_pauses",
               .arguments = {{"longer_than_ms", qint64(longer)},
                             {"target_duration_ms", qint64(std::min(length, longer))}}};
  if (aim->isGuess)
    step.remark = QStringLiteral("I took pauses over %1 s, down to 0.5 s.").arg(longer / 1000);
  return does(step);
}

Read pauseResized(int side, const Said& said, const Context& context) {
  const auto spot = spotIn(said, context, false);
  said.other();  // "Between “brick” and “before we go on”"
  said.passPresentLength();
  const auto half = said.amount({Unit::Half});  // "Three seconds of nothing, half of that would do"
  const auto amount = half ? half : said.amount();
  const bool isLonger = said.has({"longer", "lengthen", "stretch", "extend", "more", "another", "extra"}),
             isMoved = amount && amount->isChange,
             isGone = (!amount || amount->isThere) &&
                      said.has({"remove", "delete", "cut", "out", "no", "kill", "nothing", "chop", "close"});
  if (!spot) return std::nullopt;
  Step step = {.tool = "resize_pause", .places = {{side < 0 ? "before" : "after", *spot}}};
  const Topic about = {.part = *spot};
  const auto aim = aimOf(controlOf(Level::Pause), isLonger ? 1 : -1, amount);
  const bool isSame = said.has({"same"}) || (!context.isFirst && context.steps.value(0).is("resize_pause"));
  if (!aim || (aim->isGuess && !isGone && isSame)) return std::nullopt;  // As long as the last one
  const bool isLength =
      amount && !aim->isGuess && aim->factor == 1 && !(isMoved && amount->role == Role::Any);
  if (isGone || isLength) {
    step.arguments = {{"duration_ms", isGone ? 0 : qint64(aim->set.value_or(std::abs(aim->change)))}};
    return does(step, about);
  }
  step.level = Level::Pause;
  step.factor = aim->isGuess ? isLonger ? 2 : 0.5 : aim->factor;
  step.change = aim->isGuess ? 0 : aim->change;
  if (aim->isGuess) step.remark = isLonger ? QStringLiteral("I doubled it.") : QStringLiteral("I halved it.");
  return does(step, about);
}

Read paced(int sign, const Said& said, const Context& context) {
  static const Control pace = {.tool = "change_speed",
                               .argument = "speed",
                               .unit = Control::Unit::Factor,
                               .lowest = 0.5,
                               .highest = 2,
                               .step = 0.1};
  const Step last = context.steps.value(0);
  const bool isPlayer =
                 (last.is("set_playback_speed") || last.is("set_playback") || last.is("go_to_words")) &&
                 said.speakers().isEmpty() && said.text().isEmpty() && !isAboutAd(said) &&
                 !context.recording.hasSelection && !said.has({"recording", "episode", "everything"}),
             isOthers = said.has({"everyone", "everybody"}) && !said.speakers().isEmpty();
  if (isPlayer) return levelled(Level::Speed, sign, said, context);  // "Play it at double speed." "Too fast"
  if (isOthers || isCompared(said)) return std::nullopt;
  auto amount = said.amount();
  if (amount && amount->is(Unit::Percent) && amount->number >= 50 &&
      !said.has({"by", "faster", "slower", "quicker"}))
    amount->role = Role::To;
  const bool isFaster = said.has({"faster", "quicker"}), isSlower = said.has({"slower"});
  if (isFaster != isSlower && isSlower != (sign < 0)) return std::nullopt;
  const auto aim = aimOf(pace, sign, amount);
  if (!aim) return std::nullopt;
  const bool isOtherWay = aim->set && amount && amount->role == Role::To && (*aim->set - 1) * sign < 0;
  const bool isSaid = sign < 0 ? said.has({"slow", "slower", "down"}) : said.has({"faster", "quicker", "up"});
  if (isOtherWay && isSaid) return std::nullopt;  // "Slow it down to 120 %"
  double speed = aim->set.value_or(aim->factor + aim->change);
  if (sign < 0 && speed > 1 && amount && amount->role != Role::To) speed = 1 / speed;
  if (speed < pace.lowest || speed > pace.highest)
    return Reading{.refusal = QStringLiteral("That can be 0.5 to 2 times as fast, so I changed nothing.")};
  Step step = {.tool = "change_speed", .arguments = {{"speed", speed}}};
  if (aim->isGuess) step.remark = QStringLiteral("I took 10 %.");
  const bool isAll = said.has({"whole", "everything", "recording", "episode", "entire", "all"}) &&
                     said.speakers().isEmpty(),
             isPart = namesPart(said, context) || !said.speakers().isEmpty() || said.hasTimes();
  if (!isAll && !isPart) return std::nullopt;  // "Slower": the player, or the recording?
  const auto part = isAll ? std::nullopt : partIn(said, context);
  const bool isIt = part == Target() && !context.recording.hasSelection && said.has({"it"});  // All of it
  if (isIt && !context.recording.last.reply.isEmpty()) return std::nullopt;  // Or what was spoken of
  step.places = {{"target", isIt || !part ? Target{.kind = Kind::Everything} : *part}};
  return does(step);
}

Read further(bool isMore, const Said& said, const Context& context) {
  if (context.steps.isEmpty() || context.steps.last().towards != 0) return std::nullopt;
  Step step = context.steps.last();
  const QString speaker = said.speakers().value(0, kHim);
  if (speaker != kHim && speaker != step.speaker) return std::nullopt;
  const auto amount = said.amount();
  const bool isNamed = amount && !amount->isVague() && !amount->is(Unit::Half);
  step.remark.clear();
  Reading reading = {.about = context.it, .asked = context.asked};
  if (step.is("shorten_pauses") && step.arguments.contains("target_duration_ms")) {
    const auto length = step.arguments["target_duration_ms"].get<qint64>();
    step.arguments["target_duration_ms"] = isNamed
                                               ? qint64(amount->number * (amount->is(Unit::None) ? 1000 : 1))
                                           : isMore && !said.has({"longer"}) ? length / 2
                                                                             : 3 * length / 2;
    reading.takenBack = context.recording.last.hasChanged && context.isFirst ? 1 : 0;  // The same ones
  } else if (step.level == Level::None) {
    return std::nullopt;
  } else {
    const double by = isNamed
                          ? std::abs(amount->number)
                          : std::abs(step.change) / (isMore && !(amount && amount->is(Unit::Little)) ? 1 : 2);
    if (by == 0) return std::nullopt;
    step.change = (step.change < 0 ? -1 : 1) * (isMore ? 1 : -1) * by;
    step.mayBeGoal = false;
  }
  reading.steps.clear();
  for (Step one : context.steps)  // "Turn Ann and Bob down." "A bit more"
    if (one.is(step.tool)) {
      one.arguments = step.arguments;
      one.remark.clear();
      one.mayBeGoal = false;
      one.change = (one.change < 0 ? -1 : 1) * std::abs(step.change) *
                   ((step.change < 0) == (context.steps.last().change < 0) ? 1 : -1);
      reading.steps << one;
    }
  return reading;
}
