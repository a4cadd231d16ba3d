/*
 * Gives the host a new Brivel processor, which the caller owns.
 */
#include "effect_plugins/brivel/brivel_processor.h"

juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter() { return new BrivelProcessor; }
