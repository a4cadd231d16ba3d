/*
 * Checks the choice of the first page with a table of session states, and the case of a lost
 * upload on its own.
 */
#include "app/state/holders/root_route.h"

#include <gtest/gtest.h>

TEST(RootRoute, FollowsTheSession) {
  using enum PowerSyncStatus;
  // The rows leave localDataIssue at its default, so an error with a remembered user gives Failed.
  struct {
    PowerSyncStatus status;
    bool isLoggedIn, hasInitialSync, hasUser;
    RootRoute route;
  } const cases[] = {
      {Initial, false, false, true, RootRoute::Loading},
      {Initializing, true, true, true, RootRoute::Loading},
      {Ready, false, false, false, RootRoute::Login},
      {Ready, true, true, true, RootRoute::Synchronising},
      {Connecting, false, false, true, RootRoute::Login},
      {Connected, true, false, true, RootRoute::Synchronising},
      {Connected, true, true, true, RootRoute::Home},
      {Offline, true, true, true, RootRoute::Home},
      {Disconnected, true, true, true, RootRoute::Synchronising},
      {Error, false, false, true, RootRoute::Failed},
      {Error, false, false, false, RootRoute::Login},
  };
  // Several rows share a status, so the number printed on failure narrows the search to those rows
  // only.
  for (const auto& [status, isLoggedIn, hasInitialSync, hasUser, route] : cases)
    EXPECT_EQ(resolveRootRoute({.status = status, .isLoggedIn = isLoggedIn, .hasInitialSync = hasInitialSync},
                               hasUser),
              route)
        << int(status);
  // The same error with a remembered user, but a missing upload turns Failed into Login.
  EXPECT_EQ(resolveRootRoute({.status = Error, .localDataIssue = LocalDataIssue::MissingUpload}, true),
            RootRoute::Login);
}
