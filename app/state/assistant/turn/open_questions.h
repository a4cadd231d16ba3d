#pragma once

#include <QHash>

#include "core/waiting/task.h"
#include "core/wire/assistant_messages.h"

/// Questions of the service's tools that the user hasn't answered.
class OpenQuestions {
 public:
  bool isOpen(const QString& requestId) const { return open_.contains(requestId); }
  /// Ends when the question was answered or given up.
  Task<ToolResult> answerTo(QString requestId) {
    const SharedResult<ToolResult> answer;
    open_.insert(requestId, answer);
    co_return co_await answer;
  }
  void answer(const QString& requestId, const Json& result) {
    open_.take(requestId).set(ToolResult{.toolCallId = requestId, .result = result});
  }
  void giveUpAll(const QString& reason) {
    const auto all = std::exchange(open_, {});
    for (const auto& [id, answer] : all.asKeyValueRange())
      answer.set(ToolResult{.toolCallId = id, .error = reason});
  }

 private:
  QHash<QString, SharedResult<ToolResult>> open_;
};
