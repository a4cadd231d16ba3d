/*
 * Puts spell-check questions into a method name with arguments, and reads the replies back into Qt
 * types. The questions go through call(), which awaits the function given to the constructor and
 * turns a missing plug-in into a null reply. The readers need no special case for that: null isn't
 * equal to true, and a loop over null runs zero times. instance() supplies a function that leads
 * to a PluginShell.
 */
#include "packages/orvo_spell_check/orvo_spell_check.h"

#include <QCoreApplication>

#include "packages/plugin_shell/plugin_shell.h"

namespace {

MethodValue value(const QString& text) { return text.toStdString(); }
// Without a language the argument is sent as null, not left out.
MethodValue value(const std::optional<QString>& text) { return text ? value(*text) : MethodValue(); }
QString text(const MethodValue& value) { return QString::fromStdString(value.get<std::string>()); }

}  // namespace

QString SpellError::toString() const {
  const QString own = replacement ? QStringLiteral(", replacement: ") + *replacement : QString();
  return QStringLiteral("SpellError(start: %1, length: %2%3)").arg(start).arg(length).arg(own);
}

OrvoSpellCheck& OrvoSpellCheck::instance() {
  static PluginShell shell;
  // The shell is declared first, so it is destroyed after the client whose function uses it.
  static OrvoSpellCheck client([](std::string method, MethodValue arguments) {
    return shell.invoke("orvo_spell_check", std::move(method), std::move(arguments));
  });
  // A local static, so loading is tried once, in the first call, and a failure isn't tried again.
  [[maybe_unused]] static const bool isLoaded = loadPlugin(shell, QCoreApplication::applicationDirPath());
  return client;
}

bool OrvoSpellCheck::loadPlugin(PluginShell& shell, const QString& folder) {
  // In full: beside it, the build has a folder with the plug-in's short name.
#ifdef Q_OS_WIN
  const QString name = QStringLiteral("/orvo_spell_check_plugin.dll");
#else
  const QString name = QStringLiteral("/liborvo_spell_check_plugin.so");
#endif
  return shell.load(folder + name, "OrvoSpellCheckPluginCApiRegisterWithRegistrar");
}

Task<MethodValue> OrvoSpellCheck::call(std::string method, MethodValue arguments) {
  try {
    co_return co_await invoke_(std::move(method), std::move(arguments));
  } catch (const MissingPluginError&) {
    // Other exceptions, a MethodError among them, pass on to whoever awaits.
    co_return MethodValue();
  }
}

Task<bool> OrvoSpellCheck::isAvailable(std::optional<QString> language) {
  co_return co_await call("isAvailable", {{"language", value(language)}}) == MethodValue(true);
}

Task<QList<SpellError>> OrvoSpellCheck::check(QString checked, std::optional<QString> language) {
  QList<SpellError> errors;
  // An empty text is answered here, without a call to the plug-in.
  if (checked.isEmpty()) co_return errors;
  const MethodValue found = co_await call("check", {{"text", value(checked)}, {"language", value(language)}});
  for (const MethodValue& entry : found) {
    if (!entry.is_object()) continue;
    SpellError error{entry.at("start").get<qsizetype>(), entry.at("length").get<qsizetype>()};
    // A replacement that is absent or isn't a string leaves the field unset, and the misspelling
    // still counts.
    if (const auto own = entry.find("replacement"); own != entry.end() && own->is_string())
      error.replacement = text(*own);
    errors.append(error);
  }
  co_return errors;
}

Task<QStringList> OrvoSpellCheck::suggest(QString word, std::optional<QString> language) {
  QStringList words;
  if (word.isEmpty()) co_return words;
  const MethodValue found = co_await call("suggest", {{"word", value(word)}, {"language", value(language)}});
  for (const MethodValue& suggestion : found) words.append(text(suggestion));
  co_return words;
}
