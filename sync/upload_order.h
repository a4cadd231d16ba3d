#pragma once

#include "core/sqlite/transaction.h"
#include "sync/schema.h"

/// What this transaction writes goes up once these files are uploaded: who heard of an edit before could open
/// neither this one nor the one before, and that for as long as this computer has no network.
void sendAfterFiles(Transaction& transaction, const QStringList& files);

/// The oldest transaction that can go up now; 0 when there is none. Others overtake one that waits for its
/// files: the back end merges them alike in any order.
qint64 nextToUpload(Reader& reader, const Schema& schema);
