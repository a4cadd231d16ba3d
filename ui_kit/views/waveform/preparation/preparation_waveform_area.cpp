/*
 * Shows one track's lane and turns the mouse into edits of its volume line, slides of the track or
 * moves of the playhead. Painting, hit tests and edits read the points through shown(): a drag's
 * working copy, else points told but not yet given back, else the stored ones. A press only notes
 * its place; the movement after it picks the kind of drag from what lay under the press, and the
 * release ends that drag or counts as a click. Changed points go through showPoints() and a
 * changed hand through showHand(), which keep marks, cursor and readout in step.
 */
#include "ui_kit/views/waveform/preparation/preparation_waveform_area.h"

#include <QCursor>
#include <QGuiApplication>
#include <QQuickWindow>
#include <QStyleHints>
#include <cmath>

#include "ui_kit/theme/theme.h"
#include "ui_kit/views/menus/action_popover.h"
#include "ui_kit/views/picture_item.h"
#include "ui_kit/views/waveform/timeline_timestamp.h"

/// Each layer is a picture of its own: what moves over the line repaints neither the line nor a bar.
struct PreparationWaveformArea::Layer : PictureItem {
  Layer(PreparationWaveformArea* area, std::function<void(QPainter&)> paintIt)
      : PictureItem(area), area(area), paintIt(std::move(paintIt)) {}
  // An empty lane is never handed to paintIt, so the painting functions can count on one that has
  // something to show.
  void paint(QPainter& painter) const override {
    if (!area->lane().isEmpty()) paintIt(painter);
  }
  using PictureItem::repaint;

  PreparationWaveformArea* area;
  std::function<void(QPainter&)> paintIt;
};

PreparationWaveformArea::PreparationWaveformArea(QQuickItem* parent) : QQuickItem(parent) {
  // Created from the lowest up: siblings with the same z are drawn in the order they were added.
  // Each picture reads the area's state when it is painted, so whoever changes that state has to
  // ask for the repaint.
  ground_ = new Layer(this, [this](QPainter& on) { paintLaneGround(on, lane(), speech_, color_, muted_); });
  bars_ = new Layer(this, [this](QPainter& on) { paintBars(on); });
  line_ = new Layer(this, [this](QPainter& on) { paintVolumeLine(on, lane(), shown(), inside_); });
  marks_ = new Layer(this, [this](QPainter& on) { paintVolumeMarks(on, lane(), shown(), marks()); });
  marks_->setVisible(false);
  setImplicitHeight(LaneGeometry::height);
  setHeight(LaneGeometry::height);
  setAcceptedMouseButtons(Qt::LeftButton | Qt::RightButton);
  setAcceptHoverEvents(true);
  justAddedTimer_.setSingleShot(true);
  // At least 300 ms, and longer where the system allows slower double clicks: an interval of 500
  // gives 500, one of 200 gives 300.
  justAddedTimer_.setInterval(std::max(300, QGuiApplication::styleHints()->mouseDoubleClickInterval()));
  connect(&justAddedTimer_, &QTimer::timeout, this, [this] { justAdded_.reset(); });
  seekWait_.setSingleShot(true);
  // A click's seek is held back this long so that a double click can still stop it.
  seekWait_.setInterval(300);
  connect(&seekWait_, &QTimer::timeout, this, [this] { Q_EMIT seek(clickedTime_); });

  connect(this, &PreparationWaveformArea::activityInputChanged, this, &PreparationWaveformArea::findSpeech);
  connect(this, &PreparationWaveformArea::placeChanged, this, [this] {
    // With both peak ends set, scrolling leaves the span as it is and the blocks found before
    // still hold. Without them the span follows the shown part, and the blocks must be found
    // again.
    if (peakSpan() != speechSpan_) findSpeech();
    repaintAll();
  });
  connect(this, &PreparationWaveformArea::colorsChanged, ground_, &Layer::repaint);
  connect(this, &PreparationWaveformArea::colorsChanged, bars_, &Layer::repaint);
  connect(this, &PreparationWaveformArea::barsInputChanged, bars_, &Layer::repaint);
  connect(this, &PreparationWaveformArea::canSlideChanged, this, &PreparationWaveformArea::updateCursor);
  connect(&reveal_, &WaveformReveal::changed, bars_, &Layer::repaint);
  connect(&Theme::instance(), &Theme::changed, this, &PreparationWaveformArea::repaintAll);
}

