#pragma once

#include "sync/database.h"

/// Ends when the back end has every edit of the account's recordings, and at once without a network.
Task<> editsSent(std::shared_ptr<Database> account);
