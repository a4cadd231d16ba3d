#include "engine/project/project.h"

#include "engine/media/engine_error.h"

namespace engine {

const ProjectContent& Project::content() const {
  if (!content_) throw EngineError("The project is closed");
  return *content_;
}

void Project::replace(ProjectContent content) {
  content_ = std::move(content);
  savedVersion_ = content_->editor.version();
  takes_ = {};
  playheadBeforeTake_.reset();
  preview_ = {};  // This and the waveforms belong to the other project.
  painter()->forget();
  player_.stop();
  publish();
}

void Project::close() {
  for (const Work work :
       {Work::Conversion, Work::WordLevelling, Work::Synthesis, Work::Staging, Work::BreathScan})
    job(work)->cancel();
  player_.close();
  painter()->forget();
  content_.reset();
  publish();
}

void Project::publish() {
  std::shared_ptr<const Snapshot> next;
  if (content_) {
    const Snapshot edit = content_->editor.snapshot();
    if (std::exchange(previewedComposition_, edit.composition) != edit.composition) preview_ = {};
    next = std::make_shared<const Snapshot>(preview_.over(edit));
  }
  player_.setEdit(next);
  std::lock_guard lock(mutex_);
  snapshot_.swap(next);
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
  for (const Source& sound : save.newSounds()) openContent().storedSounds.insert(sound.id);
  savedVersion_ = save.version();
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
