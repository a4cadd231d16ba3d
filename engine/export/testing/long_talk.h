#pragma once

#include <QTemporaryDir>
#include <cstdlib>

#include "engine/export/effected_sound.h"
#include "engine/media/normalise.h"
#include "testing/built_file.h"

/// For benchmarks: an hour of cut speech, and both effects.
namespace engine::long_talk {

inline std::filesystem::path folder() {
  static const QTemporaryDir folder;
  return folder.path().toStdString();
}

/// Words of 300 ms out of a few seconds of speech, again and again, with every tenth cut out.
inline const Snapshot& hour() {
  static const Snapshot hour = [] {
    const std::string voice = textOf(folder() / "voice.wav");
    const std::string command = "espeak-ng -w '" + voice +
                                "' 'A long talk needs a good start, a clear middle, and an end that comes "
                                "before the listener goes.'";
    if (std::system(command.c_str()) != 0) std::abort();
    Job job;
    normaliseAudio(voice, folder() / "working.wav", job);
    auto sound = std::make_shared<WavReader>(folder() / "working.wav");
    auto material = std::make_shared<Material>();
    const uint32_t source = material->addSource({.frames = sound->frames(), .sound = sound});
    constexpr uint32_t kWord = 3 * kWorkingRate / 10;
    const auto words = uint32_t(sound->frames() / kWord);
    std::vector<Unit> units;
    for (uint32_t i = 0; units.size() < 12'000; ++i) {
      if (i % 10 != 9)
        units.push_back(material->addUnit({.source = source, .start = i % words * kWord, .frames = kWord}));
    }
    return Editor(material, EditList::of(units)).snapshot();
  }();
  return hour;
}

/// Both effects, ready to be used.
inline const ExportEffects& effects() {
  static const ExportEffects effects = [] {
    qputenv("DISPLAY", "none");
    auto rack = std::make_shared<EffectRack>();
    rack->beginLoading();
    rack->load({builtFile("VST3/Brivel.vst3").toStdString(), builtFile("VST3/Marlisk.vst3").toStdString()});
    return ExportEffects{rack, folder()};
  }();
  return effects;
}

/// The hour with its effects on, or off.
inline Snapshot hour(bool hasEffects) {
  Snapshot edit = hour();
  Mix mix;
  mix.exciter.isEnabled = mix.compressor.isEnabled = hasEffects;
  mix.isSpatial = hasEffects;
  if (hasEffects) mix.speakerAngles[0] = 30;
  edit.mix = std::make_shared<const Mix>(mix);
  return edit;
}

}  // namespace engine::long_talk
