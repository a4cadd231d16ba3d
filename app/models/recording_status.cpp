/*
 * Answers questions about a status from a single table: its label, its import step and whether
 * work is going on. Each function looks its row up by the numeric code, so a new status needs its
 * row here. Without one, it is treated as Pending throughout.
 */
#include "app/models/recording_status.h"

#include <QLatin1String>
#include <algorithm>
#include <iterator>

namespace {
struct Entry {
  RecordingStatus status;
  const char* label;
  int importStep;
  bool processing;
};
// Pending must stay first, because find() falls back to the first row. A failed status keeps the
// step that failed, whereas "Audio processed" already counts as step 2, the one that follows.
constexpr Entry kStatuses[] = {
    {RecordingStatus::Pending, "Pending", 0, false},
    {RecordingStatus::Uploading, "Uploading...", 0, true},
    {RecordingStatus::UploadFailed, "Upload failed", 0, false},
    {RecordingStatus::Transcoding, "Processing audio...", 1, true},
    {RecordingStatus::TranscodingComplete, "Audio processed", 2, true},
    {RecordingStatus::TranscodingFailed, "Processing failed", 1, false},
    {RecordingStatus::Transcribing, "Transcribing...", 2, true},
    {RecordingStatus::TranscribingComplete, "Transcription complete", 3, true},
    {RecordingStatus::TranscribingFailed, "Transcription failed", 2, false},
    {RecordingStatus::Packaging, "Packaging...", 3, true},
    {RecordingStatus::Ready, "Ready", 3, false},
    {RecordingStatus::Error, "Error", 3, false},
};
// The result is never null: 250 matches no row and gives the one for Pending.
const Entry* find(int code) {
  const auto found = std::find_if(std::begin(kStatuses), std::end(kStatuses),
                                  [&](auto& e) { return int(e.status) == code; });
  return found == std::end(kStatuses) ? kStatuses : found;
}
}  // namespace

RecordingStatus recordingStatusFromCode(std::optional<int> code) {
  return code ? find(*code)->status : RecordingStatus::Pending;
}
QString labelOf(RecordingStatus status) { return QLatin1String(find(int(status))->label); }
int importStepOf(RecordingStatus status) { return find(int(status))->importStep; }
bool isProcessing(RecordingStatus status) { return find(int(status))->processing; }
