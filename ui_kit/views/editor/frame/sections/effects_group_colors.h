#pragma once

#include <QtQml/qqmlregistration.h>

#include "ui_kit/theme/theme.h"

namespace EffectsControlsModes {
Q_NAMESPACE
QML_NAMED_ELEMENT(EffectsControlsMode)
/// Which of its two bodies a section shows.
enum Value { Basic, Advanced };
Q_ENUM_NS(Value)
}  // namespace EffectsControlsModes
using EffectsControlsMode = EffectsControlsModes::Value;

/// The colours of switches that lie on a group of effects.
class EffectsGroupColors : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON
  Q_PROPERTY(QColor track READ track NOTIFY changed)
  Q_PROPERTY(QColor selection READ selection NOTIFY changed)

 public:
  static EffectsGroupColors* create(QQmlEngine*, QJSEngine*) {
    static EffectsGroupColors colors;
    QJSEngine::setObjectOwnership(&colors, QJSEngine::CppOwnership);
    return &colors;
  }

  static QColor track() { return theme().dark() ? theme().bg3() : theme().bg4(); }
  static QColor selection() { return theme().hoverElevation(track()); }

 Q_SIGNALS:
  void changed();

 private:
  EffectsGroupColors() { connect(&theme(), &Theme::changed, this, &EffectsGroupColors::changed); }
  static Theme& theme() { return Theme::instance(); }
};
