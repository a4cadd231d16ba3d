#pragma once

#include <QtQml/qqmlregistration.h>

#include "ui_kit/views/editor/transcript/scrolling/scroll_ownership.h"
#include "ui_kit/views/selectable/transcript_flow.h"

/// An annotation as its marker and its popover get it.
struct AnnotationMarker {
  Q_GADGET
  QML_VALUE_TYPE(annotationMarker)
  Q_PROPERTY(QString unitId MEMBER unitId)
  Q_PROPERTY(QString key MEMBER key)
  Q_PROPERTY(QString label MEMBER label)
  Q_PROPERTY(double width MEMBER width)
  Q_PROPERTY(bool isRemoved MEMBER isRemoved)
  /// It is the one that is reviewed.
  Q_PROPERTY(bool isReviewed MEMBER isReviewed)

 public:
  QString unitId, key, label;
  double width = 0;
  bool isRemoved = false, isReviewed = false;

  bool operator==(const AnnotationMarker&) const = default;
};

/// The annotations of the transcript's units, and the one that is reviewed: it is brought into sight, and its
/// popover stays beside it.
class AnnotationReview : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the transcript")
  /// Counts the changes: a view that reads markers() reads this too.
  Q_PROPERTY(int revision READ revision NOTIFY changed)
  Q_PROPERTY(AnnotationMarker reviewed READ reviewedMarker NOTIFY changed)

 public:
  AnnotationReview(TranscriptFlow& flow, ScrolledView& view, ScrollOwnership& scroll);

  /// Those of removed things only show in the view of changes.
  void setAnnotations(std::vector<TranscriptUnitAnnotation> annotations, bool showsChanges);
  /// Those of one unit, in their order.
  Q_INVOKABLE QList<AnnotationMarker> markers(const QString& unitId) const;
  /// How much room each unit's markers need. A pause that another unit's annotation covers needs none.
  QHash<UnitId, float> markerWidths() const;

  /// What the application wants reviewed. Nothing ends the review.
  void setTarget(const std::optional<TranscriptAnnotationTarget>& target);
  /// The user wants to review it.
  Q_INVOKABLE void activate(const QString& unitId, const QString& key);
  /// `tellHost`: the application ends its review too.
  Q_INVOKABLE void dismiss(bool tellHost);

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
  int revision() const { return changes_; }
  AnnotationMarker reviewedMarker() const { return reviewed_ ? markerOf(*reviewed_) : AnnotationMarker(); }
  AnnotationMarker markerOf(const TranscriptUnitAnnotation& annotation) const;
  std::vector<TranscriptUnitAnnotation> annotationsOf(UnitId unit) const;
  const TranscriptUnitAnnotation* find(const AnnotationId& id) const;
  void review(const TranscriptAnnotationTarget& target);
  void endReveal();

  TranscriptFlow& flow_;
  ScrolledView& view_;
  ScrollOwnership& scroll_;
  std::vector<TranscriptUnitAnnotation> annotations_;
  std::optional<TranscriptUnitAnnotation> reviewed_;
  int revision_ = 0;  // Of the target.
  int changes_ = 0;
  bool isRevealing_ = false;
};
