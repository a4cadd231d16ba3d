/*
 * Turns an edit into an OpenTimelineIO timeline, with the parts of the video that are left on one
 * track and the edited sound as a single clip on the other. stretchesOf first joins the parts of
 * the edit into runs, counted in frames of the sound. makeCutList then rounds their borders to
 * pictures and has Elements write each run as a clip or a gap. Both tracks start at zero and use
 * the same rate and rounding, which keeps picture and sound together.
 */
#include "engine/export/cut_list.h"

#include <QFileInfo>
#include <QUrl>
#include <cmath>

#include "core/values/json.h"
#include "engine/media/engine_error.h"

namespace engine {

namespace {

/// A stretch of the video that runs on, or of sound without a picture. In frames of the sound.
struct Stretch {
  uint64_t at = 0;
  uint64_t end = 0;
  // Where the stretch begins in the video's sound. Empty for sound without a picture, so sourceEnd
  // may be called only when it is set.
  std::optional<uint64_t> source;
  double speed = 1;  ///< of the picture

  // At speed 0.5, a stretch of 48000 frames uses up 24000 of its source.
  uint64_t sourceEnd() const { return *source + uint64_t(std::llround(double(end - at) * speed)); }
};

// Works in the order of the edit and compares each part with the last stretch alone, so sound that
// returns to an earlier place starts a new stretch.
std::vector<Stretch> stretchesOf(const EditList& list, const Material& material) {
  std::vector<Stretch> stretches;
  list.forEach(0, list.size(), [&](const Unit& unit, uint32_t, uint64_t at) {
    if (unit.heardFrames() == 0) return;
    unit.forEachPart([&](const Unit& part, uint32_t offset) {
      Stretch next = {.at = at + offset, .end = at + offset + part.frames};
      // Words that were spoken anew have a sound of their own: nobody filmed it.
      if (part.recordedFrames() > 0 && !material.source(part.source).isImported) {
        // With a pace of 100 percent, 24000 recorded frames that fill 48000 give a speed of 0.5.
        next.source = part.soundStart();
        // In a pause that was made longer the picture takes its time.
        next.speed = part.pace().percent / 100.0 * part.recordedFrames() / part.frames;
      }
      Stretch* const last = stretches.empty() ? nullptr : &stretches.back();
      // Positions that went through a speed are rounded, so up to 3 frames of difference still
      // count as running on. The subtraction is unsigned and the cast makes it signed again: 1000
      // - 1002 becomes -2. Without the cast a small step back would look enormous.
      const bool continues = last != nullptr && last->source.has_value() == next.source.has_value() &&
                             last->speed == next.speed &&
                             (!next.source || std::llabs(int64_t(last->sourceEnd() - *next.source)) <= 3);
      if (continues) {
        // Only the end moves. The next part is measured against the whole stretch from its first
        // frame, so small differences can't add up unnoticed.
        last->end = next.end;
      } else {
        stretches.push_back(next);
      }
    });
  });
  return stretches;
}

/// Writes the elements of the format, all at one frame rate.
class Elements {
 public:
  explicit Elements(double rate) : rate_(rate) {}

