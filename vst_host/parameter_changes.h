/*
 * Carries parameter values to the audio thread without a mutex. set() leaves a value and a flag on
 * a ParameterValue; collect() takes the flagged ones and lists them in `changed_`, where the
 * effect reads them through the VST interfaces until the next collect(). add() must not run beside
 * these, as it changes both vectors unguarded.
 */
#pragma once

#include <pluginterfaces/vst/ivstparameterchanges.h>

#include <atomic>
#include <memory>
#include <vector>

#include "vst_host/com_object.h"

namespace vst_host {

/// The latest value of one parameter, set on any thread and taken on the audio thread.
class ParameterValue : public ComObject<Steinberg::Vst::IParamValueQueue> {
 public:
  explicit ParameterValue(Steinberg::Vst::ParamID id) : id_(id) {}

  void set(double value) {
    // The value goes in before the flag, and take() handles them the other way round. A set()
    // between its two steps may deliver the new value twice, but never loses it.
    next_.store(value);
    changed_.store(true);
  }
  void discard() { changed_.store(false); }
  /// Whether there is a new value for this block.
  bool take() {
    if (!changed_.exchange(false)) return false;
    value_ = next_.load();
    return true;
  }

  Steinberg::Vst::ParamID PLUGIN_API getParameterId() override { return id_; }
  Steinberg::int32 PLUGIN_API getPointCount() override { return 1; }
  Steinberg::tresult PLUGIN_API getPoint(Steinberg::int32 index, Steinberg::int32& offset,
                                         Steinberg::Vst::ParamValue& value) override {
    // There is a single point, at the start of the block: after set(0.2) and set(0.7) between two
    // blocks, the effect sees only 0.7 at offset 0.
    if (index != 0) return Steinberg::kResultFalse;
    offset = 0;
    value = value_;
    return Steinberg::kResultTrue;
  }
  Steinberg::tresult PLUGIN_API addPoint(Steinberg::int32, Steinberg::Vst::ParamValue,
                                         Steinberg::int32&) override {
    return Steinberg::kResultFalse;
  }

 private:
  const Steinberg::Vst::ParamID id_;
  std::atomic<double> next_{0};
  std::atomic<bool> changed_{false};
  double value_ = 0;
};

/// The parameters that changed before a block.
class ParameterChanges : public ComObject<Steinberg::Vst::IParameterChanges> {
 public:
  void add(Steinberg::Vst::ParamID id) {
    all_.push_back(std::make_unique<ParameterValue>(id));
    // With room for every parameter reserved here, collect() doesn't allocate on the audio thread.
    changed_.reserve(all_.size());
  }
  ParameterValue& at(size_t index) { return *all_[index]; }
  ParameterValue* find(Steinberg::Vst::ParamID id) {
    for (const auto& value : all_)
      if (value->getParameterId() == id) return value.get();
    return nullptr;
  }

  /// Forgets what no block has taken yet.
  void discard() {
    for (const auto& value : all_) value->discard();
  }

  /// For the audio thread, at the start of a block.
  void collect() {
    changed_.clear();
    for (const auto& value : all_)
      if (value->take()) changed_.push_back(value.get());
  }

  Steinberg::int32 PLUGIN_API getParameterCount() override { return Steinberg::int32(changed_.size()); }
  Steinberg::Vst::IParamValueQueue* PLUGIN_API getParameterData(Steinberg::int32 index) override {
    // The index counts the changed parameters, not all of them as in at(). The sign is checked
    // first, as -1 would become a huge size_t.
    return index >= 0 && size_t(index) < changed_.size() ? changed_[index] : nullptr;
  }
  Steinberg::Vst::IParamValueQueue* PLUGIN_API addParameterData(const Steinberg::Vst::ParamID&,
                                                                Steinberg::int32&) override {
    return nullptr;
  }

 private:
  std::vector<std::unique_ptr<ParameterValue>> all_;
  std::vector<ParameterValue*> changed_;
};

}  // namespace vst_host
