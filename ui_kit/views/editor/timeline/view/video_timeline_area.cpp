#include "ui_kit/views/editor/timeline/view/video_timeline_area.h"

#include <QCursor>
#include <QNativeGestureEvent>
#include <algorithm>
#include <cmath>

#include "ui_kit/views/editor/timeline/menus/tell_of_failure.h"
#include "ui_kit/views/editor/timeline/view/timeline_accessible.h"
#include "ui_kit/window/window_services.h"

namespace {

/// From here on a press that moves is a drag.
constexpr double dragDistance = 4;
constexpr double playheadReach = 3.5;

}  // namespace

VideoTimelineArea::VideoTimelineArea(QQuickItem* parent) : QQuickItem(parent) {
  TimelineAccessible::install();
  setAcceptedMouseButtons(Qt::LeftButton | Qt::RightButton | Qt::MiddleButton);
  setAcceptHoverEvents(true);
  setClip(true);
  connect(this, &VideoTimelineArea::measuresChanged, this, &VideoTimelineArea::updateMeasures);
}

VideoTimelineArea::~VideoTimelineArea() {
  if (content_) content_->close();
}

void VideoTimelineArea::componentComplete() {
  QQuickItem::componentComplete();
  Clock& clock = SystemClock::instance();
  content_ = std::make_shared<TimelineContent>(delegate_, clock);
  scroller_ = std::make_unique<TimelineScroller>(*sync_, clock);
  range_ = std::make_unique<RangeSelection>(*delegate_);
  layers_ = std::make_unique<TimelineLayers>(this, content_, clock);
  menus_ = std::make_unique<TimelineMenus>(this, delegate_, *range_);
  menus_->setStrings(strings_);

  connect(content_.get(), &TimelineContent::changed, this, &VideoTimelineArea::contentChanged);
  connect(content_->waveforms.get(), &TimelineWaveforms::recordingChanged, this,
          &VideoTimelineArea::waveformChanged);
  connect(scroller_.get(), &TimelineScroller::changed, this, &VideoTimelineArea::showView);
  connect(scroller_.get(), &TimelineScroller::scrolledByUser, menus_.get(), &TimelineMenus::close);
  connect(scroller_.get(), &TimelineScroller::draggedTo, this, &VideoTimelineArea::draggedTo);
  connect(scroller_.get(), &TimelineScroller::zoomWanted, this, [this](int direction) {
    if (direction > 0)
      Q_EMIT zoomIn();
    else
      Q_EMIT zoomOut();
  });
  subscriptions_ = {delegate_->playhead().listen([this](Seconds time) {
                      scroller_->setPlayhead(time);
                      Q_EMIT playheadMoved();
                    }),
                    delegate_->playing().listen([this](bool playing) { scroller_->setPlaying(playing); }),
                    delegate_->selectedRange().listen(
                        [this](const std::optional<TimeRange>& range) { layers_->setSelected(range); })};
  layers_->setSelected(delegate_->selectedRange().value());
  scroller_->setPlayhead(delegate_->playhead().value());
  scroller_->setPlaying(delegate_->playing().value());
  updateMeasures();
  content_->setUnknownSpeaker(strings_.unknownSpeaker);
  content_->start();
}

// What shows

const TimelineGeometry& VideoTimelineArea::geometry() const {
  static const TimelineGeometry none;
  return scroller_ ? scroller_->geometry() : none;
}

void VideoTimelineArea::updateMeasures() {
  if (!scroller_) return;
  scroller_->setGeometry({.pixelsPerSecond = pixelsPerSecond_,
                          .duration = content_->duration(),
                          .viewportWidth = width(),
                          .progress = std::clamp(progress_, 0.0, 1.0),
                          .lanes = content_->clips.lanes()});
  setImplicitHeight(geometry().height());
}

void VideoTimelineArea::geometryChange(const QRectF& now, const QRectF& before) {
  QQuickItem::geometryChange(now, before);
  if (now.width() != before.width()) updateMeasures();
}

void VideoTimelineArea::showView() {
  layers_->show(geometry());
  layers_->setPointer(pointer_);
  Q_EMIT viewChanged();
  Q_EMIT playheadMoved();
  Q_EMIT pointerMoved();
}

