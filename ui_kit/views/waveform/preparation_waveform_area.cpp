/*
 * Shows a track's bars and its volume line, and turns the pointer into edits of that line, seeks
 * and slides. A left press is kept until it is released or cancelled. Once it has moved 2 pixels,
 * startDrag() picks one kind of drag, moveDrag() follows the pointer, and endDrag() or
 * cancelDrag() closes it. A press that stays in place adds a point on the line or seeks. Edits
 * live in `working_` during a drag and in `pending_` while they are being saved, until the owner's
 * `points_` take over. Most changes of state end in refresh(), which repaints, sets the cursor and
 * reports the readout.
 */
#include "ui_kit/views/waveform/preparation_waveform_area.h"

#include <QCursor>
#include <QGuiApplication>
#include <QPainterPath>
#include <QQuickWindow>
#include <QStyleHints>
#include <cmath>

#include "ui_kit/theme/theme.h"
#include "ui_kit/views/menus/action_popover.h"
#include "ui_kit/views/waveform/timeline_timestamp.h"

/// The bars and the line are pictures of their own, so that what moves over the line repaints no bar.
struct PreparationWaveformArea::Layer : PictureItem {
  // Which picture a layer paints is given as a method of the area, so bars and line share this one
  // type.
  Layer(PreparationWaveformArea* area, void (PreparationWaveformArea::*paintIt)(QPainter&) const)
      : PictureItem(area), area(area), paintIt(paintIt) {}
  void paint(QPainter& painter) const override { (area->*paintIt)(painter); }
  using PictureItem::repaint;

  PreparationWaveformArea* area;
  void (PreparationWaveformArea::*paintIt)(QPainter&) const;
};

PreparationWaveformArea::PreparationWaveformArea(QQuickItem* parent)
    : QQuickItem(parent),
      bars_(new Layer(this, &PreparationWaveformArea::paintBars)),
      line_(new Layer(this, &PreparationWaveformArea::paintLine)) {
  setImplicitHeight(laneHeight);
  // The vertical scale is reckoned from `laneHeight` and not from height(), so the item takes that
  // height itself.
  setHeight(laneHeight);
  setAcceptedMouseButtons(Qt::LeftButton | Qt::RightButton);
  setAcceptHoverEvents(true);
  justAddedTimer_.setSingleShot(true);
  // Long enough for the second click of a double click to find the point that the first one added:
  // an interval of 500 ms stays 500, one of 200 becomes 300.
  justAddedTimer_.setInterval(std::max(300, QGuiApplication::styleHints()->mouseDoubleClickInterval()));
  connect(&justAddedTimer_, &QTimer::timeout, this, [this] { justAdded_.reset(); });

  // The blocks depend on the activity and on the span it covers, so both signals below look for
  // them again.
  const auto findSpeech = [this] { speech_ = preparationActivityBlocks(activity_, peakSpan()); };
  connect(this, &PreparationWaveformArea::activityInputChanged, this, [=, this] {
    findSpeech();
    bars_->repaint();
  });
  // Without given peak times the span follows the visible range, so a scroll can move the speech
  // blocks too.
  connect(this, &PreparationWaveformArea::placeChanged, this, [=, this] {
    findSpeech();
    refresh(true);
  });
  connect(this, &PreparationWaveformArea::barsInputChanged, bars_, &Layer::repaint);
  connect(&reveal_, &WaveformReveal::changed, bars_, &Layer::repaint);
  // The bars' background and the line's colour both come from the theme, so both layers repaint.
  connect(&Theme::instance(), &Theme::changed, this, [this] { refresh(true); });
}

PreparationWaveformArea::~PreparationWaveformArea() = default;

// Inputs

void PreparationWaveformArea::setWaveform(const WaveformSlots& slots) {
  if (slots == waveform_) return;
  waveform_ = slots;
  // The reveal learns of the new slots before the signal makes the bars repaint.
  reveal_.setSlots(slots);
  Q_EMIT barsInputChanged();
}

void PreparationWaveformArea::setPoints(const OrvoVolumePoints& points) {
  // Equal points leave `pending_` alone: an edit that is still being saved stays on show when the
  // old points are set again.
  if (points == points_) return;
  points_ = points;
  // New points from the owner replace the edit that was waiting for them.
  pending_.reset();
  refresh(true);
  Q_EMIT pointsChanged();
}

