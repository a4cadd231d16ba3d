/*
 * Translates between the engine's JSON text and the value types of a preparation. Reading goes
 * from the whole state down to its tracks and their volume points; optional keys that are absent
 * or null leave the default of their field. Whatever the JSON library throws on the way leaves
 * fromJson as a std::invalid_argument. Writing covers volume points alone, with the keys and curve
 * names that reading takes.
 */
#include "app/services/multitrack/preparation_track.h"

#include <stdexcept>

#include "core/values/json.h"

namespace {

QString text(const Json& json) { return QString::fromStdString(json.get<std::string>()); }

/// What may be absent or null.
const Json* given(const Json& json, const char* key) {
  // Absent and null look the same to the caller. Keys that must be there are read with at(), which
  // throws.
  const auto found = json.find(key);
  return found == json.end() || found->is_null() ? nullptr : &*found;
}

OrvoVolumePoint pointFrom(const Json& json) {
  const Json* curve = given(json, "curve");
  const std::string name = curve ? curve->get<std::string>() : "linear";
  // An unknown name is refused rather than read as linear. This isn't a Json::exception, so it
  // passes the handler in fromJson unchanged.
  if (name != "linear" && name != "smooth") throw std::invalid_argument("Malformed preparation state");
  return {name == "smooth" ? OrvoVolumeCurves::Smooth : OrvoVolumeCurves::Linear,
          json.at("time").get<double>(), json.at("gain").get<double>()};
}

PreparationTrack trackFrom(const Json& json) {
  PreparationTrack track{.id = text(json.at("id")),
                         .name = text(json.at("name")),
                         .duration = json.at("duration").get<double>(),
                         .offset = json.at("offset").get<double>(),
                         .muted = json.at("muted").get<bool>()};
  if (const Json* gain = given(json, "gain")) track.gain = gain->get<double>();
  if (const Json* level = given(json, "dereverb")) track.dereverb = level->get<int>();
  for (const Json& point : json.at("points")) track.points << pointFrom(point);
  return track;
}

}  // namespace

PreparationSnapshot PreparationSnapshot::fromJson(const QString& state) {
  try {
    const Json json = Json::parse(state.toStdString());
    PreparationSnapshot snapshot{.duration = json.at("duration").get<double>()};
    for (const Json& track : json.at("tracks")) snapshot.tracks << trackFrom(track);
    if (const Json* solo = given(json, "soloTrackId")) snapshot.soloTrackId = text(*solo);
    if (const Json* can = given(json, "canUndo")) snapshot.canUndo = can->get<bool>();
    if (const Json* can = given(json, "canRedo")) snapshot.canRedo = can->get<bool>();
    if (const Json* pending = given(json, "dereverbPending"))
      for (const Json& id : *pending) snapshot.dereverbPending << text(id);
    // An object from track id to reason, while dereverbPending is a plain list of ids.
    if (const Json* failed = given(json, "dereverbFailed"))
      for (const auto& [id, reason] : failed->items())
        snapshot.dereverbFailed.insert(QString::fromStdString(id), text(reason));
    return snapshot;
  } catch (const Json::exception&) {
    throw std::invalid_argument("Malformed preparation state");
  }
}

QString volumePointsJson(const OrvoVolumePoints& points) {
  // Made an array at once, so that no points give "[]" and not "null".
  Json list = Json::array();
  for (const OrvoVolumePoint& point : points)
    list.push_back({{"time", point.time},
                    {"gain", point.gain},
                    {"curve", point.curve == OrvoVolumeCurves::Smooth ? "smooth" : "linear"}});
  return QString::fromStdString(list.dump());
}
