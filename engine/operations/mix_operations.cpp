// Gains, added background music, and the settings of the effects.
#include <QUuid>
#include <cmath>

#include "engine/levels/speaker_levels.h"
#include "engine/levels/word_levels.h"
#include "engine/operations/operations.h"

namespace engine {

namespace {

/// Changes the mix of the active composition.
template <class Change>
void changeMix(Project& project, Change change) {
  project.edit([&](Editor& editor) { editor.changeMix(change); });
}

void setSpeakerGainTo(Project& project, const QString& speaker, double gainDb) {
  project.edit([&](Editor& editor) {
    const uint16_t number = editor.state().material->speakerNumber(speaker);
    editor.changeMix([&](Mix& mix) { mix.speakerDb[number] = float(gainDb); });
  });
}

void fillInGains(EngineDispatch& engine) {
  using namespace editor_operation;
  engine.on<getMasterGainDb>(Lane::Ordered,
                             [](Project& project) { return project.editor().active().mix->masterDb; });
  engine.on<setMasterGainDb>(Lane::Ordered, [](Project& project, float gainDb) {
    changeMix(project, [=](Mix& mix) { mix.masterDb = gainDb; });
  });
  engine.on<getSpeakerGain>(Lane::Ordered, [](Project& project, const QString& speaker) {
    const Editor& editor = project.editor();
    const auto& gains = editor.active().mix->speakerDb;
    const auto gain = gains.find(editor.state().material->knownSpeakerNumber(speaker));
    return gain == gains.end() ? 0.0 : double(gain->second);
  });
  engine.on<setSpeakerGain>(Lane::Ordered, [](Project& project, const QString& speaker, double gainDb) {
    setSpeakerGainTo(project, speaker, gainDb);
    return speaker;
  });
  engine.on<setSpeakerGainLive>(Lane::Ordered, setSpeakerGainTo);

  engine.on<setUnitGainDb>(Lane::Ordered, [](Project& project, quint64 index, float gainDb) {
    project.edit([&](Editor& editor) { editor.setGain({index, index}, gainDb); });
  });
  engine.on<setUnitGainDbLive>(Lane::Ordered, [](Project& project, quint64 index, float gainDb) {
    Unit unit = project.unitAt(index);
    unit.gainDb = gainDb;
    project.preview(unit);
  });
  engine.on<clearUnitGainPreview>(Lane::Ordered, [](Project& project, quint64) { project.preview({}); });

  // A unit has one channel that can be set: its own sound. The gain arrives as the bits of a signed number.
  engine.on<setUnitChannelGain>(Lane::Ordered, [](Project& project, quint64 first, quint64 last,
                                                  const QString& channel, quint32 gainBits) {
    const auto gainDb = float(qint32(gainBits));
    project.edit([&](Editor& editor) { editor.setGain({first, last}, gainDb); });
    return channel;
  });
  engine.on<getUnitChannelConfig>(Lane::Ordered, [](Project& project, quint64 index) {
    const auto gainDb = qint32(std::lround(project.unitAt(index).gainDb));
    return ChannelConfigInfo{.speechGain = gainDb, .musicGain = gainDb};
  });
}
ENGINE_OPERATIONS(fillInGains)

void fillInLevelling(EngineDispatch& engine) {
  using namespace editor_operation;
  engine.on<analyzeSpeakerLevels>(Lane::Pool, [](Project& project) {
    const auto snapshot = snapshotOf(project);
    ApiAutoLevelReport report;
    for (const SpeakerLevel& level : measureSpeakers(*snapshot)) {
      report.suggestions.append({.speakerId = snapshot->material->speaker(level.speaker).value_or(QString()),
                                 .extra1 = level.loudness,
                                 .currentGainDb = level.currentDb,
                                 .suggestedGainDb = level.suggestedDb,
                                 .skipReason = level.skipReason});
    }
    return report;
  });
  engine.on<applyLoudnessCorrection>(
      Lane::Pool, [](const std::shared_ptr<Project>& project, quint64 first, quint64 last,
                     std::optional<float> amount, Reply<ApiAutoMixResult> reply) {
        constexpr float kUsualStrength = 0.7f;
        const auto job = project->startJob(Project::Work::WordLevelling);
        const auto gains =
            levelWords(*snapshotOf(*project), {first, last}, amount.value_or(kUsualStrength), *job);
        inTurn(project, reply, [=] {
          const auto groups = project->edit([&](Editor& editor) { return editor.proposeGains(gains); });
          reply({.groupIds = WireList<quint64>(groups.begin(), groups.end())});
        });
      });
  engine.on<getWordLevelingProgress>(Lane::Immediate, [](Project& project) {
    return project.job(Project::Work::WordLevelling)->fraction();
  });
}
ENGINE_OPERATIONS(fillInLevelling)

void fillInBackgroundMusic(EngineDispatch& engine) {
  using namespace editor_operation;
  engine.on<getBackgroundMusicClips>(Lane::Ordered, [](Project& project) {
    WireList<ApiBackgroundClip> clips;
    for (const MusicClip& clip : project.editor().active().mix->music) {
      clips.append({clip.id, clip.name, clip.timelineStart,
                    clip.timelineStart + clip.sourceOut - clip.sourceIn, clip.sourceIn, clip.sourceOut,
                    factorOf(clip.gainDb)});
    }
    return clips;
  });
  engine.on<importBackgroundMusicClip>(
      Lane::Ordered, [](const std::shared_ptr<Project>& project, const QString& path, double start,
                        const std::optional<QString>& name, Reply<QString> reply) {
        inPool(reply, [=, folder = project->place().folder] {
          Job job;
          auto source =
              std::make_shared<Source>(addSoundFile(pathOf(path), name.value_or(QString()), folder, job));
          inTurn(project, reply, [=] {
            MusicClip clip = {.id = QStringLiteral("music_") + source->id, .name = source->name};
            clip.timelineStart = std::max(0.0, start);
            clip.sourceOut = secondsOf(source->frames);
            project->edit([&](Editor& editor) {
              clip.source = editor.addSound(std::move(*source)).source;
              editor.changeMix([&](Mix& mix) { mix.music.push_back(clip); });
            });
            reply(clip.id);
          });
        });
      });
  engine.on<duplicateBackgroundClip>(Lane::Ordered, [](Project& project, const QString& id) {
    const QString copyId = QStringLiteral("music_") + QUuid::createUuid().toString(QUuid::WithoutBraces);
    changeMix(project, [&](Mix& mix) {
      MusicClip copy = mix.clip(id);
      copy.id = copyId;
      copy.timelineStart += copy.sourceOut - copy.sourceIn;  // Right behind the original.
      mix.music.push_back(copy);
    });
    return copyId;
  });
  engine.on<removeBackgroundClip>(Lane::Ordered, [](Project& project, const QString& id) {
    changeMix(project,
              [&](Mix& mix) { mix.music.erase(mix.music.begin() + (&mix.clip(id) - mix.music.data())); });
  });
  engine.on<repositionBackgroundClip>(Lane::Ordered, [](Project& project, const QString& id, double start) {
    changeMix(project, [&](Mix& mix) { mix.clip(id).timelineStart = std::max(0.0, start); });
  });
  engine.on<setBackgroundClipTrim>(
      Lane::Ordered, [](Project& project, const QString& id, double in, double out, double start) {
        const Material& material = *project.editor().state().material;
        changeMix(project, [&](Mix& mix) {
          MusicClip& clip = mix.clip(id);
          clip.sourceIn = std::max(0.0, in);
          clip.sourceOut = std::min(out, secondsOf(material.source(clip.source).frames));
          if (!(clip.sourceIn < clip.sourceOut)) throw EngineError("Nothing of the clip would be left");
          clip.timelineStart = std::max(0.0, start);
        });
      });

  engine.on<getBackgroundClipGainDb>(Lane::Ordered, [](Project& project, const QString& id) {
    return double(project.editor().active().mix->clip(id).gainDb);
  });
  const auto setGain = [](Project& project, const QString& id, double gainDb) {
    changeMix(project, [&](Mix& mix) { mix.clip(id).gainDb = float(gainDb); });
  };
  engine.on<setBackgroundClipGainDb>(Lane::Ordered, setGain);
  engine.on<setBackgroundClipGainDbLive>(Lane::Ordered, setGain);
  engine.on<setAllBackgroundMusicGainDb>(Lane::Ordered, [](Project& project, double gainDb) {
    changeMix(project, [&](Mix& mix) {
      for (MusicClip& clip : mix.music) clip.gainDb = float(gainDb);
    });
  });
}
ENGINE_OPERATIONS(fillInBackgroundMusic)

void fillInEffects(EngineDispatch& engine) {
  using namespace editor_operation;
  engine.on<getEffectsState>(Lane::Ordered, [](Project& project) {
    const EffectSettings& exciter = project.editor().active().mix->exciter;
    const EffectSettings& compressor = project.editor().active().mix->compressor;
    return EffectsStateDto{exciter.isEnabled,        exciter.parameters[0],    exciter.parameters[1],
                           exciter.parameters[2],    exciter.parameters[3],    compressor.isEnabled,
                           compressor.parameters[0], compressor.parameters[1], compressor.parameters[2],
                           compressor.parameters[3], compressor.parameters[4], false};
  });
  engine.on<isSpatialEnabled>(Lane::Immediate, [](Project&) { return false; });
  engine.on<canEnableSpatial>(Lane::Immediate, [](Project&) { return false; });
  engine.on<getSpeakerSpatial>(Lane::Immediate, [](Project&, const QString&) { return ApiSpatialParams(); });
  engine.on<getPlosiveRepairRenderProgress>(Lane::Immediate, [](Project&) { return 0.0; });
  engine.on<cancelPlosiveRepairRender>(Lane::Immediate, [](Project&) {});
}
ENGINE_OPERATIONS(fillInEffects)

}  // namespace

}  // namespace engine
