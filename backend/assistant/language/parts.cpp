// What requests are about: parts of the recording, and the things that are in it.
#include "backend/assistant/language/grammar.h"

namespace {

using Kind = Target::Kind;
using Read = std::optional<Value>;

Read part(const Target& target) { return Value{.things = {{.kind = Thing::Kind::Part, .part = target}}}; }
Read thing(const Thing& thing) { return Value{.things = {thing}}; }

Target timeFrom(double start, double end) {
  return {.kind = Kind::Time, .startMs = qint64(start), .endMs = qint64(end)};
}
Target between(const Target& from, const Target& to, bool leavesEnds = false) {
  return {.kind = Kind::Between, .ends = {from, to}, .leavesEnds = leavesEnds};
}
/// The one directly before the other: what lies between them is behind it.
Target nextTo(Target part, const Target& other) {
  if (!part.near.isEmpty() || part.kind == Kind::Time) return part;
  part.near = {other};
  part.beside = -1;
  return part;
}
const Target kStart = timeFrom(0, 0), kEnd = timeFrom(double(Target::kToTheEnd), double(Target::kToTheEnd));

Target partIn(const Fit& fit, const char* slot) { return fit.thing(slot).part.value_or(Target()); }

/// "The first 10 seconds", "5 seconds at the end"
Read edge(const Fit& fit) {
  const double length = fit.number("length", fit.text("unit") == u"minute" ? 60'000
                                             : fit.has("unit")             ? 1000
                                                                           : 0);
  const double place = fit.has("nth") ? fit.number("nth", 0) : fit.text("edge") == u"start" ? 1 : -1;
  if (std::abs(place) != 1 || length <= 0) return std::nullopt;
  return part(place > 0 ? timeFrom(0, length) : timeFrom(-length, double(Target::kToTheEnd)));
}

/// "28 to 37 seconds": the first number has the unit of the other one.
Read fromTo(const Fit& fit) {
  const double to = fit.number("to", double(Target::kToTheEnd)),
               unit = fit.text("to").contains(u'm') ? 60'000 : 1000;
  const double from = fit.has("count") ? fit.number("count", 0) * unit : fit.number("from", 0);
  return from < to ? part(timeFrom(from, to)) : std::nullopt;
}

Read moment(const Fit& fit) { return part(timeFrom(fit.number("clock", 0), fit.number("clock", 0))); }

/// "The last two sentences", "Bob's first answer", "the question about the tip"
Read sentences(const Fit& fit) {
  Target target = {.kind = fit.has("answer") ? Kind::Turns : Kind::Sentences,
                   .text = fit.text("about"),
                   .isQuoted = fit["about"].isQuoted,
                   .isTopic = fit.has("about") && !fit["about"].isQuoted,
                   .isQuestion = fit.has("question"),
                   .speaker = fit.text("who"),
                   .occurrence = int(fit.number("nth", 0)),
                   .isEvery = fit.has("every"),
                   .count = fit.has("bit") ? 0 : int(fit.number("count", 1))};
  if (fit.has("in")) target.near = {partIn(fit, "in")};
  return part(target);
}

Read firstAndLast(const Fit& fit) {
  const auto nth = [&](const char* slot) {
    return Target{.kind = Kind::Sentences, .occurrence = int(fit.number(slot, 1))};
  };
  return Value{.things = {{.kind = Thing::Kind::Part, .part = nth("nth")},
                          {.kind = Thing::Kind::Part, .part = nth("other")}}};
}

Read beside(const Fit& fit) {
  const bool isTime = fit.has("length");
  return part({.kind = isTime ? Kind::Time : Kind::Sentences,
               .endMs = isTime ? qint64(fit.number("length", 0)) : Target::kToTheEnd,
               .near = {partIn(fit, "place")},
               .beside = fit.text("side") == u"before" ? -1 : 1});
}

/// "The word basically", "Bob's second “starter”", "every you know"
Read words(const Fit& fit) {
  Target target = {.kind = Kind::Words,
                   .text = fit.text("text"),
                   .isQuoted = fit["text"].isQuoted || fit.has("word"),
                   .speaker = fit.text("who"),
                   .occurrence = int(fit.number("nth", 0)),
                   .isEvery = fit.has("every")};
  // "The first loaf was a damn brick" is said once, and begins so.
  const bool areSome =
      target.isEvery && target.text.startsWith(QStringLiteral("other "));  // "Every other um"
  if (areSome || (fit.has("nth") && !target.isQuoted && target.text.count(u' ') > 2)) return std::nullopt;
  if (fit.has("in")) target.near = {partIn(fit, "in")};
  if (fit.has("side")) target.beside = fit.text("side") == u"before" ? -1 : 1;
  return part(target);
}

/// All that somebody says
Read turns(const Fit& fit) {
  Target turns = {.kind = Kind::Turns, .speaker = fit.text("who"), .isEvery = true};
  if (fit.has("in")) turns.near = {partIn(fit, "in")};
  return part(turns);
}

std::vector<PartRule> parts() {
  return {
      {"this|it", [](const Fit&) { return thing({}); }},
      {"thissentence", [](const Fit&) { return thing({.side = 1}); }},
      {"everything", [](const Fit&) { return part({.kind = Kind::Everything}); }},
      {"{nth} ({length:time}|{unit:minute|second})|{length:time} [in|of] {edge:start|end}", edge},
      {"[bit] [from] {from:clock} until {to:clock}|[bit] between {from:clock} and {to:clock}|second "
       "{count:number} until {to:seconds}|[bit] (from|between) {count:number} (until|and) {to:clock}|between "
       "{from:clock} and {to:clock}|(from|between) "
       "{count:number} (until|and) "
       "{to:clock}|[everything] after {from:clock}|[everything] from {from:clock} onwards|[everything] "
       "(until|before) "
       "{to:moment}|everything (until|before) {to:clock}",
       fromTo},
      {"at {clock} [in]|{clock:moment}", moment},

      {"[{who} ['s]] {nth} [{count:number}] ({question:question}|{answer:answer}|sentence|sentences) "
       "[(of|from|by) {who:who}] [in "
       "{in:part}]",
       sentences},
      {"[{who} ['s]] ({question:question}|{answer:answer}|{bit:bit}|sentence) (about|with|where|on|that "
       "[mention]|"
       "containing|in which|of) [({who:who}|somebody) [mention|talk] [about]] {about:topic} [in it]",
       sentences},
      {"where ({who}|somebody) (mention|talk) [about] {about:topic}|[{who} ['s]] {about:topic} "
       "({bit:bit}|sentence)|{who} ['s] "
       "({bit:bit}|sentence) {about:topic}",
       sentences, 1},
      {"[{who} ['s]] [{every:every}] {question:question}|{who} ['s] {answer:answer}", sentences, 1},
      {"{bit:ad} [for|about|from|with {about:said}]|{sponsor:name} {bit:ad}",
       [](const Fit& fit) {
         const QString about = fit.text(fit.has("sponsor") ? "sponsor" : "about");
         if (fit.has("sponsor") && about[0].isLower()) return Read();  // "Lift the ad"
         return part({.kind = Kind::Sentences,
                      .text = about.isEmpty() ? QStringLiteral("ad") : about,
                      .isTopic = true,
                      .count = 0});
       }},
      {"{nth} [{count:number}] word [(of|in) {in:part}]",
       [](const Fit& fit) {
         return part({.kind = Kind::Words,
                      .isQuoted = true,
                      .occurrence = int(fit.number("nth", 1)),
                      .count = int(fit.number("count", 1)),
                      .near = {fit.has("in") ? partIn(fit, "in") : Target{.kind = Kind::Everything}}});
       }},
      {"sentence {side:before|after} {place:part}|{length:time} {side:before|after} {place:part}", beside},
      {"(sentence|bit) (at {at:clock}|{at:moment})",
       [](const Fit& fit) {
         return part({.kind = Kind::Sentences, .near = {timeFrom(fit.number("at", 0), fit.number("at", 0))}});
       }},
      {"(everything|what|every|words) {who} (say|mention|talk) [in {in:part}]|[every] [of] {who} ['s] "
       "(bit|word|sentence|turns|speech|side)",
       turns},

      {"[bit|everything] from {from:part} until {to:part}",
       [](const Fit& fit) { return part(between(partIn(fit, "from"), partIn(fit, "to"))); }},
      {"[everything|bit|what is] between {from:part} and {to:part}",
       [](const Fit& fit) { return part(between(partIn(fit, "from"), partIn(fit, "to"), true)); }},
      {"(everything|others|every|what|what is|what follows) after {place:part}",
       [](const Fit& fit) { return part(between(partIn(fit, "place"), kEnd, true)); }},
      {"(everything|others|every|what|what is|what comes) before {place:part}",
       [](const Fit& fit) { return part(between(kStart, partIn(fit, "place"), true)); }},
      {"[everything] from {place:part} onwards",
       [](const Fit& fit) { return part(between(partIn(fit, "place"), kEnd)); }},
      {"everything until {place:part}",
       [](const Fit& fit) { return part(between(kStart, partIn(fit, "place"))); }},

      {"{every:every} ({who}|somebody) (say|mention) {text:said}|[{every:every}] [{who} ['s]] [{nth}] "
       "[{word:word|sentence|bit}] {text:said} [{every:every}] [{side:before|after} {in:part}]",
       words},
      {"[{nth}] [{word:word}] {text:said} in {in:part}", words, 1},
  };
}

/// "1:30": times that can't be lengths
std::vector<PartRule> moments() {
  return {{"{clock}", [](const Fit& fit) {
             return fit.text("clock").contains(u':') ? Read(fit["clock"]) : std::nullopt;
           }}};
}

std::vector<PartRule> kinds() {
  const auto is = [](Thing::Kind kind) { return [=](const Fit&) { return thing({.kind = kind}); }; };
  return {{"fillers", is(Thing::Kind::Fillers)},
          {"{hesitations}", [](const Fit& fit) { return Read(fit["hesitations"]); }},
          {"profanity", is(Thing::Kind::Profanity)},
          {"repeats", is(Thing::Kind::Repeats)},
          {"[big] pauses|every pause", is(Thing::Kind::Pauses)},
          {"breaths", is(Thing::Kind::Breaths)},
          {"plosives", is(Thing::Kind::Plosives)}};
}

/// "Ums and uhs": the words as they are said
std::vector<PartRule> hesitations() {
  return {{"{word:um|uh|ah|er|erm|hmm|you_know|i_mean} [(and|, and|,) {hesitations}]", [](const Fit& fit) {
             return thing({.kind = Thing::Kind::Fillers,
                           .words = QStringList(fit.text("word").replace(u'_', u' ')) +
                                    fit.thing("hesitations").words});
           }}};
}

/// Whose they are, and where
Read ofKind(const Fit& fit) {
  Thing thing = fit.thing("what");
  if (fit.has("who")) thing.speaker = fit.text("who");
  if (fit.has("in") && partIn(fit, "in").kind != Kind::Everything) thing.part = partIn(fit, "in");
  if (fit.has("over")) thing.over = fit.number("over", 0);
  return Value{.things = {thing}};
}

/// What a table of another kind reads
PartRule any(const char* kind) {
  return {'{' + std::string(kind) + '}', [=](const Fit& fit) { return Read(fit[kind]); }};
}

/// Things that are found all over the recording, or in one part of it
std::vector<PartRule> kindThings() {
  return {
      {"[every] [{who} ['s]] {what:kind} [over {over:time}] [(of|from|by) {who:who}|{who:who} (say|make)] "
       "[(in|of) "
       "{in:part}|{in:this}]",
       ofKind}};
}

Read edgeOf(const Fit& fit) {
  const QString side = fit.text("side");
  return thing({.kind = Thing::Kind::Edges, .side = side == u"start" ? -1 : side == u"end" ? 1 : 0});
}

/// All pauses, one of them, or the silence at the ends
std::vector<PartRule> pausing() {
  return {any("kindthing"),
          any("it"),
          {"[big] (pause|pauses) {side:before|after} {place:part}|[big] (pause|pauses) {side:between} "
           "{place:part} and {next:part}",
           [](const Fit& fit) {
             Target place = partIn(fit, "place");
             if (fit.has("next")) place = nextTo(place, partIn(fit, "next"));
             return thing(
                 {.kind = Thing::Kind::Pause, .part = place, .side = fit.text("side") == u"before" ? -1 : 1});
           }},
          {"edges|(pause|pauses) (in|of) {side:edges}|(pause|pauses) (in|of) "
           "{side:start|end}|{side:start|end} (pause|pauses)",
           edgeOf}};
}

std::vector<PartRule> edges() { return {{"{side:start|end}", edgeOf}}; }

std::vector<PartRule> controls() {
  const auto level = [](Level level) {
    return [=](const Fit& fit) {
      Thing thing = {.kind = Thing::Kind::Level, .speaker = fit.text("who"), .level = level};
      if (fit.has("in")) thing.part = partIn(fit, "in");
      return Value{.things = {thing}};
    };
  };
  return {{"{who} [['s] gain]|gain of {who}", level(Level::Speaker)},
          {"everyone ['s] [gain]|gain of (everyone|speakers)",
           [](const Fit&) { return thing({.kind = Thing::Kind::Speakers}); }},
          {"music [gain]", level(Level::Music)},
          {"noise [gain] [(in|under) {in:part}|{in:this}]", level(Level::Noise)},
          {"master|everything [gain]|gain of everything", level(Level::Master)},
          {"player [gain]", level(Level::Player)},
          {"[velmor] exciter", level(Level::Exciter)},
          {"[velmor] sublift", level(Level::Sublift)},
          {"[velmor] dravelor", level(Level::Dravelor)},
          {"levelling [gain|amount]", level(Level::WordLevelling)},
          any("it")};
}

std::vector<PartRule> things() {
  return {any("pausing"),
          any("control"),
          {"edits", [](const Fit&) { return thing({.kind = Thing::Kind::Edits}); }},
          {"version [named] {version}|{version} [version]|{version:original} [version]",
           [](const Fit& fit) {
             const bool isOriginal = fit.text("version") == u"original";
             return thing({.kind = Thing::Kind::Version,
                           .version = isOriginal ? QStringLiteral("Original") : fit.text("version")});
           }},
          any("part")};
}

/// Whether what is said of one thing could be meant for the next one, too: "the ums of Ann and Bob"
bool areApart(const QList<Thing>& things) {
  for (qsizetype i = 1; i < things.size(); ++i) {
    const Thing &before = things[i - 1], &next = things[i];
    const bool isBare = next.kind == Thing::Kind::Part || next.level == Level::Speaker;
    const bool isScoped = before.kind != Thing::Kind::Part && before.level != Level::Speaker &&
                          (before.part || !before.speaker.isEmpty());
    if (isBare && isScoped) return false;
  }
  return true;
}

/// One thing of this kind, or several
std::vector<PartRule> lists(const std::string& kind) {
  const auto joined = [](const Fit& fit) -> Read {
    const QList<Thing> things = fit["one"].things + fit["other"].things + fit["next"].things;
    return areApart(things) ? Read(Value{.things = things}) : std::nullopt;
  };
  const std::string first = "{one:" + kind + "}", next = "{next:" + kind + "}";
  return {{first, [](const Fit& fit) { return Read(fit["one"]); }},
          {first + " (and|, and) " + next + "|" + first + " , {other:" + kind + "} (and|, and) " + next,
           joined, 1},
          {"{nth} [sentence] and {other:nth} (sentence|one)", firstAndLast}};
}

/// Where something is put: at an end, or beside a part
std::vector<PartRule> places() {
  const auto at = [](int side) {
    return [=](const Fit& fit) {
      const Target part = fit.has("part") ? partIn(fit, "part") : Target{.kind = Kind::Everything};
      return thing({.kind = Thing::Kind::Part, .part = part, .side = side});
    };
  };
  return {{"[to|in] start|first", at(-1)},
          {"[to|in] end|last", at(1)},
          {"[to] before {part}", at(-1)},
          {"between {part} and {next:part}",
           [](const Fit& fit) {
             return thing({.kind = Thing::Kind::Part,
                           .part = nextTo(partIn(fit, "part"), partIn(fit, "next")),
                           .side = 1});
           }},
          {"[to] after {part}|at {part:moment}|at {part:clock}", [=](const Fit& fit) {
             if (fit.thing("part") != Thing()) return at(1)(fit);
             const double when = fit.number("part", 0);
             return thing({.kind = Thing::Kind::Part, .part = timeFrom(when, when), .side = 1});
           }}};
}

/// A number, and in what it counts
std::vector<PartRule> counted(std::initializer_list<std::pair<const char*, const char*>> units) {
  std::vector<PartRule> rules;
  for (const auto& [pattern, unit] : units)
    rules.push_back({pattern, [unit = QString::fromLatin1(unit)](const Fit& fit) {
                       const double sign = fit.has("minus") ? -1 : 1;
                       return Read(Value{.number = sign * fit.number("value", 0), .text = unit});
                     }});
  return rules;
}

}  // namespace

