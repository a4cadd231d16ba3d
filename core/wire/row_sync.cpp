#include "core/wire/row_sync.h"

namespace {

RowKey keyFrom(const Json& json) {
  if (!json.is_array() || json.size() < 2 || !json[0].is_string() || !json[1].is_string())
    throw JsonError("a row without its table and id");
  return {json[0].get<QString>(), json[1].get<QString>()};
}

constexpr std::string_view kEditedAt = "edited_at";

}  // namespace

std::string editedAt(const std::string& column) {
  // What was heard in the sound is no edit, though it may be heard anew.
  const bool isOfEdit =
      column == kKnownEdits ||
      (column.ends_with("_file_id") && column != "transcript_file_id" && column != "detector_state_file_id");
  return isOfEdit ? std::string(kEditedAt) : column + "_" + std::string(kEditedAt);
}

Json editTimesOf(const Json& row) {
  Json times = Json::object();
  for (const auto& [column, value] : row.items())
    if (column.ends_with(kEditedAt) || column == kWrittenAt) times[column] = value;
  return times;
}

Json SyncRequest::toJson() const {
  Json keys = Json::array();
  for (const RowKey& key : settle) keys.push_back(Json::array({key.table, key.id}));
  Json json = {{"epoch", epoch}, {"after", after}, {"settle", keys}, {"wait", waitSeconds}};
  if (files) json["files"] = *files;
  return json;
}

SyncRequest SyncRequest::fromJson(const Json& json) {
  SyncRequest result{
      requiredString(json, "epoch"), requiredInt(json, "after"), {}, int(requiredInt(json, "wait"))};
  for (const Json& key : requiredArray(json, "settle")) result.settle.append(keyFrom(key));
  result.files = optionalInt(json, "files");
  return result;
}

Json SyncAnswer::toJson() const {
  Json list = Json::array();
  for (const SyncedRow& row : rows) list.push_back(Json::array({row.key.table, row.key.id, row.data}));
  return {{"epoch", epoch}, {"rows", list},   {"next", next},
          {"more", more},   {"files", files}, {"start", start}};
}

SyncAnswer SyncAnswer::fromJson(Json json) {
  SyncAnswer result{requiredString(json, "epoch"), {}, requiredInt(json, "next"), requiredBool(json, "more")};
  result.files = optionalInt(json, "files").value_or(0);
  result.start = optionalInt(json, "start").value_or(0);
  requiredArray(json, "rows");
  for (Json& row : json["rows"]) {
    const RowKey key = keyFrom(row);
    if (row.size() < 3 || !(row[2].is_object() || row[2].is_null()))
      throw JsonError("a row without its columns");
    result.rows.append({key, std::move(row[2])});
  }
  return result;
}
