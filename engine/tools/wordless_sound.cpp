/*
 * Finds stretches of a silence that are loud enough to be a voice. The silence is measured in
 * steps of 40 milliseconds, and each level is held against a threshold taken from words and pauses
 * of the same sound and of the speakers around it. Thresholds belong to one object and its
 * snapshot of the edit. Measured levels are shared by the objects that look at the same sound, and
 * so stand behind mutexes.
 */
#include "engine/tools/wordless_sound.h"

#include <algorithm>
#include <cmath>
#include <mutex>

#include "engine/listening/measures.h"
#include "engine/listening/moments.h"

namespace engine {

namespace {

constexpr uint32_t kStep = 40 * kFramesPerMillisecond;
constexpr uint32_t kShortest = 250 * kFramesPerMillisecond;  ///< breaths and clicks are shorter, or quieter
constexpr uint32_t kAround = 5 * kStep;                      ///< a voice begins and ends more quietly
constexpr size_t kSamples = 200;  ///< words and pauses that tell how loud a sound is

}  // namespace

/// What was measured of a sound, by start and length. It stays as long as the sound: after each edit the same
/// pauses are asked about again.
class WordlessSound::Measured {
 public:
  static std::shared_ptr<Measured> of(const std::shared_ptr<const WavReader>& sound) {
    static std::mutex mutex;
    static std::map<std::weak_ptr<const WavReader>, std::shared_ptr<Measured>, std::owner_less<>> all;
    std::lock_guard lock(mutex);
    // The keys are weak and keep no sound alive. Entries of sounds that are gone are dropped here,
    // at the next request for any sound.
    std::erase_if(all, [](const auto& each) { return each.first.expired(); });
    std::shared_ptr<Measured>& measured = all[sound];
    if (!measured) measured = std::make_shared<Measured>();
    return measured;
  }

  std::vector<float> moments(const WavReader& sound, uint32_t start, uint32_t frames) {
    const std::pair stretch(start, frames);
    {
      std::lock_guard lock(mutex_);
      if (const auto known = stretches_.find(stretch); known != stretches_.end()) return known->second;
    }
    // Measured without the lock, so that reading one stretch doesn't hold up other threads. Two of
    // them may measure the same stretch; the later result replaces the earlier.
    std::vector<float> moments = listening::momentsOf(sound, start, start + frames, kStep);
    std::lock_guard lock(mutex_);
    return stretches_[stretch] = std::move(moments);
  }

 private:
  std::mutex mutex_;
  std::map<std::pair<uint32_t, uint32_t>, std::vector<float>> stretches_;
};

std::vector<float> WordlessSound::momentsOf(const Unit& unit) {
  std::vector<float> moments;
  unit.forEachPart([&](const Unit& part, uint32_t) {
    const auto& sound = edit_.material->source(part.source).sound;
    if (!sound) return;
    std::shared_ptr<Measured>& measured = measured_[soundNumber(part.source)];
    if (!measured) measured = Measured::of(sound);
    const uint32_t start = part.soundStart();
    // Added in 64 bits, since start and length together may exceed 32.
    const auto end = uint32_t(part.pace().recorded(uint64_t(part.start) + part.recordedFrames()));
    std::ranges::copy(measured->moments(*sound, start, end - start), back_inserter(moments));
  });
  return moments;
}

float WordlessSound::thresholdOf(uint32_t sound, uint16_t speaker) {
  const std::pair voice(sound, speaker);
  if (const auto known = thresholds_.find(voice); known != thresholds_.end()) return known->second;
  std::vector<Unit> words, pauses;
  edit_.list.forEach(0, edit_.list.size(), [&](const Unit& unit, uint32_t, uint64_t) {
    if (std::pair(soundNumber(unit.source), unit.speaker) == voice)
      (unit.is(kSilence) ? pauses : words).push_back(unit);
  });
  std::vector<float> loud, quiet;
  // The stride spreads at most kSamples words over the whole edit: of 1000 words every sixth is
  // taken, 167 in all; of 150, each one.
  for (size_t i = 0; i < words.size(); i += words.size() / kSamples + 1) {
    const std::vector<float> moments = momentsOf(words[i]);
    if (!moments.empty()) loud.push_back(std::ranges::max(moments));
  }
  for (size_t i = 0; i < pauses.size(); i += pauses.size() / kSamples + 1)
    std::ranges::copy(momentsOf(pauses[i]), std::back_inserter(quiet));
  const float word = listening::quantile(loud, 0.5f), pause = listening::quantile(quiet, 0.25f);
  // Without a measured word the threshold is infinite, and no finite level reaches it.
  return thresholds_[voice] = loud.empty() ? HUGE_VALF : listening::voiceThreshold(word, pause);
}

float WordlessSound::thresholdAt(uint32_t index) {
  const Unit& silence = edit_.list[index];
  // Between two speakers it may be the quieter one.
  float threshold = thresholdOf(soundNumber(silence.source), silence.speaker);
  for (const int step : {-1, 1}) {
    uint32_t word = index;
    // Adding uint32_t(-1) steps back by one. Before index 0 it wraps to the largest number, which
    // ends the loop like running past the end.
    while ((word += uint32_t(step)) < edit_.list.size() && edit_.list[word].is(kSilence)) {
    }
    if (word < edit_.list.size())
      threshold = std::min(threshold, thresholdOf(soundNumber(silence.source), edit_.list[word].speaker));
  }
  return threshold;
}

std::vector<Editor::Audible> WordlessSound::heardIn(uint32_t index) {
  const Unit& silence = edit_.list[index];
  if (silence.recordedFrames() < kShortest) return {};
  const float threshold = thresholdAt(index);
  std::vector<Editor::Audible> heard;
  uint64_t loud = 0;
  silence.forEachPart([&](const Unit& part, uint32_t offset) {
    for (const float level : momentsOf(part)) {
      if (level >= threshold) {
        loud += kStep;
        const uint32_t start = offset - std::min(offset, kAround);
        const uint32_t end = std::min(offset + kStep + kAround, silence.frames);
        // Stretches that touch or overlap become one. At normal pace, loud moments at 400 and 480
        // ms give 200 to 720 ms; another at 1000 ms would start at 800 and stands alone.
        if (heard.empty() || heard.back().end < start) heard.push_back({start, end});
        heard.back().end = end;
      }
      offset += uint32_t(part.pace().played(kStep));
    }
  });
  // Loud moments are added up over the whole silence, not in a row: six make 240 ms and are too
  // few, seven make 280.
  return loud < kShortest ? std::vector<Editor::Audible>() : heard;
}

}  // namespace engine
