/*
 * Renders the edit into an unfinished file and puts it in place only when the render is whole and
 * wasn't cancelled. runEngineExport() goes through write() to finish() on success, or to fail() on
 * an exception. The close button runs confirmThenCancel() alongside, and the two paths meet in
 * rendering_, cancelRequested_ and question_. While rendering_ is empty, nothing can be cancelled.
 */
#include "app/services/editor/exports/audio_export_service.h"

#include "app/services/analytics/analytics_service.h"
#include "app/services/editor/exports/unfinished_file.h"
#include "app/services/engine/engine_reports.h"
#include "app/services/telemetry/performance_service.h"
#include "bridge/wire/engine_failures.h"
#include "ui_kit/views/dialogs/ui_helpers.h"

namespace {
constexpr double kCeilingDb = -1;

std::optional<double> secondsOf(const std::optional<ExportRange>& range) {
  // The cast keeps the fraction: 1500 to 4000 ms gives 2.5.
  return range ? std::optional(double(range->endMs - range->startMs) / 1000) : std::nullopt;
}
}  // namespace

Task<NormalizedExportSource> exportNormalized(OrvoEditorHandle editor, AudioExport wanted, QString path) {
  if (!editor) throw std::runtime_error("Editor not initialized");
  co_return co_await editor.exportNormalized(wanted.commitId, true, wanted.clipRange, wanted.loudnessTarget,
                                             kCeilingDb, path, wanted.format, wanted.sampleRate,
                                             wanted.bitDepth, wanted.bitRate);
}

AudioExportService& AudioExportService::instance() {
  static AudioExportService service;
  return service;
}

bool AudioExportService::isCancelledError(const std::exception& error) {
  return isFailure(error, kExportCancelled);
}

Task<> AudioExportService::runEngineExport(OrvoEditorHandle editor, AudioExport wanted, QString outputPath) {
  // The service is reused, so the cancellation of an earlier export must not reach this one.
  cancelRequested_ = false;
  rendering_ = editor;
  begin(QStringLiteral("Exporting audio…"),
        {.onClose = [this] { launch(confirmThenCancel(), "Export"); }, .showCloseButton = bool(editor)});
  try {
    co_await write(editor, wanted, outputPath);
  } catch (const std::exception& error) {
    fail(error, wanted.format);
    co_return;
  }
  finish(1);
  AnalyticsService::instance().exportCompleted(wanted.clipRange.has_value(), wanted.format,
                                               secondsOf(wanted.clipRange));
  OrvoToast::show(QStringLiteral("Export successful!"),
                  {.type = OrvoToastType::Success,
                   .actionLabel = QStringLiteral("Open location"),
                   .onAction = [outputPath] { openExportLocation(outputPath); }});
}

Task<> AudioExportService::write(OrvoEditorHandle editor, AudioExport wanted, QString outputPath) {
  const UnfinishedFile file(outputPath);
  // Without an editor there is nothing to follow; exportNormalized() then throws, and fail() tells
  // the user.
  if (editor) follow(editor);
  const auto render = [=, path = file.path()] { return exportNormalized(editor, wanted, path); };
  co_await projects_.holdProjectDuring(
      [=] { return PerformanceService::trackExport(render, wanted.format); });
  // The engine may finish in spite of the cancellation, so even a whole render is dropped here,
  // before it can replace the older file.
  if (cancelRequested_) throw Cancelled(QStringLiteral("the user cancelled the export"));
  // From here on confirmThenCancel() and cancel() return at once, so nothing interrupts putting
  // the file in place.
  rendering_ = {};
  co_await file.finish();
}

void AudioExportService::finish(std::optional<double> progress) {
  rendering_ = {};
  // Retracts an open question; confirmThenCancel() then resumes and clears question_ itself.
  if (question_) question_->cancel();
  end(progress);
}

void AudioExportService::fail(const std::exception& error, const QString& format) {
  // The flag counts too, because a cancelled render can fail with another message.
  const bool isCancelled = cancelRequested_ || isCancelledError(error);
  finish(isCancelled ? std::optional(0.0) : std::nullopt);
  if (isCancelled) {
    OrvoToast::show(QStringLiteral("Export cancelled"));
    return;
  }
  AppLogger::error(QStringLiteral("Error exporting audio"), redactedEngineText(error));
  AnalyticsService::instance().exportFailed(QStringLiteral("render"), format);
  tellExportFailed(QStringLiteral("Export failed"), error);
}

Task<> AudioExportService::confirmThenCancel() {
  if (!rendering_ || cancelRequested_ || question_) co_return;
  hideNotice();
  const CancellationSource question;
  // The copy shares its state with the local one, so when finish() cancels it, the token below
  // shows it.
  question_ = question;
  const bool isConfirmed = co_await UIHelpers::showConfirmBottomSheet(
      {.title = QStringLiteral("Cancel export?"),
       .description = QStringLiteral("The export stops and any partially written file is discarded."),
       .actionText = QStringLiteral("Cancel export"),
       .isDestructive = true,
       .cancelText = QStringLiteral("Keep exporting"),
       .retract = question.token()});
  question_.reset();
  // Going on would let showNotice() bring back a notice that end() has removed.
  if (question.token().isCancelled()) co_return;  // The export has ended meanwhile.
  if (isConfirmed) {
    cancel();
  } else {
    showNotice();
  }
}

void AudioExportService::cancel() {
  if (!rendering_) return;
  // Set before the engine is called: should that call throw, write() and fail() still treat the
  // export as cancelled.
  cancelRequested_ = true;
  hideNotice();
  try {
    rendering_.cancelExportRender();
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("cancelExportRender failed"), redactedEngineText(error));
  }
}
