#include "backend/assistant/language/requests.h"

#include <cmath>

#include "backend/assistant/language/controls.h"
#include "backend/speech/spoken_kinds.h"

Read does(const Step& step, const Thing& about) { return Reading{.steps = {step}, .about = about}; }

Read asks(const QString& prompt, const QString& completion) {
  return Reading{.question = Question{prompt, {}, completion}};
}

Read refuses(const char* reason) { return Reading{.refusal = QString::fromLatin1(reason)}; }

Read forEach(const QList<Thing>& things, const std::function<Read(const Thing&)>& read) {
  Reading all;
  for (const Thing& thing : things) {
    const Read one = read(thing);
    if (!one || (things.size() > 1 && one->steps.isEmpty())) return std::nullopt;
    if (one->steps.isEmpty()) return one;
    all.steps << one->steps;
    all.about = one->about;
  }
  return all.steps.isEmpty() ? std::nullopt : Read(all);
}

Thing Context::meant(Thing thing) const {
  if (thing.speaker == kHim) thing.speaker = speaker;
  if (thing.kind != Thing::Kind::It) return thing;
  hasMeantIt = true;
  const Thing selection = {.kind = Thing::Kind::Part, .part = Target()};
  Thing meant = it == Thing() || (recording.hasSelection && !isOfRequest) ? selection : it;
  const bool areWords = meant.kind == Thing::Kind::Part && meant.part->kind == Target::Kind::Words;
  if (thing.side != 0 && areWords)  // "That sentence", where only a word was spoken of
    meant.part = Target{.kind = Target::Kind::Sentences, .near = {*meant.part}};
  return meant;
}

