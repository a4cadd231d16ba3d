#pragma once

#include <QString>
#include <optional>

#include "engine/edit/editor.h"

namespace engine {

/// What a command of the assistant must still find when its edit arrives: a JSON object as text.
QString executionContext(const Editor& editor);

/// Throws EngineError with "STALE_REVISION" unless the edit is as it was when `expected` was made. Without
/// one there is nothing to check.
void checkContext(const Editor& editor, const std::optional<QString>& expected);

}  // namespace engine
