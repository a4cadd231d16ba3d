/*
 * Draws two titled panels and sets two knobs into each; painting and placing compute the same
 * panel width separately, so a change to one needs the other.
 */
#include "effect_plugins/brivel/brivel_editor.h"

BrivelEditor::BrivelEditor(EffectProcessor& processor) : EffectEditor(processor, 4) { setSize(450, 310); }

void BrivelEditor::paint(juce::Graphics& graphics) {
  paintTitle(graphics, "BRIVEL");
  const float width = float(getWidth() - 30) / 2;
  const juce::Rectangle<float> left(10, 40, width, 235), right(width + 20, 40, width, 235);
  paintPanel(graphics, left);
  paintPanel(graphics, right);
  graphics.setColour(effect_colours::accent);
  graphics.setFont(graphics.getCurrentFont().withHeight(12).boldened());
  graphics.drawText("SECTION1", left.withY(48).withHeight(18), juce::Justification::centred, true);
  graphics.drawText("SECTION2", right.withY(48).withHeight(18), juce::Justification::centred, true);
}

void BrivelEditor::resized() {
  const int width = (getWidth() - 30) / 2, half = width / 2;
  // At a width of 450 the places are 20, 122, 240 and 342, which keeps the knobs 10 inside their
  // panels' edges.
  const int places[] = {20, 2 * half - 88, width + 30, width + 2 * half - 78};
  for (int knob = 0; knob < 4; ++knob) placeKnob(knob, places[knob], 72, 88, 162);
  placeBypass();
}
