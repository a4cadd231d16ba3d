/*
 * Makes the content of a project from a recording or a saved file, and writes it back. Loading
 * decodes the state, gives each needed source an open sound, and resumes the undo steps that
 * keepPastOf() left in ClosedEdits under the same file name. ProjectSave copies the state and
 * lists the sounds that have no stored file; its write() then puts them and a new project file
 * into the folder. Sources go by number: 1 is the recording's own, and later ones that were added
 * or spoken are marked isImported. A source without a sound is one that nothing in use needed when
 * it was loaded.
 */
#include "engine/project/project_content.h"

#include <QStringList>
#include <set>
#include <unordered_set>

#include "bridge/wire/engine_failures.h"
#include "bridge/wire/unsaved_sounds.h"
#include "core/values/new_id.h"
#include "engine/media/engine_error.h"
#include "engine/media/normalise.h"
#include "engine/project/closed_edits.h"
#include "engine/project/project_file.h"
#include "engine/project/recording.h"
#include "engine/project/sound_file.h"
#include "engine/speech/speech_plan.h"

namespace engine {

namespace {

std::filesystem::path fileIn(const std::filesystem::path& folder, const QString& id, const char* extension) {
  return folder / (id.toStdString() + extension);
}

QByteArray contentOf(const std::filesystem::path& path, const char* what) {
  if (!std::filesystem::exists(path)) throw EngineError("The " + std::string(what) + " was not found");
  return QByteArray::fromStdString(readFile(path));
}

Transcript readTranscript(const std::filesystem::path& path) {
  const QByteArray content = contentOf(path, "transcript");
  try {
    return Transcript::fromFile(content);
  } catch (const JsonError& error) {
    throw EngineError(std::string("The transcript ") + kUnreadable + ": " + error.what());
  }
}

void addSources(const EditList::Leaf& leaf, std::set<uint32_t>& used) {
  // Skips repeats in a run, so pieces of sources 1, 1, 1, 2 cost two inserts. Starting at 0 means
  // that leading pieces of source 0 add nothing.
  uint32_t last = 0;
  for (const Unit& unit : leaf.units) {
    for (const Unit& piece : unit.sounds()) {
      if (piece.source != last) used.insert(soundNumber(piece.source));
      last = piece.source;
    }
  }
}

/// The numbers of the sounds that any composition uses.
std::set<uint32_t> usedSources(const EditorState& state) {
  std::set<uint32_t> used;
  for (const Composition& composition : state.compositions) {
    for (const EditList::Entry& entry : composition.list.entries()) addSources(*entry.leaf, used);
    for (const MusicClip& clip : composition.mix->music) used.insert(clip.source);
  }
  return used;
}

/// The numbers of the sounds that steps lead back to. They share most of their leaves.
std::set<uint32_t> usedSources(const Editor::Past& past) {
  std::set<uint32_t> used;
  // Leaves are told apart by address, so one that many steps share is walked once.
  std::unordered_set<const EditList::Leaf*> seen;
  for (const auto& [id, history] : past.histories)
    for (const auto* steps : {&history.undoSteps(), &history.redoSteps()})
      for (const History::Step& step : *steps)
        for (const EditList::Entry& entry : step.other.list.entries())
          if (seen.insert(entry.leaf.get()).second) addSources(*entry.leaf, used);
  return used;
}

std::shared_ptr<SoundCopy> copyOf(const Source& sound, const SoundCopies& copies) {
  const auto copy = std::ranges::find(copies, sound.id, [](const auto& copy) { return copy->source().id; });
  return copy == copies.end() ? nullptr : *copy;
}

/// Those of the music that steps lead back to.
std::set<uint32_t> musicSources(const Editor::Past& past) {
  // Kept apart from usedSources() because loss weighs differently: a missing sound of the words
  // ends the past in loadProject(), while missing music only loses its clips.
  std::set<uint32_t> used;
  for (const auto& [id, history] : past.histories)
    for (const auto* steps : {&history.undoSteps(), &history.redoSteps()})
      for (const History::Step& step : *steps)
        for (const MusicClip& clip : step.other.mix->music) used.insert(clip.source);
  return used;
}

/// Whether the recording has other audio than it had when this was saved.
bool isMixedAnew(const EditorState& state, const ProjectPlace& place) {
  const Material& material = *state.material;
  // Compares the saved id of source 1, so it has to be asked before loadProject() puts the present
  // id in its place.
  return place.audioFileId && material.sourceCount() > 1 && material.source(1).id != *place.audioFileId;
}

/// What was spoken for a correction has no track: it stays as loud as it was beside the recorded words.
void levelSpeech(Material& material) {
  for (uint32_t number = 1; number < material.sourceCount(); ++number) {
    Source source = material.source(number);
    // Needs the new audio to be open already. Where nothing can be measured, the source keeps its
    // gain.
    const auto now = loudnessOf(source.beside, material);
    if (!now) continue;
    // With -20 dB beside it when it was spoken and -26 dB now, the gain becomes -6 dB. It is set
    // from besideDb and not added to the former gain, so a second run doesn't lower it twice.
    source.gainDb = *now - source.besideDb;
    material.setSource(number, std::move(source));
  }
}

}  // namespace

ProjectContent importRecording(const std::filesystem::path& audio, const std::filesystem::path& transcript,
                               ProjectPlace place) {
  const Transcript words = readTranscript(transcript);
  const auto sound = openSound(audio);
  // Waveforms are stored by this id: no other recording may have it.
  Source recording = {
      .id = place.audioFileId ? *place.audioFileId : newId(), .frames = sound->frames(), .sound = sound};
  // No file is named yet, so Project::keepPast() passes over this content until finishSave() names
  // one.
  return {std::move(place), makeEditor(std::move(recording), words), {}};
}

ProjectContent loadProject(const std::filesystem::path& project, const std::filesystem::path& audio,
                           const std::vector<SoundFiles>& sounds, ProjectPlace place) {
  EditorState state = decodeProject(contentOf(project, "project file"));
  // Asked here because the next steps move place away and overwrite the saved id.
  const bool isOtherMix = isMixedAnew(state, place);
  std::map<QString, std::filesystem::path> files;
  // The editor gets a copy of the state, but both point to the same material: sounds set through
  // state below are the editor's too. The file is known by its stem, so "abc.bin" is looked up in
  // ClosedEdits as "abc".
  ProjectContent content = {std::move(place), Editor(state), {}, textOf(project.stem())};
  std::optional<Editor::Past> past;
  std::map<QString, std::shared_ptr<const WavReader>> openSounds;
  if (auto closed = ClosedEdits::instance().find(content.file)) {
    content.editor.activate(closed->active);
    past = std::move(closed->past);
    content.addedSounds = std::move(closed->sounds);
    openSounds = std::move(closed->stored);
  }
  for (const SoundFiles& sound : sounds) {
    const QString id = decodeSoundUnits(contentOf(sound.units, "units file")).audioId;
    files[id] = sound.audio;
    content.storedSounds[id] = sound.audio;
  }

  const std::set<uint32_t> used = usedSources(state);
  const std::set<uint32_t> usedBefore = past ? usedSources(*past) : std::set<uint32_t>();
  const std::set<uint32_t> musicBefore = past ? musicSources(*past) : std::set<uint32_t>();
  QStringList missing;
  // The order of the search matters: the recording takes the given audio, an added sound its live
  // copy, and others their file, by default the id with .wav in the folder. Sources that neither
  // the edit nor its past uses stay without a sound, which is how unneededSoundsOf() knows them.
  for (uint32_t number = 1; number < state.material->sourceCount(); ++number) {
    Source source = state.material->source(number);
    if (!source.isImported) {
      // Waveforms are stored by this id, and the recording's audio may have been replaced since the save.
      if (content.place.audioFileId) source.id = *content.place.audioFileId;
      source.sound = openSound(audio);
    } else if (const auto added = copyOf(source, content.addedSounds)) {
      source.sound = added->source().sound;
    } else if (used.contains(number) || usedBefore.contains(number) || musicBefore.contains(number)) {
      // A sound that the application hasn't stored yet still lies where it was added.
      const auto file =
          files.try_emplace(source.id, fileIn(content.place.folder, source.id, ".wav")).first->second;
      if (std::filesystem::exists(file)) {
        source.sound = openSound(file);
      } else if (const auto open = openSounds.find(source.id); open != openSounds.end()) {
        // The file has gone since, but the reader from before the project was closed can still
        // play it.
        source.sound = open->second;
      } else if (used.contains(number)) {
        // Collected rather than thrown at once, so that the message names all that are missing.
        missing.append(source.id);
      } else if (usedBefore.contains(number)) {
        // Only the steps are given up; the edit itself needs nothing of this sound and still
        // opens.
        past.reset();  // A step would bring back silence.
      }
    }
    state.material->setSource(number, std::move(source));
  }
  if (!missing.isEmpty()) {
    throw EngineError(std::string("Added audio is ") + kStillSyncing + ": " +
                      missing.join(QStringLiteral(", ")).toStdString());
  }
  // After the loop, since measuring the words beside a correction takes the sounds opened there.
  if (isOtherMix) levelSpeech(*state.material);
  if (past) content.editor.resume(std::move(*past));
  // After resume(), so that the editor already holds the resumed steps when the mixes are changed.
  content.editor.changeMixes([&](Mix& mix) {
    // In other audio nobody has made the speakers equally loud.
    if (isOtherMix) mix.speakerDbBefore.reset();
    // Music that no save has named is gone: no step can bring it back.
    std::erase_if(mix.music,
                  [&](const MusicClip& clip) { return !state.material->source(clip.source).sound; });
  });
  ClosedEdits::instance().forgetFile(content.file);  // Whoever fails before tries again with it.
  return content;
}

SoundCopy::SoundCopy(const std::filesystem::path& audio, const QString& name,
                     const std::filesystem::path& folder, Job& job)
    : source_{.id = newId(), .unitsId = newId(), .name = name, .isImported = true},
      file_(fileIn(folder, kUnsavedSound + source_.id, ".wav")) {
  std::filesystem::create_directories(folder);
  normaliseAudio(audio, file_, job);
  source_.sound = openSound(file_);
  source_.frames = source_.sound->frames();
  if (source_.frames > 0) return;
  // Removed by hand, because a constructor that throws gets no destructor call.
  std::filesystem::remove(file_);
  throw EngineError("The file holds no audio");
}

SoundCopy::~SoundCopy() {
  // With an error code, a file that can't be removed doesn't throw out of the destructor.
  std::error_code ignored;
  if (!isSaved_) std::filesystem::remove(file_, ignored);
}

void SoundCopy::save(const std::filesystem::path& file) {
  try {
    renameOver(file_, file);
    isSaved_ = true;
  } catch (const EngineError&) {  // Another program holds it.
    // isSaved_ stays false here: the sound now exists twice, and the destructor removes the
    // unsaved one.
    writeSound(*source_.sound, file);
  }
}

WireList<QString> unneededSoundsOf(const ProjectContent& content) {
  WireList<QString> ids;
  const Material& material = *content.editor.state().material;
  // Reports only what the application has stored; a source whose sound is open is in use or can
  // come back by a step.
  for (uint32_t number = 1; number < material.sourceCount(); ++number) {
    const Source& source = material.source(number);
    // What was needed when it was opened may be needed again.
    if (source.isImported && !source.sound && content.storedSounds.contains(source.id)) ids.append(source.id);
  }
  return ids;
}

void keepPastOf(const ProjectContent& content) {
  ClosedEdit edit = {
      content.file, content.place.recordingId, content.editor.past(), content.editor.state().active, {}};
  const EditorState& state = content.editor.state();
  // The count includes number 0, so 2 means that there is nothing but the recording.
  if (state.material->sourceCount() > 2) {  // The recording's own is the first.
    const std::set<uint32_t> now = usedSources(state);
    std::set<uint32_t> before = usedSources(edit.past);
    before.merge(musicSources(edit.past));
    for (const uint32_t number : before) {
      const Source& source = state.material->source(number);
      // Holding the copy keeps its file, which would go with the last owner. Of other sounds only
      // those that the edit itself no longer uses need their reader kept: loading finds the rest
      // by the saved project.
      if (auto copy = copyOf(source, content.addedSounds))
        edit.sounds.push_back(std::move(copy));
      else if (source.isImported && source.sound && !now.contains(number))
        edit.stored[source.id] = source.sound;
    }
  }
  ClosedEdits::instance().keep(std::move(edit));
}

// Takes the state and the list of sounds by value, so write() doesn't look at the content again.
// Each save gets a new id for its file and doesn't write over the former one.
ProjectSave::ProjectSave(const ProjectContent& content)
    : folder_(content.place.folder),
      state_(content.editor.state()),
      version_(content.editor.version()),
      file_(newId()) {
  for (const uint32_t number : usedSources(state_)) {
    const Source& source = state_.material->source(number);
    // The recording's audio is handed to loadProject() at each opening and isn't saved with the
    // project.
    if (!source.isImported) continue;
    // A file goes when another computer finds that nobody needs it.
    const auto stored = content.storedSounds.find(source.id);
    // A stored sound whose file is no longer there counts as new and is written again.
    if (stored != content.storedSounds.end() && std::filesystem::exists(stored->second)) continue;
    newSounds_.push_back(source);
    if (auto copy = copyOf(source, content.addedSounds)) copies_.push_back(std::move(copy));
  }
}

std::filesystem::path ProjectSave::fileOf(const Source& sound) const {
  return fileIn(folder_, sound.id, ".wav");
}

WireList<SavedFile> ProjectSave::write() const {
  std::filesystem::create_directories(folder_);
  WireList<SavedFile> saved;
  // Only lists the file and gives its path; the caller writes it. Added copies are therefore
  // listed before they have their final name.
  const auto add = [&](const QString& id, SavedFileType type, const char* extension,
                       std::optional<QString> audioId) {
    const auto file = fileIn(folder_, id, extension);
    saved.append({id, type, QString::fromStdString(textOf(file)), std::move(audioId)});
    return file;
  };
  const auto write = [](const std::filesystem::path& file, const QByteArray& content) {
    replaceFile(file, std::string_view(content.constData(), size_t(content.size())));
  };
  for (const Source& sound : newSounds_) {
    const auto audio = add(sound.id, SavedFileType::sessionAudio, ".wav", sound.id);
    // Added copies wait for the end. A file that is already there under this id is kept as it is.
    if (!copyOf(sound, copies_) && !std::filesystem::exists(audio)) writeSound(*sound.sound, audio);
    write(add(sound.unitsId, SavedFileType::sessionUnits, ".bin", sound.id),
          encodeSoundUnits({sound.id, sound.name}));
  }
  // Listed after all sounds, so the project file is the last entry. If writing it throws, the
  // copies still have their unsaved names and go with their owners.
  write(add(file_, SavedFileType::orvoProject, ".bin", std::nullopt), encodeProject(state_));
  // Last: a save that fails leaves no sound that nothing names.
  for (const auto& copy : copies_)
    if (const auto audio = fileOf(copy->source()); !std::filesystem::exists(audio)) copy->save(audio);
  return saved;
}

}  // namespace engine
