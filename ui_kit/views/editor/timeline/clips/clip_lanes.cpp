#include "ui_kit/views/editor/timeline/clips/clip_lanes.h"

#include <algorithm>

namespace {

/// Two clips lie on the same place when they share more than this of the shorter one.
constexpr double sharedPlace = 0.9;

std::tuple<Seconds, const QString&> inTime(const ClipPiece& piece) {
  return {piece.span.start, piece.sound.id};
}

}  // namespace

std::vector<ClipPiece> noisePillPieces(const VideoTimelineSeparatedClip& clip,
                                       const std::vector<NoiseAdjustment>& sortedAdjustments) {
  std::vector<ClipPiece> pieces;
  Seconds cursor = clip.span.start;
  const auto add = [&](const LevelTarget& level, Seconds end) {
    if (end > cursor)
      pieces.push_back({{TimelineSound::Noise, clip.clipId}, clip.span, {cursor, end}, level});
    cursor = std::max(cursor, end);
  };
  const LevelTarget plain{.kind = LevelTarget::NoiseLayer, .layer = VolumeLayer::Noise};
  for (const NoiseAdjustment& adjustment : sortedAdjustments) {
    if (adjustment.range.start >= clip.span.end) break;
    if (adjustment.range.end <= cursor) continue;
    add(plain, adjustment.range.start);
    add({LevelTarget::LayerRange, adjustment.id, VolumeLayer::Noise, adjustment.range},
        std::min(adjustment.range.end, clip.span.end));
  }
  add(plain, clip.span.end);
  return pieces;
}

void ClipLanes::Lane::set(std::vector<ClipPiece> all) {
  pieces = std::move(all);
  std::ranges::sort(pieces, {}, inTime);
  reach.clear();
  for (const ClipPiece& piece : pieces)
    reach.push_back(reach.empty() ? piece.span.end : std::max(reach.back(), piece.span.end));
}

void ClipLanes::setClips(TimelineClips clips) {
  clips_ = std::move(clips);
  stale_ = previewStale_ = true;
}

void ClipLanes::setNoise(bool exists, std::vector<NoiseAdjustment> adjustments) {
  hasNoise_ = exists;
  noiseAdjustments_ = std::move(adjustments);
  std::ranges::sort(noiseAdjustments_, {}, [](const NoiseAdjustment& section) {
    return std::tuple<Seconds, const QString&>(section.range.start, section.id);
  });
  stale_ = true;
}

void ClipLanes::setMusic(std::vector<TimeRange> music) {
  music_ = std::move(music);
  stale_ = true;
}

void ClipLanes::setPreview(ClipDrag::Spans preview) {
  preview_ = std::move(preview);
  previewStale_ = true;
}

bool ClipLanes::hasSeparatedMusic() const {
  return std::ranges::any_of(clips_.separated,
                             [](const auto& clip) { return !clip.isNoise && !clip.span.isEmpty(); });
}

TimelineClipLanes ClipLanes::lanes() const {
  const auto isNoise = [](const auto& clip) { return clip.isNoise && !clip.span.isEmpty(); };
  return {.music = !music_.empty() || hasSeparatedMusic(),
          .noise = hasNoise_ || std::ranges::any_of(clips_.separated, isNoise),
          .backgroundMusic = !clips_.background.empty()};
}

std::vector<ClipPiece> ClipLanes::musicPieces(double pixelsPerSecond) const {
  std::vector<ClipPiece> pieces;
  if (!hasSeparatedMusic()) {
    for (const TimeRange& span : music_)
      pieces.push_back({{TimelineSound::SeparatedMusic}, span, span, {LevelTarget::MusicClip}});
    return pieces;
  }
  std::vector<TimelineLaneClip> lane;
  for (const auto& clip : clips_.separated)
    if (!clip.isNoise) lane.push_back({clip.clipId, clip.span});
  const QSet<QString> culled = overlapCulledLaneClipIds(lane, pixelsPerSecond);
  for (const auto& clip : lane)
    if (!clip.span.isEmpty() && !culled.contains(clip.clipId))
      pieces.push_back({{TimelineSound::SeparatedMusic, clip.clipId},
                        clip.span,
                        clip.span,
                        {LevelTarget::MusicClip, clip.clipId, VolumeLayer::Music}});
  return pieces;
}