void PreparationWaveformArea::setSaving(bool saving) {
  if (saving == saving_) return;
  saving_ = saving;
  // When saving ends without new points, as after a failed save, the edit is dropped and the line
  // goes back to `points_`.
  if (!saving && pending_) {
    pending_.reset();
    refresh(true);
  }
  Q_EMIT savingChanged();
}

void PreparationWaveformArea::geometryChange(const QRectF& now, const QRectF& before) {
  QQuickItem::geometryChange(now, before);
  bars_->setSize(now.size());
  line_->setSize(now.size());
  // The readout's place is reckoned from the width, so it moves with the size.
  Q_EMIT readoutChanged();
}

void PreparationWaveformArea::itemChange(ItemChange change, const ItemChangeData& value) {
  QQuickItem::itemChange(change, value);
  if (change == ItemVisibleHasChanged) reveal_.setVisible(value.boolValue);
}

// Geometry

double PreparationWaveformArea::xOf(double trackTime) const {
  // `offset_` is where the track begins on the timeline. With an offset of 10, a view from 0 to
  // 100 seconds and a width of 1000, track second 15 lies at 250. An empty view gives 0 instead of
  // a division by zero.
  return end_ > start_ ? (offset_ + trackTime - start_) / (end_ - start_) * width() : 0;
}

double PreparationWaveformArea::gainAt(double y) const {
  // There are 8 pixels of margin above and below: y = 8 gives 2, the middle 1 and `laneHeight` - 8
  // gives 0. Places in the margins are held at 2 or 0.
  return std::clamp((laneHeight - 8 - y) / (laneHeight - 16) * 2, 0.0, 2.0);
}

OrvoVolumePoint PreparationWaveformArea::pointAt(QPointF place) const {
  // The inner max keeps the bounds of the clamp in order should the duration be negative.
  return {OrvoVolumeCurves::Linear, std::clamp(trackTimeAt(place.x()), 0.0, std::max(0.0, duration_)),
          gainAt(place.y())};
}

// The gain is read off the line, so a point put here keeps the volume of that moment.
OrvoVolumePoint PreparationWaveformArea::placeOnLine(double time) const {
  return {OrvoVolumeCurves::Linear, time, envelopeGainAt(shown(), time)};
}

qsizetype PreparationWaveformArea::pointHit(QPointF place) const {
  const auto& points = shown();
  // The first point within 12 pixels wins, not the nearest: where two are in reach, it is the
  // earlier one.
  for (qsizetype i = 0; i < points.size(); i++)
    if (std::hypot(xOf(points[i].time) - place.x(), yOf(points[i].gain) - place.y()) <= 12) return i;
  return -1;
}

std::optional<double> PreparationWaveformArea::lineHit(QPointF place) const {
  const double time = trackTimeAt(place.x());
  // Written as a negation so that a time that is not a number is turned away as well.
  if (!(time >= 0 && time <= duration_)) return std::nullopt;
  // The distance is measured straight up or down, not to the nearest part of a steep line.
  if (std::abs(yOf(envelopeGainAt(shown(), time)) - place.y()) > 6) return std::nullopt;
  return time;
}

// The seconds of the track that `peaks_` and `activity_` cover. NaN means that an end was not
// given, and the visible end stands in, held inside the track: with an offset of 10, a view from 0
// to 60 and a duration of 30, the span is 0 to 30.
TimeRange PreparationWaveformArea::peakSpan() const {
  const auto visible = [this](double timeline) {
    return std::clamp(timeline - offset_, 0.0, std::max(0.0, duration_));
  };
  return {Seconds(std::isnan(peakStart_) ? visible(start_) : peakStart_),
          Seconds(std::isnan(peakEnd_) ? visible(end_) : peakEnd_)};
}

// The pointer without a button

void PreparationWaveformArea::hoverEnterEvent(QHoverEvent* event) {
  inside_ = true;
  hover(event->position(), event->modifiers());
  // hover() returns early when its targets stay the same, but the line also looks different when
  // the pointer is inside.
  refresh();
}

