/*
 * Offers tools that find breaths, set one overall reduction for them, and treat the breaths within
 * a stretch of words. Where a tool has arguments, a parser turns the JSON into a small struct, or
 * throws BadArguments, before the handler runs as a coroutine on the action's context. Detecting,
 * treating and the custom level need a completed scan, so they await requireScan first, which
 * throws to end the action if it can't get one. Edits go through context.editing->breaths(), and
 * the answers are built from the breath state as it stands after them.
 */
#include <algorithm>
#include <array>
#include <cmath>

#include "app/state/editing/sound/breaths.h"
#include "app/state/editor_actions/action_families.h"
#include "app/state/editor_actions/span_target.h"
#include "app/state/editor_actions/tool_arguments.h"
#include "core/values/clock_text.h"
#include "core/values/json_or_empty.h"

namespace {

// One accepted value of the "action" argument, with its wording for the answers. The action string
// is also what treatBreath receives, so changing it changes more than a label.
struct Treatment {
  const char* action;
  const char* toDo;  ///< "There are no breaths to ..."
  const char* done;
};
// The error text for an unknown action lists the names in this order. The size must match the
// rows: an eleventh row would not compile, while a missing one would leave a last row of null
// pointers.
constexpr std::array<Treatment, 10> kTreatments = {{
    {"reduce", "turn down", "Turned down"},
    {"remove", "remove", "Removed"},
    {"restore", "restore", "Restored"},
    {"reduce_volume", "make quieter", "Made quieter"},
    {"increase_volume", "make louder", "Made louder"},
    {"reduce_length", "shorten", "Shortened"},
    {"increase_length", "lengthen", "Lengthened"},
    {"keep", "keep as recorded", "Kept"},
    {"unkeep", "stop keeping", "Stopped keeping"},
    {"reset", "reset", "Reset"},
}};

// Serves both to match the "level" argument and to write the level in answers, so the two
// spellings can't drift apart: Off is "off" in both.
QString levelName(BreathReductionLevel level) { return memberName(level).toLower(); }

// The counts cover the whole state, but the list stops at 40: with 55 breaths, breaths_found says
// 55 and breaths holds the first 40. The min also keeps first() from asking for more entries than
// there are.
Json breathSummary(const BreathState& state) {
  constexpr qsizetype kListed = 40;
  Json breaths = Json::array();
  for (const BreathOccurrence& breath : state.breaths.first(std::min(kListed, state.breaths.size())))
    breaths.push_back({{"time", clockText(1000 * breath.timelineStart)},
                       {"review", breath.review},
                       {"treatment", breath.treatment}});
  return {{"breaths_found", state.breaths.size()},
          {"likely", state.likelyBreathCount()},
          {"needs_review", state.reviewBreathCount()},
          {"treated", state.treatedBreathCount()},
          {"removed", state.removedBreaths.size()},
          {"reduction", levelName(state.breathPreset.level)},
          {"breaths", std::move(breaths)}};
}

/// Ends the action when the breaths can't be looked for.
Task<> requireScan(ActionContext context) {
  // A completed scan is reused. Otherwise one is run, and a result other than Applied leaves by
  // throwing ActionEnded, so callers have nothing to check after the await.
  const BreathState& state = context.state().sound.breaths;
  if (state.breathScanCompleted) co_return;
  const EditResult result = co_await context.editing->breaths().scanBreaths(context.scope);
  if (result == EditResult::Applied) {
    co_return co_await renewContext(context);
  }
  if (result == EditResult::Cancelled) throw ActionEnded{ActionOutcome::cancelled()};
  if (result == EditResult::Refused)
    throw ActionEnded{ActionOutcome::refused(
        QStringLiteral("The breath scan did not run: the editor is busy or another edit is in flight."))};
  throw ActionEnded{
      ActionOutcome::failed(state.breathError.value_or(QStringLiteral("The breath scan failed.")))};
}

// ---- "detect_breaths"

Task<ActionOutcome> detectBreaths(ActionContext context) {
  co_await requireScan(context);
  Json result = {{"success", true}};
  result.update(breathSummary(context.state().sound.breaths));
  co_return ActionOutcome::read(result);
}

// ---- "set_breath_reduction"

struct BreathReductionArgs {
  BreathReductionLevel level = BreathReductionLevel::Off;
  // Both numbers are optional on their own: one left out keeps the figure of the present preset.
  std::optional<double> reductionDb;
  std::optional<double> sensitivityPercent;
};

BreathReductionArgs parseBreathReduction(const Json& arguments) {
  using enum BreathReductionLevel;
  constexpr std::array kLevels = {Off, Light, Medium, Strong, Custom};
  const QString name = textOf(arguments, "level");
  const auto level = std::ranges::find(kLevels, name, levelName);
  if (level == kLevels.end())
    throw BadArguments{QStringLiteral("level must be off, light, medium, strong or custom.")};
  // Level light with reduction_db 10 is turned down here, because setBreathReduction passes on
  // nothing but the level for the fixed levels and the number would be lost.
  if (*level != Custom && (given(arguments, "reduction_db") || given(arguments, "sensitivity_percent")))
    throw BadArguments{QStringLiteral("reduction_db and sensitivity_percent go with level custom.")};
  // Braced initialisers are evaluated left to right, so a bad reduction_db is reported before a
  // bad sensitivity_percent.
  return {*level,
          givenNumber(arguments, "reduction_db", 0, 30, {QStringLiteral("reduction_db must be 0 to 30.")}),
          givenNumber(arguments, "sensitivity_percent", 0, 100,
                      {QStringLiteral("sensitivity_percent must be 0 to 100.")})};
}

Task<EditResult> setCustomReduction(ActionContext context, BreathReductionArgs args) {
  // Must come before the sensitivity is worked out, since the confidence limit is derived from the
  // breaths that were found.
  co_await requireScan(context);
  const BreathState& state = context.state().sound.breaths;
  const BreathPreset preset = state.breathPreset;
  // The argument is an amount of reduction but the preset holds a gain, so the sign flips:
  // reduction_db 12 becomes -12 dB. Likewise sensitivity_percent 75 goes on as 0.75.
  const double gainDb = args.reductionDb ? -*args.reductionDb : firstBreathGainDb(preset);
  const double minConfidence = args.sensitivityPercent
                                   ? breathMinConfidenceFor(state.breaths, *args.sensitivityPercent / 100)
                                   : preset.minConfidence;
  co_return co_await context.editing->breaths().setBreathCustom(context.scope, {gainDb}, minConfidence);
}

Task<ActionOutcome> setBreathReduction(ActionContext context, BreathReductionArgs args) {
  const bool isCustom = args.level == BreathReductionLevel::Custom;
  const EditResult result =
      isCustom ? co_await setCustomReduction(context, args)
               : co_await context.editing->breaths().setBreathReduction(context.scope, args.level);
  const BreathState& state = context.state().sound.breaths;
  if (result == EditResult::Failed)
    co_return ActionOutcome::failed(state.breathError.value_or(QStringLiteral("Breath reduction failed.")));

  // The count and the gain are read after the edit, so the text gives what the state now holds. A
  // gain of -12.4 dB is shown as 12.
  const int treated = state.treatedBreathCount();
  QString done = QStringLiteral("Breath reduction is off: every breath is back as recorded");
  if (isCustom)
    done = QStringLiteral("Custom breath reduction: %1 breaths turned down by %2 dB")
               .arg(treated)
               .arg(std::lround(-state.breathPreset.gainDb));
  else if (args.level != BreathReductionLevel::Off)
    done = QStringLiteral("Breath reduction set to %1: %2 breaths turned down")
               .arg(levelName(args.level))
               .arg(treated);
  Json payload = breathSummary(state);
  payload.erase("breaths");
  co_return editResultOutcome(
      result,
      {.description = done,
       .label = QStringLiteral("Breath reduction"),
       .nothingToDo = QStringLiteral("Breath reduction was already ") + levelName(args.level)},
      payload);
}

// ---- "treat_breaths"

struct TreatBreathsArgs {
  UnitSpan target;
  Treatment treatment;
};

TreatBreathsArgs parseTreatBreaths(const Json& arguments) {
  const UnitSpan target = requiredTarget(arguments);
  const QString action = textOf(arguments, "action");
  // Grows as the rows are tried, so when the loop ends without a match it holds all the names for
  // the error text.
  QStringList known;
  for (const Treatment& treatment : kTreatments) {
    known << QString::fromLatin1(treatment.action);
    if (action == known.last()) return {target, treatment};
  }
  throw BadArguments{QStringLiteral("action must be one of %1.").arg(known.join(QStringLiteral(", ")))};
}

/// From the end backwards: a breath that changes its length moves those behind it.
QList<BreathOccurrence> breathsToTreat(const BreathState& state, UnitRange units, const QString& action) {
  const bool isRestore = action == u"restore";
  // These two pass over breaths that are not likely ones; the other treatments take those too.
  const bool isOnlyLikely = action == u"reduce" || action == u"remove";
  QList<BreathOccurrence> found;
  // The range is half open: units 10 to 15 take in stateIndex 10 through 14.
  const auto add = [&](const QList<BreathOccurrence>& breaths, auto isWanted) {
    for (const BreathOccurrence& breath : breaths)
      if (breath.stateIndex >= units.first && breath.stateIndex < units.end && isWanted(breath))
        found.append(breath);
  };
  add(state.breaths, [&](const BreathOccurrence& breath) {
    // Restoring skips the check on the present treatment, which for the other actions leaves out
    // breaths that already have it.
    if (isRestore) return breath.allows(action);
    return (!isOnlyLikely || breath.isLikely()) && breath.treatment != action && breath.allows(action);
  });
  // Removed breaths are kept in a list of their own, so restoring has to search there as well.
  if (isRestore) add(state.removedBreaths, [](const BreathOccurrence&) { return true; });
  // Index first, then start time, both falling: (12, 4.0), (15, 7.1) and (12, 4.6) are treated as
  // 15, then 12 at 4.6, then 12 at 4.0.
  std::ranges::sort(found, std::greater(), [](const BreathOccurrence& breath) {
    return std::pair(breath.stateIndex, breath.timelineStart);
  });
  return found;
}

/// Earlier treatments have changed the records.
std::optional<BreathOccurrence> currentOf(const BreathState& state, const BreathOccurrence& breath) {
  // Looks in both lists, because a target for restoring may come from either. The event id
  // identifies a breath, or the state index if it has no id, and the start must agree to within
  // 1e-6. That start still fits after earlier edits because the breaths are treated from the end
  // backwards.
  for (const auto* breaths : {&state.breaths, &state.removedBreaths}) {
    for (const BreathOccurrence& now : *breaths) {
      const bool isSame =
          breath.eventId.isEmpty() ? now.stateIndex == breath.stateIndex : now.eventId == breath.eventId;
      if (isSame && std::abs(now.timelineStart - breath.timelineStart) < 1e-6) return now;
    }
  }
  return std::nullopt;
}

Task<ActionOutcome> treatInTurn(ActionContext context, TreatBreathsArgs args) {
  const ResolvedSpan span = co_await resolveUnitSpan(context, args.target);
  const BreathState& state = context.state().sound.breaths;
  const auto action = QString::fromLatin1(args.treatment.action);
  // A copy taken before the first edit, whereas state is a reference that currentOf searches anew
  // for each target.
  const QList<BreathOccurrence> targets = breathsToTreat(state, span.units, action);
  if (targets.isEmpty())
    co_return ActionOutcome::nothingToDo(action == u"restore"
                                             ? QStringLiteral("No breath in those words has been changed.")
                                             : QStringLiteral("There are no breaths to %1 in those words.")
                                                   .arg(QLatin1String(args.treatment.toDo)));
  int treated = 0;
  int notTreated = 0;
  for (const BreathOccurrence& target : targets) {
    // Stopping here keeps what is done. With five targets and a cancel after two were applied, the
    // answer is a commit with treated 2 and not_treated 0; targets not reached count in neither.
    if (context.isCancelRequested()) break;
    const auto now = currentOf(state, target);
    // A breath that can no longer be found is not sent to treatBreath and counts as not treated.
    const bool isDone = now && co_await context.editing->breaths().treatBreath(context.scope, *now, action) ==
                                   EditResult::Applied;
    ++(isDone ? treated : notTreated);
  }
  const Json result = {
      {"treated", treated}, {"not_treated", notTreated}, {"action", action}, {"text", span.text}};
  // One treated breath is enough for a commit, even if others failed or a cancel came in between.
  // The texts go in with a single arg() call, so a "%2" within the quoted words is left as it is.
  if (treated > 0)
    co_return ActionOutcome::committed(
        QStringLiteral("%1 %2 breath%3 in \"%4\"%5")
            .arg(QLatin1String(args.treatment.done), QString::number(treated),
                 treated == 1 ? QString() : QStringLiteral("s"), span.text,
                 action == u"keep" ? QStringLiteral(" as recorded") : QString()),
        result);
  if (context.isCancelRequested()) co_return ActionOutcome::cancelled(result);
  co_return ActionOutcome::failed(
      state.breathError.value_or(QStringLiteral("The breaths in those words could not be changed.")), result);
}

Task<ActionOutcome> treatBreaths(ActionContext context, TreatBreathsArgs args) {
  context.engine();
  // Done before the turn is opened, so a scan that fails ends the action without starting one.
  co_await requireScan(context);
  // The lambda is no coroutine itself. It passes both values to treatInTurn, which takes them by
  // value and so keeps its own copies across its awaits.
  co_return co_await inOneTurn(context, [=](ActionContext turn) { return treatInTurn(turn, args); });
}

}  // namespace

EditorActionRows breathActions() {
  constexpr EditorActionSpec kTreatment{.commitPolicy = CommitPolicy::baked};
  return {tool("detect_breaths", {}, "effects", detectBreaths),
          tool("set_breath_reduction", kTreatment, "effects", parseBreathReduction, setBreathReduction),
          tool("treat_breaths", kTreatment, "effects", parseTreatBreaths, treatBreaths)};
}
