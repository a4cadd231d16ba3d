/*
 * Steps through the matches of a search and moves the player to the chosen one. search() and
 * step() pick current_, show() has the viewer mark it, and goToCurrent() records its unit and word
 * as the place shown. When the viewer reports a search, follow() looks that place up in the
 * present transcript, so that later steps start from it.
 */
#include "ui_kit/views/editor/shell/search/search_steps.h"

void SearchSteps::setViewer(EditorTranscriptViewerArea* viewer) {
  viewer_ = viewer;
  if (!viewer) return;
  connect(viewer, &EditorTranscriptViewerArea::searched, this, &SearchSteps::follow);
  show();
}

void SearchSteps::follow() {
  const ShownTranscript& now = viewer_->transcript();
  if (shown_) {
    const auto there = now.wordOfUnit(shown_->first);
    const auto difference = now.differenceFrom(transcript_);
    // If the unit is gone, its word is moved by the edit. With start 4, oldEnd 7 and newEnd 5,
    // word 9 becomes 7 and word 5 becomes 4.
    shownWord_ = there                             ? *there
                 : shownWord_ >= difference.oldEnd ? shownWord_ + difference.newEnd - difference.oldEnd
                                                   : std::min(shownWord_, difference.start);
    transcript_ = now;
    const std::pair place(shownWord_, there ? shown_->second : 0);
    const auto placeOf = [](const SearchHit& hit) { return std::pair(hit.word, hit.start); };
    const auto& hits = viewer_->searchHits();
    const auto next = std::ranges::lower_bound(hits, place, {}, placeOf);
    isBehind_ = !there || next == hits.end() || placeOf(*next) != place;
    // With no match at or behind the place, it wraps to the first.
    current_ = next == hits.end() ? 0 : int(next - hits.begin());
    viewer_->setActiveSearchMatch(current_);
  }
  Q_EMIT changed();
}

void SearchSteps::search(const QString& query) {
  if (!query.isEmpty() && query.trimmed().isEmpty()) return;
  query_ = query;
  current_ = 0;
  shown_.reset();
  isBehind_ = false;
  show();
  goToCurrent();
}

void SearchSteps::step(int by) {
  if (count() == 0) return;
  // current_ is already the first match behind the lost place, so a step forward must not skip it.
  if (isBehind_ && by > 0) by = 0;
  // Adding the count keeps a step back from going negative: of 5 matches, 0 - 1 + 5 gives 4, the
  // last.
  current_ = (current_ + by + count()) % count();
  show();
  goToCurrent();
}

void SearchSteps::show() {
  if (viewer_) viewer_->search(query_, current_);
  Q_EMIT changed();
}

void SearchSteps::goToCurrent() {
  if (current_ >= count()) return;
  transcript_ = viewer_->transcript();
  const SearchHit& hit = viewer_->searchHits()[size_t(current_)];
  const TranscriptWord word = transcript_.word(hit.word);
  shown_ = {word.unitId, hit.start};
  shownWord_ = hit.word;
  isBehind_ = false;
  launch(goTo(word), "going to a match");
}

Task<> SearchSteps::goTo(TranscriptWord word) {
  // A little into the word: at its very start the one before could still count.
  co_await player_.seekTo(word.start + Milliseconds(10));
}
