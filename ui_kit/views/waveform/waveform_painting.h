#pragma once

#include <QColor>
#include <QPainter>
#include <functional>
#include <optional>
#include <span>
#include <unordered_map>

#include "ui_kit/views/waveform/timeline_waveform_slot.h"

/// What moves in a waveform at one moment: the shimmer over slots that are still computed, and fresh slots
/// that wait for their turn to appear.
struct WaveformPresentation {
  double devicePixelRatio = 1;
  /// The place of the shimmer, 0 to 1. None while views don't move.
  std::optional<double> phase;
  /// By slot time: 0 while the slot waits, 1 once it shows. What isn't listed shows.
  std::unordered_map<double, double> revealOpacity;
};

/// Draws one bar for each slot, symmetric about the middle, on whole columns and rows, so that neighbours
/// close without seams. `xOf` takes a slot's time to its place.
void paintWaveformEnvelope(QPainter& painter, QSizeF size, const std::function<QColor(double)>& colorOf,
                           const WaveformPresentation& presentation,
                           std::span<const TimelineWaveformSlot> slots,
                           const std::function<double(double)>& xOf, double amplitudeScale);

/// The translucent band that marks a stretch of a waveform.
void paintWaveformHighlight(QPainter& painter, QRectF area, QColor color, bool muted = false);
