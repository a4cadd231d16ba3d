// Levels, and what a conversation has changed.
#include <algorithm>
#include <cmath>
#include <map>

#include "backend/assistant/language/controls.h"
#include "backend/assistant/replies.h"
#include "backend/assistant/tool_names.h"
#include "backend/assistant/turn.h"

namespace {

Json valueIn(const Json& state, const char* group, const char* key) {
  const Json* const found = group ? optionalObject(state, group) : nullptr;
  return found ? found->value(key, Json()) : Json();
}

QString openName(const Json& state) {
  for (const Json& one : listIn(state, "compositions"))
    if (one.value("commit_id", Json()) == state.value("active_commit_id", Json())) return textOf(one, "name");
  return {};
}

/// What leads from one state of the editor's settings back to another. A step without a tool where nobody
/// knows how that was
Change settingsBack(const Json& before, const Json& now) {
  /// Where the state tells what a tool sets, other than levels: those stand in controls().
  static constexpr struct {
    const char *tool, *argument, *group, *key;
  } kSettings[] = {{"set_spatial", "enabled", "audio", "spatial_enabled"},
                   {"set_auto_level", "enabled", "audio", "auto_level_enabled"},
                   {"set_plosive_repair", "enabled", "audio", "plosive_repair_enabled"},
                   {"set_breath_reduction", "level", "audio", "breath_reduction"},
                   {"set_word_volume_correction", "enabled", "audio", "word_volume_correction_enabled"},
                   {"set_velmor", "enabled", "audio", "velmor_enabled"},
                   {"set_background_music_level", "levels", "separation", "music_levels"}};
  const Json version = before.value("active_commit_id", Json());
  if (version != now.value("active_commit_id", Json()))
    return {{.tool = "switch_composition", .arguments = {{"commit_id", version}}}};
  std::map<std::string_view, Json> changed;  ///< what each tool sets
  const auto compare = [&](const char* tool, const char* argument, const char* group, const char* key) {
    const Json was = valueIn(before, group, key);
    if (was != valueIn(now, group, key)) changed[tool][argument] = was;
  };
  for (const auto& [tool, argument, group, key] : kSettings) compare(tool, argument, group, key);
  for (const Control& control : controls())
    if (control.group && control.level != Level::Music)
      compare(control.tool, control.argument, control.group, control.key);
  Change back;
  for (const auto& [tool, arguments] : changed) back << Step{.tool = tool, .arguments = arguments};
  const QList<Json> all = listIn(now.value("audio", Json::object()), "speakers");
  for (const Json& was : listIn(before.value("audio", Json::object()), "speakers"))
    for (const Json& is : all) {
      const QString id = textOf(was, "embedding_id"), name = textOf(was, "display_name");
      if (textOf(is, "embedding_id") != id) continue;
      const Json gain = was.value("gain_db", Json());
      if (gain != is.value("gain_db", Json()))
        back << Step{.tool = "set_speaker_gain", .arguments = {{"gain_db", gain}}, .speaker = id};
      const QString old = name.startsWith(u"Speaker ") ? QStringLiteral("unknown") : name;  // He had none.
      if (name != textOf(is, "display_name"))
        back << Step{.tool = "rename_speaker", .arguments = {{"new_speaker", old}}, .speaker = id};
    }
  const QString name = openName(before);
  if (name != openName(now)) back << Step{.tool = "rename_composition", .arguments = {{"name", name}}};
  return back;
}

bool isKnown(const Step& step) {
  return step.tool != "" && std::ranges::none_of(step.arguments, [](const Json& value) {
           return value.is_null() || value == "custom";
         });
}

/// Whoever is unmuted twice isn't muted again.
bool isSilence(const Json& arguments) {
  const Json levels = arguments.value("levels", arguments);
  return std::ranges::any_of(levels, [](const Json& level) { return level == kLowestLevel; });
}

}  // namespace

// ---- Levels

Task<std::optional<double>> Turn::presentLevel(Call call, Step step) {
  if (step.level == Level::Pause) {
    const Call::Part part = call.parts.value(0);
    co_return co_await places_.pauseBeside(part.place, part.argument != u"before");
  }
  const Control control = controlOf(step.level);
  const Json present = step.level == Level::Speaker
                           ? call.speaker.value(control.key, Json())
                           : valueIn(co_await inquiry_.state(), control.group, control.key);
  if (!present.is_number()) co_return std::nullopt;
  co_return std::round(present.get<double>() * control.scale * 1000) / 1000;
}

