#pragma once

#include <QtQml/qqmlregistration.h>

#include "app/state/powersync/power_sync_state.h"

/// What the window shows first.
namespace RootRoutes {
Q_NAMESPACE
QML_NAMED_ELEMENT(RootRoute)
/// Synchronising: the signed-in account isn't filled yet. Failed: it can't be opened.
enum class Value { Loading, Login, Synchronising, Failed, Home };
Q_ENUM_NS(Value)
}  // namespace RootRoutes
using RootRoute = RootRoutes::Value;

/// `hasUser`: somebody's sign-in is remembered on this machine.
RootRoute resolveRootRoute(const PowerSyncState& state, bool hasUser);
