#pragma once

#include "app/state/account/account_cubit.h"

/// Asks what to keep, then logs out behind a loading screen. Work that exists only on this computer is never
/// deleted unasked. Does nothing while another action on the account runs.
Task<> handleAccountLogout(std::shared_ptr<AccountCubit> account);
