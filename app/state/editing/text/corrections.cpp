/*
 * Replaces the text of units, either keeping their sound or having the new text spoken. Texts that
 * keep the sound go through one edit together. Spoken ones go one after another under a shared
 * `Run`, which can be cancelled; `turns_` lets one run speak at a time, and `asked_` knows the
 * runs that wait or speak. Speech takes long and the queue is free meanwhile, so the asked words
 * are looked up again in the current transcript before each step that relies on them. What goes
 * wrong at a place becomes its `Replacement`.
 */
#include "app/state/editing/text/corrections.h"

#include <algorithm>

#include "app/services/editor/editor_edit_service.h"
#include "app/state/editing/history/pending_edits.h"
#include "app/state/editing/session/history_step.h"
#include "app/state/editing/sound/separation.h"
#include "app/state/editing/text/text_edits.h"
#include "bridge/transcript/found_units.h"
#include "bridge/wire/bridge_errors.h"
#include "bridge/wire/engine_failures.h"
#include "core/reports/logger.h"
#include "core/waiting/wait.h"
#include "ui_kit/views/toasts/orvo_toast.h"

using namespace std::chrono_literals;

namespace {

// Counts for each spoken place by itself, from when it has its turn; waiting for another run isn't
// included.
constexpr auto kLongest = 900s;

/// The words that were to be replaced have changed meanwhile, or are part of another edit.
struct WordsChanged : std::runtime_error {
  // `data()` is read up to the terminating null, so `why` must view a whole literal and not a part
  // of one.
  explicit WordsChanged(QLatin1StringView why = QLatin1StringView("These words have changed meanwhile."))
      : std::runtime_error(why.data()) {}
};

/// All of them, and none in a pending edit: a text is made for the words that it replaces.
UnitRange findOrThrow(const TranscriptSnapshot& asked, const EditSession& session, UnitRange units) {
  const TranscriptSnapshot& now = session.state().transcript;
  const auto found = findAgain(asked, now, units);
  // Finding some of them isn't enough: if three units were asked for and two are left, the text no
  // longer fits.
  if (!found || found->count() != units.count()) throw WordsChanged();
  for (const TranscriptUnit& unit : now.units(*found))
    if (unit.groupId()) throw WordsChanged(Replacement::kWaits);
  return *found;
}

}  // namespace

// Throws the current exception again to sort it by type, so it may be called only inside a
// `catch`; elsewhere the bare `throw` would end the program. `WordsChanged` has to come before
// `std::exception`, its base, or a refusal would be reported as a failure.
Replacement Replacement::ofFailure() {
  try {
    throw;
  } catch (const Cancelled& cancelled) {
    return {.result = EditResult::Cancelled, .reason = QString::fromUtf8(cancelled.what())};
  } catch (const WordsChanged& changed) {
    return {.result = EditResult::Refused, .reason = QString::fromUtf8(changed.what())};
  } catch (const BridgeError& error) {
    return {.result = EditResult::Failed, .reason = error.message};
  } catch (const std::exception& error) {
    return {.result = EditResult::Failed, .reason = QString::fromUtf8(error.what())};
  }
}

// A choice of composition cancels the runs that still wait for their turn as well as the one that
// speaks.
Corrections::Corrections(EditSession& session, PendingEdits& pendingEdits, Separation& separation)
    : EditController(session),
      pendingEdits_(pendingEdits),
      separation_(separation),
      composition_(session.compositionChanged().listen([this](const EditSession::CompositionEvent& event) {
        // Its words were those of another one.
        if (event.isChoice()) stopAll();
      })) {}

// Text whose sound stays, and the way to both.

Task<Replacement> Corrections::replaceAtIndices(EditScope scope, QList<quint64> indices, QString text,
                                                bool regenerateAudio, QString inpaintTrigger) {
  const auto range = rangeOf(indices);
  if (!range) co_return {.result = EditResult::NothingToDo};
  // The range spans from the lowest to the highest index. One place goes in, so the list that
  // comes back has a first element.
  const auto replaced = co_await replaceAll(scope, session_.state().transcript, {{*range, text}},
                                            regenerateAudio, inpaintTrigger);
  co_return replaced.first();
}

Task<QList<Replacement>> Corrections::replaceAll(EditScope scope, TranscriptSnapshot asked,
                                                 QList<Place> places, bool regenerateAudio,
                                                 QString inpaintTrigger) {
  const auto self = alive();
  if (!regenerateAudio) co_return co_await replaceTexts(scope, asked, places);
  // Each result stands at the index of its place. Places that aren't reached, after a cancel or a
  // failure that ends all, keep this refusal.
  QList<Replacement> replaced(places.size(), {.result = EditResult::Refused});
  if (const auto reason = session_.refusal(EditNeeds::Analyzed, scope)) {
    replaced.fill({.result = EditResult::Refused, .reason = *reason});
    co_return replaced;
  }
  dismissCorrectionFailure();
  // One run for all places, so a single cancel also ends those that haven't begun.
  const Run run = ask(BusyReason::applyingCorrection, scope);
  // From the end: the first one, which comes last, is shown. With each of them the text would jump.
  for (qsizetype i = places.size(); i-- > 0 && !run->token().isCancelled();) {
    run->isShown = i == 0;
    replaced[i] = co_await replaceSpoken(scope, asked, places[i], run, inpaintTrigger);
    if (replaced[i].speech().endsAll()) break;
  }
  co_return replaced;
}

