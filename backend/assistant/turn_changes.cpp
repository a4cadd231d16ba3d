// Levels, and what a conversation has changed.
#include <algorithm>
#include <cmath>

#include "backend/assistant/language/agreement.h"
#include "backend/assistant/language/controls.h"
#include "backend/assistant/replies.h"
#include "backend/assistant/tool_names.h"
#include "backend/assistant/turn.h"

namespace {

// Null stands for a state without levels, so a caller has to check the type before it reads pieces
// from it.
Json musicLevels(const Json& state) {
  return state.value("separation", Json::object()).value("music_levels", Json());
}

/// What sets a level to what it is in this state. Null where the tool sets none
Json levelIn(const Json& state, std::string_view tool, const Json& speaker) {
  // A control without a key has no value that could be read back, so it counts as no control.
  // Music yields the whole map of pieces, since each has a level of its own.
  const auto control = std::ranges::find(controls(), tool, &Control::tool);
  if (control == controls().end() || !control->key) return {};
  if (control->level == Level::Music) return {{"levels", musicLevels(state)}};
  return {{control->argument, control->valueIn(state, speaker)}};
}

/// Sets what a call has changed as it was before. Without a tool where nobody knows how that was
Step settingBack(const Json& before, const Json& now, std::string_view tool, const Json& speaker) {
  // The ways are tried in order: the old level, then the old version, then the old name. The Step
  // without a tool that is left when none fits makes stepsBack refuse.
  const Json version = before.value("active_commit_id", Json()), level = levelIn(before, tool, speaker);
  const QString name = textOf(speaker, "display_name");
  Step back = {.tool = tool, .arguments = level};
  if (!speaker.empty()) back.speaker = textOf(speaker, "embedding_id");
  if (!level.is_null()) return back;
  // Another active version than before means that the call switched it, so switching back is
  // enough. A deleted composition falls through to the empty Step.
  if (version != now.value("active_commit_id", Json()) && tool != "delete_composition")
    return {.tool = "switch_composition", .arguments = {{"commit_id", version}}};
  if (tool == "rename_speaker")
    back.arguments = {{"new_speaker", name.startsWith(u"Speaker ") ? "unknown" : name}};
  for (const Json& each : listIn(before, "compositions"))
    if (tool == "rename_composition" && each.value("commit_id", Json()) == version)
      back.arguments = {{"name", textOf(each, "name")}};
  return back.arguments.is_null() ? Step() : back;
}

}  // namespace

// ---- Levels

Task<Turn::Call> Turn::withLevel(Call call) {
  const Control control = controlOf(call.level);
  const bool isPause = call.level == Level::Pause;
  // These go on with the bare change, before levels_ or the allowed range is looked at.
  if (call.level == Level::Part || (call.level == Level::Music && call.factor != 0)) {
    call.arguments["change_db"] = call.change;  // Each word, or piece, has its own.
    co_return call;
  }
  const QString level = QString::fromLatin1(control.called) + textOf(call.who, "embedding_id");
  std::optional<double> present;
  // What earlier calls of this request will set counts before the editor's state. Two calls that
  // each add 3 to -20 thus give -17 and then -14.
  if (const Json now = control.valueIn(co_await inquiry_.state(), call.who); levels_.contains(level))
    present = levels_[level];
  else if (isPause)
    present =
        co_await pauseBeside(inquiry_, call.found.value(0).second, call.found.value(0).first != "before");
  else if (now.is_number())
    present = std::round(now.get<double>() * control.scale * 1000) / 1000;
  // An empty optional is less than any number, so an unknown level passes here.
  if (present >= call.most) throw TurnEnded("The background noise isn't reduced, so I changed nothing.");
  double value = std::min(present.value_or(0) * call.factor + call.change, call.most);
  // The number lies on the wrong side of the present level for the way asked for. "Up, 10" at 20
  // gives (10 - 20) * 1 < 0, so 10 as the goal and 20 + 10 = 30 are both offered.
  const bool isOtherWay = present && (call.change - *present) * call.towards < 0;
  if (isOtherWay) value = *present + call.towards * std::abs(call.change);
  const QString told = present ? QStringLiteral("It is at %1 now. ").arg(control.text(*present)) : QString();
  if (isOtherWay || (call.mayBeGoal && present.value_or(0) != 0)) {
    const Answer answer = co_await inquiry_.ask(
        {told + "What do you want it to be?", {control.text(call.change), control.text(value)}});
    if (answer.option == 0) value = call.change;
  }
  if (isPause) value = std::clamp(std::round(value), control.lowest, control.highest);
  // A relative change needs a present level to start from. Apart from pauses, which were clamped
  // above, a value out of range is refused and not cut to fit.
  if ((!present && call.factor != 0) || value < control.lowest || value > control.highest)
    throw TurnEnded(QStringLiteral("That can be %1, so I changed nothing. %2Tell me what it should be.")
                        .arg(control.range(), told));
  // The key holds no place, so two pauses would share one entry. That is why they aren't kept.
  if (!isPause) levels_[level] = value;
  call.arguments[control.argument] = isPause ? Json(qint64(value)) : Json(value / control.scale);
  co_return call;
}

