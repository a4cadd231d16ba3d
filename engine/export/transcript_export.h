#pragma once

#include <QMap>
#include <optional>

#include "engine/edit/editor.h"

namespace engine {

/// What a user chooses for a transcript.
struct TranscriptExport {
  enum class Format { Subtitles, Text };

  Format format = Format::Text;
  uint32_t mostWords = 10;               ///< in one subtitle
  QMap<QString, QString> speakerColors;  ///< of subtitles: "#RRGGBB" by a speaker's id or name
  /// On the timeline, in frames; none: everything. Times count from its start.
  std::optional<std::pair<uint64_t, uint64_t>> range;
};

struct ExportedTranscript {
  QString text;
  uint32_t parts = 0;  ///< subtitles or paragraphs
};

/// Writes down what is said in an edit. `speakerNames` are by id; speakers without one are unknown.
ExportedTranscript exportTranscript(const Snapshot& edit, const QMap<QString, QString>& speakerNames,
                                    const TranscriptExport& settings);

}  // namespace engine
