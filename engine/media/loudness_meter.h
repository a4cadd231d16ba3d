#pragma once

#include <ebur128.h>

#include <memory>

#include "engine/media/working_form.h"

namespace engine {

struct CloseLoudnessMeter {
  void operator()(ebur128_state* meter) const { ebur128_destroy(&meter); }
};
/// Measures sound in the working form by EBU R 128.
using LoudnessMeter = std::unique_ptr<ebur128_state, CloseLoudnessMeter>;

inline LoudnessMeter makeLoudnessMeter(int modes = EBUR128_MODE_I) {
  return LoudnessMeter(ebur128_init(kWorkingChannels, kWorkingRate, modes));
}

}  // namespace engine
