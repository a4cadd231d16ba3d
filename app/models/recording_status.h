#pragma once

#include <QtQml/qqmlregistration.h>

#include <QMetaType>
#include <QString>
#include <optional>

/// How far the back end has come with a recording. The values are the codes that it writes into the row.
namespace RecordingStatuses {
Q_NAMESPACE
QML_NAMED_ELEMENT(RecordingStatus)
enum class Value {
  Pending = 100,
  Uploading = 200,
  UploadFailed = 201,
  Transcoding = 300,
  TranscodingComplete = 301,
  TranscodingFailed = 302,
  Transcribing = 400,
  TranscribingComplete = 401,
  TranscribingFailed = 402,
  Packaging = 500,
  Ready = 600,
  Error = 900,
};
Q_ENUM_NS(Value)
}  // namespace RecordingStatuses
using RecordingStatus = RecordingStatuses::Value;

/// An absent or unknown code gives Pending.
RecordingStatus recordingStatusFromCode(std::optional<int> code);
inline int codeOf(RecordingStatus status) { return int(status); }
QString labelOf(RecordingStatus status);
/// 0 upload, 1 audio processing, 2 transcription, 3 finished.
int importStepOf(RecordingStatus status);
bool isProcessing(RecordingStatus status);
