// The tools of the editing engine and what they take. The engine checks each call by this table; the
// assistant makes its calls by it.
#pragma once

#include <optional>
#include <span>
#include <string_view>

#include "core/values/json.h"

struct ToolArgument {
  enum class Kind { Text, Texts, Flag, Whole, Number, Occurrence, Target, Targets };

  std::string_view name;
  Kind kind = Kind::Text;
  bool isRequired = false;
  // Numbers only.
  double lowest = -1e15;
  double highest = 1e15;
};

struct EngineTool {
  std::string_view name;
  bool isRead = false;  ///< it changes nothing
  std::span<const ToolArgument> arguments;
  /// Of these two exactly one must be given.
  std::string_view either = {};
  std::string_view orElse = {};
};

std::span<const EngineTool> engineTools();
/// Null for a name that no tool has.
const EngineTool* engineTool(std::string_view name);

/// What is wrong with the arguments of a call, in words that name the argument and what is allowed. None:
/// they are as the table wants them. An optional argument may be null.
///
/// A target is one of
///   {"unit_span": [first, last]}       unit ids, both included
///   {"text", "occurrence"?}            1 is the first match, -1 the last
///   {"start_ms", "end_ms"}             on the timeline
///   {"from": target, "to": target}
std::optional<QString> errorInArguments(const EngineTool& tool, const Json& arguments);