void PreparationWaveformArea::hoverMoveEvent(QHoverEvent* event) {
  hover(event->position(), event->modifiers());
}

void PreparationWaveformArea::hoverLeaveEvent(QHoverEvent*) {
  inside_ = false;
  clearHover();
  refresh();
}

void PreparationWaveformArea::hover(QPointF place, Qt::KeyboardModifiers modifiers) {
  // During a drag the targets stay cleared. endDrag() calls this again once the drag is over.
  if (drag_ != Drag::None) return;
  const qsizetype point = pointHit(place);
  // A point goes before the line it lies on, here as in startDrag() and addPointOnLine().
  const auto line = point < 0 ? lineHit(place) : std::nullopt;
  const bool alt = line && modifiers.testFlag(Qt::AltModifier);
  if (point == hoveredPoint_ && line == hoveredLineTime_ && alt == altHover_) return;
  hoveredPoint_ = point;
  hoveredLineTime_ = line;
  altHover_ = alt;
  refresh();
}

// Repaints nothing: callers follow it with refresh(), commit() or another step that does.
void PreparationWaveformArea::clearHover() {
  hoveredPoint_ = -1;
  hoveredLineTime_.reset();
  altHover_ = false;
}

// Clicks

void PreparationWaveformArea::mousePressEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton) return;
  // Keeps a parent that scrolls from taking over the pointer in the middle of a drag.
  setKeepMouseGrab(true);
  press_ = Press{event->position(), {}};
  press_->since.start();
}

void PreparationWaveformArea::mouseMoveEvent(QMouseEvent* event) {
  if (!press_) return;
  if (drag_ == Drag::None) {
    // Below 2 pixels the press is still a click.
    if (QLineF(press_->place, event->position()).length() < 2) return;
    // The drag starts from where the button went down, so it takes hold of what was there and not
    // of what the pointer has reached since.
    startDrag(press_->place, event->modifiers());
  }
  moveDrag(event->position());
}

void PreparationWaveformArea::mouseReleaseEvent(QMouseEvent* event) {
  // The right button acts on release and leaves a running left press as it is.
  if (event->button() == Qt::RightButton) {
    const qsizetype point = pointHit(event->position());
    if (point >= 0) openMenu(shown()[point], event->scenePosition());
    return;
  }
  if (!press_) return;
  if (drag_ != Drag::None)
    endDrag(event->position());
  else if (!addPointOnLine(press_->place))
    Q_EMIT seek(timelineTimeAt(event->position().x()));
  // endDrag() still reads the place of the press, so it is cleared last.
  press_.reset();
}

void PreparationWaveformArea::mouseDoubleClickEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton) return;
  // Without a press, the release that ends the double click neither seeks nor adds another point.
  press_.reset();
  const qsizetype hit = pointHit(event->position());
  if (hit < 0) {
    const auto line = lineHit(event->position());
    // Near the line the new point is put on it, elsewhere at the height of the pointer.
    const OrvoVolumePoint point = line ? placeOnLine(*line) : pointAt(event->position());
    clearHover();
    // Marked here too, so that another double click right after it does not remove the point.
    keepAsJustAdded(point);
    return commit(withPoint(shown(), point));
  }
  // The first click of this double click may just have added it.
  if (shown()[hit] == justAdded_) return;
  menu_.reset();
  clearHover();
  OrvoVolumePoints points = shown();
  points.removeAt(hit);
  commit(points);
}

// Returns false on a point or away from the line, and callers then seek.
bool PreparationWaveformArea::addPointOnLine(QPointF place) {
  const auto line = pointHit(place) < 0 ? lineHit(place) : std::nullopt;
  if (!line) return false;
  const OrvoVolumePoint point = placeOnLine(*line);
  // Takes away the ring of the hover, since the point itself now stands there.
  hoveredLineTime_.reset();
  keepAsJustAdded(point);
  commit(withPoint(shown(), point));
  return true;
}

void PreparationWaveformArea::keepAsJustAdded(const OrvoVolumePoint& point) {
  justAdded_ = point;
  // Starting a running timer begins its interval anew, so the newest point gets the full time.
  justAddedTimer_.start();
}

