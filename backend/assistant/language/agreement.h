#pragma once

#include "backend/assistant/language/wishes.h"

/// What is named that tools change, where something is taken back
Thing thingIn(const Said& said);

/// Whether it moves something up where it was to go down, or down for up
bool isOtherWay(const Plan& plan, const Said& said);
/// Whether a finished plan goes the way that was asked for, and changes what was named: else it isn't done.
bool isAsSaid(const Plan& plan, const Said& said, const Context& context);
