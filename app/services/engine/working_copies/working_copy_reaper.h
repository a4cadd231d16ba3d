#pragma once

#include <QSet>
#include <QString>
#include <memory>
#include <optional>

#include "core/waiting/task.h"

class Database;

struct ReapSummary {
  int deleted = 0;
  qint64 bytes = 0;
  bool skipped = false;  ///< Nothing was judged: what there is to judge by was missing.
  bool operator==(const ReapSummary&) const = default;
};

/// Deletes the working copies of recordings that aren't there any more, and those of audio that has changed
/// since. The loaded recording's stay.
Task<ReapSummary> reapWorkingCopies(QSet<QString> recordingIds, std::optional<QString> loadedId,
                                    QString folder);
/// Frees the room that an account's caches take for nothing.
class WorkingCopyReaper {
 public:
  /// Of the active account, whose database this is. Does nothing while another one runs. Throws when it can't
  /// find out what is still needed; then nothing is deleted.
  static Task<> run(std::shared_ptr<Database> database);
};
