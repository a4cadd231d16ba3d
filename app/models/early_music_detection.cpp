/*
 * Stamps a new detection with the present time and turns its ranges into the database's JSON text
 * and back. Both directions rely on the same three keys, so a key renamed in one must be renamed
 * in the other. Bad text reaches the caller as std::invalid_argument, whatever the parser threw.
 */
#include "app/models/early_music_detection.h"

#include <stdexcept>

#include "app/models/record_stamps.h"
#include "core/values/json.h"

EarlyMusicDetection EarlyMusicDetection::create(const QString& recordingId, const QString& ownerId,
                                                const QString& detectorVersion, const QString& audioPath,
                                                const QList<EarlyMusicRange>& ranges) {
  return {recordingId, ownerId, detectorVersion, audioPath, ranges, storedNow()};
}

QString EarlyMusicDetection::rangesJson() const {
  Json list = Json::array();
  for (const EarlyMusicRange& range : ranges)
    list.push_back({{"start", range.start}, {"end", range.end}, {"confidence", range.confidence}});
  return QString::fromStdString(list.dump());
}

QList<EarlyMusicRange> EarlyMusicDetection::rangesFromJson(const QString& json) {
  QList<EarlyMusicRange> ranges;
  // Empty text isn't valid JSON, so it has to be answered before the parser sees it.
  if (json.isEmpty()) return ranges;
  try {
    const Json list = Json::parse(json.toStdString());
    if (!list.is_array()) throw std::invalid_argument("Malformed music ranges");
    // A missing key or a value that is no number throws a Json::exception, which the handler below
    // translates.
    for (const Json& range : list)
      ranges.append({range.at("start").get<double>(), range.at("end").get<double>(),
                     range.at("confidence").get<double>()});
  } catch (const Json::exception&) {
    throw std::invalid_argument("Malformed music ranges");
  }
  return ranges;
}
