#include "ui_kit/views/editor/timeline/pills/speaker_pill_layout.h"

#include <algorithm>
#include <cmath>

#include "ui_kit/views/editor/timeline/markers/timeline_ruler.h"

namespace {

constexpr Seconds interjection{10};
constexpr double inset = 2, gap = 4, narrowestRun = 16, narrowestPill = 8;
constexpr double ownShare = 0.8;  // Of what is heard under a pill that bears one name.

using Segment = VideoTimelineSpeakerSegment;

bool isSameSpeaker(const Segment* one, const Segment* other) {
  if (!one || !other) return one == other;
  return one->speakerId == other->speakerId && one->label == other->label;
}

/// What is heard under one pill.
struct Stretch {
  struct Part {
    const Segment* speaker;  ///< The first of theirs. Null: an added sound.
    Seconds length;
  };
  TimeRange span;
  std::vector<Part> parts;  ///< One for each speaker.

  bool isNarrower(double pixels, double pixelsPerSecond) const {
    return span.length().count() * pixelsPerSecond - gap < pixels;
  }
  bool isSpoken() const { return std::ranges::any_of(parts, &Part::speaker); }
  /// Too narrow for a pill of its own, it shares the other's. No speech hides in an added sound.
  bool fitsInto(const Stretch& other, double pixelsPerSecond) const {
    return isNarrower(narrowestPill, pixelsPerSecond) && (other.isSpoken() || !isSpoken());
  }

  void add(const Stretch& next) {
    span.end = std::max(span.end, next.span.end);
    for (const Part& part : next.parts) {
      const auto known = std::ranges::find_if(
          parts, [&](const Part& mine) { return isSameSpeaker(mine.speaker, part.speaker); });
      if (known == parts.end())
        parts.push_back(part);
      else
        known->length += part.length;
    }
  }
  /// What nearly all of it is. Null: no one thing.
  const Part* main() const {
    Seconds all{0};
    for (const Part& part : parts) all += part.length;
    const auto found =
        std::ranges::find_if(parts, [&](const Part& part) { return part.length >= ownShare * all; });
    return found == parts.end() ? nullptr : &*found;
  }
  bool isLike(const Stretch& other) const {
    const Part *mine = main(), *theirs = other.main();
    return mine && theirs ? isSameSpeaker(mine->speaker, theirs->speaker) : mine == theirs;
  }
  /// Nobody's in particular when several share it.
  Segment shown() const {
    if (const Part* one = main(); one && one->speaker) return *one->speaker;
    QStringList names;
    for (const Part& part : parts)
      if (part.speaker) names << part.speaker->label;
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
  bool joins = last.isLike(before) || before.fitsInto(last, pixelsPerSecond);
  const Stretch::Part* const main = last.main();
  if (!joins && count > 2 && main && main->speaker && last.isLike(stretches[count - 3]) &&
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
std::vector<Stretch> joined(std::vector<Stretch> heard, double pixelsPerSecond) {
  std::vector<Stretch> stretches;
  for (Stretch& next : heard) {
    stretches.push_back(std::move(next));
    while (joinLast(stretches, pixelsPerSecond)) {
    }
  }
  const size_t count = stretches.size();
  if (count > 1 && stretches[count - 1].fitsInto(stretches[count - 2], pixelsPerSecond)) joinTwo(stretches);
  return stretches;
}

QString minutesAndSeconds(Seconds time) { return TimelineRuler::label(std::llround(time.count())); }

}  // namespace

std::vector<SpeakerPillLayout> layoutSpeakerPills(const std::vector<VideoTimelineSpeakerSegment>& segments,
                                                  const std::vector<TimeRange>& added,
                                                  double pixelsPerSecond) {
  if (!(pixelsPerSecond > 0)) return {};
  std::vector<Stretch> heard;
  Seconds end{0};
  const auto add = [&](TimeRange span, const Segment* speaker) {
    if (span.isEmpty()) return;
    heard.push_back({span, {{speaker, span.length()}}});
    end = std::max(end, span.end);
  };
  for (const Segment& segment : segments) add(segment.span, &segment);
  for (const TimeRange& sound : added) add(sound, nullptr);
  std::ranges::sort(heard, {}, [](const Stretch& one) {
    return std::tuple(one.span.start, one.span.end, one.parts.front().speaker);
  });

  const auto later = [pixelsPerSecond](SpeakerPillEdge one, SpeakerPillEdge other) {
    return other.x(pixelsPerSecond) > one.x(pixelsPerSecond) ? other : one;
  };
  const std::vector<Stretch> stretches = joined(std::move(heard), pixelsPerSecond);
  std::vector<SpeakerPillLayout> pills;
  for (const Stretch& stretch : stretches) pills.push_back({stretch.shown(), stretch.span});
  for (size_t i = 0; i < pills.size(); i++) {
    pills[i].left = {pills[i].span.start.count(), inset};
    if (i > 0) pills[i].left = later(pills[i].left, pills[i - 1].left.shifted(narrowestPill + gap));
  }
  for (size_t i = 0; i < pills.size(); i++) {
    const SpeakerPillEdge next =
        i + 1 < pills.size() ? pills[i + 1].left.shifted(-gap) : SpeakerPillEdge{end.count(), -inset};
    pills[i].right = later(next, pills[i].left.shifted(narrowestPill));
  }
  std::vector<SpeakerPillLayout> shown;
  for (size_t i = 0; i < pills.size(); i++)
    if (stretches[i].isSpoken()) shown.push_back(std::move(pills[i]));
  return shown;
}

QString speakerPillTooltip(const QString& label, TimeRange span) {
  return label + QStringLiteral(", ") + minutesAndSeconds(span.start) + QLatin1Char('-') +
         minutesAndSeconds(span.end);
}
