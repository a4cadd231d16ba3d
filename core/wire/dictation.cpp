/*
 * Turns the dictation messages into JSON and back; each reader checks "type" before it takes any
 * other field.
 */
#include "core/wire/dictation.h"

namespace {

void requireType(const Json& json, const char* type) {
  if (requiredString(json, "type") != QLatin1String(type)) throw JsonError("this is another message");
}

}  // namespace

Json DictationStop::toJson() const { return {{"type", "stop"}}; }

DictationStop DictationStop::fromJson(const Json& json) {
  requireType(json, "stop");
  // A stop carries nothing but its type, so further keys are ignored.
  return {};
}

Json DictatedWords::toJson() const { return {{"type", "words"}, {"words", words}, {"final", isFinal}}; }

DictatedWords DictatedWords::fromJson(const Json& json) {
  requireType(json, "words");
  return {requiredString(json, "words"), requiredBool(json, "final")};
}
