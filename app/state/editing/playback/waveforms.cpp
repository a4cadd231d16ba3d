/*
 * Hands waveform requests from views on to the engine, and does nothing while no session is open.
 */
#include "app/state/editing/playback/waveforms.h"

Task<> Waveforms::resumeWaveforms(EditScope scope) {
  const auto self = alive();
  if (!session_.isOpen()) co_return;
  // The cache handle is fetched first, as the engine call needs it. If that wait throws, the
  // engine keeps the cache it had.
  const WaveformCache cache = co_await session_.services().waveforms->handle();
  co_await session_.engine(scope).setWaveformCache(cache);
}

Task<> Waveforms::cancelWaveforms(EditScope scope) {
  const auto self = alive();
  if (session_.isOpen()) co_await session_.engine(scope).invalidateWaveformPeakCache();
}

Task<WireList<ApiWaveformBucket>> Waveforms::loadSourceWaveformForUnit(EditScope scope, quint64 stateIndex,
                                                                       TimeRange time, quint32 bucketCount) {
  const auto self = alive();
  // Without an open session the caller gets an empty list, not an error.
  if (!session_.isOpen()) co_return {};
  co_return co_await session_.engine(scope).getSourceWaveformForUnit(stateIndex, time.start.count(),
                                                                     time.end.count(), bucketCount);
}
