/*
 * Finds music and measures noise in a recording, and stores the result as JSON. Music can be
 * searched for early; detect() then listens only around those ranges, provided that the same model
 * found them, and otherwise to the whole recording. The digest of the model file serves as the
 * version in both checks, here and when a stored result is read back. Stored ranges count in
 * frames, early ones in seconds.
 */
#include "engine/detectors/detectors.h"

#include <QCryptographicHash>

#include "core/values/json.h"
#include "engine/listening/measures.h"
#include "engine/media/file.h"

namespace engine {

namespace {

using listening::Finding;
using listening::Range;

/// What to listen to for music that is known: with what is said beside it. In order and without overlaps;
/// what is no number is dropped.
std::vector<Range> around(const WireList<MusicRange>& music, int64_t frames) {
  std::vector<Range> parts;
  for (const MusicRange& range : music) {
    // Tested before the conversion to whole frames, which is undefined for NaN and infinity. Empty
    // and reversed ranges go too.
    if (!std::isfinite(range.start) || !std::isfinite(range.end) || range.start >= range.end) continue;
    const Range wide =
        Range{int64_t(frameAt(range.start)), int64_t(frameAt(range.end))}.widened(listening::framesOf(8));
    // Widening can reach past either end of the recording; a range that lies wholly outside is
    // empty after this and is dropped.
    const Range part = {std::max<int64_t>(wide.start, 0), std::min(wide.end, frames)};
    if (part.start < part.end) parts.push_back(part);
  }
  // The merge below compares with the last part alone, so it needs them sorted by start.
  std::ranges::sort(parts, {}, &Range::start);
  std::vector<Range> apart;
  for (const Range& part : parts) {
    // Parts that touch are joined as well: 0 to 100 and 100 to 200 become 0 to 200.
    if (apart.empty() || apart.back().end < part.start) {
      apart.push_back(part);
    } else {
      // The larger end counts, because a part may lie inside the one before: 0 to 300 stays so
      // after 100 to 200.
      apart.back().end = std::max(apart.back().end, part.end);
    }
  }
  return apart;
}

}  // namespace

QString digestOf(const std::filesystem::path& model) {
  const std::string content = readFile(model);
  return QString::fromLatin1(
      QCryptographicHash::hash({content.data(), qsizetype(content.size())}, QCryptographicHash::Sha256)
          .toHex());
}

PrecomputedMusic findMusicEarly(const listening::Sound& recording, const std::filesystem::path& model,
                                Job& job) {
  PrecomputedMusic music{.detectorVersion = digestOf(model)};
  for (const Finding& found :
       listening::findMusic(recording, {0, recording.frames()}, {}, listening::MusicModel(model), job)
           .music) {
    music.ranges.append(
        {secondsOf(uint64_t(found.range.start)), secondsOf(uint64_t(found.range.end)), found.confidence});
  }
  return music;
}

Detected detect(const listening::Sound& recording, std::span<const Range> text,
                const std::filesystem::path& model, const std::optional<PrecomputedMusic>& known, Job& job) {
  const listening::MusicModel musicModel(model);
  Detected detected = {.version = digestOf(model)};
  std::vector<Range> parts = {{0, recording.frames()}};
  // Known music without a usable range leaves no parts, and then no music is searched for.
  if (known && known->detectorVersion == detected.version) parts = around(known->ranges, recording.frames());
  uint64_t frames = uint64_t(recording.frames()) / 8;  // What comes after the music takes little.
  for (const Range& part : parts) frames += uint64_t(part.frames());
  // Announces the work before it starts: the frames to search plus an eighth of the recording, so
  // 8000 frames searched in full make 9000.
  job.expect(frames);
  // Parts ascend without overlaps, and their findings are appended in that order; decodeDetected()
  // accepts only ascending ranges.
  for (const Range& part : parts) {
    const listening::HeardMusic heard = listening::findMusic(recording, part, text, musicModel, job);
    std::ranges::copy(heard.music, std::back_inserter(detected.music));
    std::ranges::transform(heard.alone, std::back_inserter(detected.musicAlone), &Finding::range);
  }
  detected.noise = listening::measureNoise(recording, job);
  job.finish();
  return detected;
}

QByteArray encodeDetected(const Detected& detected, uint64_t frames) {
  Json json = {{"version", detected.version},
               {"frames", frames},
               {"music", Json::array()},
               {"music_alone", Json::array()},
               {"noise_db", detected.noise.noiseDb},
               {"sound_db", detected.noise.soundDb}};
  for (const Finding& music : detected.music)
    json["music"].push_back({music.range.start, music.range.end, music.confidence});
  for (const Range& alone : detected.musicAlone) json["music_alone"].push_back({alone.start, alone.end});
  return toJsonText(json);
}

// Gives nothing for a result of another model or another length, and for text that is malformed or
// lacks a field.
std::optional<Detected> decodeDetected(const QByteArray& file, const QString& version, uint64_t frames) {
  try {
    const Json json = parseJson(file);
    if (requiredString(json, "version") != version || requiredInt(json, "frames") != qint64(frames))
      return std::nullopt;
    Detected detected = {
        .version = version,
        .noise = {float(requiredDouble(json, "noise_db")), float(requiredDouble(json, "sound_db"))}};
    int64_t last = 0;
    const auto rangeOf = [&](const Json& range) {
      const Range found = {range.at(0).get<int64_t>(), range.at(1).get<int64_t>()};
      // A range may start where the last one ended, but not before: after 0 to 100, 100 to 150
      // passes and 90 to 150 is refused.
      if (found.start < last || found.end <= found.start || found.end > int64_t(frames))
        throw JsonError("A range lies elsewhere");
      last = found.end;
      return found;
    };
    for (const Json& range : requiredArray(json, "music"))
      detected.music.push_back({rangeOf(range), range.at(2).get<float>()});
    // The second list is ordered by itself and may start before the first one's end.
    last = 0;
    for (const Json& range : requiredArray(json, "music_alone"))
      detected.musicAlone.push_back(rangeOf(range));
    return detected;
  } catch (const JsonError&) {
  } catch (const Json::exception&) {
  }
  return std::nullopt;
}

}  // namespace engine
