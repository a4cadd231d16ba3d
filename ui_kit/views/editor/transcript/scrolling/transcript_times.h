#pragma once

#include "core/values/units.h"
#include "ui_kit/views/selectable/transcript_flow.h"

/// How the times of a recording lie on the height of its text. Time passes evenly within a line, so that the
/// timeline glides while the transcript is scrolled. Heights count in the column of text.
namespace TranscriptTimes {

Seconds at(const TranscriptFlow& flow, double y);
double heightOf(const TranscriptFlow& flow, Seconds time);

}  // namespace TranscriptTimes
