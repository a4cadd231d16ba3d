/*
 * Works out the numbers behind the strip: which audio it shows around a word, how far each
 * boundary may go, and where the labels lie. The constructor fixes the window, the limits and the
 * near neighbours once; the other methods take the word as it stands and derive the rest, so a
 * drag changes nothing here. The scale turns these milliseconds into pixels and back.
 */
#include "ui_kit/views/editor/word_timing/timing_strip.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace {

constexpr int reach = 3000;    // How far from the word the strip shows audio, and a neighbour counts.
constexpr int margin = 150;    // Shown beyond that.
constexpr int tolerance = 50;  // Boundaries this near to each other are one.
constexpr int shortestWord = 10;

/// Whether there is no more than this between a neighbour and the word.
bool isNear(const TimingSpan& neighbor, int gap) {
  // A negative gap is an overlap, which is accepted up to 50 ms; a neighbour more than 3 s away is
  // left out.
  return neighbor.end >= neighbor.start && gap >= -tolerance && gap <= reach;
}
bool isSame(int one, std::optional<int> other) { return other && std::abs(one - *other) <= tolerance; }

int ms(Milliseconds time) { return int(time.count()); }
std::optional<int> ms(std::optional<Milliseconds> time) {
  return time ? std::optional(ms(*time)) : std::nullopt;
}
std::optional<TimingSpan> unlessEmpty(TimingSpan span) {
  return span.isEmpty() ? std::nullopt : std::optional(span);
}

}  // namespace

TimingStrip::TimingStrip(const FixTimingWord& word)
    : text_(word.text), lowest_(ms(word.minimumStart)), highest_(ms(word.maximumEnd)) {
  const int start = ms(word.start), end = ms(word.end);
  if (word.previous) {
    const TimingSpan span{ms(word.previous->start), ms(word.previous->end)};
    if (isNear(span, start - span.end))
      previous_ = {span, word.previous->text, isSame(span.start, lowest_) && isSame(start, span.end)};
  }
  if (word.next) {
    const TimingSpan span{ms(word.next->start), ms(word.next->end)};
    if (isNear(span, span.start - end))
      next_ = {span, word.next->text, isSame(span.end, highest_) && isSame(end, span.start)};
  }
  const int low = std::min({previous_ ? previous_->span.start : start, lowest_.value_or(start), start});
  const int high = std::max({next_ ? next_->span.end : end, highest_.value_or(end), end});
  // With a neighbour from 620 and a word from 1000 the window starts at 620 - 150 = 470. A limit
  // of 1000 for a word from 5000 is cut to 2000, which gives 1850.
  window_.start = std::max(0, std::max(low, start - reach) - margin);
  // At least 1 ms long, so that clamping into the window has valid bounds.
  window_.end = std::max(std::min(high, end + reach) + margin, window_.start + 1);
}

int TimingStrip::clamp(TimingHandle handle, int ms, const TimingSpan& target) const {
  ms = std::clamp(ms, window_.start, window_.end);
  if (handle == TimingHandle::Start) {
    // The engine's limit goes before the neighbour's edge, and the window counts if there is
    // neither.
    const int lowest = lowest_.value_or(previous_ ? previous_->span.start : window_.start);
    return std::min(std::max(ms, lowest), target.end - shortestWord);
  }
  const int highest = highest_.value_or(next_ ? next_->span.end : window_.end);
  return std::min(std::max(ms, target.start + shortestWord), highest);
}

std::optional<TimingSpan> TimingStrip::previousSpan(const TimingSpan& target) const {
  if (!previous_) return std::nullopt;
  const auto& [span, text, follows] = *previous_;
  // Take a neighbour at 620 to 990 and a word start dragged to 1100: one that follows grows to
  // 1100, another stays at 990. At 900 both end there, and at 620 nothing is left.
  return unlessEmpty({span.start, follows ? target.start : std::min(span.end, target.start)});
}

std::optional<TimingSpan> TimingStrip::nextSpan(const TimingSpan& target) const {
  if (!next_) return std::nullopt;
  const auto& [span, text, follows] = *next_;
  return unlessEmpty({follows ? target.end : std::max(span.start, target.end), span.end});
}

std::vector<TimingLabel> TimingStrip::labels(const TimingSpan& target) const {
  std::vector<TimingLabel> labels;
  if (previous_) {
    // Where the label stands when the neighbour has no room: an empty span at the edge of the
    // word.
    const int edge = std::min(previous_->span.end, target.start);
    labels.push_back(
        {previousSpan(target).value_or(TimingSpan{edge, edge}), previous_->text, TimingLabelKind::Previous});
  }
  if (next_) {
    const int edge = std::max(next_->span.start, target.end);
    labels.push_back({nextSpan(target).value_or(TimingSpan{edge, edge}), next_->text, TimingLabelKind::Next});
  }
  labels.push_back({target, text_, TimingLabelKind::Target});
  return labels;
}

TimingScale TimingScale::between(const TimingSpan& from, const TimingSpan& to, double progress,
                                 double width) {
  const double length = std::lerp(double(from.length()), double(to.length()), progress);
  // Halfway from 1000-2000 to 3000-5000 the start is 2000 and the length 1500, so 600 pixels give
  // 0.4 a millisecond. A length below 1 counts as 1 to avoid dividing by zero.
  return {std::lerp(double(from.start), double(to.start), progress), width / std::max(1., length)};
}

// Rounds to the nearest millisecond: from a start of 2000 at 0.4 pixels each, x = 100 is 2250.
int TimingScale::ms(double x) const { return int(std::lround(startMs + x / pixelsPerMs)); }
