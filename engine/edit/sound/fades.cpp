/*
 * Ramps the gain in place over the frames a part holds of a fade, so a fade spread over several
 * parts stays continuous.
 */
#include "engine/edit/sound/fades.h"

namespace engine {

namespace {

void scale(float* frame, float factor) {
  frame[0] *= factor;
  frame[1] *= factor;
}

}  // namespace

void fadeIn(const SoundPart& part, int64_t start, int64_t frames) {
  const SoundPart faded = part.between(start, start + frames);
  // Half-frame offsets keep the ramp symmetric: four frames get 0.125, 0.375, 0.625, 0.875.
  for (int64_t i = faded.from; i < faded.to; ++i)
    scale(faded.at(i), (float(i - start) + 0.5f) / float(frames));
}

void fadeOut(const SoundPart& part, int64_t end, int64_t frames) {
  const SoundPart faded = part.between(end - frames, end);
  for (int64_t i = faded.from; i < faded.to; ++i) scale(faded.at(i), (float(end - i) - 0.5f) / float(frames));
}

}  // namespace engine
