#pragma once

#include "backend/assistant/language/requests/known_requests.h"

// All that can be asked for, by family. Where two rows fit equally well, the first one counts.
std::vector<KnownRequest> cleaningRequests();  ///< fillers, repeats, pauses, the silent ends
std::vector<KnownRequest> cuttingRequests();   ///< what goes, what stays, and in which order
std::vector<KnownRequest> wordRequests();      ///< texts, speakers, and questions about what is said
std::vector<KnownRequest> controlRequests();   ///< all levels, by the table in controls.cpp
std::vector<KnownRequest> soundRequests();     ///< loudness, breaths, plosives and effects
std::vector<KnownRequest> editorRequests();    ///< the player, the history, compositions, exports, refusals
