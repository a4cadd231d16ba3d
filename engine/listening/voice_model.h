#pragma once

#include <filesystem>
#include <span>
#include <vector>

namespace engine::listening {

/// A trained network that tells voices from everything else.
class VoiceModel {
 public:
  static constexpr int kHertz = 16000;  ///< what it hears
  static constexpr int kHop = 128;      ///< samples from one judgement to the next

  /// Throws EngineError when the file is no such model.
  explicit VoiceModel(const std::filesystem::path& path);

  /// What is voice in one channel. It needs a few seconds before it knows what it hears. `guesses`: for each
  /// hop, the share that it takes for one at first. That has the echo of a room, and words that it drops in
  /// the end.
  std::vector<float> voicesIn(std::span<const float> sound, std::vector<float>& guesses) const;

 private:
  class Numbers;
  class Remembering;
  class Judge;
  explicit VoiceModel(Numbers numbers);

  /// Each output is a constant and a sum of all inputs, for some hops one after the other.
  class Layer {
   public:
    Layer(Numbers& numbers, int inputs, int outputs, bool hasConstants = true);

    std::vector<float> operator()(std::span<const float> from) const;
    template <size_t hops>
    void add(std::span<const float> from, std::span<float> to) const;

   private:
    std::vector<float> weights_, constants_;
  };
  /// Hears each input together with what it made of those before.
  struct Memory {
    Memory(Numbers& numbers, int inputs);
    Layer heard, kept;
  };
  /// How much of each input is voice.
  struct Shares {
    Shares(Numbers& numbers, int inputs);
    Memory first, second;
    Layer last;
  };

  Shares ofSpectrum_, ofWave_;  ///< one after the other
  Layer parts_;                 ///< of a stretch of the wave
  std::vector<float> spread_, middle_;
  Layer sum_;
};

}  // namespace engine::listening
