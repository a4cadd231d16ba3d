// Levels, and what a conversation has changed.
#include <cmath>

#include "backend/assistant/language/controls.h"
#include "backend/assistant/replies.h"
#include "backend/assistant/tool_names.h"
#include "backend/assistant/turn.h"
#include "core/values/level_limits.h"

namespace {

/// Where the editor's state tells what a tool sets, other than levels: those stand in controls().
constexpr struct {
  const char* tool;
  const char* argument;
  const char* group;
  const char* key;
} kSettings[] = {{"set_spatial", "enabled", "audio", "spatial_enabled"},
                 {"set_plosive_repair", "enabled", "audio", "plosive_repair_enabled"},
                 {"set_breath_reduction", "level", "audio", "breath_reduction"},
                 {"set_word_volume_correction", "enabled", "audio", "word_volume_correction_enabled"},
                 {"set_velmor", "enabled", "audio", "velmor_enabled"},
                 {"set_background_music_level", "levels", "separation", "music_levels"}};

Json valueIn(const Json& state, const char* group, const char* key) {
  const Json* const found = group && key ? optionalObject(state, group) : nullptr;
  return found ? found->value(key, Json()) : Json();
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
  if (const auto next = levels_.constFind(call.level); next != levels_.constEnd()) co_return *next;
  const Control control = controlOf(step.level);
  Json present = valueIn(co_await inquiry_.state(), control.group, control.key);
  if (step.speaker) present = (co_await inquiry_.speakerCalled(*step.speaker)).value(control.key, Json());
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
  if (!isPause) call.level = name + call.speaker;
  const std::optional<double> present = co_await presentLevel(call, step);
  if (isRead) {
    const QString what = call.speaker.isEmpty() ? name.left(1).toUpper() + name.mid(1) : call.speaker;
    call.answer =
        !present  ? QStringLiteral("I can't read that level.")
        : isPause ? QStringLiteral("That pause takes %1.").arg(lengthText(*present))
                  : QStringLiteral("%1 is set to %2.").arg(escapedForMarkdown(what), control.text(*present));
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
            .arg(now, control.range(), call.speaker.isEmpty() ? name : call.speaker, nearest));
  }
  if (!isPause) levels_[call.level] = value;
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

// ---- What was changed

QList<Step> Turn::stepsBack(Plan& plan) {
  done_.undone.removeIf([](const Change& change) { return change.isEmpty(); });
  if (!plan.steps.isEmpty() && plan.steps.first().is("redo") && !done_.undone.isEmpty()) {
    plan.steps.removeFirst();
    isDoneAgain_ = true;
    return done_.undone.takeLast();
  }
  if (plan.takenBack == 0) return {};
  isTakingBack_ = true;
  done_.undone << Change();
  QList<Step> back;
  // "Undo the last two changes": one request may have made both.
  while (back.size() < plan.takenBack && !done_.changes.isEmpty()) {
    const Change change = done_.changes.takeLast();  // Who asks once more means the one before.
    if (std::ranges::any_of(change, [](const Step& step) { return step.is(""); }))
      throw TurnEnded(
          QStringLiteral("I can't take that back, so I changed nothing. Tell me what it should be. To undo "
                         "what was done before, ask once more."));
    back << change;
  }
  while (back.size() < plan.takenBack) back << Step{.tool = "undo"};  // What was done by hand
  return back;
}

Task<> Turn::undoWhatWasApplied(Json before) {
  const auto waiting = [](const Json& state) { return int(numberOf(state, "pending_group_count")); };
  Json now = co_await inquiry_.state();
  // What is heard changes where a discarding was undone.
  const bool wasApplied = waiting(before) == 0 &&
                          now.value("duration_seconds", Json()) == before.value("duration_seconds", Json());
  for (int left = wasApplied ? waiting(now) : 0; left > 0; left = std::min(left - 1, waiting(now))) {
    if (outcomeOf(co_await inquiry_.call(QStringLiteral("undo"), Json::object())) != ToolOutcome::Done)
      co_return;
    remember({.tool = "redo"});
    now = co_await inquiry_.state();
  }
}

Task<std::optional<Step>> Turn::putsBack(Call call) {
  const QString tool = QString::fromLatin1(call.tool);
  static const QStringList harmless = {"set_playback",
                                       "go_to_words",
                                       "open_export",
                                       "ask_for_feedback",
                                       "detect_breaths",
                                       "separate_background_music",
                                       "separate_background_noise"};
  if (isReadOnlyTool(tool) || harmless.contains(tool)) co_return std::nullopt;
  const Json state = co_await inquiry_.state();
  Step back = {.tool = call.is("apply_velmor_auto") ? "set_velmor" : call.tool};
  Json& before = back.arguments;
  if (call.is("set_speaker_gain")) {
    back.speaker = textOf(call.arguments, "speaker_id");
    before["gain_db"] = (co_await inquiry_.speakerCalled(*back.speaker)).value("gain_db", Json());
  } else if (call.is("rename_speaker")) {
    back.speaker = textOf(call.arguments, "old_speaker_name");
    const QString name = textOf(co_await inquiry_.speakerCalled(*back.speaker), "display_name");
    before["new_speaker"] = name.startsWith(u"Speaker ") ? QStringLiteral("unknown") : name;  // He had none.
  } else if (call.is("switch_composition") || call.is("create_composition") ||
             call.is("duplicate_composition")) {
    back.tool = "switch_composition";
    before["commit_id"] = state.value("active_commit_id", Json());
  } else if (call.is("rename_composition")) {
    const QString name = (co_await inquiry_.recording()).openComposition;
    before["name"] = name.isEmpty() ? Json() : Json(name);
  } else if (!isSetting(tool) && !call.is("delete_composition") && !call.is("set_player_volume") &&
             !call.is("set_playback_speed")) {
    back.tool = call.is("undo") ? "redo" : "undo";
    co_return back;
  } else {
    for (const auto& [setter, argument, group, key] : kSettings)
      if (back.is(setter)) before[argument] = valueIn(state, group, key);
    if (const Json levels = before.value("levels", Json()); levels.is_object() && !levels.empty()) {
      const Json& first = *levels.begin();  // A piece that is cut now gets it back, too.
      if (std::ranges::all_of(levels, [&](const Json& level) { return level == first; }))
        before = {{"gain_db", first}};
    }
    for (const Control& control : controls())
      if (back.is(control.tool) && control.group && control.level != Level::Music)
        before[control.argument] = valueIn(state, control.group, control.key);
  }
  const bool isKnown =
      std::ranges::none_of(before, [](const Json& value) { return value.is_null() || value == "custom"; });
  if (before.empty() || !isKnown) back.tool = "";  // Nobody knows how it was.
  const bool isSame = isKnown && !before.empty() && std::ranges::all_of(before.items(), [&](const auto& one) {
                        return call.arguments.value(one.key(), Json()) == one.value();
                      });
  if (isSame) co_return std::nullopt;  // It was so before.
  co_return back;
}

Json Turn::before(const Call& call) const {
  const QString speaker = textOf(call.arguments, "speaker_id");
  for (auto change = done_.changes.crbegin(); change != done_.changes.crend(); ++change)
    for (const Step& back : *change)
      if (back.is(call.tool) && back.speaker.value_or(QString()) == speaker && !isSilence(back.arguments))
        return back.arguments;
  return Json::object();
}

void Turn::remember(const Step& back) {
  constexpr qsizetype kMostChanges = 50;
  if (isTakingBack_) {
    done_.undone.last().prepend(back);
    return;
  }
  if (!done_.hasChanged || isBehindDecision_ || done_.changes.isEmpty()) done_.changes << Change();
  if (done_.changes.size() > kMostChanges) done_.changes.removeFirst();
  done_.hasChanged = true;
  if (!isDoneAgain_) done_.undone.clear();
  done_.changes.last().prepend(back);
}

void Turn::rememberSpeaker(const Json& result) {
  for (const char* const key : {"matches", "lines", "turns"})
    if (const Json* const spans = optionalArray(result, key); spans && !spans->empty()) {
      const QString speaker = textOf(spans->front(), "speaker");
      if (std::ranges::all_of(*spans, [&](const Json& span) { return textOf(span, "speaker") == speaker; }))
        done_.speaker = speaker;
    }
}
