#pragma once

#include "app/attachments/transfers/download_tracker.h"
#include "app/state/multitrack/reverb_reduction.h"
#include "app/state/multitrack/track_edits.h"
#include "app/state/powersync/power_sync_cubit.h"

/// Which preparation is open: the one that was chosen, imported, or made of a recording's audio.
class PreparationSelection : public QObject {
 public:
  PreparationSelection(MultitrackCore& core, MultitrackPlayback& playback, TrackEdits& edits,
                       ReverbReduction& reverb, std::shared_ptr<PowerSyncCubit> session);

  Task<> select(MultitrackPreparation preparation);
  void rename(const QString& title);
  /// Does what the selection, the page and a wanted playback still need.
  Task<> open();
  Task<> openEditor();
  void closeEditor();
  Task<std::optional<QString>> importFiles(QStringList paths, Cancellation cancellation);
  Task<bool> openPodcastDraft(QString audioPath, QString recordingId, QString title);
  Task<> clearIfSelected(QString id);

  /// The account's list, with what is in the trash or gone.
  void preparationsChanged(QList<MultitrackPreparation> all);
  /// Openings that haven't begun never do.
  void breakOff() { openings_.invalidate(); }
  /// The account goes: nothing is selected or open any more.
  void reset();

 private:
  /// What another device made of the open preparation, unless something here would be lost or disturbed.
  std::optional<MultitrackPreparation> newerRevision() const;
  /// Opens it as soon as it is here.
  void reconcile();
  Task<> openNewer(MultitrackPreparation newer);
  Task<> selectNow(OnChain chain, MultitrackPreparation preparation);
  Task<> openNow(OnChain chain, Generation::Ticket wish);
  /// False when it has to wait for a download, or was broken off.
  Task<bool> readTracks(std::optional<QString> trackId);
  Task<> clear(OnChain, std::optional<MultitrackPreparation> keep = {});
  Task<> renameNow(OnChain chain, QString title);
  Task<> afterEditor(OnChain chain);
  Task<> importNow(OnChain chain, QStringList paths, Cancellation cancellation);
  Task<> importAll(QStringList paths, std::function<void(QString)> progress, Cancellation cancellation);
  Task<> openDraftNow(OnChain chain, QString audioPath, QString recordingId, QString title);
  void show(std::optional<MultitrackPreparation> selection);
  void followDownload(const QString& id);
  /// Nothing that was loaded or asked for of the old selection counts any more.
  void forgetRequests();

  MultitrackCore& core_;
  MultitrackPlayback& playback_;
  TrackEdits& edits_;
  ReverbReduction& reverb_;
  std::shared_ptr<PowerSyncCubit> session_;
  QSet<QString> gone_;  ///< Preparations in the trash, or deleted for good.
  Subscription downloads_;
  std::optional<SharedResult<>> waitingOpen_;  ///< On the chain, and not begun.
  Generation openings_;                        ///< Those that were broken off don't begin.
  Generation looks_;  ///< For the file of a newer revision: only the last one counts.
  Subscription waveformChanges_;
};
