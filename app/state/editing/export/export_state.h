#pragma once

#include <QString>
#include <optional>

/// A stretch of the edit, in milliseconds.
struct ClipRange {
  qint64 startMs = 0;
  qint64 endMs = 0;
  bool operator==(const ClipRange&) const = default;
};

/// The export dialog is asked to open with these settings. What is absent is the preset's own.
struct ExportRequest {
  int nonce = 0;  ///< Another one: open it again.
  std::optional<QString> preset;
  std::optional<QString> format;                         ///< With its dot.
  std::optional<QString> sampleRate, bitrate, loudness;  ///< As the dialog labels them.
  std::optional<ClipRange> clipRange;
  bool operator==(const ExportRequest&) const = default;
};

struct ExportState {
  std::optional<ExportRequest> exportRequest;
  bool operator==(const ExportState&) const = default;
};
