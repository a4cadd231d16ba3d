// Requests about how it sounds: levels, switches and treatments.
#include <cmath>

#include "backend/assistant/language/controls.h"
#include "backend/assistant/language/requests.h"

namespace {

using Kind = Thing::Kind;

Way wayOf(const QString& word) {
  return word == u"raise" || word == u"quietish" || word == u"hardtohear" ? Way::Up : Way::Down;
}

Read moveLevel(const Fit& fit, const Context& context) {
  const Value* const amount = fit.has("amount") ? &fit["amount"] : nullptr;
  const Way way = fit.has("way")                 ? wayOf(fit.text("way"))
                  : amount && amount->number < 0 ? Way::Down
                                                 : Way::Up;
  return forEach(fit["things"].things, [&](const Thing& thing) -> Read {
    const bool isOfBreaths = context.meant(thing).kind == Kind::Breaths;
    if (isOfBreaths && way == Way::Down && (!amount || amount->text == u"little" || amount->text == u"lot"))
      return does(inPart({.tool = "set_breath_reduction",
                          .arguments = {{"level", amount && amount->text == u"little" ? "light"
                                                  : amount                            ? "strong"
                                                                                      : "medium"}}},
                         {}, "target"),
                  thing);
    if (fit.has("in") && thing.level != Level::Noise) return std::nullopt;
    Thing there = thing;
    if (fit.has("in")) there.part = Target();
    return moved(there, way, amount, context);
  });
}

/// "Bob is too loud"
Read complain(const Fit& fit, const Context& context) {
  const Thing thing = context.meant(fit.thing("thing"));
  const bool isPause = thing.kind == Kind::Pauses || thing.kind == Kind::Pause;
  const bool isFaint =
      thing.level == Level::Noise && wayOf(fit.text("way")) == Way::Up;  // That is no complaint.
  Read reading = isPause || isFaint ? std::nullopt : moved(thing, wayOf(fit.text("way")), nullptr, context);
  if (reading) reading->isComplaint = true;
  return reading;
}

Read setLevel(const Fit& fit, const Context& context) {
  const Value* const amount = fit.has("amount") ? &fit["amount"] : nullptr;
  return forEach(fit["things"].things, [&](const Thing& thing) {
    // "Bob off" may mean his words.
    return fit.has("off") && thing.level == Level::Speaker ? std::nullopt
                                                           : moved(thing, Way::To, amount, context);
  });
}

/// "Make everyone but Bob louder"
Read moveOthers(const Fit& fit, const Context& context) {
  Read reading = moved({.kind = Kind::Speakers}, wayOf(fit.text("way")),
                       fit.has("amount") ? &fit["amount"] : nullptr, context);
  if (!reading || reading->steps.isEmpty()) return reading;
  const Step step = reading->steps.takeFirst();
  for (const QString& name : context.recording.speakers)
    if (name != fit.text("who")) (reading->steps << step).last().speaker = name;
  return reading->steps.isEmpty() ? std::nullopt : reading;
}

Read setLoudness(const Fit& fit, const Context& context) {
  constexpr double kPodcast = -16;
  // "How loud is it? It has to be -16 LUFS" only wants to know.
  if ((context.recording.hasSelection && fit.has("it")) || context.it.level == Level::Master ||
      (context.isBegun && !fit.has("verb")))
    return std::nullopt;
  const double loudness = -std::abs(fit.number("loudness", kPodcast));  // "16 LUFS" are below 0, too.
  return does({.tool = "set_master_gain",
               .arguments = {{"target_lufs", loudness}},
               .remark = fit.has("loudness") ? QString() : QStringLiteral("I took -16 LUFS.")},
              {.kind = Kind::Level, .level = Level::Master});
}

Read switched(const QString& what, bool isOn) {
  static const std::map<QString, const char*> tools = {{"velmor", "set_velmor"},
                                                       {"spatial", "set_spatial"},
                                                       {"autolevel", "set_auto_level"},
                                                       {"wordcorrection", "set_word_volume_correction"},
                                                       {"repairplosives", "set_plosive_repair"}};
  if (what == u"breathreduction")
    return does({.tool = "set_breath_reduction", .arguments = {{"level", isOn ? "medium" : "off"}}},
                {.kind = Kind::Breaths});
  return does({.tool = tools.at(what), .arguments = {{"enabled", isOn}}});
}
Read doSwitch(const Fit& fit, const Context&) { return switched(fit.text("what"), fit.text("on") != u"off"); }

/// "Bob -3 dB": to that level, or by so much?
Read setOrMove(const Fit& fit, const Context& context) {
  const Thing thing = context.meant(fit.thing("controls"));
  if (fit["controls"].things.size() != 1 || thing.kind != Kind::Level) return std::nullopt;
  const double amount = (fit.has("minus") ? -1 : 1) * std::abs(fit.number("amount", 0));
  const Value value = {.number = fit.has("minus") ? amount : fit.number("amount", 0),
                       .text = QStringLiteral("dB")};
  Read reading = moved(thing, value.number < 0 ? Way::Down : Way::Up, &value, context);
  if (reading && !reading->steps.isEmpty()) reading->steps[0].mayBeGoal = true;
  return reading;
}

Read setSpread(const Fit& fit, const Context&) {
  return does(
      {.tool = "set_spatial",
       .arguments = {{"enabled", true}, {"spread", std::clamp(fit.number("spread", 100) / 100, 0.0, 1.0)}}});
}

Read reduceBreaths(const Fit& fit, const Context&) {
  Step step = {.tool = "set_breath_reduction"};
  const QString level = fit.text("level");
  if (fit.has("by"))
    step.arguments = {{"level", "custom"}, {"reduction_db", std::abs(fit.number("by", 0))}};
  else
    step.arguments = {{"level", level == u"heavy" ? QStringLiteral("strong")
                                : level.isEmpty() ? "medium"
                                                  : level}};
  return does(step, {.kind = Kind::Breaths});
}

std::function<Read(const Fit&, const Context&)> calls(const char* tool,
                                                      const Json& arguments = Json::object()) {
  return [=](const Fit&, const Context&) { return does({.tool = tool, .arguments = arguments}); };
}

Read evenOut(const Fit& fit, const Context& context) {
  if (!fit.has("part"))
    return does({.tool = "set_auto_level", .arguments = {{"enabled", true}}}, {.kind = Kind::Speakers});
  const Thing thing = context.meant(fit.thing("part"));
  const bool isOpen = thing.kind == Kind::Part && *thing.part == Target() && !context.recording.hasSelection;
  if (thing.kind != Kind::Part || thing.part->kind == Target::Kind::Everything || isOpen)
    return does({.tool = "set_auto_level", .arguments = {{"enabled", true}}}, {.kind = Kind::Speakers});
  return does({.tool = "correct_loudness", .places = {{"target", *thing.part}}}, thing);
}

Read evenSpeakers(const Fit& fit, const Context&) {
  for (const Thing& thing : fit["things"].things)
    if (thing.level != Level::Speaker && thing.kind != Kind::Speakers) return std::nullopt;
  return does({.tool = "set_auto_level", .arguments = {{"enabled", true}}}, {.kind = Kind::Speakers});
}

Read fixPlosives(const Fit& fit, const Context& context) {
  Thing thing = {.kind = Kind::Plosives};
  if (fit.has("part")) thing.part = context.meant(fit.thing("part")).part;
  return removed(thing, context);
}

}  // namespace

