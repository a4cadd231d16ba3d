// Gains and added background music.
#include <cmath>

#include "core/values/new_id.h"
#include "engine/levels/speaker_levels.h"
#include "engine/levels/word_levels.h"
#include "engine/operations/operations.h"

namespace engine {

namespace {

/// Changes the mix at the end of a drag: the change takes the place of what `endPreview(preview)` removes.
template <class Change, class EndPreview>
void changeMix(Project& project, Change change, EndPreview endPreview) {
  // The change comes first and the preview goes second. In the other order there would be a moment
  // with neither, when the value from before the drag would show again. If the change throws, the
  // preview stays.
  changeMix(project, change);
  project.preview(endPreview);
}

/// Throws for a gain that would be none.
float gainFrom(double decibels) {
  // Checked after the narrowing, because a finite double can be too large for a float: 1e39
  // becomes infinite and is refused like a NaN.
  const auto gain = float(decibels);
  if (!std::isfinite(gain)) throw EngineError("The gain is not a number of decibels");
  return gain;
}

// A gain of 0 dB is kept as no entry. Maps with the same gains therefore compare equal, which the
// comparisons of `speakerDb` in this file rely on.
void setGain(Mix& mix, uint16_t speaker, float gainDb) {
  mix.speakerDb[speaker] = gainDb;
  if (gainDb == 0) mix.speakerDb.erase(speaker);
}

/// A place on the timeline. Throws for one that is nowhere.
double placeFrom(double seconds) {
  // The check must come before the clamp, since `std::max(0.0, NaN)` gives 0 and would hide a bad
  // value. A place before the beginning is moved to it: -2.5 becomes 0.
  if (!std::isfinite(seconds)) throw EngineError("The place is not a number of seconds");
  return std::max(0.0, seconds);
}

void fillInGains(EngineDispatch& engine) {
  using namespace editor_operation;
  engine.on<getMasterGainDb>(Lane::Ordered,
                             [](Project& project) { return project.editor().active().mix->masterDb; });
  engine.on<setMasterGainDb>(Lane::Ordered, [](Project& project, float gainDb) {
    // The gain is checked while the capture is made, so a bad one throws before the mix is
    // touched.
    changeMix(project, [gain = gainFrom(gainDb)](Mix& mix) { mix.masterDb = gain; });
  });
  engine.on<getSpeakerGain>(Lane::Ordered, [](Project& project, const QString& speaker) {
    const Editor& editor = project.editor();
    const auto& gains = editor.active().mix->speakerDb;
    const auto gain = gains.find(editor.state().material->knownSpeakerNumber(speaker));
    // A speaker without an entry has 0 dB, matching how `setGain` stores it.
    return gain == gains.end() ? 0.0 : double(gain->second);
  });
  engine.on<setSpeakerGain>(Lane::Ordered, [](Project& project, const QString& speaker, double gainDb) {
    // The gain is checked first, so a bad one throws before `speakerNumber` is called with the
    // project.
    const float gain = gainFrom(gainDb);
    const uint16_t number = speakerNumber(project, speaker);
    changeMix(
        project,
        [=](Mix& mix) {
          // A copy, to see whether the gain really moved. Setting a speaker at 3 dB to 3 dB again
          // keeps `speakerDbBefore`, and levelling still counts as on; setting 4 dB drops it, and
          // levelling counts as off.
          const Mix::SpeakerGains before = mix.speakerDb;
          setGain(mix, number, gain);
          if (mix.speakerDb != before) mix.speakerDbBefore.reset();  // They are no longer equally loud.
        },
        [=](Preview& preview) { preview.speakerDb.erase(number); });
    return speaker;
  });
  engine.on<setSpeakerGainLive>(Lane::Ordered, [](Project& project, const QString& speaker, double gainDb) {
    // While dragging, a bad gain or a speaker with number 0 is ignored instead of throwing. The
    // value goes into the preview and not into the edit; `setSpeakerGain` removes it when the drag
    // ends.
    const auto gain = float(gainDb);
    const uint16_t number = project.editor().state().material->knownSpeakerNumber(speaker);
    if (!std::isfinite(gain) || number == 0) return;
    project.preview([=](Preview& preview) { preview.speakerDb[number] = gain; });
  });

  // Being static, it can be used by the lambdas below without a capture.
  static constexpr auto endGainPreview = [](Preview& preview) { preview.gain.reset(); };
  engine.on<setUnitGainDb>(Lane::Ordered, [](Project& project, quint64 index, float gainDb) {
    // A range names its first and last unit, so {index, index} is a single one.
    project.edit([&](Editor& editor) { editor.setGain({index, index}, gainFrom(gainDb)); });
    project.preview(endGainPreview);
  });
  engine.on<setUnitGainDbLive>(Lane::Ordered, [](Project& project, quint64 index, float gainDb) {
    const auto gain = float(gainDb);
    if (!std::isfinite(gain)) return;
    // The preview remembers the unit's id and not its index, which can shift as the list changes.
    // There is one place for such a preview, so a drag on another unit replaces it.
    const uint32_t id = project.editor().list().at(index).id;
    project.preview([=](Preview& preview) { preview.gain = {id, gain}; });
  });
  // The index is not needed, since at most one unit has a gain preview.
  engine.on<clearUnitGainPreview>(Lane::Ordered,
                                  [](Project& project, quint64) { project.preview(endGainPreview); });

  // A unit has one channel that can be set: its own sound. The gain arrives as the bits of a signed number.
  engine.on<setUnitChannelGain>(Lane::Ordered, [](Project& project, quint64 first, quint64 last,
                                                  const QString& channel, quint32 gainBits) {
    // The bits 4294967290, for example, are read as -6 dB. Only whole decibels can arrive this
    // way, and an integer is always finite, so `gainFrom` is not needed.
    const auto gainDb = float(qint32(gainBits));
    project.edit([&](Editor& editor) { editor.setGain({first, last}, gainDb); });
    return channel;
  });
  engine.on<getUnitChannelConfig>(Lane::Ordered, [](Project& project, quint64 index) {
    // Rounded to the nearest whole decibel, halves away from zero: 2.5 becomes 3 and -2.5 becomes
    // -3. The unit has one gain, so both fields of the answer carry it.
    const auto gainDb = qint32(std::lround(project.editor().list().at(index).gainDb));
    return ChannelConfigInfo{.speechGain = gainDb, .musicGain = gainDb};
  });
}
ENGINE_OPERATIONS(fillInGains)

/// Changes the gains of the speakers and what is kept of those from before. Answers whether a gain moved.
template <class Change>
bool changeSpeakers(Project& project, Change change) {
  // The gains are copied, as they are compared after the change. The answer is about the gains
  // alone: if levelling is switched on and none of them moves, it is false although
  // `speakerDbBefore` was set.
  const Mix::SpeakerGains before = project.editor().active().mix->speakerDb;
  changeMix(project, change, [](Preview& preview) { preview.speakerDb.clear(); });
  return project.editor().active().mix->speakerDb != before;
}

/// The speakers are measured beside the edits.
void setSpeakerLevels(const std::shared_ptr<Project>& project, bool enabled, Reply<bool> reply) {
  inTurn(project, reply, [=] {
    const Composition& active = project->editor().active();
    // Levelling is on exactly while `speakerDbBefore` holds a value. If that is already as wanted,
    // nothing is measured and the answer is false.
    if (active.mix->speakerDbBefore.has_value() == enabled) return reply(false);
    if (!enabled)
      return reply(changeSpeakers(*project, [](Mix& mix) {
        // The old gains must be copied back before the reset, which destroys them.
        mix.speakerDb = *mix.speakerDbBefore;
        mix.speakerDbBefore.reset();
      }));
    const auto measure = [edit = project->editor().snapshot()] { return measureSpeakers(edit); };
    besideEdits(project, reply, measure, [=, id = active.id](const std::vector<SpeakerLevel>& levels) {
      // Edits may happen while the speakers are measured. The id was captured by value beforehand,
      // so levels measured in one composition are never written into another.
      if (project->editor().active().id != id) throw EngineError("Another composition was opened meanwhile");
      return changeSpeakers(*project, [&](Mix& mix) {
        // Saved now and not before measuring, so gains set in the meantime are the ones that come
        // back. A speaker at 2 dB with -3 dB suggested goes to -3, and to 2 again when levelling
        // is switched off. Speakers with a skip reason keep their gain.
        mix.speakerDbBefore = mix.speakerDb;
        for (const SpeakerLevel& level : levels)
          if (!level.skipReason) setGain(mix, level.speaker, level.suggestedDb);
      });
    });
  });
}

/// The words are measured beside the edits, and levelled in one.
void setLevelling(const std::shared_ptr<Project>& project, bool enabled, std::optional<float> amount,
                  quint64 composition, Reply<CommittedEdit> reply) {
  // Used for both directions: measured levels switch levelling on, a null pointer switches it off.
  // Either way the answer is that of one edit.
  const auto level = [=](std::shared_ptr<const WordLevels> levels) {
    return project->edit(
        [&](Editor& editor) { return answer(editor, editor.levelWords(composition, std::move(levels))); });
  };
  // The job is known from the moment of the call: its progress is never that of the one before.
  inTurn(project, reply, [=, job = project->startJob(Project::Work::WordLevelling)] {
    if (!enabled) return reply(level(nullptr));
    // Written as a negation so that NaN is refused too, since comparisons with it are false. A
    // missing amount skips the check and is passed on as missing.
    if (amount && !(*amount >= 0 && *amount <= 1)) throw EngineError("The amount must be from 0 to 1");
    // The snapshot is of the composition that was asked for, which need not be the active one. The
    // task shares ownership of the job, so `*job` outlives the call.
    const auto measure = [=, edit = project->editor().snapshotOf(composition)] {
      return levelAllWords(edit, amount, *job);
    };
    besideEdits(project, reply, measure, level);
  });
}

void fillInLevelling(EngineDispatch& engine) {
  using namespace editor_operation;
  engine.on<setSpeakerLevelling>(Lane::Immediate, &setSpeakerLevels);
  engine.on<getSpeakerLevelling>(Lane::Ordered, [](Project& project) {
    return project.editor().active().mix->speakerDbBefore.has_value();
  });
  engine.on<setWordLevelling>(Lane::Immediate, &setLevelling);
  engine.on<getWordLevelling>(Lane::Ordered, [](Project& project) {
    const auto& words = project.editor().active().mix->words;
    // No words in the mix means that levelling is off, and the answer is then a default one.
    return words ? WordLevelling{true, words->amount} : WordLevelling();
  });
  engine.on<getWordLevelingProgress>(Lane::Immediate, [](Project& project) {
    return project.job(Project::Work::WordLevelling)->fraction();
  });
}
ENGINE_OPERATIONS(fillInLevelling)

QString newClipId() { return QStringLiteral("music_") + newId(); }

/// It begins where `start` was when the edit was `asked`.
QString addMusic(Editor& editor, const Unit& sound, double start, const EditList& asked) {
  // `sourceIn` keeps its default and `sourceOut` is the full length of the sound in seconds.
  MusicClip clip = {.id = newClipId(),
                    .name = editor.state().material->source(sound.source).name,
                    .source = sound.source,
                    .timelineStart = start,
                    .sourceOut = secondsOf(sound.frames)};
  // `start` was meant for the list `asked`. If the list has changed since, for instance during an
  // import, the clip is led from the old list to the present one. `addBackgroundMusic` passes the
  // present list, so there the step is skipped.
  if (!editor.list().isSame(asked)) clip.follow(asked, editor.list());
  editor.changeMix([&](Mix& mix) { mix.addMusic(clip); });
  return clip.id;
}

void fillInBackgroundMusic(EngineDispatch& engine) {
  using namespace editor_operation;
  engine.on<getBackgroundMusicClips>(Lane::Ordered, [](Project& project) {
    WireList<ApiBackgroundClip> clips;
    for (const MusicClip& clip : project.editor().active().mix->music) {
      // The gain leaves through `factorOf` here, while `getBackgroundClipGainDb` answers in
      // decibels.
      clips.append({clip.id, clip.name, clip.timelineStart, clip.timelineEnd(), clip.sourceIn, clip.sourceOut,
                    factorOf(clip.gainDb)});
    }
    return clips;
  });
  engine.on<importBackgroundMusicClip>(
      Lane::Ordered, [](const std::shared_ptr<Project>& project, const QString& path, double start,
                        const std::optional<QString>& name, Reply<QString> reply) {
        // Place and list are captured at the call, before the sound is added. A bad place
        // therefore throws at once, and `addMusic` can later compare the list with the one it
        // finds.
        addSound(project, path, name, reply,
                 [=, place = placeFrom(start), asked = project->editor().list()](
                     Editor& editor, const Unit& sound) { return addMusic(editor, sound, place, asked); });
      });
  engine.on<addBackgroundMusic>(Lane::Ordered, [](Project& project, quint64 unitId, double start) {
    return project.edit([=, place = placeFrom(start)](Editor& editor) {
      // The sound is looked up in the material by the unit's id, not by a position in the list.
      const auto sound = editor.state().material->bornUnit(unitId);
      if (!sound) throw EngineError("There is no unit " + std::to_string(unitId));
      return addMusic(editor, *sound, place, editor.list());
    });
  });
  engine.on<duplicateBackgroundClip>(Lane::Ordered, [](Project& project, const QString& id) {
    // Made outside the change, as it is also the answer.
    const QString copyId = newClipId();
    changeMix(project, [&](Mix& mix) {
      // A copy and not a reference: `push_back` below may move the clips in memory.
      MusicClip copy = mix.clip(id);
      copy.id = copyId;
      // The copy still has the original's times here, so it starts where the original ends: a clip
      // from 10 s to 25 s gets its copy at 25 s.
      copy.moveTo(copy.timelineEnd());
      mix.music.push_back(copy);
    });
    return copyId;
  });
  engine.on<removeBackgroundClip>(Lane::Ordered, [](Project& project, const QString& id) {
    // `clip` returns a reference into the `music` vector, so subtracting the addresses gives its
    // index: the third clip gives 2. This works only while the clips lie in one contiguous block.
    changeMix(project,
              [&](Mix& mix) { mix.music.erase(mix.music.begin() + (&mix.clip(id) - mix.music.data())); });
  });
  engine.on<repositionBackgroundClip>(Lane::Ordered, [](Project& project, const QString& id, double start) {
    changeMix(project, [&, place = placeFrom(start)](Mix& mix) { mix.clip(id).moveTo(place); });
  });
  engine.on<setBackgroundClipTrim>(
      Lane::Ordered, [](Project& project, const QString& id, double in, double out, double start) {
        const Material& material = *project.editor().state().material;
        changeMix(project, [&](Mix& mix) {
          MusicClip& clip = mix.clip(id);
          // The trim is cut to what the sound has: for a sound of 30 s, -1 to 45 becomes 0 to 30.
          clip.sourceIn = std::max(0.0, in);
          clip.sourceOut = std::min(out, secondsOf(material.source(clip.source).frames));
          // Equal ends are refused as well as reversed ones. So is an `out` that is NaN, because
          // `std::min` passes it on and the comparison is then false.
          if (!(clip.sourceIn < clip.sourceOut)) throw EngineError("Nothing of the clip would be left");
          clip.moveTo(placeFrom(start));
        });
      });

  engine.on<getBackgroundClipGainDb>(Lane::Ordered, [](Project& project, const QString& id) {
    return double(project.editor().active().mix->clip(id).gainDb);
  });
  engine.on<setBackgroundClipGainDb>(Lane::Ordered, [](Project& project, const QString& id, double gainDb) {
    changeMix(project, [&, gain = gainFrom(gainDb)](Mix& mix) { mix.clip(id).gainDb = gain; });
    // Removes the preview of this clip alone; those of other clips stay.
    project.preview([&](Preview& preview) { preview.clipDb.erase(id); });
  });
  engine.on<setBackgroundClipGainDbLive>(
      Lane::Ordered, [](Project& project, const QString& id, double gainDb) {
        // A value that is not finite is ignored during a drag, whereas `setBackgroundClipGainDb`
        // throws for it.
        const auto gain = float(gainDb);
        if (std::isfinite(gain)) project.preview([&](Preview& preview) { preview.clipDb[id] = gain; });
      });
  engine.on<setAllBackgroundMusicGainDb>(Lane::Ordered, [](Project& project, double gainDb) {
    // The separated music is determined from the list and the parts before the mix is changed.
    const auto separated = musicOf(project.editor().list(), *project.editor().state().parts);
    const auto setAll = [&, gain = gainFrom(gainDb)](Mix& mix) {
      // Replaces the gain of every added clip, so differences between them are lost. For the
      // separated music, 0 dB is passed on as no level at all.
      for (MusicClip& clip : mix.music) clip.gainDb = gain;
      setLevel(mix.levels.music, separated, gain == 0 ? std::nullopt : std::optional(gain));
    };
    changeMix(project, setAll, endMusicPreview);
  });
}
ENGINE_OPERATIONS(fillInBackgroundMusic)

}  // namespace

}  // namespace engine
