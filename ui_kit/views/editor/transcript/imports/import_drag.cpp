/*
 * Carries imported sound over the transcript from the first press to the drop. While the 16 ms
 * timer from start() exists the drag counts as active; move() stores the pointer in the surface's
 * coordinates, and update() turns it into a placement, also whenever the surface emits placed.
 * drop() gives the last placement to the delegate, and cancel(), through which start() and drop()
 * both pass, clears what the drag has stored.
 */
#include "ui_kit/views/editor/transcript/imports/import_drag.h"

#include <algorithm>

#include "core/waiting/finish.h"

using namespace std::chrono_literals;

ImportDrag::ImportDrag(TranscriptViewerDelegate& delegate, TranscriptSurface& surface,
                       std::shared_ptr<TranscriptContent> content, Clock& clock)
    : delegate_(delegate),
      surface_(surface),
      content_(std::move(content)),
      clock_(clock),
      drop_(surface.flow()),
      edge_(clock) {
  connect(&surface, &TranscriptSurface::placed, this, &ImportDrag::update);
}

void ImportDrag::start(int segment) {
  cancel();
  const auto& segments = surface_.transcript().segments();
  // For -1, or a segment without words, moved_ stays empty, and drop() then inserts the staged
  // audio instead of moving an import.
  if (segment >= 0 && segment < int(segments.size()) && !segments[segment].words.isEmpty())
    moved_ = surface_.transcript().word(segments[segment].words.start).unitId;
  surface_.keepSegment(segment);
  scrolling_ = clock_.every(16ms, [this] { scrollAtEdge(); });
  Q_EMIT activeChanged();
}

void ImportDrag::move(const QPointF& place) {
  if (!scrolling_) return;
  const QPointF at = surface_.mapFromScene(place);
  // An empty pointer_ marks the first move after start(), which begins the edge hand; later moves
  // only continue it.
  pointer_ ? edge_.move(at.y()) : edge_.begin(at.y());
  pointer_ = at;
  surface_.use()->carry(pointer_);
  update();
}

void ImportDrag::update() {
  if (!pointer_) return;
  // Only this copy is raised to 0: scrollAtEdge() still needs the pointer's real height to tell
  // that it is outside the view.
  QPointF at = *pointer_;
  // There is next to no room above the first paragraph: all that is above the text counts.
  if (surface_.contentY() <= 0) at.setY(std::max(0.0, at.y()));
  const auto placement = surface_.contains(at) ? drop_.placementAt(surface_.toColumn(at)) : std::nullopt;
  if (placement == placement_) return;
  placement_ = placement;
  Q_EMIT markChanged();
}

void ImportDrag::scrollAtEdge() {
  if (!pointer_) return;
  const double y = pointer_->y();
  const double step =
      edge_.follow(ImportDrop::scrollStep(y, surface_.height()), y <= 0 || y >= surface_.height());
  if (step != 0) surface_.scrollTo(surface_.contentY() + step, TranscriptSurface::ScrolledBy::User);
}

void ImportDrag::drop() {
  // Both are copied first, because cancel() resets them.
  const auto placement = placement_;
  const auto moved = moved_;
  cancel();
  if (!placement) return;
  const qint64 place = content_->newestPlace(placement->stateIndex);
  launch(finish(moved ? delegate_.moveImport(*moved, place) : delegate_.insertStagedAudioAtPosition(place)),
         "placing imported sound");
}

void ImportDrag::cancel() {
  // The timer is taken out before the signal, so isActive() is already false for whoever hears it.
  // Without a running drag nothing is emitted.
  if (std::exchange(scrolling_, {})) Q_EMIT activeChanged();
  surface_.keepSegment(-1);
  moved_.reset();
  pointer_.reset();
  surface_.use()->carry({});
  if (std::exchange(placement_, std::nullopt)) Q_EMIT markChanged();
}

void ImportDrag::placeWaiting() {
  // An empty transcript gives -1, for which stateIndexAfter() returns 0, the very beginning.
  const int middle = surface_.transcript().segments().empty()
                         ? -1
                         : surface_.flow().segmentAt(surface_.columnY(surface_.height() / 2));
  const qint64 place = content_->newestPlace(drop_.stateIndexAfter(middle));
  launch(finish(delegate_.insertStagedAudioAtPosition(place)), "placing imported sound");
}

QRectF ImportDrag::mark() const {
  if (!placement_) return {};
  QRectF mark = surface_.fromColumn(placement_->mark);
  // What lies out of sight is marked at the edge, and never beside the text.
  mark.moveTop(std::clamp(mark.top(), -mark.height() / 2, surface_.height() - mark.height()));
  return mark;
}
