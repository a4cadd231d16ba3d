#pragma once

#include "core/http/http_client.h"

/// Sends a request that may take as long as it moves: it times out once nothing was sent or received for that
/// long.
Task<HttpResponse> sendWhileItMoves(HttpClient http, HttpRequest request, std::chrono::milliseconds silence,
                                    Clock& clock = SystemClock::instance());
