// Replies say what results say, and no more.
#pragma once

#include <functional>

#include "core/values/clock_text.h"
#include "core/values/json_or_empty.h"
#include "core/values/markdown.h"
#include "core/wire/assistant_messages.h"

/// Puts values into the slots of a text: "Play from {part}". What stands in brackets is left out where one of
/// its slots is empty. Nothing is left where another one is.
QString filledIn(QStringView text, const std::function<QString(const QString& slot)>& valueOf);

/// Without what stands around its letters: “river” for “river.”
QString withoutMarks(const QString& text);
/// A text that may hold anything in quotation marks, for a reply: it marks nothing.
QString quoted(const QString& text);
/// Some words of a sentence around those that are meant: the text at its `place`, from 0.
QString neighbours(const QString& sentence, const QString& text, qsizetype place = 0);
/// "1.5 seconds", "2:10 minutes"
QString lengthText(double milliseconds);

enum class ToolOutcome {
  Done,
  NothingToDo,
  Ended,  ///< refused, failed, stopped or not sure: nothing more is done after it
};
ToolOutcome outcomeOf(const ToolResult& result);
/// How many edits of it wait until the user has looked at them
qsizetype stagedEdits(const ToolResult& result);
QString waitsForReview(qsizetype edits);

/// What became of one call, in a sentence or some lines.
QString describe(const QString& tool, const ToolResult& result);
