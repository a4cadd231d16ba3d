// The tools that the assistant runs inside the engine. What it sends may come from anywhere: nothing of it is
// taken for what it should be.
#include "bridge/wire/engine_failures.h"
#include "core/wire/engine_tools.h"
#include "engine/levels/word_levels.h"
#include "engine/operations/execution_context.h"
#include "engine/operations/operations.h"
#include "engine/tools/command_store.h"
#include "engine/tools/read_tools.h"
#include "engine/tools/sound_tools.h"

namespace engine {

namespace {

/// One call of a tool on its way.
struct ToolCall {
  // Shared, so copies of the call that wait for a thread or a turn keep the project alive.
  std::shared_ptr<Project> project;
  const EngineTool* tool = nullptr;
  Json arguments = Json::object();
  // The staging job that was current when the call arrived. It stays with the call even after a
  // cancellation has put a new job in its place.
  std::shared_ptr<Job> job;
  Reply<QString> reply;

  void answer(const Json& reply) const { this->reply(QString::fromUtf8(toJsonText(reply))); }
  void answer(const Json& result, const Json& context) const {
    answer(Json{{"result", result}, {"execution_context", context}});
  }
  void refuse(const QString& error, const Json& context) const {
    answer(Json{{"result", Json::object()}, {"error", error}, {"execution_context", context}});
  }
};

// Called again after slow work, so that a plan fits the edit as it is then and not as it was
// before.
HeardEdit heard(const Editor& editor) {
  return {editor.snapshot(), editor.state().original, editor.state().speakerNames};
}

/// With what the tool found until then.
Json cancelled(Json details = Json::object()) {
  // stageNow() passes its plan's details, which stay beside the status; it asks before staging, so
  // nothing is left behind.
  details["status"] = "cancelled";
  details["left_staged"] = false;
  return details;
}

/// In turn with the edits: answers with the result of `work()`, or with why there is none.
template <class Work>
void answerWith(const ToolCall& call, Work work) {
  // A function and not a value: it is evaluated after `work()`, so the reply names the state that
  // the work has led to.
  const auto context = [&] { return executionContext(call.project->editor()); };
  // A ToolError becomes a refusal; a cancellation or an EngineError becomes an ordinary result
  // with a status.
  try {
    const Json result = work();
    call.answer(result, context());
  } catch (const ToolError& error) {
    call.refuse(QString::fromUtf8(error.what()), context());
  } catch (const CancelledError&) {
    call.answer(cancelled(), context());
  } catch (const EngineError& error) {
    call.answer({{"status", "failed"}, {"message", error.message}}, context());
  }
}

/// Runs `work()` beside the edits, and in turn again answers with the result of `finish(its result)`.
template <class Work, class Finish>
void answerBeside(const ToolCall& call, Work work, Finish finish) {
  // The material is noted before the slow part and compared after it. If it is another by then,
  // the result belongs to a project that is no longer open, and `finish` isn't called.
  inPool(call.reply, [=, material = call.project->editor().state().material] {
    std::shared_ptr<const std::invoke_result_t<Work>> result;
    std::exception_ptr failure;
    try {
      result = std::make_shared<const std::invoke_result_t<Work>>(work());
    } catch (...) {
      // Carried over and thrown again inside answerWith(), so that both halves get their replies
      // from the same handlers.
      failure = std::current_exception();
    }
    inTurn(call.project, call.reply, [=] {
      answerWith(call, [&] {
        if (failure) std::rethrow_exception(failure);
        if (call.project->editor().state().material != material) throw EngineError("The project is closed");
        return finish(*result);
      });
    });
  });
}

Json stageNow(const ToolCall& call, ToolPlan plan, const QString& description = {}) {
  // The last look at the job before the edit; a cancellation that comes later no longer stops this
  // call.
  if (call.job->isCancelled()) return cancelled(plan.details);
  if (!description.isEmpty()) plan.description = description;
  return call.project->edit([&](Editor& editor) { return stage(editor, call.tool->name, plan); });
}

/// An edit of all pauses. What is heard in them is measured before it, beside other edits: in a long
/// recording that takes seconds, once.
void editPauses(const ToolCall& call) {
  // The number of pauses is returned but not used: the second half plans anew on the edit as it is
  // by then. "within" is resolved in the pool, and a ToolError from it reaches the reply through
  // answerBeside().
  const auto listen = [arguments = call.arguments,
                       edit = std::make_shared<const HeardEdit>(heard(call.project->editor()))] {
    return edit->pauses(edit->resolve(arguments, "within")).size();
  };
  answerBeside(call, listen, [=](size_t) {
    return stageNow(call, planEdit(call.tool->name, heard(call.project->editor()), call.arguments));
  });
}

void read(const ToolCall& call) {
  // The snapshot and the effects are fetched in turn, the answer is made and sent from the pool.
  // Edits may go on meanwhile, so the context comes from the snapshot that the answer describes,
  // not from the editor.
  inPool(call.reply, [=, edit = std::make_shared<const HeardEdit>(heard(call.project->editor())),
                      effects = call.project->exportEffects()] {
    const Json context = executionContext(edit->edit());
    try {
      call.answer(answerRead(call.tool->name, *edit, call.arguments, {*call.job, effects}), context);
    } catch (const ToolError& error) {
      call.refuse(QString::fromUtf8(error.what()), context);
    } catch (const EngineError& error) {
      call.refuse(error.message, context);
    }
  });
}

void correctLoudness(const ToolCall& call) {
  const HeardEdit edit = heard(call.project->editor());
  const Stretch target = edit.resolve(call.arguments, "target").value_or(edit.everything());
  // A fixed change needs no measuring, so it is planned at once; an amount sent with it is
  // ignored.
  if (const auto change = optionalDouble(call.arguments, "change_db"))
    return answerWith(call,
                      [&] { return stageNow(call, planLevel(edit, edit.wholeUnits(target), *change)); });
  const auto amount = optionalDouble(call.arguments, "amount");
  const auto measure = [=, snapshot = edit.edit()] {
    return levelWords(snapshot, {target.first, target.last}, amount, *call.job);
  };
  answerBeside(call, measure, [=](const std::map<uint32_t, float>& gains) {
    ToolPlan plan = planGains(heard(call.project->editor()), gains);
    plan.reasonForNothing = QStringLiteral("The words are even already.");
    return stageNow(call, std::move(plan), QStringLiteral("Evened out the loudness of the words."));
  });
}

/// Whether there are plosives in the words of a stretch. Finds them out.
bool hasPlosives(const HeardEdit& edit, const Stretch& target, Stems& stems, Job& job) {
  // A stretch includes its last unit, while placesOf() is given the one after it: 4 to 6 is passed
  // as 4 and 7.
  const std::vector<PlaceRange> places = placesOf(edit.list(), target.first, target.last + 1);
  stems.render(Stems::Kind::Thumps, edit.edit(), places, job, "Cancelled");
  const auto layers = stems.layers();
  return std::ranges::any_of(places, [&](const PlaceRange& place) {
    // The layer's file counts from the start of its sound, so that start is taken off both ends:
    // with the sound at 1000, places 1500 to 1800 are looked up as 500 to 800.
    const SoundPlace start = placeIn(sourceOf(place.start), 0);
    const auto layer = layers->thumps.find(soundNumber(sourceOf(place.start)));
    // A sound without a layer, or with nothing but zeros in this part of it, has no plosives here.
    return layer != layers->thumps.end() &&
           layer->second.file().peakOf(place.start - start, place.end - start) != Peak{0, 0};
  });
}

void softenPlosives(const ToolCall& call) {
  const auto edit = std::make_shared<const HeardEdit>(heard(call.project->editor()));
  const Stretch target = edit->wholeUnits(edit->resolve(call.arguments["target"]));
  const auto listen = [=, stems = call.project->stems()] {
    return hasPlosives(*edit, target, *stems, *call.job);
  };
  answerBeside(call, listen, [=](bool areThere) {
    const HeardEdit present = heard(call.project->editor());
    // Resolved again on the present edit, in which the words may have moved since the listening.
    ToolPlan plan = planSoftening(present, present.wholeUnits(present.resolve(call.arguments["target"])));
    if (!areThere) plan.drafts.clear();
    return stageNow(call, std::move(plan));
  });
}

/// In turn with the edits.
void execute(const ToolCall& call) {
  const std::string_view name = call.tool->name;
  // Reads go first, since they stage nothing. The tools named below may have to measure or listen
  // before they plan; the remaining ones are planned and staged within this turn.
  if (call.tool->isRead) return read(call);
  if (name == "correct_loudness") return correctLoudness(call);
  if (name == "shorten_pauses" || name == "delete_silences") return editPauses(call);
  if (name == "repair_plosives") return softenPlosives(call);
  answerWith(call,
             [&] { return stageNow(call, planEdit(name, heard(call.project->editor()), call.arguments)); });
}

/// Finds out what is called for, in turn with the edits. Throws ToolError and EngineError for what can't be
/// done, before anything is.
void start(ToolCall call, const QString& text) {
  const Json request = parseObject(text);
  const QString name = optionalString(request, "tool_name").value_or(QString());
  call.tool = engineTool(name.toStdString());
  if (call.tool == nullptr) throw ToolError(QStringLiteral("There is no tool \"%1\".").arg(name.left(100)));
  // Compared before the arguments are looked at, and only if the request brings a context. A
  // mismatch is answered as a result, not thrown, and that reply carries no execution_context.
  if (const Json* const expected = optionalObject(request, "expected_context");
      expected != nullptr && !isPresentContext(call.project->editor(), *expected)) {
    Json stale = {{"result", {{"error", {{"kind", "stale_revision"}, {"message", kStaleRevisionText}}}}}};
    if (name == QStringLiteral("resolve_targets")) stale["error"] = kStaleRevisionText;
    return call.answer(stale);
  }
  if (request.contains("arguments") && !request["arguments"].is_null()) call.arguments = request["arguments"];
  if (const auto error = errorInArguments(*call.tool, call.arguments)) throw ToolError(*error);
  execute(call);
}

void startOrRefuse(const ToolCall& call, const QString& text) {
  // Taken before start(), whose exceptions come before any edit, so it still holds when a refusal
  // goes out.
  const Json context = executionContext(call.project->editor());
  try {
    start(call, text);
  } catch (const ToolError& error) {
    call.refuse(QString::fromUtf8(error.what()), context);
  } catch (const EngineError& error) {
    call.refuse(error.message, context);
  }
}

void fillInTools(EngineDispatch& engine) {
  using namespace editor_operation;
  // Which calls a cancellation stops is decided at the moment of the call.
  engine.on<executeAssistantTool>(Lane::Immediate, [](const std::shared_ptr<Project>& project,
                                                      const QString& request, Reply<QString> reply) {
    // The job is fetched on arrival and not when the turn comes, so a cancellation also stops
    // calls that are still waiting.
    const ToolCall call = {.project = project, .job = project->job(Project::Work::Staging), .reply = reply};
    inTurn(project, reply, [=] { startOrRefuse(call, request); });
  });
  engine.on<requestStagingCancel>(Lane::Immediate, [](Project& project) {
    // The order matters: the current job, held by the calls so far, is cancelled first, then a new
    // one takes its place for later calls. The other way round, the new one would be cancelled.
    project.job(Project::Work::Staging)->cancel();
    project.startJob(Project::Work::Staging);
  });
}
ENGINE_OPERATIONS(fillInTools)

QString answerCommand(const Project& project, const QString& text) {
  const Json command = parseObject(text);
  CommandStore store(project.place().folder, optionalString(command, "recording_id").value_or(QString()));
  const CommandStore::Present present = {executionContext(project.editor()), project.savedVersion()};
  try {
    return QString::fromUtf8(toJsonText(store.answer(command, present)));
  } catch (const JsonError& error) {
    throw EngineError(std::string("The command is incomplete: ") + error.what());
  }
}

QString travel(Project& project, bool isRedo, const QString& context) {
  checkContext(project.editor(), context);
  const History& history = project.editor().history();
  // With no step in that direction no edit is made, and the reply says so with `changed` false and
  // the present commit.
  const bool isChanged = !(isRedo ? history.redoSteps() : history.undoSteps()).empty();
  if (isChanged) project.edit([=](Editor& editor) { isRedo ? editor.redo() : editor.undo(); });
  // Read after the edit, so commit and context are those arrived at.
  return QString::fromUtf8(toJsonText({{"commit_id", std::to_string(project.editor().state().active)},
                                       {"changed", isChanged},
                                       {"execution_context", executionContext(project.editor())}}));
}

void fillInCommands(EngineDispatch& engine) {
  using namespace editor_operation;
  engine.on<assistantCommand>(Lane::Ordered, [](Project& project, const QString& command) {
    return answerCommand(project, command);
  });
  engine.on<assistantHistoryAction>(Lane::Ordered, [](Project& project, bool isRedo, const QString& context) {
    return travel(project, isRedo, context);
  });
}
ENGINE_OPERATIONS(fillInCommands)

}  // namespace

}  // namespace engine
