#pragma once

#include <QScopeGuard>
#include <array>
#include <atomic>
#include <memory>
#include <mutex>
#include <optional>

#include "bridge/records/separation_records.h"
#include "engine/edit/sound/preview.h"
#include "engine/edit/sound/waveform.h"
#include "engine/export/effected_sound.h"
#include "engine/playback/player.h"
#include "engine/project/detector_run.h"
#include "engine/project/project_content.h"
#include "engine/speech/speech_backend.h"
#include "engine/speech/takes.h"
#include "engine/stems/stems.h"

namespace engine {

/// The project behind a handle of the application. Its edits come one after the other; the members marked
/// "any thread" answer beside them, from the latest snapshot.
class Project {
 public:
  explicit Project(ProjectContent content);
  ~Project();

  /// Any thread. It outlasts the content.
  EffectRack& effects() { return *effects_; }
  ExportEffects exportEffects() const { return {effects_, place().folder}; }

  /// Puts another project in place of the open one.
  void replace(ProjectContent content);
  /// Ends playback and the long work, but for an export.
  void close();

  /// Fail when the project was closed.
  const Editor& editor() const { return content().editor; }
  const ProjectPlace& place() const { return content().place; }
  /// Lets `change(editor)` edit, and publishes the result.
  template <class Change>
  auto edit(Change change) {
    const auto publishing = qScopeGuard([this] { publish(); });
    return change(openContent().editor);
  }
  /// Lets `change(editor)` note what is no edit: names and where music is, which each opening brings again by
  /// itself, and which composition is active. That leaves nothing to save.
  template <class Change>
  auto note(Change change) {
    const auto settling = qScopeGuard([this, isSaved = !hasUnsavedChanges()] {
      if (isSaved) savedVersion_ = editor().version();
    });
    return edit(change);
  }
  /// Lets `change(preview)` alter what is heard without changing the edit. A preview ends at the latest when
  /// another composition becomes active.
  template <class Change>
  void preview(Change change) {
    change(preview_);
    publish();
  }

  /// The spoken corrections that the edit can choose from.
  Takes& takes() { return takes_; }
  /// The files that noise is separated and music is found with. Empty while the application has named none.
  /// They outlast the content.
  void setVoiceModel(const std::filesystem::path& path);
  std::filesystem::path& musicModel() { return musicModel_; }
  /// What the detectors have heard; none while they haven't.
  std::optional<ApiNoiseReport>& noiseReport() { return noiseReport_; }

  /// Plays from the playhead on, or from another frame. What is heard then is what an export would hold: what
  /// it lacks for that is rendered first. Throws EngineError when there is no device.
  void play(std::optional<double> frame = {});
  /// Moves the playhead, also while something plays.
  void seek(double frame);
  /// Renders what playback lacks at a frame, before it begins there.
  void renderFrom(double frame);

  /// Puts a take in the place of its spoken correction, for the player only.
  void beginListening(Preview::Take take);
  /// Brings the playhead back to where it was before.
  void endListening();
  /// Any thread. What the application sees of the player: while a take is listened to, playback rests.
  Player::State transport() const;

  bool hasUnsavedChanges() const { return content().editor.version() != savedVersion_; }
  /// What can be taken back is there again when the project is opened anew, as long as the file holds this
  /// edit.
  void keepPast();
  /// What is saved is the edit as it was at this version.
  uint64_t savedVersion() const { return savedVersion_; }
  ProjectSave beginSave() const { return ProjectSave(content()); }
  void finishSave(const ProjectSave& save);

  WireList<QString> unneededSounds() const { return unneededSoundsOf(content()); }
  /// A sound that was added leaves no file when nothing can bring it back and no save has named it.
  void keepUntilSaved(std::shared_ptr<SoundCopy> sound) {
    openContent().addedSounds.push_back(std::move(sound));
  }

  /// Lets what was separated since be heard. `request` asks for that, from any thread.
  void refresh() { publish(); }
  void whenRefreshNeeded(std::function<void()> request);

  /// Takes the peaks that waveforms are drawn from.
  void setPeaks(std::shared_ptr<PeakCache> peaks);

  /// Any thread.
  std::shared_ptr<WaveformPainter> painter() const;
  /// Any thread. With the preview; null when the project was closed.
  std::shared_ptr<const Snapshot> snapshot() const;
  /// Plays the latest snapshot. Any thread.
  Player& player() { return player_; }
  /// What its playhead runs on; null when the project was closed.
  static const EditList* playedList(const Player::State& state) {
    return state.sound ? &static_cast<const EditSound&>(*state.sound).list() : nullptr;
  }
  /// Any thread.
  SpeechBackend& speechBackend() { return speechBackend_; }
  /// Any thread: of the open content.
  std::shared_ptr<Stems> stems() const;
  /// Any thread.
  DetectorRun& detectors() { return detectors_; }
  /// Long work that the application follows. Any thread: the last one that was started of each kind.
  enum class Work { Conversion, WordLevelling, Export, Synthesis, Staging, BreathScan, PlosiveRepair };
  std::shared_ptr<Job> job(Work work) const;
  std::shared_ptr<Job> startJob(Work work);
  /// Any thread. A scan for breaths is wanted as long as this is what it was when the scan was planned.
  std::atomic<uint64_t>& breathScanGeneration() { return breathScanGeneration_; }

 private:
  const ProjectContent& content() const;
  ProjectContent& openContent() { return const_cast<ProjectContent&>(content()); }
  void publish();
  std::optional<SoundPlace> heardPlace() const;
  std::vector<PlaceRange> placesAhead() const;

  std::optional<ProjectContent> content_;
  Takes takes_;
  std::filesystem::path voiceModel_;
  std::filesystem::path musicModel_;
  std::optional<ApiNoiseReport> noiseReport_;
  std::function<void()> requestRefresh_;
  DetectorRun detectors_;
  static constexpr double kNone = -1;
  std::atomic<double> playheadBeforeTake_ = kNone;
  SpeechBackend speechBackend_;
  uint64_t savedVersion_ = 0;
  Preview preview_;
  uint32_t previewedComposition_ = Editor::kRaw;

  const std::shared_ptr<EffectRack> effects_ = std::make_shared<EffectRack>();
  Player player_{effects_};
  mutable std::mutex mutex_;
  std::shared_ptr<const Snapshot> snapshot_;
  std::shared_ptr<Stems> stems_;
  std::shared_ptr<WaveformPainter> painter_ =
      std::make_shared<WaveformPainter>(std::make_shared<PeakCache>(std::filesystem::path()));
  std::array<std::shared_ptr<Job>, size_t(Work::PlosiveRepair) + 1> jobs_;
  std::atomic<uint64_t> breathScanGeneration_ = 0;
};

}  // namespace engine
