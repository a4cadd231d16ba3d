#pragma once

#include "app/state/editor_actions/editor_action.h"

/// Thrown by parsers: the call can't be carried out with these arguments.
struct BadArguments {
  QString error;
  std::optional<QString> retryHint = {};
};

// Readers of one argument. What is null counts as absent; other kinds than the wanted one throw BadArguments,
// or the given one.

/// Null when it is absent.
const Json* given(const Json& arguments, const char* key);
std::optional<QString> givenText(const Json& arguments, const char* key);
std::optional<bool> givenFlag(const Json& arguments, const char* key, const BadArguments& otherwise);
bool requiredFlag(const Json& arguments, const char* key, const BadArguments& otherwise);
/// From `lowest` to `highest`.
std::optional<double> givenNumber(const Json& arguments, const char* key, double lowest, double highest,
                                  const BadArguments& otherwise);
double requiredNumber(const Json& arguments, const char* key, double lowest, double highest,
                      const BadArguments& otherwise);
/// A whole number, not negative, also as a text.
std::optional<quint64> idFrom(const Json& value);

/// {"enabled": true}
bool parseEnabled(const Json& arguments);

// ---- Rows of the registry

/// For a tool that takes what `parse(arguments)` or `parse(arguments, assistant)` gives.
template <class Parse, class Argument>
EditorActionRegistration tool(const char* name, EditorActionSpec spec, const char* group, Parse parse,
                              Task<ActionOutcome> (*run)(ActionContext context, Argument argument)) {
  return {.name = name,
          .spec = spec,
          .group = group,
          .parser = [parse](const Json& arguments, const AssistantToolDeps& assistant) -> ToolArguments {
            try {
              if constexpr (std::is_invocable_v<Parse, const Json&>)
                return {.value = Argument(parse(arguments))};
              else
                return {.value = Argument(parse(arguments, assistant))};
            } catch (const BadArguments& bad) {
              return {.error = bad.error, .retryHint = bad.retryHint};
            }
          },
          .run =
              [run](ActionContext context, std::any argument) {
                return run(std::move(context), std::any_cast<Argument>(std::move(argument)));
              }};
}

/// For a tool that takes no arguments, whatever is sent.
inline EditorActionRegistration tool(const char* name, EditorActionSpec spec, const char* group,
                                     Task<ActionOutcome> (*run)(ActionContext context)) {
  return {.name = name,
          .spec = spec,
          .group = group,
          .parser = [](const Json&, const AssistantToolDeps&) { return ToolArguments(); },
          .run = [run](ActionContext context, const std::any&) { return run(std::move(context)); }};
}
