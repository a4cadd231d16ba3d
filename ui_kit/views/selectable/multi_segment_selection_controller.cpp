#include "ui_kit/views/selectable/multi_segment_selection_controller.h"

#include "ui_kit/views/editor/model/transcript_utils.h"

void MultiSegmentSelectionController::setTranscript(const ShownTranscript& transcript,
                                                    const ShownTranscript::Differences& differences) {
  const ShownTranscript older = std::exchange(transcript_, transcript);
  const auto follow = [&](WordRange words) {
    std::optional now = words;
    for (const auto& difference : differences)
      if (now) now = difference.moved(*now);
    // A difference may reach over words that have stayed.
    return now ? now : transcript.find(words, older);
  };
  for (auto* begin : {&anchor_, &origin_})
    if (*begin) *begin = follow(**begin);
  if (selection_.isEmpty()) return;
  const auto selection = follow(selection_);
  if (!selection) return clear();  // An edit of the selected words ends the caret, too.
  selection_ = *selection;
}

std::optional<int> MultiSegmentSelectionController::segment() const {
  if (selection_.isEmpty()) return {};
  const int first = transcript_.segmentOf(selection_.start);
  return first == transcript_.segmentOf(selection_.end - 1) ? std::optional(first) : std::nullopt;
}

void MultiSegmentSelectionController::set(WordRange selection) {
  selection = TranscriptUtils::withWholeEdits(transcript_, selection);
  if (selection == selection_) return;
  selection_ = selection;
  Q_EMIT changed();
}

void MultiSegmentSelectionController::setAnchor(std::optional<WordRange> anchor) {
  origin_ = anchor;
  if (anchor != std::exchange(anchor_, anchor)) Q_EMIT anchorChanged();
}

void MultiSegmentSelectionController::notifyDragStart(WordRange word) {
  ++interactionCount_;
  isCrossSegment_ = false;
  set({});
  setAnchor(word);
}

void MultiSegmentSelectionController::notifyDragUpdate(WordRange word) {
  if (!anchor_) return;
  if (transcript_.segmentOf(word.start) != transcript_.segmentOf(anchor_->start)) isCrossSegment_ = true;
  set(anchor_->united(word));
}

void MultiSegmentSelectionController::notifyDragEnd() {
  if (hasSelection()) Q_EMIT selectionChanged();
}

void MultiSegmentSelectionController::select(WordRange words) {
  notifyDragStart(words);
  set(words);
  Q_EMIT selectionChanged();
}

bool MultiSegmentSelectionController::extendSelectionTo(WordRange word) {
  if (!origin_) return false;
  ++interactionCount_;
  anchor_ = origin_;
  notifyDragUpdate(word);
  Q_EMIT selectionChanged();
  return true;
}

bool MultiSegmentSelectionController::selectAll(WordRange words, WordRange anchor) {
  if (words.isEmpty()) return false;
  ++interactionCount_;
  anchor_ = origin_ = anchor;
  isCrossSegment_ = true;
  set(words);
  Q_EMIT selectionChanged();
  return true;
}

void MultiSegmentSelectionController::selectForMenu(WordRange word) {
  ++interactionCount_;
  isCrossSegment_ = false;
  anchor_ = origin_ = word;
  set(word);
}

void MultiSegmentSelectionController::clear() {
  ++interactionCount_;
  const bool wasSelected = hasSelection();
  isCrossSegment_ = false;
  set({});
  setAnchor({});
  if (wasSelected) Q_EMIT selectionChanged();
}

void MultiSegmentSelectionController::endCaret() {
  const auto origin = origin_;
  clear();
  origin_ = origin;
}
