#include "engine/detectors/detectors.h"

#include <QCryptographicHash>
#include <numeric>

#include "core/values/json.h"
#include "engine/listening/measures.h"
#include "engine/media/file.h"

namespace engine {

namespace {

using listening::Finding;
using listening::Range;

/// In order, inside the sound and without overlaps; what is no number is dropped.
std::vector<Finding> checked(const WireList<MusicRange>& ranges, int64_t frames) {
  std::vector<Finding> music;
  for (const MusicRange& range : ranges) {
    if (!std::isfinite(range.start) || !std::isfinite(range.end) || !std::isfinite(range.confidence))
      continue;
    const Range found = {int64_t(frameAt(range.start)), std::min(int64_t(frameAt(range.end)), frames)};
    if (found.start < found.end) music.push_back({found, float(range.confidence)});
  }
  std::ranges::sort(music, {}, [](const Finding& found) { return found.range.start; });
  std::vector<Finding> apart;
  for (const Finding& found : music) {
    if (apart.empty() || apart.back().range.end < found.range.start) {
      apart.push_back(found);
    } else {
      apart.back().range.end = std::max(apart.back().range.end, found.range.end);
    }
  }
  return apart;
}

/// A part of a sound, with silence around it.
class Excerpt : public listening::Sound {
 public:
  Excerpt(const listening::Sound& sound, Range part) : sound_(sound), part_(part) {}

  int64_t frames() const override { return sound_.frames(); }
  listening::Samples read(Range range) const override {
    listening::Samples samples = sound_.read(range);
    const auto placeOf = [&](int64_t frame) {
      return samples.begin() + 2 * (std::clamp(frame, range.start, range.end) - range.start);
    };
    std::fill(samples.begin(), placeOf(part_.start), 0.0f);
    std::fill(placeOf(part_.end), samples.end(), 0.0f);
    return samples;
  }

 private:
  const listening::Sound& sound_;
  const Range part_;
};

/// A range of a sound, cut in the middle of each of its pauses.
std::vector<Range> betweenPauses(const listening::Sound& sound, Range range) {
  constexpr int64_t kStep = listening::framesOf(0.02), kTogether = 500 * kStep;
  constexpr size_t kShortestPause = 15;  // steps
  constexpr float kQuiet = 0.003f;       // 25 dB below what is loud there
  std::vector<float> powers;
  for (int64_t at = range.start; at < range.end; at += kTogether) {
    const listening::Samples samples = sound.read({at, std::min(at + kTogether, range.end)});
    for (size_t i = 0; i < samples.size(); i += size_t(kStep) * 2) {
      const std::span step = std::span(samples).subspan(i, std::min(size_t(kStep) * 2, samples.size() - i));
      powers.push_back(std::inner_product(step.begin(), step.end(), step.begin(), 0.0f));
    }
  }
  const float quiet = kQuiet * listening::quantileOfCopy(powers, 0.8f);
  std::vector<Range> parts = {range};
  size_t pause = 0;
  for (size_t i = 0; i < powers.size(); ++i) {
    if (powers[i] <= quiet) {
      ++pause;
      continue;
    }
    const int64_t middle = range.start + int64_t(i - pause / 2) * kStep;
    if (std::exchange(pause, 0) < kShortestPause || middle <= parts.back().start) continue;
    parts.back().end = middle;
    parts.push_back({middle, range.end});
  }
  return parts;
}

/// Without the margin for a voice that may begin earlier: there the level of the music is on its way back. A
/// voice at an end of the music is heard best with what it says beyond.
std::vector<Range> voicesIn(const listening::Sound& recording, Range music,
                            const listening::MusicModel& model, Job& job) {
  const Range around = music.widened(listening::framesOf(3));
  std::vector<Range> voices = listening::findVoice(
      recording, {std::max<int64_t>(around.start, 0), std::min(around.end, recording.frames())}, model, job);
  for (Range& voice : voices) voice = voice.widened(-listening::kMusicStep);
  return voices;
}

std::vector<Range> withoutVoice(Range music, const std::vector<Range>& voices) {
  std::vector<Range> alone;
  int64_t from = music.start;
  const auto addUntil = [&](int64_t to) {
    if (to - from >= listening::kShortestAlone) alone.push_back({from, to});
  };
  for (const Range& voice : voices) {
    addUntil(std::min(voice.start, music.end));
    from = std::max(from, voice.end);
  }
  addUntil(music.end);
  return alone;
}

/// Where music plays without a voice, in order. Its borders are known by half a second at best, so that it is
/// heard again from pause to pause: where nobody speaks between two of them, all that lies there is music.
std::vector<Range> musicAloneIn(const listening::Sound& recording, Range music,
                                const listening::MusicModel& model, Job& job) {
  std::vector<Range> alone = withoutVoice(music, voicesIn(recording, music, model, job));
  const auto isKnown = [&](const Range& part) {
    return std::ranges::any_of(
        alone, [&](const Range& range) { return range.start <= part.start && part.end <= range.end; });
  };
  const Range around = music.widened(listening::framesOf(8));
  for (const Range& part : betweenPauses(
           recording, {std::max<int64_t>(around.start, 0), std::min(around.end, recording.frames())})) {
    if (part.start < music.end && music.start < part.end && !isKnown(part) &&
        listening::findVoice(Excerpt(recording, part), part, model, job).empty())
      alone.push_back(part);
  }
  std::ranges::sort(alone, {}, &Range::start);
  std::vector<Range> joined;
  for (const Range& range : alone) {
    if (!joined.empty() && range.start <= joined.back().end) {
      joined.back().end = std::max(joined.back().end, range.end);
    } else {
      joined.push_back(range);
    }
  }
  std::erase_if(joined, [](const Range& range) { return range.frames() < listening::kShortestAlone; });
  return joined;
}

}  // namespace

QString digestOf(const std::filesystem::path& model) {
  const std::string content = readFile(model);
  return QString::fromLatin1(
      QCryptographicHash::hash({content.data(), qsizetype(content.size())}, QCryptographicHash::Sha256)
          .toHex());
}

PrecomputedMusic asPrecomputed(const Detected& detected) {
  PrecomputedMusic music{.detectorVersion = detected.version};
  for (const Finding& found : detected.music) {
    music.ranges.append(
        {secondsOf(uint64_t(found.range.start)), secondsOf(uint64_t(found.range.end)), found.confidence});
  }
  return music;
}

Detected detect(const listening::Sound& recording, const std::filesystem::path& model,
                const std::optional<PrecomputedMusic>& known, Job& job) {
  const listening::MusicModel musicModel(model);
  Detected detected = {.version = digestOf(model)};
  const auto frames = uint64_t(recording.frames());
  job.expect(frames + frames / 8);  // What comes after the music takes little.
  if (known && known->detectorVersion == detected.version) {
    detected.music = checked(known->ranges, recording.frames());
  } else {
    detected.music = listening::findMusic(recording, musicModel, job);
  }
  for (const Finding& music : detected.music) {
    job.throwIfCancelled();
    for (Range alone : musicAloneIn(recording, music.range, musicModel, job)) {
      if (!detected.musicAlone.empty()) alone.start = std::max(alone.start, detected.musicAlone.back().end);
      if (alone.start < alone.end) detected.musicAlone.push_back(alone);
    }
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
      if (found.start < last || found.end <= found.start || found.end > int64_t(frames))
        throw JsonError("A range lies elsewhere");
      last = found.end;
      return found;
    };
    for (const Json& range : requiredArray(json, "music"))
      detected.music.push_back({rangeOf(range), range.at(2).get<float>()});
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
