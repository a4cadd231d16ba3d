/*
 * Declares the five-knob window that paints and arranges what its base class binds to parameters.
 */
#pragma once

#include "effect_plugins/shell/effect_editor.h"

class MarliskEditor : public EffectEditor {
 public:
  explicit MarliskEditor(EffectProcessor& processor);
  void paint(juce::Graphics& graphics) override;
  void resized() override;
};
