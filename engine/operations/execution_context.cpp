/*
 * Turns the state of an edit into three texts and later tells whether the edit is still in that
 * state. What comes back is parsed, a fresh context is built from the editor, and the two are
 * compared key by key.
 */
#include "engine/operations/execution_context.h"

#include "bridge/wire/engine_failures.h"
#include "core/values/new_id.h"
#include "engine/media/engine_error.h"

namespace engine {

Json executionContext(uint64_t composition, uint64_t version) {
  // Set at the first call and kept until the process ends; within one run, sessions differ by the
  // number after the dash.
  static const QString process = newId();
  return {{"execution_session_id", process + u'-' + QString::number(Editor::numberOf(version))},
          {"composition_id", std::to_string(composition)},
          {"revision", std::to_string(version)}};
}

Json parseObject(const QString& text) {
  try {
    Json json = parseJson(text.toUtf8());
    if (json.is_object()) return json;
  } catch (const JsonError&) {
    // Its text says no more than ours.
  }
  throw EngineError("The request is no JSON object");
}

bool isPresentContext(const Editor& editor, const Json& expected) {
  const Json present = executionContext(editor);
  // The fresh context decides which keys count, so further keys in `expected` change nothing.
  return std::ranges::all_of(present.items(), [&](const auto& item) {
    return optionalString(expected, item.key().c_str()) == item.value().template get<QString>();
  });
}

void checkContext(const Editor& editor, const std::optional<QString>& expected) {
  if (!expected) return;
  if (!isPresentContext(editor, parseObject(*expected))) throw EngineError(kStaleRevisionText);
}

}  // namespace engine
