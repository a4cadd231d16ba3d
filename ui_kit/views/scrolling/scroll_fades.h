/*
 * Hands the two fade functions to QML through a singleton that keeps no state: the result depends
 * on the arguments alone, so it suits a binding.
 */
#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>

#include "ui_kit/views/scrolling/scroll_fade.h"

/// The ramps of scroll_fade, for views.
class ScrollFades : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  Q_INVOKABLE static double leading(double length, double maximum, double offset) {
    return scroll_fade::leadingFadeOpacity(length, maximum, offset);
  }
  Q_INVOKABLE static double trailing(double length, double maximum, double offset) {
    return scroll_fade::trailingFadeOpacity(length, maximum, offset);
  }
};
