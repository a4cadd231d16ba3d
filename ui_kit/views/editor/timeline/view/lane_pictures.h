#pragma once

#include <QPainter>

#include "ui_kit/views/editor/timeline/pills/speaker_pills.h"
#include "ui_kit/views/editor/timeline/sound/timeline_levels.h"
#include "ui_kit/views/editor/timeline/sound/timeline_waveforms.h"
#include "ui_kit/views/waveform/waveform_painting.h"

// What the lanes look like. Each lane is a picture of its own, empty before it is painted, and costs what it
// shows, not what the recording holds. y counts from the lane's top.

/// Behind what was painted: from the content's left end to a little before its right end.
void paintLaneBand(QPainter& painter, const TimelineGeometry& geometry, double height, const QColor& color);

void paintSpeakerPills(QPainter& painter, const std::vector<SpeakerPill>& pills,
                       const SpeakerPillLayout* hovered);

/// The recording's waveform, and what is marked in it.
struct MediaStripContent {
  const WaveformSlots& slots;
  const std::vector<TimeRange>& music;
  const std::vector<TimeRange>& imported;
  /// Where separated sound exists; empty unless that is to be seen.
  const std::vector<TimeRange>& coverage;
  std::optional<TimeRange> selected;
};
void paintMediaStrip(QPainter& painter, const TimelineGeometry& geometry, double height,
                     const MediaStripContent& content, const WaveformPresentation& presentation);
/// The parts of detected music that aren't selected.
std::vector<TimeRange> highlightedMusic(const std::vector<TimeRange>& music,
                                        std::optional<TimeRange> selected, TimeRange window);

void paintClips(QPainter& painter, const TimelineGeometry& geometry,
                const std::vector<const ClipPiece*>& pieces, const ClipPiece* hovered,
                const TimelineWaveforms& waveforms, const TimelineLevels& levels,
                const WaveformPresentation& presentation);
/// The width from which a clip shows its level, and can be trimmed.
constexpr double labelledClipWidth = 48, trimmableClipWidth = 28, trimHandleWidth = 10;
