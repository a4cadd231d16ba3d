#include "core/wire/upload_messages.h"

#include <array>
#include <cmath>

#include "core/values/json_or_empty.h"
#include "core/values/time_format_utils.h"
#include "core/wire/fields.h"

namespace {

constexpr std::array kTypes = {"recording", "assets", "orvo_audio", "orvo_units", "orvoproj", "transcript"};
constexpr std::array kOperations = {"upload",         "download",          "multipartInit", "multipartPart",
                                    "multipartParts", "multipartComplete", "multipartAbort"};
constexpr std::array kStatuses = {"IN_PROGRESS", "AWAITING_COMPLETE", "COMPLETED", "ABORTED"};

template <class Enum, size_t N>
std::optional<Enum> fromName(const std::array<const char*, N>& names, const QString& name) {
  for (size_t i = 0; i < N; i++)
    if (name == QLatin1String(names[i])) return Enum(i);
  return std::nullopt;
}

/// Numbers may come as 5 or 5.0.
qint64 wholeNumber(double value) {
  if (!(std::abs(value) < 0x1p63)) throw JsonError("a number is too large");
  return qint64(value);
}
qint64 number(const Json& json, const char* key) { return wholeNumber(requiredDouble(json, key)); }
std::optional<qint64> optionalNumber(const Json& json, const char* key) {
  const auto value = optionalDouble(json, key);
  return value ? std::optional(wholeNumber(*value)) : std::nullopt;
}

}  // namespace

QString presignTypeName(PresignType type) { return kTypes[size_t(type)]; }
std::optional<PresignType> presignTypeFromName(const QString& name) {
  return fromName<PresignType>(kTypes, name);
}
QString presignOperationName(PresignOperation operation) { return kOperations[size_t(operation)]; }
std::optional<PresignOperation> presignOperationFromName(const QString& name) {
  return fromName<PresignOperation>(kOperations, name);
}

Json PresignRequest::toJson() const {
  Json json = {{"type", presignTypeName(type)}, {"operation", presignOperationName(operation)}};
  if (operation == PresignOperation::download) {
    put(json, "fileId", fileId);
    put(json, "recordingId", recordingId);
    put(json, "ext", ext);
    return json;
  }
  if (operation == PresignOperation::multipartInit) {
    put(json, "recordingId", recordingId);
    put(json, "contentType", contentType);
    put(json, "ext", ext);
  } else {
    put(json, "ext", ext);
    put(json, "fileId", fileId);
    if (operation == PresignOperation::upload) put(json, "recordingId", recordingId);
    put(json, "contentType", contentType);
  }
  put(json, "title", title);
  put(json, "partSizeBytes", partSizeBytes);
  put(json, "totalBytes", totalBytes);
  put(json, "uploadId", uploadId);
  put(json, "key", key);
  put(json, "partNumber", partNumber);
  if (operation == PresignOperation::multipartParts)
    json["partNumbers"] = std::vector(partNumbers.begin(), partNumbers.end());
  if (operation == PresignOperation::multipartComplete) {
    put(json, "recordingId", recordingId);
    json["parts"] = Json::array();
    for (const UploadedPart& part : parts)
      json["parts"].push_back({{"partNumber", part.partNumber}, {"eTag", part.eTag}});
  }
  return json;
}

PresignRequest PresignRequest::fromJson(const Json& json) {
  const auto type = presignTypeFromName(requiredString(json, "type"));
  const auto operation = presignOperationFromName(requiredString(json, "operation"));
  if (!type || !operation) throw JsonError("an unknown type or operation");
  PresignRequest result;
  result.type = *type;
  result.operation = *operation;
  result.ext = textOrAbsent(json, "ext");
  result.fileId = textOrAbsent(json, "fileId");
  result.recordingId = textOrAbsent(json, "recordingId");
  result.contentType = textOrAbsent(json, "contentType");
  result.title = textOrAbsent(json, "title");
  result.partSizeBytes = optionalNumber(json, "partSizeBytes");
  result.totalBytes = optionalNumber(json, "totalBytes");
  result.uploadId = textOrAbsent(json, "uploadId");
  result.key = textOrAbsent(json, "key");
  result.partNumber = optionalNumber(json, "partNumber");
  for (const Json& value : listIn(json, "partNumbers")) {
    if (!value.is_number()) throw JsonError("a part number is no number");
    result.partNumbers.append(wholeNumber(value.get<double>()));
  }
  for (const Json& part : listIn(json, "parts"))
    result.parts.append({number(part, "partNumber"), requiredString(part, "eTag")});
  return result;
}

