#include "engine/listening/music.h"

#include <array>
#include <numbers>
#include <numeric>

#include "engine/listening/spectrogram.h"

namespace engine::listening {

namespace {

constexpr Spectrogram::Shape kFineShape = {4096, 2000, 4200};
constexpr int kStepsPerRow = kMusicStep / kFineShape.hop;

/// How far each bin stands out from its neighbours. What never goes away, like hum, doesn't stand out.
Grid peaksOf(const Spectrogram& spectrogram, const std::vector<float>& steady) {
  constexpr int kSide = 6;
  Grid peaks(spectrogram.steps(), spectrogram.bins());
  std::vector<float> levels(peaks.bins()), sums(peaks.bins() + 1), floors(peaks.bins());
  std::ranges::transform(steady, floors.begin(), [](float power) { return std::log(power) + 1.2f; });
  for (int step = 0; step < peaks.steps(); ++step) {
    std::ranges::transform(spectrogram.power()[step], levels.begin(),
                           [](float p) { return std::log(p + kSilence); });
    std::partial_sum(levels.begin(), levels.end(), sums.begin() + 1);
    for (int bin = kSide; bin + kSide < peaks.bins(); ++bin) {
      const float around = (sums[bin + kSide + 1] - sums[bin - kSide]) / (2 * kSide + 1);
      peaks[step][bin] = std::clamp(levels[bin] - std::max(around + 0.7f, floors[bin]), 0.0f, 2.0f);
    }
  }
  return peaks;
}

/// For each step, how much of it are peaks that stay in their bins, and how much of that lies on the twelve
/// notes of the scale rather than between them. The pitch of a voice glides, and keeps to no scale.
struct Notes {
  std::vector<float> held, inTune;
};
Notes notesOf(const Spectrogram& spectrogram, const Grid& peaks, float lowHertz, float highHertz, int lag) {
  const int low = spectrogram.binOf(lowHertz), high = spectrogram.binOf(highHertz);
  Notes notes = {std::vector<float>(peaks.steps()), std::vector<float>(peaks.steps())};
  for (int step = lag; step + lag < peaks.steps(); ++step) {
    const auto row = spectrogram.power()[step];
    for (int bin = low; bin < high; ++bin) {
      const float held = std::min({peaks[step - lag][bin], peaks[step][bin], peaks[step + lag][bin]});
      if (held == 0 || row[bin] <= row[bin - 1] || row[bin] <= row[bin + 1]) continue;
      const float below = std::log(row[bin] / (row[bin - 1] + kSilence)),
                  above = std::log(row[bin] / (row[bin + 1] + kSilence));
      const float hertz =
          (bin + 0.5f * (below - above) / (below + above + 1e-6f)) * kWorkingRate / kFineShape.size;
      notes.held[step] += held;
      notes.inTune[step] += held * std::cos(2 * std::numbers::pi_v<float> * 12 * std::log2(hertz / 440));
    }
  }
  return notes;
}

/// The stretches where the model's output of this name holds: the likeliest path through "yes" and "no" when
/// each change has a price. `confidence(chances)` tells how sure that is.
template <class Confidence>
std::vector<Finding> find(const Sound& sound, Range range, const MusicModel::Output& output,
                          Confidence confidence, Job& job) {
  const KeptMemory memory;
  const float price = output.price;
  std::vector<float> chances, leads;  // by how much the best path that ends in "yes" is ahead
  for (int64_t at = range.start; at < range.end; at += kWindow) {
    job.throwIfCancelled();
    const Range window = {at, std::min(at + kWindow, range.end)};
    for (const auto& features : musicFeatures(sound, window)) {
      std::vector<float> hidden = output.hidden.apply(features);
      for (float& value : hidden) value = std::tanh(value);
      const float odds = output.weights.apply(hidden)[0];
      chances.push_back(chanceOf(odds));
      leads.push_back(std::clamp(leads.empty() ? 0 : leads.back(), -price, price) +
                      std::clamp(odds, -4.0f, 4.0f) + output.lean);
    }
    job.advance(uint64_t(window.frames()));
  }
  std::vector<Finding> found;
  for (int end = int(leads.size()), start; end > 0; end = start) {
    const bool holds = leads[end - 1] > 0;
    for (start = end - 1; start > 0 && (holds ? leads[start - 1] > -price : leads[start - 1] < price);)
      --start;
    const Range frames = {range.start + start * kMusicStep,
                          std::min(range.start + end * kMusicStep, range.end)};
    if (holds) found.push_back({frames, confidence(part(chances, start, end))});
  }
  std::ranges::reverse(found);
  return found;
}

}  // namespace

MusicModel::MusicModel(const std::filesystem::path& path) {
  constexpr size_t kFeatures = 54, kHidden = 8;
  const Parameters numbers(path, "orvo-music-parameters-2");
  const auto output = [&](const std::string& name) {
    return Output{numbers.weights(name + "_hidden", kHidden, kFeatures), numbers.weights(name, 1, kHidden),
                  numbers.number(name + "_price"), numbers.number(name + "_lean")};
  };
  shortestSeconds = numbers.number("shortest_seconds");
  music = output("music");
  voice = output("voice");
}

std::vector<std::vector<float>> musicFeatures(const Sound& sound, Range window) {
  const Range around = window.widened(framesOf(3));
  const Spectrogram spectrogram(sound, around, kFineShape);
  const Grid peaks = peaksOf(spectrogram, steadyPower(spectrogram, around));
  struct Band {
    std::vector<float> levels, changes;
    std::array<Notes, 3> notes;
  };
  std::vector<Band> bands;
  for (const auto [low, high] : {std::pair{70, 250}, {250, 1000}, {1000, 4000}}) {
    Band& band = bands.emplace_back();
    band.levels = spectrogram.band(low, high);
    band.changes.resize(peaks.steps());
    for (float& level : band.levels) level = decibelsOf(level) / 20;
    for (int step = 2; step < peaks.steps(); ++step)
      band.changes[step] = std::min(std::abs(band.levels[step] - band.levels[step - 2]), 1.0f);
    for (int i = 0; i < 3; ++i) band.notes[i] = notesOf(spectrogram, peaks, low, high, 2 * i);
  }

  std::vector<std::vector<float>> rows;
  for (int64_t at = window.start; at < window.end; at += kMusicStep) {
    const int middle = spectrogram.stepOf(at) + kStepsPerRow / 2;
    std::vector<float>& row = rows.emplace_back();
    for (const Band& band : bands) {
      for (const int reach : {kStepsPerRow, 4 * kStepsPerRow}) {
        const auto near = [&](const std::vector<float>& values) {
          return part(values, middle - reach, middle + reach);
        };
        // Speech has deep holes between its syllables, and changes its level all the time.
        row.push_back(std::min(
            quantileOfCopy(near(band.levels), 0.9f) - quantileOfCopy(near(band.levels), 0.1f), 2.5f));
        row.push_back(4 * mean(near(band.changes)));
        for (const auto& [held, inTune] : band.notes) {
          row.push_back(std::log(mean(near(held)) + 0.05f) / 2);
          row.push_back(2 * mean(near(inTune)) / (mean(near(held)) + 0.1f));
        }
        row.push_back(std::log(quantileOfCopy(near(band.notes[1].held), 0.25f) + 0.2f) / 2);
      }
    }
  }
  return rows;
}

std::vector<Finding> findMusic(const Sound& sound, const MusicModel& model, Job& job) {
  std::vector<Finding> music = find(sound, {0, sound.frames()}, model.music, mean, job);
  std::erase_if(music,
                [&](const Finding& found) { return found.range.frames() < framesOf(model.shortestSeconds); });
  return music;
}

std::vector<Range> findVoice(const Sound& sound, Range music, const MusicModel& model, Job& job) {
  constexpr float kClear = 0.8f;
  const auto clearest = [](std::span<const float> chances) { return quantileOfCopy(chances, 0.9f); };
  std::vector<Range> ranges;
  for (const Finding& voice : find(sound, music, model.voice, clearest, job))
    if (voice.confidence >= kClear) ranges.push_back(voice.range.widened(kMusicStep));
  return ranges;
}

}  // namespace engine::listening
