/*
 * Turns the presses, moves and releases of a pointer into clicks, selections, and drags of a
 * deletion's end or of a pause. A press remembers its point and word; a move of 8 px decides what
 * the hand takes, and later moves go there; the release ends that drag or, if none began, makes a
 * click. The shared state is drag_, changed through setDrag so that dragChanged is told. When the
 * words are replaced during a press, letGoOfDeletion and followWord bring it over to the new ones.
 */
#include "ui_kit/views/selectable/text_hand.h"

#include <QLineF>
#include <algorithm>

#include "ui_kit/views/editor/model/transcript_utils.h"
#include "ui_kit/views/scrolling/edge_step.h"

namespace {
constexpr double kDragDistance = 8;
constexpr double kEdge = 150;
constexpr Milliseconds kClickPause{300};
constexpr double kFastestStep = 12;
}  // namespace

// Presses

void TextHand::press(QPointF point, Qt::KeyboardModifiers modifiers, Milliseconds time) {
  selection_.notifySelectionInteraction();
  modifiers_ = modifiers;
  pressTime_ = time;
  pressedAt_ = point;
  edge_.begin(0);
  if (flow_.lines().empty()) return;
  pressedWord_ = flow_.rendered().wordAt(flow_.characterAt(point));
  // Kept so that followWord can put the press back at the same spot of the word when the word has
  // moved.
  grip_ = point - flow_.wordRect(pressedWord_).topLeft();
}

void TextHand::move(QPointF point, QPointF moved) {
  if (!pressedAt_) return;
  edge_.move(moved.y());
  // This is the straight distance from the press: (6, 5) is about 7.8 and still a click, (6, 6) is
  // about 8.5 and takes something.
  if (drag_ == Drag::None && QLineF({}, moved).length() >= kDragDistance) setDrag(take(moved));
  // A pause dragged up or down out of its line is given up, and the same press becomes a selection
  // that starts at the pressed word.
  if (drag_ == Drag::Pause && isBesideItsLine(point)) {
    pause_.cancel();
    setDrag(select());
  }
  if (drag_ == Drag::DeletionEnd) return trim_.move(point);
  if (drag_ == Drag::Pause) return pause_.move(moved.x());
  const auto from = selection_.anchor();
  if (drag_ != Drag::Selection || !from) return;
  // A word of a pending edit counts only right under the point; otherwise the nearest word is
  // sought, with the anchor's start to go by.
  const auto pending = pendingWordAt(point);
  if (const auto word = pending ? pending : flow_.nearestWord(point, from->start))
    selection_.notifyDragUpdate({*word, *word + 1});
}

TextHand::Drag TextHand::take(QPointF moved) {
  const double across = std::abs(moved.y());
  if (across < std::abs(moved.x()) && across < flow_.style().lineHeight / 2) {
    if (const auto edge = trim_.handleAt(*pressedAt_)) {
      trim_.begin(*edge);
      return Drag::DeletionEnd;
    }
    if (const auto pause = pauseAt(*pressedAt_)) {
      pause_.begin(*pause, flow_.transcript().word(*pause));
      return Drag::Pause;
    }
  }
  return select();
}

// With a word 24 high, the pointer may go 6 above or below it before the pause is lost.
bool TextHand::isBesideItsLine(QPointF point) {
  const QRectF line = flow_.wordRect(pressedWord_);
  const double slack = line.height() / 4;  // Nobody's hand is quite level.
  return point.y() < line.top() - slack || point.y() > line.bottom() + slack;
}

/// The word of a pending edit that lies under a point.
std::optional<int> TextHand::pendingWordAt(QPointF point) const {
  const auto edited = flow_.editedWordAt(point);
  return edited && flow_.transcript().word(*edited).groupId() ? edited : std::nullopt;
}

// A word of a pending edit can start a selection, any other edited word gives Nothing, and
// elsewhere the nearest word is taken. With Nothing held, the release won't count as a click.
TextHand::Drag TextHand::select() {
  const auto pending = pendingWordAt(*pressedAt_);
  const auto word = pending                           ? pending
                    : flow_.editedWordAt(*pressedAt_) ? std::nullopt
                                                      : flow_.nearestWord(*pressedAt_);
  if (!word) {
    selection_.clear();  // Nor does a key find what was marked elsewhere before.
    return Drag::Nothing;
  }
  if (actions_) actions_->interactionBegins();
  selection_.notifyDragStart({*word, *word + 1});
  return Drag::Selection;
}

// Counts from press to press, so a slow release costs nothing; exactly 300 ms is still in time.
bool TextHand::mayClickAgain(Milliseconds time) const { return clicked_ && time - clickTime_ <= kClickPause; }

void TextHand::release() {
  // The press and the drag are cleared before anything is told of the end, so whoever asks
  // meanwhile finds the hand empty.
  const auto pressed = std::exchange(pressedAt_, std::nullopt);
  const Drag held = drag_;
  setDrag(Drag::None);
  if (held == Drag::DeletionEnd) return trim_.end();
  if (held == Drag::Pause) return pause_.end();
  if (held == Drag::Selection) return selection_.notifyDragEnd();
  if (held == Drag::None && pressed) click(*pressed);
}

