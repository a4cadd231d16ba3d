/*
 * Parses and writes JSON, and reads single keys with a check of their kind. The optional readers
 * give nothing when the key is missing, null or of another kind, or when the JSON is no object.
 * The required ones call them and turn that nothing into a JsonError that names the key. Objects
 * and lists come back as pointers or references into the JSON given, so they last only as long as
 * it does unchanged.
 */
#include "core/values/json.h"

namespace {

// A null counts as missing, so no reader has to tell the two apart.
const Json* find(const Json& json, const char* key) {
  if (!json.is_object()) return nullptr;
  const auto found = json.find(key);
  return found == json.end() || found->is_null() ? nullptr : &*found;
}

template <class Value>
Value required(std::optional<Value> value, const char* key, const char* kind) {
  if (!value) throw JsonError(std::string("the key \"") + key + "\" is no " + kind);
  return *std::move(value);
}

const Json& required(const Json* value, const char* key, const char* kind) {
  if (!value) throw JsonError(std::string("the key \"") + key + "\" is no " + kind);
  return *value;
}

/// Copying and writing a value take stack for each of its levels.
bool isTooDeep(const QByteArray& text) {
  // The hundredth level still passes, the next one is refused.
  constexpr int deepest = 100;
  int depth = 0;
  bool isInString = false;
  for (auto letter = text.begin(); letter != text.end(); ++letter) {
    if (isInString && *letter == '\\') {
      // Skips the escaped letter, so that \" doesn't end the string. A text that ends on the
      // backslash is left for the parser to refuse.
      if (++letter == text.end()) break;
    } else if (*letter == '"') {
      isInString = !isInString;
    } else if (isInString) {
      // Brackets inside a string are no levels: ["[["] is one deep.
      continue;
    } else if (*letter == '[' || *letter == '{') {
      if (++depth > deepest) return true;
    } else if (*letter == ']' || *letter == '}') {
      // May fall below 0 on a surplus bracket; the parser refuses such a text anyway.
      --depth;
    }
  }
  return false;
}

}  // namespace

Json parseJson(const QByteArray& text) {
  // Comes before the parser, so that no value of that depth is ever built.
  if (isTooDeep(text)) throw JsonError("this JSON text is nested too deep");
  // With exceptions off, the parser marks a failure as a discarded value, and callers see only
  // JsonError.
  Json json = Json::parse(text.begin(), text.end(), nullptr, /*allow_exceptions=*/false);
  if (json.is_discarded()) throw JsonError("this is no JSON text");
  return json;
}

QByteArray toJsonText(const Json& json) {
  // On one line, with letters beyond ASCII kept as they are. Bytes that are no UTF-8 are replaced,
  // where the default would throw.
  return QByteArray::fromStdString(json.dump(-1, ' ', false, Json::error_handler_t::replace));
}

std::optional<QString> optionalString(const Json& json, const char* key) {
  const Json* value = find(json, key);
  if (!value || !value->is_string()) return {};
  return QString::fromStdString(value->get_ref<const std::string&>());
}

std::optional<qint64> optionalInt(const Json& json, const char* key) {
  const Json* value = find(json, key);
  // 5 is taken, 5.0 and "5" are not.
  if (!value || !value->is_number_integer()) return {};
  return value->get<qint64>();
}

std::optional<double> optionalDouble(const Json& json, const char* key) {
  const Json* value = find(json, key);
  // Takes whole numbers too: 5 reads as 5.0.
  if (!value || !value->is_number()) return {};
  return value->get<double>();
}

std::optional<bool> optionalBool(const Json& json, const char* key) {
  const Json* value = find(json, key);
  if (!value || !value->is_boolean()) return {};
  return value->get<bool>();
}

const Json* optionalObject(const Json& json, const char* key) {
  const Json* value = find(json, key);
  return value && value->is_object() ? value : nullptr;
}

const Json* optionalArray(const Json& json, const char* key) {
  const Json* value = find(json, key);
  return value && value->is_array() ? value : nullptr;
}

QString requiredString(const Json& json, const char* key) {
  // An empty text passes, as it is a text.
  return required(optionalString(json, key), key, "text");
}
qint64 requiredInt(const Json& json, const char* key) {
  return required(optionalInt(json, key), key, "whole number");
}
double requiredDouble(const Json& json, const char* key) {
  return required(optionalDouble(json, key), key, "number");
}
bool requiredBool(const Json& json, const char* key) {
  return required(optionalBool(json, key), key, "yes or no");
}
const Json& requiredObject(const Json& json, const char* key) {
  return required(optionalObject(json, key), key, "object");
}
const Json& requiredArray(const Json& json, const char* key) {
  // An empty list passes too; whoever needs an element has to check for it.
  return required(optionalArray(json, key), key, "list");
}
