#pragma once

#include "backend/server/service.h"

/// Every service of the back end, in the order in which they stand on each other.
std::vector<std::unique_ptr<BackendService>> makeBackendServices(BackendContext& context);
