#include "backend/assistant/replies.h"

#include <QHash>
#include <QRegularExpression>
#include <cmath>

#include "core/values/in_quotes.h"
#include "core/values/short_quotations.h"

namespace {

/// As a sentence of its own.
QString sentence(const QString& text) {
  QString escaped = escapedForMarkdown(text.trimmed());
  if (!escaped.isEmpty() && !QStringView(u".!?").contains(text.trimmed().back())) escaped += u'.';
  return escaped;
}

/// "Deleted 2 occurrences" says of what.
QString withPhrase(const QString& description, const Json& result) {
  QStringList phrases;
  for (const Json& phrase : listIn(result, "phrases"))
    if (numberOf(phrase, "staged") > 0) phrases << textOf(phrase, "phrase");
  if (phrases.size() != 1 || description.contains(phrases.first(), Qt::CaseInsensitive)) return description;
  QString text = description.trimmed();
  if (text.endsWith(u'.')) text.chop(1);
  return QStringLiteral("%1 of \"%2\".").arg(text, phrases.first());
}

QString decimal(double value) { return QString::number(std::round(value * 10) / 10, 'g', 6); }

QString counted(double count, const char* noun) {
  return QStringLiteral("%1 %2%3").arg(count, 0, 'f', 0).arg(noun, count == 1 ? "" : "s");
}

/// Lines for the first ones of a list of spans.
QString lines(const Json& result, const char* key, const char* text, int most = 8) {
  const QList<Json> list = listIn(result, key);
  QStringList lines;
  for (const Json& item : list) {
    if (lines.size() == most) break;
    const QString speaker = textOf(item, "speaker");
    const QString words = textOf(item, text).isEmpty() ? textOf(item, "text") : textOf(item, text);
    lines << QStringLiteral("- %1 %2%3")
                 .arg(clockText(numberOf(item, "start_ms")),
                      speaker.isEmpty() ? QString() : escapedForMarkdown(speaker) + QStringLiteral(": "),
                      quoted(words));
  }
  const double total = std::max(numberOf(result, "total"), double(list.size()));
  if (total > double(lines.size()))
    lines << QStringLiteral("- and %1 more").arg(total - double(lines.size()));
  return lines.join(u'\n');
}

QString foundText(const Json& result) {
  const double total = numberOf(result, "total");
  if (total == 0) return QStringLiteral("That isn't said in the recording.");
  return QStringLiteral("That is said %1:\n\n%2")
      .arg(counted(total, "time"), lines(result, "matches", "sentence"));
}

QString foundSpeaker(const Json& result) {
  const double total = numberOf(result, "total");
  if (total == 0) return QStringLiteral("That speaker says nothing.");
  return QStringLiteral("%1, %2 together:\n\n%3")
      .arg(counted(total, "turn"), lengthText(numberOf(result, "duration_ms")),
           lines(result, "turns", "text"));
}

QString readText(const Json& result) {
  const QStringList paragraphs = textOf(result, "text").split(u'\n', Qt::SkipEmptyParts);
  if (paragraphs.isEmpty()) return QStringLiteral("Nothing is said there.");
  QStringList escaped;
  for (const QString& paragraph : paragraphs) escaped << escapedForMarkdown(paragraph);
  QString text = escaped.join(QStringLiteral("\n\n"));
  if (const auto next = optionalDouble(result, "next_start_ms"))
    text += QStringLiteral("\n\nIt goes on at %1.").arg(clockText(*next));
  return text;
}

QString readLines(const Json& result) {
  const QString text = lines(result, "lines", "text", 30);
  return text.isEmpty() ? QStringLiteral("Nothing is said there.") : text;
}

QString stats(const Json& result) {
  QString text =
      QStringLiteral("The recording is %1 long and has %2 in %3, with %4 (%5 together).")
          .arg(lengthText(numberOf(result, "duration_ms")), counted(numberOf(result, "word_count"), "word"),
               counted(numberOf(result, "sentence_count"), "sentence"),
               counted(numberOf(result, "pause_count"), "pause"), lengthText(numberOf(result, "pause_ms")));
  for (const Json& speaker : listIn(result, "speakers"))
    text += QStringLiteral("\n- %1: %2, %3")
                .arg(escapedForMarkdown(textOf(speaker, "name")),
                     counted(numberOf(speaker, "word_count"), "word"),
                     lengthText(numberOf(speaker, "duration_ms")));
  return text.replace(QStringLiteral(".\n-"), QStringLiteral(".\n\n-"));
}

QString segments(const Json& result) {
  return QStringLiteral("That takes %1.").arg(lengthText(numberOf(result, "total_ms")));
}

QString loudness(const Json& result) {
  const auto lufs = optionalDouble(result, "integrated_lufs");
  if (!lufs) return QStringLiteral("There is only silence, so it has no loudness.");
  return QStringLiteral("The recording's loudness is %1 LUFS, its highest peak %2 dB.")
      .arg(decimal(*lufs), decimal(numberOf(result, "true_peak_db")));
}

QString editorState(const Json& result) {
  const Json state = result.value("audio", Json::object());
  const double pending = numberOf(result, "pending_group_count");
  QStringList lines = {
      pending == 0 ? QStringLiteral("No edits wait for your review.")
                   : QStringLiteral("%1 for your review.")
                         .arg(pending == 1 ? QStringLiteral("1 edit waits")
                                           : counted(pending, "edit") + QStringLiteral(" wait")),
      QStringLiteral("\n- Master gain: %1 dB").arg(decimal(numberOf(state, "master_gain_db")))};
  for (const Json& speaker : listIn(state, "speakers"))
    lines << QStringLiteral("- %1: %2 dB")
                 .arg(escapedForMarkdown(textOf(speaker, "display_name")),
                      decimal(numberOf(speaker, "gain_db")));
  const std::pair<const char*, const char*> switches[] = {
      {"velmor_enabled", "Effects"},
      {"spatial_enabled", "Spatial audio"},
      {"plosive_repair_enabled", "Plosive repair"},
      {"word_volume_correction_enabled", "Word volume correction"},
      {"auto_level_enabled", "Speaker levelling"}};
  for (const auto& [key, name] : switches)
    lines << QStringLiteral("- %1: %2")
                 .arg(QLatin1String(name), optionalBool(state, key).value_or(false) ? QStringLiteral("on")
                                                                                    : QStringLiteral("off"));
  if (const QString reduction = textOf(state, "breath_reduction"); !reduction.isEmpty())
    lines << QStringLiteral("- Breath reduction: %1").arg(reduction);
  if (const auto noise = optionalDouble(result.value("separation", Json()), "background_noise_gain_db"))
    lines << QStringLiteral("- Background noise: %1 dB").arg(decimal(*noise));
  return lines.join(u'\n');
}

QString compositions(const Json& result) {
  const QList<Json> list = listIn(result, "compositions");
  if (list.isEmpty()) return QStringLiteral("There are no compositions.");
  QStringList lines;
  const auto active = optionalInt(result, "active_commit_id");
  for (const Json& composition : list)
    lines << QStringLiteral("- %1, %2%3")
                 .arg(escapedForMarkdown(textOf(composition, "name")),
                      lengthText(numberOf(composition, "duration_seconds") * 1000),
                      active && active == optionalInt(composition, "commit_id") ? QStringLiteral(" (open)")
                                                                                : QString());
  return QStringLiteral("%1:\n\n%2").arg(counted(double(list.size()), "composition"), lines.join(u'\n'));
}

QString breaths(const Json& result) {
  const double found = numberOf(result, "breaths_found");
  if (found == 0) return QStringLiteral("I found no breaths.");
  return QStringLiteral("I found %1: %2 for certain, %3 to look at, %4 treated.")
      .arg(counted(found, "breath"), QString::number(numberOf(result, "likely")),
           QString::number(numberOf(result, "needs_review")), QString::number(numberOf(result, "treated")));
}

QString exportOpened(const Json& result) {
  return QStringLiteral("The export is open, set to %1 (%2). Press Export there to write the file.")
      .arg(escapedForMarkdown(textOf(result, "preset")), escapedForMarkdown(textOf(result, "audio_format")));
}

QString feedback(const Json& result) {
  return optionalBool(result, "skipped").value_or(true) ? QStringLiteral("All right, maybe another time.")
                                                        : QStringLiteral("Thank you for your feedback.");
}

/// Failures that are worded for an assistant, not for its user.
QString failureOfKind(const QString& kind) {
  static const QHash<QString, QString> texts = {
      {"stale_revision", "The recording has changed since you asked. Please ask again."},
      {"composition_changed", "Another composition was opened meanwhile. Please ask again."},
      {"editor_not_initialized", "The recording isn't open yet. Please try again in a moment."},
      {"audio_analysis_running", "The audio is still being analysed. Please try again when that has ended."},
      {"outcome_unknown", "The editor can't tell whether that took effect. Please look at the recording."}};
  return texts.value(kind);
}

QString failure(const ToolResult& result) {
  const Json* const error = optionalObject(result.result, "error");
  const QString said = result.error.value_or(QString());
  const QString kind = error ? textOf(*error, "kind") : said.section(u':', 0, 0);
  // Who has done a part of it tells how much.
  const bool isPartlyDone =
      kind == u"outcome_unknown" && optionalBool(result.result, "partial").value_or(false);
  for (const QString& text : {isPartlyDone ? textOf(result.result, "message") : failureOfKind(kind),
                              error ? textOf(*error, "message") : QString(), said,
                              textOf(result.result, "reason"), textOf(result.result, "message")})
    if (!text.isEmpty()) return text;
  return QStringLiteral("The editor didn't say why.");
}

}  // namespace