Json PresignUploadResponse::toJson() const {
  Json form = Json::object();
  for (const auto& [name, value] : fields) form[name.toStdString()] = value;
  Json json = {{"upload", {{"url", url}, {"fields", form}}}, {"key", key}, {"fileId", fileId}};
  put(json, "recordingId", recordingId);
  json["maxBytes"] = maxBytes;
  json["expiresIn"] = expiresIn;
  return json;
}

PresignUploadResponse PresignUploadResponse::fromJson(const Json& json) {
  const Json& upload = requiredObject(json, "upload");
  PresignUploadResponse result;
  result.url = requiredString(upload, "url");
  for (const auto& [name, value] : requiredObject(upload, "fields").items()) {
    if (!value.is_string()) throw JsonError("a form field is no text");
    result.fields.append({QString::fromStdString(name), value.get<QString>()});
  }
  result.key = requiredString(json, "key");
  result.recordingId = textOrAbsent(json, "recordingId");
  const auto fileId = textOrAbsent(json, "fileId");
  result.fileId = fileId ? *fileId : requiredString(json, "recordingId");
  result.maxBytes = number(json, "maxBytes");
  result.expiresIn = number(json, "expiresIn");
  textOrAbsent(json, "audioKey");
  textOrAbsent(json, "audioExt");
  return result;
}

Json PresignDownloadResponse::toJson() const {
  return {{"download", download}, {"key", key}, {"fileId", fileId}, {"expiresIn", expiresIn}};
}

PresignDownloadResponse PresignDownloadResponse::fromJson(const Json& json) {
  textOrAbsent(json, "recordingId");
  return {requiredString(json, "download"), requiredString(json, "key"), requiredString(json, "fileId"),
          number(json, "expiresIn")};
}

Json MultipartInitResponse::toJson() const {
  Json json = {{"uploadId", uploadId}, {"recordingId", recordingId}, {"key", key}};
  put(json, "partSizeBytes", partSizeBytes);
  return json;
}

MultipartInitResponse MultipartInitResponse::fromJson(const Json& json) {
  textOrAbsent(json, "checksumAlgorithm");
  const bool sized = isGiven(json, "partSizeBytes");
  return {requiredString(json, "uploadId"), requiredString(json, "recordingId"), requiredString(json, "key"),
          sized ? std::optional(number(json, "partSizeBytes")) : std::nullopt};
}

Json UploadSessionInfo::toJson() const {
  Json json = Json::object();
  put(json, "uploadId", uploadId);
  put(json, "s3Key", s3Key);
  if (status != UploadSessionStatus::unknown) json["status"] = kStatuses[size_t(status)];
  json["totalParts"] = totalParts;
  json["partsCompleted"] = partsCompleted;
  json["progress"] = progress;
  put(json, "partSizeBytes", partSizeBytes);
  return json;
}

UploadSessionInfo UploadSessionInfo::fromJson(const Json& json) {
  return {textOrAbsent(json, "uploadId"),
          textOrAbsent(json, "s3Key"),
          fromName<UploadSessionStatus>(kStatuses, optionalString(json, "status").value_or(""))
              .value_or(UploadSessionStatus::unknown),
          optionalNumber(json, "totalParts").value_or(0),
          optionalNumber(json, "partsCompleted").value_or(0),
          optionalDouble(json, "progress").value_or(0),
          optionalNumber(json, "partSizeBytes")};
}

Json JobStatusResponse::toJson() const {
  Json json = {{"jobId", jobId}};
  if (upload) json["upload"] = upload->toJson();
  if (createdAt) json["createdAt"] = createdAt->toUTC().toString(Qt::ISODateWithMs);
  return json;
}

JobStatusResponse JobStatusResponse::fromJson(const Json& json) {
  JobStatusResponse result{requiredString(json, "jobId"), std::nullopt, std::nullopt};
  textOrAbsent(json, "status");
  textOrAbsent(json, "executionArn");
  if (const Json* upload = optionalObject(json, "upload"))
    result.upload = UploadSessionInfo::fromJson(*upload);
  result.createdAt = parseNaiveUtcTimestamp(textOrAbsent(json, "createdAt"));
  return result;
}

std::optional<QDateTime> parseNaiveUtcTimestamp(const std::optional<QString>& text) {
  return text ? TimeFormatUtils::parseStored(*text) : std::nullopt;
}
