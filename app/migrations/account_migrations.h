#pragma once

#include <memory>

#include "sync/database.h"

/// Brings an account's database to version 8: full text of recordings, contacts and folders, found by any
/// three letters in a row, and who speaks in which recording. Run it each time the database was opened. A
/// failure leaves the file as it was.
Task<> migrate(std::shared_ptr<Database> database);

/// Opens an account's file, or makes it, ready for use. One that is no database any more is set aside.
Task<std::shared_ptr<Database>> openAccountDatabase(QString path);
