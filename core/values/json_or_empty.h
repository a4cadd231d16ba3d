// Readers of one key for which what is missing, or of another kind, is as good as something empty.
#pragma once

#include <QList>

#include "core/values/json.h"

inline QString textOf(const Json& json, const char* key) {
  return optionalString(json, key).value_or(QString());
}
inline double numberOf(const Json& json, const char* key) { return optionalDouble(json, key).value_or(0); }
inline QList<Json> listIn(const Json& json, const char* key) {
  const Json* const list = optionalArray(json, key);
  return list ? QList<Json>(list->begin(), list->end()) : QList<Json>();
}
