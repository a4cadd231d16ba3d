/*
 * Turns the tool executions of a reply into one flat, numbered list of edits, grouped by category.
 * An execution that succeeded and edited gets its category from its tool name and its wording from
 * its result and arguments, and it is left out when either comes back empty. The rows then come
 * out category by category, with numbers that run through the whole list.
 */
#include "app/views/assistant/chat/completed_edits.h"

#include <array>

#include "core/values/short_quotations.h"

namespace {

/// Empty for a tool that isn't listed.
QString categoryOf(const QString& tool) {
  // The first part found in the tool name wins, so the order counts: a name with both "filler" and
  // "delete" in it is a Filler Word Removal, not a Content Removal.
  static constexpr std::array<std::pair<const char*, const char*>, 7> kCategories{{
      {"filler", "Filler Word Removal"},
      {"delete", "Content Removal"},
      {"remove", "Content Removal"},
      {"replace", "Text Replacement"},
      {"speaker", "Speaker Changes"},
      {"trim", "Top and Tail"},
      {"top_and_tail", "Top and Tail"},
  }};
  for (const auto& [part, category] : kCategories)
    if (tool.contains(QLatin1String(part))) return QLatin1String(category);
  return {};
}

QString asText(const Json& value) {
  if (value.is_null()) return {};
  return value.is_string() ? value.get<QString>() : QString::fromUtf8(toJsonText(value));
}

// A missing key and a null both give an empty string, so callers need only one test.
QString textAt(const Json& json, const char* key) {
  const auto found = json.find(key);
  return found == json.end() ? QString() : asText(*found);
}

// The first key present decides: a result with a deleted_count of 3 and a word_count of 90 reads
// "Deleted 3 words". "success" counts only when no number is there.
QString summaryOf(const Json& result) {
  for (const auto& [key, text] : {std::pair{"deleted_count", "Deleted %1 words"},
                                  {"replaced_count", "Replaced %1 occurrence(s)"},
                                  {"total_count", "Found %1 matches"},
                                  {"word_count", "%1 words"}})
    if (result.contains(key)) return QString::fromLatin1(text).arg(textAt(result, key));
  if (result.contains("success"))
    return optionalBool(result, "success").value_or(false) ? QStringLiteral("Completed")
                                                           : QStringLiteral("Failed");
  return {};
}

// The execution must have a result, which is dereferenced without a check. Its own description
// goes first, then a sentence made from the arguments, then the bare counts.
QString descriptionOf(const ToolExecution& execution) {
  const Json& result = *execution.result;
  if (result.contains("description")) return withShortQuotations(textAt(result, "description"));
  const QString target = textAt(execution.args, "target_text");
  const bool removes = execution.name.contains(u"delete") || execution.name.contains(u"remove");
  const QString removed = target.isEmpty() ? textAt(execution.args, "target_snippet") : target;
  if (removes && !removed.isEmpty()) {
    const QString count = result.contains("deleted_count")       ? textAt(result, "deleted_count")
                          : result.contains("occurrences_found") ? textAt(result, "occurrences_found")
                                                                 : QStringLiteral("1");
    // All three values go into one call of arg, so a "%2" inside the removed text stays as it is.
    // With "um" and a count of 3 this reads: Removed "um" (3 occurrences).
    return QStringLiteral("Removed \"%1\" (%2 occurrence%3)")
        .arg(removed, count, count == u"1" ? QString() : QStringLiteral("s"));
  }
  if (execution.name.contains(u"replace") && !target.isEmpty())
    return QStringLiteral("Replaced \"%1\" with \"%2\"")
        .arg(target, textAt(execution.args, "replacement_text"));
  return summaryOf(result);
}

}  // namespace

QList<CompletedEdit> completedEdits(const QList<ToolExecution>& executions) {
  // Keeps the order in which the categories first appear, which the hash below does not.
  QStringList categories;
  QHash<QString, QStringList> descriptions;
  for (const ToolExecution& execution : executions) {
    if (!execution.hasSucceeded() || !execution.hasEdited()) continue;
    const QString category = categoryOf(execution.name), description = descriptionOf(execution);
    if (category.isEmpty() || description.isEmpty()) continue;
    if (!categories.contains(category)) categories += category;
    descriptions[category] += description;
  }
  QList<CompletedEdit> edits;
  for (const QString& category : categories)
    for (const QString& description : descriptions[category]) {
      // The rows of a category follow each other, so a look at the last row is enough. A delete, a
      // replace and another delete give rows 1 and 2 of Content Removal and row 3 of Text
      // Replacement; rows 1 and 3 begin a group.
      const bool beginsGroup = edits.isEmpty() || edits.last().category != category;
      edits += {category, description, int(edits.size()) + 1, beginsGroup};
    }
  return edits;
}
