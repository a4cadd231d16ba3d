#pragma once

#include "core/sqlite/transaction.h"
#include "sync/schema.h"

/// The oldest transaction that can go up now; 0 when there is none.
///
/// An edit goes up when all of its files are there. Who heard of it before could open neither this one nor
/// the one before, and that for as long as this computer has no network. What else was changed overtakes it.
qint64 nextToUpload(Reader& reader, const Schema& schema);
