// What the real engine needs models and plug-ins for.
#include <QDir>

#include "app/state/editing/testing/scripted_recording.h"
#include "app/state/editor_actions/testing/recording_assistant.h"
#include "bridge/wire/bridge_errors.h"
#include "bridge/wire/engine_failures.h"
#include "testing/wait_for.h"

using namespace std::chrono_literals;

namespace {

using namespace editor_operation;

// Base fixture whose engine is a set of scripted handlers. The JSON members are the answers those
// handlers give, and they are read at the moment of the call, so a test or a derived fixture can
// change them after SetUp. `target` and `found` describe the same words in two ways: unit ids 1 to
// 6 are states 0 to 5, which fits the breaths below, where the unit id is the state index plus
// one.
struct ScriptedActions : Assisted<ScriptedRecording> {
  Json found = {{"ok", true}, {"state_start", 0}, {"state_end", 5}, {"text", "w0 to w5"}};
  Json matches = Json::array();
  Json target = {{"unit_span", {1, 6}}};

  void SetUp() override {
    ScriptedRecording::SetUp();
    // One handler stands in for two kinds of tool. A call of `resolve_targets` gets `found` as its
    // single target, and a call of another tool gets `matches`. The answer goes back as JSON text
    // wrapped in "result", because the engine call itself deals in strings.
    engine.on<executeAssistantTool>([this](Project&, const QString& text) {
      const Json call = parseJson(text.toUtf8());
      const Json result =
          call["tool_name"] == "resolve_targets" ? Json{{"targets", {found}}} : Json{{"matches", matches}};
      return QString::fromUtf8(toJsonText({{"result", result}}));
    });
    // The compound handlers write to `project.calls`, so a test can check where a group of edits
    // was opened and closed relative to the edits themselves.
    engine.on<beginCompound>([](Project& project) { project.calls << "begin"; });
    engine.on<endCompound>([](Project& project) { project.calls << "end"; });
    engine.on<requestInpaintCancel>([](Project& project) { project.calls << "cancel"; });
  }
};

// Holds back the engine's answer to each speech request, so that a test decides when the speech
// arrives, whether it fails and which group the replacement is staged in. The action runs until it
// asks for speech, then waits until the test uses the stored reply.
struct SpokenReplacement : ScriptedActions {
  std::optional<Reply<bool>> spoken;
  std::optional<quint64> group;  ///< In which the speech is staged.
  // Grows by one entry for each replacement that was staged, and also decides whether the history
  // journal is empty.
  QList<GroupInfo> waiting;

  void SetUp() override {
    // The base handlers must be registered first, since some of them are registered again below
    // with quieter versions.
    ScriptedActions::SetUp();
    // Three matches of different lengths: states 1-2, 4 alone, and 7-8. The call strings in the
    // tests are made from these bounds.
    matches = Json::parse(R"([{"start_index":1,"end_index":2},{"start_index":4,"end_index":4},
                              {"start_index":7,"end_index":8}])");
    // Stores the reply instead of calling it. Until a test uses it, the action stays suspended in
    // the middle of this match.
    engine.on<speakSentences>(
        [this](Project& project, quint64 first, quint64 last, const QString&, Reply<bool> reply) {
          project.calls << QString("speak %1-%2").arg(first).arg(last);
          spoken = reply;
        });
    // With a group set, the replacement counts as staged: the version goes up and the group joins
    // `waiting`. Without one, nothing changes and the empty result tells the action that this
    // place was not replaced.
    engine.on<replaceSentences>([this](Project& project, quint64 first, quint64 last, const QString&) {
      project.calls << QString("%1-%2").arg(first).arg(last);
      if (group) ++project.version;
      if (group) waiting << GroupInfo{.groupId = *group};
      return group;
    });
    engine.on<getPendingGroups>([this](Project&) { return waiting; });
    // The journal is empty until something is staged and then shows one entry with id 1, however
    // many groups are waiting.
    engine.on<getHistoryJournal>([this](Project&) {
      return HistoryJournalFfi{
          waiting.isEmpty() ? QList<HistoryEntryFfi>() : QList{HistoryEntryFfi{.entryId = 1}}, {}};
    });
    // These two record nothing, so the expected call lists of this fixture hold "begin" but
    // neither "continue" nor "end".
    engine.on<continueCompound>([](Project&, qint64) {});
    engine.on<endCompound>([](Project&) {});
  }
  Task<ActionOutcome> replace(ActionContext context) {
    return start("replace_with_voice", {{"target_text", "um"}, {"replacement_text", "so"}},
                 std::move(context));
  }
  // Lets the pending speech succeed and fixes what the replacement after it will return: a group
  // id, or nothing staged. ASSERT_TRUE leaves only this helper when it fails, not the test that
  // called it.
  void answer(std::optional<quint64> staged) {
    ASSERT_TRUE(waitFor([&] { return spoken.has_value(); }));
    // Must be set before the reply is used, because the replacement that reads `group` may run as
    // soon as the action goes on.
    group = staged;
    (*std::exchange(spoken, std::nullopt))(true);
  }
};

