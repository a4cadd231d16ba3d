#include "backend/server/request_guard.h"

#include <array>

namespace {

constexpr uint64_t kLargestBody = 4 << 20;
constexpr uint64_t kLargestFromStrangers = 64 << 10;

/// Those of which the server reads a body.
bool canHaveBody(const httplib::Request& request) {
  static constexpr std::array methods = {"POST", "PUT", "PATCH", "DELETE", "PRI"};
  return std::ranges::find(methods, request.method) != methods.end();
}

void checkBody(const BackendContext& context, httplib::Request& request) {
  const bool isKnown = context.callerOf(request.get_header_value("Authorization")).has_value();
  if (isKnown) HttpServer::senderIsKnown();
  if (request.has_header("Content-Encoding")) throw RequestRefused{415, "compressed"};
  if (context.streamingPaths.contains(request.path)) return;
  if (request.has_header("Transfer-Encoding")) throw RequestRefused{411, "length_required"};
  // Such a request has no body. The library would read until the other side hangs up.
  if (!request.has_header("Content-Length")) request.set_header("Content-Length", "0");
  const auto length = request.get_header_value<uint64_t>("Content-Length");
  if (length > kLargestBody) throw RequestRefused{413, "too_large"};
  if (length > kLargestFromStrangers && !isKnown) throw RequestRefused{401, "unauthorized"};
}

}  // namespace

void checkRequest(const BackendContext& context, httplib::Request& request) {
  if (!context.isMeant(request.get_header_value("Host"), request.get_header_value("Origin")))
    throw RequestRefused{403, "foreign_page"};
  if (canHaveBody(request)) checkBody(context, request);
  // The library would read past the end of a text that is shorter than the range.
  if (!context.streamingPaths.contains(request.path)) request.ranges.clear();
}
