/*
 * Turns a plan into the words on a button, such as “Undo the last 2 edits”. The last step decides
 * the sentence: one with a level is worded by movedOf, the others by the wordings of their tool,
 * with slots filled from the step's arguments and places. nameOf puts a target into words and
 * calls itself for the ends of a range and for neighbouring targets, so one name can hold others.
 * Most pieces carry their own blanks, so that an empty piece leaves no gap.
 */
#include "backend/assistant/language/labels.h"

#include <cmath>

#include "backend/assistant/language/controls.h"
#include "backend/assistant/replies.h"
#include "backend/text/spoken_kinds.h"

namespace {

using Kind = Target::Kind;

// Borrows the wording of the pause control, so that a length reads the same here as in a label
// about pauses.
QString lengthOf(double ms) { return controlOf(Level::Pause).text(ms); }

/// "Last 2 words"
QString placeOf(const Target& part, const char* thing) {
  // Negative places count from the end. A place that is not listed falls back to its number, so 4
  // gives “4th ”.
  static const QMap<int, QString> places = {{0, {}},       {1, "first "}, {2, "second "},
                                            {3, "third "}, {-1, "last "}, {-2, "last but one "}};
  // The count is said just where there is something to count from, a place or a neighbour.
  // Occurrence -1 with count 2 and “word” gives “last 2 words”; with neither, the count is taken
  // as 1.
  const int count = part.occurrence == 0 && part.beside == 0 ? 1 : part.count;
  return places.value(part.occurrence, QStringLiteral("%1th ").arg(part.occurrence)) +
         (count > 1 ? QString::number(count) + u' ' : QString()) + QLatin1StringView(thing) +
         (count > 1 || (part.isEvery && part.occurrence == 0) ? "s" : QString());
}

// The kinds are asked in order. “this”, “the whole recording” and ranges return early, so the
// neighbours added at the end do not reach them.
QString nameOf(const Target& part) {
  const QString text = u'"' + part.text + u'"',
                whose = part.speaker.isEmpty() || part.speaker == kHim ? "the " : part.speaker + "'s ";
  const auto start = double(part.startMs), end = double(part.endMs);
  QString name;
  if (part.kind == Kind::Selection) return "this";
  if (part.kind == Kind::Everything) return "the whole recording";
  if (part.kind == Kind::Between) {
    // A range needs both of its ends here, as each is named before either is looked at more
    // closely.
    const QString from = nameOf(part.ends[0]), to = nameOf(part.ends[1]);
    // A start at time zero is asked about first, so such a range is told by its end alone.
    if (part.ends[0] == Target{.kind = Kind::Time, .endMs = 0}) return "everything before " + to;
    if (part.ends[1].startMs == Target::kToTheEnd)
      return (part.leavesEnds ? "everything after " : "everything from ") + from;
    return "everything from " + from + " to " + to;
  }
  if (part.kind == Kind::Time) {
    // The order matters. A length beside something has no clock time to tell, a negative start
    // counts back from the end, and a single point must be caught before the test for zero, or 0
    // to 0 would become “the first” of no length.
    name = part.beside != 0                  ? "the " + lengthOf(end - start)
           : start < 0                       ? "the last " + lengthOf(-start)
           : start == end                    ? clockText(start)
           : part.endMs == Target::kToTheEnd ? "all from " + clockText(start)
           : start == 0                      ? "the first " + lengthOf(end)
                                             : clockText(start) + " to " + clockText(end);
  } else if (part.kind == Kind::Words) {
    // A place wins over “every”: occurrence 2 gives: the second "tea".
    name = part.occurrence != 0 ? "the " + placeOf(part, "") + text : part.isEvery ? "every " + text : text;
    if (!part.speaker.isEmpty()) name += " of " + part.speaker;
  } else if (part.kind == Kind::Turns && part.isEvery && !part.isAnswer) {
    name = "everything " + (part.speaker == kHim ? "he" : part.speaker) + " says";
  } else if (part.isTopic && part.count == 0) {
    name = whose + part.text;
  } else {
    const bool isTurn = part.kind == Kind::Turns;
    name = whose + placeOf(part, part.isQuestion ? "question"
                                 : part.isAnswer ? "answer"
                                 : isTurn        ? "turn"
                                                 : "sentence");
    if (!part.text.isEmpty()) name += (part.isQuoted ? " " : " about ") + text;
  }
  // The sign of beside picks the side: above zero gives “the first sentence after ...”, below zero
  // “before”, and zero puts the part inside its neighbour.
  for (const Target& near : part.near) {
    const char* const where = near.startMs == near.endMs ? " at " : " in ";
    name += (part.beside > 0 ? " after " : part.beside < 0 ? " before " : where) + nameOf(near);
  }
  return name;
}

/// "Turn Bob up by 3 dB", "Make the pause after “tea” 2 times as long"
QString movedOf(const Step& step, const QString& name) {
  const Control& control = controlOf(step.level);
  const bool isPause = step.level == Level::Pause;
  // Has to come first, or the lowest level would be read out as an amount.
  if (step.change == kLowestLevel) return "Mute " + name;
  // With factor 0 the change is worded as the new value itself; with factor 1, further down, as a
  // difference from the old one.
  if (step.factor == 0)
    return QString(isPause ? "Make %1 %2 long" : "Set %1 to %2").arg(name, control.text(step.change));
  // Two significant digits are shown, so 0.333 reads “0.33 times”. All values go into one call of
  // arg, so a “%2” inside a name is left alone.
  if (step.factor != 1)
    return QStringLiteral("Make %1 %2 times as %3")
        .arg(name, QString::number(step.factor, 'g', 2), isPause ? "long" : "much");
  // The sign moves into the word, so -3 becomes “down by” the text for 3.
  const QString by = control.text(std::abs(step.change));
  if (isPause) return QStringLiteral("Make %1 %2 %3").arg(name, by, step.change > 0 ? "longer" : "shorter");
  return QStringLiteral("Turn %1 %2 by %3").arg(name, step.change > 0 ? "up" : "down", by);
}

/// "After the ad", "to the start"
QString besideOf(const Step::Place& place) {
  if (place.target.kind == Kind::Everything)
    return place.argument == std::string_view("before") ? "to the start" : "to the end";
  return QString::fromLatin1(place.argument) + u' ' + nameOf(place.target);
}

/// What keeps a step to a part: "in the first minute", "where Ann says it"
QString withinOf(const Step::Place& place) {
  const Target& part = place.target;
  // Words without a speaker add nothing here.
  if (place.argument != "within" || (part.kind == Kind::Words && part.speaker.isEmpty())) return {};
  if (part.kind == Kind::Words) return " where " + part.speaker + " says it";
  const QString there = nameOf(part);  // "Everything after ..."
  // Drops “everything” but keeps the blank after it: “everything after X” becomes “ after X”.
  return part.kind == Kind::Between ? there.sliced(there.indexOf(u' ')) : " in " + there;
}

QString whomOf(const QList<Step>& steps) {
  QStringList who;
  // Steps that differ in their speaker share one label: Ann and Bob give “Ann and Bob”. Steps
  // without a speaker are passed over.
  for (const Step& step : steps)
    if (step.speaker) who << (step.speaker->isEmpty() || *step.speaker == kHim ? "a speaker" : *step.speaker);
  return who.join(" and ");
}

QString textIn(const Json& value, const QString& key) {
  if (value == 0) return {};  // There "removed" says more.
  if (value.is_number())
    return key.endsWith(u"_ms") ? lengthOf(value.get<double>()) : QString::number(value.get<double>());
  if (value.is_array()) {
    // Lists are compared as a whole, so one word more or fewer has the words read out one by one.
    if (value == Json(kFillers)) return "filler words";
    if (value == Json(kSwearWords)) return "swear words";
    QStringList all;
    for (const Json& one : value) all << textIn(one, key);
    return all.join(", ");
  }
  const QString text = value.is_string() ? value.get<QString>() : QString();
  if (text.isEmpty() && value.is_string()) return "all";  // Whatever it is about
  return text.isEmpty() || QStringList{"action", "edge", "level"}.contains(key) ? text : u'"' + text + u'"';
}

}  // namespace

