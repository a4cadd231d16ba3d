/*
 * Builds the sign-in link and turns account and row messages into JSON and back.
 */
#include "core/wire/account_messages.h"

QString applicationScheme() { return QStringLiteral("com.tambrelstudio.desktop"); }

QString signInRedirectUrl() {
  // The scheme appears twice: as the scheme of the link and again within its path.
  return applicationScheme() + QStringLiteral(":///macos/") + applicationScheme() +
         QStringLiteral("/callback");
}

Json RowWrite::toJson() const {
  Json data = {{"id", id}};
  for (const auto& [name, value] : columns.items()) data[name] = value;
  return {{"table", table}, {"data", data}};
}

RowWrite RowWrite::fromJson(const Json& json) {
  const Json& data = requiredObject(json, "data");
  RowWrite result{requiredString(json, "table"), requiredString(data, "id")};
  // The id has its own field, so it is kept out of the columns.
  for (const auto& [name, value] : data.items())
    if (name != "id") result.columns[name] = value;
  return result;
}

Json ProvisionAccount::toJson() const {
  Json json = Json::object();
  if (!displayName.isEmpty()) json["displayName"] = displayName;
  if (!email.isEmpty()) json["email"] = email;
  return json;
}

ProvisionAccount ProvisionAccount::fromJson(const Json& json) {
  // A missing text becomes an empty one, which toJson leaves out again.
  return {optionalString(json, "displayName").value_or(""), optionalString(json, "email").value_or("")};
}