void PreparationWaveformArea::commit(const OrvoVolumePoints& points) {
  // Set before the signal, because a slot may call setPoints() or setSaving() while it is being
  // sent.
  pending_ = points;
  refresh(true);
  Q_EMIT changed(points);
  // If the owner began saving, the edit stays on show until setPoints() or setSaving(false) clears
  // it. If new points have already arrived, there is nothing left to drop. Otherwise nobody took
  // the edit, and the line returns to `points_`.
  if (saving_ || !pending_) return;
  pending_.reset();
  refresh(true);
}

// Drags

bool PreparationWaveformArea::passesThreshold(double distance) const {
  // A short move counts once the button has been held: 8 pixels are too few after 100 ms but
  // enough after 300 ms. Needs a press.
  return distance >= 12 || (distance >= 6 && press_->since.elapsed() >= 250);
}

// Chooses by what was under the press: a point, then the line with Alt, then the line alone, then
// sliding if it is allowed, and otherwise scrubbing. The edit or slide itself waits for the
// threshold in moveDrag().
void PreparationWaveformArea::startDrag(QPointF place, Qt::KeyboardModifiers modifiers) {
  dragBegun_ = false;
  const qsizetype point = pointHit(place);
  const auto line = point < 0 ? lineHit(place) : std::nullopt;
  clearHover();
  if (point >= 0) {
    drag_ = Drag::Point;
    draggedPoint_ = point;
    working_ = shown();
  } else if (line && modifiers.testFlag(Qt::AltModifier)) {
    drag_ = Drag::Stretch;
    stretchTime_ = *line;
    // `working_` stays empty until the stretch moves, which lets endDrag() treat an unmoved one as
    // a click.
    stretchFrom_ = shown();
  } else if (line) {
    drag_ = Drag::Point;
    const OrvoVolumePoint added = placeOnLine(*line);
    keepAsJustAdded(added);
    // The new point is in `working_` at once, so letting go before the threshold still commits it.
    working_ = withPoint(shown(), added);
    // Looked up by value, since withPoint() may remove close neighbours and so shift the indexes.
    draggedPoint_ = working_->indexOf(added);
  } else if (canSlide_) {
    drag_ = Drag::Slide;
    slidBy_ = 0;
  } else {
    drag_ = Drag::Scrub;
    // Scrubbing has no threshold, so its start is announced here and the first seek follows at
    // once.
    Q_EMIT seekStart();
    Q_EMIT seek(timelineTimeAt(place.x()));
  }
  refresh(true);
}

void PreparationWaveformArea::moveDrag(QPointF place) {
  const QPointF moved = place - press_->place;
  if (drag_ == Drag::Scrub) {
    Q_EMIT seek(timelineTimeAt(place.x()));
    return;
  }
  if (!dragBegun_) {
    // A slide follows the time axis, so just its horizontal way counts.
    if (!passesThreshold(drag_ == Drag::Slide ? std::abs(moved.x()) : std::hypot(moved.x(), moved.y())))
      return;
    dragBegun_ = true;
    // Sent after the threshold. endDrag() and cancelDrag() check the same flag, so an end or a
    // cancel has a start before it.
    if (drag_ == Drag::Slide) Q_EMIT slideStart();
  }
  if (drag_ == Drag::Slide) {
    // Each signal carries the way since the last one: with 50 seconds over 1000 pixels, going from
    // 20 to 30 pixels sends 0.5 seconds. The first one includes the way up to the threshold.
    const double seconds = (moved.x() - slidBy_) / width() * (end_ - start_);
    slidBy_ = moved.x();
    // This branch returns before refresh(), so the closed hand is set here.
    updateCursor();
    Q_EMIT slide(seconds);
    return;
  }
  if (drag_ == Drag::Stretch) {
    // Always from the points at the start: a stretch that was stopped at an end comes back from there.
    const double level = gainAt(yOf(envelopeGainAt(stretchFrom_, stretchTime_)) + moved.y());
    // `level` is the volume at the grabbed moment plus the pointer's vertical way. The line
    // therefore does not jump to the pointer, which may have caught it up to 6 pixels off.
    working_ = withStretchAt(stretchFrom_, stretchTime_, level);
  } else {
    const auto next = withPointMoved(*working_, draggedPoint_, pointAt(place), duration_);
    // Without room between the neighbours the point stays at its last good place, and no preview
    // is sent.
    if (!next) return;
    working_ = next;
  }
  refresh(true);
  Q_EMIT preview(*working_);
}

