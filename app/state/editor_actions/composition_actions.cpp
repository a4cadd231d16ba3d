/*
 * Offers tools to list, switch, create, delete, duplicate and rename compositions, which are known
 * by commit id. Parsers reduce the JSON to a single id or name, and the handlers pass that to
 * context.editing->compositions() and turn the result into a text and a JSON payload. The open
 * composition is read from history.currentCommitId, which an edit can change, so handlers take
 * care to read it before or after the await as needed. Duplicating and renaming work on the open
 * composition, while switching and deleting take an id.
 */
#include "app/state/editor_actions/composition_actions.h"

#include <limits>

#include "app/services/editor/composition_namer.h"
#include "app/state/editing/history/compositions.h"
#include "app/state/editor_actions/action_families.h"
#include "app/state/editor_actions/tool_arguments.h"
#include "core/values/in_quotes.h"

namespace {

using CommitId = std::optional<quint64>;

/// Readers of the answer know signed numbers only.
Json idJson(CommitId id) {
  // No id becomes a JSON null. An id above 9223372036854775807 is capped there, as a plain
  // conversion would make it negative.
  if (!id) return {};
  return qint64(std::min(*id, quint64(std::numeric_limits<qint64>::max())));
}

/// "Original", the stored name, or "Untitled composition".
QString displayCompositionName(const std::optional<QString>& name, bool isRaw) {
  // Being raw outranks a stored name. A name of blanks only counts as having none.
  if (isRaw) return QStringLiteral("Original");
  const QString shown = name.value_or(QString()).trimmed();
  return shown.isEmpty() ? QStringLiteral("Untitled composition") : shown;
}

/// How texts name a composition.
QString compositionName(const ActionContext& context, CommitId id) {
  if (!id) return QStringLiteral("the active composition");
  // The history may not know the id, in which case the text falls back to "that composition" and
  // the caller need not check.
  const CompositionInfo* known = context.state().history.composition(*id);
  return known ? inStraightQuotes(displayCompositionName(known->name, known->isRaw))
               : QStringLiteral("that composition");
}

quint64 parseCommitId(const Json& arguments) {
  const Json* value = given(arguments, "commit_id");
  // A missing id and one that can't be read as an id end in the same error.
  const auto id = value ? idFrom(*value) : std::nullopt;
  if (!id)
    throw BadArguments{QStringLiteral("commit_id must be an integer."),
                       QStringLiteral("Use a commit_id from list_compositions.")};
  return *id;
}

/// For a tool that is always about the open composition.
QString parseNameOfOpen(const Json& arguments, const char* toolName, const char* otherwise) {
  const auto name = givenText(arguments, "name");
  // Turned down even if it is the id of the open composition, since the parser sees the arguments
  // only and can't compare. Ignoring it could change a composition other than the one meant.
  if (given(arguments, "commit_id")) {
    const auto tool = QLatin1String(toolName);
    throw BadArguments{
        QStringLiteral("%1 acts on the open composition and takes no commit_id.").arg(tool),
        QStringLiteral(
            "Call switch_composition first if you need a different one, then retry %1 without commit_id.")
            .arg(tool)};
  }
  return name.value_or(QString::fromLatin1(otherwise));
}

QString parseDuplicateName(const Json& arguments) {
  // The default need not be free: duplicateComposition fits the name to those already taken.
  return parseNameOfOpen(arguments, "duplicate_composition", "Short Highlight");
}
QString parseRenameName(const Json& arguments) {
  return parseNameOfOpen(arguments, "rename_composition", "Untitled");
}

QString parseRequiredName(const Json& arguments) {
  // Missing, empty and blank names are all rejected, and the trimmed form is what gets stored and
  // shown.
  const QString name = givenText(arguments, "name").value_or(QString()).trimmed();
  if (name.isEmpty())
    throw BadArguments{QStringLiteral("name must be a non-empty string."),
                       QStringLiteral("Send the composition name as text.")};
  return name;
}

Task<ActionOutcome> listCompositions(ActionContext context) {
  // The list is awaited first, so the active id in the answer is read after that wait and not
  // before it.
  const Json compositions = co_await compositionList(context);
  co_return ActionOutcome::read(
      {{"active_commit_id", openComposition(context)}, {"compositions", compositions}});
}

Task<ActionOutcome> switchComposition(ActionContext context, quint64 commitId) {
  const EditResult result = co_await context.editing->compositions().restoreCommit(context.scope, commitId);
  // Looked up after the switch, unlike in deleteComposition, as the composition is still there to
  // be named.
  const QString name = compositionName(context, commitId);
  co_return editResultOutcome(result,
                              {.description = QStringLiteral("Switched to ") + name,
                               .label = QStringLiteral("Switching to composition %1").arg(commitId),
                               .nothingToDo = name + QStringLiteral(" is already the active one")},
                              {{"active_commit_id", openComposition(context)}});
}

Task<ActionOutcome> createComposition(ActionContext context, QString name) {
  const EditResult result = co_await context.editing->compositions().createCommit(context.scope, name);
  co_return editResultOutcome(result,
                              {.description = QStringLiteral("Created composition ") + inStraightQuotes(name),
                               .label = QStringLiteral("Creating composition ") + inStraightQuotes(name)},
                              {{"active_commit_id", openComposition(context)}, {"name", name}});
}

Task<ActionOutcome> deleteComposition(ActionContext context, quint64 commitId) {
  // The name and whether it was open must be noted before the deletion, which can take away the
  // entry and move currentCommitId.
  const QString name = compositionName(context, commitId);
  const bool wasOpen = context.state().history.currentCommitId == commitId;
  const EditResult result = co_await context.editing->compositions().deleteCommit(context.scope, commitId);
  const bool isGone = result == EditResult::Applied;
  // Read again after the edit. If 7 was open and its deletion leaves the editor on 3, the payload
  // has deleted_commit_id 7, active_commit_id 3 and switched_active_composition true.
  const CommitId open = context.state().history.currentCommitId;

  QString done = QStringLiteral("Deleted ") + name;
  Json payload = Json::object();
  // Present only after a deletion that was applied, so a refused or failed one doesn't report an
  // id as gone.
  if (isGone) payload["deleted_commit_id"] = idJson(commitId);
  payload["active_commit_id"] = idJson(open);
  if (isGone && wasOpen) {
    payload["switched_active_composition"] = true;
    done += QStringLiteral(". That was the open composition, so the editor is now on %1.")
                .arg(compositionName(context, open));
  }
  co_return editResultOutcome(
      result, {.description = done, .label = QStringLiteral("Deleting composition ") + name}, payload);
}

Task<ActionOutcome> duplicateComposition(ActionContext context, QString name) {
  // Copied by value, as it is needed after the await to tell the copy from its source.
  const CommitId source = context.state().history.currentCommitId;
  if (!source) co_return ActionOutcome::refused(QStringLiteral("No active composition to duplicate"));
  QStringList taken;
  for (const CompositionInfo& composition : context.state().history.compositions) taken << composition.name;
  // The adjusted name replaces the one asked for, so the answer shows the name that was really
  // passed on.
  name = CompositionNamer::deconflict(name, taken);

  Compositions& compositions = context.editing->compositions();
  const CommitId copy = co_await compositions.duplicateCommit(context.scope, *source, name, false);
  // Getting the source id back counts as a failure too. Reporting it as a copy would lead the
  // caller to edit the original in the belief that it is untouched.
  if (!copy || copy == source) {
    const auto message = QStringLiteral(
        "Composition duplication did not create a new copy; aborting to avoid destructive "
        "edits on the original composition");
    AppLogger::error(QStringLiteral("EditorAssistant: %1 (source commit %2)").arg(message).arg(*source));
    co_return ActionOutcome::failed(message);
  }
  // The name is filled in last, so a "%1" inside it is not taken for a place marker.
  co_return ActionOutcome::committed(
      QStringLiteral("Duplicated composition %1 as %2. That copy is now the open composition.")
          .arg(*source)
          .arg(inStraightQuotes(name)),
      {{"new_commit_id", idJson(copy)},
       {"composition_name", name},
       {"active_commit_id", idJson(copy)},
       {"switched_active_composition", true}});
}

Task<ActionOutcome> renameComposition(ActionContext context, QString name) {
  const HistoryState& history = context.state().history;
  // history is a reference into the state, so the id is copied to keep the call, the payload and
  // the texts on the same composition across the await.
  const CommitId open = history.currentCommitId;
  if (!open) co_return ActionOutcome::refused(QStringLiteral("No active composition to rename"));
  // Only an entry that is known to be raw is refused here; an id the history has no entry for goes
  // on to renameCommit.
  if (const CompositionInfo* known = history.composition(*open); known && known->isRaw)
    co_return ActionOutcome::refused(
        QStringLiteral("Original cannot be renamed. Duplicate it and rename the copy."));
  const EditResult result = co_await context.editing->compositions().renameCommit(context.scope, *open, name);
  Json payload = {{"commit_id", idJson(open)}};
  // Left out unless the rename was applied, so the payload never gives a name that was not set.
  if (result == EditResult::Applied) payload["composition_name"] = name;
  co_return editResultOutcome(
      result,
      {.description = QStringLiteral("Renamed composition %1 to %2").arg(*open).arg(inStraightQuotes(name)),
       .label = QStringLiteral("Renaming composition %1").arg(*open),
       .nothingToDo = QStringLiteral("That composition is already named ") + inStraightQuotes(name)},
      payload);
}

}  // namespace

