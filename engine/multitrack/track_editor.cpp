/*
 * Edits tracks by replacing whole lists: an edit copies the present list, changes the copy, checks
 * it and hands it to record(), so an exception on the way leaves the editor as it was. record()
 * moves the replaced list to the undo steps, and travel() shifts lists between the two stacks.
 * Opening, adding and removing begin the history anew. A preview lies over the stored list, stays
 * out of the history and is dropped by each of these calls.
 */
#include "engine/multitrack/track_editor.h"

#include <algorithm>

#include "engine/media/engine_error.h"

namespace engine {

namespace {

constexpr size_t kSteps = 500;

TrackList listOf(std::vector<Track> tracks) {
  return std::make_shared<const std::vector<Track>>(std::move(tracks));
}

const Track& existing(const TrackList& tracks, const QString& id) {
  const Track* const track = findTrack(tracks, id);
  if (track == nullptr) throw EngineError("The track is not there");
  return *track;
}

}  // namespace

void TrackEditor::open(TrackList tracks) {
  tracks_ = std::move(tracks);
  preview_ = nullptr;
  undo_.clear();
  redo_.clear();
  if (findTrack(tracks_, solo_) == nullptr) solo_.clear();
}

void TrackEditor::add(Track track) {
  checkTrack(track);
  std::vector<Track> tracks = *tracks_;
  tracks.push_back(std::move(track));
  open(listOf(std::move(tracks)));
}

void TrackEditor::remove(const QString& id) {
  existing(tracks_, id);
  std::vector<Track> tracks = *tracks_;
  std::erase_if(tracks, [&](const Track& track) { return track.id == id; });
  open(listOf(std::move(tracks)));
}

template <class Change>
TrackList TrackEditor::changed(const TrackList& tracks, const QString& id, Change change) const {
  // The index is found in the old list and used in the copy, which has the same order.
  const auto place = &existing(tracks, id) - tracks->data();
  std::vector<Track> next = *tracks;
  change(next[size_t(place)]);
  checkTrack(next[size_t(place)]);
  return listOf(std::move(next));
}

TrackList TrackEditor::withSettings(const TrackList& tracks, const QString& id,
                                    const Settings& settings) const {
  return changed(tracks, id, [&](Track& track) {
    // Once timing is locked, a sent offset is ignored, not refused, so the other settings still
    // apply.
    if (!isTimingLocked_) track.offset = settings.offset;
    track.isMuted = settings.isMuted;
    track.gain = settings.gain.value_or(track.gain);
    // Equal points keep their old vector, which the steps of the history go on sharing.
    if (*track.points != settings.points)
      track.points = std::make_shared<const VolumePoints>(settings.points);
  });
}

void TrackEditor::record(TrackList next) {
  preview_ = nullptr;
  // An edit without effect still ends the preview, but leaves the undo and redo steps alone.
  if (*next == *tracks_) return;
  undo_.push_back(std::exchange(tracks_, std::move(next)));
  if (undo_.size() > kSteps) undo_.pop_front();
  redo_.clear();
}

void TrackEditor::edit(const QString& id, const Settings& settings) {
  record(withSettings(tracks_, id, settings));
}

void TrackEditor::rename(const QString& id, const QString& name) {
  record(changed(tracks_, id, [&](Track& track) { track.name = name; }));
}

void TrackEditor::setReverbLevel(const std::optional<QString>& id, uint8_t level) {
  // An unknown id would otherwise match nothing in the loop and pass silently.
  if (id) existing(tracks_, *id);
  std::vector<Track> next = *tracks_;
  for (Track& track : next) {
    if (!id || track.id == *id) track.reverbLevel = level;
    checkTrack(track);
  }
  record(listOf(std::move(next)));
}

void TrackEditor::setPoints(const Changes& changes) {
  std::vector<Track> next = *tracks_;
  for (const auto& [id, points] : changes) {
    const auto track = std::ranges::find(next, id, &Track::id);
    if (track == next.end()) continue;
    track->points = std::make_shared<const VolumePoints>(points);
    checkTrack(*track);
  }
  record(listOf(std::move(next)));
}

void TrackEditor::reset() {
  std::vector<Track> next = *tracks_;
  for (Track& track : next) {
    // A new Track has the values to go back to: start 0, gain 1, not muted, no points. Name and
    // reverb level stay.
    const Track imported;
    if (!isTimingLocked_) track.offset = imported.offset;
    track.gain = imported.gain;
    track.isMuted = imported.isMuted;
    track.points = imported.points;
  }
  record(listOf(std::move(next)));
}

void TrackEditor::travel(std::deque<TrackList>& from, std::deque<TrackList>& to) {
  preview_ = nullptr;
  if (from.empty()) return;
  // With undo steps A, B and present list C, an undo makes B present, leaves A and adds C to the
  // redo steps.
  to.push_back(std::exchange(tracks_, std::move(from.back())));
  from.pop_back();
}

void TrackEditor::preview(const QString& id, const Settings& settings) {
  // Builds on heard(), so trying out one track keeps what is being tried out on another.
  preview_ = withSettings(heard(), id, settings);
}

void TrackEditor::setSolo(const std::optional<QString>& id) {
  if (id) existing(tracks_, *id);
  solo_ = id.value_or(QString());
}

void TrackEditor::lockTiming() {
  isTimingLocked_ = true;
  preview_ = nullptr;
  // Steps that only moved tracks would do nothing any more.
  const auto lock = [&](std::deque<TrackList>& steps) {
    // Goes from the step nearest the present to the farthest, gives each the present offsets and
    // compares it with the last one kept. With steps A, B and present C, where B and C differ in
    // offsets alone, B is dropped and the next undo leads to A.
    TrackList next = tracks_;
    std::deque<TrackList> kept;
    for (auto step = steps.rbegin(); step != steps.rend(); ++step) {
      std::vector<Track> tracks = **step;
      // Indices match, since no recorded step adds, removes or reorders tracks.
      for (size_t i = 0; i < tracks.size(); ++i) tracks[i].offset = (*tracks_)[i].offset;
      if (tracks == *next) continue;
      next = listOf(std::move(tracks));
      kept.push_front(next);
    }
    steps = std::move(kept);
  };
  lock(undo_);
  lock(redo_);
}

}  // namespace engine
