#pragma once

#include "app/state/holders/window_holders.h"

/// After an update, tells once what got better, as soon as Home is first shown.
class WhatsNewOnLaunch : public QObject {
  Q_OBJECT

 public:
  WhatsNewOnLaunch(WindowHolders& holders, Preferences& preferences, AuthSession& auth);

 private:
  void followRoute();
  Task<> run();
  /// Who has to sign in again is asked that first.
  Task<> waitForSession();

  WindowHolders& holders_;
  Preferences& preferences_;
  AuthSession& auth_;
  Subscription expiry_;
  bool hasRun_ = false;
};
