/*
 * Builds readings: steps that name a tool and its arguments, or a question or refusal instead;
 * nothing is carried out here. `changedEach` hands each thing to `changed`, which lets
 * `Context::meant` replace "it" and "him", looks up the way as a `Deed` and chooses a helper by
 * the kind of thing. Helpers that deal in amounts ask `aimOf`, which turns "to 3 dB" or "20 %
 * less" into a value, a factor or an addition. `std::nullopt` means that thing, way and amount
 * don't go together, and it is handed up unchanged.
 */
#include "backend/assistant/language/requests.h"

#include <cmath>

#include "backend/assistant/language/controls.h"
#include "backend/speech/spoken_kinds.h"

Read does(const Step& step, const Thing& about) { return Reading{.steps = {step}, .about = about}; }

ReadRequest calls(const char* tool, const Json& arguments) {
  // The returned rule outlives this call, so it holds copies. Of `tool` that is just the pointer,
  // so the text behind it must live as long as the rule, as a literal does.
  return [=](const Fit&, const Context&) { return does({.tool = tool, .arguments = arguments}); };
}

ReadRequest says(const char* text) {
  return [=](const Fit&, const Context&) { return Reading{.refusal = QString::fromUtf8(text)}; };
}

Read offers(const QString& prompt, const QList<Question::Option>& options, const QString& completion) {
  return Reading{.question = Question{prompt, options, completion}};
}

/// The completion may have the slots `who`, `old` and `version`, and ends with what is typed.
ReadRequest asks(const char* prompt, const char* completion) {
  return [=](const Fit& fit, const Context&) {
    QString request = QString::fromLatin1(completion);
    for (const char* const slot : {"who", "old", "version"})
      request.replace(u'{' + QString::fromLatin1(slot) + u'}', fit.text(slot));
    // There are no options here, so typing is the way on. A completion such as "rename {who} to "
    // with Bob as `who` becomes "rename Bob to ", followed by the blank in quotes.
    return offers(QString::fromLatin1(prompt), {}, request + u'"' + kBlank + u'"');
  };
}

Thing Context::meant(Thing thing) const {
  if (thing.speaker == kHim && !speaker.isEmpty()) thing.speaker = speaker;
  // A default `Target` is the placeholder for what "it" means. Inside `near` and `ends` it is
  // replaced by the part spoken of; where that has no part, the placeholder stays and reads as the
  // selection.
  if (thing.part && thing.part != Target())  // "The one before", "from there to the end"
    for (QList<Target>* const parts : {&thing.part->near, &thing.part->ends})
      for (Target& part : *parts)
        if (part == Target()) part = meant({}).part.value_or(Target());
  if (thing.kind != Thing::Kind::It) return thing;
  // Set although the method is const, so that it can be told afterwards that the reading rests on
  // what "it" means.
  hasMeantIt = true;
  const Thing selection = {.kind = Thing::Kind::Part, .part = Target()};
  // A selection wins over the topic `it` unless `isOfRequest` is set. Without a topic the
  // selection is assumed even where none exists; `knownPart` sorts out that case.
  Thing meant = it == Thing() || (recording.hasSelection && !isOfRequest) ? selection : it;
  // Things of kind `Part` must have their `part` set: here and in the helpers below it is
  // dereferenced unchecked.
  const bool areWords = meant.kind == Thing::Kind::Part && meant.part->kind == Target::Kind::Words;
  if (thing.side != 0 && areWords)  // "That sentence", where only a word was spoken of
    meant.part = Target{.kind = Target::Kind::Sentences, .near = {*meant.part}};
  return meant;
}

std::optional<Target> Context::part(const Fit& fit, const char* slot) const {
  const Thing thing = meant(fit.thing(slot));
  const bool isPart = thing.kind == Thing::Kind::Part && thing.part->kind != Target::Kind::Everything;
  return isPart ? thing.part : std::nullopt;
}

std::optional<Target> Context::knownPart(const Fit& fit, const char* slot) const {
  const auto known = part(fit, slot);
  return known == Target() && !recording.hasSelection ? std::nullopt : known;
}

