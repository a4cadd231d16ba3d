// Reading and writing keys that may be absent: absent and null are fine, another kind isn't.
#pragma once

#include "core/values/json.h"

inline bool isGiven(const Json& json, const char* key) {
  const auto found = json.find(key);
  return found != json.end() && !found->is_null();
}

/// `textOrAbsent(json, "title")`. They throw JsonError for a value of another kind.
inline std::optional<QString> textOrAbsent(const Json& json, const char* key) {
  return isGiven(json, key) ? std::optional(requiredString(json, key)) : std::nullopt;
}
inline std::optional<bool> flagOrAbsent(const Json& json, const char* key) {
  return isGiven(json, key) ? std::optional(requiredBool(json, key)) : std::nullopt;
}
inline std::optional<double> numberOrAbsent(const Json& json, const char* key) {
  return isGiven(json, key) ? std::optional(requiredDouble(json, key)) : std::nullopt;
}
inline std::optional<Json> objectOrAbsent(const Json& json, const char* key) {
  return isGiven(json, key) ? std::optional(requiredObject(json, key)) : std::nullopt;
}

template <class T>
void put(Json& json, const char* key, const std::optional<T>& value) {
  if (value) json[key] = *value;
}
