#pragma once

#include "core/state/preferences.h"

/// What this program remembers on this machine. Made on first use; services take a `Preferences&`, so that a
/// test gives them one of its own.
Preferences& appPreferences();
