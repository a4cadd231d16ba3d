#pragma once

#include "app/state/editing/transcript_edit_cubit.h"
#include "ui_kit/views/editor/model/level_target.h"

/// How loud each kind of thing is, and how that is changed. Whoever shows or sets a level in the editor asks
/// here.
class LevelTable {
 public:
  explicit LevelTable(std::shared_ptr<TranscriptEditCubit> editing) : editing_(std::move(editing)) {}

  /// Nothing when there is nothing to be heard, or when it can't be read.
  Task<std::optional<Decibels>> read(LevelTarget target) const;
  /// Heard at once, kept by commit().
  void preview(const LevelTarget& target, Decibels level) const;
  Task<EditResult> commit(const LevelTarget& target, Decibels level) const;

 private:
  std::shared_ptr<TranscriptEditCubit> editing_;
};
