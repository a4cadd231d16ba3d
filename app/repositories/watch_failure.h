#pragma once

#include <exception>
#include <functional>

/// Hears why a watch has no result this time. The watch goes on. Without one, the failure is logged.
using WatchFailed = std::function<void(std::exception_ptr)>;
