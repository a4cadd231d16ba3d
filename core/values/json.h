#pragma once

#include <QString>
#include <nlohmann/json.hpp>
#include <optional>
#include <stdexcept>

/// JSON that keeps 64-bit ids, the order of keys, and whole against real numbers.
using Json = nlohmann::ordered_json;

struct JsonError : std::runtime_error {
  using std::runtime_error::runtime_error;
};

/// Parses a text. Throws JsonError, without the text in it, also when it is nested more than 100 levels deep.
Json parseJson(const QByteArray& text);
QByteArray toJsonText(const Json& json);

/// Readers of one key of an object. `required...` throws JsonError when the key is missing, null or of
/// another kind; `optional...` gives nothing instead, also when `json` is no object.
QString requiredString(const Json& json, const char* key);
qint64 requiredInt(const Json& json, const char* key);
double requiredDouble(const Json& json, const char* key);
bool requiredBool(const Json& json, const char* key);
const Json& requiredObject(const Json& json, const char* key);
const Json& requiredArray(const Json& json, const char* key);
std::optional<QString> optionalString(const Json& json, const char* key);
std::optional<qint64> optionalInt(const Json& json, const char* key);
std::optional<double> optionalDouble(const Json& json, const char* key);
std::optional<bool> optionalBool(const Json& json, const char* key);
/// Null when there is none.
const Json* optionalObject(const Json& json, const char* key);
const Json* optionalArray(const Json& json, const char* key);

/// QString as a JSON value and back: `json["title"] = title;`
namespace nlohmann {
template <>
struct adl_serializer<QString> {
  template <class Any>
  static void to_json(Any& json, const QString& text) {
    json = text.toStdString();
  }
  template <class Any>
  static void from_json(const Any& json, QString& text) {
    text = QString::fromStdString(json.template get<std::string>());
  }
};
}  // namespace nlohmann