// Defined here because the header only declares ActionPopover, and menu_ needs the whole type to
// delete it.
PreparationWaveformArea::~PreparationWaveformArea() = default;

// Inputs

void PreparationWaveformArea::setWaveform(const WaveformSlots& slots) {
  if (slots == waveform_) return;
  waveform_ = slots;
  reveal_.setSlots(slots);
  Q_EMIT barsInputChanged();
}

// Points that differ from the stored ones end the wait for those that commit() told. A working
// copy still goes first in shown(), so what arrives in the middle of an edit stays hidden until
// the drag is over.
void PreparationWaveformArea::setPoints(const OrvoVolumePoints& points) {
  if (points == points_) return;
  points_ = points;
  pending_.reset();
  showPoints();
  Q_EMIT pointsChanged();
}

void PreparationWaveformArea::setSaving(bool saving) {
  if (saving == saving_) return;
  saving_ = saving;
  // Still pending here means that saving ended without different points arriving, so the stored
  // ones show again.
  if (!saving && pending_) {
    pending_.reset();
    showPoints();
  }
  Q_EMIT savingChanged();
}

void PreparationWaveformArea::geometryChange(const QRectF& now, const QRectF& before) {
  QQuickItem::geometryChange(now, before);
  for (Layer* layer : {ground_, bars_, line_, marks_}) layer->setSize(now.size());
  // The lane's scale depends on the width, so readoutPlace() moves even though no point did.
  Q_EMIT readoutChanged();
}

void PreparationWaveformArea::itemChange(ItemChange change, const ItemChangeData& value) {
  QQuickItem::itemChange(change, value);
  if (change == ItemVisibleHasChanged) reveal_.setVisible(value.boolValue);
}

// NaN stands for an end that was not given, and each end falls back by itself. With an offset of
// 10 and 15 to 25 shown, withinTrack() is asked for 5 and 15, counted from the track's start.
TimeRange PreparationWaveformArea::peakSpan() const {
  return {Seconds(std::isnan(peakStart_) ? lane().withinTrack(start_ - offset_) : peakStart_),
          Seconds(std::isnan(peakEnd_) ? lane().withinTrack(end_ - offset_) : peakEnd_)};
}

void PreparationWaveformArea::findSpeech() {
  speechSpan_ = peakSpan();
  speech_ = preparationActivityBlocks(activity_, speechSpan_);
  ground_->repaint();
}

// The pointer without a button

std::optional<double> PreparationWaveformArea::lineHit(QPointF place) const {
  return pointHit(place) ? std::nullopt : lane().lineHit(shown(), place);
}

void PreparationWaveformArea::hoverEnterEvent(QHoverEvent* event) {
  inside_ = true;
  // Only a line without points looks different with the pointer inside; with points the repaint is
  // spared.
  if (shown().isEmpty()) line_->repaint();
  hoverMoveEvent(event);
}

void PreparationWaveformArea::hoverMoveEvent(QHoverEvent* event) {
  hover(event->position(), event->modifiers());
  event->ignore();  // The timeline around the lane follows the pointer, too.
}

void PreparationWaveformArea::hoverLeaveEvent(QHoverEvent*) {
  inside_ = false;
  if (shown().isEmpty()) line_->repaint();
  clearHover();
  showHand();
}

