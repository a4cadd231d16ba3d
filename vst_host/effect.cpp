#include "vst_host/effect.h"

#include <pluginterfaces/vst/ivstmessage.h>
#include <public.sdk/source/common/memorystream.h>

#include <algorithm>
#include <cstring>
#include <utility>

#include "vst_host/effect_parts.h"
#include "vst_host/effect_thread.h"

using namespace Steinberg;
using namespace Steinberg::Vst;

namespace vst_host {
namespace {

std::string toText(const TChar* text) {
  std::string ascii;
  for (; *text; ++text) ascii += *text < 128 ? char(*text) : '?';
  return ascii;
}

template <class Interface>
IPtr<Interface> create(EffectModule& module, const TUID classId) {
  Interface* made = nullptr;
  module.factory().createInstance(classId, Interface::iid, reinterpret_cast<void**>(&made));
  if (!made) throw EffectError("The effect can't be made");
  return owned(made);
}

std::vector<EffectBus> busesOf(IComponent& component, BusDirection direction) {
  std::vector<EffectBus> buses(component.getBusCount(kAudio, direction));
  for (int32 index = 0; index < int32(buses.size()); ++index) {
    BusInfo info;
    component.getBusInfo(kAudio, direction, index, info);
    buses[index] = {toText(info.name), info.channelCount};
  }
  return buses;
}

void connect(FUnknown* from, FUnknown* to) {
  const FUnknownPtr<IConnectionPoint> source(from), target(to);
  if (source && target) source->connect(target);
}

void disconnect(FUnknown* from, FUnknown* to) {
  const FUnknownPtr<IConnectionPoint> source(from), target(to);
  if (source && target) source->disconnect(target);
}

}  // namespace

tresult Host::getName(String128 name) {
  std::ranges::copy(std::u16string_view(u"Tambrel Studio\0", 15), name);
  return kResultOk;
}

tresult Host::createInstance(TUID, TUID, void** object) {
  *object = nullptr;
  return kNotImplemented;
}

tresult Edits::performEdit(ParamID id, ParamValue value) {
  auto* parameter = changes_.find(id);
  if (!parameter) return kInvalidArgument;
  parameter->set(value);
  return kResultOk;
}

Effect::Effect(std::shared_ptr<EffectModule> module) : parts_(std::make_unique<Parts>()) {
  parts_->module = std::move(module);
  EffectThread::instance().run([this] { make(*parts_); });
}

void Effect::make(Parts& parts) {
  const auto classes = parts.module->classes();
  const auto found = std::ranges::find_if(
      classes, [](const auto& info) { return std::strcmp(info.category, kVstAudioEffectClass) == 0; });
  if (found == classes.end()) throw EffectError("There is no audio effect in the module");
  parts.component = create<IComponent>(*parts.module, found->cid);
  parts.component->initialize(&parts.host);
  parts.processor = FUnknownPtr<IAudioProcessor>(parts.component.get());
  TUID controllerId;
  if (!parts.processor || parts.component->getControllerClassId(controllerId) != kResultOk)
    throw EffectError("The effect processes no sound");
  parts.controller = create<IEditController>(*parts.module, controllerId);
  parts.controller->initialize(&parts.host);
  parts.controller->setComponentHandler(&parts.edits);
  connect(parts.component, parts.controller);
  connect(parts.controller, parts.component);

  auto stereo = SpeakerArr::kStereo;
  if (parts.processor->setBusArrangements(&stereo, 1, &stereo, 1) != kResultTrue)
    throw EffectError("The effect doesn't take stereo");
  parts.component->activateBus(kAudio, kInput, 0, true);
  parts.component->activateBus(kAudio, kOutput, 0, true);

  for (int32 index = 0; index < parts.controller->getParameterCount(); ++index) {
    ParameterInfo info;
    parts.controller->getParameterInfo(index, info);
    parts.ids.push_back(info.id);
    parts.changes.add(info.id);
    parts.parameters.push_back({toText(info.title), toText(info.units), info.defaultNormalizedValue,
                                (info.flags & ParameterInfo::kIsBypass) != 0});
  }
}

Effect::~Effect() {
  EffectThread::instance().run([this] {
    end(*parts_);
    parts_.reset();
  });
}

void Effect::end(Parts& parts) {
  parts.stop();
  disconnect(parts.controller, parts.component);
  disconnect(parts.component, parts.controller);
  parts.controller->setComponentHandler(nullptr);
  parts.controller->terminate();
  parts.component->terminate();
}

void Effect::Parts::stop() {
  if (!std::exchange(running, false)) return;
  processor->setProcessing(false);
  component->setActive(false);
}

std::vector<EffectBus> Effect::inputs() const { return busesOf(*parts_->component, kInput); }
std::vector<EffectBus> Effect::outputs() const { return busesOf(*parts_->component, kOutput); }
const std::vector<EffectParameter>& Effect::parameters() const { return parts_->parameters; }

void Effect::prepare(double sampleRate, int maximumBlock) {
  parts_->stop();
  ProcessSetup setup{kRealtime, kSample32, maximumBlock, sampleRate};
  if (parts_->processor->setupProcessing(setup) != kResultOk)
    throw EffectError("The effect refuses the rate");
  parts_->component->setActive(true);
  parts_->processor->setProcessing(true);
  parts_->running = true;
}

void Effect::process(float* left, float* right, int samples) {
  float* channels[] = {left, right};
  AudioBusBuffers buffers;
  buffers.numChannels = 2;
  buffers.channelBuffers32 = channels;
  parts_->changes.collect();
  ProcessData data;
  data.processMode = kRealtime;
  data.symbolicSampleSize = kSample32;
  data.numSamples = samples;
  data.numInputs = data.numOutputs = 1;
  data.inputs = data.outputs = &buffers;
  data.inputParameterChanges = &parts_->changes;
  parts_->processor->process(data);
}

void Effect::setParameter(int index, double value) {
  parts_->controller->setParamNormalized(parts_->ids[index], value);
  parts_->changes.at(index).set(value);
}

double Effect::parameter(int index) const {
  return parts_->controller->getParamNormalized(parts_->ids[index]);
}

std::vector<uint8_t> Effect::state() const {
  MemoryStream stream;
  parts_->component->getState(&stream);
  return {stream.getData(), stream.getData() + stream.getSize()};
}

bool Effect::restoreState(std::span<const uint8_t> state) {
  MemoryStream stream(const_cast<uint8_t*>(state.data()), TSize(state.size()));
  if (parts_->component->setState(&stream) != kResultOk) return false;
  parts_->changes.discard();
  stream.seek(0, IBStream::kIBSeekSet, nullptr);
  parts_->controller->setComponentState(&stream);
  return true;
}

}  // namespace vst_host
