/*
 * Turns the questions that the service asks into records, and the user's answers back into JSON. A
 * request comes either from a tool call, under that call's id, or from a plain list of texts,
 * under a fixed id that marks it as one nobody waits on. Parsing runs from request to question to
 * option, and an error in an option fails the whole request. Display texts fall back to defaults
 * only when they are shown, so the records keep what was sent.
 */
#include "app/state/assistant/records/ask_user.h"

#include <QRegularExpression>
#include <algorithm>

#include "core/values/markdown.h"
#include "core/wire/fields.h"

namespace {

// A missing name and an unknown one both give Inline.
AskUserSurface surfaceFrom(const std::optional<QString>& name) {
  if (name == u"catalog") return AskUserSurface::Catalog;
  return name == u"follow_up" ? AskUserSurface::FollowUp : AskUserSurface::Inline;
}

// Clamped before the cast, because converting a double beyond the range of qint64 is undefined.
// 5e20 becomes 1000000000, and 2.7 becomes 2.
std::optional<qint64> countOrAbsent(const Json& json, const char* key) {
  const auto count = numberOrAbsent(json, key);
  return count ? std::optional(qint64(std::clamp(*count, -1e9, 1e9))) : std::nullopt;
}

// An empty text counts as missing.
QString textOr(const std::optional<QString>& text, const char* otherwise) {
  return text && !text->isEmpty() ? *text : QString::fromUtf8(otherwise);
}

}  // namespace

QString AskUserOption::markdown() const {
  // Finds the target of a Markdown link to a speaker, in upper or lower case. "[Host](speaker_1)"
  // matches, and the label is returned as it is; "*Host*" doesn't, and is escaped.
  static const QRegularExpression speakerLink(QStringLiteral(R"(\]\((speaker://|SPEAKER_\d))"),
                                              QRegularExpression::CaseInsensitiveOption);
  return speakerLink.match(label).hasMatch() ? label : escapedForMarkdown(label);
}

AskUserOption AskUserOption::fromJson(const Json& json) {
  const Json* value = optionalObject(json, "value");
  return {requiredString(json, "id"), requiredString(json, "label"), textOrAbsent(json, "icon"),
          value ? std::optional(*value) : std::nullopt};
}

AskUserQuestion AskUserQuestion::fromJson(const Json& json) {
  AskUserQuestion question;
  question.id = requiredString(json, "id");
  question.prompt = textOrAbsent(json, "prompt");
  // Options may be left out, which leaves the list empty.
  if (isGiven(json, "options"))
    for (const Json& option : requiredArray(json, "options"))
      question.options += AskUserOption::fromJson(option);
  question.multiSelect = flagOrAbsent(json, "multi_select").value_or(false);
  // Kept apart from zero when absent: accepts() then takes at least 1, and sets no upper bound.
  // Without a minimum and with a maximum of 3 it accepts 1 to 3.
  question.minSelections = countOrAbsent(json, "min_selections");
  question.maxSelections = countOrAbsent(json, "max_selections");
  question.surface = surfaceFrom(optionalString(json, "surface"));
  question.allowFreeText = flagOrAbsent(json, "allow_free_text").value_or(false);
  question.freeTextLabel = textOrAbsent(json, "free_text_label");
  question.freeTextPlaceholder = textOrAbsent(json, "free_text_placeholder");
  return question;
}

AskUserQuestion AskUserQuestion::choice(const QString& id, const QStringList& labels,
                                        AskUserSurface surface) {
  AskUserQuestion question{.id = id, .surface = surface};
  // The text is its own id, so the id of a ticked option is the text that was picked. Of two equal
  // texts, option() finds the first.
  for (const QString& label : labels) question.options += AskUserOption{.id = label, .label = label};
  return question;
}

// The pointer leads into the list of options, and is valid only until that list changes. Null if
// no option has the id.
const AskUserOption* AskUserQuestion::option(const QString& optionId) const {
  const auto found = std::ranges::find(options, optionId, &AskUserOption::id);
  return found == options.end() ? nullptr : &*found;
}

QString AskUserQuestion::shownFreeTextLabel() const { return textOr(freeTextLabel, "Other"); }
QString AskUserQuestion::shownFreeTextPlaceholder() const {
  return textOr(freeTextPlaceholder, "Type your answer");
}

Json AskUserAnswer::toJson() const {
  Json json = {{"question_id", questionId},
               {"selected_option_ids", selectedOptionIds},
               {"values", Json::array_t(values.begin(), values.end())}};
  put(json, "free_text", freeText);
  return json;
}

AskUserRequest AskUserRequest::suggestions(const QStringList& texts) {
  // Must stay the same as the text in isSuggestions(), which recognizes the request by it. The
  // request and its one question share the id.
  const QString id = QStringLiteral("__legacy_suggestions__");
  return {id, {AskUserQuestion::choice(id, texts, AskUserSurface::FollowUp)}};
}

AskUserRequest AskUserRequest::actionCatalog(const QStringList& texts) {
  const QString id = QStringLiteral("__legacy_action_catalog__");
  return {id, {AskUserQuestion::choice(id, texts, AskUserSurface::Catalog)}};
}

AskUserRequest AskUserRequest::fromToolCall(const ClientToolCall& call) {
  // The id of the call is kept so that the answers can be matched to it.
  AskUserRequest request{.id = call.toolCallId};
  if (isGiven(call.arguments, "questions"))
    for (const Json& question : requiredArray(call.arguments, "questions"))
      request.questions += AskUserQuestion::fromJson(question);
  return request;
}

Json AskUserRequest::buildResult(const QList<AskUserAnswer>& answers) {
  // Made an array from the start: without answers the result holds [] rather than null.
  Json list = Json::array();
  for (const AskUserAnswer& answer : answers) list.push_back(answer.toJson());
  return {{"answers", list}};
}