QString withoutMarks(const QString& text) {
  const auto isPart = [](QChar letter) { return letter.isLetterOrNumber(); };
  const auto begin = std::ranges::find_if(text, isPart);
  const auto end = std::find_if(text.rbegin(), text.rend(), isPart).base();
  return begin < end ? text.mid(begin - text.begin(), end - begin) : QString();
}

QString quoted(const QString& text) { return inQuotes(escapedForMarkdown(text)); }

QString neighbours(const QString& sentence, const QString& text, qsizetype place) {
  constexpr qsizetype kAround = 30;
  const QRegularExpression words(
      QStringLiteral("(?<!\\w)%1(?!\\w)").arg(QRegularExpression::escape(text)),
      QRegularExpression::CaseInsensitiveOption | QRegularExpression::UseUnicodePropertiesOption);
  qsizetype at = 0;
  for (auto found = words.globalMatch(sentence); found.hasNext() && place >= 0; --place)
    at = found.next().capturedStart();
  qsizetype begin = std::max<qsizetype>(0, at - kAround),
            end = std::min(sentence.size(), at + text.size() + kAround);
  while (begin > 0 && !sentence[begin - 1].isSpace()) --begin;
  while (end < sentence.size() && !sentence[end].isSpace()) ++end;
  return (begin > 0 ? QStringLiteral("… ") : QString()) + sentence.mid(begin, end - begin) +
         (end < sentence.size() ? QStringLiteral(" …") : QString());
}

