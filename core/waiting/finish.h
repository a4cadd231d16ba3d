#pragma once

#include "core/waiting/task.h"

/// For launch(): waits for work that tells of its end itself, so that its result interests nobody.
template <class Result>
Task<> finish(Task<Result> work) {
  co_await work;
}
