#pragma once

#include <span>

struct OperationInfo;

/// Every operation of the engine.
std::span<const OperationInfo* const> allOperations();
/// The operation with this id, or null.
const OperationInfo* findOperation(int id);
