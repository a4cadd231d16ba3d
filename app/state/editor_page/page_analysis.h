#pragma once

#include "app/state/editing/transcript_edit_cubit.h"
#include "ui_kit/views/toasts/orvo_toast.h"

/// Tells that the audio of the open recording is analysed, and how far that is: meanwhile nothing can be
/// edited.
class PageAnalysis : public QObject {
  Q_OBJECT

 public:
  explicit PageAnalysis(std::shared_ptr<TranscriptEditCubit> editing);

 private:
  void follow();
  Task<> poll();

  std::shared_ptr<TranscriptEditCubit> editing_;
  std::optional<OrvoLoadingToast> notice_;
  Clock::Timer poll_;
  double progress_ = 0;
};
