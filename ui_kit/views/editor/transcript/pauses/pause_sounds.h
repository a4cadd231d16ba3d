#pragma once

#include "core/state/cubit.h"
#include "ui_kit/views/editor/model/transcript_viewer_delegate.h"
#include "ui_kit/views/selectable/transcript_surface.h"

/// Finds out which pauses aren't silent before their names are told: somebody speaks there, and the words
/// weren't understood.
class PauseSounds : public CubitBase {
 public:
  PauseSounds(TranscriptViewerDelegate& delegate, TranscriptSurface& surface)
      : delegate_(delegate), surface_(surface) {}

  /// Screen readers tell those in sight.
  void lookForReaders();
  /// These words of the transcript are pauses whose names are wanted.
  void look(const std::vector<int>& words);

 private:
  Task<> listenTo(QList<UnitId> pauses);

  TranscriptViewerDelegate& delegate_;
  TranscriptSurface& surface_;
  QSet<UnitId> known_;
};
