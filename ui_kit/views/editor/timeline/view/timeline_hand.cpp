/*
 * Turns mouse events on the timeline into seeks, marks, menus, clip moves and pulls of the view.
 * press() notes where the button went down, move() makes a drag of it once it has gone far enough,
 * and release() ends that drag or treats the press as a click. Scrubbing and selecting go through
 * the scroller, which answers with times in draggedTo(). Clip drags show a preview until the
 * change is carried out and the clips are read again. If the transcript changes meanwhile, the
 * held times are carried over to the new one.
 */
#include "ui_kit/views/editor/timeline/view/timeline_hand.h"

#include <QCursor>

#include "core/waiting/best_effort.h"
#include "core/waiting/finish.h"
#include "ui_kit/window/window_services.h"

namespace {

/// From here on a press that moves is a drag.
constexpr double dragDistance = 4;
// A selection shorter than this isn't marked, so a drag that has hardly moved in time sets no
// mark.
constexpr Seconds shortestRange{0.01};

}  // namespace

TimelineHand::TimelineHand(QQuickItem* timeline, TimelineDelegate* delegate,
                           std::shared_ptr<TimelineContent> content, TimelineScroller& scroller,
                           TimelineMenus& menus, TimelineLayers& layers)
    : timeline_(timeline),
      delegate_(delegate),
      content_(std::move(content)),
      scroller_(scroller),
      menus_(menus),
      layers_(layers) {
  connect(&scroller, &TimelineScroller::draggedTo, this, &TimelineHand::draggedTo);
  connect(&reading_, &ReadingTime::changed, this, [this] {
    if (reading_.isOver()) seen_.reset();
  });
}

// What lies under it

void TimelineHand::point(std::optional<QPointF> place) {
  place_ = place;
  layers_.setPointer(place);
  const auto grip = place ? gripAt(*place) : std::nullopt;
  if (grip)
    timeline_->setCursor(*grip == ClipDrag::Grip::Whole ? Qt::OpenHandCursor : Qt::SizeHorCursor);
  else
    timeline_->unsetCursor();
  explainPill();
  Q_EMIT moved();
}

void TimelineHand::explainPill() {
  if (!timeline_->window()) return;
  OverlayLayer& overlay = *WindowServices::of(timeline_->window()).overlay;
  const bool onLane = place_ && geometry().laneAt(place_->y()) == TimelineLane::Speakers;
  const bool isFree = !press_ && drag_ == Drag::None && !menus_.isOpen();
  const SpeakerPillLayout* pill = isFree && onLane ? content_->pills.at(place_->x()) : nullptr;
  const auto* heard = pill ? content_->pills.heardAt(place_->x()) : nullptr;
  // The sound under the pointer can be of another speaker than the pill's own. The tooltip then
  // gives that speaker's name and time, though it stays placed at the whole pill.
  const bool isOther = heard && heard->speakerId != pill->segment.speakerId;
  if (pill)
    overlay.pointerRests(timeline_, {.text = isOther ? speakerPillTooltip(heard->label, heard->span)
                                                     : speakerPillTooltip(pill->segment.label, pill->span),
                                     .above = true,
                                     .place = content_->pills.placeOf(*pill) & timeline_->boundingRect()});
  else
    overlay.pointerLeft(timeline_);
}

const ClipPiece* TimelineHand::clipAt(QPointF place) const {
  const auto lane = geometry().laneAt(place.y());
  return lane && *lane > TimelineLane::Media ? content_->clips.at(*lane, place.x(), geometry()) : nullptr;
}

// Only background music can be gripped. On a clip 100 px wide, 5 px in takes the start, 95 px the
// end and 50 px the whole; at 28 px or less there are no handles, so it can only be moved.
std::optional<ClipDrag::Grip> TimelineHand::gripAt(QPointF place) const {
  const ClipPiece* clip = clipAt(place);
  if (!clip || clip->sound.kind != TimelineSound::BackgroundMusic) return std::nullopt;
  const double width = ClipLanes::widthOf(*clip, geometry());
  const double into = place.x() - geometry().xOf(clip->span.start);
  if (width <= trimmableClipWidth) return ClipDrag::Grip::Whole;
  return into < trimHandleWidth           ? ClipDrag::Grip::Start
         : into > width - trimHandleWidth ? ClipDrag::Grip::End
                                          : ClipDrag::Grip::Whole;
}

std::optional<TimeRange> TimelineHand::musicAt(QPointF place) const {
  if (geometry().laneAt(place.y()) != TimelineLane::Media) return std::nullopt;
  const Seconds time = geometry().timeAt(place.x());
  const auto& selected = delegate_->mark().time();
  // Music within the selection is passed over, so a right press there opens no music menu and
  // release() can offer the one for the range.
  if (selected && selected->contains(time)) return std::nullopt;
  for (const TimeRange& range : content_->clips.music())
    if (range.contains(time)) return range;
  return std::nullopt;
}

