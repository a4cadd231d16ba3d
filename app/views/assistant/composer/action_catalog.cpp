/*
 * Turns the assistant's questions into titled sections of options. Several questions become a
 * section each, while the options of a single one are spread over a fixed table of known labels.
 * Either way a section keeps the id of the question that its options came from, and one without
 * options is left out.
 */
#include "app/views/assistant/composer/action_catalog.h"

#include <array>

namespace {

const QString kPlainTitle = QStringLiteral("Actions"), kPlainIcon = QStringLiteral("magic_wand");

struct Category {
  QString title;
  QString icon;
  QStringList labels;
};

// Built once, at the first call. byCategory counts on getting the same list each time, as it
// measures positions in it.
const QList<Category>& categories() {
  static const QList<Category> all{
      {"Editing & Cleanup",
       "cut",
       {"Trim the beginning and end", "Remove filler words", "Remove false starts", "Remove retakes",
        "Remove bad or offensive words", "Remove off-topic parts", "Remove repeated explanations",
        "Make sentences clearer and shorter"}},
      {"Speech Enhancement", "speech_enhancement", {"Smooth out speech mistakes"}},
      {"Content Creation",
       "content_creation",
       {"Create a short highlight", "Create a short highlight clip"}}};
  return all;
}

// The first part found wins, in upper or lower case: "Edit the content" gets the icon of
// "content", which stands before "edit".
QString iconForPrompt(const QString& prompt) {
  static constexpr std::array<std::pair<const char*, const char*>, 5> kIcons{
      {{"speech", "speech_enhancement"},
       {"content", "content_creation"},
       {"creation", "content_creation"},
       {"edit", "cut"},
       {"cleanup", "cut"}}};
  for (const auto& [part, icon] : kIcons)
    if (prompt.toLower().contains(QLatin1String(part))) return QLatin1String(icon);
  return kPlainIcon;
}

QList<ActionCatalogSection> byQuestion(const QList<AskUserQuestion>& questions) {
  QList<ActionCatalogSection> sections;
  for (const AskUserQuestion& question : questions) {
    // A missing prompt and a blank one are alike: the section is then titled "Actions".
    const QString prompt = question.prompt.value_or(QString()).trimmed();
    if (!question.options.isEmpty())
      sections +=
          {prompt.isEmpty() ? kPlainTitle : prompt, iconForPrompt(prompt), question.id, question.options};
  }
  return sections;
}

QList<ActionCatalogSection> byCategory(const AskUserQuestion& question) {
  QList<ActionCatalogSection> sections;
  // One section for each category in the same order and one more at the end, so that a category's
  // position is also that of its section.
  for (const Category& category : categories()) sections += {category.title, category.icon, question.id, {}};
  sections += {kPlainTitle, kPlainIcon, question.id, {}};
  for (const AskUserOption& option : question.options) {
    // An option that no category lists gives the end, position 3, which is the "Actions" section.
    // "Remove filler words" gives 0. Label or id must match exactly, case included.
    const auto place = std::ranges::find_if(categories(), [&](const Category& category) {
      return category.labels.contains(option.label) || category.labels.contains(option.id);
    });
    sections[place - categories().begin()].options += option;
  }
  // Only now, since removing sections earlier would shift the positions used above.
  sections.removeIf([](const ActionCatalogSection& section) { return section.options.isEmpty(); });
  return sections;
}

}  // namespace

QList<ActionCatalogSection> actionCatalogSections(const std::optional<AskUserRequest>& catalog) {
  if (!catalog || catalog->questions.isEmpty()) return {};
  return catalog->questions.size() > 1 ? byQuestion(catalog->questions)
                                       : byCategory(catalog->questions.first());
}
