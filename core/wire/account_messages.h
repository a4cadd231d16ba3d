#pragma once

#include <QString>

#include "core/values/json.h"

/// The URI scheme of the application's own links: its reverse-domain identifier.
QString applicationScheme();
/// The link to which the browser returns after the sign-in.
QString signInRedirectUrl();

/// Body of PUT, PATCH and DELETE /api/upload_data/: {"table", "data": {"id", columns...}}.
struct RowWrite {
  QString table;
  QString id;
  Json columns = Json::object();  ///< All of a put, the changed ones of a patch, none of a delete.

  Json toJson() const;
  static RowWrite fromJson(const Json& json);
};

/// Body of POST /api/provision-account/. Empty texts are left out.
struct ProvisionAccount {
  QString displayName;
  QString email;

  Json toJson() const;
  static ProvisionAccount fromJson(const Json& json);
};
