#pragma once

#include "ui_kit/views/selectable/surface/item_pool.h"

class TranscriptSurface;

/// The views that stand in the text, where it is in sight: heads of segments, imported sound, and markers
/// beside units.
class ViewsInText {
 public:
  ItemPool<int> heads, imports;  ///< by their segment
  ItemPool<quint64> markers;     ///< by their unit
  /// Stays when it scrolls away. -1 for none.
  int keptImport = -1;

  void place(TranscriptSurface& surface);
};
