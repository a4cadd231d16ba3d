/*
 * Turns the phase, the file in hand and its frames into one number.
 */
#include "app/attachments/normalization/normalization_progress.h"

#include <algorithm>

std::optional<double> NormalizationProgress::fraction() const {
  if (fileCount < 1) return std::nullopt;
  if (isComplete) return 1;
  const double ofFile = framesTotal > 0 ? std::clamp(double(framesDone) / double(framesTotal), 0.0, 1.0) : 0;
  const double ofFiles = std::clamp((double(fileIndex) + ofFile) / double(fileCount), 0.0, 1.0);
  // Half of the second of two files is 0.75: 0.15 when scanning, 0.8 when transcoding.
  return phase == NormalizationPhase::scanning ? ofFiles * 0.2 : 0.2 + ofFiles * 0.8;
}
