/*
 * Picks the window's first page from the session's state alone, keeping nothing between calls.
 */
#include "app/state/holders/root_route.h"

RootRoute resolveRootRoute(const PowerSyncState& state, bool hasUser) {
  switch (state.status) {
    case PowerSyncStatus::Initial:
    case PowerSyncStatus::Initializing:
      return RootRoute::Loading;
    case PowerSyncStatus::Error:
      // Lost uploads are mended on the sign-in page.
      return hasUser && state.localDataIssue == LocalDataIssue::None ? RootRoute::Failed : RootRoute::Login;
    case PowerSyncStatus::Connecting:
    case PowerSyncStatus::Connected:
    case PowerSyncStatus::Offline:
      // An account that was filled once opens Home even when offline.
      if (!state.isLoggedIn) return RootRoute::Login;
      return state.hasInitialSync ? RootRoute::Home : RootRoute::Synchronising;
    // Here hasInitialSync doesn't count: a signed-in user gets Synchronising even if it is true.
    case PowerSyncStatus::Ready:
    case PowerSyncStatus::Disconnected:
      break;
  }
  return state.isLoggedIn ? RootRoute::Synchronising : RootRoute::Login;
}
