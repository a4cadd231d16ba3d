#pragma once

#include <functional>

#include "bridge/handles/orvo_editor_handle.h"

/// The open project, for what needs more than one call of the engine. All recordings share one engine, so it
/// is asked for before each call: it throws Cancelled once another recording is open.
using OpenEditor = std::function<OrvoEditorHandle()>;
