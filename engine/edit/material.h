#pragma once

#include <QHash>
#include <QString>
#include <memory>
#include <optional>
#include <vector>

#include "engine/edit/append_only.h"
#include "engine/edit/edit_list.h"
#include "engine/edit/stretches.h"
#include "engine/edit/words/vocabulary.h"
#include "engine/media/wav.h"

namespace engine {

/// A sound that units are cut from: the recording itself, or one that was added later.
struct Source {
  QString id;       ///< of its audio file, as the application knows it
  QString unitsId;  ///< of the file that goes with an added sound
  QString name;     ///< of an added sound: the file that the user chose; of speech: the number of its take
  bool isImported = false;
  uint64_t frames = 0;
  std::shared_ptr<const WavReader> sound;  ///< null: a sound that was removed

  /// Of speech: the recorded words beside it, and how loud they were when it was made, in decibels.
  MarkedStretches beside = {};
  float besideDb = 0;
  /// So much louder it is heard, since the recording got another mix.
  float gainDb = 0;

  /// Whether it was spoken for a correction.
  bool isSpeech() const {
    bool isTake = false;
    if (isImported) name.toInt(&isTake);
    return isTake;
  }
};

/// Where the recording turns to another subject.
struct Topic {
  uint32_t start = 0;  ///< frame of the recording
  QString title;
};

/// What the units of all compositions and all steps of the history refer to by number. It only grows. One
/// thread adds to it; what a snapshot refers to may be read from any thread.
class Material {
 public:
  Material();

  /// By the source of a unit, or the number of a sound.
  const Source& source(uint32_t number) const { return sources_[soundNumber(number)]; }
  uint32_t sourceCount() const { return sources_.size(); }
  /// Throws EngineError when there are too many.
  uint32_t addSource(Source source);
  /// Completes a source of a stored project, before anybody else has the material.
  void setSource(uint32_t number, Source source) { sources_.at(number) = std::move(source); }

  const QString& text(uint32_t number) const { return texts_[number]; }
  uint32_t textCount() const { return texts_.size(); }
  uint32_t textNumber(const QString& text);
  /// How its texts compare. Any thread.
  const Vocabulary& vocabulary() const { return vocabulary_; }

  /// The id of a speaker; none for number 0.
  std::optional<QString> speaker(uint16_t number) const;
  uint32_t speakerCount() const { return speakers_.size(); }
  uint16_t speakerNumber(const QString& id);
  /// 0 for one that the project doesn't know.
  uint16_t knownSpeakerNumber(const QString& id) const { return speakerNumbers_.value(id); }

  /// The recording's topics by their starts. Set before anybody else has the material.
  const std::vector<Topic>& topics() const { return topics_; }
  void setTopics(std::vector<Topic> topics) { topics_ = std::move(topics); }
  /// The title of the topic that a recorded word belongs to; empty for anything else.
  const QString& topicOf(const Unit& unit) const;

  /// A unit as it was when it came into being; none for an id that was never given.
  std::optional<Unit> bornUnit(uint64_t id) const;
  /// Gives the unit an id of its own.
  Unit addUnit(Unit unit);
  /// Lets `correction.apply(unit)` change the units as they came into being.
  template <class Correction>
  void correctUnits(const Correction& correction) {
    for (Unit& unit : restored_) correction.apply(unit);
    for (uint32_t i = 1; i < units_.size(); ++i) correction.apply(units_.at(i));
  }
  /// All ids that were ever given are below it.
  uint32_t unitCount() const { return restoredIds_ + units_.size(); }
  /// Restores the units of a stored project, before any is added; more of them when it is called again. The
  /// next one gets the id after `highestId`.
  void restoreUnits(uint32_t highestId, const std::vector<EditList>& lists);

 private:
  AppendOnly<Source> sources_;
  AppendOnly<QString> texts_;
  QHash<QString, uint32_t> textNumbers_;
  Vocabulary vocabulary_{texts_};
  AppendOnly<QString> speakers_;
  QHash<QString, uint16_t> speakerNumbers_;
  std::vector<Topic> topics_;
  /// Of a stored project: by their ids, of which a long history has left few.
  std::vector<Unit> restored_;
  uint32_t restoredIds_ = 0;
  AppendOnly<Unit> units_;  ///< The others.
};

}  // namespace engine