bool TimelineHand::openMenu(QPointF place, Qt::MouseButton button) {
  const auto lane = geometry().laneAt(place.y());
  if (!lane) return false;
  const QPointF above(place.x(), geometry().band(*lane).top);
  if (lane == TimelineLane::Speakers) {
    const SpeakerPillLayout* pill = content_->pills.at(place.x());
    if (pill) menus_.showSpeaker(*content_->pills.heardAt(place.x()), content_->pills.placeOf(*pill), above);
    return pill;
  }
  if (const ClipPiece* clip = clipAt(place)) {
    if (clip->isOnlyDetected())
      menus_.showMusic(clip->span, above);
    else
      menus_.showClip(*clip, above);
    return true;
  }
  // Just for the right button: a left click on detected music must return false here, so that
  // click() goes on to seek.
  const auto music = button == Qt::RightButton ? musicAt(place) : std::nullopt;
  if (music) menus_.showMusic(*music, above);
  return music.has_value();
}

// Presses

void TimelineHand::press(const QMouseEvent& event) {
  const QPointF place = event.position();
  // Whatever button goes down, an earlier left press is forgotten and can't become a click any
  // more.
  press_.reset();
  if (event.button() == Qt::LeftButton) {
    const auto grip = gripAt(place);
    press_ = {place, grip, grip ? clipAt(place)->sound.id : QString()};
    // While seen_ is set, the place is read in the earlier geometry and transcript, the ones the
    // user was looking at. followSound() below then carries that time over to the present
    // transcript; without seen_ both are the same and it changes nothing.
    const Seen seen = seen_.value_or(Seen{delegate_->transcript(), geometry()});
    const Seconds time = seen.geometry.timeAt(place.x());
    held_ = {seen.transcript, time, time};
    draggedX_ = place.x();
    followSound();
  }
  if (event.button() == Qt::RightButton) pressOpenedMenu_ = openMenu(place, Qt::RightButton);
  if (event.button() == Qt::MiddleButton && event.buttons() == Qt::MiddleButton) {
    drag_ = Drag::Pull;
    draggedX_ = place.x();
    scroller_.beginPull();
  }
  explainPill();
}

void TimelineHand::move(QPointF place) {
  point(place);
  // Sideways movement alone counts: pressed at x = 100, 103 is still a click, while 104 or 96
  // begins a drag.
  if (drag_ == Drag::None && press_ && std::abs(place.x() - press_->place.x()) >= dragDistance)
    beginDrag(*press_);
  if (drag_ != Drag::None) dragTo(place.x());
}

void TimelineHand::release(const QMouseEvent& event) {
  const QPointF place = event.position();
  if (event.button() == Qt::RightButton) {
    const auto marked = delegate_->mark().range();
    const Seconds time = geometry().timeAt(place.x());
    // Waits for the release, and stays away if the press has already opened a menu for a pill, a
    // clip or music.
    if (!pressOpenedMenu_ && marked && time >= marked->start && time <= marked->end) menus_.showRange(place);
  } else if (drag_ != Drag::None) {
    endDrag();
  } else if (press_) {
    click(place);
  }
  press_.reset();
  explainPill();
}

void TimelineHand::cancel() {
  press_.reset();
  // A clip drag is dropped without being committed, so its preview goes. Any other drag ends as if
  // the button had been released, and what it has sought or marked stays.
  if (drag_ == Drag::Clip) {
    drag_ = Drag::None;
    clipDrag_->clear();
    showClipDrag();
  } else if (drag_ != Drag::None) {
    endDrag();
  }
}

void TimelineHand::click(QPointF place) {
  // Below clipsTop() a click that meets no clip does nothing; above it, one that opens no menu
  // seeks.
  if (openMenu(place, Qt::LeftButton) || place.y() >= geometry().clipsTop()) return;
  clearRange();
  scroller_.holdOff();
  delegate_->seek(geometry().timeAt(place.x()));
}

void TimelineHand::clearRange() {
  if (delegate_->mark().range()) delegate_->mark().clear();
}

// Drags

void TimelineHand::beginDrag(const Press& pressed) {
  // Back to where the press was, so the first step also covers the distance that was needed to
  // begin the drag.
  draggedX_ = pressed.place.x();
  if (pressed.grip) {
    drag_ = Drag::Clip;
    menus_.close();
    // An earlier drag may still be on its way to the engine. If it moved a clip from 10 s to 14 s,
    // the lane still says 10 s, so the new drag has to begin with the outcome, 14 s.
    const auto clips = clipDrag_ && !clipDrag_->preview().isEmpty() ? clipDrag_->outcome()
                                                                    : content_->clips.clips().background;
    // A new object for each drag: finishClipDrag() still holds the earlier one, and can tell by
    // the pointer that another has taken its place.
    clipDrag_ = std::make_shared<ClipDrag>(delegate_);
    clipDrag_->begin(pressed.clipId, *pressed.grip, clips, geometry().duration);
    return;
  }
  // With press_ gone and no drag begun, the release does nothing either.
  if (pressed.place.y() >= geometry().clipsTop()) return press_.reset();
  const bool onMedia = geometry().laneAt(pressed.place.y()) == TimelineLane::Media;
  drag_ = onMedia ? Drag::Range : Drag::Scrub;
  if (onMedia) {
    clearRange();
    timeline_->forceActiveFocus(Qt::MouseFocusReason);
  }
  timeline_->setKeepMouseGrab(true);
  scroller_.beginDrag(pressed.place.x());
}

