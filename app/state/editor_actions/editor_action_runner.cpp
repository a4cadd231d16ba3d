/*
 * Runs one action and turns its end into an outcome: its own result, an early end by ActionEnded,
 * a cancellation, or a failure. For the assistant's durable edits the project's version is read
 * before the action and again after an error, and the comparison decides what the failure says of
 * the project.
 */
#include "app/state/editor_actions/editor_action_runner.h"

#include "bridge/wire/engine_failures.h"
#include "core/waiting/wait.h"
#include "ui_kit/views/toasts/orvo_toast.h"

using namespace std::chrono_literals;

namespace {

/// Asked for only around edits of the assistant's durable commands: they tell what an error has left behind.
Task<std::optional<quint64>> stateVersion(const ActionContext& context, const EditorActionSpec& spec) {
  const bool isEdit = spec.commitPolicy == CommitPolicy::pending || spec.commitPolicy == CommitPolicy::commit;
  if (!isEdit || !context.scope.assistant || !context.isOpen()) co_return std::nullopt;
  try {
    EditScope scope = context.scope;
    // Reads without the action's cancellation, so that stopping the action doesn't cut the reading
    // short.
    scope.cancellation = {};
    co_return co_await context.session().engine(scope).getStateVersion();
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("EditorActionRunner: state version unreadable"), error);
  }
  co_return std::nullopt;
}

/// What an error says of the project: "failed" left it as it was.
const char* failureKind(const std::exception& error, std::optional<quint64> before,
                        std::optional<quint64> now) {
  if (isFailure(error, kStaleRevision)) return "stale_revision";
  // Only two equal readings count as unchanged: 7 and 7 give "failed", while 7 and 8, or 7 and
  // none, give "outcome_unknown". A timeout is unknown even when they agree.
  if (dynamic_cast<const TimedOut*>(&error) || !before || before != now) return "outcome_unknown";
  return "failed";
}

ActionOutcome failure(const char* kind) {
  const bool isUnchanged = kind == std::string_view("failed");
  return ActionOutcome::failed(isUnchanged ? QStringLiteral("The edit failed before changing anything.")
                                           : QStringLiteral("The edit did not return a terminal outcome."),
                               {{"error", {{"kind", kind}, {"recovery_action", "stop"}}}});
}

}  // namespace

Task<ActionOutcome> EditorActionRunner::run(const EditorActionRegistration& action, ActionContext context,
                                            std::any argument) {
  if (context.isCancelRequested()) co_return ActionOutcome::cancelled();
  EditSession& session = context.session();
  BusyMark busy;
  // The timer's callback writes to `busy`, which is declared first and so is destroyed after the
  // timer.
  const auto becomesBusy = session.clock().startTimer(300ms, [&] {
    if (action.spec.busyReason) busy = session.busy().mark(*action.spec.busyReason);
  });
  const auto before = co_await stateVersion(context, action.spec);
  std::exception_ptr thrown;
  try {
    co_return co_await action.run(context, std::move(argument));
  } catch (const ActionEnded& ended) {
    co_return ended.outcome;
  } catch (const Cancelled&) {
    co_return ActionOutcome::cancelled();
  } catch (...) {
    // A handler can't contain co_await, so the error is kept until the version has been read
    // again.
    thrown = std::current_exception();
  }
  const auto now = co_await stateVersion(context, action.spec);
  OrvoToast::show(QStringLiteral("Couldn't complete that edit"),
                  {.type = OrvoToastType::Error, .autoCloseDuration = 3s});
  try {
    std::rethrow_exception(thrown);
  } catch (const std::exception& error) {
    AppLogger::error(QStringLiteral("EditorActionRunner: %1 did not settle").arg(QLatin1String(action.name)),
                     error);
    co_return failure(failureKind(error, before, now));
  }
}
