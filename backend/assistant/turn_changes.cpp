#include "backend/assistant/language/conversation/taking_back.h"
#include "backend/assistant/language/requests/controls.h"
#include "backend/assistant/replies.h"
#include "backend/assistant/tool_names.h"
#include "backend/assistant/turn.h"

void Turn::rememberPlan(const Plan& plan) {
  done_.request = plan.request;
  done_.steps = plan.steps;
  done_.subject = plan.subject;
  done_.undone.clear();
}

Understanding Turn::withRemembered(Plan plan) {
  const auto isTool = [](const char* tool) {
    return [=](const Step& step) { return std::string_view(step.tool) == tool && !step.takesBack; };
  };
  const LastTurn& last = request_.last;
  const qsizetype redone = std::ranges::count_if(plan.steps, isTool("redo"));
  if (redone == 1 && plan.steps.size() == 1 && !last.undone.isEmpty()) return Plan{last.undone, last.subject};
  const auto end = std::ranges::find_if_not(plan.steps, isTool("undo"));
  const qsizetype undone = end - plan.steps.begin();
  if (undone == 0) return plan;
  const Understanding back = takenBack(last, undone == 1 ? 0 : undone);
  if (const Plan* const steps = std::get_if<Plan>(&back)) {
    plan.steps = steps->steps + plan.steps.mid(undone);
    return plan;
  }
  done_.changes.removeLast();  // Who asks once more means the one before.
  return back;
}

Task<std::optional<Step>> Turn::putsBack(const Call& call) {
  const bool isOfPlayer = call.tool == u"set_player_volume" || call.tool == u"set_playback_speed";
  if (call.tool == u"rename_composition" && editor_.offers(QStringLiteral("list_compositions"))) {
    const Json found = co_await read(QStringLiteral("list_compositions"));
    const Json* const compositions = optionalArray(found, "compositions");
    for (qsizetype i = 0; compositions && i < qsizetype(compositions->size()); ++i)
      if (const Json& one = (*compositions)[size_t(i)];
          one.value("commit_id", Json()) == found.value("active_commit_id", Json()))
        co_return Step{.tool = "rename_composition",
                       .arguments = {{"name", one.value("name", Json())}},
                       .takesBack = true};
  }
  if ((!isSetting(call.tool) && !isOfPlayer) || !editor_.offers(QStringLiteral("get_editor_state")))
    co_return std::nullopt;
  const Json arguments = call.arguments;
  const QString tool = call.tool;
  const Json state = co_await read(QStringLiteral("get_editor_state"));
  const auto in = [&](const char* part, const char* key) {
    const Json* const found = optionalObject(state, part);
    return found ? found->value(key, Json()) : Json();
  };
  const auto back = [](const char* name, const Json& before) {
    const bool isKnown = std::ranges::none_of(before, [](const Json& value) { return value.is_null(); });
    return isKnown ? std::optional(Step{.tool = name, .arguments = before, .takesBack = true}) : std::nullopt;
  };
  if (tool == u"set_speaker_gain" || tool == u"rename_speaker") {
    const bool isGain = tool == u"set_speaker_gain";
    const QString id = textOf(arguments, isGain ? "speaker_id" : "old_speaker_name");
    for (const Json& speaker : in("audio", "speakers")) {
      if (textOf(speaker, "embedding_id") != id) continue;
      co_return isGain
          ? back("set_speaker_gain", {{"speaker_id", id}, {"gain_db", speaker.value("gain_db", Json())}})
          : back("rename_speaker",
                 {{"old_speaker_name", id}, {"new_speaker", speaker.value("display_name", Json())}});
    }
    co_return std::nullopt;
  }
  if (tool == u"set_velmor" || tool == u"apply_velmor_auto")
    co_return back("set_velmor", {{"enabled", in("audio", "velmor_enabled")},
                                  {"exciter", in("audio", "exciter_amount")},
                                  {"sublift", in("audio", "sublift_amount")},
                                  {"dravelor", in("audio", "dravelor_amount")}});
  struct Known {
    const char* tool;
    const char* argument;
    const char* part;
    const char* key;
  };
  static constexpr Known kSwitches[] = {
      {"set_spatial", "enabled", "audio", "spatial_enabled"},
      {"set_plosive_repair", "enabled", "audio", "plosive_repair_enabled"},
      {"set_breath_reduction", "level", "audio", "breath_reduction"},
      {"set_word_volume_correction", "enabled", "audio", "word_volume_correction_enabled"}};
  for (const Control& control : controls())
    if (control.group != nullptr && tool == QLatin1String(control.tool))
      co_return back(control.tool, {{control.argument, in(control.group, control.key)}});
  for (const Known& known : kSwitches)
    if (tool == QLatin1String(known.tool)) {
      const Json before = in(known.part, known.key);
      if (before == "custom") co_return std::nullopt;  // Nobody knows how much that was.
      co_return back(known.tool, {{known.argument, before}});
    }
  co_return std::nullopt;
}

/// "Who talks about the microphone?", "take him out"
void Turn::rememberAnswer(const ToolResult& result) {
  const Json* const matches = optionalArray(result.result, "matches");
  if (matches == nullptr || matches->empty() || !done_.subject.speaker.isEmpty()) return;
  const QString speaker = textOf(matches->front(), "speaker");
  if (std::ranges::all_of(*matches, [&](const Json& match) { return textOf(match, "speaker") == speaker; }))
    done_.subject.speaker = speaker;
}

void Turn::rememberChange(const Call& call, const ToolResult& result, const std::optional<Step>& before) {
  QList<Change>& changes = done_.changes;
  const bool isUndo = call.tool == u"undo";
  if (isUndo || call.takesBack) {
    if (isUndo) done_.undone << Step{.tool = "redo"};
    if (before) done_.undone << *before;
    if (changes.isEmpty()) return;
    Change& last = changes.last();
    if (isUndo) --last.edits;
    if (!isUndo && !last.before.isEmpty()) last.before.removeFirst();
    if (last.edits <= 0 && last.before.isEmpty()) changes.removeLast();
    return;
  }
  static const QStringList settling = {"accept_pending", "reject_pending"};
  if (settling.contains(call.tool)) changes.clear();
  const bool isEdit = isStaged(result), isForGood = isSetting(call.tool) && !before;
  if (!isEdit && !before && !isForGood) return;
  constexpr qsizetype kMostChanges = 50;
  if (!call.isOneOfMany || !done_.hasChanged || changes.isEmpty())
    changes << Change{.isForGood = isForGood, .isOfSameTurn = done_.hasChanged};
  Change& change = changes.last();
  if (isEdit) ++change.edits;
  if (before) change.before << *before;
  if (changes.size() > kMostChanges) changes.removeFirst();
  done_.hasChanged = true;
  // "The sentence after it" is beside the place, as its words are gone.
  static const QStringList deleting = {"delete_between", "delete_sentences"};
  if (call.startMs && deleting.contains(call.tool))
    done_.subject = {
        .speaker = done_.subject.speaker,
        .target =
            Target{
                .kind = Target::Kind::Time, .isGone = true, .startMs = *call.startMs, .endMs = *call.startMs},
        .isOfLastTurn = true};
}
