/*
 * Turns tracks into JSON for the application, reads volume points from JSON, and packs whole track
 * lists into bytes for storage. The stored form is a mark, a version, a hash and then the content
 * that the hash covers; tracksFrom() tests them in that order before it reads a track.
 * storedTracks() and readTrack() have to keep the same fields in the same order and widths, since
 * the bytes carry no field names. Values that parse but can't belong to a track are left to
 * checkTrack().
 */
#include "engine/multitrack/track_texts.h"

#include <QCryptographicHash>
#include <QDataStream>
#include <QIODevice>
#include <QJsonArray>
#include <QSet>
#include <nlohmann/json.hpp>

#include "engine/media/engine_error.h"

namespace engine {

namespace {

constexpr char kSmooth[] = "smooth";
constexpr char kLinear[] = "linear";

constexpr quint32 kMark = 0x4f54524b;
constexpr quint16 kVersion = 1;
constexpr qsizetype kHashBytes = 16;
// 4 + 2 + 16 = 22 bytes.
constexpr qsizetype kHeaderBytes = sizeof kMark + sizeof kVersion + kHashBytes;
// Two doubles of 8 bytes and a bool of 1 make 17 bytes a point.
constexpr qsizetype kPointBytes = 2 * sizeof(double) + 1;

QByteArray hashOf(QByteArrayView content) {
  return QCryptographicHash::hash(content.toByteArray(), QCryptographicHash::Sha256).left(kHashBytes);
}

/// Takes points as they are parsed: each step of a drag brings all of a track's.
class PointReader : public nlohmann::json_sax<nlohmann::json> {
 public:
  VolumePoints take() { return std::move(points_); }

  // Returning false ends the parse. The array has to bring the depth from 0 to 1, so one inside
  // another array or a point is refused.
  bool start_array(size_t) override { return ++depth_ == 1; }
  bool end_array() override { return depth_-- == 1; }
  bool start_object(size_t) override {
    // What is missing stays no number, which no track accepts.
    points_.push_back({NAN, NAN});
    return ++depth_ == kInPoint;
  }
  bool end_object() override { return depth_-- == kInPoint; }
  bool key(string_t& name) override {
    number_ = name == "time" ? &points_.back().time : name == "gain" ? &points_.back().gain : nullptr;
    isCurve_ = name == "curve";
    return true;
  }
  // A curve has to be smooth or linear; text under another key is skipped, so a time sent as text
  // stays NaN.
  bool string(string_t& text) override {
    if (isCurve_) points_.back().isSmooth = text == kSmooth;
    return depth_ == kInPoint && (!isCurve_ || text == kSmooth || text == kLinear);
  }
  bool number_float(double value, const string_t&) override {
    if (number_ != nullptr) *number_ = value;
    return depth_ == kInPoint && !isCurve_;
  }
  bool number_integer(int64_t value) override { return number_float(double(value), {}); }
  bool number_unsigned(uint64_t value) override { return number_float(double(value), {}); }
  bool boolean(bool) override { return depth_ == kInPoint && !isCurve_; }
  // A null counts as missing: a curve stays linear, a time or gain stays NaN.
  bool null() override { return depth_ == kInPoint; }
  bool binary(binary_t&) override { return false; }
  // Makes sax_parse() return false for broken JSON, which volumePointsFrom() turns into an
  // EngineError.
  bool parse_error(size_t, const std::string&, const nlohmann::json::exception&) override { return false; }

 private:
  static constexpr int kInPoint = 2;