void PreparationWaveformArea::hover(QPointF place, Qt::KeyboardModifiers modifiers) {
  // During a drag the drag alone decides what is marked; mouseReleaseEvent() catches up on the
  // hover afterwards.
  if (drag_ != Drag::None) return;
  const auto point = pointHit(place);
  const auto line = lineHit(place);
  const bool alt = line && modifiers.testFlag(Qt::AltModifier);
  if (point == hoveredPoint_ && line == hoveredLineTime_ && alt == altHover_) return;
  hoveredPoint_ = point;
  hoveredLineTime_ = line;
  altHover_ = alt;
  showHand();
}

void PreparationWaveformArea::clearHover() {
  hoveredPoint_.reset();
  hoveredLineTime_.reset();
  altHover_ = false;
}

// Clicks

void PreparationWaveformArea::mousePressEvent(QMouseEvent* event) {
  if (lane().isEmpty()) return event->ignore();
  // The right press stays accepted, so that its release, which opens the menu, comes here as well.
  if (event->button() != Qt::LeftButton) return;
  // Keeps a surrounding Flickable from taking the pointer over in the middle of a drag.
  setKeepMouseGrab(true);
  press_ = Press{event->position(), {}};
  press_->since.start();
}

void PreparationWaveformArea::mouseMoveEvent(QMouseEvent* event) {
  if (!press_) return;
  if (drag_ == Drag::None) {
    // Below 2 pixels no drag starts at all, and the release is treated as a click.
    if (QLineF(press_->place, event->position()).length() < 2) return;
    // Begins from the pressed place, not the present one: the hand may already have left the point
    // it took hold of.
    startDrag(press_->place, event->modifiers());
  }
  // Whoever heard of the start may have taken the pointer away.
  if (press_) moveDrag(event->position());
}

void PreparationWaveformArea::mouseReleaseEvent(QMouseEvent* event) {
  if (event->button() == Qt::RightButton) {
    const auto point = pointHit(event->position());
    if (point && !press_) openMenu(shown()[*point], event->scenePosition());
    return;
  }
  if (!press_) return;
  // The press is over before any signal goes out, which is why endDrag() is given its place.
  const QPointF pressed = std::exchange(press_, std::nullopt)->place;
  if (drag_ != Drag::None) {
    endDrag(pressed);
    if (inside_) hover(event->position(), event->modifiers());
  } else if (!addPointOnLine(pressed)) {
    // A click on a point also ends here, since lineHit() gives way to points.
    seekSoon(event->position().x());
  }
}

void PreparationWaveformArea::mouseDoubleClickEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton || lane().isEmpty()) return;
  // Drops the press that belongs to this double click, so that its movement and release do nothing
  // more.
  press_.reset();
  seekWait_.stop();
  const auto hit = pointHit(event->position());
  if (!hit) {
    // On the line the new point takes the line's gain; elsewhere its gain comes from the height of
    // the click.
    if (!addPointOnLine(event->position())) addPoint(lane().pointAt(event->position()));
    return;
  }
  // The first click of this double click may just have added it.
  if (shown()[*hit] == justAdded_) return;
  menu_.reset();
  clearHover();
  OrvoVolumePoints points = shown();
  points.removeAt(*hit);
  commit(points);
}

void PreparationWaveformArea::seekSoon(double x) {
  // Worked out now, as the shown part of the timeline may move before the timer fires.
  clickedTime_ = lane().timelineTimeAt(x);
  seekWait_.start();
}

// The gain is the one the line already has there, so a straight stretch keeps its shape. Between
// gain 1 at 0 s and gain 0 at 4 s, a point at 1 s gets 0.75.
OrvoVolumePoint PreparationWaveformArea::placeOnLine(double time) const {
  return {OrvoVolumeCurves::Linear, time, envelopeGainAt(shown(), time)};
}

bool PreparationWaveformArea::addPointOnLine(QPointF place) {
  const auto line = lineHit(place);
  if (line) addPoint(placeOnLine(*line));
  return line.has_value();
}

