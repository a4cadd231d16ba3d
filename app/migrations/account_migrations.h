#pragma once

#include <memory>

#include "sync/database.h"

/// Brings an account's database to version 9: full text of recordings, contacts and folders, found by any
/// three letters in a row, who speaks in which recording, and whose voice it is. Run it each time the
/// database was opened. A failure leaves the file as it was.
Task<> migrate(std::shared_ptr<Database> database);

/// Opens an account's file, or makes it, ready for use. A damaged one is set aside.
Task<std::shared_ptr<Database>> openAccountDatabase(QString path,
                                                    const Clock& clock = SystemClock::instance());
