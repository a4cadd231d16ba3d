/*
 * Declares a sync source that combines the connectivity service, the session's queue and the
 * multitrack cubit; the setters connect to the last two, and the getters return what was found.
 */
#pragma once

#include "app/services/online/connectivity_service.h"
#include "app/state/multitrack/multitrack_cubit.h"
#include "core/waiting/generation.h"
#include "ui_kit/views/editor/model/page/sync_source.h"

/// Whether the changes of the open preparation are saved, and have reached the back end.
class PreparationSync : public SyncSource {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(PowerSyncCubit* session MEMBER session_ WRITE setSession REQUIRED)
  Q_PROPERTY(MultitrackCubit* multitrack MEMBER multitrack_ WRITE setMultitrack REQUIRED)

 public:
  explicit PreparationSync(QObject* parent = nullptr);
  void setSession(PowerSyncCubit* session);
  void setMultitrack(MultitrackCubit* multitrack);

  bool isOnline() const override { return connectivity_.isConnected(); }
  bool isUploading() const override { return isUploading_; }
  bool isUnsaved() const override { return isUnsaved_; }

 private:
  void followAccount();
  void multitrackChanged();
  Task<> look();

  // Must stay above `online_`: members are initialised in this order, and the constructor
  // subscribes through this reference.
  ConnectivityService& connectivity_ = ConnectivityService::instance();
  Subscription online_;
  PowerSyncCubit* session_ = nullptr;
  MultitrackCubit* multitrack_ = nullptr;
  // Kept to notice when the session has another queue.
  std::shared_ptr<MultitrackAttachmentQueue> queue_;
  WatchQuery files_;
  Generation looks_;
  QString preparationId_;
  // Starts as true, so that nothing counts as uploaded before a look has answered.
  bool isUploading_ = true;
  bool isUnsaved_ = false;
};
