#pragma once

#include <span>

struct OperationInfo;

/// Every operation of the engine.
std::span<const OperationInfo* const> allOperations();
