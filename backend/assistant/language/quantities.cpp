// Quantities as people say them.
#include "backend/assistant/language/grammar.h"

namespace {

using Read = std::optional<Value>;

struct Unit {
  const char* names;
  double worth;
};

/// So many of one of the units: "2.5 secs", "half a minute", "another decibel and a half"
PartRules counted(std::initializer_list<Unit> units) {
  PartRules rules;
  for (const Unit& unit : units)
    rules.push_back({"[{minus:minus|negative}] {count} [full|whole|good|solid|more|extra] {unit:" +
                         std::string(unit.names) + "} [{rest:fraction}]",
                     [worth = unit.worth](const Fit& fit) {
                       // The count defaults to 1 and the trailing fraction to 0, and both are
                       // added before the unit is applied: "a minute and a half" gives (1 + 0.5) *
                       // 60000 = 90000. The sign comes last, so "minus" covers the fraction too.
                       const double count = fit.number("count", 1) + fit.number("rest", 0);
                       return Read(Value{.number = (fit.has("minus") ? -1 : 1) * count * worth,
                                         .text = fit.text("unit")});
                     }});
  return rules;
}

/// What phrases are worth
PartRules valued(std::initializer_list<Unit> phrases) {
  PartRules rules;
  for (const Unit& phrase : phrases)
    rules.push_back({phrase.names, [value = phrase.worth](const Fit& fit) {
                       // A phrase without a number counts as 1 and so gives its own worth: "couple
                       // of" is 1 * 2. A worth of -1 turns "minus 16 LUFS" into 16 * -1 = -16.
                       return Read(Value{.number = fit.number("number", 1) * value});
                     }});
  return rules;
}

/// Numbers of several kinds, each with the name of its kind
PartRules kinds(std::initializer_list<std::pair<const char*, const char*>> kinds) {
  PartRules rules;
  for (const auto& [pattern, kind] : kinds)
    rules.push_back({pattern, [kind = QString::fromLatin1(kind)](const Fit& fit) {
                       const double sign = fit.has("minus") ? -1 : 1;
                       // The text becomes the kind and replaces the unit that was said, so readers
                       // tell "dB" from "%" by it. Patterns without a value, such as "little",
                       // give 0 and speak by their kind alone.
                       return Read(Value{.number = sign * fit.number("value", 0), .text = kind});
                     }});
  return rules;
}

// Spans are counted in milliseconds, which is why the "ms" row is worth 1.
constexpr double kSecond = 1000, kMinute = 60 * kSecond;

// Joins a long and a short span. The long one must have a unit that starts with "m" and be greater
// than the rest: "2 minutes 30" has 30 * 1000 = 30000 < 120000 and gives 150000, while "1 minute
// 90" has 90000 >= 60000 and gives nothing.
Read spanOf(const Fit& fit) {
  const double more = fit.number("short", kSecond * fit.number("seconds", 0));
  if (fit.has("span")) return fit["span"];
  const bool isCounted = more < fit.number("long", 0) && fit.text("long").startsWith(u'm');
  return isCounted ? Read(Value{.number = fit.number("long", 0) + more, .text = fit.text("long")})
                   : std::nullopt;
}

/// A moment of the recording: "1:30", "minute two", "10 seconds"
Read momentOf(const Fit& fit) {
  if (fit.has("at")) return fit["at"];
  // With a unit in front the number is multiplied here: "minute two" is 2 * 60000 = 120000. Any
  // unit but "minute" counts as seconds.
  const double unit = fit.text("unit") == u"minute" ? kMinute : kSecond;
  return Value{.number = fit.number("number", 0) * unit, .text = fit.text("unit")};
}

}  // namespace

// Later parts are built from earlier ones: "clock" from "time", "time" from "span", "span" from
// "count" and "fraction". A change to the number or text of one of them reaches those built on it.
PartTables quantityTables() {
  return {
      {"count", valued({{"{number}", 1}, {"a|an|another", 1}, {"quarter [of]", 0.25}, {"couple of", 2}})},
      {"fraction", valued({{"and half", 0.5}, {"and quarter", 0.25}, {"and three quarters", 0.75}})},
      {"span", counted({{"ms|msec|millisecond|milliseconds", 1},
                        {"s|sec|secs|second|seconds", kSecond},
                        {"m|min|mins|minute|minutes", kMinute},
                        {"h|hour|hours", 60 * kMinute}})},
      {"time",
       {PartRule{"{span}|{span:colon}|{long:span} [and] {short:time}|{long:span} {seconds:number}", spanOf}}},
      {"clock", {PartRule{"{at:time}|minute {at:colon}|{unit:minute|second} {number}", momentOf}}},
      {"decibels", counted({{"db|dbs|decibel|decibels", 1}})},
      {"percent", valued({{"{number} (percent|per cent)", 1},
                          {"(a|one) third", 100 / 3.0},
                          {"(a|one) quarter", 25},
                          {"(a|one) fifth", 20},
                          {"(a|one) tenth", 10}})},
      // European stations go by EBU R128.
      {"lufs", valued({{"minus {number} (lufs|lkfs|luffs|integrated) [integrated|overall]", -1},
                       {"{number} (lufs|lkfs|luffs|integrated) [integrated|overall]", 1},
                       {"[ebu] (r128|are 128)", -23}})},
      {"multiple", valued({{"{number} (x|times)", 1},
                           {"double|twice", 2},
                           {"three quarters", 0.75},
                           {"two thirds", 2 / 3.0}})},
      {"amount", kinds({{"[plus] {value:decibels}", "dB"},
                        {"{value:percent}", "%"},
                        {"{value:time}", "ms"},
                        {"{value:multiple}", "x"},
                        {"half", "half"},
                        {"[{minus}] {value:number}", ""},
                        {"little", "little"},
                        {"lot", "lot"}})},
      {"factor", valued({{"{number:multiple}", 1}, {"normal|regular|original|real", 1}})},
      {"pace",
       {PartRule{"{number}",
                 [](const Fit& fit) {  // "Play the old one" tells none.
                   // A bare 1 is no pace, but "1 x" still is a speed, by way of "factor" and
                   // "multiple".
                   return fit.number("number", 1) == 1 ? Read() : Read(fit["number"]);
                 }}}},
      {"speed", kinds({{"{value:percent}", "%"}, {"{value:factor}", "x"}, {"{value:pace}", "x"}})},
  };
}
