#pragma once

#include <atomic>

#include "effect_plugins/fx/dezipper.h"
#include "effect_plugins/juce_headers.h"

enum class BypassMode : int32_t { Active, Transition, Bypassed };

/// What can be switched off without a click: a request always goes through a crossfade, and one that is
/// reversed on the way only turns the crossfade around.
class Bypassable {
 public:
  using Buffer = juce::AudioBuffer<float>;

  Bypassable();
  virtual ~Bypassable() = default;

  virtual void setBypassMode(BypassMode mode);
  virtual void beginTransition();
  virtual void processActive(Buffer&) {}
  virtual void processTransition(Buffer&) {}
  virtual void processBypassed(Buffer&) {}
  virtual void processActive(const Buffer&, Buffer&) {}
  virtual void processTransition(const Buffer&, Buffer&) {}
  virtual void processBypassed(const Buffer&, Buffer&) {}

  ObservableValue<bool> bypassRequested{true};
  /// Its gain is the share of the untouched sound.
  FxDezipperControl dezipper;
  ObservableValue<BypassMode> mode{BypassMode::Bypassed};

 protected:
  /// Ends the crossfade once it has as good as arrived. For the end of a block in transition.
  void endTransitionWhenThere();

  /// The mode that a whole block goes by.
  std::atomic<BypassMode> processingMode{BypassMode::Bypassed};
};
