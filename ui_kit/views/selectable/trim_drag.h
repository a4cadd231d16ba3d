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

  /// A deletion has handles while the pointer is on its words, or on a handle, if its ends can be moved.
  /// Beside them a handle stands only where no other word does: whoever begins at that one means it. True on
  /// a handle.
  bool pointAt(QPointF point);
  void hover(std::optional<GroupId> group);
  std::optional<GroupId> group() const { return trim_ ? std::optional(trim_->groupId) : std::nullopt; }
  /// Where a handle stands: as high as its line, without width. Nothing while there is none.
  std::optional<QRectF> handle(Edge edge) const { return trim_ ? endOf(span_, edge) : std::nullopt; }
  std::optional<Edge> handleAt(QPointF point) const { return trim_ ? edgeAt(span_, point) : std::nullopt; }

  bool isDragging() const { return edge_.has_value(); }
  void begin(Edge edge);
  void move(QPointF point);
  void end();
  /// Also when other words arrive meanwhile: the true state is shown.
  void cancel();

 Q_SIGNALS:
  void changed();

 private:
  void show(std::optional<TranscriptDeletionTrim> trim);
  std::optional<TranscriptDeletionTrim> trimAt(QPointF point) const;
  std::optional<QRectF> endOf(UnitRange struck, Edge edge) const;
  std::optional<Edge> edgeAt(UnitRange struck, QPointF point) const;
  quint32 targetAt(QPointF point) const;

  TranscriptFlow& flow_;
  TextActions* actions_ = nullptr;
  std::optional<TranscriptDeletionTrim> trim_;
  std::optional<Edge> edge_;
  UnitRange span_;
};
