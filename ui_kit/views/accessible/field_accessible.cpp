#include "ui_kit/views/accessible/field_accessible.h"

#include <QTextBoundaryFinder>

namespace {

QAccessibleInterface* make(const QString& type, QObject* object) {
  const bool isText = type == QLatin1String("QQuickTextInput") || type == QLatin1String("QQuickTextEdit");
  return isText && ItemAccessible::propertiesOf(*object)
             ? new FieldAccessible(static_cast<QQuickItem*>(object))
             : nullptr;
}

}  // namespace

void FieldAccessible::install() {
  static const bool isInstalled = (QAccessible::installFactory(make), true);
  Q_UNUSED(isInstalled);
}

void* FieldAccessible::interface_cast(QAccessible::InterfaceType type) {
  return isField() ? TextAccessible::interface_cast(type) : nullptr;
}

QAccessible::Role FieldAccessible::role() const {
  const int role = read("role").toInt();
  return role == QAccessible::NoRole ? QAccessible::EditableText : QAccessible::Role(role);
}

QAccessible::State FieldAccessible::state() const {
  QAccessible::State state;
  state.readOnly = item().property("readOnly").toBool();
  state.editable = !state.readOnly;
  state.multiLine = item().inherits("QQuickTextEdit");
  state.focusable = state.selectableText = isField();
  state.focused = item().hasActiveFocus();
  state.disabled = !item().isEnabled();
  state.invisible = !item().isVisible();
  return state;
}

QString FieldAccessible::text(QAccessible::Text kind) const {
  return kind == QAccessible::Value && isField() ? content() : TextAccessible::text(kind);
}

void FieldAccessible::selection(int, int* start, int* end) const {
  *start = value("selectionStart");
  *end = value("selectionEnd");
}

void FieldAccessible::setSelection(int, int start, int end) {
  if (start >= 0 && start <= end && end <= characterCount())
    QMetaObject::invokeMethod(&item(), "select", Q_ARG(int, start), Q_ARG(int, end));
}

QRectF FieldAccessible::caretAt(int offset) const {
  QRectF place;
  QMetaObject::invokeMethod(&item(), "positionToRectangle", Q_RETURN_ARG(QRectF, place), Q_ARG(int, offset));
  return place;
}

QRect FieldAccessible::characterRect(int offset) const {
  if (offset < 0 || offset >= characterCount()) return {};
  const QRectF before = caretAt(offset), behind = caretAt(offset + 1);
  const bool endsLine = behind.top() != before.top();
  return onScreen(item(), QRectF(before.left(), before.top(), endsLine ? 1 : behind.left() - before.left(),
                                 before.height())
                              .normalized());
}

int FieldAccessible::offsetAtPoint(const QPoint& point) const {
  for (int offset = 0; offset < characterCount(); offset++)
    if (characterRect(offset).contains(point)) return offset;
  return -1;
}

QString FieldAccessible::attributes(int, int* start, int* end) const {
  *start = 0;
  *end = characterCount();
  return {};
}

/// With what stands between it and the next one.
TextAccessible::Part FieldAccessible::wordAt(int offset) const {
  const QString all = content();
  QTextBoundaryFinder finder(QTextBoundaryFinder::Word, all);
  const auto begins = [&] { return finder.boundaryReasons().testFlag(QTextBoundaryFinder::StartOfItem); };
  Part word{0, int(all.size())};
  for (finder.setPosition(offset); finder.position() > 0 && !begins();) finder.toPreviousBoundary();
  word.start = std::max(0, int(finder.position()));
  finder.setPosition(offset);
  while (finder.toNextBoundary() >= 0)
    if (begins()) {
      word.end = int(finder.position());
      break;
    }
  return word;
}

TextAccessible::Part FieldAccessible::lineAt(int offset) const {
  const double top = caretAt(offset).top();
  Part line{offset, offset};
  while (line.start > 0 && caretAt(line.start - 1).top() == top) line.start--;
  while (line.end < characterCount() && caretAt(line.end).top() == top) line.end++;
  return line;
}
