#include "app/state/editing/sound/levels.h"

#include <cmath>
#include <cstdlib>

#include "app/state/editing/attempt.h"
#include "core/values/level_limits.h"
#include "core/waiting/best_effort.h"

using namespace std::chrono_literals;

namespace {

constexpr double kSameLevelDb = 0.01;

bool isPlace(int angle) { return std::abs(angle) <= 60 && angle % 15 == 0; }

/// The engine may hold it to another level.
Task<> setNoise(OrvoEditorHandle engine, Decibels gain) {
  co_await engine.setBackgroundNoiseGlobalDb(gain.value);
  if (std::abs(co_await engine.getBackgroundNoiseGlobalDb() - gain.value) >= kSameLevelDb)
    throw std::runtime_error("The engine holds the noise to another level");
}

/// With the levels of all ranges.
Task<> keepNoise(OrvoEditorHandle engine) {
  co_await engine.setBackgroundNoiseGlobalDb(co_await engine.getBackgroundNoiseGlobalDb());
}

/// In the order in which the pieces begin
Task<MusicLevels> musicOf(OrvoEditorHandle engine) {
  std::multimap<double, MusicLevel> pieces;
  for (const ApiSeparatedMusicClip& clip : co_await engine.getMusicClips())
    pieces.emplace(clip.start, MusicLevel{clip.clipId, co_await engine.getClipGainDb(clip.clipId)});
  for (const ApiBackgroundClip& clip : co_await engine.getBackgroundMusicClips())
    pieces.emplace(clip.timelineStart,
                   MusicLevel{clip.clipId, co_await engine.getBackgroundClipGainDb(clip.clipId)});
  MusicLevels levels;
  for (const auto& [start, level] : pieces) levels << level;
  co_return levels;
}

Task<> keepMusic(OrvoEditorHandle engine) { co_await engine.setMusicLevels(co_await musicOf(engine)); }

Task<> raiseMusic(OrvoEditorHandle engine, Decibels by) {
  MusicLevels levels = co_await musicOf(engine);
  for (MusicLevel& level : levels)
    level.gainDb = std::clamp(level.gainDb + by.value, kLowestLevel, kHighestLevel);
  co_await engine.setMusicLevels(levels);
}

Task<> keepSpeaker(OrvoEditorHandle engine, QString speakerId) {
  co_await engine.setSpeakerGain(speakerId, co_await engine.getSpeakerGain(speakerId));
}

/// Waveforms show the gain.
Task<> playSpeaker(OrvoEditorHandle engine, QString speakerId, Decibels gain, Waveforms& waveforms) {
  if (co_await bestEffort(engine.setSpeakerGainLive(speakerId, gain.value),
                          QStringLiteral("setSpeakerGainLive failed")))
    waveforms.bumpRefetch();
}

Task<int> placeOf(OrvoEditorHandle engine, QString speakerId) {
  co_return int(std::lround((co_await engine.getSpeakerSpatial(speakerId)).angle));
}

Task<> place(OrvoEditorHandle engine, QString speakerId, int angle) {
  co_await engine.setSpeakerSpatial(speakerId, angle);
}

}  // namespace

Levels::Levels(EditSession& session, Waveforms& waveforms)
    : SoundController(session),
      waveforms_(waveforms),
      closing_(session.closing().listen([this](const EditScope& scope) {
        for (const auto& [speakerId, move] : std::exchange(moves_, {}))
          if (!scope.isOver()) ignoreFailure(alive(), place(session_.engine(scope), speakerId, move.angle));
      })) {}

// ---- The separated noise

Task<EditResult> Levels::setBackgroundNoiseGlobalDb(EditScope scope, Decibels gain) {
  return changeLevel(
      scope, isLevel(gain.value) && session_.state().sound.background.hasBackgroundNoise,
      {.name = "setBackgroundNoiseGlobalDb",
       .feature = QStringLiteral("background_noise"),
       .failure = QStringLiteral("Couldn't change the level of the background noise")},
      [=](const OrvoEditorHandle& engine) { return setNoise(engine, gain); }, keepNoise);
}

