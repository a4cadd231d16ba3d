/*
 * Reads from a tool's result which parts of a recording it left alone because of background music.
 * The result is read leniently: entries of the wrong kind are skipped, and missing fields of a
 * range get zero, so one bad entry doesn't cost the rest of the notice.
 */
#include "app/state/assistant/records/music_blocked_notice.h"

#include <algorithm>
#include <cmath>

namespace {

/// Beyond this a number isn't exact, and no id.
constexpr double kLargest = 9e15;

// Takes a number or a text that is one: "12" gives 12, while "12a", true and null give none.
std::optional<qint64> wholeNumber(const Json& value) {
  if (value.is_number()) {
    const double number = value.get<double>();
    // Checked before the cast below, which is undefined for a double that qint64 can't hold.
    if (!std::isfinite(number) || std::abs(number) > kLargest) return std::nullopt;
    // Integers are read directly; a fraction is cut off, so 3.7 gives 3.
    return value.is_number_integer() ? value.get<qint64>() : qint64(number);
  }
  bool isNumber = false;
  const qint64 number = value.is_string() ? value.get<QString>().toLongLong(&isNumber) : 0;
  return isNumber ? std::optional(number) : std::nullopt;
}

// Keeps the order and drops what is negative or no number: [4, "7", -1, null] gives 4 and 7.
QList<qint64> numbersIn(const Json& result, const char* key) {
  QList<qint64> numbers;
  if (const Json* list = optionalArray(result, key))
    for (const Json& value : *list)
      if (const auto number = wholeNumber(value); number && *number >= 0) numbers += *number;
  return numbers;
}

}  // namespace

MusicBlockedRange MusicBlockedRange::fromJson(const Json& json) {
  const auto unit = json.find("unit_id");
  // Zero stands both for a missing unit and for one that can't be read.
  return {unit == json.end() ? 0 : wholeNumber(*unit).value_or(0),
          optionalDouble(json, "start_time").value_or(0), optionalDouble(json, "end_time").value_or(0),
          optionalString(json, "audio_file_id")};
}

MusicBlockedNotice MusicBlockedNotice::fromToolResult(const Json& arguments, const Json& result,
                                                      const QString& toolCallId, const QString& toolName) {
  MusicBlockedNotice notice{toolCallId, toolName, arguments, numbersIn(result, "affected_unit_ids"),
                            numbersIn(result, "affected_state_indices")};
  if (const Json* ranges = optionalArray(result, "affected_time_ranges"))
    for (const Json& range : *ranges)
      if (range.is_object()) notice.affectedTimeRanges += MusicBlockedRange::fromJson(range);
  return notice;
}
