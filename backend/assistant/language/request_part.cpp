/*
 * Answers simple questions about a reading, its steps or its words: whether it edits, covers the
 * whole recording, makes a version, repeats another step or complains of loudness. Nothing that is
 * handed in gets changed, and the tables built at the first call are all that is kept, so the
 * functions need no order of calls.
 */
#include "backend/assistant/language/request_part.h"

#include <algorithm>

#include "backend/assistant/tool_names.h"

bool changesSomething(const Reading& reading) {
  // `detect_breaths` is excepted by name, so that a request which just looks for breaths counts as
  // no edit.
  return reading.question || std::ranges::any_of(reading.steps, [](const Step& step) {
           return !isReadOnlyTool(QString::fromLatin1(step.tool)) &&
                  std::string_view(step.tool) != "detect_breaths";
         });
}

bool isOfAll(const Reading& reading) {
  static const QStringList tools = {QStringLiteral("delete_fillers"),
                                    QStringLiteral("delete_profanity"),
                                    QStringLiteral("delete_silences"),
                                    QStringLiteral("shorten_pauses"),
                                    QStringLiteral("treat_breaths"),
                                    QStringLiteral("remove_adjacent_repeats"),
                                    QStringLiteral("set_breath_reduction"),
                                    QStringLiteral("set_plosive_repair"),
                                    QStringLiteral("set_background_noise_level")};
  return std::ranges::any_of(reading.steps, [&](const Step& step) {
    // A step without places is for everything; otherwise the first place decides. "Shorten the
    // pauses" counts, "shorten the pauses in the first minute" doesn't.
    return tools.contains(QLatin1String(step.tool)) &&
           (step.places.isEmpty() || step.places[0].target.kind == Target::Kind::Everything);
  });
}

bool makesVersion(const Step& step) {
  const std::string_view tool = step.tool;
  return tool == "create_composition" || tool == "duplicate_composition";
}

bool isSame(const Step& one, const Step& other) {
  return std::string_view(one.tool) == other.tool && one.arguments == other.arguments &&
         one.speaker == other.speaker && one.composition == other.composition && one.places == other.places &&
         one.level == other.level && one.change == other.change && one.factor == other.factor &&
         one.anyOf == other.anyOf && one.exceptSpeakers == other.exceptSpeakers &&
         one.except == other.except && one.exceptOccurrence == other.exceptOccurrence;
}

bool complainsOfLoudness(const Grammar& grammar, int begin, int end) {
  static const int loud = meaning("loud"), quiet = meaning("quiet");
  // One such word that begins from `begin` up to, but not at, `end` is enough.
  for (int at = begin; at < end; ++at)
    if (grammar.length(at, loud) > 0 || grammar.length(at, quiet) > 0) return true;
  return false;
}