// Working backwards keeps the indices of the matches still to come valid, whatever a replacement
// does to the text behind them. The three answers are group 9 for 7-8, nothing for 4-4 and group 7
// for 1-2, hence three found, two replaced and the ids in the order 9, 7.
TEST_F(SpokenReplacement, GoesFromTheLastMatchToTheFirst) {
  auto replacing = replace(context());
  answer(9);
  EXPECT_EQ(state().busy.busyReason, BusyReason::applyingCorrection);
  answer(std::nullopt);
  answer(7);
  EXPECT_TRUE(
      says(resultOf(std::move(replacing)).toWire(), R"({"matches_found":3,"replaced":2,"group_ids":["9","7"],
    "staged":true,"description":"Replaced 2 occurrence(s\u0029 of 'um' with 'so'"})"));
  // Speech comes before the edit at each place, and "begin" comes only after the first speech has
  // arrived, so no compound is open while the first voice is being made. It appears once, as the
  // later edits join the same group of changes.
  EXPECT_EQ(takeCalls(), (QStringList{"speak 7-8", "begin", "7-8", "speak 4-4", "4-4", "speak 1-2", "1-2"}));
}

// Cancels during the second of three speeches. What was staged for the first match stays and is
// reported, the match at 1-2 is never asked for, and a second call with the same cancelled token
// stops before it reaches the engine.
TEST_F(SpokenReplacement, KeepsWhatWasStagedWhenItIsCancelled) {
  CancellationSource call;
  ActionContext cancellable = context();
  cancellable.scope.cancellation = call.token();
  auto replacing = replace(cancellable);
  answer(9);
  // Without this wait the cancellation could come before the second speech is requested, and the
  // expected "speak 4-4" would depend on timing.
  ASSERT_TRUE(waitFor([&] { return spoken.has_value(); }));
  call.cancel();
  // The engine answers a cancelled speech with an error. The outcome must still read as cancelled
  // and not as failed.
  std::exchange(spoken, std::nullopt)->fail("TTS_CANCELLED");
  EXPECT_TRUE(says(resultOf(std::move(replacing)).toWire(), R"({"status":"cancelled","left_staged":true,
    "group_ids":["9"],"description":
    "Replaced 1 occurrence(s\u0029 of 'um' with 'so'; cancelled by the user after 1 of 3"})"));
  // "cancel" shows that the cancellation is passed on to the engine while it is speaking. No "4-4"
  // follows, so the interrupted place was not edited.
  EXPECT_EQ(takeCalls(), (QStringList{"speak 7-8", "begin", "7-8", "speak 4-4", "cancel"}));
  EXPECT_FALSE(state().busy.isBusy);

  // The token is still cancelled, so this run has nothing staged of its own and must say so with
  // left_staged false, although group 9 from the first run is still waiting.
  EXPECT_TRUE(says(resultOf(replace(cancellable)).toWire(), R"({"status":"cancelled","left_staged":false})"));
  EXPECT_EQ(takeCalls(), QStringList()) << "a call that was cancelled before it began does nothing";
}

// The speech arrives after the recording was closed. Although `group` is set to 9 and a
// replacement would succeed, neither "begin" nor "7-8" may follow.
TEST_F(SpokenReplacement, AsksTheEngineForNothingOnceTheRecordingIsClosed) {
  auto replacing = replace(context());
  ASSERT_TRUE(waitFor([&] { return spoken.has_value(); }));
  // Taking the calls here also empties the list, so the check at the end sees only what happened
  // after the recording was closed.
  EXPECT_EQ(takeCalls(), QStringList{"speak 7-8"});
  session.endLoad();
  answer(9);
  EXPECT_TRUE(says(resultOf(std::move(replacing)).toWire(), R"({"status":"cancelled"})"));
  EXPECT_EQ(takeCalls(), QStringList());
}

