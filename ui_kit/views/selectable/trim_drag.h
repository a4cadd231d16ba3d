#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <QPointF>
#include <QRectF>
#include <optional>

#include "ui_kit/views/editor/model/text_actions.h"
#include "ui_kit/views/selectable/transcript_flow.h"

/// The two handles of a pending deletion, and dragging one of them from word to word. Points count in the
/// text column.
class TrimDrag : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the transcript")
  Q_PROPERTY(bool dragging READ isDragging NOTIFY changed)

 public:
  enum class Edge { Start, End };

  explicit TrimDrag(TranscriptFlow& flow) : flow_(flow) {}

  void setActions(TextActions* actions) { actions_ = actions; }

  /// The deletion under the pointer has handles, if its ends can be moved.
  void hover(std::optional<GroupId> group);
  /// The pending deletion at a point.
  std::optional<GroupId> deletionAt(QPointF point) const;
  /// Brings the handle that stands at a point beside the struck words. False when there is none.
  bool reach(QPointF point);
  std::optional<GroupId> group() const { return trim_ ? std::optional(trim_->groupId) : std::nullopt; }
  /// Where a handle stands: as high as its line, without width. Nothing while there is none.
  std::optional<QRectF> handle(Edge edge) const;
  std::optional<Edge> handleAt(QPointF point) const;

  bool isDragging() const { return edge_.has_value(); }
  void begin(Edge edge);
  void move(QPointF point);
  void end();
  /// Also when other words arrive meanwhile: the true state is shown.
  void cancel();

 Q_SIGNALS:
  void changed();

 private:
  quint32 targetAt(QPointF point) const;

  TranscriptFlow& flow_;
  TextActions* actions_ = nullptr;
  std::optional<TranscriptDeletionTrim> trim_;
  std::optional<Edge> edge_;
  UnitRange span_;
};
