#pragma once

#include "backend/server/http_server.h"
#include "backend/server/service.h"

/// Refuses, before their body is read, requests that no client of ours sends. Any web page can make a browser
/// on this machine send requests here, and any program can send too much. Throws RequestRefused.
void checkRequest(const BackendContext& context, httplib::Request& request);
