#pragma once

#include <vector>

/// Maps a level slider's position, 0 to 1, to a gain in dB and back, through straight lines between anchors.
class DbCurve {
 public:
  struct AnchorPoint {
    double gain;
    double position;
  };

  explicit DbCurve(std::vector<AnchorPoint> anchors) : anchors_(std::move(anchors)) {}
  /// The program's one curve: -60 dB at 0, +6 dB at 1, and 0 dB everywhere between 0.66 and 0.74.
  static const DbCurve& standard();

  double toDb(double position) const;
  double toNormalised(double gain) const;

 private:
  std::vector<AnchorPoint> anchors_;
};
