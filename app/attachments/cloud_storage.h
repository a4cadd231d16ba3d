#pragma once

#include "core/http/http_client.h"
#include "sync/attachment.h"

/// What the cloud's side of every queue shares: transfers that can be broken off, after which the rows stay
/// queued, and downloads from the object store.
class CloudStorage : public RemoteStorage {
 public:
  explicit CloudStorage(Clock& clock) : http_({}, {}, clock) {}

  /// Objects in the cloud are never deleted from here.
  Task<> deleteFile(Attachment) override { co_return; }

  /// Breaks off all that run, and all that come, until `allowAll`.
  void cancelAll();
  void allowAll() { allCancelled_ = false; }
  bool isAllCancelled() const { return allCancelled_; }
  /// All that run, and all that come as long as the result lives.
  [[nodiscard]] std::shared_ptr<void> holdTransfers();

 protected:
  virtual void cancelRunning() = 0;
  /// Throws Cancelled while no transfer may run.
  void throwIfHeld() const;
  /// The file at an address of the object store. Throws AttachmentDownloadError for any answer but the file.
  Task<std::unique_ptr<HttpStream>> openFile(QString address, Cancellation cancellation) const;
  const HttpClient& http() const { return http_; }

 private:
  HttpClient http_;
  bool allCancelled_ = false;
  std::weak_ptr<void> hold_;
};
