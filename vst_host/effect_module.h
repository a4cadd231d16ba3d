#pragma once

#include <pluginterfaces/base/ipluginbase.h>
#include <pluginterfaces/base/smartpointer.h>

#include <filesystem>
#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

namespace vst_host {

struct EffectError : std::runtime_error {
  using std::runtime_error::runtime_error;
};

/// A loaded bundle: "Marlisk.vst3". It stays loaded as long as one of its effects lives.
class EffectModule {
 public:
  /// Throws EffectError when there is no module for this platform in the bundle, or it doesn't start.
  static std::shared_ptr<EffectModule> load(const std::filesystem::path& bundle);
  ~EffectModule();
  EffectModule(const EffectModule&) = delete;
  EffectModule& operator=(const EffectModule&) = delete;

  Steinberg::PFactoryInfo factoryInfo() const;
  std::vector<Steinberg::PClassInfo2> classes() const;
  Steinberg::IPluginFactory& factory() const { return *factory_; }

 private:
  EffectModule() = default;
  void* library_ = nullptr;
  Steinberg::IPtr<Steinberg::IPluginFactory> factory_;
};

}  // namespace vst_host