  VolumePoints points_;
  int depth_ = 0;
  double* number_ = nullptr;  ///< what the present key's value becomes
  bool isCurve_ = false;
};

// Writing and reading fix the same version, as Qt's encoding of a type can differ between stream
// versions.
void prepare(QDataStream& stream) { stream.setVersion(QDataStream::Qt_6_4); }

Track readTrack(QDataStream& stream) {
  Track track;
  quint64 frames = 0;
  quint32 count = 0;
  double gain = 0;
  stream >> track.id >> track.name >> frames >> track.offset >> gain >> track.isMuted >> track.reverbLevel >>
      count;
  // Tested before the vector is made, so a wrong count can't claim memory that the data doesn't
  // bear out: 3 points need 51 bytes left.
  if (qint64(count) > stream.device()->bytesAvailable() / kPointBytes)
    throw EngineError("The multitrack project is damaged");
  track.frames = frames;
  track.gain = float(gain);
  VolumePoints points(count);
  for (VolumePoint& point : points) stream >> point.time >> point.gain >> point.isSmooth;
  track.points = std::make_shared<const VolumePoints>(std::move(points));
  return track;
}

}  // namespace

VolumePoints volumePointsFrom(const QString& json) {
  PointReader reader;
  if (!nlohmann::json::sax_parse(json.toUtf8(), &reader))
    throw EngineError("The points of a track's volume aren't valid");
  return reader.take();
}

QJsonObject toJson(const Track& track) {
  QJsonArray points;
  for (const VolumePoint& point : *track.points) {
    // The keys are those that PointReader looks for.
    points.append(QJsonObject{{QStringLiteral("time"), point.time},
                              {QStringLiteral("gain"), point.gain},
                              {QStringLiteral("curve"), QLatin1String(point.isSmooth ? kSmooth : kLinear)}});
  }
  return {{QStringLiteral("id"), track.id},
          {QStringLiteral("name"), track.name},
          {QStringLiteral("duration"), secondsOf(track.frames)},
          {QStringLiteral("offset"), track.offset},
          {QStringLiteral("muted"), track.isMuted},
          {QStringLiteral("gain"), double(track.gain)},
          {QStringLiteral("dereverb"), track.reverbLevel},
          {QStringLiteral("points"), points}};
}

QByteArray storedTracks(const TrackList& tracks) {
  QByteArray content;
  QDataStream stream(&content, QIODevice::WriteOnly);
  prepare(stream);
  stream << quint32(tracks->size());
  for (const Track& track : *tracks) {
    stream << track.id << track.name << quint64(track.frames) << track.offset << double(track.gain)
           << track.isMuted << track.reverbLevel << quint32(track.points->size());
    for (const VolumePoint& point : *track.points) stream << point.time << point.gain << point.isSmooth;
  }
  // Made after the content, because the hash of the content goes in front of it.
  QByteArray stored;
  QDataStream header(&stored, QIODevice::WriteOnly);
  prepare(header);
  header << kMark << kVersion;
  return stored + hashOf(content) + content;
}

TrackList tracksFrom(const QByteArray& stored) {
  quint32 mark = 0;
  quint16 version = 0;
  QDataStream header(stored);
  prepare(header);
  header >> mark >> version;
  // The slice of the hash below, bytes 6 to 21, needs this length. The version is tested before
  // the hash, so another format gets its own message however the rest is laid out.
  if (mark != kMark || stored.size() < kHeaderBytes) throw EngineError("The multitrack project is damaged");
  if (version != kVersion) throw EngineError("The multitrack project was saved by a newer version");
  const QByteArray content = stored.mid(kHeaderBytes);
  if (hashOf(content) != QByteArrayView(stored).sliced(kHeaderBytes - kHashBytes, kHashBytes))
    throw EngineError("The multitrack project is damaged");

  QDataStream stream(content);
  prepare(stream);
  quint32 count = 0;
  stream >> count;
  std::vector<Track> tracks;
  QSet<QString> ids;
  for (quint32 i = 0; i < count && stream.status() == QDataStream::Ok; ++i) {
    tracks.push_back(readTrack(stream));
    // A track that broke off is half filled; leaving here reports damage rather than whatever
    // checkTrack() would find in it.
    if (stream.status() != QDataStream::Ok) break;
    checkTrack(tracks.back());
    // Ids have to be unique, since findTrack() returns the first match.
    if (ids.contains(tracks.back().id)) throw EngineError("The multitrack project is damaged");
    ids.insert(tracks.back().id);
  }
  // Bytes left over after the last track are damage too.
  if (stream.status() != QDataStream::Ok || !stream.atEnd())
    throw EngineError("The multitrack project is damaged");
  return std::make_shared<const std::vector<Track>>(std::move(tracks));
}

}  // namespace engine