std::vector<RequestRule> soundRequests() {
#define SWITCHES "{what:velmor|spatial|autolevel|wordcorrection|repairplosives|breathreduction}"
  return {
      {"{things:controls} plus {amount}|give {things:controls} {amount}|<more {things:controls} {amount} "
       "[give|needs|insert|gain]>",
       moveLevel},
      {"<{way:raise|lower} {things:controls} [set|give|needs|should] [gain] [more] [{amount}] [{in:it}]>",
       moveLevel},
      {"[{amount}] {way:less} {things:controls}|{things:controls} [to] {amount} {way:less}", moveLevel},
      {"{way:raise|lower} {things:part} [little]|[set] {things:part} [little] {way:raise|lower}", moveLevel},
      {"{thing} [is] toomuch {way:loud|quietish|big}|{thing} is {way:hardtohear}", complain},
      {"<{things:controls} to {amount} [set] [gain]>|(raise|lower) {things:controls} to "
       "{amount}|<{things:controls} {amount:share} [set] [gain]>|set "
       "{things:controls} [gain] {amount}|{things:controls} : {amount}",
       setLevel},
      {"<mute {things:controls} [set|should]>|<{off} {things:controls}>", setLevel},
      {"{controls} [{minus}] {amount:decibels}|{controls} {minus} {amount:number}", setOrMove},
      {"<{way:raise|lower} [set] [{amount}] everyone>  except {who}|{way:raise|lower} everyone except {who} "
       "[{amount}]|set "
       "everyone except {who} [{amount}] {way:raise|lower} [{amount}]",
       moveOthers},
      {"<{loudness:lufs} [{verb:normalise|bring}] [everything|master|{it}] [gain] [raise|lower] [to]>|<~ "
       "{verb:wants} {loudness:lufs} [bring] [{it}]>|<lufsloud {verb:normalise|bring} "
       "[everything|master|{it}] [gain] [to]>|normalise [{it}|everything|master] [gain]",
       setLoudness},

      {"<" SWITCHES " {on:on|off} [set|should]>", doSwitch},
      {SWITCHES,  // "Turn off breath reduction and plosive repair"
       [](const Fit& fit, const Context& context) -> Read {
         const Json before = context.steps.isEmpty() ? Json() : context.steps.last().arguments;
         if (context.isFirst || !(before.contains("enabled") || before.contains("level")))
           return std::nullopt;
         const bool isOn =
             before.value("enabled", Json(true)) == true && before.value("level", QString()) != u"off";
         return switched(fit.text("what"), isOn);
       }},
      {"<{what:spatial} {spread:percent} [set] [on] [spread]>|<{what:spatial} [set] [on] full "
       "[spread|width]>",
       setSpread},
      {"<even (everyone|speakers|gain) [everyone|speakers] [same] [set]>|<same (gain|loud) "
       "(everyone|speakers) [normalise|bring|set]>|autolevel (everyone|speakers)",
       evenOut},
      {"[automatically] even {things:controls} [automatically]", evenSpeakers},
      {"even {part}|(even|fix) [uneven] (gain|word) [in|of] {part}", evenOut},
      {"<(fix|even) gain [every] word>|word [is] toomuch (quietish|loud) [and] others [is] [toomuch] "
       "(quietish|loud)",
       calls("set_word_volume_correction", {{"enabled", true}})},
      {"(fix|remove|lower|on) plosives [in {part}]|plosives on|plosives in {part} [plosives]", fixPlosives},
      {"goto breaths|<find breaths [is] [where] [{it}]>", calls("detect_breaths")},
      {"<breaths (lower|shorten) [set] [{level:light|medium|heavy}] "
       "[{by:decibels}]>|<(breaths|breathreduction) "
       "{level:light|medium|heavy|off} [set]>",
       reduceBreaths},
      {"<enhance (everyone|everything|gain|it) [set] [automatically]>|enhance|<velmor automatically "
       "[set|on]>",
       calls("apply_velmor_auto")},
      {"<separate music [everyone|gain|track] [separate]>", calls("separate_background_music")},
      {"<separate noise [everyone|gain|track|layer] [separate]>", calls("separate_background_noise")},
  };
#undef SWITCHES
}