Task<Turn::Call> Turn::withLevel(Call call, Step step) {
  const Control control = controlOf(step.level);
  const bool isPause = step.level == Level::Pause, isRead = isReadOnlyTool(QString::fromLatin1(call.tool));
  if (step.level == Level::Music && !isRead) {
    call.arguments["change_db"] = step.change;  // Each piece has its own.
    co_return call;
  }
  const QString name = QString::fromLatin1(control.called);
  const QString speaker = escapedForMarkdown(textOf(call.speaker, "display_name"));
  const QString level = name + textOf(call.speaker, "embedding_id");
  const std::optional<double> present =
      levels_.contains(level) ? std::optional(levels_[level]) : co_await presentLevel(call, step);
  if (isRead) {
    const QString what = speaker.isEmpty() ? name.left(1).toUpper() + name.mid(1) : speaker;
    call.answer = !present  ? QStringLiteral("I can't read that level.")
                  : isPause ? QStringLiteral("That pause takes %1.").arg(lengthText(*present))
                            : QStringLiteral("%1 is set to %2.").arg(what, control.text(*present));
    co_return call;
  }
  double value = present.value_or(0) * step.factor + step.change;
  const bool isOtherWay = present && (step.change - *present) * step.towards < 0;
  if (isOtherWay) value = *present + step.towards * std::abs(step.change);
  if (isOtherWay || (step.mayBeGoal && present.value_or(0) != 0)) {
    const Answer answer = co_await inquiry_.ask(
        {QStringLiteral("It is at %1 now. What do you want it to be?").arg(control.text(*present)),
         {control.text(step.change), control.text(value)}});
    if (answer.option == 0) value = step.change;
  }
  if (isPause) value = std::clamp(std::round(value), control.lowest, control.highest);
  if (!present || value < control.lowest || value > control.highest) {
    const QString now = present ? QStringLiteral("It is at %1 now").arg(control.text(*present))
                                : QStringLiteral("I can't read how it is set");
    const QString nearest = control.text(std::clamp(value, control.lowest, control.highest));
    throw TurnEnded(
        QStringLiteral("%1, and it can be %2. I changed nothing. Say, for instance, “set %3 to %4”.")
            .arg(now, control.range(), speaker.isEmpty() ? name : speaker, nearest));
  }
  if (!isPause) levels_[level] = value;
  call.arguments[control.argument] = isPause ? Json(qint64(value)) : Json(value / control.scale);
  co_return call;
}

Task<Json> Turn::ofOnePiece(Json arguments, int side) {
  const Json levels = valueIn(co_await inquiry_.state(), "separation", "music_levels");
  if (!levels.is_object() || levels.empty()) co_return arguments;
  const auto piece = side < 0 ? levels.begin() : std::prev(levels.end());
  const Control& control = controlOf(Level::Music);
  const double level = arguments.contains("change_db")
                           ? piece.value().get<double>() + numberOf(arguments, "change_db")
                           : numberOf(arguments, "gain_db");
  co_return Json{{"levels", {{piece.key(), std::clamp(level, control.lowest, control.highest)}}}};
}

Json Turn::unmuted(const Call& call) const {
  const QString speaker = textOf(call.speaker, "embedding_id");
  for (auto change = done_.changes.crbegin(); change != done_.changes.crend(); ++change)
    for (const Step& back : *change)
      if (back.is(call.tool) && back.speaker.value_or(QString()) == speaker && !isSilence(back.arguments))
        return back.arguments;
  return Json::object();
}

// ---- What was changed

QList<Step> Turn::stepsBack(int changes) {
  QList<Step> back;
  // "Undo the last two changes": one request may have made both.
  while (back.size() < changes && !done_.changes.isEmpty()) back << done_.changes.takeLast();
  if (!std::ranges::all_of(back, isKnown))
    throw TurnEnded(
        QStringLiteral("I can't take that back, so I changed nothing. Tell me what it should be. To undo "
                       "what was done before, ask once more."));
  while (back.size() < changes) back << Step{.tool = "undo"};  // What was done by hand
  return back;
}

Change Turn::corrected(const Plan& before) const {
  const Change again = done_.undone.value(done_.undone.size() - 1);
  if (std::ranges::none_of(again, [](const Step& step) { return step.is("redo"); })) return again;
  const auto hasPlaces = [](const Step& step) { return !step.places.isEmpty(); };
  return std::ranges::any_of(before.steps, hasPlaces) ? Change() : before.steps;  // They are others now.
}

Task<> Turn::remember(Call call, Json before) {
  constexpr qsizetype kMostChanges = 50;
  const QString tool = QString::fromLatin1(call.tool);
  if (leavesRecording(tool)) co_return;
  const auto waiting = [](const Json& state) { return int(numberOf(state, "pending_group_count")); };
  const auto length = [](const Json& state) { return state.value("duration_seconds", Json()); };
  const bool isUndone = call.is("undo"),
             isDecision = tool.endsWith(u"_pending") && !call.arguments.contains("group_id");
  const Json now = co_await inquiry_.state();
  Change back = {{.tool = isUndone ? "redo" : "undo"}};
  if (isSetting(tool)) back = settingsBack(before, now);
  if (back.isEmpty() || call.is("delete_composition")) back = {Step()};  // Nobody knows how it was.
  // Who undoes the applying of edits sees them go, too. What is heard changes where a discarding was undone.
  if (isUndone && waiting(before) == 0 && length(now) == length(before))
    while (waiting(co_await inquiry_.state()) > 0) {
      if (outcomeOf(co_await inquiry_.call(QStringLiteral("undo"), Json::object())) != ToolOutcome::Done)
        break;
      back << Step{.tool = "redo"};
    }
  QList<Change>& changes = way_ == Way::Back ? done_.undone : done_.changes;
  if (isDecision) changes.clear();
  if (isDecision || isNewChange_) changes << Change();
  isNewChange_ = isDecision;  // "Apply, then move ...": only the move is taken back.
  changes.last() = back + changes.last();
  if (changes.size() > kMostChanges) changes.removeFirst();
  if (way_ != Way::Back) done_.hasChanged = true;
  if (way_ == Way::Onward) done_.undone.clear();
}
