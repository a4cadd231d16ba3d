/*
 * Wraps the upload queue in a callback that shares its ownership; a file's record step runs with
 * the transaction that saveFile() passes in. A null queue gives an empty account.
 */
#include "app/state/engine/saved_files_account.h"

namespace {

Task<> queueFile(std::shared_ptr<PodcastAttachmentQueue> queue, PodcastAsset asset, qint64 bytes,
                 std::function<void(Transaction&)> record) {
  co_await queue->saveFile(asset.id, bytes, asset,
                           [record](Transaction& transaction, const Attachment&) { record(transaction); });
}

}  // namespace

SavedFilesAccount savedFilesAccount(const std::shared_ptr<PodcastAttachmentQueue>& queue) {
  if (!queue) return {};
  return {queue->repository().ownerId(), std::bind_front(queueFile, queue)};
}
