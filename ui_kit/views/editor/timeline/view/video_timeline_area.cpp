/*
 * Joins the parts of the timeline into one QML item. The content, scroller, layers, menus and hand
 * are made when QML has set the properties, and before that the getters fall back to an empty
 * geometry. New measures go to the scroller, whose change leads to showView(), which updates the
 * layers and then notifies the bindings. Mouse events go to the hand, wheel and pinch to the
 * scroller, and keys act on the marked range.
 */
#include "ui_kit/views/editor/timeline/view/video_timeline_area.h"

#include <QNativeGestureEvent>
#include <algorithm>
#include <cmath>

#include "core/waiting/finish.h"
#include "ui_kit/views/editor/timeline/view/timeline_accessible.h"

namespace {

// In pixels to each side, ends included: a playhead at x = 100 is hit from 96.5 to 103.5.
constexpr double playheadReach = 3.5;

}  // namespace

VideoTimelineArea::VideoTimelineArea(QQuickItem* parent) : QQuickItem(parent) {
  TimelineAccessible::install();
  setAcceptedMouseButtons(Qt::LeftButton | Qt::RightButton | Qt::MiddleButton);
  setAcceptHoverEvents(true);
  setClip(true);
  // The signal can come while QML is still setting properties. updateMeasures() does nothing then,
  // and componentComplete() catches up.
  connect(this, &VideoTimelineArea::measuresChanged, this, &VideoTimelineArea::updateMeasures);
}

VideoTimelineArea::~VideoTimelineArea() {
  // Closed explicitly because the content is shared: an unfinished clip drag can hold it longer
  // than this view lives. It is null if the view was never completed.
  if (content_) content_->close();
}

// The delegate and the scroll sync are set by now. The order matters: each part is given those
// made before it, and the hand, which needs them all, comes last.
void VideoTimelineArea::componentComplete() {
  QQuickItem::componentComplete();
  Clock& clock = SystemClock::instance();
  content_ = std::make_shared<TimelineContent>(delegate_, clock);
  scroller_ = std::make_unique<TimelineScroller>(*sync_, clock);
  layers_ = std::make_unique<TimelineLayers>(this, content_, clock);
  connect(this, &VideoTimelineArea::shownTimeChanged, this, [this] { layers_->coverRuler(shownTime_); });
  menus_ = std::make_unique<TimelineMenus>(this, delegate_, content_->levels);
  menus_->setStrings(strings_);
  hand_ = std::make_unique<TimelineHand>(this, delegate_, content_, *scroller_, *menus_, *layers_);

  connect(hand_.get(), &TimelineHand::moved, this, &VideoTimelineArea::pointerMoved);
  connect(content_.get(), &TimelineContent::changed, this, &VideoTimelineArea::contentChanged);
  connect(content_->waveforms.get(), &TimelineWaveforms::recordingChanged, this,
          &VideoTimelineArea::waveformChanged);
  connect(scroller_.get(), &TimelineScroller::changed, this, &VideoTimelineArea::showView);
  connect(scroller_.get(), &TimelineScroller::scrolledByUser, menus_.get(), &TimelineMenus::close);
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
                    delegate_->mark().listen([this] { layers_->setSelected(delegate_->mark().time()); })};
  // The listeners above report changes, so the present values are handed over once by hand.
  layers_->setSelected(delegate_->mark().time());
  scroller_->setPlayhead(delegate_->playhead().value());
  scroller_->setPlaying(delegate_->playing().value());
  content_->setUnknownSpeaker(strings_.unknownSpeaker);
  content_->start();
  updateMeasures();  // Its height is that of the lanes which the transcript knows of.
}

// What shows

const TimelineGeometry& VideoTimelineArea::geometry() const {
  // Static, because a reference to it is returned.
  static const TimelineGeometry none;
  return scroller_ ? scroller_->geometry() : none;
}

// `hand_` is made last, so once it exists the other parts do too.
void VideoTimelineArea::updateMeasures() {
  if (!hand_) return;
  // A copy, not a reference: setGeometry() changes what geometry() refers to, and keepSound() has
  // to compare with the view as it was.
  const TimelineGeometry before = geometry();
  // Progress is clamped to 0 to 1, so a value of 1.05 from an overshooting animation counts as
  // fully expanded.
  scroller_->setGeometry({.pixelsPerSecond = pixelsPerSecond_,
                          .duration = content_->duration(),
                          .viewportWidth = width(),
                          .progress = std::clamp(progress_, 0.0, 1.0),
                          .lanes = content_->clips.lanes()});
  hand_->keepSound(before);
  setImplicitHeight(geometry().height());
  // What nobody can see isn't marked.
  if (geometry().isCollapsed() && delegate_->mark().range()) delegate_->mark().clear();
}

void VideoTimelineArea::geometryChange(const QRectF& now, const QRectF& before) {
  QQuickItem::geometryChange(now, before);
  // Only the width enters the measures. The height follows from the lanes, so reacting to it would
  // answer our own setImplicitHeight().
  if (now.width() != before.width()) updateMeasures();
}

