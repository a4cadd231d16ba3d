/*
 * Joins the requests of six families, in the order listed, into one list that is built on the
 * first call and shared by later ones.
 */
#include "backend/assistant/language/requests/known_requests.h"

#include <iterator>

#include "backend/assistant/language/requests/request_families.h"

const std::vector<KnownRequest>& knownRequests() {
  static const std::vector<KnownRequest> requests = [] {
    std::vector<KnownRequest> all;
    for (std::vector<KnownRequest> (*const family)() :
         {cleaningRequests, cuttingRequests, wordRequests, controlRequests, soundRequests, editorRequests})
      std::ranges::move(family(), std::back_inserter(all));
    return all;
  }();
  return requests;
}
