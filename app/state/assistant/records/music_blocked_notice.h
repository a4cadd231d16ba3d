#pragma once

#include <QList>
#include <optional>

#include "core/values/json.h"

/// A stretch under background music.
struct MusicBlockedRange {
  qint64 unitId = 0;
  double startTime = 0;  ///< In the unit that the tool answered in.
  double endTime = 0;
  std::optional<QString> audioFileId;

  static MusicBlockedRange fromJson(const Json& json);
  bool operator==(const MusicBlockedRange&) const = default;
};

/// What a tool couldn't change because of background music.
struct MusicBlockedNotice {
  QString toolCallId;
  QString toolName;
  Json arguments = Json::object();
  QList<qint64> affectedUnitIds;
  QList<qint64> affectedStateIndices;
  QList<MusicBlockedRange> affectedTimeRanges = {};

  static MusicBlockedNotice fromToolResult(const Json& arguments, const Json& result,
                                           const QString& toolCallId, const QString& toolName);
  bool operator==(const MusicBlockedNotice&) const = default;
};
