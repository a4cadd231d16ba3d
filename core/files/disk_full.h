#pragma once

#include <exception>

/// Stands in the text of a failure for want of room where its type gets lost, as on the way from the engine.
inline constexpr char kDiskFull[] = "The disk is full";

/// Whether something failed for want of room: a file, the database or the engine.
bool isDiskFull(const std::exception& failure);
bool isDiskFull(const std::exception_ptr& failure);
