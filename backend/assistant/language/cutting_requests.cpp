// Requests that cut, move and tighten what is said.
#include "backend/assistant/language/requests.h"
#include "backend/speech/spoken_kinds.h"

namespace {

using Kind = Thing::Kind;

Read removeAll(const Fit& fit, const Context& context) {
  return forEach(fit["things"].things, [&](const Thing& thing) { return removed(thing, context); });
}

/// "... but not the uhs", "... except Bob's", "... but the first one"
Read removeAllBut(const Fit& fit, const Context& context) {
  const Thing thing = fit.thing("thing"), spared = fit.thing("spared");
  if (thing.kind == Kind::Fillers && !fit.has("who") && !fit.has("spared") && !fit.has("own"))
    return removed(thing, context);
  if (fit.has("own")) {
    Thing own = thing;
    own.speaker = fit.text("own");
    return thing.speaker.isEmpty() && thing.kind != Kind::Part && thing.kind != Kind::Level
               ? removed(own, context)
               : std::nullopt;
  }
  Read reading = removed(thing, context);
  if (!reading || reading->steps.size() != 1) return std::nullopt;
  Step& step = reading->steps[0];
  const bool areWords = thing.kind == Kind::Fillers || thing.kind == Kind::Profanity;
  if (thing.kind == Kind::Fillers && spared.kind == Kind::Fillers && !spared.words.isEmpty()) {
    QStringList words = thing.words.isEmpty() ? kFillers : thing.words;
    for (const QString& word : spared.words) words.removeAll(word);
    if (words.isEmpty()) return std::nullopt;
    step.arguments[step.is("delete_fillers") ? "words" : "phrases"] = words;
    return reading;
  }
  if (areWords && fit.has("who") && thing.speaker.isEmpty() && !thing.part) {
    QList<Thing> others;
    for (const QString& name : context.recording.speakers)
      if (name != fit.text("who")) (others << thing).last().speaker = name;
    return forEach(others, [&](const Thing& other) { return removed(other, context); });
  }
  return std::nullopt;
}

Read keepOnly(const Fit& fit, const Context& context) {
  Step step = {.tool = "keep_only"};
  Target all = {.kind = Target::Kind::Several};
  for (const Thing& one : fit["things"].things) {
    const Thing thing = context.meant(one);
    if (thing.kind == Kind::Level && thing.level == Level::Speaker)
      all.ends << Target{.kind = Target::Kind::Turns, .speaker = thing.speaker, .isEvery = true};
    else if (thing.kind == Kind::Part && thing.part->kind != Target::Kind::Everything &&
             (thing.part->kind != Target::Kind::Words || thing.part->isQuoted))
      all.ends << *thing.part;
    else
      return std::nullopt;
  }
  step.places = {{"targets", all.ends.size() == 1 ? all.ends[0] : all}};
  return does(step, {.kind = Kind::Part, .part = step.places[0].target});
}

/// A copy, so that the recording itself stays
Read makeHighlight(const Fit& fit, const Context& context) {
  const Thing thing = context.meant(fit.thing("part"));
  if (thing.kind != Kind::Part || (!fit.has("part") && !context.recording.hasSelection))
    return asks(QStringLiteral("Which part shall it have? Type its words, or select it and ask again."),
                QStringLiteral("make a highlight of ") + kBlank);
  Step copy = {.tool = "duplicate_composition"};
  if (fit.has("name")) copy.arguments = {{"name", fit.text("name")}};
  return Reading{.steps = {copy, {.tool = "keep_only", .places = {{"targets", *thing.part}}}},
                 .about = thing};
}

/// "Start at “today we talk”": what comes before goes.
Read setEdge(const Fit& fit, const Context& context) {
  const bool isStart = fit.has("first");
  const Thing thing = context.meant(fit.thing(isStart ? "first" : "last"));
  if (thing.kind != Kind::Part) return std::nullopt;
  const bool isDescribed = thing.part->kind == Target::Kind::Sentences;
  if (isStart && isDescribed)  // Who describes a part may want to move it there.
    return Reading{
        .question = Question{
            QStringLiteral("Shall it be moved there, or should all before it go?"),
            {{QStringLiteral("Move it to the start"),
              QStringLiteral("move the sentence about \"%1\" to the start").arg(thing.part->text)},
             {QStringLiteral("Delete all before it"),
              QStringLiteral("delete everything before the sentence about \"%1\"").arg(thing.part->text)}}}};
  const qint64 edge = isStart ? 0 : Target::kToTheEnd;
  const Target end = {.kind = Target::Kind::Time, .startMs = edge, .endMs = edge};
  const Target rest = {.kind = Target::Kind::Between,
                       .ends = isStart ? QList<Target>{end, *thing.part} : QList<Target>{*thing.part, end},
                       .leavesEnds = true};
  return does({.tool = "delete_between", .places = {{"target", rest}}}, thing);
}

Step moveTo(const Target& part, const Thing& place) {
  return {.tool = "move_between",
          .places = {{"target", part}, {place.side < 0 ? "before" : "after", place.part.value_or(Target())}}};
}

Read moveThere(const Fit& fit, const Context& context) {
  const Thing thing = context.meant(fit.thing("thing"));
  if (thing.kind != Kind::Part || thing.part->kind == Target::Kind::Everything) return std::nullopt;
  return does(moveTo(*thing.part, fit.thing("place")), thing);
}

/// Each comes to where the other one was.
Read swapParts(const Fit& fit, const Context& context) {
  const Thing one = context.meant(fit.thing("one")), other = context.meant(fit.thing("other"));
  if (one.kind != Kind::Part || other.kind != Kind::Part) return std::nullopt;
  const Target behind = {.kind = Target::Kind::Time, .endMs = 0, .near = {*other.part}, .beside = -1};
  return Reading{
      .steps = {{.tool = "move_between", .places = {{"target", *other.part}, {"before", *one.part}}},
                {.tool = "move_between", .places = {{"target", *one.part}, {"after", behind}}}},
      .about = one};
}

// ---- Pauses

constexpr double kLong = 1000, kUsual = 500;  // ms

Read shorten(const Fit& fit, const Context& context) {
  const Thing thing = context.meant(fit.thing("thing"));
  const bool hasLength = fit.has("to") && fit["to"].text == u"ms";
  const double length = fit.number("to", kUsual);
  const double percent = fit.has("by") ? fit.number("by", 0)
                         : fit.has("to") && !hasLength
                             ? 100 - (fit.text("to") == u"half" ? 50 : fit.number("to", 0))
                             : 0;
  if (thing.kind == Kind::Pauses) {
    Step step = inPart({.tool = "shorten_pauses"}, thing, "within");
    const double over = thing.over > 0 ? thing.over : percent > 0 ? 0 : std::max(kLong, length);
    step.arguments = {{"longer_than_ms", qint64(over)}};
    if (percent < 0 || percent >= 100) return std::nullopt;
    if (percent > 0)
      step.arguments["shorten_by_percent"] = percent;
    else
      step.arguments["target_duration_ms"] = qint64(std::min(length, over));
    if (!hasLength && percent == 0)
      step.remark = QStringLiteral("I took pauses over %1 s, down to 0.5 s.").arg(over / 1000);
    return does(step, thing);
  }
  if (thing.kind == Kind::Edges && !fit.has("by")) {
    Read reading = removed(thing, context);
    if (hasLength) reading->steps[0].arguments["keep_ms"] = qint64(length);
    return reading;
  }
  if (thing.kind != Kind::Pause) return std::nullopt;
  Step step = {.tool = "resize_pause", .places = {{thing.side < 0 ? "before" : "after", *thing.part}}};
  if (hasLength) {
    step.arguments = {{"duration_ms", qint64(length)}};
  } else {
    step.level = Level::Pause;
    if (fit.has("length"))
      step.change = (fit.text("way") == u"lengthen" ? 1 : -1) * fit.number("length", 0);
    else
      step.factor = percent > 0 ? 1 - percent / 100 : fit.text("way") == u"lengthen" ? 2 : 0.5;
  }
  return does(step, thing);
}

Read capPauses(const Fit& fit, const Context&) {
  const double longest = fit.number("to", kLong);
  return does({.tool = "shorten_pauses",
               .arguments = {{"longer_than_ms", qint64(longest)}, {"target_duration_ms", qint64(longest)}}},
              {.kind = Kind::Pauses});
}

Read insertPause(const Fit& fit, const Context& context) {
  Thing place = context.meant(fit.thing("place"));
  if (place.kind != Kind::Part) return std::nullopt;
  return does({.tool = "insert_pause",
               .arguments = {{"duration_ms", qint64(fit.number("length", kUsual))}},
               .places = {{place.side < 0 ? "before" : "after", *place.part}},
               .remark = fit.has("length") ? QString() : QStringLiteral("I took half a second.")},
              {.kind = Kind::Pause, .part = place.part, .side = place.side < 0 ? -1 : 1});
}

// ---- How fast somebody speaks, also in the finished file

Read changeSpeed(const Fit& fit, const Context& context) {
  constexpr double kStep = 10;
  const Thing thing = context.meant(fit.thing("thing"));
  const double way = fit.text("way") == u"faster" ? 1 : -1;
  const double speed = fit.has("to")       ? fit.number("to", 1) / (fit["to"].text == u"%" ? 100 : 1)
                       : fit.has("factor") ? (way > 0 ? fit.number("factor", 1) : 1 / fit.number("factor", 1))
                                           : 1 + way * fit.number("by", kStep) / 100;
  if (!(speed >= 0.5 && speed <= 2))
    return asks(QStringLiteral("How fast? It can be 0.5 to 2 times as fast."),
                QStringLiteral("play at ") + kBlank);
  Step step = {.tool = "change_speed", .arguments = {{"speed", speed}}};
  if (!fit.has("by") && !fit.has("to") && !fit.has("factor")) step.remark = QStringLiteral("I took 10 %.");
  if (thing.kind == Kind::Part) return does(inPart(step, thing, "target"));
  // "Speed up Bob" may mean the player.
  if (thing.kind == Kind::Level && thing.level == Level::Speaker &&
      (fit.has("by") || fit.has("to") || fit.has("little")))
    return does(inPart(step, {.speaker = thing.speaker}, "target"));
  return std::nullopt;
}

}  // namespace

