/*
 * Offers each tool of the engine as an editor action and turns the JSON that a tool answers into
 * an ActionOutcome. A row passes its arguments on as they came, to read or to edit by the tool's
 * isRead flag. A read calls the engine directly; an edit goes through stageWithEngineTool, which
 * makes the call inside an edit of the session. Both replies end in engineOutcome, where errors
 * are looked at before the status.
 */
#include "app/state/editor_actions/engine_tool_actions.h"

#include <algorithm>

#include "app/state/editor_actions/action_families.h"
#include "core/values/json_or_empty.h"
#include "core/wire/engine_tools.h"

namespace {

/// Ids come as numbers or as texts.
QStringList idsIn(const Json& result, const char* key) {
  // [17, "18"] gives "17" and "18", in the order of the answer.
  QStringList ids;
  for (const Json& id : listIn(result, key))
    ids << (id.is_string() ? id.get<QString>() : QString::fromUtf8(toJsonText(id)));
  return ids;
}

Task<ActionOutcome> read(ActionContext context, QString tool, Json arguments) {
  co_return engineOutcome(co_await callEngineTool(context.engine(), context.toolCallId, tool,
                                                  std::move(arguments), context.scope.assistant),
                          true);
}

Task<ActionOutcome> edit(ActionContext context, QString tool, Json arguments) {
  co_return engineOutcome(co_await stageWithEngineTool(context, tool, std::move(arguments)));
}

/// The engine checks the arguments itself.
EditorActionRegistration row(const EngineTool& tool) {
  return {.name = tool.name.data(),
          .spec = tool.isRead ? EditorActionSpec{.readOnly = true}
                              : EditorActionSpec{.commitPolicy = CommitPolicy::pending},
          .parser = [](const Json& arguments, const AssistantToolDeps&) -> ToolArguments {
            return {.value = std::make_any<Json>(arguments)};
          },
          .run =
              [run = tool.isRead ? read : edit, name = tool.name](ActionContext context, std::any arguments) {
                // The cast must name the very type that the parser above stores, or std::any_cast
                // throws.
                return run(std::move(context), QString::fromLatin1(name), std::any_cast<Json>(arguments));
              }};
}

}  // namespace

Task<EngineToolReply> stageWithEngineTool(ActionContext context, QString tool, Json arguments) {
  EngineToolReply reply;
  // Held in a local because constData points into it, and the plan is in use until the edit has
  // been awaited.
  const QByteArray name = tool.toLatin1();
  const EditPlan plan{.name = name.constData(), .feature = tool};
  // The edit hands back an EditResult, so the tool's answer gets out through the captured reply.
  requireDone(co_await context.session().edit(context.scope, plan, [&](EditTurn turn) -> Task<EditResult> {
    const OrvoEditorHandle engine = context.session().engine(turn.scope);
    // The registration has to stay in scope during the call below, so that a cancellation in the
    // meantime reaches the engine.
    const auto cancelled = turn.scope.cancellation.onCancel([engine] { engine.requestStagingCancel(); });
    reply = co_await callEngineTool(engine, context.toolCallId, tool, arguments, turn.scope.assistant);
    co_return EditResult::Applied;
  }));
  co_return reply;
}

ActionOutcome engineOutcome(const EngineToolReply& reply, bool readOnly) {
  const Json& result = reply.result;
  const QStringList groups = idsIn(result, "group_ids");
  const auto text = [&](const char* key, const char* otherwise) {
    return optionalString(result, key).value_or(QString::fromLatin1(otherwise));
  };
  // Keys that the outcome writes itself are left out here: of "success":"?" and "more":1, just
  // "more" goes on to the wire.
  ActionOutcome outcome{.result = detailKeysOnly(result)};
  const auto failed = [&](const QString& message) {
    outcome.kind = ActionOutcomeKind::failed;
    outcome.groupIds = groups;
    outcome.message = message;
    return outcome;
  };

  // An error object wins over any status beside it, and is a failure even without a message.
  if (const Json* error = optionalObject(result, "error"))
    return failed(
        optionalString(*error, "message").value_or(QStringLiteral("The editor refused the command.")));
  if (reply.error) return failed(*reply.error);
  const QString status = text("status", "");
  if (status == u"applied" && optionalBool(result, "staged") == true)
    return ActionOutcome::staged(text("description", ""), groups, std::move(outcome.result));
  if (status == u"applied") {
    // What was applied without staging has to name the units it touched; with none, it counts as
    // nothing to do.
    const QStringList units = idsIn(result, "unit_ids");
    if (units.isEmpty())
      return ActionOutcome::nothingToDo(QStringLiteral("Nothing was changed"), std::move(outcome.result));
    ActionOutcome done = ActionOutcome::committed(text("description", ""), std::move(outcome.result));
    done.unitIds = units;
    return done;
  }
  if (status == u"nothing_to_do")
    return ActionOutcome::nothingToDo(text("reason", "Nothing to do"), std::move(outcome.result));
  if (status == u"blocked")
    return ActionOutcome::blocked(text("reason", "The engine declined"), std::move(outcome.result));
  if (status == u"failed") return failed(text("message", "The tool failed"));
  if (status == u"cancelled") {
    outcome.kind = ActionOutcomeKind::cancelled;
    outcome.description = optionalString(result, "description");
    outcome.groupIds = groups;
    outcome.leftStaged = optionalBool(result, "left_staged").value_or(false);
    return outcome;
  }
  // A read may use "status" for data of its own, such as 5, so it comes back whole and not as the
  // reduced copy.
  if (readOnly) return ActionOutcome::read(result);
  return ActionOutcome::committed(text("description", ""), std::move(outcome.result));
}

EditorActionRows engineToolActions() {
  EditorActionRows rows;
  std::ranges::transform(engineTools(), std::back_inserter(rows), row);
  return rows;
}
