/*
 * Shows a loading toast for as long as the project state says that audio is being analysed.
 * follow() raises and drops it on project changes; while it is up, a timer launches poll() every
 * 100 ms to ask the engine for the progress.
 */
#include "app/state/editor_page/page_analysis.h"

#include <QPointer>

using namespace std::chrono_literals;

PageAnalysis::PageAnalysis(std::shared_ptr<TranscriptEditCubit> editing) : editing_(std::move(editing)) {
  connect(&editing_->session(), &EditSession::projectChanged, this, &PageAnalysis::follow);
  follow();
}

void PageAnalysis::follow() {
  const bool analyses = editing_->state().project.isAnalyzingAudio;
  // The toast already matches the state. Without this, each project change during an analysis
  // would start the toast again from 0.
  if (analyses == notice_.has_value()) return;
  notice_.reset();
  poll_.reset();
  if (!analyses) return;
  progress_ = 0;
  notice_.emplace(QStringLiteral("Hang tight, analysing audio…"),
                  LoadingToastOptions{.showCloseButton = false, .progressAnimationDuration = 200ms});
  poll_ =
      editing_->session().clock().every(100ms, [this] { launch(poll(), "asking how far the analysis is"); });
}

Task<> PageAnalysis::poll() {
  const QPointer self(this);
  double now = 0;
  try {
    now = co_await editing_->session().engine(editing_->scope()).getMusicDetectionProgress();
  } catch (const std::exception&) {  // It shows what was known before.
  }
  // During the wait this object may have gone, or follow() may have dropped the timer and the
  // toast with it. Polls can overlap, so a late, lower answer is ignored: after 0.4, a 0.3 changes
  // nothing.
  if (!self || !poll_ || now <= progress_) co_return;
  progress_ = std::min(now, 1.0);
  notice_->setProgress(progress_);
  if (progress_ < 1) co_return;
  poll_.reset();
  notice_.emplace(QStringLiteral("Finishing up…"), LoadingToastOptions{.showCloseButton = false});
}