std::vector<RequestRule> cuttingRequests() {
  return {
      {"<(remove|gone|go|no|dontwant) {things:kinds} [should|iwant|set] [more]>", removeAll},
      {"(remove|fix) {things:kinds}|less {things:hesitations}", removeAll},
      {"remove {things} [only]|{things} should go|iwant {things} gone|dontwant {things}|gone with {things}",
       removeAll},
      {"remove {who} (in|of) {part}",
       [](const Fit& fit, const Context& context) {
         Target turns = {.kind = Target::Kind::Turns, .speaker = fit.text("who"), .isEvery = true};
         turns.near = {fit.thing("part").part.value_or(Target())};
         return removed({.kind = Kind::Part, .part = turns}, context);
       }},
      {"remove {thing} except [of] ({who} ['s]|{spared:hesitations})|remove {thing} [but] only {own:who} "
       "['s]|<remove {thing:hesitations} only>",
       removeAllBut},
      {"keeponly {things}|keep {things} [and] remove others|remove everything except {things}|only {things} "
       "[and] remove "
       "others|separate {things} only|separate {things:part}",
       keepOnly},
      {"[create] highlight [(of|from|with) {part}] [named {name}]|create [create] version (with|of|from) "
       "[only] {part} "
       "[named {name}]",
       makeHighlight},
      {"[set] start [everything|it] (in|with) {first:part}|everything should start (in|with) "
       "{first:part}|[set] end "
       "[everything|it] (in|with|after) {last:part}|everything should end (in|with|after) {last:part}",
       setEdge},
      {"move {thing} {place}|{thing} should (go|come|be|move) {place}", moveThere},
      {"swap {one:part} (and|with) {other:part}", swapParts},
      {"swap {nth} {count:number} sentences",
       [](const Fit& fit, const Context&) -> Read {
         const int last = fit.number("nth", 0) < 0 ? -1 : 2;
         if (fit.number("count", 0) != 2) return std::nullopt;
         const auto sentence = [](int nth) {
           return Target{.kind = Target::Kind::Sentences, .occurrence = nth};
         };
         return does({.tool = "move_between",
                      .places = {{"target", sentence(last)}, {"before", sentence(last - 1)}}});
       }},

      {"shorten {thing:edge}|<{thing:pausing} keep {to:length}>|<{way:shorten|lengthen} {thing:pausing} [by "
       "({by:percent}|{length:time})]>|halve {thing:pausing}",
       shorten},
      {"<{by:percent} (remove|off|less) {thing:pausing}>|<{thing:pausing} (to|should) {to:length} "
       "[set|shorten|lengthen|should|only]>|[set] {thing:pausing} {to:length} [long]|<shorten "
       "{thing:pausing} to "
       "{to:seconds}>|shorten {thing:pausing} "
       "{to:half}",
       shorten, 1},
      {"<limit (pause|pauses) to {to:time} [every]>|<no (pause|pauses) over {to:time} "
       "[should|iwant]>|<(pause|pauses) atmost {to:time} [set|should|limit]>",
       capPauses},
      {"[insert|set|iwant] {length:time} [more] [of] (pause|pauses) {place}|<(newpause|pause) {length:time} "
       "{place} [insert|iwant]>|insert {length:time} {place}|(insert|iwant) "
       "[newpause|pause|pauses] {place}",
       insertPause},
      {"<{way:faster|slower} {thing} [{little}|{by:percent}] [set]>|{way:faster|slower} {thing} [to] "
       "{to:speed}|<{to:speed} speed {thing:it}>|(set|let) {thing} [run|play] [to] {to:speed} "
       "speed|<{way:faster|slower} "
       "{by:percent} [talk]> in {thing:part}",
       changeSpeed},
  };
}
