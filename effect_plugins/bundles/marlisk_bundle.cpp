/*
 * Gives the host a new Marlisk processor, which the caller owns.
 */
#include "effect_plugins/marlisk/marlisk_processor.h"

juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter() { return new MarliskProcessor; }
