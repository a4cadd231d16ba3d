#include "engine/multitrack/track_texts.h"

#include <QCryptographicHash>
#include <QDataStream>
#include <QJsonArray>
#include <QJsonDocument>
#include <QSet>

#include "engine/media/engine_error.h"

namespace engine {

namespace {

const QString kSmooth = QStringLiteral("smooth");
const QString kLinear = QStringLiteral("linear");

constexpr quint32 kMark = 0x4f54524b;
constexpr quint16 kVersion = 1;
constexpr qsizetype kHashBytes = 16;
constexpr qsizetype kHeaderBytes = sizeof kMark + sizeof kVersion + kHashBytes;
constexpr qsizetype kPointBytes = 2 * sizeof(double) + 1;

QByteArray hashOf(QByteArrayView content) {
  return QCryptographicHash::hash(content.toByteArray(), QCryptographicHash::Sha256).left(kHashBytes);
}

void prepare(QDataStream& stream) { stream.setVersion(QDataStream::Qt_6_4); }

Track readTrack(QDataStream& stream) {
  Track track;
  quint64 frames = 0;
  quint32 count = 0;
  double gain = 0;
  stream >> track.id >> track.name >> frames >> track.offset >> gain >> track.isMuted >> track.reverbLevel >>
      count;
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
  const QJsonDocument document = QJsonDocument::fromJson(json.toUtf8());
  if (!document.isArray()) throw EngineError("The points of a track's volume aren't valid");
  const QJsonArray array = document.array();
  VolumePoints points;
  points.reserve(size_t(array.size()));
  for (const QJsonValue& value : array) {
    const QJsonObject point = value.toObject();
    const QJsonValue curve = point.value(QLatin1String("curve"));
    const bool isSmooth = curve.toString() == kSmooth;
    if (!isSmooth && !curve.isUndefined() && !curve.isNull() && curve.toString() != kLinear)
      throw EngineError("The points of a track's volume aren't valid");
    // What is missing becomes no number, which no track accepts.
    points.push_back({point.value(QLatin1String("time")).toDouble(NAN),
                      point.value(QLatin1String("gain")).toDouble(NAN), isSmooth});
  }
  return points;
}

QJsonObject toJson(const Track& track) {
  QJsonArray points;
  for (const VolumePoint& point : *track.points) {
    points.append(QJsonObject{{QStringLiteral("time"), point.time},
                              {QStringLiteral("gain"), point.gain},
                              {QStringLiteral("curve"), point.isSmooth ? kSmooth : kLinear}});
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
    if (stream.status() != QDataStream::Ok) break;
    checkTrack(tracks.back());
    if (ids.contains(tracks.back().id)) throw EngineError("The multitrack project is damaged");
    ids.insert(tracks.back().id);
  }
  if (stream.status() != QDataStream::Ok || !stream.atEnd())
    throw EngineError("The multitrack project is damaged");
  return std::make_shared<const std::vector<Track>>(std::move(tracks));
}

}  // namespace engine