void TimelineHand::dragTo(double x) {
  // Distance since the last move. At 100 pixels per second, 50 px move a clip by half a second.
  const double distance = x - std::exchange(draggedX_, x);
  if (drag_ == Drag::Pull) {
    scroller_.pull(distance);
  } else if (drag_ == Drag::Clip) {
    clipDrag_->moveBy(Seconds(distance / geometry().pixelsPerSecond));
    showClipDrag();
  } else {
    scroller_.dragTo(x);
  }
}

void TimelineHand::draggedTo(Seconds time) {
  // Keeps the offset that followSound() found: if the held moment was 30 s while the hand lay at
  // 28 s, a hand at 29 s means 31 s.
  held_.to = std::clamp(time + held_.besideHand, Seconds(0), geometry().duration);
  if (drag_ == Drag::Scrub) return delegate_->seek(held_.to);
  // Dragging to the left puts the held end before the first: from 12 s to 9 s marks 9–12 s.
  const TimeRange range{std::min(held_.from, held_.to), std::max(held_.from, held_.to)};
  if (range.length() >= shortestRange) delegate_->setMark(EditorMark::Kind::Range, range);
}

void TimelineHand::endDrag() {
  const Drag ended = std::exchange(drag_, Drag::None);
  timeline_->setKeepMouseGrab(false);
  if (ended == Drag::Clip) {
    // Counted until finishClipDrag() is through, so that contentChanged() doesn't take a lane that
    // lags behind for the truth.
    ++unfinished_;
    launch(finishClipDrag(this, clipDrag_, content_), "moving a clip");
  } else if (ended != Drag::Pull) {
    scroller_.endDrag();
  }
  Q_EMIT moved();
}

void TimelineHand::contentChanged() {
  if (!clipDrag_) return;
  // Until earlier drags are carried out, the lane lies behind what this one began with.
  if (unfinished_ == 0) clipDrag_->setClips(content_->clips.clips().background, content_->duration());
  content_->clips.setPreview(clipDrag_->preview());
}

void TimelineHand::keepSound(const TimelineGeometry& before) {
  // shown_ is replaced even if nothing below applies, so the next call compares with this
  // transcript.
  const TranscriptSnapshot older = std::exchange(shown_, delegate_->transcript());
  QQuickWindow* const window = timeline_->window();
  if (!older.isEmpty() && !older.isSame(shown_) && window && !WindowServices::of(window).hand->isFree()) {
    seen_ = {older, before};
    reading_.begin(!delegate_->hasArrived());
  }
  followSound();
}

void TimelineHand::followSound() {
  // Relies on the order of Drag's values: those up to Range hold a moment of the sound, while
  // those after it, and a press with a grip, don't.
  const bool holdsSound = drag_ == Drag::None ? press_ && !press_->grip : drag_ <= Drag::Range;
  const TranscriptSnapshot now = delegate_->transcript();
  if (!holdsSound || now.isSame(held_.transcript)) return;
  // Needs the old transcript to translate from, so held_.transcript is replaced only afterwards.
  for (Seconds* moment : {&held_.from, &held_.to}) *moment = now.momentNow(*moment, held_.transcript);
  held_.transcript = now;
  scroller_.keep(held_.to, draggedX_);
  // Read after the scroller has moved the view. Where it couldn't bring the moment under the hand,
  // the rest is kept here.
  held_.besideHand = held_.to - geometry().timeAt(draggedX_);
}

void TimelineHand::showClipDrag() {
  content_->clips.setPreview(clipDrag_ ? clipDrag_->preview() : ClipDrag::Spans());
  layers_.repaintLane(TimelineLane::BackgroundMusic);
}

Task<> TimelineHand::finishClipDrag(QPointer<TimelineHand> self, std::shared_ptr<ClipDrag> drag,
                                    std::shared_ptr<TimelineContent> content) {
  co_await bestEffort(finish(drag->commit()), QStringLiteral("A clip couldn't be moved"));
  // Comes before the check for self, as the clips have to be read again even if the hand is gone.
  // It also comes before the preview is dropped, or the clip would jump back to its old place for
  // a while.
  co_await content->reloadClips();
  if (!self) co_return;
  --self->unfinished_;
  // A later drag has taken over and its preview must stay. With two under way, the first to finish
  // lowers the count to 1 and leaves here; the second lowers it to 0 and clears the preview.
  if (self->clipDrag_ != drag) co_return;
  // Whatever came of it: the lane is the engine's.
  self->clipDrag_.reset();
  self->showClipDrag();
}
