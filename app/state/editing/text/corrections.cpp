#include "app/state/editing/text/corrections.h"

#include "app/services/editor/editor_edit_service.h"
#include "app/state/editing/history/pending_edits.h"
#include "app/state/editing/sound/separation.h"
#include "app/state/editing/text/text_edits.h"
#include "bridge/wire/bridge_errors.h"
#include "core/reports/logger.h"
#include "core/waiting/wait.h"
#include "ui_kit/views/toasts/orvo_toast.h"

using namespace std::chrono_literals;

namespace {
constexpr auto kLongest = 900s;
}

Corrections::Run Corrections::begin() {
  const auto run = std::make_shared<CancellationSource>();
  running_ = run;
  return run;
}

bool Corrections::isCancelledSpeech(const std::exception& error) {
  return dynamic_cast<const EngineException*>(&error) && isFailure(error, kSpeechCancelled);
}

Task<Replacement> Corrections::replaceAtIndices(EditScope scope, QList<quint64> indices, QString text,
                                                bool regenerateAudio, QString inpaintTrigger) {
  const auto self = alive();
  if (indices.isEmpty()) co_return {.result = EditResult::NothingToDo};
  if (isRunning() && !scope.holdsTurn()) {
    const auto wait = QStringLiteral("Wait for the current correction to finish");
    OrvoToast::show(wait, {.autoCloseDuration = 3s});
    co_return {.result = EditResult::Refused, .reason = wait, .isTold = true};
  }

  std::optional<quint64> group;
  bool tookTooLong = false;
  bool isStopped = false;
  const auto outcome =
      co_await session_.edit(scope,
                             {.name = "replaceAtIndices",
                              .units = rangeOf(indices),
                              .busy = BusyReason::applyingCorrection,
                              .feature = QStringLiteral("replace_words"),
                              .publish =
                                  [&](TranscriptEditState& next) {
                                    if (group) selectGroupIn(next, *group);
                                  }},
                             [&](EditTurn turn) -> Task<EditResult> {
                               dismissCorrectionFailure();
                               const Run run = begin();
                               const auto stopped = run->token().onCancel([&] { isStopped = true; });
                               const auto limit = session_.clock().startTimer(kLongest, [&] {
                                 tookTooLong = true;
                                 requestCorrectionCancel();
                               });
                               group = co_await replace(turn, text, regenerateAudio, run);
                               if (!group) co_return EditResult::NothingToDo;
                               if (regenerateAudio) {
                                 pendingEdits_.noteSpokenGroup(*group);
                                 session_.services().analytics.inpaintingTriggered(
                                     scope.assistant ? QStringLiteral("assistant") : inpaintTrigger);
                               }
                               co_return EditResult::Applied;
                             });

  if (tookTooLong && !group) {
    const auto reason = QStringLiteral("Couldn't apply the correction — it took too long");
    session_.update([&](TranscriptEditState& next) { next.text.correctionFailure = reason; });
    co_return {.result = EditResult::Failed, .reason = reason, .isTold = true};
  }
  if (outcome.result == EditResult::Cancelled && isStopped)
    OrvoToast::show(QStringLiteral("Correction canceled"), {.autoCloseDuration = 3s});
  co_return {.result = outcome.result, .groupId = group, .reason = outcome.reason};
}

Task<std::optional<quint64>> Corrections::replace(EditTurn turn, QString text, bool regenerateAudio,
                                                  Run run) {
  const UnitRange units = turn.units;
  if (regenerateAudio) {  // The new words are made to fit the speech alone, without music and noise.
    EditScope preparation = turn.scope;
    preparation.cancellation = run->token();
    co_await separation_.ensureInpaintStemCoverage(preparation, units);
    run->token().throwIfCancelled();
  }
  try {
    co_return co_await EditorEditService::replaceAtIndices(session_.engine(turn.scope),
                                                           {units.first, units.last()}, text, regenerateAudio,
                                                           turn.scope.assistant);
  } catch (const EngineException& error) {
    if (!isCancelledSpeech(error)) throw;
  }
  throw Cancelled(QStringLiteral("The correction was cancelled"));
}

void Corrections::requestCorrectionCancel() {
  const Run run = running_.lock();
  if (!run || !session_.isOpen()) return;
  run->cancel();
  try {
    session_.engine(session_.scope()).requestInpaintCancel();
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("requestInpaintCancel failed"), error);
  }
}

void Corrections::dismissCorrectionFailure() {
  session_.update([](TranscriptEditState& next) { next.text.correctionFailure.reset(); });
}
