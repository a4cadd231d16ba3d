/*
 * Turns byte counts into a rate, an exponential moving average whose weights follow the time
 * between samples.
 */
#include "app/attachments/transfers/transfer_rate.h"

#include <cmath>

void TransferRate::sample(qint64 now) {
  if (!last_) {
    last_ = {now, totalBytes_};
    return;
  }
  const qint64 elapsed = now - last_->time;
  // The last sample stays, so these bytes count in the next one.
  if (elapsed < 50) return;
  const double rate = double(totalBytes_ - last_->bytes) * 1000 / double(elapsed);
  // A sample after 50 ms weighs about 16 %, one after 280 ms about 63 %.
  const double weight = 1 - std::exp(-double(elapsed) / 280);
  bytesPerSecond_ = bytesPerSecond_ ? weight * rate + (1 - weight) * *bytesPerSecond_ : rate;
  last_ = {now, totalBytes_};
}
