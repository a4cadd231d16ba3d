/*
 * Brings kind and time into agreement before comparing them with the old ones, so listeners hear
 * only of real changes.
 */
#include "ui_kit/views/editor/model/marking/editor_mark.h"

void EditorMark::set(Kind kind, std::optional<TimeRange> time, const TranscriptSnapshot& transcript) {
  // Stored even when the mark stays the same, because follow() carries time_ over from this
  // transcript.
  transcript_ = transcript;
  if (kind == Kind::Caret || (time && time->isEmpty())) time.reset();
  if (kind != Kind::Caret && !time) kind = Kind::Nothing;
  if (kind == kind_ && time == time_) return;
  kind_ = kind;
  time_ = time;
  changes_.emit();
}

void EditorMark::follow(const TranscriptSnapshot& transcript) {
  set(kind_, time_ ? transcript.timeNow(*time_, transcript_) : std::nullopt, transcript);
}
