/*
 * Describes the tables of an account's database as plain data: name, kind, columns and indexes.
 * The kind tells whether rows are synced, stay on this device or are only inserted. Small helpers
 * write out the repeated parts, `makeSchema` joins them into one list, and `accountSchema` builds
 * that list once and hands out the same object from then on. Column names have to agree with those
 * that the models read from their rows. `id` is read there too and stands in the index "list", yet
 * no table here declares it.
 */
#include "app/models/schema.h"

namespace {
// Gives only names, so each column keeps the default type. A table with other types, such as
// `recordings`, joins these lists with typed columns by `+`.
QList<Column> texts(const QStringList& names) {
  QList<Column> columns;
  for (const QString& name : names) columns.append({name});
  return columns;
}

// Makes one index for each column, named like it, and not one over them all: {"owner_id",
// "recording_id"} gives two indexes. They keep the order of the names, which matters where a query
// fits several.
QList<TableIndex> indexes(const QStringList& names) {
  QList<TableIndex> result;
  for (const QString& name : names) result.append({name, {name}});
  return result;
}

// The queues' tables differ in nothing but their name. Being local, they keep the state of this
// device's transfers out of the sync.
Table attachments(const QString& name) { return {name, TableKind::LocalOnly, attachmentColumns(), {}}; }

/// Everything that a list of recordings shows, so that it is read from the index alone: 5 MB in place of the
/// 650 MB that 10,000 recordings take with their transcripts.
const QStringList kListed = {"owner_id",
                             "deleted_at",
                             "created_at",
                             "id",
                             "title",
                             "folder_id",
                             "upload_progress",
                             "last_modified",
                             "status",
                             "duration",
                             "processing_error",
                             "transcript_file_id",
                             "orvoproj_file_id",
                             "working_state_file_id",
                             "named_states_file_id",
                             "arrangement_state_file_id",
                             "detector_state_file_id",
                             kLanguageCodeSql,
                             kOtherLanguageCodesSql,
                             "summary"};

// The index "list" starts with owner, deletion and creation, so rows with a given owner and
// deletion state come out of it already in order of time. A list is served from it alone only
// while it asks for nothing beyond `kListed`: one more column, such as `known_edits`, sends SQLite
// to the big rows again. The two language entries are expressions, which SQLite matches only if
// the query writes them just as the index does, so queries should use the same constants.
Table recordings() {
  return {"recordings",
          TableKind::Synced,
          texts({"owner_id", "deleted_at", "created_at", "title", "folder_id"}) +
              QList<Column>{{"upload_progress", ColumnType::Integer},
                            {"last_modified"},
                            {"status"},  // A code in decimal digits.
                            {"duration", ColumnType::Real}} +
              texts({"processing_error", "transcript_file_id", "orvoproj_file_id", "working_state_file_id",
                     "named_states_file_id", "arrangement_state_file_id", "detector_state_file_id",
                     "known_edits", "ai_metadata", "summary", "transcript_text"}),
          {{"list", kListed},
           {"owner_id", {"owner_id", "created_at"}},
           {"folder_id", {"folder_id"}},
           {"deleted_at", {"deleted_at"}}}};
}

Schema makeSchema() {
  // Shared by the synced table and its local twin, so a column added here reaches both, and one
  // `fromRow` can read either.
  const auto preparation = texts({"owner_id", "recording_id", "document"});
  // The times in this list are integers, while `created_at` and its like are texts. Comparing one
  // kind with the other would not order them by time.
  const QList<Column> intent = {{"owner_id"},
                                {"enabled", ColumnType::Integer},
                                {"cleanup_pending", ColumnType::Integer},
                                {"delete_pending", ColumnType::Integer},
                                {"from_trash", ColumnType::Integer},  // When its deletion began.
                                {"download_error"},
                                {"download_missing_since", ColumnType::Integer},  // Milliseconds since 1970.
                                {"download_retry_at", ColumnType::Integer}};
  // `remote_safe` has three values, so a condition has to name the one it means: taken as a bare
  // truth value in SQL, -1 would count just like 1.
  const QList<Column> localFiles = {{"owner_id"},
                                    {"recording_id"},
                                    {"kind"},
                                    {"extension"},
                                    {"bytes", ColumnType::Integer},
                                    // 1: also in the cloud, 0: not yet, -1: taken over, still to be verified.
                                    {"remote_safe", ColumnType::Integer},
                                    {"upload_error"},
                                    {"awaiting_reference", ColumnType::Integer}};
  // Each event carries its session, version, system and locale itself, so that it can be
  // understood without another row.
  const QList<Column> events = {{"name"},
                                {"params"},
                                {"client_id"},
                                {"session_id", ColumnType::Integer},
                                {"engagement_ms", ColumnType::Integer},
                                {"app_version"},
                                {"os"},
                                {"os_version"},
                                {"locale"},
                                {"occurred_at"}};
  // Of two indexes that fit a query, SQLite takes the one declared last. That of the owner fits every row and
  // stands first.
  const QList<TableIndex> owner = {{"owner", {"owner_id"}}};
  // The names of indexes repeat between tables, as `owner_id` does, so a name tells an index only
  // together with its table. Where there are several, the order counts: for a query by owner and
  // recording, "local_podcast_files" has "recording" last, so SQLite picks it and needn't go
  // through all files of the owner.
  return {
      {"multitrack_downloads", TableKind::LocalOnly, {{"owner_id"}, {"audio", ColumnType::Integer}}, {}},
      {"local_multitrack_preparations", TableKind::LocalOnly, preparation,
       indexes({"owner_id", "recording_id"})},
      {"multitrack_preparations", TableKind::Synced, preparation, indexes({"owner_id", "recording_id"})},
      attachments("multitrack_attachments"),
      recordings(),
      {"orvos", TableKind::Synced,
       texts({"recording_id", "owner_id", "audio_key", "audio_ext", "units_file_id", "created_at",
              "last_modified"}),
       indexes({"owner_id", "recording_id", "created_at"})},
      {"contacts", TableKind::Synced,
       texts({"owner_id", "email", "first_name", "last_name", "job_title", "avatar_file_id", "color",
              "created_at", "updated_at", "deleted_at"}),
       indexes({"owner_id", "deleted_at"})},
      {"contact_voice_embeddings", TableKind::Synced,
       texts({"contact_id", "embedding_id", "owner_id", "created_at"}),
       indexes({"owner_id", "contact_id", "embedding_id"})},
      {"recording_contacts",
       TableKind::Synced,
       texts({"contact_id", "recording_id", "owner_id", "type", "created_at"}),
       {{"rc_owner_id", {"owner_id"}},
        {"rc_recording_id", {"recording_id"}},
        {"rc_contact_id", {"contact_id"}}}},
      {"folders", TableKind::Synced,
       texts({"owner_id", "title", "description", "icon", "color", "created_at", "updated_at"}),
       indexes({"owner_id", "created_at"})},
      {"telemetry",
       TableKind::Synced,
       texts({"owner_id", "type", "payload", "recording_id", "created_at"}),
       {{"telemetry_owner_id", {"owner_id"}},
        {"telemetry_recording_id", {"recording_id"}},
        {"telemetry_type_created_at", {"type", "created_at"}}}},
      {"user_settings",
       TableKind::Synced,
       texts({"owner_id", "key", "value", "updated_at"}),
       {{"user_settings_owner_id", {"owner_id"}}, {"user_settings_key", {"key"}}}},
      {"analytics_events", TableKind::InsertOnly, events, {}},
      {"podcast_sync_intent", TableKind::LocalOnly, intent, owner},
      // Of the project that was opened or saved here last.
      {"opened_projects", TableKind::LocalOnly, {{"known_edits"}}, {}},
      {"local_podcast_files",
       TableKind::LocalOnly,
       localFiles,
       {{"owner", {"owner_id"}}, {"recording", {"recording_id"}}}},
      {"local_early_music_detection", TableKind::LocalOnly,
       texts({"owner_id", "detector_version", "audio_path", "created_at", "ranges"}), owner},
      {"local_sync_migration", TableKind::LocalOnly, {{"owner_id"}, {"complete", ColumnType::Integer}}, {}},
      {"podcast_extra_assets", TableKind::LocalOnly, texts({"owner_id", "recording_id", "kind", "extension"}),
       owner},
      attachments("podcast_attachments"),
      attachments("avatar_attachments"),
      attachments("contact_avatar_attachments_queue"),
      attachments("orvo_attachments_queue"),
      attachments("project_attachments_queue"),
  };
}
}  // namespace

// Built at the first call, and safe to call from several threads. That call has to come after the
// start of `main`: a static initialiser in another file could run before `kListed` is filled, and
// the schema would keep an index without columns for good.
const Schema& accountSchema() {
  static const Schema schema = makeSchema();
  return schema;
}
