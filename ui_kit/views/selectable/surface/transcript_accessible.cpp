#include "ui_kit/views/selectable/surface/transcript_accessible.h"

#include <QQuickWindow>
#include <algorithm>

#include "ui_kit/views/selectable/transcript_surface.h"

namespace {

/// A painted pause: its length can be read, and changed in its counter.
class PauseAccessible : public QAccessibleInterface, public QAccessibleActionInterface {
 public:
  PauseAccessible(TranscriptSurface* surface, UnitId unit) : surface_(surface), unit_(unit) {}

  bool isValid() const override { return window() && word(); }
  QObject* object() const override { return nullptr; }
  QWindow* window() const override { return surface_ ? surface_->window() : nullptr; }
  QAccessibleInterface* parent() const override { return QAccessible::queryAccessibleInterface(surface_); }
  QAccessibleInterface* child(int) const override { return nullptr; }
  QAccessibleInterface* childAt(int, int) const override { return nullptr; }
  int childCount() const override { return 0; }
  int indexOfChild(const QAccessibleInterface*) const override { return -1; }
  QString text(QAccessible::Text kind) const override {
    return kind == QAccessible::Name && isValid() ? surface_->pauseName(*word()) : QString();
  }
  void setText(QAccessible::Text, const QString&) override {}
  QRect rect() const override {
    return isValid() ? onScreen(*surface_, surface_->flow().wordRect(*word())) : QRect();
  }
  QAccessible::Role role() const override { return QAccessible::Button; }
  QAccessible::State state() const override { return {}; }
  void* interface_cast(QAccessible::InterfaceType type) override {
    return type == QAccessible::ActionInterface ? static_cast<QAccessibleActionInterface*>(this) : nullptr;
  }

  QStringList actionNames() const override { return {pressAction()}; }
  void doAction(const QString& name) override {
    if (name == pressAction() && isValid()) surface_->adjustPause(*word());
  }
  QStringList keyBindingsForAction(const QString&) const override { return {}; }

  /// A rectangle of the text column.
  static QRect onScreen(TranscriptSurface& surface, const QRectF& place) {
    return ItemAccessible::onScreen(surface, surface.fromColumn(place));
  }

 private:
  std::optional<int> word() const { return surface_->transcript().wordOfUnit(unit_); }

  QPointer<TranscriptSurface> surface_;
  UnitId unit_;
};

QAccessibleInterface* make(const QString& type, QObject* object) {
  auto* surface =
      type == QLatin1String("TranscriptSurface") ? qobject_cast<TranscriptSurface*>(object) : nullptr;
  return surface ? new TranscriptAccessible(surface) : nullptr;
}

}  // namespace

void TranscriptAccessible::install() {
  static const bool isInstalled = (QAccessible::installFactory(make), true);
  Q_UNUSED(isInstalled);
}

TranscriptAccessible::TranscriptAccessible(TranscriptSurface* surface) : ItemAccessible(surface) {}

TranscriptSurface& TranscriptAccessible::surface() const {
  return *static_cast<TranscriptSurface*>(object());
}

void* TranscriptAccessible::interface_cast(QAccessible::InterfaceType type) {
  return type == QAccessible::TextInterface ? static_cast<QAccessibleTextInterface*>(this) : nullptr;
}

TranscriptAccessible::~TranscriptAccessible() {
  for (const auto& [unit, id] : pauses_) QAccessible::deleteAccessibleInterface(id);
}

void TranscriptAccessible::tellSelection(TranscriptSurface& surface) {
  if (!QAccessible::isActive()) return;
  QAccessibleInterface* reader = QAccessible::queryAccessibleInterface(&surface);
  if (!reader || !reader->textInterface()) return;
  int start = 0;
  int end = 0;
  reader->textInterface()->selection(0, &start, &end);
  if (start < end) {
    QAccessibleTextSelectionEvent selected(&surface, start, end);
    QAccessible::updateAccessibility(&selected);
  } else {
    QAccessibleTextCursorEvent moved(&surface, reader->textInterface()->cursorPosition());
    QAccessible::updateAccessibility(&moved);
  }
}

std::vector<QAccessibleInterface*> TranscriptAccessible::children() const {
  std::vector<QAccessibleInterface*> found = ItemAccessible::children();
  for (const int word : surface().pausesInSight()) {
    const UnitId unit = surface().transcript().word(word).unitId;
    auto known = pauses_.find(unit.value);
    if (known == pauses_.end()) {
      auto* pause = new PauseAccessible(&surface(), unit);
      known = pauses_.emplace(unit.value, QAccessible::registerAccessibleInterface(pause)).first;
    }
    found.push_back(QAccessible::accessibleInterface(known->second));
  }
  return found;
}

QString TranscriptAccessible::text(QAccessible::Text kind) const {
  return kind == QAccessible::Name ? QStringLiteral("Transcript") : QString();
}

