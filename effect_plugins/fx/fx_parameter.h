/*
 * Keeps one value and hands each value it is given to a callback, at once and on the calling
 * thread.
 */
#pragma once

#include <functional>

#include "effect_plugins/juce_headers.h"

/// A parameter inside an effect. The host never sees it.
class FxParameter : public juce::AudioProcessorParameter {
 public:
  explicit FxParameter(juce::String name, std::function<void(float)> onChange = {})
      : name_(std::move(name)), onChange_(std::move(onChange)) {}

  float getValue() const override { return value_; }
  void setValue(float value) override {
    value_ = value;
    // Called even if the value is the same as before. It is stored first, so that a callback that
    // reads the parameter sees the new one.
    if (onChange_) onChange_(value);
  }
  float getDefaultValue() const override { return 0; }
  juce::String getName(int maximumLength) const override { return name_.substring(0, maximumLength); }
  juce::String getLabel() const override { return {}; }
  float getValueForText(const juce::String&) const override { return 0; }

 private:
  juce::String name_;
  std::function<void(float)> onChange_;
  float value_ = 0;
};
