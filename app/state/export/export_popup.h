#pragma once

#include "app/services/editor/audio_service.h"
#include "app/services/editor/exports/audio_export_service.h"
#include "app/services/editor/exports/cut_list_export_service.h"
#include "app/services/preferences/app_preferences.h"
#include "app/state/editing/transcript_edit_cubit.h"
#include "app/state/holders/account_holders.h"

/// What the export dialog opens with.
struct ExportOpening {
  std::shared_ptr<TranscriptEditCubit> editing;
  AudioService people;                        ///< Whose colours subtitles may bear.
  QString title = {};                         ///< The recording's.
  std::optional<quint64> commitId = {};       ///< The composition. Nothing: the one that is edited.
  std::optional<ExportRange> clipRange = {};  ///< Only this stretch, as sound.
  /// Settings that the assistant asked for.
  std::optional<ExportRequest> request = {};

  /// A whole recording of this account.
  static ExportOpening of(std::shared_ptr<TranscriptEditCubit> editing, const AccountHolders& account,
                          QString title);
};

/// What exports use. Tests give their own.
struct ExportServices {
  Preferences& preferences = appPreferences();
  AudioExportService& audio = AudioExportService::instance();
  CutListExportService& timeline = CutListExportService::instance();
};

/// Where finished work leaves the program: as sound, as a transcript, or as a timeline for a video editor.
///
///   launch(ExportPopup::show(ExportOpening::of(editing, account, recording.title)), "Export");
class ExportPopup {
 public:
  /// Ends when the dialog is closed; an export goes on. While it is open for this recording, it takes over
  /// what is new and doesn't open again.
  static Task<> show(ExportOpening opening, ExportServices services = {});
};
