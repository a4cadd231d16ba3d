/*
 * Draws the lanes as separate picture items and decides which of them need a new picture. show()
 * keeps the geometry, places the ruler and the layers by its bands and asks for the waveforms and
 * levels of the clips near the view. paint() later reads that same geometry together with the
 * content, the selection and the pointer, so these are stored before a repaint is asked for. New
 * waveforms, levels, selections and hovers repaint the lanes they concern, while a change of theme
 * repaints all layers.
 */
#include "ui_kit/views/editor/timeline/view/timeline_layers.h"

#include <QQuickWindow>

#include "ui_kit/theme/motion.h"
#include "ui_kit/theme/theme.h"
#include "ui_kit/views/editor/timeline/markers/timeline_ruler.h"

using namespace std::chrono_literals;

namespace {

constexpr TimelineLane clipLanes[] = {TimelineLane::Music, TimelineLane::Noise,
                                      TimelineLane::BackgroundMusic};

/// Shows where separated sound exists, for those who work on the separation.
bool showsStemCoverage() {
  // Read once, at the first call, so setting the variable later changes nothing in a running
  // process. Being set is enough, even to an empty value.
  static const bool shows = qEnvironmentVariableIsSet("ORVO_STEM_COVERAGE_OVERLAY");
  return shows;
}

}  // namespace

// Has no drawing of its own: it hands the painter and its height back to TimelineLayers::paint().
// The callback holds a plain `this`, which is valid because TimelineLayers owns the layers.
struct TimelineLayers::Layer : PictureItem {
  Layer(QQuickItem* timeline, TimelineLane lane, std::function<void(QPainter&, double)> paintIt)
      : PictureItem(timeline), lane(lane), paintIt(std::move(paintIt)) {
    setZ(-1);  // Below all that the timeline's view adds.
  }
  void paint(QPainter& painter) const override { paintIt(painter, height()); }
  using PictureItem::repaint;

  TimelineLane lane;
  std::function<void(QPainter&, double)> paintIt;
};

TimelineLayers::TimelineLayers(QQuickItem* timeline, std::shared_ptr<TimelineContent> content, Clock& clock)
    : timeline_(timeline), content_(std::move(content)), clock_(clock), ruler_(new TimelineRuler(timeline)) {
  ruler_->setParent(this);
  ruler_->setZ(-1);
  using enum TimelineLane;
  for (const TimelineLane lane : {Speakers, Media, Music, Noise, BackgroundMusic})
    layers_.push_back(std::make_unique<Layer>(
        timeline, lane, [this, lane](QPainter& on, double height) { paint(lane, on, height); }));
  // Captures no more than `this`, so the connections below can keep copies of it after the
  // constructor has returned.
  const auto repaintClips = [this] {
    for (const TimelineLane lane : clipLanes) repaintLane(lane);
  };
  connect(content_->waveforms.get(), &TimelineWaveforms::recordingChanged, this, [this] {
    reveal_.setSlots(content_->waveforms->recording());
    repaintLane(Media);
  });
  connect(content_->waveforms.get(), &TimelineWaveforms::clipsChanged, this, [this, repaintClips] {
    // One slot stands for all: it keeps the shimmer going.
    clipReveal_.setSlots(content_->waveforms->isAnyClipPending()
                             ? WaveformSlots({{.status = TimelineWaveformStatus::Pending}})
                             : WaveformSlots());
    repaintClips();
  });
  connect(content_->levels.get(), &TimelineLevels::changed, this, repaintClips);
  connect(&reveal_, &WaveformReveal::changed, this, [this] { repaintLane(Media); });
  connect(&clipReveal_, &WaveformReveal::changed, this, repaintClips);
  // Goes past repaintLane() so that hidden layers don't keep a picture in the old colours either.
  connect(&Theme::instance(), &Theme::changed, this, [this] {
    for (const auto& layer : layers_) layer->repaint();
  });
}

// Defined here because destroying the layers needs the complete Layer type, which the header only
// declares.
TimelineLayers::~TimelineLayers() = default;

void TimelineLayers::coverRuler(QPointF place) { ruler_->setCovered(place); }

