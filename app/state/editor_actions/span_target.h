#pragma once

#include "app/state/editor_actions/editor_action.h"

/// {"unit_span": [first, last]}: words as the assistant names them, by the ids of their units.
struct UnitSpan {
  Json json;
};

/// From the argument `target`. Throws BadArguments when it is missing or no span.
UnitSpan requiredTarget(const Json& arguments);
std::optional<UnitSpan> givenTarget(const Json& arguments);

/// Where words are now.
struct ResolvedSpan {
  UnitRange units;
  QString text;
};

/// Ends the action as failed when they can't be found.
Task<ResolvedSpan> resolveUnitSpan(ActionContext context, UnitSpan target);
/// When they are heard.
ExportRange spanPlaybackRangeMs(const TranscriptSnapshot& transcript, const ResolvedSpan& span);
