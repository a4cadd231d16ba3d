#pragma once

#include <map>

#include "ui_kit/views/accessible/item_accessible.h"

class TranscriptSurface;

/// The transcript for screen readers: its text with caret and selection, and the views that stand in it.
class TranscriptAccessible : public ItemAccessible, public QAccessibleTextInterface {
 public:
  /// Qt asks for it once the item has an `Accessible.role`.
  static void install();
  explicit TranscriptAccessible(TranscriptSurface* surface);
  ~TranscriptAccessible() override;
  /// Tells a screen reader that caret and selection have moved.
  static void tellSelection(TranscriptSurface& surface);

  void* interface_cast(QAccessible::InterfaceType type) override;
  QString text(QAccessible::Text kind) const override;
  QAccessible::Role role() const override { return QAccessible::EditableText; }
  QAccessible::State state() const override;

  // Text. Offsets count in all of it; a pause is one U+FFFC.
  int characterCount() const override;
  QString text(int start, int end) const override;
  QString textAtOffset(int offset, QAccessible::TextBoundaryType type, int* start, int* end) const override;
  QString textBeforeOffset(int offset, QAccessible::TextBoundaryType type, int* start,
                           int* end) const override;
  QString textAfterOffset(int offset, QAccessible::TextBoundaryType type, int* start,
                          int* end) const override;
  int cursorPosition() const override;
  void setCursorPosition(int offset) override;
  int selectionCount() const override;
  void selection(int index, int* start, int* end) const override;
  void addSelection(int start, int end) override { setSelection(0, start, end); }
  void removeSelection(int index) override;
  void setSelection(int index, int start, int end) override;
  QRect characterRect(int offset) const override;
  int offsetAtPoint(const QPoint& point) const override;
  void scrollToSubstring(int start, int end) override;
  QString attributes(int offset, int* start, int* end) const override;

 private:
  TranscriptSurface& surface() const;
  /// The views in the text, and the pauses on screen.
  std::vector<QAccessibleInterface*> children() const override;

  mutable std::map<quint64, QAccessible::Id> pauses_;  // by unit
};
