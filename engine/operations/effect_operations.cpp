// The effects and the places of the speakers. Their settings belong to the composition; whether the effects
// can be heard depends on their modules alone.
#include <cmath>

#include "engine/operations/operations.h"

namespace engine {

namespace {

/// Told of no display, the framework of the effects takes the first one of the machine, and ends the process
/// when that goes away. Set while the library is loaded: later, other threads may read the environment.
[[maybe_unused]] const bool hasDisplay = qEnvironmentVariableIsSet("DISPLAY") || qputenv("DISPLAY", "none");

// Numbers that the application uses. The exciter has the parameters 0 to 3 and its bypass at 5,
// the compressor 0 to 4 and its bypass at 6.
constexpr quint64 kExciter = 0;
constexpr quint64 kCompressor = 1;
constexpr quint64 kExciterBypass = 5;
constexpr quint64 kCompressorBypass = 6;
/// What the application writes again at each opening must be no change.
constexpr float kSame = 1e-6f;

EffectSettings& settingsOf(Mix& mix, quint64 host) {
  // The one check of the effect's number for all changes of the settings; everything above 1 is
  // refused, so what isn't the exciter is the compressor.
  if (host > kCompressor) throw EngineError("There is no effect " + std::to_string(host));
  return host == kExciter ? mix.exciter : mix.compressor;
}

void setParameter(Mix& mix, quint64 host, quint64 index, float value) {
  EffectSettings& settings = settingsOf(mix, host);
  // Written as a negation so that a NaN is refused too, for which every comparison is false.
  if (!(value >= 0 && value <= 1)) throw EngineError("An effect's parameter must lie between 0 and 1");
  // The bypass is a switch told as a number: below 0.5 the effect is on, from 0.5 on it is off. It
  // must be handled before the range check, which would refuse it.
  if (index == (host == kExciter ? kExciterBypass : kCompressorBypass)) {
    settings.isEnabled = value < 0.5f;
    return;
  }
  // Index 4 is the compressor's last parameter, but is refused for the exciter, which has four.
  if (index >= (host == kExciter ? 4u : 5u))
    throw EngineError("The effect has no parameter " + std::to_string(index));
  float& parameter = settings.parameters[index];
  // Going from 0.3 to 0.3000005 leaves the stored value exactly as it was, so the mix compares as
  // equal.
  if (std::abs(parameter - value) > kSame) parameter = value;
}

WireList<VstParameterInfo> parametersOf(Project& project, quint64 host) {
  const auto modules = project.effects().modules();
  if (!modules) throw EngineError("The effects are not available");
  // Must come before the number is used as an index into the modules' parameters.
  if (host > kCompressor) throw EngineError("There is no effect " + std::to_string(host));
  WireList<VstParameterInfo> parameters;
  for (const std::string& name : modules->parameters[host])
    parameters.append({.index = quint64(parameters.size()), .name = QString::fromStdString(name)});
  return parameters;
}

void fillInHosts(EngineDispatch& engine) {
  using namespace editor_operation;
  // An export that is asked for from now on waits for the effects; nothing else does.
  engine.on<initVstHostsManaged>(Lane::Immediate,
                                 [](const std::shared_ptr<Project>& project, const WireList<QString>& bundles,
                                    Reply<WireList<VstHostInfo>> reply) {
                                   // Called before the pool gets its work, or an export asked for
                                   // right after this would not know that it has to wait.
                                   project->effects().beginLoading();
                                   inPool(reply, [=] {
                                     std::vector<std::filesystem::path> paths;
                                     for (const QString& bundle : bundles) paths.push_back(pathOf(bundle));
                                     project->effects().load(paths);
                                     // One entry for each bundle, with default values, whatever
                                     // came of the loading.
                                     reply(WireList<VstHostInfo>(bundles.size()));
                                   });
                                 });
  // Needs the loaded modules but nothing of the editor, so it doesn't wait for the edits.
  engine.on<listVstParamsForHost>(Lane::Immediate, parametersOf);
  engine.on<setVstParamForHost>(
      Lane::Ordered, [](Project& project, quint64 host, quint64 index, float value) {
        changeMix(project, [=](Mix& mix) { setParameter(mix, host, index, value); });
      });
  engine.on<setVstBypassForHost>(Lane::Ordered, [](Project& project, quint64 host, bool isBypassed) {
    // Sets the same switch as the bypass parameter, with the opposite sense: bypassed means not
    // enabled. The effect's other settings are kept for when it comes back.
    changeMix(project, [=](Mix& mix) { settingsOf(mix, host).isEnabled = !isBypassed; });
  });
  engine.on<getEffectsState>(Lane::Ordered, [](Project& project) {
    const EffectSettings& exciter = project.editor().active().mix->exciter;
    const EffectSettings& compressor = project.editor().active().mix->compressor;
    // Filled by position: for each effect its switch and then its parameters, with the repair of
    // plosives last. A new field in between would shift all that follow.
    return EffectsStateDto{exciter.isEnabled,        exciter.parameters[0],
                           exciter.parameters[1],    exciter.parameters[2],
                           exciter.parameters[3],    compressor.isEnabled,
                           compressor.parameters[0], compressor.parameters[1],
                           compressor.parameters[2], compressor.parameters[3],
                           compressor.parameters[4], project.editor().active().mix->levels.repairsPlosives};
  });
}
ENGINE_OPERATIONS(fillInHosts)

bool isAngle(double degrees) { return std::abs(degrees) <= 60; }

/// Detected music has a place of its own: it must be separated before the speakers get theirs.
bool canPlaceSpeakers(const EditList& list) {
  bool hasMusic = false;
  // Looks through the whole edited list, not the original: music that was cut out no longer stands
  // in the way.
  list.forEach(0, list.size(), [&](const Unit& unit, uint32_t, uint64_t) { hasMusic |= unit.is(kMusic); });
  return !hasMusic;
}

void fillInPlaces(EngineDispatch& engine) {
  using namespace editor_operation;
  engine.on<canEnableSpatial>(Lane::Ordered,
                              [](Project& project) { return canPlaceSpeakers(project.editor().list()); });
  engine.on<isSpatialEnabled>(Lane::Ordered,
                              [](Project& project) { return project.editor().active().mix->isSpatial; });
  engine.on<setSpatialEnabled>(Lane::Ordered, [](Project& project, bool isEnabled) {
    // Checked again here, since an edit may have brought music back after canEnableSpatial was
    // asked. Switching off needs no check.
    if (isEnabled && !canPlaceSpeakers(project.editor().list()))
      throw EngineError("Detected music must be separated first");
    changeMix(project, [=](Mix& mix) { mix.isSpatial = isEnabled; });
  });
  engine.on<getSpeakerSpatial>(Lane::Ordered, [](Project& project, const QString& speaker) {
    const auto& angles = project.editor().active().mix->speakerAngles;
    const auto angle = angles.find(project.editor().state().material->knownSpeakerNumber(speaker));
    // A speaker who is unknown or was never moved is at 0 degrees, in the middle.
    return ApiSpatialParams{.angle = angle == angles.end() ? 0 : double(angle->second)};
  });
  engine.on<setSpeakerSpatial>(Lane::Ordered, [](Project& project, const QString& speaker, double degrees) {
    if (!isAngle(degrees)) throw EngineError("A speaker's angle must lie between -60 and 60 degrees");
    const uint16_t number = speakerNumber(project, speaker);
    changeMix(project, [=](Mix& mix) {
      mix.speakerAngles[number] = float(degrees);
      // The middle is stored as no entry at all, so a speaker put back there leaves the same mix
      // as one who was never moved.
      if (degrees == 0) mix.speakerAngles.erase(number);
    });
    // Drops the angle tried out while dragging, which would otherwise remain beside the one just
    // set.
    project.preview([=](Preview& preview) { preview.speakerAngles.erase(number); });
    return speaker;
  });
  engine.on<setSpeakerSpatialLive>(
      Lane::Ordered, [](Project& project, const QString& speaker, double degrees) {
        const uint16_t number = project.editor().state().material->knownSpeakerNumber(speaker);
        // Wrong values are ignored without an error, as these calls are only a preview; the mix
        // and the history stay as they are until setSpeakerSpatial is called.
        if (!isAngle(degrees) || number == 0) return;
        project.preview([=](Preview& preview) { preview.speakerAngles[number] = float(degrees); });
      });
}
ENGINE_OPERATIONS(fillInPlaces)

}  // namespace

}  // namespace engine
