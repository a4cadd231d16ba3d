// What was heard in a recording beside speech: separating it, and how loud it is.
#include <cmath>

#include "core/values/level_limits.h"
#include "engine/operations/operations.h"

namespace engine {

namespace {

/// Sliders end there.
float levelFrom(double decibels) {
  if (!std::isfinite(decibels)) throw EngineError("The level is not a number of decibels");
  return float(std::clamp(decibels, kLowestLevel, kHighestLevel));
}

const PartLevels& levelsOf(const Project& project) { return project.editor().active().mix->levels; }

constexpr auto endLevelPreview = [](Preview& preview) { preview.levels.reset(); };

/// Changes the levels of the active composition. What was tried out before is over.
template <class Change>
void changeLevels(Project& project, Change change) {
  changeMix(project, [&](Mix& mix) { change(mix.levels); });
  project.preview(endLevelPreview);
}

/// Lets them be heard while a control is dragged.
template <class Change>
void tryLevels(Project& project, Change change) {
  PartLevels levels = levelsOf(project);
  change(levels);
  project.preview([&](Preview& preview) { preview.levels = std::move(levels); });
}

/// A place on the timeline. Words needn't begin at whole milliseconds: one so near to a word's border is
/// that.
uint64_t frameOf(const EditList& list, quint64 milliseconds) {
  constexpr quint64 kMost = 1ull << 40;
  const uint64_t frame = std::min(milliseconds, kMost) * kFramesPerMillisecond;
  const auto unit = list.indexAt(frame);
  if (!unit) return frame;
  const uint64_t start = list.frameOf(*unit), end = start + list[*unit].heardFrames();
  if (frame - start < kFramesPerMillisecond) return start;
  return end - frame < kFramesPerMillisecond ? end : frame;
}

/// What a user has selected, on the timeline of the active composition.
std::vector<PlaceRange> selected(const Project& project, quint64 startMs, quint64 endMs) {
  const EditList& list = project.editor().list();
  return placesBetween(list, frameOf(list, startMs), frameOf(list, endMs));
}

/// What is set to the level of the whole part has none of its own any more: it follows that.
void setOwnLevel(PartLevels& levels, Stretches<float> PartLevels::* part, std::span<const PlaceRange> places,
                 std::optional<float> gainDb) {
  const float levelOfAll = part == &PartLevels::noise ? levels.noiseDb : 0;
  setLevel(levels.*part, places, gainDb == levelOfAll ? std::nullopt : gainDb);
}

/// Returns whether that changes anything.
bool commitRange(Project& project, Stretches<float> PartLevels::* part, std::span<const PlaceRange> places,
                 std::optional<double> gainDb) {
  std::optional<float> level;
  if (gainDb) level = levelFrom(*gainDb);
  const PartLevels before = levelsOf(project);
  changeLevels(project, [&](PartLevels& levels) { setOwnLevel(levels, part, places, level); });
  return levelsOf(project) != before;
}

void tryRange(Project& project, Stretches<float> PartLevels::* part, std::span<const PlaceRange> places,
              double gainDb) {
  if (std::isfinite(gainDb))
    tryLevels(project, [&](PartLevels& levels) { setLevel(levels.*part, places, levelFrom(gainDb)); });
}

// Separating.

/// Units from the first up to the end. All units stand for the whole sound: also for what was cut out of it.
std::vector<PlaceRange> placesToSeparate(const Editor& editor, quint64 first, quint64 end) {
  const EditList& list = editor.list();
  if (first > 0 || end < list.size())
    return placesOf(list, uint32_t(std::min<quint64>(first, list.size())),
                    uint32_t(std::min<quint64>(end, list.size())));
  std::vector<PlaceRange> sounds;
  const Material& material = *editor.state().material;
  for (uint32_t number = 1; number < material.sourceCount(); ++number) {
    const Source& source = material.source(number);
    if (!source.isImported || source.isSpeech())
      sounds.push_back({placeIn(number, 0), placeIn(number, source.frames)});
  }
  return sounds;
}

void fillInSeparating(EngineDispatch& engine) {
  using namespace editor_operation;
  engine.on<authorMusicSeparation>(Lane::Ordered, [](Project& project, quint64 first, quint64 end) {
    if (project.musicModel().empty())
      throw EngineError("Separating music and noise is not available: its model is not installed");
    if (project.detectors().hasFailed() && project.editor().state().parts->music.isEmpty())
      throw EngineError("The recording couldn't be searched for music");
    return project.note([&](Editor& editor) {
      return AuthoringResult{editor.separateMusic(placesToSeparate(editor, first, end))};
    });
  });
  engine.on<authorNoiseSeparation>(Lane::Ordered, [](const std::shared_ptr<Project>& project, quint64 first,
                                                     quint64 end, Reply<AuthoringResult> reply) {
    const std::vector<PlaceRange> places =
        project->editor().unseparatedNoise(placesToSeparate(project->editor(), first, end));
    project->stems()->checkVoiceModel();
    if (places.empty()) return reply({0});
    const auto measure = [=, edit = project->editor().snapshot(), stems = project->stems()] {
      Job job;
      return stems->hearsBackground(edit, places, job);
    };
    besideEdits(project, reply, measure, [=](bool isHeard) {
      if (!isHeard) return AuthoringResult{0};
      return project->edit([&](Editor& editor) { return AuthoringResult{editor.separateNoise(places)}; });
    });
  });
  engine.on<setEnhancementModelPath>(
      Lane::Ordered, [](Project& project, const QString& path) { project.setVoiceModel(pathOf(path)); });
  engine.on<preloadEnhancer>(Lane::Ordered, [](Project& project) { project.stems()->checkVoiceModel(); });
}
ENGINE_OPERATIONS(fillInSeparating)

// Stems.

double secondsIn(SoundPlace place) { return secondsOf(place - placeIn(sourceOf(place), 0)); }

WireList<StemWindow> windowsOf(const std::vector<PlaceRange>& places) {
  WireList<StemWindow> windows;
  for (const PlaceRange& place : places)
    windows.append({secondsIn(place.start), secondsIn(place.start) + secondsOf(place.frames())});
  return windows;
}

StemCacheState stateOf(Stems::State state) {
  switch (state) {
    case Stems::State::Idle:
      return StemCacheState::idle;
    case Stems::State::Filling:
      return StemCacheState::filling;
    case Stems::State::Complete:
      return StemCacheState::complete;
    case Stems::State::NoModel:
      return StemCacheState::blockedNoModel;
    case Stems::State::DiskFull:
      return StemCacheState::blockedDiskSpace;
    case Stems::State::Failed:
      break;
  }
  return StemCacheState::error;
}

void fillInStems(EngineDispatch& engine) {
  using namespace editor_operation;
  engine.on<getStemCacheStatus>(Lane::Immediate, [](Project& project) {
    const Stems::Status status = project.stems()->status();
    StemCacheStatus answer = {.state = stateOf(status.state),
                              .filledSecs = secondsOf(status.filled),
                              .totalSecs = secondsOf(status.total),
                              .coverageEpoch = status.epoch};
    if (!status.reason.empty()) answer.blockedReason = QString::fromStdString(status.reason);
    return answer;
  });
  engine.on<getStemCoveredRanges>(Lane::Immediate,
                                  [](Project& project) { return windowsOf(project.stems()->covered()); });
  engine.on<setStemWorkerPaused>(
      Lane::Immediate, [](Project& project, bool isPaused) { project.stems()->setPaused(isPaused); });
  engine.on<computeInpaintStemWindows>(
      Lane::Ordered, [](Project& project, quint64 first, quint64 last, double contextSeconds) {
        const Editor& editor = project.editor();
        const uint64_t context = frameAt(contextSeconds);
        const uint64_t start = editor.list().frameOf(editor.list().checked(first));
        const uint64_t end = editor.list().frameOf(editor.list().checked(last) + 1);
        const auto around = placesBetween(editor.list(), start - std::min(start, context), end + context);
        // Windows are told in seconds of the recording, which is the first sound.
        const MarkedStretches& noise = editor.active().mix->levels.separatedNoise;
        auto missing = project.stems()->missing(inside(around, noise));
        std::erase_if(missing, [](const PlaceRange& window) { return sourceOf(window.start) != 1; });
        return windowsOf(missing);
      });
  engine.on<requestStemWindows>(Lane::Immediate, [](Project& project, const WireList<StemWindow>& windows) {
    std::vector<PlaceRange> places;
    for (const StemWindow& window : windows)
      places.push_back({placeIn(1, frameAt(window.startSecs)), placeIn(1, frameAt(window.endSecs))});
    return quint64(project.stems()->request(places));
  });
  engine.on<stemWindowsReady>(
      Lane::Immediate, [](Project& project, quint64 ticket) { return project.stems()->isReady(ticket); });
}
ENGINE_OPERATIONS(fillInStems)

// Noise.

void fillInNoise(EngineDispatch& engine) {
  using namespace editor_operation;
  static constexpr auto clipsOf = [](Project& project) {
    return noiseClipsOf(project.editor().list(), levelsOf(project));
  };
  static constexpr auto noiseIn = [](Project& project, quint64 startMs, quint64 endMs) {
    return inside(selected(project, startMs, endMs), levelsOf(project).separatedNoise);
  };
  engine.on<hasBackgroundNoise>(Lane::Ordered,
                                [](Project& project) { return !levelsOf(project).separatedNoise.isEmpty(); });
  engine.on<isNoiseSeparationPending>(Lane::Immediate, [](Project&) { return false; });
  engine.on<getBackgroundNoiseGlobalDb>(Lane::Ordered,
                                        [](Project& project) { return double(levelsOf(project).noiseDb); });
  engine.on<getBackgroundNoiseSections>(Lane::Ordered, [](Project& project) {
    WireList<ApiBackgroundNoiseSection> sections;
    for (const PartClip& clip : clipsOf(project))
      if (clip.hasOwnLevel)
        sections.append({clip.id, secondsOf(clip.start), secondsOf(clip.end), clip.gainDb});
    return sections;
  });
  engine.on<getBackgroundNoiseClips>(Lane::Ordered, [](Project& project) {
    WireList<ApiBackgroundNoiseClip> clips;
    for (const PartClip& clip : clipsOf(project))
      clips.append({clip.id, secondsOf(clip.start), secondsOf(clip.end)});
    return clips;
  });
  engine.on<setBackgroundNoiseGlobalDb>(Lane::Ordered, [](Project& project, double gainDb) {
    changeLevels(project, [=](PartLevels& levels) { levels.noiseDb = levelFrom(gainDb); });
  });
  engine.on<setBackgroundNoiseGlobalDbLive>(Lane::Ordered, [](Project& project, double gainDb) {
    if (std::isfinite(gainDb))
      tryLevels(project, [=](PartLevels& levels) { levels.noiseDb = levelFrom(gainDb); });
  });
  engine.on<setBackgroundNoiseRangeDb>(
      Lane::Ordered, [](Project& project, quint64 startMs, quint64 endMs, std::optional<double> gainDb) {
        return commitRange(project, &PartLevels::noise, noiseIn(project, startMs, endMs), gainDb);
      });
  engine.on<setBackgroundNoiseRangeDbLive>(
      Lane::Ordered, [](Project& project, quint64 startMs, quint64 endMs, double gainDb) {
        tryRange(project, &PartLevels::noise, noiseIn(project, startMs, endMs), gainDb);
      });
}
ENGINE_OPERATIONS(fillInNoise)

// Music and speech.

void fillInRangeLevels(EngineDispatch& engine) {
  using namespace editor_operation;
  static constexpr auto musicIn = [](Project& project, quint64 startMs, quint64 endMs) {
    return inside(selected(project, startMs, endMs), project.editor().state().parts->clips);
  };
  static constexpr auto speechIn = [](Project& project, quint64 startMs, quint64 endMs) {
    return outside(selected(project, startMs, endMs), project.editor().state().parts->wordless);
  };
  static constexpr auto levelOf = [](std::span<const PlaceRange> places, const Stretches<float>& levels) {
    std::optional<double> found;
    if (places.empty()) return found;
    const float* const level = levels.at(places.front().start);
    if (level == nullptr) {
      found = 0;
    } else if (*level != PartLevels::kRemoved) {
      found = *level;
    }
    return found;
  };
  engine.on<getMusicRangeDb>(Lane::Ordered, [](Project& project, quint64 startMs, quint64 endMs) {
    return levelOf(musicIn(project, startMs, endMs), levelsOf(project).music);
  });
  engine.on<setMusicRangeDb>(
      Lane::Ordered, [](Project& project, quint64 startMs, quint64 endMs, std::optional<double> gainDb) {
        const auto places = musicIn(project, startMs, endMs);
        if (places.empty()) throw EngineError("No music plays there");
        return commitRange(project, &PartLevels::music, places, gainDb);
      });
  engine.on<setMusicRangeDbLive>(
      Lane::Ordered, [](Project& project, quint64 startMs, quint64 endMs, double gainDb) {
        tryRange(project, &PartLevels::music, musicIn(project, startMs, endMs), gainDb);
      });
  engine.on<getSpeechRangeDb>(Lane::Ordered, [](Project& project, quint64 startMs, quint64 endMs) {
    return levelOf(speechIn(project, startMs, endMs), levelsOf(project).speech);
  });
  engine.on<setSpeechRangeDb>(
      Lane::Ordered, [](Project& project, quint64 startMs, quint64 endMs, std::optional<double> gainDb) {
        return commitRange(project, &PartLevels::speech, speechIn(project, startMs, endMs), gainDb);
      });
  engine.on<setSpeechRangeDbLive>(
      Lane::Ordered, [](Project& project, quint64 startMs, quint64 endMs, double gainDb) {
        tryRange(project, &PartLevels::speech, speechIn(project, startMs, endMs), gainDb);
      });
}
ENGINE_OPERATIONS(fillInRangeLevels)

// Thumps.

/// Looks for the thumps, if that is needed, and ends with `commit` in turn with the edits: a cancel leaves
/// all as it was. The last call holds: it cancels the one before.
void afterThumps(const std::shared_ptr<Project>& project, bool isNeeded, const Reply<void>& reply,
                 std::function<void()> commit) {
  static constexpr const char* kCancelled = "Plosive repair cancelled";
  project->job(Project::Work::PlosiveRepair)->cancel();
  const auto job = project->startJob(Project::Work::PlosiveRepair);
  const auto end = [=] {
    job->throwIfCancelled(kCancelled);
    commit();
    reply();
  };
  inTurn(project, reply, [=] {
    if (!isNeeded) return end();
    inPool(reply, [=, edit = project->editor().snapshot(), stems = project->stems()] {
      stems->renderThumps(edit, *job, kCancelled);
      inTurn(project, reply, [=] {
        if (project->stems() != stems) throw EngineError("The project is closed");
        end();
      });
    });
  });
}

void fillInPlosiveRepair(EngineDispatch& engine) {
  using namespace editor_operation;
  engine.on<preparePlosiveRepair>(Lane::Immediate,
                                  [](const std::shared_ptr<Project>& project, Reply<void> reply) {
                                    afterThumps(project, true, reply, [] {});
                                  });
  engine.on<setPlosiveRepairEnabled>(
      Lane::Immediate, [](const std::shared_ptr<Project>& project, bool isEnabled, Reply<void> reply) {
        afterThumps(project, isEnabled, reply, [=] {
          changeLevels(*project, [=](PartLevels& levels) { levels.repairsPlosives = isEnabled; });
        });
      });
  engine.on<getPlosiveRepairRenderProgress>(Lane::Immediate, [](Project& project) {
    return project.job(Project::Work::PlosiveRepair)->fraction();
  });
  engine.on<cancelPlosiveRepairRender>(
      Lane::Immediate, [](Project& project) { project.job(Project::Work::PlosiveRepair)->cancel(); });
}
ENGINE_OPERATIONS(fillInPlosiveRepair)

// Clips.

Stretches<float> PartLevels::* partOf(const QString& clipId) {
  return isNoiseClip(clipId) ? &PartLevels::noise : &PartLevels::music;
}

PartClip clipOf(const Project& project, const QString& id) { return clipOf(project.editor().snapshot(), id); }

/// Where a level goes that is set for a clip; nowhere when it is gone. One that has become a part of another,
/// as both were equally loud, lasts from where it began to the end of that.
std::vector<PlaceRange> placesToLevel(const Project& project, const QString& id) {
  const Snapshot edit = project.editor().snapshot();
  const QStringList name = id.split(u'_');
  const SoundPlace start = placeIn(name.value(1).toUInt(), name.value(2).toUInt());
  std::vector<PlaceRange> rest;
  for (const PartClip& clip : musicClipsOf(edit.list, *edit.parts, edit.mix->levels)) {
    if (clip.id == id) return clip.places;
    for (const PlaceRange& place : clip.places)
      if (!rest.empty() && rest.front().end <= place.start) {
        rest.push_back(place);
      } else if (place.start < start && start < place.end) {
        rest = {{start, place.end}};
      }
  }
  return isNoiseClip(id) ? clipOf(edit, id).places : rest;
}

void fillInClips(EngineDispatch& engine) {
  using namespace editor_operation;
  engine.on<getMusicClips>(Lane::Ordered, [](Project& project) {
    const Editor& editor = project.editor();
    WireList<ApiSeparatedMusicClip> clips;
    for (const PartClip& clip :
         musicClipsOf(editor.list(), *editor.state().parts, editor.active().mix->levels))
      clips.append({secondsOf(clip.start), secondsOf(clip.end), clip.id, factorOf(clip.gainDb),
                    clip.firstUnit, clip.lastUnit});
    return clips;
  });
  engine.on<getClipGainDb>(
      Lane::Ordered, [](Project& project, const QString& id) { return double(clipOf(project, id).gainDb); });
  engine.on<setClipGainDb>(Lane::Ordered, [](Project& project, const QString& id, double gainDb) {
    const std::vector<PlaceRange> places = placesToLevel(project, id);
    if (places.empty()) failWithoutClip(id);
    changeLevels(project, [&, level = levelFrom(gainDb)](PartLevels& levels) {
      setOwnLevel(levels, partOf(id), places, level);
    });
  });
  engine.on<setMusicLevels>(Lane::Ordered, [](Project& project, const WireList<MusicLevel>& levels) {
    struct Place {
      QString id;
      std::vector<PlaceRange> separated;
      float gainDb = 0;
    };
    std::vector<Place> places;
    for (const auto& [id, gainDb] : levels)
      places.push_back({id, placesToLevel(project, id), levelFrom(gainDb)});
    changeMix(project, [&](Mix& mix) {
      for (const auto& [id, separated, gainDb] : places) {
        setOwnLevel(mix.levels, &PartLevels::music, separated, gainDb);
        for (MusicClip& clip : mix.music)
          if (clip.id == id) clip.gainDb = gainDb;
      }
    });
    project.preview(endMusicPreview);
  });
  engine.on<setClipGainDbLive>(Lane::Ordered, [](Project& project, const QString& id, double gainDb) {
    tryRange(project, partOf(id), clipOf(project, id).places, gainDb);
  });
  engine.on<setAllMusicClipsGainDbLive>(Lane::Ordered, [](Project& project, double gainDb) {
    const Editor& editor = project.editor();
    tryRange(project, &PartLevels::music, musicOf(editor.list(), *editor.state().parts), gainDb);
  });
  engine.on<removeClip>(Lane::Ordered, [](Project& project, const QString& id) {
    const PartClip clip = clipOf(project, id);
    changeLevels(project, [&](PartLevels& levels) {
      for (const PlaceRange& place : clip.places) (levels.*partOf(id)).set(place, PartLevels::kRemoved);
    });
  });
}
ENGINE_OPERATIONS(fillInClips)

}  // namespace

}  // namespace engine
