#pragma once

#include "ui_kit/views/editor/transcript/scrolling/scroll_ownership.h"
#include "ui_kit/views/selectable/transcript_flow.h"

/// The annotations of the transcript's units, and the one that is reviewed: it is brought into sight, and its
/// popover stays beside it.
class AnnotationReview : public QObject {
  Q_OBJECT

 public:
  AnnotationReview(TranscriptFlow& flow, ScrolledView& view, ScrollOwnership& scroll);

  /// Those of removed things only show in the view of changes.
  void setAnnotations(std::vector<TranscriptUnitAnnotation> annotations, bool showsChanges);
  /// The annotations of one unit, in their order.
  std::vector<TranscriptUnitAnnotation> annotationsOf(UnitId unit) const;
  /// How much room each unit's markers need. A pause that another unit's annotation covers needs none.
  QHash<UnitId, float> markerWidths() const;

  /// What the application wants reviewed. Nothing ends the review.
  void setTarget(const std::optional<TranscriptAnnotationTarget>& target);
  /// The user wants to review it.
  void activate(const AnnotationId& id);
  /// `tellHost`: the application ends its review too.
  void dismiss(bool tellHost);

  const std::optional<TranscriptUnitAnnotation>& reviewed() const { return reviewed_; }
  /// The marker of the reviewed annotation in the column of text. Nothing while it is out of sight or on its
  /// way.
  std::optional<QRectF> place() const;

 Q_SIGNALS:
  /// There are other annotations, or another one is reviewed.
  void changed();
  void activated(const TranscriptAnnotationTarget& target);
  void dismissed();
  /// Whatever else is open beside the text closes.
  void reviewBegins();

 private:
  const TranscriptUnitAnnotation* find(const AnnotationId& id) const;
  void review(const TranscriptAnnotationTarget& target);
  void endReveal();

  TranscriptFlow& flow_;
  ScrolledView& view_;
  ScrollOwnership& scroll_;
  std::vector<TranscriptUnitAnnotation> annotations_;
  std::optional<TranscriptUnitAnnotation> reviewed_;
  int revision_ = 0;
  bool isRevealing_ = false;
};
