#pragma once

#include <QStringList>

#include "bridge/records/waveform_export_records.h"
#include "core/values/json.h"
#include "ui_kit/data/export_platforms.h"

/// How the export dialog shall open. What is absent is the preset's.
struct ExportRequest {
  int nonce = 0;  ///< Grows from request to request: asking twice opens the dialog twice.
  QString preset = {};
  std::optional<QString> format = {};  ///< With its dot.
  std::optional<QString> sampleRate = {};
  std::optional<QString> bitrate = {};
  std::optional<QString> loudness = {};
  std::optional<ExportRange> clipRange = {};

  bool operator==(const ExportRequest&) const = default;

  /// What the dialog will show, for the answer to whoever asked.
  Json resolvedSettings() const;
  std::optional<LoudnessTarget> loudnessTarget() const;
};

/// Settings as somebody named them. Texts may differ from the offered ones in case and outer blanks.
struct ExportWish {
  std::optional<QString> preset = {};
  std::optional<QString> audioFormat = {};
  std::optional<qint64> sampleRateHz = {};
  std::optional<qint64> bitrateKbps = {};
  std::optional<QString> loudness = {};
  std::optional<ExportRange> clipRange = {};
};

/// The request for a wish, or why there is none and what is offered instead.
struct ExportRequestResolution {
  std::optional<ExportRequest> request = {};
  QString error = {};
  QStringList offered = {};

  static ExportRequestResolution from(const ExportWish& wish);
};
