#pragma once

#include <functional>

#include "sync/database.h"

/// One numbered step of the database's own history.
struct Migration {
  int version = 0;
  std::function<void(Transaction&)> run;
};

/// Runs every step that is newer than the database, in order and all in one transaction, and notes each in
/// the table `_migrations`. A failure leaves the database as it was. A database newer than the last step is
/// refused.
Task<> runMigrations(std::shared_ptr<Database> database, QList<Migration> migrations);