// The layers get the geometry before the pointer, because setPointer() looks up what lies there by
// the geometry that show() has stored. The other signals are needed as well: when the view scrolls
// under a resting pointer, the hovered time and the playhead's x change though neither was moved.
void VideoTimelineArea::showView() {
  layers_->show(geometry());
  layers_->setPointer(pointer());
  Q_EMIT viewChanged();
  Q_EMIT playheadMoved();
  Q_EMIT pointerMoved();
  Q_EMIT waveformChanged();
}

void VideoTimelineArea::contentChanged() {
  hand_->contentChanged();
  menus_->keepOnly([this](const LevelTarget& about) { return content_->has(about); });
  const TimelineGeometry before = geometry();
  updateMeasures();
  // Content can change without changing the geometry, as when a clip moves within its lane. The
  // view is then refreshed from here, so that the new content is shown.
  if (geometry() == before) showView();
}

void VideoTimelineArea::setStrings(const EditorStrings& strings) {
  strings_ = strings;
  // Strings set before the view is complete are just kept, and componentComplete() passes them on.
  // `menus_` answers for `content_` too, which is made earlier.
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

std::vector<VideoTimelineArea::Box> VideoTimelineArea::boxes() const {
  std::vector<Box> boxes;
  if (!content_ || geometry().isCollapsed()) return boxes;
  for (const SpeakerPill& pill : content_->pills.shown())
    if (!pill.isFading)
      boxes.push_back({speakerPillTooltip(pill.layout->segment.label, pill.layout->span),
                       content_->pills.placeOf(*pill.layout)});
  for (const TimelineLane lane : {TimelineLane::Music, TimelineLane::Noise, TimelineLane::BackgroundMusic})
    for (const ClipPiece* clip : content_->clips.inView(lane, geometry())) {
      const auto band = geometry().band(lane);
      // The x is that of the clip's start, so it is negative for a clip that begins left of the
      // view.
      boxes.push_back(
          {speakerPillTooltip(clip->isNoise() ? strings_.backgroundNoise : strings_.backgroundMusic,
                              clip->span),
           {geometry().xOf(clip->span.start), band.top, ClipLanes::widthOf(*clip, geometry()), band.height}});
    }
  return boxes;
}

// The pointer

bool VideoTimelineArea::isOverPlayhead() const {
  const auto place = pointer();
  return place && place->y() < geometry().lanesBottom() &&
         std::abs(place->x() - playheadX()) <= playheadReach;
}

bool VideoTimelineArea::hoverLineShown() const {
  const auto place = pointer();
  // A place exists only when there is a hand, so `hand_` can be used after the first check.
  if (!place || hand_->isScrubbing() || isOverPlayhead() || geometry().isEmpty()) return false;
  // No line before time 0 or past the end, where there is no time to point at.
  return place->x() >= firstX() && place->x() <= geometry().xOf(geometry().duration);
}

void VideoTimelineArea::mousePressEvent(QMouseEvent* event) {
  if (takesPointer())
    hand_->press(*event);
  else
    event->ignore();
}

void VideoTimelineArea::wheelEvent(QWheelEvent* event) {
  if (takesPointer())
    scroller_->wheel(*event);
  else
    event->ignore();
}

bool VideoTimelineArea::event(QEvent* event) {
  if (event->type() != QEvent::NativeGesture || !takesPointer()) return QQuickItem::event(event);
  const auto* gesture = static_cast<QNativeGestureEvent*>(event);
  if (gesture->gestureType() == Qt::BeginNativeGesture) {
    pinchScale_ = 1;
    scroller_->beginPinch();
  } else if (gesture->gestureType() == Qt::ZoomNativeGesture) {
    // Each event brings a relative step, while the scroller wants the scale since the pinch began:
    // two steps of 0.1 make 1.1 and then 1.21.
    pinchScale_ *= 1 + gesture->value();
    scroller_->pinch(pinchScale_, gesture->position().x());
  }
  // Other native gestures are consumed here too, without effect.
  return true;
}

// Keys, the scroll bar and the collapsed bar

void VideoTimelineArea::keyPressEvent(QKeyEvent* event) {
  const bool deletes = event->key() == Qt::Key_Delete || event->key() == Qt::Key_Backspace;
  // Holding Delete down cuts once. Without a marked range the keys stay free for others.
  if (event->isAutoRepeat() || (!deletes && event->key() != Qt::Key_Escape) || !delegate_->mark().range())
    return event->ignore();
  menus_->close();
  if (deletes)
    launch(finish(delegate_->cutMarkedRange()), "cutting a range out");
  else
    delegate_->mark().clear();
}

void VideoTimelineArea::scrollTo(double offset) { scroller_->scrollTo(offset); }

void VideoTimelineArea::seekFromBar(double seconds) {
  // Told before the seek, since the playhead's listener passes a new position on to the scroller.
  scroller_->holdOff();
  delegate_->seek(Seconds(seconds));
}

void VideoTimelineArea::beginBarScrub() {
  sync_->takeOver(EditorScrollSync::Origin::Timeline);
  scroller_->holdOff();
}

void VideoTimelineArea::endBarScrub() { scroller_->holdOff(TimelineScroller::dragEndHold); }
