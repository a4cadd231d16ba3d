/*
 * Cuts a sound into overlapping faded windows, measures the power in their bins, and builds a
 * sound from a share of each bin. The constructor reads the samples once and keeps them, so that
 * render() can transform the same windows again and no spectra are stored. steadyPower() estimates
 * a constant background from the power, and wantedShares() turns power and its unwanted part into
 * shares for render().
 */
#include "engine/listening/spectrogram.h"

#include <numbers>
#include <numeric>

#include "engine/listening/transform.h"

namespace engine::listening {

using Complex = Transform::Complex;

/// Left and right are the real and the imaginary part of one transform: a gain that is the same for both
/// channels needs no more than that.
class Spectrogram::Faded : public Transform {
 public:
  // Divides by size, not size - 1: the squares of windows a quarter of the size apart then add up
  // to a constant, which render() needs.
  Faded(int size, bool isInverse) : Transform(size, isInverse), window(size) {
    for (int i = 0; i < size; ++i)
      window[i] = 0.5f - 0.5f * std::cos(2 * std::numbers::pi_v<float> * i / size);
  }

  void runOn(const float* samples) {
    for (size_t i = 0; i < in.size(); ++i)
      in[i] = {samples[2 * i] * window[i], samples[2 * i + 1] * window[i]};
    run();
  }

