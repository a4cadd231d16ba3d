#include "app/state/editing/text/takes.h"

#include "app/services/telemetry/performance_service.h"
#include "app/state/editing/text/corrections.h"
#include "bridge/wire/bridge_errors.h"
#include "core/reports/logger.h"
#include "ui_kit/views/toasts/orvo_toast.h"

using namespace std::chrono_literals;

Task<SpeechResult> Takes::regenerateTtsPreviews(EditScope scope, quint64 groupId) {
  const auto self = alive();
  if (corrections_.isRunning()) co_return {.outcome = EditResult::Refused};
  bool isStopped = false;
  const auto outcome = co_await session_.edit(
      scope, {.name = "regenerateTtsPreviews", .busy = BusyReason::regeneratingAudio, .whileAnalyzing = true},
      [&](EditTurn turn) -> Task<EditResult> {
        const Corrections::Run run = corrections_.begin();
        const auto stopped = run->token().onCancel([&] { isStopped = true; });
        try {
          const auto speak = [&] {
            return session_.engine(turn.scope).regenerateInpaintingPreviews(groupId);
          };
          const TtsPreviewStateDto takes = co_await PerformanceService::trackTtsRegeneration(speak);
          show(takes);
          co_return EditResult::Applied;
        } catch (const EngineException& error) {
          if (!Corrections::isCancelledSpeech(error)) throw;
        }
        throw Cancelled(QStringLiteral("The regeneration was cancelled"));
      });
  if (outcome.result == EditResult::Cancelled && isStopped)
    OrvoToast::show(QStringLiteral("Regeneration canceled"), {.autoCloseDuration = 3s});
  co_return Replacement::speechResult(outcome.result, outcome.reason);
}

Task<EditResult> Takes::selectTtsPreview(EditScope scope, quint64 groupId, int index) {
  const auto self = alive();
  const auto outcome = co_await session_.edit(
      scope, {.name = "selectTtsPreview", .whileAnalyzing = true}, [&](EditTurn turn) -> Task<EditResult> {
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
