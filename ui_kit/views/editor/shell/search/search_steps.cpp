#include "ui_kit/views/editor/shell/search/search_steps.h"

void SearchSteps::setViewer(EditorTranscriptViewerArea* viewer) {
  viewer_ = viewer;
  if (!viewer) return;
  // After an edit there may be fewer places.
  connect(viewer, &EditorTranscriptViewerArea::searched, this, [this] {
    current_ = std::clamp(current_, 0, std::max(0, count() - 1));
    Q_EMIT changed();
  });
  show();
}

void SearchSteps::search(const QString& query) {
  if (!query.isEmpty() && query.trimmed().isEmpty()) return;
  query_ = query;
  current_ = 0;
  show();
  goToCurrent();
}

void SearchSteps::step(int by) {
  if (count() == 0) return;
  current_ = (current_ + by + count()) % count();
  show();
  goToCurrent();
}

void SearchSteps::show() {
  if (viewer_) {
    viewer_->setProperty("activeSearchMatchIndex", current_);
    viewer_->setProperty("searchQuery", query_);
  }
  Q_EMIT changed();
}

void SearchSteps::goToCurrent() {
  if (current_ < count())
    launch(goTo(viewer_->transcript().word(viewer_->searchHits()[size_t(current_)].word)),
           "going to a match");
}

Task<> SearchSteps::goTo(TranscriptWord word) {
  // A little into the word: at its very start the one before could still count.
  co_await player_.seekTo(word.start + Milliseconds(10));
}
