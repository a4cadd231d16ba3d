/*
 * Holds the table of engine tools and checks the JSON arguments of a call against it. Each row
 * points at a constant list of arguments, and some rows share one. errorInArguments goes through
 * the object for unknown names, then through the row's list for values, and last looks at the pair
 * of which one must be given. For a single value demandOf asks the small predicates and returns
 * the words for the message.
 */
#include "core/wire/engine_tools.h"

#include <QStringList>
#include <algorithm>
#include <cmath>

namespace {

using Kind = ToolArgument::Kind;

constexpr double kLongest = 24 * 3600 * 1000;  ///< ms
constexpr double kLongestPause = 60'000;
// Counts the "from"/"to" levels around the innermost target: the outermost is at depth 0, so four
// may enclose a target at depth 4 and a fifth is refused. This bounds the recursion in isTarget.
constexpr int kDeepestTarget = 4;

constexpr ToolArgument kTarget = {"target", Kind::Target, true};
constexpr ToolArgument kTargets = {"targets", Kind::Targets, true};
constexpr ToolArgument kOptionalTarget = {"target", Kind::Target};
constexpr ToolArgument kWithin = {"within", Kind::Target};
constexpr ToolArgument kSpeaker = {"speaker", Kind::Text, true};
constexpr ToolArgument kBefore = {"before", Kind::Target};
constexpr ToolArgument kAfter = {"after", Kind::Target};

constexpr ToolArgument kOneTarget[] = {kTarget};
constexpr ToolArgument kSomeTargets[] = {kTargets};
constexpr ToolArgument kPerhapsTarget[] = {kOptionalTarget};
constexpr ToolArgument kReplace[] = {{"target_text", Kind::Text, true},
                                     {"replace_all", Kind::Flag, true},
                                     {"occurrence", Kind::Occurrence},
                                     {"context_anchor", Kind::Text},
                                     kWithin};
// Shared by preview_shorten_pauses and shorten_pauses, so both accept the same arguments.
constexpr ToolArgument kShorten[] = {{"longer_than_ms", Kind::Whole, true, 0, kLongest},
                                     {"target_duration_ms", Kind::Whole, false, 0, kLongest},
                                     {"shorten_by_percent", Kind::Whole, false, 1, 99},
                                     kWithin};
constexpr ToolArgument kFind[] = {{"text", Kind::Text, true}, {"speaker", Kind::Text}, kWithin};
constexpr ToolArgument kOneSpeaker[] = {kSpeaker};
constexpr ToolArgument kMeasure[] = {kOptionalTarget, {"target_lufs", Kind::Number, false, -70, 0}};
constexpr ToolArgument kPhrases[] = {{"phrases", Kind::Texts, true},
                                     {"filler_safe", Kind::Flag},
                                     {"only_listed", Kind::Flag},
                                     {"speaker", Kind::Text},
                                     kWithin};
constexpr ToolArgument kPerhapsWithin[] = {kWithin};
constexpr ToolArgument kSpeakerWithin[] = {kSpeaker, kWithin};
constexpr ToolArgument kMove[] = {kTarget, kBefore, kAfter};
constexpr ToolArgument kSilences[] = {{"longer_than_ms", Kind::Whole, false, 0, kLongest}, kWithin};
constexpr ToolArgument kEdges[] = {{"keep_ms", Kind::Whole, false, 0, kLongest}, {"edge", Kind::Text}};
constexpr ToolArgument kInsertPause[] = {
    kAfter, kBefore, {"duration_ms", Kind::Whole, true, 1, kLongestPause}};
constexpr ToolArgument kResizePause[] = {
    kAfter, kBefore, {"duration_ms", Kind::Whole, true, 0, kLongestPause}};
constexpr ToolArgument kLoudness[] = {
    kOptionalTarget, {"amount", Kind::Number, false, 0, 1}, {"change_db", Kind::Number, false, -60, 60}};
constexpr ToolArgument kSpeed[] = {kTarget, {"speed", Kind::Number, true, 0.5, 2}};

// The spans point into the constexpr arrays above, which live as long as the program. An argument
// named as either or orElse must stay optional in its list: otherwise a call that gives only the
// other one would fail.
constexpr EngineTool kTools[] = {
    {"find_text", true, kFind},
    {"find_speaker", true, kOneSpeaker},
    {"read_transcript", true, kPerhapsTarget},
    {"get_transcript_stats", true, {}},
    {"inspect_range", true, kOneTarget},
    {"measure_segments", true, kSomeTargets},
    {"measure_loudness", true, kMeasure},
    {"preview_shorten_pauses", true, kShorten, "target_duration_ms", "shorten_by_percent"},
    {"resolve_replace", true, kReplace},
    {"transcript_lines", true, kPerhapsTarget},
    {"resolve_targets", true, kSomeTargets},
    {"change_speed", false, kSpeed},
    {"correct_loudness", false, kLoudness},
    {"delete_between", false, kOneTarget},
    {"delete_sentences", false, kSomeTargets},
    {"delete_phrases", false, kPhrases},
    {"delete_silences", false, kSilences},
    {"delete_speaker", false, kSpeakerWithin},
    {"insert_pause", false, kInsertPause, "after", "before"},
    {"keep_only", false, kSomeTargets},
    {"move_between", false, kMove, "before", "after"},
    {"remove_adjacent_repeats", false, kPerhapsWithin},
    {"repair_plosives", false, kOneTarget},
    {"resize_pause", false, kResizePause, "after", "before"},
    {"shorten_pauses", false, kShorten, "target_duration_ms", "shorten_by_percent"},
    {"trim_edge_silence", false, kEdges},
};

// Null counts as absent for required names, target keys and the pair alike: {"before": null} gives
// no "before".
bool isGiven(const Json& arguments, std::string_view name) {
  const auto found = arguments.find(name);
  return found != arguments.end() && !found->is_null();
}

bool isText(const Json& value) {
  // The type test comes first because get_ref throws for anything but a string. White space alone
  // fails, as trimming leaves nothing.
  return value.is_string() &&
         !QString::fromStdString(value.get_ref<const std::string&>()).trimmed().isEmpty();
}

/// Whole numbers of any size compare as what they are.
bool isWithin(const Json& value, double lowest, double highest) {
  // Throws for a value that isn't a number, so each caller tests the type first.
  const auto number = value.get<double>();
  return std::isfinite(number) && number >= lowest && number <= highest;
}

// 1e15 lies below 2^53, so whole numbers up to the limit convert to double exactly.
bool isIndex(const Json& value) { return value.is_number_integer() && isWithin(value, 0, 1e15); }

bool isOccurrence(const Json& value) {
  return value.is_number_integer() && isWithin(value, -1e9, 1e9) && value != 0;
}

bool isTarget(const Json& target, int depth = 0) {
  if (!target.is_object() || depth > kDeepestTarget) return false;
  // Matches a form exactly: its required keys are given and no foreign key is there. So {"text":
  // "a", "start_ms": 0} fits none. As no two forms share a required key, the order of the tests
  // below doesn't matter.
  const auto has = [&](std::initializer_list<std::string_view> required, std::string_view optional = {}) {
    return std::ranges::all_of(required, [&](std::string_view key) { return isGiven(target, key); }) &&
           std::ranges::all_of(target.items(), [&](const auto& item) {
             return item.key() == optional || std::ranges::find(required, item.key()) != required.end();
           });
  };
  if (has({"unit_span"})) {
    const Json& span = target["unit_span"];
    return span.is_array() && span.size() == 2 && isIndex(span[0]) && isIndex(span[1]);
  }
  if (has({"text"}, "occurrence")) {
    if (!isText(target["text"])) return false;
    // A null occurrence gets past the key check above and is taken as left out.
    if (!isGiven(target, "occurrence")) return true;
    return isOccurrence(target["occurrence"]);
  }
  if (has({"start_ms", "end_ms"})) return isIndex(target["start_ms"]) && isIndex(target["end_ms"]);
  return has({"from", "to"}) && isTarget(target["from"], depth + 1) && isTarget(target["to"], depth + 1);
}

bool isList(const Json& value, bool (*isItem)(const Json&)) {
  // The texts in demandOf name this number too, so both have to change together.
  constexpr size_t kMost = 1000;
  return value.is_array() && !value.empty() && value.size() <= kMost &&
         std::ranges::all_of(value, [=](const Json& item) { return isItem(item); });
}

// Twelve digits keep the limits out of exponent form: a day reads 86400000, where six would give
// 8.64e+07.
QString numberText(double number) { return QString::number(number, 'g', 12); }

/// What the argument must be; none when it is.
std::optional<QString> demandOf(const ToolArgument& argument, const Json& value) {
  static const QString target = QStringLiteral(
      "{\"unit_span\": [first, last]}, {\"text\", \"occurrence\"}, {\"start_ms\", \"end_ms\"} or {\"from\", "
      "\"to\"}");
  const auto unless = [](bool isFine, const QString& demand) {
    return isFine ? std::nullopt : std::optional(demand);
  };
  switch (argument.kind) {
    case Kind::Text:
      return unless(isText(value), QStringLiteral("a text that isn't empty"));
    case Kind::Texts:
      return unless(isList(value, isText), QStringLiteral("a list of 1 to 1000 texts that aren't empty"));
    case Kind::Flag:
      return unless(value.is_boolean(), QStringLiteral("true or false"));
    case Kind::Occurrence:
      return unless(isOccurrence(value), QStringLiteral("a whole number but 0: 1 is the first, -1 the last"));
    case Kind::Target:
      return unless(isTarget(value), QStringLiteral("one of ") + target);
    case Kind::Targets:
      // The lambda is needed because isTarget has a second parameter, and a default value doesn't
      // make it fit the function pointer of isList.
      return unless(isList(value, [](const Json& item) { return isTarget(item); }),
                    QStringLiteral("a list of 1 to 1000 of ") + target);
    case Kind::Whole:
    case Kind::Number:
      break;
  }
  const bool isWhole = argument.kind == Kind::Whole;
  QString demand = isWhole ? QStringLiteral("a whole number") : QStringLiteral("a number");
  // A highest left at its default means that no limit was set, so the text names none.
  if (argument.highest < 1e15)
    demand += QStringLiteral(" from %1 to %2").arg(numberText(argument.lowest), numberText(argument.highest));
  // The type decides, not the value: 300.0 is parsed as a float and fails for Whole, while Number
  // takes it.
  return unless((isWhole ? value.is_number_integer() : value.is_number()) &&
                    isWithin(value, argument.lowest, argument.highest),
                demand);
}

QString textOf(std::string_view name) { return QString::fromLatin1(name.data(), qsizetype(name.size())); }

}  // namespace

