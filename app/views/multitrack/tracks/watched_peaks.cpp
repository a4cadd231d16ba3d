/*
 * Passes on the waveform of one track and its activity levels times the gain, and stays quiet if
 * neither has changed.
 */
#include "app/views/multitrack/tracks/watched_peaks.h"

void WatchedPeaks::setPeaks(MultitrackPeaks* peaks) {
  peaks_ = peaks;
  connect(peaks, &MultitrackPeaks::peaksChanged, this, &WatchedPeaks::look);
  look();
}

void WatchedPeaks::setTrackId(const QString& id) {
  trackId_ = id;
  look();
}

void WatchedPeaks::setGain(double gain) {
  gain_ = gain;
  look();
}

void WatchedPeaks::look() {
  // The id or the gain may be set before the peaks are.
  if (!peaks_) return;
  TrackPeaks now = peaks_->peaksOf(trackId_);
  QList<double> activity = now.activityPeaks;
  for (double& level : activity) level *= gain_;
  if (now == now_ && activity == activity_) return;
  now_ = std::move(now);
  activity_ = std::move(activity);
  Q_EMIT changed();
}
