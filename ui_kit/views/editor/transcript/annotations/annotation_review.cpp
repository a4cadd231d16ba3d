/*
 * Keeps the annotations of a transcript and the one under review, and tells where its marker lies
 * in the view. A review begins with a click through activate() or from the host through
 * setTarget(); both end in review(), which may scroll to the unit. While that scroll runs, place()
 * gives nothing, and endReveal() then either shows the place or gives up the review. New
 * annotations refresh the reviewed one or dismiss it.
 */
#include "ui_kit/views/editor/transcript/annotations/annotation_review.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

constexpr float markerGap = 2;  // Between the markers of one unit.
constexpr float wordGap = 4;    // Between a word and its markers.

/// An edit gives a unit another state index: that is no part of what an annotation is.
bool isSame(const AnnotationId& one, const AnnotationId& other) {
  return one.unitId == other.unitId && one.key == other.key;
}

}  // namespace

AnnotationReview::AnnotationReview(TranscriptFlow& flow, ScrolledView& view, ScrollOwnership& scroll)
    : flow_(flow), view_(view), scroll_(scroll) {
  // Connected first, so the count is already up to date when listeners connected later hear of the
  // change.
  connect(this, &AnnotationReview::changed, this, [this] { changes_++; });
  connect(&scroll, &ScrollOwnership::movingChanged, this, [this] {
    if (isRevealing_ && !scroll_.isMoving()) endReveal();
  });
}

void AnnotationReview::setAnnotations(std::vector<TranscriptUnitAnnotation> annotations, bool showsChanges) {
  if (!showsChanges) std::erase_if(annotations, &TranscriptUnitAnnotation::isRemoved);
  if (annotations == annotations_) return;
  annotations_ = std::move(annotations);
  if (reviewed_) {
    const auto* now = find(reviewed_->id);
    if (now)
      reviewed_ = *now;
    else
      dismiss(false);
  }
  Q_EMIT changed();
}

// An exact match wins. Otherwise the key alone decides, if it isn't empty and just one annotation
// has it; with two candidates nothing is found. The pointer leads into annotations_ and ends with
// the next change of the list.
const TranscriptUnitAnnotation* AnnotationReview::find(const AnnotationId& id) const {
  const TranscriptUnitAnnotation* moved = nullptr;
  int sameKey = 0;
  for (const TranscriptUnitAnnotation& annotation : annotations_) {
    if (isSame(annotation.id, id)) return &annotation;
    if (id.key.isEmpty() || annotation.id.key != id.key) continue;
    moved = &annotation;
    sameKey++;
  }
  return sameKey == 1 ? moved : nullptr;  // The same thing on another unit.
}

std::vector<TranscriptUnitAnnotation> AnnotationReview::annotationsOf(UnitId unit) const {
  std::vector<TranscriptUnitAnnotation> there;
  std::ranges::copy_if(annotations_, std::back_inserter(there),
                       [&](const auto& annotation) { return annotation.id.unitId == unit; });
  return there;
}

QHash<UnitId, float> AnnotationReview::markerWidths() const {
  QHash<UnitId, float> widths;
  // Covered units get an entry of 0 even without a marker. This pass has to come first, as it
  // would wipe out widths already summed. Two markers of 10 and 12 make 4 + 10 + 2 + 12 = 28.
  for (const TranscriptUnitAnnotation& annotation : annotations_)
    for (const UnitId unit : annotation.coveredUnitIds) widths.insert(unit, 0);
  for (const TranscriptUnitAnnotation& annotation : annotations_) {
    float& width = widths[annotation.id.unitId];
    width += (width > 0 ? markerGap : wordGap) + annotation.width;
  }
  return widths;
}

void AnnotationReview::setTarget(const std::optional<TranscriptAnnotationTarget>& target) {
  const auto* annotation = target ? find(target->id) : nullptr;
  if (!annotation) return dismiss(false);
  // The same target again changes nothing; a new revision starts the review anew.
  if (reviewed_ && isSame(reviewed_->id, annotation->id) && revision_ == target->revision) return;
  review({annotation->id, target->revision, target->reveal});
}

AnnotationMarker AnnotationReview::markerOf(const TranscriptUnitAnnotation& annotation) const {
  return {.unitId = annotation.id.unitId.text(),
          .key = annotation.id.key,
          .label = annotation.label,
          .width = annotation.width,
          .isRemoved = annotation.isRemoved,
          .isReviewed = reviewed_ && isSame(reviewed_->id, annotation.id)};
}

QList<AnnotationMarker> AnnotationReview::markers(const QString& unitId) const {
  QList<AnnotationMarker> markers;
  if (const auto unit = UnitId::fromText(unitId))
    for (const TranscriptUnitAnnotation& annotation : annotationsOf(*unit)) markers << markerOf(annotation);
  return markers;
}

void AnnotationReview::activate(const QString& unitId, const QString& key) {
  const auto* annotation = find({.unitId = UnitId::fromText(unitId).value_or(UnitId()), .key = key});
  if (!annotation) return;
  const TranscriptAnnotationTarget target{annotation->id};
  Q_EMIT activated(target);
  review(target);
}

void AnnotationReview::review(const TranscriptAnnotationTarget& target) {
  dismiss(false);
  const auto* annotation = find(target.id);
  if (!annotation) return;
  Q_EMIT reviewBegins();
  reviewed_ = *annotation;
  revision_ = target.revision;
  if (target.reveal) {
    // Done before the jump, because endReveal() takes a user who owns the scroll to have scrolled
    // away on the way.
    scroll_.endUserScroll();
    const bool starts = scroll_.jump(
        [this, unit = annotation->id.unitId]() -> std::optional<double> {
          const auto word = flow_.transcript().wordOfUnit(unit);
          return word ? std::optional(flow_.lineTop(*word) - view_.height() / 2) : std::nullopt;
        },
        350ms);
    // Without a movement no end of it would be reported, and place() would stay empty.
    isRevealing_ = starts && scroll_.isMoving();
  }
  Q_EMIT changed();
}

void AnnotationReview::dismiss(bool tellHost) {
  if (!reviewed_) return;
  reviewed_.reset();
  // The flag falls before the cancelling, so that a stop reported from there doesn't run
  // endReveal().
  if (std::exchange(isRevealing_, false)) scroll_.cancel();
  Q_EMIT changed();
  if (tellHost) Q_EMIT dismissed();
}

/// It is in sight now, unless the user has scrolled somewhere else on the way.
void AnnotationReview::endReveal() {
  isRevealing_ = false;
  if (scroll_.owner() == ScrollOwner::User) return dismiss(true);
  Q_EMIT changed();
}

std::optional<QRectF> AnnotationReview::place() const {
  if (!reviewed_ || isRevealing_) return std::nullopt;
  const auto word = flow_.transcript().wordOfUnit(reviewed_->id.unitId);
  if (!word) return std::nullopt;
  QRectF room = flow_.spanRect(*word, InlineSpan::Marker);
  if (room.isEmpty() || room.bottom() <= view_.top() || room.top() >= view_.top() + view_.height())
    return std::nullopt;
  for (const TranscriptUnitAnnotation& annotation : annotationsOf(reviewed_->id.unitId)) {
    room.setLeft(room.left() + wordGap);
    if (isSame(annotation.id, reviewed_->id))
      return QRectF(room.topLeft(), QSizeF(annotation.width, room.height()));
    // The next round adds wordGap again, so it is taken off here. From a left edge of 100, a
    // marker of 10 begins at 104 and the next at 116, in step with markerWidths().
    room.setLeft(room.left() + annotation.width + markerGap - wordGap);
  }
  return std::nullopt;
}
