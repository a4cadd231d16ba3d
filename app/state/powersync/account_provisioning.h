#pragma once

#include "app/services/online/auth_session.h"
#include "app/state/powersync/api_client.h"
#include "core/state/preferences.h"

enum class ProvisioningOutcome {
  Done,
  Retryable,    ///< The back end couldn't be asked, or didn't answer within 15 s.
  Unavailable,  ///< It has nothing to fill new accounts with: they start empty.
};

/// Has the back end set the signed-in user's account up, unless it has done so before. A failure is logged.
/// Throws Cancelled.
Task<ProvisioningOutcome> provisionAccountIfNeeded(std::shared_ptr<ApiClient> api, AuthSession& session,
                                                   Preferences& preferences, Clock& clock,
                                                   Cancellation cancellation);
