#pragma once

#include "ui_kit/views/editor/model/shown_transcript.h"
#include "ui_kit/views/editor/model/undo_redo_event_type.h"

/// What an edit has changed in the text, for who can't see it. Empty when no word has.
QString spokenEdit(const ShownTranscript& before, const ShownTranscript& now,
                   std::optional<UndoRedoEventType> event);
