#pragma once

#include <QtQml/qqmlregistration.h>

#include "core/waiting/clock.h"
#include "ui_kit/views/editor/transcript/imports/import_drop.h"
#include "ui_kit/views/editor/transcript/transcript_content.h"
#include "ui_kit/views/scrolling/edge_hand.h"
#include "ui_kit/views/selectable/transcript_surface.h"

/// Imported sound that is dragged over the transcript: an import that waits for its place, or one that has it
/// already. Whoever is dragged tells where the pointer is, in the window.
class ImportDrag : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the transcript")
  /// The mark where it would land, in the transcript. Empty for none.
  Q_PROPERTY(QRectF mark READ mark NOTIFY markChanged)
  /// Something is on its way.
  Q_PROPERTY(bool active READ isActive NOTIFY activeChanged)

 public:
  ImportDrag(TranscriptViewerDelegate& delegate, TranscriptSurface& surface,
             std::shared_ptr<TranscriptContent> content, Clock& clock);

  /// `segment`: the imported segment that is moved; -1 for the import that waits.
  Q_INVOKABLE void start(int segment = -1);
  /// First where it was pressed.
  Q_INVOKABLE void move(const QPointF& place);
  /// Only a drop on the text counts, or above its beginning.
  Q_INVOKABLE void drop();
  Q_INVOKABLE void cancel();

  /// Puts the import that waits into the middle of what is in sight.
  void placeWaiting();

  QRectF mark() const;
  bool isActive() const { return bool(scrolling_); }

 Q_SIGNALS:
  void activeChanged();
  void markChanged();

 private:
  void update();
  void scrollAtEdge();

  TranscriptViewerDelegate& delegate_;
  TranscriptSurface& surface_;
  std::shared_ptr<TranscriptContent> content_;
  Clock& clock_;
  ImportDrop drop_;
  std::optional<UnitId> moved_;
  std::optional<QPointF> pointer_;  // In the transcript.
  std::optional<DropPlacement> placement_;
  EdgeHand edge_;
  Clock::Timer scrolling_;
};
