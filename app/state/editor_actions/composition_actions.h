#pragma once

#include "app/state/editor_actions/editor_action.h"

/// "Original", the stored name, or "Untitled composition".
QString displayCompositionName(const std::optional<QString>& name, bool isRaw);
