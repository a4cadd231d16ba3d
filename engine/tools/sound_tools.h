#pragma once

#include "engine/tools/edit_tools.h"

namespace engine {

/// The same words faster or slower than they are now, at the same pitch. Units of pending edits and stretches
/// of music are left out. Throws ToolError when they would be faster or slower than anybody understands.
ToolPlan planPace(const HeardEdit& edit, const Stretch& target, double speed);
/// The same words without their plosives.
ToolPlan planSoftening(const HeardEdit& edit, const Stretch& target);

/// The same words so much louder, as far as a word may be.
ToolPlan planLevel(const HeardEdit& edit, const Stretch& target, double changeDb);

/// Other gains for units, by their ids, as one group.
ToolPlan planGains(const HeardEdit& edit, const std::map<uint32_t, float>& gains);

}  // namespace engine
