/*
 * Notes the known_edits of a recording when its project is opened, and watches the recording's row
 * together with whether its project was only opened.
 */
#include "app/repositories/opened_recording.h"

void noteOpened(Transaction& transaction, const Recording& row) {
  // Writes nothing if the recording has another project file by now. IS also matches null with
  // null, for a recording without a project.
  transaction.run(
      "INSERT OR REPLACE INTO opened_projects(id, known_edits) SELECT id, known_edits FROM recordings WHERE "
      "id = ? AND orvoproj_file_id IS ?",
      {row.id, row.orvoprojFileId});
}

WatchQuery watchOpened(Database& database, QString id,
                       std::function<void(std::optional<OpenedRecording>)> changed) {
  return database.watch(
      [id](Reader& reader) {
        // Without edit_times the first condition is false, so unknown counts as not only opened.
        return reader.first(
            "SELECT *, edit_times IS NOT NULL AND json_extract(edit_times, '$.edited_at') IS NULL AS "
            "is_only_opened FROM recordings WHERE id = ?",
            {id}, [](const Row& row) {
              return OpenedRecording{RecordingReader()(row), row.boolean("is_only_opened")};
            });
      },
      std::move(changed));
}
