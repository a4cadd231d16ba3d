#pragma once

#include <functional>
#include <optional>

#include "app/services/editor/imports/imported_audio_file.h"
#include "app/services/editor/open_editor.h"

/// Hears of an import while it runs.
struct ImportListener {
  /// The user has chosen a file that can be imported. Its name has neither folder nor extension.
  std::function<void(QString name)> accepted;
  /// From 0 to 1; nothing while it isn't known.
  std::function<void(ImportStage stage, std::optional<double> fraction)> progressed;
};

/// Brings a sound that the user chooses into the open project. A file that can't be used is refused with a
/// notice.
class EditorImportService {
 public:
  /// As a unit that waits for its place.
  static Task<std::optional<ImportedAudioFile>> pickAndPrepareAudioFile(OpenEditor editor,
                                                                        ImportListener listener);
};
