#include "engine/media/paced_sound.h"

#include <numeric>
#include <span>

namespace engine {

namespace {

// Lengths that suit speech, in frames.
constexpr uint64_t kSegment = 32 * kFramesPerMillisecond;
constexpr uint64_t kOverlap = 8 * kFramesPerMillisecond;
constexpr uint64_t kReach = 8 * kFramesPerMillisecond;  ///< a segment begins so much earlier or later
constexpr uint64_t kChain = 256;                        ///< segments from one quiet moment to the next, about
constexpr uint64_t kCoarse = 8;

/// Both channels as one.
std::vector<float> readMono(const WavReader& sound, uint64_t from, size_t frames) {
  std::vector<float> samples(frames * kWorkingChannels), mono(frames);
  sound.readSamples(samples.data(), from, frames);
  for (size_t i = 0; i < frames; ++i) mono[i] = samples[2 * i] + samples[2 * i + 1];
  return mono;
}

std::vector<float> coarse(std::span<const float> samples) {
  std::vector<float> sums(samples.size() / kCoarse);
  for (size_t i = 0; i < sums.size(); ++i)
    sums[i] = std::accumulate(&samples[i * kCoarse], &samples[i * kCoarse] + kCoarse, 0.0f);
  return sums;
}

/// The place from `from` up to `to` at which the samples are most like `count` others.
size_t bestFit(std::span<const float> samples, size_t other, size_t count, size_t from, size_t to) {
  size_t best = from;
  float bestLikeness = -HUGE_VALF;
  for (size_t place = from; place < to; ++place) {
    float product = 0, energy = 1e-9f;
    for (size_t i = 0; i < count; ++i) {
      product += samples[other + i] * samples[place + i];
      energy += samples[place + i] * samples[place + i];
    }
    const float likeness = product / std::sqrt(energy);
    if (likeness <= bestLikeness) continue;
    bestLikeness = likeness;
    best = place;
  }
  return best;
}

}  // namespace

std::shared_ptr<PacedSound> PacedSound::of(const std::shared_ptr<const WavReader>& sound, Pace pace) {
  using Key = std::pair<std::weak_ptr<const WavReader>, Pace>;
  const auto isBefore = [](const Key& a, const Key& b) {
    if (a.first.owner_before(b.first) || b.first.owner_before(a.first)) return a.first.owner_before(b.first);
    return a.second < b.second;
  };
  static std::mutex mutex;
  static std::map<Key, std::shared_ptr<PacedSound>, decltype(isBefore)> all(isBefore);
  std::lock_guard lock(mutex);
  std::erase_if(all, [](const auto& each) { return each.first.first.expired(); });
  std::shared_ptr<PacedSound>& paced = all[{sound, pace}];
  if (!paced) paced.reset(new PacedSound(sound, pace));
  return paced;
}

void PacedSound::read(float* target, uint64_t first, size_t frames, const Read& read) {
  std::vector<float> before(kOverlap * kWorkingChannels);
  while (frames > 0) {
    const uint64_t segment = first / kSegment, offset = first % kSegment;
    const auto count = size_t(std::min<uint64_t>(frames, kSegment - offset));
    read(target, startOf(segment) + offset, count);
    if (segment > 0 && offset < kOverlap) {  // The one before fades out.
      const auto shared = size_t(std::min<uint64_t>(count, kOverlap - offset));
      read(before.data(), startOf(segment - 1) + kSegment + offset, shared);
      for (size_t i = 0; i < shared * kWorkingChannels; ++i) {
        const float way = (float(offset + i / kWorkingChannels) + 0.5f) / float(kOverlap);
        target[i] = std::lerp(before[i], target[i], way);
      }
    }
    target += count * kWorkingChannels;
    first += count;
    frames -= count;
  }
}

uint64_t PacedSound::startOf(uint64_t segment) {
  const uint64_t number = segment / kChain;
  auto found = chain(number);
  if (segment < found->first) found = chain(number - 1);
  return found->starts[segment - found->first];
}

std::shared_ptr<const PacedSound::Chain> PacedSound::chain(uint64_t number) {
  {
    std::lock_guard lock(mutex_);
    if (const auto known = chains_.find(number); known != chains_.end()) return known->second;
  }
  auto chain = std::make_shared<const Chain>(join(number));
  std::lock_guard lock(mutex_);
  return chains_[number] = std::move(chain);
}

/// There nobody hears that two segments don't fit.
uint64_t PacedSound::quietSegment(const WavReader& sound, uint64_t chain) const {
  if (chain == 0) return 0;
  const uint64_t first = chain * kChain;
  uint64_t quietest = first;
  float lowest = HUGE_VALF;
  for (uint64_t segment = first; segment < first + kChain; ++segment) {
    const std::vector<float> samples = readMono(sound, pace_.recorded(segment * kSegment), kOverlap);
    const float energy = std::inner_product(samples.begin(), samples.end(), samples.begin(), 0.0f);
    if (energy >= lowest) continue;
    lowest = energy;
    quietest = segment;
  }
  return quietest;
}

PacedSound::Chain PacedSound::join(uint64_t number) const {
  const auto sound = sound_.lock();
  if (!sound) return {number * kChain, std::vector<uint64_t>(2 * kChain)};
  Chain chain = {quietSegment(*sound, number), {}};
  const uint64_t end = quietSegment(*sound, number + 1);
  const uint64_t latest = sound->frames() - std::min(sound->frames(), kSegment + kOverlap + kReach);
  const auto usualStart = [&](uint64_t segment) {
    return std::min(pace_.recorded(segment * kSegment), latest);
  };
  const uint64_t from = usualStart(chain.first) - std::min(usualStart(chain.first), 2 * kReach);
  const std::vector<float> samples =
      readMono(*sound, from, size_t(usualStart(end) - from + 2 * (kSegment + kReach)));
  const std::vector<float> rough = coarse(samples);
  chain.starts.push_back(usualStart(chain.first));
  for (uint64_t segment = chain.first + 1; segment < end; ++segment) {
    const auto wanted = size_t(chain.starts.back() + kSegment - from);
    const auto usual = size_t(usualStart(segment) - from);
    const size_t about =
        kCoarse * bestFit(rough, wanted / kCoarse, kOverlap / kCoarse,
                          (usual - std::min<size_t>(usual, kReach)) / kCoarse, (usual + kReach) / kCoarse);
    chain.starts.push_back(
        from + bestFit(samples, wanted, kOverlap, about - std::min(about, kCoarse), about + kCoarse + 1));
  }
  return chain;
}

}  // namespace engine
