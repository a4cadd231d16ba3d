#pragma once

#include "ui_kit/views/editor/transcript/transcript_content.h"

/// Lets one edit run at a time, and none before the last one is on screen: the places of an edit are those of
/// the words that are shown.
class TextTurn {
 public:
  explicit TextTurn(std::shared_ptr<TranscriptContent> content) : content_(std::move(content)) {}

  /// Runs what `start` begins. Refused while another edit has the turn; a failure that is thrown is logged.
  template <class Start>
  Task<EditResult> run(Start start) {
    return take(std::move(start), content_, taken_);
  }

 private:
  template <class Start>
  static Task<EditResult> take(Start start, std::shared_ptr<TranscriptContent> content,
                               std::shared_ptr<bool> taken) {
    if (*taken || !content->isSettled()) co_return EditResult::Refused;
    *taken = true;
    EditResult result = EditResult::Failed;
    try {
      result = co_await start();
    } catch (const std::exception& error) {
      AppLogger::warning(QStringLiteral("An edit of the transcript failed"), error);
    }
    co_await content->settled();
    *taken = false;
    co_return result;
  }

  std::shared_ptr<TranscriptContent> content_;
  std::shared_ptr<bool> taken_ = std::make_shared<bool>(false);
};
