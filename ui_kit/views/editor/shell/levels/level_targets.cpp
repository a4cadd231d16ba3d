#include "ui_kit/views/editor/shell/levels/level_targets.h"

#include <ranges>

LevelTargets::LevelTargets(TimelineDelegate& timeline, EditorCompositions& compositions)
    : timeline_(timeline) {
  connect(&compositions, &EditorCompositions::activeChanged, this, [this] { generation_++; });
}

bool LevelTargets::has(VolumeLayer layer) const {
  if (layer == VolumeLayer::Speech) return true;
  const TimelineClips* clips = lanes_ ? lanes_->clips() : nullptr;
  if (!clips) return false;
  const bool wantsNoise = layer == VolumeLayer::Noise;
  return (!wantsNoise && !clips->background.empty()) ||
         std::ranges::any_of(clips->separated, [&](const auto& clip) { return clip.isNoise == wantsNoise; });
}

Task<std::optional<Decibels>> LevelTargets::read(VolumeLayer layer, TimeRange range) const {
  if (layer != VolumeLayer::Noise) co_return co_await timeline_.readLevel(target(layer, range));
  const std::vector<NoiseAdjustment> sections = timeline_.noiseAdjustments();
  for (const NoiseAdjustment& section : sections | std::views::reverse)
    if (section.range.start <= range.start && section.range.end >= range.end) co_return section.level;
  co_return co_await timeline_.readLevel({.kind = LevelTarget::NoiseLayer, .layer = VolumeLayer::Noise});
}
