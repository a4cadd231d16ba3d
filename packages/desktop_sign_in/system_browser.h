#pragma once

#include <QUrl>

#include "core/waiting/task.h"

/// Shows a page in the user's browser. False when the system has none or it couldn't be started. The answer
/// may take as long as the browser runs.
Task<bool> openInSystemBrowser(QUrl address);
