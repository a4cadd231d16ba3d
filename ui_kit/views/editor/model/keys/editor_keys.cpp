/*
 * Turns key events into editor commands, and commands into the labels of their keys, both from the
 * one table in bindings(). commandFor() takes the command of the row that bindingFor() finds,
 * while of() searches the same rows by command. Both searches stop at the first match, so the
 * order of the rows counts. typedText() doesn't use the table: it picks out the keys whose text
 * may begin a correction.
 */
#include "ui_kit/views/editor/model/keys/editor_keys.h"

#include <algorithm>

#include "ui_kit/window/pressed_key.h"

std::span<const EditorKeyBinding> EditorKeys::bindings() {
  const auto text = [](const char* label) { return QString::fromUtf8(label); };
  const auto plain = [&](const char* label) { return OrvoShortcut{text(label)}; };
  const auto ctrl = [&](const char* label) { return OrvoShortcut{text(label), true}; };
  const auto ctrlShift = [&](const char* label) { return OrvoShortcut{text(label), true, true}; };
  const auto alt = [&](const char* label) { return OrvoShortcut{text(label), false, false, true}; };
  const auto shift = [&](const char* label) { return OrvoShortcut{text(label), false, true}; };
  const auto altShift = [&](const char* label) { return OrvoShortcut{text(label), false, true, true}; };
  using enum EditorCommand;
  using enum EditorKeyReach;
  // Built on the first call and then kept, so spans and the pointers from bindingFor() stay valid
  // between calls. The last two values of a row are repeats and reach; a row that leaves them out
  // gets true and Text.
  static const std::vector<EditorKeyBinding> table{
      {ctrl("C"), Qt::Key_C, Copy},
      {ctrl("X"), Qt::Key_X, Cut},
      {ctrl("V"), Qt::Key_V, Paste},
      {plain("Delete"), Qt::Key_Delete, Delete},
      {plain("Backspace"), Qt::Key_Backspace, Backspace},
      {plain("Enter"), Qt::Key_Return, Enter, false},
      {ctrl("Z"), Qt::Key_Z, Undo, true, Controls},
      {ctrlShift("Z"), Qt::Key_Z, Redo, true, Controls},
      {ctrl("A"), Qt::Key_A, SelectAll},
      {plain("Space"), Qt::Key_Space, TogglePlayback, true, Controls},
      {plain("Esc"), Qt::Key_Escape, ClearSelection},
      {plain("←"), Qt::Key_Left, PreviousWord},
      {plain("→"), Qt::Key_Right, NextWord},
      {shift("←"), Qt::Key_Left, ExtendToPreviousWord},
      {shift("→"), Qt::Key_Right, ExtendToNextWord},
      // Screen readers say whole words after these.
      {ctrl("←"), Qt::Key_Left, PreviousWord},
      {ctrl("→"), Qt::Key_Right, NextWord},
      {ctrlShift("←"), Qt::Key_Left, ExtendToPreviousWord},
      {ctrlShift("→"), Qt::Key_Right, ExtendToNextWord},
      {altShift("←"), Qt::Key_Left, ExtendToPreviousWord},
      {altShift("→"), Qt::Key_Right, ExtendToNextWord},
      {alt("↑"), Qt::Key_Up, PreviousTopic, false, Controls},
      {alt("↓"), Qt::Key_Down, NextTopic, false, Controls},
      {ctrlShift("I"), Qt::Key_I, InsertSilence},
      {ctrl("E"), Qt::Key_E, Correct},
      {ctrl("T"), Qt::Key_T, AdjustTiming},
      {ctrlShift("K"), Qt::Key_K, ChangeSpeaker},
      {ctrlShift("E"), Qt::Key_E, ExportSelection},
      {ctrlShift("R"), Qt::Key_R, Reset},
      {plain("Menu"), Qt::Key_Menu, ShowMenu, false},
      {ctrl("F"), Qt::Key_F, Search, true, Fields},
      {ctrl("/"), Qt::Key_Slash, ShowShortcuts, true, Controls},
      {alt("←"), Qt::Key_Left, Back, false, Controls},
  };
  return table;
}

const EditorKeyBinding* EditorKeys::bindingFor(const QKeyEvent& event) {
  // Key releases arrive as QKeyEvent too and would otherwise match the same row a second time.
  if (event.type() != QEvent::KeyPress) return nullptr;
  const auto asksFor = [&](const EditorKeyBinding& binding) {
    const Qt::KeyboardModifiers others = (binding.shift ? Qt::ShiftModifier : Qt::NoModifier) |
                                         (binding.alt ? Qt::AltModifier : Qt::NoModifier);
    const auto isPressed = [&](Qt::KeyboardModifier primary) {
      // Qt reports the Enter of the keypad as a key of its own, so the row for Return has to ask
      // for both.
      return isKey(event, binding.key, others | primary) ||
             (binding.key == Qt::Key_Return && isKey(event, Qt::Key_Enter, others | primary));
    };
    // Ctrl and Meta are tried one after the other and never together, so Ctrl+Meta+Z matches
    // neither try and asks for nothing.
    return (binding.repeats || !event.isAutoRepeat()) &&
           (binding.primary ? isPressed(Qt::ControlModifier) || isPressed(Qt::MetaModifier)
                            : isPressed(Qt::NoModifier));
  };
  const auto found = std::ranges::find_if(bindings(), asksFor);
  return found == bindings().end() ? nullptr : &*found;
}

std::optional<EditorCommand> EditorKeys::commandFor(const QKeyEvent& event) {
  const EditorKeyBinding* binding = bindingFor(event);
  return binding ? std::optional(binding->command) : std::nullopt;
}

QString EditorKeys::typedText(const QKeyEvent& event) {
  // Shift is left out because capitals need it.
  constexpr Qt::KeyboardModifiers commands = Qt::ControlModifier | Qt::MetaModifier | Qt::AltModifier;
  if (event.type() != QEvent::KeyPress || event.isAutoRepeat() || (event.modifiers() & commands)) return {};
  const QString text = event.text();
  // Enter and Delete carry control characters as their text, such as "\r" and "\x7f", and one of
  // these rejects the whole text. The trim also turns down a lone space, which the table gives to
  // TogglePlayback.
  const bool isControl = std::ranges::any_of(text, [](QChar c) { return c < u' ' || c == u'\x7f'; });
  return isControl || text.trimmed().isEmpty() ? QString() : text;
}

OrvoShortcut EditorKeys::of(EditorCommand command) {
  // With several rows for a command the first gives the label: NextWord shows → and not Ctrl+→.
  // The result is a copy of the row's OrvoShortcut part only.
  const auto found = std::ranges::find(bindings(), command, &EditorKeyBinding::command);
  return found == bindings().end() ? OrvoShortcut() : OrvoShortcut(*found);
}
