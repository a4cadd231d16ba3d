#pragma once

#include <optional>
#include <vector>

#include "ui_kit/views/editor/model/fix_word_timing_dialog_actions.h"

/// A stretch of a word's recorded audio, in milliseconds.
struct TimingSpan {
  int start = 0;
  int end = 0;

  int length() const { return end - start; }
  bool isEmpty() const { return end <= start; }
  bool operator==(const TimingSpan&) const = default;
};

enum class TimingHandle { Start, End };
enum class TimingLabelKind { Previous, Next, Target };

/// A word's name over its stretch of the strip. An empty span: no room is left, and it stands beside it.
struct TimingLabel {
  TimingSpan span;
  QString text;
  TimingLabelKind kind = TimingLabelKind::Target;

  bool operator==(const TimingLabel&) const = default;
};

/// The seconds of audio around one word: what the strip shows, where the neighbours lie and how far the
/// word's boundaries may go. `target` is the word as it stands now.
class TimingStrip {
 public:
  TimingStrip() = default;
  explicit TimingStrip(const FixTimingWord& word);

  const TimingSpan& window() const { return window_; }

  /// `ms` as far as this boundary may go: no further than the engine, the neighbour and the strip allow, and
  /// the word keeps 10 ms.
  int clamp(TimingHandle handle, int ms, const TimingSpan& target) const;

  /// What is left of a neighbour beside the word. A neighbour that shares the boundary follows it.
  std::optional<TimingSpan> previousSpan(const TimingSpan& target) const;
  std::optional<TimingSpan> nextSpan(const TimingSpan& target) const;
  /// The neighbours that are near, then the word itself.
  std::vector<TimingLabel> labels(const TimingSpan& target) const;

  bool operator==(const TimingStrip&) const = default;

 private:
  struct Neighbor {
    TimingSpan span;
    QString text;
    bool sharesBoundary = false;

    bool operator==(const Neighbor&) const = default;
  };

  QString text_;
  std::optional<Neighbor> previous_, next_;
  std::optional<int> lowest_, highest_;  // How far the engine lets the boundaries go.
  TimingSpan window_{0, 1};
};

/// What part of the audio the strip shows at a moment, and how large.
struct TimingScale {
  double startMs = 0;
  double pixelsPerMs = 1;

  /// Between two windows while the strip pans from one word to the next; `progress` from 0 to 1.
  static TimingScale between(const TimingSpan& from, const TimingSpan& to, double progress, double width);

  double x(double ms) const { return (ms - startMs) * pixelsPerMs; }
  int ms(double x) const;
};