void VideoTimelineArea::contentChanged() {
  if (clipDrag_) {
    clipDrag_->setClips(content_->clips.clips().background);
    content_->clips.setPreview(clipDrag_->preview());
  }
  menus_->keepOnly([this](const LevelTarget& about) { return content_->has(about); });
  const TimelineGeometry before = geometry();
  updateMeasures();
  if (geometry() == before) showView();
}

void VideoTimelineArea::setStrings(const EditorStrings& strings) {
  strings_ = strings;
  if (menus_) {
    menus_->setStrings(strings_);
    content_->setUnknownSpeaker(strings_.unknownSpeaker);
  }
  Q_EMIT stringsChanged();
}

QRectF VideoTimelineArea::mediaStrip() const {
  const auto band = geometry().band(TimelineLane::Media);
  return {0, band.top, width(), band.height};
}

double VideoTimelineArea::playheadSeconds() const {
  return delegate_ ? delegate_->playhead().value().count() : 0;
}

bool VideoTimelineArea::waveformMissing() const {
  return content_ && !geometry().isEmpty() && content_->waveforms->isRecordingAwaited();
}

QRectF VideoTimelineArea::pillPlace(const SpeakerPillLayout& pill) const {
  const double zoom = geometry().pixelsPerSecond, left = pill.left.x(zoom);
  const auto band = geometry().band(TimelineLane::Speakers);
  return {firstX() + left, band.top, pill.right.x(zoom) - left, band.height};
}

std::vector<VideoTimelineArea::Box> VideoTimelineArea::boxes() const {
  std::vector<Box> boxes;
  if (!content_ || geometry().isCollapsed()) return boxes;
  for (const SpeakerPill& pill : content_->pills.shown())
    if (!pill.isFading)
      boxes.push_back(
          {speakerPillTooltip(pill.layout->segment.label, pill.layout->span), pillPlace(*pill.layout)});
  for (const TimelineLane lane : {TimelineLane::Music, TimelineLane::Noise, TimelineLane::BackgroundMusic})
    for (const ClipPiece* clip : content_->clips.inView(lane, geometry())) {
      const auto band = geometry().band(lane);
      boxes.push_back(
          {speakerPillTooltip(clip->isNoise() ? strings_.backgroundNoise : strings_.backgroundMusic,
                              clip->span),
           {geometry().xOf(clip->span.start), band.top, ClipLanes::widthOf(*clip, geometry()), band.height}});
    }
  return boxes;
}

// The pointer

void VideoTimelineArea::setPointer(std::optional<QPointF> place) {
  pointer_ = place;
  if (layers_) layers_->setPointer(place);
  const ClipPiece* clip = place ? clipAt(*place) : nullptr;
  if (clip && clip->sound.kind == TimelineSound::BackgroundMusic)
    setCursor(gripAt(*place) == ClipDrag::Grip::Whole ? Qt::OpenHandCursor : Qt::SizeHorCursor);
  else
    unsetCursor();
  explainPill();
  Q_EMIT pointerMoved();
}

void VideoTimelineArea::explainPill() {
  if (!window()) return;
  OverlayLayer& overlay = *WindowServices::of(window()).overlay;
  const bool onLane = pointer_ && geometry().laneAt(pointer_->y()) == TimelineLane::Speakers;
  const SpeakerPillLayout* pill = onLane && drag_ == Drag::None ? content_->pills.at(pointer_->x()) : nullptr;
  if (pill)
    overlay.pointerRests(this, {.text = speakerPillTooltip(pill->segment.label, pill->span),
                                .above = true,
                                .place = pillPlace(*pill) & boundingRect()});
  else
    overlay.pointerLeft(this);
}

bool VideoTimelineArea::isOverPlayhead() const {
  return pointer_ && pointer_->y() < geometry().lanesBottom() &&
         std::abs(pointer_->x() - playheadX()) <= playheadReach;
}

bool VideoTimelineArea::hoverLineShown() const {
  if (!pointer_ || drag_ == Drag::Scrub || isOverPlayhead() || geometry().isEmpty()) return false;
  return pointer_->x() >= firstX() && pointer_->x() <= geometry().xOf(geometry().duration);
}

const ClipPiece* VideoTimelineArea::clipAt(QPointF place) const {
  const auto lane = geometry().laneAt(place.y());
  return lane && *lane > TimelineLane::Media ? content_->clips.at(*lane, place.x(), geometry()) : nullptr;
}

