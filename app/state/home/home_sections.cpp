/*
 * Passes the trash's change signal on as its own, so that the properties bound to it are read
 * again, and runs the emptying as a coroutine that goes on past the question only with the user's
 * consent.
 */
#include "app/state/home/home_sections.h"

#include <QPointer>

#include "app/l10n/app_localizations.h"
#include "ui_kit/views/dialogs/ui_helpers.h"

HomeSections::HomeSections(HomeSelection& selection, OtherSections others)
    : selection_(selection), others_(std::move(others)) {
  if (others_.trash) connect(others_.trash.get(), &TrashSection::changed, this, &HomeSections::trashChanged);
}

QVariant HomeSections::trashActions() {
  const auto empty = [this] { launch(confirmEmptyTrash(), "Emptying the trash"); };
  return QVariant::fromValue(ActionGroups{{{.icon = "trash", .label = "Empty", .onTap = empty}}});
}

Task<> HomeSections::confirmEmptyTrash() {
  const QPointer<HomeSections> self(this);
  if (trashIsEmpty()) co_return;
  // This copy of the shared pointer keeps the trash alive across both waits, even if this object
  // is destroyed meanwhile, which `self` tells.
  const auto trash = others_.trash;
  const bool agreed = co_await UIHelpers::showConfirmBottomSheet(
      {.title = "Empty Recently Deleted?",
       .description = AppLocalizations::trashEmptyConfirmDescription(trash->count()),
       .actionText = "Empty",
       .isDestructive = true});
  if (!agreed || !self) co_return;
  co_await trash->empty();
  if (self) selection_.clear();
}
