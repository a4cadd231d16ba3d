#include "engine/listening/breaths.h"

#include "engine/listening/spectrogram.h"

namespace engine::listening {

namespace {

constexpr int kShortest = 10, kLongest = 120;  // steps of 10 ms
constexpr int64_t kNearWord = framesOf(3);

/// In decibels, each the median of 50 ms: the click of a lip leaves no trace.
std::vector<float> levelsOf(const std::vector<float>& power) {
  std::vector<float> levels(power.size());
  for (int step = 0; step < int(power.size()); ++step)
    levels[step] = decibelsOf(quantileOfCopy(part(power, step - 2, step + 3), 0.5f));
  return levels;
}

/// How far the sound stands above the steady background, in decibels: the mean over narrow bands, so that a
/// faint breath with two or three resonances counts, whatever the colour of the noise.
std::vector<float> riseOf(const Spectrogram& spectrogram, const std::vector<float>& steady, float lowHertz,
                          float highHertz) {
  const int low = spectrogram.binOf(lowHertz), high = spectrogram.binOf(highHertz);
  std::vector<float> rise(spectrogram.steps());
  for (int step = 0; step < spectrogram.steps(); ++step)
    for (int bin = low; bin < high; ++bin)
      rise[step] += spectrogram.power()[step][bin] / steady[bin] / (high - low);
  return levelsOf(rise);
}

void addCandidates(const Sound& sound, Range gap, std::vector<BreathCandidate>& candidates) {
  const Range around = gap.widened(kNearWord);
  const Spectrogram spectrogram(sound, around, {1024, 480, 8000});
  const std::vector<float> steady = steadyPower(spectrogram, around);
  const auto rise = riseOf(spectrogram, steady, 500, 5000), lowRise = riseOf(spectrogram, steady, 100, 500),
             middleRise = riseOf(spectrogram, steady, 900, 3500);
  const auto low = levelsOf(spectrogram.band(80, 500)), middle = levelsOf(spectrogram.band(900, 3500)),
             high = levelsOf(spectrogram.band(4500, 8000)), all = levelsOf(spectrogram.band(80, 8000));
  const float speech = quantileOfCopy(all, 0.9f);
  const int first = spectrogram.stepOf(gap.start) + 1, last = spectrogram.stepOf(gap.end);

  // The word before dies away into the gap, and the next may begin early: leave out both slopes.
  int from = first, to = last;
  for (int step = first; step < last && rise[step] < rise[from] + 3; ++step)
    if (rise[step] < rise[from]) from = step;
  for (int step = last - 1; step > from && rise[step] < rise[to - 1] + 3; --step)
    if (rise[step] < rise[to - 1]) to = step + 1;
  // Unless the gap holds nothing else: the recogniser has given the breath's own slopes to the words.
  if (to - from < kShortest) {
    from = first;
    to = last;
  }

  int peak = from;
  float top = -100;
  for (int step = from; step + kShortest <= to; ++step) {
    const float held = quantileOfCopy(part(rise, step, step + kShortest), 0.3f);
    if (held <= top) continue;
    top = held;
    peak = step + kShortest / 2;
  }
  if (top < 1.5f) return;
  const float edge = std::max(top - 12, top * 0.35f);
  int start = peak, end = peak;
  while (start > from && std::max(rise[start - 1], rise[start - 3]) > edge) --start;
  while (end < to && std::max(rise[end], rise[end + 2]) > edge) ++end;
  if (end - start < kShortest || end - start > kLongest) return;

  const auto level = [&](const std::vector<float>& levels) {
    return quantileOfCopy(part(levels, start, end), 0.6f);
  };
  const auto dip = [&](int a, int b) {
    return std::clamp(top - quantileOfCopy(part(rise, a, b), 0), 0.0f, 12.0f);
  };
  const int half = (start + end) / 2;
  const float fall = mean(part(rise, start, half)) - mean(part(rise, half, end));
  candidates.push_back(
      {{spectrogram.frameOf(start), spectrogram.frameOf(end)},
       {std::log(std::min(end - start, 40) / 25.0f), std::min(top, 15.0f) / 10, dip(start - 10, peak) / 10,
        dip(peak, end + 10) / 10, std::clamp(fall, 0.0f, 10.0f) / 10,
        std::clamp(level(middle) - level(low), -20.0f, 5.0f) / 10,  // a murmur or a bump is low
        std::max(level(high) - level(middle), 0.0f) / 10,           // an "s" is high
        std::max(level(all) - speech + 18, 0.0f) / 10,              // a missed word is loud
        std::max(speech - level(middle) - 42, 0.0f) / 10},          // too faint to matter
       4.4f + std::clamp(level(lowRise), 0.0f, 5.0f) -
           0.84f * std::clamp(level(middleRise) - level(lowRise), 0.0f, 12.0f)});
}

}  // namespace

BreathModel::BreathModel(const std::filesystem::path& path) {
  const Parameters numbers(path, "orvo-breath-parameters-1");
  least = numbers.number("least");
  weights = numbers.weights("breath", 1, 9);
}

std::vector<BreathCandidate> breathCandidates(const Sound& sound, Range gap) {
  std::vector<BreathCandidate> candidates;
  // Of a long gap only the ends are searched: people breathe out after they speak, and in before.
  constexpr int64_t kEnd = framesOf(1.5);
  if (gap.frames() > 2 * kEnd) {
    addCandidates(sound, {gap.start, gap.start + kEnd}, candidates);
    addCandidates(sound, {gap.end - kEnd, gap.end}, candidates);
  } else if (gap.frames() >= framesOf(0.15)) {
    addCandidates(sound, gap, candidates);
  }
  return candidates;
}

std::vector<Finding> findBreaths(std::span<const BreathCandidate> candidates, const BreathModel& model) {
  constexpr int64_t kAround = framesOf(30);
  std::vector<Finding> likely;
  std::vector<float> murmurs;
  for (const BreathCandidate& candidate : candidates) {
    const float odds = model.weights.apply(candidate.features)[0];
    if (chanceOf(odds) < model.least) continue;
    likely.push_back({candidate.range, odds});
    murmurs.push_back(candidate.murmur);
  }
  std::vector<Finding> breaths;
  for (size_t i = 0, first = 0, last = 0; i < likely.size(); ++i) {
    const Range around = likely[i].range.widened(kAround);
    while (likely[first].range.end < around.start) ++first;
    while (last < likely.size() && likely[last].range.start < around.end) ++last;
    const float murmur = mean(part(murmurs, int(first), int(last)));
    const float confidence = chanceOf(likely[i].confidence - std::max(murmur, 0.0f));
    if (confidence >= model.least) breaths.push_back({likely[i].range, confidence});
  }
  return breaths;
}

}  // namespace engine::listening
