/*
 * Draws the speakers as lights around the listener and lets them follow the levels. New speakers
 * or levels wake a timer; each tick moves the displayed levels on and repaints, until a tick finds
 * nothing left to move and stops it. `picture` then puts the ground and the lights together from
 * the displayed levels, the selection and the theme.
 */
#include "ui_kit/views/editor/panels/spatial/spatial_radar_area.h"

#include "ui_kit/theme/motion.h"
#include "ui_kit/theme/theme.h"
#include "ui_kit/views/editor/panels/spatial/spatial_angle.h"

SpatialRadarArea::SpatialRadarArea(QQuickItem* parent) : PictureItem(parent) {
  setImplicitSize(SpatialRadarLayout::width, SpatialRadarLayout::height);
  connect(this, &SpatialRadarArea::inputsChanged, this, &SpatialRadarArea::repaint);
  connect(&Theme::instance(), &Theme::changed, this, &SpatialRadarArea::repaint);
}

void SpatialRadarArea::setSpeakers(SpatialSpeakers* speakers) {
  if (speakers == speakers_) return;
  // Otherwise the old model would go on calling `takeSpeakers` here.
  if (speakers_) speakers_->disconnect(this);
  speakers_ = speakers;
  if (speakers) connect(speakers, &SpatialSpeakers::changed, this, &SpatialRadarArea::takeSpeakers);
  takeSpeakers();
  Q_EMIT inputsChanged();
}

void SpatialRadarArea::setLevels(SpeakerLevels* levels) {
  if (levels == levels_) return;
  if (levels_) levels_->disconnect(this);
  levels_ = levels;
  if (levels) connect(levels, &SpeakerLevels::changed, this, &SpatialRadarArea::wake);
  wake();
  Q_EMIT inputsChanged();
}

void SpatialRadarArea::takeSpeakers() {
  ids_.clear();
  if (speakers_)
    for (const SpatialSpeakerData& speaker : speakers_->rows()) ids_.push_back(speaker.id);
  // Someone who leaves and comes back starts without a level.
  displayed_.keepOnly(ids_);
  wake();
  repaint();
}

void SpatialRadarArea::wake() {
  if (ticker_.isActive()) return;
  // The time spent at rest must not count as a step, or the lights would jump to their new levels
  // at once. The first tick takes a sixtieth of a second instead.
  sinceTick_.invalidate();
  ticker_.start(16, Qt::PreciseTimer, this);
}

void SpatialRadarArea::timerEvent(QTimerEvent*) {
  const bool isFirst = !sinceTick_.isValid();
  advance(isFirst ? Seconds(1 / 60.0) : Seconds(sinceTick_.nsecsElapsed() / 1e9));
  sinceTick_.start();
}

void SpatialRadarArea::advance(Seconds time) {
  const auto levelOf = [this](const QString& speaker) { return levels_ ? levels_->of(speaker) : 0; };
  if (displayed_.advance(time, ids_, levelOf, Motion::instance().reduced()))
    repaint();
  else
    ticker_.stop();  // A new level starts it again.
}

SpatialRadarPainter::Light SpatialRadarArea::lightOf(const SpatialSpeakerData& speaker, double reach,
                                                     double opacity) const {
  const auto level = displayed_.of(speaker.id);
  // Without a level, someone who speaks has a light that rests.
  const double speech = Motion::instance().reduced() ? 0.6 : 0;
  // A displayed level goes before `isSpeaking`. At 0.8 the growth is 1.2, so a reach of 18 becomes
  // 39.6. Without a level, a speaking one grows by 0.96 under reduced motion and not at all
  // otherwise.
  const double growth = level ? 1.5 * *level : speaker.isSpeaking ? 1.6 * speech : 0;
  const bool isLively = level ? *level > 0.001 : speaker.isSpeaking;
  // A livelier light is also 1.15 times as opaque, but never above 1.
  return {double(std::clamp(speaker.angleDegrees, -45, 45)), speaker.color,
          isLively ? reach * (1 + growth) : reach, isLively ? std::min(1.0, 1.15 * opacity) : opacity};
}

QImage SpatialRadarArea::picture(double scale) const {
  const bool isDark = Theme::instance().dark();
  const QColor track = isDark ? QColor(255, 255, 255, 51) : QColor::fromRgb(0xFFD4D4D8);
  SpatialRadarPainter::Ground ground{.scale = scale, .isDark = isDark, .track = track};
  std::vector<SpatialRadarPainter::Light> lights;
  if (speakers_ && !speakers_->rows().empty()) {
    const auto& rows = speakers_->rows();
    const auto found = std::ranges::find(rows, selectedId_, &SpatialSpeakerData::id);
    // When nobody has the selected id, the first row stands in. The list isn't empty here, so
    // there is one.
    const SpatialSpeakerData& selected = found == rows.end() ? rows.front() : *found;
    for (const SpatialSpeakerData& speaker : rows)
      if (speaker.id != selected.id) lights.push_back(lightOf(speaker, 18, 0.55));
    // The selected light has to be added last, because the ground takes its degrees from the end
    // of the list. While it is dragged it reaches further.
    lights.push_back(lightOf(selected, dragging_ ? 28 : 24, 1));
    ground.degrees = lights.back().degrees;
    ground.color = selected.color;
    ground.opacity = dragging_ ? 0.18 : 0.1;
  }
  return painter_.paint(ground, lights);
}
