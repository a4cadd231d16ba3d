/*
 * Builds the known requests about levels, such as how loud speakers, music and noise are, how
 * strong effects are and how fast playback runs. controlRequests goes through the controls and
 * pairs wordings, filled in with the names of each, with a function that reads a match. That
 * function takes the name and the amount from the slots of the match, aimOf turns the amount into
 * a goal or a change, and move or setTo makes a tool step or a question of it. A Reading with fits
 * = false says that the words mean something else. Playback speed has rows of its own and is read
 * by setPlaybackSpeed.
 */
#include "backend/assistant/language/requests/controls.h"
#include "backend/assistant/language/requests/local_edits.h"
#include "backend/assistant/language/requests/readings.h"
#include "backend/assistant/language/requests/request_families.h"

using namespace readings;

namespace {

using Unit = Control::Unit;

/// To which level a request wants a control, or by how much.
struct Aim {
  // A goal wins over a change: move looks at isOpen first, then at this, and uses `by` only where
  // this is empty.
  std::optional<double> to = {};
  double by = 0;
  bool isOpen = false;  ///< It isn't said so that a level could come of it.
  // Tells which step was assumed where nobody gave a number, so that whoever asked can correct it.
  QString remark = {};
};

/// `direction` is 1 for more, -1 for less, and 0 where only a level is given.
Aim aimOf(const Control& control, const Slot* amount, int direction) {
  // "Full" is the highest value for a control in per cent, and the lowest one for either unit when
  // the direction is down. Upwards or without a direction it names no level in decibels, so that
  // stays open.
  if (amount && amount->text == u"full") {
    if (direction >= 0 && control.unit == Unit::Decibels) return {.isOpen = true};
    return {.to = direction < 0 ? control.lowest : control.highest};
  }
  // Without an amount, or with a vague one like "a bit", the control's own table of steps gives
  // the size. With direction 0 the step would be 0, so move turns such requests away before it
  // gets here.
  if (!amount || amount->meaning >= 0) {
    const double step = control.steps.of(amount ? amount->text : QString());
    return {.by = direction * step, .remark = QStringLiteral("I took a step of %1.").arg(control.text(step))};
  }
  // Half the amplitude is 20 * log10(0.5) = -6.02, so this lowers by 6 dB from wherever the level
  // is now.
  if (amount->isHalf && control.unit == Unit::Decibels)  // "Down to half" of what it is; "up to half" isn't
    return direction > 0 ? Aim{.isOpen = true} : Aim{.by = std::round(20 * std::log10(0.5))};
  // True where exactly one of the two, the amount or the control, is in decibels. An amount
  // without a unit never counts as one of another unit.
  const bool isOfOther = amount->unit != Slot::Unit::None &&
                         (amount->unit == Slot::Unit::Decibels) != (control.unit == Unit::Decibels);
  // Only per cent can be turned into decibels. Decibels for a control in per cent have no
  // counterpart, so the level has to be asked for.
  if (isOfOther && amount->unit != Slot::Unit::Percent) return {.isOpen = true};
  // Per cent of a level in decibels are a share of the amplitude. "To 30 %" leaves 0.3, which is
  // -10.46 and becomes the goal -10 dB. "30 % less" leaves 0.7, which is -3.1 and becomes a change
  // of -3 dB.
  if (isOfOther) {  // "The music to 30 %", "30 % less music"
    const double share = amount->number / 100;
    const bool isChange = direction != 0 && !amount->isGoal;
    const double left = isChange ? 1 + direction * std::abs(share) : share;
    // More than 100 % less would leave a negative share, which has no logarithm, and a change by 0
    // % changes nothing.
    if (left < 0 || (isChange && share == 0)) return {.isOpen = true};
    // The logarithm of 0 is minus infinity, so nothing left means the lowest level. Only the lower
    // end is clamped here; setTo checks the upper one.
    const double level =
        left == 0 ? control.lowest : std::max(control.lowest, std::round(20 * std::log10(left)));
    // A change too small for a whole decibel is not passed on as a step of 0: 2 % less is -0.18
    // dB, which rounds to 0.
    if (isChange && left > 0 && level == 0) return {.isOpen = true};
    // "100 % less" leaves nothing and is therefore a goal, the lowest level, although it was said
    // as a change.
    return isChange && left > 0 ? Aim{.by = level} : Aim{.to = level};
  }
  // For a control in per cent, plain numbers above 0 and up to 1 are shares: 0.5 becomes 50, and 1
  // becomes 100. With "%" behind it, 1 stays 1.
  const bool isPlain = amount->unit == Slot::Unit::None;
  // "To a half"
  const bool isShare = control.unit == Unit::Percent && isPlain && amount->number > 0 && amount->number <= 1;
  const double value = amount->number * (isShare ? 100 : 1);
  // "Bob +3 dB" is more than now. "Less exciter, 20 %" tells how much shall be left.
  const bool isStep = control.unit == Unit::Decibels || isPlain || amount->isStep;
  // Without a direction the sign of the number decides, so "+3 dB" raises by 3 and "-3 dB" lowers
  // by 3.
  if (direction == 0 && amount->isStep && control.unit == Unit::Decibels) return {.by = value};
  // Here the words give the direction and the sign is dropped. "Down by -3 dB" and "down by 3 dB"
  // both give -3, where multiplying the signed number would turn the first into a raise.
  if (direction != 0 && isStep && !amount->isGoal) return {.by = direction * std::abs(value)};
  return {.to = value};
}

// The names of a control as the key of its slot. The "+" at the end belongs to the wording and not
// to the key, so a lookup with it would find nothing.
QByteArray partOf(const Control& control) {
  const QByteArray names = control.names;
  return names.endsWith('+') ? names.chopped(1) : names;
}

/// Whose level it is; null for a level that is nobody's. Two speakers are named apart.
const Slot* nameIn(const Match& match, const Control& control) {
  // For levels other than a speaker's, null here also ends the recursion in move: the calls for
  // the player or the master find no name and so can't branch off again.
  if (control.level != Level::Speaker) return nullptr;
  const Slot* const name = match.slot(partOf(control));
  return name ? name : match.slot("Speaker");
}

// The wordings call the amount by different names. The first one that was filled counts, and null
// means that nobody said how much.
const Slot* amountIn(const Match& match) {
  for (const char* part : {"HowMuch", "Change", "Goal", "Number"})
    if (match.has(part)) return match.slot(part);
  return nullptr;
}

// What later words like "it" can refer to: the speaker, or else the first of the control's names
// with its underscores turned into spaces, so "a_b|c" gives "a b".
Subject subjectOf(const Control& control, const QString& speaker) {
  if (control.level == Level::Speaker) return {.speaker = speaker};
  return about(partOf(control).split('|')[0].replace('_', ' ').constData());
}

// Asks instead of guessing, and carries no steps, which is how callers tell it from a reading that
// does something. The last text is the request to be completed by the answer: passing "%1" as the
// second argument puts a fresh "%1" where the number belongs.
Reading askForLevel(const Control& control, const QString& speaker) {
  const QString unit = control.unit == Unit::Decibels ? QStringLiteral("dB") : QStringLiteral("per cent");
  const QString name = speaker.isEmpty() ? QString::fromLatin1(control.called) : speaker;
  return {.question = Question{QStringLiteral("To how many %1? It can be %2.").arg(unit, control.range()),
                               {},
                               QStringLiteral("set %1 to %2").arg(name, QStringLiteral("%1"))}};
}

Reading setTo(const Control& control, const QString& speaker, double value) {
  // A level outside the range is asked for again rather than clamped. Both ends are allowed.
  if (value < control.lowest || value > control.highest) return askForLevel(control, speaker);
  // Values are kept here in the unit people say, and the scale turns them into the one the tool
  // takes. With a scale of 100, 30 would be sent as 0.3.
  Step step = {.tool = control.tool, .arguments = {{control.argument, value / control.scale}}};
  if (control.level == Level::Speaker) step.speaker = speaker;
  return does(step, subjectOf(control, speaker));
}

/// Nobody would say these numbers of a level without "dB".
bool isOtherNumber(const Control& control, const Slot& amount, int direction) {
  // A plain "master at -6" or lower is left to others, while "-5" or "-16 dB" is still taken as
  // its level.
  constexpr double kQuietestMaster = -6;  // "Master at -16" is about its loudness.
  // Controls that aren't in decibels have no levels below 0.
  if (control.unit != Unit::Decibels && amount.number < 0) return true;
  // Only fractions above 1 are taken for a speed. "Playback 2" has no fraction and isn't caught
  // here.
  const bool isSpeed =  // "Playback 1.25"
      control.level == Level::Player && amount.unit == Slot::Unit::None && amount.number > 1 &&
      amount.number != std::floor(amount.number);
  if (isSpeed) return true;
  // From here on only plain numbers for controls in decibels are in doubt. Saying the unit, or a
  // vague amount, settles it.
  if (control.unit != Unit::Decibels || amount.unit != Slot::Unit::None || amount.meaning >= 0) return false;
  if (control.level == Level::Master && amount.number <= kQuietestMaster) return true;
  // This has to come before the checks below, which would reject a plain 0 for a speaker.
  if (amount.number == 0 && direction == 0) return false;                        // "Bob 0"
  if (std::abs(amount.number) < 1 && direction != 0) return amount.number != 0;  // "by half"
  if (control.level == Level::Noise && direction == 0 && amount.number > 0)
    return true;  // "There's a train at five"
  const bool isSigned = amount.isStep || amount.isBare || amount.isGoal;
  // What is left without a direction needs a sign, "to" or the like to be a level. The master is
  // exempt, so "master -3" is its level.
  return direction == 0 && !isSigned && control.level != Level::Master;  // "Bob 3"
}

/// "Bob and Ann": the same for both
Reading withOther(Reading reading, const Match& match) {
  // Copies the finished step for the second speaker, so whatever is set on it has to be set before
  // this call. A question has no steps and is returned as it is.
  const Slot* const other = match.slot("Other");
  if (other == nullptr || reading.steps.isEmpty()) return reading;
  // "Keep Bob and turn Ann down" isn't about both.
  const bool isJoined = match.slot("joint")->end == other->begin;
  // One name that isn't known rejects the whole request, so that it isn't done for the first
  // speaker alone.
  if (other->text.isEmpty() || !other->isKnown || !isJoined) return {.fits = false};
  reading.steps << reading.steps.last();
  reading.steps.last().speaker = other->text;
  return reading;
}

/// "Turn it down by 10 %, then by 5 % more" goes further down.
bool goesFurther(const Match& match, const Slot& amount) {
  // In "then by 5 % more" the word "more" fills the slot for raising, though it continues the
  // lowering before it. This holds only if "more" stands alone right behind the amount, the verb
  // before it lowered something in this same turn, and no other slot was filled that names
  // something new.
  static const std::vector<int> lowering = meanings({"reduce", "lower by"});
  const Slot* const more = match.slot("raise") ? match.slot("raise") : match.slot("raise|reduce");
  return more && more->begin == amount.end && more->end == more->begin + 1 &&
         (*match.words)[more->begin].is("more") && !match.subject->isOfLastTurn &&
         std::ranges::find(lowering, match.subject->verb) != lowering.end() &&
         std::ranges::all_of(match.slots, [&](const auto& slot) {
           return slot.second.end == 0 || slot.second.begin == amount.begin ||
                  slot.second.begin == more->begin;
         });
}

/// "Give Bob 2 dB" is so much more, but "give Bob a level of 2 dB" isn't.
bool isGiven(const Match& match, const Slot& amount) {
  const Slot* const verb = match.slot("set");
  return verb && (*match.words)[verb->begin].is("give") && amount.unit == Slot::Unit::Decibels &&
         !amount.isGoal && amount.number > 0 && !match.has("volume");
}

// Where most requests about a level end up. `direction` is 1 for more, -1 for less and 0 where the
// words give only an amount. The checks go from "means something else" to "needs a question" to a
// step, and their order matters, since later ones rely on what earlier ones have turned away.
Reading move(const Control& control, const Match& match, int direction) {
  const Slot* const name = nameIn(match, control);
  const Slot* const amount = amountIn(match);
  const bool isRaised = amount && (isGiven(match, *amount) || (amount->isHalf && hasAny(*match.words, "up")));
  // "Give Bob 2 dB" and "up to half" say by themselves that it goes up, so from here they are read
  // like "raise".
  if (direction == 0 && isRaised) direction = 1;
  // A meaning of 0 or more marks a word for a group, like "everyone"; a name has none. Such a slot
  // must not be used as the name of a speaker.
  const bool areAll = name && name->meaning >= 0;
  const bool isOfPlayer =  // "The baby's asleep, turn the speakers down"
      areAll && !name->isNamedBefore && match.hearer == Hearer::User && name->text != u"everyone else" &&
      !(amount && amount->unit == Slot::Unit::Decibels);
  // Asked of everybody by the user, without decibels, it is about how loud it plays for them and
  // not about the recording. Decibels keep it in the recording.
  if (isOfPlayer) return move(controlOf(Level::Player), match, direction);
  if (name && !areAll && !name->isKnown && name->target.isQuoted) return {.fits = false};  // "“Hello” is hot"
  const QString speaker = name && !areAll ? name->text : QString();
  // "Ann breathes like a diver, turn hers down"
  const bool isOfThing = name && name->isPossessive && !match.has("volume") && match.subject->hasThing();
  // Possessives without "volume" may stand for a thing that was mentioned before, and some numbers
  // can't be levels. Either way another request may fit better.
  if (isOfThing || (amount && isOtherNumber(control, *amount, direction))) return {.fits = false};
  // "Make Bob 2 dB louder, Ann the same", "Bob is a bit ..."
  const bool isExact = amount && (amount->meaning < 0 || amount->text == u"full");
  // Without an amount there must be a verb of its own to act on. Without a direction there must be
  // an exact amount that isn't a difference. Below this line direction 0 therefore implies that
  // `amount` isn't null.
  if ((!amount && !match.hasOwnVerb) || (direction == 0 && (!isExact || amount->isDifference)))
    return {.fits = false};
  // "Bob at 2 dB less" isn't at 2 dB.
  const Slot* const way = match.slot(direction > 0 ? "raise" : "reduce");
  if (match.states && direction == 0)  // "Bob's at 3 dB"
    return {.isRemark = true, .subject = subjectOf(control, speaker)};
  // The match is const and also read by others, so what is found out about the amount goes into a
  // copy.
  Slot difference = amount ? *amount : Slot();
  // With "2 dB less" the amount belongs to the word of direction. It is then a step and no goal,
  // even if "at" stands before it.
  const bool isMore = isExact && isDifference(match, *amount, way);
  difference.isGoal &= !isMore;
  difference.isStep |= isMore;
  // The wording said "raise", but the amount continues a lowering, so the sign is turned before
  // aimOf uses it.
  if (direction > 0 && isExact && goesFurther(match, *amount)) direction = -1;
  const bool isAside =  // "More word levelling, 75", "the exciter is too strong, make it 10"
      amount && amount->meaning < 0 && !isMore &&
      std::ranges::none_of(match.slots, [&](const auto& slot) { return slot.second.end == amount->begin; });
  // Set apart from the other slots, a number in per cent is the level wanted: "more word
  // levelling, 75" goes to 75 and not up by 75. In decibels it stays a step.
  difference.isGoal |= isAside && control.unit == Unit::Percent;
  const Aim aim = aimOf(control, amount ? &difference : nullptr, direction);
  const bool isOfSpeaker = !match.subject->speaker.isEmpty() && !match.subject->isOfLastTurn;
  // The names of a vague control could mean many things, so it is taken only where nothing else,
  // neither a thing nor a speaker, is being talked about.
  if (control.isVague && (aim.isOpen || match.subject->hasThing() || isOfSpeaker)) return {.fits = false};
  if (aim.isOpen) return areAll ? Reading{.fits = false} : askForLevel(control, speaker);
  const bool areOthers = areAll && name->text == u"everyone else";
  // Everybody by so much is one change of the master, which keeps the balance between the
  // speakers. "Everyone else" can't be done that way and stays with the speakers.
  if (areAll && !areOthers && !aim.to) return move(controlOf(Level::Master), match, direction);
  if (aim.to) {
    Reading reading = setTo(control, speaker, *aim.to);
    // The level was out of range and this is the question for it, so there is no step to adjust
    // below.
    if (reading.steps.isEmpty()) return reading;
    // One step stands for several speakers here. For "everyone else" both flags are set, for
    // "everyone" only the second.
    reading.steps[0].isForOthers = areOthers;
    reading.steps[0].isForEachSpeaker = areAll;
    // "Bob -3 dB": to that level, or by so much
    const bool isEither = direction == 0 && amount->isBare && !match.has("set") && !match.has("volume");
    // Said without any verb, it can be either, so the step carries both: the level as its argument
    // and the same number as a change. Which one holds is left to whoever carries it out.
    if (isEither && control.unit == Unit::Decibels) {
      reading.steps[0].level = control.level;
      reading.steps[0].change = *aim.to;
      reading.steps[0].isLevelOrChange = true;
    }
    return withOther(std::move(reading), match);
  }
  Step step = {.tool = control.tool, .level = control.level, .change = aim.by, .remark = aim.remark};
  // "Everyone" with a change went to the master above, so of the groups only "everyone else" gets
  // here.
  step.isForEachSpeaker = step.isForOthers = areOthers;
  if (name && !areOthers) step.speaker = speaker;
  return withOther(does(step, subjectOf(control, speaker)), match);
}

// Any of these words shows that the sound is on the recording, so nobody is asked whether it is.
constexpr SmallWords kOfRecording =
    "recording episode background hear heard tape mic microphone behind under";

/// "The neighbours are too loud": perhaps only for whoever asks
bool mayBeNextDoor(const Match& match) {
  const auto areNeighbours = [&](const auto& slot) {
    return slot.second.text == u"noise maker" &&
           hasAny(match.words->mid(slot.second.begin, slot.second.end - slot.second.begin),
                  "neighbours neighbors neighbour neighbor kids children next builders workers");
  };
  // The words behind the slot are checked too, since its text is the same for every maker of
  // noise.
  return std::ranges::any_of(match.slots, areNeighbours) && !hasAny(*match.words, kOfRecording);
}

/// "Turn the kettle off", "lower the lights": perhaps the one in the room of whoever asks
bool mayBeInRoom(const Match& match) {
  // Things that make no sound are taken for the room with any verb. The devices need a verb of
  // switching: "turn the fan off" may be about the room, but "remove the fan" is about the
  // recording.
  constexpr SmallWords
      silent = "light lights lamp lamps bulb bulbs",
      devices =
          "fan fans kettle fridge refrigerator heater heating radiator boiler oven stove tap radio stereo tv "
          "television computer laptop pc printer projector dishwasher machine drier dryer maker microwave "
          "hoover cleaner blender aircon ac con conditioner conditioning ventilator ventilation extractor "
          "engine motor generator mower player";
  const bool isSwitched = hasAny(*match.words, "turn turned switch put shut");
  const auto isDevice = [&](const auto& slot) {
    const Words named = match.words->mid(slot.second.begin, slot.second.end - slot.second.begin);
    return hasAny(named, silent) || (isSwitched && hasAny(named, devices));
  };
  // Words for sound or an amount in decibels or per cent can't be about a switch on the wall, so
  // they rule out the room like the words for the recording do.
  return std::ranges::any_of(match.slots, isDevice) && !hasAny(*match.words, kOfRecording) &&
         !hasAny(*match.words,
                 "noise noises sound sounds hum humming buzz buzzing db decibel decibels percent");
}

// A question before anything is changed. Its second text is an ordinary request that the wordings
// for lowering below are made for.
Reading askIfHeard(const Control& control) {
  const QString thing = QString::fromLatin1(control.level == Level::Music ? "music" : "noise");
  return {.question = whether(
              QStringLiteral("Does the recording have that %1? Then I can turn it down. Shall I?").arg(thing),
              QStringLiteral("lower %1 by 3 dB").arg(QString::fromLatin1(control.called)))};
}

// The function returned keeps a reference to the control, which must outlive it. The direction is
// copied.
Read moves(const Control& control, int direction) {
  return [&, direction](const Match& match) {
    const bool isOfRoom = control.makers && mayBeInRoom(match);
    // Switching a device on, or setting it, is nothing to be done to a recording, so only turning
    // it down is worth a question.
    if (isOfRoom && direction >= 0) return Reading{.fits = false};
    return isOfRoom ? askIfHeard(control) : move(control, match, direction);
  };
}

/// "Bob is too quiet": its steps count where nothing else is asked for.
Read remarks(const Control& control, int direction) {
  return [&, direction](const Match& match) {
    const Slot* const amount = amountIn(match);
    const bool isPronoun =
        amount && amount->meaning < 0 && amount->number == 1 && amount->unit == Slot::Unit::None;
    // The word "one" is read as the number 1, which would otherwise become an amount.
    if (isPronoun) return Reading{.fits = false};             // "Ann's the loud one"
    const bool isWish = match.isWished && !match.has("too");  // "I need the noise quiet"
    const bool isGood =                                       // "The hum is inaudible now"
        control.level == Level::Noise && direction > 0 && !isWish && !match.has("too");
    // Noise that is quiet is what people want. Only "too quiet" is a complaint, and a wish for
    // quiet is handled below.
    if (isGood) return Reading{.fits = false};
    if (mayBeNextDoor(match)) {
      Reading reading = askIfHeard(control);
      reading.isRemark = true;
      return reading;
    }
    Reading reading = move(control, match, isWish ? -direction : direction);
    // An exact amount makes a request of it: "Bob is 3 dB too quiet" tells just what to do.
    reading.isRemark = !isWish && (!amount || amount->meaning >= 0);
    return reading;
  };
}

/// "Half as loud", "halve the exciter"
Reading scale(const Control& control, const Match& match, double factor) {
  // In per cent the result depends on the present value, so the factor itself goes into the step.
  // In decibels a factor is a fixed difference and can go through move.
  if (control.unit != Unit::Decibels)
    return does({.tool = control.tool, .level = control.level, .factor = factor}, subjectOf(control, {}));
  Match complete = match;
  const double step = std::round(20 * std::log10(factor));  // Twice as much is 6 dB more.
  // Filled in as if it had been said: a factor of 2 gives 6.02 and so 6 dB up, one of 0.5 gives 6
  // dB down. The number has no sign because the direction carries it. amountIn looks at this slot
  // first.
  complete.slots["HowMuch"] = {.number = std::abs(step), .unit = Slot::Unit::Decibels};
  return move(control, complete, step < 0 ? -1 : 1);
}

// Muting sets the lowest level instead of removing anything. Whether it may be about the room is
// asked before anything else is looked at.
Read silences(const Control& control) {
  return [&](const Match& match) {
    constexpr double kPartly = -12;  // "but not completely"
    if (control.makers && mayBeInRoom(match)) return askIfHeard(control);
    const bool isPartly = match.has("not_all") || match.text("Vaguely") == u"a bit";
    const Slot* const name = nameIn(match, control);
    // Some of an effect is a step down and not the end of it.
    if (control.unit != Unit::Decibels && hasAny(*match.words, "some"))
      return move(control, match, -1);  // "Roll some bass off"
    // Groups don't belong here, and "not completely" has a level of its own only for noise.
    if ((name && name->meaning >= 0) || (isPartly && control.level != Level::Noise))
      return Reading{.fits = false};
    Reading reading = setTo(control, name ? name->text : QString(), isPartly ? kPartly : control.lowest);
    // Relies on -12 being within the range of the noise. Out of range, setTo would return a
    // question, which has no first step.
    if (isPartly) reading.steps[0].remark = QStringLiteral("I took -12 dB.");
    return reading;
  };
}

// Goes back to the control's normal value. Where it has none, there is nothing to go back to and
// the level is asked for.
Read resets(const Control& control) {
  return [&](const Match& match) {
    const Slot* const name = nameIn(match, control);
    if (name && name->meaning >= 0) return Reading{.fits = false};
    const QString speaker = name ? name->text : QString();
    return control.normal ? setTo(control, speaker, *control.normal) : askForLevel(control, speaker);
  };
}

/// "Everyone except Bob and Ann", but not "except the music"
bool leavesOut(const Match& match) {
  const Slot* const other = match.slot("Other");
  // An unknown name after "except" must not be ignored, or the one who was to be left out would be
  // changed too. The wording has to contain "except:Speaker", since its slot is read without a
  // check.
  return match.slot("except:Speaker")->isKnown && (!other || other->isKnown);
}

/// Only what was asked for, and not all levels
Read tells(const Control& control) {
  return [&](const Match& match) {
    Step step = {.tool = "get_editor_state", .level = control.level};
    const Slot* const name = nameIn(match, control);
    // The state can only be told for one known speaker, not for a group or for "her" without a
    // name.
    if (name && (name->text.isEmpty() || !name->isKnown || name->meaning >= 0)) return Reading{.fits = false};
    if (name) step.speaker = name->text;
    return does(step);
  };
}

// Playback speed shares its words with volume, with edits of the speech itself and with everyday
// phrases. Most of this turns those away; what remains becomes a speed, a step, or a question.
Reading setPlaybackSpeed(const Match& match) {
  if (match.has("in_the_file")) return {.fits = false};  // "10 % faster, for good"
  const Control& control = controlOf(Level::Speed);
  // Either pair of words gives the direction. Empty text means that only a speed, or nothing, was
  // given.
  const QString way = match.text(match.has("faster|slower") ? "faster|slower" : "reduce|raise");
  const int direction = way == u"faster" || way == u"raise" ? 1 : way.isEmpty() ? 0 : -1;
  const Slot* const tempo = match.slot("Tempo");
  if (!tempo && direction == 0 && !match.has("play|set")) return {.fits = false};  // "The speed is fine"
  // With something selected, "it" is the selection, and even the word "speed" doesn't make it
  // about the player.
  const bool isIt = match.has("reduce|raise") && match.hasSelection;               // "Speed it up by 25 %"
  static const int play = meaning("play");  // "Play the last sentence, | but a bit slower"
  const bool isOfPlayer = (match.has("speed") && !isIt) ||
                          (match.subject->verb == play && !match.subject->isOfLastTurn) ||
                          match.text("play|set") == u"play" || match.has("play");
  // "10 % faster", "Bob rushes “Buy a scale”, slow it down", "change brick to stone, a bit slower"
  const bool isOfPart = match.hasSelection || match.subject->hasEdited || !match.subject->words.isEmpty() ||
                        (match.subject->target && !match.subject->isOfLastTurn) ||
                        match.subject->isElsewhere || match.subject->pause ||
                        (!match.subject->speaker.isEmpty() && !match.subject->isOfLastTurn);
  // Something selected, edited or just mentioned is more likely meant than the player, unless the
  // words name the player.
  if (isOfPart && !isOfPlayer) return {.fits = false};
  // "Make it 1" is no speed, but "1x" is.
  const bool isNumber = tempo && tempo->unit == Slot::Unit::None && !tempo->isGoal &&
                        tempo->text[0].isDigit() && !tempo->text.contains(u'x') &&
                        !tempo->text.contains(u"times");
  if (isNumber && !isOfPlayer && direction == 0) return {.fits = false};
  const bool isOften =  // "Play it twice"
      tempo && (tempo->text.contains(u"twice") || tempo->text.contains(u"times")) && !match.has("speed") &&
      !match.has("as_fast") && direction == 0 && tempo->number == std::floor(tempo->number);
  // A verb behind the speed starts another request, which would be lost if this one took the
  // words.
  const bool isMore = std::ranges::any_of(  // "Play at 1.5x speed, and turn it up"
      std::initializer_list<const char*>{"reduce|raise", "play|set"},
      [&](const char* verb) { return tempo && match.has(verb) && match.slot(verb)->begin > tempo->begin; });
  const bool isHalf =  // "Put half of it back"
      tempo && tempo->text.startsWith(u"half") && !match.has("speed") && !match.has("as_fast") &&
      match.text("play|set") != u"play" && !match.has("play");
  const bool isVersion = tempo && tempo->text.contains(u"original") && !match.has("speed");
  const bool isArticle =  // "One moment, let me listen"
      tempo && tempo->text.compare(u"one", Qt::CaseInsensitive) == 0 && !match.has("speed");
  if (isOften || isMore || isHalf || isVersion || isArticle) return {.fits = false};
  const bool isShare = tempo && tempo->unit == Slot::Unit::Percent;
  constexpr double kMostTimes = 10;  // "Player to 40" is its volume.
  // Checked before dividing by 100, so it must leave out per cent: "150 %" is a speed of 1.5.
  if (tempo && !isShare && tempo->number > kMostTimes && !match.has("speed")) return {.fits = false};
  const bool isOfVolume =  // "Player to 50 %", but "playback at 150 %" is its speed.
      isShare && !isOfPlayer && direction == 0 && (match.has("set") || tempo->number <= 100);
  if (isOfVolume) return {.fits = false};
  // "A bit faster" changes the present speed by a step from the control's table, while an amount
  // leads to a fixed speed below.
  if (!tempo && direction != 0) {
    const double step = control.steps.of(match.text("Vaguely"));
    return does({.tool = control.tool, .level = control.level, .change = direction * step});
  }
  // Without a tempo this is 0, which is below the lowest speed and so leads to the question at the
  // end.
  double speed = tempo ? tempo->number / (isShare ? 100 : 1) : 0;
  // "Play 10 % faster", "a bit slower, 5 %"
  const bool isStep = isShare && ((tempo->isStep && !tempo->isGoal) || speed < control.lowest);
  // Counted from normal speed and not from the present one: "10 % faster" is 1 + 0.1 = 1.1, and
  // "20 % slower" is 0.8. A share too low to be a speed is also read like this, even where it was
  // said as a goal.
  if (isStep && direction != 0) speed = 1 + direction * speed;
  // Speeds out of range aren't clamped. The question names the range, and each of its choices is
  // itself a request for a speed.
  if (speed >= control.lowest && speed <= control.highest)
    return does({.tool = control.tool, .arguments = {{control.argument, speed}}});
  return asks(tempo ? "How fast? The speed can be 0.5 to 2." : "How fast?",
              QStringLiteral("play at %1 speed"),
              {{QStringLiteral("Normal"), QStringLiteral("play at normal speed")},
               {QStringLiteral("1.25x"), QStringLiteral("play at 1.25 speed")},
               {QStringLiteral("1.5x"), QStringLiteral("play at 1.5 speed")},
               {QStringLiteral("2x"), QStringLiteral("play at 2 speed")}});
}

/// The same wordings for each: "@" is where they name it, and "&" where they may name it once more.
std::vector<Pattern> patterns(const Control& control, std::initializer_list<const char*> texts) {
  std::vector<Pattern> patterns;
  QByteArray names = control.names;
  // Things that make the sound count as names for it, so "the fan" can stand for the noise. The
  // "+" has to move behind them, which is why partOf takes it off first.
  if (control.makers) names = partOf(control) + '|' + control.makers + '+';
  for (const char* text : texts) {
    QByteArray wording = text;
    // Added before the replacements, so this part may use "@" and "&" as well.
    if (control.besides) wording.append(' ').append(control.besides);
    patterns.emplace_back(wording.replace('@', names).replace('&', partOf(control) + '*').constData());
  }
  return patterns;
}

}  // namespace

