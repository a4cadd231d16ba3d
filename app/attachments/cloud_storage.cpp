/*
 * Stops cloud transfers in two independent ways, a flag and a shared token, and opens downloads.
 * throwIfHeld() throws while either of the two is in force.
 */
#include "app/attachments/cloud_storage.h"

#include "app/attachments/transfers/upload_failures.h"

namespace {
constexpr int kLongestSilence = 60'000;
}  // namespace

void CloudStorage::cancelAll() {
  allCancelled_ = true;
  cancelRunning();
}

std::shared_ptr<void> CloudStorage::holdTransfers() {
  std::shared_ptr<void> hold = hold_.lock();
  // The member is weak and the callers share one token, so the stop ends once the last of them
  // lets go of it.
  if (!hold) hold_ = hold = std::make_shared<char>();
  cancelRunning();
  return hold;
}

void CloudStorage::throwIfHeld() const {
  if (allCancelled_ || !hold_.expired()) throw Cancelled(QStringLiteral("transfers are stopped"));
}

Task<std::unique_ptr<HttpStream>> CloudStorage::openFile(QString address, Cancellation cancellation) const {
  auto body = co_await http_.open({.address = address,
                                   .limit = kLongestSilence,
                                   .bulk = true,
                                   .signedIn = false,
                                   .cancellation = cancellation});
  if (body->status() != 200) throw AttachmentDownloadError(body->status());
  co_return body;
}
