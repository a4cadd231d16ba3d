#pragma once

#include <QHash>
#include <QList>

#include "app/services/editor/imports/imported_audio_file.h"
#include "bridge/records/speech_records.h"

/// The takes of synthesised speech of one pending group.
struct PreviewState {
  quint64 groupId = 0;
  int count = 0;
  int selected = 0;                              ///< Counted from 0.
  QList<std::optional<int>> replacedWordCounts;  ///< One for each take.
  std::optional<QString> correctionText;

  PreviewState() = default;
  explicit PreviewState(const TtsPreviewStateDto& takes);
  bool operator==(const PreviewState&) const = default;
};

/// Corrections, what was copied, and sound that is added from files.
struct TextState {
  /// For the user, until dismissed.
  std::optional<QString> correctionFailure;
  /// By pending group.
  QHash<quint64, PreviewState> previews;

  QList<quint64> copiedUnitIds;
  QString copiedTextPreview;
  QString lastCopyId;

  /// A file is being imported. Its progress is `EditSession::importProgress()`.
  bool isImporting = false;
  /// Waits to be placed in the transcript.
  std::optional<ImportedAudioFile> pendingImport;
  bool operator==(const TextState&) const = default;
};
