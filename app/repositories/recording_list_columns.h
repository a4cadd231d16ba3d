#pragma once

#include "app/models/schema.h"

/// What lists of recordings select: all but transcripts and metadata, of which only the languages are taken.
/// The index "list" of the table holds all of it.
inline const QString kRecordingListColumns =
    "id, title, owner_id, folder_id, created_at, upload_progress, last_modified, status, processing_error, "
    "summary, transcript_file_id, orvoproj_file_id, working_state_file_id, named_states_file_id, "
    "arrangement_state_file_id, detector_state_file_id, duration, deleted_at, " +
    kLanguageCodeSql + " AS language_code, " + kOtherLanguageCodesSql + " AS other_language_codes";
