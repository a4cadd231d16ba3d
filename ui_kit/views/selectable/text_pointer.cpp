/*
 * Turns presses, moves and releases into selections, taps on words, and requests for menus and
 * popovers. A press is only remembered; once the pointer is 8 px away a selection starts at the
 * pressed word, and the release either ends it or becomes a click. Clicks are counted up to three
 * by word and time, for a tap, a word and a paragraph. A secondary press is handled at once and
 * apart from this.
 */
#include "ui_kit/views/selectable/text_pointer.h"

#include <QLineF>
#include <algorithm>

#include "ui_kit/views/editor/model/transcript_utils.h"

namespace {
constexpr double kDragDistance = 8;
constexpr qint64 kClickPause = 300;
constexpr double kEdge = 80;
constexpr double kWideEdge = 150;
constexpr double kFastestStep = 12;
}  // namespace

void TextPointer::press(QPointF point, Qt::KeyboardModifiers modifiers) {
  selection_.notifySelectionInteraction();
  isDragging_ = false;
  modifiers_ = modifiers;
  pressedAt_ = point;
}

void TextPointer::move(QPointF point) {
  if (!pressedAt_) return;
  if (!isDragging_) {
    // A press on an edited word never starts a drag, so its release is a click however far the
    // pointer went.
    if (QLineF(*pressedAt_, point).length() < kDragDistance || flow_.editedWordAt(*pressedAt_)) return;
    const auto word = flow_.nearestWord(*pressedAt_);
    if (!word) return;
    isDragging_ = true;
    if (actions_) actions_->interactionBegins();
    selection_.notifyDragStart({*word, *word + 1});
    Q_EMIT dragStarted();
  }
  // Runs in the same move that started the drag, so the selection reaches the pointer at once.
  if (const auto word = flow_.nearestWord(point)) selection_.notifyDragUpdate({*word, *word + 1});
}

void TextPointer::release() {
  const auto pressed = std::exchange(pressedAt_, std::nullopt);
  if (std::exchange(isDragging_, false)) {
    selection_.notifyDragEnd();
    Q_EMIT dragEnded();
  } else if (pressed) {
    click(*pressed, modifiers_);
  }
}

void TextPointer::cancel() {
  // A release that still comes finds no press and does nothing.
  pressedAt_.reset();
  if (std::exchange(isDragging_, false)) Q_EMIT dragEnded();
}

void TextPointer::click(QPointF point, Qt::KeyboardModifiers modifiers) {
  const auto edited = flow_.editedWordAt(point);
  const auto word = edited ? std::nullopt : flow_.nearestWord(point);
  const qint64 now = clock_.elapsed();
  // The first test matters, as two clicks without a word would compare equal. It also makes sure
  // that there is a word wherever clicks_ is above 1.
  const bool isAgain = word && word == clickedWord_ && now - clickedAt_ <= kClickPause;
  clicks_ = isAgain ? std::min(clicks_ + 1, 3) : 1;
  clickedAt_ = now;
  clickedWord_ = word;

  // If there is nothing to extend, the click goes on as a plain one.
  if (word && clicks_ == 1 && modifiers & Qt::ShiftModifier &&
      selection_.extendSelectionTo({*word, *word + 1}))
    return;
  if (actions_) actions_->interactionBegins();
  if (clicks_ > 1)
    return selection_.select(clicks_ == 2 ? WordRange{*word, *word + 1}
                                          : TranscriptUtils::paragraphAround(flow_.transcript(), *word));

  selection_.clear();
  if (edited) {
    const auto group = flow_.transcript().word(*edited).groupId();
    if (!group || !actions_) return;
    actions_->selectGroup(*group);
    // Its popover opens also when it was selected before.
    Q_EMIT editRequested(*group);
    return;
  }
  if (!word) return;
  // One click selects nothing: the next selection grows from this word.
  selection_.notifyDragStart({*word, *word + 1});
  // The nearest word may lie away from the point; it is only tapped if the point is on a word.
  if (actions_ && flow_.wordAt(point)) actions_->wordTapped(*word);
}

void TextPointer::secondaryPress(QPointF point) {
  selection_.notifySelectionInteraction();
  if (const auto edited = flow_.editedWordAt(point)) {
    const EditId edit = *flow_.transcript().word(*edited).edit;
    if (actions_) actions_->interactionBegins();
    selection_.clear();
    if (const auto* group = std::get_if<GroupId>(&edit); group && actions_) actions_->selectGroup(*group);
    Q_EMIT editRequested(edit);
    return;
  }
  const auto word = flow_.nearestWord(point);
  if (!word) return;
  if (flow_.transcript().word(*word).hasMusic) {
    if (actions_) actions_->interactionBegins();
    selection_.clear();
    Q_EMIT musicRequested(*word);
    return;
  }
  // A word that is already selected keeps the whole selection for the menu.
  if (!selection_.selection().contains(*word)) {
    if (actions_) actions_->interactionBegins();
    selection_.selectForMenu({*word, *word + 1});
  }
  Q_EMIT menuRequested();
}

// The step grows evenly towards the edge, and the clamp holds it at 12 outside the view. With a
// zone of 80, y = 20 gives -12 * (1 - 0.25) = -9; at a height of 600, y = 560 gives 6.
double TextPointer::scrollStep(double y, double height) const {
  const double edge = selection_.isCrossSegment() ? kWideEdge : kEdge;
  if (y < edge) return -kFastestStep * (1 - std::clamp(y / edge, 0.0, 1.0));
  if (y > height - edge) return kFastestStep * (1 - std::clamp((height - y) / edge, 0.0, 1.0));
  return 0;
}
