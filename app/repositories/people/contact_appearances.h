#pragma once

#include "app/models/contact_appearance.h"
#include "app/repositories/watch_failure.h"
#include "sync/database.h"

/// Where the person's linked voices are heard, the newest first. Without the trash.
WatchQuery watchAppearances(const std::shared_ptr<Database>& database, const QString& contactId,
                            const QString& ownerId, std::function<void(QList<ContactAppearance>)> changed,
                            WatchFailed failed = {});
