/*
 * Checks the key table and typedText() with key events that press() makes. The first two tests
 * send modifiers and held keys through commandFor(), the third compares the labels that of()
 * gives, and the last separates printable text from keys that must not begin a correction.
 */
#include "ui_kit/views/editor/model/keys/editor_keys.h"

#include <gtest/gtest.h>

namespace {

QKeyEvent press(int key, Qt::KeyboardModifiers modifiers = {}, const QString& text = {},
                bool repeats = false) {
  // The defaults describe a first press without modifiers or text, so a case names only what
  // matters to it.
  return {QEvent::KeyPress, key, modifiers, text, repeats};
}

}  // namespace

TEST(EditorKeys, AKeyAsksOnlyWithExactlyItsModifiers) {
  using enum EditorCommand;
  const struct {
    int key;
    Qt::KeyboardModifiers modifiers;
    // Empty where the key must ask for nothing.
    std::optional<EditorCommand> command;
  } cases[] = {
      {Qt::Key_Z, Qt::ControlModifier, Undo},
      {Qt::Key_Z, Qt::MetaModifier, Undo},
      {Qt::Key_Z, Qt::ControlModifier | Qt::ShiftModifier, Redo},
      {Qt::Key_Z, Qt::ControlModifier | Qt::AltModifier, {}},
      {Qt::Key_Z, Qt::ControlModifier | Qt::MetaModifier, {}},
      {Qt::Key_Z, {}, {}},
      {Qt::Key_Delete, {}, Delete},
      {Qt::Key_Delete, Qt::ControlModifier, {}},
      {Qt::Key_Left, Qt::ShiftModifier, ExtendToPreviousWord},
      {Qt::Key_Left, Qt::ShiftModifier | Qt::AltModifier, ExtendToPreviousWord},
      {Qt::Key_Left, Qt::ControlModifier, PreviousWord},
      {Qt::Key_Down, Qt::AltModifier, NextTopic},
      {Qt::Key_Enter, Qt::KeypadModifier, Enter},
      {Qt::Key_Slash, Qt::ControlModifier, ShowShortcuts},
      {Qt::Key_Slash, Qt::ControlModifier | Qt::ShiftModifier, ShowShortcuts},  // On a German keyboard.
  };
  for (const auto& each : cases)
    EXPECT_EQ(EditorKeys::commandFor(press(each.key, each.modifiers)), each.command) << each.key;
}

TEST(EditorKeys, AHeldKeyRepeatsOnlyWhereThatMakesSense) {
  // The row for Right leaves repeats at true. Those for Return and Alt+Down set it to false, so
  // only their first press counts.
  EXPECT_EQ(EditorKeys::commandFor(press(Qt::Key_Right, {}, {}, true)), EditorCommand::NextWord);
  EXPECT_FALSE(EditorKeys::commandFor(press(Qt::Key_Return, {}, {}, true)));
  EXPECT_FALSE(EditorKeys::commandFor(press(Qt::Key_Down, Qt::AltModifier, {}, true)));
}

TEST(EditorKeys, LabelsAreThoseOfTheKeysThatAct) {
  EXPECT_EQ(EditorKeys::of(EditorCommand::Redo).display(), "Ctrl+Shift+Z");
  EXPECT_EQ(EditorKeys::of(EditorCommand::PreviousTopic).display(), "Alt+↑");
  // Ctrl+Shift+→ and Alt+Shift+→ extend too, but the row with Shift alone comes first in the
  // table.
  EXPECT_EQ(EditorKeys::of(EditorCommand::ExtendToNextWord).display(), "Shift+→");
  EXPECT_TRUE(EditorKeys::of(EditorCommand::DeleteSelection).isEmpty());
}

TEST(EditorKeys, OnlyPrintableTextBeginsACorrection) {
  EXPECT_EQ(EditorKeys::typedText(press(Qt::Key_A, Qt::ShiftModifier, "A")), "A");
  // typedText() looks at the text and not at the key code, so 0 will do. The emoji is two QChars,
  // and neither is a control character.
  EXPECT_EQ(EditorKeys::typedText(press(0, {}, QString::fromUtf8("😀"))), QString::fromUtf8("😀"));
  // In order, these fail by the Ctrl modifier, blank text, two control characters, the repeat, and
  // having no text.
  for (const QKeyEvent& other : {press(Qt::Key_A, Qt::ControlModifier, "a"), press(Qt::Key_Space, {}, " "),
                                 press(Qt::Key_Return, {}, "\r"), press(Qt::Key_Delete, {}, "\x7f"),
                                 press(Qt::Key_A, {}, "a", true), press(Qt::Key_Shift)})
    EXPECT_EQ(EditorKeys::typedText(other), "") << other.key();
}
