#include "ui_kit/views/editor/transcript/editing/deletion_trims.h"

std::optional<TranscriptDeletionTrim> DeletionTrims::trim(GroupId group) const {
  if (content_->showsChanges() || delegate_.previewStates().value(group).count > 0) return std::nullopt;
  const TranscriptSnapshot& snapshot = content_->loaded().snapshot();
  std::optional<UnitRange> deleted;
  for (const auto& run : snapshot.pendingRuns(group.value)) {
    if (run.isInsert) return std::nullopt;
    deleted = UnitRange{deleted ? deleted->first : run.units.first, run.units.end};
  }
  if (!deleted) return std::nullopt;
  const auto isPause = [&](quint32 unit) { return snapshot[unit].isSilence(); };
  while (!deleted->isEmpty() && isPause(deleted->first)) deleted->first++;
  while (!deleted->isEmpty() && isPause(deleted->last())) deleted->end--;
  if (deleted->isEmpty()) return std::nullopt;

  // Up to the next pending edit on each side, and never onto a pause.
  UnitRange room{0, snapshot.size()};
  for (const auto& run : snapshot.pendingRuns()) {
    if (run.groupId == group.value) continue;
    if (run.units.end <= deleted->first) room.first = std::max(room.first, run.units.end);
    if (run.units.first >= deleted->end) room.end = std::min(room.end, run.units.first);
  }
  while (room.first < deleted->first && isPause(room.first)) room.first++;
  while (room.end > deleted->end && isPause(room.last())) room.end--;
  return TranscriptDeletionTrim{group, *deleted, room};
}

void DeletionTrims::end(GroupId group, UnitRange words) {
  const auto before = trim(group);
  if (!before || words == before->words || words.isEmpty()) return cancel();
  if (const auto units = content_->newest(words))
    launch(retarget(group, *units), "moving the end of a deletion");
  else
    cancel();
}

Task<> DeletionTrims::retarget(GroupId group, UnitRange words) {
  auto self = alive(this);
  isRetargeting_ = true;
  std::optional<GroupId> moved;
  try {
    moved = co_await delegate_.retargetPendingDelete(group, words);
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("retargetPendingDelete failed"), error);
  }
  isRetargeting_ = false;
  if (!moved && !isClosed()) cancel();
}
