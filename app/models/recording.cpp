/*
 * Turns the rows of a query into recordings while doing little work per row, since lists can be
 * long. The first row settles where each column is, and later rows reuse those positions, so a
 * reader must not move on to a query with other columns. Owner, folder and languages are kept from
 * the previous row and made anew only when their raw bytes change. A column that the query didn't
 * select leaves its field absent or at its default.
 */
#include "app/models/recording.h"

#include <QVarLengthArray>
#include <charconv>
#include <stdexcept>

#include "core/sqlite/row.h"

namespace {
// Indexes kColumns and columns_, so a new column goes to the same place here and in the list of
// names.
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

// Accepts a whole number and nothing else: "401" gives 401, while "401x", "4.0", empty text and a
// number too large for int give nothing.
std::optional<int> statusCode(QByteArrayView text) {
  int code = 0;
  const auto [end, failure] = std::from_chars(text.begin(), text.end(), code);
  return failure == std::errc() && end == text.end() ? std::optional(code) : std::nullopt;
}
}  // namespace

Recording RecordingReader::operator()(const Row& row) {
  if (columns_.empty())
    for (const char* name : kColumns) columns_.push_back(row.findColumn(name));
  const auto text = [&](ColumnOf column) -> std::optional<QString> {
    return columns_[column] < 0 ? std::nullopt : row.optionalText(columns_[column]);
  };

  const auto bytes = [&](ColumnOf column) {
    return columns_[column] < 0 ? QByteArrayView() : row.rawText(columns_[column]);
  };
  // Makes the value only when the bytes differ from those of the row before, so a hundred rows of
  // one owner decode the owner once. The isNull() test is for the start, when empty bytes would
  // equal the unused cache and make() would be skipped. The bytes are copied because the view may
  // point into a buffer that is gone by the next row.
  const auto repeated = [](auto& last, QByteArrayView from, auto make) {
    if (last.from != from || last.from.isNull()) last = {from.toByteArray(), make()};
    return last.value;
  };

  auto id = text(Id);
  if (!id || columns_[OwnerId] < 0 || row.isNull(columns_[OwnerId]))
    throw std::invalid_argument("A recording without id or owner");
  Recording recording;
  recording.id = std::move(*id);
  recording.ownerId = repeated(owner_, bytes(OwnerId), [&] { return row.text(columns_[OwnerId]); });
  // Without a title the recording keeps "Untitled".
  if (auto title = text(Title)) recording.title = std::move(*title);
  if (columns_[FolderId] >= 0 && !row.isNull(columns_[FolderId]))
    recording.folderId = repeated(folder_, bytes(FolderId), [&] { return row.text(columns_[FolderId]); });
  // Text that is no number ends up as Pending, like an unknown code.
  recording.status = recordingStatusFromCode(statusCode(bytes(Status).trimmed()));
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
  // A query that takes the languages out of the metadata itself spares parsing it here. Without
  // language_code, the metadata is parsed for each row, and absent metadata gives no languages.
  if (columns_[LanguageCode] < 0) {
    recording.detectedLanguages = DetectedLanguages::fromAiMetadata(recording.aiMetadata.value_or(QString()));
  } else {
    const QByteArrayView main = bytes(LanguageCode), others = bytes(OtherLanguageCodes);
    // One key for both columns. The bar keeps their border visible: "a" with "b" gives "a|b" and
    // "ab" with nothing gives "ab|", which would otherwise both be "ab". Up to 64 bytes need no
    // heap allocation.
    QVarLengthArray<char, 64> both(main.begin(), main.end());
    both.append('|');
    both.append(others.data(), others.size());
    recording.detectedLanguages = repeated(languages_, QByteArrayView(both.data(), both.size()), [&] {
      return DetectedLanguages::fromColumns(text(LanguageCode), text(OtherLanguageCodes).value_or(QString()));
    });
  }
  if (columns_[Duration] >= 0) recording.duration = row.optionalReal(columns_[Duration]);
  recording.deletedAt = text(DeletedAt);
  recording.createdAt = text(CreatedAt).value_or(QString());
  recording.lastModified = text(LastModified).value_or(QString());
  return recording;
}