Task<QList<Replacement>> Corrections::replaceTexts(EditScope scope, TranscriptSnapshot asked,
                                                   QList<Place> places) {
  QList<Replacement> replaced(places.size(), {.result = EditResult::Refused});
  std::optional<quint64> first;
  EditPlan plan{.name = "replaceTexts",
                .feature = QStringLiteral("replace_words"),
                .publish = [&](TranscriptEditState& next) {
                  if (first) selectGroupIn(next, *first);
                }};
  // A single place tells the edit its units; several have no common range and mark the state as
  // busy instead.
  if (places.size() == 1)
    plan.units = findAgain(asked, session_.state().transcript, places.first().units);
  else
    plan.busy = BusyReason::applyingEdits;
  const EditOutcome outcome = co_await session_.edit(scope, plan, [&](EditTurn turn) -> Task<EditResult> {
    const HistoryStep step(session_, turn.scope);
    // From the end, so that the places before stay right.
    for (qsizetype i = places.size(); i-- > 0;) {
      // A failure stays with its own place, and the loop goes on to the others unless the failure
      // is one that ends all.
      try {
        turn.throwIfCancelled();
        const UnitRange units = findOrThrow(asked, session_, places[i].units);
        const auto group = co_await EditorEditService::replaceAtIndices(
            session_.engine(turn.scope), {units.first, units.last()}, places[i].text, false,
            turn.scope.assistant);
        // The loop runs backwards, so this ends as the group of the foremost place that was
        // changed. If places 2 and 0 get groups, that of 0 is selected.
        if (group) first = group;
        replaced[i] = {.result = group ? EditResult::Applied : EditResult::NothingToDo, .groupId = group};
        continue;
      } catch (...) {
        replaced[i] = Replacement::ofFailure();
      }
      if (replaced[i].speech().endsAll()) break;
    }
    co_return first ? EditResult::Applied : EditResult::NothingToDo;
  });
  // The edit as a whole didn't succeed, so results noted as applied inside it no longer hold and
  // are overwritten.
  if (outcome.result != EditResult::Applied && outcome.result != EditResult::NothingToDo)
    replaced.fill({.result = outcome.result, .reason = outcome.reason});
  co_return replaced;
}

// Spoken anew.

Task<> Corrections::learnVoice(EditScope scope, quint64 stateIndex) {
  const auto self = alive();
  if (session_.refusal(EditNeeds::Open, scope)) co_return;
  try {
    // The text is empty and nothing is replaced afterwards: the call is made for what the engine
    // learns from it.
    co_await session_.engine(scope).speakSentences(stateIndex, stateIndex, {});
  } catch (const std::exception& error) {  // Whoever asks for the words is told why they don't come.
    AppLogger::warning(QStringLiteral("A voice can't be learnt"), error);
  }
}

Corrections::Run Corrections::ask(BusyReason reason, EditScope& scope) {
  // The assistant's is known once a notice tells of it.
  const auto run = std::make_shared<Speech>(session_.deeds(), scope,
                                            scope.isOfAssistant() ? BusyMarks::kNoticeDelay : 0ms);
  // The list holds weak pointers, so a run ends with its last user; the dead entries are cleared
  // out here.
  std::erase_if(asked_, [](const auto& each) { return each.expired(); });
  asked_.push_back(run);
  run->busy = session_.busy().mark(reason);
  // Captures a plain pointer, because a shared one kept inside the run itself would keep it alive
  // forever. The engine is told to stop only if this run has the turn; otherwise cancelling a
  // waiting run would cut off the speech of another.
  run->stopped = run->token().onCancel([this, run = run.get()] {
    if (!run->turn.expired()) stopSpeaking();
  });
  return run;
}

Task<std::shared_ptr<AsyncMutex::Turn>> Corrections::begin(Run run) {
  const auto turn = co_await waitUnlessCancelled(turns_.turn(), run->token());
  // The run holds the turn weakly. It lasts as long as the caller keeps the returned pointer, and
  // `turn.expired()` tells whether a run has it.
  run->turn = turn;
  co_return turn;
}

bool Corrections::isRunning() const {
  // Runs that wait for their turn count too; cancelled ones don't, even while they are still
  // winding up.
  return std::ranges::any_of(asked_, [](const auto& each) {
    const Run run = each.lock();
    return run && !run->token().isCancelled();
  });
}

