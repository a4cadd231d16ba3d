#include "engine/listening/voice_model.h"

#include <array>
#include <bit>
#include <cstring>

#include "engine/listening/measures.h"
#include "engine/listening/transform.h"
#include "engine/media/engine_error.h"
#include "engine/media/file.h"

namespace engine::listening {

namespace {

constexpr int kSize = 512, kBins = kSize / 2 + 1, kParts = 256, kUnits = 128;
constexpr size_t kTogether = 16;  ///< outputs that are summed up at once
/// Hops that are judged at once, where the next needn't know what was made of the one before: fetching the
/// weights takes longer than to use them.
constexpr size_t kHops = 4;
using Together [[gnu::vector_size(kTogether * sizeof(float))]] = float;

/// Twice as fast as std::tanh().
float tanhOf(float value) { return 2 * chanceOf(2 * value) - 1; }

constexpr size_t roundedUp(size_t outputs) { return (outputs + kTogether - 1) / kTogether * kTogether; }

template <size_t hops>
[[gnu::always_inline]] inline void addSums(const float* weight, std::span<const float> from,
                                           std::span<float> to) {
  const size_t inputs = from.size() / hops, outputs = to.size() / hops;
  for (size_t at = 0; at < outputs; at += kTogether) {
    std::array<Together, hops> sums;
    for (size_t hop = 0; hop < hops; ++hop)
      std::memcpy(&sums[hop], &to[hop * outputs + at], sizeof(Together));
    for (size_t input = 0; input < inputs; ++input, weight += kTogether) {
      Together weights;
      std::memcpy(&weights, weight, sizeof weights);
      for (size_t hop = 0; hop < hops; ++hop) sums[hop] += from[hop * inputs + input] * weights;
    }
    for (size_t hop = 0; hop < hops; ++hop)
      std::memcpy(&to[hop * outputs + at], &sums[hop], sizeof(Together));
  }
}
#ifdef __x86_64__
/// The same numbers, sooner: nearly every such processor can.
template <size_t hops>
[[gnu::target("avx2")]] void addSumsWide(const float* weight, std::span<const float> from,
                                         std::span<float> to) {
  addSums<hops>(weight, from, to);
}
#endif

}  // namespace

/// The file's numbers, one after the other: two bytes each.
class VoiceModel::Numbers {
 public:
  explicit Numbers(const std::filesystem::path& path) {
    constexpr std::string_view kContract = "orvo-voice-network-1\n";
    constexpr uint64_t kMostBytes = 1 << 22;
    if (File::open(path).size() > kMostBytes) throw EngineError("The model is too large");
    bytes_ = readFile(path);
    if (!bytes_.starts_with(kContract)) throw EngineError("The model is no network for voices");
    at_ = kContract.size();
  }

  std::vector<float> take(size_t count) {
    std::vector<float> values(count);
    if (bytes_.size() - at_ < 2 * count) throw EngineError("The model is cut off");
    for (float& value : values) {
      uint16_t half = 0;
      std::memcpy(&half, &bytes_[at_], sizeof half);
      at_ += sizeof half;
      value = std::bit_cast<float>(uint32_t(half & 0x7fff) << 13) * (half >> 15 ? -0x1p112f : 0x1p112f);
    }
    return values;
  }
  bool areAllTaken() const { return at_ == bytes_.size(); }

 private:
  std::string bytes_;
  size_t at_ = 0;
};

VoiceModel::Layer::Layer(Numbers& numbers, int inputs, int outputs, bool hasConstants)
    : weights_(roundedUp(outputs) * inputs), constants_(roundedUp(outputs)) {
  const std::vector<float> stored = numbers.take(size_t(inputs) * outputs);
  for (size_t output = 0; output < size_t(outputs); ++output)
    for (size_t input = 0; input < size_t(inputs); ++input)
      weights_[(output / kTogether * inputs + input) * kTogether + output % kTogether] =
          stored[output * inputs + input];
  if (hasConstants) std::ranges::copy(numbers.take(outputs), constants_.begin());
}

template <size_t hops>
void VoiceModel::Layer::add(std::span<const float> from, std::span<float> to) const {
#ifdef __x86_64__
  static const bool isWide = __builtin_cpu_supports("avx2");
  if (isWide) return addSumsWide<hops>(weights_.data(), from, to);
#endif
  addSums<hops>(weights_.data(), from, to);
}

std::vector<float> VoiceModel::Layer::operator()(std::span<const float> from) const {
  std::vector<float> to;
  for (size_t hop = 0; hop < kHops; ++hop) to.insert(to.end(), constants_.begin(), constants_.end());
  add<kHops>(from, to);
  return to;
}

VoiceModel::Memory::Memory(Numbers& numbers, int inputs)
    : heard(numbers, inputs, 4 * kUnits), kept(numbers, kUnits, 4 * kUnits, false) {}

VoiceModel::Shares::Shares(Numbers& numbers, int inputs)
    : first(numbers, inputs), second(numbers, kUnits), last(numbers, kUnits, inputs) {}

VoiceModel::VoiceModel(const std::filesystem::path& path) : VoiceModel(Numbers(path)) {}

VoiceModel::VoiceModel(Numbers numbers)
    : ofSpectrum_(numbers, kBins),
      ofWave_(numbers, kParts),
      parts_(numbers, kSize, kParts, false),
      spread_(numbers.take(kParts)),
      middle_(numbers.take(kParts)),
      sum_(numbers, kParts, kSize, false) {
  if (!numbers.areAllTaken()) throw EngineError("The model is too long");
}

class VoiceModel::Remembering {
 public:
  explicit Remembering(const Memory& memory) : memory_(memory), output_(kUnits), cells_(kUnits) {}

