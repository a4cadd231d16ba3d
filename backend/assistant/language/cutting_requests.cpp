// Requests that cut, move and tighten what is said.
#include "backend/assistant/language/requests.h"
#include "backend/speech/spoken_kinds.h"

namespace {

using Kind = Thing::Kind;

/// "The ums but not the uhs", "... except Bob's", "... but only Ann's"
Read removeAllBut(const Fit& fit, const Context& context) {
  Thing thing = fit.thing("thing");
  const Thing spared = fit.thing("spared");
  if (fit.has("own")) {
    const bool isOwned = !thing.speaker.isEmpty() || thing.kind == Kind::Part || thing.kind == Kind::Level;
    thing.speaker = fit.text("own");
    return isOwned ? std::nullopt : changed(thing, {}, {}, context);
  }
  if (thing.kind == Kind::Fillers && !spared.words.isEmpty()) {
    QStringList words = thing.words.isEmpty() ? kFillers : thing.words;
    words.removeIf([&](const QString& word) { return spared.words.contains(word); });
    thing.words = words;
    return words.isEmpty() ? std::nullopt : changed(thing, {}, {}, context);
  }
  const bool areWords = thing.kind == Kind::Fillers || thing.kind == Kind::Profanity;
  if (!areWords || !fit.has("who") || !thing.speaker.isEmpty() || thing.part) return std::nullopt;
  QList<Thing> others;
  for (const QString& name : context.recording.speakers)
    if (name != fit.text("who")) (others << thing).last().speaker = name;
  return changedEach(others, {}, {}, context);
}

Read keepOnly(const Fit& fit, const Context& context) {
  Target all = {.kind = Target::Kind::Several};
  for (const Thing& one : fit["thing"].things) {
    const Thing thing = context.meant(one);
    if (thing.kind == Kind::Level && thing.level == Level::Speaker)
      all.ends << Target{.kind = Target::Kind::Turns, .speaker = thing.speaker, .isEvery = true};
    else if (thing.kind == Kind::Part && thing.part->kind != Target::Kind::Everything &&
             (thing.part->kind != Target::Kind::Words || thing.part->isQuoted))
      all.ends << *thing.part;
    else
      return std::nullopt;
  }
  const Target kept = all.ends.size() == 1 ? all.ends[0] : all;
  return does({.tool = "keep_only", .places = {{"targets", kept}}}, {.kind = Kind::Part, .part = kept});
}

/// A copy, so that the recording itself stays
Read makeHighlight(const Fit& fit, const Context& context) {
  const Thing thing = context.meant(fit.thing("part"));
  if (thing.kind != Kind::Part || (!fit.has("part") && !context.recording.hasSelection))
    return offers(QStringLiteral("Which part shall it have? Type its words, or select it and ask again."), {},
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
  if (isStart && thing.part->kind == Target::Kind::Sentences) {  // It may have to be moved there.
    const QString sentence = QStringLiteral("the sentence about \"%1\"").arg(thing.part->text);
    return offers(
        QStringLiteral("Shall it be moved there, or should all before it go?"),
        {{QStringLiteral("Move it to the start"), QStringLiteral("move %1 to the start").arg(sentence)},
         {QStringLiteral("Delete all before it"),
          QStringLiteral("delete everything before %1").arg(sentence)}});
  }
  const qint64 edge = isStart ? 0 : Target::kToTheEnd;
  const Target end = {.kind = Target::Kind::Time, .startMs = edge, .endMs = edge};
  const Target rest = {.kind = Target::Kind::Between,
                       .ends = isStart ? QList<Target>{end, *thing.part} : QList<Target>{*thing.part, end},
                       .leavesEnds = true};
  return does({.tool = "delete_between", .places = {{"target", rest}}}, thing);
}

Read moveThere(const Fit& fit, const Context& context) {
  const Thing thing = context.meant(fit.thing("thing")), place = fit.thing("place");
  if (thing.kind != Kind::Part || thing.part->kind == Target::Kind::Everything) return std::nullopt;
  return does({.tool = "move_between",
               .places = {{"target", *thing.part},
                          {place.side < 0 ? "before" : "after", place.part.value_or(Target())}}},
              thing);
}

/// Each comes to where the other one was.
Read swapParts(const Fit& fit, const Context& context) {
  const auto sentence = [](int nth) {
    return Thing{.kind = Kind::Part, .part = Target{.kind = Target::Kind::Sentences, .occurrence = nth}};
  };
  if (fit.has("count")) {  // "The last two sentences"
    const int last = fit.number("nth", 0) < 0 ? -1 : 2;
    if (fit.number("count", 0) != 2) return std::nullopt;
    return does({.tool = "move_between",
                 .places = {{"target", *sentence(last).part}, {"before", *sentence(last - 1).part}}});
  }
  const Thing one = context.meant(fit.thing("thing")), other = context.meant(fit.thing("other"));
  if (one.kind != Kind::Part || other.kind != Kind::Part) return std::nullopt;
  const Target behind = {.kind = Target::Kind::Time, .endMs = 0, .near = {*other.part}, .beside = -1};
  return Reading{
      .steps = {{.tool = "move_between", .places = {{"target", *other.part}, {"before", *one.part}}},
                {.tool = "move_between", .places = {{"target", *one.part}, {"after", behind}}}},
      .about = one};
}

/// "No pause over a second"
Read capPauses(const Fit& fit, const Context&) {
  const auto longest = qint64(fit.number("to", 1000));
  return does(
      {.tool = "shorten_pauses", .arguments = {{"longer_than_ms", longest}, {"target_duration_ms", longest}}},
      {.kind = Kind::Pauses});
}

Read insertPause(const Fit& fit, const Context& context) {
  constexpr double kUsual = 500;
  const Thing place = context.meant(fit.thing("place"));
  if (place.kind != Kind::Part) return std::nullopt;
  const int side = place.side < 0 ? -1 : 1;
  return does({.tool = "insert_pause",
               .arguments = {{"duration_ms", qint64(fit.number("to", kUsual))}},
               .places = {{side < 0 ? "before" : "after", *place.part}},
               .remark = fit.has("to") ? QString() : QStringLiteral("I took half a second.")},
              {.kind = Kind::Pause, .part = place.part, .side = side});
}

}  // namespace

std::vector<RequestRule> cuttingRequests() {
  return {
      {"remove {thing:things} except [of] ({who} ['s]|{spared:hesitations})|"
       "remove {thing:things} [but] only {own:who} ['s]|<remove {thing:hesitations} only>",
       removeAllBut},
      {"keeponly {thing:things}|keep {thing:things} [and] remove others|"
       "remove everything except {thing:things}|only {thing:things} [and|,] (remove others|others should "
       "go)|keep {thing:things} [and] onlythat|separate {thing:things} only|separate {thing:part}",
       keepOnly},
      {"[create] highlight [(of|from|with) {part}] [named {name}]|"
       "create [create] version (with|of|from) [only] {part} [named {name}]",
       makeHighlight},
      {"[set] start [everything|it] (in|with) {first:part}|everything should start (in|with) {first:part}|"
       "[set] end [everything|it] (in|with|after) {last:part}|"
       "everything should end (in|with|after) {last:part}",
       setEdge},
      {"move {thing} {place}|move {thing} [up|down] [so|that] it (come|is) {place}|"
       "{thing} should (go|come|be|move) {place}|can {thing} (go|come|be) {place} [instead]",
       moveThere},
      {"swap {thing:part} (and|with) {other:part}|swap {nth} {count:number} sentences", swapParts},

      {"<limit (pause|pauses) to {to:time} [every]>|<no (pause|pauses) over {to:time} [should|iwant]>|"
       "<(pause|pauses) atmost {to:time} [set|should|limit|do] [every]>|"
       "shorten pauses but (no|not) under {to:time}",
       capPauses},
      {"[insert|set|iwant] {to:time} [more] [of] (pause|pauses) {place}|insert {to:time} {place}|"
       "<(newpause|pause) {to:time} {place} [insert|iwant]>|"
       "(insert|iwant|create) (newpause|pause|pauses) {place}|insert {place}",
       insertPause},
  };
}