void PreparationWaveformArea::addPoint(const OrvoVolumePoint& point) {
  clearHover();
  keepAsJustAdded(point);
  commit(withPoint(shown(), point));
}

void PreparationWaveformArea::keepAsJustAdded(const OrvoVolumePoint& point) {
  justAdded_ = point;
  justAddedTimer_.start();
}

// pending_ is set before the signal because the handler may answer at once: setPoints() clears it,
// and setSaving(true) makes it stay. If nobody is saving after the signal, the caller has had its
// say and the stored points show.
void PreparationWaveformArea::commit(const OrvoVolumePoints& points) {
  pending_ = points;
  Q_EMIT changed(points);
  if (!saving_) pending_.reset();
  showPoints();
}

// Drags

bool PreparationWaveformArea::passesThreshold(double distance) const {
  // A quick movement needs 12 pixels, a press held for 250 ms only 6. So 8 pixels do not count
  // after 100 ms but do after 300 ms. Needs press_ to be set.
  return distance >= 12 || (distance >= 6 && press_->since.elapsed() >= 250);
}

// Picks the drag by what lies under the press: a point, then the line with Alt, then the line,
// then empty space. Nothing is previewed yet; except for a scrub, that waits until moveDrag() sees
// the threshold passed.
void PreparationWaveformArea::startDrag(QPointF place, Qt::KeyboardModifiers modifiers) {
  const auto point = pointHit(place);
  const auto line = lineHit(place);
  dragBegun_ = dragAddedPoint_ = false;
  clearHover();
  if (point) {
    drag_ = Drag::Point;
    draggedPoint_ = point;
    working_ = shown();
  } else if (line && modifiers.testFlag(Qt::AltModifier)) {
    drag_ = Drag::Stretch;
    stretchTime_ = *line;
    // working_ stays empty until the stretch really moves, so one that never began leaves
    // endDrag() nothing to commit.
    stretchFrom_ = shown();
  } else if (line) {
    drag_ = Drag::Point;
    // The point is on screen from now on, and endDrag() commits it even if the threshold was never
    // passed.
    dragAddedPoint_ = true;
    const OrvoVolumePoint added = placeOnLine(*line);
    keepAsJustAdded(added);
    working_ = withPoint(shown(), added);
    // Looked up because withPoint() sorts the point in by time and may drop close neighbours.
    draggedPoint_ = working_->indexOf(added);
  } else if (canSlide_) {
    drag_ = Drag::Slide;
    slidBy_ = 0;
  } else {
    drag_ = Drag::Scrub;
    // A seek still waiting from an earlier click would otherwise make the playhead jump back
    // during the scrub.
    seekWait_.stop();
    Q_EMIT seekStart();
    Q_EMIT seek(lane().timelineTimeAt(place.x()));
  }
  // An added point changes bars and line; the other drags have so far changed only what the hand
  // is on.
  dragAddedPoint_ ? showPoints() : showHand();
}

void PreparationWaveformArea::moveDrag(QPointF place) {
  const QPointF moved = place - press_->place;
  if (drag_ == Drag::Scrub) {
    Q_EMIT seek(lane().timelineTimeAt(place.x()));
    return;
  }
  if (!dragBegun_) {
    // Only sideways movement counts for a slide, as moving up or down does not shift the track.
    if (!passesThreshold(drag_ == Drag::Slide ? std::abs(moved.x()) : std::hypot(moved.x(), moved.y())))
      return;
    dragBegun_ = true;
    updateCursor();
    if (drag_ == Drag::Slide) Q_EMIT slideStart();
  }
  if (drag_ == Drag::Slide) {
    // Tells only what came since the last call. With 1000 pixels showing 20 s, moving to 50 pixels
    // tells 1 s, and on to 60 another 0.2 s.
    const double pixels = moved.x() - std::exchange(slidBy_, moved.x());
    Q_EMIT slide(pixels / width() * (end_ - start_));
  } else if (drag_ == Drag::Stretch) {
    // Always from the points at the start: a stretch that was stopped at an end comes back from there.
    const double y = LaneGeometry::yOf(envelopeGainAt(stretchFrom_, stretchTime_)) + moved.y();
    // The height is that of the line at the start plus the hand's movement, so the line does not
    // jump to the pointer.
    showWorking(withStretchAt(stretchFrom_, stretchTime_, LaneGeometry::gainAt(y)));
  } else if (drag_ == Drag::Point) {
    // The point cannot pass its neighbours, so draggedPoint_ remains its index. Without room
    // between them the last working points stay.
    if (const auto next = withPointMoved(*working_, *draggedPoint_, lane().pointAt(place), duration_))
      showWorking(*next);
  }
}