void Levels::setBackgroundNoiseGlobalDbLive(const EditScope& scope, Decibels gain) {
  if (!session_.isOpen()) return;
  updateSound([=](SoundState& sound) { sound.background.backgroundNoiseGlobalDb = gain.value; });
  playLive(scope,
           [=](const OrvoEditorHandle& engine) { return engine.setBackgroundNoiseGlobalDbLive(gain.value); });
}

/// An edit of what is heard there: in its turn it finds that again.
template <class Call>
Task<EditResult> Levels::changeRange(EditScope scope, bool isPossible, TimeRange range, EditPlan plan,
                                     Call call) {
  return changeLevel(
      scope, isPossible && !ExportRange::of(range).isEmpty(), std::move(plan),
      [=, this, asked = session_.state().transcript](const OrvoEditorHandle& engine) {
        const auto now = session_.state().transcript.timeNow(range, asked);
        if (!now) throw std::runtime_error("What was heard there is gone");
        return call(engine, ExportRange::of(*now));
      },
      keepNoise);
}

Task<EditResult> Levels::setBackgroundNoiseRangeDb(EditScope scope, TimeRange range,
                                                   std::optional<Decibels> gain) {
  const auto level = gain ? std::optional(gain->value) : std::nullopt;
  return changeRange(scope, !gain || isLevel(gain->value), range,
                     {.name = "setBackgroundNoiseRangeDb",
                      .feature = QStringLiteral("background_noise_range"),
                      .failure = QStringLiteral("Couldn't change the level of the background noise")},
                     [=](const OrvoEditorHandle& engine, ExportRange time) {
                       return engine.setBackgroundNoiseRangeDb(time.startMs, time.endMs, level);
                     });
}

void Levels::setBackgroundNoiseRangeDbLive(const EditScope& scope, TimeRange range, Decibels gain) {
  const ExportRange time = ExportRange::of(range);
  if (time.isEmpty()) return;
  playLive(scope, [=](const OrvoEditorHandle& engine) {
    return engine.setBackgroundNoiseRangeDbLive(time.startMs, time.endMs, gain.value);
  });
}

// ---- All music

template <class Call>
Task<EditResult> Levels::changeMusic(EditScope scope, bool isPossible, Call call) {
  return changeLevel(scope, isPossible && session_.state().sound.background.hasAnyBackgroundMusic(),
                     {.name = "setMusicLevels",
                      .feature = QStringLiteral("background_music"),
                      .failure = QStringLiteral("Couldn't change the level of the background music")},
                     std::move(call), keepMusic);
}

Task<EditResult> Levels::setBackgroundMusicGlobalDb(EditScope scope, Decibels gain) {
  return changeMusic(scope, isLevel(gain.value), [=](const OrvoEditorHandle& engine) {
    return engine.setAllBackgroundMusicGainDb(gain.value);
  });
}

Task<EditResult> Levels::raiseBackgroundMusic(EditScope scope, Decibels by) {
  return changeMusic(scope, std::isfinite(by.value),
                     [=](const OrvoEditorHandle& engine) { return raiseMusic(engine, by); });
}

Task<MusicLevels> Levels::getMusicLevels(EditScope scope) {
  const auto self = alive();
  if (!session_.isOpen()) co_return {};
  co_return co_await musicOf(session_.engine(scope));
}

Task<EditResult> Levels::setMusicLevels(EditScope scope, MusicLevels levels) {
  const bool areLevels =
      std::ranges::all_of(levels, [](const MusicLevel& level) { return isLevel(level.gainDb); });
  return changeMusic(scope, areLevels,
                     [=](const OrvoEditorHandle& engine) { return engine.setMusicLevels(levels); });
}

void Levels::setBackgroundMusicGlobalDbLive(const EditScope& scope, Decibels gain) {
  const BackgroundState background = session_.state().sound.background;
  if (!session_.isOpen() || !background.hasAnyBackgroundMusic()) return;
  updateSound([=](SoundState& sound) { sound.background.backgroundMusicGlobalDb = gain.value; });
  playLive(scope,
           [=](const OrvoEditorHandle& engine) { return engine.setAllMusicClipsGainDbLive(gain.value); });
  for (const QString& clip : background.importedMusicClipIds) {
    playLive(scope, [&](const OrvoEditorHandle& engine) {
      return engine.setBackgroundClipGainDbLive(clip, gain.value);
    });
  }
}

