// Requests that cut, move and tighten what is said.
#include "backend/assistant/language/requests.h"
#include "backend/speech/spoken_kinds.h"

namespace {

using Kind = Thing::Kind;

/// "The ums but not the uhs"
Read removeOtherWords(const Fit& fit, const Context& context) {
  Thing thing = fit.thing("thing");
  if (thing.words.isEmpty()) thing.words = kFillers;
  thing.words.removeIf([&](const QString& word) { return fit.thing("spared").words.contains(word); });
  return thing.kind == Kind::Fillers && !thing.words.isEmpty() ? changed(thing, {}, fit, context)
                                                               : std::nullopt;
}

/// "... but only Ann's", and "... except Bob's": those of everybody else
Read changeOwn(const Fit& fit, const Context& context) {
  const Thing thing = fit.thing("thing");
  QList<Thing> owned;
  const bool areAll = thing.kind == Kind::Speakers || thing.level == Level::Master;
  for (const QString& name : context.recording.speakers) {
    if ((name == fit.text("who")) == fit.has("except")) continue;
    owned << thing;
    owned.last().speaker = name;
    if (areAll) owned.last() = {.kind = Kind::Level, .speaker = name, .level = Level::Speaker};
  }
  const bool areOwned =
      thing.kind == Kind::Fillers || thing.kind == Kind::Profanity || thing.kind == Kind::Breaths || areAll;
  return areOwned && thing.speaker.isEmpty() && !thing.part
             ? changedEach(owned, fit.text("way"), fit, context)
             : std::nullopt;
}

Read keepOnly(const Fit& fit, const Context& context) {
  Target all = {.kind = Target::Kind::Several};
  for (const Thing& one : fit["thing"].things) {
    Thing thing = context.meant(one);
    if (thing.part) thing.part->isWhole |= thing.part->isTopic;  // Nobody knows how far that goes.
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
  const Target turns = {.kind = Target::Kind::Turns, .speaker = fit.text("who"), .isEvery = true};
  const auto part = fit.has("who") ? turns : context.knownPart(fit, "part");
  if (!part)
    return offers(QStringLiteral("Which part shall it have? Type its words, or select it and ask again."), {},
                  QStringLiteral("make a highlight of ") + kBlank);
  Step copy = {.tool = "duplicate_composition"};
  if (fit.has("name")) copy.arguments = {{"name", fit.text("name")}};
  return Reading{.steps = {copy, {.tool = "keep_only", .places = {{"targets", *part}}}},
                 .about = {.kind = Kind::Part, .part = part}};
}

/// "Start at “today we talk”": what comes before goes.
Read setEdge(const Fit& fit, const Context& context) {
  const bool isStart = fit.has("first");
  const auto part = context.part(fit, isStart ? "first" : "last");
  if (!context.isFirst || !part || (fit.has("in") && part->kind != Target::Kind::Words)) return std::nullopt;
  if (fit.has("in")) {
    const QString text = u'"' + part->text + u'"';
    return offers(
        QStringLiteral("Shall I play from there, or should all before it go?"),
        {{QStringLiteral("Play from there"), QStringLiteral("play from ") + text},
         {QStringLiteral("Delete all before it"), QStringLiteral("delete everything before ") + text}});
  }
  if (isStart && part->kind == Target::Kind::Sentences) {  // It may have to be moved there.
    const QString sentence = QStringLiteral("the sentence about \"%1\"").arg(part->text);
    return offers(
        QStringLiteral("Shall it be moved there, or should all before it go?"),
        {{QStringLiteral("Move it to the start"), QStringLiteral("move %1 to the start").arg(sentence)},
         {QStringLiteral("Delete all before it"),
          QStringLiteral("delete everything before %1").arg(sentence)}});
  }
  const qint64 edge = isStart ? 0 : Target::kToTheEnd;
  Target rest = {.kind = Target::Kind::Between,
                 .ends = {*part, {.kind = Target::Kind::Time, .startMs = edge, .endMs = edge}},
                 .leavesEnds = true};
  if (isStart) rest.ends.swapItemsAt(0, 1);
  return does({.tool = "delete_between", .places = {{"target", rest}}}, {.kind = Kind::Part, .part = part});
}

Read moveThere(const Fit& fit, const Context& context) {
  auto part = context.part(fit, "thing");
  const Thing place = fit.thing("place");
  if (!part) return std::nullopt;
  part->isWhole |= part->isTopic && part->count == 0 &&
                   part->text != u"ad";  // "The ghost story": nobody knows how far that goes.
  if (fit.thing("thing") == Thing() && part->kind == Target::Kind::Words && !part->isQuoted)
    part = Target{.kind = Target::Kind::Sentences, .near = {*part}};  // "Where do I mention Friday?"
  Target beside = place.part.value_or(Target());
  const bool isText = beside.kind == Target::Kind::Words && beside.near.isEmpty();
  if (isText && (!beside.isQuoted || part->kind == Target::Kind::Sentences))  // Not into the middle of one
    beside = {.kind = Target::Kind::Sentences, .near = {beside}};
  return does(
      {.tool = "move_between", .places = {{"target", *part}, {place.side < 0 ? "before" : "after", beside}}},
      {.kind = Kind::Part, .part = part});
}

/// Each comes to where the other one was.
Read swapParts(const Fit& fit, const Context& context) {
  auto one = context.part(fit, "thing"), other = fit.has("other") ? context.part(fit, "other") : one;
  if (!one || !other || other->beside != 0) return std::nullopt;
  if (one == other) {  // "The last two sentences"
    if (one->count != 2) return std::nullopt;
    one->count = other->count = 1;
    one->occurrence < 0 ? --one->occurrence : ++other->occurrence;
    return does({.tool = "move_between", .places = {{"target", *other}, {"before", *one}}});
  }
  const Target behind = {.kind = Target::Kind::Time, .endMs = 0, .near = {*other}, .beside = -1};
  return Reading{.steps = {{.tool = "move_between", .places = {{"target", *other}, {"before", *one}}},
                           {.tool = "move_between", .places = {{"target", *one}, {"after", behind}}}}};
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
      {"remove {thing:things} except {spared:hesitations}", removeOtherWords},
      {"keeponly {thing:things}|keep {thing:things} [and] remove others|remove everyone except "
       "{thing:things}|only {thing:things} [and|,] (remove others|others should go)|keep {thing:things} "
       "[and] onlythat|separate {thing:things} only|separate {thing:part}",
       keepOnly},
      {"<{way:remove|raise|lower} {thing:matters} [set] [{by:amount}]> ({except:except} [of]|[but] only) "
       "[[one|ones] (of|from|by)] {who} ['s]|[set] {thing:matters} {except:except} {who} [{by:amount}] "
       "{way:raise|lower} [{by:amount}]",
       changeOwn},
      {"[create] highlight [(of|from|with) {part}] [named {name}]|(create|duplicate) [create] version "
       "(with|of|from) [only] ({part}|{who} [in it]) [named {name}]",
       makeHighlight},
      {"[set] start (everything|it) (in|with) {first:part}|start with {first:part}|start {in:in} "
       "{first:part}|everything should start (in|with) {first:part}|[set] end [everything|it] "
       "(in|with|after) {last:part}|everything should end (in|with|after) {last:part}",
       setEdge},
      {"move {thing} {place}|move {thing} [up|down] [so|that] it (come|is) {place}|{thing} should "
       "(go|come|be|move) {place}|can {thing} (go|come|be) {place} [instead]",
       moveThere},
      {"swap {thing:part} [(and|with) {other:part}]", swapParts},

      {"<limit (pause|pauses) to {to:time} [every]>|<no (pause|pauses) over {to:time} "
       "[should|iwant]>|nothing over {to:time}|<(pause|pauses) atmost {to:time} [set|should|limit|do] "
       "[every]>|shorten pauses but (no|not) under {to:time}",
       capPauses},
      {"(insert|put) {to:time} [more] {place}|<(newpause|pause) {to:time} {place} "
       "[insert|iwant|give]>|{place} [,] keep {to:time} [of] (newpause|pause)|(insert|iwant|create) "
       "(newpause|pause|pauses) {place}",
       insertPause},
  };
}
