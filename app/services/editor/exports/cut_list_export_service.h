#pragma once

#include "app/services/editor/exports/export_status.h"
#include "app/services/engine/orvo_editor_service.h"

/// The edit for a video editor: three files with one name, in one folder.
struct CutListExport {
  std::optional<quint64> commitId = {};  ///< The composition. Nothing: the active one.
  QString folder;
  QString baseName;
  QString videoPath;  ///< The original video, to which the timeline refers.
  double frameRate = 0;

  /// Of the sound, the timeline and the guide.
  static QStringList fileNames(const QString& baseName) {
    return {baseName + ".wav", baseName + ".otio", baseName + " - READ ME.txt"};
  }
};

/// Exports the edit as a timeline with its finished sound, and tells the user how it goes.
class CutListExportService : public ExportStatus {
 public:
  explicit CutListExportService(OrvoEditorService& projects = OrvoEditorService::instance(),
                                Clock& clock = SystemClock::instance())
      : ExportStatus(clock), projects_(projects) {}
  static CutListExportService& instance();

  /// Never fails: the user is told. Files that were there before stay until the new ones are whole.
  Task<> runBundleExport(OrvoEditorHandle editor, CutListExport wanted);

 private:
  Task<CutListExportResult> write(OrvoEditorHandle editor, CutListExport wanted);

  OrvoEditorService& projects_;
};
