/*
 * Turns the JSON results of tools into the text a user reads. describe() sorts a result with
 * outcomeOf(), words failures, stops and empty outcomes directly, and otherwise looks for a
 * template in kTold; without one it falls back on the description in the result. filledIn() walks
 * a template and asks valueIn() for each slot, and valueIn() calls filledIn() again for the
 * entries of a list. An empty slot is the signal between them: it drops a bracket or the whole
 * text, and describe() then takes the `none` text. Strings from a result are escaped for Markdown
 * before they enter a reply.
 */
#include "backend/assistant/replies.h"

#include <QHash>
#include <QRegularExpression>
#include <cmath>

#include "core/values/in_quotes.h"
#include "core/values/short_quotations.h"

namespace {

/// As a sentence of its own.
QString sentence(const QString& text) {
  // The last character is read from the unescaped text, as escaping may change what stands there.
  // The check for empty text has to come first, because back() needs a character. "Done" becomes
  // "Done.", while "Really?" stays as it is.
  QString escaped = escapedForMarkdown(text.trimmed());
  if (!escaped.isEmpty() && !QStringView(u".!?").contains(text.trimmed().back())) escaped += u'.';
  return escaped;
}

/// "Deleted 2 occurrences" says of what.
QString withPhrase(const QString& description, const Json& result) {
  // Counts just the phrases with staged edits. If "um" has 2 and "uh" has 0, "Deleted 2
  // occurrences." becomes "Deleted 2 occurrences of "um"". With two such phrases, or one that the
  // description already holds, nothing is added.
  QStringList phrases;
  for (const Json& phrase : listIn(result, "phrases"))
    if (numberOf(phrase, "staged") > 0) phrases << textOf(phrase, "phrase");
  if (phrases.size() != 1 || description.contains(phrases.first(), Qt::CaseInsensitive)) return description;
  // The final full stop has to go before the phrase is appended; sentence() sets a new one
  // afterwards in describe().
  static const QRegularExpression end("[.\\s]*$");
  return QStringLiteral("%1 of \"%2\"").arg(QString(description).remove(end), phrases.first());
}

// Rounds to one decimal, and 'g' leaves out a trailing zero: 1.26 gives "1.3" and 2.0 gives "2".
// Twelve digits keep large counts from turning into exponents.
QString decimal(double value) { return QString::number(std::round(value * 10) / 10, 'g', 12); }

// The plural depends on the rounded text and not on the value, so 1.04 gives "1 word" and 0 gives
// "0 words".
QString counted(double count, const QString& noun) {
  const QString number = decimal(count);
  return QStringLiteral("%1 %2%3").arg(number, noun, number == u"1" ? "" : "s");
}

/// How a result is told. Its slots name what stands in it, and how that is said: "{word_count word}" is "2
/// words", and "{matches 8}" the first ones of a list, each as an `item`.
constexpr struct Told {
  const char* tool;
  const char* text;
  // It also changes how zero is told: where this is set, a count of 0 empties its slot, and so the
  // text around it.
  const char* none = "";  ///< where there is nothing
  const char* item = "- {start_ms at} [{speaker}: ]{text quoted}";
} kTold[] = {
    {"find_text", "That is said {total time}:\n\n{matches 8}", "That isn't said there.",
     "- {start_ms at} [{speaker}: ]{sentence quoted}"},
    {"find_speaker", "{total turn}, {duration_ms} together:\n\n{turns 8}", "That speaker says nothing."},
    {"transcript_lines", "{lines 30}", "Nothing is said there."},
    {"read_transcript", "{text}[\n\nIt goes on at {next_start_ms at}.]", "Nothing is said there."},
    {"get_transcript_stats",
     "The recording is {duration_ms} long and has {word_count word} in {sentence_count sentence}, with "
     "{pause_count pause} ({pause_ms} together).[\n\n{speakers 50}]",
     "", "- {name}: {word_count word}, {duration_ms}"},
    {"measure_segments", "That takes {total_ms}."},
    {"measure_loudness",
     "The recording's loudness is {integrated_lufs} LUFS, its highest peak {true_peak_db} dB.",
     "There is only silence, so it has no loudness."},
    {"get_editor_state",
     "- Edits for your review: {pending_group_count}\n- Master gain: {audio/master_gain_db} dB\n"
     "{audio/speakers 50}[\n- Music: {separation/background_music_gain_db} dB]"
     "[\n- Background noise: {separation/background_noise_gain_db} dB]"
     "[\n- Player: {player/volume_percent} %, {player/speed} times as fast]"
     "[\n- Effects: {audio/velmor_enabled}][\n- Spatial audio: {audio/spatial_enabled}]"
     "[\n- Plosive repair: {audio/plosive_repair_enabled}]"
     "[\n- Word volume correction: {audio/word_volume_correction_enabled}]"
     "[\n- Speaker levelling: {audio/auto_level_enabled}][\n- Breath reduction: {audio/breath_reduction}]",
     "", "- {display_name}: {gain_db} dB"},
    {"list_compositions", "{compositions composition}:\n\n{compositions 50}", "There are no compositions.",
     "- {name}, {duration_seconds}[ {commit_id open}]"},
    {"detect_breaths",
     "I found {breaths_found breath}: {likely} for certain, {needs_review} to look at, {treated} treated.",
     "I found no breaths."},
    {"open_export",
     "The export is open, set to {preset} ({audio_format}). Press Export there to write the file."}};

// A slot is a key and, after the first space, a way to say it. The key is a JSON pointer below
// `part`, so "audio/master_gain_db" reaches into a nested object. A missing key leaves null, which
// ends as an empty string. `result` stays the whole result even when `part` is one entry of a
// list.
QString valueIn(const Json& part, const QString& slot, const Told& how, const Json& result) {
  const QString key = slot.section(u' ', 0, 0), as = slot.section(u' ', 1);
  const Json::json_pointer place('/' + key.toStdString());
  const Json value = part.contains(place) ? part.at(place) : Json();
  if (value.is_boolean()) return QString::fromLatin1(value.get<bool>() ? "on" : "off");
  if (value.is_string() && as == u"quoted") return quoted(value.get<QString>());
  if (value.is_string()) {
    // Each line becomes a paragraph, since Markdown would run single line breaks together. They
    // are escaped one by one, before the blank lines are put between them.
    QStringList paragraphs = value.get<QString>().split(u'\n', Qt::SkipEmptyParts);
    for (QString& paragraph : paragraphs) paragraph = escapedForMarkdown(paragraph);
    return paragraphs.join("\n\n");
  }
  // A number after the key limits a list; a noun such as "word" gives 0 here and goes on to be
  // counted below.
  if (const int most = as.toInt(); most > 0 && value.is_array()) {
    QStringList lines;
    for (const Json& item : value)
      if (lines.size() < most)
        lines << filledIn(QString::fromLatin1(how.item),
                          [&](const QString& name) { return valueIn(item, name, how, result); });
    // The tool may have sent fewer entries than it found, so the larger of "total" and the array's
    // size counts. With 10 entries, a total of 25 and a limit of 8, the last line is "- and 17
    // more".
    const double more = std::max(numberOf(result, "total"), double(value.size())) - double(lines.size());
    return lines.join(u'\n') + (more > 0 ? QStringLiteral("\n- and %1 more").arg(more) : QString());
  }
  if (!value.is_number() && !value.is_array()) return {};
  // An array without a limit stands for its size: "{compositions composition}" with three entries
  // is "3 compositions".
  const double number = value.is_array() ? double(value.size()) : value.get<double>();
  if (as == u"at") return clockText(number);
  // Empty for a composition that isn't the active one, which makes the bracket around this slot
  // disappear.
  if (as == u"open") return value == result.value("active_commit_id", Json()) ? "(open)" : QString();
  if (!as.isEmpty()) return number == 0 && *how.none ? QString() : counted(number, as);
  // Without a way to say it, the end of the key tells the unit, and lengthText() takes
  // milliseconds.
  if (key.endsWith(u"_ms")) return lengthText(number);
  return key.endsWith(u"_seconds") ? lengthText(1000 * number) : decimal(number);
}

QString failure(const ToolResult& result) {
  // They are worded for an assistant, not for its user.
  static const QHash<QString, QString> kinds = {
      {"stale_revision", "The recording has changed since you asked. Please ask again."},
      {"composition_changed", "Another composition was opened meanwhile. Please ask again."},
      {"editor_not_initialized", "The recording isn't open yet. Please try again in a moment."},
      {"audio_analysis_running", "The audio is still being analysed. Please try again when that has ended."},
      {"outcome_unknown", "The editor can't tell whether that took effect. Please look at the recording."}};
  const Json* const error = optionalObject(result.result, "error");
  // An error that is plain text carries its kind before the first colon: "stale_revision: ..." is
  // looked up as "stale_revision".
  const QString said = error ? textOf(*error, "message") : result.error.value_or(QString()),
                kind = error ? textOf(*error, "kind") : said.section(u':', 0, 0),
                message = textOf(result.result, "message");
  // Who has done a part of it tells how much.
  const bool isPartlyDone = optionalBool(result.result, "partial") == true;
  // The first text that isn't empty wins. An unknown kind gives an empty one, so the tool's own
  // words follow, then its reason and its message.
  for (const QString& text :
       {isPartlyDone ? message : kinds.value(kind), said, textOf(result.result, "reason"), message})
    if (!text.isEmpty()) return text;
  return "The editor didn't say why.";
}

/// What the editor has stopped, as for an undo, says how much of it stands.
QString stopped(const ToolResult& result) {
  // A cancelled result counts as Ended, so edits are counted here only where it has "left_staged".
  const qsizetype kept = stagedEdits(result);
  return kept > 1    ? QStringLiteral("Stopped. %1 completed edits have been kept.").arg(kept)
         : kept == 1 ? "Stopped. 1 completed edit has been kept."
         : optionalInt(result.result, "replaced") == 0 ? "Stopped. Nothing has been replaced."
                                                       : "Stopped. Any completed edits have been kept.";
}

}  // namespace

