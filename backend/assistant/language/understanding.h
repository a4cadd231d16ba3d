#pragma once

#include "backend/assistant/language/request.h"

/// Longer requests are declined, and nobody reads them: that could take minutes.
inline constexpr qsizetype kLongestRequest = 2000;
Refusal tooLong();

/// Reads a request by its words alone. One that isn't understood as a whole isn't understood at all.
Understanding understand(const QString& request, const KnownRecording& recording = {});

/// Whether it tells what to do, what is still to be said, or why it can't be done.
bool isUnderstood(const Understanding& understanding);

/// What is answered where nothing is to be done after all.
Refusal nothingChanged();

/// Whether each word of it is one that requests are made of, so that it can't name anybody or quote anything.
bool isSelfContained(const QString& request);

/// Requests to choose from, all understood as they stand.
QStringList actionCatalog();
