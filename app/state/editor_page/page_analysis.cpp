#include "app/state/editor_page/page_analysis.h"

PageAnalysis::PageAnalysis(std::shared_ptr<TranscriptEditCubit> editing) : editing_(std::move(editing)) {
  connect(&editing_->session(), &EditSession::projectChanged, this, &PageAnalysis::follow);
  follow();
}

void PageAnalysis::follow() {
  const bool analyses = editing_->state().project.isAnalyzingAudio;
  if (analyses == notice_.has_value()) return;
  notice_.reset();
  if (analyses)
    notice_.emplace(QStringLiteral("Hang tight, analysing audio…"),
                    LoadingToastOptions{.showCloseButton = false});
}
