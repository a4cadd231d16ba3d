// Levels, and what a conversation has changed.
#include <cmath>

#include "backend/assistant/language/controls.h"
#include "backend/assistant/language/words.h"
#include "backend/assistant/replies.h"
#include "backend/assistant/tool_names.h"
#include "backend/assistant/turn.h"

namespace {

Json valueIn(const Json& state, const char* group, const char* key) {
  const Json* const found = group && key ? optionalObject(state, group) : nullptr;
  return found ? found->value(key, Json()) : Json();
}

/// Where the editor's state tells what a tool sets
struct Known {
  const char* tool;
  const char* argument;
  const char* group;
  const char* key;
};
constexpr Known kKnown[] = {
    {"set_spatial", "enabled", "audio", "spatial_enabled"},
    {"set_plosive_repair", "enabled", "audio", "plosive_repair_enabled"},
    {"set_breath_reduction", "level", "audio", "breath_reduction"},
    {"set_word_volume_correction", "enabled", "audio", "word_volume_correction_enabled"},
    {"set_velmor", "enabled", "audio", "velmor_enabled"},
    {"set_velmor", "exciter", "audio", "exciter_amount"},
    {"set_velmor", "sublift", "audio", "sublift_amount"},
    {"set_velmor", "dravelor", "audio", "dravelor_amount"},
    {"set_background_music_level", "levels", "separation", "music_levels"},
    {"set_background_noise_level", "gain_db", "separation", "background_noise_gain_db"},
    {"set_master_gain", "gain_db", "audio", "master_gain_db"},
    {"set_player_volume", "level_percent", "player", "volume_percent"},
    {"set_playback_speed", "speed", "player", "speed"}};

}  // namespace

QList<Turn::Call> Turn::asOneOfMany(QList<Call> calls) {
  for (Call& call : calls) call.isOneOfMany = calls.size() > 1;
  return calls;
}

// ---- Levels

Task<std::optional<double>> Turn::presentLevel(Call call, Step step) {
  const Control control = controlOf(step.level);
  if (step.level == Level::Pause) {
    if (call.parts.isEmpty()) co_return std::nullopt;
    const Call::Part& part = call.parts.first();
    co_return co_await places_.pauseBeside(part.place, part.argument != u"before");
  }
  if (const auto next = levels_.constFind(call.level); next != levels_.constEnd()) co_return *next;
  Json present = valueIn(co_await inquiry_.state(), control.group, control.key);
  if (step.level == Level::Speaker)
    present = (co_await inquiry_.speakerCalled(step.speaker.value_or(QString()))).value(control.key, Json());
  if (!present.is_number()) co_return std::nullopt;
  co_return std::round(present.get<double>() * control.scale * 1000) / 1000;
}

Task<Turn::Call> Turn::withLevel(Call call, Step step) {
  const Control control = controlOf(step.level);
  const bool isPause = step.level == Level::Pause;
  if (step.level == Level::Music && step.factor == 1 && !isReadOnlyTool(QString::fromLatin1(call.tool))) {
    call.arguments["change_db"] = step.change;  // Each piece has its own.
    co_return call;
  }
  if (!isPause)
    call.level = QStringLiteral("%1 %2 %3")
                     .arg(QLatin1String(call.tool), QLatin1String(control.argument), call.speaker);
  const std::optional<double> present = co_await presentLevel(call, step);
  if (isReadOnlyTool(QString::fromLatin1(call.tool))) {
    QString name = step.level == Level::Speaker ? call.speaker : QString::fromLatin1(control.called);
    name.front() = name.front().toUpper();
    call.answer = !present ? QStringLiteral("I can't read that level.")
                  : isPause
                      ? QStringLiteral("That pause takes %1.").arg(lengthText(*present))
                      : QStringLiteral("%1 is at %2.").arg(escapedForMarkdown(name), control.text(*present));
    co_return call;
  }
  double value = present.value_or(0) * step.factor + step.change;
  if (step.mayBeGoal && present.value_or(0) != 0) {
    const Answer answer = co_await inquiry_.ask(
        {QStringLiteral("It is at %1 now. What do you want it to be?").arg(control.text(*present)),
         {control.text(step.change), control.text(value)}});
    if (answer.option == 0) value = step.change;
  }
  if (isPause) value = std::clamp(std::round(value), control.lowest, control.highest);
  for (bool isKnown = present.has_value(); !isKnown || value < control.lowest || value > control.highest;) {
    const QString prompt = present
                               ? QStringLiteral("It is at %1 now, and can be %2. To how much?")
                                     .arg(control.text(*present), control.range())
                               : QStringLiteral("I can't read its present level. To how much? It can be %1.")
                                     .arg(control.range());
    const Words words = wordsOf((co_await inquiry_.ask({prompt, {}, true})).text);
    const bool isMinus = !words.isEmpty() && words[0].is("minus");
    const auto number = numberAt(words, isMinus);
    if (!number) throw TurnEnded(QStringLiteral("That is no level, so I changed nothing."));
    value = isMinus ? -number->value : number->value;
    isKnown = true;
  }
  if (!isPause) levels_[call.level] = value;
  call.arguments[control.argument] = isPause ? Json(qint64(value)) : Json(value / control.scale);
  co_return call;
}