void PreparationWaveformArea::showWorking(const OrvoVolumePoints& points) {
  working_ = points;
  showPoints();
  Q_EMIT preview(points);
}

void PreparationWaveformArea::endDrag(QPointF pressed) {
  // The drag's state is cleared before any signal, so a cancelDrag() that comes while handlers run
  // finds nothing to cancel.
  const Drag ended = std::exchange(drag_, Drag::None);
  const bool begun = std::exchange(dragBegun_, false);
  const auto edited = std::exchange(working_, std::nullopt);
  draggedPoint_.reset();
  if (ended == Drag::Scrub) Q_EMIT seekEnd();
  // slideStart() went out only once the threshold was passed, so the end is told only then.
  if (ended == Drag::Slide && begun) Q_EMIT slideEnd();
  // Also what equals `points`: the caller may show its preview there, and has not stored it yet.
  if (edited && (begun || dragAddedPoint_)) commit(*edited);
  // A press that hardly moved was a click.
  if (ended == Drag::Stretch && !begun) addPointOnLine(pressed);
  if (ended == Drag::Slide && !begun && !addPointOnLine(pressed)) seekSoon(pressed.x());
  edited ? showPoints() : showHand();
}

// Runs when the mouse grab is lost. Nothing is committed, and without press_ a later release
// neither adds a point nor seeks.
void PreparationWaveformArea::cancelDrag() {
  press_.reset();
  const Drag cancelled = std::exchange(drag_, Drag::None);
  if (cancelled == Drag::None) return;
  const bool begun = std::exchange(dragBegun_, false);
  const bool edited = std::exchange(working_, std::nullopt).has_value();
  draggedPoint_.reset();
  if (cancelled == Drag::Scrub) Q_EMIT seekCancel();
  if (cancelled == Drag::Slide && begun) Q_EMIT slideCancel();
  if (edited) Q_EMIT preview(points_);
  showPoints();
}

// The menu of a point

void PreparationWaveformArea::openMenu(const OrvoVolumePoint& point, QPointF place) {
  // The points may change while the menu is open: the point is looked for when an entry is chosen.
  const auto change = [this, point](const std::function<void(OrvoVolumePoints&, qsizetype)>& edit) {
    return [this, point, edit] {
      OrvoVolumePoints points = shown();
      const qsizetype index = points.indexOf(point);
      // A point that was moved, reshaped or removed in the meantime no longer matches, and the
      // entry then does nothing.
      if (index < 0) return;
      edit(points, index);
      Q_EMIT changed(points);
    };
  };
  // A point's curve shapes the way to the next point, which the last one does not have.
  const auto curve = [&](const QString& label, OrvoVolumeCurve value) {
    return ActionItem{
        .icon = QStringLiteral("audio_wave"),
        .label = label,
        .onTap = change([value](auto& points, qsizetype index) { points[index].curve = value; }),
        .isChecked = point.curve == value,
        .enabled = point != shown().last(),
        .disabledTooltip = QStringLiteral("Add a following point to shape this transition")};
  };
  menu_ = std::make_unique<ActionPopover>();
  menu_->setAnchor(this);
  menu_->setTargetRect({place, QSizeF(1, 1)});
  menu_->setGroups({{curve(QStringLiteral("Linear"), OrvoVolumeCurves::Linear),
                     curve(QStringLiteral("Smooth"), OrvoVolumeCurves::Smooth)},
                    {{.icon = QStringLiteral("trash"),
                      .label = QStringLiteral("Remove point"),
                      .onTap = change([](auto& points, qsizetype index) { points.removeAt(index); })}}});
  menu_->show();
}

