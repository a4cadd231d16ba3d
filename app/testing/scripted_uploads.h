#pragma once

#include "app/attachments/transfers/orvo_api_service.h"
#include "testing/http_script.h"

/// The application's side of an upload service that this server plays.
inline std::shared_ptr<OrvoApiService> uploadsTo(const HttpScript& server) {
  return std::make_shared<OrvoApiService>(
      OrvoApiService::Setup{.address = [&server] { return server.url(); },
                            .token = []() -> Task<QString> { co_return QStringLiteral("token"); }});
}
