#include "app/models/recording.h"

#include <stdexcept>

#include "core/sqlite/row.h"

namespace {
enum ColumnOf {
  Id,
  Title,
  OwnerId,
  FolderId,
  Status,
  ProcessingError,
  UploadProgress,
  Summary,
  TranscriptText,
  TranscriptFileId,
  OrvoprojFileId,
  WorkingStateFileId,
  NamedStatesFileId,
  ArrangementStateFileId,
  DetectorStateFileId,
  AiMetadata,
  Duration,
  DeletedAt,
  CreatedAt,
  LastModified,
  LanguageCode,
  OtherLanguageCodes,
};
constexpr const char* kColumns[] = {"id",
                                    "title",
                                    "owner_id",
                                    "folder_id",
                                    "status",
                                    "processing_error",
                                    "upload_progress",
                                    "summary",
                                    "transcript_text",
                                    "transcript_file_id",
                                    "orvoproj_file_id",
                                    "working_state_file_id",
                                    "named_states_file_id",
                                    "arrangement_state_file_id",
                                    "detector_state_file_id",
                                    "ai_metadata",
                                    "duration",
                                    "deleted_at",
                                    "created_at",
                                    "last_modified",
                                    "language_code",
                                    "other_language_codes"};

std::optional<int> statusCode(const std::optional<QString>& text) {
  bool isNumber = false;
  const int code = text ? text->toInt(&isNumber) : 0;
  return isNumber ? std::optional(code) : std::nullopt;
}
}  // namespace

Recording RecordingReader::operator()(const Row& row) {
  if (columns_.empty())
    for (const char* name : kColumns) columns_.push_back(row.findColumn(name));
  const auto text = [&](ColumnOf column) -> std::optional<QString> {
    return columns_[column] < 0 ? std::nullopt : row.optionalText(columns_[column]);
  };

  const auto id = text(Id);
  const auto owner = text(OwnerId);
  if (!id || !owner) throw std::invalid_argument("A recording without id or owner");
  Recording recording;
  recording.id = *id;
  recording.ownerId = *owner;
  if (auto title = text(Title)) recording.title = *title;
  recording.folderId = text(FolderId);
  recording.status = recordingStatusFromCode(statusCode(text(Status)));
  recording.processingError = text(ProcessingError);
  if (columns_[UploadProgress] >= 0) recording.uploadProgress = row.integer(columns_[UploadProgress]);
  recording.summary = text(Summary);
  recording.transcriptText = text(TranscriptText);
  recording.transcriptFileId = text(TranscriptFileId);
  recording.orvoprojFileId = text(OrvoprojFileId);
  recording.workingStateFileId = text(WorkingStateFileId);
  recording.namedStatesFileId = text(NamedStatesFileId);
  recording.arrangementStateFileId = text(ArrangementStateFileId);
  recording.detectorStateFileId = text(DetectorStateFileId);
  recording.aiMetadata = text(AiMetadata);
  recording.detectedLanguages =
      columns_[LanguageCode] >= 0
          ? DetectedLanguages::fromColumns(text(LanguageCode), text(OtherLanguageCodes).value_or(QString()))
          : DetectedLanguages::fromAiMetadata(recording.aiMetadata.value_or(QString()));
  if (columns_[Duration] >= 0) recording.duration = row.optionalReal(columns_[Duration]);
  recording.deletedAt = text(DeletedAt);
  recording.createdAt = text(CreatedAt).value_or(QString());
  recording.lastModified = text(LastModified).value_or(QString());
  return recording;
}
