// What only makes sense behind another request.
#include "backend/assistant/language/controls.h"
#include "backend/assistant/language/requests.h"

namespace {

using Kind = Thing::Kind;

/// The last thing that was asked for, if it was one
const Step* lastStep(const Context& context) {
  return context.steps.isEmpty() ? nullptr : &context.steps.last();
}

/// The same for another speaker, part or thing
Read again(const Thing& thing, const Context& context) {
  const Step* const last = lastStep(context);
  if (last == nullptr) return std::nullopt;
  Step step = *last;
  const bool isSpeaker = thing.kind == Kind::Level && thing.level == Level::Speaker;
  if (step.level != Level::None && step.level != Level::Pause) {
    const Value by = {.number = step.change, .text = QStringLiteral("dB")};
    const bool isPlain = !step.remark.isEmpty() || thing.level == Level::Player;
    return moved(thing, step.change < 0 ? Way::Down : Way::Up, isPlain ? nullptr : &by, context);
  }
  if (isSpeaker) {  // It must have been for somebody.
    const Step before = step;
    if (step.speaker) step.speaker = thing.speaker;
    for (Step::Place& place : step.places)
      if (!place.target.speaker.isEmpty()) place.target.speaker = thing.speaker;
    return step == before ? std::nullopt : does(step, thing);
  }
  if (step.is("delete_speaker")) return std::nullopt;
  if (QLatin1StringView(step.tool).startsWith(QLatin1StringView("delete_"))) return removed(thing, context);
  const auto place = std::ranges::find_if(
      step.places, [](const Step::Place& one) { return std::string_view(one.argument) != "within"; });
  if (thing.kind != Kind::Part || place == step.places.end()) return std::nullopt;
  place->target = *thing.part;
  return does(step, thing);
}

/// "Turn Ann up by 2 dB and Bob by 3"
Read byAnother(const Fit& fit, const Context& context) {
  const Step* const last = lastStep(context);
  if (last == nullptr || last->level == Level::None || context.isFirst) return std::nullopt;
  return forEach(fit["things"].things, [&](const Thing& thing) {
    return moved(thing, last->change < 0 ? Way::Down : Way::Up, &fit["amount"], context);
  });
}

Read forMore(const Fit& fit, const Context& context) {
  return forEach(fit["things"].things, [&](const Thing& thing) { return again(thing, context); });
}

/// What was done last is taken back first.
Read instead(const Fit& fit, const Context& context) {
  const Thing& thing = fit.thing("thing");
  const bool isText =
      thing.kind == Kind::Part && thing.part->kind == Target::Kind::Words && !thing.part->isQuoted;
  if (!context.recording.last.hasChanged || isText) return std::nullopt;
  Read reading = again(fit.thing("thing"), context);
  if (reading) reading->takenBack = 1;
  return reading;
}

/// "A bit more", "2 dB more", "too much"
Read further(const Fit& fit, const Context& context) {
  const Step* const last = lastStep(context);
  if (last == nullptr || last->level == Level::None) return std::nullopt;
  Step step = *last;
  step.remark.clear();
  const double way = fit.has("minus") ? -1 : (step.change < 0 ? -1 : 1) * (fit.has("back") ? -1 : 1);
  const QString unit = fit["amount"].text;
  const bool isNamed = fit.has("amount") && unit != u"little" && unit != u"lot";
  const double by = isNamed                                ? std::abs(fit.number("amount", 0))
                    : fit.has("back") || unit == u"little" ? std::abs(step.change) / 2
                                                           : std::abs(step.change);
  if (by == 0) return std::nullopt;
  step.change = way * by;
  Read reading = does(step, context.recording.last.plan.about);
  reading->isComplaint = true;  // "Too much, half of that"
  return reading;
}

/// "Make them 0.3", "no, 3 dB": the value that was set, anew
Read corrected(const Fit& fit, const Context& context) {
  const Step* const last = lastStep(context);
  if (last == nullptr || !context.recording.last.hasChanged) return std::nullopt;
  Step step = *last;
  if (fit.has("amount") && step.level != Level::None) {
    const double amount = fit.number("amount", 0);
    step.change = amount < 0 || step.change > 0 ? amount : -amount;
    step.remark.clear();
    return Reading{.steps = {step}, .about = context.recording.last.plan.about, .takenBack = 1};
  }
  if (step.is("shorten_pauses") && fit["amount"].text == u"%") {
    step.arguments.erase("target_duration_ms");
    step.arguments["shorten_by_percent"] = fit.number("amount", 0);
    return Reading{.steps = {step}, .about = context.recording.last.plan.about, .takenBack = 1};
  }
  if (!fit.has("to")) return std::nullopt;
  if (!step.is("shorten_pauses") && !step.is("resize_pause") && !step.is("insert_pause")) return std::nullopt;
  const char* const argument = step.is("shorten_pauses") ? "target_duration_ms" : "duration_ms";
  step.level = Level::None;
  step.arguments.erase("shorten_by_percent");
  step.arguments[argument] = qint64(fit.number("to", 0));
  step.remark.clear();
  return Reading{.steps = {step}, .about = context.recording.last.plan.about, .takenBack = 1};
}

/// "With his voice, please", where only the text was changed
Read spokenToo(const Fit& fit, const Context& context) {
  const Step* const last = lastStep(context);
  if (last == nullptr || !last->is("replace_text") || !context.recording.last.hasChanged) return std::nullopt;
  Step step = *last;
  step.tool = "replace_with_voice";
  if (fit.has("who"))
    step.places = {{"within",
                    {.kind = Target::Kind::Words,
                     .text = step.arguments.value("target_text", QString()),
                     .isQuoted = true,
                     .speaker = fit.text("who"),
                     .isEvery = true}}};
  return Reading{.steps = {step}, .about = context.recording.last.plan.about, .takenBack = 1};
}

}  // namespace

std::vector<RequestRule> followUps() {
  return {
      {"[and] {things} too|(same|redo) (for|with|to|on) {things}|(and|also) {things}|do [same] (for|with|to) "
       "{things}",
       forMore, 2},
      {"{things:controls} by {amount}", byAnother, 1},
      {"(no|sorry|i meant|not that|not {who}) {thing}|only {thing}|{thing} instead", instead, 2},
      {"{minus} {amount}|plus {amount}", further, 2},
      {"{amount} more [overall]|{amount:extra}|(more|again|further)|more [{amount}]|even "
       "(more|raise|lower)|still toomuch (loud|quietish)",
       further, 2},
      {"{back:toomuch}|[{amount}] {back:less} [than it]|{back:half} of it|not so {back:much}|[{amount}] "
       "{back:back}",
       further, 2},
      {"set it {to:time} [instead]|(to|no|better|rather|only) {to:time}|(no|better|rather|only|i meant|set "
       "it|with) "
       "{amount} [instead]|{amount} "
       "instead|set (pause|pauses) to {to:time} instead",
       corrected, 2},
      {"voice|[in|with] {who} 's voice", spokenToo, 2},
  };
}
