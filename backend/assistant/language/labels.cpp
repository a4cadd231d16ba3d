#include "backend/assistant/language/labels.h"

#include <cmath>

#include "backend/assistant/language/controls.h"
#include "backend/assistant/replies.h"
#include "backend/text/spoken_kinds.h"

namespace {

using Kind = Target::Kind;

QString lengthOf(double ms) { return controlOf(Level::Pause).text(ms); }

/// "Last 2 words"
QString placeOf(const Target& part, const char* thing) {
  static const QMap<int, QString> places = {{0, {}},       {1, "first "}, {2, "second "},
                                            {3, "third "}, {-1, "last "}, {-2, "last but one "}};
  const int count = part.occurrence == 0 && part.beside == 0 ? 1 : part.count;
  return places.value(part.occurrence, QStringLiteral("%1th ").arg(part.occurrence)) +
         (count > 1 ? QString::number(count) + u' ' : QString()) + QLatin1StringView(thing) +
         (count > 1 || (part.isEvery && part.occurrence == 0) ? QStringLiteral("s") : QString());
}

QString nameOf(const Target& part) {
  const QString text = u'"' + part.text + u'"', whose = part.speaker.isEmpty() || part.speaker == kHim
                                                            ? QStringLiteral("the ")
                                                            : part.speaker + QStringLiteral("'s ");
  const bool isAd = part.isTopic && part.count == 0;
  QString name;
  switch (part.kind) {
    case Kind::Selection:
      return QStringLiteral("this");
    case Kind::Everything:
      return QStringLiteral("the whole recording");
    case Kind::Between: {
      const QString begin = nameOf(part.ends[0]), end = nameOf(part.ends[1]);
      if (part.ends[0] == Target{.kind = Kind::Time, .endMs = 0})
        return QStringLiteral("everything before ") + end;
      if (part.ends[1].startMs == Target::kToTheEnd)
        return QLatin1StringView(part.leavesEnds ? "everything after " : "everything from ") + begin;
      return QStringLiteral("everything from %1 to %2").arg(begin, end);
    }
    case Kind::Time:
      name = part.beside != 0   ? QStringLiteral("the ") + lengthOf(double(part.endMs - part.startMs))
             : part.startMs < 0 ? QStringLiteral("the last ") + lengthOf(double(-part.startMs))
             : part.startMs == part.endMs      ? clockText(double(part.startMs))
             : part.endMs == Target::kToTheEnd ? QStringLiteral("all from ") + clockText(double(part.startMs))
             : part.startMs == 0
                 ? QStringLiteral("the first ") + lengthOf(double(part.endMs))
                 : clockText(double(part.startMs)) + QStringLiteral(" to ") + clockText(double(part.endMs));
      break;
    case Kind::Words:
      name = part.occurrence != 0 ? QStringLiteral("the ") + placeOf(part, "") + text
             : part.isEvery       ? QStringLiteral("every ") + text
                                  : text;
      if (!part.speaker.isEmpty()) name += QStringLiteral(" of ") + part.speaker;
      break;
    case Kind::Turns:
      if (part.isEvery && !part.isAnswer) {
        name = QStringLiteral("everything %1 says").arg(part.speaker == kHim ? "he" : part.speaker);
        break;
      }
      [[fallthrough]];
    case Kind::Sentences:
      name = isAd ? whose + part.text
                  : whose + placeOf(part, part.isQuestion            ? "question"
                                          : part.isAnswer            ? "answer"
                                          : part.kind == Kind::Turns ? "turn"
                                                                     : "sentence");
      if (!isAd && !part.text.isEmpty()) name += QLatin1StringView(part.isQuoted ? " " : " about ") + text;
  }
  for (const Target& near : part.near)
    name += near.kind == Kind::Time && near.startMs == near.endMs && part.beside == 0
                ? QStringLiteral(" at ") + nameOf(near)
                : QLatin1StringView(part.beside > 0   ? " after "
                                    : part.beside < 0 ? " before "
                                                      : " in ") +
                      nameOf(near);
  return name;
}

/// "Turn Bob up by 3 dB", "Make the pause after “tea” 2 times as long"
QString movedOf(const Step& step, const QString& name) {
  const Control& control = controlOf(step.level);
  const bool isPause = step.level == Level::Pause;
  if (step.change == kLowestLevel) return QStringLiteral("Mute ") + name;
  if (step.factor == 0)
    return QString::fromLatin1(isPause ? "Make %1 %2 long" : "Set %1 to %2")
        .arg(name, control.text(step.change));
  if (step.factor != 1)
    return QStringLiteral("Make %1 %2 times as %3")
        .arg(name, QString::number(step.factor, 'g', 2), QLatin1StringView(isPause ? "long" : "much"));
  const QString by = control.text(std::abs(step.change));
  if (isPause) return QStringLiteral("Make %1 %2 %3").arg(name, by, step.change > 0 ? "longer" : "shorter");
  return QStringLiteral("Turn %1 %2 by %3").arg(name, step.change > 0 ? "up" : "down", by);
}

/// "After the ad", "to the start"
QString besideOf(const Step::Place& place) {
  if (place.target.kind == Kind::Everything)
    return place.argument == std::string_view("before") ? QStringLiteral("to the start")
                                                        : QStringLiteral("to the end");
  return QString::fromLatin1(place.argument) + u' ' + nameOf(place.target);
}

/// What keeps a step to a part: "in the first minute", "where Ann says it"
QString withinOf(const Step::Place& place) {
  const Target& part = place.target;
  if (place.argument != "within" || (part.kind == Kind::Words && part.speaker.isEmpty())) return {};
  if (part.kind == Kind::Words) return QStringLiteral(" where %1 says it").arg(part.speaker);
  const QString there = nameOf(part), beside = QStringLiteral("everything");
  return there.startsWith(beside + u' ') && part.kind == Kind::Between ? there.mid(beside.size())
                                                                       : QStringLiteral(" in ") + there;
}

QString whomOf(const QList<Step>& steps) {
  QStringList who;
  for (const Step& step : steps)
    if (step.speaker)
      who << (step.speaker->isEmpty() || *step.speaker == kHim ? QStringLiteral("a speaker") : *step.speaker);
  return who.join(QStringLiteral(" and "));
}

QString textIn(const Json& value, const QString& key) {
  if (value == 0) return {};  // There "removed" says more.
  if (value.is_number())
    return key.endsWith(u"_ms") ? lengthOf(value.get<double>()) : QString::number(value.get<double>());
  if (value.is_array()) {
    if (value == Json(kFillers)) return QStringLiteral("filler words");
    if (value == Json(kSwearWords)) return QStringLiteral("swear words");
    QStringList all;
    for (const Json& one : value) all << textIn(one, key);
    return all.join(QStringLiteral(", "));
  }
  const QString text = value.is_string() ? value.get<QString>() : QString();
  if (text.isEmpty() && value.is_string()) return QStringLiteral("all");  // Whatever it is about
  return text.isEmpty() || QStringList{"action", "edge", "level"}.contains(key) ? text : u'"' + text + u'"';
}

}  // namespace

