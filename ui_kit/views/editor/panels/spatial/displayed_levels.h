#pragma once

#include <QHash>
#include <QString>
#include <functional>
#include <vector>

#include "core/values/units.h"

/// The levels that the radar shows: they follow the real ones within a few frames.
class DisplayedLevels {
 public:
  /// Moves on by this time towards `levelOf`; without motion it is there at once. False when nothing moved.
  bool advance(Seconds time, const std::vector<QString>& speakers,
               const std::function<double(const QString&)>& levelOf, bool motionReduced);
  void keepOnly(const std::vector<QString>& speakers);
  /// Nothing for one who was never heard.
  std::optional<double> of(const QString& speaker) const;

 private:
  QHash<QString, double> levels_;
};
