/*
 * Lets the assistant open the export with settings filled in, without exporting anything itself.
 * parseOpenExport checks the arguments and resolves them to an ExportRequest, so wrong settings
 * are refused before openExport runs. Words named as a target stay a UnitSpan until then, because
 * finding their playback range needs the context.
 */
#include <cmath>

#include "app/state/editing/export/export_requests.h"
#include "app/state/editor_actions/action_families.h"
#include "app/state/editor_actions/span_target.h"
#include "app/state/editor_actions/tool_arguments.h"

namespace {

struct OpenExportArgs {
  ExportRequest request;
  std::optional<UnitSpan> target;
};

std::optional<QString> setting(const Json& arguments, const char* key) {
  // Checked here so that a value of another type is refused with a hint.
  if (const Json* value = given(arguments, key); value && !value->is_string())
    throw BadArguments{QStringLiteral("%1 must be a string.").arg(QLatin1String(key)),
                       QStringLiteral("Send it as text, or omit it to keep the current value.")};
  return givenText(arguments, key);
}

std::optional<qint64> wholeSetting(const Json& arguments, const char* key, const char* unit) {
  const BadArguments otherwise{
      QStringLiteral("%1 must be a number.").arg(QLatin1String(key)),
      QStringLiteral("Send the value in %1 as a plain number, or omit it to keep the current value.")
          .arg(QLatin1String(unit))};
  // The bounds keep the number well inside qint64, so the rounding below can't overflow: 44100.4
  // becomes 44100.
  const auto number = givenNumber(arguments, key, -1e15, 1e15, otherwise);
  return number ? std::optional(qint64(std::llround(*number))) : std::nullopt;
}

OpenExportArgs parseOpenExport(const Json& arguments, const AssistantToolDeps& assistant) {
  ExportWish wish{.preset = setting(arguments, "preset"),
                  .audioFormat = setting(arguments, "audio_format"),
                  .loudness = setting(arguments, "loudness")};
  wish.sampleRateHz = wholeSetting(arguments, "sample_rate_hz", "Hz");
  wish.bitrateKbps = wholeSetting(arguments, "bitrate_kbps", "kbps");
  const bool wantsSelection =
      givenFlag(arguments, "selection",
                {QStringLiteral("selection must be true or false."),
                 QStringLiteral("Send selection as a JSON boolean, or omit it to export the whole edit.")})
          .value_or(false);
  const auto target = givenTarget(arguments);
  // Both would set the same clipRange, so one would silently replace the other.
  if (target && wantsSelection)
    throw BadArguments{
        QStringLiteral("Send target or selection, not both."),
        QStringLiteral("target exports the words it names; selection exports what the user selected.")};
  if (wantsSelection) wish.clipRange = assistant.selection();
  // An empty selection is refused, since a request without a clipRange means the whole edit.
  if (wantsSelection && !wish.clipRange)
    throw BadArguments{QStringLiteral("Nothing is selected, so there is no selection to export."),
                       QStringLiteral("Ask the user to select the words first, or omit selection to export "
                                      "the whole edit.")};
  const auto resolved = ExportRequestResolution::from(wish);
  if (!resolved.request)
    throw BadArguments{resolved.error,
                       QStringLiteral("Offered: %1.").arg(resolved.offered.join(QStringLiteral(", ")))};
  return {*resolved.request, target};
}

Task<ActionOutcome> openExport(ActionContext context, OpenExportArgs args) {
  ExportRequest request = args.request;
  Json range, text;
  if (request.clipRange) range = "the selection only";
  // The parser refuses target together with selection, so no selected range is overwritten here.
  if (args.target) {
    const ResolvedSpan span = co_await resolveUnitSpan(context, *args.target);
    request.clipRange = spanPlaybackRangeMs(context.state().transcript, span);
    range = "those words only";
    text = span.text;
  }
  context.editing->exports().requestExport(request);

  Json result = {{"opened", "export"}};
  // The settings go in before range, text and exported, so they can't replace these.
  result.update(request.resolvedSettings());
  if (!range.is_null()) result["range"] = range;
  if (!text.is_null()) result["text"] = text;
  // Tells the assistant that the export was opened and no file has been written yet.
  result["exported"] = false;
  co_return ActionOutcome::ui(result);
}

}  // namespace

EditorActionRows exportActions() { return {tool("open_export", {}, nullptr, parseOpenExport, openExport)}; }
