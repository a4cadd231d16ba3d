#include "ui_kit/views/selectable/trim_drag.h"

#include <algorithm>
#include <cmath>

namespace {
constexpr qreal kHandleReach = 8;
constexpr qreal kHandleDistance = 2;
constexpr qreal kSideways = 16;
}  // namespace

void TrimDrag::hover(std::optional<GroupId> group) {
  if (isDragging() || group == this->group()) return;
  const auto trim = group && actions_ ? actions_->deletionTrim(*group) : std::nullopt;
  if (trim == trim_) return;
  trim_ = trim;
  if (trim_) span_ = trim_->words;
  Q_EMIT changed();
}

std::optional<GroupId> TrimDrag::deletionAt(QPointF point) const {
  const auto edited = flow_.editedWordAt(point);
  const TranscriptWord word = edited ? flow_.transcript().word(*edited) : TranscriptWord();
  return word.isPendingDelete ? word.groupId() : std::nullopt;
}

bool TrimDrag::reach(QPointF point) {
  for (const qreal beside : {-1, 1}) {
    if (group()) break;
    hover(deletionAt(point + QPointF(beside * (kHandleReach + kHandleDistance), 0)));
    if (!handleAt(point)) hover({});
  }
  return handleAt(point).has_value();
}

std::optional<QRectF> TrimDrag::handle(Edge edge) const {
  if (!trim_) return {};
  const auto word = flow_.transcript().wordOfState(edge == Edge::Start ? span_.first : span_.last());
  if (!word) return {};
  const QRectF box = edge == Edge::Start ? flow_.wordRect(*word) : flow_.lastRect(*word);
  const qreal x = edge == Edge::Start ? box.left() - kHandleDistance : box.right() + kHandleDistance;
  return QRectF(x, box.top(), 0, box.height());
}

std::optional<TrimDrag::Edge> TrimDrag::handleAt(QPointF point) const {
  for (const Edge edge : {Edge::Start, Edge::End})
    if (const auto place = handle(edge);
        place && place->adjusted(-kHandleReach, 0, kHandleReach, 0).contains(point))
      return edge;
  return {};
}

void TrimDrag::begin(Edge edge) {
  if (!trim_) return;
  edge_ = edge;
  span_ = trim_->words;
  Q_EMIT changed();
}

quint32 TrimDrag::targetAt(QPointF point) const {
  const ShownTranscript& transcript = flow_.transcript();
  const qint64 lowest = trim_->limits.first, highest = trim_->limits.last();
  // An edge never rests on a pause.
  const auto spoken = [&](qint64 state) -> std::optional<int> {
    const auto index = state < lowest || state > highest ? std::nullopt : transcript.wordOfState(state);
    return index && !transcript.word(*index).isSilence ? index : std::nullopt;
  };
  const TranscriptWord pointed = transcript.word(flow_.rendered().wordAt(flow_.characterAt(point)));
  const qint64 wanted = std::clamp(pointed.stateIndex, lowest, highest);
  qint64 nearest = wanted;
  for (qint64 away = 0; away <= highest - lowest; ++away) {
    if (spoken(wanted - away))
      nearest = wanted - away;
    else if (spoken(wanted + away))
      nearest = wanted + away;
    else
      continue;
    break;
  }

  // Beside the text, an edge goes on from a segment's last word to the next segment, or back from its first.
  const int way = point.x() > flow_.width() + kSideways ? 1 : point.x() < -kSideways ? -1 : 0;
  const auto at = way ? spoken(nearest) : std::nullopt;
  if (!at) return quint32(nearest);
  for (qint64 state = nearest + way; state >= lowest && state <= highest; state += way)
    if (const auto next = spoken(state))
      return transcript.segmentOf(*next) == transcript.segmentOf(*at) ? quint32(nearest) : quint32(state);
  return quint32(nearest);
}

void TrimDrag::move(QPointF point) {
  if (!isDragging()) return;
  UnitRange span = span_;
  if (edge_ == Edge::Start) {
    span.first = std::min(targetAt(point), span.last());
  } else {
    span.end = std::max(targetAt(point), span.first) + 1;
  }
  if (span == span_) return;
  span_ = span;
  actions_->trimMoved(trim_->groupId, span_);
  Q_EMIT changed();
}

void TrimDrag::end() {
  if (!isDragging()) return;
  edge_.reset();
  const TranscriptDeletionTrim trim = *std::exchange(trim_, std::nullopt);
  Q_EMIT changed();
  if (span_ == trim.words) {
    actions_->trimCancelled(trim.groupId);
  } else {
    actions_->trimEnded(trim.groupId, span_);
  }
}

void TrimDrag::cancel() {
  if (!isDragging()) return;
  edge_.reset();
  const GroupId group = std::exchange(trim_, std::nullopt)->groupId;
  Q_EMIT changed();
  actions_->trimCancelled(group);
}