Task<Json> Turn::ofOnePiece(Json arguments, int side) {
  const Json levels = musicLevels(co_await inquiry_.state());
  if (!levels.is_object() || levels.empty()) co_return arguments;
  const auto piece = side < 0 ? levels.begin() : std::prev(levels.end());
  const Control& control = controlOf(Level::Music);
  // With change_db the piece's own level is the base: -12 and a change of 3 give -9. Otherwise the
  // base is 0, and gain_db is the level itself. The sum is clamped here, not refused.
  const double now = arguments.contains("change_db") ? piece.value().get<double>() : 0,
               level = now + numberOf(arguments, "change_db") + numberOf(arguments, "gain_db");
  co_return Json{{"levels", {{piece.key(), std::clamp(level, control.lowest, control.highest)}}}};
}

// ---- What was changed

QList<Step> Turn::stepsBack(int changes) {
  QList<Step> back;
  // "Undo the last two changes": one request may have made both.
  while (back.size() < changes && !done_.changes.isEmpty()) back << done_.changes.takeLast();
  // The changes are off done_ by now, so the same request made again reaches those before them.
  if (std::ranges::any_of(back, [](const Step& step) { return step.is(""); }))
    throw TurnEnded(
        "I can't take that back: tell me what it should be. To undo what was done before, ask again.");
  while (back.size() < changes) back << Step{.tool = "undo"};  // What was done by hand
  return back;
}

Task<> Turn::remember(Call call, Json before, Json result) {
  constexpr qsizetype kMostChanges = 50;
  if (leavesRecording(call.tool)) co_return;
  const Json level = levelIn(before, call.tool, call.who),
             edits = result.value("group_ids", Json::array());  // that wait
  Step alone;                                                   // where something else was done since
  if (!level.is_null() || !isStep(call.tool))
    alone = settingBack(before, co_await inquiry_.state(), call.tool, call.who);
  else if (!edits.empty())
    alone = {.tool = "reject_pending", .arguments = {{"edits", edits}}};
  // Steps that the editor counts go back by its own undo or redo. For others the only way is the
  // one that works alone.
  Step back = isStep(call.tool) ? Step{.tool = call.is("undo") ? "redo" : "undo"} : alone;
  back.of = alone.of = call.tool;
  back.whose = textOf(call.who, "display_name");
  if (!alone.is("")) back.alone = {alone};
  // Applying or discarding all that waits closes what came before: older changes are dropped, and
  // the next call begins a new Change.
  const bool isDecision = call.tool.ends_with("_pending") && !call.arguments.contains("group_id");
  QList<Change>& changes = way_ == Way::Back ? done_.undone : done_.changes;
  if (isDecision) changes.clear();
  if (isDecision || isNewChange_) changes << Change();
  isNewChange_ = isDecision;  // "Apply, then move ...": only the move is taken back.
  // The last call stands first, so a request is taken back in reverse order.
  changes.last().prepend(back);
  if (changes.size() > kMostChanges) changes.removeFirst();
  done_.hasChanged |= way_ != Way::Back;
  if (way_ == Way::Onward) done_.undone.clear();
  // Who undoes the applying of edits sees them go, too. What is heard changes where a discarding was undone.
  const auto waiting = [](const Json& state) { return numberOf(state, "pending_group_count"); };
  const auto length = [](const Json& state) { return state.value("duration_seconds", Json()); };
  // Undoing goes on while edits wait that didn't wait before, provided the length is the same as
  // before. A call that isn't done ends the loop, which could otherwise run forever.
  if (call.is("undo") && waiting(before) == 0 && length(co_await inquiry_.state()) == length(before))
    while (waiting(co_await inquiry_.state()) > 0)
      if ((co_await perform(call, false))->first != ToolOutcome::Done) break;
}
