/*
 * Gives the assistant a full picture of the editor and lets it settle pending edits or step
 * through the history. The state reply lists pending groups with their ids as strings, and
 * parseOptionalGroupId takes such an id back when one group is to be accepted or rejected.
 * Accepting and rejecting share one coroutine that is handed the wording and the PendingEdits
 * methods to call; undo and redo share the building of their reply. Changes are awaited before the
 * reply reads the history, so its flags describe the state afterwards.
 */
#include "app/state/editing/history/pending_edits.h"
#include "app/state/editing/history/undo_redo.h"
#include "app/state/editing/sound/levels.h"
#include "app/state/editor_actions/action_families.h"
#include "app/state/editor_actions/composition_actions.h"
#include "app/state/editor_actions/mix_actions.h"
#include "app/state/editor_actions/playback_actions.h"
#include "app/state/editor_actions/speaker_actions.h"
#include "app/state/editor_actions/tool_arguments.h"

namespace {

using GroupId = std::optional<quint64>;

// ---- "get_editor_state"

Task<Json> speakerStates(ActionContext context) {
  const KnownSpeakers speakers = co_await KnownSpeakers::load(context);
  Levels& levels = context.editing->levels();
  Json states = Json::array();
  for (const QString& id : speakers.ids()) {
    Json gain;
    // A gain that cannot be read stays null and is logged, so one speaker does not cost the whole
    // report. Only the gain read is covered; an exception from the spatial read below leaves this
    // function. The handler can do no awaiting, since C++ forbids co_await inside a catch block.
    try {
      gain = (co_await levels.getSpeakerGain(context.scope, id)).value;
    } catch (const std::exception& error) {
      AppLogger::warning(QStringLiteral("The gain of a speaker could not be read"), error);
    }
    states.push_back({{"embedding_id", id},
                      {"display_name", speakers.labelFor(id)},
                      {"gain_db", gain},
                      {"azimuth_degrees", co_await levels.getSpeakerSpatial(context.scope, id)}});
  }
  co_return states;
}

Task<Json> audioState(ActionContext context) {
  const Decibels master = co_await context.editing->levels().getMasterGain(context.scope);
  const Json speakers = co_await speakerStates(context);
  // These references into the state are taken after the last co_await, so nothing can suspend
  // between taking them and reading through them.
  const EffectsState& effects = context.state().sound.effects;
  const TreatmentState& treatments = context.state().sound.treatments;
  const BreathReductionLevel breaths = context.state().sound.breaths.breathPreset.level;
  co_return {{"master_gain_db", master.value},
             {"velmor_enabled", effects.velmorEnabled},
             {"sublift_amount", effects.subliftAmount},
             {"exciter_amount", effects.exciterAmount},
             {"dravelor_enabled", effects.dravelorEnabled},
             {"dravelor_amount", effects.dravelorAmount},
             {"spatial_enabled", effects.spatialEnabled},
             {"plosive_repair_enabled", treatments.plosiveRepairEnabled},
             {"word_volume_correction_enabled", treatments.wordVolumeCorrectionEnabled},
             {"speakers", speakers},
             {"auto_level_enabled", treatments.autoLevelEnabled},
             {"breath_reduction", memberName(breaths).toLower()}};
}

/// The words that a pending edit takes, and who says them
struct CutWords {
  QStringList words;
  // Empty when the words come from more than one speaker.
  QString speaker;
};
// Collects the deleted words by group id. Runs with the same id add to one entry, so a group
// spread over several places yields one list in transcript order of its runs.
QMap<quint64, CutWords> cutWordsIn(const TranscriptSnapshot& transcript) {
  constexpr qsizetype kMostWords = 1000;  ///< of one edit
  QMap<quint64, CutWords> cuts;
  for (const auto& run : transcript.pendingRuns())
    for (quint32 index = run.units.first; index < run.units.end; ++index) {
      const TranscriptUnit unit = transcript[index];
      CutWords& cut = cuts[run.groupId];
      // Units of the run that are not marked for deletion, such as inserted ones, and silences add
      // no words. Once a group holds 1000 words, its later units are skipped too, and no longer
      // affect the speaker.
      if (!unit.isPendingDelete() || unit.isSilence() || cut.words.size() == kMostWords) continue;
      // The first word sets the speaker and a differing one clears it. For speakers A, B, A the
      // value goes "A", empty, empty: the list is no longer empty by then, so it is never set
      // again. This relies on the word being appended after both checks.
      if (cut.words.isEmpty()) cut.speaker = unit.speakerId();
      if (cut.speaker != unit.speakerId()) cut.speaker.clear();
      cut.words << unit.text().toString();
    }
  return cuts;
}

Task<ActionOutcome> getEditorState(ActionContext context) {
  Json groups = Json::array();
  // Looked up by group id below; a group without an entry gets empty text and an empty speaker.
  // The words "so" and "well" become "so well".
  const auto cuts = cutWordsIn(context.state().transcript);
  // Ids go out as strings because a 64-bit integer can lose digits in a JSON reader that keeps
  // numbers as doubles.
  for (const GroupInfo& group : co_await context.editing->pendingEdits().getPendingGroups(context.scope))
    groups.push_back({{"group_id", QString::number(group.groupId)},
                      {"tool_name", group.toolName},
                      {"insert_count", group.insertCount},
                      {"delete_count", group.deleteCount},
                      {"deleted_text", cuts.value(group.groupId).words.join(u' ')},
                      {"speaker_id", cuts.value(group.groupId).speaker}});
  const Json compositions = co_await compositionList(context);
  const Json player = co_await playerState(context);
  const Json separation = co_await separationState(context);
  const Json audio = co_await audioState(context);
  // Read after the awaits above, so the duration and the pending flag are as late as this reply
  // allows.
  const HistoryState& history = context.state().history;
  const double duration = history.duration().count();
  // The duration is null, not zero, when nothing is open.
  co_return ActionOutcome::read({{"active_commit_id", openComposition(context)},
                                 {"duration_seconds", context.isOpen() ? Json(duration) : Json()},
                                 {"has_pending_edits", history.hasPendingEdits},
                                 {"pending_group_count", groups.size()},
                                 {"pending_groups", groups},
                                 {"compositions", compositions},
                                 {"player", player},
                                 {"separation", separation},
                                 {"audio", audio},
                                 {"undo_redo",
                                  {{"can_undo", context.editing->undoRedo().canUndo()},
                                   {"can_redo", context.editing->undoRedo().canRedo()}}}});
}

// ---- "accept_pending" and "reject_pending"

GroupId parseOptionalGroupId(const Json& arguments) {
  // Leaving the argument out is valid and means every pending group.
  const Json* value = given(arguments, "group_id");
  if (!value) return std::nullopt;
  auto id = idFrom(*value);
  constexpr double kWholeUpTo = 9007199254740992;  // Beyond it a real number has lost digits.
  // Accepts an id sent as a real number if it is whole: 7.0 becomes 7, while 7.5 fails because its
  // cast gives 7. The range checks come first, since casting a negative or too large double to
  // quint64 is undefined; NaN fails them as well.
  if (value->is_number_float()) {
    const double number = value->get<double>();
    if (number >= 0 && number <= kWholeUpTo && number == double(quint64(number))) id = quint64(number);
  }
  if (!id)
    throw BadArguments{QStringLiteral("group_id must be an integer, or a string holding one."),
                       QStringLiteral("Pass a group_id from get_editor_state, or omit the argument entirely "
                                      "to act on every pending group.")};
  return id;
}

// What sets accepting apart from rejecting: the words for the reply and the two methods to call,
// one for everything and one for a single group.
struct Decision {
  QString done;   ///< "Applied"
  QString doing;  ///< "Accepting"
  QString toDo;   ///< "apply"
  Task<EditResult> (PendingEdits::*all)(EditScope);
  Task<EditResult> (PendingEdits::*one)(EditScope, quint64);
};

// The parameters are taken by value on purpose. acceptPending and rejectPending are plain
// functions that return this task, so their own arguments and temporaries may be gone when it
// resumes; references to them would dangle.
Task<ActionOutcome> decide(ActionContext context, GroupId groupId, Decision decision) {
  PendingEdits& pending = context.editing->pendingEdits();
  if (groupId) {
    const QString id = QString::number(*groupId);
    // The parentheses around the member pointer expression are required, because a call binds
    // tighter than the .* operator.
    const EditResult result = co_await (pending.*decision.one)(context.scope, *groupId);
    co_return editResultOutcome(
        result,
        {.description = QStringLiteral("%1 pending group %2").arg(decision.done, id),
         .label = QStringLiteral("%1 pending group %2").arg(decision.doing, id),
         .nothingToDo = QStringLiteral("There is no pending group %1 to %2").arg(id, decision.toDo)},
        {{"scope", "group"},
         {"groups_affected", result == EditResult::Applied ? 1 : 0},
         {"target_group_id", id}});
  }
  // Counted before the decision, since settled groups can no longer be counted afterwards. The
  // number is reported only if the edit was applied; otherwise it is 0.
  const qsizetype count = (co_await pending.getPendingGroups(context.scope)).size();
  const EditResult result = co_await (pending.*decision.all)(context.scope);
  co_return editResultOutcome(
      result,
      {.description = decision.done + QStringLiteral(" every pending edit"),
       .label = decision.doing + QStringLiteral(" the pending edits"),
       .nothingToDo = QStringLiteral("There are no pending edits to ") + decision.toDo},
      {{"scope", "all"},
       {"groups_affected", result == EditResult::Applied ? count : 0},
       {"has_pending_edits", context.state().history.hasPendingEdits}});
}

Task<ActionOutcome> acceptPending(ActionContext context, GroupId groupId) {
  return decide(std::move(context), groupId,
                {QStringLiteral("Applied"), QStringLiteral("Accepting"), QStringLiteral("apply"),
                 &PendingEdits::acceptPendingEdits, &PendingEdits::acceptGroup});
}

Task<ActionOutcome> rejectPending(ActionContext context, GroupId groupId) {
  return decide(std::move(context), groupId,
                {QStringLiteral("Discarded"), QStringLiteral("Discarding"), QStringLiteral("discard"),
                 &PendingEdits::rejectPendingEdits, &PendingEdits::discardGroup});
}

// ---- "undo" and "redo"

ActionOutcome stepOutcome(const ActionContext& context, EditResult result, const ResultTexts& texts) {
  // Runs without suspending, so taking references is fine here. Call it only after the step has
  // been awaited, or the flags would describe the history before it.
  const UndoRedo& history = context.editing->undoRedo();
  return editResultOutcome(result, texts,
                           {{"active_commit_id", openComposition(context)},
                            {"can_undo", history.canUndo()},
                            {"can_redo", history.canRedo()}});
}

Task<ActionOutcome> undo(ActionContext context) {
  const EditResult result = co_await context.editing->undoRedo().undoLastEdit(context.scope);
  co_return stepOutcome(context, result,
                        {.description = QStringLiteral("Undid the last edit"),
                         .label = QStringLiteral("Undo"),
                         .nothingToDo = QStringLiteral("There is nothing to undo")});
}

Task<ActionOutcome> redo(ActionContext context) {
  const EditResult result = co_await context.editing->undoRedo().redoLastEdit(context.scope);
  co_return stepOutcome(context, result,
                        {.description = QStringLiteral("Redid the last undone edit"),
                         .label = QStringLiteral("Redo"),
                         .nothingToDo = QStringLiteral("There is nothing to redo")});
}

}  // namespace

EditorActionRows reviewActions() {
  constexpr EditorActionSpec kDecision{.commitPolicy = CommitPolicy::baked};
  // The two decisions share one spec and one parser. The tools without a parser have handlers that
  // take only the context.
  return {tool("accept_pending", kDecision, nullptr, parseOptionalGroupId, acceptPending),
          tool("reject_pending", kDecision, nullptr, parseOptionalGroupId, rejectPending),
          tool("undo", {}, nullptr, undo), tool("redo", {}, nullptr, redo),
          tool("get_editor_state", {.readOnly = true, .analysisExempt = true}, nullptr, getEditorState)};
}
