/*
 * Arranges a title, a panel, five knobs in a row and the bypass switch in a window of 560 by 260.
 */
#include "effect_plugins/marlisk/marlisk_editor.h"

MarliskEditor::MarliskEditor(EffectProcessor& processor) : EffectEditor(processor, 5) { setSize(560, 260); }

void MarliskEditor::paint(juce::Graphics& graphics) {
  paintTitle(graphics, "MARLISK");
  paintPanel(graphics, {10, 40, float(getWidth() - 20), 170});
}

void MarliskEditor::resized() {
  // Five knobs of 80 and a margin of 20 make 420; at width 560 the gap is 23 and the knobs start
  // at 33, 136 ... 445.
  const int gap = (getWidth() - 420) / 6;
  for (int knob = 0; knob < 5; ++knob) placeKnob(knob, (knob + 1) * gap + 80 * knob + 10, 52, 80, 134);
  placeBypass();
}
