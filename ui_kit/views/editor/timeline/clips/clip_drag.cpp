#include "ui_kit/views/editor/timeline/clips/clip_drag.h"

#include <algorithm>

namespace {

constexpr Seconds shortestClip{0.1}, smallestMove{1e-6};

}  // namespace

void ClipDrag::begin(const QString& clipId, Grip grip, Clips clips, Seconds timelineEnd) {
  clear();
  const auto clip = std::ranges::find(clips, clipId, &VideoTimelineBackgroundMusicClip::clipId);
  if (clip == clips.end() || clip->span.isEmpty()) return;
  clip_ = *clip;
  grip_ = grip;
  clips_ = std::move(clips);
  timelineEnd_ = timelineEnd;
  moveBy(Seconds(0));
}

void ClipDrag::moveBy(Seconds distance) {
  if (!isInHand()) return;
  const TimeRange& whole = clip_->span;
  const TimeRange now = preview_.value(clip_->clipId, whole);
  const auto keep = [](Seconds time, Seconds first, Seconds last) {
    return std::clamp(time, first, std::max(first, last));
  };
  switch (grip_) {
    case Grip::Whole:
      preview_ = resolveBackgroundMusicMovePreview(clips_, clip_->clipId, now.start + distance, timelineEnd_);
      break;
    case Grip::Start:
      preview_[clip_->clipId] = {keep(now.start + distance, whole.start, whole.end - shortestClip),
                                 whole.end};
      break;
    case Grip::End:
      preview_[clip_->clipId] = {whole.start, std::max(keep(now.end + distance, whole.start, whole.end),
                                                       std::min(whole.start + shortestClip, whole.end))};
      break;
  }
}

void ClipDrag::setClips(const Clips& clips, Seconds timelineEnd) {
  if (!isInHand()) return;
  clips_ = clips;
  timelineEnd_ = timelineEnd;
  const auto now = std::ranges::find(clips, clip_->clipId, &VideoTimelineBackgroundMusicClip::clipId);
  if (now == clips.end()) return clear();
  clip_ = *now;
  moveBy(Seconds(0));
}

Task<EditResult> ClipDrag::commit() {
  if (!isInHand()) co_return EditResult::NothingToDo;
  isCommitting_ = true;
  if (grip_ == Grip::Whole) {
    const ClipStarts moved = moves();
    co_return moved.empty() ? EditResult::NothingToDo : co_await delegate_->moveBackgroundClips(moved);
  }
  co_return co_await delegate_->trimBackgroundClip(clip_->clipId, trimmedSource(),
                                                   preview_.value(clip_->clipId).start);
}

TimeRange ClipDrag::trimmedSource() const {
  const TimeRange span = preview_.value(clip_->clipId, clip_->span);
  return {clip_->source.start + (span.start - clip_->span.start),
          clip_->source.end - (clip_->span.end - span.end)};
}

ClipDrag::Clips ClipDrag::outcome() const {
  Clips clips = clips_;
  for (auto& clip : clips) {
    clip.span = preview_.value(clip.clipId, clip.span);
    if (grip_ != Grip::Whole && clip.clipId == clip_->clipId) clip.source = trimmedSource();
  }
  return clips;
}

ClipStarts ClipDrag::moves() const {
  ClipStarts moved;
  for (const auto& clip : clips_) {
    const Seconds start = preview_.value(clip.clipId, clip.span).start;
    if (std::chrono::abs(start - clip.span.start) > smallestMove) moved.emplace_back(clip.clipId, start);
  }
  std::ranges::sort(moved, {}, [](const auto& clip) { return std::tuple(clip.second, clip.first); });
  return moved;
}

void ClipDrag::clear() {
  clip_.reset();
  clips_.clear();
  preview_.clear();
  isCommitting_ = false;
}
