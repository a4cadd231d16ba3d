#pragma once

#include <QString>
#include <optional>

#include "core/values/json.h"
#include "engine/edit/editor.h"

namespace engine {

/// What a command of the assistant must still find when its edit arrives: {"execution_session_id",
/// "composition_id", "revision"}, all text. The session is that of one opened project.
Json executionContext(uint64_t composition, uint64_t version);
inline Json executionContext(const Editor& editor) {
  return executionContext(editor.state().active, editor.version());
}
inline Json executionContext(const Snapshot& edit) {
  return executionContext(edit.composition, edit.version);
}

/// Reads what the application passes on from the assistant. Throws EngineError for what is no JSON object.
Json parseObject(const QString& text);

/// Throws EngineError with `kStaleRevisionText` unless the edit is as it was when `expected` was made.
/// Without one there is nothing to check.
void checkContext(const Editor& editor, const std::optional<QString>& expected);
bool isPresentContext(const Editor& editor, const Json& expected);

}  // namespace engine
