/*
 * Turns the words that the assistant names by unit ids into positions in the current transcript,
 * and those into a time range for playback. The shape of the argument is checked first and wrong
 * shapes are thrown as BadArguments, before the engine is asked. The engine's resolve_targets tool
 * then does the lookup, and its answer is accepted only if it fits the transcript; otherwise the
 * action ends as failed. Positions hold only for the transcript they were resolved against, so
 * callers resolve shortly before they use them.
 */
#include "app/state/editor_actions/span_target.h"

#include <algorithm>

#include "app/services/editor/engine_tool.h"
#include "app/state/editor_actions/tool_arguments.h"
#include "core/values/json_or_empty.h"

namespace {

// A missing target and a malformed one get the same message, with a hint that tells the assistant
// how to obtain a proper span.
BadArguments noTarget() {
  return {QStringLiteral("target must be {\"unit_span\": [first, last]}."),
          QStringLiteral("Resolve the words with resolve_targets first and send the unit span it returns.")};
}

}  // namespace

// Gives nothing only when `target` itself is absent. A target that is there but malformed throws,
// so a bad span is not mistaken for "no span given".
std::optional<UnitSpan> givenTarget(const Json& arguments) {
  const Json* target = given(arguments, "target");
  if (!target) return std::nullopt;
  const Json* span = given(*target, "unit_span");
  // The array check comes before the size and the elements are looked at. [1, 6] passes, while [1]
  // and [1.5, 6] are refused. The order of the two ids is not checked here; [6, 1] goes on to the
  // engine.
  if (!span || !span->is_array() || span->size() != 2 ||
      !std::ranges::all_of(*span, [](const Json& unit) { return unit.is_number_integer(); }))
    throw noTarget();
  // Builds a new object from the span alone, so other keys sent inside `target` don't reach the
  // engine.
  return UnitSpan{{{"unit_span", *span}}};
}

UnitSpan requiredTarget(const Json& arguments) {
  const auto target = givenTarget(arguments);
  if (!target) throw noTarget();
  return *target;
}

// Context and target are taken by value because the coroutine goes on after its caller's
// temporaries may be gone.
Task<ResolvedSpan> resolveUnitSpan(ActionContext context, UnitSpan target) {
  const EngineToolReply reply =
      co_await callEngineTool(context.engine(), context.toolCallId, QStringLiteral("resolve_targets"),
                              {{"targets", Json::array({target.json})}}, context.scope.assistant);
  // An empty list becomes an empty object, which then fails the check below like a target that was
  // not found.
  const Json found = listIn(reply.result, "targets").value(0, Json::object());
  const auto first = optionalInt(found, "state_start");
  const auto last = optionalInt(found, "state_end");
  // Read after the engine has answered, so the bounds are those of the transcript as it is now and
  // not as it was before the wait.
  const quint32 size = context.state().transcript.size();
  // Both ends are inclusive positions: with 6 units, 0 to 5 is accepted and 0 to 6 is not. A
  // missing "ok" counts as not found.
  if (optionalBool(found, "ok") == true && first && last && 0 <= *first && *first <= *last && *last < size)
    co_return {UnitRange::through(*first, *last), textOf(found, "text")};
  // The most specific reason wins: the error of this target, then that of the whole call, then a
  // general sentence. The last also covers an answer that was "ok" but did not fit the transcript.
  const auto error = optionalString(found, "error");
  throw ActionEnded{ActionOutcome::failed(
      error ? *error : reply.error.value_or(QStringLiteral("Those words could not be found.")))};
}

// Runs from the start of the first unit to the end of the last, with the pauses in between. The
// span must have been resolved against this same transcript, as its positions are used as indices
// directly.
ExportRange spanPlaybackRangeMs(const TranscriptSnapshot& transcript, const ResolvedSpan& span) {
  return {quint64(transcript[span.units.first].startMs()), quint64(transcript[span.units.last()].endMs())};
}