  std::vector<float> window;
};

// The start is rounded down to a multiple of the hop, below 0 too: with a hop of 480, -100 becomes
// -480, where a plain remainder would give 0. The members must stay declared in this order, as
// each is made from those before it.
Spectrogram::Spectrogram(const Sound& sound, Range range, Shape shape)
    : shape_(shape),
      start_(range.start - (range.start % shape.hop + shape.hop) % shape.hop),
      samples_(sound.read(Range{start_, range.end}.widened(shape.size / 2))),
      power_(int((range.end - start_) / shape.hop) + 1,
             int(shape.highestHertz * shape.size / kWorkingRate) + 1) {
  Faded forward(shape.size, false);
  // The squared window has a mean of 3/8, and the power is the mean of two channels: 1 / (3/8) / 2
  // is 4/3.
  const float scale = 4.0f / 3 / shape.size / shape.size;
  for (int step = 0; step < steps(); ++step) {
    forward.runOn(&samples_[size_t(step) * shape.hop * 2]);
    const auto row = power_[step];
    row[0] = scale * std::norm(forward.out[0]);
    // Left and right are mixed in each of these two bins; in the sum of their powers the cross
    // terms cancel.
    for (int bin = 1; bin < int(row.size()); ++bin)
      row[bin] = scale * (std::norm(forward.out[bin]) + std::norm(forward.out[shape.size - bin]));
  }
}

// The high bin is left out, so bands that meet at a frequency share no bin.
std::vector<float> Spectrogram::band(float lowHertz, float highHertz) const {
  const int low = binOf(lowHertz), high = binOf(highHertz);
  std::vector<float> sums(steps());
  for (int step = 0; step < steps(); ++step)
    sums[step] = std::reduce(power_[step].begin() + low, power_[step].begin() + high);
  return sums;
}

Samples Spectrogram::render(const Grid& shares, Range range) const {
  const int size = shape_.size;
  Faded forward(size, false), inverse(size, true);
  // Undoes the factor `size` of the inverse and the sum of the overlapping squared windows, 3/8 *
  // size / hop.
  const float scale = 8.0f / 3 * shape_.hop / size / size;
  Samples result = KeptMemory::take(size_t(range.frames()) * 2);
  for (int step = stepOf(range.start - size / 2); step < stepOf(range.end + size / 2 + shape_.hop); ++step) {
    const auto row = shares[step];
    if (std::ranges::all_of(row, [](float share) { return share == 0; })) continue;
    forward.runOn(&samples_[size_t(step) * shape_.hop * 2]);
    // Bins above the highest one measured stay 0, so the result has nothing from there.
    std::ranges::fill(inverse.in, Complex());
    inverse.in[0] = forward.out[0] * row[0];
    for (int bin = 1; bin < int(row.size()); ++bin) {
      inverse.in[bin] = forward.out[bin] * row[bin];
      inverse.in[size - bin] = forward.out[size - bin] * row[bin];
    }
    inverse.run();
    const int64_t at = frameOf(step) - size / 2 - range.start;
    // `at` is negative for a window that starts before the range; only the frames inside the range
    // are added.
    for (int64_t i = std::max<int64_t>(0, -at); i < std::min<int64_t>(size, range.frames() - at); ++i) {
      result[(at + i) * 2] += inverse.out[i].real() * inverse.window[i] * scale;
      result[(at + i) * 2 + 1] += inverse.out[i].imag() * inverse.window[i] * scale;
    }
  }
  return result;
}

std::vector<float> steadyPower(const Spectrogram& spectrogram, Range around) {
  constexpr int kBlock = 8;  // steps: their mean scatters far less than a single one
  const int first = spectrogram.stepOf(around.start), bins = spectrogram.bins();
  Grid blocks((spectrogram.stepOf(around.end) - first) / kBlock, bins);
  std::vector<int> heard;
  for (int block = 0; block < blocks.steps(); ++block) {
    bool hasSilence = false;
    for (int step = first + block * kBlock; step < first + (block + 1) * kBlock; ++step) {
      const auto row = spectrogram.power()[step];
      // One step this quiet rules out its whole block, or gaps of silence would pull the estimate
      // down.
      hasSilence |= std::reduce(row.begin(), row.end()) < kSilence;
      for (int bin = 0; bin < bins; ++bin) blocks[block][bin] += row[bin] / kBlock;
    }
    if (!hasSilence) heard.push_back(block);
  }
  std::vector<float> steady(bins, kSilence), column(heard.size());
  if (heard.size() < 4) return steady;
  for (int bin = 0; bin < bins; ++bin) {
    for (size_t i = 0; i < heard.size(); ++i) column[i] = blocks[heard[i]][bin];
    // The mean of what lies near the lowest values is right for hum and for hiss alike; a quantile isn't.
    const float limit = 5 * quantile(column, 0.06f);
    // With a quantile of 2 the limit is 10: of 2, 4, 9 and 40, the first three count and their
    // mean is 5.
    steady[bin] +=
        mean({column.begin(), std::ranges::partition(column, [=](float p) { return p <= limit; }).begin()});
  }
  return steady;
}

Grid wantedShares(const Grid& power, const Grid& unwanted, float memory) {
  const int steps = power.steps(), bins = power.bins();
  Grid shares(steps, bins);
  std::vector<float> kept(bins);
  // The first pass leaves its estimate of the wanted power in the grid; the second runs back from
  // the end and turns both estimates into the share.
  for (const bool isForward : {true, false}) {
    std::ranges::fill(kept, 0);
    for (int i = 0; i < steps; ++i) {
      const int step = isForward ? i : steps - 1 - i;
      const auto all = power[step], other = unwanted[step];
      const auto row = shares[step];
      for (int bin = 0; bin < bins; ++bin) {
        // The tiny addend keeps the division below from being 0 / 0: where nothing is unwanted,
        // the share is 1.
        const float wanted =
            memory * kept[bin] + (1 - memory) * std::max(all[bin] - other[bin], 0.0f) + 1e-20f;
        const float share = wanted / (wanted + other[bin]);
        // A share scales amplitude, so power goes with its square. With a memory of 0.5, nothing
        // kept, a power of 4 and 1 unwanted, wanted is 1.5, share 0.6 and kept 1.44.
        kept[bin] = share * share * all[bin];
        // The mean of both estimates against the unwanted power: 3 and 1 with 2 unwanted give 4 /
        // (4 + 4), or 0.5.
        row[bin] = isForward ? wanted : (row[bin] + wanted) / (row[bin] + wanted + 2 * other[bin]);
      }
    }
  }
  return shares;
}

}  // namespace engine::listening