QString labelOf(const Plan& plan) {
  if (plan.steps.isEmpty())
    return plan.takenBack < 2 ? "Undo the last edit"
                              : QStringLiteral("Undo the last %1 edits").arg(plan.takenBack);
  const Step& step = plan.steps.last();
  if (!step.of.empty()) return QStringLiteral("Undo “%1”").arg(displayNameOf(step.of));
  const Step::Place place = step.places.value(0);
  const QString who = whomOf(plan.steps), part = step.places.isEmpty() ? QString() : nameOf(place.target);
  // Speed 1.25 gives 25, told as “25% faster”, and 0.8 gives -20, “20% slower”. Rounding comes
  // before the subtraction.
  const long faster = std::lround(100 * step.arguments.value("speed", 1.0)) - 100;
  // All values are worked out whether or not a wording uses them, so besideOf also runs on the
  // default place that stands in when a step has fewer than two.
  const QMap<QString, QString> values = {
      {"who", who},
      {"part", part},
      {"side", besideOf(place)},
      {"there", besideOf(step.places.value(1))},
      {"version", plan.steps[0].composition.value_or(QString())},
      {"edits", placeOf({.occurrence = step.arguments.value("place", 0), .isEvery = true}, "edit")},
      {"play", step.arguments.contains("play") ? "Play from" : "Go to"},
      {"pace", QStringLiteral("%1% %2").arg(std::abs(faster)).arg(faster > 0 ? "faster" : "slower")}};
  // A name in the map wins over an argument of the same name. An argument that the step lacks
  // arrives as null and gives empty text.
  const auto valueOf = [&](const QString& slot) {
    return values.value(slot, textIn(step.arguments.value(slot.toStdString(), Json()), slot));
  };
  QString doing;
  if (step.level != Level::None) {
    doing = movedOf(step, step.level == Level::Pause     ? "the pause " + besideOf(place)
                          : step.level == Level::Part    ? part
                          : step.level != Level::Speaker ? QString::fromLatin1(controlOf(step.level).called)
                          : who.isEmpty()                ? "everybody"
                                                         : who);
  } else {
    // The first wording that comes out non-empty is kept, so the order of deedsOf decides.
    for (const QString& deed : deedsOf(step.tool))
      if (doing.isEmpty()) doing = filledIn(deed, valueOf);
    doing = doing.left(1).toUpper() + doing.mid(1);
  }
  // Limits are told for the first place alone. “instead” marks a plan that has steps of its own
  // and also takes earlier edits back.
  return doing + withinOf(place) + (plan.takenBack > 0 ? " instead" : QString());
}
