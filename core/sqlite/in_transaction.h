#pragma once

#include "core/sqlite/connection.h"

/// Writes all that `change` writes, or, when it throws, nothing.
void inTransaction(Connection& writer, const std::function<void()>& change);
