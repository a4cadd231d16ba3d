#pragma once

#include <exception>
#include <optional>

#include "app/attachments/normalization/recording_attachment_sync_snapshot.h"
#include "app/l10n/app_localizations.h"
#include "bridge/records/separation_records.h"

/// How far the recording's files are.
enum class RecordingSyncStatus {
  Idle,           ///< Nothing is known yet.
  NotDownloaded,  ///< They aren't wanted on this computer.
  Downloading,    ///< They still arrive or are made ready.
  Synced,
  Error,
};

enum class ProjectInitErrorKind {
  SchemaMismatch,  ///< An older program made them.
  FilesMissing,    ///< Some of them aren't here yet.
  Damaged,         ///< Some can't be read, and are fetched again.
  Lost,            ///< They can't be read, and nobody has whole ones.
  Unknown,
  Cancelled,  ///< Given up; views show nothing.
};

/// Why a recording couldn't be opened.
struct ProjectInitError {
  ProjectInitErrorKind kind = ProjectInitErrorKind::Unknown;

  static ProjectInitError fromException(const std::exception& failure);
  bool operator==(const ProjectInitError&) const = default;
};

/// The recording on its way into the editor. How many bytes have come is `FileSync::downloads()`.
struct ProjectState {
  bool isLoading = false;
  bool waitsForExport = false;  ///< Before that another recording is exported.
  /// The analysis that follows a load runs: no edit is accepted.
  bool isAnalyzingAudio = false;
  std::optional<ProjectInitError> projectInitError;

  RecordingSyncStatus syncStatus = RecordingSyncStatus::Idle;
  RecordingAttachmentSyncSnapshot files;
  // Nothing finds either out by itself so far.
  bool isCorruptRecording = false;      ///< Its files are unusable.
  bool normalizationCancelled = false;  ///< Its sound isn't made ready because the user stopped that.

  void endLoading() { isLoading = waitsForExport = false; }
  /// What the page says while there is nothing else on it. Empty: it opens at once.
  QString loadingHint() const { return waitsForExport ? AppLocalizations::openingAfterExport() : QString(); }
  bool operator==(const ProjectState&) const = default;
};
