#include "engine/operations/execution_context.h"

#include <QUuid>

#include "core/values/json.h"
#include "engine/media/engine_error.h"

namespace engine {

namespace {

Json contextOf(const Editor& editor) {
  static const QString session = QUuid::createUuid().toString(QUuid::WithoutBraces);
  return {{"execution_session_id", session},
          {"commit_id", std::to_string(editor.state().active)},
          {"state_version", std::to_string(editor.version())}};
}

}  // namespace

QString executionContext(const Editor& editor) { return QString::fromUtf8(toJsonText(contextOf(editor))); }

void checkContext(const Editor& editor, const std::optional<QString>& expected) {
  if (!expected) return;
  const Json seen = Json::parse(expected->toStdString(), nullptr, false);
  const Json current = contextOf(editor);
  for (const auto& [key, value] : current.items()) {
    if (!seen.contains(key) || seen[key] != value)
      throw EngineError("STALE_REVISION: the edit has changed since the assistant saw it");
  }
}

}  // namespace engine
