/*
 * Loads the effects' modules and hands them out to several threads. A new set is built outside the
 * lock and swapped in whole, so readers get the old set or the new one, and keep theirs through a
 * shared pointer. beginLoading() raises a count that load() lowers when it ends; waitForModules()
 * sleeps until it is 0.
 */
#include "engine/effects/effect_rack.h"

#include <QScopeGuard>

#include "engine/media/engine_error.h"
#include "vst_host/effect.h"

namespace engine {

void EffectRack::beginLoading() {
  std::lock_guard lock(mutex_);
  ++loading_;
}

void EffectRack::load(const std::vector<std::filesystem::path>& bundles) {
  std::shared_ptr<EffectModules> loaded;
  // Runs on each way out, also when something throws: `loaded` is null then, the old modules stay,
  // and waiting threads aren't left hanging.
  const auto finishing = qScopeGuard([&] { finish(loaded); });
  if (bundles.size() != EffectModules::kCount)
    throw EngineError("There are two effects: an exciter and a compressor");
  auto next = std::make_shared<EffectModules>();
  try {
    for (size_t i = 0; i < bundles.size(); ++i) {
      next->modules[i] = vst_host::EffectModule::load(bundles[i]);
      const vst_host::Effect effect(next->modules[i]);
      for (const vst_host::EffectParameter& parameter : effect.parameters())
        next->parameters[i].push_back(parameter.title);
    }
  } catch (const vst_host::EffectError& error) {
    throw EngineError(error.what());
  }
  loaded = std::move(next);
}

void EffectRack::loadCompressor(const std::filesystem::path& bundle) {
  auto next = std::make_shared<EffectModules>();
  try {
    // The exciter's place stays null, so a mix used with this set must have its exciter off.
    next->modules.back() = vst_host::EffectModule::load(bundle);
  } catch (const vst_host::EffectError& error) {
    throw EngineError(error.what());
  }
  std::lock_guard lock(mutex_);
  modules_ = std::move(next);
}

void EffectRack::finish(std::shared_ptr<const EffectModules> modules) {
  std::lock_guard lock(mutex_);
  if (modules) modules_ = std::move(modules);
  --loading_;
  changed_.notify_all();
}

std::shared_ptr<const EffectModules> EffectRack::modules() const {
  std::lock_guard lock(mutex_);
  return modules_;
}

std::shared_ptr<const EffectModules> EffectRack::waitForModules() const {
  std::unique_lock lock(mutex_);
  changed_.wait(lock, [this] { return loading_ == 0; });
  return modules_;
}

}  // namespace engine