std::optional<ClipDrag::Grip> VideoTimelineArea::gripAt(QPointF place) const {
  const ClipPiece* clip = clipAt(place);
  if (!clip || clip->sound.kind != TimelineSound::BackgroundMusic) return std::nullopt;
  const double width = ClipLanes::widthOf(*clip, geometry());
  const double into = place.x() - geometry().xOf(clip->span.start);
  if (width <= trimmableClipWidth) return ClipDrag::Grip::Whole;
  return into < trimHandleWidth           ? ClipDrag::Grip::Start
         : into > width - trimHandleWidth ? ClipDrag::Grip::End
                                          : ClipDrag::Grip::Whole;
}

std::optional<TimeRange> VideoTimelineArea::musicAt(QPointF place) const {
  if (geometry().laneAt(place.y()) != TimelineLane::Media) return std::nullopt;
  const Seconds time = geometry().timeAt(place.x());
  const auto& selected = delegate_->selectedRange().value();
  if (selected && selected->contains(time)) return std::nullopt;
  for (const TimeRange& range : content_->clips.music())
    if (range.contains(time)) return range;
  return std::nullopt;
}

bool VideoTimelineArea::openMenu(QPointF place, Qt::MouseButton button) {
  const auto lane = geometry().laneAt(place.y());
  if (!lane) return false;
  const QPointF above(place.x(), geometry().band(*lane).top);
  if (lane == TimelineLane::Speakers) {
    const SpeakerPillLayout* pill = content_->pills.at(place.x());
    if (pill) menus_->showSpeaker(pill->segment, pillPlace(*pill), above);
    return pill;
  }
  if (const ClipPiece* clip = clipAt(place)) {
    if (clip->isOnlyDetected())
      menus_->showMusic(clip->span, above);
    else
      menus_->showClip(*clip, above);
    return true;
  }
  const auto music = button == Qt::RightButton ? musicAt(place) : std::nullopt;
  if (music) menus_->showMusic(*music, above);
  return music.has_value();
}

void VideoTimelineArea::mousePressEvent(QMouseEvent* event) {
  if (geometry().isEmpty() || geometry().isCollapsed()) return event->ignore();
  const QPointF place = event->position();
  press_.reset();
  if (event->button() == Qt::MiddleButton && event->buttons() == Qt::MiddleButton) {
    drag_ = Drag::Pull;
    draggedX_ = place.x();
    scroller_->beginPull();
  } else if (event->button() == Qt::LeftButton) {
    press_ = place;
  } else if (event->button() == Qt::RightButton) {
    openMenu(place, Qt::RightButton);
  }
}

void VideoTimelineArea::mouseMoveEvent(QMouseEvent* event) {
  setPointer(event->position());
  const double x = event->position().x();
  if (drag_ == Drag::None && press_ && std::abs(x - press_->x()) >= dragDistance) beginDrag(*press_);
  if (drag_ != Drag::None) dragTo(x);
}

void VideoTimelineArea::mouseReleaseEvent(QMouseEvent* event) {
  const QPointF place = event->position();
  if (event->button() == Qt::RightButton) {
    const auto owned = range_->owned();
    const Seconds time = geometry().timeAt(place.x());
    if (owned && time >= owned->start && time <= owned->end) menus_->showRange(place);
  } else if (drag_ != Drag::None) {
    endDrag();
  } else if (press_) {
    click(place);
  }
  press_.reset();
}

void VideoTimelineArea::mouseUngrabEvent() {
  press_.reset();
  if (drag_ == Drag::Clip) {
    drag_ = Drag::None;
    clipDrag_->clear();
    showClipDrag();
  } else if (drag_ != Drag::None) {
    endDrag();
  }
}

void VideoTimelineArea::click(QPointF place) {
  if (openMenu(place, Qt::LeftButton) || place.y() >= geometry().clipsTop()) return;
  range_->clear();
  scroller_->holdOff();
  delegate_->seek(geometry().timeAt(place.x()));
}

void VideoTimelineArea::wheelEvent(QWheelEvent* event) {
  if (!geometry().isEmpty() && !geometry().isCollapsed())
    scroller_->wheel(*event);
  else
    event->ignore();
}

