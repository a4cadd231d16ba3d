/*
 * Shows the export dialog as a modal, or hands the new opening to a dialog that is still open for
 * the same recording. `shown` refers to the latest dialog only weakly, so it finds a dialog
 * without keeping it alive.
 */
#include "app/state/export/export_popup.h"

#include <cmath>

#include "app/state/export/export_dialog.h"
#include "ui_kit/views/dialogs/ui_helpers.h"
#include "ui_kit/views/overlay/create_view.h"
#include "ui_kit/views/overlay/let_go_after_view.h"

namespace {
constexpr double kWidth = 520;
std::weak_ptr<ExportDialog> shown;
}  // namespace

ExportOpening ExportOpening::of(std::shared_ptr<TranscriptEditCubit> editing, const AccountHolders& account,
                                QString title) {
  // Made before `editing` is moved away below, since it reads the recording's id from it.
  const AudioService people(
      ContactRepository(account.session()->db()),
      [session = account.window().session] { return session->getUserId(); }, editing->recordingId());
  return {.editing = std::move(editing), .people = people, .title = std::move(title)};
}

Task<> ExportPopup::show(ExportOpening opening, ExportServices services) {
  if (const auto open = shown.lock(); open && !open->isClosed() && open->isFor(*opening.editing))
    co_return open->reopen(std::move(opening));
  const auto dialog = std::make_shared<ExportDialog>(std::move(opening), services);
  shown = dialog;
  launch(dialog->video()->restore(), "finding the source video");
  // The view gets a bare pointer, so this coroutine's shared one has to last until the modal has
  // ended.
  co_await UIHelpers::showAdaptiveModal(viewFile("ExportViews", "ExportPopup"),
                                        {{"dialog", QVariant::fromValue(dialog.get())}}, kWidth, true,
                                        dialog->whenLeft());
  dialog->close();
  letGoAfterView(dialog);
}