Step inPart(Step step, const Thing& thing, const char* argument) {
  // A speaker is expressed as a place too, namely all his turns. "Bob in the first minute" gives
  // each turn of Bob with that minute in `near`; Bob alone gives his turns with `near` empty.
  Target where = thing.part.value_or(Target{.kind = Target::Kind::Everything});
  if (!thing.speaker.isEmpty()) {
    const bool isEverywhere = where.kind == Target::Kind::Everything;
    where = {.kind = Target::Kind::Turns,
             .speaker = thing.speaker,
             .isEvery = true,
             .near = isEverywhere ? QList<Target>() : QList<Target>{where}};
  }
  if (thing.part || !thing.speaker.isEmpty()) step.places << Step::Place{argument, where};
  return step;
}

bool isHarmless(const Step& step) {
  // `changed` uses this to tell a question from an edit before it, so a tool whose name is missing
  // here counts as an edit.
  static const QStringList harmless = {
      "find_text",         "find_speaker",       "transcript_lines",     "read_transcript",
      "get_editor_state",  "measure_loudness",   "get_transcript_stats", "measure_segments",
      "list_compositions", "set_playback",       "go_to_words",          "preview_shorten_pauses",
      "set_player_volume", "set_playback_speed", "detect_breaths"};
  return harmless.contains(QLatin1StringView(step.tool));
}

namespace {

using Kind = Thing::Kind;

/// What is changed of a thing, and whether it gets more or less of that. Most things have but one size.
struct Deed {
  enum class Size { All, Any, Loudness, Length, Pace };  ///< All of it goes, or whatever it has is meant.
  Size size = Size::All;
  int sign = -1;  ///< 0 where it is set

