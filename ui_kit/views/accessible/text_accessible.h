#pragma once

#include "ui_kit/views/accessible/item_accessible.h"

/// The base of what screen readers are told about an editable text: its content, part by part, with caret and
/// selection. Offsets count in all of it.
class TextAccessible : public ItemAccessible, public QAccessibleTextInterface {
 public:
  using ItemAccessible::ItemAccessible;
  using ItemAccessible::text;

  void* interface_cast(QAccessible::InterfaceType type) override;
  QAccessible::Role role() const override { return QAccessible::EditableText; }

  int characterCount() const override { return int(content().size()); }
  QString text(int start, int end) const override;
  QString textAtOffset(int offset, QAccessible::TextBoundaryType type, int* start, int* end) const override;
  QString textBeforeOffset(int offset, QAccessible::TextBoundaryType type, int* start,
                           int* end) const override;
  QString textAfterOffset(int offset, QAccessible::TextBoundaryType type, int* start,
                          int* end) const override;
  void addSelection(int start, int end) override { setSelection(0, start, end); }

 protected:
  /// From the first character to the one behind the last.
  struct Part {
    int start = 0, end = 0;
  };
  virtual QString content() const = 0;
  // For an offset within the content, or at its end.
  virtual Part wordAt(int offset) const = 0;
  virtual Part lineAt(int offset) const = 0;
};
