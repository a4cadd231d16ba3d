/*
 * Four edits of the transcript, offered as rows that pair an action's name with a coroutine. A
 * row's run unpacks the argument, the coroutine awaits one change from the text edits of the
 * context's cubit, and outcomeOf turns the result into an ActionOutcome. The description given
 * along is used when the edit was applied; otherwise the edit's own reason is passed on, or
 * nothing when it was cancelled. A new action needs its coroutine and a row in the list at the
 * end.
 */
#include "app/state/editor_actions/transcript_actions.h"

#include "app/state/editing/text/text_edits.h"
#include "app/state/editor_actions/action_families.h"

namespace {

/// The user was told of a failure already.
ActionOutcome outcomeOf(const EditOutcome& edit, const QString& description) {
  // Failed leaves the switch for the last return, so a value that matches no case also ends as a
  // failure and doesn't run off the end.
  switch (edit.result) {
    case EditResult::Applied:
      return ActionOutcome::committed(description);
    case EditResult::NothingToDo:
      return ActionOutcome::nothingToDo(edit.reason);
    case EditResult::Refused:
      return ActionOutcome::refused(edit.reason);
    case EditResult::Cancelled:
      return ActionOutcome::cancelled();
    case EditResult::Failed:
      break;
  }
  return ActionOutcome::failed(edit.reason);
}

Task<ActionOutcome> deleteRange(ActionContext context, DeleteRangeArgs args) {
  const EditOutcome edit = co_await context.editing->text().deleteAtIndices(context.scope, args.indices,
                                                                            args.parkAtIndexAfterEdit);
  // An empty list has no range, so a default one stands in and the description can be built
  // regardless of the result.
  const UnitRange units = rangeOf(args.indices).value_or(UnitRange());
  co_return outcomeOf(edit, QStringLiteral("Deleted %1 unit(s) at %2..%3")
                                .arg(args.indices.size())
                                .arg(units.first)
                                .arg(units.last()));
}

Task<ActionOutcome> cutTimeRange(ActionContext context, TimeRange range) {
  // Seconds with three decimals: a range from 1 to 1.5 reads "Cut 1.000–1.500 s".
  co_return outcomeOf(
      co_await context.editing->text().cutTimeRange(context.scope, range),
      QStringLiteral("Cut %1–%2 s").arg(range.start.count(), 0, 'f', 3).arg(range.end.count(), 0, 'f', 3));
}

Task<ActionOutcome> insertSilence(ActionContext context, SilenceEditArgs args) {
  co_return outcomeOf(
      co_await context.editing->text().insertSilence(context.scope, args.stateIndex, args.duration),
      QStringLiteral("Inserted %1ms of silence after unit %2")
          .arg(args.duration.count())
          .arg(args.stateIndex));
}

Task<ActionOutcome> resizeSilence(ActionContext context, SilenceEditArgs args) {
  co_return outcomeOf(
      co_await context.editing->text().resizeSilence(context.scope, args.stateIndex, args.duration),
      QStringLiteral("Resized silence %1 to %2ms").arg(args.stateIndex).arg(args.duration.count()));
}

// Argument is deduced from the coroutine, so the type that is unpacked can't drift from the one
// that the coroutine takes.
template <class Argument>
EditorActionRegistration edit(const char* name, Task<ActionOutcome> (*run)(ActionContext, Argument)) {
  return {.name = name,
          .spec = {.commitPolicy = CommitPolicy::commit},
          .run = [run](ActionContext context, std::any argument) {
            // any_cast converts nothing: an argument of another type than Argument throws
            // std::bad_any_cast before the coroutine starts.
            return run(std::move(context), std::any_cast<Argument>(std::move(argument)));
          }};
}

}  // namespace

EditorActionRows transcriptActions() {
  return {edit("editor.delete_range", deleteRange), edit("editor.cut_time_range", cutTimeRange),
          edit("editor.insert_silence", insertSilence), edit("editor.resize_silence", resizeSilence)};
}