  // `Any` fits whatever size is asked for, while `All` fits neither loudness nor length, so
  // callers must test for a removal by itself.
  bool isOf(Size one) const { return size == one || size == Size::Any; }
};
Deed deedOf(const QString& way) {
  using enum Deed::Size;
  static const QHash<QString, Deed> deeds = {
      {"raise", {Loudness, 1}}, {"lower", {Loudness, -1}}, {"mute", {Loudness, 0}}, {"shorten", {Length, -1}},
      {"off", {Loudness, 0}},   {"lengthen", {Length, 1}}, {"faster", {Pace, 1}},   {"slower", {Pace, -1}},
      {"set", {Any, 0}},        {"plus", {Any, 1}},        {"more", {Any, 1}},      {"give", {Any, 1}},
      {"needs", {Any, 1}},      {"insert", {Any, 1}},      {"reduce", {Any, -1}},   {"fix", {Any, -1}}};
  // A way that isn't in the table gives the default deed, a removal. A new way that shall do less
  // must therefore be added above.
  return deeds.value(way);
}

bool isVague(const Value& amount) {
  return (amount.text.isEmpty() && amount.number == 0) || amount.text == u"little" || amount.text == u"lot";
}

/// Wherever one of these is said, by the speaker and in the part
Step eachWord(const Thing& thing, const QStringList& words) {
  Step step = {.tool = "delete_phrases", .arguments = {{"phrases", words}}};
  if (thing.kind == Kind::Fillers) step.arguments["filler_safe"] = true;
  // All turns of one speaker are the same as that speaker, so they are turned into one. The second
  // call has no part and can't come back here. Turns inside a further part keep it as their place.
  const bool isSpeakers = thing.part && thing.part->kind == Target::Kind::Turns && thing.part->isEvery;
  if (isSpeakers && thing.speaker.isEmpty() && thing.part->near.isEmpty())
    return eachWord({.kind = thing.kind, .speaker = thing.part->speaker}, words);
  if (thing.part) step.places = {{"within", *thing.part}};
  if (!thing.speaker.isEmpty()) step.speaker = thing.speaker;
  return step;
}

Read removedPart(const Thing& thing, bool isIt = false) {
  using Kind = Target::Kind;
  const Target& part = *thing.part;
  const bool isOne = part.kind == Kind::Words && part.speaker.isEmpty() && part.near.isEmpty() &&
                     part.occurrence == 0 && !part.isEvery;
  if (part.kind == Kind::Everything) return std::nullopt;
  // "Delete the baking": what is called so may be more than the word.
  const QString text = withoutArticle(part.text);
  // Up to three words lead to the question. "The baking" loses its article and so differs from
  // `part.text`; "it" asks even without one. Quoted words pass, and the options put theirs in
  // quotes, so that the answer doesn't lead back here.
  if (isOne && !part.isQuoted && (isIt || text != part.text) && text.count(u' ') < 3) {
    const QString word = u'"' + text + u'"';
    return offers(QStringLiteral("What shall go?"),
                  {{QStringLiteral("Just “%1”").arg(text), QStringLiteral("delete ") + word},
                   {QStringLiteral("The sentence about “%1”").arg(text),
                    QStringLiteral("delete the sentence about ") + word},
                   {QStringLiteral("Nothing"), {}}});
  }
  const bool isFiller = isOne && part.isQuoted && kFillers.contains(plainText(part.text));
  const auto in = part.near.isEmpty() ? std::nullopt : std::optional(part.near[0]);
  // A list of phrases can't tell of words next to a place, so `beside` yields nothing.
  if (part.kind == Kind::Words && (part.isEvery || isFiller))
    return part.beside == 0 ? does(eachWord({.part = in, .speaker = part.speaker}, {part.text}), thing)
                            : std::nullopt;
  if (part.kind == Kind::Turns && part.isEvery)
    return does(inPart({.tool = "delete_speaker", .speaker = part.speaker}, {.part = in}, "within"), thing);
  const bool areSentences = part.kind == Kind::Sentences || part.kind == Kind::Turns;
  return does({.tool = areSentences ? "delete_sentences" : "delete_between",
               .places = {{areSentences ? "targets" : "target", part}}},
              thing);
}

Read removed(const Thing& thing) {
  const bool isEverywhere = !thing.part && thing.speaker.isEmpty();
  switch (thing.kind) {
    case Kind::Part:
      return removedPart(thing);
    case Kind::Fillers: {
      // Where no words are named, all of `kFillers` are meant. Within a part or for a speaker they
      // go as phrases; everywhere else `delete_fillers` does it, and gets words just where some
      // were named.
      const QStringList words = thing.words.isEmpty() ? kFillers : thing.words;
      if (!isEverywhere) return does(eachWord(thing, words), thing);
      Step step = {.tool = "delete_fillers"};
      if (!thing.words.isEmpty()) step.arguments = {{"words", words}};
      return does(step, thing);
    }
    case Kind::Profanity:
      return does(isEverywhere ? Step{.tool = "delete_profanity"} : eachWord(thing, kSwearWords), thing);
    case Kind::Repeats:
      return does(inPart({.tool = "remove_adjacent_repeats"}, thing, "within"), thing);
    case Kind::Pauses: {
      const qint64 longerThan = thing.over > 0 ? qint64(thing.over) : 1000;
      return does(
          inPart({.tool = "delete_silences", .arguments = {{"longer_than_ms", longerThan}}}, thing, "within"),
          thing);
    }
    case Kind::Plosives:
      if (isEverywhere) return does({.tool = "set_plosive_repair", .arguments = {{"enabled", true}}}, thing);
      return does(inPart({.tool = "repair_plosives"}, thing, "target"), thing);
    case Kind::Edits:
      return does({.tool = "reject_pending"}, thing);
    case Kind::Version:
      return does({.tool = "delete_composition", .composition = thing.version}, thing);
    default:
      return std::nullopt;
  }
}

/// Of a level in dB, a share is what is heard of it.
double heard(double share) { return std::round(20 * std::log10(std::max(0.01, share))); }

/// What an amount makes of a value: it is `set`, or gets `factor` times that, plus `change`.
struct Aim {
  // `aimOf` fills one of `set`, `factor` and `change`; the others keep values that change nothing,
  // so callers may combine them.
  std::optional<double> set = {};
  double factor = 1;
  double change = 0;
  bool isGuess = false;  ///< Nobody said how much.
};

/// "To half a second", "by 3 dB", "20 % less", "twice as long". Nothing for an amount of something else
std::optional<Aim> aimOf(const Control& control, int sign, const Fit& fit) {
  using enum Control::Unit;
  constexpr double kMostSeconds = 60;
  const bool isSet = fit.has("to"), isOfDecibels = control.unit == Decibels,
             isFactor = control.unit == Factor;
  const Value& amount = fit[isSet ? "to" : "by"];
  const QString& unit = amount.text;
  double number = amount.number;
  if ((unit == u"dB" && !isOfDecibels) || (unit == u"ms" && control.unit != Milliseconds) ||
      (isSet && (!isVague(fit["by"]) || unit == u"little" || unit == u"lot")))
    return std::nullopt;
  // No amount, or "a little", moves by one step of the control, "a lot" by two.
  if (isVague(amount) && !isSet)
    return Aim{.change = sign * control.step * (unit == u"lot" ? 2 : 1), .isGuess = true};
  // A bare number from the lowest speed up is the speed itself, whichever direction was said. A
  // smaller one goes on below as an amount to add.
  const bool isSpeed = isFactor && (unit == u"x" || (unit.isEmpty() && number >= control.lowest));
  if (isSpeed) return Aim{.set = number};  // "Slower, 0.75"
  if (unit == u"half" || unit == u"x" || (unit == u"%" && control.unit != Percent)) {
    // Half less is 0.5, half more 1.5, and "20 % less" is 1 - 20 / 100 = 0.8. Where the control
    // itself counts in percent, 20 % are 20 of its points and are handled further down.
    const double share = unit == u"half" ? (sign > 0 && !isSet ? 1.5 : 0.5)
                         : unit == u"x"  ? number
                         : isSet         ? number / 100
                                         : 1 + sign * number / 100;
    const bool isLevel = isSet && unit == u"%";
    if (!isOfDecibels) return isFactor && isLevel ? Aim{.set = share} : Aim{.factor = share};
    // On a level in dB a share is added, not multiplied: half comes to 20 * log10(0.5), rounded to
    // -6. So "to 50 %" sets -6 and "half as loud" adds -6. "To 0 %" takes the control's lowest
    // value instead of the -40 at which `heard` ends.
    return isLevel ? Aim{.set = share > 0 ? heard(share) : control.lowest} : Aim{.change = heard(share)};
  }
  if (unit.isEmpty() && control.unit == Milliseconds && !isSet) return std::nullopt;
  // Small numbers are seconds: "to 0.5" is 500 ms and "to 60" a minute, while "to 500" is taken as
  // ms already.
  if (unit.isEmpty() && control.unit == Milliseconds && number <= kMostSeconds) number *= 1000;
  if (unit.isEmpty() && control.scale > 1 && number <= 1) number *= control.scale;  // "Exciter 0.4"
  // The direction comes from `sign` alone: "lower by 3" and "lower by -3" both give -3.
  return isSet ? Aim{.set = number} : Aim{.change = sign * std::abs(number)};
}

/// All pauses, one of them, or the silence at the ends. Who doesn't say how long gets what is usual.
Read resized(const Thing& thing, const Deed& deed, const Fit& fit) {
  constexpr double kLong = 1000, kUsual = 500;
  const bool isMore = deed.sign > 0, isGone = deed.size == Deed::Size::All;
  const auto aim = aimOf(controlOf(Level::Pause), deed.sign, fit);
  if (!aim) return std::nullopt;
  // A guessed amount doesn't count as a move, because pauses have defaults of their own here and
  // don't use the control's step.
  const bool isShare = aim->factor != 1, isMoved = aim->change != 0 && !aim->isGuess;
  if (thing.kind == Kind::Pause) {
    Step step = {.tool = "resize_pause", .places = {{thing.side < 0 ? "before" : "after", *thing.part}}};
    if (isGone && isShare) return std::nullopt;
    // Removal without a length sets 0 ms. "Take 200 ms off" goes on below as a change of -200.
    if (aim->set || (isGone && !isMoved)) {
      step.arguments = {{"duration_ms", qint64(aim->set.value_or(0))}};
      return does(step, thing);
    }
    step.level = Level::Pause;
    step.factor = !aim->isGuess ? aim->factor : isMore ? 2 : 0.5;
    step.change = isMoved ? aim->change : 0;
    return does(step, thing);
  }
  // From here on silences can just get shorter, to a length or to a share. "By 200 ms", anything
  // longer and a share of 0 are refused.
  if (isMore || isMoved || aim->factor <= 0 || aim->factor > 1) return std::nullopt;
  if (thing.kind == Kind::Edges) {
    Step step = {.tool = "trim_edge_silence"};
    if (thing.side != 0) step.arguments["edge"] = thing.side < 0 ? "start" : "end";
    if (aim->set) step.arguments["keep_ms"] = qint64(*aim->set);
    return isShare ? std::nullopt : does(step, thing);
  }
  // Pauses that are already shorter than the new length must not be touched: "to 2 seconds" takes
  // those over 2000 ms, "to 0.3" those over 1000. A share can be taken of any pause, hence 0.
  const double over = thing.over > 0 ? thing.over : isShare ? 0 : std::max(kLong, aim->set.value_or(0));
  Step step = {.tool = "shorten_pauses", .arguments = {{"longer_than_ms", qint64(over)}}};
  // A factor of 0.8 becomes 20 percent shorter. A fixed target is capped by `over`: for pauses
  // over 300 ms the usual 500 would make some longer, so 300 is taken.
  if (isShare)
    step.arguments["shorten_by_percent"] = std::lround(100 - 100 * aim->factor);
  else
    step.arguments["target_duration_ms"] = qint64(std::min(aim->set.value_or(kUsual), over));
  if (aim->isGuess) step.remark = QStringLiteral("I took pauses over %1 s, down to 0.5 s.").arg(over / 1000);
  return does(inPart(step, thing, "within"), thing);
}

/// A level is moved, or set.
Read levelled(const Thing& thing, const Deed& deed, const Fit& fit) {
  constexpr double kLoudest = -10, kQuietest = -30;  // "Master to -16" means what is heard of it.
  const bool areAll = thing.kind == Kind::Speakers,
             isMuted = deed.sign == 0 && !fit.has("to") && !fit.has("by");
  const Level level = areAll ? Level::Speaker : thing.level;
  const Control& control = controlOf(level);
  const auto aim = isMuted ? Aim{.set = control.lowest} : aimOf(control, deed.sign, fit);
  if (!aim || (thing.part && level != Level::Noise)) return std::nullopt;
  Step step = {.tool = thing.part ? "set_background_noise_range" : control.tool};
  if (level == Level::Speaker && !areAll) step.speaker = thing.speaker;
  if (level == Level::Music) step.side = thing.side;
  if (thing.part) step.places = {{"target", *thing.part}};
  if (aim->set) {
    const double value = *aim->set;
    // Just a bare number strictly between -30 and -10 is a loudness target. "-16 dB" has a unit
    // and goes on to the gain itself, as does a bare -5.
    if (level == Level::Master && fit["to"].text.isEmpty() && value < kLoudest && value > kQuietest)
      return does({.tool = "set_master_gain", .arguments = {{"target_lufs", value}}}, thing);
    if (value < control.lowest || value > control.highest)
      return offers(
          QStringLiteral("To how much? It can be %1.").arg(control.range()), {},
          QStringLiteral("set %1 to ").arg(level == Level::Speaker ? thing.speaker : control.called) +
              kBlank);
    // The tool counts in its own scale. With a scale of 100, "0.4" was made 40 in `aimOf` and is
    // 0.4 again here.
    step.arguments = {{control.argument, value / control.scale}};
    return does(step, thing);
  }
  if (thing.part) {  // It has no level of its own there yet.
    step.arguments = {{control.argument, aim->change}};
    return does(step, thing);
  }
  // The present value isn't known yet, so no argument is written; level, factor and change say how
  // to get from it to the new one.
  step.level = level;
  step.factor = aim->factor;
  step.change = aim->change;
  if (aim->isGuess) step.remark = QStringLiteral("I took %1.").arg(control.text(std::abs(aim->change)));
  return does(step, thing);
}

/// How fast somebody speaks, also in the finished file. Afterwards these are other words.
Read paced(const Thing& thing, const Deed& deed, const Fit& fit) {
  static const Control pace = {.tool = "change_speed",
                               .argument = "speed",
                               .unit = Control::Unit::Factor,
                               .lowest = 0.5,
                               .highest = 2,
                               .step = 0.1};
  const auto aim = aimOf(pace, deed.sign, fit);
  if (!aim) return std::nullopt;
  // Normal speed is 1, so factor and change add up to the new speed: "20 % faster" is 1.2 + 0, "a
  // little faster" 1 + 0.1.
  double speed = aim->set.value_or(aim->factor + aim->change);
  // "Slower, 2x" means half as fast: 1 / 2 = 0.5.
  if (deed.sign < 0 && speed > 1) speed = 1 / speed;
  if (speed < pace.lowest || speed > pace.highest)
    return offers(QStringLiteral("How fast? It can be 0.5 to 2 times as fast."), {},
                  QStringLiteral("play at ") + kBlank);
  Step step = {.tool = "change_speed", .arguments = {{"speed", speed}}};
  if (aim->isGuess) step.remark = QStringLiteral("I took 10 %.");
  return does(inPart(step, {.part = thing.part, .speaker = thing.speaker}, "target"),
              thing.kind == Kind::Part ? Thing() : thing);
}

Read calmed(const Thing& thing, const Deed& deed, const Fit& fit) {
  const Value& by = fit["by"];
  // Breaths can get quieter or go, by a vague amount or in dB. A removal passes, as its sign is
  // -1.
  if (fit.has("to") || deed.sign >= 0 || !(isVague(by) || by.text == u"dB")) return std::nullopt;
  const bool isEverywhere = !thing.part && thing.speaker.isEmpty(), isGone = deed.size == Deed::Size::All;
  if (isEverywhere && by.text == u"dB")
    return does({.tool = "set_breath_reduction",
                 .arguments = {{"level", "custom"}, {"reduction_db", std::abs(by.number)}}},
                thing);
  if (isEverywhere && !isGone) {
    const char* const level = by.text == u"little" ? "light" : by.text == u"lot" ? "strong" : "medium";
    return does({.tool = "set_breath_reduction", .arguments = {{"level", level}}}, thing);
  }
  Thing where = thing;
  // `inPart` adds no place where neither part nor speaker is named, so everything is named here
  // for `treat_breaths`.
  if (isEverywhere) where.part = Target{.kind = Target::Kind::Everything};
  const Step step = {.tool = "treat_breaths", .arguments = {{"action", isGone ? "remove" : "reduce"}}};
  return does(inPart(step, where, "target"), thing);
}

/// A part of the recording is removed, or sounds otherwise.
Read changedPart(const Thing& thing, const Deed& deed, const Fit& fit, bool isIt) {
  using enum Target::Kind;
  const Target& part = *thing.part;
  const bool isPlain = isVague(fit["by"]) && !fit.has("to");
  if (deed.size == Deed::Size::All) return isPlain ? removedPart(thing, isIt) : std::nullopt;
  if (!deed.isOf(Deed::Size::Loudness)) return std::nullopt;
  // The whole recording is as loud as the master, and all turns of a speaker as his level. Both
  // therefore become levels, which can take an amount, unlike the parts further down.
  if (part.kind == Everything) return levelled({.kind = Kind::Level, .level = Level::Master}, deed, fit);
  if (part.kind == Turns && part.isEvery && part.near.isEmpty())
    return levelled({.kind = Kind::Level, .speaker = part.speaker, .level = Level::Speaker}, deed, fit);
  // Single words have no level that can be named, and "the first minute" may be meant for the speakers.
  const bool isText = part.kind == Words && !part.isQuoted;
  // `correct_loudness` is told the place alone, neither direction nor amount, so a request that
  // states an amount or merely says "set" is refused.
  if (!isPlain || deed.size == Deed::Size::Any || deed.sign == 0 || isText || part.kind == Time)
    return std::nullopt;
  return does({.tool = "correct_loudness", .places = {{"target", part}}}, thing);
}

}  // namespace

