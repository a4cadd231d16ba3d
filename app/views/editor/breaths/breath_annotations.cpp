/*
 * Turns the state of a breath tool into annotations in a transcript viewer, and an activated
 * annotation back into a selected breath. The tool and the viewer may be set in either order, as
 * follow() does nothing until both are there. After that, the annotations and the reviewed target
 * are handed on only when they differ from what was handed on last.
 */
#include "app/views/editor/breaths/breath_annotations.h"

#include "app/state/sound_tools/repair/shown_breath.h"

namespace {

// The prefix keeps the id of a removed breath apart from that of one still present with the same
// event.
AnnotationId idOf(const BreathOccurrence& breath, const QString& prefix = {}) {
  return {qint64(breath.stateIndex), UnitId{breath.unitId}, prefix + breath.eventId};
}

std::vector<TranscriptUnitAnnotation> annotationsOf(const BreathState& state) {
  std::vector<TranscriptUnitAnnotation> annotations;
  for (const BreathOccurrence& breath : state.visibleBreaths()) {
    QList<UnitId> covered;
    for (const quint64 unit : breath.annotationUnitIds) covered << UnitId{unit};
    // The length has one decimal: 1240 ms reads "1.2 s breath".
    annotations.push_back(
        {.id = idOf(breath),
         .label = QStringLiteral("%1 s breath").arg(double(breath.durationMs) / 1000, 0, 'f', 1),
         .coveredUnitIds = covered,
         .width = ShownBreath(breath).width()});
  }
  for (const BreathOccurrence& breath : state.removedBreaths) {
    annotations.push_back({.id = idOf(breath, BreathTool::removedKey),
                           .label = QStringLiteral("Removed breath"),
                           .isRemoved = true,
                           .width = ShownBreath(breath).width()});
  }
  return annotations;
}

}  // namespace

void BreathAnnotations::setTool(BreathTool* tool) {
  if (tool == tool_) return;
  // Otherwise the former tool would go on calling follow().
  if (tool_) tool_->disconnect(this);
  tool_ = tool;
  if (tool) connect(tool, &BreathTool::changed, this, &BreathAnnotations::follow);
  isMarked_ = false;
  follow();
  Q_EMIT inputsChanged();
}

void BreathAnnotations::setViewer(EditorTranscriptViewerArea* viewer) {
  if (viewer == viewer_) return;
  if (viewer_) viewer_->disconnect(this);
  viewer_ = viewer;
  if (viewer) {
    connect(viewer, &EditorTranscriptViewerArea::annotationActivated, this, &BreathAnnotations::select);
    connect(viewer, &EditorTranscriptViewerArea::annotationReviewDismissed, this,
            [this] { tool_->editing()->breaths().dismissBreathReview(); });
  }
  // The new viewer has been given nothing yet, so the list must go out even if the breaths are the
  // same.
  isMarked_ = false;
  follow();
  Q_EMIT inputsChanged();
}

void BreathAnnotations::follow() {
  if (!tool_ || !viewer_) return;
  const BreathState& state = tool_->breaths();
  // The flag is needed for the first time: without breaths, the lists equal the empty copies, and
  // the viewer would never be told.
  if (!isMarked_ || marked_ != state.breaths || removed_ != state.removedBreaths) {
    isMarked_ = true;
    marked_ = state.breaths;
    removed_ = state.removedBreaths;
    viewer_->setAnnotations(annotationsOf(state));
  }
  // Stays empty while no review is open, which takes the former target away from the viewer.
  std::optional<TranscriptAnnotationTarget> target;
  if (state.breathReviewOpen && state.selectedBreath)
    target = {idOf(*state.selectedBreath), state.breathSelectionRevision, state.breathSelectionReveal};
  // Said once: the review of a removed breath is none of the state's.
  if (target != std::exchange(target_, target)) viewer_->setAnnotationTarget(target);
}

void BreathAnnotations::select(const TranscriptAnnotationTarget& target) {
  // Ids are compared without a prefix, so a removed breath matches none and is ignored.
  for (const BreathOccurrence& breath : tool_->breaths().breaths) {
    if (idOf(breath) == target.id) return tool_->editing()->breaths().selectBreath(breath, false);
  }
}
