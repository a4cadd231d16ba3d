#pragma once

#include <functional>

#include "backend/assistant/language/request.h"

/// What a request comes to where one looks at it and at the recording together
struct Reading {
  Plan plan;
  float doubt = 0;  ///< 0: clear. What it leaves unexplained, and how seldom people say it so
};
/// The best reading of all; nothing where none is fair. It needs `KnownRecording::said`.
std::optional<Reading> readingOf(const QString& request, const KnownRecording& recording,
                                 const std::function<std::optional<Plan>(const QString&)>& plainly);
