#pragma once

#include "app/services/editor/exports/export_status.h"
#include "app/services/engine/orvo_editor_service.h"
#include "core/waiting/cancellation.h"

/// How the edit becomes a sound file.
struct AudioExport {
  std::optional<quint64> commitId = {};       ///< The composition. Nothing: the active one.
  std::optional<ExportRange> clipRange = {};  ///< Nothing: all of it.
  QString format = {};                        ///< ".wav" or ".mp3".
  quint32 sampleRate = 48000;
  quint32 bitDepth = 0;                       ///< Of a WAV file.
  quint32 bitRate = 0;                        ///< Of an MP3 file, in kbit/s.
  std::optional<double> loudnessTarget = {};  ///< In LUFS.
};

/// Lets the engine write the edit as it is at this moment. Throws when no project is open.
Task<NormalizedExportSource> exportNormalized(OrvoEditorHandle editor, AudioExport wanted, QString path);

/// Exports the edited recording as one sound file, and tells the user how it goes.
class AudioExportService : public ExportStatus {
 public:
  explicit AudioExportService(OrvoEditorService& projects = OrvoEditorService::instance(),
                              Clock& clock = SystemClock::instance())
      : ExportStatus(clock), projects_(projects) {}
  static AudioExportService& instance();

  /// Never fails: the user is told. A file that was there before stays until the new one is whole.
  Task<> runEngineExport(OrvoEditorHandle editor, AudioExport wanted, QString outputPath);
  static bool isCancelledError(const std::exception& error);

 private:
  Task<> write(OrvoEditorHandle editor, AudioExport wanted, QString outputPath);
  Task<> confirmThenCancel();
  void cancel();
  void finish(std::optional<double> progress = {});
  void fail(const std::exception& error, const QString& format);

  OrvoEditorService& projects_;
  OrvoEditorHandle rendering_;  ///< While the export can be cancelled.
  bool cancelRequested_ = false;
  std::optional<CancellationSource> question_;
};
