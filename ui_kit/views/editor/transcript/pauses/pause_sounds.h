#pragma once

#include "core/state/cubit.h"
#include "ui_kit/views/editor/model/transcript_viewer_delegate.h"
#include "ui_kit/views/selectable/transcript_surface.h"

/// Finds out which pauses in sight aren't silent: somebody speaks there, and the words weren't understood.
class PauseSounds : public CubitBase {
 public:
  PauseSounds(TranscriptViewerDelegate& delegate, TranscriptSurface& surface)
      : delegate_(delegate), surface_(surface) {}

  /// Others may be in sight.
  void look();

 private:
  Task<> listenTo(QList<UnitId> pauses);

  TranscriptViewerDelegate& delegate_;
  TranscriptSurface& surface_;
  QSet<UnitId> known_;
};
