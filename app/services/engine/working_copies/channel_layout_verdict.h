#pragma once

#include <QString>
#include <optional>

#include "core/values/json.h"

/// What the engine says of a file's channels.
struct ChannelLayoutVerdict {
  QString layout = QStringLiteral("all_active");  ///< Or "dead_channel", or "all_dead".
  std::optional<qint64> liveChannel;
  QString summary;

  /// One channel is silent: the other one belongs on both sides.
  bool needsCollapse() const { return layout == QLatin1String("dead_channel"); }

  static ChannelLayoutVerdict fromJson(const Json& json) {
    return {optionalString(json, "layout").value_or(QStringLiteral("all_active")),
            optionalInt(json, "liveChannel"), optionalString(json, "summary").value_or(QString())};
  }
  Json toJson() const {
    return {{"version", 1},
            {"layout", layout},
            {"liveChannel", liveChannel ? Json(*liveChannel) : Json()},
            {"summary", summary}};
  }
  bool operator==(const ChannelLayoutVerdict&) const = default;
};
