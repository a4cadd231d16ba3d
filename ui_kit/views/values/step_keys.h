/*
 * Translates arrow, Home and End keys into requests that don't name a value.
 */
#pragma once

#include <QKeyEvent>

enum class StepKey { None, Decrease, Increase, Minimum, Maximum };

/// What a key asks of a value control.
inline StepKey stepKey(const QKeyEvent& event) {
  // Keypad keys carry their own modifier, which is let through; with Ctrl, Shift or Alt the key
  // asks for nothing.
  if (event.modifiers() & ~Qt::KeypadModifier) return StepKey::None;
  switch (event.key()) {
    case Qt::Key_Left:
    case Qt::Key_Down:
      return StepKey::Decrease;
    case Qt::Key_Right:
    case Qt::Key_Up:
      return StepKey::Increase;
    case Qt::Key_Home:
      return StepKey::Minimum;
    case Qt::Key_End:
      return StepKey::Maximum;
    default:
      return StepKey::None;
  }
}
