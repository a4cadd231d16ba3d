#include "app/state/editing/text/takes.h"

#include "app/services/telemetry/performance_service.h"
#include "app/state/editing/text/corrections.h"
#include "bridge/wire/bridge_errors.h"
#include "core/reports/logger.h"
#include "ui_kit/views/toasts/orvo_toast.h"

using namespace std::chrono_literals;

Task<SpeechResult> Takes::regenerateTtsPreviews(EditScope scope, quint64 groupId) {
  const auto self = alive();
  if (corrections_.isRunning() || session_.refusal(EditNeeds::Open, scope))
    co_return {.outcome = EditResult::Refused};
  const Corrections::Run run = corrections_.ask(BusyReason::regeneratingAudio, scope);
  Replacement made;
  try {
    const auto turn = co_await corrections_.begin(run);
    co_await PerformanceService::trackTtsRegeneration([&] {
      return corrections_.speak(scope, run, [&](const EditScope& turn) {
        return session_.engine(turn).speakInpaintingPreview(groupId);
      });
    });
    const EditOutcome outcome = co_await session_.edit(
        scope, {.name = "regenerateTtsPreviews", .needs = EditNeeds::Open},
        [&](EditTurn turn) -> Task<EditResult> {
          show(co_await session_.engine(turn.scope).regenerateInpaintingPreviews(groupId));
          co_return EditResult::Applied;
        });
    made = {.result = outcome.result, .reason = outcome.reason};
  } catch (...) {
    made = Replacement::ofFailure();
  }
  if (made.result == EditResult::Cancelled && run->token().isCancelled() && !session_.isClosing())
    OrvoToast::show(QStringLiteral("Regeneration canceled"), {.autoCloseDuration = 3s});
  co_return made.speech();
}

Task<EditResult> Takes::selectTtsPreview(EditScope scope, quint64 groupId, int index) {
  const auto self = alive();
  const auto outcome = co_await session_.edit(
      scope,
      {.name = "selectTtsPreview",
       .needs = EditNeeds::Open,
       .failure = QStringLiteral("Couldn't choose this take")},
      [&](EditTurn turn) -> Task<EditResult> {
        show(co_await session_.engine(turn.scope).selectInpaintingPreview(groupId, quint32(index)));
        co_return EditResult::Applied;
      });
  co_return outcome.result;
}

Task<std::optional<TimeRange>> Takes::playTtsPreviewVariant(EditScope scope, quint64 groupId, int index) {
  const auto self = alive();
  if (!session_.isOpen()) co_return std::nullopt;
  session_.playbackTaken().emit();
  try {
    const PreviewRange range =
        co_await session_.engine(scope).playInpaintingPreviewVariant(groupId, quint32(index));
    co_return TimeRange{Seconds(range.start), Seconds(range.end)};
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("playTtsPreviewVariant failed"), error);
  }
  co_return std::nullopt;
}

Task<> Takes::endTtsPreviewSession(EditScope scope, quint64 groupId) {
  const auto self = alive();
  if (!session_.isOpen()) co_return;
  try {
    show(co_await session_.engine(scope).endInpaintingPreviewSession(groupId));
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("endTtsPreviewSession failed"), error);
  }
}

void Takes::show(const TtsPreviewStateDto& takes) {
  session_.update(
      [&](TranscriptEditState& next) { next.text.previews[takes.groupId] = PreviewState(takes); });
}
