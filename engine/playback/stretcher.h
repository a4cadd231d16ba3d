#pragma once

#include <SoundTouch.h>

#include <memory>

#include "engine/media/working_form.h"

namespace engine {

/// Makes sound in the working form faster or slower at the same pitch, with lengths that suit speech.
inline std::unique_ptr<soundtouch::SoundTouch> makeStretcher(double speed) {
  auto stretcher = std::make_unique<soundtouch::SoundTouch>();
  stretcher->setSampleRate(kWorkingRate);
  stretcher->setChannels(kWorkingChannels);
  stretcher->setTempo(speed);
  stretcher->setSetting(SETTING_SEQUENCE_MS, 40);
  stretcher->setSetting(SETTING_SEEKWINDOW_MS, 15);
  stretcher->setSetting(SETTING_OVERLAP_MS, 8);
  return stretcher;
}

}  // namespace engine
