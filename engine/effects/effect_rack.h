#pragma once

#include <array>
#include <condition_variable>
#include <filesystem>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

namespace vst_host {
class EffectModule;
}

namespace engine {

/// The effects that sound can go through: first the exciter, then the compressor.
struct EffectModules {
  static constexpr size_t kCount = 2;

  std::array<std::shared_ptr<vst_host::EffectModule>, kCount> modules;
  std::array<std::vector<std::string>, kCount> parameters;  ///< their names
};

/// Brings the effects' modules up, and keeps them. While they aren't there, everything is heard and exported
/// without effects. Any thread.
class EffectRack {
 public:
  /// To be called before load(), on the thread that asked for it: who waits from then on gets what is loaded.
  void beginLoading();
  /// Throws EngineError when an effect can't be used; those that were there stay.
  void load(const std::vector<std::filesystem::path>& bundles);
  /// For sound that goes through no other effect.
  void loadCompressor(const std::filesystem::path& bundle);

  /// Null while there are none.
  std::shared_ptr<const EffectModules> modules() const;
  /// The modules once nothing is being loaded. Null when there are none.
  std::shared_ptr<const EffectModules> waitForModules() const;

 private:
  void finish(std::shared_ptr<const EffectModules> modules);

  mutable std::mutex mutex_;
  mutable std::condition_variable changed_;
  int loading_ = 0;
  std::shared_ptr<const EffectModules> modules_;
};

}  // namespace engine
