#pragma once

#include "backend/voices/voice_print.h"

/// The normal distribution of a print's frames.
class Gaussian {
 public:
  using Vector = std::array<double, VoicePrint::size>;

  explicit Gaussian(const VoicePrint& print);

  /// Bhattacharyya's.
  double distanceTo(const Gaussian& other) const;
  /// Where a point lies when the distribution is made round, with its middle at zero.
  Vector whitened(Vector point) const;

 private:
  void factor();

  Vector mean_;
  std::array<double, VoicePrint::size*(VoicePrint::size + 1) / 2> spread_, root_;
  double logVolume_ = 0;
};