// What shows

VolumeMarks PreparationWaveformArea::marks() const {
  VolumeMarks marks{.stretch = isStretching() ? stretchTime_ : hoveredLineTime_,
                    .adding = altHover_ ? std::nullopt : hoveredLineTime_,
                    .point = draggedPoint_ ? draggedPoint_ : hoveredPoint_,
                    .dragged = draggedPoint_.has_value()};
  // An empty optional compares as less than any number, so this touches only an index past the
  // end.
  if (marks.point >= shown().size()) marks.point.reset();  // Fewer points came while the hand rested.
  return marks;
}

void PreparationWaveformArea::repaintAll() {
  ground_->repaint();
  showPoints();
}

void PreparationWaveformArea::showPoints() {
  bars_->repaint();
  line_->repaint();
  showHand();
}

void PreparationWaveformArea::showHand() {
  const VolumeMarks now = marks();
  marks_->setVisible(now.stretch || now.point);
  // isVisible() is also false while a parent is hidden, which spares that repaint too.
  if (marks_->isVisible()) marks_->repaint();
  updateCursor();
  // Merely hovering the line shows a mark but does not count as active; a point or a begun stretch
  // does.
  const bool active = now.point || isStretching();
  if (active != std::exchange(reportedActive_, active)) Q_EMIT activeChanged(active);
  Q_EMIT readoutChanged();
}

// The first match wins. A slide closes the hand only past the threshold, while Alt over the line
// or a stretch shows the vertical arrows at once.
void PreparationWaveformArea::updateCursor() {
  if (drag_ == Drag::Slide && dragBegun_)
    setCursor(Qt::ClosedHandCursor);
  else if (drag_ == Drag::Stretch || altHover_)
    setCursor(Qt::SizeVerCursor);
  else if (draggedPoint_ || hoveredPoint_ || hoveredLineTime_)
    setCursor(Qt::ArrowCursor);
  else if (canSlide_)
    setCursor(Qt::OpenHandCursor);
  else
    unsetCursor();
}

// A stretch changes gains and no times, so only its gain is told. For a point the time is the
// timeline's: offset 10 and point time 2.5 give the timestamp of 12.5 s.
QString PreparationWaveformArea::readout() const {
  if (isStretching()) return gainText(placeOnLine(stretchTime_).gain);
  const auto index = marks().point;
  if (!index) return {};
  const OrvoVolumePoint& point = shown()[*index];
  return gainText(point.gain) + QStringLiteral(" · ") + timelineTimestamp(offset_ + point.time);
}

QPointF PreparationWaveformArea::readoutPlace() const {
  if (isStretching()) return lane().placeOf(placeOnLine(stretchTime_));
  const auto index = marks().point;
  return index ? lane().placeOf(shown()[*index]) : QPointF();
}

void PreparationWaveformArea::paintBars(QPainter& painter) const {
  QColor color = color_;
  color.setAlphaF(muted_ ? 0.25f : 1.f);
  const bool fromPeaks = waveform_.isEmpty();
  // Peaks stand in when there are no slots, and are drawn with a gain of 1. The item must be in a
  // window here, as its pixel ratio is needed.
  paintLaneBars(painter, lane(),
                fromPeaks ? slotsInLane(lane(), peaks_, peakSpan()) : slotsInLane(lane(), waveform_), shown(),
                fromPeaks ? 1 : gain_, color, reveal_.presentation(window()->effectiveDevicePixelRatio()));
}
