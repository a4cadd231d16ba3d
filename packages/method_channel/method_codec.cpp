/*
 * Turns calls and answers into CBOR and back. Each message is an array of two: name and arguments
 * for a call, null and the result for a success, code and text for a refusal.
 */
#include "packages/method_channel/method_codec.h"

namespace {

MethodValue parse(std::span<const uint8_t> bytes) {
  // Strict, so bytes left over count as an error. With exceptions off, broken input gives a
  // discarded value, which is no array and so fails the check below.
  auto value = MethodValue::from_cbor(bytes.begin(), bytes.end(), true, false);
  if (!value.is_array() || value.size() != 2) throw MethodError("bad-message", "The message can't be read");
  return value;
}

}  // namespace

MethodBytes encodeCall(const MethodCall& call) {
  return MethodValue::to_cbor(MethodValue::array({call.method, call.arguments}));
}

MethodBytes encodeSuccess(const MethodValue& result) {
  return MethodValue::to_cbor(MethodValue::array({nullptr, result}));
}

MethodBytes encodeError(const std::string& code, const std::string& message) {
  return MethodValue::to_cbor(MethodValue::array({code, message}));
}

MethodCall decodeCall(std::span<const uint8_t> bytes) {
  auto message = parse(bytes);
  if (!message[0].is_string()) throw MethodError("bad-message", "The message can't be read");
  return {message[0].get<std::string>(), std::move(message[1])};
}

MethodValue decodeAnswer(std::span<const uint8_t> bytes) {
  // Comes before parse(), which would report the missing bytes as a bad message.
  if (bytes.empty()) throw MissingPluginError("No plug-in answers the call");
  auto answer = parse(bytes);
  if (answer[0].is_null()) return std::move(answer[1]);
  throw MethodError(answer[0].get<std::string>(), answer[1].get<std::string>());
}
