#pragma once

#include <QKeyEvent>

/// Whether this is the key, pressed with exactly these modifiers; a keypad's keys count like others. Signs
/// and digits are told by their character: which key has them, and whether that takes Shift, is up to the
/// keyboard.
inline bool isKey(const QKeyEvent& event, int key, Qt::KeyboardModifiers modifiers) {
  const bool isLetter = key >= Qt::Key_A && key <= Qt::Key_Z;
  const bool isSign = key > Qt::Key_Space && key <= Qt::Key_AsciiTilde && !isLetter;
  const Qt::KeyboardModifiers ignored = Qt::KeypadModifier | (isSign ? Qt::ShiftModifier : Qt::NoModifier);
  return event.key() == key && (event.modifiers() & ~ignored) == (modifiers & ~ignored);
}