QAccessible::State TranscriptAccessible::state() const {
  QAccessible::State state;
  state.focusable = state.readOnly = state.multiLine = state.selectableText = true;
  // The keys work on the text while a view around it has the focus, too.
  const QQuickItem* focused = surface().window() ? surface().window()->activeFocusItem() : nullptr;
  state.focused = surface().hasActiveFocus() || (focused && focused != surface().window()->contentItem() &&
                                                 focused->isAncestorOf(&surface()));
  state.invisible = !surface().isVisible();
  return state;
}

int TranscriptAccessible::characterCount() const { return int(surface().flow().rendered().text().size()); }

QString TranscriptAccessible::text(int start, int end) const {
  start = std::clamp(start, 0, characterCount());
  return surface().flow().rendered().text().mid(start, std::max(0, end - start));
}

// Qt's own version copies the whole text for each word.
QString TranscriptAccessible::textAtOffset(int offset, QAccessible::TextBoundaryType type, int* start,
                                           int* end) const {
  const TranscriptFlow& flow = surface().flow();
  *start = *end = -1;
  if (offset < 0 || offset > characterCount() || flow.lines().empty()) return {};
  const auto give = [&](int from, int to) {
    *start = from;
    *end = to;
    return text(from, to);
  };
  if (type == QAccessible::CharBoundary) return give(offset, std::min(offset + 1, characterCount()));
  if (type == QAccessible::NoBoundary) return give(0, characterCount());
  if (type == QAccessible::WordBoundary) {
    const auto& place = flow.rendered().place(flow.rendered().wordAt(offset));
    return give(place.start, place.end);
  }
  if (type == QAccessible::LineBoundary) {
    const int line = flow.lineOf(offset);
    return give(flow.lines()[line].start, flow.lineEnd(line));
  }
  const QString& all = flow.rendered().text();
  const qsizetype from = offset > 0 ? all.lastIndexOf(u'\n', offset - 1) + 1 : 0;
  const qsizetype to = all.indexOf(u'\n', offset);
  return give(int(from), to < 0 ? characterCount() : int(to));
}

QString TranscriptAccessible::textBeforeOffset(int offset, QAccessible::TextBoundaryType type, int* start,
                                               int* end) const {
  textAtOffset(offset, type, start, end);
  return textAtOffset(*start - 1, type, start, end);
}

QString TranscriptAccessible::textAfterOffset(int offset, QAccessible::TextBoundaryType type, int* start,
                                              int* end) const {
  textAtOffset(offset, type, start, end);
  return *end < 0 || *end >= characterCount()
             ? textAtOffset(-1, type, start, end)
             : textAtOffset(*end + (type != QAccessible::CharBoundary), type, start, end);
}

int TranscriptAccessible::cursorPosition() const {
  const auto caret = surface().caretOrPlayhead();
  return caret ? surface().flow().rendered().place(caret->start).start : 0;
}

void TranscriptAccessible::setCursorPosition(int offset) {
  if (offset < 0 || offset > characterCount() || surface().flow().lines().empty()) return;
  const int word = surface().flow().rendered().wordAt(offset);
  surface().selection().notifyDragStart({word, word + 1});
}

int TranscriptAccessible::selectionCount() const { return surface().selection().hasSelection() ? 1 : 0; }

void TranscriptAccessible::selection(int index, int* start, int* end) const {
  *start = *end = 0;
  if (index != 0 || selectionCount() == 0) return;
  const WordRange words = surface().selection().selection();
  *start = surface().flow().rendered().place(words.start).start;
  *end = surface().flow().rendered().place(words.end - 1).end;
}

void TranscriptAccessible::removeSelection(int index) {
  if (index == 0) surface().selection().clear();
}

void TranscriptAccessible::setSelection(int index, int start, int end) {
  if (index != 0 || start < 0 || end <= start || end > characterCount()) return;
  const RenderedText& text = surface().flow().rendered();
  surface().selection().select({text.wordAt(start), text.wordAt(end - 1) + 1});
}

QRect TranscriptAccessible::characterRect(int offset) const {
  if (offset < 0 || offset >= characterCount() || !surface().window()) return {};
  return PauseAccessible::onScreen(surface(), surface().flow().characterRect(offset));
}

int TranscriptAccessible::offsetAtPoint(const QPoint& point) const {
  if (!rect().contains(point)) return -1;
  const QPointF local = surface().mapFromScene(surface().window()->mapFromGlobal(point));
  return surface().flow().characterAt(surface().toColumn(local));
}

void TranscriptAccessible::scrollToSubstring(int start, int) {
  if (start < 0 || start > characterCount() || surface().flow().lines().empty()) return;
  const TranscriptFlow& flow = surface().flow();
  const double top = surface().offsetOf(flow.lines()[flow.lineOf(start)].top);
  surface().scrollTo(top - surface().height() / 2, TranscriptSurface::ScrolledBy::User);
}

QString TranscriptAccessible::attributes(int offset, int* start, int* end) const {
  textAtOffset(offset, QAccessible::WordBoundary, start, end);
  if (*start < 0) return {};
  const TranscriptWord word = surface().transcript().word(surface().flow().rendered().wordAt(offset));
  return word.isPendingDelete ? QStringLiteral("text-line-through-style:solid;") : QString();
}
