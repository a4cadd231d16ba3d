#pragma once

#include <QtQml/qqmlregistration.h>

#include <QSet>

#include "app/attachments/disk_use/podcast_storage_snapshot.h"

/// What became of local copies that the user should hear of.
namespace PodcastStorageNotices {
Q_NAMESPACE
QML_NAMED_ELEMENT(PodcastStorageNotice)
/// DiskFull: downloads were cancelled and their copies removed. CleanupFailed: that didn't work either.
/// RemovalBlocked: changes or files wait for their upload. VerificationBlocked: nobody could tell whether the
/// cloud has older files.
enum class Value { None, DiskFull, CleanupFailed, RemovalBlocked, VerificationBlocked, UpdateFailed };
Q_ENUM_NS(Value)
}  // namespace PodcastStorageNotices
using PodcastStorageNotice = PodcastStorageNotices::Value;

struct PodcastStorageState {
  /// Never null.
  std::shared_ptr<const PodcastStorageSnapshot> snapshot = empty();
  bool busy = false;  ///< A removal or a restore runs.
  bool refreshing = false;
  QSet<QString> removingIds;
  PodcastStorageNotice notice = PodcastStorageNotice::None;
  qint64 protectedCount = 0;  ///< Recordings that kept their copies with the last notice.
  qint64 noticeSerial = 0;    ///< One more with every notice: two equal ones are two.

  bool operator==(const PodcastStorageState&) const = default;

 private:
  static std::shared_ptr<const PodcastStorageSnapshot> empty() {
    static const auto none = std::make_shared<const PodcastStorageSnapshot>();
    return none;
  }
};
