#include "app/state/trash/trash_actions.h"

#include <QPointer>

#include "app/l10n/app_localizations.h"
#include "ui_kit/views/dialogs/ui_helpers.h"

QVariant TrashActions::menuActions() {
  const auto empty = [this] { launch(confirmEmptyTrash(), "Emptying the trash"); };
  return QVariant::fromValue(ActionGroups{{{.icon = "trash", .label = "Empty", .onTap = empty}}});
}

Task<> TrashActions::confirmEmptyTrash() {
  const QPointer<TrashActions> self(this);
  const auto trash = trash_;
  const TrashState asked = trash->state();
  if (asked.isEmpty()) co_return;
  const bool agreed = co_await UIHelpers::showConfirmBottomSheet(
      {.title = "Empty Recently Deleted?",
       .description = AppLocalizations::trashEmptyConfirmDescription(asked.count()),
       .actionText = "Empty",
       .isDestructive = true});
  if (!agreed || !self) co_return;
  co_await trash->emptyTrash(asked);
  if (self) selection_.trashEmptied();
}
