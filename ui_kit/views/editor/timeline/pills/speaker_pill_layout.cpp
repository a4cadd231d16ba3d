#include "ui_kit/views/editor/timeline/pills/speaker_pill_layout.h"

#include <algorithm>
#include <cmath>

#include "ui_kit/views/editor/timeline/markers/timeline_ruler.h"

namespace {

constexpr Seconds interjection{10};
constexpr double inset = 2, gap = 4, narrowestRun = 16, narrowestPill = 8;
constexpr double ownShare = 0.8;  // Of the speech under a pill that bears one name.

using Segment = VideoTimelineSpeakerSegment;

bool isSameSpeaker(const Segment& one, const Segment& other) {
  return one.speakerId == other.speakerId && one.label == other.label;
}

/// What is said under one pill.
struct Stretch {
  struct Part {
    const Segment* speaker;  ///< The first of theirs.
    Seconds speech;
  };
  TimeRange span;
  std::vector<Part> parts;  ///< One for each speaker.

  bool isNarrower(double pixels, double pixelsPerSecond) const {
    return span.length().count() * pixelsPerSecond - gap < pixels;
  }

  void add(const Stretch& next) {
    span.end = std::max(span.end, next.span.end);
    for (const Part& part : next.parts) {
      const auto known = std::ranges::find_if(
          parts, [&](const Part& mine) { return isSameSpeaker(*mine.speaker, *part.speaker); });
      if (known == parts.end())
        parts.push_back(part);
      else
        known->speech += part.speech;
    }
  }
  /// Who says nearly all of it. Null: nobody.
  const Segment* speaker() const {
    Seconds all{0};
    for (const Part& part : parts) all += part.speech;
    for (const Part& part : parts)
      if (part.speech >= ownShare * all) return part.speaker;
    return nullptr;
  }
  bool isLike(const Stretch& other) const {
    const Segment *mine = speaker(), *theirs = other.speaker();
    return mine && theirs ? isSameSpeaker(*mine, *theirs) : mine == theirs;
  }
  /// Nobody's in particular when several share it.
  Segment shown() const {
    if (const Segment* one = speaker()) return *one;
    QStringList names;
    for (const Part& part : parts) names << part.speaker->label;
    names.removeDuplicates();
    return {.span = span, .label = names.join(QStringLiteral(", ")), .isUnassigned = true};
  }
};

void joinTwo(std::vector<Stretch>& stretches) {
  stretches[stretches.size() - 2].add(stretches.back());
  stretches.pop_back();
}

/// Puts the last two together where they need no pills of their own.
bool joinLast(std::vector<Stretch>& stretches, double pixelsPerSecond) {
  const size_t count = stretches.size();
  if (count < 2) return false;
  const Stretch &last = stretches[count - 1], &before = stretches[count - 2];
  bool joins = last.isLike(before) || before.isNarrower(narrowestPill, pixelsPerSecond);
  if (!joins && count > 2 && last.speaker() && last.isLike(stretches[count - 3]) &&
      (before.span.length() <= interjection || before.isNarrower(narrowestRun, pixelsPerSecond))) {
    Stretch both = before;
    both.add(last);
    joins = both.isLike(last);
  }
  if (!joins) return false;
  joinTwo(stretches);
  return true;
}

/// One pill for each run. An interjection between two runs of one speaker is left out when it is short, or
/// too narrow to see; people who take turns faster than can be shown share a pill.
std::vector<SpeakerPillLayout> runsOf(const std::vector<const Segment*>& segments, double pixelsPerSecond) {
  std::vector<Stretch> stretches;
  for (const Segment* segment : segments) {
    stretches.push_back({segment->span, {{segment, segment->span.length()}}});
    while (joinLast(stretches, pixelsPerSecond)) {
    }
  }
  if (stretches.size() > 1 && stretches.back().isNarrower(narrowestPill, pixelsPerSecond)) joinTwo(stretches);
  std::vector<SpeakerPillLayout> runs;
  for (const Stretch& stretch : stretches) runs.push_back({stretch.shown(), stretch.span});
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
