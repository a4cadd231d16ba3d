/*
 * Answers questions about editable text by offsets into its content. Derived classes supply the
 * content, its words and its lines; characters and paragraphs are worked out here. textAtOffset()
 * finds a part, and its two neighbours call it again from just outside that part.
 */
#include "ui_kit/views/accessible/text_accessible.h"

#include <algorithm>

void* TextAccessible::interface_cast(QAccessible::InterfaceType type) {
  return type == QAccessible::TextInterface ? static_cast<QAccessibleTextInterface*>(this) : nullptr;
}

QString TextAccessible::text(int start, int end) const {
  // An end before the start gives an empty text, and mid() cuts one that lies behind the content.
  start = std::clamp(start, 0, characterCount());
  return content().mid(start, std::max(0, end - start));
}

// Qt's own version copies the text for each word, and never returns when it is asked for the last one.
QString TextAccessible::textAtOffset(int offset, QAccessible::TextBoundaryType type, int* start,
                                     int* end) const {
  const QString all = content();
  const int length = int(all.size());
  *start = *end = -1;
  // The offset behind the last character is valid, as a caret can stand there. Otherwise both ends
  // stay -1, which the callers below rely on.
  if (offset < 0 || offset > length) return {};
  Part part{0, length};
  if (type == QAccessible::CharBoundary) part = {offset, std::min(offset + 1, length)};
  if (type == QAccessible::WordBoundary) part = wordAt(offset);
  if (type == QAccessible::LineBoundary) part = lineAt(offset);
  if (type == QAccessible::SentenceBoundary || type == QAccessible::ParagraphBoundary) {
    const qsizetype to = all.indexOf(u'\n', offset);
    // In "ab\ncd", offset 4 gives 3 to 5. Offset 0 is kept apart because lastIndexOf() takes -1 as
    // the last character.
    part = {offset > 0 ? int(all.lastIndexOf(u'\n', offset - 1)) + 1 : 0, to < 0 ? length : int(to)};
  }
  *start = part.start;
  *end = part.end;
  return text(part.start, part.end);
}

QString TextAccessible::textBeforeOffset(int offset, QAccessible::TextBoundaryType type, int* start,
                                         int* end) const {
  textAtOffset(offset, type, start, end);
  // Before the first part this asks for -1, which gives an empty text and resets both ends.
  return textAtOffset(*start - 1, type, start, end);
}

QString TextAccessible::textAfterOffset(int offset, QAccessible::TextBoundaryType type, int* start,
                                        int* end) const {
  textAtOffset(offset, type, start, end);
  const int behind = *end;
  if (behind < 0 || behind >= characterCount()) return textAtOffset(-1, type, start, end);
  const QString next = textAtOffset(behind, type, start, end);
  // What stands between two parts may belong to the first.
  return *start < behind ? textAtOffset(behind + 1, type, start, end) : next;
}
