#pragma once

#include <exception>

/// Whether the engine failed because it no longer knows a clip: somebody has deleted it meanwhile.
bool isClipNotFoundError(const std::exception& error);
