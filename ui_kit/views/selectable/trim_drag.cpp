#include "ui_kit/views/selectable/trim_drag.h"

#include <algorithm>
#include <cmath>

namespace {
constexpr qreal kHandleReach = 8;
constexpr qreal kHandleDistance = 2;
constexpr qreal kSideways = 16;
}  // namespace

bool TrimDrag::pointAt(QPointF point) {
  if (!handleAt(point)) show(trimAt(point));
  return handleAt(point).has_value();
}

void TrimDrag::hover(std::optional<GroupId> group) {
  if (group != this->group()) show(group && actions_ ? actions_->deletionTrim(*group) : std::nullopt);
}

void TrimDrag::show(std::optional<TranscriptDeletionTrim> trim) {
  if (isDragging() || trim == trim_) return;
  trim_ = trim;
  if (trim_) span_ = trim_->words;
  Q_EMIT changed();
}

std::optional<TranscriptDeletionTrim> TrimDrag::trimAt(QPointF point) const {
  if (flow_.lines().empty() || !actions_) return {};
  const auto edited = flow_.editedWordAt(point);
  const int word = flow_.rendered().wordAt(flow_.characterAt(point));
  const bool isBeside =
      !edited && !flow_.wordRect(word).contains(point) && !flow_.lastRect(word).contains(point);
  const WordRange near = edited     ? WordRange{*edited, *edited + 1}
                         : isBeside ? WordRange{word, word + 2}
                                    : WordRange();
  for (int at = near.start; at < std::min(near.end, flow_.transcript().wordCount()); at++) {
    const TranscriptWord struck = flow_.transcript().word(at);
    const auto trim =
        struck.isPendingDelete && struck.groupId() ? actions_->deletionTrim(*struck.groupId()) : std::nullopt;
    if (trim && (edited || edgeAt(trim->words, point))) return trim;
  }
  return {};
}

std::optional<QRectF> TrimDrag::endOf(UnitRange struck, Edge edge) const {
  const auto word = flow_.transcript().wordOfState(edge == Edge::Start ? struck.first : struck.last());
  if (!word) return {};
  const QRectF box = edge == Edge::Start ? flow_.wordRect(*word) : flow_.lastRect(*word);
  const qreal x = edge == Edge::Start ? box.left() - kHandleDistance : box.right() + kHandleDistance;
  return QRectF(x, box.top(), 0, box.height());
}

std::optional<TrimDrag::Edge> TrimDrag::edgeAt(UnitRange struck, QPointF point) const {
  for (const Edge edge : {Edge::Start, Edge::End})
    if (const auto place = endOf(struck, edge);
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