// ---- A layer in a range of time

Task<EditResult> Levels::setRangeDb(EditScope scope, VolumeLayer layer, TimeRange range, Decibels gain) {
  const bool isMusic = layer == VolumeLayer::Music;
  return changeRange(
      scope, isLevel(gain.value), range,
      {.name = isMusic ? "setMusicRangeDb" : "setSpeechRangeDb",
       .feature = isMusic ? QStringLiteral("music_range_level") : QStringLiteral("speech_range_level"),
       .failure = isMusic ? QStringLiteral("Couldn't change the level of the music")
                          : QStringLiteral("Couldn't change the level of the speech")},
      [=](const OrvoEditorHandle& engine, ExportRange time) {
        return isMusic ? engine.setMusicRangeDb(time.startMs, time.endMs, gain.value)
                       : engine.setSpeechRangeDb(time.startMs, time.endMs, gain.value);
      });
}

void Levels::setRangeDbLive(const EditScope& scope, VolumeLayer layer, TimeRange range, Decibels gain) {
  const ExportRange time = ExportRange::of(range);
  if (time.isEmpty()) return;
  playLive(scope, [=](const OrvoEditorHandle& engine) {
    return layer == VolumeLayer::Music ? engine.setMusicRangeDbLive(time.startMs, time.endMs, gain.value)
                                       : engine.setSpeechRangeDbLive(time.startMs, time.endMs, gain.value);
  });
}

Task<std::optional<Decibels>> Levels::getRangeDb(EditScope scope, VolumeLayer layer, TimeRange range) {
  const auto self = alive();
  const ExportRange time = ExportRange::of(range);
  if (!session_.isOpen() || time.isEmpty()) co_return std::nullopt;
  try {
    const OrvoEditorHandle& engine = session_.engine(scope);
    const auto level =
        co_await (layer == VolumeLayer::Music ? engine.getMusicRangeDb(time.startMs, time.endMs)
                                              : engine.getSpeechRangeDb(time.startMs, time.endMs));
    co_return level ? std::optional(Decibels{*level}) : std::nullopt;
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("The level of a range couldn't be read"), error);
  }
  co_return std::nullopt;
}

// ---- Speakers and master

Task<Decibels> Levels::getSpeakerGain(EditScope scope, QString speakerId) {
  const auto self = alive();
  if (!session_.isOpen()) co_return {};
  const Decibels gain{co_await session_.engine(scope).getSpeakerGain(speakerId)};
  if (!scope.isOver()) speakerGain(speakerId).set(gain);
  co_return gain;
}

Task<EditResult> Levels::setSpeakerGain(EditScope scope, QString speakerId, Decibels gain) {
  const auto self = alive();
  EditPlan plan = valuePlan("setSpeakerGain", "speaker_gain");
  plan.failure = QStringLiteral("Couldn't change the speaker's level");
  if (session_.isOpen()) speakerGain(speakerId).set(gain);
  const EditResult result = co_await changeLevel(
      scope, isLevel(gain.value), plan,
      [=](const OrvoEditorHandle& engine) { return engine.setSpeakerGain(speakerId, gain.value); },
      [=](const OrvoEditorHandle& engine) { return keepSpeaker(engine, speakerId); });
  if (result != EditResult::Applied)  // The fader goes back to what is kept.
    co_await attempt("The speaker's level couldn't be read", [&]() -> Task<EditResult> {
      co_await getSpeakerGain(scope, speakerId);
      co_return EditResult::Applied;
    });
  co_return result;
}

void Levels::setSpeakerGainLive(const EditScope& scope, const QString& speakerId, Decibels gain) {
  speakerGain(speakerId).set(gain);
  playLive(scope, [=, this](const OrvoEditorHandle& engine) {
    return playSpeaker(engine, speakerId, gain, waveforms_);
  });
}

Task<Decibels> Levels::getMasterGain(EditScope scope) {
  const auto self = alive();
  if (!session_.isOpen()) co_return {};
  co_return Decibels{co_await session_.engine(scope).getMasterGainDb()};
}

