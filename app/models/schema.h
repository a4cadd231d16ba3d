#pragma once

#include "sync/schema.h"

/// The tables of an account's database. Columns named `owner_id` hold the signed-in user's id, times are
/// texts of UTC unless they say otherwise, and files are named by the id that their queue knows them by.
const Schema& accountSchema();

/// What is written to these only tells how the program is used: nobody waits for its upload.
inline const QStringList kUsageTables = {QStringLiteral("analytics_events"), QStringLiteral("telemetry")};

/// Of a row of "recordings": what `ai_metadata` tells of the languages. The index "list" holds both, so that
/// lists parse nothing.
inline const QString kLanguageCodeSql =
    QStringLiteral("CASE WHEN json_valid(ai_metadata) THEN json_extract(ai_metadata, '$.language') END");
inline const QString kOtherLanguageCodesSql = QStringLiteral(
    "CASE WHEN json_valid(ai_metadata) THEN json_extract(ai_metadata, '$.other_languages') END");

/// The states in the attachment tables of earlier versions, which are only read to take over what they hold.
enum class LegacyAttachmentState { WaitingForUpload = 0, WaitingForDelete = 2 };
