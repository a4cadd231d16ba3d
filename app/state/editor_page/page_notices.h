/*
 * Gives the views the notice and progress that follow() stored last, while the failure text is
 * read from the state at each call. failure_ serves to tell whether that text has changed.
 */
#pragma once

#include "app/state/editing/transcript_edit_cubit.h"
#include "ui_kit/views/editor/model/page/editor_notices.h"

/// What an open editor is busy with.
class PageNotices : public EditorNotices {
  Q_OBJECT

 public:
  explicit PageNotices(std::shared_ptr<TranscriptEditCubit> editing);

  BusyNotice busy() const override { return notice_; }
  double progress() const override { return progress_; }
  QString failure() const override { return editing_->state().text.correctionFailure.value_or(QString()); }
  void cancel() override;
  void dismissFailure() override;

 private:
  BusyNotice notice() const;
  double currentProgress() const;
  void follow();

  std::shared_ptr<TranscriptEditCubit> editing_;
  BusyNotice notice_;
  double progress_ = 0;
  QString failure_;
  // Both call follow(), which writes the members above. Declared last, they begin when those are
  // set and are the first to be destroyed.
  Subscription scan_, work_;
};