Step inPart(Step step, const Thing& thing, const char* argument) {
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

namespace {

/// Wherever one of these is said, by the speaker and in the part
Step eachWord(const Thing& thing, const QStringList& words) {
  Step step = {.tool = "delete_phrases", .arguments = {{"phrases", words}}};
  if (thing.kind == Thing::Kind::Fillers) step.arguments["filler_safe"] = true;
  const bool isSpeakers = thing.part && thing.part->kind == Target::Kind::Turns && thing.part->isEvery;
  if (isSpeakers && thing.speaker.isEmpty() && thing.part->near.isEmpty())
    return eachWord({.kind = thing.kind, .speaker = thing.part->speaker}, words);
  if (thing.part) step.places = {{"within", *thing.part}};
  if (!thing.speaker.isEmpty()) step.speaker = thing.speaker;
  return step;
}

Read removedPart(const Target& part, const Thing& about) {
  using Kind = Target::Kind;
  const bool isAnywhere = part.speaker.isEmpty() && part.near.isEmpty();
  switch (part.kind) {
    case Kind::Everything:
    case Kind::Several:
      return std::nullopt;
    case Kind::Words:
      if (part.occurrence == 0 && !part.isEvery && isAnywhere && kFillers.contains(plainText(part.text)))
        return does({.tool = "delete_phrases", .arguments = {{"phrases", {part.text}}}}, about);
      // "Delete the baking": what is called so may be more than the word.
      if (isAnywhere && !part.isQuoted && part.text != withoutArticle(part.text) &&
          part.text.count(u' ') <= 2 && part.occurrence == 0 && !part.isEvery) {
        const QString text = withoutArticle(part.text);
        return Reading{.question = Question{QStringLiteral("What shall go?"),
                                            {{QStringLiteral("Just “%1”").arg(text),
                                              QStringLiteral("delete \"%1\"").arg(text)},
                                             {QStringLiteral("The sentence about “%1”").arg(text),
                                              QStringLiteral("delete the sentence about \"%1\"").arg(text)},
                                             {QStringLiteral("Nothing"), {}}}}};
      }
      if (part.isEvery && isAnywhere)
        return does({.tool = "delete_phrases", .arguments = {{"phrases", {part.text}}}}, about);
      if (part.isEvery && part.beside != 0) return std::nullopt;
      if (part.isEvery) {
        Thing where = {.speaker = part.speaker};
        if (!part.near.isEmpty()) where.part = part.near[0];
        return does(eachWord(where, {part.text}), about);
      }
      return does({.tool = "delete_between", .places = {{"target", part}}}, about);
    case Kind::Sentences:
      return does({.tool = "delete_sentences", .places = {{"targets", part}}}, about);
    case Kind::Turns: {
      if (!part.isEvery) return does({.tool = "delete_sentences", .places = {{"targets", part}}}, about);
      Step step = {.tool = "delete_speaker", .speaker = part.speaker};
      if (!part.near.isEmpty()) step.places = {{"within", part.near[0]}};
      return does(step, about);
    }
    default:
      return does({.tool = "delete_between", .places = {{"target", part}}}, about);
  }
}

}  // namespace

Read removed(const Thing& given, const Context& context) {
  using Kind = Thing::Kind;
  const Thing thing = context.meant(given);
  const bool isEverywhere = !thing.part && thing.speaker.isEmpty();
  switch (thing.kind) {
    case Kind::Part:
      return removedPart(*thing.part, thing);
    case Kind::Fillers: {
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
      const double longerThan = thing.over > 0 ? thing.over : 1000;
      return does(inPart({.tool = "delete_silences", .arguments = {{"longer_than_ms", qint64(longerThan)}}},
                         thing, "within"),
                  thing);
    }
    case Kind::Pause:
      return does({.tool = "resize_pause",
                   .arguments = {{"duration_ms", 0}},
                   .places = {{thing.side < 0 ? "before" : "after", *thing.part}}},
                  thing);
    case Kind::Edges: {
      Step step = {.tool = "trim_edge_silence"};
      if (thing.side != 0) step.arguments = {{"edge", thing.side < 0 ? "start" : "end"}};
      return does(step, thing);
    }
    case Kind::Breaths: {
      Thing where = thing;
      if (isEverywhere) where.part = Target{.kind = Target::Kind::Everything};
      return does(inPart({.tool = "treat_breaths", .arguments = {{"action", "remove"}}}, where, "target"),
                  thing);
    }
    case Kind::Plosives:
      if (isEverywhere) return does({.tool = "set_plosive_repair", .arguments = {{"enabled", true}}}, thing);
      return does(inPart({.tool = "repair_plosives"}, thing, "target"), thing);
    case Kind::Level:
      if (thing.level == Level::Speaker)
        return does({.tool = "delete_speaker", .speaker = thing.speaker}, thing);
      if (thing.level != Level::Noise && thing.level != Level::Music) return std::nullopt;
      return moved(thing, Way::To, nullptr, context);
    case Kind::Edits:
      return does({.tool = "reject_pending"}, thing);
    case Kind::Version:
      return does({.tool = "delete_composition", .composition = thing.version}, thing);
    default:
      return std::nullopt;
  }
}

Read moved(const Thing& given, Way way, const Value* amount, const Context& context) {
  using Kind = Thing::Kind;
  Thing thing = context.meant(given);
  const QString unit = amount ? amount->text : QString();
  const bool isVague = unit == u"little" || unit == u"lot";
  if (thing.kind == Kind::Part && thing.part->kind == Target::Kind::Everything)
    thing = {.kind = Kind::Level, .level = Level::Master};
  const bool isTurns = thing.kind == Kind::Part && thing.part->kind == Target::Kind::Turns &&
                       thing.part->isEvery && thing.part->near.isEmpty();
  if (isTurns) thing = {.kind = Kind::Level, .speaker = thing.part->speaker, .level = Level::Speaker};
  if (thing.kind == Kind::Part) {  // Single words have no level that can be named.
    const bool isText = thing.part->kind == Target::Kind::Words && !thing.part->isQuoted;
    const bool isTime =
        thing.part->kind == Target::Kind::Time;  // "The first minute" may be meant for the speakers.
    if ((amount && !isVague) || way == Way::To || isText || isTime) return std::nullopt;
    return does({.tool = "correct_loudness", .places = {{"target", *thing.part}}}, thing);
  }
  const bool areAll = thing.kind == Kind::Speakers;
  if (thing.kind != Kind::Level && !areAll) return std::nullopt;
  const Level level = areAll ? Level::Speaker : thing.level;
  const Control& control = controlOf(level);
  Step step = {.tool = control.tool};
  if (level == Level::Speaker && !areAll) step.speaker = thing.speaker;
  if (thing.part) {
    if (level != Level::Noise) return std::nullopt;
    step.tool = "set_background_noise_range";
    step.places = {{"target", *thing.part}};
  }
  // "Down to 30 %", "50 % quieter": what is heard of a level in dB
  const bool isOfDecibels = control.unit == Control::Unit::Decibels;
  const auto decibels = [](double percent) { return std::round(20 * std::log10(percent / 100)); };
  constexpr double kLoudest = -10, kQuietest = -30;  // "Master to -16" means what is heard of it.
  if (way == Way::To && level == Level::Master && amount && unit.isEmpty() && amount->number < kLoudest &&
      amount->number > kQuietest)
    return does({.tool = "set_master_gain", .arguments = {{"target_lufs", amount->number}}}, thing);
  if (unit == u"half") {
    const Value half = {.number = 50, .text = QStringLiteral("%")};
    return moved(thing, isOfDecibels ? Way::Down : Way::To, &half, context);
  }
  if (way == Way::To) {
    double value = amount ? amount->number : control.lowest;
    if (isOfDecibels && unit == u"%") value = value > 0 ? decibels(value) : control.lowest;
    if (!isOfDecibels && unit == u"dB") return std::nullopt;
    if (control.unit == Control::Unit::Factor && unit == u"%") value /= 100;
    if (control.scale > 1 && unit.isEmpty() && value <= 1) value *= control.scale;  // "Exciter 0.4"
    if (value < control.lowest || value > control.highest)
      return asks(QStringLiteral("To how much? It can be %1.").arg(control.range()),
                  QStringLiteral("set %1 to ").arg(level == Level::Speaker ? thing.speaker : control.called) +
                      kBlank);
    step.arguments = {{control.argument, value / control.scale}};
    return does(step, amount ? thing : Thing());  // What can't be heard isn't made louder.
  }
  const double sign = way == Way::Up ? 1 : -1;
  double by = !amount || isVague ? control.step : std::abs(amount->number);
  if (unit == u"lot") by *= 2;
  if (isOfDecibels && unit == u"%")
    by = std::abs(decibels(way == Way::Up ? 100 + by : std::max(1.0, 100 - by)));
  if (!isOfDecibels && unit == u"dB") return std::nullopt;
  if (thing.part) {  // Only there, where it has no level of its own yet.
    step.arguments = {{control.argument, sign * by}};
    return does(step, thing);
  }
  step.level = level;
  step.change = sign * by;
  if (!amount || isVague) step.remark = QStringLiteral("I took %1.").arg(control.text(by));
  return does(step, thing);
}
