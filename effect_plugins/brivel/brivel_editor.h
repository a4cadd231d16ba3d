/*
 * Title and panels are painted, while the controls are placed in resized().
 */
#pragma once

#include "effect_plugins/shell/effect_editor.h"

class BrivelEditor : public EffectEditor {
 public:
  explicit BrivelEditor(EffectProcessor& processor);
  void paint(juce::Graphics& graphics) override;
  void resized() override;
};
