/*
 * Swaps the transcript or its layout while one anchor word keeps its height in the view. The
 * anchor is taken from the old layout, the flow changes, the anchor is carried through the
 * differences, and the view scrolls until the word lies as before. A short history of steps then
 * lets an edit that takes the text back return to the exact old offset. The order matters, as word
 * numbers and line tops hold only for the layout they were read from.
 */
#include "ui_kit/views/selectable/steady_text.h"

#include "ui_kit/views/selectable/transcript_surface.h"

namespace {

constexpr int kWordsInSight = 300;
constexpr size_t kSteps = 20;

/// Where a word is now, or else what stands in its place.
int placeNow(int word, const ShownTranscript& older, const ShownTranscript& now,
             const ShownTranscript::Differences& differences) {
  int place = word;
  bool isAmongOthers = false;
  for (const ShownTranscript::Difference& difference : differences) {
    const auto moved = difference.moved({place, place + 1});
    // A pure removal, where newEnd equals start, puts nothing in the word's place, so there is
    // nothing to search among.
    isAmongOthers |= !moved && difference.newEnd > difference.start;
    place = moved.value_or(WordRange{difference.start}).start;
  }
  // A difference may span words that have stayed, as when changes are shown.
  for (int next = word; isAmongOthers && next < std::min(word + kWordsInSight, older.wordCount()); ++next)
    if (const auto stayed = now.wordOfUnit(older.word(next).unitId)) return *stayed;
  // This may equal the new word count when the end of the text went away; keepAt() then finds no
  // such word and leaves the offset alone.
  return place;
}

}  // namespace

SteadyText::SteadyText(TranscriptSurface& surface, TranscriptFlow& flow, Clock& clock)
    : surface_(surface), flow_(flow), seen_(flow, clock) {}

std::optional<int> SteadyText::heldWord() {
  const TextHand& hand = surface_.hand();
  if (flow_.lines().empty()) return {};
  if (surface_.correction()->isOpen()) return flow_.field().start;
  if (const auto& carried = surface_.use()->carriedAt())
    return flow_.nearestWord(surface_.toColumn(*carried));
  if (hand.isPressed()) return hand.heldWord();
  // A menu lies beside its words for as long as it is open; another click may follow on a word.
  const WordRange selected = surface_.menus()->isShown() ? surface_.selection().selection() : WordRange();
  const auto word = !selected.isEmpty()           ? std::optional(selected.start)
                    : surface_.use()->isAimedAt() ? hand.heldWord()
                                                  : std::nullopt;
  // The -1 for no word fails the same range check as a word scrolled off the top, so both fall
  // back to topWord().
  const double top = word ? surface_.fromColumn(flow_.wordRect(*word).topLeft()).y() : -1;
  return top >= 0 && top < surface_.height() ? word : std::nullopt;
}

std::optional<int> SteadyText::topWord() {
  // At the very top there is no anchor: the view stays there, whatever comes in above the first
  // word.
  if (surface_.contentY() <= 0 || flow_.lines().empty()) return {};
  return flow_.rendered().wordAt(flow_.lines()[flow_.lineAt(surface_.columnY(0))].start);
}

SteadyText::Anchor SteadyText::anchorAt(std::optional<int> word) {
  // With the view starting at 130 and the word's line at 120, `above` is 10, and keepAt() adds it
  // to the line's new top. It is negative for a line further down the view.
  return {word, word ? surface_.columnY(0) - flow_.lineTop(*word) : 0, surface_.contentHeight()};
}

void SteadyText::keepAt(const Anchor& anchor) {
  if (surface_.contentHeight() != anchor.height) Q_EMIT surface_.contentHeightChanged();
  const bool isThere = anchor.word && *anchor.word < flow_.transcript().wordCount();
  surface_.scrollTo(
      isThere ? surface_.offsetOf(flow_.lineTop(*anchor.word) + anchor.above) : surface_.contentY(),
      TranscriptSurface::ScrolledBy::View);
  surface_.polish();
}

ShownTranscript::Differences SteadyText::setTranscript(const ShownTranscript& next) {
  // A copy, since the flow holds the next text by the time goBack() compares the two.
  const ShownTranscript older = flow_.transcript();
  const double before = surface_.contentY();
  const auto held = heldWord();
  Anchor anchor = anchorAt(held ? held : topWord());
  const ShownTranscript::Differences differences = flow_.setTranscript(next);
  if (anchor.word) anchor.word = placeNow(*anchor.word, older, next, differences);
  keepAt(anchor);
  goBack(older, before);
  return differences;
}

/// Where an edit has made the text too short to stand as it stood, its undo can't tell by the words that have
/// stayed.
void SteadyText::goBack(const ShownTranscript& older, double before) {
  const ShownTranscript& now = flow_.transcript();
  // A step is undone only if the view still stands where that step left it and the text has its
  // former words and blocks. An edit that went from 500 to 320 is matched by one that starts at
  // 320, and the view returns to 500.
  const auto isBack = [&](const Step& step) {
    return step.to == before && step.words == now.wordCount() &&
           step.blocks == now.snapshot().blockIds().items();
  };
  if (!steps_.empty() && isBack(steps_.back()) && !surface_.use()->isHeld()) {
    surface_.scrollTo(steps_.back().from, TranscriptSurface::ScrolledBy::View);
    return steps_.pop_back();
  }
  if (steps_.size() == kSteps) steps_.erase(steps_.begin());
  steps_.push_back({older.snapshot().blockIds(), older.wordCount(), before, surface_.contentY()});
}