// An empty slot ends just the innermost call. Within brackets that is the recursive one, so
// "[{speaker}: ]" vanishes and the rest stays; outside them the whole text is given up. Values
// aren't scanned again, so braces or brackets in a transcript stay as they are.
QString filledIn(QStringView text, const std::function<QString(const QString& slot)>& valueOf) {
  QString filled;
  for (qsizetype at = 0; at < text.size(); ++at) {
    const bool isSlot = text[at] == u'{';
    // The first closing sign counts, so brackets can't be nested. An opening one without its
    // partner is copied as plain text.
    const qsizetype end = isSlot ? text.indexOf(u'}', at) : text[at] == u'[' ? text.indexOf(u']', at) : -1;
    if (end < 0) {
      filled += text[at];
      continue;
    }
    const QStringView inside = text.sliced(at + 1, end - at - 1);
    const QString value = isSlot ? valueOf(inside.toString()) : filledIn(inside, valueOf);
    if (isSlot && value.isEmpty()) return {};
    filled += value;
    at = end;
  }
  return filled;
}

QString withoutMarks(const QString& text) {
  static const QRegularExpression marks("^[^\\p{L}\\p{N}]+|[^\\p{L}\\p{N}]+$");
  return QString(text).remove(marks);
}

QString quoted(const QString& text) { return inQuotes(escapedForMarkdown(text)); }

