#pragma once

#include <QStringList>

#include "app/models/folder.h"

namespace FolderStatuses {
Q_NAMESPACE
QML_NAMED_ELEMENT(FolderStatus)
enum class Value { Initial, Loading, Success, Error };
Q_ENUM_NS(Value)
}  // namespace FolderStatuses
using FolderStatus = FolderStatuses::Value;

struct FolderState {
  FolderStatus status = FolderStatus::Initial;
  QList<Folder> folders;                    ///< Newest first.
  QStringList additionalSelectedFolderIds;  ///< Selected besides the folder that the navigation shows.
  std::optional<QString> errorMessage;      ///< The last failure. Stays until the next one.

  bool operator==(const FolderState&) const = default;
};
