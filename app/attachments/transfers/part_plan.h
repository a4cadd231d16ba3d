#pragma once

#include <QtGlobal>
#include <algorithm>
#include <vector>

/// How a file is cut into parts for its upload. Parts are counted from 0 here, and from 1 on the wire.
struct PartPlan {
  static constexpr qint64 MiB = 1 << 20;

  qint64 fileSize = 0;
  qint64 partSize = 8 * MiB;

  /// The size to ask the service for: about 100 parts, each between 8 and 64 MiB.
  static qint64 wantedPartSize(qint64 fileSize) {
    return std::clamp((fileSize + 99) / 100, 8 * MiB, 64 * MiB);
  }
  /// What the service may choose instead: the limits of the object store.
  static bool isPossible(qint64 partSize) { return partSize >= 5 * MiB && partSize <= 5 * 1024 * MiB; }

  qint64 count() const { return (fileSize + partSize - 1) / partSize; }
  qint64 offset(qint64 index) const { return index * partSize; }
  qint64 length(qint64 index) const { return std::min(partSize, fileSize - offset(index)); }
};

/// Adds up what several parts report. A part never goes back, also when it is sent again from its start.
class UploadProgressAggregator {
 public:
  explicit UploadProgressAggregator(PartPlan plan)
      : partBytes_(size_t(plan.count()), 0), totalBytes_(plan.fileSize) {}

  /// Whether the part got further.
  bool report(qint64 index, qint64 bytes) {
    if (index < 0 || index >= qint64(partBytes_.size()) || bytes <= partBytes_[size_t(index)]) return false;
    sum_ += bytes - partBytes_[size_t(index)];
    partBytes_[size_t(index)] = bytes;
    return true;
  }
  qint64 total() const { return std::min(sum_, totalBytes_); }

 private:
  std::vector<qint64> partBytes_;
  qint64 sum_ = 0;
  qint64 totalBytes_;
};
