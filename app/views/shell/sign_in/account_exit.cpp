/*
 * Runs the two ways out of an account as background tasks started from QML. Logging out is handed
 * to handleAccountLogout, while deletion asks twice, covers the window and turns each kind of
 * failure into a message. Both tasks hold shared ownership of the account, so it outlives the view
 * that started them.
 */
#include "app/views/shell/sign_in/account_exit.h"

#include "app/attachments/recordings/podcast_local_copies.h"
#include "app/views/shell/sign_in/account_logout.h"
#include "app/views/shell/window/loading_cover.h"
#include "ui_kit/views/dialogs/ui_helpers.h"

namespace {

// The account must already be owned by a shared_ptr, or shared_from_this throws. The cast is
// needed because that call returns a pointer to a base type.
std::shared_ptr<AccountCubit> shared(AccountCubit* account) {
  return std::static_pointer_cast<AccountCubit>(account->shared_from_this());
}

Task<bool> isSure() {
  const bool wantsIt = co_await UIHelpers::showConfirmBottomSheet(
      {.title = QStringLiteral("Delete your account?"),
       .description =
           QStringLiteral("This permanently removes your account and all of your recordings, contacts and "
                          "projects. This action cannot be undone."),
       .actionText = QStringLiteral("Continue"),
       .isDestructive = true});
  if (!wantsIt) co_return false;
  const auto word = co_await UIHelpers::showTextInputModal({.title = QStringLiteral("Confirm deletion"),
                                                            .label = QStringLiteral("Type DELETE to confirm"),
                                                            .actionText = QStringLiteral("Delete Account"),
                                                            .isDestructive = true});
  // Case doesn't matter, so "delete" passes too. A dismissed dialog gives no word and counts as a
  // no.
  co_return word && word->toUpper() == QLatin1String("DELETE");
}

}  // namespace

void AccountExit::logOut(AccountCubit* account) {
  launch(handleAccountLogout(shared(account)), "Logging out");
}

void AccountExit::deleteAccount(AccountCubit* account) {
  launch(handleAccountDeletion(shared(account)), "Deleting the account");
}

Task<> handleAccountDeletion(std::shared_ptr<AccountCubit> account) {
  // The account may close while the questions are open, so that is checked after them.
  if (account->isBusy() || !co_await isSure() || account->isClosed()) co_return;
  const auto cover = LoadingCover::saying(QStringLiteral("Deleting your account…"),
                                          QStringLiteral("Removing your data. This only takes a moment."));
  try {
    co_await account->deleteAccount();
  } catch (const LocalFilesLeft&) {
    // The account is already gone here, so the message must not suggest another try.
    UIHelpers::showErrorSnackBar(QStringLiteral(
        "Your account is deleted, but some of its files could not be removed from this computer."));
  } catch (const MultitrackSignOutBlocked&) {
    UIHelpers::showErrorSnackBar(
        QStringLiteral("Multitrack is still syncing. Try signing out again shortly."));
  } catch (const std::exception& error) {
    AppLogger::error(QStringLiteral("Account deletion failed"), error);
    UIHelpers::showErrorSnackBar(QStringLiteral("Failed to delete account. Please try again."));
  }
}
