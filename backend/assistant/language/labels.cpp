#include "backend/assistant/language/labels.h"

#include <cmath>

#include "backend/assistant/language/controls.h"
#include "backend/assistant/replies.h"

namespace {

using Kind = Target::Kind;

QString lengthOf(double ms) { return controlOf(Level::Pause).text(ms); }

/// "Last 2 words"
QString placeOf(const Target& part, const char* thing) {
  static const QMap<int, QString> places = {
      {1, "first "}, {2, "second "}, {3, "third "}, {-1, "last "}, {-2, "last but one "}};
  const int count = part.occurrence == 0 && part.beside == 0 ? 1 : part.count;
  const QString place = part.occurrence == 0 ? QString() : places.value(part.occurrence);
  const QString other = part.occurrence > 3 ? QStringLiteral("%1th ").arg(part.occurrence) : place;
  return other + (count > 1 ? QString::number(count) + u' ' : QString()) + QLatin1StringView(thing) +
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
    case Kind::Several:
    case Kind::Between:
      if (part.kind == Kind::Between && part.ends[0] == Target{.kind = Kind::Time, .endMs = 0})
        return QStringLiteral("everything before ") + nameOf(part.ends[1]);
      if (part.kind == Kind::Between && part.ends[1].startMs == Target::kToTheEnd)
        return QLatin1StringView(part.leavesEnds ? "everything after " : "everything from ") +
               nameOf(part.ends[0]);
      return QStringLiteral("everything from %1 to %2")
          .arg(nameOf(part.ends.first()), nameOf(part.ends.last()));
    case Kind::Time:
      if (part.beside != 0) {
        name = QStringLiteral("the ") + lengthOf(double(part.endMs - part.startMs));
        break;
      }
      name = part.startMs < 0                  ? QStringLiteral("the last ") + lengthOf(double(-part.startMs))
             : part.startMs == part.endMs      ? clockText(double(part.startMs))
             : part.endMs == Target::kToTheEnd ? QStringLiteral("all from ") + clockText(double(part.startMs))
             : part.startMs == 0
                 ? QStringLiteral("the first ") + lengthOf(double(part.endMs))
                 : clockText(double(part.startMs)) + QStringLiteral(" to ") + clockText(double(part.endMs));
      break;
    case Kind::Words:
      name = part.text.isEmpty()    ? QStringLiteral("the ") + placeOf(part, "word")
             : part.occurrence != 0 ? QStringLiteral("the ") + placeOf(part, "") + text
             : part.isEvery         ? QStringLiteral("every ") + text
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

/// "Bob up by 3 dB", "the pause after “tea” 2 times as long"
QString movedOf(const Step& step, const QString& name) {
  const Control& control = controlOf(step.level);
  const bool isPause = step.level == Level::Pause;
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

}  // namespace

QString labelOf(const Plan& plan, const QString& usual) {
  if (plan.steps.isEmpty())
    return plan.takenBack < 2 ? QStringLiteral("Undo the last edit")
                              : QStringLiteral("Undo the last %1 edits").arg(plan.takenBack);
  if (plan.takenBack > 0) {
    const QString doing = labelOf({.steps = plan.steps}, usual);
    return doing.isEmpty() ? doing : doing + QStringLiteral(" instead");
  }
  const Step& step = plan.steps[0];
  if (!step.of.empty()) return QStringLiteral("Undo “%1”").arg(displayNameOf(step.of));
  const Step::Place place = step.places.value(0);
  if (place.argument == "within" && (place.target.kind != Kind::Words || !place.target.speaker.isEmpty())) {
    Plan all = plan;
    for (Step& one : all.steps) one.places.clear();
    const QString there = nameOf(place.target), before = QStringLiteral("everything ");
    const bool isBeside = place.target.kind == Kind::Between && there.startsWith(before),
               isSpeech = place.target.kind == Kind::Words;
    const QString doing = labelOf(all, usual);
    if (doing.isEmpty()) return {};
    return doing + (isBeside   ? u' ' + there.mid(before.size())  // "... after the ad"
                    : isSpeech ? QStringLiteral(" where %1 says it").arg(place.target.speaker)
                               : QStringLiteral(" in ") + there);
  }
  const QString part = step.places.isEmpty() ? QString() : nameOf(place.target),
                side = QString::fromLatin1(place.argument) + u' ' + part;
  const auto length = [&](const char* key) { return lengthOf(step.arguments.value(key, 0.0)); };
  QStringList who;
  for (const Step& one : plan.steps)
    if (one.speaker && !one.speaker->isEmpty() && *one.speaker != kHim) who << *one.speaker;
  if (step.is("reject_pending") && !step.arguments.empty())
    return step.arguments.contains("about")
               ? QStringLiteral("Bring back \"%1\"").arg(step.arguments.value("about", QString()))
               : QStringLiteral("Discard that edit");
  const QString all = who.join(QStringLiteral(" and "));
  if (step.is("delete_speaker") && !who.isEmpty())
    return QString::fromLatin1(who.size() > 1 ? "Delete everything %1 say" : "Delete everything %1 says")
        .arg(all);
  if (step.deletes() && !part.isEmpty()) return QStringLiteral("Delete ") + part;
  if (step.is("trim_edge_silence") && step.arguments.contains("edge"))
    return QStringLiteral("Trim the silence at the ") + step.arguments["edge"].get<QString>();
  if (step.tool.starts_with("replace_") && step.arguments.contains("target_text"))
    return QStringLiteral("Replace \"%1\" with \"%2\"%3")
        .arg(step.arguments.value("target_text", QString()),
             step.arguments.value("replacement_text", QString()),
             QLatin1StringView(step.is("replace_text") ? "" : " in the speaker's voice"));
  if (step.is("move_between") && step.places.size() == 2) {
    const Step::Place& there = step.places[1];
    return QStringLiteral("Move %1 %2")
        .arg(part, there.target.kind != Kind::Everything
                       ? QString::fromLatin1(there.argument) + u' ' + nameOf(there.target)
                   : there.argument == std::string_view("before") ? QStringLiteral("to the start")
                                                                  : QStringLiteral("to the end"));
  }
  if (step.is("go_to_words"))
    return QLatin1StringView(step.arguments.contains("play") ? "Play from " : "Go to ") + part;
  if (step.is("measure_segments")) return QStringLiteral("How long is %1?").arg(part);
  if (step.is("keep_only")) return QStringLiteral("Keep only ") + part;
  if (step.is("insert_pause")) return QStringLiteral("Add a pause of %1 %2").arg(length("duration_ms"), side);
  if (step.is("change_speed")) {
    const long percent = std::lround(100 * step.arguments.value("speed", 1.0)) - 100;
    return QStringLiteral("Make %1 %2% %3")
        .arg(part)
        .arg(std::abs(percent))
        .arg(percent > 0 ? "faster" : "slower");
  }
  if (step.is("shorten_pauses") && step.arguments.contains("target_duration_ms"))
    return QStringLiteral("Shorten pauses over %1 to %2")
        .arg(length("longer_than_ms"), length("target_duration_ms"));
  if (step.is("resize_pause")) {
    const QString pause = QStringLiteral("the pause ") + side;
    if (step.level == Level::None && step.arguments.value("duration_ms", 0) == 0)
      return QStringLiteral("Remove ") + pause;
    return step.level != Level::None ? movedOf(step, pause)
                                     : QStringLiteral("Make %1 %2 long").arg(pause, length("duration_ms"));
  }
  const bool isMuted = (step.factor == 0 || step.level == Level::Part) && step.change == kLowestLevel;
  const bool isTone = step.is("set_velmor") && !step.remark.isEmpty();  // "More bass"
  if (step.level == Level::None || isTone || (step.level == Level::Speaker && all.isEmpty())) return usual;
  const QString name = step.level == Level::Speaker ? all
                       : step.level == Level::Part  ? part
                                                    : QString::fromLatin1(controlOf(step.level).called);
  if (isMuted) return QStringLiteral("Mute ") + name;
  return movedOf(step, name);
}
