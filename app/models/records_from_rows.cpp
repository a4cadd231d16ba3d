/*
 * Builds the models of the account's database from the rows that a query returns. Where a model is
 * filled in braces, the values go by position, so the order of the reads has to be that of the
 * model's fields and not that of the table's columns. Columns that may lack a value are read with
 * `optionalText`, the others with `text`.
 */
#include "app/models/contact.h"
#include "app/models/early_music_detection.h"
#include "app/models/folder.h"
#include "app/models/multitrack_preparation.h"
#include "app/models/orvo.h"
#include "core/sqlite/row.h"

// Two neighbouring texts that were swapped here would still compile and end up in the wrong
// fields.
Orvo Orvo::fromRow(const Row& row) {
  return {row.text("id"),
          row.text("recording_id"),
          row.text("owner_id"),
          row.optionalText("audio_key"),
          row.optionalText("audio_ext"),
          row.optionalText("units_file_id"),
          row.text("created_at"),
          row.text("last_modified")};
}

Folder Folder::fromRow(const Row& row) {
  return {row.text("id"),   row.text("owner_id"), row.text("title"),      row.optionalText("description"),
          row.text("icon"), row.text("color"),    row.text("created_at"), row.text("updated_at")};
}

Contact Contact::fromRow(const Row& row) {
  return {row.text("id"),
          row.text("owner_id"),
          row.optionalText("email"),
          row.text("first_name"),
          row.optionalText("last_name"),
          row.optionalText("job_title"),
          row.optionalText("avatar_file_id"),
          row.optionalText("color"),
          row.optionalText("deleted_at"),
          row.text("created_at"),
          row.text("updated_at")};
}

// The row's own columns give only the id and the recording, the rest is read out of the stored
// document.
MultitrackPreparation MultitrackPreparation::fromRow(const Row& row) {
  return fromDocument(row.text("id"), row.optionalText("recording_id"), row.text("document"));
}

// The ranges lie in a single column as JSON.
EarlyMusicDetection EarlyMusicDetection::fromRow(const Row& row) {
  return {row.text("id"),
          row.text("owner_id"),
          row.text("detector_version"),
          row.text("audio_path"),
          rangesFromJson(row.text("ranges")),
          row.text("created_at")};
}
