#pragma once

#include "app/state/multitrack/multitrack_playback.h"

/// Changes the tracks of the open preparation.
class TrackEdits {
 public:
  TrackEdits(MultitrackCore& core, MultitrackPlayback& playback) : core_(core), playback_(playback) {}

  Task<> edit(QString trackId, TrackChange change);
  void preview(const QString& trackId, const TrackChange& change);
  void resetPreview();
  void toggleSolo(const QString& trackId);
  void rename(const QString& trackId, const QString& name);
  /// False when it stays: the stored preparation was opened again, without its audio.
  Task<bool> remove(QString trackId);
  void resetAdjustments();
  void undo(bool redo);
  Task<> autoMix(bool muteInactive, bool dropShortReactions);
  void cancelAutoMix();
  /// Other tracks: previews that wait don't count any more.
  void forget() { previews_.clear(); }

 private:
  Task<> editNow(QString trackId, TrackChange change, QString editedAt);
  Task<> previewNow(QString trackId);
  Task<> soloNow(QString trackId);
  Task<> renameNow(QString trackId, QString name);
  Task<> removeNow(OnChain chain, QString trackId);
  /// One step of the engine on all tracks.
  void changeAll(std::function<Task<>(MultitrackSession)> change);
  Task<> changeAllNow(std::function<Task<>(MultitrackSession)> change, QString editedAt);
  Task<> autoMixNow(bool muteInactive, bool dropShortReactions, Cancellation cancellation);

  MultitrackCore& core_;
  MultitrackPlayback& playback_;
  QHash<QString, TrackChange> previews_;  ///< Those that wait for their turn, by track.
  CancellationSource autoMix_;
};
