#pragma once

#include <array>
#include <mutex>

#include "engine/edit/sound/waveform.h"
#include "engine/multitrack/auto_mix.h"
#include "engine/multitrack/mix_sound.h"
#include "engine/multitrack/track_editor.h"
#include "engine/multitrack/track_sounds.h"
#include "engine/playback/player.h"

namespace engine {

/// One preparation that is open: its tracks, their audio, and what is being done with them. Any thread. What
/// fails throws EngineError and changes nothing.
class Multitrack {
 public:
  /// Long work that can be followed and cancelled. Of each kind the latest one counts.
  enum class Work { Import, AutoMix, Render };
  std::shared_ptr<Job> startJob(Work work);
  /// Null when there was none yet.
  std::shared_ptr<Job> job(Work work) const;
  void cancel(Work work);

  /// Lets `change(TrackEditor&)` change the tracks.
  template <class Change>
  void edit(Change change) {
    std::lock_guard lock(mutex_);
    const TrackList before = editor_.tracks();
    change(editor_);
    if (editor_.tracks() == before) {
      player_.setSound(heardMix());
    } else {
      follow();
    }
  }
  QByteArray saved() const;
  /// What the application shows.
  QByteArray stateJson() const;

  /// Gives a track its audio, and adds one that isn't there yet. The working copy is made where it isn't
  /// there or isn't whole.
  void attach(const QString& id, const QString& name, const std::filesystem::path& source,
              const std::filesystem::path& workingCopy, Job& job);

  /// Sets the points of all tracks that aren't muted: AutoMixSettings. False when it was cancelled.
  bool autoMix(const AutoMixSettings& settings, Job& job);

  /// Sets up what the mix goes through.
  void loadCompressor(const std::filesystem::path& bundle) { effects_->loadCompressor(bundle); }

  /// Plays the mix from a second of the timeline on; or one track alone, without the compressor, from a
  /// second of its own. Past the end it begins at the start. Every change is heard at once.
  void play(double position, const std::optional<QString>& id);
  Player& player() { return player_; }

  /// Mixes all tracks that aren't muted down to a file of the timeline's length. Solo and what is tried out
  /// don't count. Reverb that could not be reduced before is tried again.
  void render(const std::filesystem::path& output, Job& job);
  void cancelRender();

  // Waveforms: as recorded, in seconds of the track.
  void setPeaks(std::shared_ptr<PeakCache> peaks);
  /// Only these keep their peaks in memory.
  void setWaveformTracks(const QList<QString>& ids);
  void stopWaveforms();
  std::vector<WaveformSlice> waveform(const QString& id, double start, double end, uint32_t count) const;

  // Reverb. What a track has of it is heard until its reduction is there.
  struct ReverbProgress {
    QString id;
    double fraction = 0;
  };
  /// What reduceReverb() needs to hear of a cancellation that comes before it begins.
  uint32_t reverbCancellations() const { return reverbCancellations_; }
  /// Reduces it for every track where that is pending, one after the other. False when it was cancelled.
  bool reduceReverb(uint32_t cancellations);
  void cancelReverb();
  std::optional<ReverbProgress> reverbProgress() const;
  void pruneReverb() const;

 private:
  struct ReverbPiece {
    QString id;
    uint8_t level = 0;
    std::shared_ptr<Job> job;
  };

  void follow();
  std::shared_ptr<const MixSound> heardMix() const;
  void completeReverb(const Job& render);

  mutable std::mutex mutex_;
  TrackEditor editor_;
  TrackSounds sounds_;
  std::array<std::shared_ptr<Job>, 3> jobs_;
  const std::shared_ptr<EffectRack> effects_ = std::make_shared<EffectRack>();

  std::shared_ptr<PeakCache> peaks_ = std::make_shared<PeakCache>(std::filesystem::path());
  std::shared_ptr<WaveformPainter> painter_ = std::make_shared<WaveformPainter>(peaks_);
  QList<QString> waveformTracks_;

  std::mutex reverbTurn_;  ///< before mutex_
  std::atomic<uint32_t> reverbCancellations_ = 0;
  std::atomic<bool> isRenderWaiting_ = false;  ///< for the reverb
  std::optional<ReverbPiece> reverbPiece_;

  std::optional<QString> playedTrack_;  ///< alone; none: the mix
  Player player_{effects_};
};

}  // namespace engine
