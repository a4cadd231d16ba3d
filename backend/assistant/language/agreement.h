#pragma once

#include "backend/assistant/language/wishes.h"
#include "backend/assistant/tool_names.h"

/// What is named that tools change
Thing thingIn(const Said& said);
/// Whether a change is about it, by what takes it back
bool isAbout(const Change& change, Thing thing);

/// Whether it moves something up where it was to go down, or down for up
bool isOtherWay(const Plan& plan, const Said& said);
/// Whether a finished plan is what was said: it goes the way that was asked for, and changes what was named.
/// Nothing is done before that is so.
bool isAsSaid(const Plan& plan, const Said& said, const Context& context);
