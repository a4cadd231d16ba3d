/*
 * Converts the slices of a waveform into wire records, one for each slice and in the same order.
 */
#pragma once

#include "bridge/records/waveform_export_records.h"
#include "engine/edit/sound/waveform.h"

namespace engine {

constexpr quint32 kMostBuckets = 100'000;

inline WireList<ApiWaveformBucket> bucketsOf(const std::vector<WaveformSlice>& slices) {
  WireList<ApiWaveformBucket> buckets;
  buckets.reserve(qsizetype(slices.size()));
  for (const WaveformSlice& slice : slices) {
    // Any status but Pending or Failed leaves both flags false.
    buckets.append({slice.status == PeakCache::Status::Pending, slice.status == PeakCache::Status::Failed,
                    slice.seconds, slice.low, slice.high});
  }
  return buckets;
}

}  // namespace engine
