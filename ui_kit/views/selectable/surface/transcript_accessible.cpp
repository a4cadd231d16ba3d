/*
 * Presents the transcript to assistive technology as one text, with painted pauses as buttons
 * among its children. Screen readers speak in character offsets, the surface in words: each
 * request is translated through the rendered text and the flow, so carets and selections settle on
 * whole words. News goes the other way through tellSelection(), which settles the side of the
 * caret before it reports a position. Pauses are known by their unit, so they stay the same
 * objects while edits shift word numbers.
 */
#include "ui_kit/views/selectable/surface/transcript_accessible.h"

#include <QGuiApplication>
#include <QQuickWindow>
#include <algorithm>

#include "ui_kit/views/accessible/part_accessible.h"
#include "ui_kit/views/selectable/transcript_surface.h"
#include "ui_kit/window/speech.h"

namespace {

/// A painted pause: its length can be read, and changed in its counter.
class PauseAccessible : public PartAccessible, public QAccessibleActionInterface {
 public:
  PauseAccessible(TranscriptSurface* surface, UnitId unit) : surface_(surface), unit_(unit) {}

  // window() comes first because word() uses the surface without a check. The methods below ask
  // isValid() before they use word(), as a reader may hold on to a pause after its surface or its
  // unit has gone.
  bool isValid() const override { return window() && word(); }
  QWindow* window() const override { return surface_ ? surface_->window() : nullptr; }
  QAccessibleInterface* parent() const override { return QAccessible::queryAccessibleInterface(surface_); }
  QString text(QAccessible::Text kind) const override {
    return kind == QAccessible::Name && isValid() ? surface_->pauseName(*word()) : QString();
  }
  QRect rect() const override {
    return isValid() ? onScreen(*surface_, surface_->flow().wordRect(*word())) : QRect();
  }
  QAccessible::Role role() const override { return QAccessible::Button; }
  // The cast is needed: the action interface is a second base, and its address inside the object
  // differs from that of the first.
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
  // Looked up anew each time, since an edit before the pause changes its word number but not its
  // unit.
  std::optional<int> word() const { return surface_->transcript().wordOfUnit(unit_); }

