/*
 * Turns follow-up remarks such as "a bit louder", "too much" or "only 10 %" into a changed version
 * of an earlier step. amountIn and wayIn read the words, one for a quantity and its kind, the
 * other for a direction and the axis it concerns. setTo then puts a step at a stated value, while
 * moved shifts it along the way, by the amount if there is one. Both look up the step's dial,
 * which gives the argument to change, its range and its usual step. An empty result means that the
 * words don't fit the step or would change nothing.
 */
#include "backend/assistant/language/measures.h"

#include <QHash>
#include <cmath>

#include "backend/assistant/language/requests/controls.h"

namespace {

// One setting that can be turned: the argument `key` of `tool`. Step and limits are in the unit
// people speak in. With a level the dial belongs to steps that change that level relatively,
// otherwise to steps that hold the argument itself.
struct Dial {
  const char* tool;
  const char* key;
  Axis axis;
  double step;
  double lowest;
  double highest;
  Level level = Level::None;
  double scale = 1;  ///< of a relative step
};

const QList<Dial>& dials() {
  static const QList<Dial> dials = [] {
    // A step of 0 marks lengths: they have no fixed step, and moved doubles or halves them
    // instead.
    QList<Dial> dials = {{"change_speed", "speed", Axis::Speed, 0.1, 0.5, 2},
                         {"set_spatial", "spread", Axis::Strength, 0.25, 0, 1},
                         {"resize_pause", "duration_ms", Axis::Length, 0, 0, 60'000},
                         {"insert_pause", "duration_ms", Axis::Length, 0, 1, 60'000},
                         {"shorten_pauses", "target_duration_ms", Axis::Length, 0, 1, 60'000}};
    for (const Control& control : controls()) {
      const bool isOfEars = control.unit == Control::Unit::Decibels || control.level == Level::Player;
      const Axis axis = control.level == Level::Speed ? Axis::Speed
                        : isOfEars                    ? Axis::Loudness
                                                      : Axis::Strength;
      // Dividing by the scale brings the control's figures into the spoken unit. The scale is kept
      // so that moved can multiply a relative change back.
      dials.append({control.tool, control.argument, axis, control.steps.usual / control.scale,
                    control.lowest / control.scale, control.highest / control.scale, control.level,
                    control.scale});
    }
    return dials;
  }();
  return dials;
}

// The pointer leads into the static list, so it stays valid. Null means that the step has nothing
// to turn.
const Dial* dialOf(const Step& step) {
  const auto dial = std::ranges::find_if(dials(), [&](const Dial& dial) {
    // A step with a level is matched by that level alone, as its argument may not be set yet. One
    // without must already hold the argument, so callers may read it after a match.
    return std::string_view(dial.tool) == step.tool &&
           (step.level != Level::None ? dial.level == step.level : step.arguments.contains(dial.key));
  });
  return dial == dials().end() ? nullptr : &*dial;
}

struct Quality {
  Axis axis;
  int direction;
};

// Words that ask for a change by themselves. Axis::Any leaves it to the step what is meant:
// "higher" fits speed as well as loudness.
const QHash<QString, Quality>& comparatives() {
  static const QHash<QString, Quality> words = {
      {"louder", {Axis::Loudness, 1}},   {"quieter", {Axis::Loudness, -1}}, {"softer", {Axis::Loudness, -1}},
      {"higher", {Axis::Any, 1}},        {"lower", {Axis::Any, -1}},        {"up", {Axis::Any, 1}},
      {"down", {Axis::Any, -1}},         {"faster", {Axis::Speed, 1}},      {"quicker", {Axis::Speed, 1}},
      {"slower", {Axis::Speed, -1}},     {"longer", {Axis::Length, 1}},     {"shorter", {Axis::Length, -1}},
      {"tighter", {Axis::Length, -1}},   {"stronger", {Axis::Strength, 1}}, {"heavier", {Axis::Strength, 1}},
      {"weaker", {Axis::Strength, -1}},  {"lighter", {Axis::Strength, -1}}, {"gentler", {Axis::Strength, -1}},
      {"subtler", {Axis::Strength, -1}}, {"milder", {Axis::Strength, -1}},  {"wider", {Axis::Strength, 1}},
      {"narrower", {Axis::Strength, -1}}};
  return words;
}

// Words that only describe. They become a request through words nearby, such as "too", "less",
// "more" or "not ... enough"; wayIn decides that.
const QHash<QString, Quality>& qualities() {
  static const QHash<QString, Quality> words = {
      {"loud", {Axis::Loudness, 1}},    {"quiet", {Axis::Loudness, -1}},  {"soft", {Axis::Loudness, -1}},
      {"high", {Axis::Any, 1}},         {"low", {Axis::Any, -1}},         {"fast", {Axis::Speed, 1}},
      {"quick", {Axis::Speed, 1}},      {"slow", {Axis::Speed, -1}},      {"long", {Axis::Length, 1}},
      {"short", {Axis::Length, -1}},    {"tight", {Axis::Length, -1}},    {"strong", {Axis::Strength, 1}},
      {"heavy", {Axis::Strength, 1}},   {"weak", {Axis::Strength, -1}},   {"light", {Axis::Strength, -1}},
      {"gentle", {Axis::Strength, -1}}, {"wide", {Axis::Strength, 1}},    {"narrow", {Axis::Strength, -1}},
      {"faint", {Axis::Loudness, -1}},  {"feeble", {Axis::Loudness, -1}}, {"deafening", {Axis::Loudness, 1}},
      {"rushed", {Axis::Speed, 1}},     {"hurried", {Axis::Speed, 1}},    {"dragging", {Axis::Speed, -1}},
      {"sluggish", {Axis::Speed, -1}}};
  return words;
}

/// In the dial's own unit, if it is one of that kind.
std::optional<double> valueOf(const Amount& amount, const Dial& dial) {
  const std::string_view key = dial.key;
  const bool isNumber = amount.kind == Amount::Number, isPercent = amount.kind == Amount::Percent;
  if (key == "gain_db")
    return isNumber || amount.kind == Amount::Decibels ? std::optional(amount.value) : std::nullopt;
  // Lengths are held in milliseconds, and a bare number counts as seconds: "2" gives 2000.
  if (dial.axis == Axis::Length) {
    if (amount.kind == Amount::Duration) return amount.value;
    return isNumber ? std::optional(amount.value * 1000) : std::nullopt;
  }
  if (!isNumber && !isPercent) return std::nullopt;
  // Dials that end at 2 or below hold fractions. With a highest value of 2, "90 %" and a bare "90"
  // both give 0.9, while "1.5" stays as it is. On dials with a larger range a percentage keeps its
  // number.
  const bool isPart = dial.highest <= 2 && (isPercent || amount.value > dial.highest);
  return isPart ? amount.value / 100 : amount.value;
}

/// How it was set before
std::optional<double> valueIn(const QList<Step>& before, const Step& step, const Dial& dial) {
  for (const Step& old : before)
    if (std::string_view(old.tool) == step.tool && old.arguments.contains(dial.key))
      return old.arguments[dial.key].get<double>();
  return std::nullopt;
}

// Goes one place along the list of levels, and gives nothing at either end or for an unknown
// level. Loudness is reversed here: quieter breaths need more reduction, so "too loud" turns
// "medium" into "strong", and "louder" is refused.
std::optional<Step> moveReduction(Step step, const Way& way) {
  const QStringList levels = {"off", "light", "medium", "strong"};
  const qsizetype now = levels.indexOf(step.arguments.value("level", QString()));
  if (now < 0 || way.axis == Axis::Speed || way.axis == Axis::Length) return std::nullopt;
  if (way.axis == Axis::Loudness && way.kind == Way::Up) return std::nullopt;
  // The breaths are "still too loud".
  const bool isMore = way.kind == Way::Again || way.kind == Way::Up || way.axis == Axis::Loudness;
  const qsizetype next = now + (isMore ? 1 : -1);
  if (next < 0 || next >= levels.size()) return std::nullopt;
  step.arguments["level"] = levels[next];
  return step;
}

}  // namespace

bool isComparative(const Word& word) { return comparatives().contains(word.key); }
bool isQuality(const Word& word) { return qualities().contains(word.key); }

// A step that only asked for a level becomes one that can set it, for the same speaker. Others
// come back as they are.
Step settable(const Step& step) {
  if (!isTool(step, {"get_editor_state"}) || step.level == Level::None) return step;
  return {.tool = controlOf(step.level).tool, .speaker = step.speaker, .level = step.level};
}

std::optional<Axis> axisOf(const Step& step) {
  const Dial* const dial = dialOf(step);
  return dial ? std::optional(dial->axis) : std::nullopt;
}

// The last quantity wins. Units are tried before bare numbers, otherwise "3 dB" would be taken as
// a plain 3.
std::optional<Amount> amountIn(const Words& words) {
  std::optional<Amount> last;
  for (int at = 0; at < words.size(); ++at) {
    // `before` counts words ahead of the number that belong to it, such as "minus". The range ends
    // behind its last word, and `at` stops on that word because the loop still adds one.
    const auto take = [&](const std::optional<Quantity>& quantity, Amount::Kind kind, int before = 0) {
      if (!quantity) return false;
      last = Amount{{at, at + before + quantity->length}, kind, quantity->value};
      at += before + quantity->length - 1;
      return true;
    };
    const bool isArticle =  // but "a full second"
        isOneOf(words[at], "a an") && !(at + 1 < words.size() && words[at + 1].is("full"));
    // The number in "speaker 2" is a name, not an amount.
    if (isArticle || (at > 0 && words[at - 1].is("speaker"))) continue;
    if (take(decibelsAt(words, at), Amount::Decibels) || take(percentAt(words, at), Amount::Percent) ||
        take(durationAt(words, at), Amount::Duration))
      continue;
    // "One more dB"
    const auto count = numberAt(words, at);
    // The place of the unit if exactly one word stands between it and the number. Without a number
    // it lies past the end, so the test below fails.
    const int unit = count ? at + count->length + 1 : int(words.size());
    if (unit < words.size() && words[unit - 1].is("more") && decibelsAt({words[at], words[unit]}, 0)) {
      last = Amount{{at, unit + 1}, Amount::Decibels, count->value};
      at = unit;
    } else if (words[at].is("minus") && take(numberAt(words, at + 1), Amount::Number, 1)) {
      // Here take has just set `last` to the number behind "minus", so it can't be empty.
      last->value = -last->value;
    } else if (!isOneOf(words[at], "half") && !ordinalAt(words, at) &&
               (!words[at].is("one") ||
                (at > 0 && at + 1 == words.size() && isOneOf(words[at - 1], "only just to by")))) {
      take(count, Amount::Number);
    }
  }
  return last;
}

/// What the words tell, if they don't contradict each other.
std::optional<Way> wayIn(const Words& words) {
  const auto has = [&](SmallWords list) { return hasAny(words, list); };
  std::optional<Way> way;
  if (has("plus")) way = Way{Way::Up};
  // Keeps the first clear way. "More" and "less" are vague and give way to a later word: "more,
  // louder" ends as Up. The result is false if two clear kinds differ, as in "louder" and "down";
  // axes aren't compared.
  const auto add = [&](const Way& other) {
    const bool isVague = way && (way->kind == Way::Again || way->kind == Way::Less);
    if (!way || isVague) way = other;
    return way->kind == other.kind || other.kind == Way::Again || other.kind == Way::Less;
  };
  const bool isEnough = has("enough") && !has("half"),
             isNegated = has("not isn't aren't don't wasn't hardly");
  if (has("hear") && has("can't cannot barely hardly")) return Way{Way::Up, Axis::Loudness};
  bool isTold = false, hasQuality = false;
  for (int at = 0; at < words.size(); ++at) {
    const QString& key = words[at].key;
    // Looks at no more than the two words before this one.
    const auto isBehind = [&](SmallWords keys) {
      return hasAny(words.mid(std::max(0, at - 2), std::min(2, at)), keys);
    };
    // From "it's" up to the next break the words tell how something is, so a comparative there is
    // no request.
    isTold = words[at].kind != Word::Kind::Break &&
             (isTold || isOneOf(words[at], "is it's its that's was he's she's they're are"));
    if (const auto quality = qualities().constFind(key); quality != qualities().cend()) {
      // "Too loud" and "less loud" turn the quality round, "not loud enough" and "more quiet" keep
      // its direction. "Enough" rules out the first reading.
      const bool isTooMuch = isBehind("too so less that as overly still bit") && !isEnough,
                 isTooLittle = (isEnough && isNegated) || isBehind("more");
      if (isTooMuch && isNegated && has("too")) return std::nullopt;  // "Bob isn't too loud"
      const int direction = isTooMuch ? -quality->direction : quality->direction;
      // If both are false, as in a mere "loud", or both are true, the wish is unclear.
      if (isTooMuch == isTooLittle || !add({direction > 0 ? Way::Up : Way::Down, quality->axis}))
        return std::nullopt;
      hasQuality = true;
      continue;
    }
    // In "more quiet" the quality decides. Without this check "more" would also count as Again.
    const bool isNext = at + 1 < words.size() && qualities().contains(words[at + 1].key);
    const auto comparative = comparatives().constFind(key);
    const bool isMore = isOneOf(words[at], "more further another again double twice") && !isNext,
               isLess = key == u"less" && !isNext;
    bool isFine = true;
    if (isMore || isLess || comparative != comparatives().cend()) {
      // "It's louder now", "no more"
      isFine = !isTold && !(at > 0 && isOneOf(words[at - 1], "no not never don't")) &&
               add(isMore   ? Way{Way::Again}
                   : isLess ? Way{Way::Less}
                            : Way{comparative->direction > 0 ? Way::Up : Way::Down, comparative->axis});
    } else if ((key == u"much" && isBehind("too so that")) || key == u"half" || key == u"halve" ||
               key == u"back" || key == u"halfway" ||
               (isOneOf(words[at], "drastic extreme radical dramatic") && isBehind("too so less"))) {
      // Back undoes part of the last change, whichever direction that had.
      isFine = add({Way::Back});
    } else if (key == u"little" && isBehind("too")) {
      isFine = add({Way::Again});
    }
    if (!isFine) return std::nullopt;
  }
  // "Not enough" without a quality asks for more of the same. A mere "enough" asks for nothing.
  if (isEnough && !hasQuality && !(isNegated && add({Way::Again}))) return std::nullopt;
  return way;
}

// For a step with a change the number is the size of the whole change, for others it is the new
// setting. Gives nothing if the value doesn't fit the dial or is already set.
std::optional<Step> setTo(Step step, const Amount& amount) {
  const Dial* const dial = dialOf(step);
  auto value = dial ? valueOf(amount, *dial) : std::nullopt;
  constexpr double kMostStep = 50;  // "20 % faster", "only 10 %": but 90 % is a speed.
  // A small percentage of speed is the distance from normal speed, on the side where the step
  // already is: "only 10 %" makes 1.2 into 1.1 and 0.8 into 0.9. Exactly 1 counts as the faster
  // side.
  if (value && dial->axis == Axis::Speed && amount.kind == Amount::Percent && amount.value < kMostStep &&
      step.arguments.contains(dial->key))
    value = 1 + std::copysign(*value, step.arguments[dial->key].get<double>() - 1);
  constexpr double kLongestPause = 10'000;  // "Make it 30 seconds" is about the episode.
  if (!value || *value < dial->lowest || *value > dial->highest ||
      (dial->axis == Axis::Length && *value > kLongestPause))
    return std::nullopt;
  step.remark.clear();
  const bool isMoved = step.change != 0;
  if (isMoved && *value > 0) {  // "Better 5 dB" is louder by 5 dB than it was.
    // The earlier change has been applied, so only the difference is left: after 3, a wish for 5
    // gives 2, and after -3 it gives -2.
    step.change = std::copysign(*value, step.change) - step.change;
    return step.change == 0 ? std::nullopt : std::optional(step);
  }
  if (isMoved && *value < 0) {  // "-3 dB"
    step.change = *value;
    step.isLevelOrChange = true;
    return step;
  }
  // Zero gets here even after a change. Without the level, dialOf finds the step by its argument
  // from now on.
  step.level = Level::None;
  if (step.arguments.contains(dial->key) && step.arguments[dial->key] == *value) return std::nullopt;
  step.arguments[dial->key] = dial->axis == Axis::Length ? Json(qint64(*value)) : Json(*value);
  return step;
}

// Whether two readings of a remark move the step in the same direction. What can't be compared
// counts as agreeing. Without a level, both readings must hold the dial's argument.
bool agree(const Step& step, const Step& one, const std::optional<Step>& other) {
  const Dial* const dial = dialOf(step);
  if (dial == nullptr || !other || one.level != step.level || other->level != step.level) return true;
  const auto changeIn = [&](const Step& later) {
    if (step.level != Level::None) return later.change;
    return later.arguments[dial->key].get<double>() - step.arguments[dial->key].get<double>();
  };
  return (changeIn(one) > 0) == (changeIn(*other) > 0);
}

std::optional<Step> moved(Step step, const Way& way, const std::optional<Amount>& amount,
                          const QList<Step>& before) {
  if (isTool(step, {"set_breath_reduction"})) return moveReduction(step, way);
  if (isTool(step, {"treat_breaths"}) && step.arguments.value("action", QString()) == u"remove" && !amount &&
      (way.kind == Way::Less || way.kind == Way::Back || way.kind == Way::Down)) {
    step.arguments["action"] = "reduce";  // "Too much, a bit less"
    return step;
  }
  // A step with a factor can only be repeated as it is.
  if (step.factor > 0)  // "Halve it", "again"
    return way.kind == Way::Again && !amount ? std::optional(step) : std::nullopt;
  const Dial* const dial = dialOf(step);
  if (dial == nullptr || (way.axis != Axis::Any && way.axis != dial->axis)) return std::nullopt;
  const bool isShortening = isTool(step, {"shorten_pauses"}), isRelative = step.level != Level::None;
  const double now = isRelative ? 0 : step.arguments[dial->key].get<double>();
  const auto old = valueIn(before, step, *dial);
  // An absolute setting doesn't tell which way it was moved, so this is inferred: shortening
  // lowers, the lowest value can only be reached from above, and otherwise the earlier value is
  // compared.
  const bool wasLowered = isShortening || now == dial->lowest || (old && *old > now);
  const int last = isRelative ? (step.change < 0 ? -1 : 1) : wasLowered ? -1 : 1;
  // Less shortening means longer pauses, so there "less" raises the target.
  const int direction = way.kind == Way::Again  ? last
                        : way.kind == Way::Back ? -last
                        : way.kind == Way::Less ? (isShortening ? 1 : -1)
                        : way.kind == Way::Up   ? 1
                                                : -1;
  const auto by = amount ? valueOf(*amount, *dial) : std::nullopt;
  // An amount of the wrong kind, such as seconds for a speed, must not fall back to the usual
  // step.
  if (amount && !by) return std::nullopt;
  step.remark.clear();
  if (isRelative) {
    // The same direction repeats the last change, the opposite one takes back half: after 4,
    // "again" gives 4 and "too much" gives -2. A spoken amount replaces both.
    const double size = step.change == 0 ? dial->step * dial->scale : std::abs(step.change);
    step.change = direction * (by ? *by * dial->scale : direction == last ? size : size / 2);
    return step;
  }
  constexpr double kAudible = -20;  // dB: what was muted comes back as background
  // The lines below replace this value in special cases, and later ones win, so their order
  // matters.
  double value = now + direction * by.value_or(dial->step);
  // Halfway to the earlier setting: speed 1.2 that was 1 before becomes 1.1. Lengths are
  // overwritten two lines further down.
  if (way.kind == Way::Back && old && !by) value = (now + *old) / 2;
  if (way.kind == Way::Back && !old && !by && dial->axis == Axis::Strength) value = now / 2;
  if (dial->axis == Axis::Length && !by) value = now * (direction > 0 ? 2 : 0.5);
  if (now == kLowestLevel && direction > 0 && dial->axis == Axis::Loudness && !by) value = kAudible;
  // A spoken amount that leads out of the range is refused, while the usual step is cut off at the
  // limit: speed 1.95 goes up to 2, and from 2 there is nothing left to do.
  if (by && (value < dial->lowest || value > dial->highest)) return std::nullopt;
  value = std::clamp(value, dial->lowest, dial->highest);
  if (value == now) return std::nullopt;
  step.arguments[dial->key] = dial->axis == Axis::Length ? Json(qint64(value)) : Json(value);
  return step;
}
