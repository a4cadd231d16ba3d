#pragma once

#include <vector>

#include "engine/media/wav.h"

namespace engine::listening {

inline constexpr uint32_t kMoment = 10 * kFramesPerMillisecond;

/// How loud a sound is between two frames, in decibels: a moment at each step.
std::vector<float> momentsOf(const WavReader& sound, uint32_t from, uint32_t to, uint32_t step = kMoment);

/// From where on a moment is as loud as words, by how loud they and the pauses are. Infinite when that can't
/// be told: a near background hides what is in it.
float voiceThreshold(float word, float pause);

}  // namespace engine::listening
