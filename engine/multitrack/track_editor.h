#pragma once

#include <deque>
#include <optional>

#include "engine/multitrack/track.h"

namespace engine {

/// The tracks of a preparation with their history. What fails throws EngineError and changes nothing. For one
/// thread at a time.
class TrackEditor {
 public:
  /// What an edit of one track sets. The application always sends all of it.
  struct Settings {
    double offset = 0;
    bool isMuted = false;
    VolumePoints points;
    std::optional<float> gain;  ///< none: stays as it is
  };
  using Changes = std::vector<std::pair<QString, VolumePoints>>;  ///< by the tracks' ids

  /// As they are stored.
  const TrackList& tracks() const { return tracks_; }
  /// The tracks with what is being tried out.
  const TrackList& heard() const { return preview_ ? preview_ : tracks_; }
  const QString& solo() const { return solo_; }  ///< empty: none
  bool canUndo() const { return !undo_.empty(); }
  bool canRedo() const { return !redo_.empty(); }

  // These begin a new history.
  void open(TrackList tracks);
  void add(Track track);
  void remove(const QString& id);

  // Each is a step, unless it changes nothing.
  void edit(const QString& id, const Settings& settings);
  void rename(const QString& id, const QString& name);
  /// Of every track without an id.
  void setReverbLevel(const std::optional<QString>& id, uint8_t level);
  /// Tracks that are gone meanwhile are left out.
  void setPoints(const Changes& changes);
  /// Volume, points, mute and start as they were when the tracks were imported.
  void reset();

  void undo() { travel(undo_, redo_); }
  void redo() { travel(redo_, undo_); }

  // Neither steps nor stored.
  void preview(const QString& id, const Settings& settings);
  void resetPreview() { preview_ = nullptr; }
  void setSolo(const std::optional<QString>& id);

  /// No track moves any more, whatever is edited, undone or applied again.
  void lockTiming();

 private:
  template <class Change>
  TrackList changed(const TrackList& tracks, const QString& id, Change change) const;
  TrackList withSettings(const TrackList& tracks, const QString& id, const Settings& settings) const;
  void record(TrackList next);
  void travel(std::deque<TrackList>& from, std::deque<TrackList>& to);

  TrackList tracks_ = std::make_shared<const std::vector<Track>>();
  TrackList preview_;
  QString solo_;
  bool isTimingLocked_ = false;
  std::deque<TrackList> undo_;  ///< the latest step is the last one
  std::deque<TrackList> redo_;
};

}  // namespace engine