QString labelOf(const Plan& plan) {
  if (plan.steps.isEmpty())
    return plan.takenBack < 2 ? QStringLiteral("Undo the last edit")
                              : QStringLiteral("Undo the last %1 edits").arg(plan.takenBack);
  const Step& step = plan.steps.last();
  if (!step.of.empty()) return QStringLiteral("Undo “%1”").arg(displayNameOf(step.of));
  const Step::Place place = step.places.value(0);
  const QString who = whomOf(plan.steps), part = step.places.isEmpty() ? QString() : nameOf(place.target);
  const long faster = std::lround(100 * step.arguments.value("speed", 1.0)) - 100;
  const QMap<QString, QString> values = {
      {"who", who},
      {"part", part},
      {"side", besideOf(place)},
      {"there", besideOf(step.places.value(1))},
      {"version", plan.steps[0].composition.value_or(QString())},
      {"play", step.arguments.contains("play") ? "Play from" : "Go to"},
      {"pace", QStringLiteral("%1% %2").arg(std::abs(faster)).arg(faster > 0 ? "faster" : "slower")}};
  const auto valueOf = [&](const QString& slot) {
    return values.value(slot, textIn(step.arguments.value(slot.toStdString(), Json()), slot));
  };
  QString doing;
  if (step.level != Level::None) {
    doing = movedOf(step, step.level == Level::Pause     ? QStringLiteral("the pause ") + besideOf(place)
                          : step.level == Level::Part    ? part
                          : step.level != Level::Speaker ? QString::fromLatin1(controlOf(step.level).called)
                          : who.isEmpty()                ? QStringLiteral("everybody")
                                                         : who);
  } else {
    for (const QString& deed : deedsOf(step.tool))
      if (doing.isEmpty()) doing = filledIn(deed, valueOf);
    doing = doing.left(1).toUpper() + doing.mid(1);
  }
  return doing + withinOf(place) + (plan.takenBack > 0 ? QStringLiteral(" instead") : QString());
}
