/*
 * Lays short windows of recorded speech over one another to make new speech, changing its length,
 * pitch and level on the way. joined first gives each run its marks with marksOf and lets meet
 * work out the leaps from the run before; then it steps through the new sound, adds a window from
 * each run that is heard there, and divides by the weights at the end. Marks and sources are in
 * samples of the analysed speech, while the windows come from the full one.
 */
#include "backend/speaking/joined_runs.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

#include "backend/speaking/full_sound.h"

namespace {

constexpr float kRamp = 70;  // ms in which a leap is evened out
constexpr float kLevelJoints = 0.7f;
constexpr float kMostLeap = 6;                              // semitones or decibels
constexpr double kFade = 8, kUnvoicedStep = 5, kDrift = 8;  // ms
constexpr double kAround = 40;  // ms of a run's surroundings that its joints may need

/// One in each period, always in the same part of it.
using Marks = std::vector<double>;

double nearest(const Marks& marks, double at) {
  const auto next = std::ranges::lower_bound(marks, at);
  // The lowest number is so far from any place that a run without marks is treated as unvoiced.
  if (next == marks.end()) return marks.empty() ? std::numeric_limits<double>::lowest() : marks.back();
  return next != marks.begin() && at - next[-1] < *next - at ? next[-1] : *next;
}

/// The place between two others where the sound is most like that at `at`, by `reach` samples on either side.
qint64 mostAlike(const AnalysedSpeech& speech, qint64 at, qint64 from, qint64 to, qint64 reach) {
  double best = std::numeric_limits<double>::lowest();
  qint64 found = from;
  for (qint64 i = from; i <= to; i++) {
    // Only the power around i is divided by: that around `at` is the same for all places. The 1
    // avoids a division by zero in silence.
    double product = 0, power = 1;
    for (qint64 j = -reach; j <= reach; j++) {
      product += speech.sample(at + j) * speech.sample(i + j);
      power += speech.sample(i + j) * speech.sample(i + j);
    }
    if (const double alike = product / std::sqrt(power); alike > best) best = alike, found = i;
  }
  return found;
}

Marks marksOf(const AnalysedSpeech& speech, double from, double to) {
  Marks marks;
  for (double at = from * kSpeechSamplesPerMs; at < to * kSpeechSamplesPerMs;) {
    const double period = speech.periodAt(at / kSpeechSamplesPerMs);
    if (period == 0) {
      at += 2 * kSpeechSamplesPerMs;
      continue;
    }
    qint64 mark = qint64(at);
    if (marks.empty() || at - marks.back() > 2.5 * period) {  // A new voiced stretch begins at its peak.
      for (qint64 i = mark; i < qint64(at + period); i++)
        if (std::abs(speech.sample(i)) > std::abs(speech.sample(mark))) mark = i;
    } else {
      const double last = marks.back();
      // With a period of 160 samples the next mark is sought 128 to 200 behind the last, which
      // keeps the marks in the same part of the wave.
      mark = mostAlike(speech, qint64(last), qint64(last + period * 0.8), qint64(last + period * 1.25),
                       qint64(period / 2));
    }
    marks.push_back(double(mark));
    at = double(mark) + period;
  }
  return marks;
}

/// A run while it is joined to others.
struct Part {
  const Run& run;
  Marks marks;
  // What leaps from the run before to this one, and from this one to the next.
  float pitchBefore = 0, pitchAfter = 0, levelBefore = 0, levelAfter = 0;
  double middle = std::numeric_limits<double>::lowest();  ///< Of what was taken last, in samples,
  double goesOn = middle;                                 ///< and where it goes on.