// ---- What was changed

QList<Step> Turn::stepsBack(Plan& plan) {
  QList<Step>& steps = plan.steps;
  if (!steps.isEmpty() && steps.first().is("redo") && !done_.undone.isEmpty()) {
    steps.removeFirst();
    return std::exchange(done_.undone, {});
  }
  if (plan.takenBack == 0) return {};
  isTakingBack_ = true;
  done_.undone.clear();
  QList<Step> back;
  qsizetype left = plan.takenBack;
  while (left > 0 && !done_.changes.isEmpty()) {
    const Change change = done_.changes.takeLast();  // Who asks once more means the one before.
    if (change.isForGood)
      throw TurnEnded(QStringLiteral(
          "I can't take that back, so I changed nothing. Tell me what it should be. To undo what "
          "was done before, ask once more."));
    back << change.before;
    left -= change.before.size();  // "Undo the last two changes": one request may have made both.
  }
  for (; left > 0; --left) back << Step{.tool = "undo"};  // What was done by hand
  return back;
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
  const Json open = state.value("active_commit_id", Json());
  Step back;
  if (call.is("set_speaker_gain") || call.is("rename_speaker")) {
    const char* const who = call.is("set_speaker_gain") ? "speaker_id" : "old_speaker_name";
    for (const Json& speaker : co_await inquiry_.speakers())
      if (speaker.value("embedding_id", Json()) == call.arguments.value(who, Json()))
        back = {.tool = call.tool,
                .arguments = {{who, speaker["embedding_id"]},
                              call.is("set_speaker_gain")
                                  ? Json{"gain_db", speaker.value("gain_db", Json())}
                                  : Json{"new_speaker", speaker.value("display_name", Json())}}};
  } else if (call.is("switch_composition") || call.is("create_composition") ||
             call.is("duplicate_composition")) {
    back = {.tool = "switch_composition", .arguments = {{"commit_id", open}}};
  } else if (call.is("rename_composition")) {
    for (const Json& one : state.value("compositions", Json::array()))
      if (one.value("commit_id", Json()) == open)
        back = {.tool = call.tool, .arguments = {{"name", one.value("name", Json())}}};
  } else if (!isSetting(tool) && !call.is("delete_composition") && !call.is("set_player_volume") &&
             !call.is("set_playback_speed")) {
    back.tool = call.is("undo") ? "redo" : "undo";
  }
  for (const Known& known : kKnown)
    if (call.is(known.tool) ||
        (call.is("apply_velmor_auto") && std::string_view(known.tool) == "set_velmor")) {
      back.tool = known.tool;
      back.arguments[known.argument] = valueIn(state, known.group, known.key);
    }
  for (const Json& value : back.arguments)
    if (value.is_null() || value == "custom") back.tool = "";  // Nobody knows how much that was.
  co_return back;
}

void Turn::remember(const Step& back) {
  constexpr qsizetype kMostChanges = 50;
  if (isTakingBack_) {
    done_.undone.prepend(back);
    return;
  }
  if (!done_.hasChanged) done_.changes << Change();
  if (done_.changes.size() > kMostChanges) done_.changes.removeFirst();
  done_.hasChanged = true;
  done_.undone.clear();
  done_.changes.last().before.prepend(back);
  done_.changes.last().isForGood |= back.is("");
}

void Turn::rememberSpeaker(const Json& result) {
  for (const char* const key : {"matches", "lines", "turns"})
    if (const Json* const spans = optionalArray(result, key); spans && !spans->empty()) {
      const QString speaker = textOf(spans->front(), "speaker");
      if (std::ranges::all_of(*spans, [&](const Json& span) { return textOf(span, "speaker") == speaker; }))
        done_.speaker = speaker;
    }
}
