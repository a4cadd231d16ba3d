#include "vst_host/effect_module.h"

#ifdef _WIN32
#include <windows.h>
#else
#include <dlfcn.h>
#endif

using namespace Steinberg;

namespace vst_host {
namespace {

#ifdef _WIN32
constexpr auto architecture = "x86_64-win", ending = ".vst3";
constexpr auto enterName = "InitDll", leaveName = "ExitDll";
void* open(const std::filesystem::path& file) { return LoadLibraryW(file.c_str()); }
void close(void* library) { FreeLibrary(static_cast<HMODULE>(library)); }
void* find(void* library, const char* name) {
  return reinterpret_cast<void*>(GetProcAddress(static_cast<HMODULE>(library), name));
}
bool enter(void* function, void*) { return reinterpret_cast<bool (*)()>(function)(); }
#else
constexpr auto architecture = "x86_64-linux", ending = ".so";
constexpr auto enterName = "ModuleEntry", leaveName = "ModuleExit";
void* open(const std::filesystem::path& file) { return dlopen(file.c_str(), RTLD_NOW | RTLD_LOCAL); }
void close(void* library) { dlclose(library); }
void* find(void* library, const char* name) { return dlsym(library, name); }
bool enter(void* function, void* library) { return reinterpret_cast<bool (*)(void*)>(function)(library); }
#endif

}  // namespace

std::shared_ptr<EffectModule> EffectModule::load(const std::filesystem::path& bundle) {
  const auto name = bundle.stem().string();
  std::error_code ignored;
  const auto file = std::filesystem::is_directory(bundle, ignored)
                        ? bundle / "Contents" / architecture / (name + ending)
                        : bundle;
  std::shared_ptr<EffectModule> module(new EffectModule);
  module->library_ = open(file);
  if (!module->library_) throw EffectError("The effect " + name + " can't be loaded");
  auto* start = find(module->library_, enterName);
  if (start && !enter(start, module->library_)) throw EffectError("The effect " + name + " doesn't start");
  auto* factory = reinterpret_cast<IPluginFactory* (*)()>(find(module->library_, "GetPluginFactory"));
  if (factory) module->factory_ = owned(factory());
  if (!module->factory_) throw EffectError(name + " is no effect");
  return module;
}

EffectModule::~EffectModule() {
  if (!library_) return;
  factory_ = nullptr;
  if (auto* leave = reinterpret_cast<bool (*)()>(find(library_, leaveName))) leave();
  close(library_);
}

PFactoryInfo EffectModule::factoryInfo() const {
  PFactoryInfo info;
  factory_->getFactoryInfo(&info);
  return info;
}

std::vector<PClassInfo2> EffectModule::classes() const {
  std::vector<PClassInfo2> classes(factory_->countClasses());
  const FUnknownPtr<IPluginFactory2> factory(factory_.get());
  for (int32 index = 0; factory && index < int32(classes.size()); ++index)
    factory->getClassInfo2(index, &classes[index]);
  return classes;
}

}  // namespace vst_host
