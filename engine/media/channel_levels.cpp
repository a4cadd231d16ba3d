#include "engine/media/channel_levels.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <functional>

#include "engine/media/engine_error.h"

namespace engine {

namespace {

constexpr char kCancelled[] = "Audio probe cancelled";
constexpr double kSilence = -120;        ///< dB shown for digital silence
constexpr double kInaudiblePeak = -72;   ///< nothing in a channel reaches this: no sound at all
constexpr double kDeadAverage = -66;     ///< at most the hiss of an open input
constexpr double kDeadBelowOther = -36;  ///< and this far below the other channel
constexpr uint64_t kCancelledOut = 16;   ///< so much energy is gone where both channels sound as one
constexpr double kOffset = 16;           ///< of 32768: less isn't heard, however loud the rest is made
constexpr double kOffsetShare = 0.01;    ///< of the energy: any sound's mean has a little
constexpr float kDamaged = 64;           ///< no recorder's floating point goes that far

double decibels(double ratio) { return ratio <= 0 ? kSilence : std::max(kSilence, 20 * std::log10(ratio)); }

}  // namespace

double ChannelActivity::peakDecibels(size_t channel) const {
  return decibels(levels[channel].peak / 32768.0);
}

double ChannelActivity::averageDecibels(size_t channel) const {
  return frames == 0 ? kSilence
                     : decibels(std::sqrt(double(levels[channel].energy) / double(frames)) / 32768.0);
}

ChannelActivity::Layout ChannelActivity::layout() const {
  bool audible = false;
  for (size_t i = 0; i < levels.size(); ++i) audible |= peakDecibels(i) >= kInaudiblePeak;
  if (!audible) return Layout::AllDead;
  return liveChannel() ? Layout::DeadChannel : Layout::AllActive;
}

std::optional<uint32_t> ChannelActivity::liveChannel() const {
  if (levels.size() != 2) return std::nullopt;
  const uint32_t louder = levels[1].energy > levels[0].energy ? 1 : 0;
  const double live = averageDecibels(louder);
  const double other = averageDecibels(1 - louder);
  if (peakDecibels(louder) < kInaudiblePeak) return std::nullopt;
  if (together.energy < levels[louder].energy / kCancelledOut) return louder;
  if (other > kDeadAverage || other - live > kDeadBelowOther) return std::nullopt;
  return louder;
}

bool ChannelActivity::hasOffset() const {
  return std::ranges::any_of(levels, [this](const ChannelLevel& level) {
    const double mean = double(level.sum) / double(std::max<uint64_t>(frames, 1));
    return std::abs(mean) > kOffset && mean * mean * double(frames) > kOffsetShare * double(level.energy);
  });
}

std::string ChannelActivity::summary() const {
  std::string text;
  for (size_t i = 0; i < levels.size(); ++i) {
    char line[80];
    std::snprintf(line, sizeof line, "%schannel %zu: peak %.1f dB, average %.1f dB", i == 0 ? "" : "; ",
                  i + 1, peakDecibels(i), averageDecibels(i));
    text += line;
  }
  return text.empty() ? "no channels" : text;
}

/// Listens until the end, or until `goesOn`, which is asked after each piece, says false.
static ChannelActivity listenTo(MediaFile& media,
                                const std::function<bool(const ChannelActivity&, int frames)>& goesOn) {
  const auto decoder = media.makeDecoder();
  const AvPointer<AVFrame> frame(av_frame_alloc());
  ChannelActivity activity;
  activity.levels.resize(media.audioFormat().channels);

  const auto listen = [&](const auto* const* planes, int channels, bool isPlanar, auto toSample16) {
    for (int channel = 0; channel < std::min<int>(channels, int(activity.levels.size())); ++channel) {
      const auto* samples = isPlanar ? planes[channel] : planes[0] + channel;
      const int step = isPlanar ? 1 : channels;
      ChannelLevel level;
      for (int i = 0; i < frame->nb_samples; ++i) level.add(toSample16(samples[i * step]));
      activity.levels[size_t(channel)].add(level);
    }
    if (channels != 2 || activity.levels.size() != 2) return;
    const auto *left = planes[0], *right = isPlanar ? planes[1] : planes[0] + 1;
    for (int i = 0, step = isPlanar ? 1 : 2; i < frame->nb_samples; ++i)
      activity.together.add((toSample16(left[i * step]) + toSample16(right[i * step])) / 2);
  };
  const auto fromReal = [](auto value) { return std::abs(value) < kDamaged ? int(value * 32767) : 0; };
  bool hasMore = true;
  while (hasMore) {
    const Packet packet = media.nextPacket();
    hasMore = packet != nullptr;
    if (avcodec_send_packet(decoder.get(), packet.get()) < 0) continue;
    while (receiveFrame(*decoder, *frame)) {
      const auto format = AVSampleFormat(frame->format);
      const bool isPlanar = av_sample_fmt_is_planar(format);
      const int channels = frame->ch_layout.nb_channels;
      const auto planes = [&]<class T>(T) { return reinterpret_cast<const T* const*>(frame->extended_data); };
      switch (av_get_packed_sample_fmt(format)) {
        case AV_SAMPLE_FMT_U8:
          listen(planes(uint8_t()), channels, isPlanar, [](uint8_t value) { return (value - 128) * 256; });
          break;
        case AV_SAMPLE_FMT_S16:
          listen(planes(int16_t()), channels, isPlanar, [](int16_t value) { return int(value); });
          break;
        case AV_SAMPLE_FMT_S32:
          listen(planes(int32_t()), channels, isPlanar, [](int32_t value) { return value >> 16; });
          break;
        case AV_SAMPLE_FMT_FLT:
          listen(planes(float()), channels, isPlanar, fromReal);
          break;
        case AV_SAMPLE_FMT_DBL:
          listen(planes(double()), channels, isPlanar, fromReal);
          break;
        default:
          throw EngineError("The audio can't be measured: its sample format is not supported");
      }
      activity.frames += uint64_t(frame->nb_samples);
      const int frames = frame->nb_samples;
      av_frame_unref(frame.get());
      if (!goesOn(activity, frames)) return activity;
    }
  }
  return activity;
}

ChannelActivity measureChannels(const std::filesystem::path& path, Job& job) {
  MediaFile media(path);
  if (!media.hasAudio()) throw EngineError("The file has no audio");
  job.expect(uint64_t(media.audioFormat().durationSeconds.value_or(0) * media.audioFormat().sampleRate));
  return listenTo(media, [&job](const ChannelActivity&, int frames) {
    job.throwIfCancelled(kCancelled);
    job.advance(uint64_t(frames));
    return true;
  });
}

double peakOf(MediaFile media, const Job& job) {
  uint32_t peak = 0;
  const auto heard = listenTo(media, [&job](const ChannelActivity&, int) {
    job.throwIfCancelled(kCancelled);
    return true;
  });
  for (const ChannelLevel& level : heard.levels) peak = std::max(peak, level.peak);
  return (peak + 1) / 32767.0;
}

MediaFile openAudibleTrack(const std::filesystem::path& path, const Job& job) {
  MediaFile main(path);
  if (main.audioTracks().size() < 2) return main;
  for (const int track : main.audioTracks()) {
    MediaFile media(path, track);
    const auto heard = listenTo(media, [&job](const ChannelActivity& heard, int) {
      job.throwIfCancelled(kCancelled);
      return heard.layout() == ChannelActivity::Layout::AllDead;
    });
    if (heard.layout() != ChannelActivity::Layout::AllDead) return MediaFile(path, track);
  }
  return main;
}

}  // namespace engine