Task<> Corrections::speak(EditScope scope, Run run, StartSpeech start) {
  const auto self = alive();
  std::optional<Task<bool>> speaking;
  // The turn in the queue lasts just until the speech has been started. It is awaited below,
  // outside the queue, so that other edits can go on meanwhile.
  co_await session_.queue().run(scope, [&](EditScope turn) -> Task<> {
    run->token().throwIfCancelled();
    speaking = start(turn);
    co_return;
  });
  try {
    co_await *speaking;
    // The speech may have ended well just as it was cancelled; its words must not be used then
    // either.
    run->token().throwIfCancelled();
    co_return;
  } catch (const EngineException& error) {
    // The engine's own word for a cancelled speech becomes `Cancelled`, so that `ofFailure`
    // doesn't report it as a failure.
    if (!isFailure(error, kSpeechCancelled)) throw;
  }
  throw Cancelled(QStringLiteral("The speech was cancelled"));
}

/// The new words are made to fit the speech alone, without music and noise.
Task<> Corrections::speakWords(EditScope scope, TranscriptSnapshot asked, Place place, Run run) {
  run->token().throwIfCancelled();
  co_await separation_.ensureInpaintStemCoverage(scope, findOrThrow(asked, session_, place.units));
  co_await speak(scope, run, [&](const EditScope& turn) {
    // Looked up a second time, since the transcript may have changed while the separation ran.
    const UnitRange units = findOrThrow(asked, session_, place.units);
    return session_.engine(turn).speakSentences(units.first, units.last(), place.text);
  });
}

Task<Replacement> Corrections::replaceSpoken(EditScope scope, TranscriptSnapshot asked, Place place, Run run,
                                             QString trigger) {
  bool tookTooLong = false;
  Clock::Timer limit;
  Replacement replaced;
  try {
    const auto turn = co_await begin(run);
    // Cancels by the same way as a user would; `tookTooLong` is what tells the two apart
    // afterwards.
    limit = session_.clock().startTimer(kLongest, [&] {
      tookTooLong = true;
      run->cancel();
    });
    co_await speakWords(scope, asked, place, run);
    // Set on this coroutine's own copy, so the next place of the list starts without it.
    scope.isLate = true;
    const EditPlan plan{.name = "replaceAtIndices",
                        .units = findOrThrow(asked, session_, place.units),
                        .feature = QStringLiteral("replace_words"),
                        .publish = [&](TranscriptEditState& next) {
                          if (replaced.groupId && run->isShown) selectGroupIn(next, *replaced.groupId);
                        }};
    const EditOutcome outcome = co_await session_.edit(scope, plan, [&](EditTurn turn) -> Task<EditResult> {
      const OrvoEditorHandle& engine = session_.engine(turn.scope);
      // One has edited on while it was spoken, and the words are still the same.
      if (scope.assistant) co_await scope.assistant->renew(engine, session_.recordingId());
      // Renewing has to be waited for, so a cancel may have come in before the text is replaced.
      turn.throwIfCancelled();
      replaced.groupId = co_await EditorEditService::replaceAtIndices(
          engine, {turn.units.first, turn.units.last()}, place.text, true, scope.assistant);
      // Nothing was changed, so no group is noted as spoken and nothing is counted.
      if (!replaced.groupId) co_return EditResult::NothingToDo;
      pendingEdits_.noteSpokenGroup(*replaced.groupId);
      session_.services().analytics.inpaintingTriggered(scope.assistant ? QStringLiteral("assistant")
                                                                        : trigger);
      co_return EditResult::Applied;
    });
    replaced.result = outcome.result;
    replaced.reason = outcome.reason;
  } catch (...) {
    replaced = Replacement::ofFailure();
  }
  // Cancelling by the timer gave the result `Cancelled`, which is turned into a failure with its
  // reason. `isTold` goes with it because the state already shows the message. If there is a
  // group, the words were replaced in time and the result stands.
  if (tookTooLong && !replaced.groupId) {
    const auto reason = QString::fromUtf8(kTookTooLong);
    session_.update([&](TranscriptEditState& next) { next.text.correctionFailure = reason; });
    co_return {.result = EditResult::Failed, .reason = reason, .isTold = true};
  }
  // A cancel by the time limit has returned above. One that didn't come from this run, or comes
  // while the session closes, shows no notice.
  if (replaced.result == EditResult::Cancelled && run->token().isCancelled() && !session_.isClosing())
    OrvoToast::show(QStringLiteral("Correction canceled"), {.autoCloseDuration = 3s});
  co_return replaced;
}

void Corrections::requestCorrectionCancel() {
  // Runs that have no turn yet are left alone, unlike in `stopAll`. The loop goes over a copy, so
  // that a change to `asked_` during a cancel can't upset it.
  for (const auto& each : std::vector(asked_))
    if (const Run run = each.lock(); run && !run->turn.expired()) run->cancel();
}

void Corrections::stopAll() {
  for (const auto& each : std::vector(asked_))
    if (const Run run = each.lock()) run->cancel();
}

void Corrections::stopSpeaking() {
  if (session_.scope().isOver()) return;
  // This runs inside the callback of a cancel, so a failure is logged here and doesn't reach
  // whoever cancelled.
  try {
    session_.engine(session_.scope()).requestInpaintCancel();
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("requestInpaintCancel failed"), error);
  }
}

void Corrections::dismissCorrectionFailure() {
  // Also called when new speech is asked for, so that the message of an earlier attempt doesn't
  // stand beside it.
  session_.update([](TranscriptEditState& next) { next.text.correctionFailure.reset(); });
}
