#pragma once

#include "core/sqlite/transaction.h"
#include "core/wire/row_sync.h"
#include "sync/schema.h"

/// What is asked of the back end, with the number of the last uploaded write of each row to settle.
struct SyncQuestion {
  SyncRequest request;
  QList<qint64> settleUpTo;
};

/// Reads where the sync stands.
SyncQuestion nextQuestion(Reader& reader);

/// Writes the answer's rows and the new position. A row whose own writes wait for upload stays as it is, and
/// so does one that was uploaded since the question: the next question settles it.
///
/// A back end that lost what it held, was restored or is another one has a new history. It is read from its
/// start, and told of every row that it lacks or has otherwise, and of all that was deleted. The back end
/// alone decides what stands. Returns whether to ask again at once.
bool applyAnswer(Transaction& transaction, const Schema& schema, const SyncQuestion& question,
                 const SyncAnswer& answer);

/// Takes an uploaded transaction out of the queue. Its rows are to be settled by the back end's next answer.
void completeUpload(Transaction& transaction, const Schema& schema, qint64 number);

/// Empties every table, the upload queue and the sync's position. Full-text tables stay, empty. SQLite's
/// update hook doesn't hear of it.
void clearAccount(Transaction& transaction, const Schema& schema);
