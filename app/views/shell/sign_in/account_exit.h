#pragma once

#include "app/state/account/account_cubit.h"

/// Both ways out of an account, for views. Each asks first, and says what came of it.
class AccountExit : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  Q_INVOKABLE static void logOut(AccountCubit* account);
  /// Everywhere, with all that is in it.
  Q_INVOKABLE static void deleteAccount(AccountCubit* account);
};

/// Asks twice, the second time for a typed word, then deletes the account behind a loading screen. Does
/// nothing while another action on the account runs.
Task<> handleAccountDeletion(std::shared_ptr<AccountCubit> account);