void PreparationWaveformArea::endDrag(QPointF place) {
  // The state of the drag is cleared before any signal goes out, so slots that call back find no
  // drag running.
  const Drag ended = std::exchange(drag_, Drag::None);
  const bool begun = std::exchange(dragBegun_, false);
  const auto edited = std::exchange(working_, std::nullopt);
  draggedPoint_ = -1;
  if (ended == Drag::Scrub) Q_EMIT seekEnd();
  if (ended == Drag::Slide && begun) Q_EMIT slideEnd();
  // A point that was grabbed but not moved leaves equal points, and nothing is committed.
  if (edited && *edited != shown())
    commit(*edited);
  else if (ended == Drag::Stretch)
    addPointOnLine(press_->place);
  else if (ended == Drag::Slide && !begun && !addPointOnLine(press_->place))
    Q_EMIT seek(timelineTimeAt(press_->place.x()));
  // The targets were not followed during the drag, so they are found again at the pointer. Alt is
  // read again with the next hover.
  hover(place, {});
  refresh(true);
}

void PreparationWaveformArea::cancelDrag() {
  // Cleared first: later moves and the release find no press and do nothing.
  press_.reset();
  const Drag cancelled = std::exchange(drag_, Drag::None);
  if (cancelled == Drag::None) return;
  const bool begun = std::exchange(dragBegun_, false);
  const bool edited = working_.has_value();
  working_.reset();
  draggedPoint_ = -1;
  if (cancelled == Drag::Scrub) Q_EMIT seekCancel();
  if (cancelled == Drag::Slide && begun) Q_EMIT slideCancel();
  // Previews may have gone out with the edited points. This one puts listeners back to the owner's
  // points.
  if (edited) Q_EMIT preview(points_);
  refresh(true);
}

// The menu of a point

