/*
 * Builds and draws what effect windows have in common. The constructor creates the knobs and the
 * switch and binds them to parameters by number; a derived window then places them from resized()
 * and paints the background behind them from paint(). After construction the bindings carry values
 * both ways without further code here.
 */
#include "effect_plugins/shell/effect_editor.h"

using namespace effect_colours;

EffectEditor::EffectEditor(EffectProcessor& processor, int knobs) : AudioProcessorEditor(processor) {
  for (int number = 1; number <= knobs; ++number) {
    // Each knob has its own allocation, so its slider stays at the address its attachment holds
    // while the vector grows.
    auto& knob = *knobs_.emplace_back(std::make_unique<Knob>());
    style(knob, "PARAM" + juce::String(number));
    // The attachment gives the slider the parameter's range and present value. The processor must
    // own a parameter with this id.
    knobAttachments_.push_back(std::make_unique<juce::AudioProcessorValueTreeState::SliderAttachment>(
        processor.parameters, "param" + juce::String(number), knob.slider));
  }
  bypass_.setColour(juce::ToggleButton::textColourId, text);
  bypass_.setColour(juce::ToggleButton::tickColourId, accent);
  bypass_.setColour(juce::ToggleButton::tickDisabledColourId, outline);
  addAndMakeVisible(bypass_);
  // The switch takes the number after the last knob: with five knobs it is "param6".
  bypassAttachment_ = std::make_unique<juce::AudioProcessorValueTreeState::ButtonAttachment>(
      processor.parameters, "param" + juce::String(knobs + 1), bypass_);
}

void EffectEditor::style(Knob& knob, const juce::String& name) {
  auto& slider = knob.slider;
  slider.setSliderStyle(juce::Slider::RotaryVerticalDrag);
  slider.setTextBoxStyle(juce::Slider::TextBoxBelow, false, 72, 18);
  slider.setColour(juce::Slider::rotarySliderFillColourId, accent);
  slider.setColour(juce::Slider::thumbColourId, accent);
  slider.setColour(juce::Slider::rotarySliderOutlineColourId, outline);
  slider.setColour(juce::Slider::textBoxTextColourId, text);
  slider.setColour(juce::Slider::textBoxBackgroundColourId, juce::Colours::transparentBlack);
  slider.setColour(juce::Slider::textBoxOutlineColourId, juce::Colours::transparentBlack);
  addAndMakeVisible(slider);

  auto& label = knob.label;
  label.setText(name, juce::dontSendNotification);
  label.setFont(label.getFont().withHeight(11).boldened());
  label.setColour(juce::Label::textColourId, text);
  label.setJustificationType(juce::Justification::centred);
  addAndMakeVisible(label);
}

// Counts from 0 although the parameters count from 1: knob 0 turns "param1". The index must be
// below the number given to the constructor.
void EffectEditor::placeKnob(int knob, int x, int y, int size, int labelY) {
  knobs_[knob]->slider.setBounds(x, y, size, size);
  knobs_[knob]->label.setBounds(x, labelY, size, 18);
}

// Half the width of 110 is 55, which centres the switch; 10 pixels stay free below it.
void EffectEditor::placeBypass() { bypass_.setBounds(getWidth() / 2 - 55, getHeight() - 34, 110, 24); }

void EffectEditor::paintTitle(juce::Graphics& graphics, const juce::String& title) {
  // Fills the whole window, so it has to come before the panels are painted.
  graphics.fillAll(background);
  const juce::Rectangle<int> band(0, 0, getWidth(), 34);
  graphics.setColour(panel);
  graphics.fillRect(band);
  graphics.setColour(text);
  graphics.setFont(graphics.getCurrentFont().withHeight(15).boldened());
  graphics.drawText(title, band, juce::Justification::centred, true);
}

void EffectEditor::paintPanel(juce::Graphics& graphics, juce::Rectangle<float> bounds) {
  graphics.setColour(panel);
  graphics.fillRoundedRectangle(bounds, 8);
  // The border comes after the fill, which would otherwise cover its inner half.
  graphics.setColour(accent.withAlpha(0.45f));
  graphics.drawRoundedRectangle(bounds, 8, 1);
}