QString neighbours(const QString& sentence, const QString& text, qsizetype place) {
  constexpr qsizetype kAround = 30;
  // The lookarounds do what \b can't where the text itself begins or ends with a punctuation mark.
  const QRegularExpression words(
      QStringLiteral("(?<!\\w)%1(?!\\w)").arg(QRegularExpression::escape(text)),
      QRegularExpression::CaseInsensitiveOption | QRegularExpression::UseUnicodePropertiesOption);
  qsizetype at = 0;
  // Counts `place` down to the match that is meant: with 1, the second match sets `at` last. If
  // there are fewer, the last one found stays, and without a match the beginning of the sentence
  // is shown.
  for (auto found = words.globalMatch(sentence); found.hasNext() && place >= 0; --place)
    at = found.next().capturedStart();
  qsizetype begin = std::max<qsizetype>(0, at - kAround),
            end = std::min(sentence.size(), at + text.size() + kAround);
  while (begin > 0 && !sentence[begin - 1].isSpace()) --begin;
  while (end < sentence.size() && !sentence[end].isSpace()) ++end;
  return (begin > 0 ? "… " : QString()) + sentence.mid(begin, end - begin) +
         (end < sentence.size() ? " …" : QString());
}

// 1500 gives "1.5 seconds"; from 60,000 on it is a clock time.
QString lengthText(double milliseconds) {
  return milliseconds < 60'000 ? counted(milliseconds / 1000, "second")
                               : clockText(milliseconds) + " minutes";
}