void PreparationWaveformArea::openMenu(const OrvoVolumePoint& point, QPointF place) {
  // The points may change while the menu is open: the point is looked for when an entry is chosen.
  const auto change = [this, point](const std::function<void(OrvoVolumePoints&, qsizetype)>& edit) {
    // The entry holds its own copies of the point and the edit, since it runs after openMenu() has
    // returned.
    return [this, point, edit] {
      OrvoVolumePoints points = shown();
      const qsizetype index = points.indexOf(point);
      // A point that was moved, reshaped or removed in the meantime no longer compares equal, and
      // the entry does nothing.
      if (index < 0) return;
      edit(points, index);
      Q_EMIT changed(points);
    };
  };
  // A curve shapes the way to the next point, so these entries are disabled for the last one.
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

void PreparationWaveformArea::refresh(bool barsToo) {
  // Hovering changes the line alone. The bars are asked to repaint when volume, view or theme may
  // have changed.
  if (barsToo) bars_->repaint();
  line_->repaint();
  updateCursor();
  // A grabbed point counts at once, a stretch not before it has passed the threshold.
  const bool active = draggedPoint_ >= 0 || hoveredPoint_ >= 0 || (drag_ == Drag::Stretch && dragBegun_);
  if (active != reportedActive_) {
    // Stored before the signal, so a slot that leads back here does not send it twice.
    reportedActive_ = active;
    Q_EMIT activeChanged(active);
  }
  Q_EMIT readoutChanged();
}

void PreparationWaveformArea::updateCursor() {
  // The order is a ranking: a running drag goes before what is hovered, and that before the plain
  // lane.
  if (drag_ == Drag::Slide && dragBegun_)
    setCursor(Qt::ClosedHandCursor);
  else if (drag_ == Drag::Stretch || altHover_)
    setCursor(Qt::SizeVerCursor);
  else if (draggedPoint_ >= 0 || hoveredPoint_ >= 0 || hoveredLineTime_)
    setCursor(Qt::ArrowCursor);
  else if (canSlide_)
    setCursor(Qt::OpenHandCursor);
  else
    unsetCursor();
}

QString PreparationWaveformArea::readout() const {
  if (drag_ == Drag::Stretch && dragBegun_) return gainText(envelopeGainAt(shown(), stretchTime_));
  const qsizetype index = draggedPoint_ >= 0 ? draggedPoint_ : hoveredPoint_;
  // The list may have become shorter since the index was found.
  if (index < 0 || index >= shown().size()) return {};
  const OrvoVolumePoint& point = shown()[index];
  // The time shown is that of the timeline: with an offset of 60, a point at 7.25 seconds reads
  // "01:07.250".
  return gainText(point.gain) + QStringLiteral(" · ") + timelineTimestamp(offset_ + point.time);
}

QPointF PreparationWaveformArea::readoutPlace() const {
  if (drag_ == Drag::Stretch) return {xOf(stretchTime_), yOf(envelopeGainAt(shown(), stretchTime_))};
  const qsizetype index = draggedPoint_ >= 0 ? draggedPoint_ : hoveredPoint_;
  if (index < 0 || index >= shown().size()) return {};
  return {xOf(shown()[index].time), yOf(shown()[index].gain)};
}

void PreparationWaveformArea::paintBars(QPainter& painter) const {
  if (end_ <= start_ || width() <= 0) return;
  painter.setClipRect(boundingRect());
  painter.setRenderHint(QPainter::Antialiasing, false);
  painter.fillRect(QRectF(QPointF(xOf(0), 0), QPointF(xOf(duration_), laneHeight)), Theme::instance().bg2());
  for (const TimeRange& block : speech_) {
    // Activity may reach past the end of the track, so its last block is cut there.
    const double left = xOf(block.start.count()), right = xOf(std::min(block.end.count(), duration_));
    if (right > 0 && left < width())
      paintWaveformHighlight(painter, QRectF(QPointF(left, 0), QPointF(right, laneHeight)), color_, muted_);
  }

  std::vector<TimelineWaveformSlot> slots;
  if (!waveform_.isEmpty()) {
    // What is shown, with one slot more on each side.
    const auto earlier = [](const TimelineWaveformSlot& slot, double time) {
      return slot.timelineSeconds < time;
    };
    const auto& all = waveform_.items();
    // Slots count in seconds of the track, so the offset is taken off the visible range before the
    // search.
    auto first = std::lower_bound(all.begin(), all.end(), start_ - offset_, earlier);
    auto last = std::lower_bound(first, all.end(), end_ - offset_, earlier);
    // With slots at 0.5, 1.5, 2.5 and so on and a view from 2 to 4, this takes 1.5 to 4.5. The
    // checks keep the iterators inside the list.
    slots.assign(first == all.begin() ? first : first - 1, last == all.end() ? last : last + 1);
  } else {
    const TimeRange span = peakSpan();
    // Each peak stands in the middle of its share: four peaks over 8 seconds stand at 1, 3, 5 and
    // 7. The max avoids dividing by zero when there are none.
    const double step = span.length().count() / double(std::max<qsizetype>(1, peaks_.size()));
    slots.reserve(peaks_.size());
    for (qsizetype i = 0; i < peaks_.size(); i++)
      slots.push_back({span.start.count() + (double(i) + 0.5) * step, -peaks_[i], peaks_[i]});
  }
  if (!shown().isEmpty()) {
    // One walk serves the whole loop because the slots are in ascending time.
    EnvelopeWalk envelope(shown());
    for (TimelineWaveformSlot& slot : slots) {
      const double factor = envelope.gainAt(slot.timelineSeconds);
      // Raised bars stop at full reach: 0.7 at a gain of 2 becomes 1, not 1.4.
      slot.minAmplitude = std::clamp(slot.minAmplitude * factor, -1.0, 1.0);
      slot.maxAmplitude = std::clamp(slot.maxAmplitude * factor, -1.0, 1.0);
    }
  }
  QColor color = color_;
  color.setAlphaF(muted_ ? 0.25f : 1.f);
  // `gain_` scales the slots of a waveform but not plain peaks. The factor 0.84 leaves space above
  // and below a full bar.
  paintWaveformEnvelope(
      painter, size(), [color](double) { return color; },
      reveal_.presentation(window() ? window()->effectiveDevicePixelRatio() : 1), slots,
      [this](double time) { return xOf(time); }, (waveform_.isEmpty() ? 1 : gain_) * 0.84);
}

void PreparationWaveformArea::paintLine(QPainter& painter) const {
  if (end_ <= start_ || width() <= 0) return;
  const QColor color = QColor::fromRgb(Theme::instance().dark() ? 0xFFFCFCFC : 0xFF303030);
  const auto faint = [color](double alpha) {
    QColor result = color;
    result.setAlphaF(float(alpha));
    return result;
  };
  painter.setClipRect(boundingRect());

  const OrvoVolumePoints& points = shown();
  OrvoVolumePoints stops = points;
  // The two extra stops carry the first and last gain flat to the ends of the track. They also
  // ensure a segment to draw when there are no points: a flat line at 1. Point i is stop i + 1.
  stops.prepend({OrvoVolumeCurves::Linear, 0, points.isEmpty() ? 1 : points.first().gain});
  stops.append({OrvoVolumeCurves::Linear, duration_, points.isEmpty() ? 1 : points.last().gain});
  const auto addSegment = [this, &stops](QPainterPath& path, qsizetype to) {
    const QPointF a(xOf(stops[to - 1].time), yOf(stops[to - 1].gain)),
        b(xOf(stops[to].time), yOf(stops[to].gain));
    // With handles a third of the way in, level with their ends, the curve leaves and arrives flat
    // and passes halfway between both heights in its middle.
    const double third = (b.x() - a.x()) / 3;
    if (stops[to - 1].curve == OrvoVolumeCurves::Smooth)
      path.cubicTo(a + QPointF(third, 0), b - QPointF(third, 0), b);
    else
      path.lineTo(b);
  };
  const auto startOf = [&](qsizetype to) {
    return QPointF(xOf(stops[to - 1].time), yOf(stops[to - 1].gain));
  };

  QPainterPath line(startOf(1));
  for (qsizetype i = 1; i < stops.size(); i++) addSegment(line, i);
  const bool clear = !points.isEmpty() || inside_;
  painter.setBrush(Qt::NoBrush);
  painter.setPen(QPen(faint(clear ? 0.85 : 0.45), clear ? 1.25 : 0.5));
  painter.drawPath(line);

  // During a stretch the grabbed segment stays strong even when the pointer moves away from it
  // sideways.
  const auto emphasised = drag_ == Drag::Stretch ? std::optional(stretchTime_) : hoveredLineTime_;
  if (emphasised) {
    // Finds the stop that ends the segment: with stops at 0, 10, 20 and 30, the moment 12 gives 2,
    // the segment from 10 to 20. The last stop is the limit.
    qsizetype to = 1;
    while (to < stops.size() - 1 && stops[to].time < *emphasised) to++;
    QPainterPath segment(startOf(to));
    addSegment(segment, to);
    painter.setPen(QPen(color, 2));
    painter.drawPath(segment);
  }
  // The ring shows where a click would add a point. With Alt a drag stretches the line, so it is
  // left out.
  if (hoveredLineTime_ && !altHover_ && drag_ == Drag::None) {
    painter.setPen(QPen(color, 1.25));
    painter.setBrush(Theme::instance().bg2());
    painter.drawEllipse(QPointF(xOf(*hoveredLineTime_), yOf(envelopeGainAt(points, *hoveredLineTime_))), 4,
                        4);
  }
  painter.setPen(Qt::NoPen);
  for (qsizetype i = 0; i < points.size(); i++) {
    const QPointF place(xOf(points[i].time), yOf(points[i].gain));
    const bool dragged = i == draggedPoint_, hovered = i == hoveredPoint_;
    // The halo is drawn first, so the dot lies on top of it.
    if (dragged || hovered) {
      painter.setBrush(faint(dragged ? 0.28 : 0.18));
      painter.drawEllipse(place, dragged ? 9 : 8, dragged ? 9 : 8);
    }
    painter.setBrush(color);
    painter.drawEllipse(place, dragged || hovered ? 5 : 4, dragged || hovered ? 5 : 4);
  }
}
