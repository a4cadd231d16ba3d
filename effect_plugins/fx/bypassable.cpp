/*
 * Turns a bypass request into a new crossfade target and the transition mode, and copies every
 * change of mode into the atomic that blocks read.
 */
#include "effect_plugins/fx/bypassable.h"

#include <cmath>

Bypassable::Bypassable() {
  bypassRequested.changed.connect([this](bool) { beginTransition(); });
  mode.changed.connect([this](BypassMode next) { setBypassMode(next); });
}

void Bypassable::setBypassMode(BypassMode next) { processingMode.store(next); }

void Bypassable::beginTransition() {
  dezipper.target.set(bypassRequested.get() ? 1.0f : 0.0f);
  mode.set(BypassMode::Transition);
}

void Bypassable::endTransitionWhenThere() {
  const float target = dezipper.target.get();
  // The ramp only creeps towards its target, so close enough must count as there.
  if (std::abs(target - dezipper.gain) > 0.001f) return;
  mode.set(target == 1.0f ? BypassMode::Bypassed : BypassMode::Active);
}
