#pragma once

#include <map>

#include "ui_kit/views/accessible/text_accessible.h"

class TranscriptSurface;

/// The transcript for screen readers: its text with caret and selection, and the views that stand in it.
class TranscriptAccessible : public TextAccessible {
 public:
  /// Qt asks for it once the item has an `Accessible.role`.
  static void install();
  explicit TranscriptAccessible(TranscriptSurface* surface);
  ~TranscriptAccessible() override;
  /// Tells a screen reader that caret and selection have moved.
  static void tellSelection(TranscriptSurface& surface);

  using TextAccessible::text;
  QString text(QAccessible::Text kind) const override;
  QAccessible::State state() const override;

  int cursorPosition() const override;
  void setCursorPosition(int offset) override;
  int selectionCount() const override;
  void selection(int index, int* start, int* end) const override;
  void removeSelection(int index) override;
  void setSelection(int index, int start, int end) override;
  QRect characterRect(int offset) const override;
  int offsetAtPoint(const QPoint& point) const override;
  void scrollToSubstring(int start, int end) override;
  QString attributes(int offset, int* start, int* end) const override;

 private:
  TranscriptSurface& surface() const;
  /// Screen readers say what a caret that moves by words has passed. What one shall hear is the word to which
  /// it has come: on the way to the right it stands behind that.
  void noteCaret();
  /// A pause is one U+FFFC.
  QString content() const override;
  Part wordAt(int offset) const override;
  Part lineAt(int offset) const override;
  /// The views in the text, and the pauses on screen.
  std::vector<QAccessibleInterface*> children() const override;

  mutable std::map<quint64, QAccessible::Id> pauses_;  // by unit
  int caret_ = 0;                                      ///< The word.
  bool isBehindIt_ = false;
};
