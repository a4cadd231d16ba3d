#pragma once

#include <memory>
#include <vector>

#include "effect_plugins/shell/effect_processor.h"

namespace effect_colours {
const juce::Colour background(0xFF1A1A2E);
const juce::Colour panel(0xFF16213E);
const juce::Colour accent(0xFF00B4D8);
const juce::Colour outline(0xFF0F3460);
const juce::Colour text(0xFFE0E0E0);
}  // namespace effect_colours

/// The window of an effect: a title, panels, knobs with their labels, and a bypass switch, each bound to one
/// parameter both ways.
class EffectEditor : public juce::AudioProcessorEditor {
 public:
  /// One knob for each of "param1", "param2" ... and the switch for the parameter after them.
  EffectEditor(EffectProcessor& processor, int knobs);

 protected:
  void placeKnob(int knob, int x, int y, int size, int labelY);
  void placeBypass();
  void paintTitle(juce::Graphics& graphics, const juce::String& title);
  void paintPanel(juce::Graphics& graphics, juce::Rectangle<float> panel);

 private:
  struct Knob {
    juce::Slider slider;
    juce::Label label;
  };
  void style(Knob& knob, const juce::String& text);

  std::vector<std::unique_ptr<Knob>> knobs_;
  juce::ToggleButton bypass_{"Bypass"};
  // Destroyed before the controls that they bind.
  std::vector<std::unique_ptr<juce::AudioProcessorValueTreeState::SliderAttachment>> knobAttachments_;
  std::unique_ptr<juce::AudioProcessorValueTreeState::ButtonAttachment> bypassAttachment_;
};
