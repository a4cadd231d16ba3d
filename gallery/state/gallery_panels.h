/*
 * Holds fixed people and compositions for the mixer, the radar and the level displays, and lets
 * QML change a gain or an angle. The models share the speaker ids "a", "b" and "c", so one person
 * can be followed from panel to panel. A change goes through a copy of the rows that is assigned
 * back as a whole.
 */
#pragma once

#include <QtQml/qqmlregistration.h>

#include "ui_kit/views/editor/model/page/editor_composition.h"
#include "ui_kit/views/editor/panels/mixer/mixer_speakers.h"
#include "ui_kit/views/editor/panels/spatial/spatial_speakers.h"
#include "ui_kit/views/editor/panels/speakers/speaker_levels.h"

/// People in a recording and its compositions, for the editor's panels.
class GalleryPanels : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(MixerSpeakers* mixer READ mixer CONSTANT)
  Q_PROPERTY(SpatialSpeakers* radar READ radar CONSTANT)
  Q_PROPERTY(MixerSpeakers* nobody READ nobody CONSTANT)
  Q_PROPERTY(SpeakerLevels* levels READ levels CONSTANT)
  Q_PROPERTY(QList<EditorComposition> compositions READ compositions CONSTANT)
  Q_PROPERTY(QDateTime lastWeek READ lastWeek CONSTANT)

 public:
  explicit GalleryPanels(QObject* parent = nullptr) : QObject(parent) {
    mixer_.assign(
        {{"a", "Ann Miller", ann, false, 0},
         {"b", "Bob", bob, false, -12},
         {"c", "Speaker 3, whose name nobody knows and who needs more room than there is", third, true, 3}});
    radar_.assign({{"a", "Ann Miller", ann, false, -30, true},
                   {"b", "Bob", bob, false, 15},
                   {"c", "Speaker 3", third, true, 45}});
    // "c" is left out, so there is one speaker without a level.
    heard_.set({{"a", 0.7f}, {"b", 0.15f}});
  }

  MixerSpeakers* mixer() { return &mixer_; }
  SpatialSpeakers* radar() { return &radar_; }
  // Nothing is ever assigned to this one, so it shows a mixer without people.
  MixerSpeakers* nobody() { return &nobody_; }
  SpeakerLevels* levels() { return &levels_; }
  QList<EditorComposition> compositions() const {
    return {{"1", "Original", 3725, true}, {"2", "Short version", 1290}, {"3", "For the radio", 890}};
  }
  QDateTime lastWeek() const { return QDateTime::currentDateTime().addDays(-7); }

  Q_INVOKABLE void setGain(const QString& speaker, double gainDb) {
    change(mixer_, speaker, [&](MixerSpeakerData& row) { row.gainDb = gainDb; });
  }
  Q_INVOKABLE void setAngle(const QString& speaker, int degrees) {
    change(radar_, speaker, [&](SpatialSpeakerData& row) { row.angleDegrees = degrees; });
  }

 private:
  // Edits the row with this id in a copy and assigns all rows again, which leaves it to the model
  // to find what changed. With an unknown id the same rows are assigned.
  static void change(auto& speakers, const QString& speaker, auto edit) {
    auto rows = speakers.rows();
    for (auto& row : rows)
      if (row.id == speaker) edit(row);
    speakers.assign(std::move(rows));
  }
  static constexpr QColor ann{0xB5, 0x71, 0xD6}, bob{0x59, 0xB9, 0x82}, third{0xE5, 0x95, 0x33};

  MixerSpeakers mixer_, nobody_;
  SpatialSpeakers radar_;
  // Must stay before levels_, which is constructed from it and has to be destroyed first.
  Observable<SpeakerLevels::Levels> heard_;
  SpeakerLevels levels_{heard_};
};
