#pragma once

#include <vector>

#include "app/attachments/cloud_storage.h"
#include "app/attachments/queue_switch.h"
#include "app/attachments/upload_backoff_registry.h"

/// The life of a queue of an account's files, of which there are several: each fills in what it holds, and
/// what it has to do before it starts.
///
///   class NotesQueue : public AccountQueue<NotesQueue> {
///     Task<> prepare();  // At each start, before anything is transferred. Its failure is the start's.
///     void watch();      // Fills `watches_`.
///     Task<QList<WantedAttachment>> wantedFiles();
///   };
template <class Queue>
class AccountQueue : public std::enable_shared_from_this<Queue> {
 public:
  /// Starts, or starts again.
  Task<> init() {
    const auto self = this->shared_from_this();
    co_await lifecycle_.run([self] { return self->start(); });
  }
  Task<> disposeWatchers() {
    const auto self = this->shared_from_this();
    cancelTransfers();
    co_await lifecycle_.run([self] { return self->stop(); });
  }
  /// Breaks off every transfer. None runs until `init`.
  void cancelTransfers() { cloud_->cancelAll(); }
  /// Stops for good.
  Task<> close() {
    closed_ = true;
    co_await disposeWatchers();
  }

 protected:
  explicit AccountQueue(Clock& clock) : backoff_(std::make_shared<UploadBackoffRegistry>(clock)) {}

  /// Makes the queue of a table. It asks `wantedFiles()` what this computer should hold.
  void makeQueue(std::shared_ptr<CloudStorage> cloud, AttachmentQueue::Setup setup) {
    cloud_ = std::move(cloud);
    database_ = setup.database;
    setup.remote = cloud_;
    setup.wanted = [weak = this->weak_from_this()]() -> Task<QList<WantedAttachment>> {
      const auto self = weak.lock();
      if (!self) throw Cancelled(QStringLiteral("the queue is gone"));
      return self->wantedFiles();
    };
    queue_ = AttachmentQueue::create(std::move(setup));
    syncing_ = std::make_shared<QueueSwitch>(queue_, [cloud = cloud_] { return cloud->holdTransfers(); });
  }

  std::shared_ptr<UploadBackoffRegistry> backoff_;
  std::shared_ptr<AttachmentQueue> queue_;
  std::shared_ptr<QueueSwitch> syncing_;
  /// They end with a stop.
  std::vector<WatchQuery> watches_;

 private:
  Task<> start() {
    if (closed_) co_return;
    Queue& self = static_cast<Queue&>(*this);
    cloud_->allowAll();
    co_await self.prepare();
    watches_.clear();
    self.watch();
    reconnected_ = backoff_->clearOnReconnect(database_->status());
    co_await syncing_->start();
  }
  Task<> stop() {
    watches_.clear();
    reconnected_.reset();
    cancelTransfers();
    co_await syncing_->stop();
  }

  std::shared_ptr<CloudStorage> cloud_;
  std::shared_ptr<Database> database_;
  AsyncMutex lifecycle_;
  std::shared_ptr<void> reconnected_;
  bool closed_ = false;
};
