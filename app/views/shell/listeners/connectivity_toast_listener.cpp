/*
 * Keeps one toast in step with the connection. Reports of the network go to `update`, which shows
 * the toast at once on a loss but waits 750 ms before it hides it. A change of the session's state
 * only rewrites a toast that is already up, when the user's being signed in or out calls for the
 * other text.
 */
#include "app/views/shell/listeners/connectivity_toast_listener.h"

using namespace std::chrono_literals;

ConnectivityToastListener::ConnectivityToastListener(ConnectivityService& connectivity,
                                                     std::shared_ptr<PowerSyncCubit> session, Clock& clock)
    : session_(std::move(session)), clock_(clock) {
  changes_ = connectivity.onConnectivityChange([this](bool online) { update(online); });
  connect(session_.get(), &CubitBase::stateChanged, this, [this] {
    if (toast_ && isSignedOut() != wasSignedOut_) show();
  });
  // A start without a connection is told of at once, with no change to wait for.
  update(connectivity.isConnected());
}

ConnectivityToastListener::~ConnectivityToastListener() { hide(); }

void ConnectivityToastListener::update(bool online) {
  if (!online) {
    // A loss within the 750 ms drops the pending hide, so a flicker leaves the toast as it is.
    restore_.reset();
    if (!std::exchange(isVisible_, true)) show();
  } else if (!restore_) {
    // Only the first report starts the wait: online at 0 and again at 500 ms still hides at 750.
    restore_ = clock_.startTimer(750ms, [this] {
      if (std::exchange(isVisible_, false)) hide();
      restore_.reset();
    });
  }
}

bool ConnectivityToastListener::isSignedOut() const {
  const PowerSyncStatus status = session_->status();
  // Until the session has started up, nobody is known to be signed out, so the text about syncing
  // is used.
  return status != PowerSyncStatus::Initial && status != PowerSyncStatus::Initializing &&
         !session_->isLoggedIn();
}

void ConnectivityToastListener::show() {
  // Kept to compare with later states, so that only a change of the text shows the toast again.
  wasSignedOut_ = isSignedOut();
  toast_ = OrvoToast::show(wasSignedOut_
                               ? QStringLiteral("You're offline. You can sign in once you're back online.")
                               : QStringLiteral("You're offline. Changes will sync when you're back online."),
                           {.type = OrvoToastType::Error,
                            .title = QStringLiteral("No internet connection"),
                            .leadingIcon = QStringLiteral("warning_circle"),
                            .leadingIconColor = QColor(0xDF, 0x7B, 0x00),
                            .dedupeKey = QStringLiteral("connectivity-offline"),
                            .onDismissed = [this] {
                              // Clearing `isVisible_` lets the next report of a loss show a new
                              // toast.
                              toast_.reset();
                              isVisible_ = false;
                              restore_.reset();
                            }});
}

void ConnectivityToastListener::hide() {
  // `toast_` is emptied before the dismissal. The destructor comes here too, as the toast's
  // callback holds `this`.
  if (const auto toast = std::exchange(toast_, std::nullopt)) OrvoToast::dismiss(*toast);
}
