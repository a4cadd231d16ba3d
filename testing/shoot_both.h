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

/// A whole page: at its size, and at that of most people's screens.
inline void shootPage(ViewDriver& view, const QString& name) {
  shootBoth(view, name);
  const QSize size = view.window().size();
  view.resize({1920, 1080});
  shootBoth(view, name + "-wide");
  view.resize(size);
}
