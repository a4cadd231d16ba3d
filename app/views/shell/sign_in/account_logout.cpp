/*
 * Asks what should happen to the local library, then logs out behind a loading cover. Removing it
 * can be blocked by work that hasn't uploaded or copies that can't be verified, and the outcome
 * then leads to a second question. Keeping the library is the way out offered in both questions.
 */
#include "app/views/shell/sign_in/account_logout.h"

#include "app/attachments/recordings/podcast_local_copies.h"
#include "app/views/shell/window/loading_cover.h"
#include "ui_kit/views/dialogs/ui_helpers.h"

namespace {

enum class Choice { Keep, Remove, Cancel };
// Settled means that there is nothing more to ask, not that the logout worked: a general failure
// ends up here too, after its message.
enum class Outcome { Settled, UnsavedChanges, UnverifiedCopies };

Task<Outcome> logOutBehindOverlay(std::shared_ptr<AccountCubit> account, AccountCubit::Logout options) {
  const auto cover = LoadingCover::saying(
      QStringLiteral("Logging out…"),
      options.keepLocalData
          ? QStringLiteral("Saving your library for next time. This only takes a moment.")
          : QStringLiteral("Removing your library from this computer. This only takes a moment."));
  try {
    co_await account->logout(options);
  } catch (const LocalCopyRemovalBlocked& blocked) {
    // Blocked removals show no error here, as the caller turns them into the second question.
    co_return blocked.needsVerification ? Outcome::UnverifiedCopies : Outcome::UnsavedChanges;
  } catch (const MultitrackSignOutBlocked&) {
    co_return Outcome::UnsavedChanges;
  } catch (const LocalFilesLeft&) {
    UIHelpers::showErrorSnackBar(QStringLiteral(
        "You are logged out, but some of your files could not be removed from this computer."));
  } catch (const std::exception& error) {
    AppLogger::error(QStringLiteral("Logging out failed"), error);
    UIHelpers::showErrorSnackBar(QStringLiteral("Failed to log out. Please try again."));
  }
  co_return Outcome::Settled;
}

Task<Choice> askWhatToKeep() {
  const auto choice = co_await UIHelpers::showConfirmActions<Choice>(
      QStringLiteral("Log out?"),
      QStringLiteral("Keep your library on this computer for next time, or remove it if others use this "
                     "computer. Your uploaded work stays safe in your account."),
      {{.label = QStringLiteral("Keep and Log Out"), .value = Choice::Keep, .isPrimary = true},
       {.label = QStringLiteral("Remove and Log Out"), .value = Choice::Remove},
       {.label = QStringLiteral("Cancel"), .value = Choice::Cancel}});
  // Dismissing the dialog gives no value and counts as Cancel, so nothing happens to the account
  // or its files.
  co_return choice.value_or(Choice::Cancel);
}

Task<Choice> askWhetherToLoseWork(Outcome blocked) {
  const auto choice = co_await UIHelpers::showConfirmActions<Choice>(
      QStringLiteral("Some changes haven't uploaded yet"),
      blocked == Outcome::UnverifiedCopies
          ? QStringLiteral("Your older local copies could not be verified. Connect to the internet and try "
                           "again. Your local files have been kept.")
          : QStringLiteral(
                "Some changes haven't uploaded yet. Keep your library and they'll upload next time "
                "you sign in, or delete them for good."),
      {{.label = QStringLiteral("Keep and Log Out"), .value = Choice::Keep, .isPrimary = true},
       {.label = QStringLiteral("Delete and Log Out"), .value = Choice::Remove, .isDestructive = true},
       {.label = QStringLiteral("Cancel"), .value = Choice::Cancel}});
  co_return choice.value_or(Choice::Cancel);
}

}  // namespace

Task<> handleAccountLogout(std::shared_ptr<AccountCubit> account) {
  // Checked before the first question, so a running action on the account isn't joined by a
  // logout.
  if (account->isBusy()) co_return;
  Choice choice = co_await askWhatToKeep();
  if (choice == Choice::Remove) {
    // Neither option is set on the first try, so unsynced work can still block the removal.
    // Discarding it takes a second, explicit answer.
    const Outcome outcome = co_await logOutBehindOverlay(account, {});
    if (outcome == Outcome::Settled) co_return;
    // Overwrites the first answer on purpose: Remove, then blocked, then Keep falls through to the
    // last line and logs out with the library kept. Cancel matches neither branch and leaves the
    // user logged in.
    choice = co_await askWhetherToLoseWork(outcome);
    if (choice == Choice::Remove) co_await logOutBehindOverlay(account, {.discardUnsynced = true});
  }
  if (choice == Choice::Keep) co_await logOutBehindOverlay(account, {.keepLocalData = true});
}