void TextHand::cancel() {
  pressedAt_.reset();
  letGoOfDeletion();
  if (drag_ == Drag::Pause) pause_.cancel();
  setDrag(Drag::None);
}

void TextHand::letGoOfDeletion() {
  if (drag_ != Drag::DeletionEnd) return;
  // Nothing rather than None: the pointer may still be down, and its next move must not take
  // something new, nor its release click.
  setDrag(Drag::Nothing);
  trim_.cancel();
}

void TextHand::followWord(const ShownTranscript& older) {
  const bool hasPause = drag_ == Drag::Pause;
  // Only a pause and a press that hasn't taken anything yet hang on the pressed word. A selection
  // goes on without this.
  if (!pressedAt_ || !(hasPause || drag_ == Drag::None) || older.wordCount() == 0) return;
  const auto word = flow_.transcript().find({pressedWord_, pressedWord_ + 1}, older);
  if (hasPause && !(word && pause_.follow(word->start, flow_.transcript().word(word->start)))) {
    pause_.cancel();
    return setDrag(Drag::Nothing);
  }
  // Without its word the press is over, and the release that follows does nothing.
  if (!word) return pressedAt_.reset();
  pressedWord_ = word->start;
  // If the word's corner goes from (40, 100) to (90, 130), a press at (45, 110) goes on at (95,
  // 140).
  pressedAt_ = flow_.wordRect(pressedWord_).topLeft() + grip_;
}

// With no press, the clicked word is looked up by its unit, as its index may have changed. In a
// selection it is the end away from the anchor: with the anchor at word 5, words 3 to 5 give 3,
// and words 5 to 8 give 8.
std::optional<int> TextHand::heldWord() const {
  if (!isPressed()) return clicked_ ? flow_.transcript().wordOfUnit(clicked_->second) : std::nullopt;
  const WordRange selected = drag_ == Drag::Selection ? selection_.selection() : WordRange();
  if (selected.isEmpty()) return pressedWord_;
  return selected.start < selection_.anchor()->start ? selected.start : selected.end - 1;
}

void TextHand::setDrag(Drag drag) {
  if (std::exchange(drag_, drag) != drag) Q_EMIT dragChanged();
}

std::optional<int> TextHand::pauseAt(QPointF point) {
  if (flow_.lines().empty()) return {};
  const int offset = flow_.characterAt(point);
  const auto span = flow_.rendered().spanFrom(offset);
  const auto& spans = flow_.rendered().spans();
  // The span must begin at this very character; one that starts later in the text is another pause
  // or marker.
  if (span == spans.size() || spans[span].offset != offset || spans[span].kind != InlineSpan::Pause)
    return {};
  const int word = spans[span].word;
  const bool isFree = PauseDrag::canResize(flow_.transcript().word(word));
  return isFree && flow_.characterRect(offset).contains(point) ? std::optional(word) : std::nullopt;
}

// Clicks

void TextHand::click(QPointF point) {
  const auto edited = flow_.editedWordAt(point);
  const bool extends = modifiers_ & Qt::ShiftModifier && selection_.origin();
  // Beside the text a click means no word; only a selection that is there reaches up to the nearest one.
  const auto word = edited ? std::nullopt : extends ? flow_.nearestWord(point) : flow_.wordAt(point);
  const auto clicked =
      word ? std::optional(std::pair(*word, flow_.transcript().word(*word).unitId)) : std::nullopt;
  // Both the index and the unit must be the same, and there must be a word: two clicks beside the
  // text make no double click.
  const bool isAgain = clicked && clicked == clicked_ && mayClickAgain(pressTime_);
  // A fourth quick click stays at 3 and selects the paragraph again.
  clicks_ = isAgain ? std::min(clicks_ + 1, 3) : 1;
  clickTime_ = pressTime_;
  clicked_ = clicked;

  if (word && clicks_ == 1 && extends) return void(selection_.extendSelectionTo({*word, *word + 1}));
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
  if (actions_) actions_->wordTapped(*word);
}

void TextHand::secondaryPress(QPointF point) {
  selection_.notifySelectionInteraction();
  if (const auto edited = flow_.editedWordAt(point)) {
    const EditId edit = *flow_.transcript().word(*edited).edit;
    if (actions_) actions_->interactionBegins();
    selection_.clear();
    // Only a group can be selected as such; the popover is asked for with either kind of edit.
    if (const auto* group = std::get_if<GroupId>(&edit); group && actions_) actions_->selectGroup(*group);
    Q_EMIT editRequested(edit);
    return;
  }
  const auto word = flow_.wordAt(point);
  if (!word) return;
  if (flow_.transcript().word(*word).hasMusic) {
    if (actions_) actions_->interactionBegins();
    selection_.clear();
    Q_EMIT musicRequested(*word);
    return;
  }
  // A word inside the selection leaves it whole, so that the menu is about all of it.
  if (!selection_.selection().contains(*word)) {
    if (actions_) actions_->interactionBegins();
    selection_.selectForMenu({*word, *word + 1});
  }
  Q_EMIT menuRequested();
}

double TextHand::scrollStep(double y, double height) {
  // In a low window, too, one can hold still in the middle.
  const double zone = selection_.isCrossSegment() ? std::min(kEdge, height / 4) : 0;
  return edge_.follow(edgeStep(y, height, zone, kFastestStep), y <= 0 || y >= height);
}
