#pragma once

#include "testing/view_driver.h"
#include "ui_kit/theme/theme.h"

/// Saves the window once dark and once light, for people to look at, and leaves it dark.
inline void shootBoth(ViewDriver& view, const QString& name) {
  for (const bool dark : {false, true}) {
    Theme::instance().setDark(dark);
    view.shoot(name + (dark ? "-dark" : "-light"));
  }
}
