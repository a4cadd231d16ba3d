#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <QString>
#include <memory>
#include <optional>

class ContactAvatarAttachmentQueue;
class Database;
class DownloadTracker;
class MultitrackAttachmentQueue;
class PodcastAttachmentQueue;
class PodcastStorageCubit;
class RecordingAttachmentSyncService;

/// Where the signed-in session stands. Connected means that syncing was started, not that the service
/// answered.
namespace PowerSyncStatuses {
Q_NAMESPACE
QML_NAMED_ELEMENT(PowerSyncStatus)
enum class Value { Initial, Initializing, Ready, Connecting, Connected, Disconnected, Offline, Error };
Q_ENUM_NS(Value)
}  // namespace PowerSyncStatuses
using PowerSyncStatus = PowerSyncStatuses::Value;

/// Damage that the start found in the local data. MissingUpload: a file that waits for its upload is gone.
namespace LocalDataIssues {
Q_NAMESPACE
QML_NAMED_ELEMENT(LocalDataIssue)
enum class Value { None, MissingUpload };
Q_ENUM_NS(Value)
}  // namespace LocalDataIssues
using LocalDataIssue = LocalDataIssues::Value;

/// The open account: its database and what works on it. Everything but the status is absent while no account
/// is open.
struct PowerSyncState {
  PowerSyncStatus status = PowerSyncStatus::Initial;
  std::shared_ptr<Database> db;
  std::shared_ptr<ContactAvatarAttachmentQueue> avatarQueue;
  std::shared_ptr<MultitrackAttachmentQueue> multitrackQueue;
  std::shared_ptr<PodcastAttachmentQueue> orvoQueue;
  std::shared_ptr<PodcastAttachmentQueue> recordingQueue;  ///< The same object as `orvoQueue`.
  std::shared_ptr<RecordingAttachmentSyncService> recordingAttachmentSyncService;
  std::shared_ptr<DownloadTracker> downloadTracker;
  std::shared_ptr<PodcastStorageCubit> storage;
  bool isLoggedIn = false;
  std::optional<QString> errorMessage;
  LocalDataIssue localDataIssue = LocalDataIssue::None;
  bool hasInitialSync = false;  ///< The open database has been filled once.

  bool operator==(const PowerSyncState&) const = default;
};
