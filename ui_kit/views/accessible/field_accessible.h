#pragma once

#include "ui_kit/views/accessible/text_accessible.h"

/// Any TextInput or TextEdit for screen readers: its content, beside its name.
class FieldAccessible : public TextAccessible {
 public:
  static void install();
  using TextAccessible::TextAccessible;

  void* interface_cast(QAccessible::InterfaceType type) override;
  QAccessible::Role role() const override;
  QAccessible::State state() const override;
  using TextAccessible::text;
  QString text(QAccessible::Text kind) const override;

  int cursorPosition() const override { return value("cursorPosition"); }
  void setCursorPosition(int offset) override { setSelection(0, offset, offset); }
  int selectionCount() const override { return value("selectionStart") < value("selectionEnd") ? 1 : 0; }
  void selection(int index, int* start, int* end) const override;
  void removeSelection(int) override { setCursorPosition(cursorPosition()); }
  void setSelection(int index, int start, int end) override;
  QRect characterRect(int offset) const override;
  int offsetAtPoint(const QPoint& point) const override;
  void scrollToSubstring(int start, int) override { setCursorPosition(start); }
  QString attributes(int, int* start, int* end) const override;

 private:
  /// One that shows formatted text to be read is said by its name.
  bool isField() const { return role() == QAccessible::EditableText; }
  int value(const char* property) const { return item().property(property).toInt(); }
  /// Where the caret stands before this character, in the item.
  QRectF caretAt(int offset) const;
  QString content() const override { return item().property("text").toString(); }
  Part wordAt(int offset) const override;
  Part lineAt(int offset) const override;
};