// An error outweighs every status. Without a status the result is Done unless "success" is false;
// with one, only "applied" is Done, so "cancelled" or an unknown status is Ended.
ToolOutcome outcomeOf(const ToolResult& result) {
  const QString status = textOf(result.result, "status");
  if (result.error || optionalObject(result.result, "error")) return ToolOutcome::Ended;
  if (status == u"nothing_to_do") return ToolOutcome::NothingToDo;
  const bool isDone =
      status.isEmpty() ? optionalBool(result.result, "success") != false : status == u"applied";
  return isDone ? ToolOutcome::Done : ToolOutcome::Ended;
}

QString waitsForReview(qsizetype edits) {
  return edits == 1 ? "It waits for your review: apply or discard it."
                    : "They wait for your review: apply or discard them.";
}

qsizetype stagedEdits(const ToolResult& result) {
  const bool isStaged =
      (outcomeOf(result) == ToolOutcome::Done && optionalBool(result.result, "staged") == true) ||
      optionalBool(result.result, "left_staged") == true;
  // Staged edits without "group_ids" still count as one.
  return isStaged ? std::max<qsizetype>(1, listIn(result.result, "group_ids").size()) : 0;
}

QString describe(const QString& tool, const ToolResult& result) {
  const ToolOutcome outcome = outcomeOf(result);
  const QString reason = textOf(result.result, "reason");
  // Has to stand before the check for Ended, which would report a stop by the user's side as a
  // failure.
  if (textOf(result.result, "status") == u"cancelled" && !result.error) return stopped(result);
  if (outcome == ToolOutcome::Ended) return "That didn't work: " + sentence(failure(result));
  if (outcome == ToolOutcome::NothingToDo)
    return optionalInt(result.result, "matches_found") == 0 ? "That isn't said there."
           : reason.isEmpty()                               ? "There was nothing to do."
                                                            : sentence(reason);
  if (tool == u"ask_for_feedback")
    return optionalBool(result.result, "skipped").value_or(true) ? "All right, maybe another time."
                                                                 : "Thank you for your feedback.";
  for (const Told& how : kTold) {
    if (tool != QLatin1String(how.tool)) continue;
    const QString told = filledIn(QString::fromLatin1(how.text), [&](const QString& slot) {
      return valueIn(result.result, slot, how, result.result);
    });
    // A filled template is returned as it is, because sentence() would escape its list marks. If
    // both it and `none` are empty, the description below is used.
    if (!told.isEmpty() || *how.none) return told.isEmpty() ? QString::fromLatin1(how.none) : told;
  }
  const QString description = withPhrase(textOf(result.result, "description"), result.result);
  return description.isEmpty() ? "The editor gave no account of it."
                               : sentence(withShortQuotations(description));
}
