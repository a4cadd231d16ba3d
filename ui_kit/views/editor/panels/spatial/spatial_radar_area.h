#pragma once

#include <QBasicTimer>
#include <QElapsedTimer>

#include "ui_kit/views/editor/panels/spatial/displayed_levels.h"
#include "ui_kit/views/editor/panels/spatial/spatial_radar_painter.h"
#include "ui_kit/views/editor/panels/spatial/spatial_speakers.h"
#include "ui_kit/views/editor/panels/speakers/speaker_levels.h"
#include "ui_kit/views/picture_item.h"

/// The radar's picture. It is drawn again only while levels move.
class SpatialRadarArea : public PictureItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(SpatialSpeakers* speakers READ speakers WRITE setSpeakers NOTIFY inputsChanged)
  Q_PROPERTY(SpeakerLevels* levels READ levels WRITE setLevels NOTIFY inputsChanged)
  /// The speaker whom the beam shows. The first one when there is no such speaker.
  Q_PROPERTY(QString selectedId MEMBER selectedId_ NOTIFY inputsChanged)
  /// That speaker is being moved.
  Q_PROPERTY(bool dragging MEMBER dragging_ NOTIFY inputsChanged)

 public:
  explicit SpatialRadarArea(QQuickItem* parent = nullptr);

  SpatialSpeakers* speakers() const { return speakers_; }
  void setSpeakers(SpatialSpeakers* speakers);
  SpeakerLevels* levels() const { return levels_; }
  void setLevels(SpeakerLevels* levels);

  bool isAnimating() const { return ticker_.isActive(); }
  /// What a frame does: the levels move on by this time.
  void advance(Seconds time);

  QImage picture(double scale) const override;

 Q_SIGNALS:
  void inputsChanged();

 protected:
  void timerEvent(QTimerEvent* event) override;

 private:
  void takeSpeakers();
  void wake();
  SpatialRadarPainter::Light lightOf(const SpatialSpeakerData& speaker, double reach, double opacity) const;

  QPointer<SpatialSpeakers> speakers_;
  QPointer<SpeakerLevels> levels_;
  QString selectedId_;
  bool dragging_ = false;
  std::vector<QString> ids_;
  DisplayedLevels displayed_;
  QBasicTimer ticker_;
  QElapsedTimer sinceTick_;
  mutable SpatialRadarPainter painter_;
};