  // The start and duration are in pictures, and the duration is the one on the timeline. A speed
  // doesn't change it but goes into the effect.
  Json clip(const QString& name, const QString& url, int64_t start, int64_t duration,
            double speed = 1) const {
    Json clip = item("Clip.1", name, start, duration);
    if (speed != 1)
      clip["effects"].push_back({{"OTIO_SCHEMA", "LinearTimeWarp.1"},
                                 {"metadata", Json::object()},
                                 {"name", ""},
                                 {"effect_name", "LinearTimeWarp"},
                                 {"time_scalar", speed}});
    clip["media_reference"] = {{"OTIO_SCHEMA", "ExternalReference.1"},
                               {"metadata", Json::object()},
                               {"name", name},
                               {"available_range", nullptr},
                               {"target_url", url}};
    return clip;
  }
  Json gap(int64_t duration) const { return item("Gap.1", QString(), 0, duration); }
  static Json track(const char* kind, Json children) {
    return {{"OTIO_SCHEMA", "Track.1"},
            {"metadata", Json::object()},
            {"name", kind},
            {"source_range", nullptr},
            {"effects", Json::array()},
            {"markers", Json::array()},
            {"children", std::move(children)},
            {"kind", kind}};
  }
  Json timeline(const QString& name, Json tracks) const {
    return {{"OTIO_SCHEMA", "Timeline.1"},
            {"metadata", Json::object()},
            {"name", name},
            {"global_start_time", time(0)},
            {"tracks",
             {{"OTIO_SCHEMA", "Stack.1"},
              {"metadata", Json::object()},
              {"name", "tracks"},
              {"source_range", nullptr},
              {"effects", Json::array()},
              {"markers", Json::array()},
              {"children", std::move(tracks)}}}};
  }

 private:
  Json time(int64_t frame) const {
    return {{"OTIO_SCHEMA", "RationalTime.1"}, {"rate", rate_}, {"value", double(frame)}};
  }
  Json item(const char* schema, const QString& name, int64_t start, int64_t duration) const {
    return {{"OTIO_SCHEMA", schema},
            {"metadata", Json::object()},
            {"name", name},
            {"source_range",
             {{"OTIO_SCHEMA", "TimeRange.1"}, {"duration", time(duration)}, {"start_time", time(start)}}},
            {"effects", Json::array()},
            {"markers", Json::array()}};
  }

  const double rate_;
};

}  // namespace

CutList makeCutList(const Snapshot& edit, double framesPerSecond, const QString& videoPath,
                    const QString& audioFileName) {
  // Written as a negation so that it catches NaN as well, which fails every comparison.
  if (!(framesPerSecond > 0) || !std::isfinite(framesPerSecond))
    throw EngineError("The video has no valid frame rate");
  // At 25 pictures a second one picture lasts 1920 frames, so frame 4000 lies at 2.08 and becomes
  // picture 2.
  const auto pictureAt = [&](uint64_t frame) {
    return int64_t(std::llround(double(frame) * framesPerSecond / kWorkingRate));
  };
  const Elements elements(framesPerSecond);
  const QString videoName = QFileInfo(videoPath).fileName();
  const QString videoUrl = QString::fromUtf8(QUrl::fromLocalFile(videoPath).toEncoded());

  CutList result = {.seconds = secondsOf(edit.frames())};
  Json pictures = Json::array();
  for (const Stretch& stretch : stretchesOf(edit.list, *edit.material)) {
    // The borders are rounded, not the length, so that neighbours meet and no error adds up. Three
    // stretches of 1.5 pictures have borders at 0, 2, 3 and 5 and last 2, 1 and 2. Rounding each
    // length would make 6 and push the picture behind the sound.
    const int64_t duration = pictureAt(stretch.end) - pictureAt(stretch.at);
    if (duration == 0) continue;  // Shorter than a picture.
    // Counted after the check above, so the numbers match what is on the track.
    ++(stretch.source ? result.clips : result.gaps);
    pictures.push_back(stretch.source ? elements.clip(videoName, videoUrl, pictureAt(*stretch.source),
                                                      duration, stretch.speed)
                                      : elements.gap(duration));
  }
  // A relative link, so the timeline finds the sound in its own folder wherever that is moved.
  const QString soundUrl = QString::fromLatin1(QUrl::toPercentEncoding(audioFileName));
  const Json sound = Json::array({elements.clip(audioFileName, soundUrl, 0, pictureAt(edit.frames()))});
  result.timeline = toJsonText(elements.timeline(
      QFileInfo(audioFileName).completeBaseName(),
      Json::array({Elements::track("Video", std::move(pictures)), Elements::track("Audio", sound)})));
  return result;
}

}  // namespace engine