bool VideoTimelineArea::event(QEvent* event) {
  if (event->type() != QEvent::NativeGesture || !scroller_) return QQuickItem::event(event);
  const auto* gesture = static_cast<QNativeGestureEvent*>(event);
  if (gesture->gestureType() == Qt::BeginNativeGesture) {
    pinchScale_ = 1;
    scroller_->beginPinch();
  } else if (gesture->gestureType() == Qt::ZoomNativeGesture) {
    pinchScale_ *= 1 + gesture->value();
    scroller_->pinch(pinchScale_, gesture->position().x());
  }
  return true;
}

// Drags

void VideoTimelineArea::beginDrag(QPointF pressed) {
  draggedX_ = pressed.x();
  if (const auto grip = gripAt(pressed)) {
    drag_ = Drag::Clip;
    menus_->close();
    const auto clips = clipDrag_ && !clipDrag_->preview().isEmpty() ? clipDrag_->outcome()
                                                                    : content_->clips.clips().background;
    clipDrag_ = std::make_shared<ClipDrag>(delegate_);
    clipDrag_->begin(clipAt(pressed)->sound.id, *grip, clips, geometry().duration);
    return;
  }
  if (pressed.y() >= geometry().clipsTop()) return press_.reset();
  const bool onMedia = geometry().laneAt(pressed.y()) == TimelineLane::Media;
  drag_ = onMedia ? Drag::Range : Drag::Scrub;
  if (onMedia) {
    range_->begin(geometry().timeAt(pressed.x()));
    forceActiveFocus(Qt::MouseFocusReason);
  }
  setKeepMouseGrab(true);
  scroller_->beginDrag();
}

void VideoTimelineArea::dragTo(double x) {
  const double moved = x - std::exchange(draggedX_, x);
  if (drag_ == Drag::Pull) {
    scroller_->pull(moved);
  } else if (drag_ == Drag::Clip) {
    clipDrag_->moveBy(Seconds(moved / geometry().pixelsPerSecond));
    showClipDrag();
  } else {
    scroller_->dragTo(x);
  }
}

void VideoTimelineArea::draggedTo(Seconds time) {
  if (drag_ == Drag::Scrub)
    delegate_->seek(time);
  else
    range_->extendTo(time);
}

void VideoTimelineArea::endDrag() {
  const Drag ended = std::exchange(drag_, Drag::None);
  setKeepMouseGrab(false);
  if (ended == Drag::Clip)
    launch(finishClipDrag(this, clipDrag_, content_), "moving a clip");
  else if (ended != Drag::Pull)
    scroller_->endDrag();
  range_->end();
  Q_EMIT pointerMoved();
}

void VideoTimelineArea::showClipDrag() {
  content_->clips.setPreview(clipDrag_ ? clipDrag_->preview() : ClipDrag::Spans());
  layers_->repaintLane(TimelineLane::BackgroundMusic);
}

Task<> VideoTimelineArea::finishClipDrag(QPointer<VideoTimelineArea> self, std::shared_ptr<ClipDrag> drag,
                                         std::shared_ptr<TimelineContent> content) {
  co_await tellOfFailure(drag->commit());
  co_await content->reloadClips();
  // Whatever came of it: the lane is the engine's.
  if (!self || self->clipDrag_ != drag) co_return;
  self->clipDrag_.reset();
  self->showClipDrag();
}

// Keys, the scroll bar and the collapsed bar

void VideoTimelineArea::keyPressEvent(QKeyEvent* event) {
  const bool deletes = event->key() == Qt::Key_Delete || event->key() == Qt::Key_Backspace;
  if (event->isAutoRepeat() || (!deletes && event->key() != Qt::Key_Escape) || !range_->owned())
    return event->ignore();
  if (deletes)
    menus_->deleteRange();
  else
    range_->clear();
}

void VideoTimelineArea::scrollTo(double offset) { scroller_->scrollTo(offset); }

void VideoTimelineArea::seekFromBar(double seconds) {
  scroller_->holdOff();
  delegate_->seek(Seconds(seconds));
}

void VideoTimelineArea::beginBarScrub() {
  sync_->takeOver(EditorScrollSync::Origin::Timeline);
  scroller_->holdOff();
}

void VideoTimelineArea::endBarScrub() { scroller_->holdOff(TimelineScroller::dragEndHold); }
