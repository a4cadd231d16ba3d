#pragma once

#include <pluginterfaces/base/funknown.h>

namespace vst_host {

/// Implements one interface for a plug-in. The host owns the object, so references aren't counted.
template <class Interface>
class ComObject : public Interface {
 public:
  virtual ~ComObject() = default;
  Steinberg::tresult PLUGIN_API queryInterface(const Steinberg::TUID id, void** object) override {
    const bool known = Steinberg::FUnknownPrivate::iidEqual(id, Interface::iid) ||
                       Steinberg::FUnknownPrivate::iidEqual(id, Steinberg::FUnknown::iid);
    *object = known ? static_cast<Interface*>(this) : nullptr;
    return known ? Steinberg::kResultOk : Steinberg::kNoInterface;
  }
  Steinberg::uint32 PLUGIN_API addRef() override { return 1; }
  Steinberg::uint32 PLUGIN_API release() override { return 1; }
};

}  // namespace vst_host