Read changed(const Thing& given, const QString& way, const Fit& fit, const Context& context) {
  const Thing thing = context.meant(given);
  const Deed deed = deedOf(way);
  const bool hasAmount = fit.has("by") || fit.has("to"), isGone = deed.size == Deed::Size::All,
             isOfSpeaker = thing.kind == Kind::Level && thing.level == Level::Speaker;
  // A bare way right after a step that just looked something up would otherwise edit the place
  // that was found. Jumping to words is left out, as `isHeard` below deals with it.
  const bool isAsked =  // "Who says “scale”?", "slower": nobody means the word.
      !fit.has("thing") && !context.isOfRequest && !context.steps.isEmpty() &&
      isHarmless(context.steps.last()) && thing.part.value_or(Target()) != Target() &&
      !context.steps.last().is("go_to_words");
  if (given.kind == Kind::It && isAsked) return std::nullopt;
  // "Play the ad", "slower": while something plays, nobody knows whether the recording is meant.
  const bool isHeard =
      given.kind == Kind::It && !context.steps.isEmpty() && context.steps.last().is("go_to_words");
  const bool isPace = given.kind == Kind::It && thing.level == Level::Speed;  // "Play faster", "louder"
  if ((isHeard || isPace) && deed.size == Deed::Size::Loudness) return std::nullopt;
  if (deed.size == Deed::Size::Pace) {
    // Playback is meant where the topic is the player or its speed, where it is a selection that
    // doesn't exist, or where something plays and no thing is named. Then the listening speed
    // changes and the recording stays as it is.
    const bool isOfPlayer = thing.level == Level::Speed || thing.level == Level::Player ||
                            (thing.part == Target() && !context.recording.hasSelection) ||
                            (isHeard && !fit.has("thing"));
    if (isOfPlayer) return levelled({.kind = Kind::Level, .level = Level::Speed}, deed, fit);
    // With an amount the recording is meant. The first option therefore says 10%, which keeps its
    // answer from asking again.
    if (isOfSpeaker && !hasAmount)  // "Speed up Bob"
      return offers(
          QStringLiteral("In the recording, or only while you listen?"),
          {{QStringLiteral("In the recording"), QStringLiteral("make %1 10% %2").arg(thing.speaker, way)},
           {QStringLiteral("While I listen"), QStringLiteral("play ") + way}});
    if (thing.kind == Kind::Speakers)
      return paced({.kind = Kind::Part, .part = Target{.kind = Target::Kind::Everything}}, deed, fit);
    return thing.kind == Kind::Part || isOfSpeaker ? paced(thing, deed, fit) : std::nullopt;
  }
  switch (thing.kind) {
    case Kind::Part:
      return changedPart(thing, deed, fit, given.kind == Kind::It);
    case Kind::Pauses:
    case Kind::Pause:
    case Kind::Edges:
      // Removing pauses without an amount deletes the silences; with one, as in "to half a
      // second", `resized` shortens them.
      if (isGone && thing.kind == Kind::Pauses && !hasAmount) return removed(thing);
      return isGone || deed.isOf(Deed::Size::Length) ? resized(thing, deed, fit) : std::nullopt;
    case Kind::Breaths:
      return calmed(thing, deed, fit);
    case Kind::Speakers:
    case Kind::Level:
      // Without an amount a speaker is deleted, while noise and music are set to their lowest
      // level. With one, as in "take 3 dB off Bob", even a removal just moves the level.
      if (isGone && isOfSpeaker && !hasAmount)
        return does({.tool = "delete_speaker", .speaker = thing.speaker}, thing);
      if (isGone && !hasAmount)
        return thing.level == Level::Noise || thing.level == Level::Music
                   ? levelled(thing, deedOf(QStringLiteral("mute")), fit)
                   : std::nullopt;
      return isGone || deed.isOf(Deed::Size::Loudness) ? levelled(thing, deed, fit) : std::nullopt;
    default:
      // What is left has no size: it goes or stays. So "reduce the ums" removes them, and an
      // amount is refused. Plosives also go for other ways with a minus, such as "lower".
      return (isGone || deed.size == Deed::Size::Any || thing.kind == Kind::Plosives) && deed.sign < 0 &&
                     !hasAmount
                 ? removed(thing)
                 : std::nullopt;
  }
}

Read changedEach(const QList<Thing>& things, const QString& way, const Fit& fit, const Context& context) {
  Reading all;
  for (const Thing& thing : things) {
    const Read one = changed(thing, way, fit, context);
    // One thing that doesn't fit drops the whole list, so that nothing is done by halves. A
    // question can't stand beside steps for other things; the next line lets it through for a
    // single one.
    if (!one || (things.size() > 1 && one->steps.isEmpty())) return std::nullopt;
    if (one->steps.isEmpty()) return one;
    all.steps << one->steps;
    all.about = one->about;
  }
  return all.steps.isEmpty() ? std::nullopt : Read(all);
}