  QPointer<TranscriptSurface> surface_;
  UnitId unit_;
};

// Qt asks with a class name; null for other types lets it go on to other factories.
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

TranscriptAccessible::TranscriptAccessible(TranscriptSurface* surface) : TextAccessible(surface) {}

TranscriptSurface& TranscriptAccessible::surface() const {
  // The cast holds because the constructor accepts no other type. The reference is good only as
  // long as the surface lives.
  return *static_cast<TranscriptSurface*>(object());
}

TranscriptAccessible::~TranscriptAccessible() {
  // The pauses were registered with Qt in children(), and this takes them out of its registry and
  // deletes them.
  for (const auto& [unit, id] : pauses_) QAccessible::deleteAccessibleInterface(id);
}

void TranscriptAccessible::tellSelection(TranscriptSurface& surface) {
  if (!Speech::instance().isActive()) return;
  auto* reader = dynamic_cast<TranscriptAccessible*>(QAccessible::queryAccessibleInterface(&surface));
  if (!reader) return;
  // Must come before cursorPosition(), which compares the caret with the word noted here.
  reader->noteCaret();
  int start = 0;
  int end = 0;
  reader->selection(0, &start, &end);
  // An empty selection is reported as a caret move, so a cleared selection still tells the reader
  // where it is.
  if (start < end) {
    QAccessibleTextSelectionEvent selected(&surface, start, end);
    QAccessible::updateAccessibility(&selected);
  } else {
    QAccessibleTextCursorEvent moved(&surface, reader->cursorPosition());
    QAccessible::updateAccessibility(&moved);
  }
}

// Pauses follow the item's own children, in the order the surface gives them. One that scrolls out
// of sight is no longer listed but keeps its entry, so the reader meets the same interface when it
// returns.
std::vector<QAccessibleInterface*> TranscriptAccessible::children() const {
  std::vector<QAccessibleInterface*> found = ItemAccessible::children();
  for (const int word : surface().pausesInSight()) {
    const UnitId unit = surface().transcript().word(word).unitId;
    auto known = pauses_.find(unit.value);
    if (known == pauses_.end()) {
      auto* pause = new PauseAccessible(&surface(), unit);
      // Registration hands the object to Qt, so just its id is kept here.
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
  // The window's content item is left out because it is an ancestor of everything: the text would
  // seem focused whenever no other item has the focus.
  state.focused = surface().hasActiveFocus() || (focused && focused != surface().window()->contentItem() &&
                                                 focused->isAncestorOf(&surface()));
  state.invisible = !surface().isVisible();
  return state;
}

QString TranscriptAccessible::content() const { return surface().flow().rendered().text(); }

TextAccessible::Part TranscriptAccessible::wordAt(int offset) const {
  const RenderedText& text = surface().flow().rendered();
  if (surface().flow().lines().empty()) return {};
  const auto& place = text.place(text.wordAt(offset));
  return {place.start, place.end};
}

TextAccessible::Part TranscriptAccessible::lineAt(int offset) const {
  const TranscriptFlow& flow = surface().flow();
  if (flow.lines().empty()) return {};
  const int line = flow.lineOf(offset);
  return {flow.lines()[line].start, flow.lineEnd(line)};
}

int TranscriptAccessible::cursorPosition() const {
  const auto caret = surface().caretOrPlayhead();
  if (!caret) return 0;
  const auto& word = surface().flow().rendered().place(caret->start);
  // With a word at 4 to 7, the caret is told as 7 after a move by words to the right and as 4
  // otherwise. If the caret has moved since noteCaret(), the noted side no longer applies and the
  // start is used.
  return isBehindIt_ && caret->start == caret_ ? word.end : word.start;
}

void TranscriptAccessible::noteCaret() {
  const auto caret = surface().caretOrPlayhead();
  // A second call for the same word keeps the side already chosen, whatever keys are down by now.
  if (!caret || caret->start == caret_) return;
  const bool movesByWords = QGuiApplication::keyboardModifiers() & Qt::ControlModifier;
  isBehindIt_ = movesByWords && caret->start > caret_;
  caret_ = caret->start;
}

void TranscriptAccessible::setCursorPosition(int offset) {
  // An offset just behind the last character is accepted, as a caret may stand there. Without
  // lines there is no word to look up.
  if (offset < 0 || offset > characterCount() || surface().flow().lines().empty()) return;
  const int word = surface().flow().rendered().wordAt(offset);
  surface().selection().notifyDragStart({word, word + 1});
}

int TranscriptAccessible::selectionCount() const { return surface().selection().hasSelection() ? 1 : 0; }

void TranscriptAccessible::selection(int index, int* start, int* end) const {
  *start = *end = 0;
  if (index != 0 || selectionCount() == 0) return;
  // The range is not empty here, as selectionCount() has seen a selection, so `words.end - 1` is
  // its last word. Words at 8 to 11 and 12 to 17 are told as 8 to 17.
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
  // Grows to whole words, and `end` is exclusive on both sides. In "one two three", offsets 5 to 9
  // touch the second and third word: the last character is at 8, so words 1 to 3 are selected.
  surface().selection().select({text.wordAt(start), text.wordAt(end - 1) + 1});
}

QRect TranscriptAccessible::characterRect(int offset) const {
  // Unlike a caret, a character has to exist, so the offset behind the last one is refused.
  if (offset < 0 || offset >= characterCount() || !surface().window()) return {};
  return PauseAccessible::onScreen(surface(), surface().flow().characterRect(offset));
}

int TranscriptAccessible::offsetAtPoint(const QPoint& point) const {
  if (!rect().contains(point)) return -1;
  // The point goes from the screen to the window, then to the item, and last to the text column,
  // in which the flow looks for characters.
  const QPointF local = surface().mapFromScene(surface().window()->mapFromGlobal(point));
  return surface().flow().characterAt(surface().toColumn(local));
}

void TranscriptAccessible::scrollToSubstring(int start, int) {
  if (start < 0 || start > characterCount() || surface().flow().lines().empty()) return;
  const TranscriptFlow& flow = surface().flow();
  const double top = surface().offsetOf(flow.lines()[flow.lineOf(start)].top);
  // Half a view is taken off to bring the line to the middle: a line at 900 in a view 600 high
  // scrolls to 600.
  surface().scrollTo(top - surface().height() / 2, TranscriptSurface::ScrolledBy::User);
}

QString TranscriptAccessible::attributes(int offset, int* start, int* end) const {
  // Called for the bounds it writes, not for its text. A negative start means there is no word,
  // and the lookup below must not run.
  textAtOffset(offset, QAccessible::WordBoundary, start, end);
  if (*start < 0) return {};
  const TranscriptWord word = surface().transcript().word(surface().flow().rendered().wordAt(offset));
  return word.isPendingDelete ? QStringLiteral("text-line-through-style:solid;") : QString();
}
