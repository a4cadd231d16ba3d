/*
 * Judges a job by the frame counts of successive looks: before the first count only the limit for
 * starting applies, afterwards those for standing still and for total length.
 */
#include "app/attachments/normalization/stall_watch.h"

namespace {
constexpr qint64 kWithoutProgress = 90'000;
constexpr qint64 kNeverStarted = 600'000;
constexpr qint64 kLongestJob = 7'200'000;
}  // namespace

bool StallWatch::look(qint64 now, std::optional<qint64> frames) {
  // The count begins at -1, so a first report of 0 already counts as progress.
  const bool gotFurther = frames && *frames != frames_;
  if (gotFurther) {
    frames_ = *frames;
    lastProgress_ = now;
    hasProgress_ = true;
  }
  if (!hasProgress_ && now - start_ >= kNeverStarted)
    reason_ = QStringLiteral("never started within 600s");
  else if (hasProgress_ && now - lastProgress_ >= kWithoutProgress)
    reason_ = QStringLiteral("no progress for %1s").arg((now - lastProgress_) / 1000);
  else if (hasProgress_ && now - start_ >= kLongestJob)
    reason_ = QStringLiteral("exceeded the 120m ceiling for a single file");
  return gotFurther;
}
