#pragma once

#include "ui_kit/views/editor/transcript/transcript_content.h"

/// How far the ends of a pending deletion can be dragged, and what becomes of it then.
class DeletionTrims : public CubitBase {
  Q_OBJECT

 public:
  DeletionTrims(TranscriptViewerDelegate& delegate, std::shared_ptr<TranscriptContent> content)
      : delegate_(delegate), content_(std::move(content)) {}

  /// Nothing for what isn't only a deletion, and in the view of changes.
  std::optional<TranscriptDeletionTrim> trim(GroupId group) const;

  void move(GroupId group, UnitRange words) { content_->previewDeletion(group, words); }
  void end(GroupId group, UnitRange words);
  void cancel() { content_->endPreview(); }
  /// The deletion gets a new group now, which is selected where it stands.
  bool isRetargeting() const { return isRetargeting_; }

 private:
  Task<> retarget(GroupId group, UnitRange words);

  TranscriptViewerDelegate& delegate_;
  std::shared_ptr<TranscriptContent> content_;
  bool isRetargeting_ = false;
};
