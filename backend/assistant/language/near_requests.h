#pragma once

#include "backend/assistant/language/grammar.h"

/// "Did you mean ...?", with the known requests that share most words with this one. They are filled in with
/// the names and texts that it has. Who asks how something is done is told, and may have it done.
/// `mayHaveText`: words that only the recording can explain may be said in it.
Understanding nearRequests(Reader& reader, const KnownRecording& recording, bool mayHaveText = true);
