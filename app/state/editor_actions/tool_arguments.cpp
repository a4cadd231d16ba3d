/*
 * Reads single values out of the JSON that a tool call brings. The typed readers go through given,
 * so a missing key, a null and arguments that aren't an object look the same to them. The required
 * forms build on the optional ones and throw the same error for an absent value as for a wrong
 * one.
 */
#include "app/state/editor_actions/tool_arguments.h"

// The pointer leads into arguments and is valid as long as they are.
const Json* given(const Json& arguments, const char* key) {
  if (!arguments.is_object()) return nullptr;
  const auto value = arguments.find(key);
  return value == arguments.end() || value->is_null() ? nullptr : &*value;
}

std::optional<QString> givenText(const Json& arguments, const char* key) {
  const Json* value = given(arguments, key);
  if (!value) return std::nullopt;
  if (!value->is_string())
    throw BadArguments{QStringLiteral("%1 must be a string.").arg(QLatin1String(key)),
                       QStringLiteral("Send %1 as text.").arg(QLatin1String(key))};
  return value->get<QString>();
}

std::optional<bool> givenFlag(const Json& arguments, const char* key, const BadArguments& otherwise) {
  const Json* value = given(arguments, key);
  if (!value) return std::nullopt;
  if (!value->is_boolean()) throw otherwise;
  return value->get<bool>();
}

bool requiredFlag(const Json& arguments, const char* key, const BadArguments& otherwise) {
  const auto flag = givenFlag(arguments, key, otherwise);
  if (!flag) throw otherwise;
  return *flag;
}

std::optional<double> givenNumber(const Json& arguments, const char* key, double lowest, double highest,
                                  const BadArguments& otherwise) {
  const Json* value = given(arguments, key);
  if (!value) return std::nullopt;
  if (!value->is_number()) throw otherwise;
  const double number = value->get<double>();
  // Both bounds are included: up to 24, 24 passes and 24.1 doesn't. Put as a negation so that NaN,
  // which fails any comparison, is refused too.
  if (!(number >= lowest && number <= highest)) throw otherwise;
  return number;
}

double requiredNumber(const Json& arguments, const char* key, double lowest, double highest,
                      const BadArguments& otherwise) {
  const auto number = givenNumber(arguments, key, lowest, highest, otherwise);
  if (!number) throw otherwise;
  return *number;
}

std::optional<quint64> idFrom(const Json& value) {
  if (value.is_number_unsigned()) return value.get<quint64>();
  // A non-negative number can be stored as signed when the JSON was built in code, so it gets its
  // own test.
  if (value.is_number_integer() && value.get<qint64>() >= 0) return quint64(value.get<qint64>());
  if (!value.is_string()) return std::nullopt;
  bool isNumber = false;
  // " 42 " gives 42; "-7", "7.5" and numbers too big for 64 bits give none.
  const quint64 id = value.get<QString>().trimmed().toULongLong(&isNumber);
  return isNumber ? std::optional(id) : std::nullopt;
}

bool parseEnabled(const Json& arguments) {
  return requiredFlag(arguments, "enabled",
                      {QStringLiteral("enabled must be true or false."),
                       QStringLiteral("Send enabled as a JSON boolean, not as text.")});
}