Task<EditResult> Levels::setMasterGain(EditScope scope, Decibels gain) {
  const auto self = alive();
  if (!isLevel(gain.value, kHighestMasterLevel) || !accepts(scope)) co_return EditResult::Refused;
  co_return co_await change(
      scope, valuePlan("setMasterGain", "master_gain"),
      [=](const OrvoEditorHandle& engine) { return engine.setMasterGainDb(float(gain.value)); });
}

// ---- Places in the room

Task<bool> Levels::canEnableSpatial(EditScope scope) {
  const auto self = alive();
  if (!session_.isOpen()) co_return false;
  co_return co_await session_.engine(scope).canEnableSpatial();
}

Task<EditResult> Levels::setSpatialEnabled(EditScope scope, bool enabled) {
  const auto self = alive();
  if (!accepts(scope, EditNeeds::Analyzed)) co_return EditResult::Refused;
  if (enabled && !co_await session_.engine(scope).canEnableSpatial()) co_return EditResult::Refused;
  EditPlan plan = valuePlan("setSpatialEnabled", "spatial");
  plan.publish = [=](TranscriptEditState& next) {
    next.sound.effects.spatialEnabled = enabled;
    ++next.sound.mixVersion;
  };
  co_return co_await changeOn(
      scope, plan, [=](const OrvoEditorHandle& engine) { return engine.setSpatialEnabled(enabled); });
}

Task<int> Levels::getSpeakerSpatial(EditScope scope, QString speakerId) {
  const auto self = alive();
  if (!session_.isOpen()) co_return 0;
  const int angle = co_await placeOf(session_.engine(scope), speakerId);
  if (!scope.isOver() && !heardElsewhere_.contains(speakerId)) speakerAngle(speakerId).set(angle);
  co_return angle;
}

Task<EditResult> Levels::setSpeakerSpatial(EditScope scope, QString speakerId, int angle) {
  const auto self = alive();
  moves_.erase(speakerId);
  EditResult result = EditResult::Refused;
  if (accepts(scope, EditNeeds::Analyzed) && isPlace(angle)) {
    EditPlan plan = valuePlan("setSpeakerSpatial", "speaker_spatial");
    plan.failure = QStringLiteral("Couldn't move the speaker");
    result = co_await changeOn(
        scope, plan, [=](const OrvoEditorHandle& engine) { return place(engine, speakerId, angle); });
  }
  if (moves_.contains(speakerId)) co_return result;  // In the hand again.
  if (result == EditResult::Applied || result == EditResult::NothingToDo) {
    heardElsewhere_.erase(speakerId);
    speakerAngle(speakerId).set(angle);
  } else if (heardElsewhere_.contains(speakerId)) {
    co_await bestEffort(putSpeakerBack(scope, speakerId), QStringLiteral("The speaker couldn't be put back"));
  }
  co_return result;
}

/// To where the speaker is kept.
Task<> Levels::putSpeakerBack(EditScope scope, QString speakerId) {
  const int kept = co_await placeOf(session_.engine(scope), speakerId);
  speakerAngle(speakerId).set(kept);
  co_await session_.engine(scope).setSpeakerSpatial(speakerId, kept);
  heardElsewhere_.erase(speakerId);
}

void Levels::setSpeakerSpatialLive(const EditScope& scope, const QString& speakerId, int angle) {
  heardElsewhere_.insert(speakerId);
  playLive(scope,
           [=](const OrvoEditorHandle& engine) { return engine.setSpeakerSpatialLive(speakerId, angle); });
}

void Levels::moveSpeaker(const EditScope& scope, const QString& speakerId, int angle) {
  if (!session_.isOpen()) return;
  speakerAngle(speakerId).set(angle);
  setSpeakerSpatialLive(scope, speakerId, angle);
  moves_[speakerId] = {angle, session_.clock().startTimer(350ms, [=, this] {
                         launch(keepPlace(scope, speakerId, angle), "moving a speaker");
                       })};
}

Task<> Levels::keepPlace(EditScope scope, QString speakerId, int angle) {
  co_await setSpeakerSpatial(scope, speakerId, angle);
}

Task<> Levels::keepPlaces(EditScope scope) {
  const auto self = alive();
  while (!moves_.empty()) {
    const auto [speakerId, move] = *moves_.begin();
    co_await keepPlace(scope, speakerId, move.angle);
  }
}
