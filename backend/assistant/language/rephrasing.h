#pragma once

#include "backend/assistant/language/request.h"

/// A request in plainer words that mean the same: "keep all but the ad" as "delete the ad"
QString plainly(const QString& request);

/// What it may mean where it isn't understood as it stands. Some may be empty.
QStringList otherwise(const QString& request, const KnownRecording& recording);
