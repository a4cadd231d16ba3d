#pragma once

#include <QStringList>
#include <functional>
#include <optional>

#include "core/waiting/task.h"
#include "packages/method_channel/method_codec.h"

class PluginShell;

/// A misspelling. Places count in UTF-16 code units, as QString does.
struct SpellError {
  qsizetype start = 0;
  qsizetype length = 0;
  /// The checker's own correction, when it has one.
  std::optional<QString> replacement = {};

  qsizetype end() const { return start + length; }
  /// For logs: "SpellError(start: 4, length: 3, replacement: the)".
  QString toString() const;
  bool operator==(const SpellError&) const = default;
};

/// Asks the operating system's spell checker, which a native plug-in answers for. Without the plug-in nothing
/// is misspelt. What the plug-in refuses is thrown as MethodError.
///
/// A language is a tag such as "en-US"; without one the system's own counts.
class OrvoSpellCheck {
 public:
  using Invoke = std::function<Task<MethodValue>(std::string method, MethodValue arguments)>;

  explicit OrvoSpellCheck(Invoke invoke) : invoke_(std::move(invoke)) {}
  /// Loads the plug-in that lies beside the program.
  static OrvoSpellCheck& instance();
  static bool loadPlugin(PluginShell& shell, const QString& folder);

  Task<bool> isAvailable(std::optional<QString> language = {});
  Task<QList<SpellError>> check(QString text, std::optional<QString> language = {});
  Task<QStringList> suggest(QString word, std::optional<QString> language = {});

 private:
  /// Null when nobody answers.
  Task<MethodValue> call(std::string method, MethodValue arguments);
  Invoke invoke_;
};