std::span<const EngineTool> engineTools() { return kTools; }

const EngineTool* engineTool(std::string_view name) {
  const auto tool = std::ranges::find(kTools, name, &EngineTool::name);
  return tool == std::end(kTools) ? nullptr : tool;
}

// Returns at the first thing wrong, so a call with several mistakes learns of one at a time.
std::optional<QString> errorInArguments(const EngineTool& tool, const Json& arguments) {
  if (!arguments.is_object()) return QStringLiteral("The arguments must be an object.");
  for (const auto& [name, value] : arguments.items()) {
    // Looks at the name alone, so an unknown one is refused even when its value is null.
    if (std::ranges::find(tool.arguments, name, &ToolArgument::name) != tool.arguments.end()) continue;
    QStringList known;
    for (const ToolArgument& argument : tool.arguments) known += textOf(argument.name);
    return QStringLiteral("%1 doesn't take \"%2\". It takes: %3.")
        .arg(textOf(tool.name), QString::fromStdString(name).left(100),
             known.isEmpty() ? QStringLiteral("nothing") : known.join(QStringLiteral(", ")));
  }
  for (const ToolArgument& argument : tool.arguments) {
    const bool isThere = isGiven(arguments, argument.name);
    if (!isThere && !argument.isRequired) continue;
    // A required argument that is absent is judged as null, which every kind refuses, so it gets
    // the same message as a wrong value. The condition also keeps the const operator[] away from a
    // missing key, where its behavior is undefined.
    const auto demand = demandOf(argument, isThere ? arguments[argument.name] : Json());
    if (demand) return QStringLiteral("\"%1\" must be %2.").arg(textOf(argument.name), *demand);
  }
  // Equal means both or neither. For shorten_pauses a target_duration_ms of 300 passes alone; with
  // a shorten_by_percent of 50 beside it, or with neither, the call is refused.
  if (!tool.either.empty() && isGiven(arguments, tool.either) == isGiven(arguments, tool.orElse)) {
    return QStringLiteral("%1 needs either \"%2\" or \"%3\".")
        .arg(textOf(tool.name), textOf(tool.either), textOf(tool.orElse));
  }
  return std::nullopt;
}
