/*
 * Gives QML a divider color that is read from the theme on each call, and passes on the theme's
 * change signal so bindings update.
 */
#pragma once

#include "ui_kit/theme/theme.h"

/// The one-pixel lines between the window's large parts.
class ShellDivider : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON
  Q_PROPERTY(QColor shellDividerColor READ shellDividerColor NOTIFY changed)

 public:
  ShellDivider() { connect(&Theme::instance(), &Theme::changed, this, &ShellDivider::changed); }

  static QColor shellDividerColor() {
    return QColor::fromRgb(Theme::instance().dark() ? 0x303030 : 0xE2E2E5);
  }

 Q_SIGNALS:
  void changed();
};
