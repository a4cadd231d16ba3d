#pragma once

#include <algorithm>

#include "bridge/handles/multitrack_session.h"

/// How far a stereo mix is, 0 to 1. The reverb of its tracks is reduced first, which takes far longer than
/// the mix itself.
class MixProgress {
 public:
  /// `reverbTracks` are those whose reverb is still to be reduced.
  explicit MixProgress(qsizetype reverbTracks) : reverbTracks_(reverbTracks) {}

  double ofReverb(const DereverbProgress& now) {
    if (!begun_.contains(now.trackId)) begun_ << now.trackId;
    const double done = double(begun_.size() - 1) + std::clamp(now.fraction, 0.0, 1.0);
    return kReverb * done / double(std::max(reverbTracks_, begun_.size()));
  }
  double ofMix(double fraction) const {
    const double before = begun_.isEmpty() ? 0 : kReverb;
    return before + (1 - before) * std::clamp(fraction, 0.0, 1.0);
  }

 private:
  static constexpr double kReverb = 0.9;  ///< Its share.

  qsizetype reverbTracks_;
  QStringList begun_;
};