// Makes the rows anew on each call. Each has an example, the wordings for it and the function that
// reads a match.
std::vector<KnownRequest> controlRequests() {
  using Texts = std::initializer_list<const char*>;
  std::vector<KnownRequest> requests;
  for (const Control& control : controls()) {
    if (control.level == Level::Speed) continue;  // "Faster" tells what is meant: it has a row of its own.
    const bool isSpeaker = control.level == Level::Speaker, isMaster = control.level == Level::Master,
               isNoise = control.level == Level::Noise,
               isEffect = std::string_view(control.tool) == "set_velmor";
    // The examples show the step that the control really takes when no amount is given.
    const QByteArray called = control.called, step = control.text(control.steps.usual).toLatin1();
    // The functions stored here are called long after this pass of the loop. They may refer to
    // `control`, which is an element of the controls, but not to locals such as isSpeaker or
    // `called`, which are gone by then.
    const auto add = [&](QByteArray example, Texts texts, Read read) {
      // Examples start with a capital letter, whatever name they begin with. They must not be
      // empty.
      example[0] = char(std::toupper(example[0]));
      requests.push_back({example, patterns(control, texts), [read = std::move(read)](const Match& match) {
                            return doneThere(read(match), match);
                          }});
    };
    add("raise " + called + " by " + step, {"set? raise+ @ volume* HowMuch* enough*"}, moves(control, 1));
    add("lower " + called + " by " + step,
        {"set? reduce+ @ volume* HowMuch* not_all* enough*", "lower_by @ volume* Change",
         "lower_by @ volume* Goal", ">lower_by Number @", "set off @ Change"},
        moves(control, -1));
    if (isEffect)
      add("more air in the " + called, {">set|insert? enhance|colour+ @ HowMuch*"}, [&](const Match& match) {
        const bool isAsked = !match.states && (match.isWished || match.has("set") || match.has("insert") ||
                                               match.text("enhance|colour") == u"enhance");
        if (!isAsked) return Reading{.fits = false};  // not "the bass is warm"
        // Makes a goal of the amount unless it was said as a difference. Otherwise move would add
        // the 30 % to what is there.
        Match wish = match;  // "More sparkle, exciter 30 %" tells how much there shall be.
        if (match.has("HowMuch")) wish.slots["HowMuch"].isGoal |= !match.slot("HowMuch")->isDifference;
        return move(control, wish, 1);
      });
    if (isSpeaker)
      add("let Speaker 1 speak louder", {">set? @ speaking+ raise|reduce+ HowMuch*"},
          [&](const Match& match) {
            const bool isAsked = match.has("set") || match.isWished;  // "Bob speaks louder" tells it.
            return isAsked ? move(control, match, match.text("raise|reduce") == u"raise" ? 1 : -1)
                           : Reading{.fits = false};
          });
    add("set " + called + " to " + step, {"set? @ volume* HowMuch", "set @ HowMuch"}, moves(control, 0));
    // Controls with vague names get only the rows above. "Too loud" and the like could be about
    // almost anything.
    if (control.isVague) continue;
    // The remark tells what is wrong, so the direction given is the one that puts it right: up for
    // too quiet, and down for too loud below.
    add(called + " is too quiet",
        isSpeaker ? Texts{">volume* @ speaking|seems* volume? too* quiet HowMuch* raise*", ">@ nearly_gone+",
                          ">@ whispers+ wildly+", ">@ volume? seems? HowMuch too+ quiet",
                          ">hard_to_hear @ speaking|says* too* quiet*", ">breathing_heard @ badly+",
                          ">whenever @ speaking* it_all* too* quiet|hard_to_hear+"}
        : isMaster
            ? Texts{">@ too* seems? too+ quiet & HowMuch*", ">too+ quiet @ raise* HowMuch*",
                    ">hard_to_hear @"}
            : Texts{">@ volume? seems? too* quiet HowMuch*", ">it_all? too+ quiet @", ">hard_to_hear @"},
        remarks(control, 1));
    add(called + " is too loud",
        isSpeaker
            ? Texts{">volume* @ speaking|seems* volume? too* loud HowMuch* reduce*", ">@ shouts+ wildly+",
                    ">@ volume? seems? HowMuch too+ loud", ">whenever @ speaking* it_all* too* loud+"}
        : isMaster ? Texts{">@ too* seems? too+ loud & HowMuch*", ">too+ loud @ reduce* HowMuch*",
                           ">@ seems? deafening+"}
                   : Texts{"@ volume? seems? too* loud|unpleasant|intrusive+ HowMuch*",
                           ">it_all? too+ loud @", ">too @", "too_many @", ">@ drowns+ Anything?",
                           ">hard_to_hear speakers|Speaker|anybody* in|reason+ @"},
        remarks(control, -1));
    // Where no factor was said, the word "double" itself means 2.
    add("double the volume of " + called,
        isSpeaker ? Texts{"set? double @ volume+", "set? @ Factor as_loud"}  // "Double Bob" isn't about his.
                  : Texts{"set? double @ volume*", "set? @ Factor as_loud"},
        [&](const Match& match) { return scale(control, match, match.number("Factor").value_or(2)); });
    add("halve the volume of " + called,
        {isSpeaker ? "set? halve @ volume+" : "set|reduce|lower_by? halving @ volume*"},
        [&](const Match& match) { return scale(control, match, 0.5); });
    if (control.silenced) {
      const QByteArray pattern =
          QByteArray("set? ") + control.silenced + ' ' + control.names + " volume* not_all* full* Vaguely*";
      // Chooses the verb of the example only; the wording and what is done stay the same.
      const bool isRemoved = pattern.contains("remove");
      add((isRemoved ? "remove " : "mute ") + called, {pattern.constData()}, silences(control));
    }
    if (isNoise)
      add("it's noisy", {">it_all|everything|voices|background? is|only* too* noisy+"}, remarks(control, -1));
    if (isNoise)
      add("make the background silent", {"set+ @ full* quiet+"}, [&](const Match& match) {
        // "Completely silent" goes to the lowest level, while "quiet" alone is one step down.
        return match.has("full") ? setTo(control, {}, control.lowest) : move(control, match, -1);
      });
    if (isNoise)
      add("denoise it",
          {"denoise+ everything|it_all? not_all* Vaguely* light|medium|strong*", "fix background"},
          silences(control));
    if (control.makers)
      add("bring " + called + " back a little", {"set? back_on+ @ volume* a_bit|light+"}, [&](const Match&) {
        // Only a little shall come back, so this takes a low level instead of the normal one that
        // the row for resetting uses.
        constexpr double kFaint = -12;
        Reading reading = setTo(control, {}, kFaint);
        reading.steps[0].remark = QStringLiteral("I took -12 dB.");
        return reading;
      });
    // The master needs the word "volume" here, as "reset everything" could mean much more than its
    // level.
    add("reset the volume of " + called,
        {isMaster ? "reset+ @ volume+" : "set? reset+ @ volume*", "unmute @", "set? back_on+ @"},
        resets(control));
    if (isMaster) add("what is the master at?", {"how_high @ volume* on* standing_at+"}, tells(control));
    const bool isTold = isSpeaker || control.unit != Unit::Decibels;
    if (isTold) add("how high is " + called + '?', {"how_high @ volume* on* standing_at*"}, tells(control));
    if (isSpeaker) {
      add("turn Speaker 1 up by 2 dB, then by 1 dB more", {">set? Change raise|reduce+"},
          [&](const Match& match) {
            const Subject& subject = *match.subject;
            // No name is said here, so it must come from the words just before: a speaker of this
            // same turn, for whom something was done, with no other thing mentioned since.
            if (subject.speaker.isEmpty() || subject.isOfLastTurn || subject.hasThing() || !subject.isDone)
              return Reading{.fits = false};
            Match complete = match;
            // Put in under the key that nameIn falls back to, so move reads it as if the name had
            // been said again.
            complete.slots["Speaker"] = {.text = subject.speaker, .isKnown = true};
            return move(control, complete, match.text("raise|reduce") == u"raise" ? 1 : -1);
          });
      add("Speaker 1's volume", {">set? @ volume"}, [&](const Match& match) {
        const Slot& name = *match.slot(partOf(control));
        if (!name.isKnown || name.text.isEmpty()) return Reading{.fits = false};
        // A bare "Speaker 1's volume" may ask for the level or want to set it. The reading both
        // looks it up and asks for a new one.
        Reading reading = askForLevel(control, name.text);
        reading.steps = {
            {.tool = "get_editor_state", .speaker = name.text, .level = Level::Speaker}};  // "Ann's level?"
        return reading;
      });
      // In these three rows move makes the step for the first speaker and withOther repeats it for
      // the second.
      add("raise Speaker 1 and Speaker 2", {"set? raise+ Speaker joint Other both* volume* HowMuch*"},
          moves(control, 1));
      add("set Speaker 1 and Speaker 2 to 3 dB", {"set? Speaker joint Other both* volume* HowMuch"},
          moves(control, 0));
      add("lower Speaker 1 and Speaker 2", {"set? reduce+ Speaker joint Other both* volume* HowMuch*"},
          moves(control, -1));
      // Turns "everyone except Bob" into "everyone else", so that the usual functions can read it.
      // It takes the match by value because it changes the slots.
      const auto toOthers = [&](Read read) {
        return [read = std::move(read)](Match match) {
          if (!leavesOut(match)) return Reading{.fits = false};
          // If it stayed, withOther would take the second name for one more speaker to change.
          match.slots.erase("Other");  // It is left out, too.
          // The key has to be the same as partOf gives for the speaker's control, or nameIn
          // wouldn't find it. The text must be just this one, since move compares it.
          match.slots["Speaker|everyone|everyone_else"] = {.meaning = meaning("everyone else"),
                                                           .text = QStringLiteral("everyone else")};
          return read(match);
        };
      };
      add("raise everyone except Speaker 1",
          {"set? raise+ everyone|everything HowMuch* except:Speaker+ joint* Other*"},
          toOthers(moves(control, 1)));
      add("lower everyone except Speaker 1",
          {"set? reduce+ everyone|everything HowMuch* except:Speaker+ joint* Other*"},
          toOthers(moves(control, -1)));
      add("set everyone except Speaker 1 to 3 dB",
          {"set? everyone|everything HowMuch except:Speaker+ joint* Other*"}, toOthers(moves(control, 0)));
      // Goes past move and sets the lowest level at once, so both flags that move would set for
      // "everyone else" are set here.
      add("mute everyone except Speaker 1", {"mute everyone|everything+ except:Speaker+ joint* Other*"},
          [&](const Match& match) {
            if (!leavesOut(match)) return Reading{.fits = false};
            return does({.tool = control.tool,
                         .arguments = {{control.argument, control.lowest}},
                         .isForEachSpeaker = true,
                         .isForOthers = true});
          });
      add("Speaker 1 is drowning out Speaker 2", {">@ drowns speakers|Speaker"}, [&](const Match& match) {
        Reading reading = move(control, match, -1);
        reading.isRemark = true;
        const bool areAll = match.slot("speakers|Speaker")->meaning >= 0;
        // Known speakers, groups and pronouns without a name are fine as the one who can't be
        // heard. Another word that is no speaker means that it isn't about levels.
        if (!areAll && !match.slot("speakers|Speaker")->isKnown && !match.text("speakers|Speaker").isEmpty())
          return Reading{.fits = false};    // "the hall"
        if (!areAll) reading.subject = {};  // Nobody knows who "her" is.
        return reading;
      });
    }
  }
  requests.push_back(
      {"Play at 1.5x speed",
       {"play|set? speed+ playback* Tempo? in_the_file*", "play playback* Tempo only_heard* in_the_file*",
        "set? playback Tempo only_heard*", "play? playback* Tempo as_fast in_the_file*",
        "play|set? faster|slower+ playback|speed* Tempo? Vaguely* only_heard* in_the_file*",
        "play everything faster|slower+ Tempo? Vaguely* in_the_file*",
        ">play it_all Vaguely* faster|slower only_heard*",
        ">playback|anybody speaking faster|slower+ playback* Vaguely*",
        "reduce|raise+ speed+ playback* Tempo"},
       setPlaybackSpeed});
  requests.push_back({"1.5x", {">switch|go|set? to:Factor|Factor"}, [](const Match& match) {
                        // A number alone could answer or mean anything, so only the "x" makes a
                        // speed of it.
                        if (!match.slot("to:Factor|Factor")->text.endsWith(u'x'))
                          return Reading{.fits = false};
                        Match complete = match;
                        // Copied to the slot that setPlaybackSpeed reads, which then applies the
                        // same range and questions as for the longer wordings.
                        complete.slots["Tempo"] = *match.slot("to:Factor|Factor");
                        return setPlaybackSpeed(complete);
                      }});
  // The speed must have a normal value, as it is read here without a check.
  requests.push_back({"Back to normal speed",
                      {"set? reset+ speed+"},
                      calls(controlOf(Level::Speed).tool, {{"speed", *controlOf(Level::Speed).normal}})});
  requests.push_back({"How fast does it play?",
                      {"how_high speed+ playback* standing_at*", "how_high fast playback+"},
                      tells(controlOf(Level::Speed))});
  // As with loudness, the direction is the cure: too fast gives -1 and too slow gives 1. They are
  // remarks, so the step is only offered as what would help.
  for (const auto& [example, pattern, direction] :
       {std::tuple("They talk too fast", ">anybody|speakers speaking too* fast", -1),
        std::tuple("They talk too slowly", ">anybody|speakers speaking too* slow", 1),
        std::tuple("It plays too fast", ">playback|language plays* too+ fast", -1),
        std::tuple("It plays too slowly", ">playback|language plays* too+ slow", 1)})
    requests.push_back(
        {example, {pattern}, [&control = controlOf(Level::Speed), direction](const Match& match) {
           if (match.subject->isOfLastTurn && !match.has("speaking") && !match.has("plays"))
             return Reading{.fits = false};  // "It's too slow now" is about what was done.
           return Reading{.steps = {{.tool = control.tool,
                                     .level = control.level,
                                     .change = direction * control.steps.usual}},
                          .isRemark = true,
                          .subject = about("speed")};
         }});
  return requests;
}
