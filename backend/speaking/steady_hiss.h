#pragma once

#include "backend/speaking/joined_runs.h"

/// How loud it hisses around a time, in decibels: what is above the sounds of speech while nobody hisses.
/// `full` has `kFullSamplesPerMs`.
float hissAround(SpeechView full, double ms);

/// `joined` raises the noise of a room together with the voice. This gives all of it the same loudness again,
/// where it is higher than a voice and would be heard as a block of another colour.
void steadyHiss(std::vector<float>& sound, const std::vector<Run>& runs, SpeechView full, float hiss);
