/*
 * Converts between heights in the text and times of the recording by way of the line that both lie
 * in. Each direction finds that line's stretch and divides it evenly: a line from 288 to 316.8,
 * heard from 3 s to 3.3 s, has 3.15 s at 302.4.
 */
#include "ui_kit/views/editor/transcript/scrolling/transcript_times.h"

#include <algorithm>
#include <cmath>

namespace {

/// A line from its top to that of the next one, and what is heard meanwhile.
struct Stretch {
  double top, bottom;
  TimeRange time;
};

Stretch stretchOf(const TranscriptFlow& flow, int line) {
  const auto& lines = flow.lines();
  const auto startOf = [&](int at) {
    return Seconds(flow.transcript().word(flow.rendered().wordAt(lines[at].start)).start);
  };
  // A line's time lasts until the next line's first word, pauses included. The last one takes what
  // remains of the text and the recording.
  if (line + 1 < int(lines.size()))
    return {lines[line].top, lines[line + 1].top, {startOf(line), startOf(line + 1)}};
  return {lines[line].top, flow.height(), {startOf(line), flow.transcript().snapshot().duration()}};
}

double part(double value, double from, double to) {
  // An empty stretch gives its beginning instead of a division by zero.
  return to > from ? std::clamp((value - from) / (to - from), 0., 1.) : 0;
}

}  // namespace

Seconds TranscriptTimes::at(const TranscriptFlow& flow, double y) {
  if (flow.lines().empty()) return Seconds(0);
  const auto [top, bottom, time] = stretchOf(flow, flow.lineAt(y));
  return time.start + time.length() * part(y, top, bottom);
}

double TranscriptTimes::heightOf(const TranscriptFlow& flow, Seconds time) {
  if (flow.lines().empty()) return 0;
  const TranscriptSnapshot& snapshot = flow.transcript().snapshot();
  const auto unit = snapshot.indexAt(time);
  const auto word = unit ? flow.transcript().wordOfState(*unit) : std::nullopt;
  // A time without a word goes to the very top or the very bottom.
  if (!word) return time <= Seconds(0) ? 0 : flow.height();
  const auto [top, bottom, heard] = stretchOf(flow, flow.lineAt(flow.lineTop(*word)));
  return std::lerp(top, bottom, part(time.count(), heard.start.count(), heard.end.count()));
}
