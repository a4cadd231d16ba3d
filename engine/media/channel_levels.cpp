#include "engine/media/channel_levels.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

namespace engine {

namespace {

constexpr double kSilence = -120;        ///< dB shown for digital silence
constexpr double kInaudiblePeak = -72;   ///< nothing in a channel reaches this: no sound at all
constexpr double kDeadAverage = -66;     ///< at most the hiss of an open input
constexpr double kDeadBelowOther = -36;  ///< and this far below the other channel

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
  if (other > kDeadAverage || other - live > kDeadBelowOther) return std::nullopt;
  return louder;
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

}  // namespace engine
