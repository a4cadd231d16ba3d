/*
 * Declares the objects through which an effect calls back into the program, and gathers what one
 * effect needs while it lives. The host and the edit handler sit by value beside the interfaces of
 * the effect. The edit handler refers to the same ParameterChanges that the parts own.
 */
#pragma once

#include <pluginterfaces/vst/ivstaudioprocessor.h>
#include <pluginterfaces/vst/ivstcomponent.h>
#include <pluginterfaces/vst/ivsteditcontroller.h>
#include <pluginterfaces/vst/ivsthostapplication.h>

#include "vst_host/effect.h"
#include "vst_host/parameter_changes.h"

namespace vst_host {

class Host : public ComObject<Steinberg::Vst::IHostApplication> {
 public:
  Steinberg::tresult PLUGIN_API getName(Steinberg::Vst::String128 name) override;
  Steinberg::tresult PLUGIN_API createInstance(Steinberg::TUID, Steinberg::TUID, void** object) override;
};

/// Hears what a person does in the effect's own window.
class Edits : public ComObject<Steinberg::Vst::IComponentHandler> {
 public:
  explicit Edits(ParameterChanges& changes) : changes_(changes) {}
  Steinberg::tresult PLUGIN_API beginEdit(Steinberg::Vst::ParamID) override { return Steinberg::kResultOk; }
  Steinberg::tresult PLUGIN_API performEdit(Steinberg::Vst::ParamID id,
                                            Steinberg::Vst::ParamValue value) override;
  Steinberg::tresult PLUGIN_API endEdit(Steinberg::Vst::ParamID) override { return Steinberg::kResultOk; }
  Steinberg::tresult PLUGIN_API restartComponent(Steinberg::int32) override { return Steinberg::kResultOk; }

 private:
  ParameterChanges& changes_;
};

// The order of the members matters, as they are destroyed from the last to the first. The
// component, processor and controller are released while `module` still holds the library with
// their code, and `edits` goes before the `changes` it refers to.
struct Effect::Parts {
  std::shared_ptr<EffectModule> module;
  Host host;
  Steinberg::IPtr<Steinberg::Vst::IComponent> component;
  Steinberg::IPtr<Steinberg::Vst::IAudioProcessor> processor;
  Steinberg::IPtr<Steinberg::Vst::IEditController> controller;
  std::vector<Steinberg::Vst::ParamID> ids;
  std::vector<EffectParameter> parameters;
  ParameterChanges changes;
  Edits edits{changes};
  bool running = false;

  void stop();
};

}  // namespace vst_host