// Tells two kinds of speech failure apart. An ordinary error costs just its own match and the
// others are still tried; kSpeechOffline ends the run at once, since the remaining matches need
// the same service.
TEST_F(SpokenReplacement, SaysHowFarItGotWhenItFails) {
  auto replacing = replace(context());
  answer(9);
  for (int others = 0; others < 2; ++others) {  // Each place is tried.
    ASSERT_TRUE(waitFor([&] { return spoken.has_value(); }));
    std::exchange(spoken, std::nullopt)->fail("no voice");
  }
  // One of three was staged and two failed, so the outcome is a partial failure. It names group 9
  // so that the caller knows what is left waiting, and its recovery action is to stop rather than
  // to try again.
  EXPECT_TRUE(says(resultOf(std::move(replacing)).toWire(), R"({"status":"failed","partial":true,
    "group_ids":["9"],"left_staged":true,"error":{"kind":"outcome_unknown","recovery_action":"stop"},
    "message":"Replaced 1 occurrence(s\u0029 of 'um' with 'so'; 2 of 3 failed."})"));

  replacing = replace(context());
  answer(9);
  ASSERT_TRUE(waitFor([&] { return spoken.has_value(); }));
  // Only this one failure is answered. If the action went on to the match at 1-2, it would wait
  // for a reply that nobody gives and resultOf would not get its outcome.
  std::exchange(spoken, std::nullopt)->fail(kSpeechOffline);
  EXPECT_TRUE(says(resultOf(std::move(replacing)).toWire(),
                   R"({"partial":true,"message":"Replacement stopped after 1 occurrence(s\u0029."})"));
}

// Of the four breaths, 1 and 5 are treated: 3 lies in the target but needs review, and 8 lies
// behind state 5, the end of the target. Repeating the call finds nothing left to do, because both
// now carry the treatment "reduce".
TEST_F(ScriptedActions, TreatTheBreathsInSomeWords) {
  // Makes an untreated breath that can be reduced. Its unit id is its state index plus one, in
  // step with the target of the fixture.
  const auto breath = [](quint64 index, const QString& review) {
    return ApiBreathOccurrence{.stateIndex = index,
                               .unitId = index + 1,
                               .timelineStart = 0.4 * double(index),
                               .treatment = "untreated",
                               .eventId = QString::number(index),
                               .review = review,
                               .canReduce = true};
  };
  project->breaths = {breath(1, "likely"), breath(3, "needs_review"), breath(5, "likely"),
                      breath(8, "likely")};
  // Changes the scripted project as the engine would, so that the later calls in this test see
  // which breaths are already treated.
  engine.on<treatBreath>([](Project& project, quint64 index, quint64, const QString& action,
                            const std::optional<QString>&, quint64) {
    project.calls << QString("%1 %2").arg(action).arg(index);
    for (qsizetype i = 0; i < project.breaths.size(); ++i) {
      ApiBreathOccurrence breath = project.breaths[i];
      if (breath.stateIndex == index) breath.treatment = action;
      project.breaths[i] = breath;
    }
    // The journal handler below shows an entry once the version is no longer 1, so this step is
    // what makes the first treatment continuable.
    ++project.version;
    return CommittedEdit();
  });
  engine.on<getHistoryJournal>([](Project& project) {
    return HistoryJournalFfi{
        project.version == 1 ? QList<HistoryEntryFfi>() : QList{HistoryEntryFfi{.entryId = 1}}, {}};
  });
  engine.on<continueCompound>(
      [](Project& project, qint64 step) { project.calls << QString("continue %1").arg(step); });
  // The breaths were put into the project after SetUp had run, so the session is refreshed before
  // the first action looks at them.
  resultOf(session.refresh(me()));

  const Json reduce = {{"target", target}, {"action", "reduce"}};
  EXPECT_TRUE(says(call("treat_breaths", reduce), R"({"treated":2,"not_treated":0,
    "description":"Turned down 2 breaths in \"w0 to w5\""})"));
  // The breaths are treated from the last to the first. The first edit opens a compound; the
  // second continues journal entry 1, so that both form one step of the history.
  EXPECT_EQ(takeCalls(), (QStringList{"begin", "reduce 5", "end", "continue 1", "reduce 1", "end"}));
  EXPECT_TRUE(says(call("treat_breaths", reduce),
                   R"({"reason":"There are no breaths to turn down in those words."})"));
  // Counts the whole recording and not just the target: breaths 1, 5 and 8 are likely, 3 needs
  // review, and 1 and 5 have been treated.
  EXPECT_TRUE(says(call("detect_breaths"), R"({"success":true,"breaths_found":4,"likely":3,"needs_review":1,
    "treated":2,"reduction":"off"})"));
}

// The calls build on each other: one control is raised, then everything is reset, then the
// automatic mode is turned on twice, and the second time must be answered as nothing new.
TEST_F(ScriptedActions, DriveTheEffects) {
  // Empty folders with the names of the plug-ins are enough here, because the handlers below
  // answer in place of real hosts.
  QDir().mkpath(folder.path("program/VST3/Brivel.vst3"));
  QDir().mkpath(folder.path("program/VST3/Marlisk.vst3"));
  engine.on<initVstHostsManaged>([](Project&, const WireList<QString>&) { return WireList<VstHostInfo>(); });
  engine.on<setStemWorkerPaused>([](Project&, bool) {});
  engine.on<listVstParamsForHost>([](Project&, quint64) { return WireList<VstParameterInfo>(); });
  // Counts as a change of the project, unlike a parameter, which is only recorded.
  engine.on<setVstBypassForHost>([](Project& project, quint64, bool) { ++project.version; });
  engine.on<setVstParamForHost>([](Project& project, quint64 host, quint64 index, float value) {
    project.calls << QString("%1.%2=%3").arg(host).arg(index).arg(value);
  });
  session.loaded().emit(me());
  // Loading sets off engine calls of its own. Waiting until at least nine are recorded keeps them
  // from mixing with the actions that follow.
  ASSERT_TRUE(waitFor([&] { return project->calls.size() >= 9; }));

  // One argument changes two controls: the exciter amount, and the effects as a whole, which were
  // off and are switched on by it.
  EXPECT_TRUE(says(call("set_velmor", {{"exciter", 0.4}}), R"({"status":"applied","controls_changed":2,
    "effects_enabled":true,"exciter_amount":0.4,"description":"Velmor updated"})"));
  EXPECT_TRUE(says(call("set_velmor", {{"reset", true}}), R"({"effects_enabled":false,"exciter_amount":0.0,
    "description":"Velmor reset to default amounts and disabled"})"));
  EXPECT_TRUE(says(call("apply_velmor_auto"), R"({"description":"VELMOR Auto is on","sublift_amount":0.6})"));
  EXPECT_TRUE(says(call("apply_velmor_auto"), R"({"reason":"VELMOR Auto was already on"})"));
}

/// An action of the test's own, run by the runner.
TEST_F(ScriptedActions, AreBusyOnlyWhenTheyTakeLongAndAlwaysEnd) {
  // Declared before the task because the action's coroutine reads it by reference through the
  // captures of its lambda. Both `end` and `action` have to live until the run is over.
  SharedResult<> end;
  const EditorActionRegistration action{
      .name = "slow",
      .spec = {.commitPolicy = CommitPolicy::pending, .busyReason = BusyReason::removingProfanity},
      .run = [&](const ActionContext&, const std::any&) -> Task<ActionOutcome> {
        // Keeps the action running until the test sets `end`, and then makes it leave with an
        // exception instead of an outcome.
        co_await end;
        throw std::runtime_error("the wire broke");
      }};
  ActionContext command = context();
  // This run carries an execution context, and its failure can be reported as having changed
  // nothing. The last run uses the plain context and gets outcome_unknown for the same exception.
  command.scope.assistant = std::make_shared<AssistantExecutionContext>(Json::object());
  auto running = EditorActionRunner::run(action, command);
  // The busy state starts 300 ms after the action began: at 299 ms it is still off, one
  // millisecond later it is on. The clock is moved by hand, so the test does not really wait.
  clock.advance(299ms);
  EXPECT_FALSE(state().busy.isBusy);
  clock.advance(1ms);
  EXPECT_EQ(state().busy.busyReason, BusyReason::removingProfanity);
  end.set();
  EXPECT_TRUE(says(resultOf(std::move(running)).toWire(), R"({"status":"failed","error":{"kind":"failed"},
    "message":"The edit failed before changing anything."})"));
  // An exception must end the busy state too, or the editor would stay blocked after a failed
  // action.
  EXPECT_FALSE(state().busy.isBusy);
  EXPECT_EQ(notices(), QStringList{"Couldn't complete that edit"});
  // `end` is already set, so this run throws without waiting. Not knowing the earlier state of the
  // project, the runner can't claim that nothing was changed.
  EXPECT_TRUE(says(resultOf(EditorActionRunner::run(action, context())).toWire(),
                   R"({"error":{"kind":"outcome_unknown"}})"))
      << "nobody looked at the project before";
}

}  // namespace
