#include "ui_kit/views/editor/timeline/pills/speaker_pill_layout.h"

#include <algorithm>
#include <cmath>

#include "ui_kit/views/editor/timeline/markers/timeline_ruler.h"

namespace {

constexpr Seconds interjection{10};
constexpr double inset = 2, gap = 4, narrowestRun = 16, narrowestPill = 8;

bool isSameSpeaker(const VideoTimelineSpeakerSegment& one, const VideoTimelineSpeakerSegment& other) {
  return one.speakerId == other.speakerId && one.label == other.label;
}

/// One pill for each run. An interjection between two runs of one speaker is left out when it is short, or
/// too narrow to see.
std::vector<SpeakerPillLayout> runsOf(const std::vector<const VideoTimelineSpeakerSegment*>& segments,
                                      double pixelsPerSecond) {
  std::vector<SpeakerPillLayout> runs;
  const auto isNegligible = [pixelsPerSecond](const SpeakerPillLayout& run) {
    const Seconds length = run.span.length();
    return length <= interjection || length.count() * pixelsPerSecond - gap < narrowestRun;
  };
  for (const VideoTimelineSpeakerSegment* segment : segments) {
    const size_t count = runs.size();
    if (count >= 2 && !isSameSpeaker(runs[count - 1].segment, *segment) &&
        isSameSpeaker(runs[count - 2].segment, *segment) && isNegligible(runs.back()))
      runs.pop_back();
    if (runs.empty() || !isSameSpeaker(runs.back().segment, *segment))
      runs.push_back({*segment, segment->span});
    else
      runs.back().span.end = std::max(runs.back().span.end, segment->span.end);
  }
  return runs;
}

QString minutesAndSeconds(Seconds time) { return TimelineRuler::label(std::llround(time.count())); }

}  // namespace

std::vector<SpeakerPillLayout> layoutSpeakerPills(const std::vector<VideoTimelineSpeakerSegment>& segments,
                                                  double pixelsPerSecond) {
  if (!(pixelsPerSecond > 0)) return {};
  std::vector<const VideoTimelineSpeakerSegment*> order;
  Seconds end{0};
  for (const VideoTimelineSpeakerSegment& segment : segments) {
    if (segment.span.isEmpty()) continue;
    order.push_back(&segment);
    end = std::max(end, segment.span.end);
  }
  std::ranges::sort(order, {}, [](const auto* segment) {
    return std::tuple(segment->span.start, segment->span.end, segment);
  });

  const auto later = [pixelsPerSecond](SpeakerPillEdge one, SpeakerPillEdge other) {
    return other.x(pixelsPerSecond) > one.x(pixelsPerSecond) ? other : one;
  };
  std::vector<SpeakerPillLayout> pills = runsOf(order, pixelsPerSecond);
  for (size_t i = 0; i < pills.size(); i++) {
    pills[i].left = {pills[i].span.start.count(), inset};
    if (i > 0) pills[i].left = later(pills[i].left, pills[i - 1].left.shifted(narrowestPill + gap));
  }
  for (size_t i = 0; i < pills.size(); i++) {
    const SpeakerPillEdge next =
        i + 1 < pills.size() ? pills[i + 1].left.shifted(-gap) : SpeakerPillEdge{end.count(), -inset};
    pills[i].right = later(next, pills[i].left.shifted(narrowestPill));
  }
  return pills;
}

QString speakerPillTooltip(const QString& label, TimeRange span) {
  return label + QStringLiteral(", ") + minutesAndSeconds(span.start) + QLatin1Char('-') +
         minutesAndSeconds(span.end);
}