const PartTable* partTable(const QString& kind) {
  static const std::map<QString, PartTable> tables = [] {
    std::map<QString, PartTable> tables;
    tables.emplace("part", parts());
    tables.emplace("moment", moments());
    tables.emplace("kind", kinds());
    tables.emplace("hesitations", hesitations());
    tables.emplace("it", std::vector<PartRule>{{"this|it", [](const Fit&) { return thing({}); }}});
    tables.emplace("kindthing", kindThings());
    tables.emplace("pausing", pausing());
    tables.emplace("edge", edges());
    tables.emplace("control", controls());
    tables.emplace("thing", things());
    tables.emplace("kinds", lists("kindthing"));
    tables.emplace("controls", lists("control"));
    tables.emplace("things", lists("thing"));
    tables.emplace("place", places());
    tables.emplace("amount", counted({{"[about] {value:decibels}|{value:number} more decibels", "dB"},
                                      {"{value:percent}", "%"},
                                      {"half", "half"},
                                      {"[{minus}] {value:number}", ""},
                                      {"little", "little"},
                                      {"lot", "lot"}}));
    tables.emplace("extra", counted({{"{value:number} more decibels", "dB"}}));
    tables.emplace("share", counted({{"{value:percent}", "%"}, {"half", "half"}}));
    tables.emplace("length", counted({{"{value:time}", "ms"}, {"{value:percent}", "%"}, {"half", "half"}}));
    tables.emplace("seconds",
                   std::vector<PartRule>{{"{number}", [](const Fit& fit) {
                                            return Read(Value{.number = 1000 * fit.number("number", 0),
                                                              .text = QStringLiteral("ms")});
                                          }}});
    tables.emplace("speed", counted({{"{value:percent}", "%"}, {"{value:factor}", "x"}}));
    return tables;
  }();
  const auto table = tables.find(kind);
  return table == tables.end() ? nullptr : &table->second;
}
