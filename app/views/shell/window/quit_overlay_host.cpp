/*
 * Turns the quit sequence's signals into a cover over the window, and asks the questions that can
 * hold a quit up. The host keeps one cover: one signal creates or destroys it, the other gives it
 * words. The two coroutines share nothing with the host; each waits for a dialog and hands its
 * answer to the caller.
 */
#include "app/views/shell/window/quit_overlay_host.h"

#include <algorithm>
#include <array>

#include "app/services/editor/exports/audio_export_service.h"
#include "app/services/editor/exports/cut_list_export_service.h"
#include "app/services/lifecycle/unfinished_work.h"
#include "core/values/in_quotes.h"
#include "ui_kit/views/dialogs/ui_helpers.h"

QuitOverlayHost::QuitOverlayHost(QQuickWindow* window, AppQuitSequence& sequence) {
  blocksInput_ = sequence.blocksInput().listen(
      [this, window](bool blocks) { cover_ = blocks ? std::make_unique<LoadingCover>(window) : nullptr; });
  // Words need a cover, so a show that comes while input isn't blocked is passed over. A hide does
  // nothing here, since the words go with the cover.
  showsOverlay_ = sequence.showOverlay().listen([this](bool shows) {
    if (shows && cover_)
      cover_->say(
          QStringLiteral("Finishing up…"),
          QStringLiteral("Saving your changes and closing the audio engine. Please stand by, this only takes "
                         "a moment."));
  });
}

Task<bool> mayStopExports() {
  const std::array<ExportStatus*, 2> exports{&AudioExportService::instance(),
                                             &CutListExportService::instance()};
  // The second export is looked at only after the first one's answer, and the first refusal ends
  // the loop.
  for (ExportStatus* status : exports) {
    if (!status->isExporting.value()) continue;
    CancellationSource question;
    // Must live across the wait below: when the export's state changes under the open question,
    // this cancels the token and so retracts it. Declared after the source that it refers to, it
    // is gone before it.
    const auto end = status->isExporting.listen([&question](bool) { question.cancel(); });
    const bool isStopped = co_await UIHelpers::showConfirmBottomSheet(
        {.title = QStringLiteral("Quit while exporting?"),
         .description = QStringLiteral("The export stops, and no file is saved."),
         .actionText = QStringLiteral("Quit"),
         .isDestructive = true,
         .cancelText = QStringLiteral("Keep exporting"),
         .retract = question.token()});
    // Without a yes, the quit goes on only when the export ended by itself and succeeded. One that
    // failed meanwhile gives false.
    const bool isWritten = question.token().isCancelled() && status->hasSucceeded();
    if (!isStopped && !isWritten) co_return false;
  }
  co_return true;
}

Task<UnsavedChoice> askAboutUnsavedWork(std::vector<FailedSave> failed) {
  QStringList titles;
  for (const FailedSave& save : failed)
    titles << (save.title.isEmpty() ? QStringLiteral("A recording without a title") : inQuotes(save.title));
  const QString which = titles.join(QStringLiteral(", "));
  // A single save for which isWhy doesn't hold is enough for the sterner wording.
  const bool isOnItsWay = std::ranges::all_of(failed, &UnfinishedWork::isWhy);
  const auto choice = co_await UIHelpers::showConfirmActions<UnsavedChoice>(
      isOnItsWay ? QStringLiteral("Your last change isn't finished yet")
                 : QStringLiteral("Your latest changes aren't saved"),
      (isOnItsWay
           ? QStringLiteral("%1 is saved but for what you asked for last. If you quit now, that is lost.")
           : QStringLiteral("%1 couldn't be saved. If you quit now, the latest changes are lost."))
          .arg(which),
      {{.label = isOnItsWay ? QStringLiteral("Keep waiting") : QStringLiteral("Retry"),
        .value = UnsavedChoice::Retry,
        .isPrimary = true},
       {.label = QStringLiteral("Stay"), .value = UnsavedChoice::Stay},
       {.label = isOnItsWay ? QStringLiteral("Quit without it") : QStringLiteral("Quit without saving"),
        .value = UnsavedChoice::Quit,
        .isDestructive = true}},
      false);
  // A dialog that ends without a choice counts as Stay, so nothing is lost by closing it.
  co_return choice.value_or(UnsavedChoice::Stay);
}