QString clockText(double milliseconds) {
  const auto seconds = qint64(std::max(0.0, milliseconds) / 1000);
  const auto two = [](qint64 value) { return QStringLiteral("%1").arg(value, 2, 10, QLatin1Char('0')); };
  if (seconds < 3600) return QStringLiteral("%1:%2").arg(seconds / 60).arg(two(seconds % 60));
  return QStringLiteral("%1:%2:%3").arg(seconds / 3600).arg(two(seconds / 60 % 60), two(seconds % 60));
}

QString lengthText(double milliseconds) {
  if (milliseconds >= 60'000) return clockText(milliseconds) + QStringLiteral(" minutes");
  const QString seconds = decimal(milliseconds / 1000);
  return seconds + (seconds == u"1" ? QStringLiteral(" second") : QStringLiteral(" seconds"));
}

ToolOutcome outcomeOf(const ToolResult& result) {
  const QString status = textOf(result.result, "status");
  if (result.error || optionalObject(result.result, "error")) return ToolOutcome::Ended;
  if (status == u"nothing_to_do") return ToolOutcome::NothingToDo;
  if (status.isEmpty() ? optionalBool(result.result, "success") == false : status != u"applied")
    return ToolOutcome::Ended;
  return ToolOutcome::Done;
}

QString waitsForReview(qsizetype edits) {
  return edits == 1 ? QStringLiteral("It waits for your review: apply or discard it.")
                    : QStringLiteral("They wait for your review: apply or discard them.");
}

bool offersReview(const QString& reply) {
  return reply.endsWith(waitsForReview(1)) || reply.endsWith(waitsForReview(2));
}

qsizetype stagedEdits(const ToolResult& result) {
  const bool isStaged =
      (outcomeOf(result) == ToolOutcome::Done && optionalBool(result.result, "staged") == true) ||
      optionalBool(result.result, "left_staged") == true;
  if (!isStaged) return 0;
  const Json* const groups = optionalArray(result.result, "group_ids");
  return groups ? std::max<qsizetype>(1, qsizetype(groups->size())) : 1;
}

/// What the editor has stopped, as for an undo, says how much of it stands.
QString stopped(const ToolResult& result) {
  const qsizetype kept = stagedEdits(result);
  if (kept == 0 && optionalInt(result.result, "replaced") == 0)
    return QStringLiteral("Stopped. Nothing has been replaced.");
  if (kept == 0) return QStringLiteral("Stopped. Any completed edits have been kept.");
  return QStringLiteral("Stopped. %1 been kept.")
      .arg(counted(double(kept), "completed edit") +
           (kept == 1 ? QStringLiteral(" has") : QStringLiteral(" have")));
}

QString describe(const QString& tool, const ToolResult& result, const Json& arguments) {
  const ToolOutcome outcome = outcomeOf(result);
  if (textOf(result.result, "status") == u"cancelled" && !result.error) return stopped(result);
  if (outcome == ToolOutcome::Ended) return QStringLiteral("That didn't work: ") + sentence(failure(result));
  if (outcome == ToolOutcome::NothingToDo) {
    if (optionalInt(result.result, "matches_found") == 0)
      return arguments.contains("within") ? QStringLiteral("That isn't said there.")
                                          : QStringLiteral("That isn't said in the recording.");
    const QString reason = textOf(result.result, "reason");
    return reason.isEmpty() ? QStringLiteral("There was nothing to do.") : sentence(reason);
  }
  using Describe = QString (*)(const Json&);
  static const QHash<QString, Describe> reads = {
      {"find_text", foundText},        {"find_speaker", foundSpeaker},    {"read_transcript", readText},
      {"transcript_lines", readLines}, {"get_transcript_stats", stats},   {"measure_loudness", loudness},
      {"measure_segments", segments},  {"get_editor_state", editorState}, {"list_compositions", compositions},
      {"detect_breaths", breaths},     {"open_export", exportOpened},     {"ask_for_feedback", feedback}};
  if (tool == u"find_text" && arguments.contains("speaker") && numberOf(result.result, "total") == 0)
    return QStringLiteral("That speaker doesn't say that.");
  if (const auto read = reads.find(tool); read != reads.end()) return (*read)(result.result);
  const QString description = withPhrase(textOf(result.result, "description"), result.result);
  return description.isEmpty() ? QStringLiteral("The editor gave no account of it.")
                               : sentence(withShortQuotations(description));
}
