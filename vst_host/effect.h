#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "vst_host/effect_module.h"

namespace vst_host {

struct EffectBus {
  std::string name;
  int channels = 0;
  bool operator==(const EffectBus&) const = default;
};

struct EffectParameter {
  std::string title;
  std::string unit;
  double defaultValue = 0;  ///< from 0 to 1, as all values here
  bool isBypass = false;
};

/// One running audio effect with stereo in and out. It may be made and ended on any thread; between that, all
/// calls come from one thread, except those that say otherwise.
class Effect {
 public:
  /// Throws EffectError when the module has no audio effect, or it refuses stereo.
  explicit Effect(std::shared_ptr<EffectModule> module);
  ~Effect();
  Effect(const Effect&) = delete;
  Effect& operator=(const Effect&) = delete;

  std::vector<EffectBus> inputs() const;
  std::vector<EffectBus> outputs() const;
  const std::vector<EffectParameter>& parameters() const;

  /// Before the first block, and again for another rate. Not while process() runs.
  void prepare(double sampleRate, int maximumBlock);

  /// Replaces a block of stereo sound. For the audio thread: it allocates nothing and takes no lock.
  void process(float* left, float* right, int samples);

  /// From any thread; heard from the next block on.
  void setParameter(int index, double value);
  double parameter(int index) const;

  /// What restoreState() takes.
  std::vector<uint8_t> state() const;
  /// Takes the place of every value set before. False when the effect refuses it.
  bool restoreState(std::span<const uint8_t> state);

 private:
  friend class EffectWindow;
  struct Parts;
  static void make(Parts& parts);
  static void end(Parts& parts);
  std::unique_ptr<Parts> parts_;
};

/// The effect's own window inside a native one (an X11 window, or an HWND). Destroy it before its effect.
class EffectWindow {
 public:
  /// Throws EffectError when the effect has no window.
  EffectWindow(Effect& effect, void* parent);
  ~EffectWindow();
  EffectWindow(const EffectWindow&) = delete;
  EffectWindow& operator=(const EffectWindow&) = delete;

  int width() const;
  int height() const;
  /// Lets the window handle what happened. Call it often from the thread that made it; on Windows the system
  /// does this itself.
  void handleEvents();

 private:
  struct Parts;
  std::unique_ptr<Parts> parts_;
};

}  // namespace vst_host