  double start() const { return run.times.front().first; }
  double end() const { return run.times.back().first; }
  double from() const { return run.times.front().second; }
  double to() const { return run.times.back().second; }
  /// Beyond its ends, the speech goes on.
  double sourceOf(double ms) const {
    // With the times {0, 1000} and {100, 1120}, 50 comes from 1060, and -10 from 990.
    if (ms <= start()) return from() + ms - start();
    const auto next = std::ranges::upper_bound(run.times, ms, {}, &std::pair<double, double>::first);
    if (next == run.times.end()) return to() + ms - end();
    return next[-1].second +
           (ms - next[-1].first) * (next->second - next[-1].second) / (next->first - next[-1].first);
  }
  float shiftAt(double ms) const {
    const double share = (ms - start()) / std::max(end() - start(), 1.0);
    return std::lerp(run.shift.first, run.shift.second, float(std::clamp(share, 0.0, 1.0)));
  }
  /// Each side goes half the way.
  float evened(double ms, float before, float after) const {
    const auto near = [](double away) { return float(std::clamp(1 - away / kRamp, 0.0, 1.0)); };
    // If the next run is 4 semitones higher, this one ends 2 higher and the next begins 2 lower.
    // Both are back to their own pitch 70 ms away.
    return after / 2 * near(end() - ms) - before / 2 * near(ms - start());
  }
};

void meet(const AnalysedSpeech& speech, Part& part, Part& next) {
  const auto &one = speech.at(part.to()), &other = speech.at(next.from());
  // A leap of 10 dB counts as 6 and is evened out by 4.2, so some of it stays.
  part.levelAfter = next.levelBefore =
      kLevelJoints *
      std::clamp(other.level + next.run.gain - one.level - part.run.gain, -kMostLeap, kMostLeap);
  // Without voice on both sides there is no pitch to compare and no period to align.
  if (one.pitch == 0 || other.pitch == 0 || part.marks.empty() || next.marks.empty()) return;
  part.pitchAfter = next.pitchBefore = std::clamp(
      other.pitch + next.run.shift.first - one.pitch - part.run.shift.second, -kMostLeap, kMostLeap);
  // Both get their marks in the same part of a period.
  const auto period = qint64(speech.periodAt(part.to()));
  const double mark = nearest(next.marks, next.from() * kSpeechSamplesPerMs);
  const double off = double(mostAlike(speech, qint64(nearest(part.marks, part.to() * kSpeechSamplesPerMs)),
                                      qint64(mark) - period / 2, qint64(mark) + period / 2, period)) -
                     mark;
  // All marks of the run move together, and the next call aligns the following run with these, so
  // runs must be met in order.
  for (double& one : next.marks) one += off;
}

}  // namespace

std::vector<float> joined(const AnalysedSpeech& speech, SpeechView full, const std::vector<Run>& runs) {
  std::vector<Part> parts;
  for (const Run& run : runs) {
    parts.push_back(
        {run, marksOf(speech, run.times.front().second - kAround, run.times.back().second + kAround)});
    if (parts.size() > 1) meet(speech, parts.end()[-2], parts.back());
  }
  const double end = parts.back().end();
  std::vector<float> sound(size_t(end * kFullSamplesPerMs)), weights(sound.size());
  const auto faded = [](double away) {
    // 0 at 8 ms before a joint, 0.5 at it and 1 at 8 ms after, so the shares of the two runs there
    // add up to 1.
    return 0.5 + 0.5 * std::sin(std::clamp(away / kFade, -1.0, 1.0) * std::numbers::pi / 2);
  };
  // Begins before 0 and goes on past the end, so that the edges get windows from both sides.
  for (double ms = -kUnvoicedStep; ms < end + 2 * kUnvoicedStep;) {
    double step = 0, shares = 0;
    for (Part& part : parts) {
      const double share = (&part == &parts.front() ? 1 : faded(ms - part.start())) *
                           (&part == &parts.back() ? 1 : faded(part.end() - ms));
      if (share <= 0) continue;
      shares += share;
      const double source = part.sourceOf(ms) * kSpeechSamplesPerMs,
                   period = speech.periodAt(source / kSpeechSamplesPerMs);
      double reach = kUnvoicedStep * kSpeechSamplesPerMs;
      part.middle = nearest(part.marks, source);
      if (period > 0 && std::abs(part.middle - source) < period) {
        reach = period;
        // Shifted up by 12 semitones, windows with a period of 160 samples follow each other after
        // 80.
        step += share * period /
                std::exp2((part.shiftAt(ms) + part.evened(ms, part.pitchBefore, part.pitchAfter)) / 12);
      } else {
        // Steps that don't follow each other sound hollow.
        part.middle = std::abs(part.goesOn - source) < kDrift * kSpeechSamplesPerMs ? part.goesOn : source;
        step += share * reach;
      }
      const float gain =
          std::pow(10.f, (part.run.gain + part.evened(ms, part.levelBefore, part.levelAfter)) / 20);
      const qint64 to = std::llround(ms * kFullSamplesPerMs), from = std::llround(part.middle * kFuller),
                   width = std::llround(reach * kFuller);
      const qint64 last = std::min({width, std::ssize(sound) - 1 - to, std::ssize(full) - 1 - from});
      for (qint64 i = std::max({-width, -to, -from}); i <= last; i++) {
        const auto window =
            float(share * (0.5 + 0.5 * std::cos(double(i) / double(width) * std::numbers::pi)));
        sound[size_t(to + i)] += window * gain * full[size_t(from + i)];
        weights[size_t(to + i)] += window;
      }
    }
    // Where two runs overlap, the step is the mean of theirs, weighted by share.
    step /= shares;
    for (Part& part : parts) part.goesOn = part.middle + step;
    ms += step / kSpeechSamplesPerMs;
  }
  // Windows overlap by differing amounts, so the sum is divided by their weights. The floor of 0.3
  // keeps places that windows hardly reach from being blown up.
  for (size_t i = 0; i < sound.size(); i++) sound[i] /= std::max(weights[i], 0.3f);
  return sound;
}
