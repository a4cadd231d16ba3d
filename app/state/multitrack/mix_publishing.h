#pragma once

#include "app/services/multitrack/podcast_audio_service.h"
#include "app/state/multitrack/mix_progress.h"
#include "app/state/multitrack/multitrack_playback.h"
#include "app/state/powersync/power_sync_cubit.h"

/// Makes one stereo mix of the open preparation, and the audio of a recording of that.
class MixPublishing {
 public:
  MixPublishing(MultitrackCore& core, MultitrackPlayback& playback, std::shared_ptr<PowerSyncCubit> session)
      : core_(core), playback_(playback), session_(std::move(session)) {}

  Task<std::optional<QString>> render();
  void cancelRender();
  Task<bool> updatePodcastAudio(QString mixPath);
  Task<> linkRecording(MultitrackPreparation preparation, QString recordingId);

  /// The files and versions of recordings. Throws while no account is open.
  PodcastAudioService recordingAudio() const;

 private:
  Task<> renderNow(std::shared_ptr<std::optional<QString>> file);
  Task<> followRender(std::shared_ptr<MixProgress> progress);
  Task<> updateNow(QString recordingId, QString mixPath);
  Task<> linkNow(MultitrackPreparation preparation, QString recordingId);

  MultitrackCore& core_;
  MultitrackPlayback& playback_;
  std::shared_ptr<PowerSyncCubit> session_;
};
