#pragma once

#include <cstdint>
#include <nlohmann/json.hpp>
#include <span>
#include <stdexcept>
#include <string>
#include <vector>

/// What travels over a method channel: null, truth values, 64-bit integers, texts, lists and maps.
using MethodValue = nlohmann::ordered_json;
using MethodBytes = std::vector<uint8_t>;

struct MethodCall {
  std::string method;
  MethodValue arguments;
};

/// The other side refused a call: "bad-args", say.
struct MethodError : std::runtime_error {
  MethodError(std::string code, const std::string& message)
      : std::runtime_error(message), code(std::move(code)) {}
  std::string code;
};

/// Nobody answers the channel, or the method isn't known there.
struct MissingPluginError : std::runtime_error {
  using std::runtime_error::runtime_error;
};

MethodBytes encodeCall(const MethodCall& call);
MethodBytes encodeSuccess(const MethodValue& result);
MethodBytes encodeError(const std::string& code, const std::string& message);

/// Throws MethodError "bad-message" when the bytes are no call.
MethodCall decodeCall(std::span<const uint8_t> bytes);
/// The result of a successful answer. Throws MethodError for a refusal and MissingPluginError for no bytes.
MethodValue decodeAnswer(std::span<const uint8_t> bytes);
