#pragma once

#include <QString>

/// How the journal begins that names what was saved of a recording and isn't queued for upload yet. The
/// recording's id and ".json" follow. It lies among the account's attachments, and whoever removes files from
/// there asks for it first.
inline const QString kPendingSavesPrefix = QStringLiteral("pending_saved_files_");
