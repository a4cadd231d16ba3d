/*
 * Watches the upload queue until it holds no write to recordings or orvos; writes to other tables
 * don't hold it up. The watch ends with the coroutine.
 */
#include "app/state/powersync/edits_sent.h"

Task<> editsSent(std::shared_ptr<Database> account) {
  if (!account || !account->status().state().connected) co_return;
  const SharedResult<> sent;
  const WatchQuery waiting = account->watch(
      [](Reader& reader) {
        return reader.number(
            "SELECT EXISTS (SELECT 1 FROM ps_crud WHERE json_extract(data, '$.type') IN ('recordings', "
            "'orvos'))");
      },
      [sent](qint64 areWaiting) {
        if (!areWaiting) sent.set();
      });
  co_await sent;
}