Task<Json> compositionList(ActionContext context) {
  Json compositions = Json::array();
  for (const CommitInfo& commit : co_await context.editing->compositions().getCommits(context.scope)) {
    // A commit with no stored name gets one made from its id. A stored but blank name does not,
    // and is shown as "Untitled composition"; a raw one is "Original" either way.
    const QString name = commit.name.value_or(CompositionNamer::fallbackForIndex(commit.commitId));
    compositions.push_back({{"commit_id", idJson(commit.commitId)},
                            {"name", displayCompositionName(name, commit.isRaw)},
                            {"duration_seconds", commit.durationSeconds},
                            {"is_raw", commit.isRaw}});
  }
  co_return compositions;
}

// Gives null when no composition is open.
Json openComposition(const ActionContext& context) { return idJson(context.state().history.currentCommitId); }

// Listing is marked read-only and exempt from analysis, while the tools that change something
// share the baked commit policy. Where a parser is given, its return type must fit the handler's
// second parameter.
EditorActionRows compositionActions() {
  constexpr EditorActionSpec kRead{.readOnly = true, .analysisExempt = true};
  constexpr EditorActionSpec kChange{.commitPolicy = CommitPolicy::baked};
  return {tool("list_compositions", kRead, nullptr, listCompositions),
          tool("switch_composition", kChange, nullptr, parseCommitId, switchComposition),
          tool("create_composition", kChange, nullptr, parseRequiredName, createComposition),
          tool("delete_composition", kChange, nullptr, parseCommitId, deleteComposition),
          tool("duplicate_composition", kChange, nullptr, parseDuplicateName, duplicateComposition),
          tool("rename_composition", kChange, nullptr, parseRenameName, renameComposition)};
}
