#pragma once

#include "app/state/holders/window_holders.h"

/// After an update, tells once what got better, as soon as Home is first shown.
class WhatsNewOnLaunch : public QObject {
  Q_OBJECT

 public:
  WhatsNewOnLaunch(WindowHolders& holders, Preferences& preferences);

 private:
  void followRoute();
  Task<> run();

  WindowHolders& holders_;
  Preferences& preferences_;
  bool hasRun_ = false;
};