  std::vector<float> operator()(std::span<const float> inputs) {
    std::vector<float> sums = memory_.heard(inputs), outputs;
    for (size_t hop = 0; hop < kHops; ++hop) {
      const std::span own = std::span(sums).subspan(hop * 4 * kUnits, 4 * kUnits);
      memory_.kept.add<1>(output_, own);
      const float *in = own.data(), *keep = in + kUnits, *value = keep + kUnits, *out = value + kUnits;
      for (int i = 0; i < kUnits; ++i) {
        cells_[i] = chanceOf(keep[i]) * cells_[i] + chanceOf(in[i]) * tanhOf(value[i]);
        output_[i] = chanceOf(out[i]) * tanhOf(cells_[i]);
      }
      outputs.insert(outputs.end(), output_.begin(), output_.end());
    }
    return outputs;
  }

 private:
  const Memory& memory_;
  std::vector<float> output_, cells_;
};

class VoiceModel::Judge {
 public:
  explicit Judge(const Shares& shares) : first_(shares.first), second_(shares.second), last_(shares.last) {}

  std::vector<float> operator()(std::span<const float> input) {
    std::vector<float> shares = last_(second_(first_(input)));
    for (float& share : shares) share = chanceOf(share);
    return shares;
  }

 private:
  Remembering first_, second_;
  const Layer& last_;
};

std::vector<float> VoiceModel::voicesIn(std::span<const float> sound, std::vector<float>& guesses) const {
  constexpr int kLowest = 3;  // A voice has nothing below 90 Hz, but many a room has.
  guesses.assign(sound.size() / kHop, 0);
  Transform forward(kSize, false), inverse(kSize, true);
  Judge bySpectrum(ofSpectrum_), byWave(ofWave_);
  std::vector<float> voices(sound.size()), waves(kHops * kSize), levels(kHops * kBins), heard(kHops * kParts);
  std::array<std::vector<Transform::Complex>, kHops> spectra;
  const size_t count = sound.size() < kSize ? 0 : (sound.size() - kSize) / kHop + 1;
  for (size_t first = 0; first < count; first += kHops) {
    const size_t hops = std::min(kHops, count - first);
    for (size_t hop = 0; hop < hops; ++hop) {
      std::copy_n(&sound[(first + hop) * kHop], kSize, forward.in.begin());
      forward.run();
      spectra[hop].assign(forward.out.begin(), forward.out.begin() + kBins);
      std::ranges::transform(spectra[hop], &levels[hop * kBins],
                             [](Transform::Complex bin) { return std::abs(bin); });
    }
    const std::vector<float> spectrumShares = bySpectrum(levels);
    for (size_t hop = 0; hop < hops; ++hop) {
      const float* const shares = &spectrumShares[hop * spectrumShares.size() / kHops];
      float guessed = 0, all = kSilence;
      for (int bin = kLowest; bin < kBins; ++bin) {
        const float power = levels[hop * kBins + bin] * levels[hop * kBins + bin];
        all += power;
        guessed += power * shares[bin] * shares[bin];
      }
      for (const size_t middle : {1, 2}) guesses[first + hop + middle] += guessed / all / 2;
      // Without its negative frequencies a sound is half of itself, and an imaginary part.
      for (int bin = 0; bin < kBins; ++bin)
        inverse.in[bin] = spectra[hop][bin] * shares[bin] * (bin % (kBins - 1) == 0 ? 1.0f : 2.0f);
      inverse.run();
      for (int i = 0; i < kSize; ++i) waves[hop * kSize + i] = inverse.out[i].real() / kSize;
    }

    std::vector<float> parts = parts_(waves);
    for (size_t hop = 0; hop < hops; ++hop) {
      const std::span own = std::span(parts).subspan(hop * kParts, kParts);
      const float middle = mean(own);
      float variance = 1e-7f;
      for (const float part : own) variance += (part - middle) * (part - middle) / kParts;
      for (int i = 0; i < kParts; ++i)
        heard[hop * kParts + i] = (own[i] - middle) / std::sqrt(variance) * spread_[i] + middle_[i];
    }
    const std::vector<float> waveShares = byWave(heard);
    std::ranges::transform(parts, waveShares, parts.begin(), std::multiplies());
    const std::vector<float> stretches = sum_(parts);
    for (size_t i = 0; i < hops * kSize; ++i) voices[(first + i / kSize) * kHop + i % kSize] += stretches[i];
  }
  return voices;
}

}  // namespace engine::listening
