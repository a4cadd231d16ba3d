#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <optional>

#include "bridge/records/waveform_export_records.h"
#include "core/state/edit_result.h"
#include "core/values/units.h"
#include "core/waiting/task.h"

/// A word beside the one whose timing is changed. Times are those of the source audio.
struct FixTimingNeighbor {
  qint64 stateIndex = 0;
  QString text;
  Milliseconds start{0};
  Milliseconds end{0};

  bool operator==(const FixTimingNeighbor&) const = default;
};

/// The word whose timing and volume are changed.
struct FixTimingWord {
  QString text;
  Milliseconds start{0};
  Milliseconds end{0};
  std::optional<FixTimingNeighbor> previous = {};
  std::optional<FixTimingNeighbor> next = {};
  std::optional<Milliseconds> minimumStart = {};  ///< How far the engine lets its borders go.
  std::optional<Milliseconds> maximumEnd = {};
  Decibels gain;
  bool canAdjustTiming = true;  ///< False for a corrected word.

  bool operator==(const FixTimingWord&) const = default;
};

struct FixWordTimingResult {
  Milliseconds start{0};
  Milliseconds end{0};
  bool timingChanged = false;
  Decibels gain;
  bool gainChanged = false;

  bool operator==(const FixWordTimingResult&) const = default;
};

/// What the dialog that moves a word's borders asks of the application.
class FixWordTimingDialogActions : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the application")

 public:
  using QObject::QObject;

  virtual FixTimingWord word() const = 0;
  virtual Task<WireList<ApiWaveformBucket>> fetchWaveform(TimeRange range, int bucketCount) = 0;

  virtual Task<> previewRange(Milliseconds start, Milliseconds end) = 0;
  /// How long it plays. Nothing when it can't.
  virtual Task<std::optional<Milliseconds>> previewInContext() = 0;
  virtual Task<> stopPreview() = 0;
  virtual void previewGain(Decibels gain) = 0;
  virtual void endGainPreview() = 0;

  virtual bool hasPrevious() const = 0;
  virtual bool hasNext() const = 0;
  /// Each ends with wordChanged(), unless the other word couldn't be read.
  virtual Task<> stepPrevious() = 0;
  virtual Task<> stepNext() = 0;
  /// While the dialog stays open.
  virtual Task<EditResult> apply(FixWordTimingResult result) = 0;

 Q_SIGNALS:
  void wordChanged();
  /// The engine knows more of its waveforms.
  void waveformChanged();
};
