#pragma once

#include "core/sqlite/connection.h"

/// What was deleted still stands in the write-ahead log, and in the file until it is brought up to date: does
/// that, and empties the log. False when it can't be done now, as while somebody reads.
bool emptyLog(Connection& writer);
