#pragma once

#include "backend/assistant/language/request.h"

/// Longer requests are declined, and nobody reads them: that could take minutes.
inline constexpr qsizetype kLongestRequest = 2000;
Refusal tooLong();

/// Reads a request by its words alone. Each of them must be explained, or nothing is done: who asks for
/// something that isn't known gets the nearest known requests to choose from.
Understanding understand(const QString& request, const KnownRecording& recording = {});

/// Whether it tells what to do, as it stands.
bool isUnderstood(const Understanding& understanding);

/// Requests to choose from, all understood as they stand.
QStringList actionCatalog();
