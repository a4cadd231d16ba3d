#pragma once

#include "app/state/powersync/power_sync_cubit.h"

/// Tells the user what becomes of local copies, as the account's storage notices it.
class PodcastSyncNotifications : public QObject {
  Q_OBJECT

 public:
  explicit PodcastSyncNotifications(std::shared_ptr<PowerSyncCubit> session);

  /// Empty when there is nothing to tell.
  static QString textOf(PodcastStorageNotice notice, qint64 protectedCount);

 private:
  void followStorage();
  void storageChanged();

  std::shared_ptr<PowerSyncCubit> session_;
  std::shared_ptr<PodcastStorageCubit> storage_;
  qint64 toldSerial_ = 0;
};
