/*
 * Keeps one open project and passes what is heard of it on to the player, the stems and other
 * threads. Whatever changes the edit or the preview ends in publish(), which takes a snapshot of
 * the editor, adds the separated layers and the preview, and hands the result to the player before
 * it becomes snapshot_. The mutex guards the pointers that other threads fetch, while content_ and
 * preview_ have no lock and belong to the thread that edits. Playing and seeking first leave a
 * take that is listened to, then render what is missing, then move the player.
 */
#include "engine/project/project.h"

#include "engine/media/engine_error.h"

namespace engine {

const ProjectContent& Project::content() const {
  if (!content_) throw EngineError("The project is closed");
  return *content_;
}

Project::Project(ProjectContent content) {
  // Filled first, and startJob() only puts in new ones, so job() never gives null and close() can
  // cancel without a check.
  for (auto& job : jobs_) job = std::make_shared<Job>();
  replace(std::move(content));
}

Project::~Project() {
  keepPast();
  stems_->close();
}

void Project::keepPast() {
  // An import that was never saved has no file to be found by, and with unsaved changes the steps
  // wouldn't fit what the file holds. content_ is tested first because hasUnsavedChanges() throws
  // without it.
  if (content_ && !content_->file.empty() && !hasUnsavedChanges()) keepPastOf(*content_);
}

void Project::replace(ProjectContent content) {
  detectors_.cancel();
  if (stems_) stems_->close();
  const auto changed = [this] {
    // The request is copied and called without the lock: it may come back to members that take
    // this mutex, which can't be locked twice.
    std::unique_lock lock(mutex_);
    const auto request = requestRefresh_;
    lock.unlock();
    if (request) request();
  };
  auto stems = std::make_shared<Stems>(
      content.place.folder,
      Stems::Listener{changed, [this] { return heardPlace(); }, [this] { return placesAhead(); }});
  stems->setVoiceModel(voiceModel_);
  {
    std::lock_guard lock(mutex_);
    stems_.swap(stems);
  }
  noiseReport_.reset();
  // Opened anew, the edit goes on with what could be taken back in it.
  if (content_ && content_->file != content.file) keepPast();
  content_ = std::move(content);
  // What loading itself altered counts as saved, so a project just opened has no unsaved changes.
  savedVersion_ = content_->editor.version();
  takes_ = {};
  playheadBeforeTake_ = kNone;
  preview_ = {};  // This and the waveforms belong to the other project.
  painter()->forget();
  player_.stop();
  publish();
}

void Project::close() {
  for (const Work work : {Work::Conversion, Work::WordLevelling, Work::Synthesis, Work::Staging,
                          Work::BreathScan, Work::PlosiveRepair})
    job(work)->cancel();
  detectors_.cancel();
  stems_->close();
  player_.close();
  painter()->forget();
  keepPast();
  content_.reset();
  publish();
}

void Project::publish() {
  std::shared_ptr<const Snapshot> next;
  if (content_) {
    Snapshot edit = content_->editor.snapshot();
    // The stems learn of the edit before their layers are read for it.
    stems_->setEdit(edit);
    edit.layers = stems_->layers();
    if (std::exchange(previewedComposition_, edit.composition) != edit.composition) preview_ = {};
    next = std::make_shared<const Snapshot>(preview_.over(edit));
  }
  player_.setSound(next ? std::make_shared<const EditSound>(*next) : nullptr);
  // The former snapshot ends up in next, which was declared before the lock and so lets go of it
  // after the mutex is free.
  std::lock_guard lock(mutex_);
  snapshot_.swap(next);
}

void Project::play(std::optional<double> frame) {
  endListening();
  renderFrom(frame.value_or(player_.nextStart()));
  frame ? player_.playFrom(*frame) : player_.play();
  stems()->follow();
}

void Project::seek(double frame) {
  endListening();
  if (player_.state().isPlaying) renderFrom(frame);
  player_.seek(frame);
  stems()->follow();
}

/// The worker goes on from there while that plays.
void Project::renderFrom(double frame) {
  constexpr uint64_t kFirst = 2 * kWorkingRate;
  const auto edit = snapshot();
  if (!edit) return;
  // Clamped before the cast, as a negative double has no defined value as an unsigned number. In
  // an edit of 10 s, frame 9 s renders 9 to 10 s, not to 11.
  const auto from = uint64_t(std::clamp(frame, 0.0, double(edit->list.frames())));
  try {
    Job job;
    stems_->complete(*edit, from, std::min(from + kFirst, edit->list.frames()), job, "");
  } catch (const std::exception&) {
    return;  // Without the model or room on the disk it plays as it was recorded; an export tells why.
  }
  if (stems_->layers() != edit->layers) publish();
}

void Project::beginListening(Preview::Take take) {
  // When one take follows another, the playhead goes back first; otherwise the position inside the
  // former take would be remembered as the one to return to.
  endListening();
  playheadBeforeTake_ = player_.state().frame;
  preview([&](Preview& preview) { preview.take = std::move(take); });
}

void Project::endListening() {
  if (playheadBeforeTake_ < 0) return;
  preview([](Preview& preview) { preview.take.reset(); });
  player_.pause();
  player_.seek(playheadBeforeTake_);
  // Reset last: until the player is back in place, transport() goes on telling other threads the
  // remembered frame.
  playheadBeforeTake_ = kNone;
}

Player::State Project::transport() const {
  Player::State state = player_.state();
  // Read once, so that the test and the frame agree even when another thread ends the listening in
  // between.
  if (const double frame = playheadBeforeTake_; frame >= 0) {
    state.isPaused = true;
    state.frame = frame;
  }
  return state;
}

void Project::setVoiceModel(const std::filesystem::path& path) {
  voiceModel_ = path;
  stems_->setVoiceModel(path);
}

void Project::whenRefreshNeeded(std::function<void()> request) {
  std::lock_guard lock(mutex_);
  requestRefresh_ = std::move(request);
}

std::shared_ptr<Stems> Project::stems() const {
  std::lock_guard lock(mutex_);
  return stems_;
}

/// The sound under the playhead.
std::optional<SoundPlace> Project::heardPlace() const {
  const Player::State state = player_.state();
  const EditList* const list = playedList(state);
  if (list == nullptr) return std::nullopt;
  const auto frame = uint64_t(std::max(0.0, state.frame));
  const auto places = placesBetween(*list, frame, frame + 1);
  return places.empty() ? std::nullopt : std::optional(places.front().start);
}

std::vector<PlaceRange> Project::placesAhead() const {
  constexpr uint64_t kAhead = 60 * kWorkingRate;
  const Player::State state = player_.state();
  const EditList* const list = playedList(state);
  if (list == nullptr || !state.isPlaying) return {};
  const auto frame = uint64_t(std::max(0.0, state.frame));
  return placesBetween(*list, frame, frame + kAhead);
}

void Project::setPeaks(std::shared_ptr<PeakCache> peaks) {
  auto painter = std::make_shared<WaveformPainter>(std::move(peaks));
  std::lock_guard lock(mutex_);
  painter_.swap(painter);
}

std::shared_ptr<WaveformPainter> Project::painter() const {
  std::lock_guard lock(mutex_);
  return painter_;
}

void Project::finishSave(const ProjectSave& save) {
  if (!content_ || !save.isOf(*content_)) return;  // Another project was opened meanwhile.
  for (const Source& sound : save.newSounds()) {
    openContent().storedSounds[sound.id] = save.fileOf(sound);
    std::erase_if(openContent().addedSounds, [&](const auto& copy) { return copy->source().id == sound.id; });
  }
  // The version at which the save began, not the present one: if it began at 7 and the edit is at
  // 9 by now, there are still unsaved changes.
  savedVersion_ = save.version();
  openContent().file = save.file().toStdString();
}

std::shared_ptr<const Snapshot> Project::snapshot() const {
  std::lock_guard lock(mutex_);
  return snapshot_;
}

std::shared_ptr<Job> Project::job(Work work) const {
  std::lock_guard lock(mutex_);
  return jobs_[size_t(work)];
}

std::shared_ptr<Job> Project::startJob(Work work) {
  std::lock_guard lock(mutex_);
  return jobs_[size_t(work)] = std::make_shared<Job>();
}

}  // namespace engine