// The geometry is stored first, as painting, the pointer's lookup and the pills' ticker read it
// from the member.
void TimelineLayers::show(const TimelineGeometry& geometry) {
  geometry_ = geometry;
  const bool shows = !geometry.isCollapsed() && geometry.viewportWidth > 0;
  const auto ruler = geometry.band(TimelineLane::Ruler);
  ruler_->setVisible(shows);
  ruler_->setPosition({0, ruler.top});
  ruler_->setSize({geometry.viewportWidth, ruler.height});
  ruler_->show(geometry.pixelsPerSecond, geometry.duration, geometry.xOf(Seconds(0)));

  // The pills are laid out before the layers are repainted, since the speakers' lane paints what
  // `pills` shows at that time.
  content_->pills.show(geometry, clock_.elapsed(), !Motion::instance().reduced());
  // One ticker serves a whole movement. Further calls while it runs leave it alone, and
  // movePills() ends it.
  if (content_->pills.isMoving() && !pillTicker_) pillTicker_ = clock_.every(16ms, [this] { movePills(); });
  for (const auto& layer : layers_) {
    const auto band = geometry.band(layer->lane);
    layer->setVisible(shows && geometry.has(layer->lane));
    layer->setPosition({0, band.top});
    layer->setSize({geometry.viewportWidth, band.height});
    // Visibility was set just above, so a lane that has just appeared gets its picture here, and a
    // hidden one costs nothing.
    if (layer->isVisible()) layer->repaint();
  }
  reveal_.setVisible(shows);
  clipReveal_.setVisible(shows);
  if (shows) askForSound();
}

// Waveforms are asked for all clips found near the view, levels for just those wide enough to
// carry a label. Zooming out therefore shortens the second list before the first.
void TimelineLayers::askForSound() {
  std::vector<const ClipPiece*> near, labelled;
  for (const TimelineLane lane : clipLanes)
    for (const ClipPiece* piece : content_->clips.inView(lane, geometry_, 0.5)) {
      near.push_back(piece);
      if (ClipLanes::widthOf(*piece, geometry_) > labelledClipWidth) labelled.push_back(piece);
    }
  content_->waveforms->show(geometry_, near);
  content_->levels->show(labelled);
}

void TimelineLayers::movePills() {
  content_->pills.show(geometry_, clock_.elapsed(), true);
  repaintLane(TimelineLane::Speakers);
  // Checked after the repaint, so the pills' final places are painted before the ticker stops.
  if (!content_->pills.isMoving()) pillTicker_.reset();
}

void TimelineLayers::setSelected(std::optional<TimeRange> selected) {
  if (selected == std::exchange(selected_, selected)) return;
  repaintLane(TimelineLane::Media);
}

// What stands out is remembered by lane and start time, not by address, so it can still be
// compared after the clips were replaced. Moving within one clip repaints nothing.
void TimelineLayers::setPointer(std::optional<QPointF> place) {
  pointer_ = place;
  decltype(hovered_) now;
  const auto lane = place ? geometry_.laneAt(place->y()) : std::nullopt;
  if (lane == TimelineLane::Speakers) {
    // The clip branch below relies on the order of the enum: lanes after Media are searched for
    // clips.
    if (const auto* pill = content_->pills.at(place->x())) now = {*lane, pill->span.start};
  } else if (lane && *lane > TimelineLane::Media) {
    if (const auto* piece = content_->clips.at(*lane, place->x(), geometry_))
      now = {*lane, piece->span.start};
  }
  const auto before = std::exchange(hovered_, now);
  if (before == now) return;
  // From one music clip to another the lane is repainted once, from music to noise both lanes are.
  // Leaving a clip for an empty place repaints the lane it was in.
  if (before) repaintLane(before->first);
  if (now && (!before || before->first != now->first)) repaintLane(now->first);
}

// Hidden layers are skipped, as show() repaints them when they appear.
void TimelineLayers::repaintLane(TimelineLane lane) {
  for (const auto& layer : layers_)
    if (layer->lane == lane && layer->isVisible()) layer->repaint();
}

// Needs the timeline to be in a window, whose pixel ratio is read anew at each call.
WaveformPresentation TimelineLayers::presentation(const WaveformReveal& reveal) const {
  return reveal.presentation(timeline_->window()->effectiveDevicePixelRatio());
}

// The pill or clip under the pointer is looked up afresh here, so it fits the content being
// painted and not the one of the last pointer move.
void TimelineLayers::paint(TimelineLane lane, QPainter& painter, double height) const {
  const bool underPointer = pointer_ && geometry_.laneAt(pointer_->y()) == lane;
  if (lane == TimelineLane::Media) {
    static const std::vector<TimeRange> none;
    return paintMediaStrip(painter, geometry_, height,
                           {content_->waveforms->recording(), content_->clips.music(), content_->imported,
                            showsStemCoverage() ? content_->clips.clips().stemCoverage : none, selected_},
                           presentation(reveal_));
  }
  if (lane == TimelineLane::Speakers)
    paintSpeakerPills(painter, content_->pills.shown(),
                      underPointer ? content_->pills.at(pointer_->x()) : nullptr);
  else
    paintClips(painter, geometry_, content_->clips.inView(lane, geometry_),
               underPointer ? content_->clips.at(lane, pointer_->x(), geometry_) : nullptr,
               *content_->waveforms, *content_->levels, presentation(clipReveal_));
  // Comes after the pills or clips. The media lane has returned above and doesn't get this band.
  paintLaneBand(painter, geometry_, height, Theme::instance().bg1());
}
