#pragma once

#include "app/services/online/connectivity_service.h"
#include "app/state/powersync/power_sync_cubit.h"
#include "ui_kit/views/toasts/orvo_toast.h"

/// Tells that the computer is offline. The notice goes by itself, or once the connection has been back for a
/// moment, and comes again with the next loss only.
class ConnectivityToastListener : public QObject {
  Q_OBJECT

 public:
  ConnectivityToastListener(ConnectivityService& connectivity, std::shared_ptr<PowerSyncCubit> session,
                            Clock& clock = SystemClock::instance());
  ~ConnectivityToastListener() override;

 private:
  void update(bool online);
  void show();
  void hide();
  /// Whether the sign-in page is shown.
  bool isSignedOut() const;

  std::shared_ptr<PowerSyncCubit> session_;
  Clock& clock_;
  Subscription changes_;
  Clock::Timer restore_;
  bool isVisible_ = false;
  bool wasSignedOut_ = false;
  std::optional<OrvoToast::Item> toast_;
};
