#pragma once

#include <span>

#include "ui_kit/views/editor/timeline/clips/clip_drag.h"
#include "ui_kit/views/editor/timeline/lanes/timeline_source.h"
#include "ui_kit/views/editor/timeline/timeline_geometry.h"

/// A box in a lane of clips: a clip, or a part of a noise clip that has one level.
struct ClipPiece {
  /// The clip that it belongs to, and where all of that lies.
  TimelineSound sound;
  TimeRange clip;
  TimeRange span;
  /// Whose level it shows.
  LevelTarget level = {};
  /// How many clips lie on the same place.
  int stack = 1;

  /// Music that isn't separated yet.
  bool isOnlyDetected() const { return sound.id.isEmpty(); }
  bool isNoise() const { return sound.kind == TimelineSound::Noise; }
  /// Noise at the level of all noise.
  bool isPlainNoise() const { return isNoise() && level.kind == LevelTarget::NoiseLayer; }
  bool operator==(const ClipPiece&) const = default;
};

/// The boxes of the lanes below the waveform. Which of them are hidden by others is found once for each zoom
/// and each change.
class ClipLanes {
 public:
  void setClips(TimelineClips clips);
  void setNoise(bool exists, std::vector<NoiseAdjustment> adjustments);
  /// Where music was detected. It shows until some is separated.
  void setMusic(std::vector<TimeRange> music);
  /// Clips of background music show here while one of them is dragged.
  void setPreview(ClipDrag::Spans preview);

  const TimelineClips& clips() const { return clips_; }
  const std::vector<TimeRange>& music() const { return music_; }
  TimelineClipLanes lanes() const;

  /// The boxes of a lane that meet the view, in time order.
  std::vector<const ClipPiece*> inView(TimelineLane lane, const TimelineGeometry& geometry,
                                       double margin = 0) const;
  /// The box under a place in the view; of several the one on top.
  const ClipPiece* at(TimelineLane lane, double x, const TimelineGeometry& geometry) const;
  /// Where a box shows: wide enough to be seen.
  static double widthOf(const ClipPiece& piece, const TimelineGeometry& geometry) {
    return std::max(geometry.widthOf(piece.span.length()), TimelineGeometry::smallestClip);
  }

 private:
  struct Lane {
    std::vector<ClipPiece> pieces;  // By their start.
    std::vector<Seconds> reach;     // The latest end up to each.

    void set(std::vector<ClipPiece> all);
  };

  void update(double pixelsPerSecond) const;
  const Lane& laneOf(TimelineLane lane) const;
  bool hasSeparatedMusic() const;
  std::vector<ClipPiece> musicPieces(double pixelsPerSecond) const;
  std::vector<ClipPiece> noisePieces(double pixelsPerSecond) const;
  std::vector<ClipPiece> backgroundPieces() const;

  TimelineClips clips_;
  bool hasNoise_ = false;
  std::vector<NoiseAdjustment> noiseAdjustments_;
  std::vector<TimeRange> music_;
  ClipDrag::Spans preview_;
  // Found when they are asked for.
  mutable double pixelsPerSecond_ = 0;
  mutable bool stale_ = true, previewStale_ = true;
  mutable Lane musicLane_, noiseLane_, backgroundLane_;
};

/// A noise clip in parts, each with one level. Sections may overlap, and come in any order.
std::vector<ClipPiece> noisePillPieces(const VideoTimelineSeparatedClip& clip,
                                       const std::vector<NoiseAdjustment>& sortedAdjustments);
