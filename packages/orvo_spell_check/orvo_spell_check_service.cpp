/*
 * Answers a text with its misspelt spans and asks the client as little as it can. Requests take
 * turns in queue_, so a fetch can use available_, words_ and results_ across its co_awaits without
 * another one in between. A fetch settles the language first, then looks for a remembered result,
 * and then checks the text and gathers suggestions span by span.
 */
#include "packages/orvo_spell_check/orvo_spell_check_service.h"

namespace {

constexpr qsizetype mostSuggestions = 5;

}  // namespace

Task<std::optional<QList<SuggestionSpan>>> OrvoSpellCheckService::fetchSpellCheckSuggestions(QLocale locale,
                                                                                             QString text) {
  // The lambda holds a shared pointer, so the service lives at least as long as the queue keeps
  // the lambda.
  return queue_.run([self = shared_from_this(), locale, text] { return self->fetch(locale, text); });
}

Task<std::optional<QList<SuggestionSpan>>> OrvoSpellCheckService::fetch(QLocale locale, QString text) {
  const Language language = co_await resolveLanguage(locale);
  // Tested before the empty text, which therefore also gives nullopt when there is no checker.
  if (!language.isAvailable) co_return std::nullopt;
  QList<SuggestionSpan> spans;
  if (text.isEmpty()) co_return spans;
  if (const auto* known = results_.find(text)) co_return *known;
  const QList<SpellError> errors = co_await client_.check(text, language.tag);
  for (const SpellError& error : errors) {
    // Places are cut to the text. With 7 units, start 4 and length 90 give 4 to 7; start 50 gives
    // 7 to 7 and is skipped.
    const qsizetype start = std::clamp<qsizetype>(error.start, 0, text.size());
    const qsizetype end = std::clamp(error.end(), start, text.size());
    if (start == end) continue;
    const QStringList suggestions =
        co_await suggestionsFor(error, text.mid(start, end - start), language.tag);
    spans.append({start, end, suggestions.mid(0, mostSuggestions)});
  }
  // Reached when no call has thrown, so a refused text is asked about again.
  results_.add(text, spans);
  co_return spans;
}

Task<OrvoSpellCheckService::Language> OrvoSpellCheckService::resolveLanguage(QLocale locale) {
  // QLocale gives "en_US" where the client wants "en-US".
  const QString tag = locale.name().replace(QLatin1Char('_'), QLatin1Char('-'));
  if (co_await isAvailable(tag)) co_return Language{true, tag};
  co_return Language{co_await isAvailable({}), {}};
}

Task<bool> OrvoSpellCheckService::isAvailable(std::optional<QString> tag) {
  const QString key = tag.value_or(QString());
  // The right side is evaluated first, so a throw leaves no entry behind. A false answer is
  // remembered like a true one.
  if (!available_.contains(key)) available_[key] = co_await client_.isAvailable(tag);
  co_return bool(available_[key]);
}

Task<QStringList> OrvoSpellCheckService::suggestionsFor(SpellError error, QString word,
                                                        std::optional<QString> language) {
  // The checker's own correction stands alone and saves the call to suggest.
  if (error.replacement) co_return QStringList{*error.replacement};
  if (const auto* known = words_.find(word)) co_return *known;
  const QStringList suggestions = co_await client_.suggest(word, language);
  words_.add(word, suggestions);
  co_return suggestions;
}
