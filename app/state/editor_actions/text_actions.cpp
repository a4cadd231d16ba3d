/*
 * Gives the registry its rows for replacing text and for deleting fillers and profanity. A parser
 * first turns the JSON arguments into ReplaceArgs or Words, then the run function works on the
 * recording. Replacing asks the engine where the text is said, hands those places to Corrections
 * and sums up the results as one outcome. Deleting settles on a word list, sent by the caller or
 * found by the analysis, and lets the engine stage the removal. Places are valid for the
 * transcript they were found in, so the two travel together in Matches.
 */
#include <ranges>

#include "app/repositories/recording_repository.h"
#include "app/state/editing/history/pending_edits.h"
#include "app/state/editing/text/corrections.h"
#include "app/state/editor_actions/action_families.h"
#include "app/state/editor_actions/engine_tool_actions.h"
#include "app/state/editor_actions/tool_arguments.h"
#include "bridge/wire/engine_failures.h"
#include "core/values/json_or_empty.h"
#include "core/waiting/failure.h"
#include "ui_kit/views/editor/model/correct_all_matcher.h"

namespace {

// ---- "replace_text", "replace_with_voice" and "replace_in_context"

struct ReplaceArgs {
  // Never empty after parsing, whereas replacementText may be empty as long as it was sent.
  QString targetText;
  QString replacementText;
  /// For the tool that finds the places: "replace_all", "occurrence", "context_anchor", "within".
  Json search;
  // False changes the words of the transcript alone, which the description then says.
  bool regenerateAudio = false;
};

// Shared by the three replace tools, which differ in the two flags. With mayReplaceAll false the
// search is sent replace_all false whatever the caller asked for, yet a replace_all of the wrong
// kind is still refused.
ReplaceArgs parseReplace(const Json& arguments, bool regenerateAudio, bool mayReplaceAll) {
  const auto target = givenText(arguments, "target_text");
  const auto snippet = givenText(arguments, "target_snippet");
  const auto replacement = givenText(arguments, "replacement_text");
  const auto anchor = givenText(arguments, "context_anchor");
  // Absent or null means true, so a plain call replaces wherever the text is found.
  const bool replaceAll = givenFlag(arguments, "replace_all",
                                    {QStringLiteral("replace_all must be true or false."),
                                     QStringLiteral("Send replace_all as a JSON boolean, or omit it.")})
                              .value_or(true);
  const Json* occurrence = given(arguments, "occurrence");
  // The kind is tested before the value: 1.5 fails the first test and 0 the second, since counting
  // starts at 1 from the front and at -1 from the back.
  if (occurrence && (!occurrence->is_number_integer() || *occurrence == 0))
    throw BadArguments{QStringLiteral("occurrence must be a non-zero whole number."),
                       QStringLiteral("Send 1 for the first match, 2 for the second, -1 for the last.")};
  const Json* within = given(arguments, "within");
  if (within && !within->is_object())
    throw BadArguments{QStringLiteral("within must be {\"unit_span\": [first, last]}."),
                       QStringLiteral("Send the unit span resolve_targets returned, or omit within.")};
  // The snippet counts when target_text is absent or null, not when it is empty: {"target_text":
  // "", "target_snippet": "x"} gives an empty text and is refused below.
  const QString text = target ? *target : snippet.value_or(QString());
  if (text.isEmpty() || !replacement)
    throw BadArguments{
        QStringLiteral("target_text and replacement_text are required"),
        QStringLiteral("Send both as text. target_text must be a phrase that appears in the transcript.")};

  Json search = {{"target_text", text}, {"replace_all", mayReplaceAll && replaceAll}};
  // Optional keys are passed on when they were given, so the engine sees no nulls for the rest.
  if (occurrence) search["occurrence"] = *occurrence;
  if (anchor) search["context_anchor"] = *anchor;
  if (within) search["within"] = *within;
  return {text, *replacement, search, regenerateAudio};
}

ReplaceArgs parseReplaceText(const Json& arguments) { return parseReplace(arguments, false, true); }
ReplaceArgs parseReplaceWithVoice(const Json& arguments) { return parseReplace(arguments, true, true); }
ReplaceArgs parseReplaceInContext(const Json& arguments) { return parseReplace(arguments, true, false); }

// Sums up the replacements in a fixed order of precedence: a failure outranks a cancellation,
// which outranks a refusal, which outranks having nothing to do. Example: of three matches two
// have a group and one failed, so count is 2, failed is 1, "partial" is true and the text ends in
// "1 of 3 failed."
ActionOutcome outcomeOf(const QList<Replacement>& replaced, const ReplaceArgs& args, const Json& found) {
  QStringList groups;  // From the end of the transcript.
  std::optional<QString> failure;
  bool isCancelled = false, hasStopped = false;
  qsizetype failed = 0;
  // Going backwards puts the group ids in the order noted above. It also leaves in failure the
  // reason of the failed replacement nearest the front of the list, as later passes overwrite
  // earlier ones.
  for (const Replacement& each : replaced | std::views::reverse) {
    if (each.groupId) groups << QString::number(*each.groupId);
    if (each.result == EditResult::Failed) failure = each.reason;
    failed += each.result == EditResult::Failed;
    isCancelled |= each.result == EditResult::Cancelled;
    hasStopped |= each.speech().endsAll();
  }
  // These differ when a match left no group behind: matches counts places, count counts the groups
  // they still have.
  const qsizetype matches = replaced.size(), count = groups.size();
  QString description = QStringLiteral("Replaced %1 occurrence(s) of '%2' with '%3'")
                            .arg(QString::number(count), args.targetText, args.replacementText);
  if (!args.regenerateAudio) description += QStringLiteral(" (transcript only)");
  Json result = {{"matches_found", matches},
                 {"replaced", count},
                 {"replaced_text", args.targetText},
                 {"new_text", args.replacementText}};
  if (const Json* skipped = given(found, "music_skipped")) result["music_skipped"] = *skipped;
  if (failure) {
    const bool isStale = isFailure(*failure, kStaleRevision);
    // A plain "failed" is reported when audio was wanted and no group exists. Once something is
    // staged, or the edit was to the transcript alone, the kind is "outcome_unknown", unless a
    // stale revision explains the failure.
    const bool isUnknown = count > 0 || !args.regenerateAudio;
    result["partial"] = count > 0;
    result["error"] = {{"kind", isStale     ? "stale_revision"
                                : isUnknown ? "outcome_unknown"
                                            : "failed"},
                       {"recovery_action", "stop"}};
    ActionOutcome outcome = ActionOutcome::failed(
        hasStopped ? QStringLiteral("Replacement stopped after %1 occurrence(s).").arg(count)
                   : description + QStringLiteral("; %1 of %2 failed.").arg(failed).arg(matches),
        result);
    // Groups staged before the failure are still reported, so they aren't lost to the caller.
    outcome.groupIds = groups;
    return outcome;
  }
  if (isCancelled) {
    ActionOutcome outcome = ActionOutcome::cancelled(result);
    outcome.groupIds = groups;
    // Tells a cancelled action that left groups waiting from one that left none. The groups must
    // have been checked by forgetWhatIsGone first, or ones already undone would count here.
    outcome.leftStaged = count > 0;
    outcome.description =
        description + QStringLiteral("; cancelled by the user after %1 of %2").arg(count).arg(matches);
    return outcome;
  }
  // all_of is true for an empty list, so matches > 0 is needed to keep first() below from reading
  // one. A refusal with the reason kWaits is kept out, because it gets the advice about pending
  // edits further down.
  const bool isRefused = matches > 0 && std::ranges::all_of(replaced, [](const Replacement& each) {
                           return each.result == EditResult::Refused && each.reason != Replacement::kWaits;
                         });
  if (isRefused) return ActionOutcome::refused(replaced.first().reason);
  if (count == 0 && matches > 0)
    return ActionOutcome::nothingToDo(
        QStringLiteral(
            "Found %1 occurrence(s) of '%2', but every one is already staged for an edit. Apply or "
            "discard the pending edits first, then retry.")
            .arg(QString::number(matches), args.targetText),
        result);
  return ActionOutcome::staged(description, groups, result);
}

/// Where the text is said, and in which words.
struct Matches {
  Json found;
  TranscriptSnapshot transcript;
  QList<Corrections::Place> places;
};

// Asks the engine to resolve the search and turns its matches into places with the words to put
// there. It returns when there is something to go on with; otherwise it throws ActionEnded
// carrying the finished outcome, so callers needn't test for failure.
Task<Matches> findMatches(ActionContext context, ReplaceArgs args) {
  const EngineToolReply reply =
      co_await callEngineTool(context.engine(), context.toolCallId, QStringLiteral("resolve_replace"),
                              args.search, context.scope.assistant);
  // Read after the engine has answered, and within the turn that the callers hold, so that the
  // indices in the reply and this snapshot belong together.
  Matches matches{.found = reply.result, .transcript = context.state().transcript};
  const auto end = [](ActionOutcome outcome) { throw ActionEnded{std::move(outcome)}; };
  // Tested ahead of the errors, so that a reply with this flag ends as blocked even if it carries
  // an error too.
  if (optionalBool(reply.result, "music_blocked") == true)
    end(ActionOutcome::blocked(QStringLiteral("The target sits under unseparated music."), reply.result));
  if (optionalObject(reply.result, "error"))
    end(ActionOutcome::failed(QStringLiteral("The editor changed before replacement."), reply.result));
  if (reply.error) end(ActionOutcome::failed(*reply.error, reply.result));
  const ShownTranscript shown(matches.transcript);
  for (const Json& match : listIn(reply.result, "matches")) {
    // Both indices are inclusive: start 3 and end 5 cover units 3, 4 and 5.
    const auto units = UnitRange::through(requiredInt(match, "start_index"), requiredInt(match, "end_index"));
    // The engine counts units of the state, while the frame needs words as shown. The range given
    // to frameOf excludes its end, hence the + 1: words 2 to 4 become {2, 5}. When either end has
    // no shown word, a default frame is used.
    const auto first = shown.wordOfState(units.first), last = shown.wordOfState(units.last());
    const auto frame =
        first && last ? CorrectAllMatcher::frameOf(shown, {*first, *last + 1}) : CorrectAllMatcher::Frame();
    matches.places.append({units, frame.around(args.replacementText)});
  }
  co_return matches;
}

/// Whoever stops it by an undo takes back what had come by then, too.
Task<> forgetWhatIsGone(ActionContext context, QList<Replacement>& replaced) {
  EditScope scope = context.scope;
  // The action's own scope has been cancelled by now; with its token the question to the queue
  // would be cancelled as well.
  scope.cancellation = {};
  QList<GroupInfo> waiting;
  const auto failure = co_await failureOf([&]() -> Task<> {
    waiting = co_await context.session().queue().run(
        scope, [&](EditScope turn) { return context.editing->pendingEdits().getPendingGroups(turn); });
  });
  // The ids then stay as they are, since nothing is known about what is still pending.
  if (failure) co_return;  // The recording was closed.
  for (Replacement& each : replaced)
    if (each.groupId && std::ranges::find(waiting, *each.groupId, &GroupInfo::groupId) == waiting.end())
      each.groupId.reset();
}

// Must not be given places from another transcript than the one in matches. The pending groups are
// looked up after a cancellation and not otherwise, which spares a finished run another turn in
// the queue.
Task<ActionOutcome> replaceIn(ActionContext context, ReplaceArgs args, Matches matches) {
  QList<Replacement> replaced = co_await context.editing->corrections().replaceAll(
      context.scope, matches.transcript, matches.places, args.regenerateAudio);
  if (std::ranges::find(replaced, EditResult::Cancelled, &Replacement::result) != replaced.end())
    co_await forgetWhatIsGone(context, replaced);
  co_return outcomeOf(replaced, args, matches.found);
}

// Finds and replaces inside the caller's turn, so no other queued edit can shift the indices in
// between.
Task<ActionOutcome> replaceInTurn(ActionContext context, ReplaceArgs args) {
  const Matches matches = co_await findMatches(context, args);
  co_return co_await replaceIn(context, args, matches);
}

/// One edits on while words are spoken.
Task<ActionOutcome> replace(ActionContext context, ReplaceArgs args) {
  context.engine();
  if (args.regenerateAudio) {
    // Just the search takes a turn here. The turn ends before replaceIn starts, which is why the
    // snapshot found with the places is passed along instead of the state being read again.
    const Matches matches = co_await context.session().queue().run(
        context.scope, [&](EditScope turn) { return findMatches(context.in(turn), args); });
    co_return co_await replaceIn(context, args, matches);
  }
  co_return co_await inOneTurn(context, [=](ActionContext turn) { return replaceInTurn(turn, args); });
}

// ---- "delete_fillers" and "delete_profanity"

/// None: what the analysis of the recording has found.
using Words = std::optional<QStringList>;

// None and an empty list are both accepted, and removeWords treats them alike. One bad entry
// refuses the whole call instead of being skipped.
Words parseWords(const Json& arguments) {
  const Json* words = given(arguments, "words");
  if (!words) return std::nullopt;
  QStringList texts;
  const BadArguments otherwise{QStringLiteral("words must be a list of non-empty strings."),
                               QStringLiteral("Send words as a JSON array, for example [\"um\", \"uh\"], or "
                                              "omit it.")};
  if (!words->is_array()) throw otherwise;
  for (const Json& word : *words) {
    // Trimming serves the test alone: " " is refused, but " um " is kept with its spaces.
    if (!word.is_string() || word.get<QString>().trimmed().isEmpty()) throw otherwise;
    texts << word.get<QString>();
  }
  return texts;
}

/// The words that the analysis has found. None when it hasn't looked for such words.
Task<Words> analysedWords(ActionContext context, const char* key) {
  const SyncDependencies& sync = context.editing->sync();
  if (!sync) co_return std::nullopt;
  const auto recording = co_await RecordingRepository(sync.database).getById(context.editing->recordingId());
  if (!recording || !recording->aiMetadata) co_return std::nullopt;
  // Metadata that can't be parsed counts as no analysis, so the tool reports nothing to do instead
  // of failing.
  try {
    const Json metadata = parseJson(recording->aiMetadata->toUtf8());
    const Json* list = optionalArray(metadata, key);
    if (!list) co_return std::nullopt;
    QStringList words;
    // Entries that aren't text are skipped without spoiling the rest.
    for (const Json& word : *list)
      if (word.is_string()) words << word.get<QString>();
    co_return words;
  } catch (const JsonError&) {
    co_return std::nullopt;
  }
}

/// Counts for the assistant, and no more phrases than it can use.
void addCounts(Json& result) {
  constexpr size_t kListed = 50;
  const Json* totals = optionalObject(result, "totals");
  // A copy, because the next lines write into the object that totals points into.
  const Json counts = totals ? *totals : Json::object();
  result["removed_count"] = optionalInt(counts, "staged").value_or(0);
  result["protected_count"] = optionalInt(counts, "guard_kept").value_or(0);
  const auto phrases = result.find("phrases");
  if (phrases == result.end() || !phrases->is_array() || phrases->size() <= kListed) return;
  const size_t omitted = phrases->size() - kListed;
  phrases->erase(phrases->begin() + kListed, phrases->end());
  result["omitted_count"] = omitted;
}

// Serves both delete tools: a non-empty list from the caller wins, otherwise the analysis is asked
// under the key for the kind of word. Having no words ends it before the engine is asked to stage
// anything.
Task<ActionOutcome> removeWords(ActionContext context, Words listed, bool areFillers) {
  context.engine();
  const bool areListed = listed && !listed->isEmpty();
  const Words words =
      areListed ? listed : co_await analysedWords(context, areFillers ? "filler_words" : "swear_words");
  // Looking up the analysis may take a while, so a cancellation in the meantime is caught here,
  // before anything is staged.
  if (context.isCancelRequested()) co_return ActionOutcome::cancelled();
  if (!words || words->isEmpty()) {
    const QString label = areFillers ? QStringLiteral("filler words") : QStringLiteral("profanity");
    co_return ActionOutcome::nothingToDo(
        (words ? QStringLiteral("No %1 found in this recording.")
               : QStringLiteral("No %1 list is available for this recording yet, so there was nothing to "
                                "search for."))
            .arg(label),
        {{"removed_count", 0}, {"protected_count", 0}});
  }
  Json arguments = {{"phrases", *words}};
  if (areFillers) arguments["filler_safe"] = true;
  // Sent when the words came from the caller, and left out when they came from the analysis.
  if (areListed) arguments["only_listed"] = true;
  EngineToolReply reply =
      co_await stageWithEngineTool(context, QStringLiteral("delete_phrases"), std::move(arguments));
  // A reply with an error keeps its result as it came, without counts that would read as zero
  // removals.
  if (!reply.error) addCounts(reply.result);
  co_return engineOutcome(reply);
}

Task<ActionOutcome> removeFillers(ActionContext context, Words words) {
  return removeWords(std::move(context), std::move(words), true);
}
/// Swear words are only what the analysis calls so.
Task<ActionOutcome> removeProfanity(ActionContext context, Words) {
  // The caller's list has still been through parseWords, so a malformed one is refused even though
  // a good one has no effect.
  return removeWords(std::move(context), std::nullopt, false);
}

}  // namespace

// The three replace tools run the same function; whether audio is made anew is decided by the
// parser in the row. The delete rows also carry a busy reason, which differs between them.
EditorActionRows textActions() {
  constexpr EditorActionSpec kReplace{.commitPolicy = CommitPolicy::pending};
  const auto removes = [](BusyReason reason) {
    return EditorActionSpec{.commitPolicy = CommitPolicy::pending, .busyReason = reason};
  };
  return {
      tool("delete_fillers", removes(BusyReason::removingFillerWords), nullptr, parseWords, removeFillers),
      tool("delete_profanity", removes(BusyReason::removingProfanity), nullptr, parseWords, removeProfanity),
      tool("replace_text", kReplace, nullptr, parseReplaceText, replace),
      tool("replace_with_voice", kReplace, nullptr, parseReplaceWithVoice, replace),
      tool("replace_in_context", kReplace, nullptr, parseReplaceInContext, replace)};
}
