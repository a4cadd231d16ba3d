#pragma once

#include <atomic>
#include <filesystem>
#include <map>
#include <vector>

#include "bridge/records/project_records.h"
#include "engine/edit/editor.h"
#include "engine/media/job.h"

namespace engine {

/// Where a project belongs.
struct ProjectPlace {
  std::filesystem::path folder;        ///< takes all files that the engine writes for it
  std::optional<QString> audioFileId;  ///< of the recording's own sound
  std::optional<QString> recordingId = {};
};

/// The files of a sound that was added to a project.
struct SoundFiles {
  std::filesystem::path audio;
  std::filesystem::path units;
};

/// The copy of a sound in a project's folder, under a name of its own. Its file goes with it unless a save
/// has named it.
class SoundCopy {
 public:
  /// In the working form. Throws EngineError.
  SoundCopy(const std::filesystem::path& audio, const QString& name, const std::filesystem::path& folder,
            Job& job);
  SoundCopy(const SoundCopy&) = delete;
  ~SoundCopy();

  const Source& source() const { return source_; }
  /// Gives the file the name by which the application stores it. Any thread.
  void save(const std::filesystem::path& file);

 private:
  Source source_;
  std::filesystem::path file_;
  std::atomic<bool> isSaved_ = false;
};
using SoundCopies = std::vector<std::shared_ptr<SoundCopy>>;

/// What is open: an edit, and which of its sounds the application has stored already.
struct ProjectContent {
  ProjectPlace place;
  Editor editor;
  std::map<QString, std::filesystem::path> storedSounds;  ///< by id
  std::string file = {};         ///< The name of the project file that it was opened from or saved to last.
  SoundCopies addedSounds = {};  ///< That no save has named.
};

/// Makes a new project of a recording's sound and its transcript. Throws EngineError.
ProjectContent importRecording(const std::filesystem::path& audio, const std::filesystem::path& transcript,
                               ProjectPlace place);

/// Opens a saved project. Throws EngineError; sounds that aren't there yet are named by their ids.
ProjectContent loadProject(const std::filesystem::path& project, const std::filesystem::path& audio,
                           const std::vector<SoundFiles>& sounds, ProjectPlace place);

/// The ids of stored sounds that neither the edit nor what can be taken back in it leads to.
WireList<QString> unneededSoundsOf(const ProjectContent& content);

/// Whoever opens that edit again can take back what could be taken back in it, and brings back the sounds
/// that only this needs.
void keepPastOf(const ProjectContent& content);

/// One save: taken in turn with the edits, written on any thread while they go on.
class ProjectSave {
 public:
  explicit ProjectSave(const ProjectContent& content);

  /// Writes the files and returns them, sounds first. Each is whole or not there at all.
  WireList<SavedFile> write() const;
  bool isOf(const ProjectContent& content) const {
    return content.editor.state().material == state_.material;
  }
  uint64_t version() const { return version_; }
  /// The name of the project file, without its extension.
  const QString& file() const { return file_; }
  const std::vector<Source>& newSounds() const { return newSounds_; }
  std::filesystem::path fileOf(const Source& sound) const;

 private:
  std::filesystem::path folder_;
  EditorState state_;
  std::vector<Source> newSounds_;
  SoundCopies copies_;  ///< They stay while this is written, though the project may be closed.
  uint64_t version_;
  QString file_;
};

}  // namespace engine