std::vector<ClipPiece> ClipLanes::noisePieces(double pixelsPerSecond) const {
  std::vector<TimelineLaneClip> lane;
  for (const auto& clip : clips_.separated)
    if (clip.isNoise) lane.push_back({clip.clipId, clip.span});
  const QSet<QString> culled = overlapCulledLaneClipIds(lane, pixelsPerSecond);
  std::vector<ClipPiece> pieces;
  for (const auto& clip : lane) {
    if (clip.span.isEmpty() || culled.contains(clip.clipId)) continue;
    const auto parts = noisePillPieces({clip.clipId, clip.span, true}, noiseAdjustments_);
    pieces.insert(pieces.end(), parts.begin(), parts.end());
  }
  return pieces;
}

std::vector<ClipPiece> ClipLanes::backgroundPieces() const {
  std::vector<ClipPiece> pieces;
  for (const auto& clip : clips_.background)
    if (!clip.span.isEmpty())
      pieces.push_back({{TimelineSound::BackgroundMusic, clip.clipId},
                        clip.span,
                        clip.span,
                        {LevelTarget::BackgroundClip, clip.clipId, VolumeLayer::Music}});
  std::ranges::sort(pieces, {}, inTime);
  for (size_t i = 0; i < pieces.size(); i++)
    for (size_t j = i + 1; j < pieces.size() && pieces[j].span.start < pieces[i].span.end; j++) {
      const Seconds shared = std::min(pieces[i].span.end, pieces[j].span.end) - pieces[j].span.start;
      if (shared / std::min(pieces[i].span.length(), pieces[j].span.length()) <= sharedPlace) continue;
      pieces[i].stack++;
      pieces[j].stack++;
    }
  for (ClipPiece& piece : pieces) piece.span = preview_.value(piece.sound.id, piece.span);
  return pieces;
}

void ClipLanes::update(double pixelsPerSecond) const {
  if (std::exchange(previewStale_, false)) backgroundLane_.set(backgroundPieces());
  if (!stale_ && pixelsPerSecond == pixelsPerSecond_) return;
  stale_ = false;
  pixelsPerSecond_ = pixelsPerSecond;
  musicLane_.set(musicPieces(pixelsPerSecond));
  noiseLane_.set(noisePieces(pixelsPerSecond));
}

const ClipLanes::Lane& ClipLanes::laneOf(TimelineLane lane) const {
  return lane == TimelineLane::Music   ? musicLane_
         : lane == TimelineLane::Noise ? noiseLane_
                                       : backgroundLane_;
}

std::vector<const ClipPiece*> ClipLanes::inView(TimelineLane lane, const TimelineGeometry& geometry,
                                                double margin) const {
  if (geometry.isEmpty()) return {};
  update(geometry.pixelsPerSecond);
  const Lane& row = laneOf(lane);
  // A box may be wider than its clip is long.
  const double more = margin * geometry.viewportWidth;
  const Seconds from((-more - TimelineGeometry::smallestClip - geometry.xOf(Seconds(0))) /
                     geometry.pixelsPerSecond);
  const Seconds to((geometry.viewportWidth + more - geometry.xOf(Seconds(0))) / geometry.pixelsPerSecond);
  std::vector<const ClipPiece*> visible;
  for (size_t i = std::ranges::lower_bound(row.reach, from) - row.reach.begin();
       i < row.pieces.size() && row.pieces[i].span.start <= to; i++)
    if (row.pieces[i].span.end >= from) visible.push_back(&row.pieces[i]);
  return visible;
}

const ClipPiece* ClipLanes::at(TimelineLane lane, double x, const TimelineGeometry& geometry) const {
  const ClipPiece* top = nullptr;
  for (const ClipPiece* piece : inView(lane, geometry)) {
    const double left = geometry.xOf(piece->span.start);
    if (x >= left && x < left + widthOf(*piece, geometry)) top = piece;
  }
  return top;
}
