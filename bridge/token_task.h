#pragma once

#include "bridge/wire/wire_ports.h"
#include "core/waiting/task.h"

/// A token provider for `setTtsConfig` from a function that reads the token.
TokenProvider tokenFrom(std::function<Task<std::optional<QString>>()> read);
