#pragma once

// The plug-in framework, without its warnings.
#pragma clang system_header

#include <juce_audio_processors/juce_audio_processors.h>
